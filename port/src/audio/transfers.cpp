// The console's transfers into the memory of the sound processor and into its sample memory.
#include "audio/mixer.h"
#include "console/console.h"

#include <cstring>

i32 sceSifSetDma(const SifDmaEntry *list, i32 count)
{
    constexpr i32 transferId = 1;
    for (const SifDmaEntry *entry = list; entry < list + count; entry++) {
        // An entry with a missing pointer or a size of zero or less is skipped, and the rest of
        // the list is still copied.
        if (entry->source && entry->destination && entry->size > 0)
            std::memcpy(entry->destination, entry->source, entry->size);
    }
    return transferId;
}

i32 Port_SdCall(i32, i32 command, i32, i32, const void *source, u32 address, i32 bytes)
{
    constexpr i32 finished = 1;
    if (command == kSdTransferStatus)
        return finished;
    // Testing address first keeps the subtraction from wrapping, and comparing with the room that
    // is left avoids a sum that could overflow. A block that ends exactly at the end of the memory
    // is accepted.
    if (command == kSdTransfer && source && bytes > 0 && address < kSoundMemorySize &&
        static_cast<u32>(bytes) <= kSoundMemorySize - address) {
        const MixerLock lock;
        std::memcpy(sSpu + address, source, bytes);
    }
    return 0;
}
