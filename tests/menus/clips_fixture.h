// A running animation with the clips that a test names, each with a picture of its own.
#pragma once

#include "main/game_main.h"
#include "sys/flash/player.h"
#include "sys/flash/timeline.h"
#include "sys/heap.h"
#include "tests/disc/animation.h"

#include <gtest/gtest.h>

#include <cstdlib>
#include <cstring>

// Base for tests that need a player with named clips. A derived test calls play first, then looks
// clips up by name with clip, find or isShown. The player and its texture table are static, so
// they're shared by the tests of a program, and play creates the animation anew.
class WithClips : public testing::Test {
protected:
    WithClips()
    {
        setenv("KLW_GS", "none", 1);
        Game_Init();
    }

    static void *load(const Bytes &bytes)
    {
        // The player gets this heap copy because the Bytes that play passes in are a temporary,
        // gone when the call is over.
        void *data = Heap_New<u8>(bytes.size());
        return std::memcpy(data, bytes.data(), bytes.size());
    }

    static Bytes writeClips(std::initializer_list<const char *> names)
    {
        AnimationFile file;
        const i32 clip = file.still(file.picture(file.bitmap(64, 64), 64, 64), static_cast<i32>(names.size()));
        AnimationTimeline &root = file.root(static_cast<u16>(names.size()));
        root.frame();
        u16 depth = 1;
        for (const char *name : names)
            root.clip(depth++, clip, name, 100, 50);
        root.stop();
        return file.write();
    }

    void play(std::initializer_list<const char *> names)
    {
        Flash_Create(&player, load(writeClips(names)), textures);
        Flash_Play(&player, 1);
        Flash_Advance(&player);
    }

    // The result is dereferenced at once, so the name has to be one of those given to play.
    const FlashClip &clip(const char *name) { return *FlashClipList_FindByName(player.clips, name); }
    FlashClipRef find(const char *name)
    {
        FlashClipRef ref;
        Flash_FindLabel(&player, nullptr, name, &ref);
        return ref;
    }
    bool isShown(const char *name) { return clip(name).state & FlashClip::kVisible; }

    static FlashPlayer player;
    static Ref<TexRecord> textures[1];
};
// Being inline, these definitions can be included by several test files of one program without
// clashing.
inline FlashPlayer WithClips::player;
inline Ref<TexRecord> WithClips::textures[1];
