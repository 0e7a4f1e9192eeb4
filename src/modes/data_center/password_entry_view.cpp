// What the password screen draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/data_center/password_entry.h"
#include "modes/data_center/password_window.h"
#include "sys/screen/dialog.h"

#include <cctype>
#include <cstdio>

namespace {

// Group 5 and number 1 give "mc_input_code_5_01", as the number is padded to two digits. The name
// comes back by value, so its text lives only as long as the returned ClipName.
ClipName nameKey(const DcKeyClip &key)
{
    ClipName name;
    std::snprintf(name.text, sizeof name.text, "mc_input_code_%d_%02d", key.group, key.number);
    return name;
}

// The arrows share one kind of letter clip, delete has its own, and whatever else lies under the
// cursor uses the kind for plain letters.
const char *nameLetterClip(char key)
{
    if (key == kKeyLeft || key == kKeyRight)
        return "mc_text_input_code_d_on";
    return key == kKeyDelete ? "mc_text_input_code_e_on" : "mc_text_input_code_a_on";
}

// The keyboard is one picture. What lies over it are the letters of lit keys, also of those that are fading out.
void drawKeys(DcPassWork *pass)
{
    constexpr i32 kWidth = 32, kHeight = 40, kSmallLetters = 160, kLetterRows = 4;
    FlashPlayer *player = &pass->players[kPassKeyboard];
    const char key = DcKey_Get(pass->key);
    // The key under the cursor decides for the whole page: if it is a small letter, the cells are
    // taken 160 lower, which is just below the four rows of 40.
    const i32 top = std::islower(key) ? kSmallLetters : 0;
    for (i32 row = 0; row < kLetterRows; row++) {
        for (i32 column = 0; column < kKeyColumns; column++) {
            const DcKeyClip clip = DcKey_GetClip({pass->key.page, row, column});
            // Groups and numbers count from 1, cells from 0. Group 2 and number 3 give x 64 and y
            // 40, or y 200 with small letters.
            Clip_SetCell(player, nameKey(clip).text, nameLetterClip(key),
                         {(clip.number - 1) * kWidth, (clip.group - 1) * kHeight + top, kWidth, kHeight});
        }
    }
    // The pages' keyboard pictures lie below each other in strips 128 high, so page 1 starts at y
    // 128.
    Clip_SetCell(player, nullptr, "mc_text_keyboard", {0, pass->key.page * 128, 512, 128});
}

// The three buttons are numbers 1 to 3 of group 5. The word on the second depends on the
// keyboard's page: row 3 of the sheet (y 192) on page 0, row 2 (y 128) on others.
void drawButtons(DcPassWork *pass)
{
    constexpr i32 kButtons = 5, kWidth = 256, kHeight = 64;
    const struct {
        const char *on, *off;
        i32 row;
    } kWords[] = {
        {"mc_text_input_code_b_on", "mc_text_input_code_b_off", 1},
        {"mc_text_input_code_c_on", "mc_text_input_code_c_off", pass->key.page ? 2 : 3},
        {"mc_text_input_code_b_on", "mc_text_input_code_b_off", 0},
    };
    FlashPlayer *player = &pass->players[kPassKeyboard];
    i32 number = 1;
    for (const auto &word : kWords) {
        const ClipName button = nameKey({kButtons, number++});
        const ClipCell cell = {0, word.row * kHeight, kWidth, kHeight};
        // Both the lit and the unlit clip get the word, so that it stays the same when the button
        // changes between them.
        Clip_SetCell(player, button.text, word.on, cell);
        Clip_SetCell(player, button.text, word.off, cell);
    }
}

void drawText(DcPassWork *pass)
{
    constexpr i32 kBelow = 10;
    FlashPlayer *player = &pass->players[kPassKeyboard];
    // One place more than the password's length is set, so the array of letters has to be that
    // long too.
    PassWin_SetText(player, pass->text.letters, kPasswordLength + 1);

    const FlashClipRef place = Clip_Find(player, nullptr, PassWin_NameClip(pass->text.cursor).text);
    const FlashClipRef cursor = Clip_Find(player, nullptr, "mc_input_cursor");
    i32 x = 0, y = 0, cursorX = 0, cursorY = 0;
    // The offset is cleared before the positions are read, so that the distance is measured from
    // where the cursor rests by itself. With the cursor at rest at x 50 and the letter's place at
    // x 200, the offset becomes 150.
    Flash_ClipSetOffset(player, &cursor, 0, 0);
    Flash_ClipGetPos(player, &place, &x, &y);
    Flash_ClipGetPos(player, &cursor, &cursorX, &cursorY);
    Flash_ClipSetOffset(player, &cursor, x - cursorX, y - cursorY + kBelow);
}

void drawCharacter(DcPassWork *pass)
{
    constexpr const char *kNames[] = {"mc_name_text_l", "mc_name_text_r"};
    constexpr const char *kForms[] = {"mc_form_text_l", "mc_form_text_r"};
    constexpr Real kStep = 0.05_r;
    FlashPlayer *player = &pass->players[kPassCharacter];
    FacePicture_Show(&pass->loaders.faces[0], player, "mc_single_chara_r", kStep);
    DcStatus_Draw(&pass->status, player);
    DcSlots_Draw(&pass->slots, player);
    for (i32 side = 0; side < 2; side++) {
        // Both sides show the same character, but each has text boxes of its own.
        Clip_SetLine(player, nullptr, kNames[side], pass->found.character, &pass->names[side]);
        Clip_SetLine(player, nullptr, kForms[side], pass->found.character, &pass->forms[side]);
    }
}

} // namespace

// The clips of both animations are set in each frame, though only that of the current page is
// drawn, so a change of page finds the other one up to date. The guide's line and the dialog are
// drawn after the animation to lie over it.
void DcPass_Draw(DcPassWork *pass)
{
    drawKeys(pass);
    drawButtons(pass);
    drawText(pass);
    drawCharacter(pass);
    MenuGuide_Animate(&pass->guide, &pass->players[pass->page], false);
    for (i32 page = 0; page < 2; page++)
        Dc_ScrollSky(&pass->players[page], &pass->skies[page]);

    Port_MenuPage(kPagePasswordEntry);
    Screen_DrawBackground(pass->background);
    Flash_Draw(&pass->players[pass->page]);
    MsgWin_Draw(pass->guide.line);
    Dialog_Draw(1);
    Port_MenuPage(0);
}

void DcPass_SendKey(DcPassWork *pass, const char *label)
{
    // The clip is that of the key under the cursor at the time of the call. To send a label to the
    // key being left, call this before the cursor moves.
    Clip_Goto(&pass->players[kPassKeyboard], nullptr, nameKey(DcKey_GetClip(pass->key)).text, label);
}
