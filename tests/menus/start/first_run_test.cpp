/*
 * Shows one logo from the archive and expects the placement code to find a menu screen in it,
 * which means a result other than 0.
 */
#include "menus/start/first_run.h"

#include "gs/placement/placement.h"
#include "menus/screen.h"
#include "tests/modes/ultimate/played_modes.h"

namespace {

class FirstRun : public PlayedModes {
protected:
    FirstRun() : PlayedModes(PadTape().press(kPadStart)) {}
};

TEST_F(FirstRun, ALogoIsLaidOutForWidePictures)
{
    constexpr i32 kArchiveSlot = 0, kArchive = 25, kLogos = 3, kFirst = 6;
    Screen_LoadArchive(kArchiveSlot, kArchive);
    Logo_Show(Screen_Unpack(kArchiveSlot, kLogos), kFirst, 120, 60, 1, 1, 0);
    EXPECT_NE(Port_UpdateMenuScreen(), 0);
}

} // namespace
