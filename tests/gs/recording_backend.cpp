/*
 * Stands in for a graphics card by writing down the calls it gets. The table of callbacks has no
 * context argument, so they reach the current recorder through one global pointer, which the
 * constructor sets and the destructor clears; only one recorder can be in use at a time.
 */
#include "tests/gs/recording_backend.h"

#include "gs/display.h"
#include "gs/draw/settings.h"
#include "platform/clock.h"

#include <cstdlib>
#include <cstring>

namespace {

constexpr GsTexture kWhite = 1;
RecordingBackend *gRecorder;
// Begins after the white texture's handle and runs on across recorders.
GsTexture gNextTexture = 2;

GsTexture createTexture(u32 width, u32 height, int format, int levels)
{
    gRecorder->textures[gNextTexture] = {width, height, format, std::vector<std::vector<u8>>(static_cast<u32>(levels))};
    return gNextTexture++;
}

// Takes over the pixels: they are copied, then freed, so they must come from malloc. An unknown
// texture or level throws.
int uploadTexture(GsTexture texture, int level, u32, u32, int, const void *pixels, u32 bytes)
{
    const u8 *first = static_cast<const u8 *>(pixels);
    gRecorder->textures.at(texture).levels.at(static_cast<u32>(level)).assign(first, first + bytes);
    std::free(const_cast<void *>(pixels));
    return 1;
}

// Keys are not compared, so each call yields a new pipeline, whose number is the index of its key.
int pipelineFor(u32 key)
{
    gRecorder->pipelineKeys.push_back(key);
    return static_cast<int>(gRecorder->pipelineKeys.size()) - 1;
}

// Fills the picture with one byte that tells the targets apart: target 2 gives 0x12.
int readTarget(int target, u8 *pixels)
{
    std::memset(pixels, 0x10 + target, 512 * 448 * 4);
    return 1;
}

void presentFrame()
{
    u64 done = Clock_Now();
    if (gRecorder->frameEnd)
        Clock_SleepUntil(done = gRecorder->frameEnd(done));
    // The lists must be copied before they are emptied below.
    gRecorder->frames.push_back({done,
                                 gGsMainFbp,
                                 {gsDraws, gsDraws + gsDrawCount},
                                 {gsVerts, gsVerts + gsVertCount},
                                 {gsVuUni, gsVuUni + gsVuUniCount}});
    GsDraw_EmptyLists();
    gsAnchor = 0;
    gsSkipped = gsNative = 0;
    for (GsTarget &target : gsTargets)
        target.draws = 0;
}

const GsBackend kBackend = {
    .name = "recording",
    .init = [] { return 1; },
    .frame = presentFrame,
    .scale_changed = [] {},
    .white_tex = [] { return kWhite; },
    .tex_create = createTexture,
    .tex_upload = uploadTexture,
    .tex_destroy = [](GsTexture texture) { gRecorder->textures.erase(texture); },
    .slots = [] { return gRecorder->slots; },
    .target_ensure = [](int) {},
    .target_drop = [](int target) { gRecorder->droppedTargets.push_back(target); },
    .target_colour = [](int target) { return kTargetColour + static_cast<u32>(target); },
    .target_aux = [](int) { return GsTexture{0}; },
    .target_depth = [](int) { return GsTexture{0}; },
    .pipe_get = pipelineFor,
    .read_target = readTarget,
    .target_copy = [](int from, int to) { gRecorder->copies.emplace_back(from, to); },
};

} // namespace

u32 RecordedTexture::pixel(u32 x, u32 y) const
{
    // Assumes four bytes per pixel: at a width of 64, pixel (3, 2) begins at byte 524.
    u32 word;
    std::memcpy(&word, &levels[0][(y * width + x) * 4], 4);
    return word;
}

RecordingBackend::RecordingBackend()
{
    gRecorder = this;
    sBackend = &kBackend;
    gsWhite = kWhite;
    GsDraw_AllocateLists();
    GsDraw_EmptyLists();
}

RecordingBackend::~RecordingBackend()
{
    sBackend = nullptr;
    gRecorder = nullptr;
}
