// A pad whose player listens to the game: the next button is pressed when the game has said what he waits for, however
// busy the machine is.
//
//     LivePad pad(folder / "pads", folder / "said"); // KLW_PAD_PLAY and KLW_A11Y_LOG, for a run in another thread
//     pad.hear("Main Menu").press(kPadDown).press(kPadCross).hear("Duel");
#pragma once

#include "core/input/pad_record.h"

#include <chrono>
#include <string>

class LivePad {
public:
    LivePad(const std::string &pads, std::string said);
    ~LivePad(); // the input ends
    LivePad(const LivePad &) = delete;

    LivePad &press(PadButton button, i32 times = 1);

    // Goes on until the game has said this, after all that was heard before. Throws when it never comes.
    LivePad &hear(const std::string &line);

    // What was said last, without the numbers in it; empty at first.
    std::string placeHeard() const;

private:
    void play(const PadRecord &pad, i32 frames);

    int pipe_;
    std::string said_;
    std::size_t heard_ = 0;
    std::chrono::steady_clock::time_point deadline_;
};
