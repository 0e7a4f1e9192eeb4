// Until tag-team rooms and voice chat are built.
#include "peer/tag_room.h"
#include "peer/voice.h"

#include <cstdio>

#define PENDING __attribute__((weak))

PENDING i32 Port_TagCatchup()
{
    return 0;
}

PENDING i32 Port_TagBattleRenderActive()
{
    return 0;
}

PENDING i32 Port_TagAllEnded()
{
    return 0;
}

PENDING i32 Port_TagResultChoice()
{
    return -1;
}

PENDING const char *Port_TagPlayerName(i32)
{
    return "";
}

PENDING i32 Port_TagNetwork()
{
    return 0;
}

PENDING void Port_TagCapture() {}
PENDING std::atomic<i32> gPortTagCaptureRequest;
PENDING void PortVoice_World(i32, i32, i32, const Vec4 *) {}

PENDING i32 PortVoice_TestRun()
{
    std::fputs("voice: not built yet\n", stderr);
    return 1;
}

PENDING i32 Port_TagOfflineCustom()
{
    return 1;
}
