/*
 * Asks the drive which disc is in and what it is doing. The first listed program name found
 * decides the disc, a lookup in a short table the state.
 */
#include "sys/files/disc.h"

#include "console/console.h"
#include "core/files/host_files.h"
#include "sys/disc_table.h"

DISC_TABLE char gDiscExeNameTbl[3][32];

namespace {

constexpr i32 kNoDisc = 1;
constexpr i32 kGameDvd = 20;

} // namespace

i32 Disc_Identify()
{
    const i32 type = sceCdGetDiskTypeSafe();
    if (type != kGameDvd)
        return type == kNoDisc ? -2 : -3;
    for (i32 i = 0; i < 3; i++) {
        CdFile file;
        if (sceCdSearchFile(&file, gDiscExeNameTbl[i]))
            return i;
    }
    return -1;
}

i32 Disc_GetDriveState()
{
    struct State {
        i32 status, state;
    };
    constexpr State kStates[] = {{0, 0}, {2, 2}, {6, 3}, {10, 4}, {18, 5}};
    constexpr i32 kOpenTray = 1, kBusy = 6, kDetecting = 7;
    const i32 status = sceCdStatus();
    if (status == kOpenTray)
        return 1;
    for (const State &known : kStates) {
        if (known.status == status)
            return sceCdGetDiskTypeSafe() ? known.state : kDetecting;
    }
    // An unlisted status gives 6 without asking for the disc type, so 7 comes only from listed
    // ones.
    return kBusy;
}
