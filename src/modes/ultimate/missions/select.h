// Mission 100: a hundred prepared battles, five on a page.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/missions/plates.h"
#include "modes/ultimate/missions/rule.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

constexpr i32 kMissions = 100;
constexpr i32 kMissionsOnPage = 5;
constexpr i32 kMissionPages = 20;
constexpr i32 kMissionFoes = 5;

struct MissionRow {
    static constexpr u16 kScripted = 9; // a battle with its own fighters

    UbRuleRow rule; // the announcer's word is the battle mode, too
    u16 kind;
    u16 script;
    i32 costLimit; // 0 none, 1 to 3
    i32 foes[kMissionFoes];
};
static_assert(sizeof(MissionRow) == 52);

struct MisSelWork {
    static constexpr i32 kTextures = 39;

    PlateMenu menu;
    Ref<const u8> faces;
    Ref<const TextTable> texts;
    Ref<const MissionRow> missions;
    Ref<const UbFoeRow> foes;
    TextBox titles[kMissionsOnPage];
    TextBox kind, costLimit;
    Ref<TexRecord> textures[kTextures];
    i32 openPages;
    i32 page;
    i32 chosen; // shown in the detail view
};
extern Ref<MisSelWork> gMisSel;

void MisSel_Init(i32 member);
void MisSel_Term();
void MisSel_Update();
void MisSel_UpdateVoice();
void MisSel_Draw();
void MisSel_Input(i32 *result);
void MisSel_SetupBattle();

// Puts the cursor on it.
void MisSel_Choose(i32 mission);
i32 MisSel_CountRows();

// What environment variables ask for. True when a mission is chosen, and the screen isn't to be shown.
bool MisSel_Test();
