/*
 * Shows the chat of a network session over the game and handles typing in it. Chat_IsDue tells
 * whether a window is needed, and chat_draw builds it: a few fading lines during play, or more
 * lines with a head and an input field once Chat_Opens has accepted the chat key. While typing,
 * Chat_Event filters the events before the interface library gets them. Both sides share the chat
 * flags in gUi, and sending, Escape, the chat key and the end of the session all leave through
 * Chat_Close, which keeps gPortChatTyping in step with them.
 */
#include "ui/frame/chat.h"

#include "core/input/mapping.h"
#include "core/input/release.h"
#include "core/settings.h"
#include "net/chat.h"
#include "net/session.h"
#include "speech/overlay_items.h"
#include "ui/overlay/events.h"
#include "ui/overlay/state.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstring>

namespace {

// In milliseconds; the fading is the last part of the time shown, not added to it.
constexpr u64 kShownFor = 8000, kFadesFor = 2000;
constexpr ImVec4 kOwn(0.35F, 0.85F, 1, 1), kOther(1, 0.82F, 0.28F, 1);

struct ChatSize {
    i32 lines; // two more while typing
    // The width is a share of the display, kept between least and most, which grow with the
    // interface scale.
    float least, share, most;
};
constexpr ChatSize kSizes[] = {{2, 240, 0.28F, 380}, {4, 320, 0.42F, FLT_MAX}, {6, 400, 0.52F, FLT_MAX}};

char sText[161];

// The player can drag the window while typing.
struct Place {
    bool isMoved;
    ImVec2 corner;
} sPlace;

struct Copied {
    i32 line = -1;
    u64 time = 0;
} sCopied;

const ChatSize &chatSize()
{
    return kSizes[Chat_ChosenSize()];
}

bool isPossible()
{
    return Port_NetActive() && PortChat_Enabled() && !Port_NetSpectating();
}

u64 ageOf(const ChatLine &line, u64 now)
{
    // A line may be newer than `now`; it then has age 0 instead of wrapping around.
    return now - std::min(now, line.time);
}

u64 newestAge(u64 now)
{
    ChatLine line;
    // Without any lines the index is -1. A line that can't be had counts as expired, so the window
    // stays away.
    return PortChat_Line(PortChat_Count() - 1, &line) ? ageOf(line, now) : kShownFor;
}

float opacity(u64 age)
{
    // The first test also keeps the subtraction from wrapping. At an age of 7000 the result is
    // 1000 / 2000 = 0.5.
    return age >= kShownFor ? 0 : std::min(static_cast<float>(kShownFor - age) / kFadesFor, 1.0F);
}

const char *senderOf(const ChatLine &line)
{
    if (line.sender[0])
        return line.sender;
    // A line of one's own leaves the player's number as it is; for another's the lowest bit is
    // flipped, which gives the other of the two players.
    const char *name = Port_NetName(Port_NetMe() ^ !line.isOwn);
    return name[0] ? name : f1_text(line.isOwn ? "You" : "Rival");
}

void placeWindow()
{
    constexpr float kLeastSeen = 50;
    const ImVec2 display = ImGui::GetIO().DisplaySize;
    const ImVec2 corner = sPlace.corner;
    // A window dragged almost out of sight, or left there by a smaller display, returns to its
    // usual place.
    if (corner.x < 0 || corner.y < 0 || corner.x > display.x - kLeastSeen || corner.y > display.y - kLeastSeen)
        sPlace = {};
    // The pivot holds the lower left corner, so the window grows upwards with its lines. A window
    // that was moved gets no position while typing, as that would undo the player's drag.
    if (!sPlace.isMoved)
        ImGui::SetNextWindowPos({0.02F * display.x, 0.86F * display.y}, ImGuiCond_Always, {0, 1});
    else if (!gUi.isChatOpen)
        ImGui::SetNextWindowPos(sPlace.corner);
}

void beginWindow(float width, u64 now)
{
    const float scale = gUi.scale;
    placeWindow();
    ImGui::SetNextWindowSizeConstraints({width, 0}, {width, FLT_MAX});
    // During play the background fades along with the newest line.
    ImGui::SetNextWindowBgAlpha(gUi.isChatOpen ? 0.85F : 0.65F * opacity(newestAge(now)));
    ImGui::PushStyleVar(ImGuiStyleVar_WindowRounding, 8 * scale);
    ImGui::PushStyleVar(ImGuiStyleVar_WindowPadding, {8 * scale, 6 * scale});
    ImGui::PushStyleVar(ImGuiStyleVar_ItemSpacing, {4 * scale, 2 * scale});
    ImGui::PushStyleVar(ImGuiStyleVar_WindowBorderSize, gUi.isChatOpen ? 1.0F : 0.0F);
    ImGui::PushStyleColor(ImGuiCol_Border, {1, 0.75F, 0.2F, 0.5F});
    ImGuiWindowFlags flags =
        ImGuiWindowFlags_NoDecoration | ImGuiWindowFlags_AlwaysAutoResize | ImGuiWindowFlags_NoSavedSettings;
    if (!gUi.isChatOpen)
        flags |= ImGuiWindowFlags_NoInputs | ImGuiWindowFlags_NoFocusOnAppearing;
    // The flag stays set here because drawInput needs it too, and clears it.
    if (gUi.focusesChat)
        ImGui::SetNextWindowFocus();
    ImGui::Begin("##chat", nullptr, flags);
}

void endWindow()
{
    ImGui::End();
    ImGui::PopStyleColor();
    // The counts must match what beginWindow pushes: four variables and one colour.
    ImGui::PopStyleVar(4);
}

void drawHead(float width)
{
    ImGui::TextColored(kOther, "%s", f1_text("Chat (Tab)"));
    ImGui::SameLine();
    ImGui::TextDisabled("::");
    ImGui::SetItemTooltip("%s", f1_text("Drag anywhere to move the chat window. Click a line to copy it."));
    const char *mute = f1_text("Mute");
    const ImGuiStyle &style = ImGui::GetStyle();
    // The width of the checkbox with its label, so that a longer translation still fits at the
    // right.
    const float room = ImGui::GetFrameHeight() + style.ItemInnerSpacing.x + ImGui::CalcTextSize(mute).x;
    ImGui::SameLine(width - std::max(70 * gUi.scale, room + style.WindowPadding.x));
    bool isMuted = PortChat_Muted();
    if (ImGui::Checkbox(mute, &isMuted)) {
        PortChat_MutedSet(isMuted);
        // The click took the keyboard away from the input field, so it is asked for again.
        gUi.focusesChat = true;
    }
    ImGui::Separator();
}

void offerCopy(i32 index, const char *text, u64 now)
{
    constexpr u64 kTellsFor = 1500;
    constexpr float kDragged = 4;
    // Refers to the item drawn last, so this must directly follow the group of the line.
    if (!ImGui::IsItemHovered())
        return;
    const bool isTold = sCopied.line == index && now < sCopied.time + kTellsFor;
    ImGui::SetTooltip("%s", f1_text(isTold ? "Copied" : "Click to copy"));
    const ImVec2 way = ImGui::GetMouseDragDelta(ImGuiMouseButton_Left, 0);
    // The same button drags the window, so a release counts as a click only if the mouse moved
    // less than 4 pixels both ways.
    if (ImGui::IsMouseReleased(ImGuiMouseButton_Left) && std::max(std::abs(way.x), std::abs(way.y)) < kDragged) {
        ImGui::SetClipboardText(text);
        sCopied = {index, now};
        gUi.focusesChat = true;
    }
}

void drawLine(i32 index, u64 now)
{
    ChatLine line;
    if (!PortChat_Line(index, &line))
        return;
    const float alpha = gUi.isChatOpen ? 1 : opacity(ageOf(line, now));
    if (alpha <= 0)
        return;
    ImGui::PushStyleVar(ImGuiStyleVar_Alpha, alpha);
    ImGui::BeginGroup();
    ImGui::TextColored(line.isOwn ? kOwn : kOther, "%s:", senderOf(line));
    ImGui::SameLine(0, 4 * gUi.scale);
    ImGui::PushTextWrapPos(0);
    // The background is faint during play, so a shadow one pixel off keeps the text readable. It
    // wraps at the same width as the text, or the two would part.
    if (!gUi.isChatOpen) {
        const ImVec2 at = ImGui::GetCursorScreenPos();
        ImGui::GetWindowDrawList()->AddText(ImGui::GetFont(), ImGui::GetFontSize(), {at.x + 1, at.y + 1},
                                            IM_COL32(0, 0, 0, static_cast<i32>(230 * alpha)), line.text, nullptr,
                                            ImGui::GetContentRegionAvail().x);
    }
    ImGui::TextUnformatted(line.text);
    ImGui::PopTextWrapPos();
    ImGui::EndGroup();
    ImGui::PopStyleVar();
    if (gUi.isChatOpen)
        offerCopy(index, line.text, now);
}

bool isBlank(const char *text)
{
    return std::strspn(text, " ") == std::strlen(text);
}

void sendLine()
{
    // A blank line is not sent and just closes the chat. If PortChat_Say refuses a line, the text
    // stays for another try and the field gets the focus back, which Enter took from it.
    if (!isBlank(sText) && !PortChat_Say(sText)) {
        gUi.isChatTooSoon = gUi.focusesChat = true;
        return;
    }
    sText[0] = 0;
    Chat_Close();
}

void drawInput()
{
    ImGui::SetNextItemWidth(-FLT_MIN);
    // Applies to the next widget, so it must come before the input field.
    if (gUi.focusesChat)
        ImGui::SetKeyboardFocusHere();
    gUi.focusesChat = false;
    const bool isSent = ImGui::InputText("##chatline", sText, sizeof(sText), ImGuiInputTextFlags_EnterReturnsTrue);
    UiA11y_Field(f1_text("Chat (Tab)"), sText);
    if (isSent)
        sendLine();
    ImGui::PushTextWrapPos(0);
    ImGui::TextDisabled(
        "%s", f1_text(gUi.isChatTooSoon ? "1 line/s: Enter to send" : "Enter: send   Esc/Tab: close   Ctrl+V: paste"));
    ImGui::PopTextWrapPos();
}

void followDrag()
{
    // Asks about the current window and must therefore run before endWindow.
    if (ImGui::IsWindowHovered(ImGuiHoveredFlags_ChildWindows) && ImGui::IsMouseDragging(ImGuiMouseButton_Left))
        sPlace.isMoved = true;
    if (sPlace.isMoved)
        sPlace.corner = ImGui::GetWindowPos();
}

bool isChatKey(const SDL_Event *event)
{
    // A key of 0 or less means that none is set, and must not match an event with the unknown
    // scancode 0.
    return *PortInput_ChatKey() > 0 && static_cast<i32>(event->key.scancode) == *PortInput_ChatKey();
}

} // namespace

void Chat_Close()
{
    gUi.isChatOpen = false;
    gPortChatTyping = 0;
    PortInput_SwallowKeys();
}

i32 Chat_ChosenSize()
{
    constexpr i32 kNormal = 1;
    const i32 size = Port_Setting("chat_size", kNormal);
    // A setting out of range gives the normal size, not the nearest one.
    return size >= 0 && size < static_cast<i32>(std::size(kSizes)) ? size : kNormal;
}

bool Chat_IsDue(u64 now)
{
    if (!isPossible()) {
        // Closes the chat if the session ends or chat is turned off while typing; otherwise
        // gPortChatTyping would stay set.
        if (gUi.isChatOpen)
            Chat_Close();
        return false;
    }
    return gUi.isChatOpen || newestAge(now) < kShownFor;
}

void chat_draw(u64 now)
{
    const ChatSize &size = chatSize();
    // The smallest size on a display 1280 wide at scale 1 takes 0.28 * 1280 = 358, which lies
    // between 240 and 380.
    const float width =
        std::min(std::max(size.least * gUi.scale, size.share * ImGui::GetIO().DisplaySize.x), size.most * gUi.scale);
    const bool isTyping = gUi.isChatOpen;
    beginWindow(width, now);
    if (isTyping)
        drawHead(width);
    const i32 count = PortChat_Count(), shown = std::min(count, size.lines + (isTyping ? 2 : 0));
    // The newest lines are at the end, so it starts as many before it as are shown.
    for (i32 i = count - shown; i < count; i++)
        drawLine(i, now);
    if (isTyping) {
        drawInput();
        followDrag();
        UiA11y_End();
    }
    endWindow();
}

i32 Chat_Opens(const SDL_Event *event)
{
    if (event->type != SDL_EVENT_KEY_DOWN || event->key.repeat || !isChatKey(event) || !isPossible())
        return 0;
    // The key counts as held until its release arrives, so that Chat_Event can tell this press
    // from a second one.
    gUi.isChatOpen = gUi.focusesChat = gUi.isChatKeyHeld = true;
    gUi.isChatTooSoon = false;
    gPortChatTyping = 1;
    ImGui::GetIO().ClearInputKeys();
    return 1;
}

i32 Chat_Event(const SDL_Event *event)
{
    switch (event->type) {
    case SDL_EVENT_KEY_DOWN:
        // Must come before the test for closing, or holding the key that opened the chat would
        // close it at once.
        if (isChatKey(event) && (event->key.repeat || gUi.isChatKeyHeld))
            return 1; // as the library's Tab it would leave the line
        if (event->key.key == SDLK_ESCAPE || isChatKey(event)) {
            Chat_Close();
            return 1;
        }
        break;
    case SDL_EVENT_KEY_UP:
        gUi.isChatKeyHeld &= !isChatKey(event);
        break;
    case SDL_EVENT_TEXT_INPUT:
        // The press that opens the chat may also produce a letter, which must not land in the
        // line.
        if (gUi.isChatKeyHeld)
            return 1;
        break;
    case SDL_EVENT_TEXT_EDITING:
    case SDL_EVENT_MOUSE_MOTION:
    case SDL_EVENT_MOUSE_BUTTON_DOWN:
    case SDL_EVENT_MOUSE_BUTTON_UP:
    case SDL_EVENT_MOUSE_WHEEL:
        break;
    default:
        return 0;
    }
    // What remains goes on to the interface library, and its answer is returned. Other kinds of
    // event have already left with 0.
    return Events_Give(event);
}
