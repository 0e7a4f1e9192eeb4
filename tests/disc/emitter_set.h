// Writes emitter sets, with the entries that follow them in an effect pack.
//
//     EmitterSet set(5);
//     set.addBall(kAtFire, EftEmitRec::kRidesOnShot, {colour, 5});
//     const std::vector<Bytes> entries = set.write();
#pragma once

#include "effects/shots/emitters/set.h"
#include "tests/disc/bytes.h"
#include "tests/disc/canvas.h"
#include "tests/disc/texture.h"

class EmitterSet {
public:
    explicit EmitterSet(float hitRadius, u32 pictureSize = 64);

    struct Look {
        Colour colour;
        float size; // half of it, in the world's units
    };

    // They start in a phase at a node, as in EftEmitRec. Add those of one type one after the other.
    EmitterSet &addBall(EftEmitPhase phase, u8 node, const Look &look);
    EmitterSet &addRibbon(EftEmitPhase phase, u8 node, const Look &look);

    // Particles: a burst of sparks to all sides, or those that fall behind something that flies.
    struct Sparks {
        u32 count;
        float speed; // units a frame, at first
        float seconds;
    };
    EmitterSet &addSparks(EftEmitPhase phase, u8 node, const Look &look, const Sparks &sparks);
    EmitterSet &addTrail(EftEmitPhase phase, u8 node, const Look &look);

    // Glowing discs that burst open and fade.
    EmitterSet &addFlash(EftEmitPhase phase, u8 node, const Look &look, float seconds);

    // Beads along a beam, beads that fly out to all sides, writhing strands, and lines that circle around.
    EmitterSet &addLinks(EftEmitPhase phase, u8 node, const Look &look);
    EmitterSet &addRings(EftEmitPhase phase, u8 node, const Look &look);
    EmitterSet &addStrands(EftEmitPhase phase, u8 node, const Look &look);
    EmitterSet &addLightning(EftEmitPhase phase, u8 node, const Look &look);

    // A fan of rays that turn.
    EmitterSet &addLightRays(EftEmitPhase phase, u8 node, const Look &look);

    // Thin white rays that shrink.
    EmitterSet &addRays(EftEmitPhase phase, u8 node, u8 rays);

    // A sprite animation: a star, a ring and sparkles.
    EmitterSet &addBurst(EftEmitPhase phase, u8 node, const Look &look);

    // The last one starts so far along the effect's direction.
    EmitterSet &isAhead(float distance);

    // What rides on the shot belongs to its balls, which it fires at this moment.
    EmitterSet &isFiredAt(EftEmitPhase phase);

    std::vector<Bytes> write() const; // the set comes first

private:
    EftEmitRec &add(EftEmitType type, EftEmitPhase phase, u8 node, std::vector<Bytes> entries);

    // White, fading out to all sides, or only above and below.
    Canvas paintGlow(bool isBand) const;
    Texture writeFullGlow(bool isBand) const;
    Bytes writeDot() const;
    Bytes writeBand() const;

    u32 pictureSize_;
    EftEmitSet set_{};
    std::vector<EftEmitPart> parts_;
    std::vector<EftEmitRec> records_;
    std::vector<Bytes> entries_;
};
