// The banners of a battle: ready, fight, and how it ended.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeNoticePictures();
