// Speech output. Texts are UTF-8; any thread may call.
//
// Nothing here waits: a thread of its own hands the texts to a screen reader or a voice. Once a frame, somebody calls
// PortA11y_Begin; its first call starts everything.
#pragma once

#include "platform/types.h"

constexpr u32 kSayInterrupts = 1;

i32 PortA11y_Begin(); // what PortA11y_On answers
i32 PortA11y_On();
void PortA11y_Say(const char *text, u32 flags);
void PortA11y_Repeat();
void PortA11y_Note(const char *message); // only for the log

// The translation of a text to be spoken, or the text itself; the last only while speech is on. The sense tells apart
// what is one word in English.
const char *PortA11y_Tr(const char *english);
const char *PortA11y_TrSense(const char *sense, const char *english);
const char *PortA11y_Label(const char *english);

// A text of the game as it is to be spoken. Returns its length.
i32 PortA11y_Utf8(char *out, i32 size, const char16_t *text);

// The player for whose gauges somebody has asked since the last call, 1 or 2, or 0.
i32 PortA11y_GaugesAsked(i32 isInFight);

enum SpeechCue : u32 { kCueTransformation, kCueUltimateBlast };
void PortA11y_Cue(i32 side, u32 kind);
