// What the players of a fusion press: to accept it, to part again, and to help in clashes.
#include "actions/action.h"
#include "battle/fighter.h"
#include "battle/fighter/input.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/setup.h"
#include "battle/tag.h"
#include "battle/tag/checks.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/pads.h"
#include "sys/pads/pad.h"

namespace {

// Null where no person plays. Online, everybody keeps his seat; here, a fused body has its player's pad.
PadState *findPad(i32 actor, const TagFusionRecord &record)
{
    const i32 player = record.state == TagFusionRecord::kFused ? record.controller : actor;
    if (BattleSide_IsCpu(player))
        return nullptr;
    if (TagBattle_Network())
        return TagBattle_SourceCommandPad(player);
    // The cast turns a negative pad into a huge number, so only pads 0 and 1 pass.
    return static_cast<u32>(BattleSide_GetPad(actor)) <= 1 ? TagBattle_SourceCommandPad(actor) : nullptr;
}

// `pressed` starts something and `held` ends it: R3 has to go down in this frame to accept or to
// part, and letting go of R3 clears the latch, even for the press that used both buttons.
void readPress(i32 actor, const PadState &pad, TagFusionRecord *record)
{
    if (!(pad.held & kPadR3))
        record->held = TagFusionRecord::kNoPress;
    if (!(pad.pressed & kPadR3))
        return;
    const bool isInvited = record->state == TagFusionRecord::kInvites && record->slot < 0;
    // To part, L3 must be down when R3 is pressed, and the fusion must be one that ends.
    const bool canPart = record->state == TagFusionRecord::kFused && record->length && pad.held & kPadL3;
    if (isInvited)
        record->press = record->held = TagFusionRecord::kAccepts;
    else if (canPart && TagFusion_IsIdle(actor))
        record->press = record->held = TagFusionRecord::kParts;
}

// Nobody else acts on these buttons until they are let go.
void takeButtons(i32 actor, PadState *pad, i32 press)
{
    const bool isBoth = press == TagFusionRecord::kParts;
    const u32 buttons = isBoth ? kPadR3 | kPadL3 : kPadR3 + 0u, game = isBoth ? kGameR3 | kGameL3 : kGameR3 + 0u;
    // The buttons are taken from the command and from both sets of words in the pad; otherwise one
    // of them would still show the press.
    TagBattle_ConsumeCommand(actor, buttons);
    for (u32 *word : {&pad->held, &pad->pressed, &pad->repeat})
        *word &= ~buttons;
    for (u32 *word : {&pad->gameHeld, &pad->gamePressed, &pad->gameRepeat})
        *word &= ~game;
}

} // namespace

void TagFusion_ReadPads()
{
    if (!TagFusion_IsRunning())
        return;
    for (i32 actor = 0; TagCheck_IsActor(actor); actor++) {
        TagFusionRecord *record = &sFusion[actor];
        // A held press is followed in other states too. Accepting soon leads to kStarts or
        // kAbsent, and the button may still be down then.
        if (record->state != TagFusionRecord::kInvites && record->state != TagFusionRecord::kFused && !record->held)
            continue;
        // Cleared before reading, so TagFusion_Update sees a press for one frame only.
        record->press = TagFusionRecord::kNoPress;
        PadState *pad = findPad(actor, *record);
        if (!pad)
            continue;
        // Must come before takeButtons(), which wipes the very bits that it looks at.
        readPress(actor, *pad, record);
        if (record->held)
            takeButtons(actor, pad, record->held);
    }
}

namespace {

// Of what the helper presses.
constexpr u32 kStrike = button(kButtonStrike), kBlast = button(kButtonBlast), kFirstChoice = button(kButtonCircle);

// Who merged into this fighter, if both are people; -1 otherwise.
i32 findHelper(i32 actor)
{
    if (!TagFusion_Local() || !TagCheck_IsActor(actor) || sFusion[actor].state != TagFusionRecord::kFused)
        return -1;
    const i32 partner = sFusion[actor].partner;
    return BattleSide_IsCpu(actor) || BattleSide_IsCpu(partner) ? -1 : partner;
}

u32 readHelper(i32 actor)
{
    // The order matters: entry i becomes kFirstChoice shifted by i, so 0x2000 gives the first
    // choice and 0x8000 the fourth.
    constexpr u32 kChoices[] = {0x2000, 0x4000, 0x1000, 0x8000}; // buttons of the pad

    const i32 helper = findHelper(actor);
    if (helper < 0)
        return 0;
    if (TagBattle_Network()) { // the seats send the game's buttons; whoever doesn't steer helps
        const bool isSteered = sFusion[actor].controller == helper;
        return TagBattle_SourcePressed(isSteered ? actor : helper);
    }
    // The absent fighter has the right pad in either case, because exchangeControl() gave him the
    // other one's if he steers.
    const BtlChar *fighter = BtlChar_Get(helper);
    const u32 pressed = gPad[fighter->pad == 1].pressed;
    u32 presses = 0;
    if (pressed & BtlInput_GetKeyMask(fighter, kKeyStrike))
        presses |= kStrike;
    if (pressed & BtlInput_GetKeyMask(fighter, kKeyBlast))
        presses |= kBlast;
    for (u32 i = 0; i < std::size(kChoices); i++)
        if (pressed & kChoices[i])
            presses |= kFirstChoice << i;
    return presses;
}

} // namespace

// Adds the helper's press to the fighter's own: 1 if he has just pressed what is asked for, 0
// otherwise and outside these clashes.
i32 TagFusion_ClashExtra(i32 actor, BtlAsk ask)
{
    const i32 action = BtlAct_GetCurrent(BtlChar_Get(actor));
    const bool struggles = action >= kActionStruggle && action <= kActionLastTechnique;
    if (action != kActionClashBlows && !struggles)
        return 0;
    return (readHelper(actor) & (ask == kAskPressBlast ? kBlast : kStrike)) != 0;
}

i32 TagFusion_ClashChoice(i32 actor, i32 correct, i32 alternative)
{
    constexpr u32 kAllChoices = kFirstChoice * 0xF;

    if (BtlAct_GetCurrent(BtlChar_Get(actor)) != kActionClashExchange)
        return 0;
    const u32 chosen = readHelper(actor) & kAllChoices;
    if (!chosen)
        return 0;
    // Must be the right button alone. With 1 correct and 3 as the alternative, 1 gives 1, 3 gives
    // 0, 1 and 3 together give 0, and 2 gives -1, even along with 1.
    if (chosen == kFirstChoice << correct)
        return 1;
    return alternative >= 0 && chosen & kFirstChoice << alternative ? 0 : -1;
}
