// The whole program, played with recorded pads, and the save that it leaves.
#pragma once

#include "modes/save/card.h"
#include "modes/save/save_data.h"
#include "tests/run/folder.h"
#include "tests/run/pad_tape.h"
#include "tests/run/program.h"

#include <gtest/gtest.h>

#include <cstring>

// A test alternates between playing and editing: play() leaves a save in the folder, load()
// fetches it, store() puts the changed one back, and the next play() starts from it. Each test has
// a folder of its own, so no progress passes from one to another.
class PlayedGame : public testing::Test {
protected:
    PlayedGame() { folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n"); }

    static PadTape toMainMenu() { return PadTape().wait(300).press(kPadStart).wait(100).press(kPadCross).wait(150); }

    void play(const PadTape &pads) const
    {
        runProgram({.program = kGame,
                    .environment = {{"KLW_DATA", kSampleData},
                                    {"KLW_SAVES", folder / "saves"},
                                    {"KLW_SETTINGS", folder / "settings"},
                                    {"KLW_PAD_PLAY", pads.write(folder / "pads")},
                                    {"KLW_GS", "none"},
                                    {"KLW_NOSOUND", "1"}},
                    .until = "the recorded input has ended",
                    .limit = std::chrono::seconds(240)});
    }

    void load(SaveData *save) const
    {
        const std::string file = folder.read(kSave);
        // When the size is wrong, this ends load() but not the test that called it, and the save
        // stays as it was.
        ASSERT_EQ(file.size(), sizeof *save);
        std::memcpy(static_cast<void *>(save), file.data(), sizeof *save);
    }

    void store(SaveData *save) const
    {
        // The checksum is made before the file is written, and after every change to the data. It
        // goes into the caller's own save, which is why that isn't const.
        McCard_Checksum(save, sizeof *save, 1);
        folder.write(kSave, {reinterpret_cast<const char *>(save), sizeof *save});
    }

    TestFolder folder;

private:
    static constexpr char kSave[] = "saves/card1/BASLUS-58203QXRA5/BASLUS-58203QXRA5";
};
