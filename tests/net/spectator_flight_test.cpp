/*
 * Asks the spectator camera for a view of two fighters and checks it by projecting their positions
 * onto the picture. The camera's functions keep their state between calls, so the fixture ends the
 * battle before each test. Each test then chooses a mode before it looks.
 */
#include "core/settings.h"
#include "net/spectator_camera.h"

#include <gtest/gtest.h>

#include <cmath>
#include <iterator>

namespace {

class SpectatorFlight : public testing::Test {
protected:
    SpectatorFlight() { PortSpectator_EndBattle(); }

    i32 look(i32 count = 2)
    {
        const Vec4 gameEye = {1.0_r, 2.0_r, 3.0_r, 1.0_r}, gameRotation = {0.5_r, 1.0_r, 0.0_r, 1.0_r};
        return PortSpectator_Camera(&gameEye, &gameRotation, fighters, count, 0.35_r, 1.333_r, &eye, &rotation, &zoom);
    }

    // From the eye, in units of what the picture shows: 1 is its edge.
    float across(const Vec4 &point) const
    {
        const float yaw = static_cast<float>(rotation.y), pitch = static_cast<float>(rotation.x);
        const float x = static_cast<float>(point.x - eye.x), y = static_cast<float>(point.y - eye.y),
                    z = static_cast<float>(point.z - eye.z);
        // How far the point lies along the line of sight. Anything at or behind the eye counts as
        // infinitely far out, so it fails the comparisons. The 0.35 and 1.333 below must be those
        // that look() passes.
        const float ahead =
            x * std::sin(yaw) * std::cos(pitch) - y * std::sin(pitch) + z * std::cos(yaw) * std::cos(pitch);
        return ahead <= 0 ? INFINITY : std::abs(x * std::cos(yaw) - z * std::sin(yaw)) / ahead / 0.35F / 1.333F;
    }

    // Only the first two are filled in, so a look at more than two would show fighters at the
    // origin.
    SpectatorFighter fighters[11] = {{{-60.0_r, -5.0_r, 0.0_r, 1.0_r}, 4.0_r},
                                     {{80.0_r, -40.0_r, 30.0_r, 1.0_r}, 4.0_r}};
    Vec4 eye = {}, rotation = {};
    Real zoom = {};
};

TEST_F(SpectatorFlight, LeavesTheGamesCameraUnlessOneIsChosen)
{
    PortSpectator_SetMode(0);
    EXPECT_FALSE(look());
    PortSpectator_SetMode(1);
    // Eleven fighters are refused, and so is an empty field.
    EXPECT_FALSE(look(std::size(fighters)));
    EXPECT_FALSE(look(0));
    ASSERT_TRUE(look());
    EXPECT_EQ(eye.x, 1.0_r) << "it begins where the game's camera is";
    EXPECT_EQ(rotation.y, 1.0_r);
}

TEST_F(SpectatorFlight, ShowsEverybodyInTheOverview)
{
    PortSpectator_SetMode(3);
    ASSERT_TRUE(look());
    EXPECT_LT(across(fighters[0].position), 1);
    EXPECT_LT(across(fighters[1].position), 1);
}

TEST_F(SpectatorFlight, FollowsAFighterWhoIsThere)
{
    PortSpectator_SetMode(2);
    // There are two fighters, so target 9 falls back to the second.
    PortSpectator_SetTarget(9);
    ASSERT_TRUE(look());
    EXPECT_LT(across(fighters[1].position), 0.01F) << "the last one";
    PortSpectator_SetTarget(0);
    ASSERT_TRUE(look());
    EXPECT_LT(across(fighters[0].position), 0.01F);
}

} // namespace
