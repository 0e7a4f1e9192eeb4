// The folder that the setup works on.
#pragma once

#include <string>

struct GameFolder {
    std::string root; // with "/" at its end; empty when there is none
    bool isRelease;   // the game and its data table are there; else it holds the sources
};

// The setup's own folder or one above it.
GameFolder find_root();

// The game in this folder. It has another name in a folder that was made for Windows.
std::string GameFolder_Program(const std::string &root);
