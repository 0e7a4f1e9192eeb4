// The player's name, typed with keys or pad, and what the online service says to it.
#include "online/profile.h"

#include "menus/hub/hub.h"
#include "menus/hub/parts.h"
#include "menus/hub/texts/text.h"
#include "menus/screen.h"
#include "net/session.h"
#include "sys/pads/pad.h"
#include "text/cut.h"

namespace {

constexpr const char *kChooseName = "Choose a nickname before playing online.";
constexpr const char *kSaved = "SAVED: YOUR RIVALS WILL SEE THIS NAME";

// Leaves the name page. A name that was optional sends the player back to the profile. A name that
// was required takes a plain hub out to the menu, and otherwise moves to the local section with
// the requirement dropped.
void cancelName()
{
    Screen_PlaySound(kScreenCancel);
    if (!sQv->nickRequired) {
        Port_OnlineNicknameBegin();
        return Qv_SetMode(kHubProfile);
    }
    if (Qv_IsPlain())
        return Qv_Leave(kHubToMenu);
    sQv->nickRequired = 0;
    Qv_TagSection(kSectionLocal);
}

// Takes the typed name, either saving it at once or sending it to the service, whose answer comes
// in a later frame through Hub_WatchNickname and takeAnswer.
void submitName()
{
    // Trailing spaces are cut in place: "AB  " with nameLen 4 becomes "AB" with nameLen 2. A name
    // of spaces alone ends up empty and is refused below.
    while (sQv->nameLen > 0 && sQv->name[sQv->nameLen - 1] == ' ')
        sQv->name[--sQv->nameLen] = 0;
    if (sQv->nameLen == 0)
        return Qv_Notice(kChooseName);

    Screen_PlaySound(kScreenConfirm);
    if (Qv_IsTesting() || sQv->nickState == kNicknameDisabled) {
        Port_NetNameSave(sQv->name);
        Qv_Notice(kSaved);
        Qv_SetMode(kHubProfile);
    } else if (sQv->nickState != kNicknameUnknown && Port_OnlineNicknameSubmit(sQv->name)) {
        sQv->nickPending = 1;
        Qv_Notice("Reserving your nickname...");
    }
}

// Runs once the service has settled a pending name. Each failure returns before the mode changes,
// so the player stays on the name page and can type another.
void takeAnswer(const char *name)
{
    // Cleared before the checks, because HubName_Input ignores all keys while it is set, and a
    // refused name must be editable again.
    sQv->nickPending = 0;
    if (sQv->nickState == kNicknameInvalid)
        return Qv_Notice("Choose a valid nickname.");
    if (sQv->nickState == kNicknameTaken)
        return Qv_Notice("That nickname is already taken.");
    if (sQv->nickState != kNicknameReady)
        return Qv_Notice("Could not verify your nickname. Try again.");
    Port_NetNameSave(name);
    Qv_Notice(kSaved);
    const i32 start = Qv_IsPlain() ? kHubHome : kHubTag;
    // The flag is read here and cleared on the next line; the other way round, a player who was
    // made to choose a name would land in the profile.
    Qv_SetMode(sQv->nickRequired ? start : kHubProfile);
    sQv->nickRequired = 0;
}

} // namespace

void HubProfile_Input(bool isOpen)
{
    Ps_Prompt(kHubCross, "Type Name");
    Ps_Prompt(kHubTriangle, "Back");
    if (!isOpen)
        return;
    if (Qv_Pressed(kGameCross)) {
        Screen_PlaySound(kScreenConfirm);
        Qv_OpenName(0);
    } else if (Qv_Pressed(kGameTriangle)) {
        Screen_PlaySound(kScreenCancel);
        Qv_SaveLobbySettings();
        Qv_SetMode(kHubHome);
    }
}

void HubProfile_Focus(char *out, i32 size)
{
    RankedView ranked;
    Port_RankedView(&ranked);
    std::string text = std::string(PortText_Line("Name: ")) + Port_NetNameGet();
    if (ranked.state == 1)
        text += std::string(". ") + PortText_Line("Zephra Balls") + ". " +
                HubText_Fill("Collection: %d/7", ranked.zephraBalls).text;
    Text_Copy(out, static_cast<size_t>(size), text);
}

void HubName_Input(bool isOpen)
{
    // Neither submitName nor cancelName can run while an answer is pending, so the typed name
    // can't change under the request.
    if (sQv->nickPending)
        return;
    Ps_Prompt(kHubCross, "Enter");
    Ps_Prompt(kHubSquare, "Delete");
    Ps_Prompt(kHubTriangle, "Cancel");
    if (isOpen)
        Qv_Type({&kNameKeypads[sQv->keyPage], Qv_NameAdd, Qv_NameBack, submitName, cancelName});
}

void HubName_Focus(char *out, i32 size)
{
    Qv_PadFocus(kNameKeypads[sQv->keyPage], out, size);
}

// Polls the nickname service on the screens that depend on it, hands over pending answers, and
// opens or closes the name page as the service's demands change.
void Hub_WatchNickname(bool isOpen)
{
    // The old state is kept before the poll below overwrites it, so that the change to ready can
    // be told from staying ready.
    const i32 screen = sQv->screen, before = sQv->nickState;
    const bool isTagStart = screen == kHubTag && !Qv_IsPlain();
    const bool isStart = screen == kHubHome || screen == kHubRanked || isTagStart;
    if (!Qv_UsesService())
        return;
    // The argument is 0 just on an inner ranked page: rankedPage 1 gives 0, while the home screen
    // gives 1.
    if (screen == kHubHome || screen == kHubProfile || screen == kHubRanked)
        Port_RankedRefresh(screen != kHubRanked || sQv->rankedPage == 0);
    if (!isStart && screen != kHubProfile && screen != kHubName)
        return;

    char name[20] = {};
    sQv->nickState = Port_OnlineNicknameView(name);
    const i32 state = sQv->nickState;
    // A pending answer goes to takeAnswer, which saves the name. Without one, the name is set
    // once, in the frame that the state turns ready.
    if (sQv->nickPending && state != kNicknameUnknown && state != kNicknameSubmitting)
        takeAnswer(name);
    else if (state == kNicknameReady && before != kNicknameReady)
        Port_NetNameSet(name);

    // The screen is read again since takeAnswer may have changed it. If the service no longer
    // insists on a name, a player held on this page is let go.
    if (sQv->screen == kHubName && sQv->nickRequired && (state == kNicknameOptional || state == kNicknameDisabled)) {
        sQv->nickRequired = 0;
        Qv_SetMode(Qv_IsPlain() ? kHubHome : kHubTag);
    } else if (isOpen && isStart && state == kNicknameRequired) {
        Qv_OpenName(1);
        Qv_Notice(kChooseName);
    }
}
