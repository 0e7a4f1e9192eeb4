// Recorded input for a program that runs without a window, frame by frame:
//
//     PadTape().wait(300).press(kPadStart).wait(100).press(kPadCross).write(folder / "pads")
#pragma once

#include "core/input/pad_record.h"

#include <fstream>
#include <string>
#include <vector>

class PadTape {
public:
    PadTape &wait(i32 frames) { return hold(kNeutralPad, frames); }

    PadTape &press(PadButton button)
    {
        PadRecord pad = kNeutralPad;
        pad.buttons &= static_cast<u16>(~button);
        return hold(pad, 2).wait(2);
    }

    // Returns the path.
    std::string write(const std::string &path) const
    {
        std::ofstream(path, std::ios::binary)
            .write(reinterpret_cast<const char *>(frames_.data()),
                   static_cast<std::streamsize>(frames_.size() * sizeof(PadRecord)));
        return path;
    }

private:
    PadTape &hold(const PadRecord &pad, i32 frames)
    {
        for (i32 i = 0; i < frames; i++) {
            frames_.push_back(pad);
            frames_.push_back(kNeutralPad); // the second player's
        }
        return *this;
    }

    std::vector<PadRecord> frames_;
};
