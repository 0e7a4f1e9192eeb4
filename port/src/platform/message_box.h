// A message on the screen, for a program whose messages nobody can read.
#pragma once

void MessageBox_Show(const char *title, const char *message);
