#include "platform/process.h"

#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <sys/wait.h>
#include <thread>

namespace {

bool start(const std::string &script)
{
    std::string shell = "/bin/sh", command = "-c", text = script;
    char *arguments[] = {shell.data(), command.data(), text.data(), nullptr};
    return Process_StartInBackground(arguments, Process_Environment());
}

std::string waitForFile(const TestFolder &folder, const std::string &name)
{
    for (i32 i = 0; i < 500 && !std::filesystem::exists(folder / name); i++)
        std::this_thread::sleep_for(std::chrono::milliseconds(10));
    return folder.read(name);
}

TEST(Processes, AFinishedProgramLeavesNothingBehind)
{
    const TestFolder folder;
    ASSERT_TRUE(start("nice > " + folder / "new" + " && mv " + folder / "new" + " " + folder / "priority"));
    EXPECT_EQ(waitForFile(folder, "priority"), "19\n");
    siginfo_t child;
    EXPECT_EQ(waitid(P_ALL, 0, &child, WEXITED | WNOHANG | WNOWAIT), -1) << "a child that nobody waits for";
}

TEST(Processes, AMissingProgramIsAnError)
{
    std::string program = "/missing";
    char *arguments[] = {program.data(), nullptr};
    EXPECT_FALSE(Process_Start(arguments, Process_Environment()));
}

} // namespace
