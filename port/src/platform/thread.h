// Threads that nobody waits for.
#pragma once

#include <functional>

// Returns false when the system has no more of them. The name is for debuggers, and has at most 15 letters.
bool Thread_Start(const char *name, std::function<void()> work);
