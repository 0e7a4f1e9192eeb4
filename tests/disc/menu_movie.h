// Animations of the sample's menus, described as data: clips that stand at their places from the first frame on, and
// labels at which they change their picture and give signals.
//
//     const Bytes bytes = writeMenuMovie(
//         {{0, 512, 64}, {1, 512, 64}, {5, 256, 32}},                        // bitmaps: slot, width, height
//         {{.name = "mc_menu_plate_1",
//           .x = 20, .y = 60, .slot = 0, .width = 312, .height = 46,
//           .labels = plateLabels(0, 1),
//           .children = {{.name = "mc_menu_text", .x = 30, .y = 7, .slot = 5, .width = 256, .height = 32}}}},
//         {{"fl_ok", {{"trig", "0"}, {"trig", "2"}}}, {"fl_out"}});
#pragma once

#include "tests/disc/bytes.h"

#include <string>
#include <utility>
#include <vector>

// The picture that the game binds to a slot of the animation. Slots without an entry get a small one.
struct MovieBitmap {
    i32 slot;
    u16 width, height;
};

struct MovieShift {
    i32 x = 0, y = 0;
};

struct MovieLabel {
    std::string name; // empty for what the movie begins with

    // Given one after another, each in a frame of its own: those of the label's first frames would be missed.
    std::vector<std::pair<std::string, std::string>> signals = {};
    i32 slot = -1; // the picture that shows from here on; -1 leaves it

    // Clips with an `outside` that come to their places, and that leave them: the movie's own on a way of some frames,
    // those in a clip at once.
    std::vector<std::string> in = {}, out = {};

    // For rows that roll on: `in` comes from there instead, `out` leaves to the other side.
    MovieShift roll = {};

    // A jump to a label first plays all that stands before it in the file, so what other labels moved is moved. A page
    // begins anew: of all clips that can move, it shows those of `stay` besides `in` and `out`.
    bool isPage = false;
    std::vector<std::string> stay = {};

    // Clips move only after the signals: for what the game writes on them when it gets one.
    bool signalsFirst = false;

    // After the signals, what came in is gone again.
    bool leaves = false;
};

struct MovieClip {
    std::string name;
    i32 x = 0, y = 0;
    i32 slot = -1; // no picture of its own
    u16 width = 0, height = 0;
    std::vector<MovieLabel> labels = {};
    std::vector<MovieClip> children = {}; // at depths above the picture

    // From its place to where it stands before a label brings it in; it begins there. None for clips that always show.
    MovieShift outside = {};
};

// Among a label's signals: time that passes.
std::vector<std::pair<std::string, std::string>> after(i32 frames, const std::string &name, const std::string &value);

// What the game tells plates and chips: "fl_off_start", "fl_on_start", "fl_ok".
std::vector<MovieLabel> plateLabels(i32 plain, i32 lit);

// `start` are the signals of the first frames; menus take input once "pad" is "true".
Bytes writeMenuMovie(const std::vector<MovieBitmap> &bitmaps, const std::vector<MovieClip> &clips,
                     const std::vector<MovieLabel> &labels = {},
                     const std::vector<std::pair<std::string, std::string>> &start = {{"pad", "true"}});

// Nothing to be seen: for animations that the sample does without.
Bytes writeEmptyMovie();
