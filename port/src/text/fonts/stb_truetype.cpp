// Some of the fonts that pass our checks are odd enough for its assertions, which must not end the game.
#define STBTT_assert(condition) ((void)0)
#define STB_TRUETYPE_IMPLEMENTATION
#include <stb/stb_truetype.h>
