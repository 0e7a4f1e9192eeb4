/*
 * Checks the defaults, limits, saving and resetting of each player's key and pad mapping. The
 * getters return pointers into live tables, so a test edits through them and then saves.
 */
#include "core/input/mapping.h"

#include "core/settings.h"

#include <gtest/gtest.h>

namespace {

TEST(Mapping, WithoutSettingsOnlyTheFirstPlayerHasKeys)
{
    EXPECT_EQ(PortInput_Keys(0)[4], 14); // K is cross
    EXPECT_EQ(PortInput_Keys(1)[4], 0);
    EXPECT_EQ(PortInput_PadButtons(0)[11], kBindRightTrigger);
    EXPECT_EQ(PortInput_PadButtons(1)[11], kBindRightTrigger);
    EXPECT_EQ(*PortInput_PadSlot(1), 1);
    EXPECT_EQ(*PortInput_OverlayKey(), 58);
    // A method of -1 only asks, while others are stored; a player out of range gets 0.
    EXPECT_EQ(PortInput_TagTargetMethod(0, -1), 0);
    EXPECT_EQ(PortInput_TagTargetMethod(5, 2), 0);
}

TEST(Mapping, StoredValuesAreKeptWithinTheirLimits)
{
    Port_SettingSave("deadzone_p1_ls", 120);
    Port_SettingSave("deadzone_p1_rs", -5);
    Port_SettingSave("vibration_p2_strength", 150);
    // With no method stored, this setting alone makes the answer 2.
    Port_SettingSave("tag_target_dpad", 1);
    EXPECT_EQ(PortInput_Deadzone(0)[0], 90);
    EXPECT_EQ(PortInput_Deadzone(0)[1], -1);
    EXPECT_EQ(PortInput_Vibration(1)[1], 100);
    EXPECT_EQ(PortInput_TagTargetMethod(0, -1), 2);
}

TEST(Mapping, EditsAreSavedAndCanBeTakenBack)
{
    PortInput_Keys(1)[0] = 30;
    PortInput_TagTargetMethod(1, 1);
    // Until this call the edits exist only in the tables; afterwards they can be read as settings.
    PortInput_Save();
    EXPECT_EQ(Port_Setting("key_p2_up", 0), 30);
    EXPECT_EQ(Port_Setting("target_stick_p2", 0), 1);
    PortInput_ResetDefaults(1);
    EXPECT_EQ(PortInput_Keys(1)[0], 0);
    EXPECT_EQ(PortInput_TagTargetMethod(1, -1), 0) << "or a duel would no longer lock on";
    EXPECT_EQ(Port_Setting("tag_target_method_p2", -1), 0);
}

} // namespace
