// The music of the menus, and the opening movie.
#include "tests/disc/adx.h"
#include "tests/disc/sample.h"

#include <cmath>
#include <cstdio>
#include <deque>
#include <stdexcept>

namespace {

constexpr i32 kRate = 32000;
constexpr float kBeat = 0.42f;

// In half tones above the A below middle C.
float pitch(i32 tone)
{
    return 220 * std::pow(2.0f, static_cast<float>(tone) / 12);
}

// A chord for each bar: its bass, and the three tones that are played one after the other above it.
struct Bar {
    i32 bass;
    i32 tones[3];
    i32 melody[2];
};

void play(const Bar &bar, float start, std::vector<Note> &notes)
{
    constexpr i32 order[] = {0, 1, 2, 1, 0, 1, 2, 1};
    notes.push_back({pitch(bar.bass), start, 4 * kBeat, 0.9f});
    for (i32 i = 0; i < 8; i++) {
        const float at = start + static_cast<float>(i) * kBeat / 2;
        notes.push_back({pitch(bar.tones[order[i]]), at, 2 * kBeat, 0.35f});
    }
    notes.push_back({pitch(bar.melody[0]), start, 3 * kBeat, 0.6f});
    notes.push_back({pitch(bar.melody[1]), start + 2.5f * kBeat, 1.5f * kBeat, 0.5f});
}

Samples playBars(std::initializer_list<Bar> bars)
{
    std::vector<Note> notes;
    float start = 0;
    for (const Bar &bar : bars) {
        play(bar, start, notes);
        start += 4 * kBeat;
    }
    // What sounds on after the last bar would be cut off by the loop.
    for (Note &note : notes)
        note.length = std::min(note.length, start - note.start);
    constexpr float behindEffects = 0.25f;
    return playNotes(notes, kRate, behindEffects);
}

Bytes writeMenuMusic()
{
    return writeAdx(playBars({
                        {-9, {3, 7, 10}, {15, 14}},  // C
                        {-12, {0, 3, 7}, {12, 10}},  // A minor
                        {-16, {-4, 0, 3}, {8, 10}},  // F
                        {-14, {-2, 2, 5}, {14, 17}}, // G
                        {-9, {3, 7, 10}, {19, 15}},
                        {-5, {-2, 2, 7}, {14, 10}}, // E minor
                        {-16, {-4, 0, 3}, {12, 15}},
                        {-14, {-2, 2, 5}, {14, 10}},
                    }),
                    kRate, true);
}

// Behind the waterfall where the stories live.
Bytes writeStoryMusic()
{
    return writeAdx(playBars({
                        {-12, {0, 3, 7}, {12, 15}},  // A minor
                        {-16, {-4, 0, 3}, {8, 12}},  // F
                        {-9, {3, 7, 10}, {15, 10}},  // C
                        {-14, {-2, 2, 5}, {14, 10}}, // G
                        {-12, {0, 3, 7}, {19, 15}},
                        {-7, {-2, 2, 5}, {17, 14}}, // D minor
                        {-5, {-1, 2, 7}, {14, 11}}, // E
                        {-12, {0, 3, 7}, {12, 7}},
                    }),
                    kRate, true);
}

// Three seconds: the name appears and fades out again. Coded as the disc's movies are: for interlaced pictures, with
// another scale from block to block.
Bytes writeOpening()
{
    const std::string command = R"(ffmpeg -v error -f lavfi -i "gradients=s=512x448:r=30000/1001:d=3:speed=0.008
        :c0=0x0c1838:c1=0x4a7ac0:nb_colors=2:x0=0:y0=0:x1=511:y1=447,
        drawtext=text=Klexane:fontsize=84:fontcolor=white:alpha='min(t/0.8,1)*min((3-t)/0.5,1)'
        :x=(w-tw)/2:y=(h-th)/2" -pix_fmt yuv420p -c:v mpeg2video -g 1 -b:v 2M )"
                                "-flags +ildct -scplx_mask 0.5 -lumi_mask 0.8 -f vob -";
    std::FILE *movie = popen(command.c_str(), "r");
    Bytes bytes;
    for (int next; movie && (next = std::getc(movie)) != EOF;)
        bytes.put(static_cast<u8>(next));
    if (!movie || pclose(movie))
        throw std::runtime_error("ffmpeg cannot make the opening movie");
    return bytes;
}

Bytes writeOpeningMusic()
{
    return writeAdx(playNotes(
                        {
                            {pitch(-9), 0, 3, 0.8f},
                            {pitch(3), 0.1f, 2.8f, 0.5f},
                            {pitch(10), 0.3f, 2.6f, 0.5f},
                            {pitch(15), 0.5f, 2.4f, 0.6f},
                            {pitch(19), 0.7f, 2.2f, 0.7f},
                        },
                        kRate),
                    kRate, false);
}

// The songs of battles and menus: the same few chords, each time in another order and at another height.
Bytes writeSong(i32 number)
{
    constexpr Bar kBars[] = {
        {-9, {3, 7, 10}, {15, 14}},  // C
        {-12, {0, 3, 7}, {12, 15}},  // A minor
        {-16, {-4, 0, 3}, {8, 12}},  // F
        {-14, {-2, 2, 5}, {14, 10}}, // G
        {-5, {-2, 2, 7}, {14, 19}},  // E minor
    };
    constexpr i32 kOrders[][4] = {{1, 3, 2, 4}, {0, 2, 0, 3}, {1, 2, 0, 3}, {4, 2, 1, 3}};
    constexpr i32 kHeights[] = {0, 2, -3, 5, -1, 4, -5, 1};
    const i32 height = kHeights[number % 8];
    const auto &order = kOrders[(number / 8 + number) % 4];
    Bar bars[4];
    for (i32 i = 0; i < 4; i++) {
        bars[i] = kBars[order[i]];
        bars[i].bass += height;
        for (i32 &tone : bars[i].tones)
            tone += height;
        for (i32 &tone : bars[i].melody)
            tone += height;
    }
    return writeAdx(playBars({bars[0], bars[1], bars[2], bars[3]}), kRate, true);
}

const SampleFile menuMusic(2070, writeMenuMusic);
const std::deque<SampleFile> songs = [] {
    constexpr i32 kFirstFile = 2070;
    struct Range {
        i32 first, last;
    };
    constexpr Range kSongs[] = {
        {1, 24},              // battles and tournaments
        {35, 44}, {52, 53},   // menus
        {84, 84}, {185, 185}, // tournaments
    };
    std::deque<SampleFile> files;
    for (const Range &range : kSongs) {
        for (i32 song = range.first; song <= range.last; song++)
            files.emplace_back(kFirstFile + song, [song] { return writeSong(song); });
    }
    return files;
}();
const SampleFile storyMusic(2156, writeStoryMusic);
const SampleFile firstSagaMusic(2100, writeStoryMusic);
const SampleFile opening("disc/DATA/WQ4USOP.PSS", writeOpening);
const SampleFile openingMusic("disc/DATA/WQ4USOP.ADX", writeOpeningMusic);
const SampleFile ending("disc/DATA/WQ4USED.PSS", writeOpening);
const SampleFile endingMusic("disc/DATA/WQ4USED.ADX", writeOpeningMusic);

} // namespace
