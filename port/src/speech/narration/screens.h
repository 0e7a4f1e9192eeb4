// The narrators, each of one screen; all run in every tick. And what some of them share.
#pragma once

#include "platform/types.h"

#include <string>

struct FighterPicker;
struct ItemList;
struct StagePicker;
struct TeamSide;
struct TextTable;

void narrateDialog();
void narrateTitle();
void narrateMainMenu();
void narrateDuelMenu();
void narrateOptions();

void narrateFighterSelect();
void narrateTeamSelect();
void narrateSoloSelect();
void narrateUltimateTeamSelect();
void narrateEntrySelect();

void narrateUltimateMenu();
void narrateMissions();
void narrateSurvival();
void narrateCourses();
void narrateLadder();
void narrateResults();
void narrateSim();
void narrateSimDay();
void narrateDiscFusion();
void narrateTournamentMenu();
void narrateBracket();
void narrateSagaSelect();
void narrateChapterMenu();
void narrateSagaEnding();
void narrateTraining();
void narrateReplays();
void narrateReference();
void narrateCustomise();
void narrateEquipment();
void narrateShop();
void narrateDataCenter();
void narratePasswords();
void narrateStoredCharacters();
void narrateWishes();

void narrateBattleMenu();
void narrateMessageWindow();
void narrateDrawnTexts();
void narrateGauges();
void narrateCues();

std::string Narration_MainMenuItem(i32 id); // empty for none
std::string mode_text(i32 step);            // the name of what the step shows; empty for a screen that says its own

bool isDialogShown();
bool isReadByVoice(i32 firstSeen); // a text that was on the screen from this tick on

// Items, counted from 0.
std::string Narration_ItemName(const TextTable *names, i32 item);
std::string Narration_ItemTab(const ItemList &list); // on which the player is
std::string item_help(i32 item);                     // its name and what it does

std::string spell(char letter); // of a password
std::string spell(const char *password);

struct BtlMenuDef;
const BtlMenuDef *btl_menu_shown(); // the level of a battle's menu that the player is in; null for none
bool areGaugesShown();

// What the cursor of a fighter select is on.
struct Pick {
    i32 state = -1, item = -1, row = -1, character = -1;
    bool operator==(const Pick &) const = default;
};
struct PickLine {
    Pick pick;
    i32 count;        // of the items
    std::string text; // empty: nothing is to be said
};
PickLine readPick(const FighterPicker &picker, const Pick &said);

// The players' lines in a select for two. Both can move at once, so a line of the other one waits.
struct PickSpeech {
    static constexpr i32 kNobody = -1;

    Pick said[2];
    i32 slots[2] = {-1, -1}; // of a team
    i32 lastSide = kNobody;
    bool hadTurn[2] = {};
    bool isOpen = false, isMapOpen = false;

    // Who gets the turn, perhaps once more, hears where he is. Returns whether he has it.
    bool followTurn(i32 side, bool hasTurn);

    void say(i32 side, const char *format, const std::string &text);

    // The screen's heading, then the stage map while it is open; returns whether it is.
    bool sayScreen(const char *heading, const StagePicker &stage, bool isMap);
};

void team_side(PickSpeech *speech, i32 side, const TeamSide &team);
void stage_pick(const StagePicker &picker);
void forgetStagePick(); // the next one begins with its heading
