// What the player can do on each page of the character reference.
#include "console/console.h"
#include "menus/clips.h"
#include "menus/roster.h"
#include "menus/screen.h"
#include "menus/viewer/viewer.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/reference/parts.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/flash/format.h"
#include "sys/flash/timeline.h"
#include "sys/font/font.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <algorithm>
#include <string_view>

namespace {

constexpr const char *kOn = "fl_on_start";
constexpr const char *kOff = "fl_off_start";
constexpr const char *kPressed = "fl_ok";

// The cursor stays on rows 0 to 3. The fifth of kRows only fills the edge while the list rolls.
constexpr i32 kShownRows = 4;
constexpr i32 kVoices = 33463;
enum RefLine : i32 {
    kLineWelcome = 0,
    kLineBack = 1,
    kLineIdle = 2, // seven
    kLineComments = 9,
};

const PadState &pad()
{
    return gPad[0];
}

void gotoLabel(const char *label)
{
    Flash_GotoLabel(&gCharRef->player, label, 1);
}

// Clips count from 1 and rows from 0. It uses the current row, so send kOff before changing the
// row and kOn after.
void sendRow(const char *label)
{
    Clip_Goto(&gCharRef->player, nullptr, Clip_Number("mc_menu_plate2_%d", gCharRef->row + 1).text, label);
}

void sendPlate(const char *label)
{
    Clip_Goto(&gCharRef->player, nullptr, Clip_Number("mc_menu_plate_%d", gCharRef->plate + 1).text, label);
}

void sendCostumePlate(const char *label)
{
    Clip_Goto(&gCharRef->player, nullptr, "mc_menu_plate_5", label);
}

// Leaves gCharRef->line alone, unlike say: the message window works out a comment's line from
// commentLine and page instead.
void speak(i32 line)
{
    Voice_PlayWithSubtitle(gCharRef->lipTable, kVoices, line);
}

void say(i32 line)
{
    gCharRef->line = line;
    speak(line);
}

// Gives -1, 1 or 0, and back wins if both directions are down. It follows the repeating input, so
// a held button keeps stepping.
i32 step(u32 back, u32 on)
{
    return pad().gameRepeat & back ? -1 : pad().gameRepeat & on ? 1 : 0;
}

// Good for one step past either end: wrap(-1, 4) is 3 and wrap(4, 4) is 0. The count must not be
// 0, and a value below -count would stay negative.
i32 wrap(i32 value, i32 count)
{
    return (value + count) % count;
}

void moveRow(i32 by)
{
    sendRow(kOff);
    gCharRef->row += by;
    // At an edge the highlight stays and the list rolls instead. Down from row 3 gives 4, which is
    // clamped back to 3, while the cursor still moves on, so the top entry shifts by one.
    if (gCharRef->row < 0 || gCharRef->row >= kShownRows) {
        gCharRef->row = std::clamp(gCharRef->row, 0, kShownRows - 1);
        gCharRef->rolledUp = by > 0;
        gotoLabel(by > 0 ? "fl_chara_list_up" : "fl_chara_list_down");
    }
    gCharRef->cursor = wrap(gCharRef->cursor + by, gCharRef->count);
    sendRow(kOn);
    Screen_PlaySound(kScreenMove);
}

void jump(i32 by)
{
    constexpr i32 kFar = 4;
    const i32 cursor = gCharRef->cursor + kFar * by;
    // A far jump doesn't wrap by the remainder but lands on the opposite end: of 10 fighters, 8 +
    // 4 goes to 0 and 2 - 4 goes to 9. The row stays, so the entries change beneath the highlight.
    gCharRef->cursor = cursor < 0 ? gCharRef->count - 1 : cursor >= gCharRef->count ? 0 : cursor;
    Screen_PlaySound(kScreenMove);
}

void openDetails()
{
    sendRow(kPressed);
    // Lets getLine keep the guide's list line while the details come in.
    gCharRef->previousState = kRefList;
    gCharRef->state = kRefDetails;
    MsgWin_Close();
    IconWin_Close();
    sendPlate(kOn);
    FacePicture_Request(&gCharRef->loaders, 0, CharRef_GetCharacter());
    gotoLabel("fl_chara_details_in");
    Voice_StopWithLip();
    Screen_PlaySound(kScreenConfirm);
}

void leave()
{
    Screen_FadeOut();
    // CharRef_RunState runs nothing in this state. From here CharRef_Run waits for the fade and
    // the loaders.
    gCharRef->state = kRefLeaving;
    Screen_PlaySound(kScreenCancel);
}

// He never says the same thing twice in a row.
void idle()
{
    constexpr i32 kPatience = 300, kLines = 7;
    // The count stands still while a voice plays, because the second test is then skipped. He
    // speaks on the 301st silent call.
    if (!Voice_IsStopped(0) || ++gCharRef->idleFrames <= kPatience)
        return;
    i32 line = gCharRef->lastIdleLine;
    // Draws again until the line differs, which can end only because kLines is more than 1.
    while (line == gCharRef->lastIdleLine)
        line = kLineIdle + static_cast<i32>(Rand_Range(kLines));
    gCharRef->lastIdleLine = line;
    gCharRef->idleFrames = 0;
    say(line);
}

// Runs once, as no state leads back to it.
void runIntro()
{
    sendRow(kOn);
    gCharRef->state = kRefList;
    say(kLineWelcome);
}

void runList()
{
    if (pad().gamePressed & kGameTriangle)
        return leave();
    // With an empty list only leaving and the idle lines work. The other actions would divide by a
    // count of 0 or open a page for nobody.
    const bool any = gCharRef->count > 0;
    if (const i32 by = step(kGameUp, kGameDown); any && by)
        moveRow(by);
    else if (const i32 far = step(kGameLeft, kGameRight); any && far)
        jump(far);
    else if (any && pad().gamePressed & kGameCross)
        openDetails();
    else
        return idle();
    // Reached after a move, a jump or an opening, so each of them restarts the guide's patience.
    gCharRef->idleFrames = 0;
}

void turnPage(i32 by)
{
    // The row isn't touched, so on return the list has shifted and this fighter stands under the
    // same highlighted plate.
    gCharRef->cursor = wrap(gCharRef->cursor + by, gCharRef->count);
    gCharRef->turnedBack = by < 0;
    gotoLabel(by < 0 ? "fl_page_down" : "fl_page_up");
    FacePicture_Request(&gCharRef->loaders, 0, CharRef_GetCharacter());
    Screen_PlaySound(kScreenMove);
}

void closeDetails()
{
    constexpr i32 kLeftSide = 0;
    // The comment page puts the window on the right, so the side is set again before it opens.
    MsgWin_SetSide(kLeftSide);
    gotoLabel("fl_chara_details_cancel");
    sendPlate(kOff);
    // Only after sendPlate, which reads the plate to switch off. The next fighter's details then
    // start at the first plate.
    gCharRef->plate = 0;
    MsgWin_Open();
    IconWin_Open();
    gCharRef->state = kRefList;
    // Gives the guide his usual face back. Closing a comment doesn't, so the other face can stay
    // through the details.
    gCharRef->commentMessage = 0;
    say(kLineBack);
    Screen_PlaySound(kScreenCancel);
}

void openProfile()
{
    const char16_t *text = TextTable_GetLine(gCharRef->profileBox.table, 2 * CharRef_GetCharacter() + 1);
    gCharRef->scroll = 0;
    // Measured once on opening. The scroll limit and the arrows are both worked out from this
    // height.
    gCharRef->profileHeight = Font_GetHeight(text) + 4;
    gCharRef->state = kRefProfile;
    gotoLabel("fl_chara_1_in");
}

void sayFighterLine()
{
    constexpr u32 kLines = 2;
    Voice_PlayChara(0, CharRef_GetCharacter(), static_cast<i32>(Port_Rand() % kLines));
}

void openVoice()
{
    sayFighterLine();
    gCharRef->state = kRefVoice;
    gotoLabel("fl_voise_in");
}

// The panel of the comments bears the guide's name, which only the disc knows: it is the one that no other page has.
const char *findPanelLabel(std::string_view end)
{
    constexpr std::string_view kOthers[] = {"fl_chara_list", "fl_chara_details", "fl_chara_1", "fl_voise",
                                            "fl_model_view"};
    // Each frame begins with its name as a terminated string, so the frame pointer doubles as the
    // label. The first name with the right ending and no known beginning wins: "fl_voise_in" ends
    // in "_in" but is passed over. The result points into the movie's own data.
    for (const u8 *frame = gCharRef->player.root->frames; frame; frame = Flash_SkipNamed(frame, 1)) {
        const char *label = reinterpret_cast<const char *>(frame);
        const std::string_view name = label;
        const bool isOther = std::ranges::any_of(kOthers, [name](auto other) { return name.starts_with(other); });
        if (name.ends_with(end) && !isOther)
            return label;
    }
    return "";
}

void sayComment()
{
    constexpr i32 kMessages = 27;
    const i32 line = gCharRef->commentLine + gCharRef->page;
    const i32 *message =
        Archive_FindRow(Archive_GetEntry<const i32>(gCharRef->sprites, kMessages), line - kLineComments);
    gCharRef->commentMessage = message ? *message : 0;
    speak(line);
}

void openComment()
{
    constexpr i32 kRightSide = 1;
    // getLine adds this to commentLine and page, so an idle line left here, say 5, would show the
    // text five lines too far.
    gCharRef->line = 0;
    gCharRef->commentLine = kLineComments + CharRef_GetEntry(gCharRef->cursor).firstComment;
    gCharRef->page = 0;
    gCharRef->state = kRefComment;
    MsgWin_SetSide(kRightSide);
    MsgWin_Open();
    // Needs commentLine and page, so both are set above.
    sayComment();
    gotoLabel(findPanelLabel("_in"));
}

void openCostume()
{
    gCharRef->costume = 0;
    gCharRef->state = kRefCostume;
    sendCostumePlate(kOn);
    gotoLabel("fl_model_view_in");
}

void runDetails()
{
    // In the order of the plates: plate 2 opens the comment. A new page needs its place here and
    // in kRefPlates.
    constexpr void (*kOpen[kRefPlates])() = {openProfile, openVoice, openComment, openCostume};
    if (const i32 by = step(kGameUp, kGameDown)) {
        sendPlate(kOff);
        gCharRef->plate = wrap(gCharRef->plate + by, kRefPlates);
        sendPlate(kOn);
        Screen_PlaySound(kScreenMove);
    } else if (const i32 page = step(kGameLeft, kGameRight)) {
        turnPage(page);
    } else if (pad().gamePressed & kGameCross) {
        sendPlate(kPressed);
        kOpen[gCharRef->plate]();
        Screen_PlaySound(kScreenConfirm);
    } else if (pad().gamePressed & kGameTriangle) {
        closeDetails();
    }
}

void backToDetails(const char *label)
{
    gotoLabel(label);
    // The plate was left at its pressed label when the page opened, so it is lit again.
    sendPlate(kOn);
    gCharRef->state = kRefDetails;
}

void runProfile()
{
    constexpr i32 kSpeed = 2;
    if (pad().gamePressed & kGameTriangle) {
        backToDetails("fl_chara_1_out");
        // Scrolling starts at 0 in steps of 2, so going up ends exactly at 0. A profile lower than
        // kRefShownHeight has a negative limit and never scrolls.
        Screen_PlaySound(kScreenCancel);
    } else if (pad().gameHeld & kGameUp && gCharRef->scroll > 0) {
        gCharRef->scroll -= kSpeed;
    } else if (pad().gameHeld & kGameDown && gCharRef->scroll <= gCharRef->profileHeight - kRefShownHeight) {
        gCharRef->scroll += kSpeed;
    }
}

void runVoice()
{
    if (pad().gamePressed & kGameCross) {
        // Cuts the line that is still playing before another is drawn. It may be the same one
        // again.
        Voice_Stop(0);
        sayFighterLine();
    } else if (pad().gamePressed & kGameTriangle) {
        backToDetails("fl_voise_out");
        Screen_PlaySound(kScreenCancel);
        Voice_Stop(0);
    }
}

void closeComment(ScreenSound sound)
{
    MsgWin_Close();
    backToDetails(findPanelLabel("_out"));
    // With this, getLine goes on giving the comment's line, so the window closes on its own text.
    gCharRef->previousState = kRefComment;
    Voice_StopWithLip();
    Screen_PlaySound(sound);
}

void runComment()
{
    const bool pressed = pad().gamePressed & kGameCross;
    if (pad().gamePressed & kGameTriangle)
        return closeComment(kScreenCancel);
    // A page ends by cross or when its voice has run out, so the comments go on without the
    // player.
    if (!pressed && !Voice_IsStopped(0))
        return;
    // Three comments are pages 0 to 2, so leaving page 2 closes the panel. With one or none the
    // first page is also the last.
    if (gCharRef->page >= CharRef_GetEntry(gCharRef->cursor).comments - 1)
        return closeComment(pressed ? kScreenConfirm : kScreenCancel);
    gCharRef->page++;
    sayComment();
    if (pressed)
        Screen_PlaySound(kScreenConfirm);
}

void runCostume()
{
    const i32 character = CharRef_GetCharacter();
    // At least 1, since wrap divides by it.
    const i32 costumes = std::max(ChrTbl_WrapCostume(character, nullptr), 1);
    if (pad().gamePressed & (kGameUp | kGameDown)) {
        gCharRef->costume = wrap(gCharRef->costume + (pad().gamePressed & kGameUp ? -1 : 1), costumes);
        Screen_PlaySound(kScreenMove);
    } else if (pad().gamePressed & kGameCross) {
        sendCostumePlate(kPressed);
        // The page goes on drawing until the viewer has the model, then runViewWait switches to
        // kRefView. No button is read in between.
        gCharRef->state = kRefViewWait;
        ChrView_Show(character, gCharRef->costume, 0);
        Screen_PlaySound(kScreenConfirm);
    } else if (pad().gamePressed & kGameTriangle) {
        sendCostumePlate(kOff);
        backToDetails("fl_model_view_out");
        Screen_PlaySound(kScreenCancel);
    }
}

void runView()
{
    if (!(pad().gamePressed & kGameTriangle))
        return;
    ChrView_Hide();
    // The chosen costume is kept, so the plate comes back with the same number.
    sendCostumePlate(kOn);
    gCharRef->state = kRefCostume;
    Screen_PlaySound(kScreenCancel);
}

void runViewWait()
{
    if (ChrView_IsVisible())
        gCharRef->state = kRefView;
}

} // namespace

void CharRef_RunState()
{
    constexpr void (*kStates[])() = {runIntro,   runList,    runDetails, runProfile, runVoice,
                                     runComment, runCostume, runView,    runViewWait};
    // The table follows the values of CharRefState, and kRefLeaving has no entry, so it must be
    // ruled out before the lookup. The movie's kPad flag holds back every state, even those that
    // read no button.
    if (gCharRef->state != kRefLeaving && gCharRef->player.flags & FlashPlayer::kPad)
        kStates[gCharRef->state]();
}
