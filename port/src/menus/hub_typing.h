// The online hub's text box: typed characters, the clipboard and the button that leads to the community page.
#pragma once

#include "platform/types.h"

union SDL_Event;

i32 PortQvo_TextMode(i32 on);

enum QvoTyped : i32 { kTypedBackspace = 8, kTypedReturn = 13, kTypedEscape = 27 };

// The next character (those of QvoTyped among them), or 0.
i32 PortQvo_TextRead();

// Queued for the window's thread. Paste looks for a room code, PasteText for a word.
constexpr i32 kRoomCodeLength = 6;
void PortQvo_Copy(const char *text);
void PortQvo_Paste();
void PortQvo_PasteText();

// On the window's thread: the queued copy and paste; an event, 1 when it belongs to the hub.
void PortInput_QvoClipboard();
i32 PortInput_QvoEvent(const SDL_Event *event);

// The community button, in the game's 512 x 448 screen. There is none until the setting community_page holds an https
// address.
bool PortQvo_HasCommunity();
void PortQvo_CommunityBounds(i32 shown, float x0, float y0, float x1, float y1);
i32 PortQvo_CommunityTake();
void PortQvo_OpenCommunity();
