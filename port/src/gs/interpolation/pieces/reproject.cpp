/*
 * Turns a screen vertex back into a clip position with its q, applies the change and projects it
 * again. The offsets and depth range come from sInterpCamera, so the view has to be selected
 * first.
 */
#include "gs/interpolation/pieces/reproject.h"

#include "core/environment.h"
#include "gs/interpolation/decompose.h"
#include "gs/interpolation/views.h"

bool Interp_HasDistance(const GsDrawVertex &vertex)
{
    // Zero, negative, infinite and NaN fail here, so 1 / q stays finite for a vertex that passes.
    return vertex.q > 1e-20f && vertex.q < 1e20f;
}

i32 interp_reproject_with(const float change[16], const GsDrawVertex &vertex, ScreenPoint *out)
{
    constexpr float kNearest = 0.05f; // of the distance before
    static const bool exact = Port_GetEnv("KLW_DEPTH_FRAC") || Port_GetEnv("KLW_INTERP_ZRAW");
    const InterpCamera &camera = *sInterpCamera;

    // Depths carry half a step, and all but the greatest two more.
    const float depth = vertex.z * camera.depthMaximum;
    const float added = exact ? 0 : depth - 0.5f < camera.depthMaximum - 2 ? 2.5f : 0.5f;
    const float w = 1 / vertex.q;
    const float clip[4] = {(vertex.x + camera.offsetX) * w, (vertex.y + camera.offsetY) * w, (depth - added) * w, w};
    float moved[4];
    Interp_Transform(change, clip, moved);
    // Negated so that NaN returns 0 too; *out is untouched then.
    if (!(moved[3] > kNearest * w))
        return 0;
    *out = {moved[0] / moved[3] - camera.offsetX, moved[1] / moved[3] - camera.offsetY,
            (moved[2] / moved[3] + added) / camera.depthMaximum};
    return 1;
}
