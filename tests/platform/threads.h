// What other threads do.
#pragma once

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>

// For what has to come, however busy the machine is.
constexpr std::chrono::seconds kPatience{200};

template <typename Condition>
bool comesTrue(Condition condition, std::chrono::milliseconds limit = kPatience)
{
    const auto end = std::chrono::steady_clock::now() + limit;
    while (!condition()) {
        if (std::chrono::steady_clock::now() > end)
            return false;
        std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return true;
}

// 0 when there is none with this name.
inline int findThread(const std::string &name)
{
    for (const auto &thread : std::filesystem::directory_iterator("/proc/self/task")) {
        std::string line;
        std::getline(std::ifstream(thread.path() / "comm"), line);
        if (line == name)
            return std::stoi(thread.path().filename());
    }
    return 0;
}

// What a thread uses must outlive it, also when nobody waits for it in the game.
inline bool isThreadAlive(const std::string &name)
{
    return findThread(name) != 0;
}
