// The window's events at the end of every frame: quitting, the overlay, and the keys that the renderers serve.
#pragma once

void GsBackend_WindowEvents(bool tellSmoothMotion);
