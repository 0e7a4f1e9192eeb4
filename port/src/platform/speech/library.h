// A function of a library that is loaded at run time.
#pragma once

#include <SDL3/SDL_loadso.h>

template <class Function>
bool Library_Find(SDL_SharedObject *library, const char *name, Function *function)
{
    *function = reinterpret_cast<Function>(SDL_LoadFunction(library, name));
    return *function;
}
