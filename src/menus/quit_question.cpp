/*
 * Runs the question as a state machine in sQuitState. The overlay's calls leave their wishes in
 * atomics, and PortQuit_Draw acts on them at the end of a frame: prepare loads and opens the
 * dialog, show draws it and takes one action, and finish frees it and exits after a yes. A request
 * that can't be met stays in kFailed until PortQuit_Dismiss, and no new one is accepted before
 * that. The Dialog functions work on gDialog, so the game's own dialog is put aside around them.
 */
#include "menus/quit_question.h"

#include "battle/tag.h"
#include "console/console.h"
#include "core/host_state.h"
#include "core/start/exit.h"
#include "gs/placement/aspect.h"
#include "main/progress.h"
#include "menus/screen.h"
#include "menus/screen_texts.h"
#include "net/session.h"
#include "sys/files/archive.h"
#include "sys/files/bpe.h"
#include "sys/files/file.h"
#include "sys/heap.h"
#include "sys/screen/dialog.h"
#include "text/catalogues/translations.h"
#include "text/unicode.h"

#include <algorithm>
#include <atomic>
#include <string_view>
#include <utility>

namespace {

// The order counts: PortQuit_Draw compares with kRequested, and PortQuit_Action returns the state
// less one.
enum QuitState : i32 {
    kIdle,
    kRequested,
    kOpen,
    kClosingAfterNo,
    kAccepted,
    kFailed,
    kClosingAfterYes,
    kClosedAfterNo,
    kClosedAfterYes,
};

enum Choice : i32 { kYes, kNo };

// An online correction must not undo what the overlay has been told.
PORT_HOST_STATE std::atomic<i32> sQuitState;
// Holds one action: a newer one replaces an older one that no frame has taken yet.
PORT_HOST_STATE std::atomic<i32> sQuitAction;
PORT_HOST_STATE std::atomic<i32> sQuitClickX, sQuitClickY;
PORT_HOST_STATE std::atomic<i32> sQuitCursor;
PORT_HOST_STATE std::atomic<i32> sQuitWaitFrames;
PORT_HOST_STATE std::atomic<bool> sQuitIsReady;

// The start and the end of an online match wipe these.
i32 sQuitFrames;  // left of the lit plate's animation
i32 sQuitSeenFor; // so many frames more
Ref<Dialog> sQuitDialog;
Ref<void> sQuitArchive, sQuitResource;

constexpr u32 kMostUnits = 255;

// A text table with one line.
struct Message {
    u32 count;
    // Both are bytes from the start of the struct: the line begins at the mark, and `end` is the
    // struct's size.
    u32 offset, end;
    char16_t mark;
    char16_t text[kMostUnits + 1];
};
Message sQuitMessage;

constexpr const char *kQuestion = "Close the game?\nUnsaved progress will be lost.";

void prepareMessage()
{
    // A failed copy may leave half a text behind, but the next call resets the whole message
    // first.
    const char *translated = MenuTranslation_PortText("quit/confirm");
    if (!translated || !quit_copy_text(translated))
        quit_copy_text(PortOnline_Text(kQuestion));
}

bool isYes(i32 state)
{
    return state == kAccepted || state == kClosingAfterYes || state == kClosedAfterYes;
}

void freeData()
{
    Heap_Free(std::exchange(sQuitResource, nullptr));
    Heap_Free(std::exchange(sQuitArchive, nullptr));
}

void fail()
{
    freeData();
    sQuitState = kFailed;
}

// In a battle the heap may be full: then there is no dialog, and the battle goes on.
bool loadData()
{
    constexpr i32 kArchive = 25, kMember = 2;
    constexpr i32 kRoomForDialog = 0x40000;
    sQuitArchive = File_TryLoad(gProgress->menuArchives + kArchive);
    if (sQuitArchive)
        sQuitResource = Bpe_Decode(Archive_GetEntry(sQuitArchive, kMember), nullptr, nullptr);
    // The free block is measured after loading, since the dialog needs its room on top of that. On
    // false, whatever was loaded stays for fail() to free.
    return sQuitResource && Heap_GetLargestFree() >= kRoomForDialog;
}

void openDialog()
{
    sQuitDialog =
        Dialog_Init(Archive_GetEntry(sQuitResource, 1), reinterpret_cast<const TextTable *>(&sQuitMessage), 0);
    Dialog_SetMsg(0);
    Dialog_SetChoices(1);
    // The cursor starts on no, so a hasty confirm doesn't close the game.
    Dialog_SetCursor(kNo);
    Dialog_Start(kDialogOpen);
}

void prepare()
{
    constexpr i32 kMenuPartition = 1, kPatience = 600;
    if (Port_NetActive() || TagBattle_Network()) // the others' heaps have no such window
        return fail();
    if (!gProgress || gProgress->menuArchives <= 0 || !File_IsPartitionLoaded(kMenuPartition)) {
        // Runs once per frame while the request waits, and gives up at the 600th wait.
        if (++sQuitWaitFrames >= kPatience)
            fail();
        return;
    }
    if (!loadData())
        return fail();
    prepareMessage();
    // Opening makes the new dialog the current one, so the game's own is put back afterwards.
    const Ref<Dialog> others = gDialog;
    openDialog();
    gDialog = others;
    sQuitState = kOpen;
}

void close(QuitState state)
{
    Dialog_SetChoices(0);
    Dialog_Start(kDialogClose);
    sQuitState = state;
}

void takeAction()
{
    constexpr i32 kPlateFrames = 12;
    // Taking the action also clears it, so one press counts once.
    i32 action = sQuitAction.exchange(0);
    if (action == kQuitClick) {
        // A click on a choice moves the cursor there and then counts as a confirm; a click
        // elsewhere does nothing.
        const i32 choice = Dialog_FindChoice(sQuitClickX, sQuitClickY);
        if (choice < 0)
            return;
        Dialog_SetCursor(choice);
        action = kQuitConfirm;
    }
    if (action == kQuitMove) {
        Dialog_SetCursor(gDialog->cursor ^ 1);
        Screen_PlaySound(kScreenMove);
    } else if (action == kQuitConfirm && gDialog->cursor == kYes) {
        Dialog_PlayCursorPlate(0, "fl_ok");
        Screen_PlaySound(kScreenConfirm);
        // A yes doesn't close the window at once: show() first counts these frames down while the
        // plate is lit.
        sQuitFrames = kPlateFrames;
        sQuitState = kAccepted;
    } else if (action == kQuitConfirm || action == kQuitCancel) {
        // Confirming no and cancelling differ only in their sound.
        Screen_PlaySound(action == kQuitConfirm ? kScreenConfirm : kScreenCancel);
        close(kClosingAfterNo);
    }
}

void show(i32 frames)
{
    constexpr i32 kBuffers = 2;
    // Each call of PortQuit_Draw takes one off, so after the last drawing the count goes 2, 1, 0
    // and the window still counts as seen for a frame.
    sQuitSeenFor = kBuffers;
    const Ref<Dialog> others = std::exchange(gDialog, sQuitDialog);
    Flash_Play(&gDialog->player, frames);
    // Actions wait in sQuitAction until the opening animation is over.
    if (sQuitState == kOpen && Dialog_IsOpen())
        takeAction();
    Dialog_Draw(1);
    if (sQuitState == kAccepted && (sQuitFrames -= frames) <= 0)
        close(kClosingAfterYes);
    else if (sQuitState == kClosingAfterNo && Dialog_IsClosed())
        sQuitState = kClosedAfterNo;
    else if (sQuitState == kClosingAfterYes && Dialog_IsClosed())
        sQuitState = kClosedAfterYes;
    // Copied while the question's dialog is still current, for the overlay to read without
    // touching the dialog.
    sQuitCursor = gDialog->cursor;
    sQuitIsReady = sQuitState == kOpen && Dialog_IsOpen();
    gDialog = others;
}

void removeDialog()
{
    sceGsSyncPath(0, 0); // nothing queued reads the dialog's data any more
    const Ref<Dialog> others = std::exchange(gDialog, sQuitDialog);
    Dialog_Term();
    gDialog = others;
    sQuitDialog = nullptr;
    freeData();
}

void finish()
{
    removeDialog();
    // The state is read and reset in one step, so no change by another thread falls between. The
    // exit comes last, after the data is freed.
    if (isYes(sQuitState.exchange(kIdle)))
        Port_Exit(0);
}

} // namespace

i32 quit_copy_text(const char *text)
{
    sQuitMessage = {1, offsetof(Message, mark), sizeof(Message), kByteOrderMark, {}};
    std::string_view rest = text;
    u32 length = 0;
    while (!rest.empty()) {
        const i32 letter = Utf8_Take(&rest);
        const u32 units = letter >= 0x10000 ? 2 : 1;
        // The limit counts UTF-16 units, not letters, and keeps the last unit zero as the end.
        if (letter < 0 || length + units > kMostUnits)
            return 0;
        // Letters beyond 16 bits become a surrogate pair: 0x1F600 gives 0xD7C0 + 0x7D = 0xD83D,
        // then 0xDE00.
        if (units == 2)
            sQuitMessage.text[length++] = static_cast<char16_t>(0xD7C0 + (letter >> 10));
        sQuitMessage.text[length++] = static_cast<char16_t>(units == 2 ? 0xDC00 | (letter & 0x3FF) : letter);
    }
    return 1;
}

void PortQuit_Request()
{
    if (sQuitState != kIdle)
        return;
    sQuitAction = 0;
    sQuitWaitFrames = 0;
    sQuitCursor = kNo;
    // Set last, so a frame that sees the request also finds the other values reset.
    sQuitState = kRequested;
}

i32 PortQuit_Active()
{
    const i32 state = sQuitState;
    return state != kIdle && state != kFailed;
}

i32 PortQuit_Failed()
{
    return sQuitState == kFailed;
}

i32 PortQuit_Ready()
{
    // sQuitIsReady is refreshed only when the window is drawn and may be out of date, so the state
    // is checked too.
    return sQuitState == kOpen && sQuitIsReady;
}

i32 PortQuit_Cursor()
{
    return PortQuit_Active() ? sQuitCursor.load() : kNo;
}

// An answer holds, even if its window hasn't closed yet.
void PortQuit_Fail()
{
    i32 state = sQuitState;
    const bool isAnswered = isYes(state) || state == kClosingAfterNo || state == kClosedAfterNo;
    // Takes effect only if the state hasn't changed since it was read. An answered no goes back to
    // idle, a yes still asks for the exit, and an open question becomes a failure.
    if (state != kIdle && sQuitState.compare_exchange_strong(state, isAnswered ? kIdle : kFailed) && isYes(state))
        Port_AskExit(0);
}

bool PortQuit_IsSeen()
{
    return sQuitSeenFor > 0;
}

void PortQuit_Dismiss()
{
    i32 failed = kFailed;
    // Only a failure is cleared; a question under way is left alone.
    sQuitState.compare_exchange_strong(failed, kIdle);
}

i32 PortQuit_Action(i32 action)
{
    const i32 state = sQuitState;
    if (state == kRequested || state == kOpen)
        sQuitAction = action;
    return state - 1;
}

void PortQuit_Click(i32 x, i32 y)
{
    // In a wide picture the window keeps its shape: in menus when the player wants that, in battles always.
    constexpr float kMiddle = 256;
    const Real stretch = gPortMenuMode ? 1.0_r / Port_MenuTextNarrow() : Port_WideFactor();
    // Distances from the middle are scaled: at a factor of 1.25, x 356 becomes 381. The position
    // is stored before the action, so the frame that takes the click finds it.
    sQuitClickX = static_cast<i32>(kMiddle + (static_cast<float>(x) - kMiddle) * float(stretch));
    sQuitClickY = y;
    PortQuit_Action(kQuitClick);
}

void PortQuit_Close()
{
    // An open question is dropped without an answer, but after a yes the game exits even if the
    // window is still closing.
    if (sQuitDialog)
        finish();
}

void PortQuit_Draw(i32 blanks)
{
    const i32 state = sQuitState;
    sQuitSeenFor = std::max(sQuitSeenFor - 1, 0);
    // PortQuit_Fail changes only the state, so a dialog it leaves behind is also freed here, on
    // the next frame.
    if (sQuitDialog && (state <= kRequested || state == kFailed)) // an online match begins
        removeDialog();
    if (state == kIdle || state == kFailed)
        return;
    if (state == kRequested)
        return prepare();
    // The state can outlive the dialog's pointer; without a dialog there is nothing to go on with,
    // so the question ends.
    if (!sQuitDialog)
        sQuitState = kIdle;
    else if (state == kClosedAfterNo || state == kClosedAfterYes)
        finish();
    else
        show(std::clamp(blanks, 1, 4));
}
