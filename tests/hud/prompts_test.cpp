/*
 * Checks the button and command prompts in the corners of the screen: which of them may be shown,
 * how they fade, and which names and icons they carry. Some tests call the prompt functions
 * themselves and step the prompts alone; others set flags or slots on the fighters and run the
 * whole HUD, which passes them on. Results are read from the prompt record, from the sprites, from
 * the emitted primitives or from the finished picture.
 */
#include "hud/prompts.h"

#include "battle/fighter.h"
#include "battle/fighter/input_ids.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "core/input/gamepads.h"
#include "core/input/mapping.h"
#include "hud/hud.h"
#include "hud/prompts/record.h"
#include "net/match/match.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "tests/hud/hud_scene.h"

#include <SDL3/SDL.h>
#include <gtest/gtest.h>

#include <set>

namespace {

constexpr i32 kTriangle = 0, kNoName = -1, kPress = 0;

// Its run() hides the one of HudScene and steps the prompts only, so nothing from the fighters
// interferes with what a test has set. Tests that need the fighters' state call HudScene::run() by
// its full name.
class PromptTest : public HudScene {
protected:
    static void run(i32 frames)
    {
        for (i32 i = 0; i < frames; i++)
            drawAlone(HudWork::kPrompts);
    }
    // Offers side 0 a command of one icon that is simply pressed; kNoName leaves out the text.
    static void offer(i32 icon, i32 name) { HudPrompt_SetCommand(0, 1, &icon, &kPress, name); }

    static HudButtonPrompt &button() { return gHudPrompt->buttons[0]; }
    static HudCommandPrompt &command() { return gHudPrompt->commands[0]; }
};

TEST_F(PromptTest, ButtonAndCommandShareACorner)
{
    HudPrompt_SetButton(0, kTriangle, 0);
    offer(1, kNoName);
    // The button holds the corner, so the command is refused and not queued.
    EXPECT_FALSE(command().isOffered());
    run(1);
    HudPrompt_ClearButton(0);
    // A cleared button fades: after 8 frames it still counts as visible, after 10 it doesn't.
    run(8);
    EXPECT_TRUE(Port_HudPromptVisible(0));
    run(2);
    EXPECT_FALSE(Port_HudPromptVisible(0));
    offer(1, kNoName);
    // The other way round the command wins, and the button doesn't even begin to appear.
    HudPrompt_SetButton(0, kTriangle, 0);
    EXPECT_EQ(button().state, HudButtonPrompt::kGone);
    HudPrompt_Reset();
    EXPECT_FALSE(Port_HudPromptVisible(0));
}

TEST_F(PromptTest, TheStickTurnsRoundAndRound)
{
    constexpr u32 kMash = 12;
    HudPrompt_SetButton(0, kMash, 0);
    run(9);
    std::string pictures;
    for (i32 i = 0; i < 10; i++) {
        const HudSprite *stick = HudPrompt_GetSprite(kButton);
        // An apostrophe marks a mirrored picture. The round has eight steps, 2 3 4 5 6' 5' 4' 3',
        // and then begins again with 2, so five pictures are enough for a full turn.
        pictures += std::to_string(stick->tex) + (stick->flags & HudSprite::kMirrored ? "'" : "");
        // Setting the same button again must not restart the animation, or the string would repeat
        // its first picture.
        HudPrompt_SetButton(0, kMash, 0); // every frame, as the display does
        run(1);
    }
    EXPECT_EQ(pictures, "23456'5'4'3'23");
}

// The disc has no icons for them.
TEST_F(PromptTest, ShoulderButtonsHaveNames)
{
    std::set<std::vector<u64>> drawn;
    for (u32 button = 0; button < 4; button++) {
        // Each button starts from an empty prompt and is drawn at the same age, so only its name
        // can make the drawings differ.
        HudPrompt_Reset();
        HudPrompt_SetButton(0, button, kShoulderLayout);
        run(12);
        // Equal drawings would fall together in the set and leave fewer than four.
        drawn.insert(drawAlone(HudWork::kPrompts));
    }
    EXPECT_EQ(drawn.size(), 4u);
}

// Texts and rings share graphics memory.
TEST_F(PromptTest, BothSidesOfASplitScreenHaveRingsAroundTheNames)
{
    // The right column mirrors the left one: 511 - 64 = 447.
    constexpr i32 kLeft = 64, kRight = 511 - kLeft, kAboveName = 366;
    Battle_GetSetup()->splitScreen = 1;
    // Taken before a prompt is up, as the colour to compare with.
    const u32 ground = look().at(kLeft, kAboveName);
    for (BtlChar *fighter : {&gBtlChars->fighters[0], &gBtlChars->fighters[1]}) {
        fighter->input.remap[kButtonGuard] = kPadL1;
        BtlChar_SetHeldFlag(fighter, kFlagMashPrompt);
    }
    // The prompts come from the held flags here, so the whole HUD has to run, not just the
    // prompts.
    HudScene::run(15);
    const Screenshot picture = look();
    EXPECT_NE(picture.at(kLeft, kAboveName), ground);
    EXPECT_EQ(picture.at(kRight, kAboveName), picture.at(kLeft, kAboveName));
}

TEST_F(PromptTest, NamesAreThoseOnEachPlayersController)
{
    constexpr u32 kLeft = 64, kRight = 511 - kLeft, kMiddle = 382, kHalf = 16;
    Battle_GetSetup()->splitScreen = 1;
    for (BtlChar *fighter : {&gBtlChars->fighters[0], &gBtlChars->fighters[1]}) {
        fighter->input.remap[kButtonGuard] = kPadL1;
        BtlChar_SetHeldFlag(fighter, kFlagMashPrompt);
    }
    // The reset makes both pictures show prompts of the same age; otherwise the animation alone
    // could make them differ.
    const auto lookAnew = [this] {
        HudPrompt_Reset();
        HudScene::run(15);
        return look();
    };
    const Screenshot before = lookAnew();

    SDL_VirtualJoystickDesc xbox;
    // Fills in the version and size that SDL checks when the joystick is attached.
    SDL_INIT_INTERFACE(&xbox);
    xbox.type = SDL_JOYSTICK_TYPE_GAMEPAD;
    xbox.vendor_id = 0x045E;
    xbox.product_id = 0x028E;
    // The gamepad subsystem has to be up before a virtual joystick can be attached.
    SDL_Init(SDL_INIT_GAMEPAD);
    SDL_AttachVirtualJoystick(&xbox);
    Gamepads_Update();
    *PortInput_PadSlot(1) = 0;
    Gamepads_Of(1);
    const Screenshot after = lookAnew();
    // Compares a square of 32 by 32 pixels around the name: rows 366 to 397, and columns 48 to 79
    // on the left or 431 to 462 on the right.
    const auto isSame = [&](u32 centre) {
        for (u32 y = kMiddle - kHalf; y < kMiddle + kHalf; y++)
            for (u32 x = centre - kHalf; x < centre + kHalf; x++)
                if (before.at(x, y) != after.at(x, y))
                    return false;
        return true;
    };
    // Only the second player's pad has changed, so the first player's name must stay as it was.
    EXPECT_TRUE(isSame(kLeft));
    EXPECT_FALSE(isSame(kRight));

    // Online, whoever fights on the second side has the first player's devices.
    const auto drawAll = [] {
        // Collects a whole press, so that two results can be compared whatever step the animation
        // is at.
        constexpr i32 kPicturesOfAPress = 6;
        std::set<std::vector<u64>> drawn;
        for (i32 i = 0; i < kPicturesOfAPress; i++)
            drawn.insert(drawAlone(HudWork::kPrompts));
        return drawn;
    };
    *PortInput_PadSlot(1) = 1;
    Gamepads_Of(0);
    Gamepads_Of(1);
    const auto apart = drawAll();
    // Nothing but the role changes between the two sets, so a difference must come from whose
    // devices are named.
    sMode = kJoiner;
    EXPECT_TRUE(drawAll() != apart);
}

TEST_F(PromptTest, ATechniqueIsOfferedWhileItCanBeUsed)
{
    constexpr i32 kFadeFrames = 12, kDirections = 4;
    gBtlChars->prompts = Heap_New<BtlPromptRow>(kDirections);
    BtlChar &fighter = gBtlChars->fighters[0];
    fighter.input.remap[kButtonStrike] = kPadL1;
    fighter.livePromptSlot = 2;
    HudScene::run(3);
    EXPECT_TRUE(Port_HudPromptVisible(0));
    // A slot of -1 stands for no technique; the prompt then needs some frames to fade.
    fighter.livePromptSlot = -1;
    HudScene::run(kFadeFrames);
    EXPECT_FALSE(Port_HudPromptVisible(0));
}

TEST_F(PromptTest, ANameFadesWhenNothingNamedFollows)
{
    offer(0, 2);
    run(3);
    EXPECT_EQ(command().nameRamp.value, 1.0_r);
    // The command is offered again in every frame, but without its name: the text's ramp falls
    // from 1 to 0 while the icon stays up.
    for (i32 i = 0; i < 9; i++) {
        offer(0, kNoName);
        run(1);
    }
    EXPECT_EQ(command().nameRamp.value, 0.0_r);
    EXPECT_TRUE(command().isOffered());
    EXPECT_EQ(command().state, HudCommandPrompt::kShown);
}

// Without a split screen the second side's prompts are fed, but don't run.
TEST_F(PromptTest, ANameThatNeverShowedDoesNotFadeOut)
{
    constexpr i32 kIcon = 0;
    ASSERT_FALSE(Battle_IsSplitScreen());
    HudPrompt_SetCommand(1, 1, &kIcon, &kPress, 2);
    run(3);
    HudPrompt_ClearCommand(1);
    run(1);
    // The ramp never rose, as this side didn't run. Clearing must leave it at 0 and not start a
    // fade from the full value.
    EXPECT_EQ(gHudPrompt->commands[1].nameRamp.value, 0.0_r);
}

// Mods can show two views, and ask what each one offers.
TEST_F(PromptTest, TheSecondSidesAreKnownWithoutASplitScreen)
{
    constexpr i32 kIcon = 0;
    for (i32 i = 0; i < 2; i++) {
        HudPrompt_SetCommand(1, 1, &kIcon, &kPress, kNoName);
        run(3);
        EXPECT_TRUE(Port_HudPromptVisible(1));
        // The first round ends the command by accepting it, the second by clearing it. Either way
        // it is gone at once, as there is no fade to wait for on a side that doesn't run.
        i ? HudPrompt_ClearCommand(1) : HudPrompt_AcceptCommand(1);
        EXPECT_FALSE(Port_HudPromptVisible(1));
        HudPrompt_SetButton(1, kTriangle, 0);
        EXPECT_TRUE(Port_HudPromptVisible(1));
        HudPrompt_ClearButton(1);
        EXPECT_FALSE(Port_HudPromptVisible(1));
    }
}

TEST_F(PromptTest, AnAcceptedCommandBurstsBeforeItFades)
{
    offer(0, kNoName);
    run(5);
    HudPrompt_AcceptCommand(0);
    run(1);
    EXPECT_FALSE(HudPrompt_GetSprite(kIconBurst)->flags & HudSprite::kHidden);
    // The burst is over 25 frames after the command was accepted, but the prompt itself is still
    // fading and is gone by frame 40.
    run(24);
    EXPECT_TRUE(HudPrompt_GetSprite(kIconBurst)->flags & HudSprite::kHidden);
    EXPECT_TRUE(Port_HudPromptVisible(0));
    run(15);
    EXPECT_FALSE(Port_HudPromptVisible(0));
}

// The last icon stands as far from its edge as the first one at the left.
TEST_F(PromptTest, IconsAtTheRightEndAtTheEdge)
{
    const i32 icons[] = {0, 32, 1}, kinds[] = {kPress, 2, kPress};
    HudPrompt_SetCommand(1, 3, icons, kinds, kNoName);
    // The update gets a node and no side, so the side has to be selected first.
    HudPrompt_SelectSide(1);
    HudPrompt_UpdateCommand(&gHudPrompt->nodes[kCommandNode]);
    const HudBox &last = HudPrompt_GetSprite(kCommandIcon + 2)->box;
    EXPECT_EQ((last.left + last.right) / 2 + 60, 452);
}

} // namespace
