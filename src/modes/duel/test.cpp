// Tests of tag-team battles that go through the duel menu on their own.
#include "core/environment.h"
#include "menus/screen.h"
#include "modes/duel/duel.h"
#include "modes/duel/parts.h"
#include "peer/tag_lobby.h"
#include "sys/pads/pad.h"

#include <cstdlib>

namespace {

constexpr i32 kTwoInTeam = 4; // two players against the computer

void choosePlate(i32 test)
{
    gDuelMenu->plate = test == kTwoInTeam ? kDuelAgainstPlayer : test - 1;
    gPad[0].gamePressed |= kGameCross;
}

// Takes a picture of the entry, or goes into it.
void chooseTagTeam()
{
    constexpr i32 kCaptureFrame = 32, kCapture = 94;
    static i32 sFrame;
    if (gDuelMenu->kind != kDuelTagTeam)
        gPad[0].gameRepeat |= kGameUp;
    else if (!Port_GetEnv("KLX_TAG_DUEL_CAPTURE"))
        gPad[0].gamePressed |= kGameCross;
    else if (++sFrame == kCaptureFrame)
        Port_TagUiCapture(kCapture);
}

} // namespace

void DuelMenu_PlayTest()
{
    const char *value = Port_GetTestEnv("KLX_TAG_OFFLINE_TEST");
    const i32 test = value ? std::atoi(value) : 0;
    const bool isReady = Screen_HasCome(gDuelMenu->player) && !gDuelMenu->startState && !gDuelMenu->resetState;
    if (test < 1 || test > kTwoInTeam || !isReady)
        return;
    if (test == kTwoInTeam || test - 1 == kDuelAgainstPlayer)
        gDuelMenu->flags &= ~DuelMenuWork::kOnePad;
    if (gDuelMenu->level == kDuelLevelPlates)
        choosePlate(test);
    else if (gDuelMenu->level == kDuelLevelKinds)
        chooseTagTeam();
}
