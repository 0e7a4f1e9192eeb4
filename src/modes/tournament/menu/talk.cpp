// What the guide says while the player listens, as sequences of steps that follow one another.
#include "menus/screen.h"
#include "menus/voice.h"
#include "modes/save/save_data.h"
#include "modes/tournament/menu/menu.h"
#include "sound/stream.h"
#include "sys/pads/pad.h"

namespace {

// The sequence number moves on in the same call, so that the next update waits for the voice
// instead of starting the line again.
void say(i32 line)
{
    TourMenu_Speak(line);
    gTourMenu->sequence++;
}

void awaitVoice(i32)
{
    // Confirm skips what is left of the line. The voice is not stopped here.
    if (Voice_IsStopped(0) || Screen_IsConfirmed())
        gTourMenu->sequence++;
}

void endIntroduction(i32)
{
    // Marked before the branch, so that it holds whether or not an invitation follows. No step has
    // number 8, so this one must either begin the choice or jump to the invitation.
    gSaveData->tourFlags |= kTourIntroduced;
    if (!(gTourMenu->flags & TourMenuWork::kInvited))
        return TourMenu_BeginChoice();
    gTourMenu->line = kNoTourLine;
    Voice_StopWithLip();
    gTourMenu->sequence = kTalkInvitation;
}

void moveCard(const char *label)
{
    FlashPlayer *player = &gTourMenu->cardPlayer;
    Flash_Play(player, 1);
    Flash_GotoLabel(player, label, 1);
    gTourMenu->sequence++;
}

void bringCard(i32)
{
    moveCard("fl_taikai_syotai_in");
}

void removeCard(i32)
{
    moveCard("fl_taikai_syotai_out");
}

void awaitCard(i32)
{
    // Unlike a voice, the card cannot be skipped with confirm: only the trigger of its own movie
    // leads on.
    if (gTourMenu->cardPlayer.triggers & 1)
        gTourMenu->sequence++;
}

void endInvitation(i32)
{
    if (gSaveData->tourFlags & kTourInvitationExplained)
        TourMenu_BeginChoice();
    else
        gTourMenu->sequence = kTalkAboutInvitations;
}

void endAboutInvitations(i32)
{
    gSaveData->tourFlags |= kTourInvitationExplained;
    TourMenu_BeginChoice();
}

// Each tournament has two lines.
void explain(i32 part)
{
    constexpr i32 kFirstLine = 18;
    say(kFirstLine + 2 * gTourMenu->tournament + part);
}

void awaitExplanation(i32)
{
    // Looked at before confirm, so that cancel wins when both come in the same frame.
    if (gPad[0].gamePressed & kGameTriangle) {
        Screen_PlaySound(kScreenCancel);
        gTourMenu->sequence = kTalkExplanationLeft;
        return;
    }
    awaitVoice(0);
}

void endExplanation(i32)
{
    explain(1);
    // Must come after explain, which raises the number to 154. The second line goes on while the
    // player chooses.
    gTourMenu->sequence = 0;
}

void leaveExplanation(i32)
{
    TourMenuWork *menu = gTourMenu;
    menu->sequence = 0;
    menu->line = kNoTourLine;
    Voice_StopWithLip();
    Flash_GotoLabel(&menu->player, "fl_taikai_setumei_cancel", 1);
    TourMenu_ClipGoto(0, kTitlePlate, "fl_off_start");
    menu->stage = kChoosesTournament;
}

void leave(i32)
{
    gTourMenu->sequence = 0;
    Screen_Leave(&gTourMenu->flags, &gTourMenu->leaveCountdown);
}

struct Step {
    i32 sequence;
    void (*run)(i32 argument);
    i32 argument = 0;
};
// Within a talk the numbers run on without a gap, since the steps that speak or wait add 1. A new
// step in between shifts those after it.
constexpr Step kSteps[] = {
    {kTalkIntroduction, say, 0},
    {2, awaitVoice},
    {3, say, 1},
    {4, awaitVoice},
    {5, say, 2},
    {6, awaitVoice},
    {7, endIntroduction},
    {kTalkInvitation, bringCard},
    {52, awaitCard},
    {53, say, 4},
    {54, awaitVoice},
    {55, removeCard},
    {56, awaitCard},
    {57, endInvitation},
    {kTalkAboutInvitations, say, 5},
    {102, awaitVoice},
    {103, say, 9},
    {104, awaitVoice},
    {105, endAboutInvitations},
    {kTalkExplanation, explain, 0},
    {152, awaitExplanation},
    {153, endExplanation},
    {kTalkExplanationLeft, leaveExplanation},
    {kTalkFarewell, say, 33},
    {452, awaitVoice},
    {453, leave},
};

} // namespace

void TourMenu_UpdateSeq()
{
    // Runs one step per call at most, and none when the sequence is 0.
    for (const Step &step : kSteps) {
        if (step.sequence == gTourMenu->sequence)
            return step.run(step.argument);
    }
}
