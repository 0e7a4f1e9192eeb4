#include "net/matchmaking/signing.h"

#include <algorithm>
#include <cstdio>
#include <openssl/evp.h>
#include <openssl/hmac.h>

const char *gSigningKey = SIGNING_KEY;

namespace {

std::string hex(const Sha256 &digest)
{
    std::string text;
    for (const u8 byte : digest) {
        char digits[3];
        std::snprintf(digits, sizeof(digits), "%02x", byte);
        text += digits;
    }
    return text;
}

} // namespace

Sha256 Sign_Sha256(std::string_view data)
{
    Sha256 digest;
    EVP_Digest(data.data(), data.size(), digest.data(), nullptr, EVP_sha256(), nullptr);
    return digest;
}

Sha256 Sign_Hmac256(std::string_view key, std::string_view data)
{
    Sha256 digest;
    HMAC(EVP_sha256(), key.data(), static_cast<int>(key.size()), reinterpret_cast<const u8 *>(data.data()), data.size(),
         digest.data(), nullptr);
    return digest;
}

std::string Sign_Canonical(const char *method, const std::string &path, i32 release, i64 time, const std::string &body)
{
    return std::string("KLW-SIGN-1\n") + method + "\n" + path + "\n" + std::to_string(release) + "\n" +
           std::to_string(time) + "\n" + hex(Sign_Sha256(body));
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
    return hex(Sign_Hmac256(gSigningKey, Sign_Canonical(method, path, release, time, body)));
}

void Sign_SelfTest()
{
    const std::string text = Sign_Canonical("POST", "/v1/quick", 134, 1791900000,
                                            "{\"v\":4,\"rel\":134,\"name\":\"Test\",\"addrs\":[\"203.0.113.5:7000\"],"
                                            "\"queue\":\"S\",\"who\":\"abcdefghijklmnop\"}");
    std::string line = text;
    std::ranges::replace(line, '\n', '|');
    std::printf("sign: sha256(abc) %s\n", hex(Sign_Sha256("abc")).c_str());
    std::printf("sign: text %s\n", line.c_str());
    std::printf("sign: dummy key %s\n", hex(Sign_Hmac256("a key that only signs this test's text", text)).c_str());
    std::printf("sign: build key %s\n", Sign_HasKey() ? "there" : "none");
}
