// A disc that differs from the sample (tests/disc/other_disc.h), and what can be played on it.
#pragma once

#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <map>
#include <string>
#include <vector>

class RandomDisc {
public:
    struct Theme {
        std::string name;
        i32 changes;
    };

    // Themes with blanks between them; none for all that are drawn.
    RandomDisc(u32 seed, const std::string &themes);

    const std::string &description() const { return description_; } // what its writer has said
    std::vector<Theme> themes() const;

    // One of fights_test.cpp, or "Menus": presses here and there, from one of them on. Empty when all is well.
    // With another luck the same fighters meet, but do other things.
    std::string play(const std::string &what, u32 luck = 0) const;

    using Environment = std::map<std::string, std::string>;
    ProgramRun fight(const std::string &name, u32 luck = 0, const Environment &own = {}) const;

private:
    bool isTheSameWithPictures(const std::string &what, u32 luck) const;
    std::string playMenus(u32 luck) const;

    TestFolder folder_;
    std::string path_ = folder_ / "disc";
    u32 seed_;
    std::string description_;
};
