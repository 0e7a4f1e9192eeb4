// The courses: five fixed chains of up to eight foes.
#pragma once

#include "core/ref.h"
#include "menus/text_box.h"
#include "modes/ultimate/foes.h"
#include "modes/ultimate/missions/plates.h"
#include "modes/ultimate/missions/rule.h"
#include "platform/types.h"

// The rows are read straight from an archive, so the size is fixed: eight foes take 32 of the 56
// bytes and the rule the other 24.
struct UbzCourseRow {
    static constexpr i32 kFoes = 8;

    UbRuleRow rule;
    // Numbers of rows in the table of foes; the first that gives nobody ends the course.
    i32 foes[kFoes]; // in the order of the fights
};
static_assert(sizeof(UbzCourseRow) == 56);

struct UbzSelWork {
    static constexpr i32 kCourses = 5;
    static constexpr i32 kTextures = 38;

    PlateMenu menu;
    Ref<const u8> names;
    Ref<const UbzCourseRow> courses;
    Ref<const UbFoeRow> foes;
    TextBox titles[kCourses];
    Ref<TexRecord> textures[kTextures];
};
extern Ref<UbzSelWork> gUbzSel;

void UbzSel_Init();
void UbzSel_Term();
void UbzSel_Update();
void UbzSel_UpdateVoice();
void UbzSel_Draw();
void UbzSel_Input(i32 *result);
// Needs gUbzSel, so it comes before UbzSel_Term.
void UbzSel_SetupBattle();
