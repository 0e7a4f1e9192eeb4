/*
 * Gives each fighter of a tag-team battle a volume by distance, a sound bank and two stream
 * players. PortAudio_World stores a snapshot of the positions under a mutex, and PortAudio_Gain
 * and PortAudio_Alive answer from it. Effects are tied to fighters through a table indexed by
 * handle. Banks are exchanged under the MixerLock, because voices play out of them.
 */
#include "audio/tag_sound.h"

#include "audio/adx.h"
#include "audio/driver.h"
#include "audio/mixer.h"
#include "core/environment.h"
#include "core/math/types.h"

#include <SDL3/SDL_timer.h>

#include <algorithm>
#include <cmath>
#include <cstdio>
#include <cstring>
#include <mutex>

namespace {

constexpr i32 kFighters = 10;
constexpr u64 kStaleMs = 1500;

struct Point {
    float x, y, z;
};

// Guarded by sWorldLock. Just the first count entries of the arrays are current.
struct PortAudioWorld {
    i32 on;
    i32 viewer;
    i32 secondViewer; // -1 none
    i32 count;
    i32 alive[kFighters];
    Point positions[kFighters];
    u64 updated; // in milliseconds
};
PortAudioWorld sWorld;
std::mutex sWorldLock;

// For each handle the fighter + 1, 0 for nobody.
u8 sHandleOwner[0x10000];

// The file is kept beside the slot because the slot's parts come from it, and voices play out of
// them.
struct FighterBank {
    i32 fileId;
    std::unique_ptr<BankFile> file;
    PortSeBankSlot slot;
};
FighterBank sFighterBanks[kFighters];

bool isFighter(i32 fighter)
{
    return fighter >= 0 && fighter < kFighters;
}

float squaredDistance(const Point &a, const Point &b)
{
    return (a.x - b.x) * (a.x - b.x) + (a.y - b.y) * (a.y - b.y) + (a.z - b.z) * (a.z - b.z);
}

// All of it up to near, nothing from far on.
float fade(float distance, float near, float far)
{
    if (!std::isfinite(distance))
        return 0;
    const float t = std::clamp((distance - near) / (far - near), 0.0f, 1.0f);
    // A smooth curve without corners at either end. From 10 to 160, a distance of 85 gives t = 0.5
    // and half the volume. Near must be less than far.
    return 1 - t * t * (3 - 2 * t);
}

void silenceVoices(i32 fighter)
{
    // Stops just what plays from the fighter's voice bank; other effects that it owns go on.
    for (PortSeVoice &voice : sVoices) {
        if (voice.owner == fighter && isVoiceBank(voice.bank))
            voice.active = 0;
    }
}

} // namespace

void PortAudio_World(i32 tag, i32 view, i32 secondView, i32 count, const Vec4 *positions, const i32 *alive)
{
    const std::lock_guard lock(sWorldLock);
    // The viewer must be one of the counted fighters, since PortAudio_Gain uses it as an index
    // unchecked. When this is off, the count is 0, so nothing is copied and there is no second
    // viewer.
    sWorld.on = tag && count >= 1 && count <= kFighters && view >= 0 && view < count;
    sWorld.count = sWorld.on ? count : 0;
    sWorld.viewer = view;
    sWorld.secondViewer = secondView >= 0 && secondView < sWorld.count ? secondView : -1;
    sWorld.updated = SDL_GetTicks();
    for (i32 i = 0; i < sWorld.count; i++) {
        const Vec4 &at = positions[i];
        sWorld.positions[i] = {static_cast<float>(at.x), static_cast<float>(at.y), static_cast<float>(at.z)};
        sWorld.alive[i] = alive[i];
    }
}

float PortAudio_Gain(i32 fighter, i32 voice)
{
    const std::lock_guard lock(sWorldLock);
    if (!sWorld.on || fighter < 0 || fighter >= sWorld.count)
        return 1;
    // Without a new snapshot for more than 1500 ms, the fighters fall silent instead of sounding
    // from old places.
    if (SDL_GetTicks() - sWorld.updated > kStaleMs)
        return 0;
    const Point &at = sWorld.positions[fighter];
    // Squares are enough to find the nearer of the two viewers, so one root at the end will do.
    float squared = squaredDistance(at, sWorld.positions[sWorld.viewer]);
    if (sWorld.secondViewer >= 0)
        squared = std::min(squared, squaredDistance(at, sWorld.positions[sWorld.secondViewer]));
    // Voices are full up to 8 and gone at 120, other sounds full up to 10 and gone at 160.
    return voice ? fade(std::sqrt(squared), 8, 120) : fade(std::sqrt(squared), 10, 160);
}

i32 PortAudio_Alive(i32 fighter)
{
    const std::lock_guard lock(sWorldLock);
    return sWorld.on && fighter >= 0 && fighter < sWorld.count ? sWorld.alive[fighter] : 1;
}

void Port_SeBind(i32 handle, i32 fighter)
{
    // The low 16 bits choose the entry, so handle 0x10005 shares entry 5 with handle 5, and a new
    // binding replaces the old owner.
    if (handle >= 0)
        sHandleOwner[handle & 0xFFFF] = isFighter(fighter) ? fighter + 1 : 0;
}

i32 Port_SeOwner(i32 handle)
{
    return sHandleOwner[handle & 0xFFFF] - 1;
}

void Port_SeActorFile(i32 fighter, i32 file)
{
    // Asking for the same file again costs nothing. That holds after a failed load too, as the id
    // is stored either way: it isn't tried again until another file has been asked for.
    if (!isFighter(fighter) || file <= 0 || sFighterBanks[fighter].fileId == file)
        return;
    // Loaded before the lock is taken, so that the mixer doesn't wait for the disk.
    std::unique_ptr<BankFile> loaded = bank_file(file);

    const MixerLock lock;
    // Must come before the file is replaced below: that frees the old bank, and a voice still
    // active would play out of it.
    silenceVoices(fighter);
    FighterBank &bank = sFighterBanks[fighter];
    bank.fileId = file;
    bank.file = std::move(loaded);
    bank.slot = {1, bank.file ? bank.file->parts : BankParts(), 0, 1}; // nobody speaks with another's voice
    if (bank.file && Port_GetEnv("KLW_SND_VERBOSE"))
        std::fprintf(stderr, "tag audio bank: actor=%d file=%x bytes=%zu\n", fighter, file, bank.file->content.size());
}

i32 Port_SeActorLoop(i32 fighter, i32 effect)
{
    const PortSeBankSlot *bank = Port_SeActorBank(fighter);
    if (!bank || effect < 0 || effect > 255)
        return 0;
    const auto sample = Bank_Sample(bank->parts.header, effect);
    return sample && sample->loops;
}

const PortSeBankSlot *Port_SeActorBank(i32 fighter)
{
    // A bank that failed to load still has an active slot, with empty parts, so the result isn't
    // null then.
    return isFighter(fighter) && sFighterBanks[fighter].slot.active ? &sFighterBanks[fighter].slot : nullptr;
}

PortAdxPlayer *Port_ActorAdx(i32 fighter, i32 voice)
{
    // Two players lie side by side for each fighter, the voice's second: for fighter 3 they are 6
    // and 7 after kAdxFighterPlayers.
    return isFighter(fighter) ? Adx_Player(kAdxFighterPlayers + 2 * fighter + (voice != 0)) : nullptr;
}

void Port_ActorAdxStop(i32 fighter, i32 voice)
{
    ADXT_Stop(Port_ActorAdx(fighter, voice));
}

void Port_ActorAdxStopAll()
{
    for (i32 player = 0; player < 2 * kFighters; player++)
        ADXT_Stop(Adx_Player(kAdxFighterPlayers + player));
}

void Port_ActorAdxPauseAll(i32 pause)
{
    for (i32 player = 0; player < 2 * kFighters; player++)
        ADXT_Pause(Adx_Player(kAdxFighterPlayers + player), pause);
}
