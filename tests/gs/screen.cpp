/*
 * Gives a process without a DISPLAY an X server of its own: it forks, runs Xvfb, waits on a pipe
 * for the display number that the server picks, and puts that into the environment.
 */
#include "tests/gs/screen.h"

#include <csignal>
#include <cstdio>
#include <cstdlib>
#include <fcntl.h>
#include <string>
#include <sys/prctl.h>
#include <unistd.h>

void TestScreen_Open()
{
    if (std::getenv("DISPLAY"))
        return;
    int numbers[2];
    if (pipe(numbers) == 0 && fork() == 0) {
        prctl(PR_SET_PDEATHSIG, SIGKILL);
        // It complains about each number that is taken.
        dup2(open("/dev/null", O_WRONLY), STDERR_FILENO);
        const std::string end = std::to_string(numbers[1]);
        execlp("Xvfb", "Xvfb", "-displayfd", end.c_str(), "-screen", "0", "1920x1080x24", "-nolisten", "tcp", nullptr);
        _exit(127);
    }
    // With this end still open here, the read below would wait forever if Xvfb died without a
    // word.
    close(numbers[1]);
    std::string display = ":";
    for (char c; read(numbers[0], &c, 1) == 1 && c != '\n';)
        display += c;
    close(numbers[0]);
    if (display == ":") {
        std::fputs("Xvfb does not start\n", stderr);
        std::abort();
    }
    setenv("DISPLAY", display.c_str(), 1);
}
