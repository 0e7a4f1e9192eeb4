// Until the updater is built: it says so.
#include "online/update.h"

#include <cstring>

// Weak, so that an ordinary definition elsewhere wins at link time.
#define PENDING __attribute__((weak))

PENDING const char *Update_Version()
{
    return "";
}

PENDING void Update_Status(UpdateStatus *out)
{
    *out = {};
    // Has to follow the clearing above, which would wipe it.
    out->state = kUpdateFailed;
    out->current = Update_Version();
    // Takes 34 bytes with the terminator; a longer text must still fit the array, since nothing
    // checks.
    std::strcpy(out->message, "The updater is not connected yet.");
}

PENDING void Update_Check() {}
PENDING void Update_Recheck() {}

PENDING i32 Update_Download()
{
    return 0;
}

PENDING i32 Update_Install()
{
    return 0;
}

PENDING i32 Update_Relaunch()
{
    return 0;
}

PENDING i32 Update_LastResult(char *)
{
    return 0;
}

PENDING void Update_NotesFor(const char *, char *out, i32)
{
    // Empty notes, which still need room for the terminator.
    out[0] = 0;
}

PENDING i32 Update_StartTextureMaintenance(const char *)
{
    return 0;
}

PENDING i32 Update_OnlineRequired()
{
    return 0;
}

PENDING i32 Update_BlocksOnline()
{
    return 0;
}

PENDING const char *Update_OnlineNote()
{
    return "";
}
