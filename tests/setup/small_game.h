// A game of a few files, as a disc and as the edition that the installer's steps need to know.
#pragma once

#include "setup/install/disc.h"
#include "tests/run/folder.h"
#include "tests/setup/disc_image.h"

#include <array>
#include <map>
#include <vector>

class SmallGame {
public:
    // The files of the four containers, by number. The last of each may end before its sector does.
    using Containers = std::array<std::vector<std::string>, kContainers>;

    explicit SmallGame(Containers containers = {{{std::string(5000, 'a'), "", std::string(100, 'b')},
                                                 {std::string(2048, 'c')},
                                                 {},
                                                 {"", std::string(3000, 'd')}}});

    GameDisc open() const;

    std::map<std::string, std::string> files; // the disc's, by path
    std::vector<VerifyEntry> verify;
    Edition edition;
    TestFolder folder;

private:
    void expect(const std::string &content);
};
