/*
 * Steps an object's face and checks blinking, the mouth's modes, lips that follow a voice, and
 * flashes and fades. The mouth's mode lasts from one call to the next, so in a test each expected
 * mode depends on the requests before it.
 */
#include "net/match/match.h"
#include "sys/gfx/texture_set.h"
#include "tests/disc/bytes.h"
#include "tests/objects/object_scene.h"
#include "tests/sys/game_data.h"

namespace {

class Faces : public ObjectScene {
protected:
    // The same without a jaw, so that he has nothing to speak with.
    void takeJaw()
    {
        // The face is built again, so that it is made from the model's changed flags.
        object->model->flags &= ~ModelHeader::kJaw;
        BtlObj_FreeFace(object);
        BtlObj_CreateFace(object);
    }
    i32 modeAfter(i32 mode, i32 argument = 0)
    {
        BtlObj_SetSubState(object, mode, argument);
        return BtlObj_GetMouthMode(object);
    }

    BtlObj *object = create(0, 0);
};

TEST_F(Faces, Blink)
{
    i32 closed = 0, blinks = 0;
    for (i32 frame = 0; frame < 1000; frame++) {
        const bool wasClosed = BtlObj_GetFaceTexture(object) != nullptr;
        BtlObj_UpdateFace(object);
        const bool isClosed = BtlObj_GetFaceTexture(object) != nullptr;
        closed += isClosed;
        blinks += isClosed && !wasClosed;
    }
    // Blinks come 91 to 182 frames apart, so 1000 frames hold 5 to 11. Each closes the eyes for 3
    // to 5 frames; the 2 taken off allow for a last blink of which the loop saw only one.
    EXPECT_GE(blinks, 1000 / 182);
    EXPECT_LE(blinks, 1000 / 91 + 1);
    EXPECT_GE(closed, 3 * blinks - 2);
    EXPECT_LE(closed, 5 * blinks);

    BtlObj_SetEyeFrame(object, 1);
    BtlObj_SetEyeFrame(object, 5); // there is none
    BtlObj_UpdateFace(object);
    EXPECT_EQ(BtlObj_GetFaceTexture(object), object->files.eyes->records);
}

TEST_F(Faces, HeldMouthsGiveWayToTheirLikeOnly)
{
    // Wide is held against 7 and talking, but 11 and free replace it. Once free, 7 is taken, and
    // lips that can't be found then change nothing.
    EXPECT_EQ(modeAfter(kMouthWide), kMouthWide);
    EXPECT_EQ(modeAfter(7), kMouthWide);
    EXPECT_EQ(modeAfter(kMouthTalks), kMouthWide);
    EXPECT_EQ(modeAfter(11), 11);
    EXPECT_EQ(modeAfter(kMouthFree), kMouthFree);
    EXPECT_EQ(modeAfter(7), 7);
    EXPECT_EQ(modeAfter(kMouthLips, 100), 7);
    object->files.lips[0] = nullptr;
    EXPECT_EQ(modeAfter(kMouthLips, 0), 7);
    takeJaw();
    EXPECT_EQ(modeAfter(kMouthWide), kMouthFree); // nothing to open
}

// Each player may have other lip files, and what moves a mouth draws random numbers.
TEST_F(Faces, MoveAlikeForAllPlayersOfAMatch)
{
    EXPECT_EQ(modeAfter(kMouthLips, 1), kMouthLips);
    sMode = kHost;
    for (const i32 line : {1, 2}) {
        object->files.lips[2] = nullptr;
        BtlObj_SetSubState(object, kMouthFree, 0);
        EXPECT_EQ(modeAfter(kMouthLips, line), kMouthTalkLong);
    }
}

TEST_F(Faces, FollowTheVoice)
{
    const auto load = [](std::initializer_list<LipKey> keys) {
        Bytes data;
        data.zeros(16).set(8, static_cast<u16>(keys.size()));
        for (const LipKey &key : keys)
            data.put(key);
        return static_cast<u8 *>(loadSample(data));
    };
    object->files.lips[3] = load({{0, 0}, {10, 1}, {20, 0}, {30, 0}});
    object->files.lips[4] = load({});
    EXPECT_EQ(modeAfter(kMouthLips, 4), kMouthFree);
    EXPECT_EQ(modeAfter(kMouthLips, 3), kMouthLips);
    // The keys lie 10 apart and the mode changes every 5 frames, so the voice runs 2 a frame: the
    // key at 10 starts the talking at frame 5, and the one at 30 frees the mouth at 15.
    const i32 modes[] = {kMouthClosed, kMouthTalks, kMouthClosed, kMouthFree};
    for (i32 frame = 0; frame < 20; frame++) {
        BtlObj_UpdateFace(object);
        EXPECT_EQ(BtlObj_GetMouthMode(object), modes[frame / 5]) << frame;
        EXPECT_TRUE(object->face->jaw.x == 0.0_r || modes[frame / 5] == kMouthTalks) << frame;
    }
}

TEST_F(Faces, FlashesFade)
{
    Vec4 colour;
    Real strength;
    EXPECT_FALSE(BtlObjFlash_GetColor(object, &colour, &strength));
    BtlObjFlash_Start(object, kFlashBright);
    EXPECT_TRUE(BtlObjFlash_GetColor(object, &colour, &strength));
    EXPECT_NEAR(static_cast<float>(strength), 0.75, 1e-6);
    for (i32 frame = 0; frame < 3; frame++)
        BtlObjFlash_Step(object);
    BtlObjFlash_GetColor(object, &colour, &strength);
    EXPECT_NEAR(static_cast<float>(strength), 0.375, 1e-5);

    object->flags |= BtlObj::kFades;
    // The fade must reach exactly 1 in 15 steps, with no tolerance.
    for (i32 frame = 0; frame < 15; frame++)
        BtlObjFade_Step(object);
    BtlObjFade_Get(object, &strength);
    EXPECT_EQ(strength, 1.0_r);
}

} // namespace
