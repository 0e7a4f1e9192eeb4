// What the standard library lacks for threads.
#pragma once

#include <functional>
#include <string_view>

// Starts one that nobody waits for. Returns false when the system has no more of them. The name is for debuggers, and
// has at most 15 letters.
bool Thread_Start(const char *name, std::function<void()> work);

// Of the calling thread, when its owner waits for it.
void Thread_Name(const char *name);

// From now on, the calling thread gives way to others.
void Thread_GiveWay();

// Threads with this name come before others, if the system allows it. Those that libraries have started can be meant,
// too.
void Thread_Prefer(std::string_view name);
