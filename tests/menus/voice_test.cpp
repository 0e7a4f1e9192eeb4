/*
 * Plays lines with lip keys and records the mouth as a string, one character a frame. The tables
 * are built in memory, and the language in the save's options chooses the line. LipSync_Update
 * waits until the voice is heard, and after that each call moves on by a frame.
 */
#include "menus/voice.h"

#include "modes/save/save_data.h"
#include "tests/menus/clips_fixture.h"

#include <string>

namespace {

// From the frame start on, the mouth is open or closed until the next key.
struct Key {
    u16 start, open;
};

using Line = std::initializer_list<Key>;

// One line in two languages. Nothing tells where the last one ends.
Bytes writeLipTable(Line first, Line second)
{
    Bytes table;
    table.zeros(12);
    u32 language = 1;
    for (const Line &line : {first, second}) {
        // Enters the line's offset in the head, where word 0 stays empty. With four keys in the
        // first line the offsets are 12 and 12 + 16 + 16 = 44.
        table.set(4 * language++, table.size()).u32s({0, 0, static_cast<u32>(line.size()), 0});
        for (const Key &key : line)
            table.put(key.start).put(key.open);
    }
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
        // Stands for the voice having begun, as nothing is really played.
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
    const Bytes table = writeLipTable({{0, 1}, {2, 0}, {5, 1}, {7, 0}}, {{0, 0}, {1, 1}, {3, 0}});
    // Open from frame 0, closed from 2, open from 5 and closed from 7, where the last key also
    // ends the line.
    EXPECT_EQ(speak(table, 0, 9), "oo---oo--");
    EXPECT_FALSE(gLipSync.active);
    EXPECT_EQ(speak(table, 1, 5), "-oo--");
}

TEST_F(Lips, StayClosedWithOneKey)
{
    EXPECT_EQ(speak(writeLipTable({{0, 1}}, {}), 0, 2), "--");
    EXPECT_FALSE(gLipSync.active);
}

} // namespace
