// A fighter's bolts: jagged lines of light between two nodes of his skeleton, which light up from their start, dissolve
// from there, too, and begin in a flash.
#pragma once

#include "effects/kind.h"
#include "effects/primitives.h"
#include "sys/containers/list.h"

// A row of the disc's table. The rows come in two groups.
struct BoltRow {
    static constexpr i32 kRows = 8, kGroup = 4;

    i32 nodes[2];
    Real width;
    Real follow, followRange; // where it begins, from the first node to the second
};
static_assert(sizeof(BoltRow) == 20);

struct BoltSegment : ListNode {
    enum Phase : u8 { kDark, kGlimmers, kShines };

    Phase phase;
    bool dissolves;
    bool isMiddle; // neither the first nor the last
    Real widths[2];
    Real alpha; // 1 is full
    Vec4 position;
};

struct Bolt {
    static constexpr i32 kMostSegments = 10;
    enum State : u8 { kFree, kLights, kDissolves, kIsOver };

    State state;
    u8 group; // of its row
    i32 nodes[2];
    Real follow;
    i32 front; // segments that don't dissolve yet
    i32 life;
    List segments;
    Vec4 anchor, offset; // its start lies at both together
    Vec4 axis, middle;
};

struct BoltFlash {
    i32 isOn;
    i32 nodes[2];
    Real follow;
    i32 life, frame;
    Real size, sizeStep;
    Real angle;
    Vec4 position, offset;
    Vec4 colour; // 1 is full
    Real alphaStep;
    EftTexRect part;
};

struct BoltWork {
    static constexpr i32 kBolts = 10, kFlashes = 20;
    static constexpr u32 kStops = 1 << 1; // no new ones

    u32 flags;
    i32 fighter;
    u32 traits; // of his parameters
    Real bodyScale;
    Bolt bolts[kBolts];
    BoltFlash flashes[kFlashes];
    i32 side;  // they come to both sides in turn
    i32 cycle; // place in the order
    i32 order[BoltRow::kGroup];
    Real angles[2]; // of the last bolt to each side
};

i32 EftBolt_IsAny(const BoltWork &work); // alive

const BoltRow &EftBolt_GetRow(i32 row);
List *EftBolt_GetFreeSegments();

// Of this frame.
u64 EftBolt_GetTexture();
u64 EftBolt_GetFlashTexture();

// Perhaps three new ones.
void EftBolt_Spawn(BoltWork *work);

void EftBolt_UpdateAll(BoltWork *work);
void EftBolt_DrawAll(const BoltWork &work, Real opacity);

void EftBolt_AddFlash(BoltWork *work, const Bolt &bolt, const Vec4 &offset, Real size);
void EftBolt_UpdateFlashes(BoltWork *work);
void EftBolt_DrawFlashes(const BoltWork &work, Real opacity);
