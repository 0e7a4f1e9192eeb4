/*
 * Walks a timeline's slots and draws their shapes and clips, each clip inside the state composed
 * from its parents. FlashTl_Draw and drawSlot call each other down the tree until drawShape turns
 * shape parts into quads. Clips drawn normally pass through drawPlacedClip, which runs their
 * callbacks and sets the menu placement around their content. The same walk also serves to
 * measure: while gPortFlashMeasure is set, drawShape widens gPortFlashBox instead of drawing.
 */
#include "sys/flash/draw.h"

#include "gs/placement/placement.h"
#include "sys/flash/quad.h"
#include "sys/flash/timeline.h"

#include <algorithm>
#include <string_view>

namespace {

// Means that no placement was replaced, so there is none to put back; saved values are restored
// only from 0 up.
constexpr i32 kKeep = -1;

// The extent of a clip's vertices, taken without drawing so that a wide menu can place the clip as a whole.
bool gPortFlashMeasure;
struct {
    Real min, max;
} gPortFlashBox;

Real clampToOne(Real value)
{
    if (value < 0.0_r)
        return 0.0_r;
    return value > 1.0_r ? 1.0_r : value;
}

// The parent stands on the left, and the product replaces the child's matrix. Both are copied to
// arrays first because s is input and output.
void multiplyMatrices(const FlashMatrix &p, FlashMatrix *s)
{
    const Real a[3][3] = {{p.a, p.b, p.tx}, {p.c, p.d, p.ty}, {p.bottom[0], p.bottom[1], p.bottom[2]}};
    const Real b[3][3] = {{s->a, s->b, s->tx}, {s->c, s->d, s->ty}, {s->bottom[0], s->bottom[1], s->bottom[2]}};
    Real product[3][3];
    for (i32 row = 0; row < 3; row++) {
        for (i32 column = 0; column < 3; column++)
            product[row][column] = a[row][0] * b[0][column] + a[row][1] * b[1][column] + a[row][2] * b[2][column];
    }
    *s = {product[0][0],
          product[0][1],
          product[0][2],
          product[1][0],
          product[1][1],
          product[1][2],
          {product[2][0], product[2][1], product[2][2]}};
}

// Folds the parent's overrides into the child's matrix and colour. The child's own overrides stay
// in the state and take effect one level further down, so none is applied twice. Of the parent's
// flags only the two for masks are inherited.
FlashDrawState compose(const FlashDrawState *parent, const FlashDrawState &own)
{
    FlashDrawState state = own;
    if (!parent)
        return state;
    const u32 given = parent->overrides;
    state.overrides |= given & (FlashDrawState::kMasked | FlashDrawState::kMaskSource);
    multiplyMatrices(parent->matrix, &state.matrix);
    // Added after the product, so the parent's scale does not stretch it: scale 2, parent tx 100,
    // child tx 10 and offset 5 give 20 + 100 + 5 = 125.
    if (given & FlashDrawState::kOffset) {
        state.matrix.tx += parent->offsetX;
        state.matrix.ty += parent->offsetY;
    }
    for (i32 i = 0; i < 4; i++) {
        const bool alpha = i == 3;
        Real multiply = parent->colour.multiply[i] * state.colour.multiply[i];
        // Index 3 is alpha and takes the parent's alpha; the three colours take its brightness.
        // Alphas of 0.8 and 0.5 under an override of 0.5 give 0.2.
        if (given & (alpha ? FlashDrawState::kAlpha : FlashDrawState::kBrightness))
            multiply *= alpha ? parent->alpha : parent->brightness;
        state.colour.multiply[i] = clampToOne(multiply);
        state.colour.add[i] = static_cast<i16>(std::clamp(state.colour.add[i] + parent->colour.add[i], 0, 255));
    }
    return state;
}

void drawShape(const FlashShape *shape, const FlashDrawState *state, FlashPlayer *player)
{
    const u8 *definition = Flash_GetRecord(player->records, kFlashShapes, shape->index);
    u32 position = sizeof(FlashRecordHeader);
    const u16 count = Flash_ReadU16(definition, &position);
    for (u16 i = 0; i < count; i++, position += kFlashPartSize) {
        const FlashShapePart part = FlashDraw_ReadPart(definition + position);
        FlashQuad quad = FlashDraw_PartQuad(part);
        const TexRecord *textures = nullptr;
        // A negative bitmap is a flat part, drawn without textures. A part whose bitmap has no
        // texture list is skipped, and the loop still moves on to the next part.
        if (part.bitmap >= 0) {
            if (part.bitmap < player->shapes->textureCount)
                textures = player->textures[part.bitmap];
            if (!textures)
                continue;
            const u8 *bitmap = Flash_GetRecord(player->records, kFlashBitmaps, part.bitmap);
            u32 size = sizeof(FlashRecordHeader);
            quad.uv[2] = Flash_ReadU16(bitmap, &size);
            quad.uv[3] = Flash_ReadU16(bitmap, &size);
        }
        FlashDraw_TransformQuad(&quad, shape->matrix, shape->colour, state, player);
        if (!gPortFlashMeasure) {
            FlashDraw_Quad(textures, &quad);
            continue;
        }
        for (const FlashQuad::Corner &corner : quad.corners) {
            // A part with no alpha can't be seen and must not widen the clip.
            if (quad.colour[3] == 0)
                break;
            gPortFlashBox.min = std::min(gPortFlashBox.min, corner.x);
            gPortFlashBox.max = std::max(gPortFlashBox.max, corner.x);
        }
    }
}

// Guides blink and talk: their eyes and their mouth are clips in theirs.
bool hasFace(const FlashTimeline &timeline)
{
    return std::any_of(timeline.slots.get(), timeline.slots + timeline.depthCount, [](const FlashDepthSlot &slot) {
        const std::string_view name = slot.clip ? slot.clip->name : "";
        return name.ends_with("_eye") || name.ends_with("_mouth");
    });
}

// Returns the placement before, or kKeep when the clip's extent decides nothing.
i32 placeMeasured(FlashClip *clip, const FlashDrawState *state)
{
    // Such a clip doesn't draw its timeline, so there is nothing to measure.
    if (clip->state & FlashClip::kChildrenHidden)
        return kKeep;
    // The box starts inside out. If no visible corner was met, min is still above max and the
    // placement stays as it is.
    gPortFlashBox = {Real(1000000000), Real(-1000000000)};
    gPortFlashMeasure = true;
    FlashTl_Draw(&clip->timeline, state);
    gPortFlashMeasure = false;
    if (gPortFlashBox.min > gPortFlashBox.max)
        return kKeep;
    const i32 part = Port_MenuClipPlace(i32(gPortFlashBox.min), i32(gPortFlashBox.max));
    return part >= 0 ? Port_MenuPart(part) : kKeep;
}

void drawPlacedClip(FlashClip *clip, FlashDrawState *state, FlashPlayer *player, bool top)
{
    // The state was composed before this call, so what the callback changes in the clip's own draw
    // state shows at the next draw. Hiding its children works at once.
    if (clip->preDraw)
        clip->preDraw.get()(clip->preDrawArgument);

    const i32 x = i32(state->matrix.tx + Real(player->offsetX));
    const i32 part = Port_MenuClipPart(clip->name, x, top, hasFace(clip->timeline));
    const i32 savedFree = Port_MenuClipMoving(clip->name, x, top) ? Port_MenuFree(1) : kKeep;

    // Scaling comes before measuring, so that the measured extent is the one drawn. Only the four
    // linear entries change, which keeps the clip's origin in x.
    const Real scale = Port_MenuLabelScale(clip->name);
    if (scale != 1.0_r) {
        for (Real *entry : {&state->matrix.a, &state->matrix.b, &state->matrix.c, &state->matrix.d})
            *entry *= scale;
        state->matrix.ty += -2.0_r;
    }

    i32 savedPart = kKeep;
    if (part == kClipIsMeasured)
        savedPart = placeMeasured(clip, state);
    else if (part >= 0)
        savedPart = Port_MenuPart(part);

    if (!(clip->state & FlashClip::kChildrenHidden))
        FlashTl_Draw(&clip->timeline, state);
    if (clip->drawOver)
        clip->drawOver.get()(clip->drawOverArgument, state);
    if (clip->postDraw)
        clip->postDraw.get()(clip->postDrawArgument);

    // Put back only after both later callbacks, so that what they draw gets the clip's placement
    // too.
    if (savedPart >= 0)
        Port_MenuPart(savedPart);
    if (savedFree >= 0)
        Port_MenuFree(savedFree);
}

// A shape is drawn straight in the parent's state, having no state of its own. An invisible clip
// is left out with everything below it, its callbacks included.
void drawSlot(const FlashDepthSlot *slot, const FlashDrawState *parent, FlashPlayer *player)
{
    if (slot->shape)
        drawShape(slot->shape, parent, player);
    FlashClip *clip = slot->clip;
    if (!clip || !(clip->state & FlashClip::kVisible))
        return;
    FlashDrawState state = compose(parent, clip->draw);
    // Measuring goes straight down the tree: no callback runs twice in a frame and no placement
    // changes midway.
    if (gPortFlashMeasure)
        FlashTl_Draw(&clip->timeline, &state);
    else
        drawPlacedClip(clip, &state, player, parent == nullptr);
}

} // namespace

// Slots are drawn in rising order, so later ones cover earlier ones. A null parent marks the top
// level, which drawPlacedClip passes on to the menu placement.
void FlashTl_Draw(FlashTimeline *timeline, const FlashDrawState *parent)
{
    for (u16 i = 0; i < timeline->depthCount; i++)
        drawSlot(timeline->slots + i, parent, timeline->owner);
}
