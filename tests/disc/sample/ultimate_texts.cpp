// The lines that all screens of the ultimate modes share.
#include "modes/ultimate/missions/select.h"
#include "tests/disc/archive.h"
#include "tests/disc/sample/ultimate.h"

#include <initializer_list>
#include <string>

namespace {

// Fills one table of 350 lines that the members of the ultimate modes share. Fixed paragraphs go
// in first, then numbered names for all bonuses, then the real names over them, then the missions.
// The mark at the start of each text is added last, in one pass over everything, so the tables
// here are written without it.
constexpr std::size_t kLines = 350;

struct Paragraph {
    std::size_t first;
    // This only points to its strings. They live as long as kTexts because the table is
    // initialised in place, but a copy of a Paragraph wouldn't keep them alive.
    std::initializer_list<std::u16string_view> lines;
};

// Each paragraph fills the lines from first on, and nothing checks for overlap. The last one
// begins two lines before kUbTextDiscs, so the pair of names stands both before and at that
// number.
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
    {0, u"Grand Finish"},   {1, u"Strong Finish"},       {2, u"Fine Finish"},        {3, u"Not a Scratch"},
    {4, u"By a Hair"},      {8, u"Every Smash"},         {9, u"Caught in Motion"},   {10, u"Open Door"},
    {13, u"Full Smash"},    {15, u"Chased Down"},        {16, u"Out of Thin Air"},   {17, u"Better Late"},
    {18, u"Last Word"},     {19, u"Full Stop"},          {24, u"Fully Charged"},     {25, u"Old Trick"},
    {26, u"Fine Art"},      {27, u"Showpiece"},          {28, u"Full Power"},        {31, u"Man Overboard"},
    {32, u"Gone in Time"},  {33, u"Stand Back"},         {34, u"Turned the Tables"}, {35, u"Firm Stand"},
    {36, u"Side Step"},     {37, u"Never on the Floor"}, {39, u"Sent Back"},         {40, u"No Change Needed"},
    {41, u"Light Fingers"}, {42, u"First Hit"},          {44, u"Well Stocked"},      {45, u"Nothing in the Bag"},
    {46, u"Stronger Beam"}, {47, u"Faster Fists"},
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
    // copy() doesn't make the list longer, so every paragraph has to end within kLines.
    for (const Paragraph &text : kTexts)
        std::copy(text.lines.begin(), text.lines.end(), lines.begin() + static_cast<std::ptrdiff_t>(text.first));
    for (std::size_t i = 0; i < kBonusCount; i++)
        lines[kBonusTexts + i] = numbered(u"Bonus", i + 1);
    for (const Bonus &bonus : kBonuses)
        lines[kBonusTexts + bonus.number] = bonus.name;
    // The names repeat on each page and the page number is added. With five to a page, i = 7 gives
    // the third name and 7 / 5 + 1 = 2, so "On a Budget 2".
    for (std::size_t i = 0; i < kMissions; i++)
        lines[kUbTextMissions + i] = numbered(kMissionNames[i % kMissionsOnPage], i / kMissionsOnPage + 1);
    // Empty lines stay empty and get no mark.
    for (std::u16string &line : lines)
        line = line.empty() ? line : u"\uFEFF" + line; // as the disc marks its texts
    return writeTextTable({lines.begin(), lines.end()});
}
