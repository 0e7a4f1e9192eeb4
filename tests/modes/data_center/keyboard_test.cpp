/*
 * Checks the password keyboard without any screen: where a step of the cursor leads, which texts
 * count as a password, and what deleting removes. The tests work on a cursor or a text of their
 * own and call the functions directly, so no archive or frame is needed.
 */
#include "modes/data_center/keyboard.h"

#include <gtest/gtest.h>

#include <string>

namespace {

// One step of the cursor: left, right, up or down.
struct Step {
    i32 rows, columns;
};
constexpr Step kLeft = {0, -1}, kRight = {0, 1}, kUp = {-1, 0}, kDown = {1, 0};

TEST(PasswordKeyboard, LargeKeysAreCrossedInOneStep)
{
    // Large keys take several columns. From column 0 of row 3 one step right is already '1', and
    // from column 3 one step left is '0'. Steps over an edge come out at the opposite side.
    const struct {
        DcKeyCursor from;
        Step step;
        char to;
    } kMoves[] = {
        {{0, 0, 0}, kLeft, 'N'},         {{1, 0, 13}, kRight, 'a'},   {{0, 0, 12}, kDown, kKeyLeft},
        {{0, 1, 12}, kDown, kKeyDelete}, {{0, 3, 12}, kUp, kKeyLeft}, {{0, 4, 6}, kRight, kKeyOk},
        {{0, 4, 12}, kRight, kKeyEnd},   {{0, 3, 0}, kRight, '1'},    {{0, 3, 3}, kLeft, '0'},
        {{0, 3, 0}, kLeft, kKeyDelete},  {{0, 0, 3}, kUp, kKeyEnd},   {{0, 4, 3}, kDown, 'D'},
    };
    for (const auto &move : kMoves) {
        DcKeyCursor cursor = move.from;
        DcKey_Move(&cursor, move.step.rows, move.step.columns);
        EXPECT_EQ(DcKey_Get(cursor), move.to) << move.from.row << " " << move.from.column;
    }
}

TEST(PasswordKeyboard, ATextHasTheLengthOfAPasswordOrIsNone)
{
    // Types the given number of letters, can empty one place afterwards, and returns the length of
    // the packed password or 0 if there is none. Put must report a full text at the last letter
    // and not before.
    const auto pack = [](i32 letters, i32 gap = -1) {
        DcPassText text;
        DcPassText_Clear(&text);
        for (i32 i = 0; i < letters; i++)
            EXPECT_EQ(DcPassText_Put(&text, 'B'), i == kPasswordLength - 1);
        if (gap >= 0)
            text.letters[gap] = DcPassText::kEmpty;
        char password[kPasswordLength + 1];
        return DcPassText_Pack(&text, password) ? std::string(password).size() : 0;
    };
    EXPECT_EQ(pack(34), 34u);
    EXPECT_EQ(pack(33), 0u);
    EXPECT_EQ(pack(32), 32u);
    EXPECT_EQ(pack(31), 0u);
    EXPECT_EQ(pack(34, 5), 0u);
    // Place 32 is empty but place 33 isn't, so this mustn't pass for a password of 32 letters.
    EXPECT_EQ(pack(34, 32), 0u);
}

TEST(PasswordKeyboard, DeletesTheLetterAtTheCursorOrTheOneBefore)
{
    DcPassText text;
    DcPassText_Clear(&text);
    EXPECT_FALSE(DcPassText_Delete(&text));
    for (const char letter : std::string("BCD"))
        DcPassText_Put(&text, letter);
    // The cursor stands on the empty place after D, so the letter before it goes.
    EXPECT_TRUE(DcPassText_Delete(&text));
    EXPECT_EQ(std::string(text.letters, 4), "BC  ");
    text.cursor = 0;
    // Here the cursor is on B itself; it leaves a gap and C doesn't move up. The next call finds
    // nothing at or before the cursor.
    EXPECT_TRUE(DcPassText_Delete(&text));
    EXPECT_EQ(std::string(text.letters, 4), " C  ");
    EXPECT_FALSE(DcPassText_Delete(&text));
}

} // namespace
