// DisplayList: writes DMA lists as the game does, and sends them the same way.
#pragma once

#include "gs/memory/memory.h"
#include "platform/types.h"
#include "sys/gif.h"

#include <initializer_list>
#include <span>

class DisplayList {
public:
    DisplayList();

    // GIF data, in one block of the list.
    void registers(std::initializer_list<GifRegister> registers);

    // A tag that sets PRIM and names the registers of each loop, then their quadwords.
    void packed(u64 prim, std::initializer_list<GsRegister> registers, std::span<const u64> data);

    // Sends pixels into local memory, packed as their format packs them.
    void image(u32 base, u32 width, u32 psm, u32 x, u32 y, u32 columns, u32 rows, std::span<const u32> data);

    // VIF codes with their data.
    void vif(std::initializer_list<u32> words);
    void vif(std::span<const u32> words);

    // Ends the list. `send` draws it as a frame; the list can be sent again, or begun anew.
    void end();
    void send() const;
    u32 address() const;
    void clear();

private:
    u64 *beginBlock(u32 vifCode);
    void endBlock(u64 *end);

    u64 *block_;
    u64 *next_;
};
