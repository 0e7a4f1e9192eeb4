// Runs that the window starts and follows: the installer's in a release folder, in a source checkout a script's.
#pragma once

void start_install();
void start_texture_update();

void reset_rows(); // the steps that the coming installation should have, until it tells its own

void Run_Follow(); // in every frame; shows the page with the outcome when the run is over
void Run_Cancel();
void Run_Close(); // waits for the installer

bool Run_IsOver();
