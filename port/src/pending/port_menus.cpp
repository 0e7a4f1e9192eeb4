// Until the port's menus are built: the online hub leads straight back to the main menu, and the tag-team entry to
// the choice of two fighters against two.
#include "menus/port_screen.h"
#include "menus/quit_question.h"

#include "battle/tag.h"
#include "menus/screen.h"
#include "menus/select/tag_select.h"
#include "peer/tag_lobby.h"
#include "sys/progress.h"

#include <utility>

#define PENDING __attribute__((weak))

PENDING i32 gPortScreen;
PENDING i32 gPortQvoSpar;

// As the hub's screens do, once a room is open.
static i32 chooseFighters()
{
    constexpr i32 kDuelArchive = 5, kSelectMember = 2;
    Screen_LoadArchive(kDuelArchive, 0);
    return TeamSel_TagRun(kSelectMember);
}

PENDING i32 PortScreen_Main()
{
    constexpr i32 kTagTeam = 2, kAfterTagBattle = 3, kBattle = 3;
    constexpr i32 kChooseAgain = 1;

    const i32 screen = std::exchange(gPortScreen, 0);
    const bool isOpen = screen == kTagTeam ? Port_TagStartOffline(1, 2, 2, 4, 1, 0, 0)
                                           : screen == kAfterTagBattle && TagBattle_TakeReturn() == kChooseAgain;
    if (isOpen && chooseFighters()) {
        gPortScreen = kAfterTagBattle;
        return kBattle;
    }
    Port_TagClose();
    gProgress->step = 4;
    return 0;
}

PENDING i32 PortTagOffline_Run(i32 mode, i32, i32)
{
    constexpr i32 kAfterTagBattle = 3, kBattle = 3;
    if (!Port_TagStartOffline(mode, 2, 2, 4, 1, 0, 0) || !chooseFighters()) {
        Port_TagClose();
        return 0;
    }
    gPortScreen = kAfterTagBattle;
    gProgress->step = kStepPortScreen;
    return kBattle;
}

PENDING i32 PortTag_DedicatedMenu()
{
    return 0;
}

PENDING const char16_t *PortSpecMenu_Text(i32)
{
    return u"";
}

PENDING void PortQvo_SpecDraw(i32) {}
PENDING void PortQuit_Draw(i32) {}

PENDING i32 PortQvo_TextId(const char *, i32)
{
    return -1;
}

PENDING i32 PortQvo_TextIdLiteral(const char *, i32)
{
    return -1;
}

PENDING i32 PortQvo_TextMeasure(const char *, i32)
{
    return 0;
}

PENDING i32 PortQvo_TextMeasureLiteral(const char *, i32)
{
    return 0;
}

PENDING i32 PortQvo_TextInfo(i32, i32)
{
    return 0;
}

PENDING i32 PortLanguage_Run()
{
    return 0;
}

PENDING const char *PortOnline_Text(const char *text)
{
    return text;
}

PENDING void PortOnline_Raw(i32) {}

PENDING u32 QvoText_Version(i32)
{
    return 0;
}

PENDING u8 *QvoText_Pixels(i32, u32 *, i32 *, i32 *)
{
    return nullptr;
}

PENDING void PortQuit_Request() {}

PENDING i32 PortQuit_Active()
{
    return 0;
}

PENDING i32 PortQuit_Failed()
{
    return 1;
}

PENDING i32 PortQuit_Ready()
{
    return 0;
}

PENDING i32 PortQuit_Cursor()
{
    return 1;
}

PENDING i32 PortQuit_Action(i32)
{
    return 0;
}

PENDING void PortQuit_Dismiss() {}
