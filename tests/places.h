// Where the build has put the game, its sample data and the release with them.
#pragma once

extern const char *const kGameProgram;
extern const char *const kSampleFolder;
extern const char *const kReleaseFolder;
extern const char *const kDiscWriter; // of discs that differ from the sample
extern const char *const kEnglishDisc, *const kSpanishDisc;
