/*
 * Checks how a voice frame is packed and unpacked in its two forms, one for the relay and one, an
 * RTP packet, for a direct peer. Bytes are compared exactly, and damaged or unusual packets must
 * either yield their sound or be refused as a whole.
 */
#include "voice/frame.h"

#include "voice/listening.h"

#include <gtest/gtest.h>

namespace {

// The two bytes of the number differ, so a wrong byte order would show.
constexpr VoiceFrame kFrame = {.self = 3, .number = 0x1234, .time = 960, .packet = "sound"};

TEST(VoiceFrames, ComeAsTheyWereSent)
{
    const std::string relayed = VoiceFrame_ForRelay(kFrame, 5), direct = VoiceFrame_ForPeer(kFrame);
    // The number goes to the relay low byte first, to a peer high byte first. The lengths are
    // given because the strings contain zeros.
    EXPECT_EQ(relayed, std::string("KXV1\3\0\0\0\x34\x12\5\0\5\0\0\0sound", 21));
    EXPECT_EQ(direct, std::string("\x80\x6F\x12\x34\0\0\3\xC0KL\0\3sound", 17));
    // The time is not compared, as the relay's form does not carry it.
    for (const auto &frame : {VoiceFrame_FromRelay(relayed), VoiceFrame_FromPeer(direct)}) {
        ASSERT_TRUE(frame);
        EXPECT_EQ(frame->self, kFrame.self);
        EXPECT_EQ(frame->number, kFrame.number);
        EXPECT_EQ(frame->packet, kFrame.packet);
    }
}

TEST(VoiceFrames, DamagedOnesFromTheRelayAreRefused)
{
    const std::string whole = VoiceFrame_ForRelay(kFrame, 5);
    for (std::size_t length = 0; length < whole.size(); length++)
        EXPECT_FALSE(VoiceFrame_FromRelay(whole.substr(0, length))) << length;
    // One byte too many is refused like one too few: the length must fit exactly.
    EXPECT_FALSE(VoiceFrame_FromRelay(whole + "!"));
    const std::string tooMuch(kLongestVoicePacket + 1, 'x');
    EXPECT_FALSE(VoiceFrame_FromRelay(VoiceFrame_ForRelay({.self = 3, .number = 1, .time = 0, .packet = tooMuch}, 1)));
}

TEST(VoiceFrames, OtherSoftwareMayAddToAnRtpHeader)
{
    const std::string rest("\x6F\0\1\0\0\0\0\0\0\0\0", 11);
    // The first byte decides what follows the 12 bytes of header. \x82 means two sources of four
    // bytes, so eight are skipped. \x90 means an extension whose length counts words of four
    // bytes: 1 covers "abcd", 9 would need 36 bytes. \xA0 means padding whose last byte counts
    // itself too: 3 removes three bytes, while 0, or 9 out of six, is refused.
    const struct {
        std::string packet;
        const char *sound; // null: refused
    } kPackets[] = {
        {"\x80" + rest + "sound", "sound"},
        {"\x80" + rest, nullptr},
        {"\xC0" + rest + "sound", nullptr}, // another version
        {std::string("\x80\0", 2) + rest.substr(1) + "sound", nullptr},
        {"\x82" + rest + "12345678sound", "sound"}, // two sources
        {"\x82" + rest + "1234567", nullptr},
        {"\x90" + rest + std::string("xx\0\1abcdsound", 13), "sound"}, // an extension
        {"\x90" + rest +
             std::string("xx\0\x09"
                         "abcdsound",
                         13),
         nullptr},
        {"\x90" + rest + "xx", nullptr},
        {"\xA0" + rest + std::string("sound\0\0\3", 8), "sound"}, // padding
        {"\xA0" + rest + std::string("sound\0", 6), nullptr},
        {"\xA0" + rest + "sound\x09", nullptr},
    };
    for (const auto &[packet, sound] : kPackets) {
        const std::optional<VoiceFrame> frame = VoiceFrame_FromPeer(packet);
        EXPECT_EQ(frame ? std::optional<std::string>(frame->packet) : std::nullopt,
                  sound ? std::optional<std::string>(sound) : std::nullopt)
            << testing::PrintToString(packet);
    }
}

} // namespace
