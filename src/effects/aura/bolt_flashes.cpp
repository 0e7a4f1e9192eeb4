/*
 * Keeps the short sprite flashes that go with a fighter's bolts. EftBolt_AddFlash fills a free
 * slot in the work, EftBolt_UpdateFlashes moves and fades the slots in use, and
 * EftBolt_DrawFlashes only reads them. A new flash has no position or part until its first step,
 * so an update must come between adding and drawing.
 */
#include "battle/fighter.h"
#include "effects/aura/bolt.h"
#include "effects/aura/look.h"
#include "effects/maths.h"
#include "effects/particles/keys.h"
#include "effects/sprites.h"
#include "sys/math/angles.h"
#include "sys/math/vector.h"

#include <algorithm>
#include <iterator>

static constexpr i32 kPictures = 4; // in one texture

void EftBolt_AddFlash(BoltWork *work, const Bolt &bolt, const Vec4 &offset, Real size)
{
    constexpr i32 kLife = 6;
    constexpr Vec4 kColour = {50.0_r, 30.0_r, 150.0_r, 150.0_r};

    BoltFlash *flash = std::ranges::find(work->flashes, 0, &BoltFlash::isOn);
    // With no free slot the flash is simply dropped.
    if (flash == std::end(work->flashes))
        return;
    flash->isOn = 1;
    std::ranges::copy(bolt.nodes, flash->nodes);
    flash->follow = bolt.follow;
    flash->offset = offset;
    flash->life = kLife;
    flash->size = size;
    flash->sizeStep = size * -0.2_r / Real(kLife);
    Vec4_Scale(&flash->colour, &kColour, kEftColourUnit);
    // Dividing by 7, not 6, keeps the last drawn frame visible: six steps leave 1/7 of the alpha,
    // and the seventh brings it to 0 and turns the flash off. The size is down to 80% by the
    // sixth.
    flash->alphaStep = -flash->colour.w / Real(kLife + 1);
    flash->frame = Port_Rand() % kPictures;
    flash->angle = EftMath_WrapAngle(EftRand_Fraction() * kTwoPi);
}

static void step(BoltFlash *flash, i32 fighter)
{
    Vec4 from, to;
    BtlCharApi_GetNodePos(fighter, flash->nodes[0], &from);
    BtlCharApi_GetNodePos(fighter, flash->nodes[1], &to);
    flash->position = EftAura_GetBetween(from, to, flash->follow);
    Vec3_Add(&flash->position, &flash->position, &flash->offset);
    flash->colour.w = std::max(flash->colour.w + flash->alphaStep, 0.0_r);
    flash->size += flash->sizeStep;
    flash->part = EftSheet_GetPart(2, 2, flash->frame);
    flash->frame = (flash->frame + 1) % kPictures;
    flash->isOn = --flash->life >= 0;
}

void EftBolt_UpdateFlashes(BoltWork *work)
{
    for (BoltFlash &flash : work->flashes)
        if (flash.isOn)
            step(&flash, work->fighter);
}

void EftBolt_DrawFlashes(const BoltWork &work, Real opacity)
{
    constexpr i32 kAdds = 1;

    for (const BoltFlash &flash : work.flashes) {
        if (!flash.isOn)
            continue;
        Vec4 colour;
        Vec4_Scale(&colour, &flash.colour, 255.0_r);
        colour.w *= opacity;
        EftSpr_DrawRot(&flash.position, &colour, kAdds, EftBolt_GetFlashTexture(), flash.part, flash.angle,
                       static_cast<u32>(flash.size * 4096.0_r));
    }
}
