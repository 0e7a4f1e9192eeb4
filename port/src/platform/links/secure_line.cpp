/*
 * Keeps one DTLS session over OpenSSL's memory buffers, with no socket of its own, and derives the
 * SRTP keys for voice from it. start() picks the side and begins the greeting; take() feeds a
 * datagram in, and read() is then called until nothing is left. What OpenSSL wants to send leaves
 * through flush(). The state goes from waiting through greeting to secure, and an ended line stays
 * ended. One lock covers session, state and keys, and transmit_ is called under it.
 */
#include "platform/links/secure_line.h"

#include <algorithm>
#include <array>
#include <openssl/err.h>
#include <openssl/ssl.h>
#include <srtp2/srtp.h>

namespace {

constexpr u32 kLargestDatagram = 1200;
constexpr std::size_t kLargestVoice = 1400;
constexpr std::size_t kVoiceNumber = 8;   // its place in a packet
constexpr unsigned kFirstPause = 100'000; // microseconds, until the greeting is repeated

template <auto kFree>
struct Deleter {
    template <class T>
    void operator()(T *what) const
    {
        kFree(what);
    }
};
template <class T, auto kFree>
using Owned = std::unique_ptr<T, Deleter<kFree>>;

using Key = Owned<EVP_PKEY, EVP_PKEY_free>;
using Certificate = Owned<X509, X509_free>;

Certificate makeCertificate(EVP_PKEY *key)
{
    constexpr long kDay = 24 * 60 * 60;
    Certificate made(X509_new());
    ASN1_INTEGER_set(X509_get_serialNumber(made.get()), 1);
    // Starts a day back, so that a clock running somewhat behind still finds it valid.
    X509_gmtime_adj(X509_getm_notBefore(made.get()), -kDay);
    X509_gmtime_adj(X509_getm_notAfter(made.get()), 30 * kDay);
    X509_NAME *const name = X509_get_subject_name(made.get());
    X509_NAME_add_entry_by_txt(name, "CN", MBSTRING_ASC, reinterpret_cast<const u8 *>("klx"), -1, -1, 0);
    X509_set_issuer_name(made.get(), name);
    X509_set_pubkey(made.get(), key);
    // Comes last, since the signature covers the fields set above. Issuer and subject are the
    // same, so the certificate's own key signs it.
    X509_sign(made.get(), key, EVP_sha256());
    return made;
}

std::string fingerprintOf(const X509 *certificate)
{
    constexpr char kDigits[] = "0123456789ABCDEF";
    std::array<u8, EVP_MAX_MD_SIZE> digest;
    unsigned size = 0;
    X509_digest(certificate, EVP_sha256(), digest.data(), &size);
    std::string text;
    // Bytes 0x0A and 0xFF give "0A:FF"; the 32 bytes of SHA-256 give 95 characters. greet()
    // compares such texts letter by letter, so the other end's has to have this form.
    for (unsigned i = 0; i < size; i++) {
        if (i)
            text += ':';
        text += {kDigits[digest[i] >> 4], kDigits[digest[i] & 15]};
    }
    return text;
}

// Any certificate passes here: the fingerprint decides, once the greeting is over.
int acceptCertificate(int, X509_STORE_CTX *)
{
    return 1;
}

// OpenSSL takes nothing more then, and what still comes would pile up.
bool isBroken(const SSL *ssl, int result)
{
    // Wanting to read just means that the next datagram isn't here yet. SSL_get_error() also looks
    // at the thread's error queue, which is why greet() and read() clear it before they call
    // OpenSSL.
    return result <= 0 && SSL_get_error(ssl, result) != SSL_ERROR_WANT_READ;
}

srtp_t makeVoiceKey(srtp_ssrc_type_t direction, u8 *key)
{
    static const srtp_err_status_t sStarted = srtp_init();
    srtp_policy_t policy = {};
    srtp_crypto_policy_set_aes_cm_128_hmac_sha1_80(&policy.rtp);
    srtp_crypto_policy_set_aes_cm_128_hmac_sha1_80(&policy.rtcp);
    policy.ssrc.type = direction;
    policy.key = key;
    srtp_t made = nullptr;
    return !sStarted && !srtp_create(&made, &policy) ? made : nullptr;
}

std::optional<std::string> throughKey(srtp_t key, srtp_err_status_t (*work)(srtp_t, void *, int *), std::string_view in)
{
    if (!key || in.size() > kLargestVoice)
        return std::nullopt;
    std::string packet(in);
    // The work is done in place, and locking appends a tag: a packet of 172 bytes becomes 182, so
    // there has to be room behind it.
    packet.resize(in.size() + SRTP_MAX_TRAILER_LEN);
    int size = static_cast<int>(in.size());
    if (work(key, packet.data(), &size) != srtp_err_status_ok)
        return std::nullopt;
    packet.resize(static_cast<std::size_t>(size));
    return packet;
}

} // namespace

struct SecureLine::Parts {
    Key key{EVP_EC_gen("P-256")};
    // Made from the key, which therefore has to be declared first.
    Certificate certificate = makeCertificate(key.get());
    Owned<SSL_CTX, SSL_CTX_free> context{SSL_CTX_new(DTLS_method())};
    Owned<SSL, SSL_free> ssl;
    BIO *in = BIO_new(BIO_s_mem()), *out = BIO_new(BIO_s_mem()); // `ssl` owns them
    Owned<srtp_ctx_t_, srtp_dealloc> voiceOut, voiceIn;
};

SecureLine::SecureLine(std::function<void(std::string_view)> transmit)
    : transmit_(std::move(transmit)), parts_(std::make_unique<Parts>())
{
    SSL_CTX *const context = parts_->context.get();
    SSL_CTX_set_min_proto_version(context, DTLS1_2_VERSION);
    SSL_CTX_use_certificate(context, parts_->certificate.get());
    SSL_CTX_use_PrivateKey(context, parts_->key.get());
    // Has both sides show a certificate; without one the greeting fails, as there would be nothing
    // to compare.
    SSL_CTX_set_verify(context, SSL_VERIFY_PEER | SSL_VERIFY_FAIL_IF_NO_PEER_CERT, acceptCertificate);
    // Has to name the same ciphers that makeVoiceKey() sets up.
    SSL_CTX_set_tlsext_use_srtp(context, "SRTP_AES128_CM_SHA1_80");
    // A memory buffer can't tell its MTU, so it is set by hand below. The fingerprint is compared
    // once, so no second greeting may follow.
    SSL_CTX_set_options(context, SSL_OP_NO_QUERY_MTU | SSL_OP_NO_RENEGOTIATION);
    parts_->ssl.reset(SSL_new(context));
    // Empty has to mean "nothing yet": at -1 OpenSSL waits for more, at 0 it would see the end of
    // the connection.
    BIO_set_mem_eof_return(parts_->in, -1);
    BIO_set_mem_eof_return(parts_->out, -1);
    SSL_set_bio(parts_->ssl.get(), parts_->in, parts_->out);
    SSL_set_mtu(parts_->ssl.get(), kLargestDatagram);
    // OpenSSL passes 0 at first, so the pauses are 100 ms, 200, 400 and so on. They take effect
    // when repeat() is called.
    DTLS_set_timer_cb(parts_->ssl.get(), [](SSL *, unsigned last) { return last ? 2 * last : kFirstPause; });
}

SecureLine::~SecureLine() = default;

std::string SecureLine::fingerprint() const
{
    return fingerprintOf(parts_->certificate.get());
}

void SecureLine::start(std::string otherFingerprint, bool begins)
{
    const std::scoped_lock hold(lock_);
    if (state_ != kWaiting)
        return;
    otherFingerprint_ = std::move(otherFingerprint);
    begins_ = begins;
    state_ = kGreeting;
    begins ? SSL_set_connect_state(parts_->ssl.get()) : SSL_set_accept_state(parts_->ssl.get());
    greet();
}

void SecureLine::repeat()
{
    const std::scoped_lock hold(lock_);
    if (state_ != kGreeting)
        return;
    DTLSv1_handle_timeout(parts_->ssl.get());
    flush();
}

void SecureLine::greet()
{
    ERR_clear_error();
    const int result = SSL_do_handshake(parts_->ssl.get());
    // Sent before the result is judged, so that the alert of a failed greeting still goes out.
    flush();
    if (isBroken(parts_->ssl.get(), result))
        state_ = kEnded;
    if (result != 1)
        return;
    const Certificate other(SSL_get1_peer_certificate(parts_->ssl.get()));
    // A handshake that succeeded still ends the line if the fingerprint differs, and read() and
    // write() then pass nothing. The voice keys are made for a link of channels, too, and have to
    // succeed there as well.
    state_ = other && fingerprintOf(other.get()) == otherFingerprint_ && makeVoiceKeys() ? kSecure : kEnded;
}

SecureLine::State SecureLine::take(std::string_view datagram)
{
    const std::scoped_lock hold(lock_);
    if (state_ == kWaiting || state_ == kEnded)
        return state_;
    BIO_write(parts_->in, datagram.data(), static_cast<int>(datagram.size()));
    if (state_ == kGreeting)
        greet();
    return state_;
}

std::optional<std::string> SecureLine::read()
{
    const std::scoped_lock hold(lock_);
    if (state_ != kSecure)
        return std::nullopt;
    std::string plain(2 * kLargestDatagram, 0);
    ERR_clear_error();
    const int size = SSL_read(parts_->ssl.get(), plain.data(), static_cast<int>(plain.size()));
    flush(); // the end of the greeting, when the other end has missed it
    if (size > 0) {
        plain.resize(static_cast<std::size_t>(size));
        return plain;
    }
    // The other end's farewell counts as broken, too, and ends the line.
    if (isBroken(parts_->ssl.get(), size))
        state_ = kEnded;
    return std::nullopt;
}

void SecureLine::write(std::string_view plain)
{
    const std::scoped_lock hold(lock_);
    // The caller isn't told: the packet is gone, like a datagram lost on the way.
    if (state_ != kSecure)
        return;
    SSL_write(parts_->ssl.get(), plain.data(), static_cast<int>(plain.size()));
    flush();
}

bool SecureLine::hasEnded()
{
    const std::scoped_lock hold(lock_);
    return state_ == kEnded;
}

void SecureLine::close()
{
    const std::scoped_lock hold(lock_);
    if (state_ == kSecure) {
        SSL_shutdown(parts_->ssl.get());
        flush();
    }
    state_ = kEnded;
}

// OpenSSL's memory joins the datagrams that it writes, so each record is cut out by its length.
void SecureLine::flush()
{
    constexpr int kHeader = 13;
    while (BIO_ctrl_pending(parts_->out) >= kHeader) {
        std::string record(kHeader, 0);
        BIO_read(parts_->out, record.data(), kHeader);
        // The header's last two bytes hold the body's length, high byte first: 0x01 0x2C is 300,
        // so that record has 313 bytes.
        const int size = static_cast<u8>(record[11]) << 8 | static_cast<u8>(record[12]);
        record.resize(static_cast<std::size_t>(kHeader + size));
        BIO_read(parts_->out, record.data() + kHeader, size);
        transmit_(record);
    }
}

bool SecureLine::makeVoiceKeys()
{
    constexpr char kLabel[] = "EXTRACTOR-dtls_srtp";
    constexpr std::size_t kKey = 16, kSalt = 14;
    std::array<u8, 2 * (kKey + kSalt)> material; // both ends' keys, then both salts; the one that began comes first
    if (SSL_export_keying_material(parts_->ssl.get(), material.data(), material.size(), kLabel, sizeof kLabel - 1,
                                   nullptr, 0, 0) != 1)
        return false;
    std::array<u8, kKey + kSalt> keys[2];
    // Of the 60 bytes, i = 1 takes 16 to 31 as its key and 46 to 59 as its salt. libsrtp wants
    // each key with its salt right behind it.
    for (std::size_t i = 0; i < 2; i++) {
        std::copy_n(material.data() + i * kKey, kKey, keys[i].data());
        std::copy_n(material.data() + 2 * kKey + i * kSalt, kSalt, keys[i].data() + kKey);
    }
    // What one end locks with, the other unlocks with: the end that began sends with pair 0 and
    // receives with pair 1, the other the reverse.
    parts_->voiceOut.reset(makeVoiceKey(ssrc_any_outbound, keys[begins_ ? 0 : 1].data()));
    parts_->voiceIn.reset(makeVoiceKey(ssrc_any_inbound, keys[begins_ ? 1 : 0].data()));
    OPENSSL_cleanse(material.data(), material.size());
    OPENSSL_cleanse(keys, sizeof keys);
    return parts_->voiceOut && parts_->voiceIn;
}

std::optional<std::string> SecureLine::lockVoice(std::string_view packet)
{
    const std::scoped_lock hold(lock_);
    return throughKey(parts_->voiceOut.get(), srtp_protect, packet);
}

std::optional<std::string> SecureLine::unlockVoice(std::string_view packet)
{
    const std::scoped_lock hold(lock_);
    // min() keeps substr() from throwing on a short packet: one of 5 bytes gives an empty number.
    const std::string_view voice = packet.substr(std::min(packet.size(), kVoiceNumber), sizeof(u32));
    if (!otherVoice_.empty() && voice != otherVoice_)
        return std::nullopt;
    std::optional<std::string> plain = throughKey(parts_->voiceIn.get(), srtp_unprotect, packet);
    // The first packet that passes libsrtp's check settles the number; one that fails can't. From
    // then on packets with another number are dropped before they are unlocked.
    if (plain)
        otherVoice_ = voice;
    return plain;
}
