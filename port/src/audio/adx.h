// The stream players: music, voices, long effects and the sound of movies, each from a file of its own.
//
// The game calls them as the console's stream library and passes players around as handles. A null handle does nothing.
#pragma once

#include "platform/types.h"

#include <atomic>

struct PortAdxPlayer;

// What ADXT_GetStat answers.
inline constexpr i32 kAdxStopped = 0;
inline constexpr i32 kAdxPlaying = 3;
inline constexpr i32 kAdxEnded = 5;

// Volumes are in tenths of a decibel, from here on silent.
inline constexpr i32 kAdxSilence = -960;

// Pans go from -15, left, to 15. This one leaves a sound where its file has it.
inline constexpr i32 kAdxPanAutomatic = -128;

inline void ADXT_Init() {}

// The next free player. The last of the game's sixteen is given out again and again.
PortAdxPlayer *ADXT_Create(i32, void *, i32);
inline void ADXT_SetReloadSct(PortAdxPlayer *, i32) {}
inline void ADXT_SetSvrFreq(PortAdxPlayer *, i32) {}

void ADXT_StartAfs(PortAdxPlayer *player, i32 partition, i32 file);
void ADXT_StartFname(PortAdxPlayer *player, const char *name);
void ADXT_Stop(PortAdxPlayer *player);
void ADXT_Pause(PortAdxPlayer *player, i32 pause);
void ADXT_SetOutVol(PortAdxPlayer *player, i32 volume);
i32 ADXT_GetOutVol(PortAdxPlayer *player);
void ADXT_SetOutPan(PortAdxPlayer *player, i32 channel, i32 pan);
void ADXT_SetOutputMono(i32 mono);
i32 ADXT_GetStat(PortAdxPlayer *player);

// There are forty players. The game takes the first sixteen; the fighters of a tag-team battle have two each, for
// effects and then for the voice, from this one on.
inline constexpr i32 kAdxFighterPlayers = 16;
PortAdxPlayer *Adx_Player(i32 number);

// Whether music follows the game's speed as all other streams do; -1 until the setting is read.
extern std::atomic<i32> gPortMusicFollows;

// Reapplies the volume settings to every playing stream.
void Port_AudioRefresh();

// For the test of the story's sound: the loudest sample in the first five seconds of this disc file if the player plays
// it, -2 if nobody could hear it, else -1.
i32 Port_AdxStoryProbe(i32 player, i32 partition, i32 file);
