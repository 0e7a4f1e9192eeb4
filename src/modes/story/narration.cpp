/*
 * Raises a text while its lines are read out one after the other. Narration_Begin copies the
 * text's record and sets both movements back; the animation's signal, seen by Narration_Speak,
 * then starts the voice and the rise together. From there they run apart, so either may end first.
 * Narration_Init must come before the first draw, as it ties the boxes to their texts.
 */
#include "modes/story/narration.h"

#include "menus/clips.h"
#include "menus/voice.h"
#include "sound/stream.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"

#include <algorithm>

void Narration_Init(Narration *narration, const TextTable *texts)
{
    for (TextBox &box : narration->boxes) {
        TextBox_Init(&box, texts, 0);
        TextBox_SetAlign(&box, kFontCentre);
        TextBox_SetDeferred(&box, 1);
        TextBox_SetRect(&box, 0, 512, 0, 417);
    }
}

void Narration_Begin(Narration *narration, const u8 *sagaData, i32 chapter, i32 room)
{
    constexpr i32 kTexts = 6, kLineHeight = 40;
    constexpr i32 kMostLines = 100, kLongestDelay = 3600; // nobody can go on before a damaged file's text is over
    const u8 *texts = Archive_GetEntry(sagaData, kTexts);
    // The records lie one behind the other, 8 numbers of 4 bytes each, so chapter 3 begins at byte
    // 96. The limits below change only this copy, not the file's data.
    narration->text = Mem_Read<Narration::Text>(texts + sizeof(Narration::Text) * static_cast<u32>(chapter));
    narration->text.lines = std::clamp(narration->text.lines, 0, kMostLines);
    for (i32 &delay : narration->text.delays)
        delay = std::min(delay, kLongestDelay);
    narration->scroll = 0.0_r;
    // 3 lines with a room of 230 rise by 40 * 3 + 230 = 350.
    narration->scrollEnd = Real(kLineHeight * narration->text.lines + room);
    narration->isScrolling = 0;
    narration->step = kNarrationWaits;
    narration->line = narration->timer = 0;
}

void Narration_Scroll(Narration *narration, Real speed)
{
    if (!narration->isScrolling)
        return;
    narration->scroll += speed;
    if (narration->scroll < narration->scrollEnd)
        return;
    narration->scroll = narration->scrollEnd;
    narration->isScrolling = 0;
}

NarrationStep Narration_Speak(Narration *narration, const FlashPlayer *player)
{
    constexpr i32 kVoices = 33974;
    constexpr u32 kSignalBegin = 1;
    const i32 line = narration->line;
    // Lines from the seventh on have no delay of their own and follow at once.
    const i32 delay = line < Narration::kDelays ? narration->text.delays[line] : 0;
    if (narration->step == kNarrationWaits && player->triggers & kSignalBegin) {
        narration->isScrolling = 1;
        // The timer is compared before it grows: a delay of 0 or less speaks on the first frame of
        // the pause, one of 30 on the 31st. It must be set back afterwards for the next line.
        narration->step = kNarrationPauses;
    } else if (narration->step == kNarrationPauses && narration->timer++ >= delay) {
        Voice_PlayWithSubtitle(nullptr, kVoices, narration->text.firstLine + line);
        narration->timer = 0;
        narration->step = kNarrationSpeaks;
    } else if (narration->step == kNarrationSpeaks && Voice_IsStopped(0)) {
        narration->line++;
        narration->step = narration->line < narration->text.lines ? kNarrationPauses : kNarrationOver;
    }
    return narration->step;
}

void Narration_Draw(Narration *narration, FlashPlayer *player)
{
    for (i32 i = 0; i < Narration::kShownLines; i++) {
        // Boxes beyond the text's lines get -1 in place of a line: with 2 lines that is the third
        // box.
        const i32 line = i < narration->text.lines ? narration->text.firstLine + i : -1;
        Clip_SetLine(player, nullptr, Clip_Number("mc_episode_text_%d", i + 1).text, line, &narration->boxes[i],
                     -i32(narration->scroll));
    }
}
