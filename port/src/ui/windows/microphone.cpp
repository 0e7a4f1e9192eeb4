#include "ui/windows/microphone.h"

#include "core/environment.h"
#include "peer/voice.h"
#include "ui/overlay/pictures.h"

#include <algorithm>
#include <cstdio>
#include <numbers>
#include <string_view>

namespace {

enum MicrophoneSign : i32 { kIdle, kSpeaking, kMuted };

struct Voice {
    VoiceOptions options;
    VoiceState state;
};

// KLX_VOICE_ICON_TEST shows the sign without a session: "muted", "missing", "speaking" or anything else.
Voice readVoice()
{
    Voice voice;
    PortVoice_Options(&voice.options);
    PortVoice_State(&voice.state);
    if (const char *test = Port_GetTestEnv("KLX_VOICE_ICON_TEST")) {
        const std::string_view wish = test;
        voice.options.isEnabled = voice.options.showsIcon = 1;
        voice.options.gain = 100;
        voice.options.isMuted = wish == "muted";
        voice.state.kind = 2;
        voice.state.isConnected = 1;
        voice.state.hasMicrophone = wish != "missing";
        voice.state.isSpeaking = wish == "speaking";
    }
    return voice;
}

MicrophoneSign signOf(const Voice &voice)
{
    const VoiceOptions &options = voice.options;
    if (!options.isEnabled || options.isMuted || options.gain <= 0 || !voice.state.hasMicrophone)
        return kMuted;
    return voice.state.isConnected && voice.state.isSpeaking ? kSpeaking : kIdle;
}

void report(MicrophoneSign sign, ImVec2 centre)
{
    static bool isReported = false;
    if (!isReported && Port_GetTestEnv("KLX_VOICE_ICON_TEST"))
        std::fprintf(stderr, "klx mic icon: state=%d x=%.1f y=%.1f local-only=1\n", sign, centre.x, centre.y);
    isReported = true;
}

} // namespace

bool VoiceIndicator_IsDue()
{
    const Voice voice = readVoice();
    return voice.options.showsIcon && voice.state.kind && Overlay_GamePicture();
}

void voice_indicator_draw()
{
    constexpr ImU32 kColours[] = {IM_COL32(158, 168, 178, 255), IM_COL32(65, 225, 125, 255),
                                  IM_COL32(245, 76, 85, 255)};
    constexpr ImU32 kDisc = IM_COL32(7, 18, 24, 155), kRing = IM_COL32(160, 190, 200, 65);
    constexpr ImU32 kSlashEdge = IM_COL32(7, 18, 24, 230);
    const MicrophoneSign sign = signOf(readVoice());
    const ImU32 colour = kColours[sign];

    const GamePicture game = Overlay_GamePicture();
    const float unit = std::min(game.width / 1280, game.height / 720);
    const ImVec2 centre(game.x + 30 * unit, game.bottom() - 54 * unit);
    const auto at = [&](float x, float y) { return ImVec2(centre.x + x * unit, centre.y + y * unit); };
    ImDrawList *list = ImGui::GetForegroundDrawList();
    const auto line = [&](ImVec2 from, ImVec2 to) { list->AddLine(from, to, colour, 2 * unit); };

    list->AddCircleFilled(centre, 21 * unit, kDisc, 32);
    list->AddCircle(centre, 21 * unit, kRing, 32, unit);
    list->AddRectFilled(at(-4, -12), at(4, 2), colour, 4 * unit);
    list->PathArcTo(at(0, 2), 8 * unit, 0, std::numbers::pi_v<float>, 16);
    list->PathStroke(colour, 0, 2 * unit);
    line(at(-8, -2), at(-8, 2));
    line(at(8, -2), at(8, 2));
    line(at(0, 10), at(0, 15));
    line(at(-5, 15), at(5, 15));
    if (sign == kMuted) {
        list->AddLine(at(-12, -14), at(12, 14), kSlashEdge, 5 * unit);
        list->AddLine(at(-12, -14), at(12, 14), colour, 2.5F * unit);
    }
    report(sign, centre);
}
