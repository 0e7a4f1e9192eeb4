// Shots against shots.
#include "battle/fighter.h"
#include "battle/hits/clash.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "effects/hits/passes.h"
#include "effects/shots/events.h"
#include "effects/shots/struggle.h"
#include "sys/math/vector.h"
#include "sys/tasks/task.h"

// The first two are bits, and kBothLose is both of them, so resolve can test each side by itself.
// kStruggle shares no bit with them.
enum Outcome : i32 { kFirstLoses = 1, kSecondLoses = 2, kBothLose = 3, kStruggle = 4 };

// Whether a record can still take part in a clash. The answer changes during the pass, since
// resolve tags the tasks of those that lose or struggle, and a technique with such a tag drops
// out.
static i32 meetsShots(const EftHitRec *record)
{
    if (!record->task || !EftHit_IsTested(record))
        return 0;
    if (!record->isTechnique)
        return EftHit_MeetsFighters(record);
    return !(record->task->tag & (kContactFighter | kContactStage | kContactClash | kContactStruggle));
}

// First a sweep along both motions, then a test for shots that already overlap. Contact and impact
// points are written only on a hit, and resolve passes the contact points on.
static bool collide(EftHitRec *a, EftHitRec *b)
{
    if (!ColBox_Overlaps(&a->bounds, &b->bounds))
        return false;
    const ColSphere moverA = EftHit_GetMover(a), moverB = EftHit_GetMover(b);
    Real time;
    if (EftDet_Sweep(&moverA, &moverB, &a->motionVec, &b->motionVec, &time)) {
        EftDet_SetContact(a, moverA, time);
        EftDet_SetContact(b, moverB, time);
        return true;
    }
    Vec4 normal;
    a->contactPos.w = b->contactPos.w = 1.0_r;
    if (!ColSphere_SeparateSphere(&moverA, &moverB, &a->contactPos, &b->contactPos, &normal))
        return false;
    // The point on the surface of the first sphere; both records share it, so the impact is in one
    // place.
    Vec3_ScaleAdd(&a->impactPos, &normal, &a->contactPos, moverA.radius);
    b->impactPos = a->impactPos;
    return true;
}

static bool mayStruggle(const EftShotParam &parameters)
{
    constexpr i32 kBeams = 2, kOtherBeam = 8; // kinds

    const i32 kind = parameters.attackKind;
    return parameters.kind != EftShotParam::kSkill && (kind <= kBeams || kind == kOtherBeam) &&
           !(parameters.flags & EftShotParam::kNoStruggle) && parameters.pieces <= 1;
}

static Vec4 between(const Vec4 &from, const Vec4 &to)
{
    Vec4 way;
    Vec3_Sub(&way, &to, &from);
    return way;
}

static Real cosine(Vec4 a, Vec4 b)
{
    Vec3_Normalize(&a, &a);
    Vec3_Normalize(&b, &b);
    return Vec3_Dot(&a, &b);
}

// Head-on they struggle. Otherwise the one that looks away more from the other one loses.
static Outcome compareBeams(const EftHitRec *a, const EftHitRec *b)
{
    // Both records are techniques here, as compare makes sure, so their technique can be read. If
    // either can't struggle, the strengths decide in compare.
    if (!mayStruggle(*a->technique->parameters) || !mayStruggle(*b->technique->parameters))
        return kBothLose;
    // One that fades gives way: it would be gone long before a struggle is over.
    const bool fades = a->task->tag & kContactFades, otherFades = b->task->tag & kContactFades;
    if (fades || otherFades)
        return fades && otherFades ? kBothLose : fades ? kFirstLoses : kSecondLoses;
    const Vec4 motionA = between(a->previousPosition, a->position);
    const Vec4 motionB = between(b->previousPosition, b->position);
    // Taken between the previous positions, because fast shots may already have passed each other.
    // If one goes from 0 to 10 and the other from 30 to 22, the products are 300 and -80, and they
    // struggle.
    const Vec4 way = between(a->previousPosition, b->previousPosition);
    if (Vec3_Dot(&motionA, &way) > 0.0_r && Vec3_Dot(&motionA, &motionB) < 0.0_r)
        return kStruggle;
    // A cosine of 1 means that the shot flies straight away from the other, -1 straight at it. If
    // the first chases the second, it gets -1 and the second 1, so the second loses. On a tie the
    // first one loses.
    const Real turnA = cosine(between(b->position, a->position), motionA);
    const Real turnB = cosine(between(a->position, b->position), motionB);
    return turnA < turnB ? kSecondLoses : kFirstLoses;
}

static Outcome compare(const EftHitRec *a, const EftHitRec *b)
{
    // A technique beats a ki blast whatever their strengths are.
    if (a->isTechnique != b->isTechnique)
        return a->isTechnique ? kSecondLoses : kFirstLoses;
    const Outcome outcome = a->isTechnique ? compareBeams(a, b) : kBothLose;
    // Strength only settles what would otherwise end both: 3 against 2 leaves the first one
    // standing, and equal strengths end both.
    if (outcome != kBothLose || a->strength == b->strength)
        return outcome;
    return a->strength > b->strength ? kSecondLoses : kFirstLoses;
}

static bool isStruggleRefused(const EftHitRec *a, const EftHitRec *b)
{
    if (BtlSeq_GetState() > BtlSeqWork::kFighting)
        return true;
    // In a tag battle TagClash_BeginBeam has the say; otherwise only the first owner's line of
    // sight counts.
    return TagBattle_Active() ? !TagClash_BeginBeam(a->owner, b->owner) : BtlCharApi_IsSightBlocked(a->owner);
}

static void struggle(i32 first, i32 second)
{
    const EftHitRec *a = &EftHit_GetList()->records[first], *b = &EftHit_GetList()->records[second];
    EftTechEvt_RequestStop(a->owner);
    EftTechEvt_RequestStop(b->owner);
    BtlCharApi_SetStruggling(a->owner);
    BtlCharApi_SetStruggling(b->owner);
    // The tag takes both techniques out of meetsShots, so they clash with nothing else in this
    // pass.
    EftHit_SetTaskFlag(first, kContactStruggle, &a->contactPos);
    EftHit_SetTaskFlag(second, kContactStruggle, &b->contactPos);
    EftStruggle_Start(a, b);
}

// Returns whether a struggle has begun.
static bool resolve(i32 first, i32 second)
{
    EftHitRec *a = &EftHit_GetList()->records[first], *b = &EftHit_GetList()->records[second];
    Outcome outcome = compare(a, b);
    a->detFlags |= EftHitRec::kClash;
    if (outcome == kStruggle) {
        if (!isStruggleRefused(a, b)) {
            // There is one struggle at a time. While it lasts, a further pair that would struggle
            // is left untagged, and both shots fly on.
            if (EftStruggle_IsActive())
                return false;
            struggle(first, second);
            return true;
        }
        // A refused struggle ends both beams; their strengths aren't compared any more.
        outcome = kBothLose;
    }
    if (outcome & kFirstLoses)
        EftHit_SetTaskFlag(first, kContactClash, &a->contactPos);
    if (outcome & kSecondLoses)
        EftHit_SetTaskFlag(second, kContactClash, &b->contactPos);
    return false;
}

static bool areEnemies(const EftHitRec *a, const EftHitRec *b)
{
    // A fighter's own shots never clash with each other, nor do those of allies in a tag battle.
    return a->owner != b->owner && !(TagBattle_Active() && TagBattle_Allied(a->owner, b->owner));
}

static void clashWithLater(i32 first)
{
    EftHitList *list = EftHit_GetList();
    EftHitRec *a = &list->records[first];
    for (i32 second = first + 1; second < list->count; second++) {
        // An earlier round may have tagged this shot, so in a tag battle it is tested again before
        // each partner. In other battles it goes on against the rest of the list, even after it
        // has lost.
        if (TagBattle_Active() && !meetsShots(a))
            return;
        EftHitRec *b = &list->records[second];
        if (!areEnemies(a, b) || !meetsShots(b))
            continue;
        // Spheres come after capsules.
        const bool swaps = a->shapeType < b->shapeType;
        // Only the collision test gets the swapped order. Resolve takes the list's order, so that
        // its outcome names the right record.
        if (collide(swaps ? b : a, swaps ? a : b) && resolve(first, second))
            return;
    }
}

void EftDet_ClashPass()
{
    const EftHitList *list = EftHit_GetList();
    // Each record meets only later ones, so a pair is tested once. With fewer than two records the
    // loop does nothing.
    for (i32 i = 0; i + 1 < list->count; i++) {
        if (meetsShots(&list->records[i]))
            clashWithLater(i);
    }
}
