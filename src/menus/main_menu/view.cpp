// What the main menu draws.
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/main_menu/main_menu.h"
#include "menus/main_menu/parts.h"
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/save/save_data.h"

namespace {

constexpr const char *kPlateClip = "mc_menu_plate_%d";
// Plates 1 to 6 show a run of entries that starts at `first`; plate 7 stands outside the run and
// shows `outgoing`.
constexpr i32 kPlates = 6, kOutgoingPlate = 7;

// Cells of the icon's sheet that play while the entry is highlighted, by icon.
constexpr i32 kIconFrames[] = {4, 4, 4, 5, 5, 5, 5, 4, 5, 5, 4};

FlashPlayer *player()
{
    return &gMainMenu->player;
}

// An entry's number is also its icon's, except for the tag, online and net battle entries, which
// borrow icons 3 and 4. The result indexes kIconFrames, so an entry passed through unchanged must
// be below 11.
i32 iconOf(i32 entry)
{
    if (entry == kEntryTagTeam)
        return 3;
    return entry == kEntryOnline || entry == kEntryNetBattle ? 4 : entry;
}

// The port's own modes have labels that the game's data lacks. Plates are used again for other entries.
void setLabelCallback(const char *plate, const char *name, i32 entry, MainMenuLabel label)
{
    FlashDrawOver *callback = nullptr;
    // The tag entry draws its icons itself as well as its words. The online entry replaces only
    // the words, because its icon comes from the sheet.
    if (entry == kEntryTagTeam)
        callback = PortMainMenu_TagSprite;
    else if (entry == kEntryOnline && label != kLabelIcons)
        callback = PortMainMenu_OnlineLabel;
    const FlashClipRef clip = Clip_Find(player(), plate, name);
    // Null is set too, which takes off the callback that an earlier entry left on this plate. The
    // data pointer carries the label's number, not the address of an object.
    Flash_ClipSetCustomDraw(player(), &clip, callback, Ref<void>::at(label));
}

void drawText(const char *plate, i32 entry)
{
    constexpr i32 kRows = 8, kHeight = 32;
    const i32 text = entry == kEntryNetBattle ? 4 : entry; // the disc's name for its place
    // Each texture has eight rows of 32 pixels: entry 10 is in texture 1 at row 2, so its top is
    // 64.
    const ClipCell row = {0, text % kRows * kHeight, 512, kHeight};
    Clip_SetText(player(), plate, "mc_menu_text", row, text / kRows);
    setLabelCallback(plate, "mc_menu_text_off", entry, kLabelOff);
    setLabelCallback(plate, "mc_menu_text_on", entry, kLabelOn);
}

void drawIcons(const char *plate, i32 entry)
{
    constexpr i32 kSize = 64, kSmallSize = 48, kSheets = 10;
    const i32 icon = iconOf(entry);
    // This sheet has four icons in a row: icon 6 is at x 128, y 64. The playing icons below have
    // one row each instead, ten to a sheet, with the animation running along the row from x 0.
    Clip_SetCell(player(), plate, "mc_icon_off", {icon % 4 * kSize, icon / 4 * kSize, kSize, kSize});
    Clip_SetCell(player(), plate, "mc_icon_play", {0, icon % kSheets * kSmallSize, kSmallSize, kSmallSize},
                 icon / kSheets);
    setLabelCallback(plate, "mc_icon_off", entry, kLabelIcons);
    setLabelCallback(plate, "mc_icon_play", entry, kLabelIcons);
}

void drawPlate(i32 plate, i32 place)
{
    // The list wraps round: with 9 entries and `first` at 7, plate 4 has place 10 and shows entry
    // 1. The place must not be negative and the list must not be empty.
    const i32 entry = gMainMenu->entries[place % gMainMenu->entryCount];
    const ClipName name = Clip_Number(kPlateClip, plate);
    drawText(name.text, entry);
    drawIcons(name.text, entry);
}

// Must follow drawPlate for the highlighted plate: drawIcons puts the same clip back on its first
// cell in each frame, and also chooses the sheet, which isn't passed here.
void playHighlightedIcon()
{
    constexpr i32 kSize = 48;
    const i32 entry = MainMenu_GetHighlighted(), icon = iconOf(entry);
    const i32 top = icon % 10 * kSize;
    // These are edges, not a size as in ClipCell: icon 4 gives 0, 192, 48, 240.
    const i32 firstCell[4] = {0, top, kSize, top + kSize};
    const i32 period = entry == kEntryDuel || entry == kEntryTagTeam ? 3 : 6;
    // Cursor 0 means plate 2. The icon's row comes from MainMenu_GetHighlighted, so both must mean
    // the same entry, or the plate would play another one's icon.
    const ClipName plate = Clip_Number(kPlateClip, gMainMenu->cursor + 2);
    const FlashClipRef clip = Clip_Find(player(), plate.text, "mc_icon_play");
    FlashAnim_Sheet(player(), &clip, &gMainMenu->iconTimer, &gMainMenu->iconFrame, firstCell, kIconFrames[icon], 1,
                    period);
}

void drawGuides()
{
    for (i32 guide = 0; guide < kGuides; guide++)
        FlashAnim_Face(player(), Clip_FindFace(player(), "_eye", guide), Clip_FindFace(player(), "_mouth", guide),
                       &gMainMenu->blinks[guide], &gMainMenu->talks[guide], guide == gMainMenu->guide);
}

void drawBalls()
{
    constexpr i32 kSize = 64;
    for (i32 ball = 0; ball < 7; ball++) {
        const ClipName name = Clip_Number("mc_ch_a_qz_%d", ball + 1);
        // Bit 0 belongs to the clip with number 1. Clips of missing balls are hidden again in each
        // frame.
        const bool held = gSaveData->ballFlags >> ball & 1;
        Clip_Show(player(), nullptr, name.text, held);
        if (held)
            Clip_SetCell(player(), name.text, "mc_zephraball", {ball % 4 * kSize, ball / 4 * kSize, kSize, kSize});
    }
}

// The scroll position is kept in `place` between frames, so each cloud needs one of its own.
void drawCloud(const char *name, Real *place, Real speed)
{
    constexpr i32 kSky[4] = {0, 0, 512, 256};
    const FlashClipRef clip = Clip_Find(player(), nullptr, name);
    FlashAnim_Scroll(player(), &clip, kSky, place, nullptr, speed, 0.0_r);
}

void drawDescription()
{
    const i32 entry = MainMenu_GetHighlighted();
    // The tag text is in no table and is drawn as a string. The online entries pick their line by
    // guide, from the lines that MainMenu_BuildMessages can replace.
    if (entry == kEntryTagTeam)
        MsgWin_PortDrawString(MainMenu_GetTagText());
    else
        MsgWin_Draw(entry == kEntryOnline || entry == kEntryNetBattle ? kOnlineMessages + gMainMenu->guide
                                                                      : gMainMenu->voice);
}

} // namespace

void MainMenu_Draw()
{
    MainMenuWork *menu = gMainMenu;
    Port_MenuPage(kPageMainMenu);
    Screen_DrawBackground(menu->background);

    // All changes to clips come before Flash_Draw, which draws them together. The two windows have
    // players of their own and are drawn afterwards, over the menu.
    drawGuides();
    for (i32 plate = 1; plate <= kPlates; plate++)
        drawPlate(plate, menu->first + plate - 1);
    playHighlightedIcon();
    drawPlate(kOutgoingPlate, menu->outgoing);
    Clip_SetCell(player(), nullptr, "mc_menu_yajirusi_up", {0, 32, 32, 32});
    Clip_SetCell(player(), nullptr, "mc_menu_yajirusi_down", {32, 32, 32, 32});
    drawBalls();
    drawCloud("mc_bg_cloud_a", &menu->clouds[0], -0.355555555_r);
    drawCloud("mc_bg_cloud", &menu->clouds[1], -0.189629629_r);

    Flash_Draw(player());
    IconWin_Draw();
    drawDescription();
    Port_MenuPage(0);
}
