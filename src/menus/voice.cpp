#include "menus/voice.h"

#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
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
constexpr i32 kCountPlace = 8, kKeysPlace = 16, kKeySize = 4;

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

const u8 *findLipData(const void *lipTable, i32 line)
{
    return Archive_GetEntry(lipTable, 2 * line + (usesOtherLanguage() ? 2 : 1));
}

} // namespace

void Voice_PlayWithSubtitle(const void *lipTable, i32 base, i32 line)
{
    Voice_Play(kChannel, base + line + (usesOtherLanguage() ? kOtherLanguage : 0), 128, 0);
    if (!lipTable)
        return;

    const u8 *data = findLipData(lipTable, line);
    LipSync_Clear();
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

void SndOpt_Apply()
{
    Bgm_SetVolume(64);
    Snd_SetStereo(!gSaveData->soundMono);
}
