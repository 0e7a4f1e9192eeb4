/*
 * Keeps the tick's views in a fixed table, found by hash, and points sInterpCamera at the camera
 * of the selected one. Interp_GroupViews reuses the entries, so a view has to be selected again
 * after it.
 */
#include "gs/interpolation/views.h"

#include <algorithm>
#include <span>

InterpView sInterpViews[kMaxInterpViews];
i32 sInterpViewCount;

namespace {

// All zero: haveD() is false and no matrix is a scene's, so readers need no null test.
constexpr InterpCamera kUnknownCamera = {};

InterpView *find(u32 hash)
{
    InterpView *end = sInterpViews + sInterpViewCount;
    InterpView *view = std::ranges::find(sInterpViews, end, hash, &InterpView::hash);
    return view == end ? nullptr : view;
}

} // namespace

const InterpCamera *sInterpCamera = &kUnknownCamera;

bool InterpCamera::isScene(const float matrix[16]) const
{
    return std::any_of(screens, screens + screenCount,
                       [matrix](const float(&screen)[16]) { return std::equal(screen, screen + 16, matrix); });
}

i32 interp_view_select(u32 hash)
{
    const InterpView *view = find(hash);
    sInterpCamera = view ? &view->camera : &kUnknownCamera;
    // An unknown view counts as not cut.
    return !view || !view->cut;
}

void Interp_GroupViews()
{
    sInterpViewCount = 0;
    for (InterpBlock &block : std::span(sInterpTick->blocks, sInterpTick->blockCount)) {
        if (!block.signature)
            continue;
        InterpView *view = find(block.view);
        if (!view && sInterpViewCount < kMaxInterpViews) {
            view = &sInterpViews[sInterpViewCount++];
            *view = {};
            view->hash = block.view;
        }
        // With the table full, the block loses its signature, and Interp_BlocksOf passes it over.
        if (!view)
            block.signature = 0;
        else if (block.program == kFromVuProgram4)
            view->hasScenery = true;
    }
}

void Interp_ForgetViews()
{
    sInterpViewCount = 0;
    sInterpCamera = &kUnknownCamera;
}
