/*
 * Plays streamed sound through the players of gAdxPlayerTbl, one for each slot. The Bgm, MapBgm,
 * StreamSe and Voice calls turn their own number into a slot and go through the Adx functions,
 * which work on the player. Volumes pass through Adx_CalcOutVol, which applies the slot's gain and
 * the saved option, while the fades act directly on the player's output volume. Effect and voice
 * numbers are added to a slot unchecked, so they must be 0 or 1.
 */
#include "sound/stream.h"

#include "audio/adx.h"
#include "audio/tag_sound.h"
#include "battle/script/story.h"
#include "battle/tag.h"
#include "core/files/host_files.h"
#include "modes/save/save_data.h"
#include "sound/sound.h"
#include "sys/disc_table.h"
#include "sys/files/file.h"
#include "sys/math/trigonometry.h"

#include <algorithm>

// How loud each slot is.
DISC_TABLE i32 gAdxChannelGainTbl[kAdxSlots];

namespace {

constexpr i32 kUsualVolume = 64;
constexpr i32 kFullVolume = 128;
constexpr i32 kFadeStep = 120;

constexpr i32 kFirstVoiceFile = 68802;
constexpr i32 kLinesEach = 100;
constexpr i32 kOtherLanguage = 25000;
constexpr u32 kOtherLanguageFlag = 1;

PortAdxPlayer *playerOf(i32 slot)
{
    return gAdxPlayerTbl[slot].player;
}

// The story's own lines have the voices to themselves.
bool isKeptByScript(i32 slot)
{
    // Music, ambience and effects give a negative side and are never held back.
    const i32 side = slot - kVoiceSlot;
    return side >= 0 && (BtlScript_IsSlotBusy(side, 0) || BtlScript_IsSlotBusy(side, 1));
}

// Runs before the file is started, so the stream begins with its own pan and volume. The pause is
// written even when it is 0, which lifts one left by an earlier stream in the slot.
void prepare(i32 slot, i32 volume, i32 pan, i32 paused)
{
    Adx_SetPan(slot, pan, pan);
    Adx_SetVolume(slot, volume);
    ADXT_Pause(playerOf(slot), paused);
}

void pauseSeVoice(i32 pause)
{
    if (TagBattle_Active())
        Port_ActorAdxPauseAll(pause);
    for (i32 slot = kEffectSlot; slot < kAdxSlots; slot++)
        ADXT_Pause(playerOf(slot), pause);
}

// Stricter than Adx_IsStopped: a player that has reached the end of its file doesn't count yet.
bool allStopped()
{
    return std::ranges::all_of(gAdxPlayerTbl,
                               [](const AdxPlayerSlot &s) { return ADXT_GetStat(s.player) == kAdxStopped; });
}

} // namespace

i32 Adx_CalcOutVol(i32 slot, i32 volume)
{
    const i32 option = slot < kEffectSlot ? gSaveData->musicVolume : gSaveData->effectVolume;
    const i32 level = volume * gAdxChannelGainTbl[slot] * option / kSndVolumeUnit;
    if (level < 1)
        return kAdxSilence;
    // Level 128 gives 0, the loudest. With the sine in radians, level 64 gives sin(0.5) squared,
    // about 0.23, times 0.28 times -960: -61, or 6.1 dB down. Level 1 still gives about -188;
    // below it the result jumps to silence. Without the cap at 128 a higher level would get
    // quieter again, as squaring drops the sign.
    const Real down = Mathf_Sin(Real(kFullVolume - std::min(level, kFullVolume)) / 128.0_r);
    return static_cast<i32>(down * down * 0.28_r * -960.0_r);
}

i32 Adx_ConvPan(i32 pan)
{
    // Maps -64 to 64 onto -16 to 15: 64 gives 63 / 4 = 15 and -64 gives -65 / 4 = -16. The
    // division truncates towards zero, so 0 stays in the middle.
    return (std::clamp(pan, -64, 64) - 1) / 4;
}

void Adx_Play(i32 slot, i32 file, i32 volume, i32 pan)
{
    if (isKeptByScript(slot))
        return;
    prepare(slot, volume, pan, 0);
    File_StartAdxById(playerOf(slot), file);
}

// Holds the stream until Adx_Resume. Unlike Adx_Play it doesn't ask isKeptByScript, so it also
// starts on a voice slot that the story is using.
void Adx_PlayPaused(i32 slot, i32 file, i32 volume, i32 pan)
{
    prepare(slot, volume, pan, 1);
    File_StartAdxById(playerOf(slot), file);
}

void Adx_PlayFilePaused(i32 slot, const char *name, i32 volume, i32 pan)
{
    prepare(slot, volume, pan, 1);
    ADXT_StartFname(playerOf(slot), name);
}

void Adx_Resume(i32 slot)
{
    ADXT_Pause(playerOf(slot), 0);
}

void Adx_Stop(i32 slot)
{
    ADXT_Stop(playerOf(slot));
}

i32 Adx_GetStat(i32 slot)
{
    return ADXT_GetStat(playerOf(slot));
}

i32 Adx_IsStopped(i32 slot)
{
    const i32 status = Adx_GetStat(slot);
    return status == kAdxStopped || status == kAdxEnded;
}

void Adx_SetVolume(i32 slot, i32 volume)
{
    ADXT_SetOutVol(playerOf(slot), Adx_CalcOutVol(slot, volume));
}

void Adx_SetPan(i32 slot, i32 pan0, i32 pan1)
{
    ADXT_SetOutPan(playerOf(slot), 0, Adx_ConvPan(pan0));
    ADXT_SetOutPan(playerOf(slot), 1, Adx_ConvPan(pan1));
}

void Adx_FadeOutStep(i32 slot)
{
    // From full output, 0, eight steps of 120 reach -960. A later Adx_SetVolume undoes the fade,
    // since it computes the output anew.
    const i32 volume = ADXT_GetOutVol(playerOf(slot));
    if (volume > kAdxSilence)
        ADXT_SetOutVol(playerOf(slot), std::max(volume - kFadeStep, kAdxSilence));
}

void Adx_SetMono(i32 mono)
{
    ADXT_SetOutputMono(mono != 0);
}

void Adx_StopAll()
{
    Adx_ResumeSeVoice();
    for (i32 slot = 0; slot < kAdxSlots; slot++)
        Adx_Stop(slot);
    // Blocks until each player reports kAdxStopped, and runs the library's main work itself
    // meanwhile.
    while (!allStopped())
        ADXM_ExecMain();
}

void Adx_PauseSeVoice()
{
    pauseSeVoice(1);
}

void Adx_ResumeSeVoice()
{
    pauseSeVoice(0);
}

i32 Bgm_GetFile(i32 music)
{
    constexpr i32 kFirstAdded = 256, kAddedEnd = 296;
    constexpr i32 kMusicFiles = 2070, kAddedFiles = 203816;
    // Music 255 is file 2325, but 256 is file 204072 and 295 is 204111. From 296 on the usual
    // offset applies again.
    return music + (kFirstAdded <= music && music < kAddedEnd ? kAddedFiles : kMusicFiles);
}

void Bgm_Play(i32 file)
{
    Bgm_PlayEx(file, kUsualVolume, 0);
}

void Bgm_PlayEx(i32 file, i32 volume, i32 pan)
{
    Adx_Play(kMusicSlot, file, volume, pan);
}

void Bgm_Stop()
{
    Adx_Stop(kMusicSlot);
}

void Bgm_SetVolume(i32 volume)
{
    Adx_SetVolume(kMusicSlot, volume);
}

i32 Bgm_GetStat()
{
    return Adx_GetStat(kMusicSlot);
}

i32 Bgm_IsStopped()
{
    return Adx_IsStopped(kMusicSlot);
}

i32 Bgm_IsSilent()
{
    return Bgm_IsStopped() || ADXT_GetOutVol(playerOf(kMusicSlot)) <= kAdxSilence;
}

void Bgm_FadeOutStep()
{
    Adx_FadeOutStep(kMusicSlot);
}

void MapBgm_Play(i32 file)
{
    MapBgm_PlayEx(file, kUsualVolume, 0);
}

void MapBgm_PlayEx(i32 file, i32 volume, i32 pan)
{
    Adx_Play(kAmbienceSlot, file, volume, pan);
}

void MapBgm_Stop()
{
    Adx_Stop(kAmbienceSlot);
}

void MapBgm_SetVolume(i32 volume)
{
    Adx_SetVolume(kAmbienceSlot, volume);
}

i32 MapBgm_GetStat()
{
    return Adx_GetStat(kAmbienceSlot);
}

i32 MapBgm_IsStopped()
{
    return Adx_IsStopped(kAmbienceSlot);
}

void MapBgm_FadeOutStep()
{
    Adx_FadeOutStep(kAmbienceSlot);
}

void StreamSe_Play(i32 effect, i32 file, i32 volume, i32 pan)
{
    Adx_Play(kEffectSlot + effect, file, volume, pan);
}

void StreamSe_PlayDefault(i32 effect, i32 file)
{
    StreamSe_Play(effect, file, kUsualVolume, 0);
}

void StreamSe_PlayPaused(i32 effect, i32 file, i32 volume, i32 pan)
{
    Adx_PlayPaused(kEffectSlot + effect, file, volume, pan);
}

void StreamSe_PlayPausedDefault(i32 effect, i32 file)
{
    StreamSe_PlayPaused(effect, file, kUsualVolume, 0);
}

void StreamSe_Resume(i32 effect)
{
    Adx_Resume(kEffectSlot + effect);
}

void StreamSe_Stop(i32 effect)
{
    Adx_Stop(kEffectSlot + effect);
}

i32 StreamSe_GetStat(i32 effect)
{
    return Adx_GetStat(kEffectSlot + effect);
}

i32 StreamSe_IsStopped(i32 effect)
{
    return Adx_IsStopped(kEffectSlot + effect);
}

void StreamSe_FadeOutStep(i32 effect)
{
    Adx_FadeOutStep(kEffectSlot + effect);
}

void Voice_Play(i32 voice, i32 file, i32 volume, i32 pan)
{
    Adx_Play(kVoiceSlot + voice, file, volume, pan);
}

void Voice_PlayDefault(i32 voice, i32 file)
{
    // Voices default to the full 128, where the other streams take 64.
    Voice_Play(voice, file, kFullVolume, 0);
}

void Voice_PlayChara(i32 voice, i32 character, i32 line)
{
    Voice_PlayCharaEx(voice, character, line, kFullVolume, 0);
}

void Voice_PlayCharaEx(i32 voice, i32 character, i32 line, i32 volume, i32 pan)
{
    Voice_Play(voice, Voice_CharaFile(character, line), volume, pan);
}

void Voice_PlayPaused(i32 voice, i32 file, i32 volume, i32 pan)
{
    Adx_PlayPaused(kVoiceSlot + voice, file, volume, pan);
}

void Voice_PlayPausedDefault(i32 voice, i32 file)
{
    Voice_PlayPaused(voice, file, kFullVolume, 0);
}

void Voice_Resume(i32 voice)
{
    Adx_Resume(kVoiceSlot + voice);
}

void Voice_Stop(i32 voice)
{
    Adx_Stop(kVoiceSlot + voice);
}

i32 Voice_GetStat(i32 voice)
{
    return Adx_GetStat(kVoiceSlot + voice);
}

i32 Voice_IsStopped(i32 voice)
{
    return Adx_IsStopped(kVoiceSlot + voice);
}

void Voice_FadeOutStep(i32 voice)
{
    Adx_FadeOutStep(kVoiceSlot + voice);
}

i32 Voice_CharaFile(i32 character, i32 line)
{
    const i32 language = gSaveData->optFlags & kOtherLanguageFlag ? kOtherLanguage : 0;
    return kFirstVoiceFile + kLinesEach * character + line + language;
}
