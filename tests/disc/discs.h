// What is thrown as a disc: a spinning one, and the edge of light that a cut sends out.
#pragma once

#include "tests/disc/bytes.h"

std::vector<Bytes> writeDiscs(); // textures and a mesh of each
