/*
 * Runs the end of a saga as a loop of frames. Once the screen has come, startTalk sets off the
 * talk, whose cues are read one at a time from the saga's string, with steps between them that
 * wait for a voice or a guide. The end of the string closes the window and begins the narration,
 * and after its last line the steps rest until the player leaves. All of it shares gHistOutro,
 * which is there only between HistOutro_Init and HistOutro_Term.
 */
#include "modes/story/outro.h"

#include "console/console.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/clips.h"
#include "menus/screen.h"
#include "menus/voice.h"
#include "menus/windows.h"
#include "modes/story/background.h"
#include "modes/story/saga_select.h"
#include "modes/story/story.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/font/font.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"

Ref<HistOutroWork> gHistOutro;

namespace {

constexpr i32 kRightGuide = 0, kLeftGuide = 6;
constexpr u32 kSignalWindow = 2, kSignalGuideStands = 4;

// The talks: l and r a line of the guide on the left or right, R he comes in, > and < the right or the left one goes,
// - a line that nobody says.
constexpr const char *kTalks[kSagas] = {
    "lrRlrllrrrll><", "lrrRrlr>ll<",   "lRlrllrll<r>",  "lrrRlrlllll<r>",
    "llrrlrrrlr><",   "lR-rllllll<r>", "lrr>Rlllllll<", "lRrllrl><",
};

i32 saga()
{
    return gProgress->story.saga;
}

FlashPlayer *player()
{
    return &gHistOutro->player;
}

constexpr StoryPicture kOwnPictures[] = {{0, {4, 0}}, {29, {1, 7}}};
constexpr StoryPicture kSagaPictures[] = {{1, {7, 0}},  {2, {7, 1}},  {3, {7, 3}},  {19, {8, 0}},
                                          {20, {8, 1}}, {21, {8, 3}}, {28, {3, 0}}, {30, {2, 0}}};

// The first time, some sagas bring new goods to the shop.
void completeSaga()
{
    // One bit for each saga that restocks the shop: 1, 4, 5 and 7. Saga 4 shifts 178 down to 11,
    // whose lowest bit is set; saga 3 gets 22 and brings nothing.
    constexpr u32 kRestocking = 1 << 1 | 1 << 4 | 1 << 5 | 1 << 7, kNewStock = 1;
    u32 &flags = gSaveData->sagas[saga()].flags;
    // The flag must be tested before it is set below, or the goods would never come; once it is
    // set, seeing the end again adds none.
    if (kRestocking >> saga() & 1 && !(flags & kSagaCompleted)) {
        gSaveData->shopStock++;
        gSaveData->shopFlags |= kNewStock;
    }
    flags |= kSagaCompleted;
}

// Resting also ends the calls of Narration_Speak, so no further line begins while the screen goes.
// The text itself may rise on, as HistOutro_Update moves it in any step.
void leave()
{
    Screen_Leave(&gHistOutro->flags, &gHistOutro->leaveCountdown);
    gHistOutro->step = kOutroRests;
    Screen_PlaySound(kScreenConfirm);
}

// Called after each frame but takes effect once. The end counts as seen when the talk starts, even
// if the player doesn't stay for the text.
void startTalk()
{
    if (gHistOutro->flags & HistOutroWork::kTalkStarted || !Screen_HasCome(*player()))
        return;
    gHistOutro->flags |= HistOutroWork::kTalkStarted;
    gSaveData->sagas[saga()].flags |= kSagaOutroSeen;
    gHistOutro->step = kOutroTalks;
}

void beginText()
{
    constexpr i32 kRoom = 230;
    Flash_StepFrames(player(), 1);
    MsgWin_Close();
    // The number of chapters serves as the index: with 5 chapters, 0 to 4 are theirs and 5 is the
    // end of the saga.
    Narration_Begin(&gHistOutro->narration, gHistOutro->sagaData, kStorySagas[saga()].chapters, kRoom);
    gHistOutro->step = kOutroNarrates;
}

// Takes one cue a frame and moves past it before acting, so that a step that waits comes back to
// the next one. Cues that send a guide off don't wait: a closing >< takes two frames, and the
// third finds the end of the string.
void talkOn()
{
    HistOutroWork *outro = gHistOutro;
    const char cue = *outro->cue;
    if (!cue)
        return beginText();
    outro->cue = outro->cue + 1;
    if (cue == 'R') {
        HistOutro_GuideGoto(0, 0);
        outro->step = kOutroWaitsForGuide;
    } else if (cue == '>' || cue == '<') {
        HistOutro_GuideGoto(cue == '<', 1);
    } else if (cue == '-') {
        // The number is used up without a voice, which keeps the later lines in place: in "lR-r"
        // the l says the first line and the r the third.
        outro->nextLine++;
    } else {
        outro->line = outro->nextLine++;
        Voice_PlayWithSubtitle(outro->lips, kStorySagas[saga()].voices, outro->line);
        outro->step = kOutroIsHeard;
    }
}

} // namespace

i32 HistOutro_Run(i32 member)
{
    constexpr i32 kLastSaga = 6;
    HistOutro_Init(member);
    Screen_FadeIn();
    for (ScreenTurn turn = kTurnNone; turn != kTurnOver;) {
        Screen_BeginFrame();
        HistOutro_Update();
        HistOutro_UpdateStep();
        HistOutro_Draw();
        Screen_EndFrame();
        startTalk();
        turn = Story_GetTurn(gHistOutro->flags, &gHistOutro->leaveCountdown);
        if (turn == kTurnPlayer)
            HistOutro_Input();
    }
    // The last frame must be through before HistOutro_Term frees the textures it is drawn from.
    sceGsSyncPath(0, 0);
    HistOutro_Term();
    Dma_ResetBuffers();
    // Once kEnding is open the movie isn't due again, even after saga 6.
    return saga() == kLastSaga && !(gSaveData->sagas[kEnding].flags & kSagaOpen);
}

// The order matters: both files must be loaded before their pictures are bound, and the textures
// bound before the player is created with them.
void HistOutro_Init(i32 member)
{
    gHistOutro = Heap_New<HistOutroWork>();
    HistOutroWork *outro = gHistOutro;
    outro->sprites = Screen_Unpack(kSlotStory, member);
    outro->sagaData = Story_LoadSaga(saga());
    ModeBg_Init(outro->sagaData);
    Story_BindPictures(outro->sprites, kOwnPictures, outro->textures);
    Story_BindPictures(outro->sagaData, kSagaPictures, outro->textures);
    Flash_Create(player(), Archive_GetEntry(outro->sprites, 5), outro->textures);
    Flash_Play(player(), 1);
    MsgWin_Init(Archive_GetEntry(outro->sprites, 8), Archive_GetEntry<const TextTable>(outro->sagaData, 4), 0);
    outro->lips = Archive_GetEntry(outro->sagaData, 5);
    Narration_Init(&outro->narration, Archive_GetEntry<const TextTable>(outro->sprites, 6));
    outro->cue = kTalks[saga()];
    outro->nextLine = kStorySagas[saga()].outroLines;
    outro->line = HistOutroWork::kNoVoice;
    Story_PlayAmbience(saga(), kStorySagas[saga()].outroMusic);
    // The saga is completed as soon as the screen is set up, whatever the player does afterwards.
    completeSaga();
}

// Whatever uses the two files goes before them, and the work goes last because their addresses are
// in it.
void HistOutro_Term()
{
    MsgWin_Term();
    Flash_Destroy(player());
    ModeBg_Term();
    Heap_Free(gHistOutro->sagaData);
    Heap_Free(gHistOutro->sprites);
    Heap_Free(gHistOutro);
    gHistOutro = nullptr;
}

void HistOutro_Update()
{
    // A text of 3 lines with a room of 230 rises by 350, which takes about 1200 frames.
    constexpr Real kScrollSpeed = 0.291666666_r;
    constexpr i32 kSagaOfTwo = 4, kSagaOfLeft = 7;
    Flash_Advance(player());
    // The signal counts only until the player has had a first frame of control after the talk.
    if (player()->triggers & kSignalWindow && !(gHistOutro->flags & HistOutroWork::kInputBegun)) {
        MsgWin_Open();
        if (saga() != kSagaOfLeft)
            HistOutro_GuideGoto(0, 0);
        if (saga() == kSagaOfTwo || saga() == kSagaOfLeft)
            HistOutro_GuideGoto(1, 0);
    }
    Narration_Scroll(&gHistOutro->narration, kScrollSpeed);
}

void HistOutro_UpdateStep()
{
    HistOutroWork *outro = gHistOutro;
    switch (outro->step) {
    case kOutroTalks:
        return talkOn();
    case kOutroWaitsForGuide:
        if (player()->triggers & kSignalGuideStands)
            outro->step = kOutroTalks;
        break;
    case kOutroIsHeard:
        if (Screen_IsHeard())
            outro->step = kOutroTalks;
        break;
    case kOutroNarrates:
        // Speaking comes first, so the step tested for Start is this frame's. During the narration
        // Start leaves only while a line is being spoken, not in the pauses.
        if (Narration_Speak(&outro->narration, player()) == kNarrationOver)
            outro->step = kOutroRests;
        else if (outro->narration.step == kNarrationSpeaks && gPad[0].gamePressed & kGameStart)
            leave();
        break;
    default:
        break;
    }
}

void HistOutro_Input()
{
    HistOutroWork *outro = gHistOutro;
    // The steps rest before the talk as well as after it; the flag tells the two apart.
    const bool isTalkOver = outro->flags & HistOutroWork::kTalkStarted && outro->step == kOutroRests;
    if (!isTalkOver || !(player()->flags & FlashPlayer::kPad))
        return;
    outro->flags |= HistOutroWork::kInputBegun;
    const u32 pressed = gPad[0].gamePressed;
    Narration &text = outro->narration;
    // While the text rises, the first Cross only brings it to its end and a second one leaves.
    // `isScrolling` is still set here; the next Narration_Scroll passes the end, holds the text
    // there and clears it. Start leaves at once.
    if (pressed & kGameCross && text.isScrolling) {
        Voice_StopWithLip();
        text.scroll = text.scrollEnd;
        Screen_PlaySound(kScreenConfirm);
    } else if (pressed & (kGameCross | kGameStart)) {
        leave();
    }
}

void HistOutro_Draw()
{
    ModeBg_Draw();
    Port_MenuPage(kPageStoryOutro);
    HistGuide_OriginalPortrait(player(), kRightGuide);
    HistGuide_OriginalPortrait(player(), kLeftGuide);
    Narration_Draw(&gHistOutro->narration, player());
    Flash_Draw(player());
    Font_FlushAll();
    MsgWin_Draw(gHistOutro->line);
    Port_MenuPage(0);
}

// The first index picks the side and the second the direction: (1, 0) plays "fl_left_in" on clip
// 6. The cue < arrives here as (1, 1), the left guide going out.
void HistOutro_GuideGoto(i32 left, i32 out)
{
    constexpr const char *kLabels[2][2] = {{"fl_right_in", "fl_right_out"}, {"fl_left_in", "fl_left_out"}};
    Clip_Goto(player(), nullptr, Clip_Number("mc_guide_%02d", left ? kLeftGuide : kRightGuide).text,
              kLabels[left][out]);
}
