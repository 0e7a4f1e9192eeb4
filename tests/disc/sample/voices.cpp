// The voices of the menus' guides: they chatter in tones, each at a height of its own. And the announcers of battles,
// who blow a few notes for every banner.
#include "tests/disc/adx.h"
#include "tests/disc/sample.h"

#include <deque>

namespace {

constexpr i32 kRate = 16000;

// The lines of each menu, in the language that a new save has.
constexpr i32 kOtherLanguage = 1372;
struct Lines {
    i32 first, count;
};
constexpr Lines kMenus[] = {
    {33688, 28},  // data center
    {34505, 48},  // items: the menu, then the shop
    {34553, 65},  // title and main menu
    {34618, 41},  // options
    {34139, 48},  // story: the host
    {34103, 26},  // the first saga's guide
    {33974, 6},   // and its narrator
    {34231, 16},  // wishes
    {34247, 12},  // duel
    {34259, 246}, // tournaments
    {34661, 84},  // ultimate modes
    {34749, 7},   // training: the first guide
    {33400, 63},  // and the second one
    {33463, 15},  // character reference
};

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

// The first lines are written, and all others are the same under other numbers. The files are kept where they are: each
// is in a list of all.
const std::deque<SampleFile> voices = [] {
    constexpr i32 kHeights[] = {520, 390, 310, 460}, kWritten = std::size(kHeights);
    const i32 first = kOtherLanguage + kMenus[0].first;
    std::deque<SampleFile> files;
    for (i32 line = 0; line < kWritten; line++)
        files.emplace_back(first + line,
                           [height = kHeights[line]] { return writeChatter(static_cast<float>(height)); });
    for (const Lines &lines : kMenus) {
        for (i32 line = &lines == kMenus ? kWritten : 0; line < lines.count; line++)
            files.emplace_back(kOtherLanguage + lines.first + line, first + line % kWritten);
    }
    constexpr i32 kStory = 146072, kChapters = 3, kLinesOfEach = 200; // what two say before they fight
    for (i32 line = 0; line < 2 * kChapters; line++)
        files.emplace_back(kStory + kLinesOfEach * (line / 2) + line % 2, first + line % kWritten);
    // Where players choose the language, they hear the other one at once.
    constexpr i32 kOptions = 34618, kOptionsLines = 41;
    files.emplace_back(kOptions, [] { return writeChatter(620); });
    for (i32 line = 1; line < kOptionsLines; line++)
        files.emplace_back(kOptions + line, kOptions);
    return files;
}();

// Ready, fight, two for a knock-out, out of the ring, time up.
constexpr i32 kFirstCall = 2417, kCallsOfEach = 7, kAnnouncers = 8;
const std::vector<std::vector<float>> kCalls = {{1, 1},           {1, 1.5f}, {1.5f, 1.25f, 2},
                                                {1.5f, 1.75f, 2}, {1.5f, 1}, {1.25f, 1}};

Bytes writeCall(i32 announcer, const std::vector<float> &tones)
{
    constexpr float kTone = 0.16f, kLast = 0.9f;
    const float height = 330 + 30 * static_cast<float>(announcer);
    std::vector<Note> notes;
    for (const float tone : tones)
        notes.push_back({height * tone, 0.02f + kTone * static_cast<float>(notes.size()), kTone * 2});
    notes.back().length = kLast;
    return writeAdx(playNotes(notes, kRate), kRate, false);
}

const std::deque<SampleFile> calls = [] {
    std::deque<SampleFile> files;
    for (i32 announcer = 0; announcer < kAnnouncers; announcer++) {
        for (i32 first = kFirstCall + kCallsOfEach * announcer; const std::vector<float> &tones : kCalls)
            files.emplace_back(first++, [announcer, &tones] { return writeCall(announcer, tones); });
    }
    return files;
}();

} // namespace
