#include "menus/voice.h"

#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/memory.h"

#include <algorithm>

LipSync gLipSync;
i32 gLipSyncOpen;
i32 gLipSyncWaiting;

namespace {

constexpr i32 kChannel = 0;
constexpr i32 kOtherLanguage = 1372; // from a line to the same one in the other language
constexpr i32 kPlaying = 3;

// Lip data: keys of a start time in frames and whether the mouth is open from there on. It may be unaligned.
constexpr i32 kCountPlace = 8, kKeySize = 4;
constexpr u32 kKeysPlace = 16;

Real startOf(i32 key)
{
    return Real(static_cast<i32>(Mem_ReadU16(gLipSync.keys + key * kKeySize)));
}

bool isOpen(i32 key)
{
    return Mem_ReadU16(gLipSync.keys + key * kKeySize + 2) != 0;
}

bool usesOtherLanguage()
{
    return gSaveData->optFlags & 1;
}

// No pack: lines may share their data, and no offset tells where the last one's ends.
const u8 *findLipData(const u8 *lipTable, i32 line)
{
    const u32 room = File_GetRoom(lipTable);
    const u32 place = static_cast<u32>(2 * line + (usesOtherLanguage() ? 2 : 1)) * sizeof(u32);
    if (room < kKeysPlace || place > room - sizeof(u32))
        return nullptr;
    const u32 offset = Mem_ReadU32(lipTable + place) & ~3u;
    return offset <= room - kKeysPlace ? lipTable + offset : nullptr;
}

} // namespace

void Voice_PlayWithSubtitle(const void *lipTable, i32 base, i32 line)
{
    Voice_Play(kChannel, base + line + (usesOtherLanguage() ? kOtherLanguage : 0), 128, 0);
    if (!lipTable)
        return;

    LipSync_Clear();
    const u8 *data = findLipData(static_cast<const u8 *>(lipTable), line);
    if (!data)
        return;
    gLipSync.active = 1;
    gLipSync.keys = data + kKeysPlace;
    gLipSync.keyCount =
        static_cast<u16>(std::min<u32>(Mem_ReadU16(data + kCountPlace), File_GetRoom(gLipSync.keys) / kKeySize));
    gLipSync.end = startOf(gLipSync.keyCount - 1);
    gLipSyncWaiting = 1;
}

void Voice_StopWithLip()
{
    Voice_Stop(kChannel);
    LipSync_Clear();
}

void LipSync_Clear()
{
    gLipSync = {};
    gLipSyncOpen = 0;
    gLipSyncWaiting = 0;
}

void LipSync_Update()
{
    gLipSyncOpen = 0;
    if (gLipSyncWaiting && Voice_GetStat(kChannel) != kPlaying)
        return;
    gLipSyncWaiting = 0;
    if (!gLipSync.active)
        return;

    const Real now = gLipSync.time;
    const i32 last = gLipSync.keyCount - 1;
    i32 key = gLipSync.key;
    while (key < last && !(startOf(key) <= now && now < startOf(key + 1)))
        key++;
    if (key >= last || now > gLipSync.end)
        return LipSync_Clear();
    gLipSync.key = static_cast<u16>(key);
    gLipSyncOpen = isOpen(key);
    gLipSync.time += 1.0_r;
}

i32 LipSync_IsOpen()
{
    return gLipSyncOpen;
}
