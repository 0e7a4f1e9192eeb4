// The setup's pages as a player works them by keyboard, drawn but not shown, and once the whole program.
#include "platform/clock.h"
#include "platform/file.h"
#include "setup/install/disc_image.h"
#include "setup/install/installed.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/run.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"
#include "tests/gs/screen.h"
#include "tests/places.h"
#include "tests/platform/threads.h"
#include "tests/setup/release_folder.h"
#include "tests/speech/heard.h"

#include <gmock/gmock.h>
#include <gtest/gtest.h>

#include <imgui_internal.h>

namespace {

using testing::EndsWith;
using testing::HasSubstr;
using testing::StartsWith;

constexpr u64 kSecond = 1000 * kNsPerMs;

// Works the pages without a window or a renderer. A test puts input into ImGui, has frames() build
// the pages, and then reads what was spoken with hear(), which gives only what is new since the
// last call. What the pages know lies in the globals gSetup and gRun, so a test can also set or
// read it there.
class SetupWindow : public testing::Test, protected SpeechLog {
protected:
    SetupWindow()
    {
        ImGui::CreateContext();
        ImGuiIO &io = ImGui::GetIO();
        // Keeps ImGui from reading or writing its layout file, which would carry positions from
        // one run to the next.
        io.IniFilename = nullptr;
        io.DisplaySize = {820, 720};
        io.ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard;
        // Promises ImGui a renderer that makes textures when asked. There is none, so frames() has
        // to answer those requests.
        io.BackendFlags |= ImGuiBackendFlags_RendererHasTextures;
        style();
        gSetup.uiLanguage = kEnglish;
        gSetup.folder = {release.root(), true};
        Setup_ShowPage(kChoicePage);
        frames();
    }
    ~SetupWindow() override { Run_Close(); }

    static void frames(i32 count = 4)
    {
        // The run is followed before the pages are built, so that a frame already shows what the
        // run has just reported. Marking the textures as done takes the renderer's place.
        for (i32 i = 0; i < count; i++) {
            Run_Follow();
            Pages_Build();
            for (ImTextureData *texture : ImGui::GetPlatformIO().Textures)
                texture->SetStatus(ImTextureStatus_OK);
        }
    }

    static void press(ImGuiKey key, i32 times = 1)
    {
        Clock_Forward(kSecond); // the player has to see or hear the page first
        // Even turns press the key and odd ones let it go, so two presses are down, up, down, up.
        // The frames between them let ImGui see each change by itself.
        for (i32 i = 0; i < 2 * times; i++) {
            ImGui::GetIO().AddKeyEvent(key, i % 2 == 0);
            frames(2);
        }
    }

    static void waitForRun()
    {
        // The frame has to be built inside the condition, since the run's end is noticed only
        // while frames go by. The frames after it let the new page be built and spoken.
        comesTrue([] {
            frames(1);
            return gSetup.page != kProgressPage;
        });
        frames();
    }

    // The programs of a disc, which are all that the setup looks at when it asks what is installed.
    void installPrograms(const char *image) const
    {
        Iso iso(image);
        for (const char *file : {"SLUS_582.13", "BIN/QXRP.BIN", "BIN/QXR4.BIN"})
            release.folder.write(std::string("gamedata/disc/") + file, iso.read(*iso.find(file)));
        // The page is opened anew after the files are written, so that it takes notice of them.
        Setup_ShowPage(kChoicePage);
        frames();
    }

    ReleaseFolder release;
};

TEST_F(SetupWindow, TellsWhatStoppedIt)
{
    EXPECT_EQ(hear(), "KLEXANE. Installation\n+ Installer language, English, combo box\n");
    // Both files are dropped before a frame is built, so they are told in one go, and the second
    // has taken the first one's place.
    ChoicePage_Drop(release.folder.write("text.iso", "no image"));
    ChoicePage_Drop(kEnglishDisc);
    EXPECT_EQ(gSetup.image, std::string(kEnglishDisc));
    frames();
    EXPECT_EQ(hear(), "+ Disc image: text.iso. Disc image: en.iso\n");

    press(ImGuiKey_DownArrow, 6);
    press(ImGuiKey_RightArrow);
    EXPECT_THAT(hear(), EndsWith("Install, button\n"));
    // The image is a real one but not of the language that is chosen, so the run begins and stops
    // with that reason.
    press(ImGuiKey_Enter);
    waitForRun();
    EXPECT_THAT(hear(), EndsWith("Installation stopped. The ISO does not match the selected language. Choose the "
                                 "matching Spanish or English ISO.\n+ Back, button\n"));
    press(ImGuiKey_Enter);
    EXPECT_EQ(gSetup.page, kChoicePage);
}

// "Cancel" comes where "Install" was, and "Play" where "Cancel" was.
TEST_F(SetupWindow, ADoubleClickPressesOnce)
{
    reset_rows();
    Setup_ShowPage(kProgressPage);
    gSetup.pageOpened += 60 * kSecond; // it stays new, however busy the machine is
    frames();
    // press() moves the clock on by one second, but the page counts as opened 60 seconds ahead, so
    // the key must do nothing.
    press(ImGuiKey_Enter);
    EXPECT_EQ(gRun.error, "");

    ImGui::GetIO().AddMousePosEvent(720, 680);
    const auto click = [] {
        for (const bool isDown : {true, false}) {
            ImGui::GetIO().AddMouseButtonEvent(ImGuiMouseButton_Left, isDown);
            frames(1);
        }
    };
    click();
    EXPECT_EQ(gRun.error, "");
    ImGui::GetIO().AddMouseButtonEvent(ImGuiMouseButton_Left, true);
    frames(1);
    // The clock is now about a second past the opening, so the page is no longer new. The button
    // went down while it was, and letting it go must not count as a click. Only the whole click
    // after it cancels.
    Clock_Forward(60 * kSecond);
    ImGui::GetIO().AddMouseButtonEvent(ImGuiMouseButton_Left, false);
    frames(1);
    EXPECT_EQ(gRun.error, "") << "held while the page became old";
    click();
    EXPECT_EQ(gRun.error, "INSTALL_CANCELLED");
}

TEST_F(SetupWindow, PlaysWhatIsInstalled)
{
    // The game is a shell script here, which notes its folder and its environment. It renames the
    // file only when both are in it, so that the test, which waits for the new name, can't read
    // half of it.
    release.writeGame("pwd > started; env >> started; mv started played");
    installPrograms(kSpanishDisc);
    ASSERT_TRUE(Installed_Mark(release.root() + "gamedata/", kSpanishEdition));
    // Set for the setup itself, to show below that the game doesn't inherit it.
    setenv("KLW_DEMO", "1", 1);
    start_install();
    waitForRun();
    EXPECT_THAT(hear(), EndsWith("KLX is ready. Spanish installed.\n+ Play, button\n"));
    press(ImGuiKey_Enter);
    EXPECT_TRUE(gSetup.isQuitting) << gRun.error;
    // The setup quits without waiting for the game, so the file may come a little later.
    comesTrue([&] { return release.folder.has("played"); });
    const std::string played = release.folder.read("played");
    EXPECT_THAT(played, StartsWith(release.folder.path().string() + "\n"));
    EXPECT_THAT(played, HasSubstr("KLW_GS=gpu\n"));
    EXPECT_THAT(played, testing::Not(HasSubstr("KLW_DEMO")));
}

TEST_F(SetupWindow, SaysWhenTheGameDoesNotStart)
{
    installPrograms(kSpanishDisc);
    start_install();
    waitForRun();
    // The program goes only after the run has ended well, so that it is the start that fails. The
    // reason given by the system must reach the player.
    std::filesystem::remove(release.folder / "Klexane");
    press(ImGuiKey_Enter);
    EXPECT_FALSE(gSetup.isQuitting);
    EXPECT_EQ(gSetup.page, kStoppedPage);
    EXPECT_EQ(gRun.error, "Could not start KLX: No such file or directory");
    hear();
    frames();
    press(ImGuiKey_LeftArrow);
    press(ImGuiKey_Enter);
    EXPECT_THAT(hear(), EndsWith("View log, button\n+ " + gRun.error + "\n"));
}

// Nothing can be installed from a file that isn't there, or without a file where nothing is installed.
TEST_F(SetupWindow, InstallsOnlyWhatCanBegin)
{
    // Tells whether the keyboard can reach the Install button. ImGui gives no focus to a disabled
    // item, so the focused item's ID is compared with the one that the label has within the
    // setup's window. The presses upwards bring the focus back to the top, where the next call has
    // to begin.
    const auto canInstall = [] {
        press(ImGuiKey_DownArrow, 8);
        press(ImGuiKey_RightArrow);
        const ImGuiWindow *window = ImGui::FindWindowByName("###setup");
        const bool isThere = ImGui::GetCurrentContext()->NavId == ImHashStr("Install", 0, window->ID);
        press(ImGuiKey_UpArrow, 9);
        return isThere;
    };
    EXPECT_FALSE(canInstall());
    // A folder does exist, but it is no file to install from.
    ChoicePage_Drop(release.root());
    frames();
    EXPECT_THAT(hear(), HasSubstr("That file could not be found."));
    EXPECT_FALSE(canInstall());
    // An empty file is enough here, as its content is judged only when the run begins. The byte F3
    // is not valid UTF-8 in this name, and such a path must work too.
    for (const std::string &image : {release.folder.write("jap\xF3n.iso", ""), std::string(kSpanishDisc)}) {
        ChoicePage_Drop(image);
        EXPECT_TRUE(canInstall()) << image;
    }

    *gSetup.image = 0;
    // Leaves the choice page, so that installPrograms() opens it afresh and its title is spoken
    // again. What this page says is thrown away.
    Setup_ShowPage(kStoppedPage);
    frames();
    hear();
    installPrograms(kSpanishDisc);
    EXPECT_THAT(hear(), StartsWith("KLEXANE. Installation\n+ Your existing installation will be used.\n+ "));
    EXPECT_TRUE(canInstall());
    // Programs from the Spanish disc serve for Spanish and for both languages, but not for English
    // alone.
    gSetup.languages = kInstallEnglish;
    EXPECT_FALSE(canInstall());
    gSetup.languages = kInstallBoth;
    EXPECT_TRUE(canInstall());

    installPrograms(kEnglishDisc);
    gSetup.languages = kInstallEnglish;
    EXPECT_TRUE(canInstall()) << "its test can be repeated";
}

TEST_F(SetupWindow, TheLongestTextsFit)
{
    // The further option and the message about a missing file make the page as full as it gets
    // here.
    gSetup.installsPortuguese = true;
    ChoicePage_Drop("/none");
    for (const ImVec2 &size : {ImVec2(820, 720), ImVec2(720, 620), ImVec2(1920, 1080)}) {
        for (const i32 language : {kSpanish, kEnglish, kPortuguese}) {
            ImGui::GetIO().DisplaySize = size;
            gSetup.uiLanguage = language;
            // ImGui works out how far a window can scroll from the content of earlier frames, so
            // some have to pass after a change of size or language. A sum of zero then means that
            // nothing sticks out.
            frames();
            for (const ImGuiWindow *window : ImGui::GetCurrentContext()->Windows)
                EXPECT_EQ(window->ScrollMax.x + window->ScrollMax.y, 0) << size.x << " " << language;
        }
    }
}

TEST_F(SetupWindow, ATypedPathIsJudgedWhenItIsWhole)
{
    press(ImGuiKey_DownArrow, 4);
    hear();
    // While the path is being typed it is stored but not judged. The second path is wrong in the
    // same way, and the same message must be spoken again.
    for (const char *path : {"/none", "/neither"}) {
        press(ImGuiKey_Enter);
        ImGui::GetIO().AddInputCharactersUTF8(path);
        frames();
        EXPECT_EQ(gSetup.image, std::string(path));
        EXPECT_THAT(hear(), EndsWith("text field, editing\n"));
        press(ImGuiKey_Enter);
        EXPECT_EQ(hear(), "text field\n+ That file could not be found.\n");
    }
    press(ImGuiKey_Enter);
    ImGui::GetIO().AddInputCharactersUTF8("/something");
    frames();
    // The file is dropped while the field is still being edited. The Enter that ends the editing
    // must not put the typed text back over it.
    ChoicePage_Drop(kSpanishDisc);
    frames();
    press(ImGuiKey_Enter);
    EXPECT_EQ(gSetup.image, std::string(kSpanishDisc));
}

// The game's fight, for one, goes on after it.
TEST_F(SetupWindow, TellsThatItWasCancelled)
{
    reset_rows();
    Setup_ShowPage(kProgressPage);
    frames();
    EXPECT_THAT(hear(), EndsWith("Cancel, button\n"));
    // Unlike in ADoubleClickPressesOnce, the page's opening is left as it was, so the second that
    // press() lets pass is enough for the key to count.
    press(ImGuiKey_Enter);
    EXPECT_EQ(hear(), "button, unavailable\n");
}

// From the sources, a script does the work.
TEST_F(SetupWindow, FollowsAScript)
{
    gSetup.folder.isRelease = false;
    ChoicePage_Drop(kSpanishDisc);
    ChoicePage_Drop(kEnglishDisc);
    // The script gives its own arguments back as the step's name, which shows how it was called.
    // Its first line ends as on Windows and its last has no end at all, and both must be
    // understood.
    release.folder.write("install.py", "import sys\nprint('@step 1 1', *sys.argv[1:], end='\\r\\n')\n"
                                       "print('@done /bin/true', end='')\n");
    start_install();
    waitForRun();
    EXPECT_EQ(gSetup.page, kDonePage) << gRun.error;
    EXPECT_EQ(gRun.rows[0].name, std::string("--machine --iso ") + kSpanishDisc + " --eu-iso " + kEnglishDisc);
    EXPECT_EQ(gRun.rows[0].state, kStepFailed); // it never said how the step ended

    // It ends without a closing line, which has to count as a failure even though the script
    // itself ran through.
    release.folder.write("install.py", "print('nothing')");
    start_install();
    waitForRun();
    EXPECT_EQ(gSetup.page, kStoppedPage);
    EXPECT_THAT(gRun.error, StartsWith("The setup script stopped unexpectedly."));
}

// In a folder that was made for Windows, players may start it from a folder within.
TEST(SetupProgram, FindsTheGameAboveIt)
{
    const TestFolder folder;
    folder.link(kGame + "-setup", "tools/linux/Klexane-setup");
    folder.write("Klexane.exe", "");
    folder.write("Klexane.dat", "");
    // The text file is no disc image, so the run fails, but its log must lie in the game's folder,
    // two levels above the program.
    const ProgramStart start = {.program = folder / "tools/linux/Klexane-setup",
                                .arguments = {"--install", folder.write("text.iso", "no image")}};
    EXPECT_EQ(runProgram(start).exitCode, 1);
    EXPECT_TRUE(folder.has("qvo/setup/install.log"));
    folder.write("tools/install.py", "");
    EXPECT_EQ(runProgram(start).exitCode, 2); // the sources come first
}

// A player starts it from his desktop. What he has set for the game's speech holds all the same.
TEST(SetupProgram, ShowsItsWindowWithEachRenderer)
{
    // Comes first, as DISPLAY is read below and handed to the program.
    TestScreen_Open();
    const ReleaseFolder release;
    const TestFolder &folder = release.folder;
    folder.write("klw_settings.txt", "a11y_log=1\n");
    for (const char *renderer : {"gpu", "gl"}) {
        // The program is started through env because a variable can be taken away only there.
        // Without KLW_SETTINGS the settings file in the release's folder is the one that counts.
        const ProgramRun run = runProgram({.program = "/usr/bin/env",
                                           .environment = {{"DISPLAY", std::getenv("DISPLAY")},
                                                           {"SDL_VIDEO_DRIVER", "x11"}, // others complain
                                                           {"KLW_GPU_API", renderer},
                                                           {"KLX_RENDER_TEST", "1"},
                                                           {"KLX_SETUP_UI_LANGUAGE", "pt-BR"},
                                                           {"KLX_SETUP_PROGRESS_PREVIEW", "50"},
                                                           {"KLW_SETUP_SHOT", folder / renderer},
                                                           {"KLW_SETUP_QUIT", "1"}},
                                           .arguments = {"--unset=KLW_SETTINGS", folder / "Klexane-setup"}});
        EXPECT_EQ(run.exitCode, 0);
        EXPECT_EQ(run.errors, "");
        EXPECT_THAT(folder.read("a11y_log.txt"), HasSubstr("Instalando KLX.\n"));
    }
    const std::string gpu = folder.read("gpu_0.ppm"), gl = folder.read("gl_gl.ppm");
    EXPECT_THAT(gpu, StartsWith("P6\n820 720\n255\n"));
    // The progress bar's left half is orange.
    const std::size_t bar = gpu.size() - 3 * 820 * (720 - 250) + 3 * 100;
    // The offset is counted back from the end, so the header's length doesn't matter: 720 - 250 =
    // 470 rows of 3 * 820 bytes, then 3 * 100 on, is column 100 of row 250. It is worked out from
    // the first picture, so the second must have the same layout.
    for (const std::string &picture : {gpu, gl})
        EXPECT_EQ(picture.substr(bar, 3), "\xF5\x8C\x21");
}

} // namespace
