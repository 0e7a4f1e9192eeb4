// Stand-in for the window.
#include "setup/window/window.h"

#include <cstdio>

// Weak, so a normal Window_Run linked into the program takes its place.
[[gnu::weak]] i32 Window_Run(i32, char **)
{
    std::fputs("Klexane-setup: no window yet. This works: Klexane-setup --install <disc image>\n", stderr);
    return 1;
}
