// An online match within the running program: the game starts over in it, and the player's own game goes on afterwards.
#include "audio/netplay.h"
#include "core/environment.h"
#include "core/pace.h"
#include "gs/chain.h"
#include "menus/quit_question.h"
#include "net/session.h"
#include "net/state/snapshot.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>

// Set to 1 in enterSession once the player's own state is back, after a session has ended.
i32 gPortNetWindowClose;

namespace {

struct Request {
    i32 role;
    char address[128];
    i32 port;
};

// KLW_SESSION_TEST: asks for a session and leaves it at given vertical blanks.
struct SessionTest {
    Request request;
    u32 askAt; // 0 never
    u32 leaveAfter;
    u32 askAgainAfter;
    u32 askedAt;
    u32 blanks;
};

enum class Boot { kNotYet, kKept, kImpossible };
Boot sBootTaken;
bool sOwnKept;
// Both snapshots are taken with the default scope, so they include the large regions. sBoot is the
// state a session starts from, and sOwn the one the player goes back to.
StateSnapshot sBoot;
StateSnapshot sOwn;

Request sReq;
bool sRequested;

u32 countFrom(const char *name)
{
    const char *text = Port_GetEnv(name);
    // Unset, negative and unreadable values all become 0, which runTest takes as not wanted.
    return text ? static_cast<u32>(std::max(std::atoi(text), 0)) : 0;
}

SessionTest readTest()
{
    SessionTest test = {};
    const char *text = Port_GetEnv("KLW_SESSION_TEST");
    i32 askAt;
    // All four fields must be read, else the empty test with askAt 0 comes back and never asks.
    // The address ends at a colon and has at most 127 characters, which leaves room for the
    // closing 0. "1:host:7000:300" gives role 1, port 7000 and askAt 300.
    if (!text || std::sscanf(text, "%d:%127[^:]:%d:%d", &test.request.role, test.request.address, &test.request.port,
                             &askAt) != 4)
        return {};
    test.askAt = static_cast<u32>(askAt);
    test.leaveAfter = countFrom("KLW_SESSION_LEAVE");
    test.askAgainAfter = countFrom("KLW_SESSION_AGAIN");
    return test;
}

void runTest()
{
    static SessionTest test = readTest();
    test.blanks++;
    if (test.askAt && test.blanks == test.askAt) {
        std::fprintf(stderr, "klw: session test: asked for at blank %u\n", test.blanks);
        test.askedAt = test.blanks;
        Port_SessionRequest(test.request.role, test.request.address, test.request.port);
    }
    // With askAt 300, leaveAfter 600 and askAgainAfter 100, it leaves at blank 900, asks again at
    // 1000 and leaves again at 1600.
    if (test.askedAt && test.leaveAfter && test.blanks == test.askedAt + test.leaveAfter) {
        std::fputs("klw: session test: leaving\n", stderr);
        test.askedAt = 0;
        if (test.askAgainAfter)
            test.askAt = test.blanks + test.askAgainAfter;
        Port_NetLeave();
    }
}

void keepBootState()
{
    if (!State_IsListed()) {
        sBootTaken = Boot::kImpossible;
        return;
    }
    sBootTaken = Boot::kKept;
    // False right after saving. It is true when enterSession loads sBoot: the game then goes on
    // from here, and the sound has to be matched to it.
    if (state_save(&sBoot))
        Port_AdxResync();
}

void enterSession()
{
    sRequested = false;
    Gs_StateKeep();
    // Comes back twice. After the save it is false, and the branch ends in a load that doesn't
    // return. When Port_SessionReturn loads sOwn it is true, and the lines below the branch run.
    if (!state_save(&sOwn)) {
        sOwnKept = true;
        Port_NetSessionBegin(sReq.role, sReq.address, sReq.port);
        state_load(&sBoot);
    }
    gPortResim = 0;
    Gs_StateBack();
    Port_AdxResync();
    gPortNetWindowClose = 1;
}

} // namespace

i32 Port_SessionCan()
{
    return sBootTaken == Boot::kKept;
}

i32 Port_SessionAsked()
{
    return sOwnKept;
}

void Port_SessionRequest(i32 role, const char *address, i32 port)
{
    // The address is copied, cut to 127 characters if need be, and null becomes an empty text. A
    // second request before the next poll replaces the first.
    sReq.role = role;
    std::snprintf(sReq.address, sizeof(sReq.address), "%s", address ? address : "");
    sReq.port = port;
    sRequested = true;
}

void Port_SessionPoll()
{
    // The first call only keeps the boot state, so a request waits at least until the second.
    if (sBootTaken == Boot::kNotYet) {
        keepBootState();
        return;
    }
    if (sBootTaken == Boot::kImpossible)
        return;
    runTest();
    if (!sRequested)
        return;
    PortQuit_Fail();
    // While the question is still seen the request stays pending, and the next poll tries again.
    if (!PortQuit_IsSeen()) // the last picture stays until the players have met
        enterSession();
}

void Port_SessionReturn()
{
    // Has to come first, since the load doesn't return: control comes out of state_save in
    // enterSession. Needs an sOwn that was saved there.
    Port_NetSessionEnd();
    state_load(&sOwn);
}
