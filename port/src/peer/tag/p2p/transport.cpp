/*
 * Runs the session of a room on a thread of its own and gives the game the other end of its
 * mailbox. Records cross only through the mailbox's queues, and waiting on either side is cut
 * short by a ring. A failure left there stops the thread, and receive reports it once the queue is
 * empty.
 */
#include "peer/tag/p2p/transport.h"

#include "online/signalling/client.h"
#include "peer/tag/p2p/session.h"
#include "platform/thread.h"

#include <SDL3/SDL_thread.h>

TagPeers::TagPeers()
{
    if (!KlxSignal_Open()) {
        fail("Cannot initialize the direct connection.");
        return;
    }
    KlxSignal_Listen(kSignalTagTeam, 1);
    thread_ = std::thread(&TagPeers::run, this);
}

// What the room says last still goes out when nobody listens any more.
TagPeers::~TagPeers()
{
    // Set before the ring, so that the woken thread sees it. Listening stops only after the join,
    // because the session still asks the service as it ends.
    isClosing_ = true;
    mailbox_.room.ring();
    if (thread_.joinable())
        thread_.join();
    KlxSignal_Listen(kSignalTagTeam, 0);
}

void TagPeers::run()
{
    constexpr u64 kPause = 2;

    Thread_Name("KLX P2P room");
    SDL_SetCurrentThreadPriority(SDL_THREAD_PRIORITY_HIGH); // all members wait for its frames
    {
        p2p::Session session(mailbox_);
        while (!isClosing_ && !mailbox_.failure) {
            session.pass();
            mailbox_.room.wait(kPause);
        }
    }
    // The scope above has ended the session and its room by now, so their last words come before
    // this goodbye.
    PeerLink::sayGoodbye();
}

void TagPeers::send(const TagCommandRecord &record)
{
    if (!mailbox_.failure && !mailbox_.put(record))
        fail("The direct connection to the room was lost.");
}

std::optional<TagArrival> TagPeers::receive()
{
    const char *const failure = mailbox_.failure; // asked first, since more may come until then
    std::optional<TagArrival> oldest = mailbox_.receive();
    if (!oldest && failure)
        fail(failure);
    return oldest;
}

void TagPeers::wait()
{
    constexpr u64 kLongest = 4;
    if (!mailbox_.received())
        mailbox_.game.wait(kLongest);
}
