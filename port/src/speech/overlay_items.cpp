// Listens to what Dear ImGui tells of its items and texts, and makes out of it what has the focus. At the frame's end
// it speaks what has changed.
#include "speech/overlay_items.h"

#include "speech/speech.h"
#include "text/cut.h"

#include <imgui.h>
#include <imgui_internal.h>

#include <algorithm>
#include <cstdio>
#include <string>
#include <utility>
#include <vector>

namespace {

// Gathered anew each frame: UiA11y_Frame empties it, the hooks below and UiA11y_Radio, UiA11y_Row
// and UiA11y_Field fill it, and UiA11y_End speaks from it.
struct FocusedItem {
    ImGuiID id; // 0 for none
    ImGuiWindow *window;
    ImRect rect;
    // Set once ItemInfo has come for the item. Until then status and label are empty, and describe
    // and readState go by the drawn texts.
    bool isInfoSeen;
    ImGuiItemStatusFlags status;
    bool isDisabled, isInPopup;
    bool isTab, isTabSelected;
    bool isRadio, isChosen;
    bool isField;
    std::string fieldLabel, fieldValue;
    std::string label;
    std::string ownText;             // that the item draws: its label, a slider's value; a line for each
    std::string rowTitle;            // what it belongs to, such as a table's row
    std::string lineText, rightText; // plain text beside it
};

// Plain text on the row that is being built.
struct PlainLine {
    std::string text;
    ImRect rect;
    ImGuiWindow *window;
};

// What an item in a table's row is about: the text before it in its cell, or else that in the row's first one.
struct TableRow {
    const ImGuiTable *table;
    // Where the last text stood. The cell's text starts over with another column, the title with
    // another row.
    i32 row, column;
    std::string title, cell;
};

// What was spoken last. It outlives the frame, since changes are found against it, and is emptied
// when the overlay goes, so that the next opening tells everything again.
struct Said {
    ImGuiID id;
    std::string window, tab, label, value, state, tip;
};

// The first is true only between UiA11y_Frame and UiA11y_End. The second keeps its value for the
// next UiA11y_Frame, as UiA11y_End clears the first.
bool sOn, sWasOn;
bool sAfterOpen; // plain text now stands beside the focused item
// Outlives the frames, until sayItem has dealt with an item.
bool sQueueNext;
FocusedItem sNow;
PlainLine sLine;
PlainLine sTitle; // of the focused window: the library keeps the name that a window began with
TableRow sRow;
std::string sTab, sTip;
std::string sQuestion; // the texts of a window that has to be answered
Said sSaid;

void add(std::string *text, std::string_view piece, std::string_view separator = ", ")
{
    if (piece.empty())
        return;
    if (!text->empty())
        *text += separator;
    *text += piece;
}

// What is seen of a label: the rest identifies the item.
std::string shown(std::string_view label)
{
    // "Save##2" gives "Save". Without "##" find returns npos, and substr keeps the whole label.
    label = label.substr(0, label.find("##"));
    const std::size_t first = label.find_first_not_of(' ');
    return first == label.npos ? "" : std::string(label.substr(first, label.find_last_not_of(' ') - first + 1));
}

// Compares heights only, and strictly: 0 to 20 and 10 to 30 are beside each other, 0 to 20 and 20
// to 40 aren't.
bool isBeside(const ImRect &a, const ImRect &b)
{
    return a.Max.y > b.Min.y && a.Min.y < b.Max.y;
}

bool isInRow(const ImGuiContext &context)
{
    const ImGuiTable *table = context.CurrentTable;
    return table && sRow.table == table && sRow.row == table->CurrentRow;
}

void focus(const ImGuiContext &context, ImGuiID id, const ImRect &rect, const ImGuiLastItemData &item)
{
    sNow.id = id;
    sNow.window = context.CurrentWindow;
    sNow.rect = rect;
    sNow.isDisabled = item.ItemFlags & ImGuiItemFlags_Disabled;
    sNow.isInPopup = context.CurrentWindow->Flags & ImGuiWindowFlags_Popup;
    // With "Jump" in column 0 and a button in column 1, the last text's column isn't the current
    // one, so the row's title "Jump" is taken. Text that stands before the item in its own cell
    // goes before the title.
    if (isInRow(context))
        sNow.rowTitle = sRow.column == context.CurrentTable->CurrentColumn ? sRow.cell : sRow.title;
    else if (sLine.window == context.CurrentWindow && isBeside(sLine.rect, rect))
        sNow.lineText = sLine.text;
}

void hearCell(const ImGuiTable &table, std::string_view text)
{
    if (sRow.table != &table || sRow.row != table.CurrentRow)
        sRow = {&table, table.CurrentRow, table.CurrentColumn, "", ""};
    // The exchange stores the new column and hands back the old one, so the cell is emptied just
    // at the first text of another column.
    if (std::exchange(sRow.column, table.CurrentColumn) != table.CurrentColumn)
        sRow.cell.clear();
    add(&sRow.cell, text, " ");
    if (table.CurrentColumn == 0)
        sRow.title = sRow.cell;
}

void hearPlainText(const ImGuiContext &context, std::string_view text)
{
    const ImRect &rect = context.LastItemData.Rect;
    if (context.CurrentWindow->Flags & ImGuiWindowFlags_Modal)
        add(&sQuestion, text, " ");
    if (const ImGuiTable *table = context.CurrentTable)
        hearCell(*table, text);
    // Returns here, so that text to the right of the focused item isn't also taken for text before
    // the next one.
    if (sAfterOpen && context.CurrentWindow == sNow.window && isBeside(rect, sNow.rect))
        return add(&sNow.rightText, text, " ");
    // Several texts on one row add up to one line; another row or window starts a new one.
    if (context.CurrentWindow != sLine.window || !isBeside(rect, sLine.rect))
        sLine.text.clear();
    add(&sLine.text, text, " ");
    sLine.rect = rect;
    sLine.window = context.CurrentWindow;
}

std::vector<std::string_view> splitLines(std::string_view text)
{
    // The pieces point into the text, which must outlive them. An empty text gives no lines, and a
    // newline at the very end adds no empty one.
    std::vector<std::string_view> lines;
    while (!text.empty()) {
        const std::size_t end = std::min(text.find('\n'), text.size());
        lines.push_back(text.substr(0, end));
        text.remove_prefix(std::min(end + 1, text.size()));
    }
    return lines;
}

struct Description {
    std::string label, value;
    std::size_t lines;
};

Description describe(const FocusedItem &item)
{
    std::vector<std::string_view> lines = splitLines(item.ownText);
    // The lines are counted before one is taken away as the label, because readState tells a combo
    // box by there being two. With "60 Hz" and "Rate" drawn, the label becomes "Rate", the value
    // "60 Hz", and the count stays 2.
    Description text = {item.label, "", lines.size()};
    bool usesRight = true;
    if (text.label.empty() && !item.isInfoSeen && lines.size() >= 2) {
        text.label = lines.back(); // a combo box draws its value first
        lines.pop_back();
    }
    if (text.label.empty()) {
        // First it says whether the text to the right has to serve as the label, for want of a
        // field's label and of text before the item. Then it is turned round: what served as the
        // label must not be read as the value too.
        usesRight = item.fieldLabel.empty() && item.lineText.empty();
        text.label = !item.fieldLabel.empty() ? item.fieldLabel : usesRight ? item.rightText : item.lineText;
        usesRight = !usesRight;
    }
    // An item often draws its own label, which would otherwise be heard twice.
    for (const std::string_view line : lines) {
        if (line != text.label)
            add(&text.value, line, " ");
    }
    if (usesRight)
        add(&text.value, item.rightText, " ");
    // The given value replaces whatever the field has drawn.
    if (item.isField)
        text.value = item.fieldValue;
    return text;
}

std::string readState(const FocusedItem &item, const Description &text)
{
    // The order of the cases matters: what the overlay itself has told of an item, as that it is a
    // field or a radio button, goes before the library's flags. A radio button is thus "selected"
    // and not "checked".
    const bool isActive = ImGui::GetCurrentContext()->ActiveId == item.id;
    std::string state;
    const auto say = [&state](const char *word) { add(&state, PortA11y_Label(word)); };
    if (item.isField) {
        say("text field");
        if (isActive)
            say("editing");
    } else if (item.isTab) {
        say("tab");
        if (item.isTabSelected)
            say("selected");
    } else if (item.isRadio) {
        say(item.isChosen ? "selected" : "not selected");
    } else if (!item.isInfoSeen) {
        if (text.lines >= 2)
            say("combo box");
    } else if (item.status & ImGuiItemStatusFlags_Checkable) {
        say(item.status & ImGuiItemStatusFlags_Checked ? "checked" : "not checked");
    } else if (item.status & ImGuiItemStatusFlags_Openable) {
        say(item.status & ImGuiItemStatusFlags_Opened ? "expanded" : "collapsed");
    } else if (item.status & ImGuiItemStatusFlags_Inputable) {
        if (isActive)
            say("editing");
    } else if (!item.isInPopup && text.lines <= 1 && text.value.empty()) {
        // The last resort: nothing marks the item as something else, it shows no value, and it
        // isn't an entry of a popup.
        say("button");
    }
    if (item.isDisabled)
        say("unavailable");
    return state;
}

void say(const std::string &text, bool interrupts)
{
    PortA11y_Say(text.c_str(), interrupts ? kSayInterrupts : 0);
}

// The window and its tab, where they are others than before.
std::string readPlace(const ImGuiWindow *window)
{
    // Writes what it returns into sSaid, so a second call in the same frame would find nothing
    // new.
    std::string place;
    const bool isTitleSeen = window && sTitle.window == window->RootWindow;
    const std::string title = isTitleSeen ? sTitle.text : window ? shown(window->RootWindow->Name) : "";
    if (!title.empty() && title != sSaid.window) {
        sSaid.window = title;
        place = title;
        if (window->RootWindow->Flags & ImGuiWindowFlags_Modal)
            add(&place, sQuestion, " ");
    }
    if (sTab.empty() || sTab == sSaid.tab)
        return place;
    sSaid.tab = sTab;
    // The tab is itself the focused item and was spoken before. Its change to "selected" comes
    // from sayChanges, so naming it here would say it twice.
    if (sNow.isTab && sNow.id == sSaid.id)
        return place;
    char tab[256];
    std::snprintf(tab, sizeof(tab), PortA11y_Label("%s tab"), sTab.c_str());
    add(&place, tab);
    return place;
}

void sayNewItem(const std::string &place, const Description &text, const std::string &state)
{
    std::string line = sNow.rowTitle;
    add(&line, text.label == sNow.rowTitle ? "" : text.label);
    add(&line, text.value);
    add(&line, state);
    // The place and the item are two texts, and only the first may interrupt; otherwise the item
    // would cut off its own place. After UiA11y_QueueNext neither does.
    const bool interrupts = !sQueueNext;
    if (!place.empty())
        say(place, interrupts);
    if (!line.empty())
        say(line, interrupts && place.empty());
    // Forgotten, so that another item with the very same tip still has it read.
    sSaid.tip.clear();
    sSaid.id = sNow.id;
}

// What is typed isn't read back. A button may get another label, as when it waits for a key.
void sayChanges(std::string line, const Description &text, const std::string &state)
{
    // The line comes in holding the place, which may be empty. The changed parts are added to it.
    if (text.label != sSaid.label)
        add(&line, text.label);
    if (!sNow.isField && text.value != sSaid.value)
        add(&line, text.value);
    // When a state ends and nothing else is to be said, the value is read instead: a slider at 7
    // that is no longer "editing" says "7".
    if (state != sSaid.state)
        add(&line, state.empty() && line.empty() ? text.value : state);
    if (!line.empty())
        say(line, true);
}

void sayItem(const std::string &place, bool isOtherWindow)
{
    // The description comes first, as the state depends on its value and its count of lines. An
    // item with the same id counts as new when the window is another.
    const Description text = describe(sNow);
    const std::string state = readState(sNow, text);
    if (sNow.id != sSaid.id || isOtherWindow)
        sayNewItem(place, text, state);
    else
        sayChanges(place, text, state);
    sSaid.label = text.label;
    sSaid.value = text.value;
    sSaid.state = state;
    sQueueNext = false;
}

// A long tip comes in pieces, so that the player can cut it short.
void sayTip()
{
    constexpr std::size_t kPiece = 900;
    const ImGuiContext &context = *ImGui::GetCurrentContext();
    const bool isFocusedItems = context.NavCursorVisible && context.NavHighlightItemUnderNav; // else the mouse's
    if (sTip.empty() || !sNow.id || !isFocusedItems || sTip == sSaid.tip)
        return;
    // Kept before the newlines are replaced: the next frame's tip comes with them, and would
    // otherwise look like a new one and be read again.
    sSaid.tip = sTip;
    std::ranges::replace(sTip, '\n', ' ');
    std::string_view rest = sTip;
    while (!rest.empty()) {
        std::string_view piece = Text_Fit(rest, kPiece);
        if (piece.size() < rest.size()) {
            // Cuts behind the last full stop that fits, which stays with its sentence. The spaces
            // after it are dropped below, so the next piece begins with a word.
            const std::size_t end = piece.rfind(". ");
            if (end != piece.npos && end > 0)
                piece = piece.substr(0, end + 1);
        }
        say(std::string(piece), false);
        rest.remove_prefix(piece.size());
        rest.remove_prefix(std::min(rest.find_first_not_of(' '), rest.size()));
    }
}

} // namespace

void ImGuiTestEngineHook_ItemAdd(ImGuiContext *context, ImGuiID id, const ImRect &rect, const ImGuiLastItemData *item)
{
    if (!sOn)
        return;
    sAfterOpen = false;
    // The item is known already, perhaps from ItemInfo, which can't tell the rectangle. Only its
    // place is brought up to date, and what has been gathered of it stays.
    if (id == context->NavId && sNow.id == id) {
        sNow.window = context->CurrentWindow;
        sNow.rect = rect;
        return;
    }
    if (id == context->NavId && !sNow.id)
        focus(*context, id, rect, *item);
    // Text before this item belongs to it and not to the next one on the row.
    sLine.text.clear();
}

void ImGuiTestEngineHook_ItemInfo(ImGuiContext *context, ImGuiID id, const char *label, ImGuiItemStatusFlags status)
{
    if (!sOn || !label)
        return;
    ImGuiTabBar *bar = context->CurrentTabBar;
    const bool isTab = bar && ImGui::TabBarFindTabByID(bar, id);
    const bool isSelected = isTab && bar->SelectedTabId == id;
    const ImGuiWindow *focused = context->NavWindow;
    // Only the tab bar of the focused window counts, since other windows may show theirs in the
    // same frame.
    if (isSelected && focused && focused->RootWindow == context->CurrentWindow->RootWindow)
        sTab = shown(label);
    // A tab may be told of here before ItemAdd has named the focused item. ItemAdd then finds the
    // id set and adds the rectangle.
    if (isTab && !sNow.id && id == context->NavId) {
        sNow.id = id;
        sNow.window = context->CurrentWindow;
    }
    // Only the first report in a frame counts.
    if (id != sNow.id || sNow.isInfoSeen)
        return;
    sNow.isInfoSeen = true;
    sNow.status = status;
    sNow.isTab = isTab;
    sNow.isTabSelected = isSelected;
    sNow.label = shown(label);
    // From here until the next ItemAdd, plain text on the same row goes to rightText.
    sAfterOpen = true;
}

// The library's test hooks come as a set and have to be defined for it to link; these two have
// nothing to tell.
void ImGuiTestEngineHook_Log(ImGuiContext *, const char *, ...) {}

const char *ImGuiTestEngine_FindItemDebugLabel(ImGuiContext *, ImGuiID)
{
    return nullptr;
}

// Sorts each text by what the library is busy with: a tooltip, a window's title, plain text, or
// the focused item's own drawing. What other items draw is left out.
void ImGuiA11yHook_Text(const char *begin, const char *end)
{
    const ImGuiContext *context = ImGui::GetCurrentContext();
    if (!sOn || !context || !context->WithinFrameScope || !context->CurrentWindow)
        return;
    const std::string_view text = end ? std::string_view(begin, end) : begin;
    if (text.find_first_not_of(' ') == text.npos)
        return;
    if (context->CurrentWindow->Flags & ImGuiWindowFlags_Tooltip)
        return add(&sTip, text, "\n");
    if (ImGuiWindow *window = context->CurrentWindow; !window->BeginCount) { // it is only beginning
        if (context->NavWindow && window == context->NavWindow->RootWindow)
            sTitle = {std::string(text), {}, window};
        return;
    }
    const ImGuiID item = context->LastItemData.ID;
    // Plain text has no id, so zero means that the text stands by itself.
    if (!item)
        return hearPlainText(*context, text);
    if (item != sNow.id || context->CurrentWindow != sNow.window)
        return;
    add(&sNow.ownText, text, "\n");
    // An item that hasn't been reported through ItemInfo opens the space to its right with its
    // first own text.
    sAfterOpen |= !sNow.isInfoSeen;
}

i32 UiA11y_Frame(i32 on, i32 speaksBack)
{
    sOn = on && PortA11y_On();
    // True just in the first frame after the overlay has gone, so the words are spoken once.
    if (std::exchange(sWasOn, sOn) && !sOn) {
        if (speaksBack)
            say(PortA11y_Label("Back to the game"), true);
        sSaid = {};
    }
    if (ImGuiContext *context = ImGui::GetCurrentContext())
        context->TestEngineHookItems = sOn;
    // All that a frame gathers starts empty. sSaid and sQueueNext stay, as they link one frame to
    // the next.
    sAfterOpen = false;
    sNow = {};
    sLine = sTitle = {};
    sRow = {};
    sTab.clear();
    sTip.clear();
    sQuestion.clear();
    return 0;
}

// Closes the hooks before anything else. When it returns early, sSaid is untouched, so the change
// is still noticed in a later frame.
void UiA11y_End()
{
    if (!sOn)
        return;
    ImGuiContext *context = ImGui::GetCurrentContext();
    const ImGuiWindow *window = context->NavWindow;
    sOn = false;
    context->TestEngineHookItems = false;
    // In a window's first frame neither its tab nor its item is known. In the others the focus is on its way.
    if ((window && window->RootWindow->Appearing) || context->NavInitRequest || context->NavInitResult.ID ||
        (window && sNow.id && sNow.window->RootWindow != window->RootWindow))
        return;
    // readPlace overwrites the window's name, so the old one is kept to tell whether it has
    // changed.
    const std::string windowBefore = sSaid.window;
    const std::string place = readPlace(window);
    if (sNow.id) {
        sayItem(place, sSaid.window != windowBefore);
    } else if (!place.empty()) {
        say(place, true);
        // The window "Options" may be spoken a frame before its first item is known. That item
        // must then wait and not cut the name off.
        sQueueNext = true;
    }
    sayTip();
}

// This and the next two calls go by the library's last item, and do nothing unless it is the
// focused one.
void UiA11y_Radio(i32 isSelected)
{
    if (!sOn || !sNow.id || sNow.id != ImGui::GetItemID())
        return;
    sNow.isRadio = true;
    sNow.isChosen = isSelected;
}

// Replaces the title that was found in the table. It must not be null, as a std::string is made of
// it; the same holds for both texts of UiA11y_Field.
void UiA11y_Row(const char *title)
{
    if (sOn && sNow.id && sNow.id == ImGui::GetItemID())
        sNow.rowTitle = title;
}

void UiA11y_Field(const char *label, const char *value)
{
    if (!sOn || !sNow.id || sNow.id != ImGui::GetItemID())
        return;
    sNow.isField = true;
    sNow.fieldLabel = label;
    sNow.fieldValue = value;
}

void UiA11y_QueueNext()
{
    sQueueNext = true;
}
