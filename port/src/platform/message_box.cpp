/*
 * Shows an error box through SDL that belongs to no window.
 */
#include "platform/message_box.h"

#include <SDL3/SDL_messagebox.h>

void MessageBox_Show(const char *title, const char *message)
{
    SDL_ShowSimpleMessageBox(SDL_MESSAGEBOX_ERROR, title, message, nullptr);
}
