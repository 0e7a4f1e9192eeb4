/*
 * Plays a guide's lines with their subtitles and moves his face, where the mouth talks only while
 * the voice sounds and the caller does not ask for silence.
 */
#include "menus/guide.h"

#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/voice.h"
#include "sound/stream.h"

void MenuGuide_Init(MenuGuide *guide, const void *lipTable, i32 voices)
{
    *guide = {};
    guide->lipTable = static_cast<const u8 *>(lipTable);
    guide->voices = voices;
    // Zero would be a real line, so "nothing said yet" has its own value.
    guide->line = MenuGuide::kNoLine;
}

void MenuGuide_Say(MenuGuide *guide, i32 line)
{
    guide->line = line;
    Voice_PlayWithSubtitle(guide->lipTable, guide->voices, line);
}

void MenuGuide_Animate(MenuGuide *guide, FlashPlayer *player, bool isSilent)
{
    const FlashClipRef eyes = Clip_FindFace(player, "_eye"), mouth = Clip_FindFace(player, "_mouth");
    FlashAnim_Face(player, eyes, mouth, &guide->blink, &guide->mouth, !isSilent && !Voice_IsStopped(0));
}
