// The pictures of gauges, timer and team panel, and a fighter's face beside his gauges.
#pragma once

#include "tests/disc/bytes.h"

class Canvas;

Bytes writeGaugePictures();

// For the left and for the right side.
Bytes writeGaugeFaces(const Canvas &portrait);
