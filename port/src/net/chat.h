// The chat of two players in a match.
#pragma once

#include "platform/types.h"

struct ChatLine {
    char text[161];
    char sender[32]; // may be empty
    u64 time;        // of Clock_Ms
    i32 isOwn;
};

constexpr i32 kChatLinesKept = 32;

i32 PortChat_Enabled();
void PortChat_EnabledSet(i32 on);
i32 PortChat_Muted();
void PortChat_MutedSet(i32 on);
i32 PortChat_Say(const char *text); // 0 when it is refused, as one a second after the last
i32 PortChat_Count();               // of all lines since the session began
i32 PortChat_Line(i32 index, ChatLine *out);

// For the session. A line is sent several times: which is due now? Returns its length, at most 160, or -1.
void PortChat_Reset();
i32 PortChat_Outgoing(u32 now, u32 *number, char *text);
void PortChat_Heard(u32 number, const char *text, u32 length);
