/*
 * Walks through the overlay by a script and prints what is spoken after each step, for somebody to
 * read; it checks nothing itself. WALK holds the steps, separated by blanks: key names, pad
 * buttons, "tab=" and "wait=", each with an optional "*" and a count. Each step becomes input and
 * frames, after which hear() fetches what was said since the step before.
 */
#include "speech/speech.h"
#include "core/settings.h"
#include "tests/run/folder.h"
#include "tests/ui/overlay.h"
#include "mods/tick.h"
#include <chrono>
#include <iostream>
#include <sstream>
#include <thread>
#include "peer/voice.h"
static VoiceOptions sV{};
// The static's initializer fills sV at the first call only, so what PortVoice_OptionsSet() stores
// later is kept. VOICE enables it with any value, even an empty one.
void PortVoice_Options(VoiceOptions *o) { static bool f = (sV.isEnabled = getenv("VOICE") != nullptr, sV.volume=100, sV.gain=100,sV.threshold=5, sV.key=65, true); (void)f; *o = sV; }
void PortVoice_OptionsSet(const VoiceOptions *o) { sV = *o; }
namespace {
TestFolder folder;
class Walk : public Overlay {
protected:
    std::size_t heard = 0;
    std::string hear()
    {
        // "END" marks where this step's speech stops. The log is read again each millisecond, up
        // to 1000 times, until the marker is in it; heard skips the bytes of earlier steps.
        PortA11y_Say("END", 0);
        std::string said;
        for (i32 i = 0; i < 1000 && said.find("END\n") == said.npos; i++) {
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
            said = folder.read("said").substr(heard);
        }
        heard += said.size();
        std::string text;
        // Drops each line's first word. The length is counted from the blank, one before the
        // start, and so takes the line break along.
        for (std::size_t line = 0; line < said.size(); line = said.find('\n', line) + 1)
            text += said.substr(said.find(' ', line) + 1, said.find('\n', line) - said.find(' ', line));
        return text.substr(0, text.find("+ END\n"));
    }
};
TEST_F(Walk, Walk)
{
    setenv("KLW_A11Y_LOG", (folder / "said").c_str(), 1);
    setenv("KLW_A11Y_LANG", getenv("WL") ? getenv("WL") : "en", 1);
    // Whoever sets WL must set WF too, since atoi needs a string.
    if (getenv("WL")) f1_language_set(atoi(getenv("WF")));
    PortA11y_Begin();
    SDL_InitSubSystem(SDL_INIT_GAMEPAD);
    SDL_VirtualJoystickDesc description;
    // Clears the description and sets its version, so it must come before the fields.
    SDL_INIT_INTERFACE(&description);
    description.type = SDL_JOYSTICK_TYPE_GAMEPAD;
    description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
    description.naxes = SDL_GAMEPAD_AXIS_COUNT;
    SDL_Gamepad *pad = SDL_OpenGamepad(SDL_AttachVirtualJoystick(&description));
    const auto frames = [](int n) { for (int i = 0; i < n; i++) frame(); };
    if (getenv("KLW_MODS")) Mods_Tick();
    frames(5);
    std::istringstream walk(getenv("WALK") ? getenv("WALK") : "F1 Down Down");
    std::string word;
    const std::map<std::string, int> buttons = {{"pUp", SDL_GAMEPAD_BUTTON_DPAD_UP},{"pDown", SDL_GAMEPAD_BUTTON_DPAD_DOWN},{"pLeft", SDL_GAMEPAD_BUTTON_DPAD_LEFT},{"pRight", SDL_GAMEPAD_BUTTON_DPAD_RIGHT},{"pX", SDL_GAMEPAD_BUTTON_SOUTH},{"pO", SDL_GAMEPAD_BUTTON_EAST},{"pL1", SDL_GAMEPAD_BUTTON_LEFT_SHOULDER},{"pR1", SDL_GAMEPAD_BUTTON_RIGHT_SHOULDER},{"pSq",SDL_GAMEPAD_BUTTON_WEST},{"pTri",SDL_GAMEPAD_BUTTON_NORTH}};
    while (walk >> word) {
        int times = 1;
        // "pDown*3" becomes "pDown" with times = 3.
        if (auto at = word.find('*'); at != word.npos) { times = atoi(word.c_str() + at + 1); word = word.substr(0, at); }
        for (int t = 0; t < times; t++) {
            // "wait=200" draws 20 frames with 10 ms after each; what is left over below ten is
            // dropped.
            if (word.starts_with("tab=")) { showTab(atoi(word.c_str()+4)); }
            else if (word.starts_with("wait=")) { for (int i=0;i<atoi(word.c_str()+5)/10;i++){ frame(); SDL_Delay(10);} }
            else if (buttons.count(word)) {
                for (bool down : {true, false}) { SDL_SetJoystickVirtualButton(SDL_GetGamepadJoystick(pad), buttons.at(word), down); SDL_UpdateJoysticks(); frames(3); }
            } else {
                bool shift = word.starts_with("S+");
                // "S+Tab" holds the left shift key around Tab. Names with a blank in them cannot
                // be written, as the script is split there.
                SDL_Scancode code = SDL_GetScancodeFromName((shift ? word.substr(2) : word).c_str());
                if (!code) std::cout << "??? " << word << "\n";
                if (shift) { key(SDL_SCANCODE_LSHIFT, true); frames(1); }
                key(code, true); frames(3); key(code, false); frames(3);
                if (shift) { key(SDL_SCANCODE_LSHIFT, false); frames(1); }
            }
            std::string said = hear();
            std::cout << "[" << word << "]" << (said.empty() ? " -- SILENT\n" : "\n") << said;
        }
    }
}
}
