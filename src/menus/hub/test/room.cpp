// Tests that open a tag-team room, arrange it and go on from there.
#include "core/environment.h"
#include "core/start/exit.h"
#include "core/timing.h"
#include "menus/hub/test/test.h"
#include "menus/scripted_pad.h"
#include "net/session.h"
#include "peer/tag_lobby.h"

#include <cstdio>

namespace {

// Opens a tag-team room without the menus, changes its seats or rules, starts the choice of
// fighters and checks the way back. HubRoomTest_Prepare runs each time the hub starts and counts
// it in sRuns: the first run sets up the room, later ones leave the hub alone so that checkReturn
// can see where it came back to. HubRoomTest_Play does the rest by frame number. The variables can
// be combined, and those that press keys share one frame count.
i32 sRuns;
i32 sRoomFrames; // since the room was first shown; its settings count, too

constexpr HubStop kCreation[] = {
    {kHubTag, &QvHub::tagRow, kTagCreateRow, kGameCross},
    {kHubAccess, nullptr, 0, kGameCross},
};

void showCreation()
{
    constexpr i32 kTeams = 5;
    HubTest_SetTeams(kTeams);
    // The row belongs to the long list, so that list has to be open for it to mean creating a
    // room.
    sQv->tagListOpen = 1;
    sQv->tagRow = kTagCreateRow;
    Qv_SetMode(kHubTag);
}

void showRoom(bool isOpen)
{
    if (isOpen)
        return Qv_SetMode(kHubTagRoom);
    // A block on online play is the better explanation where there is one; otherwise the room's
    // own error is shown.
    const char *blocked = Port_OnlineBlocked();
    Qv_Notice(blocked ? blocked : Port_TagError());
    std::fprintf(stderr, "tag room test: %s\n", sQv->notice);
}

void openRoom(i32 teamSize, i32 fillsSeats)
{
    u64 fingerprint = 0;
    Port_TagDataFingerprint(&fingerprint);
    // The options are set before the room is opened with them.
    Port_TagCPUOptions(fillsSeats, sQv->cpuDifficulty);
    Port_TagModeOptions(0, Port_GetTestEnv("KLX_TAG_QUICK_TEST") != nullptr);
    Port_TagOpen(teamSize, sQv->timeLimit, Port_NetNameGet(), fingerprint);
}

// Only some tests play with other machines.
void openDraftRoom()
{
    constexpr i32 kTeams = 2;
    // An empty endpoint is used for a test on this machine.
    if (!Port_TagConnect(Port_GetEnv("KLX_TAG_ONLINE_TEST") ? Port_TagEndpoint() : ""))
        return showRoom(false);
    // With a code this side is a guest and must not open a room of its own.
    if (const char *code = Port_GetEnv("KLX_TAG_DRAFT_JOIN"))
        return showRoom(Port_TagJoinCode(code));
    openRoom(HubTest_GetNumber("KLX_TAG_TEST_SIZE", kTeams), Port_GetEnv("KLX_TAG_CPU_TEST") != nullptr);
    showRoom(true);
}

constexpr u64 kPause = 2'000; // before something is tried again that the room has refused, since it had changed

// Seats 0 and 2 are in one team, seat 1 in the other.
bool arePlayersTogether()
{
    static Repeat sMoving;
    // Without the cooperation test the seats don't matter. A CPU in seat 1 means no second player
    // is waiting there.
    if (!Port_GetTestEnv("KLX_TAG_COOP_TEST") || Port_TagCPU(1))
        return true;
    // Moves the second player from seat 1 to seat 2, beside the host. False is returned even then,
    // so the start waits for a later frame that finds a CPU in seat 1.
    if (Port_TagHost() && sMoving.isDue(kPause))
        Port_TagMovePlayer(1, 2);
    return false;
}

void startDraft()
{
    static Repeat sStarting;
    // A local test has one human. An online one waits for two unless told otherwise, or the host
    // would start before the other machine has joined.
    const i32 humans = Port_GetEnv("KLX_TAG_ONLINE_TEST") ? HubTest_GetNumber("KLX_TAG_TEST_MIN_HUMANS", 2) : 1;
    // The timer is asked last: the conditions stop at the first that fails, so the pause is not
    // used up while the room is not ready.
    if (Port_TagHost() && Port_TagCanStart() && Port_TagHumans() >= humans && arePlayersTogether() &&
        sStarting.isDue(kPause))
        Port_TagCommand(kTagBeginSelect, 0, 0);
}

bool isChatPreview()
{
    return Port_GetTestEnv("KLX_TAG_CHAT_PREVIEW") || Port_GetTestEnv("KLX_TAG_LOBBY_PREVIEW");
}

void showChat()
{
    constexpr i32 kTeams = 2;
    Port_TagConnect("");
    // Fills the free seats with CPUs, so the preview shows a complete room without other machines.
    openRoom(kTeams, 1);
    showRoom(true);
    // Set directly instead of with the circle button, so the typing mode has to be switched on
    // here as well.
    sQv->chatOpen = 1;
    Qv_SetTyping(1);
}

// The number is not needed, but the functions in kArrangements share one signature.
void changeTeams(i32)
{
    Port_TagMovePlayer(0, 1);
}

void emptySeat(i32 seat)
{
    Port_TagSlot(seat, 0, 0);
}

constexpr struct {
    const char *variable;
    void (*act)(i32 value);
} kArrangements[] = {
    {"KLX_TAG_ONLINE_MOVE_TEST", changeTeams},
    {"KLX_TAG_TEST_EMPTY", emptySeat},
};

// The computer leaves the second place of the left team, and the one across becomes stronger.
constexpr ScriptedPress kSeatKeys[] = {{40, kGameDown}, {60, kGameCross}, {80, kGameRight}, {100, kGameCircle}};
// Changes the first battle rule and returns.
constexpr ScriptedPress kRuleKeys[] = {
    {40, kGameSquare}, {60, kGameCross}, {80, kGameRight}, {100, kGameTriangle}, {120, kGameTriangle},
};
// Seats are changed at frame 30, before the first key at 40. The report at 140 leaves 20 frames
// after the last key at 120.
constexpr i32 kArrangeFrame = 30, kReportFrame = 140;

void arrange(i32 frame)
{
    for (const auto &[variable, act] : kArrangements) {
        if (frame == kArrangeFrame && Port_GetTestEnv(variable))
            act(HubTest_GetNumber(variable, 0));
    }
    if (Port_GetTestEnv("KLX_TAG_LOBBY_TEST")) {
        ScriptedPad_Play(kSeatKeys, frame);
        // Prints the seats the keys have acted on: slot 2 should have lost its CPU, and slot 3
        // should be one level stronger.
        if (frame == kReportFrame)
            std::fprintf(stderr, "tag lobby fixture: count=%d slot2cpu=%d slot3difficulty=%d selected=%d\n",
                         Port_TagCount(), Port_TagCPU(2), Port_TagDifficulty(3), sQv->roomSlot);
    }
    if (Port_GetTestEnv("KLX_TAG_NET_RULE_UI_TEST")) {
        ScriptedPad_Play(kRuleKeys, frame);
        if (frame == kReportFrame)
            std::fprintf(stderr, "tag net rules menu: host=%d rules=%u done=1\n", Port_TagHost(),
                         Port_TagBattleRules());
    }
}

// After a battle or a choice of fighters.
void checkReturn()
{
    constexpr i32 kCapture = 59, kReport = 65;
    constexpr i32 kElsewhere = 3;
    // The first run is the one that leads into the room; a return needs a second.
    if (sRuns < 2)
        return;
    // The picture is taken 6 frames before the check, since that ends the program.
    if (sQv->frame == kCapture)
        Port_TagUiCapture(kCapture);
    if (sQv->frame != kReport)
        return;
    const bool isHome = sQv->screen == kHubHome;
    std::fprintf(stderr, "tag return verified: online-hub=%d room-phase=%d\n", isHome, Port_TagPhase());
    // Gives 0 if the home screen is showing, and 3 for any other screen, which tells this failure
    // from one that ends with 1.
    Port_Exit(isHome ? 0 : kElsewhere);
}

} // namespace

void HubRoomTest_Prepare()
{
    sRuns++;
    // Starts the keys of arrange() from the beginning on the next visit to a room.
    sRoomFrames = 0;
    if (sRuns > 1)
        return;
    if (Port_GetEnv("KLX_TAG_CREATE_TEST"))
        showCreation();
    else if (Port_GetEnv("KLX_TAG_DRAFT_TEST") && !Port_GetTestEnv("KLX_TAG_JOIN_UI_TEST"))
        openDraftRoom();
    else if (isChatPreview())
        showChat();
}

void HubRoomTest_Play()
{
    constexpr i32 kPreviewFrame = 60;
    const bool isRoom = sQv->screen == kHubTagRoom;
    if (Port_GetEnv("KLX_TAG_CREATE_TEST"))
        HubTest_Walk(kCreation);
    if (isRoom && sRuns == 1 && Port_GetEnv("KLX_TAG_DRAFT_TEST"))
        startDraft();
    if (isRoom && isChatPreview() && sQv->screenFrames == kPreviewFrame)
        std::fprintf(stderr, "tag text preview: room=1 chat=%d slots=%d\n", sQv->chatOpen, Port_TagSlots());
    // Counting starts on the first frame in the room and then goes on whatever screen is shown.
    // The rule test needs this: its first key leaves the room at frame 40, and the later ones are
    // meant for the screens behind it.
    if (isRoom || sRoomFrames)
        arrange(++sRoomFrames);
    if (Port_GetTestEnv("KLX_TAG_RETURN_TEST"))
        checkReturn();
}
