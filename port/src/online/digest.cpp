/*
 * Wraps libsodium's SHA-256 and Ed25519 for texts and files, and converts between bytes and
 * hexadecimal digits. The one-call hashes feed an UpdSha256 and take its digits, so every digest
 * is written by Upd_HexText in the same form.
 */
#include "online/digest.h"

#include "platform/file.h"

#include <array>
#include <charconv>
#include <cstdio>
#include <sodium/crypto_sign_ed25519.h>
#include <sodium/utils.h>

namespace {

const u8 *bytesOf(std::string_view text)
{
    return reinterpret_cast<const u8 *>(text.data());
}

bool isDigit(char letter)
{
    return std::string_view("0123456789abcdefABCDEF").find(letter) != std::string_view::npos;
}

} // namespace

void UpdSha256::add(std::string_view bytes)
{
    crypto_hash_sha256_update(&state_, bytesOf(bytes), bytes.size());
}

std::string UpdSha256::hex()
{
    std::array<u8, crypto_hash_sha256_BYTES> digest;
    crypto_hash_sha256_final(&state_, digest.data());
    return Upd_HexText(digest.data(), digest.size());
}

std::string UpdSha256_Hex(std::string_view bytes)
{
    UpdSha256 digest;
    digest.add(bytes);
    return digest.hex();
}

std::optional<std::string> UpdSha256_File(const char *path)
{
    std::FILE *file = File_Open(path, "rb");
    if (!file)
        return std::nullopt;
    UpdSha256 digest;
    std::string piece(65536, 0);
    // Reading in pieces of 64 KiB keeps a large file out of memory. A count of 0 means the end or
    // an error, so ferror has to tell them apart before the file is closed.
    while (const std::size_t count = std::fread(piece.data(), 1, piece.size(), file))
        digest.add({piece.data(), count});
    const bool isWhole = !std::ferror(file);
    std::fclose(file);
    return isWhole ? std::optional(digest.hex()) : std::nullopt;
}

std::string Upd_HexText(const void *bytes, std::size_t count)
{
    std::string text(2 * count + 1, 0); // with the 0 that is written behind it
    sodium_bin2hex(text.data(), text.size(), static_cast<const u8 *>(bytes), count);
    text.pop_back();
    return text;
}

bool Upd_HexBytes(std::string_view text, std::span<u8> bytes)
{
    const std::size_t digits = 2 * bytes.size();
    // For two bytes, "12ab" and "12ab file" are read, while "12a" is too short and "12abc" goes on
    // with another digit.
    if (text.size() < digits || (text.size() > digits && isDigit(text[digits])))
        return false;
    for (std::size_t i = 0; i < bytes.size(); i++) {
        const char *const pair = text.data() + 2 * i;
        // Both are checked first because from_chars would take "1g" as 1. After a failure the
        // earlier bytes have already been written.
        if (!isDigit(pair[0]) || !isDigit(pair[1]))
            return false;
        std::from_chars(pair, pair + 2, bytes[i], 16);
    }
    return true;
}

bool UpdCrypto_Check(std::span<const u8, 64> signature, std::span<const u8, 32> key, std::string_view message)
{
    // The library returns 0 for a signature that holds.
    return !crypto_sign_ed25519_verify_detached(signature.data(), bytesOf(message), message.size(), key.data());
}
