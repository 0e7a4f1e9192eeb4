// Sprite animations and the emitters that show them.
#include "effects/sprite_animations.h"

#include "battle/scene.h"
#include "effects/particles/emitters.h"
#include "sys/heap.h"
#include "tests/disc/sprite_animation.h"
#include "tests/effects/shots/shot_scene.h"
#include "tests/sys/game_data.h"

namespace {

// Keeps one burst pack for two uses: updatesUntilEnd() plays it with a bare player, and request_
// hands the same bytes to a sprite in the scene. Tests edit pack_ in place before they create
// either. A test that loads another pack must point request_.definition at it as well.
class Sprites : public ShotScene {
protected:
    Sprites()
    {
        BtlScene_Init(kLayerEffects | kLayerShots);
        textures_ = Heap_New<EftTexSet<32>>();
        EftTexSet_Load(textures_, static_cast<u8 *>(loadSample(writeBurstTextures())));
        pack_ = static_cast<EftSprPack *>(loadSample(writeBurstAnimation({255, 255, 255}, 10)));
        request_.position = {50.0_r, -15.0_r, 0.0_r, 1.0_r};
        request_.direction = {0.0_r, 0.0_r, 1.0_r, 1.0_r};
        request_.size = 1.0_r;
        request_.textures = textures_;
        request_.definition = reinterpret_cast<u8 *>(pack_);
    }

    // Returns the number of steps until the player stops. An endless animation comes back as 200,
    // so an expected 200 means that it was still playing at the limit.
    i32 updatesUntilEnd()
    {
        constexpr i32 kMost = 200;
        EftSprAnim player;
        EftSprAnim_Create(&player, pack_, textures_);
        i32 updates = 0;
        for (; EftSprAnim_IsPlaying(player) && updates < kMost; updates++)
            EftSprAnim_Step(&player);
        EftSprAnim_Destroy(&player);
        return updates;
    }

    // Counts whole frames of the scene, so the delay, hold and fade of the request are included. A
    // sprite that is already gone gives 0.
    static i32 framesUntilEnd(const BtlTask *sprite)
    {
        constexpr i32 kMost = 200;
        i32 count = 0;
        for (; EftEmitter_IsAlive(sprite) && count < kMost; count++)
            frame();
        return count;
    }

    EftSprPack *pack_;
    EftTexSet<32> *textures_;
    EftEmitterReq request_{};
};

TEST_F(Sprites, LastAsLongAsTheirLayers)
{
    struct Case {
        i32 fade, loops, repeats, updates;
    };
    constexpr i32 kForEver = 200;
    // The 60 frames take 30 updates, two frames each. Two loops add two more passes, 3 * 30 = 90.
    // A fade of 10 adds 9 updates, so one loop with a fade gives 2 * 30 + 9 = 69. A loop count of
    // -1 and a repeating pack both run into the limit.
    constexpr Case kCases[] = {{0, 0, 0, 30},  {10, 0, 0, 39},       {0, 2, 0, 90},
                               {10, 1, 0, 69}, {0, -1, 0, kForEver}, {0, 0, 1, kForEver}};
    pack_->layerCount = 1;
    EftSprLayer *layer = pack_->layers;
    layer->length = 61;
    layer->loopEnd = 1;
    reinterpret_cast<EftSprKey *>(reinterpret_cast<u8 *>(pack_) + pack_->keys)[1].frame = 60;
    for (const Case &c : kCases) {
        layer->flags = c.loops ? EftSprLayer::kLoops : 0;
        layer->loops = static_cast<i8>(c.loops);
        layer->fade = c.fade;
        pack_->repeats = static_cast<u8>(c.repeats);
        EXPECT_EQ(updatesUntilEnd(), c.updates) << &c - kCases;
    }
}

TEST_F(Sprites, MayHaveLayersThatAreNeverSeen)
{
    Bytes file = writeBurstAnimation({255, 255, 255}, 10);
    for (const bool endsThere : {false, true}) { // or other keys lie behind it
        // The first round leaves keys behind the layer that has none. The second cuts off the last
        // two, so that nothing follows in the file.
        if (endsThere)
            file.cut(file.size() - 2 * sizeof(EftSprKey));
        pack_ = static_cast<EftSprPack *>(loadSample(file));
        pack_->layers[2].keyCount = 0; // the last one
        // The layer shows nothing but still counts for the timing: as it loops for ever, the
        // animation reaches the 200 updates expected below.
        pack_->layers[2].flags |= EftSprLayer::kLoops | EftSprLayer::kSpins;
        pack_->layers[2].loops = -1;
        request_.definition = reinterpret_cast<u8 *>(pack_);
        BtlTask *sprite = EftAnimPart_Create(&request_);
        frames(5);
        EXPECT_GT(countLitPixels(draw()), 300u) << endsThere;
        EXPECT_EQ(updatesUntilEnd(), 200) << "it keeps the others";
        BtlTask_SetDead(sprite);
        frames(1);
    }
}

TEST_F(Sprites, KeepTheirRandomNumbersWhenTheyBeginAnew)
{
    pack_->repeats = 1;
    EftSprAnim player;
    EftSprAnim_Create(&player, pack_, textures_);
    const EftSprLayerState &layer = player.slot->layers[0];
    // Steps before it looks, since a frame of 0 at the outset would end the loop at once. A frame
    // of 0 after that means the animation has begun anew.
    do
        EftSprAnim_Step(&player);
    while (layer.frame > 0.0_r);
    EXPECT_NE(layer.random[0], 0);
    EXPECT_NE(layer.random[1], 0);
}

TEST_F(Sprites, EndAsTheyAreAsked)
{
    struct Case {
        i32 hold, fade, frames;
    };
    // The time is hold plus fade, 2 + 4 = 6, but a fade of 0 still takes one frame: 3 + 1 = 4 and
    // 0 + 1 = 1. The pack repeats, so the sprite waits for the stop.
    constexpr Case kCases[] = {{2, 4, 6}, {0, 4, 4}, {3, 0, 4}, {0, 0, 1}};
    pack_->repeats = 1;
    for (const Case &c : kCases) {
        request_.hold = c.hold;
        request_.fade = c.fade;
        BtlTask *sprite = EftAnimPart_Create(&request_);
        frames(20);
        EftEmitter_Stop(sprite);
        EXPECT_EQ(framesUntilEnd(sprite), c.frames) << &c - kCases;
    }
    // Hold and fade are still 0 from the last case. Nobody stops this sprite: it waits 3 frames
    // and then lives for 0.5 * 30 = 15.
    request_.delay = 3;
    request_.life = 0.5_r;
    EXPECT_EQ(framesUntilEnd(EftAnimPart_Create(&request_)), 3 + 15);
}

TEST_F(Sprites, AsManyAsThereIsRoomForAndAgain)
{
    constexpr i32 kMost = 32;
    for (i32 round = 0; round < 2; round++) {
        std::vector<BtlTask *> sprites;
        // A null ends the loop when the room is used up. The second round finds 32 places again
        // only if the killed sprites have given theirs back.
        while (BtlTask *sprite = EftAnimPart_Create(&request_))
            sprites.push_back(sprite);
        EXPECT_EQ(sprites.size(), kMost);
        for (BtlTask *sprite : sprites)
            EftEmitter_Kill(sprite);
        frames(2);
    }
}

TEST_F(Sprites, DamagedPacksDoNoHarm)
{
    constexpr i32 kLayers = 17;
    constexpr u32 kKeys = sizeof(EftSprPack) + kLayers * sizeof(EftSprLayer);
    EftSprLayer layer = pack_->layers[2];
    layer.sheet = 9;
    layer.texture = 255;
    const auto *keys = reinterpret_cast<const EftSprKey *>(reinterpret_cast<u8 *>(pack_) + pack_->keys);
    auto *pack = reinterpret_cast<EftSprPack *>(Heap_New<u8>(kKeys + 2 * kLayers * sizeof(EftSprKey)));
    pack->layerCount = kLayers;
    pack->keys = kKeys;
    std::fill_n(pack->layers, kLayers, layer);
    for (i32 i = 0; i < kLayers; i++)
        std::copy_n(keys, 2, reinterpret_cast<EftSprKey *>(reinterpret_cast<u8 *>(pack) + kKeys) + 2 * i);
    pack->layers[0] = pack_->layers[0]; // the only one that is whole
    request_.definition = reinterpret_cast<u8 *>(pack);
    EftAnimPart_Create(&request_);
    frames(3);
    EXPECT_GT(countLitPixels(draw()), 0u);

    EftSprAnim player, next; // whose layers lie behind one another
    EftSprAnim_Create(&player, pack, textures_);
    EftSprAnim_Create(&next, pack_, textures_);
    // Copied once both players exist, so that a difference can only come from stepping the first.
    const EftSprAnimSlot before = *next.slot;
    EftSprAnim_Step(&player);
    EXPECT_EQ(std::memcmp(&before, next.slot, sizeof before), 0);
}

TEST_F(Sprites, AreSeenFromAllSides)
{
    constexpr i32 kFacesCamera = 0, kAlongDirection = 4;

    frame();
    EXPECT_EQ(countLitPixels(draw()), 0u);
    for (const i32 view : {kFacesCamera, kAlongDirection}) {
        for (const Vec4 &direction : {Vec4{0.0_r, 0.0_r, 1.0_r, 0.0_r}, Vec4{1.0_r, 0.0_r, 0.0_r, 0.0_r}}) {
            request_.view = view;
            request_.direction = direction;
            EftAnimPart_Create(&request_);
            frames(5);
            // A picture laid along the x axis is seen from its edge. One that faces the camera
            // ignores the direction.
            const bool isEdgeOn = view == kAlongDirection && direction.x != 0.0_r;
            const u32 lit = countLitPixels(draw());
            EXPECT_EQ(lit > 500, !isEdgeOn) << view << ' ' << lit;
            frames(20);
            EXPECT_EQ(countLitPixels(draw()), 0u);
        }
    }
}

} // namespace
