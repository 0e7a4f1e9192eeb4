/*
 * Keeps a short flash and a slower fade in an object's work record. An object without that record
 * is skipped: steps change nothing and the queries return 0. Start sets colour and time, the step
 * takes one frame's seconds off, and BtlObjFlash_GetColor turns the time left into a strength.
 */
#include "objects/flash.h"

#include "objects/object.h"
#include "sys/frame_rate.h"

#include <algorithm>

static constexpr Real kFlashTime = 0.2_r;

BtlObjFlash *BtlObjFlash_Get(const BtlObj *object)
{
    return object->work ? &object->work->flash : nullptr;
}

void BtlObjFlash_Reset(BtlObj *object)
{
    if (BtlObjFlash *flash = BtlObjFlash_Get(object))
        *flash = {};
}

i32 BtlObjFlash_Start(BtlObj *object, i32 kind)
{
    BtlObjFlash *flash = BtlObjFlash_Get(object);
    if (!flash)
        return 0;
    const bool isWhite = kind == kFlashWhite || kind == kFlashBright;
    flash->colour = {255.0_r, 255.0_r, isWhite ? 255.0_r : 0.0_r, kind == kFlashBright ? 96.0_r : 32.0_r};
    flash->time = kFlashTime;
    return 1;
}

void BtlObjFlash_Step(BtlObj *object)
{
    if (BtlObjFlash *flash = BtlObjFlash_Get(object))
        flash->time = std::max(flash->time - kSecondsPerFrame, 0.0_r);
}

void BtlObjFade_Step(BtlObj *object)
{
    BtlObjFlash *flash = BtlObjFlash_Get(object);
    if (!flash)
        return;
    // About ten steps lead from one end to the other. The clamp ends on exactly 0, which
    // BtlObjFade_Get tests for.
    const Real step = object->flags & BtlObj::kFades ? 0.1_r : -0.1_r;
    flash->fade = std::clamp(flash->fade + step, 0.0_r, 1.0_r);
}

i32 BtlObjFlash_GetColor(const BtlObj *object, Vec4 *colour, Real *strength)
{
    // A new flash with 96 in w has strength 96 / 128 = 0.75, and half of that at half time.
    const BtlObjFlash *flash = BtlObjFlash_Get(object);
    if (!flash)
        return 0;
    *colour = flash->colour;
    *strength = flash->time / kFlashTime * colour->w / 128.0_r;
    return flash->time > 0.0_r;
}

i32 BtlObjFade_Get(const BtlObj *object, Real *amount)
{
    const BtlObjFlash *flash = BtlObjFlash_Get(object);
    *amount = flash ? flash->fade : 0.0_r;
    return *amount != 0.0_r;
}
