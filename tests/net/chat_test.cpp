/*
 * Tests how the chat cleans, repeats, limits and remembers its lines. The chat's state is global,
 * so the fixture enables and resets it before each test. hear() and say() move the clock forward
 * first, so that the limit on frequent lines doesn't refuse theirs; the test of that limit also
 * calls PortChat_Heard and PortChat_Say directly.
 */
#include "net/chat.h"

#include "platform/clock.h"
#include "tests/hostile/outside.h"

#include <gtest/gtest.h>

#include <string>
#include <vector>

namespace {

constexpr u64 kMs = 1000000;

class Chat : public testing::Test {
protected:
    Chat()
    {
        PortChat_EnabledSet(1);
        PortChat_Reset();
    }

    static std::string newest()
    {
        ChatLine line = {};
        PortChat_Line(PortChat_Count() - 1, &line);
        return line.text;
    }

    static std::vector<std::string> due(u32 now)
    {
        std::vector<std::string> lines;
        char text[160];
        u32 number;
        for (i32 length; (length = PortChat_Outgoing(now, &number, text)) > 0;)
            lines.emplace_back(text, length);
        return lines;
    }

    static i32 say(const char *text)
    {
        Clock_Forward(1000 * kMs);
        return PortChat_Say(text);
    }

    // Goes up with each heard line, because a number that comes again is taken for a repetition.
    u32 number_ = 1;
    void hear(const std::string &text)
    {
        Clock_Forward(500 * kMs);
        PortChat_Heard(number_++, text.data(), static_cast<u32>(text.size()));
    }
};

TEST_F(Chat, KeepsOnlyWhatCanBeShown)
{
    // A line keeps at most 160 bytes. After 159 letters a two-byte character would end at byte
    // 161, so it is dropped whole, and the b behind it doesn't fill the gap.
    const std::string most(160, 'a');
    const struct {
        std::string heard, kept;
    } cases[] = {
        {"  hi  ", "hi"},
        {"a\x1B[31m\x7F\nb", "a[31mb"},
        {"\xC2\x85"
         "caf\xC3\xA9",
         "caf\xC3\xA9"},                                                          // a control character of two bytes
        {"x\xED\xA0\x80\xC0\xAF\xF4\x90\x80\x80y", "xy"},                         // no characters at all
        {"\xF0\x9F\x91\x8D\xE2\x82\xAC\xE2\x82", "\xF0\x9F\x91\x8D\xE2\x82\xAC"}, // cut at its end
        {most + "bbb", most},
        {most.substr(1) + "\xC3\xA9" + "b", most.substr(1)},
    };
    for (const auto &c : cases) {
        hear(c.heard);
        EXPECT_EQ(newest(), c.kept);
    }
    const i32 count = PortChat_Count();
    hear("   ");
    hear("\x01\x02");
    EXPECT_EQ(PortChat_Count(), count);
    EXPECT_EQ(say("   "), 0);
}

TEST_F(Chat, SendsEachLineThreeTimes)
{
    EXPECT_EQ(say("one"), 1);
    EXPECT_EQ(due(1000), std::vector<std::string>{"one"});
    // Repetitions are 120 apart: 1119 is one too early, 1120 and 1240 bring the second and third,
    // and then the line is done.
    EXPECT_EQ(due(1119).size(), 0u);
    EXPECT_EQ(due(1120).size(), 1u);
    EXPECT_EQ(due(1240).size(), 1u);
    EXPECT_EQ(due(9000).size(), 0u);

    // Four lines wait at a time, so e takes the place of a and is sent first.
    for (const char *text : {"a", "b", "c", "d", "e"})
        say(text);
    EXPECT_EQ(due(0), (std::vector<std::string>{"e", "b", "c", "d"})); // the oldest has made room
}

TEST_F(Chat, NobodyFloodsTheOther)
{
    EXPECT_EQ(say("first"), 1);
    EXPECT_EQ(PortChat_Say("too soon"), 0);
    hear("heard");
    PortChat_Heard(number_ - 1, "heard", 5); // again, since lines are sent three times
    PortChat_Heard(number_++, "too soon", 8);
    EXPECT_EQ(PortChat_Count(), 2);
    // Muted lines are dropped and not just hidden: the count is still 2 after unmuting.
    PortChat_MutedSet(1);
    hear("muted");
    PortChat_MutedSet(0);
    EXPECT_EQ(PortChat_Count(), 2);
}

TEST_F(Chat, RemembersTheNewestLines)
{
    for (i32 i = 0; i < kChatLinesKept + 3; i++)
        hear(std::to_string(i));
    ChatLine line;
    EXPECT_FALSE(PortChat_Line(2, &line));
    EXPECT_FALSE(PortChat_Line(-1, &line));
    EXPECT_FALSE(PortChat_Line(kChatLinesKept + 3, &line));
    ASSERT_TRUE(PortChat_Line(3, &line));
    EXPECT_STREQ(line.text, "3");
}

TEST_F(Chat, SurvivesAnyLine)
{
    Outside outside;
    tryHostile(2'000, [&] {
        const std::string line =
            outside.change("h\u00E9 \u540D \U0001F600" + std::string(outside.below(160), ' ') + "%s");
        // The cut at 160 bytes may split a character, and dump() throws on text that isn't valid
        // UTF-8.
        hear(line.substr(0, 160));
        ASSERT_NO_THROW(static_cast<void>(nlohmann::json(newest()).dump())) << "half a letter";
    });
    EXPECT_GT(PortChat_Count(), 0);
}

} // namespace
