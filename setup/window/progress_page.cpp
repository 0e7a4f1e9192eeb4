/*
 * Draws the page that is shown while the steps run, reading gRun and the running step anew each
 * frame. As long as gRun.githubCode is empty it shows percentage, activity and elapsed time;
 * otherwise it shows the GitHub login. The Cancel button stays below both.
 */
#include "platform/clock.h"
#include "setup/window/look.h"
#include "setup/window/pages.h"
#include "setup/window/run.h"
#include "setup/window/state.h"
#include "setup/window/step_kinds.h"
#include "setup/window/steps.h"

#include <SDL3/SDL_misc.h>

#include <algorithm>
#include <cstdio>
#include <string_view>

namespace {

struct Activity {
    std::string_view name;
    const char *text;
};

const char *activityText()
{
    constexpr Activity kActivities[] = {
        {"finalize", "Saving installation"},
        {"extract", "Extracting and verifying files"},
        {"verify-package", "Verifying download"},
        {"unpack", "Extracting language pack"},
        {"texture-copy", "Installing the HD texture pack"},
        {"ptbr-unpack", "Installing Português (Brasil)"},
    };
    const StepRow *row = Steps_Running();
    // Between steps there is no row, so the kind is looked up by an empty name.
    const StepKind &step = StepKind_Of(row ? row->name : "");
    // Kept out of the table because its text depends on the step.
    if (gRun.activity == "download")
        return step.download;
    const Activity *known = std::ranges::find(kActivities, gRun.activity, &Activity::name);
    // An activity that isn't in the table falls back to the step's own text.
    return known == std::end(kActivities) ? step.activity : known->text;
}

void githubLogin()
{
    constexpr char kAddress[] = "https://github.com/login/device";
    heading(Setup_Text("Connect to GitHub"), Setup_Text("Authorize your account to download the language."));
    // With this value there is no code to show, so the page ends after the heading.
    if (gRun.githubCode == "login")
        return;
    Look_SizedText(36, gRun.githubCode.c_str());
    ImGui::TextUnformatted(kAddress);
    if (ImGui::Button(Setup_Text("Open GitHub")))
        SDL_OpenURL(kAddress);
}

void amounts(const StepRow &row)
{
    constexpr double kMebibyte = 1 << 20;
    // A total of zero leaves the line out; the bytes below are treated the same way.
    if (!row.filesTotal)
        return;
    ImGui::Text(Setup_Text("%u of %u files verified"), row.files, row.filesTotal);
    if (row.bytesTotal)
        ImGui::TextColored(kDim, "%.1f / %.1f MiB", static_cast<double>(row.bytes) / kMebibyte,
                           static_cast<double>(row.bytesTotal) / kMebibyte);
}

void progress()
{
    constexpr u64 kTurn = 150 * kNsPerMs;
    heading(Setup_Text(gRun.isPackage ? "Installing language pack" : "Installing KLX"), "");
    char text[32];
    const double percent = Steps_RunPercent();
    std::snprintf(text, sizeof(text), "%.1f%%", percent);
    Look_SizedText(44, text);
    gap(18);
    // The bar takes a fraction, so 42.5 becomes 0.425. The empty text stops ImGui from writing its
    // own percentage on it.
    ImGui::ProgressBar(static_cast<float>(percent / 100), {-1, scaled(16)}, "");
    gap(18);
    // Each sign stays for 150 ms, so a turn takes 600 ms at any frame rate.
    ImGui::Text("%c  %s", "|/-\\"[Clock_Now() / kTurn % 4], Setup_Text(activityText()));
    if (const StepRow *row = Steps_Running())
        amounts(*row);
}

void elapsedTime()
{
    constexpr u64 kMinute = 60;
    // Stays at 0 until the run has a start time. 125 seconds show as 02:05, and minutes go on past
    // 59.
    const u64 seconds = gRun.start ? (Clock_Now() - gRun.start) / (1000 * kNsPerMs) : 0;
    ImGui::TextColored(kDim, Setup_Text("Elapsed time: %02u:%02u"), static_cast<u32>(seconds / kMinute),
                       static_cast<u32>(seconds % kMinute));
}

} // namespace

void Page_Progress()
{
    gap(70);
    if (gRun.githubCode.empty()) {
        progress();
        elapsedTime();
    } else {
        githubLogin();
    }
    bottom_row(1);
    if (big_button(Setup_Text("Cancel"), false, gRun.error.empty())) // the step may take a while to end
        Run_Cancel();
}
