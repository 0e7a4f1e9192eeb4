// A connection that carries whole messages both ways over HTTPS.
//
// It has a thread of its own and never connects again by itself: once its state is below 0, the owner destroys it and,
// if he likes, makes a new one.
#pragma once

#include "platform/types.h"
#include "platform/web_socket_frames.h"

#include <atomic>
#include <deque>
#include <memory>
#include <mutex>
#include <thread>
#include <vector>

class CurlTransfer;

struct WebSocketSetup {
    std::string url;                       // http only leads to this machine, since headers hold keys
    std::vector<std::string> headers = {}; // "Name: value"
    const char *agent = "Klexane";

    // A reliable connection fails rather than lose a message. Another one drops old sound, which comes as binary
    // messages, and what doesn't fit into its short queues.
    bool isReliable = false;
    i32 connectLimit = 10'000; // milliseconds
    i32 silenceLimit = 30'000; // a living server is heard more often, since it is asked for a sign

    // Called on the connection's thread for each message that has arrived. It may only wake the owner.
    void (*callback)(void *user) = nullptr;
    void *user = nullptr;
};

struct WebSocketMessage {
    std::string bytes;
    bool isBinary;
    u64 milliseconds; // of Clock_Now, when it came or was given to send
};

class WebSocket {
public:
    enum State : i32 { kFailed = -1, kConnecting = 0, kOpen = 1 };
    static constexpr std::size_t kLongestMessage = 16'384;  // to send
    static constexpr std::size_t kLongestReceived = 24'576; // a longer one ends the connection

    explicit WebSocket(WebSocketSetup setup);
    ~WebSocket(); // what still waits is lost
    WebSocket(const WebSocket &) = delete;

    i32 state() const { return state_; }
    void send(std::string_view bytes, bool isBinary); // a longer message is dropped
    std::optional<WebSocketMessage> receive();        // the oldest
    u32 received() { return count(received_); }       // messages that wait
    u32 unsent() { return count(waiting_); }

private:
    u32 count(const std::deque<WebSocketMessage> &queue);
    void run();
    void fail();
    bool connect();
    bool greet();
    std::optional<std::string> readGreeting();
    void exchange();
    void sayGoodbye();
    std::optional<std::string> arrived();
    bool take(WebSocketContent content);
    bool keep(WebSocketMessage message);
    bool write();
    bool writeSome();
    std::string nextFrame();
    bool isAlive();
    void wait();

    const WebSocketSetup setup_;
    std::atomic<i32> state_ = kConnecting;
    std::atomic<bool> isClosing_ = false;
    std::mutex lock_; // guards the queues
    std::deque<WebSocketMessage> received_, waiting_;

    // The thread's own.
    std::unique_ptr<CurlTransfer> transfer_;
    WebSocketReader reader_{kLongestReceived};
    std::string outgoing_; // the rest of a frame that is being sent
    std::string answer_;   // to a sign that the server asked for
    u64 heardAt_ = 0, askedAt_ = 0, sentAt_ = 0;

    std::thread thread_;
};
