// The model of a tag-team room, which every member computes for himself.
#include "peer/tag/room.h"

#include <gtest/gtest.h>

#include <cstring>
#include <vector>

namespace {

constexpr u32 kHost = 7, kGuest = 9;
constexpr u64 kFingerprint = 0x1122334455667788;

// Each test starts with a fresh room for two against two, with the host in seat 0. The functions
// are called directly, without a service or a line.
class Room : public testing::Test {
protected:
    Room() { Tt_Open(&room, kHost, "Anna\n", 2, kFingerprint); }

    std::vector<u32> teams() const
    {
        std::vector<u32> found;
        for (i32 i = 0; i < room.seatCount; i++)
            found.push_back(room.seats[i].team);
        return found;
    }

    // Whoever refuses must leave the room as it was.
    void expectRefusal(TtResult expected, auto action)
    {
        // The whole struct is compared, so a refusal that only changed the epoch would fail as
        // well.
        const TtRoom before = room;
        EXPECT_EQ(action(), expected);
        EXPECT_EQ(std::memcmp(&before, &room, sizeof room), 0);
    }

    // Every call reads room.epoch anew, because an old epoch is refused as stale. ASSERT_EQ leaves
    // only this function, so a test goes on after a failure here.
    void fillAndSelect()
    {
        ASSERT_EQ(Tt_FillCPU(&room, kHost, room.epoch, 3), kTtAccepted);
        ASSERT_EQ(Tt_BeginSelect(&room, kHost, room.epoch), kTtAccepted);
    }

    TtRoom room;
};

TEST_F(Room, OpensForTeamsOfTwoToFive)
{
    EXPECT_EQ(room.seatCount, 4);
    // The line feed at the end of the host's name has become a question mark.
    EXPECT_STREQ(room.seats[0].name, "Anna?");
    // One below and one above the sizes allowed. A refused opening leaves no room, although the
    // fixture had opened one.
    for (const i32 size : {1, 6}) {
        Tt_Open(&room, kHost, "Anna", size, 0);
        EXPECT_EQ(room.phase, kRoomNone);
    }
}

TEST_F(Room, TeamsOfUnevenSizeKeepTheFirstTwoSeatsApart)
{
    ASSERT_EQ(Tt_SetTeams(&room, kHost, room.epoch, 3, 2), kTtAccepted);
    // The first seat of each team comes first, then the rest of team 0, then the rest of team 1: 3
    // and 2 give 0 1, then 0 0, then 1.
    EXPECT_EQ(teams(), (std::vector<u32>{0, 1, 0, 0, 1}));
    ASSERT_EQ(Tt_SetTeams(&room, kHost, room.epoch, 1, 3), kTtAccepted);
    EXPECT_EQ(teams(), (std::vector<u32>{0, 1, 1, 1}));
}

TEST_F(Room, TheComputersFightersAreNamedByTheirTeams)
{
    ASSERT_EQ(Tt_FillCPU(&room, kHost, room.epoch, 3), kTtAccepted);
    ASSERT_EQ(Tt_SetTeams(&room, kHost, room.epoch, 3, 1), kTtAccepted);
    // The number is the seat's index plus one, not the place within the team: seat 3 holds the
    // third fighter of team 0 and is called 4.
    EXPECT_STREQ(room.seats[3].name, "CPU Blue 4");
    // The host and the computer's fighter change places, and the one who comes to seat 0 takes the
    // name of that seat.
    ASSERT_EQ(Tt_MovePlayer(&room, kHost, room.epoch, 0, 1), kTtAccepted);
    EXPECT_STREQ(room.seats[0].name, "CPU Blue 1");
}

TEST_F(Room, AGuestTakesTheComputersSeatAndKeepsItWhenTeamsShrink)
{
    ASSERT_EQ(Tt_SetTeams(&room, kHost, room.epoch, 5, 5), kTtAccepted);
    ASSERT_EQ(Tt_FillCPU(&room, kHost, room.epoch, 1), kTtAccepted);
    ASSERT_EQ(Tt_Join(&room, kGuest, "Ben", kFingerprint), kTtAccepted);
    EXPECT_EQ(Tt_Seat(&room, kGuest), 1);
    ASSERT_EQ(Tt_MovePlayer(&room, kHost, room.epoch, 1, 4), kTtAccepted);
    // With five in each team, seats 2 to 5 belong to team 0, so the guest has changed his team by
    // moving from seat 1.
    EXPECT_EQ(room.seats[4].team, 0u);
    // Two against two leaves seats 0 to 3, and the guest sits in seat 4. The change has to wait,
    // as it would cost him his place.
    expectRefusal(kTtWaiting, [&] { return Tt_SetTeams(&room, kHost, room.epoch, 2, 2); });
    expectRefusal(kTtMismatch, [&] { return Tt_Join(&room, 10, "Cleo", kFingerprint + 1); });
    expectRefusal(kTtNotAllowed, [&] { return Tt_SetTeams(&room, kGuest, room.epoch, 5, 5); });
    expectRefusal(kTtStale, [&] { return Tt_SetTeams(&room, kHost, room.epoch - 1, 5, 5); });
}

TEST_F(Room, FightersAreChosenInTheOrderOfEachTeam)
{
    fillAndSelect();
    const auto choose = [&](i32 seat, i32 character) {
        return Tt_ChooseSeat(&room, kHost, room.epoch, seat, character, 0);
    };
    // Seat 2 is the second of team 0 and has to wait for seat 0. The teams don't wait for each
    // other: seat 1 chooses before seat 0 below.
    expectRefusal(kTtNotYourTurn, [&] { return choose(2, 5); });
    expectRefusal(kTtWaiting, [&] { return choose(0, -1); });
    expectRefusal(kTtInvalid, [&] { return choose(0, 512); });
    EXPECT_EQ(choose(1, 5), kTtAccepted);
    EXPECT_EQ(choose(0, 0), kTtAccepted);
    EXPECT_EQ(choose(2, 5), kTtAccepted);
    // -1 takes a choice back, which is why loading has to wait again until seat 2 has chosen.
    // Above, the same -1 was refused because seat 0 had nothing to take back.
    EXPECT_EQ(choose(2, -1), kTtAccepted);
    expectRefusal(kTtWaiting, [&] { return Tt_BeginLoad(&room, kHost, room.epoch, 1); });
    EXPECT_EQ(choose(2, 5), kTtAccepted);
    EXPECT_EQ(choose(3, 5), kTtAccepted);
    EXPECT_EQ(Tt_BeginLoad(&room, kHost, room.epoch, 1), kTtAccepted);
}

TEST_F(Room, EmptySeatsMoveToTheEndForABattleOnly)
{
    ASSERT_EQ(Tt_SetTeams(&room, kHost, room.epoch, 3, 3), kTtAccepted);
    ASSERT_EQ(Tt_Join(&room, kGuest, "Ben", kFingerprint), kTtAccepted);
    ASSERT_EQ(Tt_MovePlayer(&room, kHost, room.epoch, 1, 4), kTtAccepted);
    ASSERT_EQ(Tt_BeginSelect(&room, kHost, room.epoch), kTtAccepted);
    // The guest moved to seat 4, but seats 1 to 3 were empty, so he moves up behind the host and
    // keeps his team.
    EXPECT_EQ(Tt_Seat(&room, kGuest), 1);
    EXPECT_EQ(room.seats[1].team, 1u);

    // Whoever leaves now ends the choice, and the others are back in their places.
    ASSERT_EQ(Tt_Leave(&room, kGuest), kTtAccepted);
    EXPECT_EQ(room.phase, kRoomOpen);
    EXPECT_EQ(teams(), (std::vector<u32>{0, 1, 0, 0, 1, 1}));
}

TEST_F(Room, PlacesInTheLobbyStayDifferentWhenSomebodyLeavesWhileTheOthersLoad)
{
    ASSERT_EQ(Tt_Join(&room, kGuest, "Ben", kFingerprint), kTtAccepted);
    ASSERT_EQ(Tt_MovePlayer(&room, kHost, room.epoch, 1, 3), kTtAccepted);
    ASSERT_EQ(Tt_BeginSelect(&room, kHost, room.epoch), kTtAccepted);
    ASSERT_EQ(Tt_ChooseSeat(&room, kHost, room.epoch, 0, 0, 0), kTtAccepted);
    ASSERT_EQ(Tt_ChooseSeat(&room, kGuest, room.epoch, 1, 5, 0), kTtAccepted);
    ASSERT_EQ(Tt_BeginLoad(&room, kHost, room.epoch, 1), kTtAccepted);
    ASSERT_EQ(Tt_Leave(&room, kGuest), kTtAccepted);
    EXPECT_EQ(room.phase, kRoomEnded);
    u32 places = 0;
    // Each place sets its own bit: 0 to 3 give 1, 2, 4 and 8, together 0xF. If two seats had the
    // same place, a bit would be missing.
    for (i32 i = 0; i < room.seatCount; i++)
        places |= 1 << room.seats[i].lobbyIndex;
    EXPECT_EQ(places, 0xFu);
}

TEST_F(Room, RulesAreCheckedAndHashedAlikeEverywhere)
{
    TtOptions options;
    Tt_OptionsDefault(&options);
    options.named[7] = 4;
    expectRefusal(kTtInvalid, [&] { return Tt_SetOptions(&room, kHost, room.epoch, &options); });
    options.named[7] = 10;
    ASSERT_EQ(Tt_SetOptions(&room, kHost, room.epoch, &options), kTtAccepted);
    // A fixed number, because members compute the hash for themselves and must agree. Comparing
    // two results of the same program would not show that the hash had changed.
    EXPECT_EQ(room.optionsHash, 0xFCD89C2Fu);

    fillAndSelect();
    const u16 items[kTtItems] = {300};
    ASSERT_EQ(Tt_ChooseItems(&room, kHost, room.epoch, 0, 0, 0, items), kTtAccepted);
    // Items count in the same hash, so choosing them changes it.
    EXPECT_EQ(room.optionsHash, 0x503529E8u);

    options.version = 2;
    EXPECT_FALSE(Tt_OptionsValid(&options)) << "combat words are missing";
    std::ranges::fill(options.combat, TagCombat::kUsual);
    EXPECT_TRUE(Tt_OptionsValid(&options));
}

TEST_F(Room, TheBattleHasADigest)
{
    fillAndSelect();
    EXPECT_EQ(Tt_LoadDigest(&room), 0xE747C92BD53F750Au);
}

TEST(RoomOptions, AreFoundByTheKeysOfTheirSettings)
{
    // A key must match to its end: "tag_hp11_scales" has a letter too many and "tag_hp11" lacks
    // its setting, so both give -1 like a number that has no such setting.
    const std::pair<const char *, i32> kKeys[] = {
        {"tag_off_custom", 0},   {"tag_revive_opacity", 12}, {"tag_hp11_scale", 13},
        {"tag_hp25_freeze", 62}, {"tag_hp31_scale", -1},     {"tag_hp16_scale", -1},
        {"tag_hp11_scales", -1}, {"tag_hp11", -1},           {"tag_combat11", -1},
    };
    for (const auto &[key, index] : kKeys)
        EXPECT_EQ(Tt_OptionIndex(key), index) << key;
}

} // namespace
