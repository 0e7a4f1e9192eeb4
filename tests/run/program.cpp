/*
 * Runs a program as a child process and collects what it says. Its two streams go to files in a
 * folder made for this run, which are watched as they grow. The wait ends when the program does,
 * and the program is killed once it has said its last words or its time is up. Only then are the
 * files read in full for the result.
 */
#include "tests/run/program.h"

#include "tests/run/folder.h"

#include <algorithm>
#include <csignal>
#include <cstdlib>
#include <fcntl.h>
#include <fstream>
#include <spawn.h>
#include <stdexcept>
#include <sys/wait.h>
#include <thread>
#include <unistd.h>

namespace {

// The list points into the given strings, which must neither change nor go away while it is used.
// The null at its end is how posix_spawn() knows where to stop.
std::vector<char *> pointers(std::vector<std::string> &texts)
{
    std::vector<char *> list;
    for (std::string &text : texts)
        list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

// Hardly anything is inherited, so variables set in the tester's shell don't change a run. The
// caller's come last and replace the defaults.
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
    // The actions are carried out in this order, before the program is loaded. The stream files
    // are thus opened from the old folder, while a relative program path counts from the new one.
    posix_spawn_file_actions_addchdir_np(&actions, start.folder.c_str());

    pid_t process;
    const int error = posix_spawn(&process, start.program.c_str(), &actions, nullptr, pointers(arguments).data(),
                                  pointers(environment).data());
    posix_spawn_file_actions_destroy(&actions);
    if (error)
        throw std::runtime_error("cannot start " + start.program + "; build everything first");
    return process;
}

// Reads each stream once, as it grows, for the program's last words.
class LastWords {
public:
    LastWords(const ProgramStart &start, const TestFolder &streams)
        : start_(start), output_(streams / "output"), errors_(streams / "errors")
    {
    }
    ~LastWords() { countOff(); } // who has ended won't say them any more
    LastWords(const LastWords &) = delete;

    // In a group, having said the words isn't enough. With two programs toGo begins at 2: the
    // first to speak makes it 1 and runs on, the second makes it 0, and then both may be ended.
    bool areSaid()
    {
        if (!areHeard_ && !start_.until.empty() && (hears(output_) || hears(errors_)))
            countOff();
        return areHeard_ && (!start_.toGo || *start_.toGo <= 0);
    }

private:
    void countOff()
    {
        // A program counts once, though this is called both when the words are heard and at the
        // end.
        if (!areHeard_ && start_.toGo)
            --*start_.toGo;
        areHeard_ = true;
    }

    struct Stream {
        explicit Stream(const std::string &path) : path(path) {}
        std::string path, end;
        std::streamoff read = 0;
    };

    bool hears(Stream &stream) const
    {
        std::ifstream file(stream.path, std::ios::binary);
        file.seekg(stream.read);
        // The words can be cut in two by a read, so the end of the last one is put in front. If
        // "Du" came before and "el" comes now, "Duel" is still found.
        std::string text = stream.end + std::string(std::istreambuf_iterator<char>(file), {});
        // Only the new bytes count, without the end that was carried over, so this must come
        // before that end is replaced.
        stream.read += static_cast<std::streamoff>(text.size() - stream.end.size());
        const bool isThere = text.find(start_.until) != text.npos;
        stream.end = text.substr(text.size() - std::min(text.size(), start_.until.size()));
        return isThere;
    }

    const ProgramStart &start_;
    Stream output_, errors_;
    bool areHeard_ = false;
};

i32 waitFor(pid_t process, const ProgramStart &start, const TestFolder &streams)
{
    using namespace std::chrono_literals;
    const auto deadline = std::chrono::steady_clock::now() + start.limit;
    LastWords lastWords(start, streams);
    int status;
    while (!waitpid(process, &status, WNOHANG)) {
        // The loop goes on after the kill, until waitpid() has collected the process and its
        // status.
        if (std::chrono::steady_clock::now() > deadline || lastWords.areSaid())
            kill(process, SIGKILL);
        std::this_thread::sleep_for(2ms);
    }
    // A program that was ended for its last words and one that ran out of time both give -9, so
    // the caller has to look at the output to tell them apart.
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
