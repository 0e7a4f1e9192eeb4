#include "setup/window/launcher.h"

#include "platform/process.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"

#include <cstring>

void play_game()
{
    ProcessSetup game = {.arguments = {gRun.launcher}, .folder = gSetup.folder.root, .variables = {{"KLW_GS", "gpu"}}};
    // What was meant for the setup or its tests must not follow the player into the game.
    for (const char *name : {"KLW_DEMO", "KLW_REPLAY", "KLW_DATA", "KLW_SETTINGS", "KLW_SAVES", "KLW_PAD_PLAY",
                             "KLW_PAD_REC", "KLW_NET_SESSION", "KLW_NET_HOST", "KLW_NET_JOIN", "KLW_LOBBY",
                             "KLW_NET_SCRIPT", "KLX_TEST_MODE", "KLX_TEST_TECH", "KLX_RENDER_TEST"})
        game.variables[name] = std::nullopt;
    if (gSetup.updatesTextures)
        game.variables["KLX_TEXTURE_UPDATE_SKIP"] = "1"; // else it would start the setup again
    if (const i32 error = Process_StartAlone(game)) {
        char text[512];
        std::snprintf(text, sizeof(text), Setup_Text("Could not start KLX: %s"), std::strerror(error));
        gRun.error = text;
        Setup_ShowPage(kStoppedPage);
        return;
    }
    gSetup.isQuitting = true;
}
