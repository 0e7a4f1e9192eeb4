// The bodies of the tabs. Those with a record edit it; the window applies and saves what has changed.
#pragma once

struct PortVideo;

void video_tab(PortVideo *video);
void effects_tab(PortVideo *video);
void audio_tab(PortVideo *video);
void ui_tab(PortVideo *video);
void controls_tab();
void cheats_tab();
void misc_tab();
void online_tab();
void spectator_tab();
void tech_tab();
void updates_tab();

void voice_settings_draw();      // in the audio tab
void sticks_panel(int player);   // in the controls tab
void bindings_table(int player); // likewise
