// Test runs of the game that play tag-team rooms on their own, from the hub into the battle.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;
using testing::Not;

// One run of a room. The last of the lines has a second use: the run is stopped when it appears,
// so it must be the one that the game prints last.
struct TagRun {
    const char *name;
    std::map<std::string, std::string> variables;
    std::vector<std::string> lines; // that it prints, one after another
};

// Must stay in the namespace of TagRun, where GoogleTest looks for it. Failures then show the name
// of the run.
void PrintTo(const TagRun &run, std::ostream *out)
{
    *out << run.name;
}

// Seats 0 and 2 are the left team, which picks first.
const TagRun kRuns[] = {
    {"Video",
     {{"KLW_QVO", "1"}, {"KLX_TAG_VIDEO_TEST", "1"}, {"KLX_TAG_LONG_VIDEO", "1"}, {"KLX_TAG_TEST_ROSTER", "0,5,10,23"}},
     {"page=0\n", "page=9\n", "page=20\n", "page=9\n", "page=24\n", "page=10\n", "seat=0 chara=0 ", "seat=2 chara=10 ",
      "seat=1 chara=5 ", "seat=3 chara=23 ", "tag stage: chosen="}},
    {"LastChoiceTakenBack",
     {{"KLX_TEST_MODE", "4"},
      {"KLX_TAG_DRAFT_TEST", "1"},
      {"KLX_TAG_CPU_TEST", "1"},
      {"KLX_TAG_SELECT_TEST", "undo-last"},
      {"KLX_TAG_TIMEOUT_SEAT", "2"}},
     {"pressed triangle seat=2 undo=0 confirmed=1", "tag undo fixture: PASS phase=2 undo=0 others-retained=1"}},
    {"BackFromTheStages",
     {{"KLX_TEST_MODE", "4"},
      {"KLX_TAG_DRAFT_TEST", "1"},
      {"KLX_TAG_CPU_TEST", "1"},
      {"KLX_TAG_SELECT_TEST", "map-back"}},
     {"native map entered", "returned draft editable"}},
};

class TagRooms : public testing::TestWithParam<TagRun> {};

TEST_P(TagRooms, PlayOnTheirOwn)
{
    const TestFolder folder;
    std::map<std::string, std::string> environment = GetParam().variables;
    // Fills in what the run has not set itself, as insert does not replace existing variables.
    environment.insert({{"KLX_RENDER_TEST", "1"},
                        {"KLW_DATA", kSampleData},
                        {"KLW_SAVES", folder / "saves"},
                        {"KLW_GS", "none"},
                        {"KLW_NOSOUND", "1"}});
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = environment,
                                       .folder = folder.path(),
                                       .until = GetParam().lines.back(),
                                       .limit = std::chrono::seconds(200)});
    // Each search begins behind the previous find, so the order counts, and so do repeats: the
    // second page=9 of Video has to come after page=20 and cannot be the first one found again.
    // Other output may stand between the lines.
    size_t at = 0;
    for (const std::string &line : GetParam().lines) {
        at = run.errors.find(line, at);
        // Ends the test at the first line that is missing, since there would be no place from
        // which to look for the next.
        ASSERT_NE(at, std::string::npos) << line << "\n" << run.errors;
        at += line.size();
    }
    EXPECT_THAT(run.errors, Not(HasSubstr("file not found")));
}

// The names in the table have to be unique and made of letters, digits or underscores, or
// GoogleTest refuses them.
INSTANTIATE_TEST_SUITE_P(Runs, TagRooms, testing::ValuesIn(kRuns),
                         [](const auto &test) { return std::string(test.param.name); });

} // namespace
