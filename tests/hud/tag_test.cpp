/*
 * Checks what the HUD shows of team battles: the countdown while an ally is asked for help, the
 * bar at a beaten ally who can be revived, and whose data a half of the split screen gives. The
 * fixture makes the two fighters allies in a running battle and captures a fixed view. The tests
 * then write the tag records directly and count pixels of a colour or ask for the actor.
 */
#include "battle/sequence.h"
#include "battle/tag/assist.h"
#include "battle/tag/fusion.h"
#include "battle/tag/fusion_record.h"
#include "battle/tag/revive.h"
#include "battle/tag/state.h"
#include "battle/work.h"
#include "cameras/battle_camera.h"
#include "core/settings.h"
#include "hud/hud.h"
#include "tests/hud/hud_scene.h"
#include "tests/models/model_scene.h"

#include <gtest/gtest.h>

#include <cstdlib>

namespace {

constexpr i32 kLying = 216;

// The two fighters as allies.
class TagDisplay : public HudPictures {
protected:
    TagDisplay()
    {
        sTagLocal = sTagAssistEnabled = 1;
        // Puts the second fighter on team 0; the pairs are then reset with the teams in place.
        sTagTeams[1] = 0;
        TagBattle_ResetPairs();
        gBtlSeq->state = BtlSeqWork::kFighting;
        TagBattle_HudCaptureView(lookFrom({0, -30, -90}, {0, -6, 0}));
    }

    // Pixels of about this colour in a part of the screen.
    static i32 count(const Screenshot &picture, u32 left, u32 right, u32 top, u32 bottom, u32 colour)
    {
        i32 found = 0;
        for (u32 y = top; y < bottom; y++)
            for (u32 x = left; x < right; x++) {
                const u32 pixel = picture.at(x, y);
                // Signed, as an unsigned difference would wrap when the pixel is darker. A channel
                // of 230 matches from 207 to 253.
                const auto isNear = [=](i32 shift) {
                    return std::abs(static_cast<i32>(pixel >> shift & 0xFF) -
                                    static_cast<i32>(colour >> shift & 0xFF)) < 24;
                };
                found += isNear(0) && isNear(8) && isNear(16);
            }
        return found;
    }
};

TEST_F(TagDisplay, CountsDownWhileAnAllyIsAsked)
{
    constexpr u32 kAccent = 0xFBE669;
    const auto bar = [&] {
        const Screenshot picture = look();
        // Two rows of 122 columns, so at most 244 pixels can be found.
        return count(picture, 38, 160, 272, 274, kAccent);
    };
    EXPECT_EQ(bar(), 0);
    sTagAssist[0].partner = 1;
    sTagAssist[0].wait = TagAssistRecord::kWait;
    const i32 whole = bar();
    EXPECT_GT(whole, 150);
    // Half of the waiting time has to leave half of the bar.
    sTagAssist[0].wait /= 2;
    EXPECT_NEAR(bar(), whole / 2, 4);
    gBattleWork.flags |= BattleWork::kSwapsStage;
    EXPECT_EQ(bar(), 0);
}

TEST_F(TagDisplay, ShowsWhereABeatenAllyCanBeRevived)
{
    constexpr u32 kBar = 0x8BED54;
    Port_SettingSave("tag_revive_team1", 1);
    Port_SettingSave("tag_revive_opacity", 80);
    // The reset comes before the record is filled in below.
    TagRevive_Reset();
    BtlChar &ally = gBtlChars->fighters[1];
    ally.members[0].gauge.health = 0;
    ally.action = kLying;
    // He lies there with nothing requested or queued, so he won't leave this action by himself.
    ally.requestedAction = ally.actionQueue[0] = -1;
    sTagRevive[1].settled = 3;
    sTagRevive[1].progress = 600;
    const Screenshot picture = look();
    // Where the bar lands depends on the view, so a large part of the screen is searched.
    EXPECT_GT(count(picture, 100, 400, 60, 430, kBar), 40);
}

TEST_F(TagDisplay, AHalfTellsOfTheBodyThatItsFighterIsIn)
{
    Battle_GetSetup()->splitScreen = 1;
    TagFusion_Reset();
    Hud_PreUpdate();
    EXPECT_EQ(Hud_GetActor(1), 1);
    sFusion[1].state = TagFusionRecord::kAbsent;
    sFusion[1].partner = 0;
    // The actor is worked out anew by this call. With the second fighter absent and 0 as his
    // partner, side 1 tells of fighter 0.
    Hud_PreUpdate();
    EXPECT_EQ(Hud_GetActor(1), 0);
}

} // namespace
