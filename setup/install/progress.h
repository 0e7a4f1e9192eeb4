// What the installer's steps have to do with the outside: they report in lines that begin with "@", and they end early
// with a Stop. Any of the installer's threads may call these.
#pragma once

#include "platform/types.h"

#include <string>

// Ends the run. The text is one of the codes in capitals that the window explains to the player, or a message.
struct Stop {
    std::string text;
};

void Progress_Say(const std::string &line);

// Announces the next step of the run.
void Progress_BeginStep(const std::string &name);

// The current step begins again, with nothing done.
void Progress_RepeatStep(const std::string &name);

// Raises Stop when the player has cancelled. Every step calls it where it can be left; questions that the window asks
// must not, since the flag stays set until the next run.
void check_cancel();

// For the worker.
void Progress_Begin(i32 steps);
void Progress_SetCancelled(bool isCancelled);
bool Progress_Take(std::string *line); // the oldest line that nobody has taken yet
void Progress_Clear();
