// What the host of the saga select and the guides of the sagas say to each other.
//
// A talk takes two steps for each line: one to say it, and one until it is heard.
#include "menus/clips.h"
#include "menus/windows.h"
#include "modes/story/saga_select.h"
#include "sys/pads/pad.h"
#include "sys/random.h"

#include <string_view>

namespace {

constexpr i32 kSoundMenuComes = 14, kSoundSagaOpens = 12;
constexpr i32 kFarewellLine = 43, kFirstSendOffLine = 38;
constexpr i32 kOnlyGuide = 6; // the clip in which all sagas' guides appear

constexpr u32 kSignalClose = 1, kSignalEnter = 2, kSignalGuideStands = 4;

struct Talk {
    i32 firstStep;
    i32 firstLine;
    std::string_view speakers; // of each line: h the host, g the guide
    i32 next;
    bool withoutGuide = false; // who leaves before it
};
// The step at which a saga's talk stands after `lines` lines, two steps a line: talkOf(5, 9) is 18
// steps behind talkOf(5), just where the nine lines of that talk end. Saga 5 needs 20 steps in
// all, so kGuideTalkSteps mustn't be less, or its last line would run into the steps of saga 6.
constexpr i32 talkOf(i32 saga, i32 lines = 0)
{
    return kGuideFirstTalk + kGuideTalkSteps * saga + 2 * lines;
}
constexpr Talk kTalks[] = {
    {kGuideWelcomes, 0, "hhhhh", kGuideOpensMenu}, {kGuideCongratulates, 44, "hhhh", kGuideOpensMenuToo},
    {talkOf(0), 0, "ghggghgg", kGuideEndsTalk},    {talkOf(1), 0, "ghgh", talkOf(1, 4)},
    {talkOf(1, 4), 20, "gh", kGuideEndsTalk},      {talkOf(2), 0, "ghghghghg", kGuideEndsTalk},
    {talkOf(3), 0, "ghgghhhggg", kGuideEndsTalk},  {talkOf(4), 0, "ghgggghgg", kGuideEndsTalk},
    {talkOf(5), 0, "ghggghggg", talkOf(5, 9)},     {talkOf(5, 9), 9, "h", kGuideEndsTalk, true},
    {talkOf(6), 0, "ghhhgh", kGuideEndsTalk},      {talkOf(7), 0, "ghgghggh", kGuideEndsTalk},
};

void talkOn(HistSelWork *menu, const Talk &talk, i32 step)
{
    const i32 line = step / 2, lines = static_cast<i32>(talk.speakers.size());
    if (step % 2 == 0) {
        // This runs for each line of such a talk. The one in the table has a single line, so the
        // guide is sent out once.
        if (talk.withoutGuide)
            HistGuide_ClipGoto(menu, menu->guide, "fl_out");
        menu->line = talk.firstLine + line;
        menu->guideSpeaks = talk.speakers[static_cast<u32>(line)] == 'g';
        HistSel_PlayVoice();
        menu->guideStep++;
    } else if (Screen_IsHeard()) {
        menu->guideStep = line + 1 < lines ? menu->guideStep + 1 : talk.next;
    }
}

void openMenu(HistSelWork *menu)
{
    menu->guideStep = kGuideRests;
    Flash_GotoLabel(&menu->player, "fl_menu_in", 1);
    HistSel_Say(menu->cursors[kLevelPlates] + 5);
    Screen_PlayEffect(kSoundMenuComes);
}

// Triangle cuts the farewell short; without it the host leaves once the line is heard.
void waitToPart(HistSelWork *menu)
{
    const bool isCancelled = gPad[0].gamePressed & kGameTriangle;
    if (isCancelled)
        Screen_PlaySound(kScreenCancel);
    if (isCancelled || Screen_IsHeard())
        menu->guideStep = kGuideLeaves;
}

// Serves two steps, kGuideClosesWindows and kGuideEndsTalk. The increment relies on the order of
// the enum: behind each of them must stand the step that waits for kSignalEnter.
void closeWindows(HistSelWork *menu)
{
    Flash_StepFrames(&menu->player, 1);
    Screen_PlayEffect(kSoundSagaOpens);
    IconWin_Close();
    MsgWin_Close();
    menu->guideStep++;
}

// The step goes to rest so that a signal in a later frame, while the screen is leaving, can't
// start it all again.
void enterSaga(HistSelWork *menu, i32 *result)
{
    *result = kSagaChapters;
    Screen_Leave(&menu->flags, &menu->leaveCountdown);
    menu->guideStep = kGuideRests;
}

SagaRecord &chosenSaga()
{
    return gSaveData->sagas[HistSel_GetEntry(0)];
}

// The chosen saga is kept in `voiceSet`, from which kGuideWaitsForGuide later picks the talk. The
// guide counts as met from here on, before he has said a word.
void callGuide(HistSelWork *menu)
{
    Flash_GotoLabel(&menu->player, "fl_scenario_ok", 1);
    menu->guide = kOnlyGuide;
    HistGuide_ClipGoto(menu, kOnlyGuide, "fl_in");
    menu->voiceSet = HistSel_GetEntry(0);
    menu->line = HistSelWork::kNone;
    chosenSaga().flags |= kSagaGuideMet;
    menu->guideStep = kGuideWaitsForGuide;
}

void runStep(HistSelWork *menu, i32 *result)
{
    const u32 signals = menu->player.triggers;
    switch (menu->guideStep) {
    case kGuideOpensMenu:
    case kGuideOpensMenuToo:
        return openMenu(menu);
    case kGuideParts:
        HistSel_Say(kFarewellLine);
        menu->guideStep++;
        break;
    case kGuideWaitsToPart:
        return waitToPart(menu);
    case kGuideLeaves:
        Screen_FadeOut();
        menu->guideStep = kGuideRests;
        break;
    case kGuideSendsOff:
        HistSel_Say(kFirstSendOffLine + static_cast<i32>(Rand_Range(4)));
        menu->guideStep++;
        break;
    case kGuideWaitsToSendOff:
        // Adds nothing until the line is heard, so the step stays where it is.
        menu->guideStep += Screen_IsHeard();
        break;
    case kGuideShowsWay:
        Flash_GotoLabel(&menu->player, "fl_scenario_ok", 1);
        menu->guideStep++;
        break;
    case kGuideClosesWindows:
        if (signals & kSignalClose)
            closeWindows(menu);
        break;
    case kGuideEntersSaga:
        if (signals & kSignalEnter)
            enterSaga(menu, result);
        break;
    case kGuideCalls:
        return callGuide(menu);
    case kGuideWaitsForGuide:
        if (signals & kSignalGuideStands)
            menu->guideStep = talkOf(menu->voiceSet);
        break;
    case kGuideEndsTalk:
        return closeWindows(menu);
    case kGuideBeginsSaga:
        if (!(signals & kSignalEnter))
            break;
        // The marks go only now, when the saga is really entered after the talk, and before
        // enterSaga puts the step to rest.
        chosenSaga().flags &= ~(kSagaIsNew | kSagaHasNews);
        enterSaga(menu, result);
        break;
    }
}

} // namespace

// The talks are searched first, and a step within one never reaches runStep. A talk covers twice
// as many steps as it has lines: kGuideWelcomes with its five lines takes ten, so no other step
// may have a number among them.
void HistGuide_Update(HistSelWork *menu, i32 *result)
{
    for (const Talk &talk : kTalks) {
        const i32 place = menu->guideStep - talk.firstStep;
        if (0 <= place && place < 2 * static_cast<i32>(talk.speakers.size()))
            return talkOn(menu, talk, place);
    }
    runStep(menu, result);
}

// kGuideCame is set by the clip's number alone, whatever the label.
void HistGuide_ClipGoto(HistSelWork *menu, i32 guide, const char *label)
{
    Clip_Goto(&menu->player, nullptr, Clip_Number("mc_guide_%02d", guide).text, label);
    if (guide == kOnlyGuide)
        menu->flags |= HistSelWork::kGuideCame;
}

// Hides the clips of the eyes and the mouth that belong to this guide; it has to come before
// Flash_Draw to count for the same frame.
void HistGuide_OriginalPortrait(FlashPlayer *player, i32 guide)
{
    Clip_Show(player, nullptr, Clip_Number("mc_guide_%02d_eye", guide).text, false);
    Clip_Show(player, nullptr, Clip_Number("mc_guide_%02d_mouth", guide).text, false);
}
