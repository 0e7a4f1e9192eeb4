/*
 * Drives the overlay's windows one picture at a time and checks what is left in the globals, in
 * ImGui's own state, in the speech log or on stderr. The tests set globals such as gPortMenuMode,
 * gUpdater.state or sMode by hand, send keys, clicks or pad buttons, and call frame() so that the
 * windows can react. Since a reaction may take more than one picture, many steps draw two or more
 * before they look. Time limits are crossed by moving the clock forward, not by waiting.
 */
#include "core/game_thread.h"
#include "core/settings.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "menus/quit_question.h"
#include "net/match/match.h"
#include "net/session.h"
#include "online/update/updater.h"
#include "platform/clock.h"
#include "sys/dma.h"
#include "sys/heap.h"
#include "tests/platform/threads.h"
#include "tests/speech/heard.h"
#include "tests/ui/overlay.h"
#include "ui/overlay.h"
#include "ui/windows/microphone.h"
#include "ui/windows/net/window.h"
#include "ui/windows/tag_menu.h"
#include "ui/windows/updates.h"

#include <cstdlib>

namespace {

class OverlayWindows : public Overlay {
protected:
    // ImGui knows a window by name only once it has been drawn, so this needs the frames of
    // openNet() before it; earlier the lookup gives null.
    static ImGuiID netWindow() { return ImGui::FindWindowByName("Zephra Net Battle")->ID; }

    static void openNet(const std::string &page)
    {
        gPortNetMenuRequest = 1;
        frame();
        frame();
        // The page's item sits under a pushed "net" ID, so its seed is "net" hashed with the
        // window's ID and not the window's ID itself.
        use(page, ImHashStr("net", 0, netWindow()));
    }
};

TEST_F(OverlayWindows, TheOnlineWindowCanBeReadAndLeftInEveryLanguage)
{
    // The window and its pages are looked up by the same English names in each language, so their
    // IDs must not change with the texts shown.
    for (i32 language = 0; language < 3; language++) {
        F1_LanguageSet(language);
        for (const char *page : {"Host", "Join", "Quick match"}) {
            openNet(page);
            EXPECT_TRUE(gUi.isOpen && gUi.isNet) << page;
            EXPECT_TRUE(gPortOverlayOpen);
            press(SDL_SCANCODE_ESCAPE);
            EXPECT_FALSE(gUi.isOpen) << page;
        }
    }
    openNet("Host");
    // Here the way out is the window's own item instead of Escape. It lies directly under the
    // window's ID, without "net" in between.
    use("Back", netWindow());
    EXPECT_FALSE(gUi.isOpen);
    EXPECT_FALSE(gPortOverlayOpen);
}

TEST_F(OverlayWindows, TheGameThreadSearchesForThePlayer)
{
    for (const char *server : {"KLW_STUN_FIRST", "KLW_STUN_SECOND", "KLW_STUN_OTHER"})
        setenv(server, "127.0.0.1:9", 1); // nobody
    // One turn of the game thread: its work, the lobby's step, then a picture drawn after both.
    const auto blank = [] {
        GameThread_Work();
        Port_LobbyAuto();
        frame();
    };
    openNet("Quick match");
    use("Search for a match", netWindow());
    // Using the item starts nothing yet. The search stays idle until blank() has run the game
    // thread's part.
    EXPECT_EQ(Port_LobbyPoll(), kSearchIdle);
    gNetWindow.failure = kSearchRefused; // the last word on an earlier search
    blank();
    EXPECT_EQ(Port_LobbyPoll(), kSearchSearching);
    EXPECT_EQ(gNetWindow.search, kSearchSearching);
    // A new search has to wipe the refusal planted above, or the window would go on showing it.
    EXPECT_EQ(gNetWindow.failure, 0);
    press(SDL_SCANCODE_ESCAPE);
    blank();
    EXPECT_EQ(Port_LobbyPoll(), kSearchIdle) << "else a rival could be found whom nobody answers";
}

TEST_F(OverlayWindows, UpdatesWaitForAnOrdinaryMenu)
{
    Heap_Init();
    Dma_InitBuffers();
    struct Page {
        i32 menus, page;
        bool allows;
    };
    // Menu mode and page must both agree: kPageTraining is allowed with menu mode 1 and refused
    // with 0.
    for (const Page &page : {Page{1, kPageMainMenu, true},
                             {1, kPageFighters, false},
                             {1, kPageTraining, true},
                             {1, kPageStill, false},
                             {1, kPageTitle, false},
                             {0, kPageTraining, false}}) {
        gPortMenuMode = page.menus;
        Port_MenuPage(page.page);
        EXPECT_EQ(Updates_AreAllowed(), page.allows) << page.page;
        Port_MenuPage(0);
    }
    // The last row has left gPortMenuMode at 0, so the update is refused and only the reason is
    // stored.
    upd_apply();
    EXPECT_STREQ(gUpdates.why, "Restart the update from an offline menu.");
}

TEST_F(OverlayWindows, AnUpdateAsksForItsRestartAlthoughF1WasBeingDragged)
{
    Heap_Init();
    Dma_InitBuffers();
    gPortMenuMode = 1;
    Port_MenuPage(kPageMainMenu);
    showTab(0);
    // What follows "###" alone makes the ID, so the window is found whatever its visible title.
    // The point 100 to the right and 5 below its corner is on the title bar, where a held button
    // starts a drag.
    const ImVec2 corner = ImGui::FindWindowByName("###settings")->Pos;
    click(true, {corner.x + 100, corner.y + 5});
    frame();
    ASSERT_TRUE(GImGui->MovingWindow);

    gUpdater.state = kUpdateReady;
    // The window closes while the button is still held; the release comes only two pictures later.
    set_open(false);
    frame();
    frame();
    click(false, corner);
    for (i32 i = 0; i < 4; i++)
        frame();
    ASSERT_TRUE(gUi.isUpdateAsked);
    const ImGuiWindow *question = ImGui::GetTopMostPopupModal();
    // A modal can be open and yet not be drawn, so being on top is not enough: it must be active
    // and not hidden.
    EXPECT_TRUE(question && question->Active && !question->Hidden);

    // Leaving the menus takes the question back, along with its popup.
    gPortMenuMode = 0;
    frame();
    EXPECT_FALSE(gUi.isUpdateAsked);
    EXPECT_FALSE(ImGui::GetTopMostPopupModal());
}

TEST_F(OverlayWindows, AnInstallThatFailedSaysWhyBeforeTheNextDownload)
{
    gUpdater.offer.version = "0.1.40";
    for (const UpdateState state : {kUpdateReady, kUpdateInstalling}) { // it may fail between two pictures
        // Each round starts as if one attempt had been made. The failure leaves the count at 1 in
        // the next picture, and only after 15'001 ms does a picture raise it to 2.
        gUpdates.attempts = 1;
        gUpdates.retryAt = 0;
        gUpdater.state = state;
        frame();
        Updater_Fail(UpdateText("The disk is full."));
        frame();
        EXPECT_EQ(gUpdates.attempts, 1) << state;
        Clock_Forward(15'001 * kNsPerMs);
        frame();
        EXPECT_EQ(gUpdates.attempts, 2);
        // The second attempt has to end before the next round overwrites the state, so this waits
        // for it without checking the result.
        comesTrue([] { return gUpdater.state == kUpdateFailed; });
    }
}

TEST_F(OverlayWindows, WhoWantedTheUpdateReadsThatItFailed)
{
    gUpdater.state = kUpdateReady;
    Heap_Init();
    Dma_InitBuffers();
    gPortMenuMode = 1;
    Port_MenuPage(kPageMainMenu);
    const auto isTold = [] {
        frame();
        frame();
        const ImGuiWindow *const notice = ImGui::FindWindowByName("##notice");
        // ImGui keeps a window's record after it is no longer drawn, so finding it proves nothing
        // without Active.
        return notice && notice->Active;
    };
    EXPECT_FALSE(isTold());
    upd_apply(); // there is no archive
    EXPECT_TRUE(comesTrue(isTold));
    // After 10'001 ms the notice has gone and does not return for the same failure.
    Clock_Forward(10'001 * kNsPerMs);
    EXPECT_FALSE(isTold()) << "once";

    gUpdater.state = kUpdateReady; // it was fetched again before he looked
    const std::string why = gUpdates.why;
    EXPECT_NE(why.find("The downloaded archive could not be read again"), std::string::npos) << why;
    upd_apply();
    EXPECT_STREQ(gUpdates.why, "");
    Port_MenuPage(0);
}

TEST_F(OverlayWindows, UpdateTextsAreFilledIn)
{
    char text[256];
    F1_LanguageSet(1);
    upd_fill(text, "Downloading update {version}: {percent}%", "0.1.40", 37);
    EXPECT_STREQ(text, "Downloading update 0.1.40: 37%");
    // With a null version the placeholder stays in the text as it is, both times.
    upd_fill(text, "{version}{version}", nullptr, 0);
    EXPECT_STREQ(text, "{version}{version}");
}

// SpeechLog is named first and so is constructed before Overlay. It is a private base, and the
// using declaration lets the tests, which are derived classes, call hear().
class HeardOverlay : SpeechLog, public Overlay {
protected:
    using SpeechLog::hear;
};

TEST_F(HeardOverlay, AsksOnceWhetherToLeaveAMatch)
{
    sMode = kHost;
    Ui_QuitAsk();
    PortQuit_Draw(1); // the game's own question has no place in a match
    ASSERT_TRUE(PortQuit_Failed());
    frame();
    frame();
    const std::string said = hear(), question = "Close the game?";
    ASSERT_NE(said.find(question), std::string::npos) << said;
    // The first and the last place found are the same, so the question was spoken exactly once.
    EXPECT_EQ(said.find(question), said.rfind(question)) << said;
}

// A game that waits for its rival has no frames of its own, in which it could ask.
TEST_F(HeardOverlay, AsksWhoWantsToCloseAGameThatWaits)
{
    attachPad();
    sMode = kHost;
    const auto ask = [] {
        press(SDL_SCANCODE_ESCAPE);
        frame();
        frame();
    };
    ask();
    // Throws away what opening the question said, so that the next hear() holds only the answer to
    // the pad.
    hear();
    button(SDL_GAMEPAD_BUTTON_DPAD_LEFT);
    frame();
    EXPECT_EQ(hear(), "Exit, 1 of 2\n");
    button(SDL_GAMEPAD_BUTTON_EAST);
    frame();
    EXPECT_FALSE(gPortOverlayOpen);
    // Escape works both ways: the first press opens the question, the second closes it.
    ask();
    EXPECT_TRUE(gPortOverlayOpen);
    ask();
    EXPECT_FALSE(gPortOverlayOpen);
    press(SDL_SCANCODE_F1);
    EXPECT_TRUE(gUi.isOpen);
}

// Both say what they show when a test asks.
class OverlaySigns : public Overlay {
protected:
    // Runs once before the first fixture object is made, so the variables are set when Overlay
    // starts.
    static void SetUpTestSuite()
    {
        for (const auto &[name, value] : {std::pair("KLX_RENDER_TEST", "1"), std::pair("KLX_TAG_PAUSE_TEST", "1"),
                                          std::pair("KLX_VOICE_ICON_TEST", "missing")})
            setenv(name, value, 1);
    }
};

TEST_F(OverlaySigns, TheTagMenuAndTheMicrophoneShowTheirState)
{
    // The icon's expected place depends on this size: y=1332 is 108 above the lower edge of 1440.
    gUiPresentX = gUiPresentY = 0;
    gUiPresentW = 2560;
    gUiPresentH = 1440;
    testing::internal::CaptureStderr();
    // The 2 given here is reported as cursor 0, the 1 given next as cursor 1.
    Port_TagMenuSet(1, 2);
    frame();
    Port_TagMenuSet(1, 1);
    frame();
    Port_TagMenuSet(0, 1);
    frame();
    const std::string said = testing::internal::GetCapturedStderr();
    EXPECT_FALSE(TagMenu_Open());
    for (const char *line : {"tag pause: open=1 cursor=0\n", "tag pause audit: overlay=1 legacy=0 cursor=0\n",
                             "tag pause audit: overlay=1 legacy=0 cursor=1\n", "tag pause: open=0 cursor=1\n",
                             "klx mic icon: state=2 x=60.0 y=1332.0 local-only=1\n"})
        EXPECT_NE(said.find(line), std::string::npos) << line << "\nin " << said;
}

} // namespace
