// How the line between the two is, and what input delay and rollback suit it.
#pragma once

#include "net/packets.h"
#include "net/session.h"

enum class DelayColumn { kFixedRollback, kAutomaticRollback, kLockstep };

// In blanks.
i32 NetTiming_DelayFrames(i32 roundTripMs, i32 speedPercent, DelayColumn column);

void NetTiming_Begin();                 // with each session
void NetTiming_Measure(void (*pump)()); // the host, once the joiner is there
void NetTiming_Choose();
void NetTiming_TakeReply(u32 stamp);
void NetTiming_Summarize(NetTimingQuality *out);

bool NetTiming_Accepts(const ConfigPacket &config, u32 length); // the host's figures, with adaptive timing
void NetTiming_Take(const ConfigPacket &config);
void NetTiming_Write(ConfigPacket *config);
i32 NetTiming_RoundTrip(); // milliseconds, -1 none

inline constexpr i32 kMostDelay = 30, kMostWindow = 30;
