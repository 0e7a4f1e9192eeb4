// The saga select: a host who welcomes the player, two plates, the sagas on a carousel, and the levels.
#pragma once

#include "core/real.h"
#include "core/ref.h"
#include "modes/story/story.h"
#include "platform/types.h"
#include "sys/flash/player.h"

struct TexRecord;
struct TexSet;
struct TextTable;

enum SagaLevel : i32 {
    kLevelPlates = 0,
    kLevelSagas = 1,
    kLevelDifficulty = 2,
};

enum SagaPlate : i32 {
    kPlateSagas = 0,
    kPlateDifficulty = 1,
};

// Who speaks with the host: each saga has its own voice, and the host has the last one.
constexpr i32 kHostVoice = 8, kVoiceSets = 9;

struct HistSelWork {
    static constexpr u32 kInputBegun = 0x04;
    static constexpr u32 kOpened = 0x08;
    static constexpr u32 kFirstVisit = 0x10;
    static constexpr u32 kAllCleared = 0x40; // and the host hasn't said so yet
    static constexpr u32 kGuideCame = 0x80;
    static constexpr i32 kNone = -1;
    static constexpr i32 kFiller = 9; // an empty place of the carousel

    Ref<u8> sprites;
    Ref<const TextTable> texts[kVoiceSets];
    Ref<const u8> lips[kVoiceSets];
    FlashPlayer player;
    Ref<const TexSet> background;
    Ref<TexRecord> textures[83];
    u32 flags;
    i32 cursors[3]; // by level
    i32 leaveCountdown;
    i32 line, voiceSet; // what is spoken
    i32 idle;           // frames without input
    i32 level;
    i32 guideStep; // of a talk; 0 when the player has his turn
    i32 list[9];   // on the carousel: sagas, the ending, fillers
    i32 count;
    i32 outgoing, previous; // places in the list: what leaves the carousel, and the cursor before
    i32 completion;         // in percent
    i32 guide;              // whose clip stands beside the host
    i32 guideSpeaks;
    i32 blink, talk; // of the host
    Real haze[3];
    i32 ambienceTimer;
    Real waterfall;
};
extern Ref<HistSelWork> gHistSel;

enum SagaSelectResult : i32 { kSagaMainMenu, kSagaChapters, kSagaEnding }; // where the player goes
i32 HistSel_Run(i32 member);
void HistSel_Init(i32 member);
void HistSel_Term();
void HistSel_Update();
void HistSel_Draw();
void HistSel_Input(i32 *result);
void HistSel_Idle();
void HistSel_SayItem();
void HistSel_Say(i32 line); // the host
void HistSel_PlayVoice();   // the line of the voice set
void HistSel_PlateGoto(i32 level, const char *label);
i32 HistSel_GetEntry(i32 offset); // on the carousel, counted from the cursor
i32 HistSel_Wrap(i32 place);

// Moves the talk between host and guides on by a frame.
void HistGuide_Update(HistSelWork *menu, i32 *result);
void HistGuide_ClipGoto(HistSelWork *menu, i32 guide, const char *label);

// The guides of sagas are drawn whole: eyes and mouth that move would lie beside them.
void HistGuide_OriginalPortrait(FlashPlayer *player, i32 guide);

enum GuideStep : i32 {
    kGuideRests = 0,
    kGuideWelcomes = 1,
    kGuideOpensMenu = 11,
    kGuideParts = 51,
    kGuideWaitsToPart = 52,
    kGuideLeaves = 53,
    kGuideSendsOff = 101,
    kGuideWaitsToSendOff = 102,
    kGuideShowsWay = 103,
    kGuideClosesWindows = 104,
    kGuideEntersSaga = 105,
    kGuideCalls = 151,
    kGuideWaitsForGuide = 152,
    kGuideEndsTalk = 201,
    kGuideBeginsSaga = 202,
    kGuideFirstTalk = 251, // of saga 0; the next one's begins 50 further
    kGuideCongratulates = 1151,
    kGuideOpensMenuToo = 1159,
};
constexpr i32 kGuideTalkSteps = 50;
