/*
 * Makes pad input for fights from random draws or fixed tables, and compares what two copies of
 * the game recorded. A Player keeps a queue of steps, each a pad state with the blanks it lasts;
 * next() hands out one record per blank and lets fight() queue more when none are left. The two
 * script writers store a pair of records for each blank, the first player's before the second's.
 * The checks work on maps from blank to state text, which expectSameBattles() compares and
 * BattleEvents::add() searches for what happened.
 */
#include "tests/net/players.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdio>
#include <fstream>

// isLazy_ draws from random_, so random_ has to stay declared before it. Without menus nothing is
// drawn or queued here.
Player::Player(u32 seed, bool usesMenus) : random_(seed), usesMenus_(usesMenus), isLazy_(usesMenus && random_() % 2)
{
    if (!usesMenus)
        return;
    // With the 110 taps below, at 20 blanks each, this queues 2200 to 2340 blanks.
    for (u32 i = random_() % 8; i > 0; i--)
        tap(anyDirection());
    // Who has spent all his points on a team can only go back and end it.
    for (i32 i = 0; i < 110; i++)
        tap(i % 24 == 23 ? kPadTriangle : i % 12 == 11 ? kPadStart : i % 2 ? anyDirection() : kPadCross);
}

PadRecord Player::next()
{
    // Each path through fight() queues at least one step, so front() exists below.
    if (steps_.empty())
        fight();
    const PadRecord pad = steps_.front().pad;
    // A step has to start with at least one blank, as 0 would wrap round here.
    if (--steps_.front().blanks == 0)
        steps_.pop_front();
    return pad;
}

void Player::hold(u32 buttons, u32 blanks, u8 leftY)
{
    PadRecord pad = kNeutralPad;
    // A pressed button is a 0 bit, so no buttons at all become 0xFFFF.
    pad.buttons = static_cast<u16>(~buttons);
    pad.leftY = leftY;
    steps_.push_back({pad, blanks});
}

void Player::tap(u32 buttons)
{
    hold(buttons, 4);
    hold(0, 16);
}

PadButton Player::anyDirection()
{
    constexpr PadButton kDirections[] = {kPadRight, kPadDown, kPadLeft};
    return kDirections[random_() % 3];
}

void Player::choose()
{
    for (u32 i = random_() % 4; i > 0; i--)
        tap(anyDirection());
    tap(kPadCross);
}

void Player::attack()
{
    constexpr u8 kForward = 0;
    hold(kPadCross, 20, kForward);
    for (i32 blows = 0; blows < 8; blows++) {
        hold(kPadSquare, 4, kForward);
        hold(0, 6, kForward);
    }
    constexpr u8 kBack = 255;
    hold(0, 30, kBack); // the stick alone
}

void Player::useTechnique()
{
    constexpr u32 kWays[] = {0, kPadUp, kPadDown};
    hold(kPadL2, 150 + random_() % 200);
    // Each step replaces the whole pad state, so L2 has to be named again to stay held.
    hold(kPadL2 | kPadTriangle | kWays[random_() % 3], 4);
    hold(0, 60);
}

void Player::pressAnything()
{
    for (u32 i = 10 + random_() % 20; i > 0; i--) {
        // A bit of two ORed draws is set three times in four, so after the ~ each button is held
        // one time in four.
        hold(~(random_() | random_()) & ~u32{kPadStart | kPadSelect}, 1 + random_() % 16);
        steps_.back().pad.leftX = static_cast<u8>(random_());
        steps_.back().pad.leftY = static_cast<u8>(random_());
    }
}

void Player::fight()
{
    if (isLazy_ && random_() % 4)
        return hold(0, 60);
    switch (random_() % 16) {
    case 0:
        return tap(kPadR3); // another form
    case 1:
        tap(kPadStart);
        return usesMenus_ ? void() : tap(kPadStart);
    case 2:
    case 3:
    case 4:
        return useTechnique();
    case 5:
    case 6:
    case 7:
        return pressAnything();
    case 8:
    case 9:
    case 10:
    case 11:
        return attack();
    default:
        return usesMenus_ ? choose() : useTechnique();
    }
}

std::string writeFight(const std::string &path, u32 seed)
{
    constexpr u32 kBlanks = 25000;
    constexpr u32 kSelect = 1710;
    Player players[2] = {Player(2 * seed, true), Player(2 * seed + 1, true)};
    std::ofstream file(path, std::ios::binary);
    for (u32 blank = 0; blank < kBlanks; blank++) {
        for (Player &player : players) {
            // next() isn't called before blank 1710, so the steps for choosing are still first in
            // the queue then.
            const PadRecord pad = blank < kSelect ? kNeutralPad : player.next();
            file.write(reinterpret_cast<const char *>(&pad), sizeof pad);
        }
    }
    return path;
}

// Both are the sailor, whose beam changes the stage. The menu after a battle begins with another one.
std::string writeEverything(const std::string &path)
{
    constexpr u32 kBlanks = 25'000, kSelect = 1710, kSelected = 2400, kFight = 3000, kTurn = 400, kTurns = 10;
    constexpr struct {
        u32 from, until, buttons[2];
    } kSelecting[] = {{10, 14, {0, kPadLeft}}},
      kFirst[] = {{0, 4, {0, kPadStart}}, {40, 44, {0, kPadStart}}, {100, 104, {0, kPadR3}}},
      kOthers[] = {{0, 140, {kPadL2, 0}}, {140, 144, {kPadL2 | kPadTriangle, 0}}, {330, 334, {kPadCross, kPadCross}}};

    std::ofstream file(path, std::ios::binary);
    for (u32 blank = 0; blank < kBlanks; blank++) {
        PadRecord pads[2] = {kNeutralPad, kNeutralPad};
        const auto press = [&](u32 at, const auto &presses) {
            for (const auto &[from, until, buttons] : presses)
                for (i32 i = 0; i < 2; i++)
                    if (at >= from && at < until)
                        pads[i].buttons = static_cast<u16>(~buttons[i]);
        };
        // Before blank 3000 this wraps, but neither value is used then. Blank 7100 gives turn 10
        // and at 100, so the second player presses R3 from kFirst.
        const u32 turn = (blank - kFight) / kTurn, at = (blank - kFight) % kTurn;
        // From 1760 to 2399 both tap for 4 of every 20 blanks: 1920 / 20 is 96, a multiple of 12,
        // so that tap is Start. In the last branch blank - kSelect wraps to a huge number before
        // 1710, which lies in no range.
        if (blank >= kFight)
            turn % kTurns ? press(at, kOthers) : press(at, kFirst);
        else if (blank >= kSelect + 50 && blank < kSelected && blank % 20 < 4)
            pads[0].buttons = pads[1].buttons = static_cast<u16>(~(blank / 20 % 12 == 0 ? kPadStart : kPadCross));
        else
            press(blank - kSelect, kSelecting);
        file.write(reinterpret_cast<const char *>(pads), sizeof pads);
    }
    return path;
}

std::string linkOtherLips(const TestFolder &folder)
{
    constexpr i32 kFirstLanguage = 1250, kSecondLanguage = 1500, kCharacters = 250;
    const auto nameOf = [](i32 file) { return "zuq4us2/0" + std::to_string(file) + ".bin"; };
    folder.link(kSampleData, "data");
    for (i32 character = 0; character < kCharacters; character++) {
        const std::string lips = "data/" + nameOf(kSecondLanguage + character);
        // remove() returns false where no such file is, so only names that exist are replaced: for
        // character 3, 01503.bin becomes a link to 01253.bin.
        if (std::filesystem::remove(folder / lips))
            folder.link(folder / ("data/" + nameOf(kFirstLanguage + character)), lips);
    }
    return folder / "data";
}

i32 expectSameBattles(const NetCopy &one, const NetCopy &other)
{
    // The newest blanks may still have run with wrong guesses.
    constexpr i32 kGuessed = 40;
    i32 count = 0;
    if (one.blanks.empty() || other.blanks.empty())
        return 0;
    // With newest blanks 1000 and 980, those up to 940 are compared.
    const i32 last = std::min(one.blanks.rbegin()->first, other.blanks.rbegin()->first) - kGuessed;
    for (const auto &[blank, state] : one.blanks) {
        const auto theirs = other.blanks.find(blank);
        if (blank > last)
            break;
        if (theirs == other.blanks.end() || theirs->second != state) {
            ADD_FAILURE() << "the games differ from blank " << blank << " on:\n"
                          << state << "\n"
                          << (theirs == other.blanks.end() ? "nothing" : theirs->second);
            break;
        }
        count++;
    }
    return count;
}

void BattleEvents::add(const std::map<i32, std::string> &blanksOfBattles)
{
    constexpr i32 kFighting = 3;

    i32 lastBlank = 0, lastState = 0, lastMenu = 0, lastStage = 0, lastFighters[2] = {};
    for (const auto &[blank, text] : blanksOfBattles) {
        i32 state, stage, menu, now[2];
        const std::size_t scene = text.find("stage ");
        // %*u is read but not counted, hence 2. npos is ruled out before scene is added to the
        // pointer.
        if (std::sscanf(text.c_str(), "frame %*u menu %d | seq %d", &menu, &state) != 2 || scene == text.npos ||
            std::sscanf(text.c_str() + scene, "stage %d chara %d %d", &stage, &now[0], &now[1]) != 3)
            continue;
        // Blanks 500, 501 and 900 make two battles. A text that doesn't parse leaves lastBlank
        // alone and so makes a gap too.
        const bool isNew = blank != lastBlank + 1 || state < lastState;
        battles += isNew;
        menus += menu > lastMenu;
        stageChanges += state == kFighting && stage < 0 && lastStage >= 0; // none while the next one is loaded
        transformations += !isNew && (now[0] != lastFighters[0] || now[1] != lastFighters[1]);
        fighters.insert({now[0], now[1]});
        lastBlank = blank;
        lastState = state;
        lastMenu = menu;
        lastStage = stage;
        std::ranges::copy(now, lastFighters);
    }
}
