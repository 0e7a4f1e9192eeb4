// Disc files that a full disk has left empty, that were cut when they were copied, or that players have changed.
#include "actions/parameters.h"
#include "cameras/demo_camera.h"
#include "effects/mesh.h"
#include "modes/training/training.h"
#include "modes/ultimate/missions/select.h"
#include "objects/model.h"
#include "stages/effects/scroll.h"
#include "stages/file/info.h"
#include "stages/path.h"
#include "sys/files/file.h"
#include "sys/font/glyph.h"
#include "sys/gfx/texture_set.h"
#include "sys/memory.h"
#include "tests/run/changed_files.h"
#include "tests/run/pad_tape.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <csignal>
#include <cstddef>

namespace {

using DamagedFiles = ChangedFiles;

// The common files, and the archives of the first screens and of the title.
constexpr i32 kNeeded[] = {2, 4, 5, 450, 474};

// Each file is emptied alone and the game started anew, so the message must name exactly the file
// that is at fault, by number and by path.
TEST_F(DamagedFiles, AreNamedWhenTheyAreEmpty)
{
    for (const i32 file : kNeeded) {
        const std::string key = keyOf(file), whole = folder.read("gamedata/" + key);
        // write() removes the old name first, so the sample that the file may be linked to keeps
        // its content.
        folder.write("gamedata/" + key, "");
        const ProgramRun run = start();
        // The game has to give up by itself with 2; a crash would show as a negative number.
        EXPECT_EQ(run.exitCode, 2) << key;
        EXPECT_THAT(run.errors, testing::HasSubstr("klw: disc file " + std::to_string(file) + ": it is empty (" +
                                                   pathOf(key) + ")\n"));
        // The next round uses the same folder, so the file must be whole again or two files would
        // be damaged at once.
        folder.write("gamedata/" + key, whole);
    }
}

TEST_F(DamagedFiles, AreNamedWhenTheyAreCut)
{
    // Only these three of the needed files are tried here.
    for (const i32 file : {5, 450, 474}) {
        const std::string key = keyOf(file), whole = folder.read("gamedata/" + key);
        // The first tenth stays, so the file isn't empty and has to be recognised by its content:
        // the message is "damaged", not "empty".
        folder.write("gamedata/" + key, whole.substr(0, whole.size() / 10));
        const ProgramRun run = start();
        EXPECT_EQ(run.exitCode, 2) << key;
        EXPECT_THAT(run.errors, testing::HasSubstr("klw: disc file " + std::to_string(file) + ": it is damaged (" +
                                                   pathOf(key) + ")\n"));
        folder.write("gamedata/" + key, whole);
    }
}

// Files as players make them: a word is wrong.
struct Damage {
    const char *what;
    const char *key;
    // Followed from the outside in: {1} takes the offset in word 1 of the file, and a second
    // number would be looked up in the pack found there. An empty list stays at the file's start.
    std::vector<u32> entries; // of the pack, and of packs in it
    // The offset is in bytes from the place that the entries lead to; the value replaces the four
    // bytes there.
    u32 offset, value;
    bool isRefused; // else the battle goes on without it
};

constexpr char kStage[] = "zuq4us1/01523.bin", kEffects[] = "zuq4us1/00002.bin", kModel[] = "zuq4us2/02260.bin",
               kParameters[] = "zuq4us2/00755.bin";
// Just below the largest i32, so it stays positive when read as signed and yet lies far beyond the
// end of a file.
constexpr u32 kFar = 0x7FFFFFF0;

// Each row breaks one word, and the last field says which outcome is right. The row without
// entries writes at byte 590 * 4 = 2360, which is an offset in the table itself. The fighter's
// radius is a float, and 0x7F7FFFFF is the largest finite one.
const Damage kDamages[] = {
    {"the stage's objects lie in its other records", kStage, {1}, offsetof(BtlStageRecord, objects), 0, true},
    {"its animations lie in its own record", kStage, {1}, offsetof(BtlStageRecord, animationCount), 2, true},
    {"its centre lies in the list of its lists",
     kStage,
     {2},
     offsetof(StgInfo, lists) + kInfoCentre * sizeof(StgInfo::List) + offsetof(StgInfo::List, items),
     0,
     false},
    {"its clouds are outside", kStage, {7}, sizeof(StgScroll) + offsetof(EftMeshModel, vertices), kFar, true},
    {"its paths have no end", kStage, {24}, offsetof(StgPathTable, count), kFar, false},
    {"the model's parts are outside", kModel, {3}, offsetof(ModelHeader, parts), kFar, true},
    {"what closes its gaps is outside", kModel, {3}, offsetof(ModelHeader, seams), kFar, false},
    {"its camera's way is outside", kModel, {37}, offsetof(CamAnim, channels), kFar, false},
    {"a disc's vertices are outside", kEffects, {569}, offsetof(EftMeshModel, vertices), kFar, true},
    {"an effect begins outside", kEffects, {}, 590 * sizeof(u32), 0xFFFFFFFC, true},
    {"a fighter is as large as the world", kParameters, {2}, offsetof(BtlParamBlock, radius), 0x7F7FFFFF, false},
};

// For each row the damaged file is put in place, a battle is played and the file is restored. A
// refused file must be named in the errors; with the others the battle must reach the tick that
// play() waits for.
TEST_F(DamagedFiles, LetABattleGoOnOrAreNamed)
{
    for (const Damage &damage : kDamages) {
        const std::string path = std::string("gamedata/") + damage.key, whole = folder.read(path);
        std::string file = whole;
        u32 place = 0;
        // Offsets count from the pack that holds them, so they add up on the way inwards.
        for (const u32 entry : damage.entries)
            place += Mem_ReadU32(file.data() + place + entry * sizeof(u32));
        // Copied as bytes, because the place in the string needn't be aligned for a u32.
        std::memcpy(file.data() + place + damage.offset, &damage.value, sizeof damage.value);
        folder.write(path, file);
        const ProgramRun run = play();
        if (damage.isRefused)
            EXPECT_THAT(run.errors, testing::HasSubstr("it is damaged (" + pathOf(damage.key) + ")\n"));
        else
            EXPECT_THAT(run.output, testing::HasSubstr(kPlayed)) << damage.what << run.errors;
        folder.write(path, whole);
    }
}

// One damage to a menu's file, with the step at which the game starts and the presses that lead it
// to the damaged part.
struct Change {
    const char *what;
    const char *key;
    // Counted from 1, as changeWords() does.
    i32 member; // 0 for a file that isn't a menu archive
    std::vector<FileWord> words;
    // Given to the game as KLX_TEST_MODE, which is why it is text.
    const char *step;             // of the menus
    bool isNamed;                 // the game can't do without it
    // The name of one of the tapes that the test writes into its folder; rows that leave it out
    // get "confirm".
    const char *tape = "confirm"; // what the player presses
};

// Damage that the menus can't do without must end the game with a message. All other damage must
// let it live until the tape is played out, without that message.
TEST_F(DamagedFiles, OfMenusAreNamedOrDoneWithout)
{
    constexpr u32 kFar = 0x7FFFFFF0, kFirstRecord = 64;
    const Change kChanges[] = {
        {"glyphs", "zuq4us1/00004.bin", 0, {{1, offsetof(FontFile, glyphCount), kFar}}, "38", true},
        {"no icons", "zuq4us1/00004.bin", 0, {{8, offsetof(TexSet, count), 0}}, "38", false},
        {"an entry outside", "zuq4us1/00448.bin", 1, {{0, 4 * 3, kFar}}, "38", true},
        {"no entries", "zuq4us1/00448.bin", 1, {{0, 4, 0}}, "38", true},
        {"pictures without end", "zuq4us1/00448.bin", 1, {{1, offsetof(TexSet, count), kFar}}, "38", true},
        {"no pictures", "zuq4us1/00448.bin", 1, {{1, offsetof(TexSet, count), 0}}, "38", false},
        {"a picture outside", "zuq4us1/00448.bin", 1, {{1, kFirstRecord, kFar}}, "38", true},
        {"an unknown foe", "zuq4us1/00451.bin", 2, {{10, offsetof(MissionRow, foes), kFar}}, "16", false},
        {"an unknown time limit",
         "zuq4us1/00451.bin",
         2,
         {{10, offsetof(UbRuleRow, timeLimit), kFar}},
         "16",
         false,
         "fight"},
        {"an endless list of pages, and a page that nobody lists",
         "zuq4us1/00461.bin",
         1,
         {{24, 0, kFar}, {22, offsetof(TrainLesson, firstPage), kFar}},
         "44",
         false},
        {"wishes for what there isn't", "zuq4us1/00472.bin", 2, {{2, 4, 9}, {2, 36, 9}, {2, 92, 9}}, "70", false},
        {"a comment outside", "zuq4us1/00463.bin", 1, {{26, 0, 0x10000000}}, "60", false, "comment"},
    };
    // All tapes are written once, before the loop, under the names that the rows use.
    PadTape confirm, fight, comment;
    confirm.wait(60);
    // Twenty quick presses, 16 apart, to pass through the menus.
    for (i32 i = 0; i < 20; i++)
        confirm.press(kPadCross).wait(16);
    // Far slower than "confirm": the waits alone are 100 + 16 * 212 = 3492, which leaves time
    // between presses for a fight to load and run.
    fight.wait(100);
    for (i32 i = 0; i < 16; i++)
        fight.press(kPadCross).wait(212);
    // Waits long before the first press, then goes two entries down and confirms there.
    comment.wait(1350).press(kPadCross).wait(450);
    comment.press(kPadDown).wait(60).press(kPadDown).wait(60).press(kPadCross).wait(60);
    confirm.write(folder / "confirm");
    fight.write(folder / "fight");
    comment.write(folder / "comment");
    for (const Change &row : kChanges) {
        const std::string path = std::string("gamedata/") + row.key, intact = folder.read(path);
        // Built from the intact content each time, so damage doesn't pile up from row to row.
        folder.write(path, changeWords(intact, row.member, row.words));
        const ProgramRun run = start({{"KLX_TEST_MODE", row.step}, {"KLW_PAD_PLAY", folder / row.tape}});
        // 2 is the game's own refusal. -SIGKILL means that it was still running when the recorded
        // input ended, which is what start() waits for.
        EXPECT_EQ(run.exitCode, row.isNamed ? 2 : -SIGKILL) << row.what << "\n" << run.errors;
        // Checked both ways: a row that may go on must not be called damaged either.
        EXPECT_EQ(run.errors.find("it is damaged") != std::string::npos, row.isNamed) << row.what;
        folder.write(path, intact);
    }
}

} // namespace
