/*
 * Runs short shell scripts as child processes and checks exit codes, captured output and what
 * remains afterwards. start() launches a script that nobody watches, so its test learns the result
 * through a file. shell() builds the setup for watched programs, which Process_Run follows to
 * their end and ChildProcess lets a test steer step by step.
 */
#include "platform/process.h"

#include "tests/platform/threads.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <csignal>
#include <sys/wait.h>

namespace {

bool start(const std::string &script)
{
    std::string shell = "/bin/sh", command = "-c", text = script;
    char *arguments[] = {shell.data(), command.data(), text.data(), nullptr};
    return Process_StartInBackground(arguments, Process_Environment());
}

std::string waitForFile(const TestFolder &folder, const std::string &name)
{
    comesTrue([&] { return folder.has(name); });
    return folder.read(name);
}

TEST(Processes, AFinishedProgramLeavesNothingBehind)
{
    const TestFolder folder;
    // The mv makes the finished file appear in one step; waiting for the first name could catch it
    // still empty.
    ASSERT_TRUE(start("nice > " + folder / "new" + " && mv " + folder / "new" + " " + folder / "priority"));
    EXPECT_EQ(waitForFile(folder, "priority"), "19\n");
    siginfo_t child;
    // With WNOHANG a running child would give 0 and, thanks to WNOWAIT, a finished one stays
    // uncollected; -1 means there is no child at all.
    EXPECT_EQ(waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT), -1) << "a child that nobody waits for";
}

TEST(Processes, AMissingProgramIsAnError)
{
    std::string program = "/missing";
    char *arguments[] = {program.data(), nullptr};
    EXPECT_FALSE(Process_Start(arguments, Process_Environment()));
    EXPECT_EQ(Process_Run({.arguments = {"/missing"}}, 1000, 1000).error, ENOENT);
    EXPECT_EQ(Process_Run({.arguments = {"sh"}, .folder = "/missing"}, 1000, 1000).error, ENOENT);
}

ProcessSetup shell(const std::string &script)
{
    return {.arguments = {"sh", "-c", script}};
}

TEST(Processes, AWatchedProgramRunsWhereAndAsItIsTold)
{
    const TestFolder folder;
    setenv("GONE", "1", 1);
    setenv("KEPT", "1", 1);
    // cat returns at once only if the input is already at its end. The last line shows GONE
    // removed, KEPT inherited and NEW added: ",1,a=b".
    ProcessSetup setup = shell("pwd; cat; echo \"$GONE,$KEPT,$NEW\" >&2; exit 3");
    setup.folder = folder.path();
    setup.variables = {{"GONE", std::nullopt}, {"NEW", "a=b"}};
    const ProcessResult result = Process_Run(setup, 10'000, 1000);
    EXPECT_EQ(result.exitCode, 3);
    EXPECT_EQ(result.output, std::filesystem::canonical(folder.path()).string() + "\n,1,a=b\n");
}

TEST(Processes, EndlessProgramsAndOutputAreCut)
{
    const ProcessResult result = Process_Run(shell("yes"), 300, 1000);
    EXPECT_TRUE(result.wasLate);
    EXPECT_EQ(result.exitCode, -SIGKILL);
    EXPECT_EQ(result.output.size(), 1000u);

    const ProcessResult whole = Process_Run(shell("yes | head -c 3000000"), 10'000, 4'000'000);
    EXPECT_FALSE(whole.wasLate);
    EXPECT_EQ(whole.output.size(), 3'000'000u);

    // How it ended counts most.
    EXPECT_EQ(Process_Run(shell("yes | head -c 3000000; echo end"), 10'000, 6).output, "y\nend\n");
}

TEST(Processes, SomebodyElsesHoldOnTheOutputDoesNotCount)
{
    // The sleep inherits the output and holds it for 5 s, beyond the limit of 3 s, so waiting for
    // the end of the output would count as late.
    const ProcessResult result = Process_Run(shell("sleep 5 & echo done"), 3000, 1000);
    EXPECT_FALSE(result.wasLate);
    EXPECT_EQ(result.output, "done\n");
}

TEST(Processes, AWatchedProgramCanBeAskedToEnd)
{
    ChildProcess program;
    ASSERT_EQ(program.start(shell("trap 'echo bye; exit 7' TERM; echo ready; while :; do sleep 0.01; done")), 0);
    std::string output;
    // Asking before "ready" could hit the shell before its trap is set, and SIGTERM would then
    // kill it without the "bye".
    while (output != "ready\n")
        program.wait(1000, &output);
    EXPECT_FALSE(program.exitCode());
    program.askToEnd();
    while (!program.exitCode())
        program.wait(1000, &output);
    // The exit code may be known before the last output is read, so this collects the rest.
    program.wait(0, &output);
    EXPECT_EQ(program.exitCode(), 7);
    EXPECT_EQ(output, "ready\nbye\n");
}

TEST(Processes, AClosedTerminalAsksTheProgramToEnd)
{
    // Exit code 7 proves that the hangup arrived as SIGTERM; 0 means that SIGHUP stayed ignored
    // and raise() simply returned.
    const auto hangUp = [](void (*before)(int)) {
        std::signal(SIGTERM, [](int) { _exit(7); });
        std::signal(SIGHUP, before);
        Process_EndWithTerminal();
        std::raise(SIGHUP);
        _exit(0);
    };
    EXPECT_EXIT(hangUp(SIG_DFL), testing::ExitedWithCode(7), "");
    EXPECT_EXIT(hangUp(SIG_IGN), testing::ExitedWithCode(0), "") << "started with nohup";
}

TEST(Processes, AForgottenProgramEnds)
{
    const TestFolder folder;
    {
        ChildProcess program;
        // exec keeps the process number, so the number printed is that of the sleep itself.
        ASSERT_EQ(program.start(shell("echo $$; exec sleep 60")), 0);
        std::string output;
        program.wait(5000, &output);
        folder.write("number", output);
    }
    // Signal 0 only asks whether the process exists. A killed but uncollected child would still
    // count, so the destructor has to do both.
    EXPECT_NE(kill(std::stoi(folder.read("number")), 0), 0);
}

} // namespace
