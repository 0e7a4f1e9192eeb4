// A short story: two who meet on the green say a word to each other while the camera goes round them, and fight until
// one of them is down. KLW_DEMO=1 KLX_STORY_BATTLE_TEST=0 KLX_STORY_CONTINUE_TEST=1 plays it.
#include "tests/disc/archive.h"
#include "tests/disc/sample.h"
#include "tests/disc/script.h"

#include <bit>

namespace {

// The commands that it needs, as tables.txt numbers them.
enum Command : u32 {
    kSetStory = 3,
    kEndEvent = 5,
    kEndScene = 7,
    kBattle = 8,
    kSetResult = 9,
    kSetTriggers = 10,
    kSetRule = 11,
    kSetSide = 12,
    kSetMember = 13,
    kSetRewards = 17,
    kLoadText = 30,
    kSetWindow = 33,
    kSetCamera = 37,
    kMoveCamera = 38,
    kTalk = 46,
    kBeginScene = 1201,
};

constexpr i32 kOpponent = 0x8000; // in words that name a fighter

i32 number(float value)
{
    return std::bit_cast<i32>(value);
}

void setUp(ScriptFile *file)
{
    constexpr i32 kStage = 1, kMusic = 0, kAnnouncer = 4;
    constexpr i32 kCharacters[] = {0, 5}, kLevel = 3, kHealth = 100;

    file->action(1000)
        .command(kSetStory, {0})
        .command(kSetRule, {kStage, kMusic, 0, kAnnouncer, 0})
        .command(kSetSide, {0, 1})
        .command(kSetSide, {1, 1})
        .command(kSetMember, {0, kCharacters[0], 0, 0, 0, -1, kHealth, -1, -1, -1, -1, -1, -1, -1})
        .command(kSetMember, {kOpponent, kCharacters[1], 0, 0, kLevel, -1, kHealth, -1, -1, -1, -1, -1, -1, -1})
        .command(kSetRewards, {100, 200, 300, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1, -1})
        .command(kLoadText)
        .command(kSetWindow)
        .option('l', {1})
        .option('n', {0})
        .option('d', {256, 410})
        .option('w', {1})
        .option('C', {0, 0, 0, 128});
}

void meet(ScriptFile *file)
{
    constexpr i32 kWon = 72, kLost = 74, kTenSeconds = 0;

    file->action(-1)
        .command(kBeginScene)
        .command(kSetCamera, {number(-85), number(-35), number(-35), number(-15), number(68), 0})
        .command(kMoveCamera)
        .option('l', {number(4), number(-62), number(-17), number(6), number(-6), number(95), 0})
        .command(kTalk, {0, 0})
        .option('w')
        .command(kTalk, {kOpponent, 1})
        .option('h', {1})
        .option('w')
        .command(kEndScene)
        .command(kEndEvent)
        .command(kBattle, {1, 0})
        .command(kSetTriggers)
        .option('a', {kWon, 10000})
        .option('a', {kLost, 10001})
        .option('v', {kTenSeconds, 2});
}

Bytes writeScript()
{
    ScriptFile file;
    setUp(&file);
    meet(&file);
    file.action(10000).command(kSetResult, {1});
    file.action(10001).command(kSetResult, {0});
    return file.write();
}

const SampleFile script(511, writeScript);
const SampleFile texts(623, [] {
    return writeTextTable({u"Nice hat. May I try it on?", u"Only if you can take it off me!", u"Not bad at all."});
});

} // namespace
