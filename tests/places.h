// Where the build has put the game and its sample data.
#pragma once

extern const char *const kGameProgram;
extern const char *const kSampleFolder;
