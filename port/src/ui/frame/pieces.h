// The pieces that the overlay shows by themselves, each as a question whether it is due and its drawing. Times are in
// milliseconds.
#pragma once

#include "platform/types.h"

#include <imgui.h>

bool Meter_IsOn();
void Meter_Turn(bool on); // and saves it
bool Meter_Due(u64 now);
void Meter_Draw(u64 now);

bool Plates_Due(u64 now); // the players' names in an online match
void Plates_Draw(u64 now);

bool Notice_Due(u64 now);
void Notice_Draw(u64 now);
void Notice_Show(const char *text, u64 milliseconds); // any thread

bool Banner_Due(u64 now);
void Banner_Draw(u64 now);

bool Ranked_Due(u64 now);
void Ranked_Draw(u64 now);

bool Ball_Due(u64 now);
void Ball_Draw(u64 now);

bool Saving_Runs();
bool Saving_Due(u64 now);
void Saving_Draw(u64 now);

bool Watchers_Due(u64 now);
void Watchers_Draw(u64 now);

bool Update_LineDue(u64 now);
void Update_LineDraw(u64 now);

bool Bars_Due(u64 now); // beside a picture that is narrower than the window
void bars_draw(u64 now);
i32 Bars_Chosen(); // 0 black, 1 a border, 2 the fighters, too

bool Stage_NameDue(u64 now);
void Stage_NameDraw(u64 now);
bool Song_NameDue(u64 now);
void Song_NameDraw(u64 now);

// A small window that nobody can touch; `pivot` is the part of it that stands at the place. Ends with ImGui::End.
void Passive_Begin(const char *id, ImVec2 at, ImVec2 pivot, float alpha);
