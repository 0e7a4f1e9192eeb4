// The views of a tick: each part of the screen that has a camera of its own, with what is known of that camera.
#pragma once

#include "gs/interpolation/capture.h"
#include "platform/types.h"

#include <ranges>

struct InterpCamera {
    static constexpr i32 kMaxScreens = 16;

    // The change of the camera since the previous tick: a clip position of now times D is the one of then. Known when
    // two blocks agree about it.
    bool agreed;
    float D[16];
    double sceneWas[16], sceneNow[16];
    bool haveCentres;
    double centreWas[3], centreNow[3];

    // The same back to the time of the picture being built.
    bool haveDt;
    float Dt[16];
    double DtD[16];

    float offsetX, offsetY; // of the screen
    float depthMaximum;
    float movement; // median of what the camera moves things on the screen, in pixels

    // The matrices of everything that stands in the scene and is not, say, part of a menu before it.
    float screens[kMaxScreens][16];
    i32 screenCount;
    bool bonesInView; // models follow the camera by their bones

    i32 jumped; // blocks that are elsewhere in this tick

    // Pieces can be moved by the change.
    bool haveD() const { return agreed && depthMaximum > 0; }
    bool isScene(const float matrix[16]) const;
};

struct InterpView {
    u32 hash;
    bool built;
    bool cut; // the camera is elsewhere: nothing lies between the ticks
    bool hasScenery;
    InterpCamera camera;
};

constexpr i32 kMaxInterpViews = 8;
extern InterpView sInterpViews[kMaxInterpViews];
extern i32 sInterpViewCount;

// The camera of the selected view; one of which nothing is known when there is no such view.
extern const InterpCamera *sInterpCamera;

// 0 when the view is cut.
i32 interp_view_select(u32 hash);

// Finds the views of the tick's blocks.
void Interp_GroupViews();

void Interp_ForgetViews();

// The numbers of a view's blocks.
inline auto Interp_BlocksOf(const InterpView &view)
{
    return std::views::iota(0u, sInterpTick->blockCount) | std::views::filter([hash = view.hash](u32 i) {
               return sInterpTick->blocks[i].signature && sInterpTick->blocks[i].view == hash;
           });
}
