/*
 * Keeps a second object beside a fighter, and turns the events of its motion into sounds, impacts,
 * speech and changes of its face and parts. The fighter's record holds the object and its resource
 * from attaching to release, and the rest reach the object through that record. One function picks
 * a clip, another moves its frame on, the update poses the object and renews its events, and the
 * event functions act on them. Without a partner they do nothing, and stepping reports the clip as
 * over. The functions that take an object instead of a fighter serve any object.
 */
#include "battle/fighter/partner.h"

#include "actions/action.h"
#include "actions/parameters.h"
#include "actions/super/records.h"
#include "battle/effects/effects.h"
#include "battle/fighter.h"
#include "battle/fighter/opponent.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/sound_requests.h"
#include "core/environment.h"
#include "effects/columns.h"
#include "effects/impacts.h"
#include "objects/chains.h"
#include "objects/face.h"
#include "objects/files.h"
#include "objects/nodes.h"
#include "objects/object.h"
#include "objects/resources.h"
#include "objects/table.h"
#include "sound/stream.h"

#include <cstdio>

constexpr Real kNear = 200.0_r, kFar = 1500.0_r;

void BtlPartner_Attach(BtlChar *fighter, i32 resource, i32 objectId)
{
    // A second partner is not taken while one is attached, so the ids needed to release the first
    // are not lost.
    if (!fighter->partner.attached)
        fighter->partner = {1, resource, objectId, 0};
}

void BtlPartner_Release(BtlChar *fighter)
{
    if (!fighter->partner.attached)
        return;
    // The object goes before its resource, so it never outlives what it was attached with.
    // Clearing the record then makes a second release do nothing.
    BtlObj_Destroy(fighter->partner.objectId);
    BtlRes_Free(fighter->partner.resource);
    fighter->partner = {};
}

BtlObj *BtlPartner_GetObj(const BtlChar *fighter)
{
    return fighter->partner.attached ? BtlObj_Get(fighter->partner.objectId) : nullptr;
}

void BtlPartner_Update(BtlChar *fighter)
{
    BtlObj *partner = BtlPartner_GetObj(fighter);
    if (!partner)
        return;
    const BtlObj *owner = BtlChar_GetObj(fighter);
    // The partner takes the owner's place and turn on every update, so anything written to its own
    // placement is lost; a distance between the two has to come from the motion.
    partner->placement.position = owner->placement.position;
    partner->placement.rotation = owner->placement.rotation;
    BtlObjXf_Update(partner);
    // Saved before the new pose is sampled, while the nodes still have their former positions.
    BtlObj_SaveNodePositions(partner, 0);
    BtlObjAnim_SamplePose(partner);
    // The events must be renewed before the mouth and eyes are set from them in the next step.
    BtlObjAnim_UpdateEvents(partner);
    BtlFxObj_HandleSubStateEvents(partner);
    BtlObjPose_CalcMatrices(partner);
    // The chains work from the matrices of the new pose, and the second calculation brings their
    // result into the matrices.
    BtlObj_UpdateChains(partner);
    BtlObjPose_CalcMatrices(partner);
    partner->flags &= ~BtlObj::kMayBeSeenThrough;
}

// Lets go only of a mouth in one of the held modes; any other mode runs on.
static void freeMouth(BtlObj *object)
{
    const i32 mouth = BtlObj_GetMouthMode(object);
    if (mouth >= kMouthHeld && mouth <= kMouthLastHeld)
        BtlObj_SetSubState(object, kMouthFree, 0);
}

void BtlPartner_PlayAnim(BtlChar *fighter, i32 motion)
{
    BtlObj *partner = BtlPartner_GetObj(fighter);
    // Motions count from kMotions, so kMotions + 5 is clip 5. A lower number gives a negative clip
    // and is ignored.
    const i32 clip = motion - BtlObjFiles::kMotions;
    if (!partner || clip < 0)
        return;
    BtlObjAnim_PlayModel(partner, clip, 0);
    if (Port_GetTestEnv("KLX_VFX_TRACE"))
        std::printf("klx-vfx partner obj=%d anim=%d head=%p flags=%x\n", partner->id, clip,
                    static_cast<void *>(partner->mainLayer.clip.get()), partner->flags);
    // A clip that is missing or has length 0 hides the partner. An event of a later clip can show
    // it again.
    const BtlMotion *played = partner->mainLayer.clip;
    if (!played || !played->length)
        partner->flags &= ~BtlObj::kShown;
    // Part flags and a held mouth left by the last clip are dropped, so that they do not carry
    // over into this one.
    partner->flags &= ~BtlObj::kMotionsParts;
    freeMouth(partner);
    partner->animation.held = 1;
}

// Returns 1 once the clip is over. At length 30, frame 29.5 and step 1, the frame would be 30.5;
// it is held at 30 and the result is 1. Without a partner the result is also 1, so a caller
// waiting for the end does not wait for ever.
i32 BtlPartner_StepAnim(BtlChar *fighter)
{
    BtlObj *partner = BtlPartner_GetObj(fighter);
    if (!partner)
        return 1;
    BtlObjAnim *animation = &partner->animation;
    const Real length = partner->mainLayer.length;
    animation->previousFrame = animation->frame;
    animation->frame += animation->step;
    if (animation->frame < length)
        return 0;
    animation->frame = length;
    return 1;
}

void BtlPartner_LinkToOwner(BtlChar *fighter)
{
    if (BtlObj *partner = BtlPartner_GetObj(fighter))
        BtlObj_CopyLipTables(partner, BtlChar_GetObj(fighter));
}

void BtlPartner_ShowOtherPart(BtlChar *fighter, i32 on)
{
    constexpr i32 kGroup = 4;

    BtlObj *partner = BtlPartner_GetObj(fighter);
    if (!partner)
        return;
    const BtlParamBlock *parameters = partner->files.parameters;
    // The part shows only if the partner's own parameters have it. If they don't, asking for it
    // takes the other branch and clears the flag, as turning it off does. A hidden partner keeps
    // the flag as it was.
    if (on && parameters && parameters->flags & BtlParamBlock::kHasOtherPart)
        partner->flags |= BtlObj::partFlag(kGroup);
    else if (partner->flags & BtlObj::kShown)
        partner->flags &= ~BtlObj::partFlag(kGroup);
}

// Clearing comes second, so it wins when a clip sets and clears the same flag in one frame.
static void setFlag(BtlObj *object, u32 flag, u64 setBy, u64 clearedBy)
{
    if (BtlObjAnim_TestEvent(object, setBy))
        object->flags |= flag;
    if (BtlObjAnim_TestEvent(object, clearedBy))
        object->flags &= ~flag;
}

void BtlFxObj_HandleFlagEvents(BtlObj *object)
{
    if (BtlObjAnim_TestEvent(object, BtlMotionEvent::kVanishes))
        EftShotFx_Start(object->id, 0);
    setFlag(object, BtlObj::partFlag(2), BtlMotionEvent::kShowsPart2, BtlMotionEvent::kHidesPart2);
    setFlag(object, BtlObj::partFlag(3), BtlMotionEvent::kShowsPart3, BtlMotionEvent::kHidesPart3);
}

void BtlFxObj_PlayEventSounds(BtlObj *object)
{
    struct Row {
        u64 event;
        i32 kind;
        i32 sound;
        i32 variants; // in turn; 1 for a single one
    };
    constexpr Row kRows[] = {
        {0x10, kSoundCommon, 40, 3},
        {0x10000000, kSoundCommon, 30, 1},
        {0x20000000, kSoundCommon, 0, 2},
        {0x40000000, kSoundCommon, 6, 3},
        {0x800000000, kSoundCommon, 32, 1},
        {0x1000000000, kSoundCommon, 77, 1},
        {0x2000000000, kSoundCommon, 37, 1},
        {0x4000000000, kSoundCommon, 51, 1},
        {0x10000000000, kSoundCommon, 48, 1},
        {0x20000000000, kSoundStream, 36155, 1},
        {0x80000000000000, kSoundStream, 36157, 1},
        {0x800000000000, kSoundCommon, 72, 1},
        {0x1000000000000, kSoundCommon, 18, 1},
        {0x2000000000000, kSoundCommon, 24, 1},
        {0x4000000000000, kSoundCommon, 44, 1},
        {0x8000000000000, kSoundCommon, 31, 1},
        {0x10000000000000, kSoundCommon, 49, 1},
        {0x20000000000000, kSoundCommon, 4, 2},
        {0x80000000, kSoundStage, 0, 2},
    };
    constexpr i32 kUsual = 51, kOther = 11;

    Vec4 position;
    BtlCharApi_GetNodePos(object->id, kNodeBody, &position);
    const BtlParamBlock *parameters = object->files.parameters;
    // The rows don't exclude each other: a frame with several events requests a sound for each.
    for (const Row &row : kRows) {
        if (!BtlObjAnim_TestEvent(object, row.event))
            continue;
        // Sound 40 with 3 variants gives 40, 41 or 42, by the frame.
        i32 sound = row.sound + BtlChar_FrameMod(row.variants);
        // Only the row with sound 51 can match, and characters with this flag get 11 in its place.
        if (sound == kUsual && parameters && parameters->flags & BtlParamBlock::kOtherEventSounds)
            sound = kOther;
        BtlCharSnd_RequestAt(&position, row.kind, sound, kNear, kFar);
    }
}

void BtlFxObj_HandleSubStateEvents(BtlObj *object)
{
    constexpr i32 kMouths = 3;
    constexpr i32 kWide = 2, kBlinks = 9;

    // Three neighbouring event bits stand for three held modes in the same order. If several are
    // set, the last one stays.
    for (i32 i = 0; i < kMouths; i++)
        if (BtlObjAnim_TestEvent(object, BtlMotionEvent::kMovesMouth << i))
            BtlObj_SetSubState(object, kMouthHeld + i, 0);
    if (BtlObjAnim_TestEvent(object, BtlMotionEvent::kWidensEyes))
        BtlObj_SetEyeFrame(object, kWide);
    // Tested last, so freeing the face wins over a mouth or wide eyes set in the same frame.
    if (BtlObjAnim_TestEvent(object, BtlMotionEvent::kFreesFace)) {
        freeMouth(object);
        BtlObj_SetEyeFrame(object, kBlinks);
    }
}

struct PartnerImpact {
    u64 event;
    i32 sound;
    i32 set;
};

static void strike(const BtlChar *fighter, BtlObj *partner, const PartnerImpact &impact, const Vec4 &place)
{
    constexpr i32 kVoice = 1;

    // Takes only the partner's yaw, with pitch 0, so the impact points level however the partner
    // is tilted.
    EftImpactReq request{{}, BtlFx_Direction(partner->placement.rotation.y, 0.0_r), impact.set, partner->id, 0};
    // The node depends on the event that struck, while the sound below comes from the body's
    // place.
    BtlCharApi_GetNodePos(partner->id, BtlCharApi_ObjGetAttrKind(partner->id, impact.event), &request.position);
    request.position.w = 1.0_r;
    EftImpact_SpawnHit(&request);
    BtlCharSnd_RequestAt(&place, kSoundCommon, impact.sound, kNear, kFar);
    // The cry is that of the fighter's opponent, who takes the blow.
    BtlChar_PlayVoice(BtlOpp_Get(fighter), kVoice);
}

static void speak(BtlObj *partner, const Vec4 &place, i32 character, i32 line)
{
    constexpr i32 kLines = 100; // of a character

    BtlCharSnd_RequestAt(&place, kSoundVoiceFile, Voice_CharaFile(0, 0) + character * kLines + line, kNear, kFar);
    BtlObj_SetSubState(partner, kMouthLips, line);
}

static void speakForChange(const BtlChar *fighter, BtlObj *partner, const Vec4 &place)
{
    // Here the partner speaks aloud with its own character's voice, and the return keeps the
    // silent lines below from replacing its lips.
    if (BtlChar_TestFlag(fighter, kFlagFusionEvents + 1) &&
        BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSpeaks | BtlMotionEvent::kSpeaksAgain)) {
        speak(partner, place, partner->character, 98);
        return;
    }
    if (!BtlChar_TestFlag(fighter, kFlagFusionEvents))
        return;
    // The owner speaks; only the mouth moves.
    if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSounds << 1))
        BtlObj_SetSubState(partner, kMouthLips, 97);
    else if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSpeaksAgain))
        BtlObj_SetSubState(partner, kMouthLips, 96);
    else if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSpeaks))
        BtlObj_SetSubState(partner, kMouthLips, 95);
}

static void speakInTechnique(const BtlChar *fighter, BtlObj *partner, const Vec4 &place)
{
    constexpr i32 kFirstLine = 83;

    // A class below the first slot is not a technique and has no lines here.
    const i32 slot = BtlAct_GetCurrentClass(fighter);
    if (slot < BtlSuperBlock::kFirstSlot)
        return;
    // Each slot has two lines, one for each speaking event: slot 3 would give 89 and 90. The voice
    // is that of the owner's active character, not the partner's. With both events in one frame
    // both lines are requested, and the lips follow the second.
    const i32 character = BtlMember_GetActive(fighter)->character, line = kFirstLine + 2 * slot;
    if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSpeaks))
        speak(partner, place, character, line);
    if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kSpeaksAgain))
        speak(partner, place, character, line + 1);
}

void BtlPartner_UpdateEvents(BtlChar *fighter)
{
    BtlObj *partner = BtlPartner_GetObj(fighter);
    if (!partner)
        return;
    Vec4 place;
    BtlCharApi_GetNodePos(partner->id, kNodeBody, &place);
    // A clip may do both in one frame.
    if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kHides))
        partner->flags &= ~BtlObj::kShown;
    // Tested after hiding, so a frame with both events leaves the partner shown.
    if (BtlObjAnim_TestEvent(partner, BtlMotionEvent::kShows))
        partner->flags |= BtlObj::kShown;
    // The heavier blow stands first and the loop ends at the first match, so one frame brings one
    // impact at most. The light one takes sound 2 or 3 by the frame.
    for (const PartnerImpact &impact : {PartnerImpact{BtlMotionEvent::kStrikes, 73, 16},
                                        {BtlMotionEvent::kStrikesLightly, 2 + BtlChar_FrameMod(2), 15}})
        if (BtlObjAnim_TestEvent(partner, impact.event)) {
            strike(fighter, partner, impact, place);
            break;
        }
    BtlFxObj_HandleFlagEvents(partner);
    BtlFxObj_PlayEventSounds(partner);
    speakForChange(fighter, partner, place);
    speakInTechnique(fighter, partner, place);
}
