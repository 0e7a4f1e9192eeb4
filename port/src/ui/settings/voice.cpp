#include "peer/voice.h"

#include "speech/overlay_items.h"
#include "ui/overlay/capture.h"
#include "ui/overlay/state.h"
#include "ui/settings/items.h"
#include "ui/settings/tabs.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <cstring>
#include <string_view>

namespace {

constexpr char kNoMicrophoneText[] = "No microphone (listen only)", kDefaultText[] = "System default";

bool deviceEntries(bool isInput, std::string_view current, i32 *device)
{
    bool isChanged = false;
    const auto entry = [&](const char *name, bool isCurrent, i32 value) {
        ImGui::PushID(value);
        if (Item_Entry(name, isCurrent)) {
            *device = value;
            isChanged = true;
        }
        ImGui::PopID();
    };
    entry(f1_text(kDefaultText), current.empty(), kSystemDevice);
    if (isInput)
        entry(f1_text(kNoMicrophoneText), current == kNoMicrophoneName, kNoMicrophone);
    int count = 0;
    SDL_AudioDeviceID *devices = isInput ? SDL_GetAudioRecordingDevices(&count) : SDL_GetAudioPlaybackDevices(&count);
    for (int i = 0; devices && i < count; i++) {
        if (const char *name = SDL_GetAudioDeviceName(devices[i]))
            entry(name, current == name, static_cast<i32>(devices[i]));
    }
    SDL_free(devices);
    return isChanged;
}

bool voice_device_combo(const char *label, bool isInput, i32 *device)
{
    char current[256];
    PortVoice_DeviceName(isInput, current, sizeof(current));
    const char *shown = current;
    if (isInput && current == std::string_view(kNoMicrophoneName))
        shown = f1_text(kNoMicrophoneText);
    else if (!current[0])
        shown = f1_text(kDefaultText);
    if (!ImGui::BeginCombo(Item_Label(label), shown))
        return false;
    const bool isChanged = deviceEntries(isInput, current, device);
    ImGui::EndCombo();
    return isChanged;
}

void bindButton(const char *title, UiCapture kind, const char *name, const char *waiting)
{
    ImGui::AlignTextToFramePadding();
    ImGui::TextUnformatted(f1_text(title));
    ImGui::SameLine();
    const bool isWaiting = gUi.capture == kind && gUi.captureAction == kBindTalk;
    if (isWaiting)
        Capture_Wait();
    ImGui::PushID(title);
    char label[160];
    std::snprintf(label, sizeof(label), "%s###bind", isWaiting ? f1_text(waiting) : name);
    if (ImGui::Button(label))
        Capture_Start(kind, kBindTalk, 0);
    UiA11y_Row(f1_text(title));
    ImGui::PopID();
}

void talkBindings(const VoiceOptions &options)
{
    const char *key = SDL_GetScancodeName(static_cast<SDL_Scancode>(options.key));
    bindButton("Push-to-Talk key", kCaptureKey, key[0] ? key : "F8", "Press a key...");
    item_help("Hold this key to transmit. Escape cancels binding.");

    const char *button = SDL_GetGamepadStringForButton(static_cast<SDL_GamepadButton>(options.button));
    bindButton("Push-to-Talk controller button", kCaptureButton, button && button[0] ? button : f1_text("Not assigned"),
               "Press a controller button...");
    item_help("Choose a button that does not conflict with your combat controls.");
}

void peerList(const VoiceState &state)
{
    Item_Text("Proximity voice reaches both teams. Volume fades smoothly with distance; players outside its reach are "
              "silent.");
    if (!state.isConnected)
        return;
    ImGui::TextUnformatted(f1_text("Proximity voice: all players, both teams"));
    for (i32 i = 0; i < state.peerCount; i++) {
        const VoicePeerState &peer = state.peers[i];
        i32 isMuted = peer.isMuted;
        ImGui::PushID(peer.id);
        if (Item_Switch("Mute", &isMuted))
            PortVoice_Mute(peer.id, isMuted);
        ImGui::PopID();
        ImGui::SameLine();
        ImGui::TextUnformatted(peer.name);
    }
}

void transmission(VoiceOptions *options)
{
    constexpr const char *kModes[] = {"Push to Talk", "Voice Activation"};
    Item_Choice("Transmit mode", &options->isByVoice, kModes);
    if (!options->isByVoice)
        return talkBindings(*options);
    Item_Slider("Activation threshold", &options->threshold, 1, 100, "%d");
    item_help("Higher values ignore quieter sounds. Use a headset to avoid sending game audio back to other players.");
}

void levels(VoiceOptions *options, const VoiceState &state)
{
    Item_Slider("Microphone level", &options->gain, 0, 200);
    ImGui::ProgressBar(std::min(5 * state.level, 1.0F), {-FLT_MIN, 0},
                       f1_text(state.isTransmitting ? "Transmitting" : "Microphone level"));
    Item_Slider("Voice volume", &options->volume, 0, 150);
    Item_Switch("Show microphone icon", &options->showsIcon);
}

} // namespace

void voice_settings_draw()
{
    VoiceOptions options;
    VoiceState state;
    PortVoice_Options(&options);
    PortVoice_State(&state);
    const VoiceOptions before = options;

    Item_Switch("Enable voice chat", &options.isEnabled);
    item_help(
        "Optional voice during online battles. The microphone is opened only while voice is enabled and connected "
        "to a room.");
    ImGui::TextWrapped("%s", f1_text(state.status));
    if (options.isEnabled) {
        Item_Switch("Mute microphone", &options.isMuted);
        voice_device_combo("Microphone", true, &options.input);
        voice_device_combo("Voice output", false, &options.output);
        transmission(&options);
        levels(&options, state);
        peerList(state);
    }
    if (std::memcmp(&options, &before, sizeof(options)) != 0)
        PortVoice_OptionsSet(&options);
}
