// The font that the overlay's and the setup's windows are written in.
#pragma once

// Into the library's current context. Without any of the known fonts it gets the library's own.
void Font_AddMain();
