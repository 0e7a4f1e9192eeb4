// What flies around the burst: rings, flashes, streaks that circle it, sparks, debris, glows.
#include "cameras/view.h"
#include "console/console.h"
#include "core/math/library.h"
#include "effects/primitives.h"
#include "stages/effects/burst/work.h"
#include "sys/dma.h"
#include "sys/gfx/registers.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

// Lives outside the burst's own memory, so a new burst starts where the last one stopped.
// beginStreak keeps it above -180 and at most 180.
static Real gEftBurstStreakAngle; // of the next streak, in degrees; the next burst goes on with it

namespace {

// isSprite decides three things at once: two corners instead of four, a square that faces the
// camera, and an alpha taken as it stands instead of fading with life.
struct Look {
    BurstImage image;
    u8 r, g, b;
    bool blends; // others are added
    bool isSprite;
    Real drag;
};
// The share of its velocity that a piece keeps each frame: after ten frames about 72% with the
// first, 82% with the second.
constexpr Real kDrag = Real(0.9677419f), kLittleDrag = 0.98_r;
// Indexed by BurstKind, so the rows must stay in the order of that enum. Debris borrows the
// streak's picture.
constexpr Look kLooks[] = {
    {kImageRing, 128, 128, 112, true, false, kDrag},     {kImageFlash, 128, 128, 128, true, false, kDrag},
    {kImageStreak, 64, 0, 0, false, false, kDrag},       {kImageSpark, 128, 128, 128, false, true, kLittleDrag},
    {kImageStreak, 96, 96, 96, true, true, kLittleDrag}, {kImageGlow, 128, 128, 128, false, false, kDrag},
};
// Has the drag of the ordinary streak, so a dim one differs only in how it is drawn.
constexpr Look kDimStreak = {kImageStreak, 48, 0, 0, true, false, kDrag};

const Look &lookOf(const BurstPiece &piece)
{
    return piece.isDim ? kDimStreak : kLooks[piece.kind];
}

// From 0 up to 1, in as many steps.
Real pick(i32 steps)
{
    // The mask works only for powers of two. With 128 steps the result runs from 0 to 127/128 and
    // never reaches 1.
    return Real(Port_Rand() & (steps - 1)) / Real(steps);
}

Real pickAround() // -127 to 128
{
    return Real((Port_Rand() & 0xFF) - 127);
}

// Null when there are too many.
BurstPiece *add(BurstKind kind, i32 life, const Vec4 &position, Real size, i32 alpha)
{
    // The first piece with life 0 is taken. Clearing it drops the velocity, isDim and isSeen of
    // its last user, so a new piece stays undrawn until update has run on it. Life must be above
    // 0, both to hold the place and because lifetime is a divisor later.
    BurstPiece *end = std::end(gEftBurst->pieces);
    BurstPiece *piece =
        std::find_if(gEftBurst->pieces, end, [](const BurstPiece &candidate) { return !candidate.life; });
    if (piece == end)
        return nullptr;
    *piece = {};
    piece->kind = kind;
    piece->life = piece->lifetime = life;
    piece->position = position;
    piece->size = size;
    piece->alpha = alpha;
    return piece;
}

void addRing(Real sizeRange, i32 alpha)
{
    if (BurstPiece *ring = add(kBurstRing, 8, {-5.0_r, 0.0_r, -51.0_r, 0.0_r}, 0.1_r, alpha))
        ring->sizeRange = sizeRange;
}

void addFlash(i32 alpha)
{
    add(kBurstFlash, 10, {0.0_r, 0.0_r, -55.0_r, 0.0_r}, 10.0_r, alpha);
}

void addGlow()
{
    // The alpha of 0 is never used, as getAlpha works out a glow's own from its age.
    add(kBurstGlow, 47 + (Port_Rand() & 15), {0.0_r, 0.0_r, -51.0_r, 0.0_r}, 10.0_r, 0);
}

void addSpark(i32 index)
{
    constexpr i32 kLife = 25;

    // Higher indices start further back, smaller and with less life. Index 0 has 25 frames at z
    // -40 and size 17; index 31 is at z -71 and size 4.6, before the wobble, and would have -6
    // frames, which the maximum lifts to 1.
    BurstPiece *spark = add(kBurstSpark, std::max(kLife - index, 1), {0.0_r, 0.0_r, Real(-40 - index), 0.0_r},
                            17.0_r - 0.4_r * Real(index) + gEftBurst->wobble, 16);
    if (!spark)
        return;
    spark->velocity.x = pickAround() * 0.1_r / 128.0_r;
    spark->velocity.y = pickAround() * 0.1_r / 128.0_r;
    spark->velocity.z = -1.0_r - pick(128);
    // Sideways parts are at most 0.1 against at least 1 in depth, so the unit vector points almost
    // straight along -z. With the 1 taken off below, each spark starts at nearly 2 units a frame.
    Vec3_Normalize(&spark->velocity, &spark->velocity);
    spark->velocity.z -= 1.0_r;
}

void beginDebris(BurstPiece *debris)
{
    constexpr Real kOutwards = 0.1_r;

    debris->size = 4.0_r + 2.0_r * pick(128);
    debris->life = debris->lifetime = 31 + (Port_Rand() & 3);
    debris->position.x = pickAround() / 16.0_r;
    debris->position.y = pickAround() / 16.0_r;
    debris->position.z = -51.0_r - 2.0_r * pick(128);
    debris->velocity.x = pickAround() * 0.1_r / 128.0_r;
    debris->velocity.y = pickAround() * 0.1_r / 128.0_r;
    debris->velocity.z = -0.2_r * pick(128);
    // The push has no depth: it leads straight away from the z axis, through wherever the piece
    // happened to start.
    Vec4 away = {debris->position.x, debris->position.y, 0.0_r, 0.0_r};
    Vec3_Normalize(&away, &away);
    Vec3_ScaleAdd(&debris->velocity, &away, &debris->velocity, kOutwards);
}

void addDebris()
{
    // The life of 1 only claims the place; beginDebris sets the real one.
    if (BurstPiece *debris = add(kBurstDebris, 1, {}, 0.0_r, 0))
        beginDebris(debris);
}

// Also anew, when its life is over.
void beginStreak(BurstPiece *streak)
{
    constexpr Real kPi = 3.14_r;

    beginDebris(streak); // nothing of it stays, but the fight draws the same numbers
    // Grows with the burst's age: 0.25 at frame 150, and 1 from frame 600 on. It widens the ring
    // of starting points and weakens the drift along -z.
    const Real growth = std::min(Real(gEftBurst->frame) / 600.0_r, 1.0_r);
    const Real angle = gEftBurstStreakAngle * kPi / 180.0_r;
    const Real radius = pick(32) * (growth + 2.0_r) + 10.0_r;
    const Real x = Port_cosf(angle) * radius, y = Port_sinf(angle) * radius;
    streak->position = {x, y, -50.0_r, 0.0_r};
    // Outwards at 4% of the radius per frame, so a streak that starts 10 units out leaves at 0.4.
    // In depth it gets between 0 and -1.24, plus the part from growth.
    streak->velocity = {0.04_r * x, 0.04_r * y, 0.2_r * growth - 0.6_r * Real(Port_Rand() & 31) / 15.0_r, 0.0_r};
    streak->turns = {-0.0872222_r, 1.57_r, angle, 0.0_r};
    streak->spin = 0.0_r;
    streak->size = 2.5_r + pick(32) * 1.5_r;
    streak->life = streak->lifetime = 7 + (Port_Rand() & 15);
    streak->isDim = Port_Rand() & 1;
    // The next streak starts up to 63 degrees further round, whichever piece it is, so neighbours
    // in time spread around the circle.
    gEftBurstStreakAngle += Real(Port_Rand() & 63);
    if (gEftBurstStreakAngle > 180.0_r)
        gEftBurstStreakAngle -= 360.0_r;
}

void addStreak()
{
    // The alpha of 80 is set just here. beginStreak leaves it alone, so it lasts through every new
    // start.
    if (BurstPiece *streak = add(kBurstStreak, 1, {}, 0.0_r, 80))
        beginStreak(streak);
}

template <class Add>
void repeat(i32 count, Add addOne)
{
    for (i32 i = 0; i < count; i++)
        addOne(i);
}

// Towards the burst's camera, while it turns over.
void moveStreak(BurstPiece *streak)
{
    constexpr Real kPull = Real(0.06533333f), kTurnsOver = Real(0.008722222f), kHalfTurn = 3.14_r;

    // The pull leads to the origin, and its strength is the same at any distance. Against the
    // outward start it bends the path back.
    Vec4 back;
    Vec3_Scale(&back, &streak->position, -1.0_r);
    Vec3_Normalize(&back, &back);
    Vec3_ScaleAdd(&streak->velocity, &back, &streak->velocity, kPull);
    // The turn is applied before the spin changes, so the first frame doesn't turn. After seven
    // frames the angle has moved by 21 times kTurnsOver, about -0.18.
    streak->turns.x += streak->spin;
    streak->spin -= kTurnsOver;
    for (Real *angle : {&streak->turns.x, &streak->turns.y, &streak->turns.z}) {
        // An angle past the half turn jumps to the opposite limit, and what it was over by is
        // lost.
        if (*angle > kHalfTurn)
            *angle = -kHalfTurn;
        else if (*angle < -kHalfTurn)
            *angle = kHalfTurn;
    }
}

void change(BurstPiece *piece)
{
    const Real age = Real(piece->lifetime - piece->life) / Real(piece->lifetime);
    // Falls from 48 to 0 over the life, and debris folds it at the middle. With a lifetime of 31,
    // life 31 gives alpha 0, life 17 gives 22, life 16 gives 24 and life 1 gives 1.
    const i32 light = 48 * piece->life / piece->lifetime;
    switch (piece->kind) {
    case kBurstRing:
        // Grows for half the life, then shrinks. A range of 70 gives 10 at first, 45 at the middle
        // and 18.75 in the last of eight frames. The size given to add is replaced before it is
        // drawn.
        piece->size = piece->sizeRange * (age <= 0.5_r ? age : 1.0_r - age) + 10.0_r;
        break;
    case kBurstFlash:
        // Grows faster and faster: from 10 to 12.12 at the first update, and to about 65 after all
        // ten.
        piece->size = (piece->size + 0.1_r) * 1.2_r;
        break;
    case kBurstStreak:
        moveStreak(piece);
        break;
    case kBurstSpark:
        piece->size -= 0.3_r;
        // Sprites don't fade by themselves in getAlpha, so the last nine frames count the alpha
        // down to 1 here.
        if (piece->life <= 9)
            piece->alpha = piece->life;
        break;
    case kBurstDebris:
        piece->alpha = light < 25 ? light : 48 - light;
        break;
    case kBurstGlow:
        piece->size += 0.35_r;
        break;
    }
}

void update(BurstPiece *piece)
{
    // Set before life is counted down, so a piece is still drawn after its last update although
    // its place is free already. The next update hides it, unless add has reused it.
    piece->isSeen = piece->life > 0;
    if (!piece->isSeen)
        return;
    Vec3_Add(&piece->position, &piece->position, &piece->velocity);
    Vec3_Scale(&piece->velocity, &piece->velocity, lookOf(*piece).drag);
    // Must see the life before the countdown: age is then 0 at the first update, and life is never
    // 0 here.
    change(piece);
    piece->life--;
    // Streaks never give their place back. The new one is drawn in this same frame, at full alpha.
    if (!piece->life && piece->kind == kBurstStreak)
        beginStreak(piece);
}

i32 getAlpha(const BurstPiece &piece)
{
    constexpr i32 kGlow = 16;

    const i32 rest = piece.life, age = piece.lifetime - rest;
    if (lookOf(piece).isSprite)
        return piece.alpha;
    // Rises to the middle of the life and falls again. The peak is half of kGlow: with a lifetime
    // of 48, 24 * 16 / 48 = 8.
    if (piece.kind == kBurstGlow)
        return (rest > piece.lifetime / 2 ? age : rest) * kGlow / piece.lifetime;
    return piece.alpha * rest / piece.lifetime;
}

// Turns and sizes of what doesn't face the camera.
Mtx placingOf(const BurstPiece &piece)
{
    Mtx placing;
    Mtx_StoreIdentity(&placing);
    placing.row[0].x = piece.size;
    // A ring only gets wider: its half height stays 1 while its half width is the size.
    placing.row[1].y = piece.kind == kBurstRing ? 1.0_r : piece.size;
    if (piece.kind == kBurstStreak) {
        Mtx_RotateY(&placing, &placing, piece.turns.x);
        Mtx_RotateY(&placing, &placing, piece.turns.y);
        Mtx_RotateZ(&placing, &placing, piece.turns.z);
    }
    return placing;
}

Mtx facingOf(const BurstPiece &piece)
{
    Mtx facing = EftPrim_GetFacing();
    for (Vec4 &axis : facing.row)
        Vec3_Scale(&axis, &axis, piece.size);
    return facing;
}

void setTexture(const TexRecord *texture)
{
    // All pictures go to the same place in GS memory, so each upload replaces the one before.
    // Pieces in a row with the same picture share one.
    if (gEftBurst->texture != texture)
        Tex_Upload(texture, kBurstImage, kBurstClut);
    gEftBurst->texture = texture;
}

void draw(const BurstPiece &piece)
{
    constexpr u64 kSprite = 0x56, kStrip = 0x54;
    constexpr u64 kAllAlpha = 0x3003;
    // Bit 0 of a corner is right or left, bit 1 is the other axis. A sprite needs just two
    // opposite corners, 0 and 3.
    constexpr i32 kSpriteCorners[] = {0, 3}, kStripCorners[] = {0, 1, 2, 3};

    const Look &look = lookOf(piece);
    const i32 *corners = look.isSprite ? kSpriteCorners : kStripCorners;
    const i32 count = look.isSprite ? 2 : 4;
    Mtx placing = look.isSprite ? facingOf(piece) : placingOf(piece);
    Mtx_SetTrans(&placing, &piece.position);
    IVec4 points[4];
    for (i32 i = 0; i < count; i++) {
        Vec4 corner = {corners[i] & 1 ? 1.0_r : -1.0_r, corners[i] & 2 ? 1.0_r : -1.0_r, 0.0_r, 1.0_r};
        Mtx_MulVec4(&corner, &placing, &corner);
        // Positions here carry a w of 0, so it is set again for the projection to get a point.
        corner.w = 1.0_r;
        Vu0Cur_ProjectPoint(&points[i], &corner);
    }
    // One corner with a depth above 0 is enough to draw the piece.
    if (std::none_of(points, points + count, [](const IVec4 &point) { return point.z > 0; }))
        return;

    const TexRecord *texture = gEftBurstRes.textures->records + look.image;
    setTexture(texture);
    u64 *out = Dma_BeginDirect();
    Gif_PutRegisters(&out, false,
                     {{kGsZbuf_1, kGfxKeepDepth},
                      {kGsAlpha_1, look.blends ? kGfxBlend : kGfxAdd},
                      {kGsTex0_1, texture->tex0 | Tex_Places(kBurstImage, kBurstClut)},
                      {kGsTest_1, (look.isSprite ? kGfxDrawAlways : kGfxDrawNearer) | kAllAlpha}});
    Gif_PutListTag(&out, false, 1, {kGsPrim, kGsRgbaq});
    *out++ = look.isSprite ? kSprite : kStrip;
    *out++ = Gif_Rgbaq(static_cast<u32>(look.r | look.g << 8 | look.b << 16 | getAlpha(piece) << 24));
    Gif_PutListTag(&out, true, static_cast<u32>(count), {kGsSt, kGsXyz2});
    for (i32 i = 0; i < count; i++) {
        *out++ = EftPrim_St(Real(corners[i] & 1), Real(corners[i] >> 1));
        *out++ = u64{static_cast<u32>(points[i].z)} << 32 |
                 Gif_Xyz2(static_cast<u32>(points[i].x), static_cast<u32>(points[i].y));
    }
    Dma_EndDirect(out);
}

} // namespace

void EftBurst_SpawnPieces()
{
    constexpr i32 kOpening = 10, kFirstGlow = 9;

    // The steps compare with exact frames, so this must run once for each frame: a skipped frame
    // loses its pieces, a repeated one doubles them.
    const i32 frame = gEftBurst->frame;
    if (frame == 0) {
        addRing(70.0_r, 32);
        addRing(50.0_r, 64);
    }
    if (frame == 7)
        addFlash(69);
    // These hold 240 of the 350 places until the burst ends. Everything else shares the other 110.
    if (frame == kOpening)
        repeat(240, [](i32) { addStreak(); });
    if (frame == 30)
        addFlash(32);
    // A delay of 5 runs through 4, 3, 2, 1, 0 to -1, so glows follow each other after 6 to 9
    // frames.
    if (frame >= kFirstGlow && --gEftBurst->glowDelay < 0) {
        addGlow();
        gEftBurst->glowDelay = 5 + (Port_Rand() & 3);
    }
    if (frame == kOpening) {
        repeat(32, addSpark);
        repeat(16, [](i32) { addDebris(); });
    } else if (frame > kOpening) {
        addSpark(0);
        addDebris();
    }
}

void EftBurst_UpdatePieces()
{
    for (BurstPiece &piece : gEftBurst->pieces)
        update(&piece);
}

void EftBurst_DrawPieces()
{
    // Makes the first piece upload its picture, whatever was sent there since the last drawing.
    gEftBurst->texture = nullptr;
    for (const BurstPiece &piece : gEftBurst->pieces) {
        if (piece.isSeen)
            draw(piece);
    }
}
