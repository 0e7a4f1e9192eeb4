/*
 * Loads the shader programs and builds pipelines from them. Draw pipelines are stored by key in a
 * table that only grows at its end, so an index stays good for draws and cached variants. A key
 * first needed during play is appended to a text file, from which a later run makes its pipeline
 * ahead of time. Programs have to be loaded before the pipelines that use them, and
 * Pipelines_MakeOutline comes before the other full-screen passes because it loads the vertex
 * program they share.
 */
#include "gs/backends/sdl/pipelines.h"

#include "core/environment.h"
#include "gs/backends/pipeline_state.h"
#include "gs/backends/sdl/device.h"
#include "gs/backends/shaders/shaders.h"
#include "gs/draw/pipeline_key.h"
#include "gs/draw/statistics.h"
#include "platform/clock.h"

#include <algorithm>
#include <cstdio>
#include <iterator>

namespace sdlgpu {

SDL_GPUGraphicsPipeline *sOutlinePipe;
SDL_GPUGraphicsPipeline *sGradePipe;
SDL_GPUGraphicsPipeline *sAvgPipe;

namespace {

constexpr u32 kKeyUnused = 0xC8008000;

struct GpuPipeEntry {
    u32 key;
    SDL_GPUGraphicsPipeline *pipeline;
    // Sixteen slots cover the four key bits from bit 26 up, as Pipeline_Variant indexes them.
    i32 variants[16]; // 1 + the index of each variant that renderers ask for, 0 when not looked for yet
};

GpuPipeEntry sPipes[1024];
i32 sPipeCount;

SDL_GPUShader *sVs;
SDL_GPUShader *sVu0Vs;
SDL_GPUShader *sVu4Vs;
SDL_GPUShader *sVu6Vs;
SDL_GPUShader *sFxVs;
SDL_GPUShader *sFragmentPrograms[kFragmentPrograms];
SDL_GPUShader *sDclutFs;

// The sampler and uniform block counts must match what the SPIR-V declares, since SDL lays out the
// bindings by them.
SDL_GPUShader *loadShader(std::span<const u32> words, SDL_GPUShaderStage stage, u32 samplers, u32 blocks)
{
    SDL_GPUShaderCreateInfo info{};
    info.code = reinterpret_cast<const Uint8 *>(words.data());
    info.code_size = words.size_bytes();
    info.entrypoint = "main";
    info.format = SDL_GPU_SHADERFORMAT_SPIRV;
    info.stage = stage;
    info.num_samplers = samplers;
    info.num_uniform_buffers = blocks;
    return SDL_CreateGPUShader(sDev, &info);
}

SDL_GPUShader *vertexShader(std::span<const u32> words, u32 blocks)
{
    return loadShader(words, SDL_GPU_SHADERSTAGE_VERTEX, 0, blocks);
}

SDL_GPUShader *fragmentShader(std::span<const u32> words, u32 samplers)
{
    return loadShader(words, SDL_GPU_SHADERSTAGE_FRAGMENT, samplers, 1);
}

// The mask counts only with its enable flag set; without the flag SDL writes all channels, even
// for a mask of 0.
SDL_GPUColorTargetBlendState writing(SDL_GPUColorComponentFlags channels)
{
    SDL_GPUColorTargetBlendState state{};
    state.color_write_mask = channels;
    state.enable_color_write_mask = true;
    return state;
}

// Alpha is replaced.
SDL_GPUColorTargetBlendState blending(SDL_GPUColorComponentFlags channels, SDL_GPUBlendFactor source,
                                      SDL_GPUBlendFactor destination, SDL_GPUBlendOp operation)
{
    SDL_GPUColorTargetBlendState state = writing(channels);
    state.enable_blend = true;
    state.src_color_blendfactor = source;
    state.dst_color_blendfactor = destination;
    state.color_blend_op = operation;
    state.src_alpha_blendfactor = SDL_GPU_BLENDFACTOR_ONE;
    state.dst_alpha_blendfactor = SDL_GPU_BLENDFACTOR_ZERO;
    state.alpha_blend_op = SDL_GPU_BLENDOP_ADD;
    return state;
}

SDL_GPUColorTargetBlendState colourState(const PipelineState &state)
{
    // PipelineState's numbers index both tables, so their order is fixed. Source 2, destination 3
    // and operation 0 give the usual mix: source times its alpha plus destination times one minus
    // that alpha.
    static constexpr SDL_GPUBlendFactor kFactors[] = {
        SDL_GPU_BLENDFACTOR_ZERO,           SDL_GPU_BLENDFACTOR_ONE,
        SDL_GPU_BLENDFACTOR_SRC_ALPHA,      SDL_GPU_BLENDFACTOR_ONE_MINUS_SRC_ALPHA,
        SDL_GPU_BLENDFACTOR_DST_ALPHA,      SDL_GPU_BLENDFACTOR_ONE_MINUS_DST_ALPHA,
        SDL_GPU_BLENDFACTOR_CONSTANT_COLOR, SDL_GPU_BLENDFACTOR_ONE_MINUS_CONSTANT_COLOR,
        SDL_GPU_BLENDFACTOR_DST_COLOR,
    };
    static constexpr SDL_GPUBlendOp kOperations[] = {SDL_GPU_BLENDOP_ADD, SDL_GPU_BLENDOP_SUBTRACT,
                                                     SDL_GPU_BLENDOP_REVERSE_SUBTRACT};
    const auto channels = static_cast<SDL_GPUColorComponentFlags>(state.channels);
    if (!state.blends)
        return writing(channels);
    return blending(channels, kFactors[state.source], kFactors[state.destination], kOperations[state.operation]);
}

SDL_GPUDepthStencilState depthState(const PipelineState &state)
{
    static constexpr SDL_GPUCompareOp kTests[] = {SDL_GPU_COMPAREOP_NEVER, SDL_GPU_COMPAREOP_ALWAYS,
                                                  SDL_GPU_COMPAREOP_GREATER_OR_EQUAL, SDL_GPU_COMPAREOP_GREATER};
    // Lets a pixel through while its stencil equals the reference, then raises it. With both at 0,
    // the first fragment passes and leaves 1, and a second one on the same pixel fails, so
    // overlapping triangles don't blend twice. A fragment that fails the depth test doesn't use up
    // the pixel. Clamping keeps 255 from wrapping to 0.
    constexpr SDL_GPUStencilOpState kOnce{SDL_GPU_STENCILOP_KEEP, SDL_GPU_STENCILOP_INCREMENT_AND_CLAMP,
                                          SDL_GPU_STENCILOP_KEEP, SDL_GPU_COMPAREOP_EQUAL};
    SDL_GPUDepthStencilState depth{};
    depth.compare_op = kTests[state.depthTest];
    // Stays on even for the test that always passes, because the card writes no depth while the
    // test is disabled.
    depth.enable_depth_test = true;
    depth.enable_depth_write = state.writesDepth;
    if (state.drawsOnce) {
        depth.enable_stencil_test = true;
        depth.front_stencil_state = kOnce;
        depth.back_stencil_state = kOnce;
        depth.compare_mask = 0xFF;
        depth.write_mask = 0xFF;
    }
    return depth;
}

// The first number is the shader's input location. The colour bytes arrive as 0 to 1, so 255 reads
// as 1.0.
constexpr SDL_GPUVertexAttribute kGsAttributes[] = {
    {0, 0, SDL_GPU_VERTEXELEMENTFORMAT_FLOAT3, offsetof(GsDrawVertex, x)},
    {1, 0, SDL_GPU_VERTEXELEMENTFORMAT_UBYTE4_NORM, offsetof(GsDrawVertex, r)},
    {2, 0, SDL_GPU_VERTEXELEMENTFORMAT_FLOAT3, offsetof(GsDrawVertex, s)},
};
constexpr SDL_GPUVertexBufferDescription kGsVertex{0, sizeof(GsDrawVertex), SDL_GPU_VERTEXINPUTRATE_VERTEX, 0};

constexpr SDL_GPUVertexAttribute kVuAttributes[] = {
    {0, 0, SDL_GPU_VERTEXELEMENTFORMAT_FLOAT4, offsetof(GsVuVertex, quad[0])},
    {1, 0, SDL_GPU_VERTEXELEMENTFORMAT_FLOAT4, offsetof(GsVuVertex, quad[1])},
    {2, 0, SDL_GPU_VERTEXELEMENTFORMAT_FLOAT4, offsetof(GsVuVertex, quad[2])},
};
constexpr SDL_GPUVertexBufferDescription kVuVertex{0, sizeof(GsVuVertex), SDL_GPU_VERTEXINPUTRATE_VERTEX, 0};

SDL_GPUGraphicsPipeline *makeDrawPipeline(u32 key)
{
    static constexpr SDL_GPUPrimitiveType kPrimitives[] = {
        SDL_GPU_PRIMITIVETYPE_TRIANGLELIST, SDL_GPU_PRIMITIVETYPE_LINELIST, SDL_GPU_PRIMITIVETYPE_POINTLIST};
    // Not static like the table above: the shaders are loaded at run time, and a static table
    // would keep the pointers of the first call.
    SDL_GPUShader *const vertexPrograms[] = {sVs, sVu0Vs, sVu4Vs, sVu6Vs};

    const PipelineState state = Pipeline_State(key);
    // A pipeline must match the targets of its render pass, so the second target is described even
    // when nothing is written to it; its mask is then 0.
    const SDL_GPUColorTargetDescription targets[] = {
        {kColourFormat, colourState(state)},
        {kAuxFormat, writing(state.writesAux ? SDL_GPU_COLORCOMPONENT_R : 0)},
    };
    SDL_GPUGraphicsPipelineCreateInfo info{};
    info.target_info.color_target_descriptions = targets;
    info.target_info.num_color_targets = std::size(targets);
    // This kind takes no vertex buffer and declares no depth target, so it fits only a render pass
    // without a depth attachment.
    if (state.depthClut) {
        info.vertex_shader = sFxVs;
        info.fragment_shader = sDclutFs;
        return SDL_CreateGPUGraphicsPipeline(sDev, &info);
    }

    info.vertex_shader = vertexPrograms[state.vertices];
    info.fragment_shader = sFragmentPrograms[state.fragments];
    info.vertex_input_state = {
        .vertex_buffer_descriptions = state.vertices == kFromGs ? &kGsVertex : &kVuVertex,
        .num_vertex_buffers = 1,
        .vertex_attributes = state.vertices == kFromGs ? kGsAttributes : kVuAttributes,
        .num_vertex_attributes = 3,
    };
    info.primitive_type = kPrimitives[state.primitive];
    info.depth_stencil_state = depthState(state);
    info.target_info.depth_stencil_format = sDepthFormat;
    info.target_info.has_depth_stencil_target = true;
    return SDL_CreateGPUGraphicsPipeline(sDev, &info);
}

const char *pipeline_file()
{
    const char *name = Port_GetEnv("KLW_PIPELINES");
    return name ? name : "klw_pipelines.txt";
}

// A linear search over the whole table; Pipeline_Variant remembers its results and so avoids
// repeating it.
i32 findKey(u32 key)
{
    for (i32 i = 0; i < sPipeCount; i++) {
        if (sPipes[i].key == key)
            return i;
    }
    return -1;
}

// Without sShadowStencil, keys that differ only in kKeyAlphaVariant become one. Keys go through
// here before the search, or the table would hold the same pipeline twice.
u32 supportedKey(u32 key)
{
    return sShadowStencil ? key : key & ~kKeyAlphaVariant;
}

// The first pipeline stands in for one that cannot be made.
i32 pipeline_create(u32 key, bool record)
{
    // A full table answers with index 0 as well, so a caller that must know what it got compares
    // keys, as Pipeline_Variant does.
    if (sPipeCount == static_cast<i32>(std::size(sPipes)))
        return 0;

    const u64 start = Clock_Now();
    SDL_GPUGraphicsPipeline *pipeline = makeDrawPipeline(key);
    const u64 taken = Clock_Now() - start;
    gDrawPipeNs += taken;
    gGpuPipeNs += taken;
    // Nothing is stored for the key, so asking for it again tries again.
    if (!pipeline) {
        std::fprintf(stderr, "klw: pipeline %08x: %s\n", key, SDL_GetError());
        return 0;
    }

    // Keys that came from the file are not recorded, or each run would append them once more.
    if (record) {
        gGpuNewPipes++;
        if (std::FILE *file = std::fopen(pipeline_file(), "a")) {
            std::fprintf(file, "%08x\n", key);
            std::fclose(file);
        }
    }
    sPipes[sPipeCount] = {key, pipeline, {}};
    return sPipeCount++;
}

// A pass over a whole target, which reads textures and writes colour only.
SDL_GPUGraphicsPipeline *makeFullScreen(std::span<const u32> program, u32 samplers, SDL_GPUTextureFormat format,
                                        const SDL_GPUColorTargetBlendState &blend)
{
    SDL_GPUShader *fragment = sFxVs ? fragmentShader(program, samplers) : nullptr;
    if (!fragment)
        return nullptr;
    const SDL_GPUColorTargetDescription target{format, blend};
    SDL_GPUGraphicsPipelineCreateInfo info{};
    info.vertex_shader = sFxVs;
    info.fragment_shader = fragment;
    info.target_info.color_target_descriptions = &target;
    info.target_info.num_color_targets = 1;
    SDL_GPUGraphicsPipeline *pipeline = SDL_CreateGPUGraphicsPipeline(sDev, &info);
    // The pipeline keeps what it needs of the shader. The vertex program stays loaded because
    // other pipelines share it.
    SDL_ReleaseGPUShader(sDev, fragment);
    return pipeline;
}

constexpr SDL_GPUColorComponentFlags kRgb =
    SDL_GPU_COLORCOMPONENT_R | SDL_GPU_COLORCOMPONENT_G | SDL_GPU_COLORCOMPONENT_B;

} // namespace

bool Pipelines_LoadDrawPrograms()
{
    sVs = vertexShader(kGsVertSpv, 0);
    // PipelineState's fragment number indexes this order. The assertion below checks the count,
    // not the order.
    const std::span<const u32> fragments[] = {kGsFragSpv,      kGsnzFragSpv,   kGswbFragSpv,    kPlainFragSpv,
                                              kPlainnzFragSpv, kColourFragSpv, kColournzFragSpv};
    static_assert(std::size(fragments) == kFragmentPrograms);
    std::ranges::transform(fragments, sFragmentPrograms,
                           [](std::span<const u32> words) { return fragmentShader(words, 2); });
    return sVs && std::ranges::all_of(sFragmentPrograms, [](SDL_GPUShader *program) { return program != nullptr; });
}

// These vertex programs take one uniform block each, where the one for GS vertices takes none.
bool Pipelines_LoadVuPrograms()
{
    sVu0Vs = vertexShader(kVu0VertSpv, 1);
    sVu4Vs = vertexShader(kVu4VertSpv, 1);
    sVu6Vs = vertexShader(kVu6VertSpv, 1);
    return sVu0Vs && sVu4Vs && sVu6Vs;
}

bool Pipelines_MakeOutline()
{
    sFxVs = vertexShader(kFxVertSpv, 0);
    // Reverse subtraction takes the program's output away from the target: 0.8 in the target and
    // 0.3 from the program leave 0.5. Alpha is masked out and keeps its value.
    sOutlinePipe = makeFullScreen(
        kOutlineFragSpv, 1, kColourFormat,
        blending(kRgb, SDL_GPU_BLENDFACTOR_ONE, SDL_GPU_BLENDFACTOR_ONE, SDL_GPU_BLENDOP_REVERSE_SUBTRACT));
    return sOutlinePipe != nullptr;
}

bool Pipelines_MakeLook()
{
    // Three samplers, for the picture's copy, the depth and the mean that the look pass binds.
    sGradePipe = makeFullScreen(kGradeFragSpv, 3, kColourFormat, writing(kRgb));
    return sGradePipe != nullptr;
}

bool Pipelines_MakeAverage()
{
    // The weights are blend constants, not part of the pipeline, so whoever draws with it has to
    // set them first. A constant of 0.25 gives a quarter of the new value and three quarters of
    // the old.
    sAvgPipe = makeFullScreen(kAvgFragSpv, 1, kBalanceFormat,
                              blending(kRgb | SDL_GPU_COLORCOMPONENT_A, SDL_GPU_BLENDFACTOR_CONSTANT_COLOR,
                                       SDL_GPU_BLENDFACTOR_ONE_MINUS_CONSTANT_COLOR, SDL_GPU_BLENDOP_ADD));
    return sAvgPipe != nullptr;
}

bool Pipelines_LoadDepthClut()
{
    sDclutFs = fragmentShader(kDclutFragSpv, 3);
    return sDclutFs != nullptr;
}

void Pipelines_Release()
{
    // The pointers are cleared as well, since LookPass_Draw tests sGradePipe to see whether it can
    // run.
    for (SDL_GPUGraphicsPipeline **pipeline : {&sOutlinePipe, &sGradePipe, &sAvgPipe}) {
        SDL_ReleaseGPUGraphicsPipeline(sDev, *pipeline);
        *pipeline = nullptr;
    }
    const auto release = [](SDL_GPUShader *&shader) {
        SDL_ReleaseGPUShader(sDev, shader);
        shader = nullptr;
    };
    for (SDL_GPUShader **shader : {&sVs, &sVu0Vs, &sVu4Vs, &sVu6Vs, &sFxVs, &sDclutFs})
        release(*shader);
    std::ranges::for_each(sFragmentPrograms, release);
}

void Pipelines_MakeEarlierOnes()
{
    std::FILE *file = std::fopen(pipeline_file(), "r");
    if (!file)
        return;
    const u64 start = Clock_Now();
    i32 made = 0;
    // Reading ends at the end of the file or at the first text that isn't a hexadecimal number.
    for (u32 key; std::fscanf(file, "%x", &key) == 1;) {
        // Reduced before the search, so that a file written with stencil support also serves
        // without it, and two keys that become equal are made once.
        key = supportedKey(key);
        // Keys with any bit of kKeyUnused set are passed over, so a file with such lines does no
        // harm to the rest.
        if (findKey(key) >= 0 || (key & kKeyUnused))
            continue;
        pipeline_create(key, false);
        made++;
    }
    std::fclose(file);
    std::fprintf(stderr, "klw: %d pipelines of earlier runs created in %.0f ms (%s)\n", made,
                 static_cast<double>(Clock_Now() - start) / 1e6, pipeline_file());
}

i32 Pipelines_Count()
{
    return sPipeCount;
}

u32 Pipelines_Key(i32 index)
{
    return index >= 0 && index < sPipeCount ? sPipes[index].key : 0;
}

// An index outside the table gives null, which covers index 0 returned while the table is still
// empty.
SDL_GPUGraphicsPipeline *Pipelines_Get(i32 index)
{
    return index >= 0 && index < sPipeCount ? sPipes[index].pipeline : nullptr;
}

SDL_GPUGraphicsPipeline *Pipelines_For(const GsDraw &draw)
{
    return Pipeline_CanDraw(Pipelines_Key(draw.pipeline), draw) ? Pipelines_Get(draw.pipeline) : nullptr;
}

int pipe_get(u32 key)
{
    key = supportedKey(key);
    const i32 known = findKey(key);
    return known >= 0 ? known : pipeline_create(key, true);
}

// The bits must lie within 26 to 29. Shifted down they pick the slot: bit 26 alone is slot 1, bits
// 26 and 28 together are slot 5.
i32 Pipeline_Variant(i32 index, u32 bits)
{
    constexpr u32 kFirstBit = 26;
    static_assert(kKeyNoAux == 1 << kFirstBit);
    GpuPipeEntry &entry = sPipes[index];
    // The table is a fixed array, so this reference stays valid while pipe_get appends an entry.
    i32 &known = entry.variants[bits >> kFirstBit];
    if (!known) {
        const u32 wanted = entry.key | bits;
        const i32 variant = pipe_get(wanted);
        known = 1 + (sPipes[variant].key == wanted ? variant : index);
    }
    return known - 1;
}

} // namespace sdlgpu
