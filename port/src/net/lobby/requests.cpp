// Screens may run on any thread. They leave requests, which the game thread takes up, and read a copy of the lobby.
#include "net/lobby/requests.h"

#include "net/lobby/actions.h"
#include "net/lobby/guest.h"
#include "net/lobby/join.h"
#include "net/lobby/matches.h"
#include "net/lobby/opening.h"
#include "net/lobby/owner.h"
#include "net/lobby/view.h"
#include "net/net_io.h"

#include <algorithm>
#include <functional>
#include <mutex>
#include <utility>

namespace {

// Passes work from the screens to the game thread and a picture of the lobby back. The Port_ calls
// wrap their arguments in closures and queue them under sLock; queue_run takes them out one by one
// and runs them, and view_update then stores a fresh view for Port_LobbyView to copy. The lobby's
// record itself is touched only inside the closures and while a view is made, so it needs no lock.
constexpr size_t kMostRequests = 16;

struct Request {
    bool opensLobby;
    std::function<void()> run;
};

std::mutex sLock; // of both
std::vector<Request> sRequests;
LobbyView sView;
std::optional<LobbyView> sReview; // shown instead of any lobby

void queue_put(std::function<void()> run)
{
    std::lock_guard lock(sLock);
    // When the queue is full, the request is dropped without a word.
    if (sRequests.size() < kMostRequests)
        sRequests.push_back({false, std::move(run)});
}

// The screen shows at once that something goes on.
void queueOpen(const LobbyView &view, std::function<void()> run)
{
    std::lock_guard lock(sLock);
    // The view stays as it is then, or it would announce an opening that nobody has queued.
    if (sRequests.size() >= kMostRequests)
        return;
    sRequests.push_back({true, std::move(run)});
    sView = view;
    sView.state = LobbyView::kOpening;
}

std::optional<Request> take()
{
    std::lock_guard lock(sLock);
    if (sRequests.empty())
        return std::nullopt;
    // Moved out so that it runs after the lock is released: a request that queues another would
    // otherwise lock sLock twice.
    Request request = std::move(sRequests.front());
    sRequests.erase(sRequests.begin());
    return request;
}

void say(const std::string &text)
{
    if (Lobby_IsOwner())
        owner_say(sLobby.owner.members[0], text);
    else if (Lobby_IsGuest())
        Guest_Say(text);
}

} // namespace

// A match that begins takes the socket along: what else is asked for waits until its session runs.
void queue_run()
{
    while (!NetIo_SessionStarting()) {
        const std::optional<Request> request = take();
        if (!request)
            break;
        // An opening that comes at the wrong time is dropped, not put back. As it has left the
        // queue, the next view_update replaces its kOpening view.
        if (!request->opensLobby || (!Lobby_Active() && !LobbyMatch_IsBusy() && Opening_IsAllowed()))
            request->run();
    }
}

void view_update()
{
    const LobbyView view = LobbyView_Make();
    std::lock_guard lock(sLock);
    // While an opening still waits, the view made here knows nothing of it and would wipe kOpening
    // off the screen.
    if (!std::ranges::count(sRequests, true, &Request::opensLobby))
        sView = view;
}

void LobbyView_Review(const LobbyView &view)
{
    std::lock_guard lock(sLock);
    sReview = view;
}

i32 Port_LobbyView(LobbyView *out)
{
    std::lock_guard lock(sLock);
    *out = sReview.value_or(sView);
    return out->state != LobbyView::kNothing;
}

i32 Port_LobbyWantsScreen()
{
    std::lock_guard lock(sLock);
    // Looks at sView alone, so a review by itself calls for no screen.
    return sView.state != LobbyView::kNothing && !Port_NetActive() && !NetIo_SessionStarting();
}

void Port_LobbyDo(i32 action, i32 first, i32 second)
{
    queue_put([=] { LobbyAction_Do(action, first, second); });
}

void Port_LobbySay(const char *text)
{
    // The text is copied now, as the caller's may be gone when the request runs. If the lobby has
    // ended by then, say drops it.
    queue_put([line = std::string(text).substr(0, kLobbyChatRoom)] { say(line); });
}

void Port_LobbyCreateAccess(i32 byCode, i32 port, i32 battle, i32 time, i32 speed, i32 rollback, i32 delayPlusOne,
                            i32 isOpenRoom, i32 isTournament)
{
    const LobbyWish wish = {.byCode = byCode != 0,
                            .port = static_cast<u16>(port),
                            .rules = Rules_From(battle, time, speed, rollback, delayPlusOne),
                            .isListed = isOpenRoom != 0,
                            .isPublicTournament = isTournament != 0};
    LobbyView view = {};
    view.isOwner = 1;
    view.port = byCode ? 0 : port;
    queueOpen(view, [=] { Opening_Make(wish); });
}

void Port_LobbyCreate(i32 byCode, i32 port, i32 battle, i32 time, i32 speed, i32 rollback, i32 delayPlusOne)
{
    Port_LobbyCreateAccess(byCode, port, battle, time, speed, rollback, delayPlusOne, 0, 0);
}

void Port_LobbyJoin(const char *host, i32 port)
{
    const LobbyPlace place = {std::string(host).substr(0, 160), static_cast<u16>(port)};
    queueOpen({}, [=] { Join_At(place); });
}

void Lobby_JoinAddress(NetAddress owner)
{
    queueOpen({}, [=] { Join_At(owner); });
}

void Lobby_JoinFound(const MatchState &found)
{
    // The capture copies the object behind the reference, not the reference.
    queueOpen({}, [=] { Join_Found(found); });
}
