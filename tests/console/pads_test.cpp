/*
 * Checks how input reaches the game from a recording, the keyboard, a script or controllers that
 * SDL simulates, and how vibration goes back. The tests set up a source, let Devices_Read,
 * Gamepads_Update or scePad2Read run, and compare what arrives. Presses are noted between reads,
 * so tests of short taps read once beforehand. Gamepads_Update gives controllers to players, and
 * look() repeats it until the next search is due. The table of evenings drives the NamedPads
 * fixture, whose letters double as serial numbers through sSerials.
 */
#include "console/pads.h"

#include "core/input/devices.h"
#include "core/input/focus.h"
#include "core/input/gamepads.h"
#include "core/input/hotkeys.h"
#include "core/input/mapping.h"
#include "core/input/scripted.h"
#include "net/match/match.h"
#include "peer/tag_lobby.h"
#include "tests/gs/recording_backend.h"
#include "tests/run/folder.h"
#include "watch/pads/views.h"

#include <SDL3/SDL.h>
#include <gmock/gmock.h>

#include <algorithm>
#include <array>
#include <cstdlib>
#include <cstring>
#include <fstream>
#include <map>
#include <sstream>
#include <string>
#include <thread>
#include <utility>

static std::map<SDL_JoystickID, std::string> sSerials;

// Virtual controllers have none. The program is linked so that this stands in for SDL's.
extern "C" const char *__wrap_SDL_GetGamepadSerial(SDL_Gamepad *pad)
{
    // A controller without an entry has no serial number, which SDL reports as null. Otherwise the
    // pointer leads into the map's own string, and adding further entries doesn't move it.
    const auto serial = sSerials.find(SDL_GetGamepadID(pad));
    return serial == sSerials.end() ? nullptr : serial->second.c_str();
}

namespace {

using testing::ElementsAre;
using testing::HasSubstr;
using testing::Not;

bool isNeutral(const PadRecord &record)
{
    return std::memcmp(&record, &kNeutralPad, sizeof(record)) == 0;
}

SDL_Event keyPress(SDL_Scancode key)
{
    SDL_Event event{};
    event.type = SDL_EVENT_KEY_DOWN;
    event.key.scancode = key;
    return event;
}

TEST(Pads, ARecordingIsPlayedBackAndThenThePadsRest)
{
    const TestFolder folder;
    const std::string path = folder / "pads.bin";
    // A cleared bit is a pressed button, so 0xBFFF holds one down and 0xFFFE another. Each record
    // takes 18 bytes, so the second one starts at position 18.
    const PadRecord records[] = {{0xBFFF, 1, 2, 3, 4, {}, 5, 6}, {0xFFFE, 128, 128, 128, 128, {}, 0, 0}};
    std::ofstream(path).write(reinterpret_cast<const char *>(records), sizeof(records));
    setenv("KLW_PAD_PLAY", path.c_str(), 1);

    PadRecord read;
    EXPECT_EQ(Port_PadPlayPos(), -1);
    for (const PadRecord &expected : records) {
        EXPECT_EQ(scePad2Read(0, &read), 18);
        EXPECT_EQ(std::memcmp(&read, &expected, sizeof(read)), 0);
    }
    // Both pads read from one stream. The first pad has used up its two records, so the second pad
    // gets the neutral one, while sPadLast[0] keeps what the first pad read last.
    scePad2Read(1, &read);
    EXPECT_TRUE(isNeutral(read));
    EXPECT_TRUE(isNeutral(sPadLast[1]));
    EXPECT_EQ(sPadLast[0].buttons, 0xFFFE);

    EXPECT_EQ(Port_PadPlaySeek(18), 0);
    EXPECT_EQ(Port_PadPlayPos(), 18);
    scePad2Read(0, &read);
    EXPECT_EQ(read.buttons, 0xFFFE);
}

TEST(Pads, ReadsAreRecordedInOrder)
{
    const TestFolder folder;
    const std::string path = folder / "recorded.bin";
    setenv("KLW_PAD_REC", path.c_str(), 1);
    PadRecord read;
    scePad2Read(0, &read);
    scePad2Read(1, &read);
    EXPECT_TRUE(isNeutral(read));
    // Opened at its end, the file tells its size: two reads of 18 bytes make 36. Nothing in the
    // test closes the recording, so each record must have reached the file already.
    std::ifstream file(path, std::ios::ate);
    EXPECT_EQ(file.tellg(), 36);
    EXPECT_TRUE(Port_CanPress(1)) << "as when it is played back, or the game would do something else then";
}

TEST(Pads, AReadTakesInTheWindowsEvents)
{
    const RecordingBackend renderer;
    SDL_Init(SDL_INIT_EVENTS);
    bool heard = false;
    const auto hear = [](void *flag) { *static_cast<bool *>(flag) = true; };
    // On the main thread SDL would run the callback at once, which would prove nothing. From
    // another thread it is queued until the main thread handles events, here within scePad2Read.
    // The last argument must stay false: the thread would otherwise wait for the callback, and
    // join() for the thread, forever.
    std::thread([&] { SDL_RunOnMainThread(hear, &heard, false); }).join();
    PadRecord read;
    scePad2Read(0, &read);
    EXPECT_TRUE(heard);
}

TEST(Pads, AKeyTappedBetweenTwoReadsCounts)
{
    SDL_Init(SDL_INIT_EVENTS);
    const auto tap = [](SDL_Scancode key) {
        // Pushing an event doesn't change SDL's own table of held keys. The key is never down when
        // a read looks, so the event alone tells of the tap.
        SDL_Event press = keyPress(key);
        SDL_PushEvent(&press);
    };
    PortInput_Keys(1)[4] = SDL_SCANCODE_M; // Cross
    for (const i32 player : {0, 1}) {
        // The first read sets the starting point. The tap then has to survive the other player's
        // read, show up in one read of its own player, and be gone in the next.
        Devices_Read(player);
        tap(player ? SDL_SCANCODE_M : SDL_SCANCODE_K);
        EXPECT_EQ(Devices_Read(!player).buttons, 0u);
        EXPECT_EQ(Devices_Read(player).buttons, kPadCross);
        EXPECT_EQ(Devices_Read(player).buttons, 0u);
    }
    tap(SDL_SCANCODE_W);
    EXPECT_EQ(Devices_Read(0).left.y, 0);
    EXPECT_EQ(Devices_Read(0).left.y, 128);

    gPortQvoTyping = 1; // letters type, and the arrows choose a key on the screen
    tap(SDL_SCANCODE_K);
    tap(SDL_SCANCODE_DOWN);
    EXPECT_EQ(Devices_Read(0).buttons, kPadDown);
    gPortQvoTyping = 0;

    // Keys that the system doesn't know stand for no action, as unbound actions have no key.
    tap(SDL_SCANCODE_UNKNOWN);
    EXPECT_EQ(Devices_Read(1).buttons, 0u);

    const SDL_Event overlay = keyPress(SDL_SCANCODE_F1);
    EXPECT_EQ(PortInput_Hotkey(&overlay), 1);
}

TEST(Pads, AScriptPressesButtonsForFourPictures)
{
    // Cross is held from 10 to 13 and up from 12 to 15, so 13 has both and 16 none. An unknown
    // button presses nothing, but the entries after it still count. A space instead of a comma
    // ends the script, so 40 has no R1.
    setenv("KLW_PAD", "10:cross,12:up,20:nothing,30:l1 40:r1", 1);
    EXPECT_EQ(Scripted_Buttons(9), 0u);
    EXPECT_EQ(Scripted_Buttons(10), kPadCross);
    EXPECT_EQ(Scripted_Buttons(13), kPadCross | kPadUp);
    EXPECT_EQ(Scripted_Buttons(16), 0u);
    EXPECT_EQ(Scripted_Buttons(20), 0u);
    EXPECT_EQ(Scripted_Buttons(30), kPadL1);
    EXPECT_EQ(Scripted_Buttons(40), 0u);
}

SDL_JoystickID plugIn(Uint16 model = 0)
{
    SDL_VirtualJoystickDesc description;
    SDL_INIT_INTERFACE(&description);
    description.type = SDL_JOYSTICK_TYPE_GAMEPAD;
    description.nbuttons = SDL_GAMEPAD_BUTTON_COUNT;
    description.vendor_id = description.product_id = model;
    return SDL_AttachVirtualJoystick(&description);
}

void look(bool isAlone = false)
{
    for (i32 reads = 0; reads <= 120; reads++) // until the game looks again
        Gamepads_Update(isAlone);
}

TEST(Pads, AControllerThatComesBackPlaysForItsPlayerAgain)
{
    constexpr SDL_JoystickID kNone = 0;
    SDL_Init(SDL_INIT_GAMEPAD);
    const auto players = [] {
        look();
        return std::array{SDL_GetGamepadID(Gamepads_Of(0)), SDL_GetGamepadID(Gamepads_Of(1))};
    };
    EXPECT_THAT(players(), ElementsAre(kNone, kNone));
    EXPECT_TRUE(Devices_CanPlay(0)) << "with the keyboard";
    EXPECT_FALSE(Devices_CanPlay(1));

    SDL_JoystickID pads[] = {plugIn(), plugIn(), plugIn()};
    EXPECT_THAT(players(), ElementsAre(pads[0], pads[1]));
    for (const i32 player : {0, 1}) {
        // std::exchange hands the old id to the detach call and leaves kNone as the value expected
        // from now on. The third controller is a spare and must not move into the empty place.
        SDL_DetachVirtualJoystick(std::exchange(pads[player], kNone));
        EXPECT_THAT(players(), ElementsAre(pads[0], pads[1]));
        EXPECT_FALSE(Gamepads_GetName(player));
        // This holds for the first player too: the keyboard was enough before he had a controller,
        // but isn't after he has lost one.
        EXPECT_FALSE(Devices_CanPlay(player));
        pads[player] = plugIn();
        EXPECT_THAT(players(), ElementsAre(pads[0], pads[1]));
        EXPECT_TRUE(Devices_CanPlay(player));
        // plugIn() is an argument and so runs first: the new controller is there before the old
        // one goes, and no search falls in between.
        SDL_DetachVirtualJoystick(std::exchange(pads[player], plugIn()));
        EXPECT_THAT(players(), ElementsAre(pads[0], pads[1])) << "back before anybody has looked";
    }
}

TEST(Pads, ControllersThatFellAsleepWakeInAnyOrder)
{
    constexpr i32 kFirst = 1, kSecond = 2; // models
    SDL_Init(SDL_INIT_GAMEPAD);
    const SDL_JoystickID asleep[] = {plugIn(kFirst), plugIn(kSecond)};
    look();
    for (const SDL_JoystickID pad : asleep)
        SDL_DetachVirtualJoystick(pad);
    look();
    // No serial numbers are set here, so the model has to decide. The second controller wakes
    // first and must return to the second place, although the first is empty too.
    const SDL_JoystickID second = plugIn(kSecond);
    look();
    EXPECT_FALSE(Gamepads_Of(0));
    EXPECT_EQ(SDL_GetGamepadID(Gamepads_Of(1)), second);
    plugIn();
    look();
    EXPECT_FALSE(Gamepads_Of(0)) << "the place is kept";
    const SDL_JoystickID first = plugIn(kFirst);
    look();
    EXPECT_EQ(SDL_GetGamepadID(Gamepads_Of(0)), first);
}

struct Evening {
    const char *name;

    // "+A" connects controller A, "-A" disconnects it, and "A" presses a button. "2:0" is the second player's choice of
    // the first place, and -1 stands for none. Who plays alone does so until "two".
    const char *steps;
    // One letter for each player from the first on, with '-' for nobody. The length also sets how
    // many players are compared, so "B" says nothing about the second.
    const char *players; // in the end
};
// In the third evening A and B go to the two players and C is spare; once A is gone, a press on C
// gives it to the first player, hence "CB". In the last one both controllers are the same model,
// so B finds its way back to the second place by its serial number.
constexpr Evening kEvenings[] = {
    {"HeGoesOnWithAnotherOneAndChargesHisOwn", "+A +B A -A B +A", "B"},
    {"HisOnlyOneIsNotInThePlaceThatHeHasChosen", "1:1 +A A", "A"},
    {"HisOwnGoesFlatAndSomebodyPicksUpASpareOne", "two +A +B +C -A C", "CB"},
    {"WhoPlaysWithTheKeyboardAloneGetsNoSpareOne", "two 1:-1 +A +B +C -B C", "-C"},
    {"TheGuestTakesTheOnlyOne", "two +A 2:0", "-A"},
    {"OfTwoEqualOnesTheSecondWakesFirst", "two +A +B -A -B +B", "-B"},
};

class NamedPads : public testing::Test {
protected:
    NamedPads()
    {
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        SDL_Init(SDL_INIT_GAMEPAD);
        Devices_Read(0); // presses are noted from now on
    }

    void press(char name)
    {
        // Nothing releases the button, so it stays down for the rest of the test. SDL takes over a
        // virtual button's new value when the joysticks are updated, hence the next call.
        SDL_SetJoystickVirtualButton(SDL_GetJoystickFromID(pads_[name]), SDL_GAMEPAD_BUTTON_SOUTH, true);
        SDL_UpdateJoysticks();
    }

    void take(const std::string &step)
    {
        const char name = step.back();
        // This has to be asked first, since "two" has more than one character and would otherwise
        // be read as a choice of place. "1:-1" doesn't begin with the minus, so it does reach that
        // branch, as player 0 and place -1.
        if (step == "two") {
            isAlone_ = false;
        } else if (step[0] == '+') {
            pads_[name] = plugIn();
            sSerials[pads_[name]] = name;
        } else if (step[0] == '-') {
            SDL_DetachVirtualJoystick(pads_[name]);
        } else if (step.size() > 1) {
            PortInput_ChoosePad(step[0] - '1', std::stoi(step.substr(2)));
        } else {
            press(name);
        }
        look(isAlone_);
    }

    char padOf(i32 player) const
    {
        const SDL_JoystickID id = SDL_GetGamepadID(Gamepads_Of(player));
        const auto pad = std::ranges::find(pads_, id, &std::pair<const char, SDL_JoystickID>::second);
        return pad == pads_.end() ? '-' : pad->first;
    }

    bool isAlone_ = true;
    std::map<char, SDL_JoystickID> pads_;
};

class GamepadEvening : public NamedPads, public testing::WithParamInterface<Evening> {};

INSTANTIATE_TEST_SUITE_P(Evenings, GamepadEvening, testing::ValuesIn(kEvenings),
                         [](const auto &evening) { return evening.param.name; });

TEST_P(GamepadEvening, LeavesNobodyWithoutHisController)
{
    std::istringstream steps(GetParam().steps);
    for (std::string step; steps >> step;)
        take(step);
    std::string players;
    for (i32 player = 0; GetParam().players[player]; player++)
        players += padOf(player);
    EXPECT_EQ(players, GetParam().players);
}

// They take turns there.
TEST_F(NamedPads, TwoPlayersSelectFightersForOneRoom)
{
    const RecordingBackend renderer;
    for (const char *step : {"+A", "+B"})
        take(step);
    Port_TagStartOffline(kPlayTwo, 2, 2, 0, 0, 0, 0);
    PadRecord first, second;
    scePad2Read(0, &first);
    press('B');
    scePad2Read(0, &first);
    scePad2Read(1, &second);
    EXPECT_TRUE(isNeutral(first));
    EXPECT_EQ(second.buttons, 0xFFFF & ~kPadCross);
}

class TestPad : public testing::Test {
protected:
    TestPad()
    {
        SDL_SetHint(SDL_HINT_JOYSTICK_ALLOW_BACKGROUND_EVENTS, "1");
        // The values are left x and y, right x and y, then the left and right trigger. The right
        // trigger is thus held throughout, which is why kPadR2 turns up in the results below.
        setenv("KLW_STICK_TEST", "32767,0,0,-32768,0,32767", 1);
        Gamepads_Update();
        joystick_ = SDL_GetJoystickFromID(SDL_GetGamepadID(Gamepads_Of(0)));
    }

    void press(SDL_GamepadButton button, bool down)
    {
        SDL_SetJoystickVirtualButton(joystick_, button, down);
        SDL_UpdateJoysticks();
    }

    // Devices_Read looks at the controller's state and the overlay's hotkey at the event, so both
    // are changed together. Returns 1 when the event has opened the overlay.
    i32 buttonEvent(SDL_GamepadButton button, bool down)
    {
        press(button, down);
        SDL_Event event{};
        event.type = down ? SDL_EVENT_GAMEPAD_BUTTON_DOWN : SDL_EVENT_GAMEPAD_BUTTON_UP;
        event.gbutton.button = button;
        event.gbutton.which = SDL_GetJoystickID(joystick_);
        return PortInput_Hotkey(&event);
    }

    SDL_Joystick *joystick_;
};

TEST_F(TestPad, SticksTriggersAndButtonsArrive)
{
    press(SDL_GAMEPAD_BUTTON_SOUTH, true);
    const DeviceInput input = Devices_Read(0);
    EXPECT_EQ(input.buttons, kPadCross | kPadR2);
    EXPECT_EQ(input.left.x, 255);
    EXPECT_EQ(input.right.y, 0);

    PortStickView view;
    PortInput_StickView(0, &view);
    EXPECT_TRUE(view.present && view.canRumble);
    EXPECT_EQ(view.direction[0], 4);
    EXPECT_EQ(view.triggerPressed[1], 1);
    PortInput_StickView(1, &view);
    EXPECT_FALSE(view.present);
    EXPECT_EQ(view.bytes[0], 128);
}

TEST_F(TestPad, EachPressIsSeenOnceHoweverShort)
{
    constexpr SDL_GamepadButton kButton = SDL_GAMEPAD_BUTTON_SOUTH;
    const auto trigger = [this](Sint16 value) {
        SDL_SetJoystickVirtualAxis(joystick_, SDL_GAMEPAD_AXIS_LEFT_TRIGGER, value);
        SDL_UpdateJoysticks();
    };
    *PortInput_PadSlot(1) = 0;
    for (const i32 player : {0, 1}) {
        const auto read = [player] { return Devices_Read(player).buttons & ~u32{kPadR2}; };
        read(); // what the other player's turn has left
        read();
        press(kButton, true);
        press(kButton, false);
        trigger(32767);
        trigger(-32768);
        EXPECT_EQ(read(), kPadCross | kPadL2) << "between two reads";
        EXPECT_EQ(read(), 0u);

        press(kButton, true);
        EXPECT_EQ(read(), kPadCross) << "during a read";
        press(kButton, false);
        EXPECT_EQ(read(), 0u);

        press(kButton, true);
        EXPECT_EQ(read(), kPadCross);
        // The button is down at both reads. The gap is therefore shown as one read without it, or
        // the game would take two presses for a long one; the new press follows a read later.
        press(kButton, false);
        press(kButton, true);
        EXPECT_EQ(read(), 0u) << "released and pressed again between two reads";
        EXPECT_EQ(read(), kPadCross);
        EXPECT_EQ(read(), kPadCross) << "held";
        press(kButton, false);
        EXPECT_EQ(read(), 0u);
    }
}

TEST_F(TestPad, StartAndBackOpenTheOverlayOnceAndStayAwayFromTheGame)
{
    EXPECT_EQ(buttonEvent(SDL_GAMEPAD_BUTTON_START, true), 0);
    EXPECT_EQ(buttonEvent(SDL_GAMEPAD_BUTTON_BACK, true), 1);
    EXPECT_EQ(buttonEvent(SDL_GAMEPAD_BUTTON_BACK, true), 0);
    // Even the held R2 is missing: the whole controller is kept from the game until both buttons
    // are up, as the read after the release of BACK alone shows.
    EXPECT_EQ(Devices_Read(0).buttons, 0u);
    buttonEvent(SDL_GAMEPAD_BUTTON_BACK, false);
    EXPECT_EQ(Devices_Read(0).buttons, 0u);
    buttonEvent(SDL_GAMEPAD_BUTTON_START, false);
    EXPECT_EQ(Devices_Read(0).buttons, kPadR2);

    buttonEvent(SDL_GAMEPAD_BUTTON_START, true);
    EXPECT_EQ(Devices_Read(0).buttons, kPadStart | kPadR2);
    EXPECT_EQ(buttonEvent(SDL_GAMEPAD_BUTTON_BACK, true), 1);
}

TEST_F(TestPad, ShakesAsItsPlayerWantsAndForNobodyElse)
{
    enum { kAlone = -1 };
    // At full strength 127 becomes 65535, and at half strength 65535 * 50 / 100 = 32767. In a
    // match the local player may be number 1, yet his controller is still the one in the first
    // place.
    const struct {
        const char *name;
        i32 isOn, strength, me, player; // who is shaken
        const char *motors;             // what reaches the controller
    } cases[] = {
        {"the player", 1, 100, kAlone, 0, "low 65535, high 0"},
        {"half as strong", 1, 50, kAlone, 0, "low 32767, high 0"},
        {"switched off", 0, 100, kAlone, 0, ""},
        {"the other one", 1, 100, kAlone, 1, ""},
        {"the joiner of a match", 1, 100, 1, 1, "low 65535, high 0"},
        {"his rival", 1, 100, 1, 0, ""},
    };
    *PortInput_PadSlot(1) = 1; // no controller
    for (const auto &c : cases) {
        const auto hear = [](i32 player, i32 large) {
            Clock_Forward(1'000 * kNsPerMs);
            testing::internal::CaptureStderr();
            Port_PadVibrate(player, 0, large);
            return testing::internal::GetCapturedStderr();
        };
        sMode = c.me == kAlone ? kOffline : kJoiner;
        sMe = std::max(c.me, 0);
        PortInput_Vibration(0)[0] = c.isOn;
        PortInput_Vibration(0)[1] = c.strength;
        const std::string heard = hear(c.player, 127);
        if (*c.motors)
            EXPECT_THAT(heard, HasSubstr(std::string("motors: ") + c.motors)) << c.name;
        else
            EXPECT_THAT(heard, Not(HasSubstr("motors: "))) << c.name;
        // Vibration is switched on again so that the stop below gets through and the next case
        // starts with the motors at rest.
        PortInput_Vibration(0)[0] = 1;
        hear(c.player, 0);
    }
}

TEST_F(TestPad, AControllerThatHoldsTheGameUpLosesItsVibration)
{
    setenv("KLW_RUMBLE_SLOW", "55", 1);
    testing::internal::CaptureStderr();
    const u64 start = SDL_GetTicksNS();
    Port_PadVibrate(0, 1, 0);
    // The time is measured, not fixed, so that the pause suffices on a busy machine as well: a
    // call that took 60 ms is followed by 600 ms.
    SDL_DelayNS(10 * (SDL_GetTicksNS() - start)); // the pause that so slow a controller gets
    Port_PadVibrate(0, 0, 127);
    Port_PadVibrate(0, 1, 0);
    const std::string log = testing::internal::GetCapturedStderr();
    EXPECT_NE(log.find("low 0, high 65535"), std::string::npos) << log;
    EXPECT_NE(log.find("fewer are sent"), std::string::npos) << log;
    EXPECT_NE(log.find("low 65535, high 0"), std::string::npos) << log;
    EXPECT_NE(log.find("vibration is off for it"), std::string::npos) << log;
}

} // namespace
