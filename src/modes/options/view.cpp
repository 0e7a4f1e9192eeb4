// What the options draw.
#include "core/files/profile.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/main_menu/parts.h"
#include "menus/port_texts.h"
#include "menus/windows.h"
#include "modes/options/hud_editor.h"
#include "modes/options/parts.h"
#include "modes/save/save_data.h"
#include "sys/gfx/port_kit.h"
#include "sys/screen/color_fade.h"
#include "sys/screen/dialog.h"

namespace {

constexpr i32 kRowHeight = 32, kRowsOfSheet = 8;
// Plates 1 to 4 belong to the page that is shown, 5 to 8 to the one that goes out.
constexpr i32 kPagePlates = 4;
constexpr const char *kMenuPlate = "mc_menu_plate_%d";

FlashPlayer *movie()
{
    return &gOption->movie;
}

void show(const ClipName &name, bool on)
{
    Clip_Show(movie(), nullptr, name.text, on);
}

void show(const char *name, bool on)
{
    Clip_Show(movie(), nullptr, name, on);
}

void setOffset(const char *parent, const char *name, i32 x, i32 y)
{
    const FlashClipRef clip = Clip_Find(movie(), parent, name);
    Flash_ClipSetOffset(movie(), &clip, x, y);
}

// Words stand below one another in sheets of eight.
ClipCell getWord(i32 word, i32 width)
{
    // The remainder gives the row within a sheet and the callers divide by eight for the sheet.
    // Word 11 is row 3, at y 96, of sheet 1.
    return {0, word % kRowsOfSheet * kRowHeight, width, kRowHeight};
}

void setWord(const ClipName &plate, const char *name, i32 word, i32 width)
{
    Clip_SetText(movie(), plate.text, name, getWord(word, width), word / kRowsOfSheet);
}

// The words of each page's rows.
struct PageWords {
    // A run of consecutive words, found by the page's number.
    i32 first, count;
};
constexpr PageWords kPageWords[] = {{0, 4}, {4, 3}, {7, 4}, {11, 2}};

// The pointer is only a flag: null is plain, anything else lit. It must not be read through.
void drawHudLabel(void *isLit, FlashDrawState *clip)
{
    constexpr i32 kPlain = 60, kLit = 61;
    PortMainMenu_DrawLabel(isLit ? kLit : kPlain, clip, {0.0_r, 0.0_r, 512.0_r, 32.0_r});
}

// The game's data have no word for the row of the tag team's HUD.
void setHudLabel(bool on)
{
    // The fourth plate is shared by the pages, so the drawing of its own has to be taken off again
    // elsewhere, or the sound page's fourth row would bear the HUD's label.
    constexpr const char *kPlate = "mc_menu_plate_4";
    const FlashClipRef plain = Clip_Find(movie(), kPlate, "mc_menu_text_off");
    const FlashClipRef lit = Clip_Find(movie(), kPlate, "mc_menu_text_on");
    Flash_ClipSetCustomDraw(movie(), &plain, on ? drawHudLabel : nullptr, nullptr);
    // Address 1 is no object, just a value that isn't null, which drawHudLabel takes as lit.
    Flash_ClipSetCustomDraw(movie(), &lit, on ? drawHudLabel : nullptr, Ref<void>::at(1));
}

// More plates may be shown than there are words. The screen page shows four with three words, and
// setHudLabel fills the last.
void drawRows(i32 firstPlate, const PageWords &words, i32 shown)
{
    for (i32 row = 0; row < kPagePlates; row++) {
        const ClipName plate = Clip_Number(kMenuPlate, firstPlate + row);
        show(plate, row < shown);
        if (row < words.count)
            setWord(plate, "mc_menu_text", words.first + row, 512);
    }
}

// Plates 5 to 8 go out while a page comes in.
i32 outgoingPage()
{
    // A page is reached from the top, so there the top's rows go out. At the top itself,
    // transitionPage tells which page was left.
    if (gOption->page != kPageTop)
        return kPageTop;
    switch (gOption->transitionPage) {
    case 1:
        return kPageScreen;
    case 3:
        return kPageSound;
    default:
        return kPageController;
    }
}

void drawPlates()
{
    const i32 page = gOption->page;
    const PageWords &words = kPageWords[page], &outgoing = kPageWords[outgoingPage()];
    const bool hasHudRow = page == kPageScreen;
    // Only the page coming in gets the extra row; as an outgoing page the screen has its three
    // worded rows.
    drawRows(1, words, hasHudRow ? kPagePlates : words.count);
    drawRows(1 + kPagePlates, outgoing, outgoing.count);
    setHudLabel(hasHudRow);
    // The two bottom plates swap words: 0 and 1 at the top, 1 and 0 on the other pages.
    for (i32 plate = 0; plate < 2; plate++)
        setWord(Clip_Number("mc_bottom_plate_%d", plate + 1), "mc_bottom_text", (page != kPageTop) ^ plate, 256);
}

void drawScreenTypes()
{
    constexpr i32 kNameHeight = 40, kSize = 256;
    Clip_SetTex(movie(), nullptr, "mc_layout_bg", 2 * gSaveData->screenType);
    // Both the new and the previous type are set, each on its own pair of clips, so the two can be
    // seen while one replaces the other.
    const i32 types[] = {gOption->typeChoice, gOption->typePrevious};
    for (i32 i = 0; i < 2; i++) {
        Clip_SetCell(movie(), nullptr, Clip_Number("mc_type_image_%d", i + 1).text, {0, 0, kSize, kSize}, types[i]);
        // The names stand below one another, 40 high: type 2 starts at y 80.
        Clip_SetCell(movie(), nullptr, Clip_Number("mc_type_text_%d", i + 1).text,
                     {0, kNameHeight * types[i], 512, kNameHeight});
    }
}

// Goes from button to action to picture. In the default layout button 0 has action 2, so clip
// mc_button_text_6 gets the cell at 128, 80.
void drawLayout()
{
    constexpr i32 kClips[kOptionButtons] = {6, 7, 5, 4, 1, 0, 3, 2};
    constexpr i32 kWidth = 128, kHeight = 40, kMarkWidth = 48;
    constexpr ClipCell kActions[kOptionButtons] = {
        {128, 40, kWidth, kHeight}, {128, 120, kWidth, kHeight}, {128, 80, kWidth, kHeight}, {128, 0, kWidth, kHeight},
        {0, 0, kWidth, kHeight},    {0, 40, kWidth, kHeight},    {0, 80, kWidth, kHeight},   {0, 120, kWidth, kHeight},
    };
    const i32 *layout = Option_GetShownLayout();
    for (i32 button = 0; button < kOptionButtons; button++) {
        const ClipName clip = Clip_Number("mc_button_text_%d", kClips[button]);
        const i32 action = layout[button];
        // An action outside 0 to 7 hides the text, and kActions isn't indexed with it.
        const bool isKnown = 0 <= action && action < kOptionButtons;
        show(clip, isKnown);
        if (isKnown)
            Clip_SetCell(movie(), nullptr, clip.text, kActions[action]);
    }

    // The buttons' own signs have the same order as the marks: the left column, then the right one.
    constexpr const char *kLitMark = "mc_button_mark_on";
    Clip_SetCell(movie(), nullptr, "mc_button_mark_off", {kMarkWidth, 0, kMarkWidth, 4 * kHeight});
    // The lit mark takes its piece from the same place in the sheet that it covers on the screen:
    // the column follows from keyMarkX, the height from keyMarkY.
    Clip_SetCell(movie(), nullptr, kLitMark,
                 {gOption->keyMarkX ? kMarkWidth : 0, gOption->keyMarkY, kMarkWidth, kHeight});
    setOffset(nullptr, kLitMark, gOption->keyMarkX, gOption->keyMarkY);
    show(kLitMark, gOption->keyEditing);
}

// Plates 1 and 2 carry the choices of an editor. Plates 3 and 4 are added only for the players,
// with what is being chosen for them.
void drawChoices()
{
    constexpr i32 kPlayers = 8, kFlags = 0, kLayouts = 10;
    const i32 texts = gOption->selectTextSet;
    const auto draw = [](i32 firstPlate, i32 word, bool on) {
        for (i32 i = 0; i < 2; i++) {
            const ClipName plate = Clip_Number("mc_select_plate_%d", firstPlate + i);
            show(plate, on);
            Clip_SetWords(movie(), plate.text, getWord(word + i, 256), (word + i) / kRowsOfSheet);
        }
    };
    // The first word of each pair, by OptionTexts: the stereo set, 3, shows words 4 and 5. The
    // entry for the volumes is never seen, as their plates are hidden.
    constexpr i32 kWords[] = {2, 6, kPlayers, 4, 0, 6, 6, 0};
    draw(1, kWords[texts], texts != kTextsVolumes);
    draw(3, gOption->pickerKind ? kLayouts : kFlags, texts == kTextsPlayers);
}

void drawVolumes()
{
    constexpr i32 kDigit = 32, kStep = 35;
    struct Volume {
        const char *plates, *marker;
        i32 shown;
    };
    const Volume volumes[] = {{"mc_vol_plate_bgm_%d", "mc_vol_now_bgm", gOption->shownMusicVolume},
                              {"mc_vol_plate_se_%d", "mc_vol_now_se", gOption->shownEffectVolume}};
    const bool on = gOption->selectTextSet == kTextsVolumes;
    show("mc_vol_window", on);
    for (const Volume &volume : volumes) {
        for (i32 level = 0; level < 10; level++) {
            const ClipName plate = Clip_Number(volume.plates, level);
            show(plate, on);
            // Digits stand four to a row: 6 is at column 2, row 1, which is 64, 32.
            Clip_SetText(movie(), plate.text, "mc_vol_num", {level % 4 * kDigit, level / 4 * kDigit, kDigit, kDigit});
        }
        show(volume.marker, on);
        Clip_SetCell(movie(), nullptr, volume.marker, {0, 0, 64, 128});
        // The marker stands at the confirmed level, not the one being tried: level 9 moves it 315
        // to the right.
        setOffset(nullptr, volume.marker, kStep * volume.shown, 0);
    }
}

// Songs past the end of the album hide their plate, and their id isn't read.
void drawSong(i32 plate, i32 song)
{
    static constexpr ClipWindow kList = {0, 512, 69, 372}; // songs that scroll are cut off at its edges
    const ClipName name = Clip_Number("mc_bgm_plate_%d", plate);
    const bool exists = song < gOption->bgmCount;
    show(name, exists);
    if (exists)
        setWord(name, "mc_bgm_text", gOption->bgmIds[song], 512);
    // Plates 2 to 5 lie inside the list. The first, the sixth and the extra one can cross its
    // edges, so only they are cut off.
    if (1 < plate && plate < OptionWork::kShownSongs)
        return;
    const FlashClipRef clip = Clip_Find(movie(), nullptr, name.text);
    Clip_SetWindow(movie(), &clip, &kList);
}

void drawSongs()
{
    constexpr i32 kScrolledPlate = 7;
    if (gOption->mode != kOptionSongs)
        return;
    for (i32 i = 0; i < OptionWork::kShownSongs; i++)
        drawSong(i + 1, gOption->bgmFirst + i);
    // A seventh plate carries the song that has just left the window, so that it can still be seen
    // while the list scrolls.
    drawSong(kScrolledPlate, gOption->bgmScrollIn);
    // The bar is scaled and placed by dividing by the count, which therefore can't be zero from
    // here on.
    if (!gOption->bgmCount)
        return;
    constexpr const char *kBar = "mc_bgm_scroll_bar";
    constexpr Real kSongHeight = 7.3000002_r, kTrack = 255.499985_r;
    const Real count(gOption->bgmCount);
    const FlashClipRef bar = Clip_Find(movie(), nullptr, kBar);
    // The bar's size is the share of the songs that are shown, its place the share that lies
    // above. With 12 songs the scale is 3.65, and with song 6 on top it stands 127 down.
    Flash_ClipSetScale(movie(), &bar, 1.0_r, kSongHeight * Real(OptionWork::kShownSongs) / count);
    setOffset(nullptr, kBar, 0, i32(kTrack * Real(gOption->bgmFirst) / count));
}

void drawArrows()
{
    constexpr i32 kRowOfEffects = 112;
    Clip_ShowArrows(movie(), gOption->bgmFirst, gOption->bgmEnd < gOption->bgmCount);
    Clip_SetCell(movie(), "mc_yajirusi_right", "mc_yajirusi_icon_right", {32, 0, 32, 32});

    // They stand beside the button that is changed, or the volume.
    const i32 mode = gOption->mode;
    // A button's arrows appear only while cross is held on it, not during the whole editing of the
    // layout.
    const bool isChanging = mode == kOptionKeys && gOption->crossHeld;
    const i32 x = isChanging ? gOption->keyMarkX : 0, y = isChanging ? gOption->keyMarkY : 0;
    // The second volume lies 112 below the first. This and y are never both set, since they belong
    // to different modes.
    const i32 row = mode == kOptionVolumes && gOption->selection ? kRowOfEffects : 0;
    setOffset(nullptr, "mc_yajirusi_right", x, y);
    // The right arrow gets the volume's row through the icon inside it, the left one through its
    // own offset.
    setOffset("mc_yajirusi_right", "mc_yajirusi_icon_right", 0, row);
    setOffset(nullptr, "mc_yajirusi_left", x, y + row);
    for (const char *arrow : {"mc_yajirusi_left", "mc_yajirusi_right"})
        show(arrow, isChanging || mode == kOptionScreenType || mode == kOptionVolumes);
}

void drawGuide()
{
    const FlashClipRef eyes = Clip_FindFace(movie(), "_eye"), mouth = Clip_FindFace(movie(), "_mouth");
    FlashAnim_Face(movie(), eyes, mouth, &gOption->guide.blink, &gOption->guide.mouth, true);
}

// What of a wide picture a 4:3 display would not show.
void drawSideBars()
{
    constexpr Real kNarrow = 1333.333333_r;
    constexpr u32 kBlack[4] = {0x80000000, 0x80000000, 0x80000000, 0x80000000};
    // The width of one bar on a page 512 wide. An aspect of 1778 gives about 256 * (1 - 0.75) =
    // 64; at 1333 or less it is below zero and nothing is drawn.
    const Real width = 256.0_r * (1.0_r - kNarrow / Real(Port_PageAspectMilli()));
    const bool isPlacing = gOption->mode == kOptionPosition || gOption->mode == kOptionResetPosition;
    if (!isPlacing || width <= 0.0_r)
        return;
    Port_MenuFill(1);
    // The second bar starts at its own width from the right edge, for example at 448 when it is 64
    // wide.
    for (const Real left : {0.0_r, 512.0_r - width}) {
        const PsPoint corners[4] = {{left, 0.0_r}, {left + width, 0.0_r}, {left, 448.0_r}, {left + width, 448.0_r}};
        Ps_ScreenQuad(corners, kBlack);
    }
    Port_MenuFill(0);
}

void drawMessage()
{
    // The HUD's row has a text of its own here, in English or Spanish by the game's profile; the
    // other rows show the guide's line.
    if (gOption->mode == kOptionScreen && gOption->cursor == kOptionTagHud)
        MsgWin_PortDrawString(PortText_Wrap(Port_GameProfileEnglish()
                                                ? "Arrange the Zuv Urav HUD\nover a battle preview."
                                                : "Organiza el HUD de Zuv Urav\nsobre una vista de combate."));
    else
        MsgWin_Draw(gOption->guide.line);
}

} // namespace

// The movie is advanced first, then its clips are set from the work and save records, and only
// then is it drawn. Clips set after Flash_Draw would show a frame late.
void Option_Draw()
{
    constexpr i32 kSongsIcon = 3, kIcons[] = {0, 1, 2, 4}; // by page
    Port_MenuPage(kPageOptions);
    Screen_DrawBackground(gOption->background);

    Flash_Advance(movie());
    drawGuide();
    // The song list is part of the sound page but has its own icon, so the mode is asked before
    // the page.
    IconWin_SetIcon(gOption->mode == kOptionSongs ? kSongsIcon : kIcons[gOption->page]);
    drawPlates();
    if (gOption->page == kPageScreen)
        drawScreenTypes();
    if (gOption->page == kPageController)
        drawLayout();
    drawChoices();
    drawVolumes();
    drawSongs();
    drawArrows();
    Flash_Draw(movie());
    // Drawn over the movie but under the windows, the messages and the dialogue, which remain
    // readable.
    drawSideBars();
    IconWin_Draw();
    drawMessage();
    ColorFade_Draw();
    // The card's dialogue advances here as well as being drawn, so leaving this out would keep
    // Option_Run waiting on cardBusy forever.
    if (gOption->cardBusy)
        Option_UpdateCard();
    else
        Dialog_Draw(1);
    // Comes last so that the editor covers the page and its windows.
    if (TagHudEditor_IsOpen())
        TagHudEditor_Draw();
    Port_MenuPage(0);
}
