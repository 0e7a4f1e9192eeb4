/*
 * Checks which files count as music, by the ending of the name or by the first bytes, and which
 * track the selector picks. The selector remembers its last pick between calls, so the second test
 * depends on the order of its calls.
 */
#include "audio/music.h"
#include "tests/audio/media.h"

#include <gtest/gtest.h>

#include <set>

namespace {

TEST(Music, KnowsItsFormatsByNameOrContent)
{
    struct Case {
        const char *name, *content;
        bool known;
    };
    constexpr Case cases[] = {
        {"a.MP3", "", true},      {"b.Flac", "", true},         {"c.wav", "", true},      {"mp3", "", false},
        {"d.bin", "ID3\4", true}, {"e.bin", "RIFF", true},      {"f.bin", "fLaC", true},  {"g.bin", "\xFF\xFB", true},
        {"h.bin", "ID", false},   {"i.bin", "\xFF\xDF", false}, {"j.bin", "RIFX", false}, {"k.adx", "\x80", false},
        {"l.bin", "\xFF", false},
    };
    const TestFolder folder;
    for (const Case &c : cases)
        EXPECT_EQ(PortMa_Format(folder.write(c.name, c.content).c_str()), c.known) << c.name;
    EXPECT_FALSE(PortMa_Format((folder / "missing").c_str()));
}

TEST(Music, NeverPicksTheSameTrackTwice)
{
    constexpr i32 two[] = {5, 9}, one[] = {7};
    const i32 first = PortSongs_SelectorTrack(two, 2);
    // 5 and 9 make 14, so 14 - first is the other track: after 5 the picks must run 9, 5, 9.
    for (i32 i = 0; i < 10; i++)
        EXPECT_EQ(PortSongs_SelectorTrack(two, 2), i % 2 ? first : 14 - first);
    EXPECT_EQ(PortSongs_SelectorTrack(one, 1), 7);
    EXPECT_EQ(PortSongs_SelectorTrack(one, 1), 7);

    std::set<i32> themes;
    for (i32 i = 0, last = 0; i < 500; i++) {
        // Without a list the picks come from the themes 8 to 16, and 500 calls must bring up all
        // nine.
        const i32 track = PortSongs_SelectorTrack(nullptr, 0);
        EXPECT_NE(track, last);
        themes.insert(last = track);
    }
    EXPECT_EQ(themes, (std::set<i32>{8, 9, 10, 11, 12, 13, 14, 15, 16}));
}

} // namespace
