// From where a shot or blast comes, and how it sounds.
#include "actions/ki_blasts.h"
#include "actions/skills.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/fighter/voices.h"
#include "battle/hits/responses.h"
#include "battle/hits/technique_hit.h"
#include "battle/sound_requests.h"
#include "core/math/library.h"
#include "objects/nodes.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <iterator>

// Those that strike where the owner is, not where the shot is.
static bool comesFromOwner(const EftHitRec *hit)
{
    constexpr i32 kFromOwner = 3;

    const i32 slot = BtlColl_GetSlot(hit);
    // Skill slots count at once; a technique has to name kind 3 in its own record.
    return BtlColl_IsSkillSlot(slot) ||
           (BtlColl_IsTechniqueSlot(slot) && BtlSuper_GetHitDirKind(BtlColl_GetOwner(hit), slot) == kFromOwner);
}

// The vector points the way the hit travels, towards the fighter. A hit that counts from its owner
// runs from owner to fighter, a moving shot gives its velocity, and the rest run from the hit's
// position to the body node.
static void findDirection(const BtlChar *fighter, const EftHitRec *hit, Vec4 *out)
{
    constexpr Real kMoves = 0.01_r;

    if (comesFromOwner(hit)) {
        const BtlChar *owner = BtlColl_GetOwner(hit);
        Vec4_Sub(out, &fighter->pose.position, &owner->pose.position);
        // Half the difference in height goes into y: an owner of 20 against a fighter of 16 adds
        // 2.
        out->y += (BtlCharApi_GetHeight(owner->objectId) - BtlCharApi_GetHeight(fighter->objectId)) / 2.0_r;
    } else if (!hit->noAbsorb && Vec3_Length(&hit->velocity) >= kMoves) {
        *out = hit->velocity;
    } else {
        Vec4 body;
        BtlCharApi_GetNodePos(fighter->objectId, kNodeBody, &body);
        Vec4_Sub(out, &body, &hit->position);
    }
}

static constexpr Real kNothing = 0.001_r;

static bool isLevel(const Vec4 &way)
{
    // Height plays no part here. A way with x and z both within 0.001 has no yaw worth computing,
    // however large its y is.
    return Port_fabsf(way.x) > kNothing || Port_fabsf(way.z) > kNothing;
}

// Two vectors are kept apart: `way` is handed out as the direction, `side` gives the yaw. For a
// shot from straight above, `way` stays vertical while `side` becomes the line from owner to
// fighter.
Real BtlColl_GetHitDir(const BtlChar *fighter, const EftHitRec *hit, Vec4 *direction)
{
    Vec4 way;
    findDirection(fighter, hit, &way);
    Vec4 side = way;
    // A burst strikes in the middle of his body, other shots from straight above. Its owner's aim says where he flies.
    if (!isLevel(way)) {
        Vec4_Sub(&side, &fighter->pose.position, &BtlColl_GetOwner(hit)->pose.position);
        if (Port_fabsf(way.y) <= kNothing)
            way = side;
    }
    // A way with no component above 0.001 is left as it is, since normalizing it would divide by a
    // length near zero.
    if (isLevel(way) || Port_fabsf(way.y) > kNothing)
        Vec3_Normalize(&way, &way);
    if (direction)
        *direction = way;
    // The yaw is 0 along +z and a quarter turn along +x. Without any horizontal part it falls back
    // to 0.
    return isLevel(side) ? Port_atan2f(side.x, side.z) : 0.0_r;
}

i32 BtlColl_IsFacing(const BtlChar *fighter, Real yaw)
{
    // The yaw is that of the hit's travel, so equal angles mean that it flies the way he looks.
    // Facing 0 and yaw 0 give 1, facing 0 and yaw pi give 0.
    return Port_fabsf(BtlUtil_WrapAngle(fighter->pose.rotation.y - yaw)) < kHalfPi;
}

constexpr Real kSoundNear = 200.0_r, kSoundFar = 1500.0_r;

bool BtlColl_IsBlastHeavy(const EftHitRec *hit)
{
    const i32 type = BtlKiBlast_GetTypeOfHit(hit);
    return type == BtlKiBlastRecord::kObject || type == BtlKiBlastRecord::kBomb;
}

static i32 inTurn(i32 even, i32 odd)
{
    // The choice hangs on the frame alone, so two sounds asked for in the same frame get the same
    // variant.
    return BtlChar_FrameMod(2) ? odd : even;
}

void BtlColl_PlayBlastSound(const EftHitRec *hit)
{
    i32 sound = inTurn(17, 27);
    const i32 type = BtlKiBlast_GetTypeOfHit(hit);
    if (type == BtlKiBlastRecord::kObject)
        sound = 66;
    else if (type == BtlKiBlastRecord::kBomb)
        sound = inTurn(13, 12);
    BtlCharSnd_RequestAt(&hit->position, 0, sound, kSoundNear, kSoundFar);
}

void BtlColl_PlayHitSound(BtlChar *fighter, const EftHitRec *hit, i32 kind)
{
    struct Row {
        i32 sound; // negative for none
        i32 voice;
    };
    // Indexed by `kind`. The table is built on each call because the second row depends on the
    // frame.
    const Row rows[] = {{-1, 0}, {inTurn(17, 27), 0}, {71, 1}, {74, 3}, {18, 3}};

    if (kind < 0 || kind >= static_cast<i32>(std::size(rows)))
        return;
    const Row &row = rows[kind];
    // Sound and voice are independent: a null hit leaves out the sound at its position, a null
    // fighter leaves out the voice.
    if (hit && row.sound >= 0)
        BtlCharSnd_RequestAt(&hit->position, 0, row.sound, kSoundNear, kSoundFar);
    if (fighter)
        BtlChar_PlayVoice(fighter, row.voice);
}

void BtlColl_PlayContactSound(const EftHitRec *hit)
{
    // Ki blasts go by their type, techniques and skills by the sound kind in the owner's records.
    // The null fighter below keeps any voice from playing, and the 1 asks for the sound that
    // BtlColl_StartRushCatch uses for a last blow.
    if (!hit->isTechnique) {
        if (hit->blast)
            BtlColl_PlayBlastSound(hit);
        return;
    }
    const i32 slot = BtlColl_GetSlot(hit);
    if (BtlColl_IsTechniqueSlot(slot))
        BtlColl_PlayHitSound(nullptr, hit, BtlSuper_GetHitSound(BtlColl_GetOwner(hit), slot, 1));
    else if (BtlColl_IsSkillSlot(slot))
        BtlColl_PlayHitSound(nullptr, hit, BtlSkill_GetHitSound(BtlColl_GetOwner(hit), slot));
}
