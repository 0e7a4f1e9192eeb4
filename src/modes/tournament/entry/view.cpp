// What the entry select draws.
#include "gs/placement/placement.h"
#include "menus/clips.h"
#include "menus/select/item_help.h"
#include "menus/select/item_panel.h"
#include "menus/windows.h"
#include "modes/tournament/background.h"
#include "modes/tournament/entry/entry_select.h"
#include "sys/flash/draw.h"
#include "sys/font/font.h"

#include <algorithm>

namespace {

// A list of all players: who has picked, and who is yet to.
void prepareEntrants(EntrySelWork *select)
{
    FlashPlayer *player = &select->player;
    for (i32 i = 0; i < kMostEntrants; i++) {
        const ClipName waiting = Clip_Number("mc_entry_text_%d", i);
        const ClipName done = Clip_Number("mc_entry_decision_text_%d", i);
        // Two columns of 64 by 32: player 5 has column 1, row 2, so the cell starts at 64, 64.
        const ClipCell cell = {i % 2 * 64, i / 2 * 32, 64, 32};
        const bool isDone = i < select->entrant;
        // With three humans and entrant at 1, player 0 shows as done and players 1 and 2 as
        // waiting. Players 3 to 7 show neither.
        Clip_Show(player, nullptr, waiting.text, !isDone && i < gProgress->tournament.humans);
        Clip_SetText(player, waiting.text, "mc_entry_text", cell);
        Clip_Show(player, nullptr, done.text, isDone);
        Clip_SetCell(player, nullptr, done.text, cell);
    }
}

} // namespace

// Clips are prepared first, then drawn from back to front.
void EntrySel_Draw()
{
    EntrySelWork *select = gEntrySel;
    FlashPlayer *player = &select->player;
    const TournamentProgress &chosen = gProgress->tournament;
    Port_MenuPage(kPageTournamentEntry);
    TourBg_Draw();
    FacePicture_Show(&select->loaders.faces[0], player, "mc_single_chara_l");
    Picker_ShowNames(&select->picker, player);
    prepareEntrants(select);
    // During the farewell entrant is one past the last player. The limit keeps the last one on
    // show: with four humans, 4 becomes 3.
    Picker_Prepare(&select->picker, std::min(select->entrant, chosen.humans - 1), chosen.tournament != kPresetPicks);
    TourGuides_Prepare(&select->guides, &select->guidePlayer, chosen.tournament);

    Flash_PortPortraits(nullptr, select->textures[EntrySelWork::kFaceSlot]);
    Flash_Draw(player);
    // Text still waiting goes out here, so the reel and the panel cover it.
    Font_FlushAll();
    Flash_Draw(&select->picker.reel.player);
    Flash_Draw(&select->picker.panel.player);
    MsgWin_Draw(select->line);
    Flash_Draw(&select->guidePlayer);
    // Reset before the item panel and its help, which are drawn without a portrait.
    Flash_PortPortraits(nullptr, nullptr);
    ItemPanel_Draw(0);
    ItemHelp_Draw(select->picker.helpItem);
    Port_MenuPage(0);
}
