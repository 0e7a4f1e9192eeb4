/*
 * Hooks for the lockstep, each switched on by its own variable. Sending can replace this seat's
 * input, waiting can hold back a frame, and delivery works on the records of all seats. Changes to
 * the battle hang on the delivered frame or the state of the fight, so that machines with the same
 * variables make them at the same point. The audit and the pictures only observe.
 */
#include "watch/selftests/online_tests.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "battle/fighter.h"
#include "battle/fighter/record.h"
#include "battle/tag.h"
#include "battle/tag/lockstep.h"
#include "cameras/cut_camera.h"
#include "core/environment.h"
#include "core/fnv_hash.h"
#include "watch/selftests/coop_scene.h"
#include "watch/selftests/scene_tools.h"
#include "watch/traces/battle.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <utility>

namespace {

// A missing variable and text that isn't a number both give 0, so for the hit test actor 0 and
// slot 0 are the defaults.
i32 numberOf(const char *variable)
{
    const char *text = Port_GetTestEnv(variable);
    return text ? std::atoi(text) : 0;
}

void requestTechnique(i32 actor, i32 slot)
{
    BtlChar *fighter = BtlChar_Get(actor);
    BtlGauge *gauge = Scene_Gauge(actor);
    // Filled first, so that lack of ki doesn't stand in the way of the technique.
    gauge->ki = gauge->maxKi;
    BtlAct_QueueTechnique(fighter, slot);
    BtlAct_Request(fighter, BtlAct_GetQueued(fighter));
}

void showInput(u32 frame, const TagInputRecord *records)
{
    u32 hash = kFnv32Start;
    const u8 *bytes = reinterpret_cast<const u8 *>(records);
    // Covers the records of all fighters in the battle, though only four bytes of the first two
    // are printed. Equal hashes for a frame on two machines mean they were most likely given the
    // same input.
    for (u32 i = 0; i < static_cast<u32>(TagBattle_Count()) * sizeof *records; i++)
        hash = FnvHash_Add32(hash, bytes[i]);
    const u8 *first = records[0].buttons, *second = records[1].buttons;
    std::fprintf(stderr, "tag delivered input: frame=%u hash=%08X p0=%02X%02X%02X%02X p1=%02X%02X%02X%02X\n", frame,
                 hash, first[0], first[1], first[2], first[3], second[0], second[1], second[2], second[3]);
}

void requestInCut(u32 frame)
{
    constexpr u32 kFrame = 650;
    if (frame != kFrame)
        return;
    requestTechnique(0, 3);
    std::fprintf(stderr, "tag net cut fixture: native technique requested at shared frame=%u\n", kFrame);
}

// One after the other, but the two of the test face each other.
void standInRow(i32 actor, i32 victim)
{
    constexpr Real kSpace = 40.0_r;

    TagBattle_SetTarget(actor, victim);
    TagBattle_SetTarget(victim, actor);
    Vec4 place = Scene_StartPlace(0);
    // From the start place of actor 0 the fighters stand 40 apart in x, so actor 2 is at 80.
    for (i32 other = 0; other < TagBattle_Count(); other++, place.x = place.x + kSpace)
        Scene_Place(other, place);
    Scene_Place(actor, Scene_Position(actor)); // towards where the victim is now
}

void reportRecovery(u32 frame, i32 actor)
{
    constexpr i32 kPause = 120;
    static bool acted;
    static i32 rested;

    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    const bool acts = BtlAct_IsTechniqueId(action);
    acted |= acts;
    // Counts ticks in a row without a technique, beginning after the first one was seen; another
    // technique sets it back to 0. The test for equality below prints one line for each such rest,
    // not one per tick.
    rested = acts || !acted ? 0 : rested + 1;
    if (rested == kPause)
        std::fprintf(stderr, "hit online repro: recovered frame=%u action=%x\n", frame, static_cast<u32>(action));
}

// Nobody plays but the test.
void reproduceHit(u32 frame, TagInputRecord *records)
{
    constexpr i32 kFirstTick = 30;
    static bool isRequested;

    // Done before any return, so the pads are already silenced before the fight begins.
    std::fill_n(records, kTagSeats, kTagNeutralInput);
    // Flipping the lowest bit pairs 0 with 1 and 2 with 3. If either of the two is not in the
    // battle, nothing is requested.
    const i32 actor = numberOf("KLX_TAG_HIT_ACTOR"), victim = actor ^ 1, slot = numberOf("KLX_TAG_HIT_REPRO");
    if (!Watch_IsFighting(kFirstTick - 1) || std::max(actor, victim) >= TagBattle_Count())
        return;
    // The first pass falls through and sets up the hit; each later one only watches for the
    // recovery.
    if (std::exchange(isRequested, true))
        return reportRecovery(frame, actor);
    standInRow(actor, victim);
    requestTechnique(actor, slot);
    std::fprintf(stderr, "hit online repro: first-request frame=%u actor=%d victim=%d slot=%d\n", frame, actor, victim,
                 slot);
}

void captureSequence(u32 frame)
{
    constexpr u32 kFirst = 600, kPictures = 60;
    if (frame >= kFirst && frame < kFirst + kPictures)
        Port_TagCapture();
}

bool showsCut()
{
    const BtlChar *fighter = BtlChar_Get(TagBattle_CameraActor(TagBattle_ViewActor()));
    return ChrCam_IsCutActive(fighter);
}

void captureOnce(u32 frame)
{
    constexpr u32 kFirst = 1050, kLast = 1800;
    static bool isTaken;
    // Waits from frame 1050 for a moment without a cut, but no longer than frame 1800, when the
    // picture is taken regardless.
    if (isTaken || frame < kFirst || (showsCut() && frame < kLast))
        return;
    isTaken = true;
    Port_TagCapture();
}

} // namespace

void OnlineTests_Send(u32 frame, TagInputRecord *record)
{
    // Test 0 means none and leaves the seat's own input as it is.
    if (const i32 test = numberOf("KLX_TAG_COOP_TEST"))
        *record = CoopScene_Play(test, frame);
}

bool OnlineTests_MustWait()
{
    constexpr u32 kPasses = 4;
    static u32 passes;
    // Answers yes three times and no on each fourth call, so the lockstep is slowed but still
    // moves on.
    return Port_GetTestEnv("KLX_TAG_WAIT_TEST") && ++passes % kPasses;
}

void OnlineTests_Deliver(u32 frame, TagInputRecord *records)
{
    // Comes before the audit, so the printed input is the neutral one the battle really gets.
    if (Port_GetTestEnv("KLX_TAG_HIT_REPRO"))
        reproduceHit(frame, records);
    if (Port_GetTestEnv("KLX_TAG_INPUT_AUDIT"))
        showInput(frame, records);
    if (Port_GetTestEnv("KLX_TAG_NET_CUT_TEST"))
        requestInCut(frame);
    // The sequence goes first: with both variables set, the single picture isn't taken.
    if (Port_GetTestEnv("KLX_TAG_RENDER_SEQUENCE"))
        captureSequence(frame);
    else if (Port_GetTestEnv("KLX_TAG_ONLINE_CAPTURE"))
        captureOnce(frame);
}
