// Squares of light, which links and rings consist of. Each has a place at which it waits, lives, and is born again for
// as long as there is that place.
#pragma once

#include "effects/particles/life.h"
#include "effects/particles/piece_emitter.h"
#include "effects/particles/pieces.h"

// Parts of both kinds' definitions.
struct SquareWave {
    EftRange range[3];
    Real period[3]; // seconds
};
struct SquareTimes {
    Real keyTime, middleAt;                      // of the emitter
    Real fadeInUntil, fadeOutFrom, middleOfSize; // fractions of a square's life
};
struct SquareSheet {
    u8 columns, rows;
    u8 frameTime; // frames
    u8 layer;
};

struct SquareLook {
    const EftLifeCurve (&sizes)[3], (&extraSizes)[3];
    const SquareWave &wave;
    const SquareTimes &times;
    const SquareSheet &sheet;
    const EftPieceColours &colours;
    bool pulses, glows, beginsAnywhere; // on its sheet
    bool isClipped;
};

struct Square : ListNode {
    static constexpr u32 kAlive = 1 << 0, kHasPlace = 1 << 1, kMirrored = 1 << 2;

    u32 flags;
    Real wait, age, life; // frames
    EftSlope size;
    EftWave wave;
    EftRange waveRange;
    Real factor; // of its size, by the wave
    EftTint tint;
    Vec4 colour;
    i32 page;
    EftTexRect part;
    EftPivot pivot;
};

// It goes on with the page of its sheet that it had, unless it begins anywhere. Size and colour are picked apart, since
// links and rings do it in another order.
void Square_Begin(Square *square, const EftKeys &keys, const SquareLook &look, Real life);
void Square_PickSize(Square *square, const EftKeys &keys, const SquareLook &look);
void Square_PickColour(Square *square, const EftKeys &keys, const SquareLook &look);

// `clock` turns the pages of the sheet.
void Square_Step(Square *square, const EftKeys &keys, const SquareLook &look, Real light, i32 clock);

// Steps all squares that needn't wait, and gives back those that have lived and lost their place.
template <class Piece, class Step>
void Square_StepAll(EftPieceEmitter *emitter, List *free, Step step)
{
    EftPieces_ForEach<Piece>(emitter->pieces, [&](Piece *square) {
        if (square->wait > 0.0_r) {
            square->wait -= 1.0_r;
            return;
        }
        if (square->flags & Square::kAlive)
            step(square);
        if (!(square->flags & (Square::kAlive | Square::kHasPlace)))
            EftPieces_Give(free, &emitter->pieces, square);
        else
            square->flags &= ~Square::kHasPlace;
    });
}

inline bool Square_IsVisible(const Square &square)
{
    return square.colour.w > 0.0_r && square.size.value > 0.0_r;
}

// Lying in the world, or towards the camera.
void Square_DrawFlat(const EftPieceEmitter &emitter, const SquareLook &look, const Square &square, const Mtx &placing,
                     Real scale);
void Square_DrawFacing(const EftPieceEmitter &emitter, const SquareLook &look, const Square &square, const Vec4 &center,
                       Real scale, Real angle);
