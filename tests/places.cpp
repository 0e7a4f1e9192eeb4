// The only file that knows them: others are compiled alike in every build folder.
#include "tests/places.h"

const char *const kGameProgram = GAME;
const char *const kSampleFolder = SAMPLE;
const char *const kReleaseFolder = RELEASE;
const char *const kDiscWriter = DISC_WRITER;
const char *const kEnglishDisc = RELEASE "/en.iso", *const kSpanishDisc = RELEASE "/es.iso";
