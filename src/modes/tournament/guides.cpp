/*
 * Dresses the tournament guides in their faces, sends them in and out together with the message
 * window, and moves their eyes and mouths. The blinking and talking state is kept in the caller's
 * TourGuides, so the same record must be passed each time.
 */
#include "modes/tournament/guides.h"

#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/windows.h"
#include "sys/gfx/texture_set.h"

namespace {

void move(TourGuides *guides, FlashPlayer *player, i32 guide, i32 face)
{
    // Only the guide whose number equals speaker is passed as talking.
    FlashAnim_Face(player, Clip_FindFace(player, "_eye", face), Clip_FindFace(player, "_mouth", face),
                   &guides->blinks[guide], &guides->talks[guide], guide == guides->speaker);
}

} // namespace

// The face comes first, then the eyes half open and closed, then the mouth likewise.
void TourGuide_SetFace(Ref<TexRecord> *slots, const TexSet *face, bool hasEyes)
{
    slots[0] = TexSet_Get(face, 0);
    // Picture 1 goes into the last slot filled: slot 1 without eyes, slot 2 with them.
    slots[1] = TexSet_Get(face, hasEyes ? 3 : 1);
    if (hasEyes)
        slots[2] = TexSet_Get(face, 1);
}

bool TourGuide_HasEyes(i32 tournament)
{
    return tournament != 0 && tournament != 3;
}

void TourGuide_Send(FlashPlayer *player, bool in)
{
    Flash_GotoLabel(player, in ? "fl_guide_in" : "fl_guide_out", 1);
    if (in)
        MsgWin_Open();
    else
        MsgWin_Close();
}

void TourGuides_Prepare(TourGuides *guides, FlashPlayer *player, i32 tournament)
{
    if (tournament != kTwoGuides)
        return move(guides, player, 0, guides->face);
    // The first guide has face 0 alone. The second uses 1 or 2, as guides->face is 0 or 1.
    move(guides, player, 0, 0);
    move(guides, player, 1, 1 + guides->face);
}
