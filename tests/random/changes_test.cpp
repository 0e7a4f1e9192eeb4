/*
 * Plays random fights in which the fighters change form, fuse, switch members and restart, to find
 * states that the checks object to. RandomChanges draws the teams, presses the buttons for changes
 * and refills gauges; beginChanges sets up the battle and has to come before the fight is watched.
 * RandomReplay plays one fight twice from the same luck and compares the two frame by frame, while
 * RandomRules draws the rules for battles of teams first. The tests are disabled by their names,
 * so they run when disabled tests are asked for.
 */
#include "actions/ids.h"
#include "battle/battle.h"
#include "battle/fighter.h"
#include "battle/frame.h"
#include "battle/result.h"
#include "battle/scene.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/input/pad_record.h"
#include "core/settings.h"
#include "modes/save/save_data.h"
#include "objects/files/character_files.h"
#include "peer/tag_rules.h"
#include "tests/random/random_fight.h"

#include <algorithm>
#include <cstring>

namespace {

// Everybody has all that he needs to become somebody else.
class RandomChanges : public RandomFight {
protected:
    // Sets all bits, so that no character is locked.
    RandomChanges() { std::ranges::fill(gSaveData->charUnlock, ~u64{0}); }

    // Often somebody with whom the other can fuse, or somebody whose forms the game itself knows.
    i32 drawCharacter(i32 previous) override
    {
        // Such a character is returned when characters_ holds him, and then in 20 of 100 cases.
        constexpr i32 kKnown[] = {3, 64, 76, 151, 220};
        const i32 known = draw_.any(kKnown);
        if (draw_.chance(20) && std::ranges::count(characters_, known))
            return known;
        // The first of a team has nobody before him, which is a negative number, and so no partner
        // to fuse with.
        const BtlParamPack *parameters = previous < 0 ? nullptr : CharaFile_GetParameters(previous);
        const i32 partner =
            parameters ? draw_.any(draw_.any(parameters->parameters.fusionPartner)) : i32{BtlParamBlock::kNobody};
        return partner != BtlParamBlock::kNobody && draw_.chance(50) ? partner : RandomFight::drawCharacter(previous);
    }

    // A short press asks for another form, a long one for a fusion, both sticks for another member, and some techniques
    // change forms, too.
    Pad drawPad(const Pad &last) override
    {
        // Half of the frames come here, and 5 of 100 of those press something new: about one frame
        // in 40. Otherwise the last buttons stay down, which makes long presses.
        constexpr u32 kChanges[] = {kPadR3, kPadR3, kPadR3 | kPadL3, kPadL2 | kPadTriangle};
        constexpr u32 kDirections[] = {0, kPadUp, kPadDown, kPadLeft, kPadRight};
        if (draw_.chance(50))
            return RandomFight::drawPad(last);
        return draw_.chance(95) ? last : Pad(draw_.any(kChanges) | draw_.any(kDirections));
    }

    // Once or twice all begins anew.
    void prepareFrame(i32) override
    {
        // Zero comes up once in kFrames draws on average.
        if (!draw_.below(kFrames))
            gBattleWork.flags |= BattleWork::kRestart;
        fillGauges();
    }

    // Again and again, but not always: computers would do the same for ever. Now and then the next blow brings in the
    // next member.
    void fillGauges()
    {
        constexpr u32 kSeldom = 600, kOften = 60;

        for (i32 actor = 0; actor < BtlChar_GetCount(); actor++) {
            BtlGauge &full = gauge(actor);
            // Whoever is beaten stays so; a refill must not bring him back.
            if (full.health <= 0)
                continue;
            // Independent of the refill below: one point of health is left, and ki and blast may
            // be filled in the same frame.
            if (!draw_.below(kSeldom))
                full.health = 1;
            if (draw_.below(kOften))
                continue;
            if (fighter(actor)->action != kActionFreeDash) // only ends when none is left
                full.ki = full.maxKi;
            full.blast = full.maxBlast;
            fighter(actor)->switchGauge = BtlChar::kFullSwitchGauge;
        }
    }

    void beginChanges(i32 split, BattleMode mode)
    {
        constexpr i32 kNoMusic = 0, kNoLimit = 0, kAnnouncer = 4;
        // Old work is cleared before the rule, sides and members are set, and BattleSetup_Finish
        // comes after all of them. The pool is filled in kModePool alone.
        Battle_ClearWork();
        BattleSetup_SetRule(split, mode, kNoMusic, kNoLimit, kAnnouncer, drawStage(), draw_.between(0, 1));
        for (const i32 side : {0, 1})
            drawMembers(side, draw_.chance(80) ? BattleSide::kHuman : BattleSide::kCpu);
        if (mode == kModePool)
            drawPool();
        BattleSetup_Finish();
        beginPrepared();
    }

private:
    void drawMembers(i32 side, i32 control)
    {
        const std::vector<i32> team = drawTeam(5);
        // The side is told its number of members first, then they are put in one by one from 0.
        BattleSetup_SetSide(side, control, side, static_cast<i32>(team.size()), 1, 1, 0, nullptr);
        for (i32 i = 0; const i32 character : team) {
            const ItemSet items = drawItems();
            BattleSetup_SetMember(side, i++, character, drawCostume(character), draw_.between(0, 1), 13, 100.0_r,
                                  &items);
        }
    }

    // Who come in one after the other.
    void drawPool()
    {
        const std::vector<i32> pool = drawTeam(BattlePool::kMembers);
        for (i32 i = 0; const i32 character : pool) {
            const ItemSet items = drawItems();
            BattleSetup_SetPoolMember(static_cast<i32>(pool.size()), i++, character, drawCostume(character),
                                      draw_.between(0, 1), 13, 100.0_r, &items);
        }
    }
};

// Whoever watches a fight again sees the same one.
class RandomReplay : public RandomChanges {
protected:
    // Returns how many frames it took. Who watches sees it from either side, and with other gauges.
    i32 playAll(u32 luck, bool isReplay)
    {
        constexpr u32 kViews[] = {kPadUp, kPadDown, kPadLeft, kPadRight};
        Pad pads[2];
        for (i32 frame = 0; frame < kFrames; frame++) {
            // Begins anew from luck and the frame's number, so what one frame draws doesn't depend
            // on how many numbers the frame before used.
            draw_ = Draw(luck + static_cast<u32>(frame));
            // Drawn in a replay as well, though the recorded fight doesn't get them: prepareFrame
            // must find the same numbers as the first time. The watcher's buttons are drawn last
            // for the same reason.
            for (Pad &pad : pads)
                pad = drawPad(pad);
            prepareFrame(frame);
            const bool isOver = isReplay ? play(1, draw_.chance(2) ? draw_.any(kViews) : 0) : play(1, pads[0], pads[1]);
            // The frame in which the fight ends isn't recorded, and its number is the length that
            // both runs must agree on.
            if (isOver || !BtlSeq_IsFighting())
                return frame;
            const Moment moment = look();
            if (isReplay && std::memcmp(&moment, &course_[frame], sizeof moment)) {
                // Stops at the first difference, as what follows from it would differ too.
                ADD_FAILURE() << "frame " << frame << " is another one";
                return frame;
            }
            course_[frame] = moment;
        }
        return kFrames;
    }

private:
    // What has to be alike in both runs. Ki and blast are left out.
    struct Moment {
        i32 characters[2], actions[2], health[2];
        Vec4 places[2];
    };

    static Moment look()
    {
        Moment moment;
        for (i32 actor = 0; actor < 2; actor++) {
            moment.characters[actor] = BtlCharApi_GetChara(actor);
            moment.actions[actor] = fighter(actor)->action;
            moment.health[actor] = gauge(actor).health;
            moment.places[actor] = fighter(actor)->pose.position;
        }
        return moment;
    }

    void prepareFrame(i32 frame) override
    {
        constexpr i32 kFramesOnStage = 800;
        fillGauges();
        // In frames 799, 1599 and so on, in both runs alike. This replaces the random restart of
        // RandomChanges.
        if (frame % kFramesOnStage == kFramesOnStage - 1)
            BtlScene_RequestStageChange();
    }

    Moment course_[kFrames];
};

TEST_F(RandomReplay, DISABLED_OfReplays)
{
    beginChanges(draw_.between(0, 1), kModeFree);
    // Must be drawn before playAll, which puts other generators into draw_.
    const u32 luck = drawLuck();
    const i32 frames = playAll(luck, false);
    // Asks to watch the fight again; the restart then begins the replay, and skipToFight brings it
    // to where the first run began to count.
    BattleResult_Set(BattleResult::kAborted, BattleResult::kWatchAgain);
    Battle_Restart();
    skipToFight();
    EXPECT_EQ(playAll(luck, true), frames);
}

// How long fusions last, who can be revived, how much health everybody has.
class RandomRules : public RandomChanges {
protected:
    TagHealthRule drawHealth()
    {
        constexpr i32 kMost = 200000;
        TagHealthRule rule = {1, 0, 0, 100, 0};
        if (draw_.chance(50))
            return rule;
        rule.multiplier = draw_.between(1, 10);
        // Maximum and start are drawn apart from each other: both stay 0 in 49 of 100 of these
        // rules, and the start may be greater than the maximum.
        rule.maximum = draw_.chance(70) ? 0 : draw_.between(1, kMost);
        rule.start = draw_.chance(70) ? 0 : draw_.between(1, kMost);
        rule.startPercent = draw_.between(1, 100);
        rule.isFrozen = draw_.chance(10);
        return rule;
    }

    void drawRules()
    {
        // Half of the rules keep their usual value, the others get one from their whole range,
        // both ends included.
        for (const TagRule &rule : kTagRules)
            Port_SettingSave(rule.key, draw_.chance(50) ? rule.usual : draw_.between(rule.least, rule.most));
        TagHealthRule rules[2][5];
        for (auto &team : rules)
            std::ranges::generate(team, [this] { return drawHealth(); });
        TagBattle_SetLocalHealth(rules);
    }
};

TEST_F(RandomChanges, DISABLED_OfChanges)
{
    beginChanges(0, draw_.chance(80) ? kModeFree : kModePool);
    watch(true);
}

TEST_F(RandomRules, DISABLED_OfTeamsWhoChange)
{
    constexpr TagPlay kPlays[] = {kPlayOne, kPlayTwo, kPlayComputers, kPlayTogether};
    // The rules have to be in place before the teams begin.
    drawRules();
    beginTeams(draw_.any(kPlays), draw_.between(2, 5), draw_.between(2, 5));
    watch(true);
}

} // namespace
