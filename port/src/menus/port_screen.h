// The port's own full-screen modes: the online hub and the tag-team screens.
#pragma once

#include "platform/types.h"

// Which port screen runs: 1 the online hub, others the tag-team screens.
extern i32 gPortScreen;

// Set by the online hub when it starts a sparring battle.
extern i32 gPortQvoSpar;

// A test's request to take a picture of a tag-team screen.
extern i32 gPortTagUiCaptureRequest;

// 1 when a battle is set up, 0 after writing another progress step.
i32 PortScreen_Main();

// From the duel menu: tag-team battles on this machine, with its plate plus 1. 0 when the player went back; else a battle
// is set up, and its end leads to `origin`, a progress step.
i32 PortTagOffline_Run(i32 mode, i32 origin, i32 isRematch);

i32 PortTag_DedicatedMenu(); // a tag-team battle leads back to its own screens

// A line of the menus that online matches have in battle.
const char16_t *PortSpecMenu_Text(i32 line);

// Asks for the language at the first start, when the player has a choice. Cancelling ends the program.
i32 PortLanguage_Run();

// At the end of each frame: the status line of spectators, and the question whether to quit.
void PortQvo_SpecDraw(i32 blanks);
void PortQuit_Draw(i32 blanks);

// In a battle: the sign of a search for opponents that goes on meanwhile.
void PortQvo_SparSign();

// The text cache: lines of text as pictures, numbered from 256. Size kinds: 0 normal, 1 small, 2 heading. The literal
// forms take the text as it is; the others translate it.
i32 PortQvo_TextId(const char *text, i32 sizeKind);
i32 PortQvo_TextIdLiteral(const char *text, i32 sizeKind);
i32 PortQvo_TextMeasure(const char *text, i32 sizeKind);
i32 PortQvo_TextMeasureLiteral(const char *text, i32 sizeKind);

// In thousandths of the line's size: 0 measured width, 1 and 2 texture width and height, 3 ascent, 4 left offset.
i32 PortQvo_TextInfo(i32 line, i32 fact);

// The port's own texts in the language of the game's data; a text without a translation comes back as it is.
const char *PortOnline_Text(const char *text);

// While raised, the port's texts are used untranslated.
void PortOnline_Raw(i32 on);

// The port's text lines as pictures. The version changes with the line's text and fonts.
u32 QvoText_Version(i32 number);
u8 *QvoText_Pixels(i32 number, u32 *version, i32 *width, i32 *height);
