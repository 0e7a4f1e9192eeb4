// What an end of a link says of itself, written as a session description (SDP).
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>

struct LinkDescription {
    std::string user, password; // of ICE
    std::string fingerprint;    // of the certificate, SHA-256
    std::string role;           // of DTLS: "active" begins, "passive" waits, "actpass" leaves it to the other end
    std::string media;          // its name

    std::string write(std::optional<u32> voice) const;
    static std::optional<LinkDescription> read(const std::string &text);
};
