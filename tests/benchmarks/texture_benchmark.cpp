// From GS memory to texels.
#include "gs/memory/memory.h"
#include "gs/texture/decode.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

// The output has 32 bits per texel whatever the format, so an iteration counts as 512 * 512 * 4
// bytes, 1 MiB. That makes the formats' figures comparable.
void BM_DecodeTexture(benchmark::State &state)
{
    const u32 psm = static_cast<u32>(state.range(0));
    GsTexDecodeJob job{};
    // Counted in units of 64 texels: 8 * 64 = 512.
    job.tbw = 8;
    job.psm = static_cast<i32>(psm);
    job.width = job.height = 512;
    std::vector<u32> pixels(512 * 512);
    job.output = pixels.data();
    for (auto _ : state)
        tex_decode_rows(job, 0, job.height);
    state.SetBytesProcessed(state.iterations() * 512 * 512 * 4);
}
BENCHMARK(BM_DecodeTexture)->ArgName("psm")->Arg(kGsCt32)->Arg(kGsCt16)->Arg(kGsT8)->Arg(kGsT4)->Arg(kGsT8H);

} // namespace
