/*
 * Writes and reads STUN messages. A StunMessage starts with its header, and each add appends a
 * field and corrects the length, so the bytes can be sent at any point; sign comes last because
 * its digest covers all that is before it. StunAnswer checks the header and then walks the fields
 * in place without copying them. Stun_TakeLogin links the two: it makes the key for sign out of a
 * server's refusal.
 */
#include "net/relay/stun.h"

#include <algorithm>
#include <openssl/evp.h>
#include <openssl/hmac.h>
#include <openssl/rand.h>

namespace {

// Stands in each header, and also masks the addresses in most fields.
constexpr u32 kCookie = 0x2112A442;
// The header is type 2, length 2, cookie 4 and id 12 bytes.
constexpr std::size_t kHeader = 20, kFieldHeader = 4, kDigest = 20, kFieldStep = 4;
constexpr std::size_t kIp4Length = 8;
constexpr u8 kIp4 = 1;
constexpr std::size_t kLongestRealm = 127, kLongestNonce = 255;

// Highest byte first, as the network wants it; number reads it back.
void put(std::vector<u8> *bytes, u64 value, i32 count)
{
    for (i32 i = count - 1; i >= 0; i--)
        bytes->push_back(static_cast<u8>(value >> (8 * i)));
}

u32 number(const void *bytes, i32 count)
{
    u32 value = 0;
    for (i32 i = 0; i < count; i++)
        value = value << 8 | static_cast<const u8 *>(bytes)[i];
    return value;
}

// Up to the next multiple of four: 5 gives 8, and 8 stays 8.
std::size_t padded(std::size_t length)
{
    return (length + kFieldStep - 1) / kFieldStep * kFieldStep;
}

} // namespace

StunLogin::~StunLogin()
{
    // An ordinary fill just before the memory is freed could be optimized away; this one isn't.
    OPENSSL_cleanse(password.data(), password.size());
    OPENSSL_cleanse(key.data(), key.size());
}

StunId Stun_NewId()
{
    StunId id;
    RAND_bytes(id.data(), id.size());
    return id;
}

StunMessage::StunMessage(StunType type, const StunId &id) : id_(id)
{
    put(&bytes_, static_cast<u16>(type), 2);
    put(&bytes_, 0, 2);
    put(&bytes_, kCookie, 4);
    bytes_.insert(bytes_.end(), id_.begin(), id_.end());
}

void StunMessage::setLength(std::size_t missing)
{
    // The header itself doesn't count. What is still missing is added for sign, which needs the
    // final length early.
    const std::size_t length = bytes_.size() - kHeader + missing;
    bytes_[2] = static_cast<u8>(length >> 8);
    bytes_[3] = static_cast<u8>(length);
}

StunMessage &StunMessage::add(StunField field, std::string_view value)
{
    put(&bytes_, static_cast<u16>(field), 2);
    put(&bytes_, value.size(), 2);
    bytes_.insert(bytes_.end(), value.begin(), value.end());
    // The field states its length without the padding. A 5-byte value after a bare header ends at
    // 29 and is filled with zeros to 32, so the message length is 12. Padding the whole message
    // works because the header and earlier fields are multiples of four.
    bytes_.resize(padded(bytes_.size()));
    setLength(0);
    return *this;
}

StunMessage &StunMessage::add(StunField field, u32 value)
{
    std::vector<u8> bytes;
    put(&bytes, value, 4);
    return add(field, {reinterpret_cast<const char *>(bytes.data()), bytes.size()});
}

StunMessage &StunMessage::add(StunField field, NetAddress address)
{
    std::vector<u8> bytes = {0, kIp4};
    // Port 3478 is 0x0d96, and with the cookie's upper half 0x2112 it becomes 0x2c84.
    put(&bytes, address.port ^ (kCookie >> 16), 2);
    put(&bytes, address.ip ^ kCookie, 4);
    return add(field, {reinterpret_cast<const char *>(bytes.data()), bytes.size()});
}

StunMessage &StunMessage::sign(const StunLogin &login)
{
    if (!login.isKnown)
        return *this;
    add(StunField::kUserName, login.user).add(StunField::kRealm, login.realm).add(StunField::kNonce, login.nonce);
    // With 100 bytes so far the length says 80 + 24 = 104, the same that the last add arrives at.
    setLength(kFieldHeader + kDigest); // the digest covers the length that the message will have
    u8 digest[EVP_MAX_MD_SIZE];
    unsigned length;
    HMAC(EVP_sha1(), login.key.data(), static_cast<int>(login.key.size()), bytes_.data(), bytes_.size(), digest,
         &length);
    return add(StunField::kIntegrity, {reinterpret_cast<const char *>(digest), length});
}

std::optional<StunAnswer> StunAnswer::read(std::span<const u8> bytes)
{
    if (bytes.size() < kHeader || number(&bytes[4], 4) != kCookie)
        return std::nullopt;
    const std::size_t length = number(&bytes[2], 2);
    // Bytes after the stated length are left out; a length beyond the datagram makes it no
    // message.
    if (length > bytes.size() - kHeader)
        return std::nullopt;
    StunAnswer answer;
    answer.type_ = static_cast<StunType>(number(&bytes[0], 2));
    std::copy_n(&bytes[8], answer.id_.size(), answer.id_.begin());
    answer.fields_ = bytes.subspan(kHeader, length);
    return answer;
}

// Takes the first field off the rest. A field that claims more than is left ends the walk just as
// the end does. The last one may lack its padding, so the step is limited to what remains.
std::optional<StunAnswer::Field> StunAnswer::next(std::span<const u8> *rest)
{
    if (rest->size() < kFieldHeader)
        return std::nullopt;
    const u8 *const field = rest->data();
    const std::size_t length = number(field + 2, 2);
    if (length > rest->size() - kFieldHeader)
        return std::nullopt;
    *rest = rest->subspan(std::min(rest->size(), kFieldHeader + padded(length)));
    return Field{static_cast<u16>(number(field, 2)), {reinterpret_cast<const char *>(field) + kFieldHeader, length}};
}

std::optional<std::string_view> StunAnswer::find(StunField field) const
{
    // When a field occurs twice, the first one counts.
    for (std::span<const u8> rest = fields_; const std::optional<Field> found = next(&rest);) {
        if (found->number == static_cast<u16>(field))
            return found->value;
    }
    return std::nullopt;
}

std::optional<NetAddress> StunAnswer::address(StunField field) const
{
    const std::optional<std::string_view> value = find(field);
    if (!value || value->size() < kIp4Length || (*value)[1] != kIp4)
        return std::nullopt;
    // Only the old mapped address is sent unmasked; for the others the same XOR as in add brings
    // the value back.
    const u32 mask = field == StunField::kMappedAddress ? 0 : kCookie;
    return NetAddress{number(value->data() + 4, 4) ^ mask,
                      static_cast<u16>(number(value->data() + 2, 2) ^ (mask >> 16))};
}

StunAnswer::Error StunAnswer::error() const
{
    const std::optional<std::string_view> value = find(StunField::kError);
    if (!value || value->size() < 4)
        return {0, ""};
    // The hundreds and the remainder are separate: 4 and 38 give 438. The reason has no
    // terminating zero.
    return {((*value)[2] & 7) * 100 + static_cast<u8>((*value)[3]), value->substr(4)};
}

void Stun_TakeLogin(const StunAnswer &answer, StunLogin *login)
{
    if (const auto realm = answer.find(StunField::kRealm); realm && realm->size() <= kLongestRealm)
        login->realm = *realm;
    if (const auto nonce = answer.find(StunField::kNonce); nonce && nonce->size() <= kLongestNonce)
        login->nonce = *nonce;
    // A refusal may bring just a new nonce; the realm from before then stays. Until both are
    // there, no key is made.
    if (login->realm.empty() || login->nonce.empty())
        return;
    std::string text = login->user + ":" + login->realm + ":" + login->password;
    // MD5 gives the 16 bytes that the key holds. The joined text contains the password, so it is
    // wiped too.
    EVP_Digest(text.data(), text.size(), login->key.data(), nullptr, EVP_md5(), nullptr);
    OPENSSL_cleanse(text.data(), text.size());
    login->isKnown = true;
}
