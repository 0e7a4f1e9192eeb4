// The chapters of a short story: two who meet say a word to each other while the camera goes round them, and fight
// until one of them is down. KLW_DEMO=1 KLX_STORY_BATTLE_TEST=0 KLX_STORY_CONTINUE_TEST=1 plays the first one.
#include "tests/disc/sample/story.h"
#include "tests/disc/archive.h"
#include "tests/disc/sample.h"
#include "tests/disc/script.h"
#include "tests/disc/story_commands.h"

namespace {

constexpr i32 kChapters = 3, kNone = -1;
constexpr i32 kWordInFight = 2; // a line of the chapter's texts

// How strong the opponent is, and what the chapter brings besides its points; also the script that it opens.
struct Chapter {
    i32 level, health; // in percent
    i32 item, character, script;
};
constexpr Chapter kBattles[kChapters] = {{1, 30, 3, kNone, 1}, {1, 40, kNone, 10, 2}, {2, 50, 7, kNone, kNone}};

void setUp(ScriptFile *file, i32 chapter)
{
    constexpr i32 kMusic = 0, kAnnouncer = 4, kHealth = 100;
    const ChapterLook &look = kChapterLooks[chapter];
    const Chapter &battle = kBattles[chapter];
    const i32 points = 100 * (chapter + 1);

    file->action(1000)
        .command(kSetStory, {chapter})
        .command(kSetRule, {look.stage, kMusic, 0, kAnnouncer, 0})
        .command(kSetSide, {0, 1})
        .command(kSetSide, {1, 1})
        .command(kSetMember, {0, look.fighters[0], 0, 0, 0, -1, kHealth, -1, -1, -1, -1, -1, -1, -1})
        .command(kSetMember,
                 {kOpponent, look.fighters[1], 0, 0, battle.level, -1, battle.health, -1, -1, -1, -1, -1, -1, -1})
        .command(kSetRewards, {points, 2 * points, 3 * points, battle.item, kNone, kNone, kNone, kNone, kNone,
                               battle.character, kNone, kNone, battle.script, kNone, kNone})
        .command(kSetSpeakers)
        .option('v', {kWordInFight, kOpponent}) // else it would be shown in the window of those who are away
        .command(kLoadTexts)
        .command(kSetWindow)
        .option('l', {1})
        .option('n', {0})
        .option('d', {256, 410})
        .option('w', {1})
        .option('C', {0, 0, 0, 128});
}

// START ends event actions only, so what players may skip stands in one.
constexpr i32 kMeeting = 10051;

void meet(ScriptFile *file)
{
    file->action(kMeeting)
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
        .command(kEndEvent);
}

void fight(ScriptFile *file)
{
    constexpr i32 kWon = 72, kLost = 74, kTenSeconds = 0;

    file->action(-1)
        .startAndWait(kMeeting)
        .command(kBattle, {1, 0})
        .command(kSetTriggers)
        .option('a', {kWon, 10000})
        .option('a', {kLost, 10001})
        .option('v', {kTenSeconds, kWordInFight});
}

Bytes writeScript(i32 chapter)
{
    ScriptFile file;
    setUp(&file, chapter);
    fight(&file);
    meet(&file);
    file.action(10000).command(kSetResult, {1});
    file.action(10001).command(kSetResult, {0});
    return file.write();
}

const SampleFile scripts[kChapters] = {
    {511, [] { return writeScript(0); }},
    {512, [] { return writeScript(1); }},
    {513, [] { return writeScript(2); }},
};

// What each says before the battle, and a word after ten seconds of it.
const SampleFile texts[kChapters] = {
    {623,
     [] {
         return writeTextTable({u"Nice hat. May I try it on?", u"Only if you can take it off me!", u"Not bad at all."});
     }},
    {624,
     [] {
         return writeTextTable(
             {u"Have you seen a hat fly by?", u"My nets caught it. Finders keepers!", u"You fight like a herring!"});
     }},
    {625,
     [] {
         return writeTextTable(
             {u"Captain, that hat is mine.", u"It fits me perfectly. Come and get it!", u"Mind the hat!"});
     }},
};

} // namespace
