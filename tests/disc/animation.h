// Writes 2D animation files.
//
//     AnimationFile file;
//     const i32 plate = file.flatShape(16, 330, 496, 430, 0x20406080);
//     const i32 button = file.clip(1);
//     file.definition(button).frame("fl_on_start").shape(1, plate).stop();
//     file.instances(button, 2);
//     file.root(2).frame("fl_in").clip(1, button, "mc_button", 32, 340).signal("pad", "true").stop();
//     const Bytes bytes = file.write();
#pragma once

#include "tests/disc/bytes.h"

#include <string>

class AnimationTimeline {
public:
    explicit AnimationTimeline(u16 depths) : depths_(depths) {}

    // Everything below goes into the frame begun last.
    AnimationTimeline &frame(std::string_view label = "");

    AnimationTimeline &shape(u16 depth, i32 shape, i32 x = 0, i32 y = 0);
    AnimationTimeline &clip(u16 depth, i32 definition, std::string_view name, i32 x = 0, i32 y = 0);
    AnimationTimeline &move(u16 depth, i32 x, i32 y);

    // How much of a clip or shape shows: 256 all of it.
    AnimationTimeline &fade(u16 depth, i32 alpha);
    AnimationTimeline &remove(u16 depth, bool clip);
    AnimationTimeline &detach(u16 depth);

    // An action list of its own each.
    AnimationTimeline &stop();
    AnimationTimeline &signal(std::string_view name, std::string_view value);
    AnimationTimeline &goToFrame(u16 number);
    AnimationTimeline &goToLabel(std::string_view label);
    AnimationTimeline &actions(const Bytes &actions);

    Bytes write() const;

private:
    struct Frame {
        std::string label;
        Bytes tags;
    };
    Bytes &tags() { return frames_.back().tags; }

    u16 depths_;
    std::vector<Frame> frames_;
};

class AnimationFile {
public:
    struct Part {
        i32 bitmap; // negative for a flat rectangle
        u32 colour; // red in the top byte
        i32 left, top, right, bottom;
    };

    i32 bitmap(u16 width, u16 height);
    i32 shape(std::initializer_list<Part> parts);
    i32 flatShape(i32 left, i32 top, i32 right, i32 bottom, u32 colour);

    // A picture at its own size.
    i32 picture(i32 bitmap, u16 width, u16 height);

    i32 clip(u16 depths);
    // One that only shows a shape, with its instances.
    i32 still(i32 shape, i32 count);
    AnimationTimeline &definition(i32 clip) { return clips_[static_cast<u32>(clip)]; }

    // How many of a clip can stand on the screen at a time.
    void instances(i32 clip, i32 count);

    AnimationTimeline &root(u16 depths);
    Bytes write() const;

private:
    std::vector<Bytes> bitmaps_, shapes_, instances_;
    std::vector<AnimationTimeline> clips_;
    AnimationTimeline root_{1};
};
