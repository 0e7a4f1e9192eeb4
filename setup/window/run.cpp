/*
 * Starts an installation or a texture update and follows it from frame to frame until a page can
 * show the outcome. A release folder uses the native installer, marked by sNative; a source
 * checkout uses a Python script, held in sProc. Both deliver lines to Steps_Take, which fills
 * gRun, and at their end finish chooses the page. Success needs a launcher in gRun, so each start
 * first clears gRun of what an earlier run left.
 */
#include "setup/window/run.h"

#include "platform/clock.h"
#include "platform/process.h"
#include "setup/install/texture_pack.h"
#include "setup/window/launcher.h"
#include "setup/window/state.h"
#include "setup/window/step_kinds.h"
#include "setup/window/steps.h"

#include <cstdlib>
#include <cstring>
#include <memory>
#include <utility>

namespace {

bool sNative; // the installer runs
std::unique_ptr<ChildProcess> sProc;
std::string sLine; // what the script has begun to write

std::vector<std::string> scriptArguments()
{
    std::vector<std::string> arguments = {"python3", gSetup.folder.root + "install.py", "--machine", "--iso",
                                          gSetup.image};
    if (*gSetup.secondImage)
        arguments.insert(arguments.end(), {"--eu-iso", gSetup.secondImage});
    if (const char *more = std::getenv("KLW_SETUP_ARGS"))
        arguments.emplace_back(more);
    return arguments;
}

void startScript()
{
    sLine.clear();
    sProc = std::make_unique<ChildProcess>();
    // Zero means that the script has started; another number is an error that strerror can put
    // into words. The process object is then dropped, so that Run_Follow and Run_IsOver see no
    // run.
    if (const i32 error = sProc->start({.arguments = scriptArguments(), .folder = gSetup.folder.root})) {
        sProc.reset();
        gRun.error = std::string("Could not start python3: ") + std::strerror(error) +
                     "\nPython 3 has to be installed to set the game up.";
        Setup_ShowPage(kStoppedPage);
        return;
    }
    Setup_ShowPage(kProgressPage);
}

void finish(bool isDone, const char *unexplained)
{
    // Nothing will report on a running step any more, so it counts as failed, whatever the outcome
    // of the run.
    for (StepRow &row : gRun.rows) {
        if (row.state == kStepRunning)
            row.state = kStepFailed;
    }
    if (isDone) {
        Setup_ShowPage(kDonePage);
        if (gSetup.updatesTextures)
            play_game();
        return;
    }
    // A reason that is there already, from a "@stopped" line or Run_Cancel, is more exact and
    // stays.
    if (gRun.error.empty())
        gRun.error = unexplained;
    Setup_ShowPage(kStoppedPage);
}

void followInstaller()
{
    const bool isRunning = Native_Running(); // before the lines, so that none gets lost
    for (std::string line; Native_Poll(&line);)
        Steps_Take(line);
    if (isRunning)
        return;
    sNative = false;
    finish(!gRun.launcher.empty(), "La instalación se detuvo. Revisa el registro para ver el motivo.");
}

void followScript()
{
    // Asked before the output is read. A script that ends between the two calls is noticed in the
    // next frame, after one more read, so its last lines aren't missed.
    const std::optional<i32> exitCode = sProc->exitCode();
    std::string output;
    sProc->wait(0, &output);
    // Output may stop in the middle of a line, so the beginning waits in sLine for a later frame:
    // "@ok ver" and then "ified" with its line break give one line. Carriage returns are dropped,
    // which makes both common line endings work.
    for (const char letter : output) {
        if (letter == '\n')
            Steps_Take(std::exchange(sLine, {}));
        else if (letter != '\r')
            sLine += letter;
    }
    if (!exitCode)
        return;
    // The last line may come without a line break. An empty rest changes nothing, as Steps_Take
    // wants an "@" in front.
    Steps_Take(std::exchange(sLine, {}));
    sProc.reset();
    finish(*exitCode == 0 && !gRun.launcher.empty(),
           "The setup script stopped unexpectedly. The details are in install.log.");
}

} // namespace

void reset_rows()
{
    gRun = {};
    std::vector<StepId> steps = {kDiscStep, kDataStep, kTablesStep, kTestStep};
    if (!gSetup.folder.isRelease)
        steps = {kScriptRequirements, kScriptDisc, kScriptData, kScriptTables, kScriptBuild, kScriptTest};
    // Goes in before the last step, the test: the script's six steps become seven, with this one
    // sixth.
    if (*gSetup.secondImage)
        steps.insert(steps.end() - 1, kScriptEuropean);
    if (gSetup.folder.isRelease) {
        // A language package is followed by a test of its own, so that name can appear twice. Both
        // languages and textures without Portuguese give 4 + 2 + 1 = 7 rows.
        if (gSetup.languages == kInstallBoth || gSetup.installsPortuguese)
            steps.insert(steps.end(), {kLanguageStep, kTestStep});
        if (gSetup.installsTextures)
            steps.push_back(kTextureStep);
        if (gSetup.installsPortuguese)
            steps.push_back(kPortugueseStep);
    }
    for (const StepId step : steps)
        gRun.rows.push_back({.name = kStepKinds[step].name});
}

void start_install()
{
    reset_rows();
    // Has to follow reset_rows, which clears the start time with the rest of gRun.
    gRun.start = Clock_Now();
    if (!gSetup.folder.isRelease) {
        startScript();
        return;
    }
    sNative = true;
    Native_Start({.root = gSetup.folder.root,
                  .image = gSetup.image,
                  .languages = gSetup.languages,
                  .keepsLanguage = !gSetup.choseLanguage,
                  .textures = gSetup.installsTextures ? kDownload : "",
                  .portuguese = gSetup.installsPortuguese ? kDownload : ""});
    Setup_ShowPage(kProgressPage);
}

void start_texture_update()
{
    gRun = {};
    gRun.rows = {{.name = kStepKinds[kTextureStep].name}};
    gRun.start = Clock_Now();
    gSetup.installsTextures = true;
    sNative = true;
    Native_StartTextures(gSetup.folder.root);
    Setup_ShowPage(kProgressPage);
}

void Run_Follow()
{
    if (sNative)
        followInstaller();
    else if (sProc)
        followScript();
}

// This only asks for the end. The run stays open until Run_Follow sees that it is over, and finish
// then keeps the code set here, unless a "@stopped" line has replaced it.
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
