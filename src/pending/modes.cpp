// Until the modes are built, each leads straight back to the main menu.
#include "modes/modes.h"

#include "modes/hud_editor.h"

#include "sys/progress.h"

#define PENDING __attribute__((weak))

// Needs gProgress to be set. The 0 is what the modes with a result hand on to their caller.
static i32 backToMainMenu()
{
    gProgress->step = 4;
    return 0;
}

PENDING i32 Hist_Main()
{
    return backToMainMenu();
}

PENDING i32 Ub_Main()
{
    return backToMainMenu();
}

PENDING i32 Tour_Main()
{
    return backToMainMenu();
}

PENDING i32 Duel_Main()
{
    return backToMainMenu();
}

PENDING i32 TrainMode_Main()
{
    return backToMainMenu();
}

PENDING i32 Dc_Main()
{
    return backToMainMenu();
}

// Drops the 0: the step that was set is all that comes of the call.
PENDING void EvoMode_Main()
{
    backToMainMenu();
}

PENDING void CharRefMode_Main()
{
    backToMainMenu();
}

PENDING void OptMode_Main()
{
    backToMainMenu();
}

PENDING void Qorin_Main()
{
    backToMainMenu();
}

// Answers 1 at every call, whether or not anything was recorded.
PENDING i32 TagHudEditor_RecordDone()
{
    return 1;
}
