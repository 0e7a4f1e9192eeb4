// The pieces that the overlay shows by themselves, each as a question whether it is due and its drawing. Times are in
// milliseconds.
#pragma once

#include "platform/types.h"

#include <imgui.h>

bool meter_is_on();
void meter_turn(bool on); // and saves it
bool meter_due(u64 now);
void meter_draw(u64 now);

bool plates_due(u64 now); // the players' names in an online match
void plates_draw(u64 now);

bool notice_due(u64 now);
void notice_draw(u64 now);
void notice_show(const char *text, u64 milliseconds); // any thread

bool banner_due(u64 now);
void banner_draw(u64 now);

bool ranked_due(u64 now);
void ranked_draw(u64 now);

bool ball_due(u64 now);
void ball_draw(u64 now);

bool saving_runs();
bool saving_due(u64 now);
void saving_draw(u64 now);

bool watchers_due(u64 now);
void watchers_draw(u64 now);

bool update_line_due(u64 now);
void update_line_draw(u64 now);

bool bars_due(u64 now); // beside a picture that is narrower than the window
void bars_draw(u64 now);

bool stage_name_due(u64 now);
void stage_name_draw(u64 now);
bool song_name_due(u64 now);
void song_name_draw(u64 now);

// A small window that nobody can touch; `pivot` is the part of it that stands at the place. Ends with ImGui::End.
void passive_begin(const char *id, ImVec2 at, ImVec2 pivot, float alpha);
