// A flash over the whole screen; one at a time.
#pragma once

#include "core/math/types.h"

struct BtlTask;

struct EftFlashReq {
    Vec4 colour;                // 0 to 255
    Real fadeIn, hold, fadeOut; // seconds
    i32 endsWithRush;           // it isn't held longer than a rush lasts; else it waits for the rush
    i32 actor;                  // of whose technique or clash
};

BtlTask *EftFlash_Start(const EftFlashReq *request); // null while another one runs
