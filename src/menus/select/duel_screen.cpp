/*
 * Builds one Flash animation with its pictures, windows and loaders from a single unpacked archive
 * member, and gives them back at the end. DuelScreen_Init comes first, because faces, stage picker
 * and windows work on its pack, textures and loaders; the owner then sets up its sides and calls
 * DuelScreen_InitStages. For a frame the sides are prepared before the movies are drawn, and the
 * windows follow. Once the choice stands, DuelScreen_SetUpBattle passes it on, which has to happen
 * before DuelScreen_Term.
 */
#include "menus/select/duel_screen.h"

#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/select/battle_rules.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/windows.h"
#include "modes/duel/duel.h"
#include "sys/files/archive.h"
#include "sys/flash/draw.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "text/lettering/name_font.h"
#include "ui/accessibility.h"

// In the picture lists the place counts as well as the numbers, so the empty pairs must stay:
// without one, the pictures behind it would move up.
const PickerParts kDuelPickerParts = {
    .reelPictures = {{17, 0},
                     {18, 1},
                     {17, 1},
                     {21, 0},
                     {18, 2},
                     {18, 4},
                     {18, 3},
                     {19, 0},
                     {},
                     {},
                     {23, 0},
                     {},
                     {},
                     {},
                     {},
                     {},
                     {},
                     {23, 1}},
    .panelPictures =
        {{26, 1}, {30, 1}, {28, 0}, {27, 1}, {23, 1}, {28, 1}, {29, 0}, {27, 0}, {29, 1}, {26, 0}, {30, 0}},
    .reel = {24, 25},
    .panel = {32, 33},
    .grid = 42,
    .icons = 45,
    .names = 43,
    .forms = 44,
    .costumeNames = 57,
};

namespace {

constexpr i32 kLitSongNameSheets = 3;
// kItems serves the item panels of both sides. kLegendWords is bound as textures, while the other
// three are handed over as plain entries.
constexpr i32 kHelp = 51, kItems = 53, kLegend = 54, kLegendWords = 55;

struct FaceClips {
    const char *picture, *mask;
};
constexpr FaceClips kFaceClips[2] = {{"mc_single_chara_l", "mc_face_mask_l"}, {"mc_single_chara_r", "mc_face_mask_r"}};

// Two states of the stage picker decide how a face looks: open hides the picture, covers turns on
// the mask clip and has the picture drawn through it.
void showFace(const DuelScreen *screen, FighterPicker *picker, FlashPlayer *player)
{
    const FaceClips &clips = kFaceClips[picker->side];
    const StagePicker &stage = screen->stage;
    const FlashClipRef mask = Clip_Find(player, nullptr, clips.mask);
    // The mask and the kFlashClipMasked flag below have to follow stage.covers together, or the
    // picture would be masked by a clip that is off.
    Flash_ClipSetFlags(player, &mask, kFlashClipMaskSource | kFlashClipVisible, stage.covers);
    const FlashClipRef picture = Clip_Find(player, nullptr, clips.picture);
    Flash_ClipSetFlags(player, &picture, kFlashClipVisible, !stage.open);
    Flash_ClipSetFlags(player, &picture, kFlashClipMasked, stage.covers);
    FacePicture_Show(&picker->loaders->faces[picker->side], player, clips.picture);
}

// Gives the side's own number for a human and 2 for the computer. Against the computer side 0
// gives 0 and side 1 gives 2, between two players they give 0 and 1, and with kDuelComputers both
// give 2.
i32 ownerOf(i32 side, i32 opponent)
{
    constexpr i32 kComputer = 2;
    const bool human = side == 0 ? opponent != kDuelComputers : opponent == kDuelAgainstPlayer;
    return human ? side : kComputer;
}

// The main animation, and the pictures for its bitmaps. The places of faces and chips stay empty, and so do those that
// only the team select has.
constexpr i32 kAnimation = 15;
// Side 0 has place 23 and side 1 place 22. Both are empty in kPictures, so binding the pictures
// puts nothing where DuelScreen_LoadFace wants a face.
constexpr i32 kFaceSlot[2] = {23, 22};
// The place in the table is the index into DuelScreen::textures. The last one filled is 24, and 25
// to 48 are empty because the list ends early. The size must agree with that array and with the
// count given in DuelScreen_Init.
constexpr ScreenPicture kPictures[49] = {{kStageNameSheets, 0},
                                         {kSongNameSheets, 0},
                                         {kLitSongNameSheets, 0},
                                         {1, 0},
                                         {2, 0},
                                         {},
                                         {},
                                         {},
                                         {},
                                         {5, 0},
                                         {7, 0},
                                         {},
                                         {},
                                         {},
                                         {},
                                         {},
                                         {8, 0},
                                         {9, 0},
                                         {10, 0},
                                         {11, 0},
                                         {12, 0},
                                         {47, 0},
                                         {},
                                         {},
                                         {21, 0}};

void learnNames(const void *pack)
{
    Port_CacheFighterNames(Archive_GetEntry<const TextTable>(pack, kDuelPickerParts.names),
                           Archive_GetEntry<const TextTable>(pack, kDuelPickerParts.forms));
}

// The windows get entries that lie inside the pack, so DuelScreen_Term ends them before it frees
// it.
void initWindows(const void *sprites)
{
    Port_NameFontSheets(Archive_GetTexture(sprites, kStageNameSheets), Archive_GetTexture(sprites, kSongNameSheets),
                        Archive_GetTexture(sprites, kLitSongNameSheets));
    learnNames(sprites);
    ItemPanel_Init(Archive_GetEntry(sprites, kItems), 0);
    ItemPanel_Init(Archive_GetEntry(sprites, kItems), 1);
    ItemHelp_Init(Archive_GetEntry(sprites, kHelp));
    IconWin_Init(Archive_GetEntry(sprites, kLegend), Archive_BindTextures(sprites, kLegendWords));
}

} // namespace

// True also when the computer plays both sides: the one pad then chooses for side 0 and side 1 in
// turn, as activeSide says.
bool DuelScreen::hasOnePad() const
{
    return playMode != kDuelAgainstPlayer;
}

// A cached name for fighter 0 is taken as the sign that the whole table is there. Otherwise the
// selection is unpacked just for its two text tables and freed again.
void DuelScreen_LearnNames()
{
    constexpr i32 kArchive = 0, kSelection = 2;
    char name[64];
    if (Port_CachedFighterName(0, name, sizeof name))
        return;
    // Has to be asked before Screen_LoadArchive, after which the slot would look loaded in either
    // case. A slot that was in use before the call stays loaded.
    const bool wasLoaded = gMenuArc[kSlotDuel];
    Screen_LoadArchive(kSlotDuel, kArchive);
    u8 *selection = Screen_Unpack(kSlotDuel, kSelection);
    learnNames(selection);
    Heap_Free(selection);
    if (!wasLoaded)
        Screen_FreeArchive(kSlotDuel);
}

// The textures are bound before Flash_Create, which takes them. The loaders must be ready before
// the owner loads a face or sets up the stages, since both hand them on.
void DuelScreen_Init(DuelScreen *screen, i32 slot, i32 member)
{
    screen->pack = Screen_Unpack(slot, member);
    // hasOnePad and the owners of the sides go by this copy, so duelOpponent has to be settled
    // before the call.
    screen->playMode = gProgress->duelOpponent;
    Screen_BindPictures(screen->pack, kPictures, 49, screen->textures);
    Flash_Create(&screen->player, Archive_GetEntry(screen->pack, kAnimation), screen->textures);
    Screen_ComparePictures(screen->player, kPictures, 49);
    Flash_Play(&screen->player, 1);
    initWindows(screen->pack);
    Loaders_Init(&screen->loaders, 2, true);
}

void DuelScreen_InitStages(DuelScreen *screen)
{
    StagePicker_Init(&screen->stage, screen->pack, &screen->player, screen->textures, &screen->loaders);
}

// The owner ends its pickers first, as they point to the loaders of this screen. The pack goes
// last, because the animation and the windows were made from data inside it.
void DuelScreen_Term(DuelScreen *screen)
{
    StagePicker_Term();
    IconWin_Term();
    ItemHelp_Term();
    ItemPanel_Term(1);
    ItemPanel_Term(0);
    Flash_Destroy(&screen->player);
    Loaders_Term(&screen->loaders);
    Heap_Free(screen->pack);
}

// Hands over the address of the side's texture place, the same one that DuelScreen_DrawMovies
// reads when it draws.
void DuelScreen_LoadFace(DuelScreen *screen, const FighterPicker &picker)
{
    FacePicture_Load(&screen->loaders, picker.side, Picker_GetCursorFighter(&picker),
                     &screen->textures[kFaceSlot[picker.side]]);
}

// Sets only the flag and the count. The owner's loop passes both to Screen_GetTurn, so the 60
// frames pass there and not here.
void DuelScreen_Leave(DuelScreen *screen)
{
    constexpr i32 kVersusFrames = 60;
    screen->flags |= DuelScreen::kLeaving;
    screen->leaveCountdown = kVersusFrames;
}

// Changes clips and picker state without drawing, so it has to run before DuelScreen_DrawMovies
// for the same frame to show it.
void DuelScreen_PrepareSide(DuelScreen *screen, FighterPicker *picker, bool hasTurn)
{
    showFace(screen, picker, &screen->player);
    Picker_ShowNames(picker, &screen->player);
    Picker_Prepare(picker, ownerOf(picker->side, screen->playMode), hasTurn);
}

// The two face textures are set for the length of the loop and taken back with nullptr, so they do
// not stay set for what is drawn afterwards.
void DuelScreen_DrawMovies(const DuelScreen *screen, FlashPlayer *const *movies, i32 count)
{
    Flash_PortPortraits(screen->textures[kFaceSlot[0]], screen->textures[kFaceSlot[1]]);
    for (i32 i = 0; i < count; i++) {
        // Each movie is drawn under its place in the list, 0 to 4 for the five of the fighter
        // select. The number goes back to 0 after the loop.
        Port_MenuMovie(i);
        Flash_Draw(movies[i]);
    }
    Port_MenuMovie(0);
    Flash_PortPortraits(nullptr, nullptr);
}

void DuelScreen_DrawWindows(const DuelScreen *screen)
{
    // The waiting text goes out first, so the windows come after it and lie on top.
    Font_FlushAll();
    IconWin_Draw();
    ItemPanel_Draw(0);
    ItemPanel_Draw(1);
    ItemHelp_Draw(screen->helpItem);
}

// The entry in members is the number of picks behind the same entry in teams; the fighter select
// passes one for each side. Stage and music are settled once here, so the battle gets the same
// numbers for everything it sets up.
void DuelScreen_SetUpBattle(DuelScreen *screen, const TeamPick *const (&teams)[2], const i32 (&members)[2])
{
    const i32 stage = StagePicker_DrawStage(&screen->stage);
    const i32 music = StagePicker_DrawMusic(&screen->stage);
    DuelRules_SetUpBattle(screen->playMode, stage, music, teams, members);
}
