// Whose body motions are made for: victims move as their attacker's files say, and all who share motions have those of
// one common body. Some motions carry their fighter along, from where he stands or only ahead, and some don't. Some
// who lie can dodge.
#include "battle/fighter/animation.h"
#include "objects/animation/clip.h"
#include "objects/object.h"
#include "tests/disc/themes/entries.h"

#include <algorithm>

namespace {

enum { kModel = 3, kFlags = 3, kCommonBody = 13 }; // entries of a model's file and of the battle pack, counted from 1

// A body of any fighter's, as the places of its nodes.
Bytes writeBody(OtherDisc &disc, ThemeDraw &d)
{
    Vec3 places[BtlMotion::kTracks] = {};
    auto *model = disc.record<ModelHeader>(d.any(fighterModels(disc)), kModel);
    auto *part = reinterpret_cast<ModelPart *>(reinterpret_cast<u8 *>(model) + model->parts);
    for (; part; part = part->following()) {
        if (part->node < BtlMotion::kTracks)
            places[part->node] = {part->rest.x, part->rest.y, part->rest.z};
    }
    return Bytes().put(places);
}

bool isVictims(i32 motion)
{
    constexpr i32 kThrown[] = {151, 393}, kFirstSteps = 289, kSteps = 5, kNextTechnique = 34, kTechniques = 3;

    const i32 step = motion - kFirstSteps;
    return std::ranges::count(kThrown, motion) ||
           (step >= 0 && step < kTechniques * kNextTechnique && step % kNextTechnique < kSteps);
}

void drawMotions(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kBattlePack = 2;
    constexpr u32 kRoots[] = {0, 0, 0, kMotionNoRoot, kMotionRebased, kMotionRebased | kMotionNoRootX};

    if (d.chance(80)) {
        const Bytes body = writeBody(disc, d);
        Bytes &pack = disc.file(kBattlePack);
        const u32 place = pack.align(16).size();
        pack.add(body).set(sizeof(u32) * kCommonBody, place);
    }
    auto *flags = disc.record<u32>(kBattlePack, kFlags);
    for (i32 motion = 0; motion < BtlObjFiles::kMotions; motion++) {
        const u32 paired = isVictims(motion) && d.chance(80) ? kMotionPaired : 0;
        const u32 ready = flags[motion] & kMotionDown && d.chance(30) ? kMotionReady & ~kMotionStanding : 0;
        d.set(&flags[motion], flags[motion] | d.any(kRoots) | paired | ready);
    }
}

const DiscTheme motions("motions", drawMotions);

} // namespace
