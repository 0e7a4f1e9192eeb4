// Until the port's menus are built: the online hub leads straight back to the main menu.
#include "menus/port_screen.h"

#include "sys/progress.h"

#define PENDING __attribute__((weak))

PENDING i32 gPortScreen;
PENDING i32 gPortQvoSpar;
PENDING i32 gPortTagUiCaptureRequest;

PENDING i32 PortScreen_Main()
{
    gProgress->step = 4;
    return 0;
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
