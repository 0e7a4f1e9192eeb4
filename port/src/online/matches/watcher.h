// The thread that tells the service of matches.
#pragma once

namespace online {

void ensureMatchWatcher();
void watchStep(); // what it does four times a second; the caller holds `lock`

} // namespace online

void Port_RankedShutdown(); // from now on nothing more is told
