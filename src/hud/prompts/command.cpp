// The buttons of a technique that a fighter can use now, and its name above them.
#include "battle/setup.h"
#include "battle/tag.h"
#include "gs/placement/placement.h"
#include "hud/hud.h"
#include "hud/menu/text_list.h"
#include "hud/prompts.h"
#include "hud/prompts/record.h"

#include <algorithm>

namespace {

constexpr Real kLeaveTime = 0.3_r;

// Called when the ramp of a state has ended. An accepted prompt goes from kBursts through kLeaves
// to kGone, so its icons stay solid during the burst and fade only after it.
void finishState(HudCommandPrompt *prompt)
{
    switch (prompt->state) {
    case HudCommandPrompt::kAppears:
        prompt->state = HudCommandPrompt::kShown;
        break;
    case HudCommandPrompt::kBursts:
        prompt->state = HudCommandPrompt::kLeaves;
        Ramp_Start(&prompt->iconRamp, 0.5_r, 1.0_r, 0.0_r);
        break;
    case HudCommandPrompt::kLeaves:
        prompt->state = HudCommandPrompt::kGone;
        break;
    default:
        break;
    }
}

void advance(HudCommandPrompt *prompt)
{
    if (prompt->state != HudCommandPrompt::kShown) {
        // The burst is timed by arrowRamp, which no longer moves the arrow's tap then. The two
        // fades are timed by iconRamp.
        if (HudRamp_Step(prompt->state == HudCommandPrompt::kBursts ? &prompt->arrowRamp : &prompt->iconRamp))
            finishState(prompt);
        return;
    }
    if (Hud_IsPaused())
        return;
    HudPrompt_RunArrow(&prompt->arrowRamp);
    for (i32 i = 0; i < prompt->count; i++) {
        HudIconAnim *icon = &prompt->icons[i];
        // Directions and signs run whatever their kind. Of the buttons only animated and still
        // ones count, since a tapped button gets its frame from the arrow and a held one stays
        // pressed.
        icon->timer += !icon->isButton() || icon->kind > HudIconAnim::kPressed;
    }
}

void copyForBurst(i32 from, Real strength)
{
    // The copies lie in the same order as their sources, eight places on: icon 5 goes to 13, and
    // arrow 9 to 17.
    const i32 copy = from + kIconBurst - kCommandIcon;
    HudSprite *sprite = HudPrompt_GetSprite(copy);
    *sprite = *HudPrompt_GetSprite(from);
    // The copy grows as it fades: strength 1 gives size 1, 0.5 gives 1.75, and 0 gives 2.5.
    const Real size = (1.0_r - strength) * 1.5_r + 1.0_r;
    HudSprite_Scale(sprite, size, size);
    HudPrompt_SetAlpha(copy, strength);
}

// In the middle of the node. Returns its width.
i32 setSlot(HudCommandPrompt *prompt, i32 slot)
{
    constexpr i32 kAbove = -22;
    HudIconAnim *icon = &prompt->icons[slot];
    const i32 button = kCommandIcon + slot, arrow = kCommandArrow + slot;
    const bool isTapped = icon->isButton() && icon->kind == HudIconAnim::kFree;
    const bool hasArrow = isTapped || (icon->isButton() && icon->kind == HudIconAnim::kPressed);
    const Real near = std::clamp(HudPrompt_GetArrow(&prompt->arrowRamp), 0.0_r, 1.0_r);
    const Real shown = prompt->iconRamp.value;
    // This has to come before HudPrompt_ApplyIcon, which takes the picture from the frame.
    if (isTapped)
        icon->frame = near > kArrowPresses;

    HudPrompt_ApplyIcon(HudPrompt_GetSprite(button), icon);
    HudSprite_Show(HudPrompt_GetSprite(button), 1);
    HudPrompt_Place(arrow, kArrowPicture);
    HudSprite_Move(HudPrompt_GetSprite(arrow), 0, isTapped ? kAbove + i32((1.0_r - near) * kArrowWay) : kAbove);
    HudSprite_Show(HudPrompt_GetSprite(arrow), hasArrow);
    // The copies are taken once both sprites are placed and shown or hidden. They inherit those
    // flags, so a slot without an arrow gets no flying arrow either.
    if (prompt->state == HudCommandPrompt::kBursts) {
        copyForBurst(button, prompt->arrowRamp.value);
        copyForBurst(arrow, prompt->arrowRamp.value);
    }
    HudPrompt_SetAlpha(button, shown);
    HudPrompt_SetAlpha(arrow, isTapped ? near * shown : shown);
    const HudBox &box = HudPrompt_GetSprite(button)->box;
    return box.right - box.left;
}

void moveSlot(i32 slot, i32 x)
{
    // The last entry is the arrows' copies, which follow the four copies of the icons.
    for (const i32 sprite : {i32{kCommandIcon}, i32{kCommandArrow}, i32{kIconBurst}, kIconBurst + kCommandIcons})
        HudSprite_Move(HudPrompt_GetSprite(sprite + slot), x, 0);
}

// From the left edge, or up to the right one.
void setSlots(HudCommandPrompt *prompt, const HudNode *node)
{
    constexpr i32 kScreen = 512;
    i32 x[kCommandIcons], next = 0, last = 0;
    for (i32 slot = 0; slot < prompt->count; slot++) {
        // Each icon starts where the widths before it end: three icons 32 wide get 0, 32 and 64,
        // and last is 64.
        x[slot] = last = next;
        next += setSlot(prompt, slot);
    }
    // On the right the last icon has to stand as far from the edge as the first one does on the
    // left. With node->x 40 and last 64 the shift is 512 - 64 - 80 = 368, which puts that icon at
    // 40 + 64 + 368 = 472, or 512 - 40.
    const i32 shift = Hud_IsLeft(gHudPrompt->side) ? 0 : kScreen - last - 2 * node->x;
    for (i32 slot = 0; slot < prompt->count; slot++)
        moveSlot(slot, x[slot] + shift);
}

// Reads the box of the first icon, so it has to run after setSlots has moved it. A row that begins
// with a still icon leaves the name's place as it was.
void placeName(HudCommandPrompt *prompt, const HudNode *node)
{
    constexpr i32 kAbove = 32;
    if (prompt->icons[0].kind == HudIconAnim::kStill)
        return;
    const HudBox &first = HudPrompt_GetSprite(kCommandIcon)->box;
    prompt->nameX = node->x + (Hud_IsLeft(gHudPrompt->side) ? first.left : first.right);
    prompt->nameY = node->y + first.top - kAbove;
}

void hideName(HudCommandPrompt *prompt)
{
    // shownName keeps the old entry, as drawName still needs it for the fade.
    prompt->name = HudCommandPrompt::kNoName;
    if (prompt->nameRamp.value <= 0.0_r)
        prompt->nameRamp = {}; // it never showed: without a split screen only the first side's prompts run
    else if (prompt->nameRamp.target != 0.0_r)
        Ramp_Start(&prompt->nameRamp, kLeaveTime, 1.0_r, 0.0_r);
}

// While a prompt is offered and its name is there or coming, another name takes its place without
// a new fade.
void setName(HudCommandPrompt *prompt, i32 name)
{
    if (name < 0) {
        hideName(prompt);
        return;
    }
    prompt->name = prompt->shownName = name;
    if (!prompt->isOffered() || prompt->nameRamp.target != 1.0_r)
        Ramp_Start(&prompt->nameRamp, 0.1_r, 0.0_r, 1.0_r);
}

// Lets a caller send the same command again and again without restarting its animations. It
// compares the name that was asked for, not the one that may still be fading.
bool isSame(const HudCommandPrompt &prompt, i32 count, const i32 *icons, const i32 *kinds, i32 name)
{
    if (!prompt.isOffered() || prompt.count != count || prompt.name != name)
        return false;
    for (i32 i = 0; i < count; i++) {
        if (prompt.icons[i].id != icons[i] || prompt.icons[i].kind != kinds[i])
            return false;
    }
    return true;
}

} // namespace

void HudPrompt_UpdateCommand(HudNode *node)
{
    HudCommandPrompt *prompt = &gHudPrompt->commands[gHudPrompt->side];
    // The name has a ramp of its own that runs in any state of the icons, since the two can take
    // different times to leave.
    HudRamp_Step(&prompt->nameRamp);
    // setSlot shows only the slots in use, so a shorter row leaves nothing behind from a longer
    // one, and the drawing can go through all four slots.
    for (i32 sprite = kCommandIcon; sprite < kHudPromptSprites; sprite++)
        HudSprite_Show(HudPrompt_GetSprite(sprite), 0);
    if (prompt->state != HudCommandPrompt::kGone)
        advance(prompt);
    if (prompt->state == HudCommandPrompt::kGone)
        return;
    setSlots(prompt, node);
    placeName(prompt, node);
}

void HudPrompt_DrawCommand(HudNode *)
{
    for (i32 slot = 0; slot < kCommandIcons; slot++) {
        HudPrompt_DrawIcon(HudPrompt_GetSprite(kCommandIcon + slot));
        HudPrompt_Draw(kCommandArrow + slot);
        HudPrompt_DrawIcon(HudPrompt_GetSprite(kIconBurst + slot));
        HudPrompt_Draw(kIconBurst + kCommandIcons + slot);
    }
}

// The count must not exceed kCommandIcons, the size of the record's arrays. A count of 0 changes
// nothing; HudPrompt_ClearCommand takes a prompt away.
void HudPrompt_SetCommand(i32 side, u32 count, const i32 *icons, const i32 *kinds, i32 name)
{
    HudCommandPrompt *prompt = &gHudPrompt->commands[side];
    const i32 used = static_cast<i32>(count);
    if (count == 0 || gHudPrompt->buttons[side].state != HudButtonPrompt::kGone ||
        isSame(*prompt, used, icons, kinds, name))
        return;
    // setName looks at the state the prompt had before this call, so it comes before the change to
    // kAppears.
    setName(prompt, name);
    prompt->count = used;
    for (i32 i = 0; i < used; i++) {
        HudIconAnim *icon = &prompt->icons[i];
        *icon = {.id = icons[i], .frame = 0, .timer = 0, .kind = kinds[i], .last = 0, .loop = 0};
        icon->loop = icon->isButton() && icon->kind == HudIconAnim::kMoves;
    }
    // A prompt that is already there gets its new icons in place, without fading in again.
    if (prompt->isOffered())
        return;
    prompt->state = HudCommandPrompt::kAppears;
    Ramp_Start(&prompt->iconRamp, 0.1_r, 0.0_r, 1.0_r);
    // A burst may have left its own course in this ramp, so the tapping has to be set up again.
    HudPrompt_StartArrow(&prompt->arrowRamp);
}

void HudPrompt_ClearCommand(i32 side)
{
    HudCommandPrompt *prompt = &gHudPrompt->commands[side];
    if (!prompt->isOffered())
        return;
    // Under a pause the prompt vanishes at once instead of fading.
    if (Hud_IsPaused() || !HudPrompt_Runs(side)) {
        *prompt = {};
        return;
    }
    hideName(prompt);
    prompt->state = HudCommandPrompt::kLeaves;
    Ramp_Start(&prompt->iconRamp, kLeaveTime, 1.0_r, 0.0_r);
}

void HudPrompt_AcceptCommand(i32 side)
{
    HudCommandPrompt *prompt = &gHudPrompt->commands[side];
    // This wipes the record, so the test below fails and a side that doesn't run never bursts.
    if (!HudPrompt_Runs(side))
        HudPrompt_ClearCommand(side);
    if (!prompt->isOffered())
        return;
    hideName(prompt);
    prompt->state = HudCommandPrompt::kBursts;
    Ramp_Start(&prompt->arrowRamp, 0.8_r, 1.0_r, 0.0_r);
}

static void drawName(i32 side)
{
    constexpr i32 kTagShift = 160; // as the prompts themselves
    const HudCommandPrompt &prompt = gHudPrompt->commands[side];
    if (prompt.nameRamp.value <= 0.0_r)
        return;
    const bool isLeft = Hud_IsLeft(side);
    Port_GsMarker(isLeft ? kMarkerHudLeft : kMarkerHudRight);
    Hud_SelectNames(side);
    // The names are drawn apart from the prompts' nodes, so they don't get this shift from them.
    const i32 x = TagBattle_Active() && !Battle_IsSplitScreen() ? prompt.nameX + kTagShift : prompt.nameX;
    BtlText_DrawEntryName(x, prompt.nameY, prompt.shownName, !isLeft, prompt.nameRamp.value);
}

void HudPrompt_DrawNames()
{
    Port_GsMarker(kMarkerHudPrompts);
    for (i32 side = 0; side < 2; side++)
        drawName(side);
    Port_GsMarker(kMarkerHudPrompts + 1);
}
