/*
 * Writes a names.txt into a TestFolder, points KLW_DATA at it and checks the stage and song names
 * read back. Comments, bad row numbers, an empty name and an unknown kind have to drop out.
 */
#include "text/disc_names.h"

#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <cstdlib>

namespace {

using testing::ElementsAre;
using testing::StrEq;

TEST(DiscNames, StandInAFileBesideTheGamesData)
{
    const TestFolder data;
    setenv("KLW_DATA", data.path().c_str(), 1);
    data.write("names.txt", "# kind\trow\tname\n"
                            "stage\t7\tOld Mill\r\n"
                            "stage\t-1\tno row\nstage\tx\tno number\nstage\t3\t\nfish\t1\tunknown\n"
                            "stage\t2\tPier\nsong\t1\tHigh Tide\n");
    // File order is kept, so row 7 precedes row 2, and the \r is gone.
    EXPECT_THAT(Disc_StageNames().names, ElementsAre(StrEq("Old Mill"), StrEq("Pier")));
    EXPECT_THAT(Disc_StageNames().rows, ElementsAre(7, 2));
    EXPECT_THAT(Disc_SongNames().names, ElementsAre(StrEq("High Tide")));
}

} // namespace
