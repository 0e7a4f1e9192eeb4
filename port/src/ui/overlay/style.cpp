/*
 * Sets up the look of the overlay once for a context and rescales it as the window or the player's
 * setting changes. Style_Init keeps an unscaled copy of the finished style, and ui_scale_apply
 * starts from that copy whenever the scale differs from the one in gUi. Style_Init therefore has
 * to run first, and again for each new context.
 */
#include "ui/overlay/style.h"

#include "core/settings.h"
#include "platform/file.h"
#include "text/menu_text.h"
#include "ui/overlay/font.h"
#include "ui/overlay/state.h"

#include <algorithm>

static constexpr float kPanelFontSize = 48;

static constexpr ImVec4 kAccent(0.96F, 0.55F, 0.13F, 1);

static ImGuiStyle sBaseStyle;
static ImFont *sFontBold;

static ImVec4 accent(float alpha)
{
    return {kAccent.x, kAccent.y, kAccent.z, alpha};
}

static void setColours(ImVec4 *colours)
{
    colours[ImGuiCol_WindowBg] = {0.07F, 0.08F, 0.11F, 0.96F};
    colours[ImGuiCol_PopupBg] = {0.09F, 0.10F, 0.14F, 0.98F};
    colours[ImGuiCol_FrameBg] = {0.15F, 0.17F, 0.23F, 1};
    colours[ImGuiCol_FrameBgHovered] = {0.21F, 0.24F, 0.32F, 1};
    colours[ImGuiCol_FrameBgActive] = {0.26F, 0.29F, 0.38F, 1};
    colours[ImGuiCol_TitleBg] = colours[ImGuiCol_TitleBgActive] = {0.10F, 0.12F, 0.17F, 1};
    colours[ImGuiCol_Button] = {0.17F, 0.20F, 0.27F, 1};
    colours[ImGuiCol_Tab] = {0.13F, 0.15F, 0.20F, 1};
    colours[ImGuiCol_TableRowBgAlt] = {1, 1, 1, 0.03F};
    for (const ImGuiCol active : {ImGuiCol_CheckMark, ImGuiCol_SliderGrab, ImGuiCol_SliderGrabActive,
                                  ImGuiCol_ButtonActive, ImGuiCol_HeaderActive})
        colours[active] = kAccent;
    for (const ImGuiCol hovered : {ImGuiCol_ButtonHovered, ImGuiCol_HeaderHovered, ImGuiCol_TabHovered})
        colours[hovered] = accent(0.55F);
    colours[ImGuiCol_Header] = accent(0.30F);
    colours[ImGuiCol_TabSelected] = accent(0.80F);
}

static void setSizes(ImGuiStyle *style)
{
    style->WindowPadding = {18, 16};
    style->WindowRounding = 10;
    style->WindowBorderSize = 0;
    style->WindowTitleAlign = {0.5F, 0.5F};
    style->PopupRounding = style->FrameRounding = style->GrabRounding = style->TabRounding = 6;
    style->FramePadding = {10, 6};
    style->ItemSpacing = {10, 9};
}

static ImFont *panel_font_load()
{
    // Takes the first choice from 1 on whose file exists; choice 0 is passed over. With none,
    // Ui_FontBold returns null and callers use the usual font.
    for (i32 choice = 1; choice < MenuText_FontCount(); choice++) {
        char path[1400];
        if (MenuText_FontFile(choice, path, sizeof(path)) && File_Exists(path))
            return ImGui::GetIO().Fonts->AddFontFromFileTTF(path, kPanelFontSize);
    }
    return nullptr;
}

void Style_Init()
{
    ImGui::StyleColorsDark();
    ImGuiStyle &style = ImGui::GetStyle();
    setSizes(&style);
    setColours(style.Colors);
    // Copied after sizes and colours are set and before any scaling, so each rescale starts from
    // the same numbers.
    sBaseStyle = style;
    gUi.scale = 1;
    Font_AddMain();
    sFontBold = panel_font_load();
}

ImFont *Ui_FontBold()
{
    return sFontBold;
}

i32 Style_Percent()
{
    return Port_Setting("ui_scale", 100);
}

void ui_scale_apply()
{
    constexpr float kUsualHeight = 1080;
    // Windows lower than 1080 count as 1080, so only taller ones enlarge the overlay. At 2160 and
    // 100 percent the scale is 2; at 720 and 100 percent it is 1.
    const float height = std::max(ImGui::GetIO().DisplaySize.y, kUsualHeight);
    const float percent = static_cast<float>(Style_Percent());
    const float scale = std::clamp(percent / 100 * height / kUsualHeight, 0.5F, 4.0F);
    if (scale == gUi.scale)
        return;
    gUi.scale = scale;

    ImGuiStyle &style = ImGui::GetStyle();
    // The copy holds the font size from the time of Style_Init, so the current one is carried over
    // the assignment.
    const float fontSize = style.FontSizeBase;
    style = sBaseStyle;
    style.FontSizeBase = fontSize;
    // This multiplies the sizes in place; without the fresh copy, going from 1 to 2 to 3 would end
    // at 6.
    style.ScaleAllSizes(scale);
    style.FontScaleMain = scale;
}
