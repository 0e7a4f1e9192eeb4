// How ranked matches are scored, in blocks of a title and its text.
#pragma once

#include "core/real.h"

#include <string>

struct RankedView;

Real RankedRules_Draw(const RankedView &ranked, Real y);   // the y below them
std::string RankedRules_GetText(const RankedView &ranked); // to be heard
