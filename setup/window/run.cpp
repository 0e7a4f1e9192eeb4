#include "setup/window/run.h"

#include "platform/clock.h"
#include "platform/process.h"
#include "setup/install/texture_pack.h"
#include "setup/window/launcher.h"
#include "setup/window/state.h"
#include "setup/window/steps.h"

#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

namespace {

bool sNative; // the installer runs
std::unique_ptr<ChildProcess> sProc;
std::string sLine; // what the script has begun to write

std::vector<std::string> script_arguments()
{
    std::vector<std::string> arguments = {"python3", gSetup.folder.root + "install.py", "--machine", "--iso",
                                          gSetup.image};
    if (*gSetup.secondImage)
        arguments.insert(arguments.end(), {"--eu-iso", gSetup.secondImage});
    if (const char *more = std::getenv("KLW_SETUP_ARGS"))
        arguments.emplace_back(more);
    return arguments;
}

void start_script()
{
    sLine.clear();
    sProc = std::make_unique<ChildProcess>();
    if (const i32 error = sProc->start({.arguments = script_arguments(), .folder = gSetup.folder.root})) {
        sProc.reset();
        gRun.error = std::string("Could not start python3: ") + std::strerror(error) +
                     "\nPython 3 has to be installed to set the game up.";
        show_page(kStoppedPage);
        return;
    }
    show_page(kProgressPage);
}

void finish(bool isDone, const char *unexplained)
{
    for (StepRow &row : gRun.rows) {
        if (row.state == kStepRunning)
            row.state = kStepFailed;
    }
    if (isDone) {
        show_page(kDonePage);
        if (gSetup.updatesTextures)
            play_game();
        return;
    }
    if (gRun.error.empty())
        gRun.error = unexplained;
    show_page(kStoppedPage);
}

void follow_installer()
{
    const bool isRunning = Native_Running(); // before the lines, so that none gets lost
    for (std::string line; Native_Poll(&line);)
        event(line);
    if (isRunning)
        return;
    sNative = false;
    finish(!gRun.launcher.empty(), "La instalación se detuvo. Revisa el registro para ver el motivo.");
}

void follow_script()
{
    const std::optional<i32> exitCode = sProc->exitCode();
    std::string output;
    sProc->wait(0, &output);
    for (const char letter : output) {
        if (letter == '\n')
            event(std::exchange(sLine, {}));
        else if (letter != '\r')
            sLine += letter;
    }
    if (!exitCode)
        return;
    event(std::exchange(sLine, {}));
    sProc.reset();
    finish(*exitCode == 0 && !gRun.launcher.empty(),
           "The setup script stopped unexpectedly. The details are in install.log.");
}

} // namespace

void reset_rows()
{
    gRun = {};
    std::vector<const char *> names = {"Disc image", "Game data", "Native data tables", "Self-test"};
    if (!gSetup.folder.isRelease)
        names = {"Requirements", "Imagen ISO", "Datos del juego", "Executable data", "Build", "Prueba del juego"};
    if (*gSetup.secondImage)
        names.insert(names.end() - 1, "European languages");
    if (gSetup.folder.isRelease) {
        if (gSetup.languages == kInstallBoth || gSetup.installsPortuguese)
            names.insert(names.end(), {"Language package", "Self-test"});
        if (gSetup.installsTextures)
            names.push_back("Texture pack");
        if (gSetup.installsPortuguese)
            names.push_back("Portuguese (Brazil) language pack");
    }
    for (const char *name : names)
        gRun.rows.push_back({.name = name});
}

void start_install()
{
    reset_rows();
    gRun.start = Clock_Now();
    if (!gSetup.folder.isRelease) {
        start_script();
        return;
    }
    sNative = true;
    Native_Start({.root = gSetup.folder.root,
                  .image = gSetup.image,
                  .languages = gSetup.languages,
                  .textures = gSetup.installsTextures ? kDownload : "",
                  .portuguese = gSetup.installsPortuguese ? kDownload : ""});
    show_page(kProgressPage);
}

void start_texture_update()
{
    gRun = {};
    gRun.rows = {{.name = "Texture pack"}};
    gRun.start = Clock_Now();
    gSetup.installsTextures = true;
    sNative = true;
    Native_StartTextures(gSetup.folder.root);
    show_page(kProgressPage);
}

void Run_Follow()
{
    if (sNative)
        follow_installer();
    else if (sProc)
        follow_script();
}

void Run_Cancel()
{
    Native_Cancel();
    if (sProc)
        sProc->askToEnd();
    gRun.error = "INSTALL_CANCELLED";
}

void Run_Close()
{
    if (sProc) {
        sProc->askToEnd();
        sProc.release(); // its end would be forced; it may take its time to clean up
    }
    Native_Join();
}

bool Run_IsOver()
{
    return !sNative && !sProc;
}
