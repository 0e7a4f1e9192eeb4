/*
 * Tests the options file from parsing to writing. The Settings fixture gives each test a store and
 * a file of its own in a test folder; the SettingsFile tests instead use the program's shared
 * store through the Port_ functions, and set KLW_SETTINGS before they first call them. Writing
 * goes through a draft file, which several tests block, cut short or slow down to see what becomes
 * of the real file.
 */
#include "core/settings.h"
#include "core/settings_store.h"
#include "core/start/exit.h"
#include "platform/file.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <cstdlib>
#include <fstream>
#include <limits>
#include <memory>
#include <sys/resource.h>
#include <sys/stat.h>
#include <thread>

namespace {

class Settings : public testing::Test {
protected:
    void load(std::string_view content) { store->load(folder.write("settings.txt", content).c_str()); }

    void write() { store->write((folder / "settings.txt").c_str(), lock); }

    std::string written()
    {
        write();
        return folder.read("settings.txt");
    }

    TestFolder folder;
    std::mutex lock;
    std::unique_ptr<PortSettingStore> store = std::make_unique<PortSettingStore>();
};

TEST_F(Settings, OnlyWellFormedLinesCount)
{
    const std::string long63(63, 'x'), long64(64, 'x');
    load("game_speed=150\nscale =3\nGlow=4\n  late_input= 1 yes\nscale=2\nscale=5\n# comment\n\n"
         "name_of_twenty_four_char=7\nname=\"two words\"\nopen=\"no end\nfull=\"" +
         long63 + "\"\nlonger=\"" + long64 + "\"\nvalue=none\n");
    EXPECT_EQ(store->number("game_speed", -1), 150);
    EXPECT_EQ(store->number("scale", -1), 5);
    EXPECT_EQ(store->number("late_input", -1), 1);
    // A refused line must be skipped as a whole: reading on after the capital of "Glow" would find
    // an option "low". The name of 24 characters is one too long.
    for (const char *ignored : {"Glow", "glow", "low", "name_of_twenty_four_char", "name", "value"})
        EXPECT_EQ(store->number(ignored, -1), -1) << ignored;
    EXPECT_STREQ(store->text("name", "none"), "two words");
    EXPECT_STREQ(store->text("full", "none"), long63.c_str());
    EXPECT_STREQ(store->text("open", "none"), "none");
    // 63 characters are the most a text can have. A longer one is dropped, not cut, and so is one
    // without its closing quote.
    EXPECT_STREQ(store->text("longer", "none"), "none");
}

TEST_F(Settings, SavedOptionsAreWrittenInTheirOrderAndReadBack)
{
    load("kept=1\nunknown_to_all=2\nword=\"old\"\n");
    store->setNumber("new", -3);
    store->setNumber("kept", 4);
    store->setText("word", "say \"hi\"\nthere");
    store->setNumber("a_name_of_more_than_23_characters", 5);
    store->setNumber("a_name_of_more_than_23_characters", 6);
    // Options that were loaded keep their place and new ones follow, with texts after the numbers.
    // Names are cut to 23 characters, and both saves of the long name end up in one entry. Inner
    // quotes become apostrophes and the line break a space, since either would break the line when
    // it is read back.
    EXPECT_EQ(written(), "kept=4\nunknown_to_all=2\nnew=-3\na_name_of_more_than_23_=6\nword=\"say 'hi' there\"\n");
    EXPECT_EQ(store->number("a_name_of_more_than_23_characters", -1), -1);
}

TEST_F(Settings, TheSeventeenthTextIsLeftOut)
{
    load("");
    // There is room for 16 texts, text0 to text15.
    for (i32 i = 0; i < 17; i++)
        store->setText(("text" + std::to_string(i)).c_str(), "x");
    EXPECT_STREQ(store->text("text15", "none"), "x");
    EXPECT_STREQ(store->text("text16", "none"), "none");
}

TEST_F(Settings, NothingIsWrittenWithoutAChange)
{
    load("scale=2\n");
    store->setNumber("scale", 2);
    // With the file gone, any write would show by creating it again.
    std::filesystem::remove(folder / "settings.txt");
    write();
    EXPECT_FALSE(folder.has("settings.txt"));
}

TEST_F(Settings, AFailedWriteHarmsNothingAndIsMadeUpFor)
{
    load("scale=2\n");
    store->setNumber("scale", 3);
    // A folder in the draft's place: nothing can be written.
    const std::string draft = File_Draft((folder / "settings.txt").c_str());
    std::filesystem::create_directory(draft);
    // The old file must survive, and the change must stay pending so that a later write can still
    // bring it to disk.
    EXPECT_EQ(written(), "scale=2\n");
    std::filesystem::remove(draft);

    // A limit cuts the file as a full disk would.
    std::signal(SIGXFSZ, SIG_IGN);
    rlimit usual;
    getrlimit(RLIMIT_FSIZE, &usual);
    // The new content, "scale=3" and its line end, is 8 bytes, so the write stops after 3. SIGXFSZ
    // has to be ignored by then, because by default it ends the process instead of letting the
    // write fail.
    const rlimit full = {3, usual.rlim_max};
    setrlimit(RLIMIT_FSIZE, &full);
    write();
    setrlimit(RLIMIT_FSIZE, &usual);
    EXPECT_EQ(folder.read("settings.txt"), "scale=2\n");
    EXPECT_FALSE(std::filesystem::exists(draft));
    EXPECT_EQ(written(), "scale=3\n");
}

TEST_F(Settings, ABusyDiskDoesNotKeepOthersWaiting)
{
    load("");
    // About 95 KB in all, more than the 64 KB a Linux pipe usually holds, so the writer gets stuck
    // until someone reads.
    for (i32 i = 0; i < 4000; i++)
        store->setNumber(("more_than_a_pipe_" + std::to_string(i)).c_str(), 1);
    const std::string draft = File_Draft((folder / "settings.txt").c_str());
    mkfifo(draft.c_str(), 0600);
    std::thread writer([this] { write(); });
    std::ifstream disk(draft); // once this is open the write has begun, and it goes on only as this is read
    EXPECT_TRUE(lock.try_lock());
    lock.unlock();
    // The writer can only finish once the pipe is drained; joining it before that would wait
    // forever.
    disk.ignore(std::numeric_limits<std::streamsize>::max());
    writer.join();
}

TEST_F(Settings, WhatCannotBeReadStaysAsItIs)
{
    // This makes settings.txt a folder, which can be neither read as options nor replaced by a
    // file.
    folder.write("settings.txt/precious", "");
    store->load((folder / "settings.txt").c_str());
    store->setNumber("scale", 3);
    write();
    EXPECT_TRUE(folder.has("settings.txt/precious"));
}

TEST(SettingsFile, AnEmptyNameKeepsTheOptionsInMemory)
{
    setenv("KLW_SETTINGS", "", 1);
    Port_SettingSave("scale", 3);
    Port_SettingTextSave("word", "long text");
    Port_SettingsWrite();
    EXPECT_EQ(Port_Setting("scale", -1), 3);
    char text[5];
    Port_SettingText("word", "", text, sizeof(text));
    EXPECT_STREQ(text, "long");
    EXPECT_FALSE(std::filesystem::exists("klw_settings.txt"));
}

TEST(SettingsFile, HoldsWhatChangedWhenTheGameEnds)
{
    const TestFolder folder;
    setenv("KLW_SETTINGS", (folder / "settings").c_str(), 1);
    Port_SettingSave("scale", 3);
    // The exit happens in a child process, so only the file can show that the pending change was
    // written on the way out.
    EXPECT_EXIT(Port_Exit(0), testing::ExitedWithCode(0), "");
    EXPECT_EQ(folder.read("settings"), "scale=3\n");
}

} // namespace
