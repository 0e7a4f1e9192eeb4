/*
 * Builds one ImGui frame, in which the current page fills the whole window. Pages_Build sets the
 * scale first, then encloses drawPage between the calls that gather and speak the page's words.
 */
#include "setup/window/pages.h"

#include "setup/window/look.h"
#include "setup/window/words.h"

#include <imgui_internal.h>
#include <utility>

namespace {

void drawPage()
{
    // Indexed by gSetup.page, so the order must follow SetupPage.
    constexpr void (*kPages[])() = {page_pick, Page_Progress, Page_Done, Page_Stopped};
    constexpr ImGuiWindowFlags kFlags = ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_NoMove |
                                        ImGuiWindowFlags_NoSavedSettings | ImGuiWindowFlags_NoBringToFrontOnFocus;
    static i32 sShown = -1;
    ImGui::SetNextWindowPos({0, 0});
    ImGui::SetNextWindowSize(ImGui::GetIO().DisplaySize);
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {Look_PageMargin(), ImGui::GetStyle().WindowPadding.y});
    ImGui::Begin("###setup", nullptr, kFlags);
    ImGui::PopStyleVar();
    // The -1 makes the first page count as new too, so it also gets the keyboard focus.
    if (std::exchange(sShown, gSetup.page) != gSetup.page) {
        ImGui::SetWindowFocus();
        ImGui::NavInitWindow(ImGui::GetCurrentWindow(), true);
        ImGui::SetNavCursorVisible(true);
    }
    kPages[gSetup.page]();
    ImGui::End();
}

} // namespace

void Pages_Build()
{
    Look_Scale();
    Words_BeginFrame();
    ImGui::NewFrame();
    // A button may change gSetup.page during drawing.
    const SetupPage drawn = gSetup.page;
    drawPage();
    Words_EndFrame(drawn);
    ImGui::Render();
}
