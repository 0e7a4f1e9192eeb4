// What a fighter's shots and his other effects look like.
#include "tests/disc/archive.h"
#include "tests/disc/emitter_set.h"
#include "tests/disc/fighters/files.h"
#include "tests/disc/fighters/parameters.h"
#include "tests/disc/model.h"
#include "tests/disc/sprite_animation.h"

namespace {

// Ki shines in the fighter's colour.
Colour getKiColour(const Fighter &fighter)
{
    constexpr Colour kWhite = {255, 255, 255};
    return mix(fighter.trimColour, kWhite, 0.3f);
}

Bytes writeShot(const EmitterSet &look)
{
    constexpr u32 kStagePlacement = 2800;

    std::vector<Bytes> entries = {{}, {}, Bytes().zeros(kStagePlacement)};
    const std::vector<Bytes> set = look.write();
    entries.insert(entries.end(), set.begin(), set.end());
    return writeArchive(entries);
}

// A band of light from his hand to a ball at its end.
Bytes writeBeam(const Fighter &fighter)
{
    constexpr u8 kFiringHand = 1;

    const Colour colour = getKiColour(fighter);
    return writeShot(EmitterSet(6, fighter.pictureSize)
                         .addRibbon(kAtFire, kFiringHand, {colour, 2.5f})
                         .addLinks(kAtFire, kFiringHand, {colour, 1.5f})
                         .addBall(kAtFire, EftEmitRec::kRidesOnShot, {colour, 4.5f}));
}

Bytes writeHeavyBall(const Fighter &fighter)
{
    constexpr u8 kThere = EftEmitRec::kRidesOnShot;

    const Colour colour = getKiColour(fighter);
    return writeShot(EmitterSet(12, fighter.pictureSize)
                         .addLightning(kAtFire, kThere, {colour, 13})
                         .addBall(kAtFire, kThere, {colour, 12}));
}

Bytes writeBalls(const Fighter &fighter)
{
    return writeShot(EmitterSet(4, fighter.pictureSize)
                         .addBall(kAtFire, EftEmitRec::kRidesOnShot, {getKiColour(fighter), 4})
                         .isFiredAt(kAtFire));
}

Bytes writeTechnique(const Fighter &fighter, i32 technique)
{
    constexpr i32 kUltimate = 2;

    const SpecialShot *shot = findSpecialShot(fighter.character, technique);
    if (shot && (shot->balls > 1 || shot->kind == SpecialShot::kOnBody))
        return writeBalls(fighter);
    const bool isBeam = shot ? shot->kind == SpecialShot::kSweep : technique != kUltimate;
    return isBeam ? writeBeam(fighter) : writeHeavyBall(fighter);
}

// Round and black, with a brass cap.
Bytes writeBomb()
{
    constexpr Colour kIron = {50, 50, 60}, kGlint = {150, 150, 166}, kBrass = {214, 170, 70};
    constexpr std::size_t kMesh = 2, kTextures = 11;
    Canvas picture(64, 64, kIron);
    picture.fill(0, 0, 64, 10, kBrass).disc(16, 24, 5, kGlint).disc(48, 24, 5, kGlint);
    std::vector<Bytes> model(kTextures + 1);
    model[kMesh] = ModelWriter().ball(0, {0, 0, 0}, 1).write();
    model[kTextures] = writeModelTextures({picture}, {20, 20, 24});
    return writeArchive({writeArchive(model)});
}

// Entry 1 tells which of the others a fighter has, from the second on: ki around him, his ki blast, the charged one or
// his bombs, what flashes when he is shocked, and what few have: a burst before a rush, an effect that only some
// characters show, and energy that he draws in.
Bytes writeOwnEffects(const Fighter &fighter)
{
    constexpr u32 kUsual = 0b10111, kAll = 0b1010110111;

    const Colour colour = getKiColour(fighter);
    const auto set = [&fighter](float radius) { return EmitterSet(radius, fighter.pictureSize); };
    const Bytes charge = writeArchive(set(5)
                                          .addRings(kAtStart, 0, {colour, 2})
                                          .addBall(kAtStart, 0, {colour, 9})
                                          .addStrands(kAtStart, 0, {colour, 5})
                                          .write());
    const Bytes blast = writeArchive(set(5).addBall(kAtFire, EftEmitRec::kRidesOnShot, {colour, 3.5f}).write());
    const Bytes chargedBlast = throwsBombs(fighter.character)
                                   ? writeBomb()
                                   : writeArchive(set(7)
                                                      .addBall(kAtFire, EftEmitRec::kRidesOnShot, {colour, 5})
                                                      .addBall(kAtStart, 0, {colour, 2.5f}) // in his hand
                                                      .write());
    const Bytes shock = writeArchive({writeBurstAnimation(colour, 8), writeBurstTextures()});
    const Bytes cameras = writeArchive({{}, {}, {}});
    std::vector<Bytes> effects = {
        writeArchive({Bytes().u32s({kUsual})}), charge, blast, chargedBlast, {}, shock, {}, cameras, {}, {}, {}};
    if (fighter.hasAllEffects) {
        effects[0] = writeArchive({Bytes().u32s({kAll})});
        effects[6] = writeArchive(
            set(5).addLightning(kAtStart, 0, {colour, 6}).addFlash(kAtFire, 1, {colour, 20}, 0.5f).write());
        effects[8] = writeArchive(set(5).addTrail(kAtStart, 0, {colour, 2}).addRings(kAtStart, 0, {colour, 3}).write());
        effects[10] =
            writeArchive(set(5).addStrands(kAtStart, 0, {colour, 4}).addBall(kAtFire, 1, {colour, 4}).write());
    }
    return writeArchive(effects);
}

} // namespace

// The shots of two skills and three techniques, then his own effects.
Bytes writeEffects(const Fighter &fighter)
{
    return writeArchive({{},
                         {},
                         writeTechnique(fighter, 0),
                         writeTechnique(fighter, 1),
                         writeTechnique(fighter, 2),
                         writeOwnEffects(fighter)});
}
