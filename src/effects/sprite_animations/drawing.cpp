/*
 * Draws a player's layers as textured squares from the state that stepping has left, without
 * changing it, so it can run again for another view. EftSprAnim_Draw builds one frame along the
 * player's direction and one facing the camera, loads the view's matrix and goes through the
 * layers. For each, drawLayer interpolates the keys, drops hidden pictures, places four corners
 * and queues them between two packets that switch texture clamping on and off. The random numbers
 * come from the layer's state, so views drawn between two updates agree.
 */
#include "cameras/view.h"
#include "effects/maths.h"
#include "effects/particles/strips.h"
#include "effects/primitives.h"
#include "effects/sprite_animations.h"
#include "sys/disc_table.h"
#include "sys/gfx/ordering_table.h"
#include "sys/gfx/registers.h"
#include "sys/math/angles.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <iterator>

// Where the cells of a sheet lie in the texture.
DISC_TABLE EftTexRect gEftSprGridUv2x2[4];
DISC_TABLE EftTexRect gEftSprGridUv4x2[8];
DISC_TABLE EftTexRect gEftSprGridUv4x4[16];
DISC_TABLE EftTexRect gEftSprGridUv3x3[9];

// For each quarter of a square: the corner of the texture that each of its own corners shows.
DISC_TABLE i32 gEftSprSubdivCorner[4][4];

// The values of a layer at a frame.
struct Pose {
    Vec4 offset, rotation, scale, colour;
};

// The channels keep their range of 0 to 255; the player's colour is multiplied in later.
static Vec4 getColour(const EftSprKey &key)
{
    return {Real(i32{key.colour[0]}), Real(i32{key.colour[1]}), Real(i32{key.colour[2]}), Real(i32{key.colour[3]})};
}

// Finds the first pair of neighbouring keys around the frame and blends them. Returns false, and
// the layer isn't drawn, for a frame outside the keys or a layer with fewer than two.
static bool getPose(Pose *pose, const EftSprLayer &layer, i32 frame)
{
    for (i32 i = 0; i + 1 < layer.keyCount; i++) {
        const EftSprKey &from = layer.keys[i], &to = layer.keys[i + 1];
        // Both ends count, so a frame on a shared key belongs to the earlier pair and gets that
        // key's values with t = 1.
        if (frame < from.frame || frame > to.frame)
            continue;
        // Frame 4 between keys at 0 and 10 gives 0.4. Two keys on one frame would divide by zero,
        // so the second is taken whole.
        const Real t = from.frame == to.frame ? 1.0_r : Real(frame - from.frame) / Real(to.frame - from.frame);
        const Vec4 fromColour = getColour(from), toColour = getColour(to);
        Vec4_Lerp(&pose->offset, &to.offset, &from.offset, t);
        // Angles blend as plain numbers: from 350 to 10 degrees the picture turns back through
        // 180, not on through 360.
        Vec4_Lerp(&pose->rotation, &to.rotation, &from.rotation, t);
        Vec4_Lerp(&pose->scale, &to.scale, &from.scale, t);
        Vec4_Lerp(&pose->colour, &toColour, &fromColour, t);
        return true;
    }
    return false;
}

static void jitter(Vec4 *scale, const EftSprLayerState &state, i32 frame)
{
    const EftSprLayer &layer = *state.layer;
    // Jitter shows on multiples of the period alone: with 3, on frames 0, 3 and 6. In between, the
    // scale is that of the keys.
    if (layer.jitterPeriod <= 0 || frame % layer.jitterPeriod)
        return;
    const auto pick = [&](i32 i) {
        // A range of 200 adds at most 0.199. The test for zero also guards the remainder.
        return layer.jitter[i] > 0 ? Real(state.random[i] % layer.jitter[i]) * 0.001_r : 0.0_r;
    };
    // Both axes get the same amount, as pick(0) gives one value per update. The flags add up:
    // together with kJittersWide, x gets it twice.
    if (layer.flags & EftSprLayer::kJitters) {
        scale->x += pick(0);
        scale->y += pick(0);
    }
    if (layer.flags & EftSprLayer::kJittersWide)
        scale->x += pick(0);
    if (layer.flags & EftSprLayer::kJittersHigh)
        scale->y += pick(1);
}

// Pictures with a sheet blink by the time that has gone by, others at random.
static bool isShown(const EftSprLayerState &state, i32 frame, i32 elapsed)
{
    const EftSprLayer &layer = *state.layer;
    i32 on = layer.on, off = layer.off, time = elapsed;
    if (!(layer.flags & EftSprLayer::kHasSheet)) {
        // Without a positive spread there is no blinking at all, whatever on and off say; this
        // also guards the remainders below.
        if (!(layer.flags & EftSprLayer::kBlinks) || layer.spread <= 0)
            return true;
        on += state.random[0] % layer.spread;
        off += state.random[1] % layer.spread;
        time = frame;
    }
    // Times are in steps of two frames: on 3 and off 1 show the picture for frames 0 to 5 and hide
    // it for 6 and 7. A sum of 0 means always shown and must be tested before the remainder.
    return on + off == 0 || (time >> 1) % (on + off) < on;
}

static EftTexRect getPart(const EftSprLayerState &state, i32 elapsed)
{
    // Indexed by the layer's sheet byte, so the order is part of the data format. A count has to
    // match the size of its table.
    static constexpr struct {
        const EftTexRect *cells;
        i32 count;
    } kSheets[] = {{gEftSprGridUv2x2, 4}, {gEftSprGridUv4x2, 8}, {gEftSprGridUv4x4, 16}, {gEftSprGridUv3x3, 9}};

    const EftSprLayer &layer = *state.layer;
    if (!(layer.flags & EftSprLayer::kHasSheet) || layer.sheet >= std::size(kSheets))
        return kEftWholeTexture;
    const auto [cells, count] = kSheets[layer.sheet];
    // The number changes in each update, and so does the cell.
    if (layer.flags & EftSprLayer::kAnyCell)
        return cells[state.random[0] % count];
    // With a spread of 3 and four cells, elapsed 14 gives 7 / 3 = 2, the third cell, and 24 wraps
    // round to the first. Without a spread the first cell stays.
    return cells[layer.spread > 0 ? (elapsed >> 1) / layer.spread % count : 0];
}

// Builds the square around its own centre and moves it last, so that neither scale nor rotation
// shifts the centre. The orientation already carries the player's scale, which multiplies that of
// the keys.
static void place(ClipVtx corners[4], const Pose &pose, const Mtx &orientation, const Vec4 &center,
                  const EftTexRect &part)
{
    constexpr Real kHalf = 5.0_r;

    const auto toRadians = [](Real degrees) { return EftMath_WrapAngle(degrees * kPi / 180.0_r); };
    const Vec4 turn = {toRadians(pose.rotation.x), toRadians(pose.rotation.y), toRadians(pose.rotation.z), 0.0_r};
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    Mtx_ScaleDiag(&placing, &placing, &pose.scale);
    Mtx_RotateXYZ(&placing, &placing, &turn);
    Mtx_Mul(&placing, &orientation, &placing);
    Mtx_SetTrans(&placing, &center);
    const auto corner = [&](Real x, Real y, Real s, Real t) {
        const Vec4 point = {x, y, 0.0_r, 1.0_r};
        ClipVtx out = {{}, {s, t, 1.0_r, 0.0_r}, pose.colour};
        Mtx_MulVec4(&out.position, &placing, &point);
        return out;
    };
    // The corners run in two rows, not around the edge; drawSquare and the quarters of
    // drawFourfold depend on this order.
    corners[0] = corner(-kHalf, -kHalf, part.s0, part.t0);
    corners[1] = corner(kHalf, -kHalf, part.s1, part.t0);
    corners[2] = corner(-kHalf, kHalf, part.s0, part.t1);
    corners[3] = corner(kHalf, kHalf, part.s1, part.t1);
}

// One depth row serves a whole picture, so a tilted one is sorted by its centre.
struct Brush {
    i32 layer, row, inFront;
    u64 tex0;
};

static void drawSquare(const ClipVtx corners[4], const Brush &brush)
{
    EftGfx_DrawPolyFixedZ(corners, brush.layer, brush.inFront, 0, brush.tex0, brush.row);
    // Starting one corner later gives the triangle 1-2-3, which shares the edge 1-2 with the
    // first, 0-1-2.
    EftGfx_DrawPolyFixedZ(corners + 1, brush.layer, brush.inFront, 0, brush.tex0, brush.row);
}

// Each quarter shows the whole texture, mirrored: a round picture needs only a quarter of itself.
static void drawFourfold(const ClipVtx corners[4], const Brush &brush)
{
    Vec4 first[4]; // corners of the first quarter
    // Halfway from corner 0 to each corner: the quarter reaches from corner 0 to the centre of the
    // square.
    for (i32 i = 0; i < 4; i++)
        Vec4_Lerp(&first[i], &corners[i].position, &corners[0].position, 0.5_r);
    for (i32 quarter = 0; quarter < 4; quarter++) {
        Vec4 offset;
        // Shifts the quarter by half a side: for x from -5 to 5, quarter 1 moves by 5 and covers 0
        // to 5.
        Vec3_Sub(&offset, &first[quarter], &first[0]);
        ClipVtx parts[4];
        for (i32 i = 0; i < 4; i++) {
            // The texture corner comes from the mirroring table, but the colour from the quarter's
            // own corner. With a sheet, the mirrored picture is the chosen cell.
            parts[i] = {{}, corners[gEftSprSubdivCorner[quarter][i]].texture, corners[i].color};
            Vec3_Add(&parts[i].position, &first[i], &offset);
        }
        drawSquare(parts, brush);
    }
}

static void fillClamp(OtPacket *packet, u64 clamp)
{
    u64 *out = packet->payload;
    // The graphics chip has one such register for each of its two drawing contexts; setting both
    // works for either.
    Gif_PutRegisters(&out, true, {{kGsClamp_1, clamp}, {kGsClamp_2, clamp}});
}

// The edges of a picture must not show the colours of the opposite ones.
template <class Draw>
static void drawClamped(const Brush &brush, Draw draw)
{
    // Both packets are reserved before anything is queued. If the second couldn't be had later,
    // clamping would stay on for whatever is drawn next; so without both, the layer is left out.
    OtPacket *begin = Ot_Reserve(3), *end = begin ? Ot_Reserve(3) : nullptr;
    if (!end)
        return;
    fillClamp(begin, kGfxClampBoth);
    fillClamp(end, 0);
    // The packets and the squares between them must share layer and row, and entries of a row must
    // keep their order, or clamping wouldn't enclose the squares.
    EftPrim_Append(begin, brush.layer, brush.row);
    draw();
    EftPrim_Append(end, brush.layer, brush.row);
}

struct Frames {
    Mtx direction, camera;
};

// Up and down have no side of their own.
static Mtx getDirectionFrame(const Vec4 &direction)
{
    Mtx frame;
    Mtx_StoreIdentity(&frame);
    // A zero direction passes both tests and keeps the identity.
    if (direction.x != 0.0_r || direction.z != 0.0_r) {
        EftMath_MtxFromDir(&frame, &direction, 0.0_r);
    } else if (direction.y != 0.0_r) {
        // Only the sign counts, so the third row is a unit vector along the direction: -3 gives
        // (0, -1, 0).
        const Real y = direction.y < 0.0_r ? -1.0_r : 1.0_r;
        frame.row[0] = {-y, 0.0_r, 0.0_r, 0.0_r};
        frame.row[1] = {0.0_r, 0.0_r, -1.0_r, 0.0_r};
        frame.row[2] = {0.0_r, y, 0.0_r, 0.0_r};
    }
    return frame;
}

// Scales the axes and so also the offsets turned by this frame: at factor 2, an offset of 10
// becomes 20.
static void scale(Mtx *frame, Real factor)
{
    for (i32 i = 0; i < 3; i++)
        Vec3_Scale(&frame->row[i], &frame->row[i], factor);
}

// Needs the view's matrix as the current one, since the depth row comes from projecting the
// centre.
static void drawLayer(const EftSprAnim &player, const EftSprLayerState &state, const Frames &frames, i32 flags)
{
    constexpr i32 kNearestRow = 4095;

    const EftSprLayer &layer = *state.layer;
    const i32 frame = static_cast<i32>(state.frame), elapsed = static_cast<i32>(state.elapsed);
    Pose pose;
    if (!getPose(&pose, layer, frame) || !isShown(state, frame, elapsed))
        return;
    Vec4_Mul(&pose.colour, &pose.colour, &player.colour);
    // Light fades the alpha alone; the colour itself stays.
    pose.colour.w *= state.light;
    jitter(&pose.scale, state, frame);
    // Replaces the rotation of the keys, rather than adding to it.
    if (layer.flags & EftSprLayer::kSpins)
        pose.rotation = state.angle;

    Vec4 center;
    // Offsets follow the player's direction even in layers that face the camera.
    Mtx_MulVec4(&center, &frames.direction, &pose.offset);
    Vec3_Add(&center, &center, &player.position);
    center.w = 1.0_r;
    IVec4 projected;
    Vu0Cur_ProjectPoint(&projected, &center);

    // kSprAlongDirection overrules both the caller's and the layer's wish to face the camera. With
    // neither flag given, the layer decides.
    const bool facesCamera =
        !(flags & kSprAlongDirection) && (flags & kSprFacesCamera || layer.flags & EftSprLayer::kFacesCamera);
    ClipVtx corners[4];
    place(corners, pose, facesCamera ? frames.camera : frames.direction, center, getPart(state, elapsed));
    const bool isInFront = flags & kSprOverAll ||
                           (!(flags & kSprAtOwnDepth) && (flags & kSprInFront || layer.flags & EftSprLayer::kInFront));
    // A depth of 512000 gives row 2000. The remainder keeps the texture number within the set's 32
    // entries.
    const Brush brush = {layer.drawLayer, flags & kSprOverAll ? kNearestRow : projected.z >> 8, isInFront,
                         player.textures->entries[layer.texture % 32].tex0};
    drawClamped(brush, [&] {
        if (layer.flags & EftSprLayer::kFourfold)
            drawFourfold(corners, brush);
        else
            drawSquare(corners, brush);
    });
}

void EftSprAnim_Draw(const EftSprAnim &player, i32 flags)
{
    Frames frames = {getDirectionFrame(player.direction), EftPrim_GetFacing()};
    scale(&frames.direction, player.scale);
    scale(&frames.camera, player.scale);
    Vu0Cur_Push();
    Vu0Cur_LoadMtx(&gBtlCamView->worldToScreen);
    // The slot is read inside the loop alone, so a player without one must have a layer count of
    // 0.
    for (i32 i = 0; i < player.layerCount; i++)
        drawLayer(player, player.slot->layers[i], frames, flags);
    Vu0Cur_Pop();
}
