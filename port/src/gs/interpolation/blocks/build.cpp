#include "gs/interpolation/blocks/build.h"

#include "gs/interpolation/blocks/camera.h"
#include "gs/interpolation/blocks/matching.h"
#include "gs/interpolation/blocks/traces.h"
#include "gs/interpolation/decompose.h"
#include "gs/interpolation/statistics.h"
#include "gs/interpolation/views.h"

#include <algorithm>
#include <cstring>

namespace {

constexpr u32 kSecondBone = 16;
constexpr u32 kConstants = 56; // what the model program keeps behind the camera
constexpr u32 kConstantsEnd = 60;

void blendWords(const float *previous, const float *current, float t, u32 count, float *out)
{
    for (u32 i = 0; i < count; i++)
        out[i] = previous[i] + (current[i] - previous[i]) * t;
}

// A matrix of the scene's camera at the time that the picture shows.
void interp_camera_screen(const InterpCamera &camera, const float screen[16], float out[16])
{
    double exact[16];
    Interp_Widen(screen, exact);
    interp_mul_d(camera.DtD, exact, exact);
    Interp_Narrow(exact, out);
}

bool sameScreen(const float *a, const float *b)
{
    return std::equal(a, a + 16, b);
}

void blendModel(const InterpCamera &camera, const InterpBlock &info, const GsVuBlock &was, const GsVuBlock &now,
                float t, float *out)
{
    constexpr u8 kEnvironmentLayer = 5;
    if (Interp_SameModel(now, was)) {
        std::copy_n(now.word, kModelWords, out);
        return;
    }
    if (info.program == kFromVuProgram6 || (info.layer > 1 && info.layer != kEnvironmentLayer))
        return;
    const float *screen = now.word + kCameraWord;
    const bool inView = camera.bonesInView && !camera.isScene(screen) && sameScreen(screen, was.word + kCameraWord);
    interp_bone(was.word, now.word, t, inView, out);
    interp_bone(was.word + kSecondBone, now.word + kSecondBone, t, inView, out + kSecondBone);
}

void blendPaired(const InterpCamera &camera, u32 block, float t)
{
    const InterpBlock &info = sInterpTick->blocks[block];
    const GsVuBlock &now = gsVuUni[block], &was = sInterpPrev[sInterpPair[block]];
    float *out = sInterpBlend[block].word;
    const bool hasConstants = info.program == kFromVuProgram0 && info.layer <= 1;
    blendWords(was.word, now.word, t, hasConstants ? kConstantsEnd : kConstants, out);
    blendModel(camera, info, was, now, t, out);

    const float *screen = now.word + kCameraWord;
    if (sameScreen(screen, was.word + kCameraWord))
        std::copy_n(screen, 16, out + kCameraWord);
    else if (camera.haveDt && camera.isScene(screen))
        interp_camera_screen(camera, screen, out + kCameraWord);
}

// The matrix of a thing that keeps its place beside the camera.
void follow(const InterpCamera &camera, u32 block, float t)
{
    const float *screen = gsVuUni[block].word + kCameraWord;
    float *out = sInterpBlend[block].word + kCameraWord;
    float moved[16], was[16];
    if (camera.haveDt) {
        interp_camera_screen(camera, screen, moved);
    } else {
        Interp_Narrow(camera.sceneWas, was);
        blendWords(was, screen, t, 16, moved);
    }
    double exact[16], centre[3];
    Interp_Widen(moved, exact);
    if (!interp_camera_centre(exact, centre))
        return;
    std::copy_n(moved, 16, out);
    for (i32 axis = 0; axis < 3; axis++) {
        const auto offset = static_cast<float>(centre[axis] - camera.centreNow[axis]);
        for (i32 i = 0; i < 4; i++)
            out[12 + i] += offset * moved[axis * 4 + i];
    }
    gInterp.followed++;
}

// Without a partner, but part of the scene: it moves as the camera moves everything.
void moveWithScene(const InterpCamera &camera, u32 block, float t)
{
    const float *screen = gsVuUni[block].word + kCameraWord;
    float *out = sInterpBlend[block].word + kCameraWord;
    if (camera.haveDt) {
        interp_camera_screen(camera, screen, out);
    } else {
        float was[16];
        interp_mul(camera.D, screen, was);
        blendWords(was, screen, t, 16, out);
    }
    gInterp.camera++;
}

// Returns the number of blocks that lie between two places.
u32 blendView(const InterpView &view, float t, bool first)
{
    const InterpCamera &camera = view.camera;
    u32 blended = 0;
    for (const u32 i : Interp_BlocksOf(view)) {
        if (InterpTest_LeavesBlock(i))
            continue;
        if (sInterpPair[i] != kNoPartner) {
            blendPaired(camera, i, t);
            blended++;
        } else if (sInterpFollow[i]) {
            follow(camera, i, t);
        } else if (camera.agreed && camera.isScene(gsVuUni[i].word + kCameraWord)) {
            moveWithScene(camera, i, t);
            if (first)
                InterpTrace_CameraPlaced(i, camera);
        }
        InterpTest_KeepPart(i);
    }
    return blended;
}

i32 interp_build_view(InterpView *view, float t, bool first)
{
    if (first && !Interp_FindCamera(view)) {
        view->cut = true;
        return 0;
    }
    if (view->camera.agreed)
        Interp_CameraAt(t, &view->camera);
    const u32 blended = blendView(*view, t, first);
    gInterp.paired += blended;
    gInterp.unpaired += sInterpTick->blockCount - blended;
    if (first)
        InterpTrace_View(*view, blended);
    return blended > 0 && (view->camera.agreed || blended >= 2 * static_cast<u32>(view->camera.jumped));
}

// A rim light is its model once more, and must not leave it.
void keepRimsOnModels()
{
    constexpr u8 kToonLayer = 1, kRimLayer = 6;
    constexpr u32 kSameWords = 60;
    for (u32 i = 1; i < sInterpTick->blockCount; i++) {
        const InterpBlock &rim = sInterpTick->blocks[i], &model = sInterpTick->blocks[i - 1];
        if (rim.program == kFromVuProgram0 && rim.layer == kRimLayer && model.program == kFromVuProgram0 &&
            model.layer == kToonLayer && rim.object == model.object && rim.view == model.view &&
            std::memcmp(gsVuUni[i].word, gsVuUni[i - 1].word, kSameWords * sizeof(float)) == 0)
            std::copy_n(sInterpBlend[i - 1].word, kSameWords, sInterpBlend[i].word);
    }
}

} // namespace

i32 interp_build(float t, i32 first)
{
    std::copy_n(gsVuUni, gsVuUniCount, sInterpBlend);
    if (!gsVuUniCount || !sInterpPrevTick->blockCount)
        return 0;
    if (first) {
        Interp_GroupViews();
        Interp_MatchBlocks();
    }
    bool built = false, cut = false, scenery = false;
    for (InterpView &view : std::span(sInterpViews, static_cast<u32>(sInterpViewCount))) {
        if (first || view.built)
            view.built = interp_build_view(&view, t, first != 0);
        built |= view.built;
        cut |= view.cut;
        scenery |= view.built && view.hasScenery;
    }
    keepRimsOnModels();
    return built && (!cut || scenery);
}
