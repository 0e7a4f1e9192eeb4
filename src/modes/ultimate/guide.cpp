/*
 * Runs the guides' scripts and moves their faces. UbTalk_Update, called in each frame, performs a
 * step, waits until its voice ends or the player confirms, and goes on with the next.
 */
#include "modes/ultimate/guide.h"

#include "menus/animation.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "sound/stream.h"
#include "sys/random.h"

namespace {

constexpr i32 kVoice = 0;

bool isWaiting(const UbTalk &talk)
{
    return talk.line != UbTalk::kNoLine && talk.step == talk.performed && !Voice_IsStopped(kVoice);
}

void perform(UbTalk *talk, const UbTalkStep *steps, const void *lipTable)
{
    // The row with step 0 stops the search for a step the script doesn't have.
    while (steps->step && steps->step != talk->step)
        steps++;
    // Equal values make the next step wait for this line; a step set from outside to another value
    // starts at once.
    talk->step = talk->performed = steps->next;
    if (steps->line != UbTalk::kNoLine)
        UbTalk_Say(talk, steps->line, steps->guide, lipTable);
}

} // namespace

i32 UbTalk_Update(UbTalk *talk, const UbTalkStep *steps, const void *lipTable)
{
    if (!talk->step)
        return 0;
    if (talk->skip || !isWaiting(*talk)) {
        talk->skip = 0;
        perform(talk, steps, lipTable);
        return 0;
    }
    // The press only marks the line; the next call performs the following step.
    talk->skip = Screen_IsConfirmed();
    return talk->skip;
}

void UbTalk_Say(UbTalk *talk, i32 line, i32 guide, const void *lipTable)
{
    talk->line = line;
    talk->guide = guide;
    Voice_PlayWithSubtitle(lipTable, kUbVoices, line);
}

void UbGuide_Init(UbGuide *guide)
{
    constexpr i32 kLongestStart = 32;
    *guide = {.blink = Rand_Libc() % kLongestStart, .mouth = 0};
}

void UbGuide_Animate(FlashPlayer *player, UbGuide *guide, i32 number, bool speaks)
{
    const FlashClipRef eyes = Clip_FindFace(player, "_eye", number), mouth = Clip_FindFace(player, "_mouth", number);
    FlashAnim_Face(player, eyes, mouth, &guide->blink, &guide->mouth, speaks);
}
