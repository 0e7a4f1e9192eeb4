/*
 * Builds the masked frames a client sends, puts messages together from the server's bytes, and
 * makes the key and answer for the opening. WebSocketReader collects bytes with add; next takes
 * whole frames off their front through nextFrame, lets isAllowed judge them, and gathers data
 * frames in message_ until the last piece. Once isBroken_ is set, next returns nothing more. One
 * add can bring several frames, so next has to be called until it returns nothing.
 */
#include "platform/web_socket_frames.h"

#include <array>
#include <openssl/evp.h>
#include <openssl/rand.h>
#include <utility>

namespace {

constexpr u8 kLast = 0x80, kMasked = 0x80, kReserved = 0x70, kKindBits = 0x0F, kLengthBits = 0x7F;

// A length that doesn't fit its seven bits follows as a number of two or eight bytes.
constexpr u8 kTwoBytes = 126, kEightBytes = 127;

constexpr std::size_t kLongestControl = 125;

bool isControl(WebSocketKind kind)
{
    return kind >= WebSocketKind::kClose;
}

// The buffer holds the text of up to 45 bytes, with the zero that EVP_EncodeBlock appends. The
// callers pass 16 bytes for a key (24 characters) and 20 for a SHA-1 digest (28).
std::string base64(const u8 *bytes, i32 count)
{
    u8 text[64];
    return {reinterpret_cast<char *>(text), static_cast<std::size_t>(EVP_EncodeBlock(text, bytes, count))};
}

} // namespace

std::string WebSocket_Frame(WebSocketKind kind, std::string_view bytes)
{
    std::string frame = {static_cast<char>(kLast | static_cast<u8>(kind))};
    const std::size_t length = bytes.size();
    const i32 lengthBytes = length < kTwoBytes ? 0 : length <= 0xFFFF ? 2 : 8;
    frame += static_cast<char>(kMasked | (lengthBytes == 0 ? length : lengthBytes == 2 ? kTwoBytes : kEightBytes));
    // The highest byte goes first: a length of 300 is sent as 0x01, 0x2C.
    for (i32 i = lengthBytes - 1; i >= 0; i--)
        frame += static_cast<char>(length >> (8 * i));
    std::array<u8, 4> mask;
    RAND_bytes(mask.data(), mask.size());
    frame.append(mask.begin(), mask.end());
    for (std::size_t i = 0; i < length; i++)
        frame += static_cast<char>(bytes[i] ^ mask[i % mask.size()]);
    return frame;
}

std::optional<WebSocketReader::Frame> WebSocketReader::nextFrame()
{
    const auto byte = [this](std::size_t i) { return static_cast<u8>(waiting_[i]); };
    if (waiting_.size() < 2)
        return std::nullopt;
    const u8 shortLength = byte(1) & kLengthBits;
    const std::size_t header = shortLength == kEightBytes ? 10 : shortLength == kTwoBytes ? 4 : 2;
    if (waiting_.size() < header)
        return std::nullopt;
    // The long forms start from 0 and are shifted in byte by byte, so 0x01, 0x2C gives 1 << 8 |
    // 0x2C = 300.
    u64 length = header == 2 ? shortLength : 0;
    for (std::size_t i = 2; i < header; i++)
        length = length << 8 | byte(i);
    // Judged from the header alone, so a frame that is too long is refused before its content has
    // been collected.
    isBroken_ = byte(0) & kReserved || byte(1) & kMasked || length > longest_;
    if (isBroken_ || waiting_.size() - header < length)
        return std::nullopt;
    Frame frame = {(byte(0) & kLast) != 0, static_cast<WebSocketKind>(byte(0) & kKindBits),
                   waiting_.substr(header, length)};
    waiting_.erase(0, header + length);
    return frame;
}

// A continuation needs an open message and must keep the sum within longest_; a new message needs
// the last one to be finished. Control frames can't be split. Kinds without a name, such as 3, are
// refused.
bool WebSocketReader::isAllowed(const Frame &frame) const
{
    switch (frame.kind) {
    case WebSocketKind::kMore:
        return message_ && message_->bytes.size() + frame.bytes.size() <= longest_;
    case WebSocketKind::kText:
    case WebSocketKind::kBinary:
        return !message_;
    case WebSocketKind::kClose:
    case WebSocketKind::kPing:
    case WebSocketKind::kPong:
        return frame.isLast && frame.bytes.size() <= kLongestControl;
    }
    return false;
}

std::optional<WebSocketContent> WebSocketReader::next()
{
    while (!isBroken_) {
        std::optional<Frame> frame = nextFrame();
        if (!frame)
            break;
        isBroken_ = !isAllowed(*frame);
        if (isBroken_)
            break;
        // A control frame may come between the pieces of a message, so message_ stays as it is:
        // "Hel", a ping, then a last "lo" give the ping first and "Hello" after it.
        if (isControl(frame->kind))
            return WebSocketContent{frame->kind, std::move(frame->bytes)};
        if (frame->kind == WebSocketKind::kMore)
            message_->bytes += frame->bytes;
        else
            message_ = {frame->kind, std::move(frame->bytes)};
        if (frame->isLast)
            return std::exchange(message_, std::nullopt);
    }
    return std::nullopt;
}

std::string WebSocket_Key()
{
    std::array<u8, 16> bytes;
    RAND_bytes(bytes.data(), bytes.size());
    return base64(bytes.data(), bytes.size());
}

std::string WebSocket_KeyAnswer(const std::string &key)
{
    const std::string text = key + "258EAFA5-E914-47DA-95CA-C5AB0DC85B11"; // the standard's own
    u8 digest[EVP_MAX_MD_SIZE];
    unsigned length;
    EVP_Digest(text.data(), text.size(), digest, &length, EVP_sha1(), nullptr);
    return base64(digest, static_cast<i32>(length));
}
