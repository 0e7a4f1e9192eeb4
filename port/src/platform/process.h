// The running program and others that it starts.
#pragma once

#include "platform/types.h"

// The program's full path. Returns false when it is unknown or doesn't fit.
bool Process_ProgramPath(char *path, i32 size);

// The variables of this program's environment, as a list that ends with null.
char **Process_Environment();

// Starts a program that runs on its own, with an argument list that no shell reads. Both lists end with null; the first
// argument is the program's path. A background program gets only the time that nobody else wants.
bool Process_Start(char *const arguments[], char *const environment[]);
bool Process_StartInBackground(char *const arguments[], char *const environment[]);
