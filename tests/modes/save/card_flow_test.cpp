// The dialogues around the memory card, as a player goes through them.
#include "modes/save/card_flow.h"

#include "battle/replay.h"
#include "battle/work.h"
#include "core/settings.h"
#include "main/game_main.h"
#include "main/progress.h"
#include "modes/save/save_data.h"
#include "sys/dma.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/dialog.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <cstring>
#include <sys/resource.h>

namespace {

// The pages that these tests meet, as lines of the dialog's texts.
enum Page : i32 {
    kAskRestart = 3,
    kAskLoad = 4,
    kAskUnsaved = 8,
    kAskCreate = 9,
    kAskSave = 13,
    kAskOverwrite = 14,
    kSaved = 17,
    kSavingFailed = 18,
    kAskStopSaving = 19,
    kLoaded = 21,
    kAskStopLoading = 23,
    kDamaged = 30,
    kDamagedReplay = 59,
};

constexpr i32 kYes = 0, kNo = 1; // places of the cursor

// Each test gets a folder of its own as the memory card. The flows run frame by frame, and a test
// steers them by the page that waits for an answer. How a flow ended arrives through callbacks in
// sResult.
class CardFlows : public testing::Test {
protected:
    CardFlows()
    {
        setenv("KLW_GS", "none", 1);
        setenv("KLW_SAVES", saves.path().c_str(), 1);
        // A write beyond the file size limit raises this signal, which by default ends the
        // process. Ignored, it lets the write fail with an error that the program can handle.
        std::signal(SIGXFSZ, SIG_IGN);
        Game_Init();
        const Bytes dialog = writeDialogArchive(cardMessages());
        // The dialog keeps working on the archive after this constructor, while the local bytes
        // are gone at its end, so they are copied to the heap.
        void *archive = Heap_Alloc(static_cast<i32>(dialog.size()), 64, 0, kHeapAnyRegion);
        std::memcpy(archive, dialog.data(), dialog.size());
        Dialog_Init(archive, nullptr, 0);
        McFlow_Init(1);
        McFlow_SetDoneCb(kFlowDone, finish<1>, nullptr);
        McFlow_SetDoneCb(kFlowFailed, finish<2>, nullptr);
    }

    // The callback is a plain function and gets no data here, so the result is built into it: 1
    // for done, 2 for failed and, in the replay tests, 3 for refused.
    template <i32 result>
    static void finish(void *, u32)
    {
        sResult = result;
    }

    // Returns 0 once the flow is over.
    static i32 frame(u32 pressed = 0)
    {
        Dma_ResetBuffers();
        gPad[0].gamePressed = gPad[0].gameRepeat = pressed;
        return McFlow_Update();
    }

    // Runs until a page waits for the player, or to the end. Returns the page, or 0.
    static i32 runToPage()
    {
        constexpr i32 kLongest = 1000;
        for (i32 frames = 0; frames < kLongest; frames++) {
            if (!frame())
                return 0;
            const i32 page = gDialog->message;
            // A page with choices waits for the player. These three have none but still need a
            // confirmation, so they are named. Other pages are passed over until the flow goes on
            // by itself.
            const bool waits = gDialog->choices || page == kDamaged || page == kDamagedReplay || page == kSavingFailed;
            if (Dialog_IsOpen() && waits)
                return gDialog->message;
        }
        // Reaching this point means the flow neither ended nor asked. The -1 matches no page, so
        // the caller's own check fails as well.
        ADD_FAILURE() << "page " << gDialog->message << " stays";
        return -1;
    }

    static i32 start(McFlowKind kind)
    {
        // Cleared first, so that the result of an earlier flow can't pass for this one's.
        sResult = 0;
        McFlow_Start(kind);
        return runToPage();
    }
    static i32 confirm()
    {
        frame(kGameCross);
        return runToPage();
    }
    // There are two answers, so one press of Left reaches the other from either side. No frame is
    // spent when the cursor is already there.
    static void moveTo(i32 answer)
    {
        if (gDialog->cursor != answer)
            frame(kGameLeft);
    }
    // Unlike no(), this lets 13 frames pass after the press before it looks for the next page.
    static i32 yes()
    {
        moveTo(kYes);
        frame(kGameCross);
        for (i32 i = 0; i < 13; i++)
            frame();
        return runToPage();
    }
    static i32 no()
    {
        moveTo(kNo);
        return confirm();
    }

    std::string read() const { return saves.read(kFile); }
    static bool succeeded() { return sResult == 1; }
    static bool failed() { return sResult == 2; }

    // No file can grow beyond the limit: to the program that is a full disk.
    static void setDiskSize(rlim_t size)
    {
        // Only the soft limit changes. With the hard limit open, a later call may raise it again.
        // The limit holds for the whole process, so a test that lowers it has to lift it before it
        // ends.
        const rlimit limit = {size, RLIM_INFINITY};
        setrlimit(RLIMIT_FSIZE, &limit);
    }

    static constexpr char kFile[] = "card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5";
    static inline i32 sResult;
    // Built before the constructor's body runs, so the path already exists when it is put into the
    // environment.
    TestFolder saves;
};

TEST_F(CardFlows, ANewGameWritesASaveThatTheNextStartLoads)
{
    // Nothing is on the card yet: no page comes up, and the progress isn't marked as loaded.
    EXPECT_EQ(start(kFlowBootLoad), 0);
    EXPECT_FALSE(gProgress->flags & ProgressRecord::kSaveLoaded);
    EXPECT_EQ(start(kFlowNewSave), 0);
    EXPECT_TRUE(succeeded());

    gSaveData->money = 777;
    EXPECT_EQ(start(kFlowSave), 0);
    EXPECT_TRUE(succeeded());
    // Wipes the money, so that 777 can come back only from the file.
    Save_SetDefaults(gSaveData);
    EXPECT_EQ(start(kFlowBootLoad), 0);
    EXPECT_TRUE(succeeded());
    EXPECT_TRUE(gProgress->flags & ProgressRecord::kSaveLoaded);
    EXPECT_EQ(gSaveData->money, 777);
}

TEST_F(CardFlows, WithPagesThePlayerDecidesAndWaits)
{
    // Turns on the questions that the flows otherwise skip.
    Port_SettingSave("save_quick", 0);
    EXPECT_EQ(start(kFlowNewSave), kAskCreate);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());

    gSaveData->money = 5;
    EXPECT_EQ(start(kFlowSaveOptions), 32);
    EXPECT_EQ(yes(), kAskOverwrite);
    gSaveData->money = 6; // changes while the question stands are saved, too
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());

    // A value that isn't in the file, so the load must bring back the 6 that was set while the
    // question stood.
    gSaveData->money = 7;
    EXPECT_EQ(start(kFlowLoad), kAskLoad);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());
    EXPECT_EQ(gSaveData->money, 6);

    EXPECT_EQ(start(kFlowSave), kAskSave);
    // No leads to the question whether to stop, and No there leads back. Only Yes to stopping ends
    // the flow, and that counts as failed.
    EXPECT_EQ(no(), kAskStopSaving);
    EXPECT_EQ(no(), kAskSave);
    EXPECT_EQ(no(), kAskStopSaving);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(failed());
}

TEST_F(CardFlows, ADamagedSaveIsReportedAndKept)
{
    start(kFlowNewSave);
    std::string save = read();
    // Two neighbouring bytes, because they count towards different checksum words, and a record is
    // refused only when both words are wrong.
    save[5000] ^= 1;
    save[5001] ^= 1;
    saves.write(kFile, save);
    gSaveData->money = 1;
    EXPECT_EQ(start(kFlowBootLoad), kDamaged);
    EXPECT_EQ(confirm(), kAskStopLoading);
    EXPECT_EQ(yes(), 0);
    // Giving up the load at the start counts as done, not failed, so the game can go on. The money
    // and the flag show that nothing was taken from the damaged file.
    EXPECT_TRUE(succeeded());
    EXPECT_EQ(gSaveData->money, 1);
    EXPECT_FALSE(gProgress->flags & ProgressRecord::kSaveLoaded);

    // After the damaged load, saving asks even though save_quick is untouched. The file must stay
    // as it is until the overwriting is confirmed, and after that saving is silent again.
    EXPECT_EQ(start(kFlowSave), kAskSave);
    EXPECT_EQ(yes(), kAskOverwrite);
    EXPECT_EQ(read(), save);
    EXPECT_EQ(yes(), 0);
    EXPECT_NE(read(), save);
    EXPECT_EQ(start(kFlowSave), 0);
}

TEST_F(CardFlows, AFullDiskLosesNeitherTheSaveNorTheProgress)
{
    start(kFlowNewSave);
    gSaveData->money = 10;
    start(kFlowSave);
    const std::string save = read();
    gSaveData->money = 20;
    // Has to lie below the size of the save, or the writes would succeed.
    setDiskSize(16'000);
    // Ten failures in a row show that a failed attempt leaves nothing behind that changes the next
    // one.
    for (i32 attempt = 0; attempt < 10; attempt++) {
        EXPECT_EQ(start(kFlowSave), kSavingFailed);
        EXPECT_EQ(confirm(), kAskStopSaving);
        EXPECT_EQ(yes(), 0);
        EXPECT_TRUE(failed());
    }

    EXPECT_EQ(start(kFlowNewSave), kAskOverwrite);
    EXPECT_EQ(yes(), kSavingFailed);
    // Yes has already set up the new game in memory when the write fails. No to going on unsaved
    // ends the flow as failed and brings back the old progress, 20, and the file was never
    // touched.
    EXPECT_EQ(gSaveData->money, 0);
    EXPECT_EQ(confirm(), kAskUnsaved);
    EXPECT_EQ(no(), 0);
    EXPECT_TRUE(failed());
    EXPECT_EQ(gSaveData->money, 20);
    EXPECT_EQ(read(), save);

    // With room again, the same progress saves without questions, so the failures didn't put the
    // flow into the asking state.
    setDiskSize(RLIM_INFINITY);
    EXPECT_EQ(start(kFlowSave), 0);
    EXPECT_TRUE(succeeded());
    EXPECT_NE(read(), save);
}

TEST_F(CardFlows, ASaveThatThePlayerKeepsIsNotOverwrittenLater)
{
    start(kFlowNewSave);
    gSaveData->money = 10;
    start(kFlowSave);
    const std::string save = read();
    // Set by hand, as if the save had been loaded, which makes a new game ask first whether to
    // restart.
    gProgress->flags |= ProgressRecord::kSaveLoaded;
    EXPECT_EQ(start(kFlowNewSave), kAskRestart);
    EXPECT_EQ(yes(), kAskCreate);
    EXPECT_EQ(yes(), kAskOverwrite);
    // Refusing to overwrite leads to the question about playing unsaved. Yes goes on with a new
    // game, so the flow succeeds with the money at 0 and the old file in place.
    EXPECT_EQ(no(), kAskUnsaved);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());
    EXPECT_EQ(gSaveData->money, 0);

    // The kept file belongs to other progress now, so a later save asks again instead of writing
    // silently.
    EXPECT_EQ(start(kFlowSave), kAskSave);
    EXPECT_EQ(yes(), kAskOverwrite);
    EXPECT_EQ(no(), kAskStopSaving);
    EXPECT_EQ(yes(), 0);
    EXPECT_EQ(read(), save);
}

// What the player has reached may be whole all the same.
TEST_F(CardFlows, ASaveWithoutItsIconsIsNotReplacedUnasked)
{
    start(kFlowNewSave);
    const std::string save = read();
    for (const i32 quick : {1, 0}) {
        Port_SettingSave("save_quick", quick);
        for (const std::string lost : {"icon.sys", "qxrsm.ico"}) {
            SCOPED_TRACE(lost);
            const std::string path = "card1/BASLUS-58203QXRA5/" + lost;
            // Only a side file goes. The file with the progress stays whole, so the flow must not
            // treat the card as empty.
            std::filesystem::remove(saves / path);
            // Differs from what is saved, so an unasked write would change the file.
            gSaveData->money = 30;
            // Quick mode skips the question about creating, but not the one about overwriting.
            EXPECT_EQ(start(kFlowNewSave), quick ? kAskOverwrite : kAskCreate);
            if (!quick) {
                EXPECT_EQ(yes(), kAskOverwrite);
            }
            EXPECT_EQ(no(), kAskUnsaved);
            EXPECT_EQ(no(), 0);
            EXPECT_TRUE(failed());
            EXPECT_EQ(read(), save);

            // To go on with this progress completes the save.
            start(kFlowSave);
            if (!quick) {
                EXPECT_EQ(yes(), kAskOverwrite);
                EXPECT_EQ(yes(), 0);
            }
            EXPECT_TRUE(succeeded());
            EXPECT_TRUE(saves.has(path));
            // Puts the first content back, since the save just made holds other money and the next
            // round compares with it.
            saves.write(kFile, save);
        }
    }
}

TEST_F(CardFlows, AFolderWithoutItsFilesIsDamage)
{
    // Writing an empty file creates the folder too, so the card has a save folder without the data
    // file. Declining to stop leads back to the same report.
    saves.write("card1/BASLUS-58203QXRA5/icon.sys", "");
    EXPECT_EQ(start(kFlowBootLoad), kDamaged);
    EXPECT_EQ(confirm(), kAskStopLoading);
    EXPECT_EQ(no(), kDamaged);
}

// Adds a recorded battle of two against one, with different characters so that the list of
// fighters can be checked place by place.
class Replays : public CardFlows {
protected:
    Replays()
    {
        BattleSetup_Clear();
        BattleSetup *setup = Battle_GetSetup();
        setup->sides[0].memberCount = 2;
        setup->sides[0].members[0].character = 5;
        setup->sides[0].members[1].character = 6;
        setup->sides[1].memberCount = 1;
        setup->sides[1].members[0].character = 10;
        remember(setup);
    }

    // Records the setup and then starts the flows afresh. The callbacks are registered again after
    // that, this time for each replay kind and with a third outcome for a refusal.
    static void remember(const BattleSetup *setup)
    {
        BattleReplay_Begin(setup);
        McFlow_Term();
        McFlow_Init(1);
        for (i32 kind = kFlowReplaySave; kind < kFlowKinds; kind++) {
            McFlow_SetModeCb(kind, kFlowDone, finish<1>, nullptr);
            McFlow_SetModeCb(kind, kFlowFailed, finish<2>, nullptr);
            McFlow_SetModeCb(kind, kFlowRefused, finish<3>, nullptr);
        }
    }

    static bool refused() { return sResult == 3; }
    static i32 used(i32 slot) { return gProgress->replays[slot].flags; }

    static constexpr char kLastSlot[] = "card1/BASLUS-58203QXRA5R06/BASLUS-58203QXRA5R06";
};

TEST_F(Replays, AreListedByWhoFought)
{
    // Slots count from 0 and the folder name uses that number, R06, while the title shown to the
    // player counts from 1.
    McFlow_SetSlot(6);
    EXPECT_EQ(start(kFlowReplaySave), 47);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());
    EXPECT_TRUE(used(6));
    EXPECT_EQ(saves.read(kLastSlot).size(), 109568);
    // The title ends in a wide 7.
    EXPECT_STREQ(saves.read("card1/BASLUS-58203QXRA5R06/icon.sys").c_str() + 192 + 42, "\x82\x56");

    // A folder with nothing but an empty icon.sys: the scan must count slot 2 as used, yet list no
    // fighters for it.
    saves.write("card1/BASLUS-58203QXRA5R02/icon.sys", "");
    EXPECT_EQ(start(kFlowReplayScan), 0);
    EXPECT_TRUE(succeeded());
    for (i32 slot = 0; slot < 7; slot++)
        EXPECT_EQ(used(slot), slot == 2 || slot == 6) << slot;
    const ReplaySlot &last = gProgress->replays[6];
    // Side 0 had two members, 5 and 6, so its third place is marked empty.
    EXPECT_EQ(last.fighters[0][1], 6);
    EXPECT_EQ(last.fighters[0][2], ReplaySlot::kNoFighter);
    EXPECT_EQ(last.fighters[1][0], 10);
    EXPECT_EQ(gProgress->replays[2].fighters[0][0], ReplaySlot::kNoFighter);
}

TEST_F(Replays, OneOfAnotherKindIsNotPlayed)
{
    BattleSetup *setup = Battle_GetSetup();
    // Raised before recording, so the replay is undamaged but carries a version that the load
    // refuses with the same page as damage.
    setup->version++;
    remember(setup);
    start(kFlowReplaySave);
    yes();
    EXPECT_EQ(start(kFlowReplayLoad), 54);
    EXPECT_EQ(yes(), 59);
}

TEST_F(Replays, ADamagedReplayIsNotPlayed)
{
    McFlow_SetSlot(6);
    start(kFlowReplaySave);
    yes();
    // Loads the replay untouched first, so that the refusal below can only come from the changed
    // bytes.
    EXPECT_EQ(start(kFlowReplayLoad), 54);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());

    std::string file = saves.read(kLastSlot);
    // Neighbouring bytes again, so that both checksum words go wrong.
    file[100'000] ^= 4;
    file[100'001] ^= 4;
    saves.write(kLastSlot, file);
    start(kFlowReplayLoad);
    EXPECT_EQ(yes(), 59);
    // Giving up after damage ends as failed, whereas declining the first question ends as refused.
    // Callers get a different callback for each.
    EXPECT_EQ(confirm(), kAskStopLoading);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(failed());
    EXPECT_EQ(start(kFlowReplayLoad), 54);
    EXPECT_EQ(no(), 0);
    EXPECT_TRUE(refused());
    EXPECT_EQ(start(kFlowReplayAsk), 61);
    EXPECT_EQ(yes(), 0);
    EXPECT_TRUE(succeeded());
}

TEST_F(CardFlows, ACursorOnYesStaysThereUnlessSomethingCouldBeLost)
{
    start(kFlowNewSave);
    Port_SettingSave("save_quick", 0);
    gProgress->flags |= ProgressRecord::kSaveLoaded;
    EXPECT_EQ(start(kFlowNewSave), kAskRestart);
    EXPECT_EQ(gDialog->cursor, kNo);
    // yes() leaves the cursor on Yes, and the harmless question about creating keeps it there.
    // Overwriting could lose a save, so that page puts it back on No.
    EXPECT_EQ(yes(), kAskCreate);
    EXPECT_EQ(gDialog->cursor, kYes);
    EXPECT_EQ(yes(), kAskOverwrite);
    EXPECT_EQ(gDialog->cursor, kNo);
}

} // namespace
