// A key pair for tests, in place of the one that real releases and route policies are signed with.
#pragma once

#include <string>
#include <string_view>

class ReleaseSigner {
public:
    explicit ReleaseSigner(unsigned char seed = 7);

    const std::string &publicKey() const { return publicKey_; } // in hexadecimal digits, as everything here
    std::string sign(std::string_view message) const;
    void makeKnown() const; // this program accepts what it signs from now on

private:
    std::string publicKey_, secretKey_;
};
