// The hub's frame loop.
#include "menus/hub/hub.h"
#include "menus/hub/parts.h"
#include "menus/hub/view.h"

#include "audio/menu_movie.h"
#include "battle/setup.h"
#include "battle/work.h"
#include "console/console.h"
#include "gs/placement/aspect.h"
#include "gs/placement/placement.h"
#include "main/progress.h"
#include "menus/hub_typing.h"
#include "menus/port_screen.h"
#include "menus/screen.h"
#include "menus/select/duel_screen.h"
#include "menus/windows.h"
#include "net/session.h"
#include "online/profile.h"
#include "peer/tag_lobby.h"
#include "sys/dma.h"
#include "sys/files/archive.h"
#include "sys/heap.h"
#include "sys/pads/pad.h"
#include "sys/screen/color_fade.h"
#include "sys/tasks/job.h"

namespace {

// A row's height follows from these two: row 2 starts its glow at 68 + 24.5 * 2 = 117, and row 4
// at 166.
constexpr Real kRowPitch = 24.5_r, kFirstRow = 68.0_r;
Ref<u8> sQvWinRes;

void openWindows()
{
    constexpr i32 kMember = 1;
    constexpr i32 kMessageWindow = 22, kIconWindow = 23, kIcons = 24;
    // The windows are given entries and textures out of this unpacked block, so it stays allocated
    // until closeHub has terminated both windows.
    sQvWinRes = Screen_Unpack(kSlotDuel, kMember);
    IconWin_Init(Archive_GetEntry(sQvWinRes, kIconWindow), Archive_BindTextures(sQvWinRes, kIcons));
    IconWin_PortHideWords();
    IconWin_Open();
    MsgWin_Init(Archive_GetEntry(sQvWinRes, kMessageWindow), nullptr, 1);
    MsgWin_PortSameTop();
    MsgWin_Open();
}

// The plain hub has no sections, so it neither starts the menu movie nor picks an entry section.
void openSection()
{
    if (Qv_IsPlain())
        return;
    Port_TagMenuMovieBegin();
    Qv_TagSection(sTagHomeEntry);
}

// A search that went on during training, with the time that it has taken.
void continueSearch()
{
    Port_LobbyBackground(0);
    sQv->search = sBackgroundSearch;
    sQv->codeLen = Ps_Len(sQv->search.code);
    Qv_SetMode(kHubSearching);
}

// Several conditions can hold at once, and a later Qv_SetMode replaces an earlier one. A search in
// the background therefore wins over the tag room.
void openFirstScreen()
{
    const bool isPlain = Qv_IsPlain();
    if ((isPlain || sQv->section == kSectionOnline) && Port_TagCapacity() > 0)
        Qv_SetMode(kHubTagRoom);
    if (!isPlain)
        return;
    if (!Qv_IsTesting())
        Port_OnlineNicknameBegin();
    if (Port_LobbyWantsScreen())
        Qv_LobbyOpen();
    else if (Port_LobbyInBackground())
        continueSearch();
}

void openHub()
{
    sQv = Heap_New<QvHub>();
    // Zero would be a real index, so -1 marks that nothing is being moved.
    sQv->roomMove = -1;
    sQv->homeRow = Qv_IsPlain() ? 2 : 4;
    // The glow starts on the chosen row, computed from the same pitch and first row.
    sQv->homeGlow = kFirstRow + kRowPitch * Real(sQv->homeRow);
    Hub_ReadSettings();
    openSection();
    gPortQvoSpar = 0;
    openFirstScreen();
    // The reason comes back as a string that is empty when there is nothing to tell, so its first
    // character decides.
    if (const char *reason = Port_TagTakeEnd(); *reason)
        Qv_Notice(reason);
    DuelScreen_LearnNames();
    openWindows();
    HubTest_Prepare();
    Screen_FadeIn();
}

const char *getNextSection()
{
    switch (sQv->section) {
    case kSectionLocal:
        return "Online Battles";
    case kSectionOnline:
        return "Camera mode";
    default:
        return "Local Battle";
    }
}

// The search stops at place 2 at the latest, so a section that isn't found counts as the camera.
// Adding 3 before the remainder keeps a step to the left from going negative: from local (0), a
// step of -1 gives (0 - 1 + 3) % 3 = 2, the camera.
i32 findSection(i32 step)
{
    constexpr i32 kRing[] = {kSectionLocal, kSectionOnline, kSectionCamera};
    i32 place = 0;
    while (place < 2 && kRing[place] != sQv->section)
        place++;
    return kRing[(place + step + 3) % 3];
}

// The keys that lead from section to section; true when one was pressed.
bool switchSection(bool isOpen)
{
    // The camera screen can also be opened from the settings. There it belongs to that screen, and
    // the section keys stay off.
    const bool isCamera = sQv->screen == kHubTagCamera && sTagDetailReturn != kHubTagSettings;
    if (Qv_IsPlain() || sTagConfigRoom || !(sQv->screen == kHubTag || isCamera))
        return false;
    // The prompt is shown during fades too; the keys work only once the hub is open.
    Ps_Prompt(kHubCircle, getNextSection());
    if (!isOpen)
        return false;
    if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_Leave(kHubToMenu);
        return true;
    }
    // Right is tested first, so pressing both directions in one frame moves right.
    const i32 step = Qv_Pressed(kGameR1 | kGameCircle) ? 1 : Qv_Pressed(kGameL1) ? -1 : 0;
    if (step) {
        Qv_TagSection(findSection(step));
        Screen_PlaySound(kScreenMove);
    }
    return step != 0;
}

// The prompts are emptied and the lobby's view is refreshed before the screen's input runs,
// because that input adds this frame's prompts and reads the view. A section key that was used up
// here doesn't reach the screen as well.
void update(bool isOpen)
{
    Hub_WatchNickname(isOpen);
    Ps_PromptsClear();
    Port_LobbyView(&sQvLv);
    if (!HubTest_IsPreview() && !switchSection(isOpen))
        kHubScreenTable[sQv->screen].input(isOpen);
}

// Crops the picture to the page's shape instead of stretching it. A 4:3 page reports 1333, so
// share is about 0.75 and x runs from 0.125 to 0.875. A page wider than 16:9 loses top and bottom
// in the same way.
void drawBackground()
{
    constexpr Real kAspect = 1.7777778_r;
    const Real share = Real(Port_PageAspectMilli()) / 1000.0_r / kAspect;
    PsBox part = kPsWhole;
    if (share < 1.0_r) {
        part.x0 = (1.0_r - share) * 0.5_r;
        part.x1 = 1.0_r - part.x0;
    } else {
        part.y0 = (1.0_r - 1.0_r / share) * 0.5_r;
        part.y1 = 1.0_r - part.y0;
    }
    Ps_SpriteScreen(Qv_IsPlain() ? kPicBackground : kPicTagMovie, {0.0_r, 0.0_r, 512.0_r, 448.0_r}, part, kPsNeutral,
                    kOpaque);
}

void draw(bool isOpen)
{
    drawBackground();
    IconWin_Draw();
    Qv_Draw();
    Qv_DrawText();
    if (sQv->screen == kHubHome && PortQvo_HasCommunity())
        Hub_DrawCommunityButton(isOpen);
    else
        Ps_PromptsDraw();
}

void runFrame()
{
    Job_Run();
    Screen_BeginFrame();
    if (Qv_UsesService())
        Port_OnlinePresence(1);
    // Keys count only after the fade-in is done and before anything has asked to leave. Screens
    // still run meanwhile, to set their prompts.
    const bool isOpen = !sQv->leaving && ColorFade_IsInDone();
    HubTest_Play();
    update(isOpen);
    Port_MenuPage(kPageHub);
    Ps_PageSet();
    Hub_Narrate();
    draw(isOpen);
    Port_MenuPage(0);
    Screen_EndFrame();

    sQv->frame++;
    sQv->screenFrames++;
    sQv->search.frames++;
    // Subtracting the comparison counts down by one and stops at 0.
    sQv->noticeFrames -= sQv->noticeFrames > 0;
    sQv->updateFrames -= sQv->updateFrames > 0;
}

void closeHub()
{
    PortQvo_CommunityBounds(0, 0, 0, 0, 0);
    // Waits for the drawing already sent before the windows and their textures are released.
    sceGsSyncPath(0, 0);
    PortQvo_TextMode(0);
    MsgWin_Term();
    IconWin_Term();
    Heap_Free(sQvWinRes);
    sQvWinRes = nullptr;
    if (Qv_UsesService())
        Port_OnlinePresence(0);
}

// Side 0 is the player and side 1 the CPU, with one member each. The work is cleared first, since
// the rule, sides and members are written into it afterwards.
void setUpSparring(i32 me, i32 foe)
{
    constexpr i32 kMode = 6, kMusic = 8, kAnnouncer = 1, kStage = 4;
    const i32 fighters[2] = {me, foe};
    Battle_ClearWork();
    BattleSetup_SetRule(0, kMode, kMusic, 0, kAnnouncer, kStage, 0);
    for (i32 side = 0; side < 2; side++) {
        BattleSetup_SetSide(side, side ? BattleSide::kCpu : BattleSide::kHuman, side, 1, 1, 1, 0, nullptr);
        BattleSetup_SetMember(side, 0, fighters[side], 0, 0, -1, 100.0_r, nullptr);
    }
    BattleSetup_Finish();
    gPortQvoSpar = 1;
}

} // namespace

i32 PortQvo_Run()
{
    openHub();
    // Leaving takes two steps: a screen sets leaving, and frames go on until the fade-out has
    // finished.
    while (!sQv->leaving || !ColorFade_IsOutDone())
        runFrame();
    closeHub();

    // Whatever is needed after the hub is freed has to be copied out of it here.
    const i32 exitCode = sQv->exitCode;
    const bool isSearching = sQv->screen == kHubSearching || sQv->screen == kHubWaiting;
    const i32 me = sQv->sparMe, foe = sQv->sparFoe;
    Heap_Free(sQv);
    sQv = nullptr;
    Dma_ResetBuffers();
    // The tag connection outlives the hub only on the way to the tag select screen.
    if (exitCode != kHubToTagSelect)
        Port_TagClose();
    if (exitCode == kHubToMenu && isSearching)
        Port_LobbyCancel();
    if (exitCode == kHubToSparring)
        setUpSparring(me, foe);
    return exitCode;
}
