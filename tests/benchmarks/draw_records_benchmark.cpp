// From GIF packets to draw records, and from GS memory to texels.
#include "gs/display.h"
#include "gs/texture/decode.h"
#include "tests/gs/gif_packet.h"
#include "tests/gs/recording_backend.h"

#include <benchmark/benchmark.h>

namespace {

constexpr u32 kPrimitives = 20000;

// A battle's frame: triangles and sprites with a few dozen textures and palettes, blended and not, mixed in short runs.
GifPacket frameOfAGame()
{
    constexpr u32 kTextured = 1 << 4, kBlend = 1 << 6, kUv = 1 << 8, kGouraud = 1 << 3;
    GifPacket packet;
    packet.target(0);
    // No step here: the two inner loops advance i by 20 each, so a round makes 40 primitives and
    // 500 rounds make exactly kPrimitives. A total that is no multiple of 40 would be overshot,
    // and the reported rate would be wrong.
    for (u32 i = 0; i < kPrimitives;) {
        // Moves on by 8 pages each round, from 256 to 504, and starts again after 32 rounds.
        const u32 page = 256 + i / 40 % 32 * 8;
        // Addresses count in blocks, 32 to a page. The texture is 256 x 256 (two to the power of 8
        // each way), with its palette one page before it.
        packet.reg(kGsTex0_1, u64{page} * 32 | 4ull << 14 | u64{kGsT8} << 20 | 8ull << 26 | 8ull << 30 | 1ull << 34 |
                                  u64{page - 1} * 32 << 37);
        packet.reg(kGsAlpha_1, i % 3 ? 0x44 : 0x48);
        packet.reg(kGsPrim, kGsTriangle | kTextured | kGouraud | (i % 2 ? kBlend : 0));
        std::vector<u64> triangles, sprites;
        for (u32 run = 0; run < 20; run++, i++) {
            for (u32 corner = 0; corner < 3; corner++) {
                triangles.push_back(0x3E800000'3F000000);
                triangles.push_back(0x3F800000'80808080);
                triangles.push_back(GifPacket::xyz(static_cast<float>(run * 10 + corner), 100, 1000));
            }
        }
        packet.list({kGsSt, kGsRgbaq, kGsXyz2}, triangles);
        packet.reg(kGsPrim, kGsSprite | kTextured | kUv | kBlend);
        for (u32 run = 0; run < 20; run++, i++) {
            const float x = static_cast<float>(run * 10);
            // UV has four fraction bits, so 0x100 is 16 texels: a sprite of 16 x 16 pixels shows
            // one texel per pixel.
            for (const u64 value : {u64{0}, GifPacket::xyz(x, 20), u64{0x01000100}, GifPacket::xyz(x + 16, 36)})
                sprites.push_back(value);
        }
        packet.list({kGsUv, kGsXyz2}, sprites);
    }
    return packet;
}

void BM_PacketsToRecords(benchmark::State &state)
{
    RecordingBackend backend;
    gGsMainFbp = 0;
    const GifPacket packet = frameOfAGame();
    for (auto _ : state) {
        // Emptied before sending and not after, so that the last frame's records are still there
        // to be counted below.
        GsDraw_EmptyLists();
        packet.send();
    }
    state.counters["primitives/s"] = benchmark::Counter(kPrimitives, benchmark::Counter::kIsIterationInvariantRate);
    state.counters["records"] = gsDrawCount;
}
BENCHMARK(BM_PacketsToRecords)->Unit(benchmark::kMillisecond);

void BM_DecodeTexture(benchmark::State &state)
{
    const u32 psm = static_cast<u32>(state.range(0));
    GsTexDecodeJob job{};
    // In units of 64 pixels: 8 * 64 = 512, the width of the job.
    job.tbw = 8;
    job.psm = static_cast<i32>(psm);
    job.bits = static_cast<i32>(Gs_PsmBits(psm));
    job.width = job.height = 512;
    std::vector<u32> pixels(512 * 512);
    job.output = pixels.data();
    for (auto _ : state)
        tex_decode_rows(job, 0, job.height);
    // Counts the decoded output, four bytes per texel, whatever the source format, so that the
    // formats can be compared.
    state.SetBytesProcessed(state.iterations() * 512 * 512 * 4);
}
BENCHMARK(BM_DecodeTexture)->ArgName("psm")->Arg(kGsCt32)->Arg(kGsCt16)->Arg(kGsT8)->Arg(kGsT4)->Arg(kGsT8H);

} // namespace
