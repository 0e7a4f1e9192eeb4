/*
 * Works out, from counters that the caller keeps, which texture or part of a texture a clip shows
 * in the current frame. FlashAnim_Face joins the blink with either the talking or the closed
 * mouth; the sheet and the scroll set texture coordinates instead. Apart from those counters and
 * places, nothing is remembered here between calls.
 */
#include "menus/animation.h"

#include "menus/voice.h"
#include "sys/random.h"

#include <algorithm>

namespace {

void show(FlashPlayer *player, const FlashClipRef *clip, i32 texture)
{
    Flash_ClipSetFlags(player, clip, kFlashClipVisible, 1);
    Flash_ClipSetTex(player, clip, texture);
}

void hide(FlashPlayer *player, const FlashClipRef *clip)
{
    Flash_ClipSetFlags(player, clip, kFlashClipVisible, 0);
}

bool isMissing(const FlashClipRef *clip)
{
    return clip->index < 0;
}

// Moves the rectangle by the place and the place by its speed.
void scrollAxis(i32 *from, i32 *to, Real *place, Real speed)
{
    // Must be read before the shift changes it. With a far edge of 256, a place of 255.5 and a
    // speed of 1, the rectangle moves by 255 and the place wraps from 256.5 to 0.5. One correction
    // is made per call, so a speed must stay below the length.
    const Real length(*to);
    const i32 shift = i32(*place);
    *from += shift;
    *to += shift;
    *place += speed;
    if (speed >= 0.0_r) {
        if (*place >= length)
            *place -= length;
    } else if (*place < 0.0_r) {
        *place += length;
    }
}

} // namespace

void FlashAnim_Blink(FlashPlayer *player, const FlashClipRef *clip, i32 *counter, i32 texture)
{
    if (isMissing(clip))
        return;
    constexpr i32 kBegin = 36, kClosed = 40, kOpening = 44, kEnd = 48;
    constexpr i32 kMayRestart = 135, kMustRestart = 300;
    const i32 now = *counter;
    // Frames 36 to 39 and 44 to 47 show the first texture, 40 to 43 the next one, which is the
    // closed eye. Otherwise the clip is hidden.
    if (now < kBegin || now >= kEnd)
        hide(player, clip);
    else
        show(player, clip, kClosed <= now && now < kOpening ? texture + 1 : texture);

    *counter = now + 1;
    // From frame 135 on each call may restart the cycle at random; at 300 it restarts in any case.
    if (now >= kMayRestart && (Rand_Range(12) >= 8 || *counter > kMustRestart))
        *counter = 0;
}

void FlashAnim_Talk(FlashPlayer *player, const FlashClipRef *clip, i32 *counter, i32 texture)
{
    if (isMissing(clip))
        return;
    constexpr i32 kFramesPerShape = 6, kOpen = 2;
    LipSync_Update();
    if (!LipSync_IsOpen())
        return FlashAnim_CloseMouth(player, clip, texture);
    // A shape stands for six calls. Shape 2 is the open mouth, shown by hiding the clip.
    if (++*counter % kFramesPerShape != 0)
        return;
    const i32 shape = static_cast<i32>(Rand_Range(3));
    if (shape == kOpen)
        hide(player, clip);
    else
        show(player, clip, texture + shape);
}

void FlashAnim_CloseMouth(FlashPlayer *player, const FlashClipRef *clip, i32 texture)
{
    show(player, clip, texture + 1);
}

void FlashAnim_Face(FlashPlayer *player, const FlashClipRef &eyes, const FlashClipRef &mouth, i32 *blink, i32 *talk,
                    bool speaks)
{
    FlashAnim_Blink(player, &eyes, blink, 0);
    if (speaks)
        FlashAnim_Talk(player, &mouth, talk, 0);
    else
        FlashAnim_CloseMouth(player, &mouth, 0);
}

void FlashAnim_Sheet(FlashPlayer *player, const FlashClipRef *clip, i32 *timer, i32 *frame, const i32 firstCell[4],
                     i32 columns, i32 rows, i32 period)
{
    if (isMissing(clip))
        return;
    // Neither period nor the number of cells may be 0. Cells run along the rows: with 4 columns,
    // frame 5 is column 1 of row 1.
    if (++*timer % period == 0) {
        *timer = 0;
        *frame = (*frame + 1) % (columns * rows);
    }
    const i32 column = *frame % columns, row = *frame / columns;
    const i32 width = firstCell[2], height = firstCell[3];
    const i32 uv[4] = {firstCell[0] + column * width, firstCell[1] + row * height, width * (column + 1),
                       height * (row + 1)};
    Flash_ClipSetUv(player, clip, uv);
}

void FlashAnim_Scroll(FlashPlayer *player, const FlashClipRef *clip, const i32 rect[4], Real *u, Real *v, Real du,
                      Real dv)
{
    if (isMissing(clip))
        return;
    i32 uv[4];
    std::copy_n(rect, 4, uv);
    if (u)
        scrollAxis(&uv[0], &uv[2], u, du);
    if (v)
        scrollAxis(&uv[1], &uv[3], v, dv);
    // The shifted rectangle can reach past the texture's edge, so the texture has to repeat.
    Flash_ClipSetFlags(player, clip, kFlashClipRepeat, 1);
    Flash_ClipSetUv(player, clip, uv);
}
