// What a player hears who doesn't see the window. All of it is spoken at the frame's end.
#pragma once

#include "setup/window/state.h"

// The page's description, heard when it opens.
void page_words(const std::string &text);

void Words_Tell(const std::string &text);

void Words_BeginFrame();
void Words_EndFrame(SetupPage drawn);
