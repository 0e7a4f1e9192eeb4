/*
 * Turns character records into passwords and back, then checks which records the game accepts.
 * Encoding and decoding are tried without starting the game, while the check of a record needs its
 * tables and therefore runs Game_Init first. The two are separate: a password can be well formed
 * and still describe a character that the check refuses.
 */
#include "modes/data_center/password.h"

#include "main/game_main.h"
#include "menus/roster.h"
#include "modes/data_center/password_check.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <string>

namespace {

constexpr CharPassRecord kSailor = {0, {1, 2, 9, 0, 0, 0, 0, 136}, 5, 0};

// The text is copied, so two encodings can be kept side by side.
std::string encode(const CharPassRecord &record)
{
    ChrPass_Encode(&record);
    return ChrPass_GetText();
}

// Leaves out the record's last field, so a difference there goes unnoticed.
bool isSame(const CharPassRecord &a, const CharPassRecord &b)
{
    return a.character == b.character && std::ranges::equal(a.slots, b.slots) && a.levels == b.levels;
}

TEST(Passwords, ComeBackAsTheCharacterThatTheyDescribe)
{
    for (const CharPassRecord &record :
         {kSailor, CharPassRecord{160, {350, 349, 348, 347, 346, 345, 344, 511}, 15, 1}, CharPassRecord{}}) {
        const std::string first = encode(record), second = encode(record);
        EXPECT_EQ(first.size(), 34u);
        // Encoding the same record twice must give different texts, and each must lead back to the
        // record.
        EXPECT_NE(first, second);
        for (const std::string &text : {first, second}) {
            CharPassRecord read{};
            EXPECT_TRUE(ChrPass_Decode(&read, text.c_str()));
            EXPECT_TRUE(isSame(read, record)) << text;
        }
    }
}

TEST(Passwords, AWrongLetterAnywhereIsFound)
{
    const std::string right = encode(kSailor);
    for (std::size_t i = 0; i < right.size(); i++) {
        for (const char letter : std::string("BCDbcd159#)")) {
            std::string wrong = right;
            wrong[i] = letter;
            // Character 7 is a mark: a failed decoding mustn't touch the record, so it has to be
            // there still.
            CharPassRecord read = {7, {}, 0, 0};
            // One of the tried letters may be the one already in that place; then nothing is wrong
            // and decoding must succeed.
            const bool isRight = wrong == right;
            EXPECT_EQ(ChrPass_Decode(&read, wrong.c_str()), isRight) << i << letter;
            EXPECT_EQ(read.character, isRight ? kSailor.character : 7);
        }
    }
    CharPassRecord read{};
    OldPassRecord old{};
    EXPECT_FALSE(ChrPass_Decode(&read, right.substr(1).c_str()));
    EXPECT_FALSE(ChrPass_Decode(&read, (right + "B").c_str()));
    EXPECT_FALSE(OldPass_DecodeChar(&old, right.c_str()));
}

// The sample's fighters have level 2; its items 1, 2 and 9 cost 1, 1 and nothing, 136 is an AI item.
TEST(Passwords, DescribeOnlyWhatTheGameAllows)
{
    setenv("KLW_GS", "none", 1);
    Game_Init();
    // Takes the record by value, so each case starts from an unchanged one.
    const auto isValid = [](CharPassRecord record) { return PassChk_IsValid(&record) != 0; };
    const auto with = [](i32 slot, i32 item) {
        CharPassRecord record = kSailor;
        record.slots[slot] = item;
        return record;
    };
    // Items 1, 2 and 9 cost 1 + 1 + 0 = 2, just what level 2 allows.
    EXPECT_TRUE(isValid(kSailor));
    EXPECT_TRUE(isValid(with(7, 0)));
    // Slot 3 stays empty while slot 4 is filled; items must follow each other without a hole.
    EXPECT_FALSE(isValid(with(4, 3))) << "a gap";
    EXPECT_FALSE(isValid(with(3, 1))) << "twice";
    EXPECT_FALSE(isValid(with(3, 137))) << "an AI item among the others";
    EXPECT_FALSE(isValid(with(7, 3))) << "another one in its place";
    EXPECT_FALSE(isValid(with(3, 351)));

    CharPassRecord record = kSailor;
    // One more than the 5 that kSailor has and that pass.
    record.levels = 6;
    EXPECT_FALSE(isValid(record));
    record.levels = 0;
    record.slots[0] = 7; // costs 3 of 2
    EXPECT_FALSE(isValid(record));
    record = kSailor;
    record.character = 161;
    EXPECT_FALSE(isValid(record));
}

} // namespace
