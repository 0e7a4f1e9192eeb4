/*
 * Keeps a WebSocket connection on a thread of its own. That thread connects through curl, sends
 * the HTTP greeting, checks the answer and then exchanges frames until an error, a close or the
 * destructor ends it. Its owner meets it at two queues under `lock_`: `send` fills `waiting_` and
 * wakes the thread, and `receive` empties `received_`. The frame being sent, the clocks and the
 * reader belong to the connection's thread alone. A reliable socket fails when a queue is full; a
 * lossy one drops messages instead.
 */
#include "platform/web_socket.h"

#include "platform/clock.h"
#include "platform/curl.h"
#include "platform/http.h"

#include <algorithm>
#include <cstdio>
#include <cstdlib>
#include <strings.h>
#include <system_error>
#include <utility>

namespace {

constexpr i32 kPatience = 1000;    // a wake or a message ends it
constexpr u64 kSendLimit = 15'000; // milliseconds in which the other side takes nothing
constexpr u64 kOldestSound = 160;  // milliseconds
constexpr std::size_t kMostSounds = 8, kLossyQueue = 64, kReliableQueue = 2048;
constexpr std::size_t kLongestGreeting = 16'384;
constexpr const char *kGreetingEnd = "\r\n\r\n";

bool hasDiagnostics()
{
    return std::getenv("KLX_SIGNAL_DIAGNOSTICS");
}

// The code is the first two bytes, the high one first: 3 and 232 give 3 * 256 + 232 = 1000.
u32 closeCode(const std::string &content)
{
    constexpr u32 kNone = 1005;
    return content.size() < 2 ? kNone : static_cast<u8>(content[0]) << 8 | static_cast<u8>(content[1]);
}

struct UrlDeleter {
    void operator()(CURLU *url) const { curl_url_cleanup(url); }
};

std::string urlPart(CURLU *url, CURLUPart part)
{
    char *text = nullptr;
    if (curl_url_get(url, part, &text, 0))
        return "";
    std::string copy = text;
    curl_free(text);
    return copy;
}

struct Place {
    std::string host, target;
    bool isAllowed;
};

// Host "name", port 8443, path "/a" and query "b=1" become "name:8443" and "/a?b=1". Without
// encryption, only this machine is allowed.
Place placeOf(const std::string &address)
{
    const std::unique_ptr<CURLU, UrlDeleter> url(curl_url());
    if (!Url_IsHttp(address) || curl_url_set(url.get(), CURLUPART_URL, address.c_str(), 0))
        return {"", "", false};
    const std::string name = urlPart(url.get(), CURLUPART_HOST), port = urlPart(url.get(), CURLUPART_PORT),
                      query = urlPart(url.get(), CURLUPART_QUERY);
    const bool isHere = name == "127.0.0.1" || name == "localhost" || name == "[::1]";
    return {name + (port.empty() ? "" : ":" + port),
            urlPart(url.get(), CURLUPART_PATH) + (query.empty() ? "" : "?" + query),
            address.starts_with("https:") || isHere};
}

// The search starts at the first line end, so the status line is passed over. The colon must
// follow the name at once, or a longer name with the same beginning would match.
std::string headerOf(const std::string &greeting, const char *name)
{
    const std::size_t length = std::string_view(name).size();
    for (std::size_t line = 0; (line = greeting.find("\r\n", line)) != std::string::npos;) {
        line += 2;
        if (strncasecmp(greeting.c_str() + line, name, length) || greeting[line + length] != ':')
            continue;
        const std::size_t value = greeting.find_first_not_of(' ', line + length + 1);
        return greeting.substr(value, greeting.find_first_of(" \r", value) - value);
    }
    return "";
}

} // namespace

WebSocket::WebSocket(WebSocketSetup setup)
    : setup_(std::move(setup)), transfer_(std::make_unique<CurlTransfer>(setup_.url, setup_.agent, setup_.connectLimit))
{
    try {
        thread_ = std::thread(&WebSocket::run, this);
    } catch (const std::system_error &) { // there are no more threads to be had
        fail();
    }
}

WebSocket::~WebSocket()
{
    // The flag must be set before the wake, or the thread could look at it too early and go back
    // to waiting. The join comes last, while the members that the thread uses still exist.
    isClosing_ = true;
    transfer_->wake();
    if (thread_.joinable())
        thread_.join();
}

void WebSocket::fail()
{
    if (!isClosing_)
        state_ = kFailed;
}

void WebSocket::send(std::string_view bytes, bool isBinary)
{
    if (bytes.size() > kLongestMessage || state_ == kFailed)
        return;
    const std::lock_guard guard(lock_);
    const auto isSound = [](const WebSocketMessage &message) { return message.isBinary; };
    // With eight sounds waiting, the oldest makes room for the ninth, and text keeps its place.
    if (!setup_.isReliable && isBinary &&
        std::ranges::count_if(waiting_, isSound) >= static_cast<std::ptrdiff_t>(kMostSounds))
        waiting_.erase(std::ranges::find_if(waiting_, isSound));
    // A full lossy queue drops the new message. A reliable one can't hide a gap, so the connection
    // fails.
    if (waiting_.size() < (setup_.isReliable ? kReliableQueue : kLossyQueue))
        waiting_.push_back({std::string(bytes), isBinary, Clock_Ms()});
    else if (setup_.isReliable)
        fail();
    transfer_->wake();
}

std::optional<WebSocketMessage> WebSocket::receive()
{
    const std::lock_guard guard(lock_);
    if (received_.empty())
        return std::nullopt;
    WebSocketMessage message = std::move(received_.front());
    received_.pop_front();
    return message;
}

u32 WebSocket::count(const std::deque<WebSocketMessage> &queue)
{
    const std::lock_guard guard(lock_);
    return static_cast<u32>(queue.size());
}

void WebSocket::run()
{
    if (connect() && greet()) {
        i32 connecting = kConnecting; // or a full queue has made it fail already
        state_.compare_exchange_strong(connecting, kOpen);
        if (hasDiagnostics())
            std::fputs("klx: realtime: websocket connected\n", stderr);
        exchange();
        sayGoodbye();
    }
    // Whatever ended the connection, even a proper close by the other side, the owner sees it as
    // failed, unless it is the owner who closes it.
    fail();
}

// The library makes the connection, through a proxy if there is one, and encrypts what goes through it.
bool WebSocket::connect()
{
    if (!placeOf(setup_.url).isAllowed || !Headers_AreWhole(setup_.headers))
        return false;
    // Curl stops once the connection and its encryption stand, and leaves the bytes to
    // curl_easy_send and curl_easy_recv. The version is set since HTTP/2 doesn't have this kind of
    // upgrade.
    transfer_->set(CURLOPT_CONNECT_ONLY, 1L);
    transfer_->set(CURLOPT_HTTPPROXYTUNNEL, 1L);
    transfer_->set(CURLOPT_HTTP_VERSION, static_cast<long>(CURL_HTTP_VERSION_1_1));
    std::optional<CURLcode> code;
    while (!isClosing_ && !(code = transfer_->step()))
        transfer_->wait(kPatience);
    if (code && *code)
        std::fprintf(stderr, "klx: realtime: WebSocket handshake failed (%s)\n", transfer_->error(*code));
    return code == CURLE_OK;
}

bool WebSocket::greet()
{
    const Place place = placeOf(setup_.url);
    const std::string key = WebSocket_Key();
    outgoing_ =
        "GET " + place.target + " HTTP/1.1\r\nHost: " + place.host + "\r\nUser-Agent: " + setup_.agent +
        "\r\nUpgrade: websocket\r\nConnection: Upgrade\r\nSec-WebSocket-Version: 13\r\nSec-WebSocket-Key: " + key +
        "\r\n";
    for (const std::string &header : setup_.headers)
        outgoing_ += header + "\r\n";
    outgoing_ += "\r\n";
    // All clocks start here, or isAlive would count time from before the connection stood.
    heardAt_ = askedAt_ = sentAt_ = Connection_Now();
    const std::optional<std::string> answer = readGreeting();
    if (!answer)
        return false;
    i32 status = 0;
    std::sscanf(answer->c_str(), "HTTP/%*s %d", &status);
    if (status != 101)
        std::fprintf(stderr, "klx: realtime: WebSocket handshake returned HTTP %d\n", status);
    // The answer is derived from the key, so it shows that the other side has understood the
    // upgrade.
    const bool hasRead = headerOf(*answer, "Sec-WebSocket-Accept") == WebSocket_KeyAnswer(key);
    if (status == 101 && !hasRead && hasDiagnostics())
        std::fputs("klx: realtime: upgrade completion failed (a wrong key)\n", stderr);
    return status == 101 && hasRead;
}

std::optional<std::string> WebSocket::readGreeting()
{
    std::string text;
    while (!isClosing_ && isAlive() && text.size() <= kLongestGreeting && writeSome()) {
        const std::optional<std::string> news = arrived();
        if (!news)
            break;
        text += *news;
        // Frames may come in the same block as the greeting. If 200 bytes have come and the
        // greeting ends after 150, the last 50 go to the reader.
        if (const std::size_t end = text.find(kGreetingEnd); end != std::string::npos) {
            const std::size_t rest = end + std::string_view(kGreetingEnd).size();
            reader_.add(text.data() + rest, text.size() - rest);
            return text.substr(0, rest);
        }
        if (news->empty())
            wait();
    }
    return std::nullopt;
}

void WebSocket::exchange()
{
    while (!isClosing_ && state_ == kOpen && isAlive()) {
        const std::optional<std::string> news = arrived();
        if (news)
            reader_.add(news->data(), news->size());
        while (std::optional<WebSocketContent> content = reader_.next()) { // the first ones came with the greeting
            if (!take(std::move(*content)))
                return;
        }
        // Checked only after the loop above, so messages that were whole before the trouble are
        // still kept.
        if (!news || reader_.isBroken() || !write())
            return;
        // Waits only after an empty read: decrypted bytes may still lie within curl, where the
        // socket wouldn't show them.
        if (news->empty())
            wait();
    }
}

// Whoever ends it first, both sides say so.
void WebSocket::sayGoodbye()
{
    // Part of a frame is still to go, and a close frame would land in the middle of it.
    if (!outgoing_.empty())
        return;
    outgoing_ = WebSocket_Frame(WebSocketKind::kClose, "");
    writeSome();
}

void WebSocket::wait()
{
    curl_waitfd connection = {CURL_SOCKET_BAD, CURL_WAIT_POLLIN, 0};
    curl_easy_getinfo(transfer_->handle(), CURLINFO_ACTIVESOCKET, &connection.fd);
    // Asked for only while something is left over: a socket is nearly always writable, and the
    // wait would end at once.
    if (!outgoing_.empty())
        connection.events |= CURL_WAIT_POLLOUT;
    transfer_->wait(std::min(kPatience, setup_.silenceLimit / 3), &connection);
}

// Empty when nothing has; nothing when the connection is gone.
std::optional<std::string> WebSocket::arrived()
{
    char block[16'384];
    std::size_t count = 0;
    const CURLcode code = curl_easy_recv(transfer_->handle(), block, sizeof(block), &count);
    if (code == CURLE_AGAIN)
        return "";
    if (code || !count) {
        std::fprintf(stderr, "klx: realtime: WebSocket receive failed (%s)\n",
                     code ? transfer_->error(code) : "the other side has gone");
        return std::nullopt;
    }
    heardAt_ = Connection_Now();
    return std::string(block, count);
}

bool WebSocket::take(WebSocketContent content)
{
    switch (content.kind) {
    case WebSocketKind::kPing:
        // A newer ping replaces an answer that hasn't gone out yet; the protocol lets the latest
        // one stand for them all.
        answer_ = WebSocket_Frame(WebSocketKind::kPong, content.bytes);
        return true;
    case WebSocketKind::kPong:
        return true;
    case WebSocketKind::kClose:
        if (hasDiagnostics())
            std::fprintf(stderr, "klx: realtime: peer closed code=%u reason=%s\n", closeCode(content.bytes),
                         content.bytes.size() > 2 ? content.bytes.c_str() + 2 : "");
        return false;
    default:
        return keep({std::move(content.bytes), content.kind == WebSocketKind::kBinary, Clock_Ms()});
    }
}

bool WebSocket::keep(WebSocketMessage message)
{
    {
        const std::lock_guard guard(lock_);
        // A full reliable queue ends the connection, while a lossy one gives up its oldest
        // message.
        if (setup_.isReliable && received_.size() >= kReliableQueue)
            return false;
        if (!setup_.isReliable && received_.size() >= kLossyQueue)
            received_.pop_front();
        received_.push_back(std::move(message));
    }
    // Called without the lock, since the callback may call `receive`, which takes it.
    if (setup_.callback)
        setup_.callback(setup_.user);
    return true;
}

// Whatever the line takes.
bool WebSocket::write()
{
    do {
        // A new frame is taken only when the last one has gone out whole. If 600 of 1000 bytes go,
        // 400 stay in `outgoing_`, and the next round goes on with them.
        if (outgoing_.empty()) {
            outgoing_ = nextFrame();
            // Counted from the frame's start, or a long idle time would look like a line that is
            // stuck.
            sentAt_ = Connection_Now();
        }
        if (outgoing_.empty())
            return true;
        if (!writeSome())
            return false;
    } while (outgoing_.empty());
    return true;
}

bool WebSocket::writeSome()
{
    std::size_t count = 0;
    const CURLcode code =
        outgoing_.empty() ? CURLE_OK : curl_easy_send(transfer_->handle(), outgoing_.data(), outgoing_.size(), &count);
    outgoing_.erase(0, count);
    if (count)
        sentAt_ = Connection_Now();
    if (code && code != CURLE_AGAIN && hasDiagnostics())
        std::fprintf(stderr, "klx: realtime: websocket send failed (%s)\n", transfer_->error(code));
    return code == CURLE_OK || code == CURLE_AGAIN;
}

std::string WebSocket::nextFrame()
{
    const u64 time = Connection_Now(), interval = setup_.silenceLimit / 3;
    // Answers go first, then pings, then the owner's messages in their order.
    if (!answer_.empty())
        return std::exchange(answer_, "");
    // With a limit of 30'000, the first ping goes after 10'000 milliseconds of silence and the
    // next one 10'000 later. Without `askedAt_`, each round in between would send one.
    if (time - heardAt_ >= interval && time - askedAt_ >= interval) {
        askedAt_ = time;
        return WebSocket_Frame(WebSocketKind::kPing, "");
    }
    const std::lock_guard guard(lock_);
    while (!waiting_.empty()) {
        const WebSocketMessage message = std::move(waiting_.front());
        waiting_.pop_front();
        // Sound that has waited 161 milliseconds is left out; at 160 it still goes.
        if (!setup_.isReliable && message.isBinary && Clock_Ms() - message.milliseconds > kOldestSound)
            continue;
        if (hasDiagnostics())
            std::fprintf(stderr, "klx: realtime: websocket sent bytes=%zu\n", message.bytes.size());
        return WebSocket_Frame(message.isBinary ? WebSocketKind::kBinary : WebSocketKind::kText, message.bytes);
    }
    return "";
}

bool WebSocket::isAlive()
{
    const u64 time = Connection_Now();
    const bool hears = time - heardAt_ <= static_cast<u64>(setup_.silenceLimit);
    // With nothing left to send, an old `sentAt_` is no sign of trouble.
    const bool sends = outgoing_.empty() || time - sentAt_ <= kSendLimit;
    if (!hears || !sends)
        std::fputs("klx: realtime: the WebSocket server is silent\n", stderr);
    return hears && sends;
}
