// Tests of the first tag-team screen.
#include "core/environment.h"
#include "menus/hub/test/test.h"
#include "menus/scripted_pad.h"
#include "peer/tag_lobby.h"

#include <algorithm>
#include <cstdio>
#include <string_view>

namespace {

// The tag menu's cursor is put on this row before a combat capture, so the first scripted Cross
// acts on it.
constexpr i32 kLocalFightersRow = 7;

// For videos: from the hub into a battle of computers.
constexpr HubStop kVideo[] = {
    {kHubHome, &QvHub::homeRow, kHomeTagRow, kGameCross},
    {kHubTag, &QvHub::tagRow, kTagCreateRow, kGameCross},
    {kHubTagSettings, nullptr, 0, kGameTriangle},
    {kHubAccess, nullptr, 0, kGameCross},
    {kHubTagRoom, nullptr, 0, kGameStart},
};
// Long ones show the rules first.
constexpr HubStop kRules[] = {
    {kHubHome, &QvHub::homeRow, kHomeTagRow, kGameCross},
    {kHubTag, &QvHub::tagRow, kTagRulesRow, kGameCross},
};

// Walks one table of stops per call, so the table in use may change between frames. With
// KLX_TAG_LONG_VIDEO set, kRules leads to the settings screen first. Reaching that screen latches
// hasShownRules, and from then on kVideo presses Triangle there and goes on to the create row.
void playVideo()
{
    // No screen is -1 here, so the first call logs its page too.
    static i32 screen = -1;
    static bool hasShownRules = !Port_GetEnv("KLX_TAG_LONG_VIDEO");
    if (screen != sQv->screen)
        std::fprintf(stderr, "tag video: online menu page=%d\n", sQv->screen);
    screen = sQv->screen;
    hasShownRules |= screen == kHubTagSettings;
    // The two tables differ in length, so one is made a span by hand to give both branches a
    // common type.
    HubTest_Walk(hasShownRules ? std::span<const HubStop>(kVideo) : kRules);
}

// What the player does first, seen from the local battle.
constexpr struct {
    std::string_view name;
    u32 button;
} kHomeActions[] = {{"online", kGameCircle}, {"camera", kGameL1}, {"tutorial", kGameSquare}, {"start", kGameStart}};
// The home action comes 25 frames before the first capture at 85.
constexpr i32 kActionFrame = 60;
constexpr i32 kCaptureFrames[] = {85, 118, 166, 195};

// Presses are timed between captures: Cross at 161 shows in the one at 166, and Triangle at 175
// has 20 frames to take effect before 195.
constexpr ScriptedPress kJoinAndReturn[] = {{134, kGameUp}, {161, kGameCross}, {175, kGameTriangle}};
constexpr ScriptedPress kCombatRules[] = {{134, kGameCross}, {161, kGameSquare}, {175, kGameDown}, {191, kGameDown}};

void pressHomeAction()
{
    // Without the variable nothing is pressed, and the null check must come before the comparison.
    // An unknown name presses nothing either.
    const char *wanted = Port_GetEnv("KLX_TAG_HOME_ACTION");
    for (const auto &[name, button] : kHomeActions) {
        if (wanted && name == wanted)
            ScriptedPad_Press(button);
    }
}

void captureMenu(i32 frame)
{
    const bool joins = Port_GetEnv("KLX_TAG_JOINT_MENU_TEST");
    if (frame == kActionFrame)
        pressHomeAction();
    if (joins)
        ScriptedPad_Play(kJoinAndReturn, frame);
    else if (Port_GetEnv("KLX_TAG_CAPTURE_COMBAT"))
        ScriptedPad_Play(kCombatRules, frame);
    if (std::ranges::find(kCaptureFrames, frame) == std::end(kCaptureFrames))
        return;
    Port_TagUiCapture(frame);
    // The last capture, at 195, is the one that tells whether Triangle led back from the join
    // screen.
    if (joins && frame == kCaptureFrames[3])
        std::fprintf(stderr, "tag menu: join returned=%d section=%d row=%d\n", sQv->screen == kHubTag, sQv->section,
                     sQv->tagRow);
    else
        std::fprintf(stderr, "tag menu: section=%d row=%d\n", sQv->section, sQv->tagRow);
}

} // namespace

// Must run before the first HubTagTest_Play, as the scripted presses count on the row set here.
void HubTagTest_Prepare()
{
    constexpr i32 kVideoTeams = 2;
    if (Port_GetTestEnv("KLX_TAG_VIDEO_TEST"))
        HubTest_SetTeams(kVideoTeams);
    if (Port_GetTestEnv("KLX_TAG_MENU_CAPTURE") && Port_GetEnv("KLX_TAG_CAPTURE_COMBAT"))
        sQv->tagRow = kLocalFightersRow;
}

void HubTagTest_Play()
{
    if (Port_GetTestEnv("KLX_TAG_VIDEO_TEST"))
        playVideo();
    if (Port_GetTestEnv("KLX_TAG_MENU_CAPTURE"))
        captureMenu(sQv->frame);
    // Start is pressed only on the local section of the tag screen, so the presses stop once the
    // battle leaves it.
    const bool isLocal = sQv->section == kSectionLocal && sQv->screen == kHubTag;
    if (isLocal && Port_GetTestEnv("KLX_TAG_OFFLINE_TEST") && HubTest_IsPressFrame())
        ScriptedPad_Press(kGameStart);
}
