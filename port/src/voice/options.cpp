/*
 * Holds the state that the game, the overlay and the voice thread share, and the calls by which
 * the game changes and reads it. Setters leave what is wanted in gVoice.wishes and raise its
 * change count when a new session is needed; readers copy the state out. All of it happens under
 * the lock from Voice_Lock, whose first call also loads the saved options. Helpers that touch
 * gVoice without locking rely on their caller to hold it.
 */
#include "core/math/types.h"
#include "core/settings.h"
#include "core/timing.h"
#include "text/cut.h"
#include "voice/state.h"
#include "voice/test.h"

#include <SDL3/SDL.h>

#include <algorithm>
#include <utility>

// It is never deleted, so it outlives the destructors of static objects, and a thread that still
// runs at exit finds a valid lock.
VoiceUnit &gVoice = *new VoiceUnit;

namespace {

// Ties a saved name to a member of VoiceOptions, so that loading and saving go through the same
// table. Input and output are not in it: they are saved as device names, since SDL's ids count for
// the running program only.
struct Setting {
    const char *name;
    i32 VoiceOptions::*option;
    i32 standard;
};

constexpr Setting kSettings[] = {
    {"voice_enabled", &VoiceOptions::isEnabled, 0},
    {"voice_mode", &VoiceOptions::isByVoice, 0},
    {"voice_key", &VoiceOptions::key, SDL_SCANCODE_F8},
    {"voice_button", &VoiceOptions::button, SDL_GAMEPAD_BUTTON_INVALID},
    {"voice_gain", &VoiceOptions::gain, 100},
    {"voice_volume", &VoiceOptions::volume, 100},
    {"voice_threshold", &VoiceOptions::threshold, 15},
    {"voice_indicators", &VoiceOptions::showsIcon, 1},
    {"voice_mic_muted", &VoiceOptions::isMuted, 0},
};
constexpr char kInputSetting[] = "voice_input", kOutputSetting[] = "voice_output";

VoiceOptions readOptions()
{
    VoiceOptions options = {};
    for (const Setting &setting : kSettings)
        options.*setting.option = Port_Setting(setting.name, setting.standard);
    // A saved number may be anything, so flags become 0 or 1 and the rest is brought into range.
    // The threshold counts thousandths of full level, so 15 means 0.015; at 0, every level would
    // pass.
    options.isEnabled = options.isEnabled != 0;
    options.isByVoice = options.isByVoice == 1;
    options.showsIcon = options.showsIcon != 0;
    options.isMuted = options.isMuted != 0;
    options.gain = std::clamp(options.gain, 0, 200);
    options.volume = std::clamp(options.volume, 0, 150);
    options.threshold = std::clamp(options.threshold, 1, 200);
    return options;
}

std::string readName(const char *setting)
{
    char name[256];
    Port_SettingText(setting, "", name, sizeof(name));
    return name;
}

// The name is empty when the id is not positive, or when SDL has no name for the device.
std::string deviceName(i32 device)
{
    if (device == kNoMicrophone)
        return kNoMicrophoneName;
    const char *name = device > 0 ? SDL_GetAudioDeviceName(device) : nullptr;
    return name ? name : "";
}

// Needed wherever the release may not reach this code any more; the player would otherwise go on
// talking with no key down. The caller holds the lock.
void letGo(VoiceWishes &wishes)
{
    wishes.isKeyHeld = wishes.isButtonHeld = false;
}

// The caller holds the lock. The raised count asks for a new session, and the microphone's state
// is cleared here so that the overlay doesn't show the old one until the voice thread writes
// again.
void changeDevices()
{
    gVoice.wishes.changes++;
    VoiceState &state = gVoice.state;
    state.hasMicrophone = state.isTransmitting = state.isSpeaking = 0;
    state.level = 0;
}

} // namespace

std::unique_lock<std::mutex> Voice_Lock()
{
    std::unique_lock held(gVoice.lock);
    // The mutex is already held here, so a plain bool is enough to let one caller load the
    // settings.
    static bool isReady = false;
    if (!std::exchange(isReady, true)) {
        VoiceWishes &wishes = gVoice.wishes;
        // The device ids in the options stay 0 here, since the table doesn't have them; the saved
        // devices are known by name alone.
        wishes.options = readOptions();
        wishes.input = readName(kInputSetting);
        wishes.output = readName(kOutputSetting);
        Text_Copy(gVoice.state.status, sizeof(gVoice.state.status),
                  wishes.options.isEnabled ? "Voice ready; join an online room." : "Voice chat is off.");
    }
    return held;
}

// The mutex is not recursive: who already holds it must write the status himself.
void Voice_SetStatus(const char *text)
{
    const auto held = Voice_Lock();
    Text_Copy(gVoice.state.status, sizeof(gVoice.state.status), text);
}

void PortVoice_Options(VoiceOptions *out)
{
    const auto held = Voice_Lock();
    *out = gVoice.wishes.options;
}

void PortVoice_OptionsSet(const VoiceOptions *options)
{
    // SDL may be busy with a device, so it is asked before.
    const std::string input = deviceName(options->input), output = deviceName(options->output);
    auto held = Voice_Lock();
    VoiceWishes &wishes = gVoice.wishes;
    // The new options are in place from here on, so all comparisons below need the copy of the old
    // ones.
    const VoiceOptions before = std::exchange(wishes.options, *options);
    // The name changes only along with the id. After a start the id is 0 beside a saved name, so a
    // caller who passes 0 again and changes just the volume doesn't overwrite that name.
    if (options->input != before.input) {
        wishes.input = input;
        Port_SettingTextSave(kInputSetting, input.c_str());
    }
    if (options->output != before.output) {
        wishes.output = output;
        Port_SettingTextSave(kOutputSetting, output.c_str());
    }
    // Adds 1 at most, even if both devices change at once. Gain, volume, threshold or keys need no
    // new session, as the voice thread copies the wishes in each pass.
    const bool needsSession =
        options->input != before.input || options->output != before.output || options->isEnabled != before.isEnabled;
    wishes.changes += needsSession;
    if (needsSession || options->key != before.key || options->button != before.button)
        letGo(wishes); // nobody would hear the old key's release
    VoiceThread_Need();
    // Saving needs no shared state, only the caller's options, so the overlay doesn't have to wait
    // for the disk.
    held.unlock();

    for (const Setting &setting : kSettings)
        Port_SettingSave(setting.name, options->*setting.option);
    Port_SettingsWrite();
}

void PortVoice_State(VoiceState *out)
{
    const auto held = Voice_Lock();
    *out = gVoice.state;
    // These two come from the wishes, so a change shows at once and not only when the voice thread
    // has followed it.
    out->isEnabled = gVoice.wishes.options.isEnabled;
    out->kind = gVoice.wishes.session.kind;
}

void PortVoice_DeviceName(i32 isInput, char *out, i32 size)
{
    const auto held = Voice_Lock();
    Text_Copy(out, size, isInput ? gVoice.wishes.input : gVoice.wishes.output);
}

void PortVoice_Mute(i32 peer, i32 isMuted)
{
    const auto held = Voice_Lock();
    std::vector<u32> &muted = gVoice.wishes.muted;
    // Erased first in either case, so an id is in the list once at most, however often he is
    // muted.
    std::erase(muted, static_cast<u32>(peer));
    if (isMuted)
        muted.push_back(peer);
    // What the overlay shows until the voice thread has noticed.
    for (VoicePeerState &shown : gVoice.state.peers)
        shown.isMuted = shown.id == peer ? isMuted : shown.isMuted;
}

void PortVoice_World(i32 mode, i32 view, i32 count, const Vec4 *positions)
{
    VoiceTest_World(mode);
    // More positions than kVoicePeers would run past the array. A refused call leaves the last
    // world to grow old, while a count of 0 is taken and ends the rule of distance.
    if (count < 0 || count > kVoicePeers || !positions)
        return;
    const auto held = Voice_Lock();
    VoiceWorld &world = gVoice.wishes.world;
    world = {.kind = mode, .self = view, .count = count, .toldAt = Clock_Ms()};
    std::transform(positions, positions + count, world.positions.begin(), [](const Vec4 &at) {
        return VoiceWorld::Point{static_cast<float>(at.x), static_cast<float>(at.y), static_cast<float>(at.z)};
    });
}

void PortVoice_Event(const SDL_Event *event)
{
    const auto held = Voice_Lock();
    VoiceWishes &wishes = gVoice.wishes;
    if (!wishes.options.isEnabled)
        return;
    switch (event->type) {
    case SDL_EVENT_AUDIO_DEVICE_ADDED:
    case SDL_EVENT_AUDIO_DEVICE_REMOVED:
        changeDevices();
        break;
    case SDL_EVENT_WINDOW_FOCUS_LOST:
        letGo(wishes);
        break;
    case SDL_EVENT_KEY_DOWN:
    case SDL_EVENT_KEY_UP:
        // Other keys pass without effect. Only the state is kept, so repeated key-down events do
        // no harm.
        if (static_cast<i32>(event->key.scancode) == wishes.options.key)
            wishes.isKeyHeld = event->key.down;
        break;
    case SDL_EVENT_GAMEPAD_BUTTON_DOWN:
    case SDL_EVENT_GAMEPAD_BUTTON_UP:
        if (event->gbutton.button == wishes.options.button)
            wishes.isButtonHeld = event->gbutton.down;
        break;
    // Whichever gamepad goes, the button counts as released, without waiting for an event that
    // says so.
    case SDL_EVENT_GAMEPAD_REMOVED:
        wishes.isButtonHeld = false;
        break;
    }
}
