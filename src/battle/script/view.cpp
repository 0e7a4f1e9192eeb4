// What a story script shows: its camera and its texts.
#include "battle/script/story.h"
#include "battle/script/story_work.h"
#include "cameras/demo_camera.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/math/vector.h"

#include <algorithm>

u8 *Story_GetLips(i32 line)
{
    return Pack_Find(gBtlScript.lips, line + 1);
}

static void moveCamera()
{
    StoryWork::CameraMove *move = &gBtlScript.move;
    if (!move->runs)
        return;
    // The range is tested first, so that no key behind the last is read. An unused key ends the
    // move early.
    if (move->key >= StoryWork::kKeys || !move->keys[move->key].isUsed) {
        Story_StopCamera();
        return;
    }
    const StoryCameraKey &from = move->key ? move->keys[move->key - 1] : move->start, &to = move->keys[move->key];
    move->timer += 10;
    const i32 duration = static_cast<i32>(to.duration * 300.0_r);
    // A duration of 1 makes 300, which 30 calls of 10 reach; the 31st goes on to the next key.
    // With 0 the camera jumps to the key without a division.
    const Real share = duration > 0 ? std::min(Real(move->timer) / Real(duration), 1.0_r) : 1.0_r;
    Vec4 position, rotation;
    Vec4_Lerp(&position, &to.position, &from.position, share);
    Vec4_Lerp(&rotation, &to.rotation, &from.rotation, share);
    DemoCam_SetFixedPose(&position, &rotation);
    if (move->timer > duration) {
        move->timer = 0;
        move->key++;
    }
}

static void drawText()
{
    const auto text = reinterpret_cast<const char16_t *>(Pack_Find(gBtlScript.texts, gBtlScript.line + 1));
    if (!text)
        return;
    const StoryWork::Window &window = gBtlScript.windows[gBtlScript.window];
    // The count is taken before printing, so that the flush begins with this text's own commands.
    const i32 first = Font_GetCmdCount();
    Font_PushStyle();
    Font_SetStyle(&window.style);
    // The window's y is the lower edge: a higher text starts further up.
    Font_PrintAt(window.x, window.y - Font_GetHeight(text), text);
    Font_PopStyle();
    Font_Flush(first);
}

void BtlScript_UpdateView()
{
    if (gBtlScript.shake != 0.0_r)
        DemoCam_AddShake(gBtlScript.shake);
    moveCamera();
    if (BtlScript_IsTextShown())
        drawText();
}
