// KLW_INTERP_DUMP=<frame>: how the pieces of this frame were found again.
#pragma once

#include "gs/interpolation/capture.h"

#include <span>

struct InterpKind;

// The pieces that are drawn alike in both ticks.
struct InterpPieceGroup {
    std::span<InterpPiece> now;
    std::span<InterpPiece> before;
};

void PieceTrace_Group(const InterpPieceGroup &group, u32 tested, u32 landed);
void PieceTrace_Kind(const InterpKind *kind, bool byPieces);
void PieceTrace_Big(const InterpPiece &piece, i32 byCamera);
void PieceTrace_Pair(const InterpPieceGroup &group, const InterpPiece &piece, const InterpPiece &before,
                     float distance);

// The test of the plan failed at this vertex, which the plan had put elsewhere: ends the process.
[[noreturn]] void PieceTrace_Mismatch(u32 vertex, const GsDrawVertex &planned, float t);
