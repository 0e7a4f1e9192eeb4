// What the fighters' cameras show of their moves.
#include "actions/parameter_pack.h"
#include "cameras/cut_camera.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/other_disc.h"

namespace {

constexpr i32 kOwnCuts = 10, kSharedCuts = 35;

// The four nodes are drawn apart from each other, so a cut may begin and end at the same node, or
// look at the one it sees from.
void drawCut(ThemeDraw &d, BtlCutRecord *cut)
{
    constexpr u8 kNodes[] = {0, 3, 7, 10, 17, 20, 34, 46, 47, 64, 70};
    constexpr u16 kFlags = 0x1FF,
                  kBuild = 0x7FF; // one that holds belongs to an action that ends it

    for (u8 *node : {&cut->eyeNode, &cut->eyeEndNode, &cut->lookNode, &cut->lookEndNode})
        d.set(node, d.any(kNodes));
    d.set(&cut->yaw, d.between(-180.f, 180.f));
    // Each of the three changes is 0 in half of the draws, by a roll of its own, so about one cut
    // in eight has no change at all.
    d.set(&cut->yawDelta, d.chance(50) ? 0.f : d.between(-180.f, 180.f));
    // Stays ten degrees short of straight up and down.
    d.set(&cut->pitch, d.between(-80.f, 80.f));
    d.set(&cut->pitchDelta, d.chance(50) ? 0.f : d.between(-80.f, 80.f));
    d.set(&cut->distance, d.between(0.f, 8.f));
    d.set(&cut->distanceDelta, d.chance(50) ? 0.f : d.between(-4.f, 4.f));
    d.set(&cut->duration, d.between(0.f, 5.f));
    d.set(&cut->flags, d.flags(kFlags));
    d.set(&cut->build, d.flags(kBuild));
}

// The 35 shared cuts are one array in the battle pack; each fighter's ten are in that character's
// parameters.
void drawCuts(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kCharacterPacks = 4150, kParameters = 2, kBattlePack = 2, kShared = 5;

    for (i32 i = 0; i < kSharedCuts; i++)
        drawCut(d, disc.record<BtlCutRecord>(kBattlePack, kShared) + i);
    for (const Fighter &fighter : sampleFighters()) {
        auto *pack = disc.record<BtlParamPack>(kCharacterPacks + fighter.character, kParameters);
        for (i32 i = 0; i < kOwnCuts; i++)
            drawCut(d, reinterpret_cast<BtlCutRecord *>(pack->cuts) + i);
    }
}

const DiscTheme cuts("cuts", drawCuts);

} // namespace
