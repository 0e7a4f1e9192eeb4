// The pictures over battles that run by themselves.
#pragma once

#include "tests/disc/bytes.h"

Bytes writeCaptionPictures();
