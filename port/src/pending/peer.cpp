// Until voice chat is built.
#include "peer/voice.h"

#include <cstdio>

// Weak, so that an ordinary definition elsewhere wins at link time.
#define PENDING __attribute__((weak))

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
    // An empty name. The size isn't looked at, so even here the buffer must hold at least one
    // byte.
    out[0] = 0;
}

PENDING void PortVoice_Session(i32, const char *, const char *, const char *, i32, const char *) {}

