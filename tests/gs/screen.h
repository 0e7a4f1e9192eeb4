// A screen for tests that open windows.
#pragma once

// Starts an Xvfb for this process, unless there is a display already. Fails the test when it cannot.
void TestScreen_Open();
