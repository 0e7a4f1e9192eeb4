// The sample fighters' parameters: one fighter who can do everything, in small variations.
#pragma once

#include "actions/parameter_pack.h"

BtlParamPack makeFighterParameters(i32 character);
