// A frame of 20,000 primitives through each renderer. Needs a display: xvfb-run klexane_benchmarks ...
//
// What counts is the time in our code. Where the renderer talks to OpenGL itself, that is measured with an OpenGL that
// does nothing; "driver" adds the system's. SDL's GPU interface cannot be taken away.
#include "gs/backends/backend.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/records.h"
#include "gs/draw/settings.h"
#include "gs/window/video.h"
#include "platform/graphics/opengl.h"

#include <benchmark/benchmark.h>

#include <algorithm>
#include <cstdlib>
#include <iterator>
#include <span>

namespace {

constexpr u32 kPrimitives = 20000;
constexpr u32 kPrimitivesToARecord = 4;
// 5000 records of four triangles, or twelve corners, each.
constexpr u32 kRecords = kPrimitives / kPrimitivesToARecord;

// Small triangles whose texture, blending and scissor change as often as in a busy battle. Every fourth record belongs
// to a model.
void recordFrame(const GsBackend &backend, std::span<const GsTexture> textures)
{
    constexpr u32 kOpaque = 1 << kKeyDepthTestShift | kKeyDepthWrite | 0xF << kKeyColourMaskShift;
    constexpr u32 kBlended =
        kOpaque | kKeyBlend | kFactorC << kKeySourceFactorShift | kFactorOneMinusC << kKeyDestinationFactorShift;
    const i32 target = GsDraw_TargetGet(0, 1);
    for (u32 i = 0; i < kRecords; i++) {
        const bool model = i % 4 == 0;
        GsDraw &draw = gsDraws[gsDrawCount++] = {};
        draw.target = target;
        draw.vuProgram = model ? kFromVuProgram4 : kFromGs;
        // A model's record counts in the index list, the others in the vertex list. The start must
        // be taken before the loop below appends the corners.
        draw.first = model ? gsVuIdxCount : gsVertCount;
        draw.count = kPrimitivesToARecord * 3;
        // Changes every eight records: with four textures, record 8 is the first to use the second
        // one, and record 32 is back at the first.
        draw.texture = textures[i / 8 % textures.size()];
        draw.texMode = kTexImage;
        draw.alphaRef = static_cast<float>(i / 2 % 2);
        // Blending changes every four records. The program is part of the key as well, so a
        // model's record needs another pipeline than its neighbours.
        draw.pipeline =
            backend.pipe_get((i / 4 % 2 ? kBlended : kOpaque) | static_cast<u32>(draw.vuProgram) << kKeyProgramShift);
        draw.scissor[2] = i / 500 % 2 ? 512 : 500;
        draw.scissor[3] = 448;
        if (model) {
            GsVuBlock &block = gsVuUni[gsVuUniCount] = {};
            for (const i32 diagonal : {40, 45, 50, 55})
                block.word[diagonal] = 1;
            block.word[70] = 0xFFFFFF;
            // Counted after the block is filled, so that the record gets the index of this very
            // block.
            draw.block = gsVuUniCount++;
        }
        for (u32 corner = 0; corner < draw.count; corner++) {
            // A grid of 100 columns: record 207 starts at x 35, y 16. The largest values are 497
            // and 393, below the smaller scissor numbers 500 and 448.
            const auto x = static_cast<float>(i % 100 * 5 + corner % 3);
            const auto y = static_cast<float>(i / 100 * 8 + corner % 2);
            if (model) {
                // The index is stored before the vertex is counted, so it names the vertex
                // appended next. No vertex is shared between corners.
                gsVuIdx[gsVuIdxCount++] = gsVuVertCount;
                gsVuVerts[gsVuVertCount++] = {{{x, y, 1000, 1}, {128, 128, 128, 128}, {0, 0, 1, 0}}};
            } else {
                gsVerts[gsVertCount++] = {x, y, 0.5F, 0x80, 0x80, 0x80, 0x80, 0, 0, 1};
            }
        }
    }
}

void silenceOpenGl()
{
    static u8 sBuffer[64 << 20];
    // Treats gl as an array of function pointers. This holds as long as gl has no members of
    // another kind, which would be overwritten too.
    auto *entries = reinterpret_cast<void (**)()>(&gl);
    std::fill_n(entries, sizeof(gl) / sizeof(*entries), [] {});
    // The empty function gives nothing back, so these two entries, whose results matter to a
    // caller, get functions of their own.
    gl.GetError = []() -> GLenum { return GL_NO_ERROR; };
    // Any mapping starts at the beginning of sBuffer, whatever its offset, so one mapping may be
    // at most 64 MiB long.
    gl.MapBufferRange = [](GLenum, GLintptr, GLsizeiptr, GLbitfield) -> void * { return sBuffer; };
}

void BM_Frame(benchmark::State &state, const GsBackend &backend, bool driver)
{
    if (!std::getenv("DISPLAY")) {
        state.SkipWithError("no display");
        return;
    }
    setenv("KLW_PIPELINES", "/dev/null", 1);
    setenv("KLW_WINDOW", "64x48", 1); // showing the picture is not what is measured
    gsScale = 1;
    sBackend = &backend;
    gsTargetCount = 0;
    // The lists outlive a benchmark and are allocated by the first that needs them.
    if ((!gsDraws && !GsDraw_AllocateLists()) || !backend.init()) {
        state.SkipWithError("the renderer does not start");
        return;
    }
    GsTexture textures[4];
    for (GsTexture &texture : textures) {
        texture = backend.tex_create(1, 1, 0, 1);
        backend.tex_upload(texture, 0, 1, 1, 0, std::calloc(1, 4), 4);
    }
    recordFrame(backend, textures);
    // The loop puts these counts back before each frame, so the same records are drawn again
    // without the cost of building them.
    const u32 counts[] = {gsDrawCount, gsVertCount, gsVuVertCount, gsVuIdxCount, gsVuUniCount};
    backend.frame(); // buffers grow, programs are linked
    // Must come after the first frame: starting the renderer and linking its programs need an
    // OpenGL that answers.
    if (!driver)
        silenceOpenGl();

    for (auto _ : state) {
        gsDrawCount = counts[0];
        gsVertCount = counts[1];
        gsVuVertCount = counts[2];
        gsVuIdxCount = counts[3];
        gsVuUniCount = counts[4];
        backend.frame();
    }
    state.counters["records"] = kRecords;
    GsDraw_WindowDestroy();
}
// With a fixed count the library doesn't call BM_Frame several times to find one, which would
// start the renderer again each time.
BENCHMARK_CAPTURE(BM_Frame, OpenGl, sGlBackend, false)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(BM_Frame, OpenGl_driver, sGlBackend, true)->Unit(benchmark::kMillisecond)->Iterations(50);
BENCHMARK_CAPTURE(BM_Frame, Direct3D11, sDirect3D11Backend, false)->Unit(benchmark::kMillisecond)->Iterations(200);
BENCHMARK_CAPTURE(BM_Frame, Direct3D11_driver, sDirect3D11Backend, true)->Unit(benchmark::kMillisecond)->Iterations(50);
BENCHMARK_CAPTURE(BM_Frame, Vulkan_driver, sVulkanBackend, true)->Unit(benchmark::kMillisecond)->Iterations(50);

} // namespace
