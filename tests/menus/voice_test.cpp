#include "menus/voice.h"

#include "modes/save/save_data.h"
#include "sys/files/archive.h"
#include "tests/menus/clips_fixture.h"

#include <string>

namespace {

struct Key {
    u16 start, open;
};

// One line in two languages.
Bytes writeLipTable(std::initializer_list<Key> first, std::initializer_list<Key> second)
{
    Bytes table;
    table.u32s({0, 12, 0});
    const auto add = [&table](std::initializer_list<Key> keys) {
        table.u32s({0, 0, static_cast<u32>(keys.size()), 0});
        for (const Key &key : keys)
            table.put(key.start).put(key.open);
    };
    add(first);
    table.set(8, table.size());
    add(second);
    return table;
}

class Lips : public WithClips {
protected:
    // What the mouth does in the frames after the voice has begun.
    std::string speak(const Bytes &table, u32 language, i32 frames)
    {
        gSaveData->optFlags = language;
        Voice_PlayWithSubtitle(load(table), 0, 0);
        LipSync_Update();
        EXPECT_TRUE(gLipSyncWaiting);
        gLipSyncWaiting = 0;
        std::string mouth;
        for (i32 i = 0; i < frames; i++) {
            LipSync_Update();
            mouth += LipSync_IsOpen() ? 'o' : '-';
        }
        return mouth;
    }
};

TEST_F(Lips, FollowTheLineInItsLanguage)
{
    const Bytes table = writeLipTable({{0, 1}, {2, 0}, {5, 1}, {7, 0}}, {{1, 1}, {3, 0}});
    EXPECT_EQ(speak(table, 0, 9), "oo---oo--");
    EXPECT_FALSE(gLipSync.active);
    EXPECT_EQ(speak(table, 1, 3), "---"); // nothing is said at the time 0, which ends it
}

TEST_F(Lips, StayClosedWithOneKey)
{
    EXPECT_EQ(speak(writeLipTable({{0, 1}}, {}), 0, 2), "--");
    EXPECT_FALSE(gLipSync.active);
}

} // namespace
