// The window's events at the end of every frame: quitting, the overlay, and the keys that the renderers serve.
#pragma once

void GsBackend_WindowEvents(bool tellSmoothMotion);

// Takes in the keys and buttons that the pads read: Fresh only where the caller owns the window, Pump always.
void PortInput_Fresh();
void PortInput_Pump();
