/*
 * Provides the pieces that the setup's pages are made of and keeps their sizes in step with the
 * window. style sets colours and unscaled sizes and stores them in sBaseStyle. Look_Scale runs
 * before each frame and rebuilds the live style from that copy when the scale has changed. The
 * pieces draw at ImGui's cursor and pass their own sizes through scaled, which multiplies by the
 * shared sScale.
 */
#include "setup/window/look.h"

#include "platform/clock.h"
#include "setup/window/state.h"
#include "setup/window/words.h"
#include "speech/overlay_items.h"
#include "ui/overlay/font.h"

#include <algorithm>
#include <imgui_internal.h>

namespace {

// The window size at which the scale is 1.
constexpr ImVec2 kUsualWindow(820, 720);
constexpr ImVec2 kButton(150, 40);

// The style at scale 1. Scaling starts from it each time, because ScaleAllSizes multiplies what it
// finds and repeated calls would add up.
ImGuiStyle sBaseStyle;
float sScale = 1;

ImU32 colour(const ImVec4 &value)
{
    return ImGui::ColorConvertFloat4ToU32(value);
}

// What a card shows above its place.
struct Card {
    ImDrawList *list;
    ImVec2 corner;

    // Scales y but not x. Callers work x out from the card's real width, so a fixed distance in x
    // has to go through scaled first.
    ImVec2 at(float x, float y) const { return {corner.x + x, corner.y + scaled(y)}; }
    void box(ImVec2 from, ImVec2 to, const ImVec4 &fill, float rounding) const
    {
        list->AddRectFilled(from, to, colour(fill), scaled(rounding));
    }
    void frame(ImVec2 from, ImVec2 to, const ImVec4 &edge, float rounding, float thickness) const
    {
        list->AddRect(from, to, colour(edge), scaled(rounding), 0, scaled(thickness));
    }
};

} // namespace

void style()
{
    ImGui::StyleColorsDark();
    ImGuiStyle &style = ImGui::GetStyle();
    style.WindowPadding = {28, 22};
    style.FramePadding = {12, 8};
    style.ItemSpacing = {10, 10};
    style.ItemInnerSpacing = {10, 6};
    style.WindowRounding = style.WindowBorderSize = 0;
    style.FrameRounding = style.GrabRounding = 6;

    ImVec4 *colours = style.Colors;
    colours[ImGuiCol_WindowBg] = {0.025F, 0.025F, 0.025F, 1};
    colours[ImGuiCol_FrameBg] = {0.15F, 0.17F, 0.23F, 1};
    colours[ImGuiCol_FrameBgHovered] = {0.21F, 0.24F, 0.32F, 1};
    colours[ImGuiCol_FrameBgActive] = {0.26F, 0.29F, 0.38F, 1};
    colours[ImGuiCol_Button] = {0.17F, 0.20F, 0.27F, 1};
    colours[ImGuiCol_ButtonHovered] = {kAccent.x, kAccent.y, kAccent.z, 0.55F};
    colours[ImGuiCol_ButtonActive] = colours[ImGuiCol_PlotHistogram] = kAccent;
    colours[ImGuiCol_CheckMark] = colours[ImGuiCol_NavCursor] = kAccent;
    colours[ImGuiCol_HeaderHovered] = colours[ImGuiCol_ButtonHovered];
    colours[ImGuiCol_Header] = colours[ImGuiCol_TextSelectedBg] = {kAccent.x, kAccent.y, kAccent.z, 0.35F};
    sBaseStyle = style;
    sScale = 1;
    Font_AddMain();
}

void Look_Scale()
{
    constexpr float kSmallest = 0.85F, kLargest = 4;
    const ImVec2 window = ImGui::GetIO().DisplaySize;
    // The tighter side decides: 1640 by 1080 gives min(2, 1.5) = 1.5.
    const float scale = std::clamp(std::min(window.x / kUsualWindow.x, window.y / kUsualWindow.y), kSmallest, kLargest);
    if (scale == sScale)
        return;
    sScale = scale;
    ImGuiStyle &style = ImGui::GetStyle();
    // Carried across the copy below, since sBaseStyle was stored before Font_AddMain and would
    // bring back an earlier size.
    const float fontSize = style.FontSizeBase;
    style = sBaseStyle;
    style.FontSizeBase = fontSize;
    style.ScaleAllSizes(scale);
    // ScaleAllSizes leaves fonts alone, so they get the factor here.
    style.FontScaleMain = scale;
}

float scaled(float pixels)
{
    return pixels * sScale;
}

float Look_PageMargin()
{
    constexpr float kWidest = 900;
    // At scale 1 a window 1200 wide gets (1200 - 900) / 2 = 150 on each side, while one 900 wide
    // keeps the usual padding.
    return std::max(ImGui::GetStyle().WindowPadding.x, (ImGui::GetIO().DisplaySize.x - scaled(kWidest)) / 2);
}

void Look_SizedText(float size, const char *text)
{
    // A null font keeps the current one. ImGui applies FontScaleMain to this size, so passing it
    // through scaled would enlarge it twice.
    ImGui::PushFont(nullptr, size);
    ImGui::TextUnformatted(text);
    ImGui::PopFont();
}

void gap(float height)
{
    ImGui::Dummy({0, scaled(height)});
}

void Look_DimText(const char *text)
{
    ImGui::PushStyleColor(ImGuiCol_Text, kDim);
    ImGui::TextWrapped("%s", text);
    ImGui::PopStyleColor();
}

void heading(const char *title, const char *text)
{
    // The full stop keeps the title apart from the text that follows it in speech.
    page_words(std::string(title) + ".");
    page_words(text);
    Look_SizedText(30, title);
    if (*text)
        Look_DimText(text);
    gap(8);
}

void bottom_row(i32 buttons)
{
    const ImVec2 corner = ImGui::GetCursorPos(), room = ImGui::GetContentRegionAvail();
    const float count = static_cast<float>(buttons), spacing = ImGui::GetStyle().ItemSpacing.x;
    // Only moves the cursor; the caller draws the buttons with SameLine between them. At scale 1
    // with a spacing of 10, two buttons start 150 * 2 + 10 = 310 before the right edge.
    ImGui::SetCursorPos(
        {corner.x + room.x - scaled(kButton.x) * count - spacing * (count - 1), corner.y + room.y - scaled(kButton.y)});
}

bool big_button(const char *label, bool isPrimary, bool isEnabled)
{
    constexpr ImVec4 kFill(0.96F, 0.55F, 0.13F, 0.90F), kHovered(1, 0.63F, 0.22F, 1), kText(0.08F, 0.06F, 0.03F, 1);
    const ImGuiStyle &style = ImGui::GetStyle();
    const ImVec4 *colours = style.Colors;
    // The other buttons push the colours they already have, so that three pops are right in both
    // cases.
    ImGui::PushStyleColor(ImGuiCol_Button, isPrimary ? kFill : colours[ImGuiCol_Button]);
    ImGui::PushStyleColor(ImGuiCol_ButtonHovered, isPrimary ? kHovered : colours[ImGuiCol_ButtonHovered]);
    ImGui::PushStyleColor(ImGuiCol_Text, isPrimary ? kText : colours[ImGuiCol_Text]);
    // Some labels are longer than their button.
    const float padding = scaled(4), room = scaled(kButton.x) - 2 * padding, width = ImGui::CalcTextSize(label).x;
    ImGui::PushStyleVar(ImGuiStyleVar_FramePadding, {padding, padding});
    // Shrinks but never enlarges. At scale 1 the room is 150 - 8 = 142, so a label 284 wide gets
    // half the font size.
    ImGui::PushFont(nullptr, style.FontSizeBase * std::min(1.0F, room / width));
    ImGui::BeginDisabled(!isEnabled);
    const bool isClicked = ImGui::Button(label, {scaled(kButton.x), scaled(kButton.y)});
    static u64 sPressed;
    // The press is timed here, while Button reports a mouse click on release. The time is shared
    // by all big buttons.
    if (ImGui::IsItemActivated())
        sPressed = Clock_Now();
    ImGui::EndDisabled();
    ImGui::PopFont();
    ImGui::PopStyleVar();
    ImGui::PopStyleColor(3);
    // What is pressed while a page opens was meant for the one before, such as the second half of a double click.
    constexpr u64 kMoment = 500 * kNsPerMs;
    // A press within half a second of the page's opening is dropped, however late it is released,
    // and so is one from before.
    return isClicked && sPressed >= gSetup.pageOpened + kMoment;
}

void Look_FirstFocus()
{
    ImGuiNavItemData &first = ImGui::GetCurrentContext()->NavInitResult;
    // NavInitResult has an ID only in a frame where ImGui looks for the first item to focus.
    // Putting the last item there changes that choice and leaves the focus alone in later frames.
    if (first.ID)
        ImGui::NavMoveRequestResolveWithLastItem(&first);
}

bool language_choice(const char *id, const char *title, const char *text, bool isSelected, float width)
{
    constexpr float kHeight = 84;
    // The corner is taken before the button moves the cursor, so the card can be painted over the
    // button's place.
    const Card card = {ImGui::GetWindowDrawList(), ImGui::GetCursorScreenPos()};
    // ImGui makes the ID from the part after ###, so the card stays the same item when its title
    // is translated.
    const std::string label = std::string(title) + "###" + id;
    ImGui::PushStyleColor(ImGuiCol_NavCursor, 0); // a card has its own
    // Without EnableNav the keyboard would skip an invisible button.
    const bool isClicked = ImGui::InvisibleButton(label.c_str(), {width, scaled(kHeight)}, ImGuiButtonFlags_EnableNav);
    ImGui::PopStyleColor();
    UiA11y_Radio(isSelected);

    const ImVec4 back = isSelected ? ImVec4(0.20F, 0.13F, 0.08F, 1) : ImVec4(0.075F, 0.085F, 0.12F, 1);
    const ImVec4 edge = isSelected ? kAccent : ImVec4(0.24F, 0.28F, 0.35F, 1);
    card.box(card.corner, card.at(width, kHeight), back, 7);
    card.frame(card.corner, card.at(width, kHeight), edge, 7, isSelected ? 1.6F : 1);

    // Still answers for the invisible button, since drawing into the list adds no item.
    const ImVec4 plain = ImGui::IsItemHovered() ? ImVec4(0.25F, 0.29F, 0.36F, 1) : ImVec4(0.17F, 0.20F, 0.27F, 1);
    card.box(card.at(scaled(8), 7), card.at(width - scaled(8), 41), isSelected ? kAccent : plain, 5);
    const ImVec4 ink = isSelected ? ImVec4(0.08F, 0.05F, 0.02F, 1) : ImGui::GetStyleColorVec4(ImGuiCol_Text);
    ImFont *font = ImGui::GetFont();
    const float size = ImGui::GetFontSize(), titleWidth = ImGui::CalcTextSize(title).x;
    card.list->AddText(font, size, card.at((width - titleWidth) / 2, 14), colour(ink), title);
    card.list->AddText(font, size, card.at(scaled(12), 49), colour(kDim), text, nullptr, width - scaled(24));

    // The card's own focus ring, 3 pixels inside its edge: 84 - 3 = 81. It shows only while ImGui
    // would show its keyboard cursor.
    if (ImGui::IsItemFocused() && ImGui::GetCurrentContext()->NavCursorVisible)
        card.frame(card.at(scaled(3), 3), card.at(width - scaled(3), 81), kAccent, 5, 1.5F);
    return isClicked;
}
