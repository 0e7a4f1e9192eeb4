/*
 * Runs the menu after a tag-team battle: TagBattle_ResultBegin sets it up, TagBattle_ResultUpdate
 * reads pad 0 until a choice stands, and the draw and text functions show it. sTagResultCursor is
 * the real selection; the native menu is a picture of it with the winner's line as an extra first
 * row. Offline, a confirmed row counts at once. In a network battle the host's pick waits in
 * sTagResultPending until Port_TagAllEnded holds, is sent once, and takes effect when the room
 * reports it as agreed.
 */
#include "battle/tag/result.h"

#include "battle/result.h"
#include "battle/tag.h"
#include "battle/tag/lockstep.h"
#include "cameras/demo_camera.h"
#include "core/environment.h"
#include "core/files/profile.h"
#include "hud/menu/battle_menu.h"
#include "hud/menu/texts.h"
#include "menus/port_screen.h"
#include "peer/tag_room.h"
#include "sys/gfx/port_kit.h"
#include "sys/pads/pad.h"

#include <cstdio>
#include <cstdlib>
#include <iterator>

// The order is shared: choice n sits in menu row n + 1 and has the text id kTextTagResult + 1 + n.
// A new choice goes before kTagChoices, which sizes the item array and wraps the cursor.
enum TagChoice : i32 { kRematch, kSelect, kLeave, kTagChoices, kUndecided = -1 };

u8 sTagResultActive;

static i32 sTagResultWinner; // 1 or 2: the team; 0 for a draw
static i32 sTagResultCursor;
static i32 sTagResultFrames;
static i32 sTagResultPending; // the host's choice, until the room agrees
static i32 sTagResultSent;
static i32 sTagResultStickTimer;
static u32 sTagResultStickHeld, sTagResultStickLast;
static BtlMenuDef sTagNativeResult;
static BtlMenuItem sTagNativeItems[1 + kTagChoices]; // the winner's line, then the choices

// Guests can only leave.
static bool isGuest()
{
    return TagBattle_Network() && !Port_TagHost();
}

static const char *testMode()
{
    return Port_GetEnv("KLX_TAG_RESULT_TEST");
}

// A guest may become the host while he looks at the menu.
static void allowChoices()
{
    for (i32 choice = 0; choice < kTagChoices; choice++)
        sTagNativeItems[1 + choice].isDisabled = isGuest() && choice != kLeave;
}

static void buildMenu()
{
    sTagNativeResult = BtlMenu_PlainLevel(sTagNativeItems, std::size(sTagNativeItems));
    for (i32 i = 0; BtlMenuItem & item : sTagNativeItems) {
        // Ids run on from kTextTagResult, one per row, and TagBattle_ResultText subtracts that
        // base to get the row back. Both texts of an item get the same id.
        item = {};
        item.texts[0] = item.texts[1] = static_cast<i16>(kTextTagResult + i);
        i++;
    }
    sTagNativeItems[0].isDisabled = 1;
    allowChoices();
    BtlMenu_Reset(&sTagNativeResult);
    // Set after BtlMenu_Reset, so that the reset can't undo it. The offset of 1 skips the winner's
    // line.
    sTagNativeResult.cursor = sTagResultCursor + 1;
}

void TagBattle_ResultBegin()
{
    constexpr i32 kTestDelay = 250;

    const u32 flags = BattleResult_GetFlags();
    // For the second side the masked flag itself becomes the number, so kSide1Won has to be 2 for
    // winnerLine to find its case. Neither flag gives 0, a draw.
    sTagResultWinner = flags & BattleResult::kSide0Won ? 1 : static_cast<i32>(flags & BattleResult::kSide1Won);
    sTagResultCursor = isGuest() ? kLeave : kRematch;
    sTagResultFrames = sTagResultSent = sTagResultStickTimer = 0;
    sTagResultStickHeld = sTagResultStickLast = 0;
    sTagResultPending = kUndecided;
    sTagResultActive = 1;
    if (TagBattle_Network()) {
        if (isGuest() && Port_GetTestEnv("KLX_TAG_RESULT_READY_DELAY"))
            for (i32 i = 0; i < kTestDelay; i++)
                Port_TagPoll();
        Port_TagCommand(kTagResultOpened, 0, 0);
    }
    DemoCam_Reset();
    buildMenu();
    if (testMode())
        std::printf("tag result: winner=%d opened native=1 options=%d\n", sTagResultWinner, i32{kTagChoices});
}

// The menu only shows what is chosen here.
static void animate()
{
    // Repeated every tick because the host may change while the menu is open.
    allowChoices();
    // The presses are hidden from BtlMenu_Update, which would otherwise act on them as well, and
    // put back for moveCursor and askRoom. The cursor is then overwritten with ours.
    const u32 pressed = gPad[0].gamePressed;
    gPad[0].gamePressed = 0;
    BtlMenu_Update(1, nullptr, &sTagNativeResult, 0);
    BtlMenu_ClearActive();
    gPad[0].gamePressed = pressed;
    sTagNativeResult.cursor = sTagResultCursor + 1;
}

static void pressForTest()
{
    constexpr i32 kEvery = 15;

    // A mode starting with h presses nothing and leaves the menu open. Otherwise the mode is the
    // number of the wanted choice: with 2 and the cursor on 0, Down is pressed at ticks 30 and 45
    // and cross at 60, provided each Down moves one row.
    const char *mode = testMode();
    if (!mode || *mode == 'h' || sTagResultFrames % kEvery)
        return;
    const u32 button = std::atoi(mode) == sTagResultCursor ? kGameCross : kGameDown;
    gPad[0].gamePressed |= button;
    gPad[0].gameRepeat |= button;
}

static void moveCursor()
{
    constexpr i32 kDelay = 20, kInterval = 4;

    // A move made here ends the tick's work, so the stick can't add a second step.
    if (Ps_Move(&sTagResultCursor, kTagChoices))
        return;
    const Real y = gPad[0].left.y;
    const u32 held = y > 0.5_r ? u32{kGameDown} : y < -0.5_r ? u32{kGameUp} : 0;
    // The stick is turned into button bits to share the pads' repeat logic; the second argument
    // holds only directions that weren't held in the last tick.
    const u32 steps = Pad_CalcRepeat(held, held & ~sTagResultStickHeld, &sTagResultStickTimer, &sTagResultStickLast,
                                     kDelay, kInterval);
    sTagResultStickHeld = held;
    // Going up adds 2 instead of subtracting 1, which keeps the sum positive: from 0 it gives 2 %
    // 3 = 2, the last row.
    if (steps)
        sTagResultCursor = (sTagResultCursor + (steps & kGameDown ? 1 : kTagChoices - 1)) % kTagChoices;
}

static void sendChoice(bool isConfirmed)
{
    if (!Port_TagHost())
        return;
    if (isConfirmed)
        sTagResultPending = sTagResultCursor;
    // The host can take his pick back with triangle until it is sent. This comes after the
    // confirmation, so both buttons in one tick leave it undecided.
    if (!sTagResultSent && gPad[0].gamePressed & kGameTriangle)
        sTagResultPending = kUndecided;
    if (sTagResultSent || sTagResultPending == kUndecided || !Port_TagAllEnded())
        return;
    Port_TagCommand(kTagChoose, sTagResultPending, 0);
    sTagResultSent = 1;
}

// Returns the choice to act on, or kUndecided while the room is still open. An agreed choice goes
// first, even over a press to leave in the same tick. A confirmed kLeave isn't put to the room: it
// closes the room on this side, and a room that is gone or ended has the same outcome without a
// press.
static i32 askRoom(bool isConfirmed)
{
    const i32 agreed = Port_TagResultChoice();
    if (agreed >= 0) {
        sTagOnlineEnding = 1;
        return agreed;
    }
    const i32 phase = Port_TagPhase();
    const bool isOpen = phase != kRoomNone && phase != kRoomEnded;
    if (isOpen && !(isConfirmed && sTagResultCursor == kLeave)) {
        sendChoice(isConfirmed);
        return kUndecided;
    }
    sTagOnlineEnding = 1;
    Port_TagClose();
    return kLeave;
}

static void leave(i32 choice)
{
    // A rematch only sets the result flags; the other choices also record where to return to.
    if (choice == kRematch) {
        BattleResult_Set(BattleResult::kAborted, BattleResult::kFightAgain);
        return;
    }
    if (choice == kSelect && !TagBattle_Network())
        Port_TagCommand(kTagChoose, kSelect, 0);
    TagBattle_SetReturn(choice);
    BattleResult_Set(BattleResult::kAborted, 0);
}

i32 TagBattle_ResultUpdate()
{
    constexpr i32 kSilence = 30, kVideoSilence = 300;

    sTagResultFrames++;
    Pad_HelpOut(0);
    animate();
    // Nothing is read in the first ticks, neither buttons nor the room's choice, though the menu
    // is already animated.
    if (sTagResultFrames < (Port_GetTestEnv("KLX_TAG_LONG_VIDEO") ? kVideoSilence : kSilence))
        return 0;
    pressForTest();
    // The cursor is frozen while a pick is pending, so the row shown stays the one that was
    // picked.
    if (!isGuest() && sTagResultPending == kUndecided)
        moveCursor();
    const bool isConfirmed = gPad[0].gamePressed & (kGameCross | kGameStart);
    const bool isNetwork = TagBattle_Network();
    const i32 choice = isNetwork ? askRoom(isConfirmed) : isConfirmed ? sTagResultCursor : i32{kUndecided};
    if (choice == kUndecided)
        return 0;
    leave(choice);
    if (testMode())
        std::printf("tag result: choice=%d confirmed\n", choice);
    sTagResultActive = 0;
    return 1;
}

const BtlMenuDef *TagBattle_ResultMenu()
{
    return sTagResultActive ? &sTagNativeResult : nullptr;
}

void TagBattle_ResultDraw()
{
    if (sTagResultActive)
        BtlMenu_PortDrawMenu(&sTagNativeResult);
}

static bool isEnglish()
{
    const char *language = Port_GetTestEnv("KLX_UI_LANGUAGE_TEST");
    return language ? std::string_view(language) == "en" : Port_GameProfileEnglish() != 0;
}

// The line is formatted into `title` where it holds a name.
static const char *winnerLine(char *title, i32 size)
{
    const bool english = isEnglish();
    const i32 actor = TagBattle_WinningActor();
    // The winner's name is used only in a free-for-all with a known winner. An empty name becomes
    // a number counted from 1, so actor 2 reads CPU 03.
    if (TagBattle_FreeForAll() && actor >= 0) {
        char computer[20];
        const char *name = Port_TagPlayerName(actor);
        if (!*name) {
            std::snprintf(computer, sizeof computer, "CPU %02d", actor + 1);
            name = computer;
        }
        std::snprintf(title, static_cast<u32>(size), english ? "%s WINS" : "GANA %s", name);
        return title;
    }
    switch (sTagResultWinner) {
    case 1:
        return english ? "TEAM 1 WINS" : "GANA EL EQUIPO 1";
    case 2:
        return english ? "TEAM 2 WINS" : "GANA EL EQUIPO 2";
    default:
        return english ? "DRAW" : "EMPATE";
    }
}

static const char *choiceLine(i32 choice)
{
    const bool english = isEnglish();
    if (choice == kSelect)
        return english ? "Return to Character Select" : "Volver a elegir personaje";
    if (choice == kLeave && PortTag_DedicatedMenu())
        return english ? "Back to Zuv Urav" : "Volver a Zuv Urav";
    if (choice == kLeave)
        return "Mirovane Talvesh Online";
    // Only kRematch gets this far. Its row doubles as the waiting message, even when the pending
    // pick is kSelect.
    if (sTagResultPending != kUndecided)
        return english ? "Waiting for players..." : "Esperando jugadores...";
    return english ? "Rematch" : "Revancha";
}

const u16 *TagBattle_ResultText(i32 id)
{
    constexpr i32 kLetters = 128;
    // One buffer per row, so that widening one line leaves the others intact. The id must lie
    // between kTextTagResult and kTextTagResult + 3, as it picks the buffer directly.
    static char16_t lines[std::size(sTagNativeItems)][kLetters]; // the font queue keeps their addresses

    char title[96];
    const i32 row = id - kTextTagResult;
    BtlMenu_Widen(lines[row], kLetters, row ? choiceLine(row - 1) : winnerLine(title, sizeof title));
    return reinterpret_cast<const u16 *>(lines[row]);
}
