/*
 * Starts other programs in two ways and finds out where this one's file lies. Programs that run on
 * their own go through a short-lived process in between and are then forgotten. A ChildProcess
 * stays a direct child: its output comes through a pipe, and its end is noted once in exitCode(),
 * which the other methods ask before they wait or send a signal. Process_Run drives such a child
 * in a loop until it has ended.
 */
#include "platform/process.h"

#include "platform/clock.h"
#include "platform/file.h"

#include <algorithm>
#include <cerrno>
#include <csignal>
#include <cstring>
#include <fcntl.h>
#include <filesystem>
#include <poll.h>
#include <spawn.h>
#include <string_view>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

namespace {

// The program gets the output streams, but no other file that is open here. A process that ends at once stands in
// between, so that the system, not the game, has to note the program's end.
bool start(char *const arguments[], char *const environment[], const char *folder, bool inBackground)
{
    // Prepared before the fork, so that the process in between has little left to do. The system
    // carries the actions out in the order in which they were added.
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    if (folder)
        posix_spawn_file_actions_addchdir_np(&actions, folder);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    const pid_t between = fork();
    if (between == 0) {
        // The program inherits this priority. PRIO_MAX - 1 is 19, the lowest there is.
        if (inBackground)
            setpriority(PRIO_PROCESS, 0, PRIO_MAX - 1);
        pid_t program;
        // posix_spawn returns 0 or an error number, which travels to the parent as the exit
        // status. _exit skips the cleanup that belongs to the parent, such as flushing copied
        // buffers.
        _exit(posix_spawn(&program, arguments[0], &actions, nullptr, arguments, environment));
    }
    posix_spawn_file_actions_destroy(&actions);
    int status;
    // The process in between ends at once, so this wait is short, whatever the program does.
    if (between < 0 || TEMP_FAILURE_RETRY(waitpid(between, &status, 0)) != between)
        return false;
    // For Process_StartAlone, which returns it.
    errno = WEXITSTATUS(status);
    return status == 0;
}

// Leaves out every variable that is named in the changes, then adds those that have a value, so
// none appears twice. With A=0, B=2 and C=3, setting A to 1 and B to nothing gives C=3, A=1.
std::vector<std::string> environmentWith(const std::map<std::string, std::optional<std::string>> &changes)
{
    std::vector<std::string> environment;
    for (char **entry = environ; *entry; entry++) {
        const std::string_view variable = *entry;
        if (!changes.contains(std::string(variable.substr(0, variable.find('=')))))
            environment.emplace_back(variable);
    }
    for (const auto &[name, value] : changes) {
        if (value)
            environment.push_back(name + "=" + *value);
    }
    return environment;
}

// Leads to the running file itself, even after its name was removed or given to another file.
constexpr char kOwnProgram[] = "/proc/self/exe";

// Compares the files, not their names. False also when nothing lies at the path.
bool isOwnProgram(const std::string &path)
{
    std::error_code error;
    return std::filesystem::equivalent(kOwnProgram, path, error);
}

// Where its file lay at the start, and whether it lies there no more.
std::pair<std::string, bool> findOwnProgram()
{
    constexpr std::string_view kMark = " (deleted)"; // as the system puts it, but a name may end so, too
    std::error_code error;
    std::string path = std::filesystem::read_symlink(kOwnProgram, error);
    // Without the mark the path is right as it is. With it, the name is real if the running file
    // can be found under it.
    if (!path.ends_with(kMark) || isOwnProgram(path))
        return {path, false};
    // "/opt/game (deleted)" becomes "/opt/game".
    path.resize(path.size() - kMark.size());
    return {path, !isOwnProgram(path)}; // the same file may have been put back
}

} // namespace

// The pointers lead into the texts, which must outlive the list and stay unchanged while it is
// used.
std::vector<char *> Process_List(std::vector<std::string> &texts)
{
    std::vector<char *> list;
    for (std::string &text : texts)
        list.push_back(text.data());
    list.push_back(nullptr);
    return list;
}

bool Process_ProgramPath(char *path, i32 size)
{
    const std::string program = findOwnProgram().first;
    // The size includes the null at the end: a path of 9 characters needs 10.
    if (program.empty() || static_cast<i32>(program.size()) >= size)
        return false;
    std::memcpy(path, program.c_str(), program.size() + 1);
    return true;
}

bool Process_IsReplaced()
{
    return findOwnProgram().second;
}

i32 Process_Id()
{
    return getpid();
}

void Process_EndWithTerminal()
{
    // The handler passes the signal on as SIGTERM, so both take the same way out. If SIGHUP was
    // ignored before, as under nohup, that is put back.
    if (std::signal(SIGHUP, [](int) { std::raise(SIGTERM); }) == SIG_IGN)
        std::signal(SIGHUP, SIG_IGN);
}

char **Process_Environment()
{
    return environ;
}

bool Process_Start(char *const arguments[], char *const environment[], const char *folder)
{
    return start(arguments, environment, folder, false);
}

i32 Process_StartAlone(const ProcessSetup &setup)
{
    // Copies, since the lists need texts that can be written to. They live until the program has
    // been started.
    std::vector<std::string> arguments = setup.arguments, environment = environmentWith(setup.variables);
    const char *folder = setup.folder.empty() ? nullptr : setup.folder.c_str();
    return start(Process_List(arguments).data(), Process_List(environment).data(), folder, false) ? 0 : errno;
}

bool Process_StartInBackground(char *const arguments[], char *const environment[])
{
    return start(arguments, environment, nullptr, true);
}

void Process_Become(const std::string &program)
{
    std::string line = File_ReadWhole("/proc/self/cmdline").value_or("");
    std::vector<char *> arguments;
    // Each argument ends with a null: in "game", null, "-x", null they start at 0 and 5, and the
    // next start, 8, is the size.
    for (std::size_t start = 0; start < line.size(); start = line.find('\0', start) + 1)
        arguments.push_back(line.data() + start);
    arguments.push_back(nullptr);
    execv(program.c_str(), arguments.data());
}

// Asking for the exit code first also collects a program that has already ended. Otherwise it is
// killed and waited for, so that the system needn't keep its entry.
ChildProcess::~ChildProcess()
{
    if (process_ && !exitCode()) {
        kill();
        int status;
        TEMP_FAILURE_RETRY(waitpid(process_, &status, 0));
    }
    if (output_ >= 0)
        close(output_);
}

i32 ChildProcess::start(const ProcessSetup &setup)
{
    int pipe[2];
    // Both ends close by themselves in programs started elsewhere. The copies made below as output
    // streams don't inherit that flag.
    if (pipe2(pipe, O_CLOEXEC))
        return errno;
    std::vector<std::string> arguments = setup.arguments, environment = environmentWith(setup.variables);
    posix_spawn_file_actions_t actions;
    posix_spawn_file_actions_init(&actions);
    posix_spawn_file_actions_addopen(&actions, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_adddup2(&actions, pipe[1], STDOUT_FILENO);
    posix_spawn_file_actions_adddup2(&actions, pipe[1], STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&actions, STDERR_FILENO + 1);
    if (!setup.folder.empty())
        posix_spawn_file_actions_addchdir_np(&actions, setup.folder.c_str());
    const i32 error = posix_spawnp(&process_, arguments[0].c_str(), &actions, nullptr, Process_List(arguments).data(),
                                   Process_List(environment).data());
    posix_spawn_file_actions_destroy(&actions);
    // While this process held the writing end open, reading would never report the end of the
    // output.
    close(pipe[1]);
    output_ = pipe[0];
    // Lets read() take what is there and return instead of waiting for more.
    fcntl(output_, F_SETFL, O_NONBLOCK);
    // 0 stands for no program, so that nothing waits for or signals a number that isn't ours.
    if (error)
        process_ = 0;
    return error;
}

void ChildProcess::wait(i32 milliseconds, std::string *output)
{
    // Without a pipe only the program's end is left to wait for, which is looked for at short intervals.
    constexpr i32 kInterval = 10;
    pollfd ready = {output_, POLLIN, 0};
    // After the program's end there is nothing to wait for, only output left to collect. poll
    // ignores a negative descriptor and just sleeps.
    if (!exitCode())
        poll(&ready, 1, output_ < 0 ? std::min(milliseconds, kInterval) : milliseconds);
    read(output);
}

void ChildProcess::read(std::string *output)
{
    // A program that never stops writing must not keep the caller here.
    constexpr i32 kMostBlocks = 64;
    // With 64 blocks, one call takes at most 4 MiB.
    char block[65536];
    for (i32 i = 0; i < kMostBlocks && output_ >= 0; i++) {
        const ssize_t count = TEMP_FAILURE_RETRY(::read(output_, block, sizeof(block)));
        if (count > 0) {
            output->append(block, count);
            continue;
        }
        // The pipe is empty for now, but somebody can still write to it. Any other result, the end
        // or an error, closes it for good.
        if (count < 0 && errno == EAGAIN)
            return;
        close(output_);
        output_ = -1;
    }
}

// Never blocks. The system reports an end only once, so the result is kept for later calls. A
// program ended by signal 9 gives -9; one that was never started gives nothing.
std::optional<i32> ChildProcess::exitCode()
{
    int status;
    if (process_ && !exitCode_ && TEMP_FAILURE_RETRY(waitpid(process_, &status, WNOHANG)) == process_)
        exitCode_ = WIFSIGNALED(status) ? -WTERMSIG(status) : WEXITSTATUS(status);
    return exitCode_;
}

void ChildProcess::askToEnd()
{
    signal(SIGTERM);
}

void ChildProcess::kill()
{
    signal(SIGKILL);
}

// Once the program's end was noted, its number may be another's.
void ChildProcess::signal(i32 number)
{
    // Asking again here notes an end that came since the last look.
    if (process_ && !exitCode())
        ::kill(process_, number);
}

ProcessResult Process_Run(const ProcessSetup &setup, i32 millisecondLimit, std::size_t outputLimit)
{
    ProcessResult result;
    ChildProcess program;
    result.error = program.start(setup);
    if (result.error)
        return result;
    const u64 deadline = Clock_Now() + millisecondLimit * kNsPerMs;
    std::optional<i32> exitCode;
    for (std::string news; !exitCode; news.clear()) {
        exitCode = program.exitCode(); // before the last reading, so that nothing gets lost
        program.wait(50, &news);
        result.output += news;
        // Drops the oldest part: with 120 bytes and a limit of 100, the first 20 go. Shorter
        // output loses nothing.
        result.output.erase(0, result.output.size() - std::min(result.output.size(), outputLimit));
        // The loop goes on after the kill until the exit code arrives. wasLate keeps this from
        // happening twice.
        if (Clock_Now() >= deadline && !result.wasLate && !exitCode) {
            result.wasLate = true;
            program.kill();
        }
    }
    result.exitCode = *exitCode;
    return result;
}
