/*
 * Runs small on_camera scripts over the fight camera and checks the eye, zoom and collision that
 * come out. film() sets a fixed pose, lets the natural camera work on it and then hands it to the
 * mods, so a script's change ends up in eye_. A new script takes effect only after Mods_ReloadAsk
 * and a following PortMods_GameTick.
 */
#include "core/settings.h"
#include "tests/hud/hud_scene.h"
#include "tests/mods/mods_folder.h"
#include "ui/panels.h"

#include <gtest/gtest.h>

namespace {

// The folder comes first: the scene's first vertical blank looks into it.
class ModsCamera : public ModsFolder, public HudScene {
protected:
    ModsCamera() { PortPanels_SetBattleActive(1); }

    void film(bool isTimeStopped = false)
    {
        eye_ = {1.0_r, 2.0_r, 3.0_r, 1.0_r};
        rotation_ = {0.0_r, 0.5_r, 0.0_r, 0.0_r};
        Port_NaturalFightCamera(fighter_.objectId, &eye_, &rotation_);
        Port_ModsCamera(0, fighter_.objectId, &eye_, &rotation_, isTimeStopped);
    }

    BtlChar &fighter_ = gBtlChars->fighters[0];
    Vec4 eye_, rotation_;
};

TEST_F(ModsCamera, TakesOnlyWhatCanBeShown)
{
    struct Case {
        const char *body;
        // Zoom is in thousandths, so a script's 0.8 is expected as 800 and an untouched one as
        // 1000.
        i32 x, zoom, collide;
        bool isIgnored = false;
    };
    // In these rows collide is 1 just where a new place or zoom was taken and the script didn't
    // turn collisions off. A returned table wins over changed fields: 9 is set, but 7 counts.
    const Case kCases[] = {
        {"cam.pos.x = 9", 9, 1000, 1},
        {"cam.pos.x = 'far' cam.zoom = 0.8", 1, 800, 1, true},
        {"cam.pos.x = 2e7 cam.zoom = 5", 1, 1000, 0, true},
        {"cam.pos.x = 0/0 cam.collide = false", 1, 1000, 0, true},
        {"return { pos = cam.pos }", 1, 1000, 0, true},
        {"cam.pos.x = 9 return { pos = { x = 7, y = 0, z = 0 }, rot = cam.rot, collide = false }", 7, 1000, 0},
        {"return setmetatable({}, { __index = function() error('mine') end })", 1, 1000, 0},
        {"assert(cam.side == 1 and not cam.cut and game.fighters[2].hp == 40000) cam.zoom = 2", 1, 2000, 1},
    };
    for (const Case &test : kCases) {
        add("camera", std::string("return { on_camera = function(cam, game) ") + test.body + " end }");
        Mods_ReloadAsk();
        PortPanels_GameTick();
        PortMods_GameTick();
        testing::internal::CaptureStderr();
        film();
        // The second call would repeat the message if it weren't held back after the first.
        film();
        EXPECT_EQ(i32(eye_.x), test.x) << test.body;
        const std::string log = testing::internal::GetCapturedStderr(), message = "pos and rot are ignored";
        const std::size_t place = log.find(message);
        EXPECT_EQ(place != log.npos, test.isIgnored) << test.body;
        // Without a message place is npos, and npos + 1 wraps to 0, so the whole log is searched
        // once more.
        EXPECT_EQ(log.find(message, place + 1), log.npos) << test.body;
        EXPECT_EQ(Port_ModsCamZoom(0), test.zoom) << test.body;
        EXPECT_EQ(Port_ModsCamCollide(0), test.collide) << test.body;
    }
}

TEST_F(ModsCamera, HoldsStillWhileTimeStandsStill)
{
    add("camera", "local n = 0 return { on_camera = function(cam) n = n + 10 cam.pos.x = n end }");
    Mods_ReloadAsk();
    PortMods_GameTick();
    film();
    // The script isn't called here, but its last result is applied again: film() had put x back to
    // 1. Had it been called, the next film would give 30.
    film(true);
    EXPECT_EQ(i32(eye_.x), 10);
    film();
    EXPECT_EQ(i32(eye_.x), 20);
}

TEST_F(ModsCamera, GoesOnThroughSpecialMovesIfThePlayerWants)
{
    constexpr i32 kTechnique = 262;
    film();
    fighter_.action = kTechnique;
    fighter_.pose.position.x += 5.0_r;
    for (const i32 hasOwnCameras : {1, 0}) {
        Port_SpecialMoveCameras(hasOwnCameras);
        eye_ = {100.0_r, 0.0_r, 0.0_r, 1.0_r};
        Port_NaturalFightCamera(fighter_.objectId, &eye_, &rotation_);
        // The natural camera goes along with the fighter: 1 from film() plus the 5 he moved is 6.
        // With the move's own cameras the given 100 stays.
        EXPECT_EQ(i32(eye_.x), hasOwnCameras ? 100 : 6);
    }
}

} // namespace
