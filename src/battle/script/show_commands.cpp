// Commands for texts, fades, music and voices.
#include "battle/control.h"
#include "battle/script/commands.h"
#include "battle/script/facade.h"
#include "battle/script/story_work.h"
#include "battle/setup.h"
#include "modes/save/save_data.h"
#include "objects/face.h"
#include "objects/table.h"
#include "sound/sound.h"
#include "sound/stream.h"
#include "sys/files/file.h"
#include "sys/pads/pad.h"
#include "sys/screen/fade.h"
#include "sys/tasks/operands.h"

void BtlScriptCmd_LoadText()
{
    constexpr i32 kFirst = 623;

    // The story number picks the file, so it must be set first: story 4 loads file 627.
    gBtlScript.texts = static_cast<u8 *>(File_TryRequest(kFirst + gBtlScript.story));
}

void BtlScriptCmd_LoadLips()
{
    constexpr i32 kFirst = 734, kFirstOfOther = 846;

    // Both sets of voices have their own run of lip files: story 4 takes 738, or 850 with the
    // second voices.
    const i32 first = gSaveData->optFlags & SaveData::kSecondVoices ? kFirstOfOther : kFirst;
    gBtlScript.lips = static_cast<u8 *>(File_TryRequest(first + gBtlScript.story));
}

static u32 readColour()
{
    constexpr i32 kFull = 255, kOpaque = 128;

    const i32 r = Gsc_GetIntOr(kFull), g = Gsc_GetIntOr(kFull), b = Gsc_GetIntOr(kFull);
    return Font_PackColour(r, g, b, Gsc_GetIntOr(kOpaque));
}

static void readStyle(FontStyle *style)
{
    // The results of Gsc_FindOption aren't checked in this function, because each getter brings
    // its own fallback: without 'p' the spacing is 2 and the line spacing 5. Case matters: 'c'
    // colours the text, 'C' its shadow.
    Gsc_FindOption('a');
    style->scaleX = Gsc_GetFloatOr(1.0_r);
    style->scaleY = Gsc_GetFloatOr(1.0_r);
    Gsc_FindOption('s');
    style->scale = Gsc_GetFloatOr(1.0_r);
    Gsc_FindOption('c');
    style->colour = readColour();
    Gsc_FindOption('p');
    style->spacing = Gsc_GetIntOr(2);
    style->lineSpacing = Gsc_GetIntOr(5);
    Gsc_FindOption('w');
    style->align = Gsc_GetIntOr(kFontLeft);
    Gsc_FindOption('T');
    style->shadowMode = Gsc_GetIntOr(2);
    Gsc_FindOption('O');
    style->shadowX = static_cast<u16>(Gsc_GetIntOr(1));
    style->shadowY = static_cast<u16>(Gsc_GetIntOr(2));
    Gsc_FindOption('C');
    style->shadowColour = readColour();
}

void BtlScriptCmd_SetWindow()
{
    if (!Gsc_FindOption('l') || Gsc_GetInt() != 1)
        return;
    // Without 'n' window 0 is meant. Only 0 and 1 exist; another number is reported and ignored.
    const i32 number = Gsc_FindOption('n') ? Gsc_GetInt() : 0;
    if (number < 0 || number >= StoryWork::kWindows) {
        Story_Report("window", number);
        return;
    }
    StoryWork::Window *window = &gBtlScript.windows[number];
    // Starts from the font's current style, so fields that readStyle doesn't set still have a
    // value.
    window->style = *Font_GetStyle();
    Gsc_FindOption('d');
    window->x = Gsc_GetIntOr(0);
    window->y = Gsc_GetIntOr(0);
    readStyle(&window->style);
}

static i32 fade(i32 mode, void *work, i32 direction)
{
    i32 *polls = static_cast<i32 *>(work);
    // The duration has to be read before the options, which move the reader.
    const Real seconds = BtlScript_Begins(mode) ? Gsc_GetFloat() : 0.0_r;
    const i32 slot = Gsc_FindOption('W') ? kFadeScene : kFadePicture, waits = Gsc_FindOption('w');
    switch (mode) {
    case kGscUpdate:
        // The counter rises only once the fade is done, so the command ends one poll later: the
        // first such poll makes it 1, the second 2.
        return Fade_IsDone(slot) && ++*polls == 2;
    case kGscEnd:
        // Only a fade that the script waited for is reset at its end; one that runs on by itself
        // must not be cut off.
        if (waits)
            Fade_Reset(slot);
        return 0;
    default:
        *polls = 0;
        Fade_Start(slot, direction, seconds);
        return !waits;
    }
}

i32 BtlScriptCmd_FadeIn(i32 mode, void *work)
{
    return fade(mode, work, kFadeToPicture);
}

i32 BtlScriptCmd_FadeOut(i32 mode, void *work)
{
    return fade(mode, work, kFadeToColour);
}

void BtlScriptCmd_ResetFades()
{
    Fade_Reset(kFadePicture);
    Fade_Reset(kFadeScene);
}

void BtlScriptCmd_PlayBgm()
{
    constexpr i32 kFirst = 2070;

    Bgm_Play(kFirst + Gsc_GetInt());
}

i32 BtlScriptCmd_StopBgm(i32 mode, void *)
{
    if (mode == kGscEnd)
        return 0;
    // Each call but the last one at the end takes a step, so a command that waits drives the fade
    // by being polled.
    Bgm_FadeOutStep();
    return mode == kGscUpdate ? Bgm_IsSilent() : !Gsc_FindOption('w');
}

i32 BtlScriptCmd_PlaySe(i32 mode, void *)
{
    if (mode == kGscBegin)
        Snd_PlaySe(kSndBattle, Gsc_GetInt());
    return 1;
}

i32 BtlScriptCmd_PlayVoice(i32 mode, void *)
{
    if (mode == kGscBegin) {
        Voice_PlayDefault(0, Story_GetVoiceFile(Gsc_GetInt()));
        return !Gsc_FindOption('w');
    }
    // A command that hasn't begun owns no voice, and stopping slot 0 for it would silence someone
    // else's.
    if (mode == kGscAbort && Gsc_IsCurrentBegun())
        Voice_Stop(0);
    return mode == kGscAbort || Voice_IsStopped(0);
}

static i32 startTalk(StoryTalk *talk)
{
    constexpr i32 kStays = 600;

    const StorySpeaker speaker(Gsc_GetInt());
    const i32 line = Gsc_GetInt();
    const i32 slot = Gsc_FindOption('h') ? Gsc_GetIntOr(0) : 0;
    // A speaker who isn't the active member has no mouth to move, so he gets no lip data, and his
    // text goes to window 1 instead of 0.
    const bool isAway = speaker.member != BtlCtrl_GetActiveMember(speaker.side);
    *talk = {slot & 1, line, speaker.side, kStays, isAway ? nullptr : Story_GetLips(line), 0};
    Story_ShowText(isAway, line);
    Voice_PlayDefault(talk->slot, Story_GetVoiceFile(line));
    const bool waits = Gsc_FindOption('w');
    // A talk has one owner. If the script waits, its command continues the talk from the work
    // memory and the shared slot is emptied; otherwise the copy is continued by
    // Story_ContinueTalks. Having both would count linger down twice.
    gBtlScript.talks[talk->slot] = waits ? StoryTalk{} : *talk;
    return !waits;
}

static i32 continueTalk(StoryTalk *talk)
{
    constexpr i32 kPlaying = 3;

    // The mouth starts only when the voice is really playing, not when it is requested, and moves
    // makes sure that this happens once.
    if (talk->lips && !talk->moves && Adx_GetStat(kVoiceSlot + talk->slot) == kPlaying) {
        const i32 address = static_cast<i32>(talk->lips.address());
        if (BtlObj *object = BtlObj_Get(BattleSide_GetObjId(talk->side)))
            BtlObj_SetSubState(object, kMouthLipData, address);
        talk->moves = 1;
    }
    if (!Voice_IsStopped(talk->slot))
        return 0;
    BtlFacade_EndTalk(talk->side);
    // Counts from 600 only after the voice has stopped, so the text stays for 60 more polls.
    talk->linger -= 10;
    return talk->linger <= 0;
}

void Story_ContinueTalks()
{
    // A linger above 0 marks a slot in use; an emptied talk has 0 and is passed over.
    for (StoryTalk &talk : gBtlScript.talks)
        if (talk.linger > 0 && continueTalk(&talk))
            Story_HideText(talk.line);
}

i32 BtlScriptCmd_Talk(i32 mode, void *work)
{
    StoryTalk *talk = static_cast<StoryTalk *>(work);
    switch (mode) {
    case kGscBegin:
        return startTalk(talk);
    case kGscUpdate:
        return continueTalk(talk);
    case kGscAbort:
        if (Gsc_IsCurrentBegun()) {
            Voice_Stop(talk->slot);
            BtlFacade_EndTalk(talk->side);
        }
        return 1;
    default:
        // Without 'w' the command ends at once while the talk goes on, so its text must stay.
        if (Gsc_FindOption('w'))
            Story_HideText(talk->line);
        return 0;
    }
}

i32 BtlScriptCmd_WaitButton(i32 mode, void *work)
{
    struct Wait {
        u32 button;
        i32 isPressed;
    };

    Wait *wait = static_cast<Wait *>(work);
    // The operand is a bit number: 3 waits for mask 8. The & 31 keeps the shift within the 32
    // bits.
    if (mode == kGscBegin) {
        *wait = {1u << (Gsc_GetInt() & 31), 0};
        return 0;
    }
    // The press is noted in one update and the command ends in the next.
    if (mode != kGscUpdate || wait->isPressed)
        return 1;
    wait->isPressed = (gPad[0].gamePressed & wait->button) != 0;
    return 0;
}
