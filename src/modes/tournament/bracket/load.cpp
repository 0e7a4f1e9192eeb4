// The bracket's data: its archive, and the animations made from it.
#include "menus/screen.h"
#include "menus/windows.h"
#include "modes/tournament/background.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/files/archive.h"
#include "sys/gfx/sprite.h"
#include "sys/screen/dialog.h"

namespace {

// Loads the tournament's archive and builds the screen from it: textures are bound into the work's
// arrays, players are created over these arrays, then come the windows, texts and tables. A new
// tournament starts with the title from its beginning and the guide, a return from a battle with
// the title at a label and the result's picture. The bracket's own movie is only created here; the
// talk's scenes start it.
constexpr i32 kFirstArchive = 6;

// Chips and faces of the fighters come later.
constexpr ScreenPicture kBracketPictures[26] = {{30, 0}, {30, 1}, {30, 2}, {30, 3}, {9, 1}, {9, 0}, {}, {8, 0}, {8, 1},
                                                {},      {},      {},      {},      {},     {},     {}, {},     {},
                                                {},      {},      {},      {},      {},     {},     {}, {7, 0}};
// An entry's index is also the index in the work's array, so an empty entry holds its place: {12,
// 0} has to stay at 5.
constexpr ScreenPicture kVersusPictures[6] = {{11, 0}, {}, {8, 0}, {8, 1}, {}, {12, 0}};
constexpr ScreenPicture kVictoryPictures[6] = {{11, 0}, {}, {8, 0}, {8, 1}, {}, {11, 1}};
// The empty places 5 and 6 are the two that kResultFaces names.
constexpr ScreenPicture kResultPictures[12] = {{15, 0}, {19, 0}, {17, 0}, {20, 0}, {19, 1}, {},
                                               {},      {18, 0}, {18, 2}, {18, 1}, {18, 3}, {15, 1}};
constexpr ScreenPicture kTitlePictures[38] = {
    {1, 0}, {28, 4}, {28, 0}, {28, 5}, {28, 1}, {28, 6}, {28, 2}, {28, 7}, {28, 3}, {5, 0},  {},      {},     {},
    {},     {},      {35, 1}, {37, 0}, {35, 0}, {32, 0}, {34, 2}, {34, 0}, {34, 3}, {34, 1}, {3, 0},  {3, 1}, {28, 8},
    {3, 2}, {2, 2},  {2, 0},  {2, 3},  {2, 1},  {3, 3},  {27, 1}, {6, 1},  {2, 5},  {2, 4},  {27, 0}, {6, 0},
};
constexpr ScreenPicture kBackgroundExtras[kTourBgExtras] = {{3, 3}, {28, 8}, {3, 2}};

void createPlayer(BracketWork *bracket, i32 movie, i32 entry, FlashTextures textures)
{
    Flash_Create(&bracket->players[movie], Archive_GetEntry(bracket->sprites, entry), textures);
}

// Without a label the movie runs from where it stands; with one it is started first and then moved
// there.
void play(BracketWork *bracket, i32 movie, const char *label)
{
    Flash_Play(&bracket->players[movie], 1);
    if (label)
        Flash_GotoLabel(&bracket->players[movie], label, 1);
}

// The faces are set before the guide's player is created over guideTextures. A second set is bound
// only for a guide with eyes, so guideFaces[1] stays unset for the others. With two guides, the
// other one's textures begin at index 6 of the nine.
void loadGuides(BracketWork *bracket)
{
    constexpr i32 kFirstFace = 43, kSecondFace = 44, kOtherGuide = 45, kOtherSlot = 6;
    const i32 tournament = gProgress->tournament.tournament;
    const bool hasEyes = TourGuide_HasEyes(tournament);
    bracket->guideFaces[0] = Archive_BindTextures(bracket->sprites, kFirstFace);
    TourGuide_SetFace(bracket->guideTextures, bracket->guideFaces[0], hasEyes);
    if (hasEyes)
        bracket->guideFaces[1] = Archive_BindTextures(bracket->sprites, kSecondFace);
    if (tournament == kTwoGuides)
        TourGuide_SetFace(bracket->guideTextures + kOtherSlot, Archive_BindTextures(bracket->sprites, kOtherGuide),
                          true);
    createPlayer(bracket, kMovieGuide, 29, bracket->guideTextures);
}

void loadWindows(BracketWork *bracket, bool isResumed)
{
    constexpr i32 kSmall = 0;
    const u8 *sprites = bracket->sprites;
    bracket->messages = Archive_GetEntry<const TextTable>(sprites, 25);
    bracket->lipTable = Archive_GetEntry(sprites, 39);
    MsgWin_Init(Archive_GetEntry(sprites, 26), bracket->messages, 1);
    // After a battle the window is not opened here: the result's picture comes first, and its
    // scene hides the messages.
    if (!isResumed)
        MsgWin_Open();
    Dialog_Init(Archive_GetEntry(sprites, 36), nullptr, kSmall);
    GetWin_Init(Archive_GetEntry(sprites, 42), 0);
}

void loadTexts(BracketWork *bracket)
{
    // Each side has presets of its own: side 1 takes 2 for the name and 4 for the form.
    constexpr i32 kNamePresets = 1, kFormPresets = 3;
    for (i32 side = 0; side < 2; side++) {
        TextBox_Init(&bracket->names[side], Archive_GetEntry<const TextTable>(bracket->sprites, 21),
                     kNamePresets + side);
        TextBox_Init(&bracket->forms[side], Archive_GetEntry<const TextTable>(bracket->sprites, 22),
                     kFormPresets + side);
    }
}

} // namespace

void Bracket_Load(BracketWork *bracket)
{
    const i32 tournament = gProgress->tournament.tournament;
    const bool isResumed = gProgress->flags & ProgressRecord::kTournamentRuns;
    // The tournaments' archives follow one another: tournament 3 has the file at menuArchives + 9.
    bracket->sprites = Sprite_LoadFile(gProgress->menuArchives + kFirstArchive + tournament);
    const u8 *sprites = bracket->sprites;

    Screen_BindPictures(sprites, kTitlePictures, 38, bracket->titleTextures);
    createPlayer(bracket, kMovieTitle, 4, bracket->titleTextures);
    play(bracket, kMovieTitle, isResumed ? "fl_title_in" : nullptr);
    Ref<TexRecord> extras[kTourBgExtras];
    Screen_BindPictures(sprites, kBackgroundExtras, kTourBgExtras, extras);
    TourBg_Init(tournament, extras);

    loadGuides(bracket);
    Screen_BindPictures(sprites, kBracketPictures, 26, bracket->bracketTextures);
    Screen_BindPictures(sprites, kVersusPictures, 6, bracket->versusTextures);
    Screen_BindPictures(sprites, kVictoryPictures, 6, bracket->victoryTextures);
    Screen_BindPictures(sprites, kResultPictures, 12, bracket->resultTextures);
    createPlayer(bracket, kMovieBracket, 10, bracket->bracketTextures);
    createPlayer(bracket, kMovieVersus, 13, bracket->versusTextures);
    createPlayer(bracket, kMovieVictory, 14, bracket->victoryTextures);
    createPlayer(bracket, kMovieResult, 16, bracket->resultTextures);
    if (isResumed)
        play(bracket, kMovieResult, "fl_in");
    else
        play(bracket, kMovieGuide, "fl_guide_in");

    loadWindows(bracket, isResumed);
    loadTexts(bracket);
    bracket->chips = Archive_GetEntry(sprites, 23);
    // Bracket_FillEntrants draws its fighters from these cells, so the grid has to be built before
    // a new tournament is filled.
    ChrGrid_Build(&bracket->cellCount, bracket->cells, Archive_GetList<GridCell>(sprites, 24), nullptr, nullptr);
    bracket->battles = Archive_GetEntry<const BracketBattles>(sprites, 31);
    bracket->prizeTable = Archive_GetEntry<const TourPrizeTable>(sprites, 41);
    // Both tables are used in place in the archive, so an entry too short for its table is
    // refused; otherwise the last rows would be read from beyond it. The battles need 300 bytes.
    if (File_GetRoom(bracket->battles) < sizeof(BracketBattles) ||
        File_GetRoom(bracket->prizeTable) < sizeof(TourPrizeTable))
        File_Refuse(sprites);
}
