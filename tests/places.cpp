// The only file that knows them: others are compiled alike in every build folder.
#include "tests/places.h"

const char *const kGameProgram = GAME;
const char *const kSampleFolder = SAMPLE;
