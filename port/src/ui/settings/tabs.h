// The bodies of the tabs. Those with a record edit it; the window applies and saves what has changed.
#pragma once

struct PortVideo;

void video_tab(PortVideo *video);
void effects_tab(PortVideo *video);
void Tabs_Audio(PortVideo *video);
void ui_tab(PortVideo *video);
void controls_tab();
void Tabs_Cheats();
void misc_tab();
void online_tab();
void Tabs_Spectator();
void Tabs_Tech();
void Tabs_Updates();

void voice_settings_draw();     // in the audio tab
void sticks_panel(int player);  // in the controls tab
void Tabs_Bindings(int player); // likewise
