// DTLS between the two ends of a link, which know each other by their certificates' fingerprints, and the keys for
// voices that come out of it. Any thread may use it.
#pragma once

#include "platform/types.h"

#include <functional>
#include <memory>
#include <mutex>
#include <optional>
#include <string>
#include <string_view>

class SecureLine {
public:
    enum State { kWaiting, kGreeting, kSecure, kEnded };

    explicit SecureLine(std::function<void(std::string_view datagram)> transmit);
    ~SecureLine();

    std::string fingerprint() const;
    void start(std::string otherFingerprint, bool begins);
    void repeat(); // what got lost of the greeting

    State take(std::string_view datagram);
    std::optional<std::string> read(); // what the last datagram held
    void write(std::string_view plain);
    bool hasEnded();
    void close(); // tells the other end

    std::optional<std::string> lockVoice(std::string_view packet);
    std::optional<std::string> unlockVoice(std::string_view packet);

private:
    struct Parts;

    void flush();
    void greet();
    bool makeVoiceKeys();

    std::mutex lock_;
    const std::function<void(std::string_view)> transmit_;
    const std::unique_ptr<Parts> parts_;
    std::string otherFingerprint_;
    std::string otherVoice_; // its number; no second one is heard, since libsrtp keeps a record of each
    bool begins_ = false;
    State state_ = kWaiting;
};
