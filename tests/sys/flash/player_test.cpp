/*
 * Runs the flash player on animations that are built in memory and looks at its state after each
 * advance. play() writes the file, checks its header, creates the player and starts it; advance()
 * then runs frames, and find() and x() look clips up by name. The tests cover stopping, signals,
 * jumps, the life of clips and files with nonsense or damage in them. The last test needs no
 * player and reads packed matrices and colours straight from bytes.
 */
#include "sys/flash/player.h"

#include "sys/flash/clip.h"
#include "sys/flash/timeline.h"
#include "sys/heap.h"
#include "tests/disc/animation.h"
#include "tests/sys/game_data.h"

#include <gtest/gtest.h>

namespace {

class FlashTest : public testing::Test {
protected:
    void SetUp() override { Heap_Init(); }

    void play(const AnimationFile &file)
    {
        const void *data = loadSample(file.write());
        // A fatal assertion leaves only this function, not the test that called it, so a test
        // would go on with a player that was not created.
        ASSERT_TRUE(Flash_CheckHeader(data));
        Flash_Create(&player_, data, {});
        Flash_Play(&player_, 1);
    }
    void advance(i32 count)
    {
        for (i32 i = 0; i < count; i++)
            Flash_Advance(&player_);
    }
    FlashClipRef find(const char *name, const char *parent = nullptr)
    {
        FlashClipRef ref;
        Flash_FindLabel(&player_, parent, name, &ref);
        return ref;
    }
    i32 x(const char *name)
    {
        const FlashClipRef ref = find(name);
        i32 x = -1, y = -1;
        Flash_ClipGetPos(&player_, &ref, &x, &y);
        return x;
    }

    FlashPlayer player_;
};

TEST_F(FlashTest, AnAnimationStopsOnItsLastFrame)
{
    AnimationFile file;
    file.root(1).frame().frame().frame("fl_last");
    play(file);
    // An advance runs a frame and moves the position on: after the third it is 3, one past the
    // end. The fourth brings it back to 2, the last frame counted from 0, and stops there.
    const u32 frames[] = {1, 2, 3, 2, 2};
    for (const u32 frame : frames) {
        Flash_Advance(&player_);
        EXPECT_EQ(player_.root->current, frame);
    }
    EXPECT_FALSE(player_.root->flags & FlashTimeline::kPlaying);
    // Neither a step forward nor an unknown label may move a player that rests on its last frame.
    Flash_StepFrames(&player_, 1);
    Flash_Advance(&player_);
    EXPECT_EQ(player_.root->current, 2u);
    Flash_GotoLabel(&player_, "no such label", 1);
    Flash_Advance(&player_);
    EXPECT_EQ(player_.root->current, 2u);
}

TEST_F(FlashTest, SignalsLastForTheAdvanceThatRaisedThem)
{
    AnimationFile file;
    file.root(1).frame().signal("pad", "true").signal("trig", "33").signal("se", "2").signal("trigger", "end");
    play(file);
    Flash_Advance(&player_);
    // Here "33" sets bit 1 of the triggers and "2" sets bit 2 of the sounds. The pad flag is a
    // state and outlasts the next advance, while the end, the triggers and the sounds are cleared
    // by it.
    EXPECT_EQ(player_.flags, FlashPlayer::kPlaying | FlashPlayer::kPad | FlashPlayer::kEnded);
    EXPECT_EQ(player_.triggers, 2u);
    EXPECT_EQ(player_.sounds, 4u);
    Flash_Advance(&player_);
    EXPECT_EQ(player_.flags, FlashPlayer::kPlaying | FlashPlayer::kPad);
    EXPECT_EQ(player_.triggers | player_.sounds, 0u);
}

// A jump from the start shows what playing up to there would show, but without its signals; one that keeps the
// position only runs what lies between.
TEST_F(FlashTest, JumpsReplayTheFramesBefore)
{
    AnimationFile file;
    const i32 icon = file.clip(1);
    file.definition(icon).frame().stop();
    file.instances(icon, 2);
    file.root(2)
        .frame("fl_in")
        .clip(1, icon, "mc_icon", 10, 0)
        .signal("se", "1")
        .stop()
        .frame()
        .clip(2, icon, "mc_other", 70, 0)
        .signal("pad", "true")
        .frame("fl_out")
        .move(1, 30, 0)
        .stop();
    play(file);
    // With 1 the jump replays from the start. The stop in "fl_in" does not hold it up, the later
    // move wins with 30, and the pad state is kept although the sound is dropped.
    Flash_GotoLabel(&player_, "fl_out", 1);
    advance(1);
    EXPECT_EQ(x("mc_icon"), 30);
    EXPECT_EQ(x("mc_other"), 70);
    EXPECT_EQ(player_.sounds, 0u);
    EXPECT_TRUE(player_.flags & FlashPlayer::kPad);

    // With 0 the clips stay as they are: "fl_in" puts mc_icon back to 10, but mc_other, which a
    // replay from the start would not have placed yet, remains.
    Flash_GotoLabel(&player_, "fl_in", 0);
    advance(1);
    EXPECT_EQ(x("mc_icon"), 10);
    EXPECT_EQ(x("mc_other"), 70);
}

TEST_F(FlashTest, RemovedClipsStartAnewAndDetachedOnesGoOn)
{
    AnimationFile file;
    const i32 icon = file.clip(1);
    file.definition(icon).frame().frame().frame().frame().frame().stop();
    // With a single instance, the clip placed in the fourth frame has to reuse the one that the
    // third frame gave up.
    file.instances(icon, 1);
    for (const bool detach : {false, true}) {
        AnimationTimeline &root = file.root(1);
        root.frame().clip(1, icon, "mc_icon").frame();
        detach ? root.frame().detach(1) : root.frame().remove(1, true);
        root.frame().clip(1, icon, "mc_icon").stop();
        play(file);
        advance(4);
        // A clip runs its first frame in the advance that places it, so a removed one ends at 1. A
        // detached one goes 1, 2, stands still for the advance without it, and then reaches 3.
        EXPECT_EQ(player_.clips->clips[0].timeline.current, detach ? 3u : 1u);
    }
}

TEST_F(FlashTest, ClipsOfOneNameAreChangedTogether)
{
    AnimationFile file;
    const i32 icon = file.clip(1), group = file.clip(1);
    file.definition(icon).frame("fl_off").stop().frame("fl_on").stop();
    file.definition(group).frame().clip(1, icon, "mc_icon").stop();
    file.instances(icon, 3);
    file.instances(group, 1);
    file.root(3).frame().clip(1, icon, "mc_icon").clip(2, icon, "mc_icon").clip(3, group, "mc_group").stop();
    play(file);
    advance(1);

    const FlashClipRef all = find("mc_icon"), inner = find("mc_icon", "mc_group"), none = find("mc_none");
    // The index is that of the first match, and more counts the matches after it: three icons give
    // 0 and 2. Naming the parent narrows this to the icon in the group.
    EXPECT_EQ(all.index, 0);
    EXPECT_EQ(all.more, 2);
    EXPECT_EQ(inner.index, 2);
    EXPECT_EQ(inner.more, 0);
    EXPECT_EQ(none.index, -1);
    Flash_ClipSetAlpha(&player_, &all, 0.5_r);
    // Values above 1 are cut to 1, and negative ones leave the alpha alone, so the next call
    // changes none of the three clips.
    Flash_ClipSetAlpha(&player_, &inner, 2.0_r);
    Flash_ClipSetAlpha(&player_, &all, -1.0_r);
    Flash_ClipGotoLabel(&player_, &all, "fl_on");
    Flash_ClipGotoLabel(&player_, &none, "fl_on");
    const FlashClip *clips = player_.clips->clips;
    EXPECT_EQ(clips[0].draw.alpha, 0.5_r);
    EXPECT_EQ(clips[1].draw.alpha, 0.5_r);
    EXPECT_EQ(clips[2].draw.alpha, 1.0_r);
    for (i32 i = 0; i < 3; i++)
        EXPECT_EQ(clips[i].timeline.current, 1u);
    EXPECT_EQ(Flash_ClipGetAlpha(&player_, &none), 0.0_r);
}

// Players can replace these files.
TEST_F(FlashTest, NonsenseInAFileChangesNothingElse)
{
    AnimationFile file;
    const i32 icon = file.clip(1);
    file.definition(icon).frame().stop();
    file.instances(icon, 1);
    const std::string longName(300, 'n');
    // The root has one depth, so depths 0, 2, 7 and 9 do not exist. The misplaced clips must not
    // use up the only instance, which the long name needs.
    file.root(1)
        .frame()
        .clip(0, icon, "mc_low")
        .clip(2, icon, "mc_high")
        .move(9, 1, 1)
        .detach(7)
        .goToFrame(0)
        .signal(longName, longName)
        .clip(1, icon, longName, 5, 0)
        .stop();
    play(file);
    advance(2);
    EXPECT_EQ(player_.root->current, 0u);
    // Names are cut to 63 characters, and the clip is found by the shortened one.
    EXPECT_EQ(x(std::string(63, 'n').c_str()), 5);
    Flash_Destroy(&player_);
}

TEST_F(FlashTest, AClipThatAFileDoesNotHaveIsEmpty)
{
    AnimationFile file;
    const i32 icon = file.clip(1);
    file.definition(icon).frame().stop();
    // Clip 7 gets an instance but no definition. It can still be found by name, with a timeline
    // that has no depths.
    file.instances(7, 1);
    file.root(1).frame().clip(1, 7, "mc_none").stop();
    play(file);
    advance(2);
    EXPECT_EQ(find("mc_none").index, 0);
    EXPECT_EQ(player_.clips->clips[0].timeline.depthCount, 0);
}

// Each word is changed in turn, to what leads far away and to what leads a little further.
TEST_F(FlashTest, NoFileLeadsOutOfItself)
{
    AnimationFile file;
    const i32 icon = file.clip(1);
    file.definition(icon).frame("fl_off").stop().frame("fl_on").stop();
    file.instances(icon, 1);
    file.root(2).frame().clip(1, icon, "mc_icon").frame().stop();
    const Bytes good = file.write();
    u32 refused = 0;
    // The start moves by one byte, so values across word borders are hit as well. The magic is
    // left intact, and each round changes a fresh copy of the good file.
    for (u32 at = kFlashMagicSize; at + 4 <= good.size(); at++) {
        for (const u32 value : {0xFFFFFFFFu, 0x7FFFFFF0u, 0x00010000u}) {
            void *data = loadSample(Bytes(good).set(at, value));
            if (Flash_IsSound(data)) {
                Flash_Create(&player_, data, {});
                Flash_Play(&player_, 1);
                advance(4);
                Flash_Destroy(&player_);
            } else {
                refused++;
            }
            Heap_Free(data);
        }
    }
    // Guards against a check that lets everything through, which would pass the loop as long as
    // nothing crashed.
    EXPECT_GT(refused, 30u);
    EXPECT_EXIT(Flash_Create(&player_, loadSample(Bytes(good).set(12, 0xFFFFFFFF)), {}), testing::ExitedWithCode(2),
                "it is damaged");
}

TEST(FlashFormat, ReadsPackedMatricesAndColours)
{
    struct Case {
        std::vector<u8> bytes;
        u32 size;
        Real a, tx;
    };
    // The first byte holds flags, and a value follows as a width of 5 bits and then its bits. In
    // the second case A0 starts with 10100, a width of 20, and the next 20 bits are 200. Together
    // 25 bits take four bytes, which makes 5 with the flags. Parts without a flag keep their
    // default, so the first case must not read FF.
    const Case cases[] = {
        {{0x00, 0xFF}, 1, 1.0_r, 0.0_r},
        {{0x04, 0xA0, 0x00, 0x64, 0x00}, 5, 1.0_r, Real(200) * Real::fromBits(0x3D4CCCCC)}, // 20 bits of 200
        {{0x01, 0x00}, 2, 0.0_r, 0.0_r},                                                    // a scale of no bits
    };
    for (const Case &c : cases) {
        FlashMatrix matrix;
        u32 position = 0;
        EXPECT_EQ(Flash_ReadMtx(c.bytes.data(), &matrix, &position), c.size);
        EXPECT_EQ(matrix.a.bits(), c.a.bits());
        EXPECT_EQ(matrix.tx.bits(), c.tx.bits());
        EXPECT_EQ(matrix.d, 1.0_r);
    }

    // Colours use a width of 4 bits: A is 10, and the next ten bits are 128, half of 256. The 14
    // bits fill two bytes after the flags, so the position ends at 3.
    const u8 red[] = {0x01, 0xA2, 0x00}; // width 10: 0010000000
    FlashCxform colour;
    u32 position = 0;
    Flash_ReadCxform(red, &colour, &position);
    EXPECT_EQ(position, 3u);
    EXPECT_EQ(colour.multiply[0], 0.5_r);
    EXPECT_EQ(colour.multiply[1], 1.0_r);
}

} // namespace
