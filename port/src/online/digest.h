// Digests and signatures, as releases and services write them. The setup program uses this, too.
#pragma once

#include "platform/types.h"

#include <optional>
#include <sodium/crypto_hash_sha256.h>
#include <span>
#include <string>
#include <string_view>

// The SHA-256 of what comes in pieces.
class UpdSha256 {
public:
    UpdSha256() { crypto_hash_sha256_init(&state_); }
    void add(std::string_view bytes);
    std::string hex(); // 64 digits in small letters; the end of it

private:
    crypto_hash_sha256_state state_;
};

std::string UpdSha256_Hex(std::string_view bytes);
std::optional<std::string> UpdSha256_File(const char *path); // nothing when it can't be read

std::string Upd_HexText(const void *bytes, std::size_t count); // two small digits for each

// Reads two digits for each byte. What follows them may be anything but another digit.
bool Upd_HexBytes(std::string_view text, std::span<u8> bytes);

// Whether an Ed25519 signature of 64 bytes holds for a key of 32. No signature holds for the key of zeros.
bool UpdCrypto_Check(std::span<const u8, 64> signature, std::span<const u8, 32> key, std::string_view message);
