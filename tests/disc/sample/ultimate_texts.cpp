// The lines that all screens of the ultimate modes share.
#include "modes/ultimate/missions/select.h"
#include "tests/disc/archive.h"
#include "tests/disc/sample/ultimate.h"

#include <initializer_list>
#include <string>

namespace {

constexpr std::size_t kLines = 350;

struct Paragraph {
    std::size_t first;
    std::initializer_list<std::u16string_view> lines;
};

const Paragraph kTexts[] = {
    {15, {u"Will you train on?"}},
    {16, {u"Thirty missions cleared!", u"Fifty missions cleared!", u"All missions cleared!", u"Survival is open now."}},
    {kUbTextSurvival, {u"Step by Step", u"Who Comes Next?", u"Only the Best"}},
    {kUbTextRankUp, {u"You climb the ladder!", u"Well fought!", u"Better luck next time."}},
    {kUbTextCourses,
     {u"A Sunday Stroll", u"Up the Hill", u"Across the River", u"Over the Mountain", u"To the Very End"}},
    {kUbTextMissionKinds,
     {u"Send one fighter.", u"Send two fighters.", u"Send three fighters.", u"Send four fighters.",
      u"Send one fighter.", u"Send one fighter.", u"Send five fighters.", u"Send five fighters.",
      u"How long will you last?", u"The fighters are chosen.", u"Send five fighters.", u"Send one fighter.",
      u"Send one fighter.", u"Send one fighter."}},
    {kUbTextCostLimits + 1, {u"They may cost 10 points.", u"They may cost 15 points.", u"They may cost 20 points."}},
    {kUbTextDiscs - 2, {u"Ladder", u"Courses", u"Ladder", u"Courses"}},
};

// What the player did well, by the number in the battle's result.
struct Bonus {
    std::size_t number;
    std::u16string_view name;
};
constexpr Bonus kBonuses[] = {
    {0, u"Grand Finish"},      {1, u"Strong Finish"}, {2, u"Fine Finish"},         {3, u"Not a Scratch"},
    {4, u"By a Hair"},         {8, u"Every Smash"},   {9, u"Caught in Motion"},    {24, u"Fully Charged"},
    {28, u"Full Power"},       {32, u"Gone in Time"}, {37, u"Never on the Floor"}, {39, u"Sent Back"},
    {40, u"No Change Needed"}, {42, u"Clash"},        {45, u"Nothing in the Bag"},
};
constexpr std::size_t kBonusTexts = 32, kBonusCount = 48;

std::u16string numbered(std::u16string_view text, std::size_t number)
{
    const std::string digits = std::to_string(number);
    return std::u16string(text) + u" " + std::u16string(digits.begin(), digits.end());
}

} // namespace

Bytes writeUltimateTexts()
{
    constexpr std::u16string_view kMissionNames[kMissionsOnPage] = {u"One on One", u"Two by Two", u"On a Budget",
                                                                    u"Against All Odds", u"Full House"};
    std::vector<std::u16string> lines(kLines);
    for (const Paragraph &text : kTexts)
        std::copy(text.lines.begin(), text.lines.end(), lines.begin() + static_cast<std::ptrdiff_t>(text.first));
    for (std::size_t i = 0; i < kBonusCount; i++)
        lines[kBonusTexts + i] = numbered(u"Bonus", i + 1);
    for (const Bonus &bonus : kBonuses)
        lines[kBonusTexts + bonus.number] = bonus.name;
    for (std::size_t i = 0; i < kMissions; i++)
        lines[kUbTextMissions + i] = numbered(kMissionNames[i % kMissionsOnPage], i / kMissionsOnPage + 1);
    for (std::u16string &line : lines)
        line = line.empty() ? line : u"\uFEFF" + line; // as the disc marks its texts
    return writeTextTable({lines.begin(), lines.end()});
}
