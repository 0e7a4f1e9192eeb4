// A copy of the game that opens or joins a tag-team room, as its environment says, and fights there.
#pragma once

#include "core/input/pad_record.h"
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <fstream>
#include <future>

// It runs until it is killed. Its player presses buttons when the test says so, besides those that lead to a battle.
class Copy {
public:
    using Environment = std::map<std::string, std::string>;

    // What is empty stays away, even if others have it.
    explicit Copy(Environment own)
    {
        folder_.write("pads", "");
        own.insert({{"KLX_RENDER_TEST", "1"},
                    {"KLX_ANY_DISC", "1"},
                    {"KLX_TEST_MODE", "4"},
                    {"KLX_TAG_DRAFT_TEST", "1"},
                    {"KLX_TAG_LOCAL_TEST", "1"},
                    {"KLX_TAG_ONLINE_TEST", "1"},
                    {"KLX_TAG_ONLINE_RESULT_TEST", "1"},
                    {"KLX_TAG_RESULT_TEST", "0"},
                    {"KLX_TAG_TEST_MIN_HUMANS", "4"},
                    {"KLX_PAD_STREAM", "1"},
                    {"KLW_PAD_PLAY", folder_ / "pads"},
                    {"KLW_DATA", kSampleData},
                    {"KLW_SAVES", folder_ / "saves"},
                    {"KLW_GS", "none"},
                    {"KLW_NOSOUND", "1"},
                    {"KLW_TRACE", "1"}});
        std::erase_if(own, [](const auto &variable) { return variable.second.empty(); });
        run_ = std::async(std::launch::async, [this, own] {
            return runProgram({.program = kGame,
                               .environment = own,
                               .folder = folder_.path(),
                               .until = "klx: ",
                               .toGo = &life_,
                               .limit = std::chrono::hours(10)});
        });
    }

    ~Copy() { life_ = 0; }

    // For tests that the game ends by itself.
    bool hasEnded() const { return run_.wait_for(std::chrono::seconds(0)) == std::future_status::ready; }
    ProgramRun getRun() { return run_.get(); }

    ProgramRun kill()
    {
        life_ = 0;
        return run_.get();
    }

    // With KLX_PAD_STREAM=hold, until the next one.
    void hold(const PadRecord &pad) const { write({pad, kNeutralPad}); }

    void press(PadButton button, bool runs = false) const
    {
        PadRecord released = kNeutralPad;
        released.leftY = runs ? 0 : 0x80;
        PadRecord pressed = released;
        pressed.buttons &= static_cast<u16>(~button);
        write({pressed, kNeutralPad, released, kNeutralPad});
    }

private:
    // Each with the second player's.
    void write(std::initializer_list<PadRecord> records) const
    {
        std::ofstream pads(folder_ / "pads", std::ios::binary | std::ios::app);
        for (const PadRecord &pad : records)
            pads.write(reinterpret_cast<const char *>(&pad), sizeof pad);
    }

    TestFolder folder_;
    std::atomic<i32> life_ = 2;
    std::future<ProgramRun> run_;
};
