#include "core/input/focus.h"

#include "core/host_state.h"

#include <SDL3/SDL_scancode.h>

std::atomic<i32> gPortOverlayOpen;
std::atomic<i32> gPortInputCapture;
std::atomic<i32> gPortChatTyping;
PORT_GAME_STATE std::atomic<i32> gPortQvoTyping; // a match that begins in the middle of a word has no text box

bool Key_IsText(i32 scancode)
{
    const bool typed = scancode >= SDL_SCANCODE_A && scancode <= SDL_SCANCODE_SLASH && scancode != SDL_SCANCODE_TAB;
    return typed || (scancode >= SDL_SCANCODE_KP_DIVIDE && scancode <= SDL_SCANCODE_KP_PERIOD);
}
