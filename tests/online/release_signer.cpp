/*
 * Makes an Ed25519 key pair with libsodium and signs with it. The constructor derives both keys
 * from one byte, so the same seed gives the same signer in every run.
 */
#include "tests/online/release_signer.h"

#include "online/release_key.h"

#include <array>
#include <sodium.h>

namespace {

template <std::size_t size>
std::string hex(const std::array<unsigned char, size> &bytes)
{
    // Two digits for each byte and the zero that sodium_bin2hex puts at the end: 65 characters for
    // a public key of 32 bytes.
    char text[2 * size + 1];
    return sodium_bin2hex(text, sizeof(text), bytes.data(), size);
}

} // namespace

ReleaseSigner::ReleaseSigner(unsigned char seed)
{
    std::array<unsigned char, crypto_sign_SEEDBYTES> seeds;
    std::array<unsigned char, crypto_sign_PUBLICKEYBYTES> publicKey;
    std::array<unsigned char, crypto_sign_SECRETKEYBYTES> secretKey;
    seeds.fill(seed);
    crypto_sign_seed_keypair(publicKey.data(), secretKey.data(), seeds.data());
    publicKey_ = hex(publicKey);
    // These are raw bytes and not digits, because sign hands them to libsodium as they are.
    secretKey_ = {secretKey.begin(), secretKey.end()};
}

std::string ReleaseSigner::sign(std::string_view message) const
{
    std::array<unsigned char, crypto_sign_BYTES> signature;
    crypto_sign_detached(signature.data(), nullptr, reinterpret_cast<const unsigned char *>(message.data()),
                         message.size(), reinterpret_cast<const unsigned char *>(secretKey_.data()));
    return hex(signature);
}

void ReleaseSigner::makeKnown() const
{
    // gReleaseKey is only a pointer, so the text it points to has to outlive this signer.
    static std::string known;
    known = publicKey_;
    gReleaseKey = known.c_str();
}
