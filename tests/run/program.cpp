#include "tests/run/program.h"

#include "tests/run/folder.h"

#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

std::vector<char *> pointers(std::vector<std::string> &texts)
{
    std::vector<char *> list;
    for (std::string &text : texts)
        list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

std::vector<std::string> environmentOf(const ProgramStart &start)
{
    std::map<std::string, std::string> variables = {{"PATH", "/usr/bin:/bin"}, {"KLW_SETTINGS", ""}};
    if (const char *home = std::getenv("HOME"))
        variables["HOME"] = home;
    for (const auto &[name, value] : start.environment)
        variables[name] = value;
    std::vector<std::string> environment;
    for (const auto &[name, value] : variables)
        environment.push_back(name + "=" + value);
    return environment;
}

pid_t spawn(const ProgramStart &start, const std::string &output, const std::string &errors)
{
    std::vector<std::string> arguments = start.arguments;
    arguments.insert(arguments.begin(), start.program);
    std::vector<std::string> environment = environmentOf(start);

    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, 0, "/dev/null", O_RDONLY, 0);
    if (start.withStreams) {
        posix_spawn_file_actions_addopen(&actions, 1, output.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
        posix_spawn_file_actions_addopen(&actions, 2, errors.c_str(), O_WRONLY | O_CREAT | O_APPEND, 0644);
    } else {
        posix_spawn_file_actions_addclose(&actions, 1);
        posix_spawn_file_actions_addclose(&actions, 2);
    }
    posix_spawn_file_actions_addchdir_np(&actions, start.folder.c_str());

    pid_t process;
    const int error = posix_spawn(&process, start.program.c_str(), &actions, nullptr, pointers(arguments).data(),
                                  pointers(environment).data());
    posix_spawn_file_actions_destroy(&actions);
    if (error)
        throw std::runtime_error("cannot start " + start.program + "; build everything first");
    return process;
}

bool isDone(const ProgramStart &start, const TestFolder &streams)
{
    return !start.until.empty() &&
           (streams.read("output") + streams.read("errors")).find(start.until) != std::string::npos;
}

i32 waitFor(pid_t process, const ProgramStart &start, const TestFolder &streams)
{
    using namespace std::chrono_literals;
    const auto deadline = std::chrono::steady_clock::now() + start.limit;
    int status;
    while (!waitpid(process, &status, WNOHANG)) {
        if (std::chrono::steady_clock::now() > deadline || isDone(start, streams))
            kill(process, SIGKILL);
        std::this_thread::sleep_for(2ms);
    }
    return WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
}

} // namespace

ProgramRun runProgram(const ProgramStart &start)
{
    const TestFolder streams;
    const pid_t process = spawn(start, streams / "output", streams / "errors");
    const i32 exitCode = waitFor(process, start, streams);
    return {exitCode, streams.read("output"), streams.read("errors")};
}
