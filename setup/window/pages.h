// The window's pages.
#pragma once

#include <string>

// Builds the library's frame with the current one, and speaks what is new on it.
void Pages_Build();

// Each draws itself into the frame's window.
void page_pick();
void Page_Progress();
void Page_Done();
void Page_Stopped();

// A file that was dropped on the window, or chosen in the list of files.
void ChoicePage_Drop(const std::string &path);
void ChoicePage_TakeChosen();
