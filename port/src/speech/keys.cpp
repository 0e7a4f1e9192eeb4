/*
 * Turns keys and touchpad clicks into requests for the last text or for a player's gauges. A
 * repeat is carried out at once, while a request for gauges waits in sAsk until
 * PortA11y_GaugesAsked fetches it. That call also sets sFight, which decides what a touchpad click
 * means, so it has to come every frame.
 */
#include "speech/keys.h"

#include "core/environment.h"
#include "core/settings.h"
#include "speech/speech.h"
#include "ui/accessibility.h"

#include <SDL3/SDL_events.h>

#include <atomic>
#include <cstdio>
#include <cstdlib>

namespace {

constexpr float kNoFinger = -1;
constexpr float kMiddle = 0.5;

i32 sRepeatKey, sGaugeKey[2];
// sAsk is 0 for nobody, else the player's number. A newer request replaces one that hasn't been
// fetched.
std::atomic<i32> sAsk, sFight;
float sTouchX = kNoFinger;

void seeFinger(float x)
{
    if (sTouchX == kNoFinger)
        PortA11y_Note("touchpad: a finger is seen");
    sTouchX = x;
}

void pressKey(i32 key)
{
    if (key == sRepeatKey)
        PortA11y_Repeat();
    else if (key == sGaugeKey[0])
        sAsk = 1;
    else if (key == sGaugeKey[1])
        sAsk = 2;
}

// In a fight, each half of the touchpad is for one player.
void clickTouchpad()
{
    char note[64];
    std::snprintf(note, sizeof(note), "touchpad click at %d%%",
                  sTouchX == kNoFinger ? -1 : static_cast<i32>(sTouchX * 100));
    PortA11y_Note(note);
    // Without a finger seen so far, sTouchX is -1, which counts as the left half and so as player
    // 1.
    if (sFight)
        sAsk = sTouchX >= kMiddle ? 2 : 1;
    else
        PortA11y_Repeat();
}

} // namespace

void SpeechKeys_Load()
{
    sRepeatKey = Port_Setting("a11y_key_repeat", SDL_SCANCODE_F2);
    sGaugeKey[0] = Port_Setting("a11y_key_gauges1", SDL_SCANCODE_F3);
    sGaugeKey[1] = Port_Setting("a11y_key_gauges2", SDL_SCANCODE_F4);
}

void PortA11y_Event(const SDL_Event *event)
{
    if (!PortA11y_On())
        return;
    if (event->type == SDL_EVENT_GAMEPAD_TOUCHPAD_DOWN || event->type == SDL_EVENT_GAMEPAD_TOUCHPAD_MOTION)
        seeFinger(event->gtouchpad.x);
    else if (event->type == SDL_EVENT_KEY_DOWN && !event->key.repeat)
        pressKey(event->key.scancode);
    else if (event->type == SDL_EVENT_GAMEPAD_BUTTON_DOWN && event->gbutton.button == SDL_GAMEPAD_BUTTON_TOUCHPAD)
        clickTouchpad();
}

i32 PortA11y_GaugesAsked(i32 isInFight)
{
    // A test asks for both players in turn, every so many frames.
    static const char *const wanted = Port_GetEnv("KLW_A11Y_ASK");
    static const i32 every = wanted ? std::atoi(wanted) : 0;
    static i32 frame;
    frame++;
    sFight = isInFight;
    // The exchange empties sAsk, so each request is answered once.
    if (const i32 player = sAsk.exchange(0))
        return player;
    // With KLW_A11Y_ASK at 100, frame 100 gives 1 % 2 + 1 = 2 and frame 200 gives 1.
    return every > 0 && frame % every == 0 ? frame / every % 2 + 1 : 0;
}
