// What the menu of battles offers.
#include "hud/menu/tree.h"
#include "tests/disc/hud/menu.h"
#include "tests/disc/sample.h"

// Builds the pause and result menus of battles as byte tables. A list of Item values goes through
// writeLevel, which turns them into BtlMenuItem records with a BtlMenuDef behind them, and a
// SampleTable ties the bytes to a name. Items refer to their words by number, so these strings
// have to keep the order of the kText constants; cpuLevel even counts up from kTextFirstLevel,
// which needs the five strengths side by side. A text keeps its result number from menu to menu,
// except for giving up, which is 21 in the story and 20 in the tournament.
const std::u16string_view kMenuText[kMenuTexts] = {
    u"Yes",
    u"No",
    u"Continue",
    u"Restart",
    u"Skill List",
    u"Return to Character Select",
    u"Main Menu",
    u"Duel Menu",
    u"Rematch",
    u"Save Replay",
    u"Watch Replay",
    u"Controls",
    u"Opponent's Level",
    u"Stands Still",
    u"Very Weak",
    u"Weak",
    u"Normal",
    u"Strong",
    u"Very Strong",
    u"Give Up",
    u"Back to the Lessons",
};

namespace {

// What a table has to say about one entry. With the rest left out, as in {kTextLevel}, the result
// is 0 and the kind kToggle; {kTextMainMenu, 15} sets the result and keeps kToggle.
struct Item {
    int text;
    i32 result = 0;
    i32 kind = BtlMenuItem::kToggle; // also of those that open something
};

constexpr Item kGoOn = {kTextContinue, 0, BtlMenuItem::kClose};
constexpr Item kSkillList = {kTextSkills};

Bytes writeLevel(std::initializer_list<Item> items)
{
    Bytes bytes;
    for (const Item &item : items) {
        BtlMenuItem record{};
        // Both texts get the same number. It is narrowed to 16 bits, so larger text numbers would
        // be cut.
        record.texts[0] = record.texts[1] = static_cast<i16>(item.text);
        record.result = item.result;
        record.kind = item.kind;
        // A negative number stands for no string of kMenuText, and its record is marked as
        // disabled.
        record.isDisabled = item.text < 0;
        bytes.put(record);
    }
    BtlMenuDef level{};
    // Headings count as well: confirm passes three items and gets 3, though two of them carry an
    // answer.
    level.count = static_cast<i32>(items.size());
    level.scale = 1.0_r;
    level.borderX = 14;
    level.borderY = 18;
    // No item has the index -1, so a level starts with none of them open.
    level.openItem = -1;
    return bytes.put(level).zeros(4);
}

const SampleTable confirm("gPauseMenuConfirm", [] {
    return writeLevel({{kHeadSure}, {kTextYes, 1, BtlMenuItem::kResult}, {kTextNo, 0, BtlMenuItem::kClose}});
});
const SampleTable skillList("gPauseMenuSkillList", [] {
    return writeLevel({{kTextSkills, 0, BtlMenuItem::kSkillList}});
});
const SampleTable controls("gPauseMenuControls", [] {
    return writeLevel({{kTextControls, 0, BtlMenuItem::kControls}});
});
// From kTextFirstLevel on, the result is the offset plus 3: the third strength, at + 2, gives 5.
// Standing still takes the number just below them, 2.
const SampleTable cpuLevel("gPauseMenuCpuLevel", [] {
    return writeLevel({{kHeadLevel},
                       {kTextStandsStill, 2, BtlMenuItem::kClose},
                       {kTextFirstLevel, 3, BtlMenuItem::kClose},
                       {kTextFirstLevel + 1, 4, BtlMenuItem::kClose},
                       {kTextFirstLevel + 2, 5, BtlMenuItem::kClose},
                       {kTextFirstLevel + 3, 6, BtlMenuItem::kClose},
                       {kTextFirstLevel + 4, 7, BtlMenuItem::kClose}});
});

const SampleTable versus("gPauseMenuVersus", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextSelection, 13}, {kTextMainMenu, 15}});
});
const SampleTable resultVersus("gPauseMenuResultVersus", [] {
    return writeLevel({{kHeadOver},
                       {kTextRematch, 19, BtlMenuItem::kResult},
                       {kTextSelection, 13},
                       {kTextDuelMenu, 14},
                       {kTextMainMenu, 15},
                       {kTextSaveReplay, 23},
                       {kTextWatchReplay, 24}});
});

// A replay of the battle that has just been fought, and one from the memory card.
const SampleTable replayRec("gPauseMenuReplayRec", [] {
    // Watching again is a kResult here and in both result menus of replays, whereas resultVersus
    // leaves it at kToggle.
    return writeLevel({{kHeadPause},
                       kGoOn,
                       {kTextWatchReplay, 24, BtlMenuItem::kResult},
                       {kTextSelection, 13},
                       {kTextSaveReplay, 23},
                       {kTextMainMenu, 15}});
});
const SampleTable resultReplayRec("gPauseMenuResultReplayRec", [] {
    return writeLevel({{kHeadOver},
                       {kTextRematch, 19, BtlMenuItem::kResult},
                       {kTextWatchReplay, 24, BtlMenuItem::kResult},
                       {kTextSelection, 13},
                       {kTextDuelMenu, 14},
                       {kTextSaveReplay, 23},
                       {kTextMainMenu, 15}});
});
const SampleTable replayPlay("gPauseMenuReplayPlay", [] {
    return writeLevel({{kHeadPause}, kGoOn, {kTextMainMenu, 15}});
});
const SampleTable resultReplayPlay("gPauseMenuResultReplayPlay", [] {
    return writeLevel({{kHeadOver}, {kTextWatchReplay, 24, BtlMenuItem::kResult}, {kTextMainMenu, 15}});
});

// The other kinds of battles, by their numbers.
const SampleTable story("gPauseMenuMode1", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextGiveUp, 21}});
});
const SampleTable resultStory("gPauseMenuResultMode1", [] { return writeLevel({{kHeadOver}, {kTextMainMenu, 15}}); });
const SampleTable ranking("gPauseMenuMode2", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextMainMenu, 15}});
});
const SampleTable pool("gPauseMenuMode3", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextMainMenu, 15}});
});
const SampleTable tournament("gPauseMenuMode4", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextGiveUp, 20}, {kTextMainMenu, 15}});
});
const SampleTable lesson("gPauseMenuMode5", [] {
    return writeLevel({{kHeadPause}, kGoOn, kSkillList, {kTextControls}, {kTextToLessons, 21}});
});
const SampleTable training("gPauseMenuMode6", [] {
    return writeLevel(
        {{kHeadPause}, kGoOn, kSkillList, {kTextLevel}, {kTextRestart, 12}, {kTextSelection, 13}, {kTextMainMenu, 15}});
});
// A heading and nothing to choose, so the level's count is 1.
const SampleTable demo("gPauseMenuMode7", [] { return writeLevel({{kHeadPause}}); });

} // namespace
