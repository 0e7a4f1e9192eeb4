/*
 * Drives the DMA chain walker and the VIF and GIF parsers behind it with small hand-made lists.
 * The Chain tests write tags into sTags, walk them with a callback and compare the order of the
 * indices it saw. The Vif tests start the software emulation and feed words to the parser or whole
 * lists to the port's entry points, then read the state that results in vu, gGs and sVram. That
 * state is global and lasts beyond a test, so tests set or reset what they depend on.
 */
#include "gs/chain.h"

#include "gs/gif.h"
#include "gs/memory/memory.h"
#include "gs/registers.h"
#include "gs/vu1/state.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <vector>

namespace {

// One quadword, so an index into sTags is also a distance in quadwords, for tags and data alike.
struct Tag {
    u32 control;
    u32 address = 0;
    u32 vif[2] = {};
};

// Lists name four-byte addresses, so their memory is static.
alignas(16) Tag sTags[16];

// Keeps the low 32 bits, so the target must lie below 4 GiB.
u32 address(const void *target)
{
    return static_cast<u32>(reinterpret_cast<std::uintptr_t>(target));
}

// The tag's id lies from bit 28 up, its data's length in quadwords at the bottom: control(kRef, 1)
// is 0x30000001.
u32 control(u32 id, u32 quadwords = 0)
{
    return id << 28 | quadwords;
}

std::vector<std::ptrdiff_t> sWalked; // which tags, and where their data lies

void record(const u32 *tag, const u32 *data, u32, i32)
{
    sWalked.push_back(reinterpret_cast<const Tag *>(tag) - sTags);
    sWalked.push_back(reinterpret_cast<const Tag *>(data) - sTags);
}

// Overwrites the front of sTags, which has room for 16 tags; whatever an earlier list left behind
// the new one stays there.
std::vector<std::ptrdiff_t> walked(std::initializer_list<Tag> tags)
{
    std::copy(tags.begin(), tags.end(), sTags);
    sWalked.clear();
    walk_chain(address(sTags), 0, record);
    return sWalked;
}

// The order matters: each position is the id that goes into the tag, from 0 for kRefe to 7 for
// kEnd.
enum { kRefe, kCnt, kNext, kRef, kRefs, kCall, kRet, kEnd };

TEST(Chain, TagsAreFollowed)
{
    using Walk = std::vector<std::ptrdiff_t>;
    // Pairs of tag and data. The cnt at 0 has its data at 1 and goes on behind it at 2; the ref at
    // 2 takes data from 9 but goes on at 3; the next at 3 has its data at 4 and jumps to 6.
    EXPECT_EQ(walked({{control(kCnt, 1)},
                      {},
                      {control(kRef, 1), address(sTags + 9)},
                      {control(kNext, 1), address(sTags + 6)},
                      {},
                      {},
                      {control(kRefs, 1), address(sTags + 8)},
                      {control(kEnd, 1)}}),
              (Walk{0, 1, 2, 9, 3, 4, 6, 8, 7, 8}));
    // A refe still delivers the data it points to, then ends the list, so tag 1 isn't reached.
    EXPECT_EQ(walked({{control(kRefe, 1), address(sTags + 5)}, {control(kEnd)}}), (Walk{0, 5}));
}

TEST(Chain, CallsComeBackFromTwoLevels)
{
    // 0 calls 4, which calls 6, which calls 8: the return of the third call goes where the second one's would.
    const std::vector<std::ptrdiff_t> walk = walked({{control(kCall), address(sTags + 4)},
                                                     {control(kEnd)},
                                                     {},
                                                     {},
                                                     {control(kCall), address(sTags + 6)},
                                                     {control(kRet)},
                                                     {control(kCall), address(sTags + 8)},
                                                     {control(kEnd)},
                                                     {control(kRet)}});
    // The first two calls keep 1 and 5 as return places. The third finds no room for 7, so the
    // return at 8 goes to 5, and the one at 5 goes to 1. Tag 7 is never walked.
    EXPECT_EQ(walk, (std::vector<std::ptrdiff_t>{0, 1, 4, 5, 6, 7, 8, 9, 5, 6, 1, 2}));
    EXPECT_EQ(walked({{control(kRet)}, {control(kEnd)}}).size(), 2u) << "nowhere to return to";
}

TEST(Chain, AnEndlessListIsCut)
{
    // Each tag records two numbers, so the walk stops after 100000 tags.
    EXPECT_EQ(walked({{control(kNext), address(sTags)}}).size(), 200000u);
}

class Vif : public testing::Test {
protected:
    void SetUp() override
    {
        setenv("KLW_GS", "software", 1);
        gs_on();
        vu = Vu1State();
        vif(std::vector<u32>{0x01000101}.data(), 1);
    }

    // The stream may be cut anywhere.
    static void sendInPieces(const std::vector<u32> &words, u32 piece)
    {
        for (std::size_t sent = 0; sent < words.size(); sent += piece)
            vif(&words[sent], static_cast<u32>(std::min<std::size_t>(piece, words.size() - sent)));
    }
};

TEST_F(Vif, CommandsTakeTheirDataFromLaterBlocks)
{
    // One word at a time parts every command from its data, three cut into the middle of it, and
    // 100 is more than the 18 words there are.
    for (const u32 piece : {1u, 3u, 100u}) {
        vu.mask = 0;
        std::fill(std::begin(vu.mem), std::end(vu.mem), Vu1Words{});
        sendInPieces(
            {0, 0x20000000, 0x1234, 0x30000000, 1, 2, 3, 4, 0x6C020005, 10, 11, 12, 13, 14, 15, 16, 17, 0x03000009},
            piece);
        EXPECT_EQ(vu.mask, 0x1234u);
        EXPECT_EQ(vu.row[3], 4u);
        EXPECT_EQ(vu.mem[6][3], 17u);
        EXPECT_EQ(vu.base, 9u);
        // Otherwise the next round could pass with the base left by this one.
        vu.base = 0;
    }
}

TEST_F(Vif, ZeroMeansTheGreatestNumber)
{
    // The count in 0x4A000000 is zero and means 256 instructions of two words each. The base set
    // by the word behind them shows that exactly 512 words were taken.
    std::vector<u32> program(1 + 512, 7);
    program[0] = 0x4A000000;
    program.push_back(0x0300000B);
    vif(program.data(), static_cast<u32>(program.size()));
    EXPECT_EQ(sProgSize, 256u);
    EXPECT_EQ(vu.base, 11u);

    // The same for a direct transfer: zero stands for 0x10000 quadwords. Each one is an empty tag,
    // so the tag counter counts the quadwords taken.
    const std::vector<u32> quadwords(0x10000 * 4); // GIF tags without data
    const u32 direct = 0x50000000;
    vif(&direct, 1);
    const u32 before = sStat.gifTags;
    vif(quadwords.data(), static_cast<u32>(quadwords.size()));
    EXPECT_EQ(sStat.gifTags - before, 0x10000u);
    const u32 base = 0x0300000C;
    vif(&base, 1);
    EXPECT_EQ(vu.base, 12u);
}

TEST_F(Vif, AFrameEndsOnceAndARepeatedOneDoesNotCount)
{
    sTags[0] = {control(kCnt)};
    sTags[1] = {control(kEnd)};
    const u32 frame = gGsFrame;
    Port_GsVif1Chain(address(sTags), 0);
    EXPECT_EQ(gGsFrame, frame + 1);
    gGsResim = 1;
    chain_end();
    EXPECT_EQ(gGsFrame, frame + 1);
    gGsResim = 0;
}

TEST_F(Vif, TheGifChannelTakesAPacketOrAList)
{
    // The tag announces one loop with one register, the address-and-data form, and ends the
    // packet. The second quadword is the value, then the register it goes to.
    alignas(16) static u64 packet[4] = {1 | 1 << 15 | 1ull << 60, kGsAd, 0x77, kGsTexa};
    Port_GsGifChannel(address(packet), 2, 0);
    EXPECT_EQ(gGs.texa, 0x77u);

    // A new value, so that the list can't pass on what the direct packet left in the register.
    packet[2] = 0x88;
    sTags[0] = {control(kNext), address(sTags + 3)};
    sTags[3] = {control(kRef, 2), address(packet)};
    sTags[4] = {control(kEnd)};
    Port_GsGifChannel(address(sTags), 0, 1);
    EXPECT_EQ(gGs.texa, 0x88u);
}

TEST_F(Vif, AKeptStateComesBackWithNewGenerations)
{
    sVram[100] = 1;
    gGsPageGen[0] = 5;
    gGsPageGen[1] = 0;
    gGs.texa = 2;
    vu.itop = 3;
    const u32 hash = Gs_PageHash(0);
    Gs_StateKeep();

    sVram[100] = gGsPageGen[0] = gGsPageGen[1] = vu.itop = 99;
    gGs.texa = 99;
    Gs_StateBack();
    EXPECT_EQ(sVram[100], 1u);
    EXPECT_EQ(gGs.texa, 2u);
    EXPECT_EQ(vu.itop, 3u);
    EXPECT_EQ(Gs_PageHash(0), hash);
    EXPECT_EQ(gGsPageGen[1], 0u) << "was never written";
    const u32 generation = gGsPageGen[0];
    // Above the 99 in use just before, not back at the kept 5: a generation seen earlier must not
    // stand for other contents.
    EXPECT_GT(generation, 99u);
    Gs_StateBack();
    EXPECT_GT(gGsPageGen[0], generation);
}

TEST(GsMode, OffDrawsNothing)
{
    setenv("KLW_GS", "off", 1);
    ASSERT_FALSE(gs_on()) << "or another test has started the emulation in this process";
    sTags[0] = {control(kEnd)};
    Port_GsVif1Chain(address(sTags), 0);
    EXPECT_EQ(gGsFrame, 0u);
}

} // namespace
