/*
 * Checks signatures against the public key in gReleaseKey, whose text is decoded again at each
 * call.
 */
#include "online/release_key.h"

#include "online/digest.h"

#include <array>

const char *gReleaseKey = RELEASE_KEY;

namespace {

using Key = std::array<u8, 32>;

std::optional<Key> readKey()
{
    Key key;
    if (!Upd_HexBytes(gReleaseKey, key) || key == Key{})
        return std::nullopt;
    return key;
}

} // namespace

bool ReleaseKey_IsThere()
{
    return readKey().has_value();
}

bool ReleaseKey_HasSigned(std::string_view message, std::string_view signature)
{
    const std::optional<Key> key = readKey();
    std::array<u8, 64> bytes;
    // The order matters: key may be empty and is dereferenced in the last step.
    return key && Upd_HexBytes(signature, bytes) && UpdCrypto_Check(bytes, *key, message);
}
