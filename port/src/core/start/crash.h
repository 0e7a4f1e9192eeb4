// Gives the program's messages a place to go, and writes a report when the program crashes.
//
// The setup program reads the report back, so its wording stays as it is.
#pragma once

// Runs before everything else, so that a failing start is reported too.
void crash_init();
