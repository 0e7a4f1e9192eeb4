// Whether both games still agree: every 32 blanks each side tells the other a digest of its game.
#pragma once

#include "net/packets.h"

inline constexpr u32 kCheckEvery = 32;

void Checks_Begin();
void Checks_Note(u32 blank); // at its start, when it has a check
void Checks_Write(InputsPacket *packet);
void Checks_Take(const InputsPacket &packet);

// Only blanks up to the confirmed one can't change any more.
void sync_check(u32 confirmed, u32 blank);

struct ChecksMade {
    u32 compared, lately; // the latter since it was last read for the log
    u32 apartAt, apartCount;
};
extern ChecksMade sChecks;
