#include "actions/ids.h"
#include "battle/fighter.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/input/pad_record.h"
#include "core/settings.h"
#include "modes/save/save_data.h"
#include "objects/files/character_files.h"
#include "peer/tag_rules.h"
#include "tests/random/random_fight.h"

#include <algorithm>

namespace {

// Everybody has all that he needs to become somebody else.
class RandomChanges : public RandomFight {
protected:
    RandomChanges() { std::ranges::fill(gSaveData->charUnlock, ~u64{0}); }

    // Often somebody with whom the other can fuse, or somebody whose forms the game itself knows.
    i32 drawCharacter(i32 previous) override
    {
        constexpr i32 kKnown[] = {3, 64, 76, 151, 220};
        const i32 known = draw_.any(kKnown);
        if (draw_.chance(20) && std::ranges::count(characters_, known))
            return known;
        const BtlParamPack *parameters = previous < 0 ? nullptr : CharaFile_GetParameters(previous);
        const i32 partner =
            parameters ? draw_.any(draw_.any(parameters->parameters.fusionPartner)) : i32{BtlParamBlock::kNobody};
        return partner != BtlParamBlock::kNobody && draw_.chance(50) ? partner : RandomFight::drawCharacter(previous);
    }

    // A short press asks for another form, a long one for a fusion, both sticks for another member, and some techniques
    // change forms, too.
    Pad drawPad(const Pad &last) override
    {
        constexpr u32 kChanges[] = {kPadR3, kPadR3, kPadR3 | kPadL3, kPadL2 | kPadTriangle};
        constexpr u32 kDirections[] = {0, kPadUp, kPadDown, kPadLeft, kPadRight};
        if (draw_.chance(50))
            return RandomFight::drawPad(last);
        return draw_.chance(95) ? last : Pad(draw_.any(kChanges) | draw_.any(kDirections));
    }

    // Now and then the next blow brings in the next member, and once or twice all begins anew.
    void prepareFrame(i32) override
    {
        constexpr u32 kSeldom = 600;

        if (!draw_.below(kFrames))
            gBattleWork.flags |= BattleWork::kRestart;
        for (i32 actor = 0; actor < BtlChar_GetCount(); actor++) {
            BtlGauge &full = gauge(actor);
            if (full.health <= 0)
                continue;
            if (!draw_.below(kSeldom))
                full.health = 1;
            if (fighter(actor)->action != kActionFreeDash) // only ends when none is left
                full.ki = full.maxKi;
            full.blast = full.maxBlast;
            fighter(actor)->switchGauge = BtlChar::kFullSwitchGauge;
        }
    }

    void drawMembers(i32 side, i32 control)
    {
        const std::vector<i32> team = drawTeam(5);
        BattleSetup_SetSide(side, control, side, static_cast<i32>(team.size()), 1, 1, 0, nullptr);
        for (i32 i = 0; const i32 character : team) {
            const ItemSet items = drawItems();
            BattleSetup_SetMember(side, i++, character, drawCostume(character), draw_.between(0, 1), 13, 100.0_r,
                                  &items);
        }
    }
};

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
        rule.maximum = draw_.chance(70) ? 0 : draw_.between(1, kMost);
        rule.start = draw_.chance(70) ? 0 : draw_.between(1, kMost);
        rule.startPercent = draw_.between(1, 100);
        rule.isFrozen = draw_.chance(10);
        return rule;
    }

    void drawRules()
    {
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
    constexpr i32 kNoMusic = 0, kNoLimit = 0, kAnnouncer = 4;
    Battle_ClearWork();
    BattleSetup_SetRule(0, kModeFree, kNoMusic, kNoLimit, kAnnouncer, drawStage(), draw_.between(0, 1));
    for (const i32 side : {0, 1})
        drawMembers(side, draw_.chance(80) ? BattleSide::kHuman : BattleSide::kCpu);
    BattleSetup_Finish();
    beginPrepared();
    watch(true);
}

TEST_F(RandomRules, DISABLED_OfTeamsWhoChange)
{
    constexpr TagPlay kPlays[] = {kPlayOne, kPlayTwo, kPlayComputers, kPlayTogether};
    drawRules();
    beginTeams(draw_.any(kPlays), draw_.between(2, 5), draw_.between(2, 5));
    watch(true);
}

} // namespace
