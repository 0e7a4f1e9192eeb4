// The guides who talk on the entry select and on the bracket. Each tournament has one of its own; the last has two.
#pragma once

#include "core/ref.h"
#include "platform/types.h"

struct FlashPlayer;
struct TexRecord;
struct TexSet;

constexpr i32 kTwoGuides = 4; // the tournament that has them

struct TourGuides {
    i32 face;    // where a guide has two, which one shows
    i32 speaker; // where there are two guides
    i32 blinks[2];
    i32 talks[2];
};

// Puts a guide's pictures into an animation's. With eyes that blink, he fills three slots, otherwise two.
void TourGuide_SetFace(Ref<TexRecord> *slots, const TexSet *face, bool hasEyes);
bool TourGuide_HasEyes(i32 tournament);

void TourGuide_Send(FlashPlayer *player, bool in); // with the message window

// To be called before the animation is drawn.
void TourGuides_Prepare(TourGuides *guides, FlashPlayer *player, i32 tournament);
