// Until tag-team rooms reach other machines, and voice chat is built.
#include "peer/tag_lobby.h"
#include "peer/voice.h"

#include <cstdio>

#define PENDING __attribute__((weak))

PENDING i32 Port_TagNetwork()
{
    return 0;
}

PENDING i32 Port_TagCatchup()
{
    return 0;
}

PENDING i32 Port_TagPing()
{
    return 0;
}

PENDING i32 Port_TagDelay()
{
    return 0;
}

PENDING i32 Port_TagDraftPending()
{
    return 0;
}

PENDING i32 Port_TagChatCount()
{
    return 0;
}

PENDING const char *Port_TagChatLine(i32)
{
    return "";
}

PENDING i32 Port_TagSharedCombat(i32, i32, i32, i32)
{
    return TagCombat::kUsual;
}

PENDING i32 Port_TagSharedCombatTeam(i32, i32)
{
    return 0;
}

PENDING i32 Port_TagSharedHealth(i32, i32, TagHealthRule *, i32)
{
    return 0;
}

PENDING i32 Port_TagSharedHealthAll(const TagHealthRule[2][5])
{
    return 0;
}

PENDING i32 Port_TagSendInput(u32, const TagInputRecord *)
{
    return 0;
}

PENDING i32 Port_TagTakeFrame(TagInputRecord *)
{
    return 0;
}

PENDING void Port_TagPoll() {}
PENDING void Port_TagArena(i32, i32) {}
PENDING void Port_TagChatSend(const char *) {}
PENDING void Port_TagHash(u32, u32) {}
PENDING void Port_TagHashActor(i32, i32, i32, i32, i32, i32, i32, i32, i32, i32, i32) {}
PENDING void Port_TagWait(i32, i32, i32, i32) {}
PENDING void Port_TagWaitClear() {}
PENDING void Port_TagWaitResumed() {}
PENDING void PortVoice_World(i32, i32, i32, const Vec4 *) {}

PENDING i32 PortVoice_TestRun()
{
    std::fputs("voice: not built yet\n", stderr);
    return 1;
}

PENDING void PortVoice_Event(const SDL_Event *) {}

PENDING void PortVoice_Options(VoiceOptions *out)
{
    *out = {};
}

PENDING void PortVoice_OptionsSet(const VoiceOptions *) {}

PENDING void PortVoice_State(VoiceState *out)
{
    *out = {};
}

PENDING void PortVoice_Mute(i32, i32) {}

PENDING void PortVoice_DeviceName(i32, char *out, i32)
{
    out[0] = 0;
}

PENDING void Port_TagInitialTeams(i32, i32) {}

PENDING i32 Port_TagJoinCode(const char *)
{
    return 0;
}

PENDING i32 Port_TagDataFingerprint(u64 *fingerprint)
{
    *fingerprint = 0;
    return 1;
}

PENDING i32 Port_TagQueueWaiting(i32)
{
    return -1;
}
