// What the bracket screen draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/windows.h"
#include "modes/tournament/background.h"
#include "modes/tournament/bracket/bracket.h"
#include "sys/flash/draw.h"

#include <iterator>

namespace {

constexpr i32 kCell = 64;

struct Place {
    i32 x, y;
};
// The bottom row is evenly spaced, so it needs no table: position 3 stands at x 51 + 58 * 3 = 225.
constexpr i32 kFirstColumn = 51, kColumnWidth = 58, kFirstRow = 269; // of the sixteen at the start
// The first fourteen places each sit midway above two places of the row below: 80 lies between 51
// and 109, 138 between 80 and 196, 253 between 138 and 369. The last three do not follow that
// rule.
constexpr Place kHigherPlaces[] = {{80, 220},  {196, 220}, {311, 220}, {427, 220}, {543, 220}, {659, 220},
                                   {774, 220}, {890, 220}, {138, 201}, {369, 201}, {601, 201}, {832, 201},
                                   {253, 167}, {716, 167}, {84, 137},  {485, 137}, {286, 103}};

// One index runs through both sets: first the bottom row, then kHigherPlaces from kBracketPlaces
// on. A position past the table's end gives the corner 0, 0 instead of reading beyond it.
Place getPlace(i32 position)
{
    if (position < kBracketPlaces)
        return {kFirstColumn + kColumnWidth * position, kFirstRow};
    const i32 higher = position - kBracketPlaces;
    return higher < static_cast<i32>(std::size(kHigherPlaces)) ? kHigherPlaces[higher] : Place{0, 0};
}

// Picks one text out of a picture in which texts of equal height are stacked. Row 2 at height 32
// starts at y 64.
void setRow(FlashPlayer *player, const char *parent, const char *name, i32 row, i32 width, i32 height)
{
    Clip_SetCell(player, parent, name, {0, row * height, width, height});
}

void prepareTitle(BracketWork *bracket)
{
    FlashPlayer *player = &bracket->players[kMovieTitle];
    setRow(player, "mc_menu_title_plate", "mc_menu_title_text02", bracket->round, 256, 32);
    setRow(player, nullptr, "mc_victory_lose_result_text01", 1, 512, 128);
    // The runner-up's text is the second row, 64 further down.
    setRow(player, "mc_victory_plate", "mc_menu_victory_text", bracket->flags & BracketWork::kRunnerUp ? 1 : 0, 256,
           kCell);
}

// Both arrows share one picture, and x picks the half: 0 for the right arrow, 64 for the left.
void prepareArrow(BracketWork *bracket, const char *name, i32 x, bool on)
{
    FlashPlayer *player = &bracket->players[kMovieBracket];
    Clip_SetCell(player, "mc_scroll_yazirusi", name, {x, 0, kCell, kCell});
    Clip_Show(player, "mc_scroll_yazirusi", name, on);
}

// The arrows stay where they are on the screen.
void prepareScroll(BracketWork *bracket)
{
    // The right arrow goes out once the offset reaches -512, which matches the farthest view in
    // Bracket_GetViewX.
    constexpr i32 kAlmostRight = -511;
    FlashPlayer *player = &bracket->players[kMovieBracket];
    const bool canScroll = bracket->flags & BracketWork::kTakesInput;
    const i32 offset = i32(bracket->viewOffset);
    Flash_SetOffset(player, offset, 0);
    const FlashClipRef arrows = Clip_Find(player, nullptr, "mc_scroll_yazirusi");
    // The arrows are a clip inside the movie that has just been shifted, so the opposite offset
    // cancels the scroll. At -196 the movie goes 196 to the left and the arrows 196 back to the
    // right.
    Flash_ClipSetOffset(player, &arrows, -offset, 0);
    prepareArrow(bracket, "mc_yajirusi_r", 0, canScroll && offset >= kAlmostRight);
    prepareArrow(bracket, "mc_yajirusi_l", kCell, canScroll && offset < 0);
}

// Players have frames with their numbers.
void setFrame(FlashPlayer *player, i32 frame, const BracketEntrant &entrant)
{
    if (!(entrant.flags & BracketEntrant::kHuman))
        return;
    // Four frames to a row: player 5 has column 1, row 1, so the cell starts at 64, 64.
    const ClipCell cell = {entrant.player % 4 * kCell, entrant.player / 4 * kCell, kCell, kCell};
    Clip_SetCell(player, nullptr, Clip_Number("mc_tournament_frame_%d", frame).text, cell, 1);
}

void prepareEntrants(BracketWork *bracket)
{
    constexpr Real kDimmed = 0.6_r;
    FlashPlayer *player = &bracket->players[kMovieBracket];
    for (i32 i = 0; i < kBracketEntrants; i++) {
        const BracketEntrant &entrant = bracket->entrants[i];
        const Place place = getPlace(entrant.position);
        const FlashClipRef clip = Clip_Find(player, nullptr, Clip_Number("mc_tournament_chara%d", i).text);
        setFrame(player, i, entrant);
        Flash_ClipSetOffset(player, &clip, place.x, place.y);
        // An entrant in a fight is hidden here; prepareMatchMovie puts the match's own movie at
        // the place of the entrant in slot 0.
        Flash_ClipSetFlags(player, &clip, kFlashClipVisible, !(entrant.flags & BracketEntrant::kFighting));
        if (entrant.flags & BracketEntrant::kBeaten)
            Flash_ClipSetColor(player, &clip, kDimmed);
    }
}

// Serves the versus and the victory movie alike. While the movie is not playing, the match's
// entrants are not looked up at all.
void prepareMatchMovie(BracketWork *bracket, i32 movie)
{
    FlashPlayer *player = &bracket->players[movie];
    if (!(player->flags & FlashPlayer::kPlaying))
        return;
    for (i32 slot = 0; slot < 2; slot++)
        setFrame(player, slot, *Bracket_GetEntrant(bracket, slot));
    const Place place = getPlace(Bracket_GetEntrant(bracket, 0)->position);
    // This movie has its own player and does not inherit the bracket's scroll, so the view offset
    // is added by hand. A place at x 196 with an offset of -196 lands at 0.
    Flash_SetOffset(player, place.x + i32(bracket->viewOffset), place.y);
}

// Some fighters go by another line than their own.
i32 getNameLine(i32 fighter)
{
    if (fighter == 22 || fighter == 23)
        return 167;
    return fighter == 58 || fighter == 59 ? 165 : fighter;
}

struct SideClips {
    const char *name, *form, *number, *outcome;
};
// Indexed by the slot in the match: 0 is the left side, 1 the right.
constexpr SideClips kSides[2] = {
    {"mc_name_text_l", "mc_form_text_l", "mc_vs_number_l", "mc_victory_or_defeat_l"},
    {"mc_name_text_r", "mc_form_text_r", "mc_vs_number_r", "mc_victory_or_defeat_r"},
};

void prepareResultSide(BracketWork *bracket, i32 slot)
{
    constexpr i32 kWidth = 96, kColumns = 5;
    // The computer's picture follows those of eight players on the same sheet: index 8 in five
    // columns is column 3, row 1, hence 288, 64.
    constexpr ClipCell kComputer = {288, 64, kWidth, kCell};
    FlashPlayer *player = &bracket->players[kMovieResult];
    const SideClips &clips = kSides[slot];
    const BracketEntrant *entrant = Bracket_GetEntrant(bracket, slot);
    const i32 line = getNameLine(entrant->fighter);
    Clip_SetLine(player, nullptr, clips.name, line, &bracket->names[slot]);
    Clip_SetLine(player, nullptr, clips.form, line, &bracket->forms[slot]);

    const ClipCell number = {entrant->player % kColumns * kWidth, entrant->player / kColumns * kCell, kWidth, kCell};
    Clip_SetCell(player, nullptr, clips.number, entrant->flags & BracketEntrant::kHuman ? number : kComputer);
    // Four rows: 0 for the loser and 1 for the winner, then 2 and 3 for the same two in the
    // champion round.
    const i32 outcome = (slot == bracket->winnerSlot ? 1 : 0) + (bracket->round == kChampionRound ? 2 : 0);
    setRow(player, nullptr, clips.outcome, outcome, 256, kCell);
}

void drawMessage(const BracketWork *bracket)
{
    // Hiding leaves bracket->line untouched, so the same message is back as soon as the flag is
    // cleared.
    MsgWin_Draw(bracket->flags & BracketWork::kMessageHidden ? kNoTourLine : bracket->line);
}

// Draws both ends of the range too. The order of the movie constants is therefore the order of the
// layers, and renumbering them changes what covers what.
void drawMovies(BracketWork *bracket, i32 first, i32 last)
{
    for (i32 movie = first; movie <= last; movie++)
        Flash_Draw(&bracket->players[movie]);
}

} // namespace

// Turns a view's number into the x at which it begins. Views 1 to 11 have entries; 0, negative
// numbers and anything above 11 give 0.
i32 Bracket_GetViewX(i32 view)
{
    constexpr i32 kViews[] = {0, 80, 196, 312, 428, 512, 138, 370, 22, 484, 256, 50};
    return 0 < view && view < static_cast<i32>(std::size(kViews)) ? kViews[view] : 0;
}

// Brings every movie in line with the bracket's state before anything is drawn. The result's clips
// are left alone until that movie plays.
void Bracket_SetupDraw(BracketWork *bracket)
{
    prepareTitle(bracket);
    TourGuides_Prepare(&bracket->guides, &bracket->players[kMovieGuide], gProgress->tournament.tournament);
    prepareScroll(bracket);
    prepareEntrants(bracket);
    prepareMatchMovie(bracket, kMovieVersus);
    prepareMatchMovie(bracket, kMovieVictory);
    if (!(bracket->players[kMovieResult].flags & FlashPlayer::kPlaying))
        return;
    for (i32 slot = 0; slot < 2; slot++)
        prepareResultSide(bracket, slot);
}

// Later calls paint over earlier ones, so the order here decides the layers. The page and the
// portraits set at the start hold for the drawing between, and both are reset before returning.
void Bracket_Draw()
{
    BracketWork *bracket = gBracket;
    Port_MenuPage(kPageBracket);
    TourBg_Draw();
    Flash_PortPortraits(bracket->resultTextures[kResultFaces[0]], bracket->resultTextures[kResultFaces[1]]);
    Bracket_SetupDraw(bracket);
    drawMovies(bracket, kMovieBracket, kMovieVictory);
    // While the winner talks, the result and the title lie beneath the message and the guide is
    // drawn last. Otherwise the message comes first and the movies from guide to title go over it.
    if (bracket->flags & BracketWork::kWinnerTalks) {
        drawMovies(bracket, kMovieResult, kMovieTitle);
        drawMessage(bracket);
        drawMovies(bracket, kMovieGuide, kMovieGuide);
    } else {
        drawMessage(bracket);
        drawMovies(bracket, kMovieGuide, kMovieTitle);
    }
    Flash_PortPortraits(nullptr, nullptr);
    // Drawn after the portraits have been taken back, and on top of all the movies.
    GetWin_Draw();
    Port_MenuPage(0);
}
