// Online matches need the same game data on both sides: who has others reads why he can't play.
#include "menus/hub/hub.h"

#include "core/files/build_identity.h"
#include "menus/screen.h"
#include "sys/pads/pad.h"

// Returns 1 when the player may go online. With 0 the player has already been told why, by a
// notice or by the data check screen, so callers just return. needsOriginal also demands that the
// data be the original.
i32 Qv_Vanilla(i32 needsOriginal)
{
    constexpr i32 kComputing = 0, kKnown = 1;

    if (const char *reason = Port_OnlineBlocked()) {
        Screen_PlaySound(kScreenCancel);
        Qv_Notice(reason);
        return 0;
    }
    const i32 state = Port_DataFingerprintNeed();
    if (state == kComputing) {
        Qv_Notice("CHECKING YOUR GAME DATA AGAINST THE DISC... TRY AGAIN IN A MOMENT");
        return 0;
    }
    if (state == kKnown && (!needsOriginal || Port_DataFingerprintOriginal()))
        return 1;
    // Remembered before the mode changes, so that Back returns to the screen that asked.
    sQv->messageBack = sQv->screen;
    Screen_PlaySound(kScreenCancel);
    Qv_SetMode(kHubDataCheck);
    return 0;
}

void HubDataCheck_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Back");
    if (!isOpen || !Qv_Pressed(kGameCircle | kGameCross | kGameTriangle))
        return;
    Screen_PlaySound(kScreenCancel);
    Qv_SetMode(sQv->messageBack);
}

void HubDataCheck_Focus(char *out, i32 size)
{
    Ps_Copy(out, "Cannot go online. Online matches are only between two matching KLX W93 Rev2 builds.", size);
}
