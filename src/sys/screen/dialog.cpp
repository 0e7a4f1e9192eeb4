/*
 * Runs a window with a message and up to two choices, played as a Flash movie with the text
 * printed at the positions of its clips. Dialog_Init loads the movie, Dialog_Start switches it
 * between opening and closing, Dialog_Draw advances and shows it each frame, and Dialog_Input
 * reads the player's answer. Everything works on the single gDialog, so no call but Dialog_Init
 * may come before it or after Dialog_Term. An answer doesn't close the window: the caller does
 * that with Dialog_Start and waits for Dialog_IsClosed.
 */
#include "sys/screen/dialog.h"

#include "core/files/profile.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "sound/sound.h"
#include "sys/files/archive.h"
#include "sys/flash/clip.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/memory.h"
#include "sys/pads/pad.h"
#include "text/catalogues/ui_text.h"

Ref<Dialog> gDialog;

namespace {

// By size of the window.
constexpr const char *kOpening[] = {"fl_window_s_in", "fl_window_l_in"};
constexpr const char *kClosing[] = {"fl_window_s_out", "fl_window_l_out"};
// Used by kDialogReopen, which shows the window without its opening sound.
constexpr const char *kOpened[] = {"fl_window_s_open", "fl_window_l_open"};
constexpr const char *kPlainText[] = {"mc_dummy_text_1", "mc_dummy_text_4"};

constexpr const char *kPlates[] = {"mc_menu_plate_1", "mc_menu_plate_2"};
constexpr const char *kPlateTexts[] = {"mc_menu_text_off", "mc_menu_text_on"};

// A clip that isn't found has a negative index; callers skip it, so an archive may lack some of
// these names.
bool findClip(const char *parent, const char *name, FlashClipRef *clip)
{
    Flash_FindLabel(&gDialog->player, parent, name, clip);
    return clip->index >= 0;
}

template <class Action>
void eachPlateText(i32 plate, Action action)
{
    // A plate has separate words for its unlit and lit looks, so a change has to reach both.
    for (const char *name : kPlateTexts) {
        FlashClipRef clip;
        if (findClip(kPlates[plate], name, &clip))
            action(&clip);
    }
}

// The archive's own words make way for a label.
void applyChoiceLabels()
{
    for (i32 plate = 0; plate < 2; plate++) {
        eachPlateText(plate, [plate](const FlashClipRef *clip) {
            Flash_ClipSetFlags(&gDialog->player, clip, kFlashClipVisible, !gDialog->choiceLabels[plate]);
        });
    }
}

void playWindow(const char *const labels[2])
{
    // Other sizes have no labels, and the movie is left where it is.
    if (gDialog->size == 0 || gDialog->size == 1)
        Flash_GotoLabel(&gDialog->player, labels[gDialog->size], 1);
}

void open(const char *const labels[2])
{
    // Assigned, not added: this drops the closing, closed, lit and confirmed flags of the last
    // showing, so Dialog_Draw lights the plate anew.
    gDialog->flags = Dialog::kOpen;
    gDialog->cursor = gDialog->savedCursor;
    playWindow(labels);
}

// Position and alpha come from the clip, so the text moves and fades with the window. An alpha of
// 1 becomes 128, which is opaque.
void print(const FlashClipRef *clip, i32 dx, i32 dy, const char16_t *text, u32 shadow)
{
    i32 x, y;
    Flash_ClipGetPos(&gDialog->player, clip, &x, &y);
    const Real alpha = Flash_ClipGetAlpha(&gDialog->player, clip);
    Font_PushStyle();
    Font_SetAlign(kFontCentre);
    Font_SetScaleXY(1.0_r, 1.0_r);
    Font_SetColorRGBA(255, 255, 255, static_cast<i32>(alpha * 128.0_r));
    Font_SetShadowMode(2);
    Font_SetShadowOffset(1, 2);
    Font_SetShadowColor(shadow);
    Font_PrintAt(x + dx, y + dy, text);
    Font_PopStyle();
}

// `lower` says how far the text goes down for its number of lines, so that short ones stand in the middle.
template <class Lower>
void printLine(const TextTable *table, i32 index, const char *anchor, Lower lower)
{
    FlashClipRef clip;
    // The first word of the table is its number of lines. An index of -1, as set by Dialog_Init,
    // prints nothing.
    if (!table || index < 0 || Mem_ReadU32(table) <= static_cast<u32>(index) || !findClip(nullptr, anchor, &clip))
        return;
    // Lines count from 0 but entries of the archive from 1, hence index + 1.
    const char16_t *text = UiText_TranslateLine(table, index, Archive_GetEntry<char16_t>(table, index + 1));
    const Real alpha = Flash_ClipGetAlpha(&gDialog->player, &clip);
    const u32 shadow = static_cast<u32>(static_cast<i32>(alpha * 64.0_r)) << 24 | 0x202020;
    print(&clip, 0, lower(Font_CountLines(text)), text, shadow);
}

void printPlainText()
{
    const i32 size = gDialog->size;
    if (size != 0 && size != 1)
        return;
    printLine(gDialog->messages, gDialog->message, kPlainText[size], [size](i32 lines) {
        if (size == 0)
            return lines <= 5 ? 78 - 13 * lines : 0;
        // 6 lines go down by 26 and 7 by 13; any other number stays at the anchor.
        return lines == 6 || lines == 7 ? 13 * (8 - lines) : 0;
    });
}

void printTitleAndBody()
{
    printLine(gDialog->titles, gDialog->title, "mc_dummy_text_2", [](i32) { return 0; });
    // In this layout the message is an index into the archive's titles, not into the caller's
    // table.
    printLine(gDialog->titles, gDialog->message, "mc_dummy_text_3", [](i32 lines) {
        constexpr i32 kLower[] = {40, 32, 20, 10, 4};
        return lines <= 5 ? kLower[lines - 1] : 0;
    });
}

void preparePlates()
{
    for (i32 plate = 0; plate < 2; plate++) {
        FlashClipRef clip;
        if (findClip(nullptr, kPlates[plate], &clip))
            Flash_ClipSetFlags(&gDialog->player, &clip, kFlashClipVisible, gDialog->choices != 0);
        if (!gDialog->choices)
            continue;
        // The plates' words lie below one another in the texture: plate 0 takes rows 0 to 32,
        // plate 1 rows 32 to 64.
        const i32 uv[4] = {0, 32 * plate, 128, 32 * plate + 32};
        eachPlateText(plate, [&uv](const FlashClipRef *text) { Flash_ClipSetUv(&gDialog->player, text, uv); });
    }
}

void printChoiceLabels()
{
    for (i32 plate = 0; plate < 2; plate++) {
        FlashClipRef clip;
        // 64 is half the width of a plate, as the text is centred on its x.
        if (gDialog->choiceLabels[plate] && findClip(nullptr, kPlates[plate], &clip))
            print(&clip, 64, 8, gDialog->choiceLabels[plate], 0x60202020);
    }
}

// Dialog_PlayCursorPlate acts on the plate under the cursor, so the old one must go dark before
// the cursor changes and the new one light up after it.
void moveCursor(i32 choice)
{
    Dialog_PlayCursorPlate(0, "fl_off_start");
    gDialog->cursor = choice;
    Dialog_PlayCursorPlate(0, "fl_on_start");
}

void playSound(ScreenSound sound)
{
    Snd_PlaySe(kSndMenus, sound);
}

} // namespace

// Entries 1 to 4 of the archive are textures, 5 is the movie and 6 the titles. Texture 0 is left
// for Dialog_Draw to set. `messages` is kept as a pointer and must stay valid while the dialog
// uses it.
Dialog *Dialog_Init(void *archive, const TextTable *messages, i32 size)
{
    gDialog = Heap_New<Dialog>();
    Dialog *dialog = gDialog;
    for (i32 i = 1; i <= 4; i++)
        dialog->textures[i] = Archive_GetTexture(archive, i);
    Flash_Create(&dialog->player, Archive_GetEntry(archive, 5), dialog->textures);
    Flash_Play(&dialog->player, 1);
    dialog->titles = Archive_GetEntry<TextTable>(archive, 6);
    dialog->messages = messages;
    dialog->size = size;
    dialog->message = -1;
    dialog->title = -1;
    return dialog;
}

void Dialog_Term()
{
    // The player is part of the dialog, so it has to be destroyed before the memory goes.
    Flash_Destroy(&gDialog->player);
    Heap_Free(gDialog);
    gDialog = nullptr;
}

void Dialog_SetChoices(i32 choices)
{
    gDialog->choices = choices;
}

void Dialog_SetPort(i32 port)
{
    gDialog->port = port;
}

void Dialog_SetLayout(i32 layout)
{
    gDialog->layout = layout;
}

void Dialog_SetMsgTable(const TextTable *table)
{
    gDialog->messages = table;
}

void Dialog_SetMsg(i32 message)
{
    gDialog->message = message;
}

void Dialog_SetTitle(i32 title)
{
    gDialog->title = title;
}

void Dialog_SetCursor(i32 choice)
{
    if (choice != gDialog->cursor)
        Dialog_PlayCursorPlate(0, "fl_off_start");
    // Opening puts the cursor back here. Moves made by the player don't change it, so a reopened
    // dialog starts at the choice set last by this call.
    gDialog->savedCursor = choice;
    gDialog->cursor = choice;
    Dialog_PlayCursorPlate(0, "fl_on_start");
}

i32 Dialog_FindChoice(i32 x, i32 y)
{
    constexpr i32 kWidth = 128, kHeight = 32;

    for (i32 plate = 0; plate < 2; plate++) {
        FlashClipRef clip;
        i32 left, top;
        if (!findClip(nullptr, kPlates[plate], &clip))
            continue;
        Flash_ClipGetPos(&gDialog->player, &clip, &left, &top);
        // Left and top edges count, right and bottom ones don't: a plate at x = 100 takes 100 to
        // 227.
        if (x >= left && x < left + kWidth && y >= top && y < top + kHeight)
            return plate;
    }
    return -1;
}

// The strings are not copied and are read again at each draw, so they must outlive the dialog or
// be replaced. A null brings the archive's own words back.
void Dialog_SetChoiceLabels(const char16_t *first, const char16_t *second)
{
    gDialog->choiceLabels[0] = first;
    gDialog->choiceLabels[1] = second;
    applyChoiceLabels();
}

// Repeated requests to open or close are ignored, so neither animation nor sound starts over.
// Reopening has no such guard and always restarts.
void Dialog_Start(i32 kind)
{
    Dialog *dialog = gDialog;
    if (kind == kDialogOpen && !(dialog->flags & Dialog::kOpen)) {
        open(kOpening);
        playSound(kScreenOpen);
    } else if (kind == kDialogClose && !(dialog->flags & Dialog::kClosing)) {
        dialog->flags |= Dialog::kClosing;
        dialog->flags &= ~Dialog::kOpen;
        playWindow(kClosing);
        playSound(kScreenClose);
    } else if (kind == kDialogReopen) {
        open(kOpened);
    }
}

void Dialog_Draw(i32 useTextures)
{
    Dialog *dialog = gDialog;
    Flash_Advance(&dialog->player);
    // The player's end flag counts only while closing, so the end of another animation isn't taken
    // for a closed window.
    if (dialog->flags & Dialog::kClosing && dialog->player.flags & FlashPlayer::kEnded)
        dialog->flags |= Dialog::kClosed;
    // The plate is lit once per showing, and not before the movie reports that it takes input.
    if (!(dialog->flags & Dialog::kPlateLit) && Dialog_IsOpen()) {
        Dialog_PlayCursorPlate(0, "fl_on_start");
        dialog->flags |= Dialog::kPlateLit;
    }

    preparePlates();
    if (dialog->layout == 1)
        printTitleAndBody();
    else if (dialog->layout == 0)
        printPlainText();
    dialog->textures[0] = useTextures ? dialog->textures[1].get() : nullptr;
    if (dialog->choiceLabels[0] || dialog->choiceLabels[1])
        applyChoiceLabels();

    if (gPortMenuMode)
        Port_MenuPage(kPageDialog);
    Flash_Draw(&dialog->player);
    if (!Port_GameProfileMenuActive())
        printChoiceLabels();
    // The text goes out after the movie is drawn, so it lies on top of the window although most of
    // it was printed earlier.
    Font_FlushAll();
    if (gPortMenuMode)
        Port_MenuPage(0);
}

// Returns 1 for the first choice, -2 for the second, -1 for a cancel and 0 for no answer yet.
i32 Dialog_Input(i32 allowCancel)
{
    Dialog *dialog = gDialog;
    if (gProgress->flags & ProgressRecord::kInputHeld || !Dialog_IsOpen() || !dialog->choices)
        return 0;

    const PadState &pad = gPad[dialog->port];
    if (pad.gameRepeat & (kGameLeft | kGameRight)) {
        // With two choices left and right do the same: 0 becomes 1 and 1 becomes 0.
        moveCursor(dialog->cursor ^ 1);
        playSound(kScreenMove);
        return 0;
    }
    if (pad.gamePressed & kGameCross) {
        dialog->flags |= Dialog::kConfirmed;
        Dialog_PlayCursorPlate(0, "fl_ok");
        playSound(kScreenConfirm);
        return dialog->cursor == 0 ? 1 : -2;
    }
    if (allowCancel && pad.gamePressed & kGameTriangle) {
        Dialog_PlayCursorPlate(0, "fl_off_start");
        playSound(kScreenCancel);
        return -1;
    }
    return 0;
}

i32 Dialog_IsClosed()
{
    return (gDialog->flags & Dialog::kClosed) != 0;
}

// Asks the movie's player, not Dialog::kOpen, which is set as soon as the opening starts.
i32 Dialog_IsOpen()
{
    return (gDialog->player.flags & FlashPlayer::kPad) != 0;
}

void Dialog_PlayCursorPlate(i32, const char *label)
{
    FlashClipRef clip;
    if (findClip(nullptr, kPlates[gDialog->cursor], &clip))
        Flash_ClipGotoLabel(&gDialog->player, &clip, label);
}
