// A folder as players get it, with the setup program and a game. Unless a test needs the real one, the game is a script
// that has always finished its fight.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

class ReleaseFolder {
public:
    explicit ReleaseFolder(bool withGame = false)
    {
        folder.link(kGame + "-setup", "Klexane-setup");
        folder.link(kGame + ".dat", "Klexane.dat");
        if (withGame) {
            folder.link(kGame, "Klexane");
            return;
        }
        writeGame();
    }

    void writeGame(const std::string &command = "echo klw: battle finished") const
    {
        const std::string game = folder.write("Klexane", "#!/bin/sh\n" + command + "\n");
        std::filesystem::permissions(game, std::filesystem::perms::owner_all);
    }

    std::string root() const { return folder.path() / ""; }

    ProgramRun setUp(const std::vector<std::string> &arguments,
                     const std::map<std::string, std::string> &environment = {}) const
    {
        return runProgram({.program = folder / "Klexane-setup",
                           .environment = environment,
                           .arguments = arguments,
                           .limit = std::chrono::seconds(250)});
    }

    TestFolder folder;
};
