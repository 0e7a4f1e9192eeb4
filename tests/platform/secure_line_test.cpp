/*
 * Joins two SecureLine ends in memory, without sockets. What one end sends lands in a vector, and
 * pass() hands it to the other end, so a test can lose datagrams by clearing the vector. Both ends
 * need the other's fingerprint before the greeting starts.
 */
#include "platform/links/secure_line.h"

#include "tests/platform/threads.h"

#include <gtest/gtest.h>
#include <vector>

namespace {

// Both ends, and what is on its way to each.
class SecureLines : public testing::Test {
protected:
    SecureLines()
    {
        host.start(guest.fingerprint(), false);
        guest.start(host.fingerprint(), true);
    }

    static SecureLine::State pass(std::vector<std::string> &datagrams, SecureLine &line)
    {
        // Taking an empty datagram yields the present state even when nothing is on its way.
        SecureLine::State state = line.take("");
        for (const std::string &datagram : std::exchange(datagrams, {})) {
            state = line.take(datagram);
            while (line.read())
                ;
        }
        return state;
    }

    bool meet()
    {
        return comesTrue([this] {
            guest.repeat();
            pass(toHost, host);
            return pass(toGuest, guest) == SecureLine::kSecure;
        });
    }

    std::vector<std::string> toHost, toGuest;
    SecureLine host{[this](std::string_view datagram) { toGuest.emplace_back(datagram); }};
    SecureLine guest{[this](std::string_view datagram) { toHost.emplace_back(datagram); }};
};

TEST_F(SecureLines, StandAlthoughTheLastWordOfTheGreetingIsLost)
{
    pass(toGuest, guest);
    pass(toHost, host);
    pass(toGuest, guest);
    ASSERT_EQ(pass(toHost, host), SecureLine::kSecure);
    // The host is secure already, but its last datagrams are gone. meet() succeeds only if the
    // guest's repeats make the host send them again.
    toGuest.clear();
    EXPECT_TRUE(meet());
}

TEST_F(SecureLines, EndWhenTheOtherEndGivesUpTheGreeting)
{
    const std::string alert("\x15\xFE\xFD\0\0\0\0\0\0\0\7\0\2\2\x28", 15);
    EXPECT_EQ(guest.take(alert), SecureLine::kEnded);
}

TEST_F(SecureLines, CarryOneVoice)
{
    ASSERT_TRUE(meet());
    // The number is byte 3 and the voice byte 11, followed by the sound. The explicit length 3
    // keeps the zero byte in the literal.
    const auto packet = [](char number, char voice) {
        return std::string("\x80\x6F\0", 3) + number + std::string(7, 0) + voice + "sound";
    };
    const auto isHeard = [&](const std::string &sent) { return host.unlockVoice(*guest.lockVoice(sent)) == sent; };
    EXPECT_TRUE(isHeard(packet(1, 7)));
    // The first voice heard, 7, stays the accepted one.
    EXPECT_FALSE(isHeard(packet(1, 8)));
    EXPECT_TRUE(isHeard(packet(2, 7)));
    EXPECT_FALSE(host.unlockVoice("\x80"));
}

} // namespace
