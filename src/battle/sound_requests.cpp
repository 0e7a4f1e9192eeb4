/*
 * Gathers the sounds asked for during a frame in a queue, then gives each a volume and pan from
 * the camera and starts it as a voice, a stream or a sample of a bank. Handles of samples stay in
 * two rings per fighter: one-shots, so that they can be stopped by number, and loops, so that a
 * running one isn't started twice. A loop ends once the queue no longer names it, so
 * BtlCharSnd_PlayRequests must run while the queue is filled, and BtlCharSnd_ClearRequests after
 * it. Tag-team battles have a longer queue and a player per actor for voices and streams.
 */
#include "battle/sound_requests.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/super/records.h"
#include "audio/adx.h"
#include "audio/tag_sound.h"
#include "battle/fighter.h"
#include "battle/fighter/animation.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/load.h"
#include "battle/script/story.h"
#include "battle/setup.h"
#include "battle/sound_queue.h"
#include "battle/tag.h"
#include "cameras/view.h"
#include "core/math/library.h"
#include "objects/face.h"
#include "objects/object.h"
#include "sound/commands.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <algorithm>

constexpr i32 kBody = 3, kHead = 48; // nodes
constexpr Real kNear = 200.0_r, kFar = 1500.0_r;
constexpr i32 kSilent = -1;

// Tag-team battles have more to say.
constexpr i32 kTagRequests = 64;
static BtlCharSndRequest sTagSndReq[kTagRequests];
static i32 sTagSndCount;

// The count is a pointer, so that a request made through a copy of this still raises the real
// counter.
struct Queue {
    BtlCharSndRequest *requests;
    i32 *count;
    i32 most;
};

// Chosen anew at each call, so the kind of battle must not change between the requests and their
// playing. Outside tag-team battles gBtlChars must exist.
static Queue getQueue()
{
    if (TagBattle_Active())
        return {sTagSndReq, &sTagSndCount, kTagRequests};
    return {gBtlChars->sounds.requests, &gBtlChars->sounds.count, BtlCharSndQueue::kMost};
}

void BtlCharSnd_Init()
{
    sTagSndCount = 0;
    if (TagBattle_Active()) {
        Port_ActorAdxStopAll();
        for (i32 actor = 0; actor < TagBattle_Count(); actor++)
            Port_SeActorFile(actor, TagBattle_VoiceBank(BattleSide_GetMemberChara(actor, 0)));
    }
    gBtlChars->sounds = {};
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        for (BtlCharSndRing *ring : {&gBtlChars->oneShots[actor], &gBtlChars->loops[actor]}) {
            *ring = {};
            // Zeroing leaves a handle of 0, which counts as a sound that is still there, so each
            // entry has to be marked empty.
            for (BtlCharSndRing::Entry &entry : ring->entries)
                entry.handle = kSilent;
        }
}

// Empties both queues, whichever is in use. Old requests stay in the arrays until new ones
// overwrite them.
void BtlCharSnd_ClearRequests()
{
    sTagSndCount = gBtlChars->sounds.count = 0;
}

// The span looks into the queue itself, so it holds what was asked for up to this call and is
// stale after the next clearing.
std::span<const BtlCharSndRequest> BtlCharSnd_GetRequests()
{
    const Queue queue = getQueue();
    return {queue.requests, static_cast<std::size_t>(*queue.count)};
}

// A full queue drops the request without notice: outside tag-team battles that is the fifth of a
// frame. The position is copied, so callers may pass a local one.
void BtlCharSnd_Request(const Vec4 *position, i32 fighter, i32 kind, Real nearDistance, Real farDistance, i32 sound)
{
    if (!gBtlChars)
        return;
    const Queue queue = getQueue();
    if (*queue.count < queue.most)
        queue.requests[(*queue.count)++] = {
            *position, nearDistance, farDistance, sound, static_cast<i8>(fighter), static_cast<u8>(kind), {}};
}

void BtlCharSnd_RequestAt(const Vec4 *position, i32 kind, i32 sound, Real nearDistance, Real farDistance)
{
    BtlCharSnd_Request(position, -1, kind, nearDistance, farDistance, sound);
}

static void request(const BtlChar *fighter, i32 node, i32 kind, i32 sound)
{
    Vec4 position;
    // The place is read now, so the sound stays where the node was when it was asked for, even if
    // the fighter moves on before it plays.
    BtlCharApi_GetNodePos(fighter->objectId, node, &position);
    BtlCharSnd_Request(&position, fighter->actor, kind, kNear, kFar, sound);
}

void BtlCharSnd_PlayCommon(BtlChar *fighter, i32 sound)
{
    request(fighter, kBody, kSoundCommon, sound);
}

void BtlCharSnd_PlayCommonFar(BtlChar *fighter, i32 sound)
{
    constexpr Real kEverywhere = 100000.0_r;

    Vec4 position;
    BtlCharApi_GetNodePos(fighter->objectId, kBody, &position);
    BtlCharSnd_Request(&position, fighter->actor, kSoundCommon, kEverywhere, kEverywhere, sound);
}

void BtlCharSnd_PlayStage(BtlChar *fighter, i32 sound)
{
    request(fighter, kBody, kSoundStage, sound);
}

static i32 ownKind(const BtlChar *fighter)
{
    // Actors above 1 share the two kinds by parity: 4 gets kSoundOwn, 5 the one after it.
    return kSoundOwn + (fighter->actor & 1);
}

void BtlCharSnd_PlayOwn(BtlChar *fighter, i32 sound)
{
    request(fighter, kHead, ownKind(fighter), sound);
}

void BtlCharSnd_PlayStream(BtlChar *fighter, i32 file)
{
    request(fighter, kBody, kSoundStream, file);
}

void BtlCharSnd_PlayVoice(BtlChar *fighter, i32 line)
{
    request(fighter, kHead, kSoundVoice + (fighter->actor & 1), line);
}

// The index isn't tested, so kind must be 0 to 7. The sampled kinds have a bit each, from 4 for
// kSoundCommon to 32 for the second own kind; streams and voices have -1.
i32 BtlCharSnd_GetBankMask(i32 kind)
{
    constexpr i32 kMasks[] = {4, 8, 16, 32, -1, -1, -1, -1};

    return kMasks[kind];
}

static bool isRequested(i32 actor, const BtlCharSndRing::Entry &entry)
{
    const Queue queue = getQueue();
    return std::any_of(queue.requests, queue.requests + *queue.count, [&](const BtlCharSndRequest &asked) {
        // Position and distances don't count, so the loop of a moving fighter is still recognised
        // as the same.
        return asked.fighter == actor && asked.sound == entry.sound && asked.kind == entry.kind;
    });
}

// One that the driver can't be told of in this frame is still there in the next.
static void stop(BtlCharSndRing::Entry *entry)
{
    if (Snd_StopHandle(entry->handle))
        entry->handle = kSilent;
}

static void stopOneShot(BtlChar *fighter, i32 kind, i32 sound)
{
    // Goes through the whole ring, since several entries can hold the same sound. A request spares
    // them only if it was made before this call.
    for (BtlCharSndRing::Entry &entry : gBtlChars->oneShots[fighter->actor].entries)
        if (entry.handle >= 0 && entry.kind == kind && entry.sound == sound && !isRequested(fighter->actor, entry))
            stop(&entry);
}

void BtlCharSnd_StopCommon(BtlChar *fighter, i32 sound)
{
    stopOneShot(fighter, kSoundCommon, sound);
}

void BtlCharSnd_StopOwn(BtlChar *fighter, i32 sound)
{
    stopOneShot(fighter, ownKind(fighter), sound);
}

static void stopUnrequestedLoops(const BtlChar *fighter)
{
    // A dead fighter's loops end even when they are still asked for, just as playLoop begins none
    // for him.
    for (BtlCharSndRing::Entry &entry : gBtlChars->loops[fighter->actor].entries)
        if (entry.handle >= 0 && (BtlChar_IsDead(fighter) || !isRequested(fighter->actor, entry)))
            stop(&entry);
}

// From where the camera is to the place, against the way that it looks. 0 straight ahead or behind.
static Real findAngle(const Vec4 &way, const Vec4 &facing)
{
    // A direction straight up or down has no heading to compare, so the pan stays in the middle.
    const auto isUpright = [](const Vec4 &v) { return Port_fabsf(v.x) < 0.001_r && Port_fabsf(v.z) < 0.001_r; };
    if (isUpright(way) || isUpright(facing))
        return 0.0_r;
    return BtlUtil_WrapAngle(Port_atan2f(way.x, way.z) - Port_atan2f(facing.x, facing.z));
}

void BtlCharSnd_CalcVolPan(const Vec4 *position, Real nearDistance, Real farDistance, i32 *volume, i32 *pan)
{
    constexpr i32 kFull = 128, kHalf = 64, kUnderText = 32;

    *pan = 0;
    *volume = TagBattle_Active() ? kFull : kHalf;
    // Here place and distances don't matter: the sound stays centred, at 128 in tag-team battles
    // and at 64 on a split screen.
    if (TagBattle_Active() || Battle_IsSplitScreen())
        return;
    Mtx camera;
    Mtx_InverseRT(&camera, &gBtlCamView->view);
    Vec4 way;
    Vec3_Sub(&way, position, &camera.row[3]);
    // With distances of 200 and 1500, a sound 850 away has a share of 1 - 650 / 1300 = 0.5 and a
    // volume of 64. Nearer than 200 the share exceeds 1, beyond 1500 it is negative; the clamp
    // turns these into 128 and 0.
    const Real share = 1.0_r - (Vec3_Length(&way) - nearDistance) / (farDistance - nearDistance);
    *volume = std::clamp(static_cast<i32>(share * Real(kFull)), 0, kFull);
    *pan = std::clamp(static_cast<i32>(Port_sinf(findAngle(way, camera.row[2])) * Real(kHalf)), -kHalf, kHalf);
    // Text in story battles takes 32 off: 128 becomes 96, and 32 or less becomes silence.
    if (Battle_GetMode() == kModeStory && BtlScript_IsTextShown())
        *volume = std::max(*volume - kUnderText, 0);
}

// A request once it is placed: the actor is fit to be an index, and volume and pan stand in for
// position and distances.
struct Play {
    i32 actor;
    i32 kind, sound;
    i32 volume, pan;
};

static void streamInTeams(const Play &play, i32 isVoice, i32 file)
{
    PortAdxPlayer *player = Port_ActorAdx(play.actor, isVoice);
    if (!player)
        return;
    // Pan and volume are set before the file starts, so that it doesn't begin with those of the
    // one before.
    for (i32 channel = 0; channel < 2; channel++)
        ADXT_SetOutPan(player, channel, Adx_ConvPan(play.pan));
    ADXT_SetOutVol(player, Adx_CalcOutVol(isVoice ? kVoiceSlot : kEffectSlot, play.volume));
    ADXT_Pause(player, 0);
    File_StartAdxById(player, file);
}

static void playVoice(const Play &play)
{
    constexpr i32 kSharedCharacter = 86;

    const BtlChar *fighter = BtlChar_Get(play.actor);
    // Fighters on the common tables take their lines from character 86 in place of their own.
    const i32 character = BtlChar_UsesCommonTables(fighter) ? kSharedCharacter : BtlChar_GetObj(fighter)->character;
    if (TagBattle_Active())
        streamInTeams(play, 1, Voice_CharaFile(character, play.sound));
    else
        Voice_PlayCharaEx(play.actor & 1, character, play.sound, play.volume, play.pan);
}

static void playStream(const Play &play)
{
    const i32 isVoice = play.kind == kSoundVoiceFile;
    if (TagBattle_Active())
        streamInTeams(play, isVoice, play.sound);
    else if (isVoice)
        Voice_Play(play.actor & 1, play.sound, play.volume, play.pan);
    else
        StreamSe_Play(play.actor & 1, play.sound, play.volume, play.pan);
}

static bool isOwn(i32 kind)
{
    return kind == kSoundOwn || kind == kSoundOwn + 1;
}

static bool loops(const Play &play)
{
    // Actors 0 and 2 have the same kind and so the same mask, 16, which can't tell their sounds
    // apart. In tag-team battles the actor's own file has to be asked.
    return TagBattle_Active() && isOwn(play.kind) ? Port_SeActorLoop(play.actor, play.sound)
                                                  : Snd_IsLoopSe(BtlCharSnd_GetBankMask(play.kind), play.sound);
}

static i32 startSample(const Play &play)
{
    constexpr i32 kFirstSlot = 2;

    const i32 bank = BtlCharSnd_GetBankMask(play.kind);
    if (!TagBattle_Active())
        return Snd_PlaySeEx(bank, play.sound, play.volume, play.pan, 0);
    // Own sounds of a tag-team battle go to the driver directly, with the loop flag found per
    // actor. Their volume slot is the kind plus 2, so 4 or 5.
    const i32 handle = isOwn(play.kind)
                           ? Snd_QueuePlay(bank, play.sound, Snd_ScaleVolume(play.kind + kFirstSlot, play.volume),
                                           Snd_ScalePan(play.pan), 0, loops(play))
                           : Snd_PlaySeEx(bank, play.sound, play.volume, play.pan, 0);
    // Bank and number don't say which of several actors plays, so the handle is tied to him as
    // soon as it exists.
    Port_SeBind(handle, play.actor);
    return handle;
}

// The driver knows 256 sounds in a bank.
static BtlCharSndRing::Entry makeEntry(const Play &play)
{
    // This starts the sample too, so call it only when there is an entry to keep the handle in.
    return {startSample(play), play.sound & 0xFF, static_cast<u8>(play.kind), {}};
}

static void playLoop(const Play &play)
{
    BtlCharSndRing *ring = &gBtlChars->loops[play.actor];
    const auto runs = [&](const BtlCharSndRing::Entry &entry) {
        return entry.handle >= 0 && entry.sound == play.sound && entry.kind == play.kind;
    };
    if (BtlChar_IsDead(BtlChar_Get(play.actor)) || std::ranges::any_of(ring->entries, runs))
        return;
    // Searches from next past entries in use: with next at 1 and entries 1 and 2 taken, it fills 3
    // and moves next to 2. With all four taken nothing starts.
    for (i32 i = 0; i < BtlCharSndRing::kEntries; i++) {
        BtlCharSndRing::Entry *entry = &ring->entries[(ring->next + i) % BtlCharSndRing::kEntries];
        if (entry->handle >= 0)
            continue; // one that nobody could stop must not begin
        *entry = makeEntry(play);
        ring->next = (ring->next + 1) % BtlCharSndRing::kEntries;
        return;
    }
}

static void playOneShot(const Play &play)
{
    BtlCharSndRing *ring = &gBtlChars->oneShots[play.actor];
    // Unlike a loop, this overwrites the entry at next without looking. The fifth one-shot
    // replaces the first, which isn't stopped but can no longer be reached by stopOneShot.
    ring->entries[ring->next] = makeEntry(play);
    ring->next = (ring->next + 1) % BtlCharSndRing::kEntries;
}

static void play(const BtlCharSndRequest &asked)
{
    // A request without a fighter has -1, which becomes 0 because rings and players are indexed by
    // actor.
    Play play{std::max<i32>(asked.fighter, 0), asked.kind, asked.sound, 0, 0};
    BtlCharSnd_CalcVolPan(&asked.position, asked.nearDistance, asked.farDistance, &play.volume, &play.pan);
    // Voices and streams are sorted out first, because loops() looks into a bank and they have
    // none.
    if (play.kind == kSoundVoice || play.kind == kSoundVoice + 1)
        playVoice(play);
    else if (play.kind == kSoundVoiceFile || play.kind == kSoundStream)
        playStream(play);
    else if (loops(play))
        playLoop(play);
    else
        playOneShot(play);
}

void BtlCharSnd_PlayRequests()
{
    const Queue queue = getQueue();
    for (i32 i = 0; i < *queue.count; i++)
        play(queue.requests[i]);
    // Has to run even when nothing was asked for: an empty queue is what ends the loops of the
    // frame before.
    for (i32 actor = 0; actor < gBtlChars->count; actor++)
        stopUnrequestedLoops(BtlChar_Get(actor));
}

static void speak(BtlChar *fighter, i32 line)
{
    BtlCharSnd_PlayVoice(fighter, line);
    // The mouth gets the same line number as the voice, so that the lips go with what is heard.
    BtlObj_SetSubState(BtlChar_GetObj(fighter), kMouthLips, line);
}

// Of techniques: a cry, and four sounds, of which some stay away for some targets.
static void playOwnSounds(BtlChar *fighter, i32 slot)
{
    constexpr i32 kFirst = 45, kSounds = 4;
    constexpr u32 kSkipsSecond = 0x20;

    for (i32 i = 0; i < kSounds; i++) {
        // Only the second and third sound can stay away, and only for a kArtificial target: the
        // technique's flag 0x20 drops the second, 0x40 the third.
        const bool maySkip = i == 1 || i == 2;
        if (!BtlAnim_TestAttr(fighter, BtlMotionEvent::kSounds << i) ||
            (maySkip && BtlOpp_GetTraits(fighter) & BtlParamBlock::kArtificial &&
             BtlSuper_GetFlags(fighter, slot) & kSkipsSecond << (i - 1)))
            continue;
        // Each slot has four numbers in a row: the first 45 to 48, the next 49 to 52.
        BtlCharSnd_PlayOwn(fighter, kFirst + kSounds * (slot - BtlSuperBlock::kFirstSlot) + i);
    }
}

void BtlCharSnd_PlayTechSounds(BtlChar *fighter)
{
    constexpr i32 kFirstLine = 83;

    const i32 slot = BtlAct_GetCurrentClass(fighter);
    if (slot < 0 || slot > BtlSuperBlock::kUltimate)
        return;
    if (slot >= BtlSuperBlock::kFirstSlot)
        playOwnSounds(fighter, slot);
    // Two lines per slot: slot 0 has 83 and 84, slot 2 has 87 and 88. Slots before kFirstSlot get
    // lines but no sounds of their own.
    const i32 line = kFirstLine + 2 * slot;
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kSpeaks))
        speak(fighter, line);
    if (BtlAnim_TestAttr(fighter, BtlMotionEvent::kSpeaksAgain))
        speak(fighter, line + 1);
}

i32 BtlCharApi_GetSoundCount(i32 fighter)
{
    if (!gBtlChars)
        return 0;
    const auto &entries = gBtlChars->oneShots[fighter].entries;
    return static_cast<i32>(
        std::ranges::count_if(entries, [](const BtlCharSndRing::Entry &entry) { return entry.handle >= 0; }));
}

// Each out pointer may be null. With an index of BtlCharApi_GetSoundCount or more nothing is
// written, and the caller's values stay.
void BtlCharApi_GetSound(i32 fighter, i32 index, i32 *handle, i32 *banks, i32 *value)
{
    if (!gBtlChars)
        return;
    for (const BtlCharSndRing::Entry &entry : gBtlChars->oneShots[fighter].entries) {
        // The index counts only entries in use, since an empty one ends the test before the
        // decrement. With entries 0 and 2 in use, index 1 passes 0, skips 1 and gives 2.
        if (entry.handle < 0 || index--)
            continue;
        if (handle)
            *handle = entry.handle;
        if (banks)
            *banks = BtlCharSnd_GetBankMask(entry.kind);
        if (value)
            *value = entry.sound;
        return;
    }
}
