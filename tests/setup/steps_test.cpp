/*
 * Feeds lines of the installer's output to the parser and checks the rows, the error and the
 * percentage that come of them. tell() empties gRun first, while a direct Steps_Take() goes on
 * with the same run.
 */
#include "setup/window/steps.h"

#include <gtest/gtest.h>

#include <vector>

namespace {

void tell(const std::vector<const char *> &lines)
{
    gRun = {};
    for (const char *line : lines)
        Steps_Take(line);
}

TEST(SetupSteps, OnlyWholeLinesCount)
{
    const struct {
        const char *line;
        double best;
    } cases[] = {
        {"@progress 5 10 1 2", 0.5}, {"@progress 5 10 1 2 7", 0}, {"@progress 11 10 1 2", 0}, {"@progress 5 10 3 2", 0},
        {"@progress 0 0 1 2", 0},    {"@progress -5 10 1 2", 0},  {"@progress 5 10 1", 0},    {"progress 5 10 1 2", 0},
        {"@package 250", 1},         {"@package -5", 0},          {"@package 40", 0.4},       {"@unknown 5", 0},
    };
    for (const auto &c : cases) {
        tell({"@step 1 1 Game data", c.line});
        EXPECT_EQ(Steps_Running()->best, c.best) << c.line;
        tell({c.line});
        EXPECT_FALSE(Steps_Running()) << c.line;
    }
}

TEST(SetupSteps, RowsFollowTheInstaller)
{
    tell({"@step 1 3 Disc image", "@ok", "@step 2 3 Game data"});
    EXPECT_EQ(gRun.rows.size(), 3);
    Steps_Take("@step 3 2 Other");
    EXPECT_EQ(gRun.rows.size(), 3);
    EXPECT_EQ(gRun.rows[2].state, kStepRunning);
    EXPECT_EQ(gRun.rows[2].name, "");
    for (const char *line : {"@step 0 2 Other", "@step 4 2 Other", "@step 33 33 Other", "@step"})
        Steps_Take(line);
    EXPECT_EQ(gRun.rows.size(), 3);

    // Only the escape for a line break is resolved, the blanks after it are dropped, and an
    // unknown escape stays as it is.
    Steps_Take("@stopped first\\n  second\\x");
    EXPECT_EQ(gRun.error, "first\nsecond\\x");
}

TEST(SetupSteps, LongStepsCountForMore)
{
    tell({"@step 1 2 Disc image", "@ok", "@step 2 2 Game data", "@progress 5 10 1 2", "@progress 4 10 1 2"});
    // Weights of 2 and 90 give this: 2 + 90 * 0.5 = 47 of 92. The later 4 of 10 must not count, as
    // it would take the bar back to 38 of 92.
    EXPECT_NEAR(Steps_RunPercent(), 100 * 47 / 92.0, 0.001);
    Steps_Take("@ok");
    EXPECT_EQ(Steps_RunPercent(), 99.9);
    Steps_Take("@done /game/Klexane");
    EXPECT_EQ(Steps_RunPercent(), 100);
}

} // namespace
