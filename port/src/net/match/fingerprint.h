// Whether both sides play with the same game data. Each tells the other his data's fingerprint.
#pragma once

#include "net/packets.h"

bool fprint_mine(u64 *fingerprint); // false when it isn't known
void fprint_send(NetAddress to);
bool fprint_differs(const FingerprintPacket &packet);
bool fp_required(); // the other side must send one
