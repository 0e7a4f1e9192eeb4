/*
 * Turns pads, the computer's choices, network records and replays into one kind of input for a
 * fighter, in two stages. BtlInput_Sample builds the current record from whichever source applies.
 * BtlInput_Update then passes it through a ring, takes out the oldest entry and works out from it
 * what is held, pressed and released, along with the smoothed stick. The query functions at the
 * end only read that result. Sampling comes first in a frame, since an update without it would
 * queue the old record again.
 */
#include "battle/fighter/input.h"

#include "actions/ids.h"
#include "actions/utilities.h"
#include "audio/tag_cue.h"
#include "battle/battle.h"
#include "battle/emote.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/fighter/record.h"
#include "battle/fighter/util.h"
#include "battle/game.h"
#include "battle/replay.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/fusion.h"
#include "battle/tag/pads.h"
#include "core/environment.h"
#include "core/math/library.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/training.h"
#include "net/session.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstring>

BtlInputState *BtlInput_Get(BtlChar *fighter)
{
    return &fighter->input;
}

// What a player of a tag-team battle asks of targets and camera.
struct TargetInput {
    bool isPressed; // L3
    i32 choice;     // a direction, or 0
};

// Bits of the pad's own target byte. The network's byte is laid out differently, with the press in
// bit 0 and the direction in bits 1 to 3, and shares only the method bits.
constexpr u8 kTargetChoice = 7, kTargetMethod = 0x30, kTargetIsSet = 0x80;

static TargetInput readTarget(const BtlChar *fighter, const PadState *pad)
{
    if (TagBattle_Network()) {
        const u8 target = TagBattle_NetPad(fighter->actor)->target;
        // A byte of 5 means pressed with direction 2. If a method bit is set, the press does not
        // count but the direction does.
        return {target & 1 && !(target & kTargetMethod), target >> 1 & kTargetChoice};
    }
    const u8 target = pad->record.tagTarget;
    // The direction counts only with its top bit set: 0x83 gives 3, 0x03 gives 0.
    return {pad->pressed & kPadL3 && !(target & kTargetMethod), target & kTargetIsSet ? target & kTargetChoice : 0};
}

// Tests press L3 now and then.
static bool isPressedByTest(const BtlChar *fighter)
{
    // Shared by all fighters, so this test presses once in a run of the program. The sweep below
    // presses again and again.
    static bool hasPressed = false;

    if (!hasPressed && Port_GetEnv("KLX_TAG_TARGET_TEST") && BtlChar_TestFlag(fighter, kFlagFight) &&
        BtlChar_FrameMod(240) == 0)
        return hasPressed = true;
    return Port_GetTestEnv("KLX_TAG_HUD_SWEEP") && BtlChar_FrameMod(30) == 0;
}

static void steerCamera(const BtlChar *fighter, TargetInput input)
{
    const i32 actor = fighter->actor;
    const PadState *command = TagBattle_CommandPad(actor);
    // Still the buttons of the last BtlInput_Update, as sampling comes before it, while the
    // command pad is read as it is now.
    const u32 held = fighter->input.held;
    // Stepping the camera uses up the frame's input: a press or direction made together with it is
    // ignored.
    if (command->pressed & kPadSelect && !(command->held & kPadL2)) {
        TagBattle_StepCamera(actor);
        return;
    }
    // Strike with up leaves camera and focus alone.
    if (held & button(kButtonStrike) && held & button(kButtonUp))
        return;
    // Charge or search with a press changes the focus, and charge decides the way when both are
    // held. A press without them navigates with direction 0.
    if (input.isPressed && held & (button(kButtonCharge) | button(kButtonSearch)))
        TagBattle_ChangeFocus(actor, (held & button(kButtonCharge)) != 0);
    else if (input.isPressed || input.choice)
        TagBattle_NavigateCamera(actor, input.choice);
}

static void steerTarget(const BtlChar *fighter, TargetInput input)
{
    const i32 actor = fighter->actor;
    // A direction wins over a press made in the same frame.
    if (input.choice) {
        TagBattle_TargetDirection(actor, input.choice);
    } else if (input.isPressed) {
        TagBattle_CycleTarget(actor);
        if (Port_GetEnv("KLX_TAG_TARGET_TEST"))
            std::fprintf(stderr, "tag target: actor %d now targets %d through L3 input\n", actor,
                         TagBattle_Target(actor));
    }
}

static void sampleTarget(const BtlChar *fighter, const PadState *pad)
{
    const i32 actor = fighter->actor;
    // Remembered so that the cue sounds only when target or focus really changed, not for each
    // press.
    const i32 oldTarget = TagBattle_Target(actor), oldFocus = TagBattle_Focus(actor);
    TargetInput input = readTarget(fighter, pad);
    input.isPressed |= isPressedByTest(fighter);
    if (TagBattle_DevCombatActive())
        steerCamera(fighter, input);
    else
        steerTarget(fighter, input);
    const bool hasChanged = TagBattle_Target(actor) != oldTarget || TagBattle_Focus(actor) != oldFocus;
    // Online, changes by other machines' players stay silent here. After a fusion the actor who
    // gives the input is the one compared.
    if (!hasChanged || (TagBattle_Network() && TagFusion_InputActor(actor) != TagBattle_LocalActor()))
        return;
    Port_SeTagCue(!Battle_IsSplitScreen() ? 0 : actor == 1 ? 1 : -1);
}

static void samplePad(BtlChar *fighter, const PadState *pad)
{
    BtlInputState *input = &fighter->input;
    if (TagBattle_Network()) { // this machine's pad reaches the battle through the room
        // Online only the kind of pad is kept here. Buttons and stick come from the network record
        // in readPlayer.
        input->previousPadKind = input->padKind;
        input->padKind = TagBattle_NetPad(fighter->actor)->padStatus;
        return;
    }
    input->previousPadKind = pad->lastStatus;
    input->padKind = pad->status;
    input->padHeld = pad->held;
    // Outside tag-team battles a target direction acts as holding search. The player's own
    // assignment is added, because padHeld is remapped only later.
    if (!TagBattle_Active() && !fighter->aiDriven && pad->record.tagTarget & kTargetIsSet &&
        pad->record.tagTarget & kTargetChoice)
        input->padHeld |= input->remap[kButtonSearch];
    input->padStickX = BtlInput_StickToByte(pad->left.x);
    input->padStickY = BtlInput_StickToByte(pad->left.y);
    // Online the fight goes on behind a player's menu.
    if (Port_NetActive() && gBattleWork.flags & BattleWork::kMenuShown && fighter->pad == BtlPause_GetMenuPad()) {
        // Only the player whose pad opened the menu lets go of everything, so his menu input does
        // not move his fighter.
        input->padHeld = 0;
        input->padStickX = input->padStickY = kStickCentre;
    }
}

static void readDummy(const BtlChar *fighter, BtlInputFrame *frame)
{
    // Reads the first pad whatever pad the fighter has, but through his own button assignment.
    const PadState *pad = &gPad[0];
    frame->buttons = BtlInput_RemapButtons(pad->held, &fighter->input);
    frame->stick[0] = BtlInput_StickToByte(pad->left.x);
    frame->stick[1] = BtlInput_StickToByte(pad->left.y);
    BtlInput_MergeStick(frame);
}

static void readComputer(const BtlChar *fighter, BtlInputFrame *frame)
{
    constexpr BtlButton kAlso[][2] = {{kButtonBlast, kButtonCounterStance},
                                      {kButtonGuard, kButtonAnyFace},
                                      {kButtonChooseUp, kButtonPreviousMember},
                                      {kButtonChooseDown, kButtonNextMember}};

    frame->buttons = fighter->injectedButtons;
    // A computer presses only the first button of a pair and gets the second with it. His buttons
    // are not remapped, as they already are battle buttons.
    for (const auto &[from, to] : kAlso)
        if (frame->buttons & button(from))
            frame->buttons |= button(to);
    frame->stick[0] = BtlInput_StickToByte(fighter->injectedX);
    frame->stick[1] = BtlInput_StickToByte(fighter->injectedY);
    BtlInput_MergeStick(frame);
}

static void readPlayer(const BtlChar *fighter, BtlInputFrame *frame)
{
    constexpr i32 kFirstUnfitPad = 2;

    const BtlInputState &input = fighter->input;
    if (TagBattle_Network()) {
        const TagInputRecord *record = TagBattle_NetPad(fighter->actor);
        // The record holds the buttons as bytes. They are copied as they lie and not remapped
        // here.
        std::memcpy(&frame->buttons, record->buttons, sizeof frame->buttons);
        frame->stick[0] = record->stickX;
        frame->stick[1] = record->stickY;
    } else {
        frame->buttons = BtlInput_RemapButtons(input.padHeld, &input);
        frame->stick[0] = input.padStickX;
        frame->stick[1] = input.padStickY;
    }
    BtlInput_MergeStick(frame);
    // Double taps are added only for the first two kinds of pad.
    if (input.padKind < kFirstUnfitPad)
        BtlInput_AddDoubleTaps(fighter, frame);
}

static void readSource(BtlChar *fighter, BtlInputFrame *frame)
{
    const i32 trained = Training_ControlledActor();
    // The controlled dummy is asked for first, so the player's pad takes over even from the
    // computer.
    if (trained == 1 && fighter->actor == 1)
        readDummy(fighter, frame);
    else if (fighter->aiDriven)
        readComputer(fighter, frame);
    else
        readPlayer(fighter, frame);
    if (trained >= 0) {
        Training_FilterInput(fighter->actor, &frame->buttons, frame->stick);
        // The filter may have changed the stick, so its directions are merged into the buttons
        // once more.
        BtlInput_MergeStick(frame);
    }
    // Commands are worked out from the buttons and must come last, when nothing changes them any
    // more.
    BtlInput_BuildCommands(fighter, frame);
}

static bool takesNoInput(const BtlChar *fighter)
{
    // Input counts only in the ready and fight states, and even then not when it is forbidden or
    // the model is loading.
    return !(BtlChar_TestFlag(fighter, kFlagReady) || BtlChar_TestFlag(fighter, kFlagFight)) ||
           BtlChar_TestFlag(fighter, kFlagNoInput) || BtlChar_TestFlag(fighter, kFlagModelLoading);
}

static constexpr BtlInputFrame kNoFrame = {0, 0, {kStickCentre, kStickCentre}};

static void applyEmote(const BtlChar *fighter, BtlInputFrame *frame, bool canChoose)
{
    constexpr u32 kTaken = button(kButtonGuard) | button(kButtonAnyFace) | button(kButtonCircle);

    i32 emote = 0;
    bool isIdle = false;
    // For computers, replays and blocked input the emote stays 0 and the fighter not idle, but
    // BtlEmote_Input is still asked.
    if (canChoose && !fighter->aiDriven && BtlSeq_GetState() == BtlSeqWork::kFighting) {
        emote = TagBattle_Network() ? TagBattle_NetPad(fighter->actor)->emote : BtlChar_GetPad(fighter)->record.emote;
        isIdle = fighter->action == kActionNeutral;
    }
    if (!BtlEmote_Input(fighter->objectId, frame->buttons, isIdle, emote))
        return;
    // The emote uses these buttons up. Without removing them the fighter would also guard or act,
    // and the commands have to be built again to match.
    frame->buttons &= ~kTaken;
    BtlInput_BuildCommands(fighter, frame);
}

// From the source, the training page, the replay and emotes.
static BtlInputFrame buildFrame(BtlChar *fighter)
{
    BtlInputFrame frame;
    readSource(fighter, &frame);
    const bool isEmpty = takesNoInput(fighter);
    // Replays cover the first two actors only.
    const bool isReplay = BattleReplay_IsActive() && fighter->actor < 2;
    // Blocked frames are neither played nor recorded. Both sides skip them alike, which keeps a
    // replay in step with its recording.
    if (isEmpty) {
        frame = kNoFrame;
    } else if (isReplay) {
        BtlReplay_Play(fighter, &frame.buttons, frame.stick);
        BtlInput_BuildCommands(fighter, &frame);
    }
    applyEmote(fighter, &frame, !isEmpty && !isReplay);
    // Recorded after the emote has taken its buttons, so the replay holds what the fighter really
    // received.
    if (!isEmpty && !isReplay)
        BtlReplay_Record(fighter, frame.buttons, frame.stick);
    return frame;
}

u32 BtlInput_Sample(BtlChar *fighter)
{
    const PadState *pad = BtlChar_GetPad(fighter);
    // An absent partner and a computer do not steer targets.
    if (TagBattle_Active() && !fighter->aiDriven && !TagFusion_Absent(fighter->actor))
        sampleTarget(fighter, pad);
    samplePad(fighter, pad);

    const BtlInputFrame frame = buildFrame(fighter);
    BtlInputState *input = &fighter->input;
    // Has to be read before the record is overwritten, for the counters and for the result.
    const u32 oldButtons = input->record.buttons, oldCommands = input->record.commands;
    input->record = {
        {'O', 'P', 'R', 'T'}, static_cast<u8>(fighter->actor), 0, frame.stick[0], frame.stick[1], frame.buttons,
        frame.commands};
    // The counters stand still while the model loads, so that time does not count as holding or
    // waiting.
    if (!BtlChar_TestFlag(fighter, kFlagModelLoading)) {
        BtlInput_TickCounters(&input->recordButtons, frame.buttons, oldButtons);
        BtlInput_TickCounters(&input->recordCommands, frame.commands, oldCommands);
    }
    // The commands that are new in this record: with 1 held before and 3 now, 2 is returned.
    return frame.commands & ~oldCommands;
}

// One place stays empty, so that a full ring differs from an empty one.
static void push(BtlInputState *input)
{
    const i32 next = (input->ringWrite + 1) % BtlInputState::kRing;
    // When the ring is full the newest record is dropped and the older ones keep their order. It
    // holds kRing - 1 entries at most.
    if (next == input->ringRead)
        return;
    input->ringButtons[input->ringWrite] = input->record.buttons;
    input->ringCommands[input->ringWrite] = input->record.commands;
    input->ringSticks[input->ringWrite][0] = input->record.stickX;
    input->ringSticks[input->ringWrite][1] = input->record.stickY;
    input->ringWrite = next;
}

static BtlInputFrame pop(BtlInputState *input)
{
    // An empty ring gives a frame without buttons and with the stick at rest.
    if (input->ringRead == input->ringWrite)
        return kNoFrame;
    const i32 place = input->ringRead;
    input->ringRead = (place + 1) % BtlInputState::kRing;
    return {input->ringButtons[place],
            input->ringCommands[place],
            {input->ringSticks[place][0], input->ringSticks[place][1]}};
}

static BtlInputFrame fetch(BtlChar *fighter)
{
    constexpr u32 kEarlyButtons = 0x008F18F3, kEarlyCommands = 0x3C010011; // moving, before the call to fight

    // One goes in and one comes out. An empty ring hands back the record just sampled, while one
    // that already holds three gives it three updates later.
    push(&fighter->input);
    BtlInputFrame frame = pop(&fighter->input);
    const bool waitsForCall = gBattleWork.flags & BattleWork::kReadyDone;
    // Checked after the record has been taken out, so the ring keeps moving and no old input comes
    // through once the block ends.
    if ((waitsForCall && BtlChar_IsRingStage()) || gBattleWork.flags & BattleWork::kOutsideFight ||
        BtlChar_TestFlag(fighter, kFlagTechUsed) || BtlChar_TestFlag(fighter, kFlagSuperUsed) ||
        BtlChar_TestFlag(fighter, kFlagTargetKnockedOut))
        return kNoFrame;
    if (waitsForCall) {
        // Both masks must be applied: commands were built before and would otherwise still hold
        // what the buttons lost.
        frame.buttons &= kEarlyButtons;
        frame.commands &= kEarlyCommands;
    }
    return frame;
}

static void updateStick(BtlInputState *input, const u8 stick[2], bool jumps)
{
    input->previousSmoothX = input->smoothX;
    input->previousSmoothY = input->smoothY;
    input->previousStickX = input->stickX;
    input->previousStickY = input->stickY;
    input->stickX = BtlInput_ByteToStick(stick[0]);
    input->stickY = BtlInput_ByteToStick(stick[1]);
    // Normally the smoothed stick goes half of the remaining way: pushed from 0 to 1 it reads 0.5,
    // 0.75, 0.875. While the model loads it follows at once.
    const Real ease = jumps ? 1.0_r : 0.5_r;
    input->smoothX += (input->stickX - input->smoothX) * ease;
    input->smoothY += (input->stickY - input->smoothY) * ease;
    const Real length = Port_sqrtf(input->smoothX * input->smoothX + input->smoothY * input->smoothY);
    // Keeps the smoothed stick within a circle: 1 and 1 have a length of about 1.41 and become
    // about 0.71 each. The raw stick is left as it is.
    if (length > 1.0_r) {
        input->smoothX /= length;
        input->smoothY /= length;
    }
}

constexpr Real kStickRest = 0.01_r;

static bool isOffCentre(Real x, Real y)
{
    // Each axis is tested by itself, so the resting area is a square. Exactly 0.01 still counts as
    // rest.
    return Port_fabsf(x) > kStickRest || Port_fabsf(y) > kStickRest;
}

static void updateRotation(BtlInputState *input)
{
    input->stickRotation = 0.0_r;
    // A stick at rest has no direction, so there is a rotation only if it was off centre in both
    // updates. The difference is wrapped, as the angle jumps from one end of its range to the
    // other.
    if (isOffCentre(input->stickX, input->stickY) && isOffCentre(input->previousStickX, input->previousStickY))
        input->stickRotation = BtlUtil_WrapAngle(Port_atan2f(input->stickX, input->stickY) -
                                                 Port_atan2f(input->previousStickX, input->previousStickY));
}

void BtlInput_Update(BtlChar *fighter)
{
    BtlInputState *input = &fighter->input;
    const BtlInputFrame frame = fetch(fighter);
    const bool isLoading = BtlChar_TestFlag(fighter, kFlagModelLoading);
    // The old state must be saved before the new one replaces it, as the edges come from comparing
    // them. With 1 held before and 3 now, pressed is 2 and released is 0.
    input->previousHeld = input->held;
    input->held = frame.buttons;
    input->pressed = input->held & ~input->previousHeld;
    input->released = input->previousHeld & ~input->held;
    input->previousCommandHeld = input->commandHeld;
    input->commandHeld = frame.commands;
    input->commandPressed = input->commandHeld & ~input->previousCommandHeld;
    input->commandReleased = input->previousCommandHeld & ~input->commandHeld;
    updateStick(input, frame.stick, isLoading);
    updateRotation(input);
    // Held and pressed still change while the model loads. Only the counters wait, as in
    // BtlInput_Sample.
    if (!isLoading) {
        BtlInput_TickCounters(&input->buttons, input->held, input->previousHeld);
        BtlInput_TickCounters(&input->commands, input->commandHeld, input->previousCommandHeld);
    }
    // Requests noted during one update do not carry over to the next.
    std::memset(input->asked, 0, sizeof input->asked);
}

i32 BtlInput_IsPressed(const BtlChar *fighter, u32 buttons)
{
    // The argument is a mask, and one matching button is enough. The other mask queries work the
    // same way.
    return (fighter->input.pressed & buttons) != 0;
}

i32 BtlInput_IsHeld(const BtlChar *fighter, u32 buttons)
{
    return (fighter->input.held & buttons) != 0;
}

i32 BtlInput_IsReleased(const BtlChar *fighter, u32 buttons)
{
    return (fighter->input.released & buttons) != 0;
}

i32 BtlInput_IsHeldNotPrev(const BtlChar *fighter, u32 buttons)
{
    // Compares the two held states itself and so does not depend on the stored pressed mask.
    return (fighter->input.held & ~fighter->input.previousHeld & buttons) != 0;
}

i32 BtlInput_IsCmdPressed(const BtlChar *fighter, u32 commands)
{
    return (fighter->input.commandPressed & commands) != 0;
}

i32 BtlInput_IsCmdHeld(const BtlChar *fighter, u32 commands)
{
    return (fighter->input.commandHeld & commands) != 0;
}

i32 BtlInput_IsCmdReleased(const BtlChar *fighter, u32 commands)
{
    return (fighter->input.commandReleased & commands) != 0;
}

i32 BtlInput_GetHeldFrames(const BtlChar *fighter, BtlButton button)
{
    // Takes one button's number, not a mask, since the counters are kept per button.
    return fighter->input.buttons.held[button];
}

i32 BtlInput_GetNotHeldFrames(const BtlChar *fighter, BtlButton button)
{
    return fighter->input.buttons.notHeld[button];
}

i32 BtlInput_GetFramesSincePress(const BtlChar *fighter, BtlButton button)
{
    return fighter->input.buttons.sincePress[button];
}

i32 BtlInput_GetFramesSinceRelease(const BtlChar *fighter, BtlButton button)
{
    return fighter->input.buttons.sinceRelease[button];
}

Real BtlInput_GetStickX(const BtlChar *fighter)
{
    return fighter->input.smoothX;
}

Real BtlInput_GetStickY(const BtlChar *fighter)
{
    return fighter->input.smoothY;
}

Real BtlInput_GetStickLength(const BtlChar *fighter)
{
    // Measured on the smoothed stick, so it stays at about 1 or below and falls off gradually
    // after the stick is let go.
    const Real x = fighter->input.smoothX, y = fighter->input.smoothY;
    return Port_sqrtf(x * x + y * y);
}

Real BtlInput_GetStickAngle(const BtlChar *fighter)
{
    const BtlInputState &input = fighter->input;
    // Uses the raw stick, unlike the length. Y is negated, so a stick of 0 and -1 gives angle 0,
    // and 1 and 0 a quarter turn. Rest also gives 0, so callers must tell the two apart
    // themselves.
    return isOffCentre(input.stickX, input.stickY) ? Port_atan2f(input.stickX, -input.stickY) : 0.0_r;
}

Real BtlInput_GetStickTurnFromFacing(const BtlChar *fighter)
{
    // At rest the stick's angle is 0, so the result is then the wrapped negative of the facing,
    // not 0.
    return BtlUtil_WrapAngle(BtlInput_GetStickAngle(fighter) - BtlAct_GetFacingRelCam(fighter));
}
