/*
 * Runs the setup's window from the start of SDL to its end. Window_Run opens the window, finds the
 * game's folder, takes in arguments, environment and test wishes, and then repeats frames until
 * the player quits or the renderer says to stop. The order of these preparations matters:
 * arguments and images need the folder that findGame stores in gSetup, and later sources replace
 * what earlier ones chose. Each frame takes events, follows the run, builds the pages and draws
 * them.
 */
#include "setup/window/window.h"

#include "core/environment.h"
#include "core/files/png.h"
#include "platform/clock.h"
#include "platform/file.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/renderer.h"
#include "setup/window/run.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"
#include "speech/speech.h"
#include "ui/accessibility.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <imgui_impl_sdl3.h>
#include <stb_image.h>
#include <string_view>

namespace {

void setIcon(const std::string &path)
{
    constexpr u32 kLongestSide = 1024;
    const std::optional<std::string> file = File_ReadWhole(path.c_str());
    // Asked with the packed bytes, so a picture that is turned down is never decoded. The icon is
    // optional, and a failure only leaves the window without it.
    if (!file || !Png_Fits(file->data(), file->size(), kLongestSide))
        return;
    int width, height, channels;
    // The closing 4 asks for four channels whatever the file has; the RGBA format and the row
    // length of width * 4 below depend on it.
    stbi_uc *pixels = stbi_load_from_memory(reinterpret_cast<const stbi_uc *>(file->data()),
                                            static_cast<int>(file->size()), &width, &height, &channels, 4);
    if (!pixels)
        return;
    SDL_Surface *picture = SDL_CreateSurfaceFrom(width, height, SDL_PIXELFORMAT_RGBA32, pixels, width * 4);
    SDL_SetWindowIcon(Renderer_Window(), picture);
    // The surface only borrows the pixels, so it goes before they are freed.
    SDL_DestroySurface(picture);
    stbi_image_free(pixels);
}

// What the player has chosen for the game, above all speech, holds for the setup, too, from wherever it was started.
void findGame()
{
    gSetup.folder = find_root();
    const std::string &root = gSetup.folder.root;
    if (root.empty())
        return;
    // The false leaves a value alone that the environment has already.
    setenv("KLW_SETTINGS", (root + "klw_settings.txt").c_str(), false);
    setIcon(root + "fonts/icon_game.png");
    // This also fills gSetup.installed, which is read next, so the folder has to be stored before
    // it.
    Setup_ShowPage(kChoicePage);
    const auto &installed = gSetup.installed;
    // English alone selects English, and both languages select both; otherwise the default,
    // Spanish, stays.
    if (gSetup.folder.isRelease && installed.english)
        gSetup.languages = installed.spanish ? kInstallBoth : kInstallEnglish;
}

void takeArguments(i32 count, char **arguments)
{
    if (count < 2)
        return;
    if (!gSetup.folder.isRelease || arguments[1] != std::string_view("--update-textures")) {
        copyPath(gSetup.image, arguments[1]);
        return;
    }
    gSetup.updatesTextures = true;
    // The condition leaves room for a value behind the option, and ++i steps over that value. A
    // number out of range becomes the nearest language.
    for (i32 i = 2; i + 1 < count; i++) {
        if (arguments[i] == std::string_view("--ui-language"))
            gSetup.uiLanguage = std::clamp(std::atoi(arguments[++i]), kSpanish, kPortuguese);
    }
    start_texture_update();
}

void takeImages()
{
    // Taken before the first image, because start_install below already reads it.
    if (const char *second = Port_GetEnv("KLW_SETUP_EU_ISO"))
        copyPath(gSetup.secondImage, second);
    const char *image = Port_GetEnv("KLW_SETUP_ISO");
    if (!image)
        return;
    copyPath(gSetup.image, image);
    // With a known folder and an existing file the installation starts at once; otherwise the path
    // is only filled in.
    if (!gSetup.folder.root.empty() && File_Exists(image))
        start_install();
}

// A made-up run.
void previewProgress(i32 percent)
{
    percent = std::clamp(percent, 0, 100);
    gSetup.folder.isRelease = true;
    reset_rows();
    gRun.start = Clock_Now();
    Setup_ShowPage(kProgressPage);
    char progress[96];
    // For 50 this says 2000000000 of 4000000000 bytes and 12500 of 25000 files. The LL is needed,
    // since the product for 100 doesn't fit into 32 signed bits.
    std::snprintf(progress, sizeof(progress), "@progress %lld 4000000000 %d 25000", percent * 40'000'000LL,
                  percent * 250);
    // The lines go the same way as an installer's. Nothing is started here, so Run_Follow has no
    // end to report for them.
    for (const char *line : {"@step 1 4 Disc image", "@ok verified", "@step 2 4 Game data", "@activity extract",
                             static_cast<const char *>(progress)})
        Steps_Take(line);
}

void takeTestWishes()
{
    if (const char *language = Port_GetTestEnv("KLX_SETUP_UI_LANGUAGE")) {
        const std::string_view code = language;
        gSetup.uiLanguage = code == "pt" || code == "pt-BR" ? kPortuguese : code == "en" ? kEnglish : kSpanish;
    }
    if (const char *wish = Port_GetTestEnv("KLX_SETUP_UI_PTBR"); wish && std::atoi(wish)) {
        gSetup.installsPortuguese = true;
        gSetup.languages = kInstallEnglish;
    }
    // Read after the Portuguese wish, whose language it replaces.
    if (const char *languages = Port_GetTestEnv("KLX_SETUP_UI_MASK"))
        gSetup.languages = std::atoi(languages);
    if (const char *percent = Port_GetTestEnv("KLX_SETUP_PROGRESS_PREVIEW"))
        previewProgress(std::atoi(percent));
}

void takeEvents()
{
    for (SDL_Event event; SDL_PollEvent(&event);) {
        ImGui_ImplSDL3_ProcessEvent(&event);
        PortA11y_Event(&event);
        // Quitting only sets a flag, so the frame is still finished before runFrames looks at it.
        // A file dropped on another page than the choice page is ignored.
        if (event.type == SDL_EVENT_QUIT || event.type == SDL_EVENT_WINDOW_CLOSE_REQUESTED)
            gSetup.isQuitting = true;
        else if (event.type == SDL_EVENT_DROP_FILE && gSetup.page == kChoicePage)
            ChoicePage_Drop(event.drop.data);
    }
    ChoicePage_TakeChosen();
}

bool frame()
{
    PortA11y_Begin();
    takeEvents();
    // Comes before the pages are built, so that a change of page by the run shows in this frame.
    Run_Follow();
    Renderer_NewFrame();
    Pages_Build();
    return Renderer_Draw();
}

// Not every screen makes the program wait for it, and the installer needs the processor more.
void runFrames()
{
    constexpr u64 kFrame = 1'000'000'000 / 60;
    u64 next = Clock_Now();
    while (!gSetup.isQuitting && frame()) {
        // Frames are due at even distances from each other, which absorbs small delays. After a
        // long one the clock's time is larger and wins, so missed frames aren't made up in a
        // burst.
        next = std::max(next + kFrame, Clock_Now());
        Clock_SleepUntil(next);
    }
}

} // namespace

i32 Window_Run(i32 argc, char **argv)
{
    if (!SDL_Init(SDL_INIT_VIDEO)) {
        std::fprintf(stderr, "Klexane-setup: %s\n", SDL_GetError());
        return 1;
    }
    IMGUI_CHECKVERSION();
    ImGui::CreateContext();
    // Null keeps ImGui from writing a settings file of its own.
    ImGui::GetIO().IniFilename = nullptr;
    ImGui::GetIO().ConfigFlags |= ImGuiConfigFlags_NavEnableKeyboard;
    style();
    if (!Renderer_Open())
        return 1;
    SDL_SetWindowMinimumSize(Renderer_Window(), 720, 620);
    findGame();
    takeArguments(argc, argv);
    takeImages();
    takeTestWishes();
    runFrames();

    SDL_HideWindow(Renderer_Window()); // the installer may take a while to end
    // The end goes in reverse: first the run, then the renderer while ImGui's context still
    // exists, then the context, and SDL last.
    Run_Close();
    Renderer_Close();
    ImGui::DestroyContext();
    SDL_Quit();
    return 0;
}
