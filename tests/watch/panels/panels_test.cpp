/*
 * Tests the picture of the battle that the game's side hands to the panels. The tests alter
 * fighters, gauges or feeds, and look() then lets the game tick once and reads the result back.
 * The last test checks the exchange beneath such a handover, Published, with a writer and a reader
 * in two threads.
 */
#include "ui/panels.h"

#include "battle/game.h"
#include "battle/replay.h"
#include "battle/work.h"
#include "core/pace.h"
#include "hud/hud.h"
#include "sys/heap.h"
#include "tests/hud/hud_scene.h"
#include "watch/panels/published.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <string>
#include <thread>

namespace {

class Panels : public HudScene {
protected:
    Panels() { PortPanels_SetBattleActive(1); }

    static PortPanelsState look()
    {
        PortPanelsState state{};
        // The tick comes before the reading, so that the state includes what the test has just
        // changed.
        PortPanels_GameTick();
        EXPECT_TRUE(PortPanels_Read(&state));
        return state;
    }

    static inline BtlChar &fighter(i32 side) { return gBtlChars->fighters[side]; }
};

TEST_F(Panels, ShowBothTeams)
{
    gauge(0).ki = 30000;
    gauge(1).health = 1234;
    fighter(0).switchTarget = 1;
    // The count kept with fighter 1 is shown as the combo of side 0, the opposite one.
    fighter(1).combo.hits = 7;
    const PortPanelsState state = look();
    EXPECT_TRUE(state.valid);
    EXPECT_EQ(state.sides[0].gauges.ki, 30000);
    EXPECT_EQ(state.sides[0].switchTarget, 1);
    EXPECT_EQ(state.sides[0].comboHits, 7);
    EXPECT_EQ(state.sides[1].members[0].health, 1234);
    EXPECT_EQ(state.sides[1].members[0].character, 5);
    EXPECT_STRNE(state.sides[0].skills[2].name, "");
    EXPECT_GT(state.sides[0].skills[2].cost, 0);
}

TEST_F(Panels, LeaveOutAFighterWithoutASensibleTeam)
{
    // Numbers just outside a sensible team, below and above. One such side makes the whole state
    // invalid, though the other is still present.
    for (const i32 members : {0, 6}) {
        fighter(0).memberCount = members;
        const PortPanelsState state = look();
        EXPECT_FALSE(state.valid);
        EXPECT_FALSE(state.sides[0].present);
        EXPECT_TRUE(state.sides[1].present);
    }
}

TEST_F(Panels, SayWhetherAReplayShowsItsGauges)
{
    constexpr i32 kCaptionOnly = 0, kEverything = 1, kNothing = 2;

    EXPECT_TRUE(look().showsGauges) << "a fight";
    // The replay is switched on before the game is set up again and the gauges are shown, so the
    // modes below are judged within a replay.
    BattleReplay_SetActive(1);
    BtlGame_Init();
    BtlGame_Reset();
    Hud_ShowAll(1);
    for (const i32 mode : {kCaptionOnly, kEverything, kNothing}) {
        Hud_SetReplayMode(mode);
        EXPECT_EQ(look().showsGauges, mode == kEverything) << mode;
    }
    BattleReplay_SetActive(0);
    BtlGame_Reset();
    Hud_ShowAll(1);
    // The gauges were switched on just before, so it is the mode alone that makes the answer no.
    Battle_GetSetup()->mode = kModeDemo;
    EXPECT_FALSE(look().showsGauges) << "a demonstration";
}

TEST_F(Panels, CutLongNamesBetweenLettersAndDropBlankOnes)
{
    // The first name has 59 letters of one byte and two of three bytes, 65 in all. It is cut to
    // 62, after a whole letter and not within the second. The next two are blank or missing and
    // come out empty.
    const std::u16string list =
        u"\uFEFF!F$1Moves\n!F&001*000" + std::u16string(59, u'a') + u"\u3042\u3042\n!F*000   \n!F@\n!F*000No";
    BtlObj *object = BtlObj_Get(fighter(0).objectId);
    // One more than the text, for the closing zero, which is copied along.
    auto *room = Heap_New<u16>(static_cast<u32>(list.size() + 1));
    std::copy(list.c_str(), list.c_str() + list.size() + 1, room);
    object->files.skillList = room;
    const PortPanelsSide side = look().sides[0];
    EXPECT_EQ(side.skills[0].name, std::string(59, 'a') + "\u3042");
    EXPECT_STREQ(side.skills[1].name, "");
    EXPECT_EQ(side.skills[1].cost, 0);
    EXPECT_STREQ(side.skills[2].name, "");
}

TEST_F(Panels, TellWhatTheDisplayShowedLast)
{
    look();
    // The count is noted after a first look, and only its growth is compared. Feeding 3 twice
    // counts as one change.
    const i32 before = look().sides[1].shown.hitChanges;
    for (const i32 hits : {3, 3})
        Port_HudFeed(kFeedHits, 1, hits, 0);
    // There are only sides 0 and 1, so this must not disturb the hits of side 1.
    Port_HudFeed(kFeedHits, 2, 99, 0);
    Port_HudFeed(kFeedTimer, 0, 42, 1);
    gPortResim = 1;
    Port_HudFeed(kFeedDamage, 1, 99, 0);
    gPortResim = 0;
    Port_HudFeed(kFeedDamage, 1, 800, 0);
    const PortPanelsState state = look();
    EXPECT_EQ(state.sides[1].shown.hits, 3);
    EXPECT_EQ(state.sides[1].shown.hitChanges, before + 1);
    EXPECT_EQ(state.sides[1].shown.damage, 800);
    EXPECT_EQ(state.timer.value, 42);

    PortPanels_SetBattleActive(0);
    EXPECT_FALSE(look().valid);
    PortPanels_SetBattleActive(1);
    // A battle that starts anew forgets what was shown before: -1 stands for no damage yet.
    EXPECT_EQ(look().sides[1].shown.damage, -1);
}

TEST(Published, ReadersNeverSeeHalfARecord)
{
    struct Record {
        // Large enough that copying takes a while, which gives reading and writing a chance to
        // overlap.
        u32 words[800];
    };
    static Published<Record> published;
    EXPECT_FALSE(published.wasPublished());
    std::thread writer([] {
        Record record;
        for (u32 value = 0; value < 20000; value++) {
            // All words of a record are equal, so a mixture of two records betrays itself by a
            // differing word.
            std::ranges::fill(record.words, value);
            published.publish(record);
        }
    });
    Record record{};
    // The reader may miss records in between, but goes on until it has seen the last value, 19999.
    // The writer is joined only after that.
    for (u32 last = 0; last < 19999;)
        if (published.read(&record)) {
            ASSERT_TRUE(std::ranges::all_of(record.words, [&](u32 word) { return word == record.words[0]; }));
            last = record.words[0];
        }
    writer.join();
}

} // namespace
