/*
 * Reads one HTTP request per connection, records it and hands the client to the test's function,
 * which answers plainly or goes on as a WebSocket. Bytes from the line gather in waiting_, and
 * each reader removes just what it has used. So a body or a first frame that arrives together with
 * the request's head isn't lost.
 */
#include "tests/platform/web_server.h"

#include <algorithm>
#include <cctype>
#include <openssl/evp.h>

namespace {

std::string small(std::string text)
{
    // tolower() is undefined for negative values, which a plain char could give.
    std::ranges::transform(text, text.begin(), [](unsigned char letter) { return std::tolower(letter); });
    return text;
}

std::string socketAnswer(const std::string &key)
{
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11";
    // SHA-1 gives 20 bytes, which become 28 letters and the closing zero that EVP_EncodeBlock
    // adds, so 64 is enough.
    u8 digest[EVP_MAX_MD_SIZE], answer[64];
    unsigned length;
    EVP_Digest(text.data(), text.size(), digest, &length, EVP_sha1(), nullptr);
    EVP_EncodeBlock(answer, digest, static_cast<int>(length));
    return reinterpret_cast<char *>(answer);
}

} // namespace

// Reads on until so much waits.
bool WebClient::need(std::size_t count)
{
    while (waiting_.size() < count) {
        const std::string news = line_.read();
        if (news.empty())
            return false;
        waiting_ += news;
    }
    return true;
}

bool WebClient::readRequest()
{
    std::size_t end;
    // Searches from the start after each read, since the blank line may be split between two
    // reads.
    while ((end = waiting_.find("\r\n\r\n")) == std::string::npos) {
        if (!need(waiting_.size() + 1))
            return false;
    }
    const std::size_t space = waiting_.find(' ');
    request_.method = waiting_.substr(0, space);
    // For "GET /a HTTP/1.1" the spaces are at 3 and 6, so the path is the 6 - 3 - 1 = 2 letters
    // from 4 on.
    request_.path = waiting_.substr(space + 1, waiting_.find(' ', space + 1) - space - 1);
    // The last header's line ends at end, so the next line would start at end + 2, where the loop
    // stops. Without headers it starts there.
    for (std::size_t line = waiting_.find("\r\n") + 2; line < end + 2;) {
        const std::size_t colon = waiting_.find(':', line), next = waiting_.find("\r\n", line) + 2;
        const std::size_t value = waiting_.find_first_not_of(' ', colon + 1);
        request_.headers[small(waiting_.substr(line, colon - line))] = waiting_.substr(value, next - 2 - value);
        line = next;
    }
    waiting_.erase(0, end + 4);
    // A request without this header gets an empty entry here, which counts as no body.
    const std::string &length = request_.headers["content-length"];
    const std::size_t size = length.empty() ? 0 : std::stoul(length);
    if (!need(size))
        return false;
    request_.body = waiting_.substr(0, size);
    waiting_.erase(0, size);
    return true;
}

void WebClient::answer(i32 status, std::string_view body, const std::string &headers)
{
    write("HTTP/1.1 " + std::to_string(status) + " Answer\r\nConnection: close\r\n" + headers +
          "Content-Length: " + std::to_string(body.size()) + "\r\n\r\n" + std::string(body));
}

bool WebClient::acceptSocket()
{
    const std::string &key = request_.headers["sec-websocket-key"];
    return !key.empty() && write("HTTP/1.1 101 Switching Protocols\r\nUpgrade: websocket\r\nConnection: Upgrade\r\n"
                                 "Sec-WebSocket-Accept: " +
                                 socketAnswer(key) + "\r\n\r\n");
}

// Gives the next data frame as a message, without joining fragments. Pings are answered and pongs
// skipped on the way; a goodbye, an unmasked frame or the end of the line gives nothing.
std::optional<WebClient::Message> WebClient::receive()
{
    const auto number = [this](std::size_t from, std::size_t count) {
        u64 value = 0;
        for (std::size_t i = from; i < from + count; i++)
            value = value << 8 | static_cast<u8>(waiting_[i]);
        return value;
    };
    while (need(2)) {
        const u8 kind = waiting_[0] & 0x0F, length = waiting_[1] & 0x7F;
        // A length of 126 announces 2 more bytes and 127 announces 8, highest first; 4 bytes of
        // mask follow. For 300 bytes these are 126, 1, 44, and the header takes 2 + 2 + 4 = 8.
        const std::size_t more = length == 127 ? 8 : length == 126 ? 2 : 0, header = 2 + more + 4;
        if (!(waiting_[1] & 0x80) || !need(header))
            break;
        const std::size_t size = more ? number(2, more) : length;
        if (!need(header + size))
            break;
        std::string bytes = waiting_.substr(header, size);
        // The mask is the last 4 bytes of the header, used over and over.
        for (std::size_t i = 0; i < size; i++)
            bytes[i] ^= waiting_[header - 4 + i % 4];
        waiting_.erase(0, header + size);
        if (kind == 9)
            sendFrame(0x8A, bytes);
        else if (kind == 8)
            break;
        else if (kind != 10)
            return Message{bytes, kind == 2};
    }
    return std::nullopt;
}

bool WebClient::sendFrame(u8 first, std::string_view bytes)
{
    const std::size_t size = bytes.size();
    // From 126 bytes on it takes the 8-byte length and leaves out the 2-byte form. Frames from a
    // server carry no mask.
    std::string frame = {static_cast<char>(first), static_cast<char>(size < 126 ? size : 127)};
    for (i32 i = 7; i >= 0 && size >= 126; i--)
        frame += static_cast<char>(size >> (8 * i));
    return write(frame + std::string(bytes));
}

WebServer::WebServer(Answer answer, const TestCertificate *certificate, u16 port, bool isPublic)
    : answer_(std::move(answer)), scheme_(certificate ? "https" : "http"),
      server_([this](Line &line) { serve(line); }, certificate, port, isPublic)
{
}

void WebServer::serve(Line &line)
{
    WebClient client(line);
    if (!client.readRequest())
        return;
    {
        // Recorded before the answer, so a test that has its answer also finds the request. The
        // lock is released first, because answer_ may run as long as the connection.
        const std::lock_guard guard(lock_);
        requests_.push_back(client.request());
    }
    answer_(client);
}

std::string WebServer::url(const std::string &path) const
{
    return std::string(scheme_) + "://127.0.0.1:" + std::to_string(port()) + path;
}

std::vector<WebRequest> WebServer::requests()
{
    const std::lock_guard guard(lock_);
    return requests_;
}
