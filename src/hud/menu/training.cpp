/*
 * Runs a practice fight by the settings and recordings held in sTraining. The menu calls choose,
 * which changes them; Training_Tick counts fighting frames, notices hits and rewrites gauges;
 * Training_FilterInput replaces, records or delays the fighters' input. Training_Init has to come
 * first, since it builds the menu levels and fills in the neutral values. A filter call moves
 * recordings, the delay ring and answers to hits on by one step, so it belongs once in a frame for
 * each fighter.
 */
#include "hud/menu/training.h"

#include "actions/action.h"
#include "actions/decisions.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/fighter/input_build.h"
#include "battle/member.h"
#include "battle/replay.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "hud/menu/texts.h"
#include "hud/menu/training_work.h"
#include "net/session.h"
#include "peer/tag_room.h"
#include "sys/pads/pad.h"
#include "text/catalogues/translations.h"

#include <algorithm>

TrainingWork sTraining;

namespace {

constexpr i32 kOpponent = 1;

// What the opponent presses. He does so in every frame whose number the period divides, or when he was hit.
struct Behaviour {
    // kNone must stay 0, as it is tested as false. The skills stay in sequence because their
    // distance from kSkill0 is the skill slot.
    enum Answer { kNone, kGuards, kSkill0, kSkill1 };

    const char *name;
    u32 buttons;
    // Used as a divisor, so at least 1. A period of 90 presses in frames 90, 180 and so on.
    i32 period;
    Answer answer;
};
constexpr u32 kGuard = button(kButtonGuard) | kFaceButtons, kStrike = button(kButtonStrike);
constexpr u32 kTechnique = button(kButtonCharge) | button(kButtonBlast);
constexpr u32 kSkill = button(kButtonCharge) | button(kButtonGuard);
// The menu steps through these by index. Index 0 is special: Training_FilterInput then leaves the
// opponent's own input alone, whereas "Stand still" replaces it with nothing.
constexpr Behaviour kBehaviours[] = {
    {"Normal", 0, 1, Behaviour::kNone},
    {"Stand still", 0, 1, Behaviour::kNone},
    {"Guard", kGuard, 1, Behaviour::kNone},
    {"Melee only", kStrike, 4, Behaviour::kNone},
    {"Super attack 1", kTechnique, 90, Behaviour::kNone},
    {"Super attack 2", kTechnique | kUp, 90, Behaviour::kNone},
    {"Blast 1", kSkill, 90, Behaviour::kNone},
    {"Blast 2", kSkill | kUp, 90, Behaviour::kNone},
    {"Z Counter", kStrike | kUp, 4, Behaviour::kNone},
    {"Guard after hit", kGuard, 1, Behaviour::kGuards},
    {"Blast 1 after hit", kSkill, 2, Behaviour::kSkill0},
    {"Blast 2 after hit", kSkill | kUp, 2, Behaviour::kSkill1},
};

constexpr TrainingInput kNothing = {0, {TrainingInput::kCentre, TrainingInput::kCentre}, {}};

// Fills the ring with neutral input, so that buttons from before a change don't come out late
// after it.
void clearDelay()
{
    std::fill_n(sTraining.late, std::size(sTraining.late), kNothing);
    sTraining.latest = 0;
}

void clearAnswers()
{
    sTraining.guardFrames = sTraining.blastFrames = 0;
}

// Entry 0 switches the fighter shown. After it each gauge has two entries, the percentage at odd
// numbers and the freeze at even ones: 3 and 4 both give gauge 1, ki.
void chooseGauge(i32 index)
{
    constexpr i32 kStep = 5;

    if (index == 0) {
        sTraining.shownSide = !sTraining.shownSide;
        return;
    }
    TrainingSide &side = sTraining.sides[sTraining.shownSide];
    const i32 gauge = (index - 1) / 2;
    if (index % 2 == 0) {
        side.isFrozen[gauge] = !side.isFrozen[gauge];
        return;
    }
    // Goes from Normal to 0, then by fives to 100 and back to Normal. A percentage is marked new
    // so that the next tick applies it once even when it isn't frozen; Normal leaves the gauge as
    // it is.
    i32 &percent = side.percent[gauge];
    if (percent < 0)
        percent = 0;
    else
        percent = percent < 100 ? percent + kStep : TrainingSide::kNormal;
    side.isNew[gauge] = percent >= 0;
}

void chooseRecording(i32 index)
{
    enum { kSlot, kRecord, kPlay, kStop, kClear };

    i32 &length = sTraining.lengths[sTraining.slot];
    // Any choice on this page first ends what is running and rewinds, which is all that kStop
    // needs.
    sTraining.recording = kTrainIdle;
    sTraining.position = 0;
    // An empty slot can't start playing, because play divides by the length.
    if (index == kSlot)
        sTraining.slot = (sTraining.slot + 1) % TrainingWork::kSlots;
    else if (index == kPlay && length)
        sTraining.recording = kTrainPlays;
    else if (index == kRecord)
        sTraining.recording = kTrainRecords;
    // Only the length is reset. The old frames stay in the slot but are out of reach until
    // overwritten.
    if (index == kRecord || index == kClear)
        length = 0;
    clearDelay();
}

void chooseDelay(i32 index)
{
    if (index == 0)
        sTraining.delay = (sTraining.delay + 1) % (TrainingWork::kMostDelay + 1);
    else
        sTraining.hasJitter = !sTraining.hasJitter;
    clearDelay();
}

// Splits the result into page and entry: 0x7213 is 19 past kTextTraining, so page 1, entry 3, the
// ki percentage. The numbers are those that buildPage gave out.
i32 choose(const BtlMenuCallArgs *args)
{
    if (!args->isConfirmed || !Training_Active())
        return 1;
    const i32 number = args->result - kTextTraining, index = number % 16;
    switch (number / 16) {
    case kTrainGauges:
        chooseGauge(index);
        break;
    case kTrainOpponent:
        if (index == 0) {
            sTraining.behaviour = (sTraining.behaviour + 1) % static_cast<i32>(std::size(kBehaviours));
            // A countdown begun under the previous behaviour would otherwise go on under the new
            // one.
            clearAnswers();
        } else {
            Training_SwapControl();
        }
        break;
    case kTrainRecord:
        chooseRecording(index);
        break;
    case kTrainDelay:
        chooseDelay(index);
        break;
    }
    return 1;
}

// The last entry closes the page. Entry i of the top page opens level i + 1, so its order must
// follow TrainingPage. `count` may not exceed TrainingWork::kItems.
void buildPage(i32 page, i32 count)
{
    BtlMenuItem *items = sTraining.items[page];
    sTraining.levels[page] = BtlMenu_PlainLevel(items, count);
    sTraining.levels[page].borderY = 12; // there is no heading
    for (i32 i = 0; i < count; i++) {
        BtlMenuItem &item = items[i];
        // The result doubles as the text number, which leads BtlMenu_GetItemText to Training_Text.
        // The highest, 0x7242, still fits the 16 bits of a text field.
        item.result = kTextTraining + 16 * page + i;
        item.texts[0] = item.texts[1] = static_cast<i16>(item.result);
        if (i == count - 1)
            item.kind = BtlMenuItem::kClose;
        else if (page == kTrainTop)
            item.subMenu = &sTraining.levels[i + 1];
        else
            item.call = choose;
    }
}

// Normal counts as 100, so a gauge frozen without a percentage is held full. The product is made
// in 64 bits because a large maximum times 100 could overflow 32.
i32 atPercent(i32 maximum, i32 percent)
{
    return static_cast<i32>(i64{maximum} * (percent < 0 ? 100 : percent) / 100);
}

void holdGauges(i32 actor)
{
    BtlChar *fighter = BtlChar_FindBySide(actor);
    BtlGauge *gauge = fighter ? BtlMember_GetActiveGauge(fighter) : nullptr;
    if (!gauge || gauge->maxHealth <= 0)
        return;
    TrainingSide &side = sTraining.sides[actor];
    // Hits are read before the gauges are written, or refilled health would hide the damage.
    // lastHealth is taken after writing, so lowering the percentage isn't mistaken for a hit.
    side.isHit = side.lastHealth > gauge->health;

    // Uses up isNew as it asks, so a gauge that isn't frozen is set in one tick only.
    const auto isHeld = [&](i32 number) {
        const bool held = side.isFrozen[number] || side.isNew[number];
        side.isNew[number] = 0;
        return held;
    };
    // At 0 percent the fighter keeps 1 health.
    if (isHeld(0))
        gauge->health = std::max(atPercent(gauge->maxHealth, side.percent[0]), 1);
    if (isHeld(1))
        gauge->ki = atPercent(gauge->maxKi, side.percent[1]);
    if (isHeld(2))
        gauge->blast = atPercent(gauge->maxBlast, side.percent[2]);
    side.lastHealth = gauge->health;
}

// 1 when the battle starts again.
bool readChords()
{
    constexpr u32 kRestart = kGameL1 | kGameR1, kSwap = kGameL2 | kGameR2;

    const PadState &pad = gPad[0];
    // Select must go down in this very frame while the others are held, so one press acts once.
    // With all four held, the restart wins.
    if (!(pad.gamePressed & kGameSelect))
        return false;
    if ((pad.gameHeld & kRestart) == kRestart) {
        gBattleWork.flags |= BattleWork::kRestart;
        return true;
    }
    if ((pad.gameHeld & kSwap) == kSwap)
        Training_SwapControl();
    return false;
}

bool isInSkill(i32 slot)
{
    const BtlChar *fighter = BtlChar_FindBySide(kOpponent);
    return fighter && BtlAct_GetCurrent(fighter) == BtlAct_GetSkillAction(fighter, slot);
}

// Whether the hit is still answered in this frame.
bool answersHit(const Behaviour &behaviour)
{
    constexpr i32 kGuardFrames = 30, kBlastFrames = 12;

    const bool isHit = sTraining.sides[kOpponent].isHit;
    if (behaviour.answer == Behaviour::kGuards) {
        if (isHit)
            sTraining.guardFrames = kGuardFrames;
        return sTraining.guardFrames > 0 && sTraining.guardFrames--;
    }
    if (isInSkill(behaviour.answer - Behaviour::kSkill0))
        sTraining.blastFrames = 0;
    else if (isHit && !sTraining.blastFrames)
        sTraining.blastFrames = kBlastFrames;
    // The count is tested before it drops: from 12 with a period of 2, the buttons are pressed at
    // 12, 10, 8, 6, 4 and 2, six times in all.
    return sTraining.blastFrames > 0 && sTraining.blastFrames-- % behaviour.period == 0;
}

u32 opponentsButtons()
{
    const Behaviour &behaviour = kBehaviours[sTraining.behaviour];
    const bool presses = behaviour.answer ? answersHit(behaviour) : sTraining.frame % behaviour.period == 0;
    return presses ? behaviour.buttons : 0;
}

// Expects a position below kFrames. After frame 900 it stops by itself, and pad 0 goes back to the
// fighter that isSwapped names.
void record(const TrainingInput &input)
{
    sTraining.slots[sTraining.slot][sTraining.position++] = input;
    sTraining.lengths[sTraining.slot] = sTraining.position;
    if (sTraining.position < TrainingWork::kFrames)
        return;
    sTraining.recording = kTrainIdle;
    sTraining.position = 0;
}

// Starts over after the last recorded frame. The slot must not be empty, or the remainder would
// divide by zero.
TrainingInput play()
{
    const TrainingInput input = sTraining.slots[sTraining.slot][sTraining.position];
    sTraining.position = (sTraining.position + 1) % sTraining.lengths[sTraining.slot];
    return input;
}

TrainingInput delayed(const TrainingInput &input)
{
    constexpr i32 kJitterFrames = 15, kRing = std::size(sTraining.late);

    i32 delay = sTraining.delay;
    // Jitter shifts the delay by -1, 0 and 1 for 15 frames each. Without a delay there is none,
    // which keeps the sum from going below 0.
    if (sTraining.hasJitter && delay)
        delay += sTraining.frame / kJitterFrames % 3 - 1;
    delay = std::min(delay, TrainingWork::kMostDelay);
    // Writing comes before reading, so a delay of 0 returns this frame's input. With 9 places, a
    // delay of 4 at place 2 reads (2 - 4 + 9) % 9 = 7.
    sTraining.late[sTraining.latest] = input;
    const TrainingInput out = sTraining.late[(sTraining.latest - delay + kRing) % kRing];
    sTraining.latest = (sTraining.latest + 1) % kRing;
    return out;
}

} // namespace

const char *Training_BehaviorName()
{
    return Training_L(kBehaviours[sTraining.behaviour].name);
}

void Training_Init()
{
    constexpr i32 kCounts[kTrainPages] = {5, 8, 3, 6, 3};

    sTraining = {};
    if (Training_Active())
        MenuTranslation_Ensure();
    // The zeros just written would mean empty gauges, so each percentage is set to Normal.
    for (TrainingSide &side : sTraining.sides)
        std::fill_n(side.percent, TrainingSide::kGauges, TrainingSide::kNormal);
    clearDelay();
    for (i32 page = 0; page < kTrainPages; page++)
        buildPage(page, kCounts[page]);
}

i32 Training_Active()
{
    return Battle_GetMode() == kModeTraining && !Port_NetActive() &&
           (!TagBattle_Active() || Port_TagOfflineTraining()) && !BattleReplay_IsActive();
}

BtlMenuDef *Training_Menu()
{
    return sTraining.levels;
}

// Recording puts the player in the opponent's place even when control isn't swapped, since it is
// the opponent's input that is stored.
i32 Training_ControlledActor()
{
    if (!Training_Active())
        return -1;
    return sTraining.isSwapped || sTraining.recording == kTrainRecords;
}

// Settings and finished recordings survive. A recording under way starts again from an empty slot,
// playback from its first frame, and chosen percentages are applied once more. With lastHealth at
// 0, the first tick sees no hit.
void Training_Restart()
{
    if (!Training_Active())
        return;
    clearDelay();
    clearAnswers();
    sTraining.frame = sTraining.position = 0;
    if (sTraining.recording == kTrainRecords)
        sTraining.lengths[sTraining.slot] = 0;
    for (TrainingSide &side : sTraining.sides) {
        side.lastHealth = side.isHit = 0;
        for (i32 gauge = 0; gauge < TrainingSide::kGauges; gauge++)
            side.isNew[gauge] = side.percent[gauge] >= 0;
    }
}

void Training_Tick()
{
    if (!Training_Active() || BtlSeq_GetState() != BtlSeqWork::kFighting || gBattleWork.flags & BattleWork::kPaused)
        return;
    sTraining.frame++;
    if (readChords())
        return;
    for (i32 side = 0; side < 2; side++)
        holdGauges(side);
}

void Training_SwapControl()
{
    // While recording, this only ends the recording and gives the player his own fighter back. The
    // mode is therefore read here before it is set to idle.
    sTraining.isSwapped = Training_Active() && !sTraining.isSwapped && sTraining.recording != kTrainRecords;
    sTraining.recording = kTrainIdle;
    clearAnswers();
    clearDelay();
}

void Training_FilterInput(i32 actor, u32 *buttons, u8 stick[2])
{
    const i32 controlled = Training_ControlledActor();
    if (controlled < 0 || actor > kOpponent)
        return;
    TrainingInput input = {*buttons, {stick[0], stick[1]}, {}};
    const bool isPlayed = actor == kOpponent && sTraining.recording == kTrainPlays;
    // The controlled fighter keeps his input. The other gets nothing, except the opponent, who
    // plays a recording, follows his behaviour or, at behaviour 0, keeps his own.
    if (actor != controlled && !isPlayed && (actor != kOpponent || sTraining.behaviour)) {
        input = kNothing;
        if (actor == kOpponent)
            input.buttons = opponentsButtons();
    }
    // Added before recording, so a played slot holds the extra button too.
    if (input.buttons & button(kButtonBlast))
        input.buttons |= button(kButtonCounterStance);

    if (actor == kOpponent && sTraining.recording == kTrainRecords)
        record(input);
    else if (isPlayed && sTraining.lengths[sTraining.slot])
        input = play();
    // Delay comes last and is skipped while recording, so slots hold input as it was pressed.
    if (actor == controlled && sTraining.recording != kTrainRecords)
        input = delayed(input);
    *buttons = input.buttons;
    stick[0] = input.stick[0];
    stick[1] = input.stick[1];
}
