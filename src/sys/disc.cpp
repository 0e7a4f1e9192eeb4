/*
 * Tells which of three known game programs the disc holds and turns the drive's status into a
 * small state number. Both functions ask the drive anew on each call and keep nothing.
 */
#include "sys/disc.h"

#include "core/console.h"
#include "core/files/host_files.h"
#include "sys/disc_table.h"

DISC_TABLE char gDiscExeNameTbl[3][32];

namespace {

constexpr i32 kNoDisc = 1;
constexpr i32 kGameDvd = 20;

i32 getDriveState(i32 status)
{
    switch (status) {
    case 0:
        return 0;
    case 2:
        return 2;
    case 6:
        return 3;
    case 10:
        return 4;
    case 18:
        return 5;
    default:
        return 6;
    }
}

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
    constexpr i32 kOpenTray = 1;
    constexpr i32 kDetecting = 7;
    const i32 status = sceCdStatus();
    if (status == kOpenTray)
        return 1;
    const i32 state = getDriveState(status);
    // A disc type of 0 turns whatever getDriveState chose, 6 for an unknown status included, into
    // 7.
    return sceCdGetDiskTypeSafe() ? state : kDetecting;
}
