// Until voice chat is built: a match has none.
#include "peer/voice.h"

#define PENDING __attribute__((weak))

PENDING bool PortVoice_NewKey(u8 *)
{
    return false;
}

PENDING void PortVoice_DuelKey(const u8 *, i32, const char *) {}
PENDING void PortVoice_P2PSession(i32, const char *, const VoiceMember *, i32) {}
PENDING void PortVoice_Leave(i32) {}
