// 20 ms of a voice, in the two forms in which they travel.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

struct VoiceFrame {
    u32 self; // the speaker
    u16 number;
    u32 time; // of RTP, 48 for each ms
    std::string_view packet;
};

std::string VoiceFrame_ForRelay(const VoiceFrame &frame, u16 seats); // bits of who needs it
std::string VoiceFrame_ForPeer(const VoiceFrame &frame);             // an RTP packet

// What came, unless it is damaged. The packet lies in the bytes.
std::optional<VoiceFrame> VoiceFrame_FromRelay(std::string_view bytes); // without a time
std::optional<VoiceFrame> VoiceFrame_FromPeer(std::string_view bytes);

// The number of somebody's voice in RTP and in the descriptions of links.
constexpr u32 VoiceFrame_Source(u32 id)
{
    return 0x4B4C'0000 + id;
}
