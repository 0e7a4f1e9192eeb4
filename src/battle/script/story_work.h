// What the story script of a battle has set up.
#pragma once

#include "core/math/types.h"
#include "core/ref.h"
#include "sys/font/style.h"

constexpr i32 kStorySlots = 5;
constexpr i32 kStoryFirstEvent = 10000, kStoryEvents = 52; // actions of the script

// Bits of an event's state, which its script tells.
enum StoryEventBit : u8 {
    kEventExists = 0x01,
    kEventClass = 0x0E,
    kEventScene = 0x10,
    kEventSide = 0x20, // whose member or form changes
    kEventChangesMember = 0x40,
    kEventChangesForm = 0x80,
};

struct StoryLine {
    u8 isArmed;
    u8 isOnce;
    i16 linger; // 10 a frame, since the voice has ended
    i32 line;
};

struct StoryTrigger {
    enum Kind : i32 { kLine = 1, kEvent = 2 };

    Kind kind;
    u32 trigger;
    i32 action;    // of an event
    Ref<u8> state;
    StoryLine line;
};

// A line that an event speaks.
struct StoryTalk {
    i32 slot; // of the voices
    i32 line;
    i32 side;
    i32 linger; // 10 a frame, after the voice
    Ref<u8> lips;
    i32 moves; // the mouth does
};

struct StoryCameraKey {
    i32 isUsed;
    Real duration; // seconds
    Vec4 position;
    Vec4 rotation;
};

struct StoryWork {
    static constexpr i32 kTriggers = 50, kLines = 300, kKeys = 8, kWindows = 2;

    struct Window {
        FontStyle style;
        i32 x, y; // the text's bottom left corner
    };
    struct Speaker {
        i16 side;
        i16 member; // 0x7FFF for nobody
    };
    struct CameraMove {
        i32 runs;
        i32 timer; // 10 a frame
        i32 key;
        StoryCameraKey start, keys[kKeys];
    };

    i32 story; // -1 for none
    Ref<u8> texts, lips;
    u8 events[kStoryEvents];
    i32 action; // the event that runs
    Ref<u8> state;
    i32 isInScene;
    i32 window, line; // the text that is shown; -1 for none
    Real shake;
    CameraMove move;
    Ref<StoryTrigger> pending;
    Window windows[kWindows];
    Speaker speakers[kLines];
    StoryTrigger triggers[kTriggers];
    i32 triggerCount;
    i32 isFallAnswered[2];        // by an event
    Ref<StoryLine> playing[2][2]; // by side, and whether the speaker isn't in the fight
    StoryTalk talks[2];           // for which the script doesn't wait, by slot
};

extern StoryWork gBtlScript;

// A word of the script that names a member: the side in bit 15, his place in the others.
struct StorySpeaker {
    explicit StorySpeaker(i32 word) : side(word >> 15 & 1), member(word & 0xFFF) {}

    i32 side;
    i32 member;
};

void Story_ResetView(); // triggers, texts, camera, voices
void Story_StopCamera();
void Story_ContinueTalks();
void Story_AddEvent(u32 trigger, i32 action);
void Story_AddLine(u32 trigger, i32 line, bool isOnce);
void Story_SetSpeaker(i32 line, i32 word);
void Story_ShowText(i32 window, i32 line);
void Story_HideText(i32 line); // if it is shown
bool Story_IsSceneEvent();     // the event that runs
i32 Story_GetVoiceFile(i32 line);
u8 *Story_GetLips(i32 line); // null for none
void Story_Report(const char *what, i32 value); // about something that the script has no room for
