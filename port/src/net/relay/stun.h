// The messages that STUN and TURN servers speak (RFC 5389, RFC 5766).
#pragma once

#include "platform/udp_socket.h"

#include <array>
#include <span>
#include <vector>

enum class StunType : u16 {
    kBinding = 0x0001,
    kBindingSign = 0x0011, // keeps a way through a router open; nobody answers
    kBindingAnswer = 0x0101,
    kAllocate = 0x0003,
    kAllocated = 0x0103,
    kAllocateError = 0x0113,
    kRefresh = 0x0004,
    kPermission = 0x0008,
    kChannelBind = 0x0009,
    kChannelBound = 0x0109,
    kSend = 0x0016,
    kData = 0x0017,
};
inline constexpr u16 kStunErrorBits = 0x0110; // of an answer's type

enum class StunField : u16 {
    kMappedAddress = 0x0001,
    kUserName = 0x0006,
    kIntegrity = 0x0008,
    kError = 0x0009,
    kChannel = 0x000C,
    kLifetime = 0x000D,
    kPeer = 0x0012,
    kData = 0x0013,
    kRealm = 0x0014,
    kNonce = 0x0015,
    kRelayed = 0x0016,
    kTransport = 0x0019,
    kXorMappedAddress = 0x0020,
};

enum StunError : i32 { kStunUnauthorized = 401, kStunMismatch = 437, kStunStaleNonce = 438 };

using StunId = std::array<u8, 12>; // an answer repeats that of its question
StunId Stun_NewId();

// Who a server knows the asker as. It is complete once the server has named its realm and a nonce.
struct StunLogin {
    std::string user, password, realm, nonce;
    std::array<u8, 16> key = {};
    bool isKnown = false;

    StunLogin() = default;
    StunLogin(const StunLogin &) = default;
    StunLogin &operator=(const StunLogin &) = default;
    ~StunLogin(); // wipes the password
};

class StunMessage {
public:
    explicit StunMessage(StunType type, const StunId &id = Stun_NewId());

    StunMessage &add(StunField field, std::string_view value);
    StunMessage &add(StunField field, u32 value);
    StunMessage &add(StunField field, NetAddress address);
    StunMessage &sign(const StunLogin &login); // last; does nothing while the login isn't known

    const StunId &id() const { return id_; }
    std::span<const u8> bytes() const { return bytes_; }

private:
    void setLength(std::size_t missing);

    StunId id_;
    std::vector<u8> bytes_;
};

// A message that has come. It looks into the datagram's bytes, which must stay.
class StunAnswer {
public:
    static std::optional<StunAnswer> read(std::span<const u8> bytes); // nothing when it isn't one

    StunType type() const { return type_; }
    const StunId &id() const { return id_; }
    bool isError() const { return (static_cast<u16>(type_) & kStunErrorBits) == kStunErrorBits; }
    std::optional<std::string_view> find(StunField field) const;
    std::optional<NetAddress> address(StunField field) const;

    struct Error {
        i32 code; // 0 without one
        std::string_view reason;
    };
    Error error() const;

    // Each field's number and length.
    template <typename Use>
    void forEachField(Use use) const
    {
        for (std::span<const u8> rest = fields_; const auto field = next(&rest);)
            use(field->number, field->value);
    }

private:
    struct Field {
        u16 number;
        std::string_view value;
    };
    static std::optional<Field> next(std::span<const u8> *rest);

    StunType type_;
    StunId id_;
    std::span<const u8> fields_;
};

// Takes the realm and the nonce from a refusal that has them, and makes the key.
void Stun_TakeLogin(const StunAnswer &answer, StunLogin *login);
