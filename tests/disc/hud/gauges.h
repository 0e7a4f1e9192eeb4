// The pictures of gauges, timer and team panel, and the faces beside them.
#pragma once

#include "tests/disc/bytes.h"

class Canvas;

Bytes writeGaugePictures();

// For the left and for the right side.
Bytes writeGaugeFaces(const Canvas &portrait);

// For the card of a member who waits.
Bytes writeCardFace(const Canvas &portrait);
