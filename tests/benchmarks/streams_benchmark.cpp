// Streams and movies as multiples of real time, and movies beside another decoder on one thread.
#include "audio/adx/time_stretch.h"
#include "audio/mpeg2.h"
#include "tests/disc/adx.h"
#include "tests/places.h"

#include <benchmark/benchmark.h>

#include <chrono>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr i32 kRate = 48000;
constexpr double kPicturesPerSecond = 30000 / 1001.0;

void setTimesRealTime(benchmark::State &state, double seconds)
{
    // kIsRate divides by the time taken: ten seconds of sound or film made in two seconds show 5.
    state.counters["x real time"] = benchmark::Counter(seconds, benchmark::Counter::kIsRate);
}

void BM_AdxStream(benchmark::State &state)
{
    const Bytes file = writeAdx(playSine(440, 1, kRate), kRate, true);
    const auto track = AdxTrack::open({reinterpret_cast<const char *>(file.data()), file.size()}, true);
    track->mix = {{1, 0}, {1, 0}};
    const auto stretch = std::make_unique<TimeStretch>();
    double frames = 0;
    // Sums the sizes of what next returns rather than assuming a fixed one. At 48000 a second,
    // 96000 frames are two seconds.
    for (auto _ : state)
        frames += static_cast<double>(stretch->next(*track, static_cast<i32>(state.range(0))).size());
    setTimesRealTime(state, frames / kRate);
}
BENCHMARK(BM_AdxStream)->ArgName("speed")->Arg(1000)->Arg(1140);

// Ten seconds of the game's size of picture.
const char *moviePath()
{
    // Being static, the path is made by the first call: ffmpeg runs once, and the returned pointer
    // stays valid for later calls.
    static const std::string path = [] {
        const std::string file = std::string(kSampleFolder) + "/../benchmark.pss";
        // With -g 1 each picture is coded by itself, so none needs another to be decoded. Ten
        // seconds at 30000/1001 are 300 pictures.
        const std::string command = "ffmpeg -v error -y -f lavfi -i testsrc2=s=512x448:r=30000/1001:d=10,noise=alls=6 "
                                    "-pix_fmt yuv420p -c:v mpeg2video -g 1 -q:v 3 -f vob " +
                                    file;
        return std::system(command.c_str()) == 0 ? file : "";
    }();
    return path.c_str();
}

void BM_MoviePicture(benchmark::State &state)
{
    std::vector<u8> picture(512 * 448 * 4);
    Mpeg2Stream *movie = Mpeg2_Open(moviePath());
    i64 pictures = 0;
    for (auto _ : state) {
        // At the end of the movie it is opened anew and the picture asked for again, so each
        // iteration yields one picture. The reopening is part of the measured time.
        while (!Mpeg2_Next(movie, picture.data(), 512, 448, 128)) {
            Mpeg2_Close(movie);
            movie = Mpeg2_Open(moviePath());
        }
        pictures++;
    }
    Mpeg2_Close(movie);
    setTimesRealTime(state, static_cast<double>(pictures) / kPicturesPerSecond);
}
BENCHMARK(BM_MoviePicture)->Unit(benchmark::kMicrosecond);

// The other decoder tells how long it worked, without its start.
void BM_MoviePictureElsewhere(benchmark::State &state)
{
    constexpr i32 pictures = 300;
    for (auto _ : state) {
        // Both use one thread and end with four bytes per pixel, as in BM_MoviePicture. ffmpeg
        // reports to the error stream, hence 2>&1, and sed leaves just the number of seconds of
        // processor time.
        const std::string command = std::string("ffmpeg -threads 1 -filter_threads 1 -benchmark -i ") + moviePath() +
                                    " -pix_fmt rgba -f null - 2>&1 | sed -n 's/^bench: utime=\\([0-9.]*\\)s.*/\\1/p'";
        std::FILE *output = popen(command.c_str(), "r");
        double seconds = 0;
        if (std::fscanf(output, "%lf", &seconds) != 1)
            state.SkipWithError("ffmpeg says nothing");
        pclose(output);
        // If ffmpeg needs 1.5 seconds, a picture takes 5 ms and the speed is about 6.7 times real
        // time.
        state.SetIterationTime(seconds / pictures);
        state.counters["x real time"] = pictures / kPicturesPerSecond / seconds;
    }
}
BENCHMARK(BM_MoviePictureElsewhere)->Unit(benchmark::kMicrosecond)->UseManualTime()->Iterations(3);

} // namespace
