// A screen for tests that open windows.
#pragma once

// Starts an Xvfb for this process, unless there is a display already. Ends the process when it cannot.
void TestScreen_Open();
