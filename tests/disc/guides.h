// The faces that greet players in the sample's menus. Open eyes and an open mouth belong to the face; the others are
// patches that lie over it.
#pragma once

#include "tests/disc/canvas.h"
#include "tests/disc/menu_movie.h"
#include "tests/disc/texture.h"

constexpr i32 kGuideFaces = 4;
constexpr u16 kFaceWidth = 128, kFaceHeight = 128, kPatchWidth = 64, kPatchHeight = 32;

// Where the patches lie on the face.
constexpr i32 kPatchLeft = 8, kEyesTop = 32, kMouthTop = 59;

Canvas drawGuideFace(i32 guide);
Canvas drawGuideEyes(i32 guide, bool closed);
Canvas drawGuideMouth(i32 guide, bool closed);

// Five records: the face, the eyes half open and closed, and the mouth likewise.
TextureSet drawGuide(i32 guide);

// "mc_guide_1" with "mc_guide_1_eye" and "mc_guide_1_mouth", by the slots of the face and of each first patch.
MovieClip guideClip(i32 number, i32 x, i32 y, i32 face, i32 eyes, i32 mouth);
