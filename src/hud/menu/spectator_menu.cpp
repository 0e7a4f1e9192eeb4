// The menu of a player who watches an online match, and the online texts of the pause menu.
//
// The fight goes on behind it and has the game's pads, so it reads the player's own and moves its boxes itself.
#include "hud/menu/battle_menu.h"
#include "hud/menu/pause_menu.h"
#include "hud/menu/texts.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/screen_texts.h"

#include "console/pads.h"
#include "net/lobby.h"
#include "net/session.h"
#include "sound/sound.h"
#include "speech/speech.h"
#include "ui/overlay.h"
#include "watch/traces/battle_state.h"

#include <algorithm>
#include <cstdio>
#include <cstring>
#include <iterator>
#include <utility>

namespace {

// Items, with the numbers of their texts.
enum Item : i32 { kNone, kContinue, kView, kToLobby, kQuit, kYes, kNo, kHeading };
// Row 0 is the heading. PauseMenu_PortConfirmBox accepts only boxes of three items, so these rows
// hold for a copied box as well.
constexpr i32 kYesRow = 1, kNoRow = 2;

// Five items are just enough for the fullest main menu: the heading, three choices and the way
// out. put() doesn't check for room.
struct Box {
    BtlMenuDef level;
    BtlMenuItem items[5];
};

struct SpectatorMenu {
    bool isOpen;
    bool asksAgain; // whether he means it
    Item chosen;    // what happens once the menu has closed
    u32 released;   // buttons; none before the first look, since he may still hold what led here
    i32 heldBlanks; // a direction
    char said[160];
};
SpectatorMenu sMenu;
Box sMain, sSure;
LobbyView sView;

bool isInLobby()
{
    return sView.state == LobbyView::kOpen;
}

const char *getItemText(i32 item)
{
    switch (item) {
    case kContinue:
        return "Continue";
    case kToLobby:
        return "Back to the Lobby";
    case kQuit:
        if (!isInLobby())
            return "Stop Watching";
        // The wording has to match finish(), where the same item leaves the lobby or, outside of
        // one, only the match.
        return sView.isOwner ? "Close the Lobby" : "Leave the Lobby";
    case kYes:
        return "Yes";
    case kNo:
        return "No";
    case kHeading:
        return "Your screen only: the fight goes on";
    default:
        return "";
    }
}

const char *getWinner()
{
    i32 result;
    Port_BattleOutcome(&result);
    // Bit 0 stands for the first player and bit 1 for the second. With neither set there is no
    // winner, and the text is empty.
    return result & 3 ? Port_NetName(result & 1 ? 0 : 1) : "";
}

// In the player's language.
void writeText(i32 text, char *out, size_t size)
{
    constexpr const char *kViews[] = {"Player 1", "Player 2", "Split Screen"};
    constexpr const char *kPauseTexts[] = {"Back to the Lobby",    "Keep Searching",
                                           "Congratulations!",     "",
                                           "Return to Tournament", "Exit to Mirovane Talvesh Online"};
    constexpr i32 kFirstOfPause = 8, kWinner = 11;
    // Texts below 8 are this menu's own items, and 8 to 13 pick from kPauseTexts: 10 is index 2,
    // "Congratulations!". The empty place at index 3 belongs to text 11, the winner's name, which
    // is caught earlier.
    const i32 ofPause = text - kFirstOfPause;
    if (text == kView)
        std::snprintf(out, size, "%s%s", PortText_Line("View: "), PortText_Line(kViews[Port_NetSpecView() % 3]));
    else if (text == kWinner)
        std::snprintf(out, size, "%s", getWinner());
    else if (0 <= ofPause && ofPause < i32{std::size(kPauseTexts)})
        std::snprintf(out, size, "%s", PortText_Line(kPauseTexts[ofPause]));
    else
        std::snprintf(out, size, "%s", PortText_Line(getItemText(text)));
}

void put(Box *box, Item item)
{
    // The result holds the item itself, so that a row can be recognised even after the lobby's row
    // has come or gone.
    const i32 text = item == kHeading ? i32{kTextOnlineTitle} : i32{kTextSpectator} + i32{item};
    BtlMenuItem &place = box->items[box->level.count++];
    place = {};
    place.texts[0] = place.texts[1] = static_cast<i16>(text);
    place.result = item;
    place.isDisabled = item == kHeading;
}

// The lobby may change while the menu is open.
void fillMain()
{
    const i32 cursor = sMain.level.cursor;
    sMain.level.count = 0;
    for (const Item item : {kHeading, kContinue, kView, kToLobby, kQuit})
        if (item != kToLobby || (isInLobby() && sView.isOwner))
            put(&sMain, item);
    // Row 0 is the heading and can't be lit. If the lobby's row goes while the cursor is on row 4,
    // only rows 1 to 3 are left, and the cursor returns to 1.
    sMain.level.cursor = 1 <= cursor && cursor < sMain.level.count ? cursor : 1;
}

// As the pause menu asks.
void fillSure()
{
    sSure.level = BtlMenu_PlainLevel(sSure.items, 0);
    if (const BtlMenuDef *pause = PauseMenu_PortConfirmBox()) {
        sSure.level = *pause;
        // The copied level still points at the pause menu's items. It is turned to the array of
        // this box, which then gets a copy of them, so nothing done here reaches the pause menu.
        sSure.level.items = sSure.items;
        sSure.level.openItem = -1;
        std::copy_n(pause->items.get(), pause->count, sSure.items);
    } else {
        for (const Item item : {kHeading, kYes, kNo})
            put(&sSure, item);
    }
    // "No" is lit first, so pressing cross twice in a row doesn't quit.
    sSure.level.cursor = kNoRow;
}

struct Size {
    i32 width, height;
};

Size measure(const BtlMenuDef &level)
{
    Size size;
    BtlMenu_PortSize(&level, &size.width, &size.height);
    return size;
}

constexpr i32 kSteps = 6;

void resize(BtlMenuDef *level, Size from, Size to, BtlMenuDef::State state)
{
    level->state = state;
    level->steps = 0;
    level->width = Real(from.width);
    level->height = Real(from.height);
    // Six calls of animate() cover the whole way: from a width of 0 to 300, each adds 50. An empty
    // Size stands for a box that isn't there yet or is to vanish.
    level->widthStep = Real(to.width - from.width) / Real(kSteps);
    level->heightStep = Real(to.height - from.height) / Real(kSteps);
    Snd_PlaySe(kSndMenus, state == BtlMenuDef::kGrows ? kScreenOpen : kScreenClose);
}

// True when the box has closed.
bool animate(BtlMenuDef *level)
{
    level->width += level->widthStep;
    level->height += level->heightStep;
    if (++level->steps < kSteps)
        return false;
    // Read before the state goes back to kOpen, which happens after shrinking too. Only the
    // returned true tells that the box is gone.
    const bool hasClosed = level->state == BtlMenuDef::kShrinks;
    level->state = BtlMenuDef::kOpen;
    return hasClosed;
}

void open()
{
    sMenu.isOpen = true;
    sMenu.asksAgain = false;
    sMenu.chosen = kNone;
    // An empty text makes narrate() begin with the heading again.
    sMenu.said[0] = 0;
    sMain.level = BtlMenu_PlainLevel(sMain.items, 0);
    fillMain();
    resize(&sMain.level, {}, measure(sMain.level), BtlMenuDef::kGrows);
}

void close(Item chosen)
{
    sMenu.chosen = chosen;
    // After a "Yes" it is the main box that shrinks away, and update() would go on animating the
    // question if this stayed set.
    sMenu.asksAgain = false;
    resize(&sMain.level, measure(sMain.level), {}, BtlMenuDef::kShrinks);
}

void askAgain()
{
    sMenu.asksAgain = true;
    fillSure();
    // The question takes the place of the main box, so it grows from that box's size and not from
    // nothing.
    resize(&sSure.level, measure(sMain.level), measure(sSure.level), BtlMenuDef::kGrows);
}

void finish()
{
    // Runs after the last step of shrinking. If nothing was chosen, the menu just goes away.
    sMenu.isOpen = false;
    if (sMenu.chosen == kToLobby)
        Port_LobbyDo(kLobbyBack, 0, 0);
    else if (sMenu.chosen == kQuit && isInLobby())
        Port_LobbyDo(kLobbyLeave, 0, 0);
    else if (sMenu.chosen == kQuit)
        Port_NetSpecLeave();
}

void changeView(i32 step)
{
    // The 3 keeps the sum from going negative: from view 0, a step of -1 gives (0 - 1 + 3) % 3 =
    // 2, the split screen.
    Port_NetSpecViewSet((Port_NetSpecView() + step + 3) % 3);
    Screen_PlaySound(kScreenMove);
}

void confirm(i32 item)
{
    if (item == kView)
        return changeView(1);
    if (item == kQuit)
        return askAgain();
    Screen_PlaySound(kScreenConfirm);
    close(item == kToLobby ? kToLobby : kNone);
}

constexpr u32 kDirections = kPadUp | kPadDown | kPadLeft | kPadRight;
constexpr u32 kBackButtons = kPadCircle | kPadTriangle | kPadStart;

void updateMain(u32 pressed)
{
    BtlMenuDef &level = sMain.level;
    const i32 rows = level.count - 1, item = level.items[level.cursor].result;
    if (pressed & (kPadUp | kPadDown)) {
        // The heading isn't among the rows, so the cursor runs from 1 to rows. With four rows,
        // down from 4 gives (3 + 1) % 4 + 1 = 1, and up from 1 gives (0 + 3) % 4 + 1 = 4.
        level.cursor = (level.cursor - 1 + (pressed & kPadDown ? 1 : rows - 1)) % rows + 1;
        Screen_PlaySound(kScreenMove);
    } else if (pressed & kDirections && item == kView) {
        // Up and down have been dealt with above, so what isn't right must be left.
        changeView(pressed & kPadRight ? 1 : -1);
    } else if (pressed & kPadCross) {
        confirm(item);
    } else if (pressed & kBackButtons) {
        close(kNone);
    }
}

void updateSure(u32 pressed)
{
    BtlMenuDef &level = sSure.level;
    if (pressed & kDirections) {
        // 1 + 2 - cursor swaps the two rows, whichever direction was pressed.
        level.cursor = kYesRow + kNoRow - level.cursor;
        Screen_PlaySound(kScreenMove);
    } else if (pressed & kPadCross && level.cursor == kYesRow) {
        Screen_PlaySound(kScreenConfirm);
        close(kQuit);
    } else if (pressed & (kPadCross | kBackButtons)) {
        // asksAgain stays set until the box has shrunk to the size of the main one; then update()
        // clears it, and the main menu, still open, takes over.
        resize(&level, measure(level), measure(sMain.level), BtlMenuDef::kShrinks);
    }
}

void update(u32 pressed)
{
    fillMain();
    BtlMenuDef &level = sMenu.asksAgain ? sSure.level : sMain.level;
    // Input counts only while the box stands still; what is pressed during the animation is
    // dropped.
    if (level.state == BtlMenuDef::kOpen)
        return sMenu.asksAgain ? updateSure(pressed) : updateMain(pressed);
    if (!animate(&level))
        return;
    // Only a box that has shrunk gets here: the question gives way to the main menu, and the main
    // menu ends.
    if (sMenu.asksAgain)
        sMenu.asksAgain = false;
    else
        finish();
}

u32 readStick(const PadRecord &pad)
{
    constexpr u8 kLow = 64, kHigh = 192;
    const u32 sideways = pad.leftX < kLow ? kPadLeft : pad.leftX > kHigh ? kPadRight : 0;
    return sideways | (pad.leftY < kLow ? kPadUp : pad.leftY > kHigh ? kPadDown : 0);
}

// What was pressed since the last call; directions again and again while they are held.
u32 readPad(i32 blanks)
{
    constexpr i32 kDelay = 24, kInterval = 6;
    PadRecord pad = kNeutralPad;
    Port_PadRead(0, &pad);
    // In the pad's record a pressed button is a 0 bit, hence the inversion. The cast drops the
    // high bits that ~ sets in the promoted value.
    const u32 buttons = static_cast<u16>(~pad.buttons) | readStick(pad);
    // `released` starts as 0, which reads as if everything had been held before, so a button that
    // is down at the first look doesn't count as pressed until it has been let go.
    const u32 before = ~std::exchange(sMenu.released, ~buttons), steady = buttons & before & kDirections;
    // A long frame counts for four blanks at most.
    sMenu.heldBlanks = steady ? sMenu.heldBlanks + std::clamp(blanks, 1, 4) : 0;
    if (sMenu.heldBlanks < kDelay)
        return buttons & ~before;
    // A held direction repeats after 24 blanks and then every 6, because the count falls back from
    // 24 to 18 and has to climb again.
    sMenu.heldBlanks -= kInterval;
    return (buttons & ~before) | steady;
}

// Nothing else reads a spectator's pad: a key from before the fight would wait, and open the menu when it begins.
u32 takeInput(i32 blanks)
{
    // Taken even when nobody is spectating, so an old request can't open the menu later.
    const bool isAsked = gPortSpecMenuAsk.exchange(0);
    return Port_NetSpectating() ? readPad(blanks) | (isAsked ? u32{kPadStart} : 0) : 0;
}

bool isPictureHeld()
{
    NetSpecStatus status;
    return Port_NetSpecStatus(&status) && status.catchUp >= 0;
}

void narrate()
{
    const BtlMenuDef &level = sMenu.asksAgain ? sSure.level : sMain.level;
    char item[sizeof sMenu.said], text[2 * sizeof item];
    // The line always begins with the lit item of the main menu. While the question is open, the
    // answer follows it, as in "Leave the Lobby? No". A new view changes the text as well, so it
    // is spoken without the cursor moving.
    writeText(sMain.level.items[sMain.level.cursor].result, item, sizeof item);
    if (sMenu.asksAgain) {
        const size_t used = std::strlen(item);
        std::snprintf(item + used, sizeof item - used, "? %s", PortText_Line(level.cursor == kYesRow ? "Yes" : "No"));
    }
    if (std::strcmp(item, sMenu.said) == 0)
        return;
    const bool isFirst = !sMenu.said[0];
    std::snprintf(text, sizeof text, "%s%s%s", isFirst ? PortText_Line(getItemText(kHeading)) : "", isFirst ? ". " : "",
                  item);
    std::strcpy(sMenu.said, item);
    PortA11y_Say(text, kSayInterrupts);
}

} // namespace

i32 PortSpecMenu_IsOpen()
{
    return sMenu.isOpen;
}

void PortSpecMenu_Wait()
{
    if (takeInput(1) & kPadStart)
        gPortSettingsRequest = 1;
}

i32 PortSpecMenu_Frame(i32 blanks)
{
    // Read before it is known whether the menu can show, so that the record of released buttons
    // keeps up with the pad.
    const u32 pressed = takeInput(blanks);
    const bool canShow = Port_NetSpectating() && BtlMenu_PortLive();
    // Here the menu ends without finish(), and a choice still waiting for the animation is
    // dropped.
    if (!canShow)
        sMenu.isOpen = false;
    // Has to come before update(), because fillMain() and finish() go by this view.
    Port_LobbyView(&sView);
    if (sMenu.isOpen)
        update(pressed);
    else if (pressed & kPadStart && canShow && !isPictureHeld())
        open();
    else if (pressed & kPadStart)
        gPortSettingsRequest = 1;
    if (!sMenu.isOpen)
        return 0;
    BtlMenu_PortDrawMenu(sMenu.asksAgain ? &sSure.level : &sMain.level);
    narrate();
    return 1;
}

const char16_t *PortSpecMenu_Text(i32 text)
{
    constexpr i32 kTexts = 14, kRoom = 96;
    // Each text has a buffer of its own, so a returned pointer holds until the same number is
    // asked for again. Numbers outside 0 to 13 share the first buffer.
    static char16_t sText[kTexts][kRoom];
    char line[4 * kRoom];
    writeText(text, line, sizeof line);
    std::replace(line, line + std::strlen(line), '<', '('); // the font's tags
    std::replace(line, line + std::strlen(line), '>', ')');
    char16_t *out = sText[0 <= text && text < kTexts ? text : 0];
    BtlMenu_Widen(out, kRoom, line);
    return out;
}
