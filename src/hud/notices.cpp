/*
 * Runs one banner at a time from the table kHudNotice. HudNotice_Show picks a row and starts its
 * first step; HudNotice_Update then moves the step's ramp each frame, lets the step's function
 * shape the sprites, and goes on to the next step until the last one makes the record idle.
 * HudNotice_Draw shows what these left in the sprites. All of it works on gHudNotice, so
 * HudNotice_Init must come first.
 */
#include "hud/notices.h"

#include "battle/result.h"
#include "battle/setup.h"
#include "hud/notices/animations.h"
#include "hud/notices/record.h"
#include "hud/passes.h"
#include "modes/save/save_data.h"
#include "net/session.h"
#include "sound/stream.h"
#include "sys/heap.h"
#include "sys/math/matrix.h"
#include "sys/math/matrix_stack.h"
#include "sys/random.h"

#include <algorithm>

Ref<HudNoticeWork> gHudNotice;

namespace {

enum Picture : i32 { kWinPicture = 5, kLossPicture, kLightPicture, kMarkPicture };
constexpr i32 kWidth = 512;

bool isSeen(i32 sprite)
{
    return !(HudNotice_GetSprite(sprite)->flags & HudSprite::kHidden);
}

// Goes from kBanner through kMask, so the replay mark, which comes after them, stays as it is. The
// rotation is cleared too, since a banner that was cut short may have left its node turned.
void hideAll()
{
    for (i32 sprite = kBanner; sprite <= kMask; sprite++)
        HudSprite_Show(HudNotice_GetSprite(sprite), 0);
    HudNode_SetRot(&gHudNotice->nodes[kBannerNode], 0.0_r);
}

void stop()
{
    hideAll();
    gHudNotice->notice = HudNoticeWork::kIdle;
}

// A number equal to the count of steps ends the banner: the notice turns to kIdle, and a caller
// must check that before using it as an index again.
void startStep(i32 number)
{
    const HudNotice &notice = kHudNotice[gHudNotice->notice];
    if (number == static_cast<i32>(notice.steps.size())) {
        stop();
        return;
    }
    const HudNoticeStep &step = notice.steps[static_cast<u32>(number)];
    gHudNotice->step = number;
    Ramp_Start(&gHudNotice->ramp, step.seconds, step.from, step.to);
}

// The light crosses from left to right: it enters from -512 to 0 while the ramp rises to 1, and
// leaves from 0 to 512 while the ramp falls to 0.
i32 lightPlace(HudNoticeLight light)
{
    if (light == kLightShakes)
        return Rand_IntRange(-16, 16);
    return i32((1.0_r - gHudNotice->ramp.value) * Real(light == kLightEnters ? -kWidth : kWidth));
}

void runLight(HudNoticeLight light, const u8 colour[3])
{
    constexpr i32 kHeight = 42, kRows = 3;
    HudSprite *sprite = HudNotice_GetSprite(kLight);
    HudSprite_Show(sprite, light != kNoLight);
    if (light == kNoLight)
        return;
    HudSprite_InitPart(sprite, kLightPicture, 0, {0, kWidth, 0, kHeight}, {0, kWidth, 0, kHeight});
    // Takes another row each frame: offsets 0, 42, 84, then 0 again.
    HudSprite_MoveUv(sprite, 0, gHudNotice->lightRow * kHeight);
    HudSprite_Center(sprite);
    HudSprite_Move(sprite, lightPlace(light), 0);
    const Real strength = light == kLightLeaves ? gHudNotice->ramp.value : 1.0_r;
    const auto lit = [strength](u8 channel) { return i32(strength * Real(i32{channel})); };
    HudSprite_SetColor(sprite, lit(colour[0]), lit(colour[1]), lit(colour[2]), 128);
    gHudNotice->lightRow = (gHudNotice->lightRow + 1) % kRows;
}

void HudNotice_Update(HudNode *)
{
    HudNoticeWork *work = gHudNotice;
    if (work->notice == HudNoticeWork::kIdle)
        return;
    const HudNotice &notice = kHudNotice[work->notice];
    const HudNoticeStep *step = &notice.steps[static_cast<u32>(work->step)];
    // Taken before the ramp moves, because swell() works with this older value.
    work->before = work->ramp.value;
    const bool hasArrived = Ramp_Step(&work->ramp);
    if (step->show)
        step->show(work->ramp.value);
    // The step's function has had the end value by now. A step that waits runs again each frame
    // until follow() clears lag.
    if (hasArrived && !(step->waitsForEchoes && work->lag))
        startStep(work->step + 1);
    if (work->notice != HudNoticeWork::kIdle)
        runLight(notice.steps[static_cast<u32>(work->step)].light, notice.light);
}

void draw(i32 sprite, i32 context)
{
    HudSprite_Draw(HudNotice_GetSprite(sprite), gHudNotice->texSet, context);
}

void drawInMask()
{
    HudGfx_CallBegin(HudNotice_GsBeginMask);
    Vu0Cur_Push();
    Mtx turn;
    Mtx_StoreIdentity(&turn);
    Mtx_RotateZ(&turn, &turn, gHudNotice->maskRot);
    Vu0Cur_MulMtx(&turn);
    draw(kMask, 0);
    // Only the mask turns; the banner is drawn level after the pop.
    Vu0Cur_Pop();
    draw(kBanner, 1);
    HudGfx_CallEnd(HudNotice_GsEndMask);
}

void drawLight()
{
    HudGfx_CallBegin(HudNotice_GsBeginAddAlpha);
    draw(kBanner, 0);
    draw(kLight, 1);
    HudGfx_CallEnd(HudNotice_GsEndAddAlpha);
}

void HudNotice_Draw(HudNode *)
{
    if (gHudNotice->notice == HudNoticeWork::kIdle)
        return;
    // Stamps left by earlier sprites would let the banner through outside its mask.
    HudGfx_ClearAlpha();
    if (kHudNotice[gHudNotice->notice].isMasked)
        drawInMask();
    else
        draw(kBanner, 0);
    for (i32 i = 0; i < kNoticeEchoes; i++)
        draw(kEcho + i, 0);
    if (isSeen(kLight))
        drawLight();
}

void HudNotice_DrawReplayMark(HudNode *)
{
    draw(kReplayMark, 0);
}

// The two negative values must be dealt with before the sum. Announcer 2 with voice 1 plays 2361 +
// 7 * 2 + 1 = 2376, or 2432 from the second set.
void playVoice(i32 voice)
{
    constexpr i32 kFirst = 2361, kFirstSecond = 2417, kVoices = 7; // of each announcer
    if (voice == HudNotice::kNoVoice)
        return;
    if (voice == HudNotice::kAnyVoice)
        voice = Rand_Range(2) ? 2 : 3;
    const i32 first = gSaveData->optFlags & SaveData::kSecondVoices ? kFirstSecond : kFirst;
    StreamSe_PlayDefault(0, first + kVoices * Battle_GetAnnouncer() + voice);
}

} // namespace

HudSprite *HudNotice_GetSprite(i32 sprite)
{
    return &gHudNotice->sprites[sprite];
}

HudSprite *HudNotice_PlaceBanner(i32 number)
{
    const HudNotice &notice = kHudNotice[gHudNotice->notice];
    HudSprite *sprite = HudNotice_GetSprite(number);
    // Online the loser has a screen of his own. Only the picture may differ there.
    const bool hasLost = Port_NetView() >= 0 && Port_NetView() != BattleResult_GetWinnerSide();
    const i32 picture = notice.tex == kWinPicture && hasLost ? i32{kLossPicture} : notice.tex;
    HudSprite_InitTex(sprite, gHudNotice->texSet, picture, 0);
    if (notice.row != HudNotice::kWhole) {
        const i32 top = notice.row * HudNotice::kRowHeight, bottom = top + HudNotice::kRowHeight;
        HudSprite_SetRect(sprite, 0, sprite->box.right, top, bottom);
        HudSprite_SetUv(sprite, 0, sprite->uv.right, top, bottom);
    }
    HudSprite_Center(sprite);
    HudSprite_Show(sprite, 1);
    return sprite;
}

void HudNotice_Init(Ref<HudNode> *root, TexSet *set)
{
    static constexpr HudNodePlan kPlan[] = {
        {0, 0, {}, {kBannerNode, kReplayMarkNode}, nullptr, nullptr},
        {256, 224, {}, {}, HudNotice_Update, HudNotice_Draw},
        {256, 50, {}, {}, nullptr, HudNotice_DrawReplayMark},
    };
    static_assert(std::size(kPlan) == kHudNoticeNodes);
    gHudNotice = Heap_New<HudNoticeWork>();
    gHudNotice->texSet = set;
    HudSprite_InitPlain(HudNotice_GetSprite(kMask), 128, 128, 128, 128);
    HudSprite_InitTex(HudNotice_GetSprite(kReplayMark), set, kMarkPicture, 0);
    HudSprite_Center(HudNotice_GetSprite(kReplayMark));
    HudNode_Build(gHudNotice->nodes, gHudNotice->sprites, kPlan);
    *root = gHudNotice->nodes;
    HudNotice_ShowReplayMark(0);
    // Sets kIdle, without which the first update would take the number for a row of kHudNotice.
    stop();
}

void HudNotice_Term()
{
    Heap_Free(gHudNotice);
    gHudNotice = nullptr;
}

void HudNotice_Reset()
{
    stop();
}

void HudNotice_Show(i32 number)
{
    const HudNotice &notice = kHudNotice[number];
    hideAll();
    // Must be set before HudNotice_PlaceBanner and startStep, which look the banner up by it.
    gHudNotice->notice = number;
    gHudNotice->maskRot = 0.0_r;
    // With the first value everywhere, the echoes show no trace of the banner before.
    std::fill(std::begin(gHudNotice->history), std::end(gHudNotice->history), notice.steps[0].from);
    HudNode_SetPos(&gHudNotice->nodes[kBannerNode], 256, notice.y);
    HudNotice_PlaceBanner(kBanner);
    // Covers 512 by 448 around the node, so kFight and kPulse, which don't set the mask until
    // closeMask, show their banner whole.
    HudSprite_SetRect(HudNotice_GetSprite(kMask), -256, 256, -224, 224);
    HudSprite_Show(HudNotice_GetSprite(kMask), notice.isMasked);
    startStep(0);
    playVoice(notice.voice);
}

void HudNotice_ShowReplayMark(i32 show)
{
    HudSprite_Show(HudNotice_GetSprite(kReplayMark), show);
}
