// Game ticks of two vertical blanks, shown with smooth motion by a renderer that remembers the pictures.
#pragma once

#include "core/pace.h"
#include "gs/display.h"
#include "gs/interpolation/pacing.h"
#include "tests/gs/interpolation/stage.h"
#include "tests/gs/recording_backend.h"

#include <gtest/gtest.h>

#include <cstdlib>

class SmoothMotion : public testing::Test {
protected:
    // Each tick has one picture in between, half way from the tick before.
    SmoothMotion()
    {
        setenv("KLW_INTERP", "1", 1);
        setenv("KLW_FRAME_SKIP", "0", 1);
        gsScale = 1;
        gGsMainFbp = 0;
    }

    // Shows all pictures of the tick and returns the first one.
    template <class Draw>
    const RecordedFrame &tick(const Camera &camera, Draw draw, i32 blanks = 2)
    {
        begin(camera, draw, blanks);
        const std::size_t first = backend.frames.size() - 1;
        GsGpu_InterpPump(0, 1);
        return backend.frames[first];
    }

    // Shows the first picture only.
    template <class Draw>
    void begin(const Camera &camera, Draw draw, i32 blanks = 2)
    {
        gPortVBlanks += blanks;
        Stage stage(camera);
        draw(stage);
        stage.end();
    }

    RecordingBackend backend;
};
