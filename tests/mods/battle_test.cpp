// Mods change what is shown, and nothing else.
#include "tests/run/folder.h"
#include "tests/run/program.h"

#include <gtest/gtest.h>

#include <sstream>

namespace {

// The hooks use random numbers, the look, the split screen, the gauges and the camera, so a leak
// from any of these into the fight would change its story. The printed word proves that the camera
// hook ran.
constexpr char kBusy[] = R"(
return {
  on_frame = function(game)
    math.random()
    klw.look { vivid = 100, energy_light = 100 }
    klw.split_screen(game.battle)
  end,
  on_hud = function(hud, game) hud.hide_game("gauges", "combo") end,
  on_camera = function(cam, game) cam.pos.y = cam.pos.y - 20 cam.zoom = 0.5 print("filming") end,
}
)";

// A line for each vertical blank: the fighters' health and places, the time, the random numbers. What comes before is a
// hash of everything, the cameras too.
std::string fight(const TestFolder &folder, const std::string &settings)
{
    const ProgramRun run = runProgram({.program = kGame,
                                       .environment = {{"KLW_DATA", kSampleData},
                                                       {"KLW_SAVES", folder / "saves"},
                                                       {"KLW_GS", "none"},
                                                       {"KLW_NOSOUND", "1"},
                                                       {"KLW_DEMO", "1"},
                                                       {"KLW_MODS", folder / "mods"},
                                                       {"KLW_MODS_SETTINGS", settings},
                                                       {"KLW_HASH", folder / "states"}}});
    EXPECT_EQ(run.exitCode, 0) << run.errors;
    EXPECT_EQ(run.errors.find("stopped"), std::string::npos) << run.errors;
    // Holds in both directions: the mod must film when settings switch it on, and must keep quiet
    // in the plain run.
    EXPECT_EQ(run.errors.find("filming") != std::string::npos, !settings.empty());
    std::istringstream lines(folder.read("states"));
    std::string story;
    // A line without " hp " gives npos, which min turns into the line's length. It then adds just
    // a line break, where substr(npos) would throw.
    for (std::string line; std::getline(lines, line);)
        story += line.substr(std::min(line.find(" hp "), line.size())) + '\n';
    return story;
}

TEST(ModsBattle, GoesOnAsWithoutThem)
{
    const TestFolder folder;
    folder.write("mods/busy/mod.lua", kBusy);
    const std::string plain = fight(folder, "");
    // Two empty stories would be equal as well, so the plain one must first show that the fight
    // got this far.
    EXPECT_NE(plain.find(" clock 900 "), std::string::npos);
    EXPECT_TRUE(plain == fight(folder, folder.write("settings", "busy=1\n")));
}

} // namespace
