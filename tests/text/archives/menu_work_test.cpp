/*
 * Writes small archives into a test folder under the names that kMlFiles gives them, reads them
 * with ml_read_one and asks for members with ml_screen. MlWork carries the loaded archives, the
 * unpacked blocks and the message from one call to the next. ml_read_one returns 0 on success and
 * 1 on failure.
 */
#include "text/archives/menu_work.h"

#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/run/folder.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

namespace {

using testing::HasSubstr;

constexpr i32 kUnpacked = 0, kPacked = 2; // places in kMlFiles of the archives 5 and 449

std::string toText(const Bytes &bytes)
{
    return {reinterpret_cast<const char *>(bytes.data()), bytes.size()};
}

std::string toText(MlView view)
{
    return {reinterpret_cast<const char *>(view.data), view.size};
}

class MenuWork : public testing::Test {
protected:
    i32 load(const Bytes &archive, i32 file, i32 unchecked = 1)
    {
        char name[24];
        std::snprintf(name, sizeof name, "zuq3us1/%05d.bin", kMlFiles[file].number);
        data.write(name, toText(archive));
        return ml_read_one(&work, data.path().c_str(), file, unchecked);
    }

    // Members are numbered from 1. A failure comes back as an empty string, with the reason in
    // work.message.
    std::string member(i32 file, i32 number)
    {
        MlView content;
        return ml_screen(&work, kMlFiles[file].number, number, &content) ? toText(content) : "";
    }

    TestFolder data;
    MlWork work;
};

TEST_F(MenuWork, UnpacksMembersOnce)
{
    const Bytes text = Bytes().text("some lettering");
    EXPECT_EQ(load(writeArchive({pack(text), pack(Bytes().text("more"))}), kPacked), 0);
    EXPECT_EQ(member(kPacked, 1), toText(text));
    // A second request must be served from what is already unpacked, so no block may be added.
    const std::size_t blocks = work.blocks.size();
    EXPECT_EQ(member(kPacked, 1), toText(text));
    EXPECT_EQ(work.blocks.size(), blocks);
    // The length is given because the string would otherwise stop before its null.
    EXPECT_EQ(member(kPacked, 2), std::string("more\0", 5));

    EXPECT_EQ(load(writeArchive({text}), kUnpacked), 0);
    EXPECT_THAT(member(kUnpacked, 1), testing::StartsWith(toText(text)));
    EXPECT_EQ(work.message, "");
}

TEST_F(MenuWork, KeepsTheFirstMessage)
{
    EXPECT_EQ(ml_read_one(&work, "nowhere", kPacked, 1), 1);
    // This fails too, but the message still has to name the missing file, the first cause.
    EXPECT_EQ(member(kPacked, 1), "");
    EXPECT_EQ(work.message, "nowhere/zuq3us1/00449.bin is missing (the game data of the USA release, SLUS-58203, is "
                            "needed)");
}

TEST_F(MenuWork, TakesOnlyTheArchivesThatItKnows)
{
    EXPECT_EQ(load(writeArchive({}), kPacked, 0), 1);
    EXPECT_THAT(work.message, HasSubstr("00449.bin is not the file of the USA release (SLUS-58203)"));
    // Only a build beside the known disc can tell its checksums.
    EXPECT_EQ(load(Bytes().zeros(kMlFiles[kPacked].size), kPacked, 0), kMlFiles[kPacked].crc ? 1 : 0);
}

TEST_F(MenuWork, SaysWhatIsWrongWithAMember)
{
    Bytes damaged = pack(Bytes().text("some lettering"));
    damaged.set(0, damaged.size() * 2);
    const Bytes tooLong = Bytes().u32s({4, 1000, 0});
    load(writeArchive({damaged, tooLong}), kPacked);
    const struct {
        i32 file, member;
        const char *message;
    } cases[] = {
        {kPacked, 1, "a menu archive's compressed part is damaged"},
        {kPacked, 2, "a menu archive's compressed part has a wrong header"},
        {kPacked, 30'000, "a menu archive is shorter than its table"},
        {kPacked, -1, "a menu archive is shorter than its table"},
        {kUnpacked, 1, "a menu archive is shorter than its table"},
    };
    for (const auto &c : cases) {
        // The first message stays until it is cleared, so a case would otherwise see the one
        // before it.
        work.message.clear();
        EXPECT_EQ(member(c.file, c.member), "");
        EXPECT_EQ(work.message, c.message);
    }
}

TEST_F(MenuWork, HasRoomFor32Members)
{
    load(writeArchive(std::vector<Bytes>(40, Bytes().text("x"))), kUnpacked);
    for (i32 i = 1; i <= 32; i++)
        EXPECT_NE(member(kUnpacked, i), "");
    EXPECT_EQ(member(kUnpacked, 33), "");
    EXPECT_EQ(work.message, "the catalogue names more archives than there is room for");
    // A member that already has its place is still found when the room is used up.
    EXPECT_NE(member(kUnpacked, 32), "");
}

} // namespace
