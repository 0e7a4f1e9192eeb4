#include "gs/draw/wide_screen.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "gs/chain.h"
#include "gs/display.h"
#include "gs/draw/markers.h"
#include "gs/draw/panel.h"
#include "gs/draw/settings.h"
#include "gs/draw/state.h"
#include "gs/placement/aspect.h"

#include <algorithm>
#include <array>
#include <bit>
#include <cfloat>
#include <cmath>
#include <optional>

namespace {

constexpr float kWidth = 512;
constexpr float kLeftEdge = 0;
constexpr float kCentre = 256;
constexpr float kRightEdge = 512;

bool between(i32 value, i32 first, i32 last)
{
    return value >= first && value <= last;
}

bool isHud()
{
    return between(gsAnchor, kAnchorHudLeft, kAnchorHudHealthRight);
}

bool isMenuPart()
{
    return gsAnchor == kAnchorMiddle || between(gsAnchor, kAnchorLeft, kAnchorUnclipped) || gsAnchor == kAnchorHalves;
}

struct Box {
    float left, right, top, bottom;

    float width() const { return right - left; }
    float height() const { return bottom - top; }
    bool atLeft() const { return left <= 0.5f; }
    bool atRight() const { return right >= 511.5f; }
    bool fullWidth() const { return atLeft() && atRight(); }
    bool inTopRow() const { return top <= 8; }
};

Box boxOf(const GsPiece &piece)
{
    Box box{FLT_MAX, -FLT_MAX, FLT_MAX, -FLT_MAX};
    for (i32 i = 0; i < piece.count; i++) {
        const GsDrawVertex &v = piece.vertices[i];
        box.left = std::min(box.left, v.x);
        box.right = std::max(box.right, v.x);
        box.top = std::min(box.top, v.y);
        box.bottom = std::max(box.bottom, v.y);
    }
    return box;
}

// The width of the 4:3 picture as a part of the screen's.
float squeeze()
{
    const i32 aspect = Port_AspectMilli();
    return aspect < 1334 ? 1 : 1333.3334f / static_cast<float>(aspect);
}

// The message footer: its ends keep their shape, and between them its plain band is repeated, mirrored each time so
// that no seam shows.
void rebuildFooter(GsPiece *piece, float k)
{
    constexpr float kBandStart = 128, kBandEnd = 192;
    constexpr float kStrip = 128;
    GsDrawVertex in[6];
    std::copy_n(piece->vertices, piece->count, in);
    GsDrawVertex *out = piece->vertices;

    const float extra = kWidth / k - kWidth;
    out += menu_panel_slice(out, in, piece->count, -FLT_MAX, kBandEnd, k, 0);
    const i32 strips = static_cast<i32>(std::ceil(extra / kStrip));
    const float half = extra / static_cast<float>(strips) / 2;
    const float scale = half / (kBandEnd - kBandStart);
    for (i32 i = 0; i < strips; i++) {
        const float start = kBandEnd + static_cast<float>(i) * half * 2;
        out += menu_panel_slice(out, in, piece->count, kBandStart, kBandEnd, -scale * k, -start / scale - kBandEnd);
        out += menu_panel_slice(out, in, piece->count, kBandStart, kBandEnd, scale * k,
                                (start + half) / scale - kBandStart);
    }
    out += menu_panel_slice(out, in, piece->count, kBandEnd, FLT_MAX, k, extra);
    piece->count = static_cast<i32>(out - piece->vertices);
}

bool footerIsRebuilt(const GsPiece &piece)
{
    constexpr u32 kRoom = 768;
    return between(gsAnchor, kAnchorFooterOff, kAnchorFooterOn) && !piece.record->texIsTarget && piece.count <= 6 &&
           gsVertCount + kRoom < kMaxVerts;
}

// Whether this kind of draw is moved at all on a wide screen; the rest is stretched with the picture.
bool isPlaced(const GsPiece &piece, bool onMain)
{
    if (gPortMenuMode) {
        const bool part = isMenuPart() && Port_MenusWide();
        const bool left = gsAnchor == kAnchorLoadingScreen && Port_PageAspectMilli() > 1340;
        const bool lettering = piece.battleLettering && Port_PageAspectMilli() > 1340;
        if (!part && !left && !lettering)
            return false;
    }
    if (piece.portPicture || sWholeFrame || !onMain)
        return false;
    const bool menuPiece = gPortMenuMode && gsAnchor > kAnchorHudNotice;
    if (!piece.flat && !isHud() && !piece.battleLettering && gsAnchor != kAnchorHudNotice && !menuPiece)
        return false;
    return !piece.record->texIsTarget || isHud();
}

using Pivot = std::optional<float>; // none: stretched

Pivot edgePivot(const GsPiece &piece, const Box &box)
{
    const bool fullHeight = box.bottom >= 447.5f && (sFillWide || box.top <= 0.5f);
    if (gsAnchor >= kAnchorPanel && (!piece.textured || fullHeight) && box.fullWidth())
        return {};
    if (box.inTopRow() && box.width() <= 260 && box.height() <= 96) {
        if (box.left >= kCentre && box.atRight())
            return kRightEdge;
        if (box.atLeft() && box.right <= kCentre)
            return kLeftEdge;
    }
    if (gsAnchor == kAnchorLeft || gsAnchor == kAnchorLeftEdge)
        return kLeftEdge;
    return gsAnchor == kAnchorPanel ? kCentre : kRightEdge;
}

Pivot wholePagePivot(const Box &box)
{
    if (box.inTopRow() && box.left >= kCentre && box.atRight())
        return kRightEdge;
    return box.inTopRow() && box.atLeft() && box.right <= kCentre ? kLeftEdge : kCentre;
}

Pivot topBandPivot(const Box &box)
{
    const bool rightHalf = box.left >= kCentre;
    if (rightHalf && ((box.inTopRow() && box.atRight()) || box.bottom <= 114))
        return kRightEdge;
    if (box.height() > 100 && box.width() > 260)
        return {};
    return box.inTopRow() && box.atLeft() && box.right <= kCentre ? kLeftEdge : kCentre;
}

Pivot topEdgePivot(const Box &box)
{
    if (box.inTopRow() && box.left >= kCentre && box.atRight())
        return kRightEdge;
    if (sEdgeTop == 1 && box.bottom <= 70 && (box.atLeft() || box.atRight()))
        return {};
    if (sEdgeTop == 1 && box.top >= 200)
        return kCentre;
    if (sEdgeTop == 2 && box.left >= 100 && box.bottom <= 400)
        return kRightEdge;
    if (box.atRight() && box.left >= 200)
        return kRightEdge;
    return box.atLeft() && box.right <= 312 ? kLeftEdge : kCentre;
}

Pivot hudPivot(const GsPiece &piece, const Box &box)
{
    const bool mayBeWide = isHud() || gsAnchor == kAnchorHudNotice || piece.battleLettering;
    if (box.width() >= 480 && !mayBeWide)
        return {};
    if (gsAnchor == kAnchorLoadingScreen)
        return kLeftEdge;
    if (gsAnchor == kAnchorNone || sHudLayout == 2)
        return kCentre;
    const float centre = (box.left + box.right) / 2;
    switch (gsAnchor) {
    case kAnchorHudLeft:
    case kAnchorHudHealthLeft:
        return kLeftEdge;
    case kAnchorHudRight:
    case kAnchorHudHealthRight:
        return kRightEdge;
    case kAnchorHudByPlace:
        if (box.right <= 300 || centre < 180)
            return kLeftEdge;
        return box.left >= 212 || centre > 332 ? kRightEdge : kCentre;
    default:
        return kCentre;
    }
}

Pivot pivotOf(const GsPiece &piece, const Box &box)
{
    const bool keepsWidePictures = between(gsAnchor, kAnchorPanel, kAnchorRightEdge);
    if (isMenuPart() && !keepsWidePictures && gsAnchor != kAnchorUnclipped && gsAnchor != kAnchorHalves &&
        box.fullWidth())
        return {};
    switch (gsAnchor) {
    case kAnchorLeft:
    case kAnchorRight:
    case kAnchorPanel:
    case kAnchorLeftEdge:
    case kAnchorRightEdge:
        return edgePivot(piece, box);
    case kAnchorWholePage:
        return wholePagePivot(box);
    case kAnchorTopBand:
        return topBandPivot(box);
    case kAnchorTopEdge:
        return topEdgePivot(box);
    case kAnchorMiddle:
    case kAnchorUnclipped:
        return kCentre;
    case kAnchorHalves:
        return box.left < 250 ? kLeftEdge : kRightEdge;
    default:
        return hudPivot(piece, box);
    }
}

// Menu pieces that slide in from outside the 4:3 picture show all the way; those that rest beyond its edge stay hidden,
// as on the console.
struct Move {
    u64 piece;
    float left, right;
    u32 seen;
    u32 moved;
    u32 sightings; // in one frame; 0 is an empty slot
};
static_assert(sizeof(Move) == 32);
constexpr u32 kMoves = 1024;
constexpr u32 kForgotten = 30; // frames
constexpr u32 kNever = ~0u - 1;
Move sMove[kMoves];

u64 pictureHash(const GsPiece &piece)
{
    const GsDrawVertex &first = piece.vertices[0], &last = piece.vertices[piece.count - 1];
    const auto bytes = std::bit_cast<std::array<u8, 16>>(std::array{first.s, first.t, last.s, last.t});
    u64 hash = 0x14650FB0739D0383;
    for (const u8 byte : bytes)
        hash = FnvHash_Add(hash, byte);
    return hash;
}

bool judgeMove(Move *move, const Box &box)
{
    if (move->seen == gGsFrame) {
        move->sightings++;
        return false;
    }
    move->seen = gGsFrame;
    // A picture drawn several times a frame says nothing about a single piece.
    const bool single = move->sightings == 1;
    const float shift = std::fabs(box.left - move->left);
    if (single && (shift > 0.25f || std::fabs(box.right - move->right) > 0.25f) && shift < 128)
        move->moved = gGsFrame;
    move->sightings = 1;
    move->left = box.left;
    move->right = box.right;
    return single && gGsFrame - move->moved <= 1;
}

bool isMoving(u64 piece, const Box &box)
{
    const u32 first = static_cast<u32>(piece >> 32) ^ static_cast<u32>(piece);
    for (u32 i = 0; i < 8; i++) {
        Move &move = sMove[(first + i) % kMoves];
        if (!move.sightings || gGsFrame - move.seen > kForgotten) {
            move = {piece, box.left, box.right, gGsFrame, kNever, 1};
            return false;
        }
        if (move.piece == piece)
            return judgeMove(&move, box);
    }
    return false;
}

bool isClipped(const Box &box)
{
    static const bool never = Port_GetEnv("KLW_MENU_NOCLIP") != nullptr;
    if (never || sMenuFree)
        return false;
    return gsAnchor != kAnchorUnclipped && !(gsAnchor == kAnchorPanel && box.height() >= 300);
}

void placeScissor(GsDraw *record, float pivot, float k, float nudge)
{
    i32 *scissor = record->scissor;
    if (scissor[0] <= 0 && static_cast<float>(scissor[0] + scissor[2]) >= kWidth * gsScale)
        return;
    const auto moved = [&](i32 edge) {
        return ((static_cast<float>(edge) / gsScale - pivot) * k + pivot + nudge) * gsScale;
    };
    const i32 right = static_cast<i32>(std::lround(moved(scissor[0] + scissor[2])));
    scissor[0] = static_cast<i32>(moved(scissor[0]));
    scissor[2] = right - scissor[0];
}

void clipToConsolePicture(GsDraw *record, float pivot, float k)
{
    i32 *scissor = record->scissor;
    const i32 low = static_cast<i32>((pivot - k * pivot) * gsScale);
    const i32 high = static_cast<i32>((pivot + k * (kWidth - pivot)) * gsScale + 0.5f);
    const i32 left = std::max(scissor[0], low);
    const i32 right = std::min(scissor[0] + scissor[2], high);
    scissor[0] = left;
    scissor[2] = std::max(right - left, 0);
}

bool movesAreFollowed()
{
    static const bool followed = Port_GetEnv("KLW_MENU_MOVECLIP") == nullptr;
    return followed;
}

// A column at the right edge: its own edge stays there, and its left one goes where the 4:3 picture's middle is.
void stretchColumn(GsPiece *piece, const Box &box, float k)
{
    const float left = kCentre * k;
    for (i32 i = 0; i < piece->count; i++) {
        float &x = piece->vertices[i].x;
        x = left + (x - box.left) / box.width() * (kWidth - left);
    }
}

void movePiece(GsPiece *piece, const Box &box, float pivot, float k)
{
    const float nudge = gPortMenuMode ? sNudge : 0;
    const float nudgeY = gPortMenuMode ? sNudgeY : 0;
    const u64 picture = pictureHash(*piece);
    for (i32 i = 0; i < piece->count; i++) {
        GsDrawVertex &v = piece->vertices[i];
        v.x = (v.x - pivot) * k + pivot + nudge;
        v.y += nudgeY;
    }
    if (!isMenuPart())
        return;
    placeScissor(piece->record, pivot, k, nudge);
    if (isClipped(box) && !(movesAreFollowed() && isMoving(picture, box)))
        clipToConsolePicture(piece->record, pivot, k);
}

} // namespace

void placeOnWideScreen(GsPiece *piece)
{
    if (!Port_IsWide() || gsAnchor == kAnchorHudFree)
        return;
    const float k = squeeze();
    const bool onMain = gsTargets[piece->record->target].base == gGsMainFbp;
    if (Port_MenusWide() && onMain && !piece->portPicture) {
        if (footerIsRebuilt(*piece))
            return rebuildFooter(piece, k);
        if (gsAnchor == kAnchorFullScreen && gPortMenuMode && piece->textured)
            for (i32 i = 0; i < piece->count; i++)
                piece->vertices[i].y = (piece->vertices[i].y - 224) / k + 224;
    }

    if (!isPlaced(*piece, onMain))
        return;
    const Box box = boxOf(*piece);
    if (piece->sprite && !piece->textured && box.height() >= 400 && !piece->battleLettering)
        return;
    if (gsAnchor == kAnchorTopEdge && sEdgeTop == 1 && box.left >= 200 && box.atRight() && box.height() >= 440)
        return stretchColumn(piece, box, k);
    if (const Pivot pivot = pivotOf(*piece, box))
        movePiece(piece, box, *pivot, k);
}
