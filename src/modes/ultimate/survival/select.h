// Survival: one fighter against up to fifty, who come one after another. There are three courses.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/missions/plates.h"
#include "modes/ultimate/missions/rule.h"
#include "modes/ultimate/screens.h"
#include "platform/types.h"

constexpr i32 kSurvivalCourses = 3;
// Also the size of the battle's pool and the count at which the result screen says that all are
// beaten.
constexpr i32 kSurvivalFoes = 50;

// Read straight from the archive, so the layout is fixed: 24 bytes of rule and 50 foes of 4 bytes
// make 224. Each foe is a number looked up in the foes table.
struct SurvCourseRow {
    UbRuleRow rule;
    i32 foes[kSurvivalFoes];
};
static_assert(sizeof(SurvCourseRow) == 224);

struct SurvSelWork {
    static constexpr i32 kTextures = 29;

    PlateMenu menu;
    Ref<const TextTable> texts;
    Ref<const SurvCourseRow> courses;
    Ref<const UbFoeRow> foes;
    Ref<const i32> randomFighters;
    TextBox titles[kSurvivalCourses];
    TextBox caption;
    Ref<TexRecord> textures[kTextures];
};
extern Ref<SurvSelWork> gSurvSel;

void SurvSel_Init(i32 member);
void SurvSel_Term();
void SurvSel_Update();
void SurvSel_UpdateVoice();
void SurvSel_Draw();
void SurvSel_Input(i32 *result);
void SurvSel_SetupBattle();
