// Tables that are empty in the program and filled at start from the player's own game programs.
//
//     DISC_TABLE Vec4 gFadeColors[6];
//
// They lie together in the program, so the start-up code knows which destinations are legal and a build tool can list
// them. The disc is copied in before ordinary constructors run: fields that hold addresses of functions or records are
// set by the module's Init function, never by an initialiser, which would wipe what the disc filled in.
#pragma once

#define DISC_TABLE __attribute__((section(".bss.disc"), used))
