// What the standard library lacks for threads.
#pragma once

#include <functional>

// Starts one that nobody waits for. Returns false when the system has no more of them. The name is for debuggers, and
// has at most 15 letters.
bool Thread_Start(const char *name, std::function<void()> work);

// Of the calling thread, when its owner waits for it.
void Thread_Name(const char *name);

// From now on, the calling thread gives way to others.
void Thread_GiveWay();
