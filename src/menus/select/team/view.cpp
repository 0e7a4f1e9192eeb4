// What the team select draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/numbers.h"
#include "menus/select/tag_select.h"
#include "menus/select/team_select.h"

namespace {

bool isMapOpen()
{
    return gTeamSel->flags & TeamSelWork::kMapOpen;
}

void showSide(i32 number)
{
    TeamSelWork *work = gTeamSel;
    // With one pad the second side has to wait until the first team is ready; with two, both sides
    // have their turn at once.
    const bool hasTurn = number == 0 || !work->hasOnePad() || work->sides[0].state == kTeamReady;
    DuelScreen_PrepareSide(work, &work->sides[number].picker, hasTurn);
    TeamSide_Prepare(&work->sides[number]);
}

void showLimit()
{
    constexpr i32 kWidth = 64, kHeight = 32;
    FlashPlayer *player = &gTeamSel->player;
    const i32 level = gTeamSel->limitLevel;
    // The cells lie in two columns: level 0 at (0, 0), level 1 at (64, 0) and level 2 at (0, 32).
    const ClipCell limit = {level % 2 * kWidth, level / 2 * kHeight, kWidth, kHeight};
    Clip_SetCell(player, nullptr, "mc_dp_max_l", limit);
    Clip_SetCell(player, nullptr, "mc_dp_max_r", limit);
    Num_Draw(player, "mc_dp_total_l_%d", 0, 2, gTeamSel->sides[0].cost, 32, 64, kZerosShown);
    Num_Draw(player, "mc_dp_total_r_%d", 0, 2, gTeamSel->sides[1].cost, 32, 64, kZerosShown);
}

// In the draft the map covers the whole screen.
void hideFacesInDraft()
{
    constexpr const char *kClips[] = {"mc_single_chara_l", "mc_single_chara_r", "mc_name_text_l",
                                      "mc_name_text_r",    "mc_form_text_l",    "mc_form_text_r"};
    // Runs while the map is open and once more after it has closed, when sTagFacesHidden is still
    // set, to show the clips again. After that the clips are left alone.
    if (!sTagSelectActive || (!isMapOpen() && !sTagFacesHidden))
        return;
    sTagFacesHidden = isMapOpen();
    for (const char *name : kClips)
        Clip_Show(&gTeamSel->player, nullptr, name, !isMapOpen());
}

void drawMovies()
{
    TeamSide *sides = gTeamSel->sides;
    FlashPlayer *movies[] = {&gTeamSel->player,
                             &sides[0].player,
                             &sides[1].player,
                             &sides[0].picker.reel.player,
                             &sides[1].picker.reel.player,
                             &sides[0].picker.panel.player,
                             &sides[1].picker.panel.player};
    // With the draft's map open only the first movie is drawn, so the screen's own player has to
    // stay at the head of the list.
    DuelScreen_DrawMovies(gTeamSel, movies, sTagSelectActive && isMapOpen() ? 1 : 7);
}

void drawWindows()
{
    for (const TeamSide &side : gTeamSel->sides) {
        // If both sides show help, the second one's item wins; if neither does, helpItem keeps its
        // value.
        if (side.picker.state == kPickerHelp)
            gTeamSel->helpItem = side.picker.helpItem;
    }
    DuelScreen_DrawWindows(gTeamSel);
}

} // namespace

// Everything that changes clips, from showSide to hideFacesInDraft, comes before drawMovies, so
// that the changes appear in this frame.
void TeamSel_Draw()
{
    Port_MenuPage(kPageFighters);
    StagePicture_Draw(&gTeamSel->loaders.stage);
    showSide(0);
    showSide(1);
    StagePicker_Prepare(&gTeamSel->stage);
    if (gTeamSel->limited)
        showLimit();
    hideFacesInDraft();
    drawMovies();
    drawWindows();
    Port_MenuPage(0);
}
