/*
 * Drives the queue through which fighters ask for another character. An update makes the next
 * request current, the loader's steps mark it taken and loaded, and its own fighter sets it done,
 * after which an update lets it go. Time stands still while a request is current, and random
 * numbers stand still with it. The last test lets the pool send its next member.
 */
#include "battle/fighter/change.h"

#include "battle/fighter/util.h"
#include "battle/work.h"
#include "tests/battle/two_fighters.h"

namespace {

class FighterChange : public TwoFighters {
protected:
    static i32 request(i32 actor, i32 character)
    {
        return BtlChange_TryRequestChara(actor, character, 0, 0, character, character, character);
    }
};

TEST_F(FighterChange, RequestsAreServedOneAfterTheOther)
{
    i32 waiting = 0;
    // Fills the queue until it refuses, the two fighters taking turns. The character is the
    // running number, so the order can be checked below.
    while (request(waiting & 1, waiting))
        waiting++;
    EXPECT_GE(waiting, 20); // ten fighters may ask for two each

    for (i32 i = 0; i < waiting; i++) {
        BtlChange_Update();
        ASSERT_EQ(BtlChange_GetPlayer(), i & 1);
        ASSERT_EQ(gBtlChars->change.current->args[0], i);
        BtlChange_SetDone(i & 1);
        BtlChange_Update();
    }
    BtlChange_Update();
    EXPECT_EQ(BtlChange_GetPlayer(), -1);
    EXPECT_FALSE(BtlChars_IsTimeStopped());
}

TEST_F(FighterChange, OnlyItsFighterMovesAChangeOn)
{
    request(1, 5);
    BtlChange_Update();
    BtlChange_SetTaken();
    EXPECT_FALSE(BtlChange_IsLoadedFor(1));
    BtlChange_SetLoaded();
    EXPECT_TRUE(BtlChange_IsLoadedFor(1));
    EXPECT_FALSE(BtlChange_IsLoadedFor(0));
    // The other fighter can't end it: the change still belongs to fighter 1 after the update.
    BtlChange_SetDone(0);
    BtlChange_Update();
    EXPECT_EQ(BtlChange_GetPlayer(), 1);
}

// Nobody else waits for what he has left behind.
TEST_F(FighterChange, EndsWithTheActionThatAskedForIt)
{
    request(0, 1);
    request(0, 2);
    request(1, 3);
    request(0, 4);
    BtlChange_Update();
    // Drops the current request of fighter 0 and those he has waiting, so the 3 of fighter 1 comes
    // next.
    BtlChange_Abandon(0);
    BtlChange_Update();
    BtlChange_Update();
    EXPECT_EQ(gBtlChars->change.current->args[0], 3);

    BtlChange_SetTaken();
    BtlChange_Abandon(0);
    EXPECT_FALSE(BtlChange_IsAbandoned());
    BtlChange_Abandon(1);
    EXPECT_TRUE(BtlChange_IsAbandoned()); // the loader knows how to end it
    BtlChange_SetDone(1);
    BtlChange_Update();
    BtlChange_Update();
    EXPECT_FALSE(BtlChars_IsTimeStopped());
    EXPECT_FALSE(BtlChange_IsAbandoned());
}

TEST_F(FighterChange, RandomNumbersWaitWithTheBattle)
{
    EXPECT_EQ(BtlChar_Rand(), 4096);
    request(0, 5);
    BtlChange_Update();
    // Only fighter 0 has asked, but both count as loading.
    EXPECT_TRUE(TagBattle_IsActorLoading(0) && TagBattle_IsActorLoading(1));

    const i32 next = BtlChar_Rand();
    // 4096 * 714026 = 2924650496 no longer fits into 32 signed bits, hence the `u64`. The
    // remainder is 119898.
    EXPECT_EQ(next, i32((u64{4096} * 714025 + 4096) % 150889));
    EXPECT_EQ(BtlChar_Rand(), next);
    BtlChange_SetDone(0);
    BtlChange_Update();
    BtlChange_Update();
    // The first call after the stop still gives the number seen during it; only the one after that
    // moves on.
    EXPECT_EQ(BtlChar_Rand(), next);
    EXPECT_NE(BtlChar_Rand(), next);
}

TEST_F(FighterChange, ThePoolSendsItsNextMember)
{
    BattlePool *pool = Battle_GetPool();
    pool->count = 2;
    pool->members[1].character = 7;
    pool->members[1].startHealth = 100.0_r;

    BtlColl_NextPoolMember(fighter); // only the opponent has a pool
    EXPECT_EQ(pool->index, 0);
    BtlColl_NextPoolMember(other);
    EXPECT_EQ(pool->index, 1);
    EXPECT_EQ(other->members[1].character, 7);
    EXPECT_EQ(other->memberCount, 2);
    // Two members, so index 1 is the last and another call changes nothing.
    BtlColl_NextPoolMember(other);
    EXPECT_EQ(pool->index, 1);
}

} // namespace
