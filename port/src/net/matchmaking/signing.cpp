/*
 * Signs requests with HMAC-SHA256. Sign_Request has Sign_Canonical join method, path, release,
 * time and the body's digest into one text, and returns its keyed digest, or nothing without a
 * key. Sign_SelfTest takes a fixed request through the same steps.
 */
#include "net/matchmaking/signing.h"

#include "online/digest.h"

#include <algorithm>
#include <array>
#include <cstdio>
#include <openssl/evp.h>
#include <openssl/hmac.h>

const char *gSigningKey = SIGNING_KEY;

// In hexadecimal digits.
static std::string hmac(std::string_view key, std::string_view data)
{
    // SHA-256 gives 32 bytes, and HMAC writes them without knowing the array's size.
    std::array<u8, 32> digest;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const u8 *>(data.data()), data.size(),
         digest.data(), nullptr);
    return Upd_HexText(digest.data(), digest.size());
}

std::string Sign_Canonical(const char *method, const std::string &path, i32 release, i64 time, const std::string &body)
{
    // Order and line breaks are part of what is signed: any change here changes every signature.
    return std::string("KLW-SIGN-1\n") + method + "\n" + path + "\n" + std::to_string(release) + "\n" +
           std::to_string(time) + "\n" + UpdSha256_Hex(body);
}

bool Sign_HasKey()
{
    return *gSigningKey;
}

std::optional<std::string> Sign_Request(const char *method, const std::string &path, i32 release, i64 time,
                                        const std::string &body)
{
    if (!Sign_HasKey())
        return std::nullopt;
    return hmac(gSigningKey, Sign_Canonical(method, path, release, time, body));
}

void Sign_SelfTest()
{
    const std::string text = Sign_Canonical("POST", "/v1/quick", 134, 1791900000,
                                            "{\"v\":4,\"rel\":134,\"name\":\"Test\",\"addrs\":[\"203.0.113.5:7000\"],"
                                            "\"queue\":\"S\",\"who\":\"abcdefghijklmnop\"}");
    std::string line = text;
    // Only the printed copy gets bars, to fit on one line.
    std::ranges::replace(line, '\n', '|');
    std::printf("sign: sha256(abc) %s\n", UpdSha256_Hex("abc").c_str());
    std::printf("sign: text %s\n", line.c_str());
    // A fixed key makes this line the same in every build.
    std::printf("sign: dummy key %s\n", hmac("a key that only signs this test's text", text).c_str());
    std::printf("sign: build key %s\n", Sign_HasKey() ? "there" : "none");
}
