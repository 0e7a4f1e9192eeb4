// The packets that a piece of drawing code adds to the frame.
#pragma once

#include "gs/registers.h"
#include "sys/dma.h"

#include <vector>

template <class Draw>
std::vector<u64> drawnBy(Draw draw)
{
    Dma_ResetBuffers();
    const auto *start = reinterpret_cast<const u64 *>(gDmaCur.get());
    draw();
    return {start, reinterpret_cast<const u64 *>(gDmaCur.get())};
}

// All values that the packets write to a register that they name.
inline std::vector<u64> valuesOf(const std::vector<u64> &packets, GsRegister reg)
{
    std::vector<u64> values;
    for (std::size_t i = 0; i + 1 < packets.size(); i += 2) {
        const bool isTag = packets[i] >> 60 == 1 && packets[i + 1] == kGsAd;
        for (u64 left = isTag ? packets[i] & 0x7FFF : 0; left > 0 && i + 3 < packets.size(); left--) {
            i += 2;
            if (packets[i + 1] == reg)
                values.push_back(packets[i]);
        }
    }
    return values;
}
