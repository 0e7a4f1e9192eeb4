#include "sys/files/bpe.h"
#include "tests/disc/byte_pairs.h"

#include <benchmark/benchmark.h>

#include <vector>

namespace {

// Flat areas with edges, as in a sprite sheet of 256 x 256 palette entries.
void BM_BpeDecode(benchmark::State &state)
{
    std::vector<u8> picture(0x10000);
    for (u32 i = 0; i < picture.size(); i++)
        picture[i] = static_cast<u8>((i % 256 / 11) ^ (i / 256 / 7) * 3);
    const std::vector<u8> packed = packBytePairs(picture);
    std::vector<u8> out(picture.size());
    for (auto _ : state)
        benchmark::DoNotOptimize(Bpe_Decode(packed.data(), out.data(), nullptr));
    state.SetBytesProcessed(static_cast<i64>(state.iterations() * picture.size()));
}
BENCHMARK(BM_BpeDecode);

} // namespace
