/*
 * Feeds a running game with pad records through a named pipe and follows its speech log. press()
 * sends input; hear() sends neutral input until a line turns up. Both keep writing because the
 * game waits whenever the pipe is empty. One deadline, set at construction, covers the whole play.
 */
#include "tests/run/live_pad.h"
#include "tests/platform/threads.h"

#include <fcntl.h>
#include <fstream>
#include <sstream>
#include <stdexcept>
#include <sys/stat.h>
#include <thread>
#include <unistd.h>

using namespace std::chrono_literals;

// The game stops where its input does, so a short pipe keeps it close.
LivePad::LivePad(const std::string &pads, std::string said)
    : said_(std::move(said)), deadline_(std::chrono::steady_clock::now() + kPatience)
{
    mkfifo(pads.c_str(), 0600);
    // Opened for reading too, so that it succeeds before the game has opened its end. A full pipe
    // makes write() fail instead of blocking.
    pipe_ = open(pads.c_str(), O_RDWR | O_NONBLOCK | O_CLOEXEC);
    fcntl(pipe_, F_SETPIPE_SZ, 4096);
}

LivePad::~LivePad()
{
    close(pipe_);
}

void LivePad::play(const PadRecord &pad, i32 frames)
{
    // Each frame takes a record for both pads; the second one stays untouched.
    const PadRecord both[2] = {pad, kNeutralPad};
    while (frames > 0 && std::chrono::steady_clock::now() < deadline_) {
        // So small a write goes in whole or not at all, so a failed one can simply be repeated.
        if (write(pipe_, both, sizeof both) == sizeof both)
            frames--;
        else
            std::this_thread::sleep_for(1ms);
    }
}

LivePad &LivePad::press(PadButton button, i32 times)
{
    PadRecord pad = kNeutralPad;
    // A cleared bit means pressed.
    pad.buttons &= static_cast<u16>(~button);
    for (i32 i = 0; i < times; i++) {
        // Held for 2 frames and released for 20, so that repeated presses count singly: three take
        // 66 frames.
        play(pad, 2);
        play(kNeutralPad, 20);
    }
    return *this;
}

LivePad &LivePad::hear(const std::string &line)
{
    constexpr i32 kOpening = 120; // no screen takes input before
    for (;;) {
        std::ostringstream log;
        log << std::ifstream(said_).rdbuf();
        // Searched from behind the last match, so the same line must be said again to be heard
        // twice.
        const std::size_t at = log.str().find(line, heard_);
        if (at != std::string::npos) {
            heard_ = at + line.size();
            play(kNeutralPad, kOpening);
            return *this;
        }
        if (std::chrono::steady_clock::now() > deadline_)
            throw std::runtime_error("never said: " + line + "\nafter:\n" + log.str());
        play(kNeutralPad, 10);
    }
}

std::string LivePad::placeHeard() const
{
    std::string place;
    std::ifstream log(said_);
    for (std::string line; std::getline(log, line);) {
        // Without a space find() gives npos, and adding 1 makes it 0: the whole line is taken.
        const std::size_t text = line.find(' ') + 1; // behind the time
        if (line.compare(text, 2, "# ") != 0)        // not said
            place = line.substr(text);
    }
    // Numbers go, so places that differ only in a count or value compare as equal: "Rematch, 1 of
    // 3" becomes "Rematch,  of ".
    std::erase_if(place, [](char letter) { return '0' <= letter && letter <= '9'; });
    return place;
}
