/*
 * Loads fighters into the model viewer and checks what stands on its stage meanwhile. ChrView_Show
 * only begins the loading; Job_Run carries it on in each frame, and ChrView_Update follows it. The
 * load helper runs frames until no job is left, after which the shown slot leads to the fighter's
 * object. Each test takes the viewer down with ChrView_Term, since the fixture doesn't.
 */
#include "menus/viewer/viewer.h"

#include "main/game_main.h"
#include "menus/screen.h"
#include "menus/viewer/camera.h"
#include "objects/object.h"
#include "objects/table.h"
#include "sys/files/file.h"
#include "sys/math/angles.h"
#include "sys/pads/pad.h"
#include "tests/run/folder.h"

#include <gtest/gtest.h>

#include <algorithm>
#include <cstdlib>
#include <cstring>

namespace {

constexpr i32 kSailor = 0, kCook = 5, kAcrobat = 25;

class Viewer : public testing::Test {
protected:
    Viewer()
    {
        // The last 0 keeps a value that is already set, so another one can be given from outside.
        // It has to be there before Game_Init.
        setenv("KLW_GS", "none", 0); // "soft" makes pictures
        Game_Init();
        ChrView_Init();
    }

    void frame(const PadStick &stick = {})
    {
        Screen_BeginFrame();
        // Written after Screen_BeginFrame, so that ChrView_Update finds this stick in the same
        // frame.
        gPad[0].left = stick;
        Job_Run();
        ChrView_Update();
        Screen_EndFrame();
    }

    void load()
    {
        // Stops after 500 frames, so a job that hangs fails the assertion below instead of the
        // loop running on.
        for (i32 i = 0; i < 500 && Job_GetCount(); i++)
            frame();
        ASSERT_EQ(Job_GetCount(), 0);
    }

    // Needs a model on the stage: the shown slot holds the number of its object, and the object
    // knows its fighter.
    static i32 shownFighter() { return BtlObj_Get(gChrView->slots[gChrView->shown].object)->character; }
};

TEST_F(Viewer, TheNextModelTakesThePlaceOfTheOneBefore)
{
    ChrView_Show(kSailor, 0, 0);
    EXPECT_FALSE(ChrView_IsVisible());
    load();
    EXPECT_TRUE(ChrView_IsVisible());
    EXPECT_EQ(shownFighter(), kSailor);

    ChrView_Show(kCook, 0, 0);
    frame();
    EXPECT_EQ(shownFighter(), kSailor) << "he stays until the next one is there";
    // Asks again while the first request is still loading. One object at the end means that
    // neither the sailor nor a second cook was left behind.
    ChrView_Show(kCook, 0, 1);
    load();
    EXPECT_EQ(shownFighter(), kCook);
    EXPECT_EQ(BtlObj_GetCount(), 1);

    ChrView_Show(kSailor, 0, 0);
    // Hides while a model is on its way, which has to drop the job as well as the objects.
    ChrView_Hide();
    EXPECT_FALSE(ChrView_IsVisible());
    EXPECT_EQ(BtlObj_GetCount(), 0);
    EXPECT_EQ(Job_GetCount(), 0);
    ChrView_Term();
}

TEST_F(Viewer, ADamagedModelLeavesTheStageAlone)
{
    ChrView_Show(kSailor, 0, 0);
    // Brings the files into memory without running a frame, so the head of the model can be wiped
    // before anything is built from it.
    Job_Run();
    while (!File_UpdateRequests())
        ;
    std::memset(gChrView->slots[0].files.model.data, 0, 64);
    load();
    EXPECT_TRUE(ChrView_IsVisible()) << "so that the player can go back";
    EXPECT_EQ(BtlObj_GetCount(), 0);
    frame();
    ChrView_Hide();

    // The viewer has to recover: the next fighter loads as usual after the damaged one.
    ChrView_Show(kCook, 0, 0);
    load();
    EXPECT_EQ(shownFighter(), kCook);
    ChrView_Term();
}

TEST_F(Viewer, AFighterWithoutAStanceIsShown)
{
    constexpr char kStance[] = "data/zuq4us2/00500.bin"; // of the sailor
    const TestFolder folder;
    // Reads KLW_DATA before it is pointed at the new folder below. The sailor's stance is then
    // written there as an empty file, and his other files come through the link.
    folder.link(std::getenv("KLW_DATA"), "data");
    folder.write(kStance, "");
    setenv("KLW_DATA", (folder / "data").c_str(), 1);
    ChrView_Show(kSailor, 0, 0);
    load();
    EXPECT_EQ(shownFighter(), kSailor);
    for (i32 i = 0; i < 10; i++)
        frame();
    ChrView_Term();
}

TEST_F(Viewer, ScarvesSwingNoFasterThanInABattle)
{
    ChrView_Show(kAcrobat, 0, 0);
    load();
    const ObjFreeChain &scarf = BtlObj_Get(gChrView->slots[gChrView->shown].object)->chains.free[0];
    // A copy, as scarf is a reference whose values change with the frames.
    const Real before = scarf.breeze[0];
    for (i32 i = 0; i < 10; i++)
        frame();
    // Ten frames add 0.85, or five steps of 0.17, so two frames here count as one of a battle.
    EXPECT_NEAR(static_cast<float>(scarf.breeze[0] - before), 0.85, 0.01) << "which is 0.17 in each frame of a battle";
    ChrView_Term();
}

TEST_F(Viewer, TheCameraCirclesAndStaysAboveTheGround)
{
    ChrView_Show(kSailor, 0, 0);
    load();
    const Real distance = gOrbitCam.distance;
    Real left = 0.0_r, right = 0.0_r, top = 0.0_r;
    for (i32 i = 0; i < 100; i++) {
        // The stick is held to the side all the time, and fully one way and then the other on its
        // second axis for 50 frames each.
        frame({1.0_r, i < 50 ? 1.0_r : -1.0_r});
        // Heights are negative above the ground, so the highest point is the smallest y.
        EXPECT_LE(gOrbitCam.view.eye.y, 0.0_r);
        EXPECT_GE(gOrbitCam.angles.y, -kPi);
        EXPECT_LE(gOrbitCam.angles.y, kPi);
        left = std::min(left, gOrbitCam.view.eye.x);
        right = std::max(right, gOrbitCam.view.eye.x);
        top = std::min(top, gOrbitCam.view.eye.y);
    }
    // The eye was on both sides of the fighter, so the camera went round him and not just to and
    // fro.
    EXPECT_LT(left, -10.0_r);
    EXPECT_GT(right, 10.0_r);
    EXPECT_LT(top, -20.0_r);
    EXPECT_EQ(gOrbitCam.distance, distance);
    ChrView_Term();
}

} // namespace
