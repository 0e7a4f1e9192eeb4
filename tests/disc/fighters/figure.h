// The body of a sample fighter: his skeleton, and the surfaces of limbs, clothes, hair and hats on it.
#pragma once

#include "tests/disc/fighters/fighter.h"
#include "tests/disc/model.h"

// The pictures of his model, in their order.
enum class FigurePicture : i32 { kTop, kFace, kArms, kLegs, kHair, kCount };

ModelWriter makeFigure(const Fighter &fighter);

// How the scarf hangs and flies.
Bytes writeFigureChains();
