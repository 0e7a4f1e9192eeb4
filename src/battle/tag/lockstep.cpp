/*
 * Runs online tag battles in lockstep. Each call of TagOnline_Step reads the pad, polls the room
 * and then, by the room's phase, reports loading and arming or exchanges input: the own record
 * goes out for a later frame, and the frame runs once Port_TagTakeFrame has filled sTagOnlinePads.
 * deliver() turns those records into fresh presses and command pads. TagOnline_Reset has to come
 * first, since it clears the counters and seeds the random numbers from the room. After a result
 * or the loss of the room the steps no longer wait, and TagOnline_SendHash falls silent.
 */
#include "battle/tag/lockstep.h"

#include "actions/action.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/input.h"
#include "battle/fighter/record.h"
#include "battle/result.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/tag/frame.h"
#include "battle/tag/pads.h"
#include "battle/tag/result.h"
#include "console/console.h"
#include "core/fnv_hash.h"
#include "sound/sound.h"
#include "stages/effects/stage_effects.h"
#include "stages/navigation.h"
#include "sys/math/game_math.h"
#include "sys/random.h"
#include "ui/overlay.h"
#include "watch/selftests/online_tests.h"

#include <cstdio>
#include <cstring>
#include <iterator>

TagInputRecord sTagOnlinePads[kTagSeats];
PadState sTagCommandPads[kTagSeats];
u32 sTagSourcePressed[kTagSeats];
u32 sTagConsumed[kTagSeats];
u8 sTagOnlineEnding;

static u32 sTagSourceHeld[kTagSeats];
static u32 sTagCommandHeld[kTagSeats];

static u32 sTagOnlineFrame; // the next to run
static u8 sTagOnlineSent;   // its input
// Presses gathered over all steps since the last record went out, so that a tap made while waiting
// isn't lost.
static u32 sTagOnlinePressed;
static u32 sTagOnlineWaitStarted; // in the menu clock's milliseconds; 0 while nothing is waited for
static u8 sTagOnlineLoaded, sTagOnlineArm, sTagOnlineAck, sTagOnlineStart; // commands that went out

// START opens this machine's pause menu once the others have the frame: until then its presses are kept back.
static u8 sTagOnlinePausePending;
static u32 sTagOnlinePausePressed, sTagOnlinePauseRepeat;

// The buttons that the tag layer itself answers, as records, pads and the game's button words hold them.
struct TagCommandButton {
    u8 record;
    u32 pad;
    u32 game;
};

constexpr TagCommandButton kCommandButtons[] = {
    {TagInputRecord::kR3, kPadR3, kGameR3},
    {TagInputRecord::kL2, kPadL2, kGameL2},
    {TagInputRecord::kSelect, kPadSelect, kGameSelect},
    {TagInputRecord::kCross, kPadCross, kGameCross},
    {TagInputRecord::kL3, kPadL3, kGameL3},
};

static void dropHeldBackPresses()
{
    sTagOnlinePausePending = 0;
    sTagOnlinePausePressed = sTagOnlinePauseRepeat = 0;
    Port_TagMenuSet(0, 0);
}

// All seats draw the same random numbers from here on.
static void seedFromRoom()
{
    Port_Srand(Port_TagSeed());
    // The second generator is seeded with four draws from the first, so both hang on the room's
    // seed alone and stand at the same point on all machines.
    u32 words[4];
    for (u32 &word : words)
        word = Port_Rand();
    Rand_SeedByArray(words, std::size(words));
    Vu0R_Init(&gPortVu0R, Port_TagSeed());
}

void TagOnline_Reset()
{
    dropHeldBackPresses();
    sTagOnlineEnding = 0;
    sTagOnlineLoaded = sTagOnlineArm = sTagOnlineAck = sTagOnlineStart = 0;
    sTagOnlineFrame = sTagOnlineSent = sTagOnlinePressed = sTagOnlineWaitStarted = 0;
    std::memset(sTagSourceHeld, 0, sizeof sTagSourceHeld);
    std::memset(sTagSourcePressed, 0, sizeof sTagSourcePressed);
    std::memset(sTagCommandHeld, 0, sizeof sTagCommandHeld);
    std::memset(sTagConsumed, 0, sizeof sTagConsumed);
    std::memset(static_cast<void *>(sTagCommandPads), 0, sizeof sTagCommandPads);
    for (TagInputRecord &record : sTagOnlinePads)
        record = kTagNeutralInput;
    if (TagBattle_Network())
        seedFromRoom();
}

// Its smoke has gone on, and perhaps another stage has come, for as long as each player looked at the result.
void TagOnline_RestartStage()
{
    // Seeded twice: first because the machines may have drawn different amounts by now, and again
    // at the end, so that the battle starts from the same point whatever the rebuilding has drawn.
    seedFromRoom();
    EftStage_Recreate();
    StgNav_Term(); // it remembers whether the stages since then had ways
    StgNav_Init();
    seedFromRoom();
}

void TagOnline_Consume(i32 seat, u32 buttons)
{
    sTagConsumed[static_cast<u32>(seat) < kTagSeats ? seat : 0] |= buttons;
}

// Once sTagOnlineEnding is set, TagOnline_Step returns kGo before it looks at the phase, so this
// runs once and the battle can play out without the room.
static TagOnlineStep loseRoom()
{
    constexpr i32 kOnlineScreens = 2;

    std::fprintf(stderr, "tag online disconnected: %s\n", Port_TagError());
    TagBattle_SetReturn(kOnlineScreens);
    sTagOnlineEnding = 1;
    Port_TagClose();
    BattleResult_Set(BattleResult::kAborted, 0);
    return TagOnlineStep::kLost;
}

static TagOnlineStep wait()
{
    constexpr u32 kPatience = 750;

    if (Port_TagWaitCanEnd() && gPad[0].pressed & kPadStart)
        return loseRoom();
    Snd_Update();
    const i32 phase = Port_TagPhase();
    // Before the room runs, a wait counts as late at once. In battle it has to last 750 ms: begun
    // at 10000, it is late from 10750.
    const bool isLate = phase < kRoomRunning || Port_TagMenuMillis() - sTagOnlineWaitStarted >= kPatience;
    Port_TagWait(phase, 0, 0, isLate);
    return TagOnlineStep::kWait;
}

static void commandOnce(u8 *sent, i32 command)
{
    if (*sent)
        return;
    Port_TagCommand(command, 0, 0);
    *sent = 1;
}

static bool menuTakesInput()
{
    return sTagOnlinePausePending || gBattleWork.flags & BattleWork::kMenuShown;
}

// Has to run before send(): a START pressed in this step then already makes the outgoing record
// neutral.
static void holdBackPresses()
{
    const PadState *pad = &gPad[0];
    if (BtlSeq_GetState() == BtlSeqWork::kFighting && pad->gamePressed & kGameStart)
        sTagOnlinePausePending = 1;
    if (!menuTakesInput())
        return;
    sTagOnlinePressed = 0; // they are the menu's, even if it closes before the next record is made
    sTagOnlinePausePressed |= pad->gamePressed;
    sTagOnlinePauseRepeat |= pad->gameRepeat;
}

static u8 targetChoice(const PadRecord &pad)
{
    // tagTarget 0x93 with L3 pressed gives 0x17: method 0x10 stays in place, choice 3 moves up to
    // 6, and L3 is bit 0. Without the 0x80 bit the choice is sent as 0.
    constexpr u8 kTargets = 0x80, kChoice = 7, kMethod = 0x30;

    const u8 choice = pad.tagTarget & kTargets ? pad.tagTarget & kChoice : 0;
    return (pad.tagTarget & kMethod) | choice << 1 | ((sTagOnlinePressed & kPadL3) != 0);
}

static TagInputRecord localInput()
{
    if (menuTakesInput())
        return kTagNeutralInput;

    const PadState *pad = &gPad[0];
    // A tap that was over before this record is made is no longer held; with the gathered presses
    // added it lasts for one record.
    const u32 held = pad->held | sTagOnlinePressed;
    // Remapped before sending: deliver() takes the words as they come, so the other machines
    // needn't know this player's layout.
    const u32 buttons = BtlInput_RemapButtons(held, &BtlChar_Get(Port_TagSeat())->input);
    TagInputRecord record = {};
    std::memcpy(record.buttons, &buttons, sizeof record.buttons);
    record.stickX = BtlInput_StickToByte(pad->left.x);
    record.stickY = BtlInput_StickToByte(pad->left.y);
    record.target = targetChoice(pad->record);
    record.padStatus = pad->status < 2 ? pad->status : 2;
    // Outside the fight START goes to all seats, where TagBattle_NetIntroSkip finds it; during the
    // fight it opens the pause menu here instead.
    if (BtlSeq_GetState() != BtlSeqWork::kFighting && sTagOnlinePressed & kPadStart)
        record.special = TagInputRecord::kStart;
    record.emote = pad->record.emote;
    for (const TagCommandButton &button : kCommandButtons)
        if (held & button.pad)
            record.commands |= button.record;
    return record;
}

// While the step waits this is called again and again for the same frame; after the first success
// it does nothing, so a record that is out never changes.
static bool send()
{
    if (sTagOnlineSent)
        return true;
    // With a delay of 4, the record made at frame 100 is for frame 104, which gives it time to
    // reach the others.
    const u32 frame = sTagOnlineFrame + static_cast<u32>(Port_TagDelay());
    TagInputRecord record = localInput();
    OnlineTests_Send(frame, &record);
    if (!Port_TagSendInput(frame, &record))
        return false;
    sTagOnlinePressed = 0;
    sTagOnlineSent = 1;
    return true;
}

// Records tell what is held, so a press is found against the frame before: L2 held in frames 7 and
// 8 is pressed in 7 and held in both.
static void rebuildPad(i32 seat)
{
    PadState *pad = &sTagCommandPads[seat];
    std::memset(static_cast<void *>(pad), 0, sizeof *pad);
    for (const TagCommandButton &button : kCommandButtons) {
        if (!(sTagOnlinePads[seat].commands & button.record))
            continue;
        pad->held |= button.pad;
        pad->gameHeld |= button.game;
        if (sTagCommandHeld[seat] & button.pad)
            continue;
        pad->pressed |= button.pad;
        pad->gamePressed |= button.game;
    }
    pad->repeat = pad->pressed;
    pad->gameRepeat = pad->gamePressed;
    sTagCommandHeld[seat] = pad->held;
}

static void deliver(i32 seat)
{
    u32 buttons;
    std::memcpy(&buttons, sTagOnlinePads[seat].buttons, sizeof buttons);
    // Must come before the held word is replaced: 0110 now and 0011 before leaves 0100 as newly
    // pressed.
    sTagSourcePressed[seat] = buttons & ~sTagSourceHeld[seat];
    sTagSourceHeld[seat] = buttons;
    sTagConsumed[seat] = 0;
    rebuildPad(seat);
}

static void releaseHeldBackPresses()
{
    // A pending START is itself among the gathered presses, so this return can't leave it pending.
    if (!sTagOnlinePausePressed && !sTagOnlinePauseRepeat)
        return;
    gPad[0].gamePressed |= sTagOnlinePausePressed;
    gPad[0].gameRepeat |= sTagOnlinePauseRepeat;
    sTagOnlinePausePressed = sTagOnlinePauseRepeat = 0;
    sTagOnlinePausePending = 0;
}

static void logSharedStart(i32 state)
{
    if (state == BtlSeqWork::kFighting || !TagBattle_NetIntroSkip())
        return;
    std::fprintf(stderr, "tag sequence: shared START frame=%u state=%d\n", sTagOnlineFrame, state);
}

static TagOnlineStep exchangeInput(i32 state)
{
    holdBackPresses();
    // The own input goes out before the wait for the others'; if all machines waited first, none
    // would go on.
    if (!send())
        return loseRoom();
    if (OnlineTests_MustWait() || !Port_TagTakeFrame(sTagOnlinePads)) {
        if (!sTagOnlineWaitStarted)
            sTagOnlineWaitStarted = Port_TagMenuMillis();
        return wait();
    }

    OnlineTests_Deliver(sTagOnlineFrame, sTagOnlinePads);
    for (i32 seat = 0; seat < kTagSeats; seat++)
        deliver(seat);
    releaseHeldBackPresses();
    sTagOnlineFrame++;
    sTagOnlineSent = 0;
    logSharedStart(state);
    sTagOnlineWaitStarted = 0;
    Port_TagWaitResumed();
    Port_TagWaitClear();
    return TagOnlineStep::kGo;
}

// Others may still fight, and this machine gets their frames, too.
static void passFrames()
{
    TagInputRecord unused[kTagSeats];
    while (Port_TagTakeFrame(unused))
        ;
}

// A press lasts one frame, and no other one comes.
static void endPresses()
{
    for (i32 seat = 0; seat < kTagSeats; seat++) {
        sTagOnlinePads[seat].target = 0;
        sTagCommandPads[seat].pressed = 0;
    }
}

TagOnlineStep TagOnline_Step()
{
    Pad_Update();
    TagBattle_UpdateSpectator(TagFrame_SpectatorDirection(&gPad[0]));
    Port_TagPoll();
    const i32 phase = Port_TagPhase();
    const i32 state = BtlSeq_GetState();
    sTagOnlinePressed |= gPad[0].pressed;
    // Tested before the phase, so that a room which ends after the result isn't taken for a loss.
    if (sTagResultActive || sTagOnlineEnding) {
        dropHeldBackPresses();
        endPresses();
        passFrames();
        return TagOnlineStep::kGo;
    }

    switch (phase) {
    case kRoomNone:
    case kRoomEnded:
        return loseRoom();
    case kRoomLoad:
        commandOnce(&sTagOnlineLoaded, kTagLoaded);
        if (Port_TagHost() && Port_TagAllLoaded())
            commandOnce(&sTagOnlineArm, kTagArm);
        return wait();
    case kRoomArmed:
        commandOnce(&sTagOnlineAck, kTagArmed);
        if (Port_TagHost() && Port_TagAllArmed())
            commandOnce(&sTagOnlineStart, kTagStart);
        return wait();
    case kRoomRunning:
        return exchangeInput(state);
    default:
        return wait();
    }
}

u32 TagOnline_GetFrame()
{
    return sTagOnlineFrame;
}

static i32 toSixteenths(Real coordinate)
{
    // Rounds half away from zero, alike on both sides: 1.04 gives 16.64 and then 17, -1.04 gives
    // -17. A bare cast would cut them to 16 and -16.
    const Real scaled = coordinate * 16.0_r;
    return static_cast<i32>(scaled >= 0.0_r ? scaled + 0.5_r : scaled - 0.5_r);
}

static void fold(u32 *hash, i32 word)
{
    *hash = FnvHash_Add32(*hash, static_cast<u32>(word));
}

void TagOnline_SendHash()
{
    constexpr u32 kInterval = 30;

    if (!TagBattle_Network() || sTagResultActive || sTagOnlineEnding || sTagOnlineFrame % kInterval)
        return;
    u32 hash = kFnv32Start;
    fold(&hash, TagBattle_Count());
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        Vec4 position;
        BtlCharApi_GetPos(actor, &position);
        const i32 words[] = {
            toSixteenths(position.x),     toSixteenths(position.y), toSixteenths(position.z),
            BtlCharApi_GetHp(actor),      BtlSide_GetKi(actor),     BtlAct_GetCurrent(BtlChar_Get(actor)),
            TagBattle_Target(actor),      TagBattle_Team(actor),    BtlCharApi_GetChara(actor),
            BtlCharApi_GetCostume(actor),
        };
        Port_TagHashActor(actor, words[0], words[1], words[2], words[3], words[4], words[5], words[6], words[7],
                          words[8], words[9]);
        // The hash depends on order, so actors and words must be folded alike on all machines.
        for (const i32 word : words)
            fold(&hash, word);
    }
    Port_TagHash(sTagOnlineFrame, hash);
}
