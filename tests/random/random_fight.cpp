/*
 * Draws fights from one seeded generator, draw_, and plays them with drawn presses. The
 * constructor draws the stats and gathers the characters whose files the disc has, from which
 * drawCharacter later picks. Teams, stage, costumes, items and levels are taken from draw_ one
 * after another, so changing the order of the calls changes the fight that a seed gives. Once it
 * is set up, watch() seeds draw_ anew for each frame, plays that frame and lets the FightChecks
 * look.
 */
#include "tests/random/random_fight.h"

#include "battle/fighter/stats.h"
#include "battle/sequence.h"
#include "battle/tag.h"
#include "battle/work.h"
#include "core/host_state.h"
#include "core/input/pad_record.h"
#include "core/pace.h"
#include "menus/roster.h"
#include "modes/save/save_data.h"
#include "stages/stage.h"
#include "sys/random.h"
#include "tests/disc/containers.h"
#include "tests/random/watch.h"

#include <cstdlib>
#include <filesystem>
#include <iterator>

// The other number counts only when the variable isn't set: one that is set but has no digits
// gives 0.
static u32 getNumber(const char *name, u32 otherwise)
{
    const char *number = std::getenv(name);
    return number ? static_cast<u32>(std::strtoul(number, nullptr, 10)) : otherwise;
}

// What the highest and the lowest stats are worth stands in the disc's program, which can't be drawn with the disc.
static void drawStats(Draw draw)
{
    constexpr i32 kBonuses = 4; // the first ones; a time is the last, and the others are factors

    for (BtlStatCurve &curve : gBtlStatCurve) {
        // The place in the table decides the range: were it 8 long, 0 to 3 would be bonuses, 4 to
        // 6 factors and 7 the time.
        const auto number = &curve - gBtlStatCurve;
        if (number < kBonuses)
            curve = {Real(draw.between(0, 20000)), 0.0_r, Real(draw.between(-5000, 0))};
        else if (number + 1 < std::ssize(gBtlStatCurve))
            curve = {Real(draw.between(0.5f, 2.f)), 1.0_r, Real(draw.between(0.5f, 2.f))};
        else
            curve = {Real(draw.between(0.f, 10.f)), 0.0_r, Real(draw.between(-3.f, 0.f))};
    }
}

PORT_GAME_STATE Draw RandomFight::draw_(getNumber("KLX_RANDOM_SEED", 1));

RandomFight::RandomFight()
{
    // drawStats works on a copy, so that what it draws doesn't move draw_ on.
    drawStats(draw_);
    constexpr i32 kFirstPack = 4150, kCharacters = 250;
    for (i32 character = 0; character < kCharacters; character++) {
        if (std::filesystem::exists(std::getenv("KLW_DATA") + ("/" + containerPath(kFirstPack + character))))
            characters_.push_back(character);
    }
}

i32 RandomFight::drawStage()
{
    constexpr u32 kStages = 35;
    return static_cast<i32>(draw_.below(kStages));
}

std::vector<i32> RandomFight::drawTeam(i32 most)
{
    std::vector<i32> team(1 + draw_.below(static_cast<u32>(most)));
    i32 previous = -1;
    // The one before is handed on for overrides that care; the one here ignores it, so a team may
    // have the same character twice.
    for (i32 &character : team)
        character = previous = drawCharacter(previous);
    return team;
}

i32 RandomFight::drawCostume(i32 character)
{
    return draw_.between(0, ChrTbl_WrapCostume(character, nullptr) - 1);
}

ItemSet RandomFight::drawItems()
{
    ItemSet set{};
    for (u16 &item : set.items)
        item = draw_.chance(60) ? 0 : static_cast<u16>(draw_.between(1, SaveData::kItems));
    return set;
}

void RandomFight::beginTeams(TagPlay play, i32 left, i32 right)
{
    constexpr i32 kNoLimit = 4, kMusic = 2;
    ASSERT_TRUE(Port_TagStartOffline(play, left, right, kNoLimit, 1, 1, 0));
    i32 character = -1;
    // Each choice moves the draft on to the next seat, and a negative seat ends it.
    for (i32 seat = Port_TagDraftSeat(); seat >= 0; seat = Port_TagDraftSeat()) {
        character = drawCharacter(character);
        Port_TagChoiceItems(character, drawCostume(character), drawItems().items);
    }
    TagBattle_SetArena(drawStage(), kMusic);
    // A failed assertion leaves only this function. The test goes on to watch(), whose loop then
    // stops before its first frame.
    ASSERT_TRUE(TagBattle_ConfigureLocal());
    beginPrepared();
}

i32 RandomFight::beginPrepared()
{
    constexpr i32 kHighestLevel = 29;
    for (i32 actor = 0; actor < TagBattle_Count(); actor++) {
        for (BattleSetupMember &member : BattleSide_Get(actor)->members) {
            member.cpuLevel = draw_.between(0, kHighestLevel);
            // His items were handed over in beginTeams, and a second draw would replace them.
            if (TagBattle_Active()) // who has chosen his items
                continue;
            member.items = drawItems();
            BtlMember_ApplyItems(&member);
            BtlMember_ClampBonus(&member, 0);
        }
    }
    // Comes last, since the fight must begin with the levels and items set above.
    return PlayedFight::beginPrepared();
}

void RandomFight::watch(bool presses, i32 frames)
{
    FightCheck::forgetAll();
    const u32 luck = drawLuck();
    Pad pads[2];
    for (i32 frame = 0; frame < frames && !HasFatalFailure(); frame++) {
        frame_ = frame;
        draw_ = Draw(luck + static_cast<u32>(frame)); // the same, whatever has happened before
        for (Pad &pad : pads)
            pad = presses ? drawPad(pad) : Pad();
        prepareFrame(frame);
        if (play(1, pads[0], pads[1]))
            return;
        const bool isPaused = gBattleWork.flags & BattleWork::kPaused;
        if (BtlSeq_IsFighting() && BtlStage_IsReady() && !isPaused && !gPortResim) // else they wait for another stage
            FightCheck::lookAtAll();
    }
}

i32 RandomFight::drawCharacter(i32)
{
    return draw_.any(characters_);
}

PlayedFight::Pad RandomFight::drawPad(const Pad &last)
{
    constexpr u32 kButtons = 0xFFFF & ~u32{kPadStart | kPadSelect};
    // A press mostly stays as it was, for some ten frames on average at 90 in 100.
    if (draw_.chance(90))
        return last;
    // Each draw can only keep bits that the one inside it has left, so that few buttons are held
    // together.
    Pad pad(draw_.chance(30) ? 0 : draw_.flags(draw_.flags(draw_.flags(kButtons))));
    if (draw_.chance(60)) {
        pad.x = draw_.between(-1.f, 1.f);
        pad.y = draw_.between(-1.f, 1.f);
    }
    return pad;
}

// The same fighters on the same stage, but everything else comes differently.
u32 RandomFight::drawLuck()
{
    constexpr u32 kDiscs = 1000;
    const u32 luck = getNumber("KLX_RANDOM_LUCK", 0);
    for (u32 i = 0; i < luck; i++)
        Rand_Next();
    // Each pair of seed and luck has 3600 numbers of its own: seed 7 with luck 2 begins at 2007 *
    // 3600 = 7225200, and seed 8 follows at 7228800. This holds for seeds below 1000 and no more
    // than kFrames frames.
    return (luck * kDiscs + getNumber("KLX_RANDOM_SEED", 1)) * kFrames;
}
