/*
 * Turns one voice frame into bytes for a relay or for a peer, and back. Both forms are a fixed
 * header with the packet behind it: the encoders join the two, and the decoders cut the header off
 * a view, check it and then check what is left. Whatever fails a check gives no frame. A decoded
 * packet is a view into the given bytes, so these must outlive the frame.
 */
#include "voice/frame.h"

#include "voice/listening.h"

#include <array>
#include <cstring>

namespace {

constexpr std::array kMagic = {'K', 'X', 'V', '1'};

// How the first byte of RTP is made up. Other software may add to the header.
constexpr u8 kVersion = 0x80, kVersionBits = 0xC0, kPadding = 0x20, kExtension = 0x10, kSources = 0x0F;
constexpr u8 kOpus = 111, kKindBits = 0x7F;

// Goes out in the machine's own byte order, unlike RtpHeader. The zero at the end fills the header
// to 16 bytes, so that no padding with chance contents is sent.
struct RelayHeader {
    std::array<char, 4> magic = kMagic;
    u32 sender;
    u16 number, length, seats, zero = 0;
};
static_assert(sizeof(RelayHeader) == 16);

struct RtpHeader { // its numbers begin with the highest byte
    u8 form, kind;
    u16 number;
    u32 time, source;
};
static_assert(sizeof(RtpHeader) == 12);

template <typename Header>
std::string join(const Header &header, std::string_view packet)
{
    return std::string(reinterpret_cast<const char *>(&header), sizeof(header)).append(packet);
}

template <typename Header>
std::optional<Header> takeHeader(std::string_view *bytes)
{
    if (bytes->size() < sizeof(Header))
        return std::nullopt;
    Header header;
    // Copied, since the bytes may lie at an address that doesn't suit the header's numbers.
    std::memcpy(&header, bytes->data(), sizeof(header));
    bytes->remove_prefix(sizeof(header));
    return header;
}

bool isPacket(std::string_view bytes)
{
    return !bytes.empty() && bytes.size() <= kLongestVoicePacket;
}

// False when the packet ends before.
bool skipExtras(u8 form, std::string_view *rest)
{
    // Sources take 4 bytes each. An extension adds 4 bytes, whose last two count the further words
    // of 4 bytes. With 2 sources and an extension of 1 word, 8 + 4 + 4 = 16 bytes are skipped.
    std::size_t extras = 4 * (form & kSources);
    if (form & kExtension) {
        if (rest->size() < extras + 4)
            return false;
        extras += 4 + 4 * (static_cast<u8>((*rest)[extras + 2]) << 8 | static_cast<u8>((*rest)[extras + 3]));
    }
    if (rest->size() < extras)
        return false;
    rest->remove_prefix(extras);
    return true;
}

bool dropPadding(std::string_view *rest)
{
    // The last byte counts the padding, itself included, so 0 can't be right.
    const u8 padding = rest->empty() ? 0 : static_cast<u8>(rest->back());
    if (!padding || padding > rest->size())
        return false;
    rest->remove_suffix(padding);
    return true;
}

} // namespace

std::string VoiceFrame_ForRelay(const VoiceFrame &frame, u16 seats)
{
    const RelayHeader header = {
        .sender = frame.self, .number = frame.number, .length = static_cast<u16>(frame.packet.size()), .seats = seats};
    return join(header, frame.packet);
}

std::string VoiceFrame_ForPeer(const VoiceFrame &frame)
{
    return join(RtpHeader{kVersion, kOpus, __builtin_bswap16(frame.number), __builtin_bswap32(frame.time),
                          __builtin_bswap32(VoiceFrame_Source(frame.self))},
                frame.packet);
}

std::optional<VoiceFrame> VoiceFrame_FromRelay(std::string_view bytes)
{
    const std::optional<RelayHeader> header = takeHeader<RelayHeader>(&bytes);
    if (!header || header->magic != kMagic || header->length != bytes.size() || !isPacket(bytes))
        return std::nullopt;
    return VoiceFrame{.self = header->sender, .number = header->number, .time = 0, .packet = bytes};
}

std::optional<VoiceFrame> VoiceFrame_FromPeer(std::string_view bytes)
{
    const std::optional<RtpHeader> header = takeHeader<RtpHeader>(&bytes);
    if (!header || (header->form & kVersionBits) != kVersion || (header->kind & kKindBits) != kOpus ||
        !skipExtras(header->form, &bytes) || (header->form & kPadding && !dropPadding(&bytes)) || !isPacket(bytes))
        return std::nullopt;
    return VoiceFrame{.self = __builtin_bswap32(header->source) - VoiceFrame_Source(0),
                      .number = __builtin_bswap16(header->number),
                      .time = __builtin_bswap32(header->time),
                      .packet = bytes};
}
