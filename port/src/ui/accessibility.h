// Speech for players who do not see the screen.
#pragma once

#include "platform/types.h"

struct TextTable;
union SDL_Event;

void PortA11y_GameTick();

// The progress step, or -1 before there is one.
i32 Port_GameMode();

// Notes a text that the game queues for drawing, given as its font command has it.
void PortA11y_FontText(u32 kind, u32 text, u32 flags);

// Sees every window event and leaves all of them to the others.
void PortA11y_Event(const SDL_Event *event);

// How loud the stream player is to be beside speech, 1 being as it is; and in percent, -1 for one that plays no voices.
float PortA11y_StreamGain(i32 player);
i32 PortA11y_VoicePercent(i32 player);

// Notes which voice line starts.
void PortA11y_StreamStart(const char *path);

// Remembers the characters' names and second lines from a selection screen's tables.
void Port_CacheFighterNames(const TextTable *names, const TextTable *secondLines);

// A character's name as the game writes it. 0 for one that isn't known.
i32 Port_CachedFighterName(u32 character, char *name, i32 size);
