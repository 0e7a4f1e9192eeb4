// A fighter of the sample data, described in a few words. All his files are written from them.
#pragma once

#include "tests/disc/canvas.h"

#include <span>
#include <string_view>

enum class Hair { kNone, kShort, kSpiky, kParted, kLong, kBun, kTuft };
enum class Hat { kNone, kSailor, kCook, kRain, kTop, kCap, kBand };
enum class Top { kPlain, kStriped, kSleeveless, kVest, kApron, kCoat, kJacket };
enum class Face { kCalm, kStern, kMerry, kBearded, kMoustache, kGlasses };

struct Fighter {
    i32 character;
    std::u16string_view name;

    // His build, 1 for the usual.
    float height, shoulders, belly;

    Colour skin;
    Face face;
    Hair hair;
    Colour hairColour;
    Hat hat;
    Colour hatColour;

    Top top;
    Colour topColour, trimColour;
    float sleeves; // how much of the arm they cover
    Colour trouserColour, bootColour;
    bool hasScarf; // in the trim's colour; it flies behind him

    std::u16string_view technique; // what his techniques are called

    // What makes his files as rich as a disc's.
    i32 beads = 0; // of his necklaces, each on a node of its own; at most 91
    bool hasSash = false;
    u32 pictureSize = 64;
    bool hasAllEffects = false;
};

std::span<const Fighter> sampleFighters();
