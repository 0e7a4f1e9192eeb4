// The voices of the menus' guides: they chatter in tones, each at a height of its own.
#include "tests/disc/adx.h"
#include "tests/disc/sample.h"

#include <deque>

namespace {

constexpr i32 kRate = 16000;

// Title and main menu, in the language that a new save has.
constexpr i32 kFirstLine = 35925;
constexpr i32 kLines = 65;

Bytes writeChatter(float height)
{
    constexpr float kSyllable = 0.085f, kQuiet = 0.35f;
    constexpr float kTones[] = {1, 1.19f, 1.12f, 0,     1.33f, 1.19f, 1,     0.89f, 0, 1.12f, 1,     1.19f, 0.84f,
                                0, 1.12f, 1.33f, 1.19f, 0,     1,     1.12f, 1,     0, 1.19f, 0.89f, 1,     0.84f};
    std::vector<Note> notes;
    float start = 0.05f;
    for (const float tone : kTones) {
        if (tone > 0)
            notes.push_back({height * tone, start, kSyllable * 1.6f});
        start += kSyllable;
    }
    return writeAdx(playNotes(notes, kRate, kQuiet), kRate, false);
}

const SampleFile::Writer kGuides[] = {
    [] { return writeChatter(520); },
    [] { return writeChatter(390); },
    [] { return writeChatter(310); },
    [] { return writeChatter(460); },
};

// The files are kept where they are: each is in a list of all.
const std::deque<SampleFile> voices = [] {
    std::deque<SampleFile> files;
    for (i32 line = 0; line < kLines; line++)
        files.emplace_back(kFirstLine + line, kGuides[line % 4]);
    return files;
}();

} // namespace
