/*
 * Plays small clips written by hand on a fighter and checks poses, blending and events. writeClip
 * makes the bytes, the fixture puts them into the fighter's motion table, and showAt sets a frame,
 * samples the pose and then updates the events. The expected values follow from two keys, at
 * frames 0 and 20, so a pose between them can be worked out by proportion.
 */
#include "objects/animation/clip.h"
#include "objects/animation/poses.h"
#include "sys/math/quaternion.h"
#include "tests/disc/byte_pairs.h"
#include "tests/objects/object_scene.h"
#include "tests/sys/game_data.h"

#include <algorithm>

namespace {

constexpr i32 kMotion = 0, kRoot = 0, kArm = 19;

struct TestEvent {
    u64 mask;
    u16 frame;
    u32 argument = 0;
};

// A root that moves 10 units ahead in 20 frames, and an arm that only turns, all in all by 90 degrees.
Bytes writeClip(const std::vector<TestEvent> &events = {})
{
    Bytes clip;
    // The header holds the number of events in byte 1, the length in frames from byte 2, and from
    // byte 6 a 16-bit place for each node's track.
    clip.zeros(sizeof(BtlMotion)).set(1, static_cast<u8>(events.size())).set(2, u16{20});
    // Places are counted in words of 4 bytes. All events name the same hit, which comes right
    // behind the last event.
    const auto hit = static_cast<u16>((clip.size() + sizeof(BtlMotionEvent) * events.size()) / 4);
    for (const TestEvent &event : events)
        clip.put(event.mask).put(event.frame).put(hit).put(event.argument);
    clip.put(MotionHit{{1.0_r, 2.0_r, 3.0_r}, 0, {4.0_r, 5.0_r, 6.0_r}});

    const u64 turns[] = {packPoseTurn({}), packPoseTurn({90})};
    const auto begin = [&clip](i32 node, u16 flags) {
        // The place is taken from the size before anything is added, so it points at the flags of
        // the track. The 2 behind them is the number of keys.
        clip.set(6 + 2 * static_cast<u32>(node), static_cast<u16>(clip.size() / 4)).put(flags).put(u16{2});
    };
    begin(kRoot, 0);
    // Ahead is negative z. Each key of a full track has a position, a frame and a turn, in this
    // order.
    for (i32 key = 0; key < 2; key++)
        clip.put(Vec3{0.0_r, 0.0_r, Real(-10 * key)}).put(20 * key).put(turns[0]);
    begin(kArm, MotionTrack::kOnlyTurns);
    // A track that only turns has all its turns first and then their frames, as 16-bit numbers.
    return clip.put(turns[0]).put(turns[1]).put(u16{0}).put(u16{20});
}

class Motions : public ObjectScene {
protected:
    void use(const Bytes &clip, i32 motion = kMotion)
    {
        // This only changes the table. The new clip has no effect until a motion is played from
        // it.
        object->files.motions[motion] = static_cast<BtlMotion *>(loadSample(packAsItIs(clip)));
    }
    void play(const Bytes &clip)
    {
        use(clip);
        BtlObjAnim_Play(object, 0, kMotion, 1);
    }
    void showAt(Real frame)
    {
        // The old frame must be kept before the new one is set, since events are looked for in the
        // span between the two.
        object->animation.previousFrame = object->animation.frame;
        object->animation.frame = frame;
        BtlObjAnim_SamplePose(object);
        BtlObjAnim_UpdateEvents(object);
    }
    const BtlObjNode &node(i32 index) { return *BtlObj_GetNode(object, index); }
    float rootAhead() { return -static_cast<float>(node(kRoot).position.z); }
    float armTurn()
    {
        const Quat turn = node(kArm).rotation;
        return static_cast<float>(Quat_GetAngle(&turn)) * 180 / 3.14159265f;
    }

    BtlObj *object = create(0, 0);
};

TEST_F(Motions, FollowTheirKeys)
{
    play(writeClip());
    const struct {
        // Halfway gives half of both values. Frame 25 is behind the end at 20 and shows the first
        // pose, and going back from 20 to 10 works like going ahead.
        float frame, ahead, turn;
    } cases[] = {{0, 0, 0}, {5, 2.5f, 22.5f}, {20, 10, 90}, {10, 5, 45}, {25, 0, 0}};
    for (const auto &[frame, ahead, turn] : cases) {
        showAt(Real(frame));
        EXPECT_NEAR(rootAhead(), ahead, 1e-4) << frame;
        EXPECT_NEAR(armTurn(), turn, 0.01) << frame;
    }
    // The arm's track has no positions, so the node stays where the model has it at rest.
    EXPECT_EQ(node(kArm).position.x, BtlObj_FindBound(object, kArm)->rest.x);
}

TEST_F(Motions, DamagedOnesDoNoHarm)
{
    const Bytes sound = writeClip({{BtlMotionEvent::kOpensHit, 5}});
    // Gives the byte at which a node's track begins, from its place in words.
    const auto track = [&sound](i32 node) {
        u16 place;
        std::memcpy(&place, sound.data() + 6 + 2 * node, 2);
        return u32{place} * 4;
    };
    const auto load = [this](const Bytes &clip) {
        use(clip);
        return BtlObjAnim_Play(object, 0, kMotion, 1);
    };
    // A bad track costs only itself: its place becomes 0 in the clip that is played, and the clip
    // is still returned.
    const auto hasArm = [&load](const Bytes &clip) { return load(clip)->tracks[kArm] != 0; };
    EXPECT_TRUE(hasArm(sound));
    EXPECT_FALSE(hasArm(Bytes(sound).set(6 + 2 * kArm, u16{36})));
    // 0xFFFF words are 262140 bytes, far behind the end of the clip.
    EXPECT_FALSE(hasArm(Bytes(sound).set(6 + 2 * kArm, u16{0xFFFF})));
    EXPECT_FALSE(hasArm(Bytes(sound).set(track(kArm) + 2, u16{0})));
    // Three keys would need 24 bytes of turns and 6 of frames, but only 20 bytes follow.
    EXPECT_FALSE(hasArm(Bytes(sound).set(track(kArm) + 2, u16{3})));
    // Behind the 4 bytes of flags and count come two turns of 8 bytes, so this is the last byte of
    // the second one.
    EXPECT_FALSE(hasArm(Bytes(sound).set(track(kArm) + 4 + 15, u8{0x73})));
    // Byte 10 of an event is the place of its hit, behind 8 bytes of mask and 2 of frame. 0x4000
    // words are 65536 bytes, so the event is dropped.
    EXPECT_EQ(load(Bytes(sound).set(sizeof(BtlMotion) + 10, u16{0x4000}))->eventCount, 0); // no room for its volume
    EXPECT_LE(load(Bytes(sound).set(1, u8{255}))->eventCount, 10);
    // A clip that is too long, or too short for its header, is refused as a whole, as is a motion
    // number outside the table.
    EXPECT_EQ(load(Bytes(sound).zeros(BtlCharWork::kClipSize)), nullptr);
    EXPECT_EQ(load(Bytes().zeros(20)), nullptr);
    EXPECT_EQ(BtlObjAnim_Play(object, 0, 422, 1), nullptr);
    EXPECT_EQ(BtlObjAnim_Play(object, 0, -1, 1), nullptr);
}

TEST_F(Motions, FadeFromThePoseBefore)
{
    play(writeClip());
    showAt(20.0_r);
    BtlObjAnim_StartBlend(object, 0.5_r);
    // Half a second takes 15 steps, which is 30 to the second. That is why 0.03 further down, less
    // than one step, starts no fade at all.
    EXPECT_NEAR(static_cast<float>(object->animation.fadeStep), 1 / 15.f, 1e-6);
    showAt(0.0_r);
    EXPECT_NEAR(armTurn(), 90, 0.01);
    EXPECT_EQ(rootAhead(), 0); // the root never lags
    object->animation.fade = 0.25_r;
    showAt(0.0_r);
    // The weight of the old pose is eased, not linear: 0.25 * 0.25 * (3 - 2 * 0.25) = 0.15625.
    EXPECT_NEAR(armTurn(), 90 * 0.15625f, 0.01);
    BtlObjAnim_StartBlend(object, 0.03_r);
    EXPECT_EQ(object->animation.fade, 0.0_r);
}

TEST_F(Motions, TheSubLayerKeepsPace)
{
    constexpr i32 kOther = 1;
    play(writeClip());
    // Only the length is changed, the keys stay at 0 and 20. Frame 16 of 20 in the main layer is
    // frame 8 of 10 here, and 8 / 20 of 90 degrees is 36.
    use(Bytes(writeClip()).set(2, u16{10}), kOther);
    BtlObjAnim_Play(object, 1, kOther, 0);
    object->animation.subWeight = 1.0_r;
    showAt(16.0_r);
    EXPECT_NEAR(armTurn(), 36, 0.01);

    BtlObjAnim_PromoteLayer(object);
    EXPECT_EQ(object->mainLayer.motion, kOther);
    EXPECT_EQ(object->mainLayer.length, 10.0_r);
    // The layers must not end up with one clip between them, or loading the next sub layer would
    // overwrite the motion that is playing.
    EXPECT_NE(object->mainLayer.clip, object->subLayer.clip);
}

TEST_F(Motions, RunOnAlone)
{
    play(writeClip());
    const struct {
        i32 mode, steps, modeAfter;
        // Each step is two frames. In mode 2 the tenth step reaches the end at 20 and begins again
        // at 0, while mode 1 stays at 20 and turns into 0.
        float frame;
    } cases[] = {{2, 9, 2, 18}, {2, 10, 2, 0}, {1, 10, 0, 20}, {1, 15, 0, 20}};
    for (const auto &[mode, steps, modeAfter, frame] : cases) {
        BtlObjAnim_PlayAuto(object, kMotion, mode);
        for (i32 i = 0; i < steps; i++)
            BtlObjAnim_Step(object);
        EXPECT_EQ(static_cast<float>(object->animation.frame), frame);
        EXPECT_EQ(BtlObjAnim_GetMode(object), modeAfter);
    }
}

TEST_F(Motions, OpenAndCloseHits)
{
    constexpr u64 kOpen = BtlMotionEvent::kOpensHit, kClose = BtlMotionEvent::kClosesHit;
    play(writeClip({{kOpen | BtlMotionEvent::kSphere, 4, 0x8001}, {kClose, 8}, {kOpen, 12, 2}, {kClose, 16}}));
    object->animation.hitScale = 2.0_r;
    const struct {
        float frame;
        i32 window;
        // An open window gives its number from 0, and the frame that closes it still belongs to
        // it. Otherwise the value is negative and tells how many windows are over: -1 for none, -2
        // for one, -3 for two.
        u32 nodes;
    } cases[] = {{2, -1, 0}, {4, 0, 0x8001}, {8, 0, 0x8001}, {10, -2, 0}, {12, 1, 2}, {16, 1, 2}, {18, -3, 0}};
    for (const auto &[frame, window, nodes] : cases) {
        showAt(Real(frame));
        EXPECT_EQ(object->animation.hitWindow, window) << frame;
        EXPECT_EQ(object->animation.hitNodes, nodes) << frame;
        EXPECT_EQ(object->animation.hitWindowCount, 2);
        // The hit's size of 4 is doubled by hitScale. It is set when the first window opens and
        // remains after the window has closed.
        EXPECT_EQ(object->animation.hitSize.x, frame < 4 ? 0.0_r : 8.0_r);
    }
}

TEST_F(Motions, TellWhatHappens)
{
    std::vector<TestEvent> events = {{0x10, 4, 1}, {0x10, 5, 2}, {BtlMotionEvent::kSelectsNode, 5, 1 << 18}, {0x20, 7}};
    play(writeClip(events));
    showAt(3.0_r);
    showAt(5.0_r);
    EXPECT_TRUE(BtlObjAnim_TestEvent(object, 0x30));
    EXPECT_FALSE(BtlObjAnim_TestEvent(object, 0x20));
    // Both 0x10 events lie between frame 3 and frame 5, and their arguments are joined by bits: 1
    // | 2 = 3.
    EXPECT_EQ(BtlObjAnim_GetEventArg(object, 0x10), 3u);
    // The argument is a mask whose bit 18 stands for node 54, so these bits begin at node 36.
    EXPECT_EQ(object->animation.eventNode, 54);
    // Queries look at the whole clip and not just at the frames passed: 7 is the frame of the 0x20
    // event, which has not been reached.
    const i32 answers[] = {4, 7, 7, 3, 1, 2, 1, 0, 0};
    for (i32 query = kEventFirstFrame; query <= kEventLastArgument; query++)
        EXPECT_EQ(BtlObjAnim_QueryEvent(object, 0x30, 0, query), answers[query]) << query;

    events.clear();
    for (u64 i = 0; i < 9; i++)
        events.push_back({0x100ull << i, 5});
    play(writeClip(events));
    showAt(5.0_r);
    EXPECT_TRUE(BtlObjAnim_TestEvent(object, 0x8000));
    // The nine masks run from 0x100 to 0x10000, all on one frame. The eighth is 0x8000, so the
    // ninth is the one left out.
    EXPECT_FALSE(BtlObjAnim_TestEvent(object, 0x10000)); // there is room for eight
}

TEST_F(Motions, OfOthersFitTheBody)
{
    BtlObj *donor = create(1, 23); // taller
    constexpr i32 kCenter = 2;
    Bytes clip = writeClip();
    // The new track goes to the end of the clip, whose size is a multiple of 4 there, as a place
    // in words needs.
    clip.set(6 + 2 * kCenter, static_cast<u16>(clip.size() / 4)).put(u16{0}).put(u16{1});
    const Vec4 &rest = BtlObj_FindBound(donor, kCenter)->rest;
    // The key lies one unit from the donor's rest position. On the other body that same unit must
    // be added to its own rest position, not to the donor's.
    clip.put(Vec3{rest.x, rest.y + 1.0_r, rest.z}).put(0).put(packPoseTurn({}));
    donor->files.motions[kMotion] = static_cast<BtlMotion *>(loadSample(packAsItIs(clip)));
    BtlObjAnim_PlayFrom(object, donor, kMotion, 0);
    showAt(0.0_r);
    EXPECT_NEAR(static_cast<float>(node(kCenter).position.y),
                static_cast<float>(BtlObj_FindBound(object, kCenter)->rest.y) + 1, 1e-4);
}

} // namespace
