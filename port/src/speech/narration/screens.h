// The narrators, each of one screen; all run in every tick. And what some of them share.
#pragma once

#include "platform/types.h"

#include <string>

struct FighterPicker;
struct StagePicker;
struct TeamSide;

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
void narrateSim();
void narrateDiscFusion();
void narrateTournamentMenu();
void narrateBracket();
void narrateSagaSelect();
void narrateChapterMenu();
void narrateTraining();
void narrateReplays();
void narrateReference();
void narrateShop();

void narrateBattleMenu();
void narrateMessageWindow();
void narrateDrawnTexts();
void narrateGauges();
void narrateCues();

std::string main_menu_item(i32 id); // empty for none
std::string mode_text(i32 step);    // the name of what the step shows; empty for a screen that says its own

bool isDialogShown();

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
    bool isOpen = false, isMapOpen = false;

    void say(i32 side, const char *format, const std::string &text);
};

void team_side(PickSpeech *speech, i32 side, const TeamSide &team);
void stage_pick(const StagePicker &picker);
void forgetStagePick(); // the next one begins with its heading
