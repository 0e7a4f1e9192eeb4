/*
 * Waits for one key or gamepad button and stores it as the binding of an action. Capture_Start
 * puts the kind, action and player into gUi, and Capture_Event then sends what is pressed through
 * takeKey or takeTrigger to bind, which saves and ends the capture. Escape and Capture_Expire end
 * it without a change.
 */
#include "ui/overlay/capture.h"

#include "core/input/mapping.h"
#include "peer/voice.h"
#include "platform/clock.h"

#include <SDL3/SDL.h>

static constexpr u64 kButtonWait = 5000;
static constexpr i32 kNone = -1;

void Capture_Start(UiCapture kind, i32 action, i32 player)
{
    gUi.capture = kind;
    gUi.captureAction = action;
    gUi.capturePlayer = player;
    Capture_Wait();
    // While this is set, tellButton in events.cpp keeps presses from the library, so the button
    // being bound doesn't work the window too.
    gUi.waitsForPads = true;
    gPortInputCapture = 1;
}

void Capture_End()
{
    gUi.capture = kNoCapture;
    gPortInputCapture = 0;
}

// Whoever looks for a way to talk has all keys, and all the time that he looks at it.
static bool isForTalk()
{
    return gUi.capture && gUi.captureAction == kBindTalk;
}

void Capture_Wait()
{
    gUi.captureUntil = Clock_Ms() + kButtonWait;
}

// A key capture for anything but talking has no time limit; it stays until a key or Escape comes.
void Capture_Expire()
{
    if ((gUi.capture == kCaptureButton || isForTalk()) && Clock_Ms() > gUi.captureUntil)
        Capture_End();
}

static void bindTalk(i32 value)
{
    // Read, changed in one place and written back, so that the other voice options stay as they
    // are.
    VoiceOptions options;
    PortVoice_Options(&options);
    (gUi.capture == kCaptureKey ? options.key : options.button) = value;
    PortVoice_OptionsSet(&options);
}

// The keys that lead to windows always exist, and triggers can't be told from being leant on.
static void bind(i32 value)
{
    const bool isKey = gUi.capture == kCaptureKey;
    switch (gUi.captureAction) {
    case kBindTalk:
        bindTalk(value);
        break;
    case kBindOverlay:
        // A cleared key arrives as 0 and becomes F1. Pad values from kBindLeftTrigger on are
        // dropped, yet the capture ends all the same.
        if (isKey)
            *PortInput_OverlayKey() = value > 0 ? value : SDL_SCANCODE_F1;
        else if (value < kBindLeftTrigger)
            *PortInput_OverlayPad() = value;
        break;
    case kBindChat:
        if (isKey)
            *PortInput_ChatKey() = value > 0 ? value : SDL_SCANCODE_TAB;
        break;
    default:
        if (isKey)
            PortInput_Keys(gUi.capturePlayer)[gUi.captureAction] = value;
        else
            PortInput_PadButtons(gUi.capturePlayer)[gUi.captureAction] = value;
    }
    PortInput_Save();
    Capture_End();
}

static void takeKey(SDL_Scancode key)
{
    if (key == SDL_SCANCODE_UNKNOWN) // would stand for none
        return;
    // When binding talk, Delete and Backspace are keys like others. Elsewhere they clear: a key to
    // 0, a button to -1, because 0 is a real gamepad button.
    const bool clears = !isForTalk() && (key == SDL_SCANCODE_DELETE || key == SDL_SCANCODE_BACKSPACE);
    if (key == SDL_SCANCODE_ESCAPE)
        Capture_End();
    else if (clears)
        bind(gUi.capture == kCaptureKey ? 0 : kNone);
    else if (gUi.capture == kCaptureKey)
        bind(key);
}

static void takeTrigger(const SDL_GamepadAxisEvent &event)
{
    // SDL's triggers go up to 32767, so this is about 61 percent of the way.
    constexpr i32 kPressed = 20000;
    if (event.value <= kPressed || isForTalk())
        return;
    if (event.axis == SDL_GAMEPAD_AXIS_LEFT_TRIGGER)
        bind(kBindLeftTrigger);
    else if (event.axis == SDL_GAMEPAD_AXIS_RIGHT_TRIGGER)
        bind(kBindRightTrigger);
}

void Capture_Event(const SDL_Event *event)
{
    // The key that started it still repeats.
    if (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat)
        takeKey(event->key.scancode);
    else if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN && gUi.capture == kCaptureButton)
        bind(event->gbutton.button);
    else if (event->type == SDL_EVENT_GAMEPAD_AXIS_MOTION && gUi.capture == kCaptureButton)
        takeTrigger(event->gaxis);
}
