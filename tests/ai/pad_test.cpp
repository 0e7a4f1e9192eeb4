// The computer's pad, and the ways that it leads.
#include "ai/pad.h"
#include "ai/tag.h"
#include "battle/fighter/input_build.h"
#include "tests/ai/computer_player.h"

namespace {

TEST_F(ComputerPlayer, MashesEveryOtherFrameAndPressesOnce)
{
    const auto press = [this](u32 held, u32 mashed, u32 once) {
        BtlAiPad_Clear(&side->pad, 1);
        BtlAiPad_Set(side, held, mashed, once, 0, 1.0_r);
        BtlAiPad_EndFrame(&side->pad);
        return buttons();
    };
    // With 0 the pad also forgets earlier frames, while the 1 in press keeps what the rhythm
    // needs. Over three frames the held button stays down, the mashed one comes in the first and
    // third, and the last one comes just once.
    BtlAiPad_Clear(&side->pad, 0);
    EXPECT_EQ(press(kPadCharge, kPadRush, kPadBlast),
              button(kButtonCharge) | button(kButtonStrike) | button(kButtonBlast));
    EXPECT_EQ(press(kPadCharge, kPadRush, kPadBlast), button(kButtonCharge));
    EXPECT_EQ(press(kPadCharge, kPadRush, kPadBlast), button(kButtonCharge) | button(kButtonStrike));
    EXPECT_EQ(side->pad.stickX, 0.5_r);
    // These bits lead to the switch button in both frames, with no gap as in mashing.
    EXPECT_EQ(press(1 << 9 | 1 << 10, 1 << 13, 0), button(kButtonSwitch));
    EXPECT_EQ(press(1 << 9 | 1 << 10, 1 << 13, 0), button(kButtonSwitch));
}

TEST_F(ComputerPlayer, GivesUpAWalkThatLeadsNowhere)
{
    const Vec4 goal = {0.0_r, 0.0_r, 500.0_r, 1.0_r};
    i32 calls = 1;
    while (calls < 1000 && BtlAi_TagRescueInput(0, &goal, 0, 0))
        calls++;
    EXPECT_LT(calls, 150) << "he stands still";

    // No goal ends the walk that was given up, so the same goal is accepted again afterwards.
    BtlAi_TagRescueInput(0, nullptr, 0, 0);
    EXPECT_TRUE(BtlAi_TagRescueInput(0, &goal, 0, 0));
    EXPECT_LT(fighter->injectedY, -0.9_r); // the stick forward
    EXPECT_TRUE(BtlAi_TagRescueInput(0, &goal, 1, 1));
    EXPECT_EQ(fighter->injectedButtons, button(kButtonCharge));

    BtlAi_TagAssistInput(0, &goal);
    EXPECT_LT(fighter->injectedY, -0.9_r);
    BtlAi_TagAssistInput(0, nullptr);
    EXPECT_EQ(fighter->injectedY, 0.0_r);
}

} // namespace
