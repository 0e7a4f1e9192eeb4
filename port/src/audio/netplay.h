// Sound in step with online play.
//
// The game waits for streams to end, so both sides must get the same answers whatever their files and devices do. A
// view of each stream player, changed only by the game's requests and by vertical blanks, gives them. And when blanks
// are run again after a rollback, effects that were heard the first time must neither start twice nor go on wrongly.
#pragma once

#include "audio/adx.h"

struct PortSeVoice;

inline constexpr i32 kAdxPlayers = 40;
inline constexpr i32 kEndless = -1;

struct PortAdxView {
    i32 status;
    i32 paused;
    i32 blanksLeft;
    i32 volume;
    i32 pan[2];
    char path[512];
};
extern PortAdxView gPortAdxView[kAdxPlayers];

// How many blanks the disc's own file of this path lasts: 0 when unknown, kEndless when it loops.
i32 disc_blanks(const char *path);

// Whether the views, not the players, say when a stream ends.
bool by_ticks();

// Sets the view of a player that starts this file, or would if the file were here.
void view_start(i32 player, const char *path, bool found);

// Once a vertical blank.
void Port_AdxTick();

// Starts the streams again that a restored state plays. Effects end: nothing in that state would stop them.
void Port_AdxResync();

// Makes the players do what the views say where they don't, after a rollback has changed the past.
void Port_AdxFollowViews();

// The path of the same line in the other language's voices, when the session plays with those and has it.
const char *Adx_AlternateVoice(const char *path, char *buffer, i32 size);

// Effects. A blank begins, not for one that is run again; and the blanks from first to before last were run again.
void PortSe_BlankBegins(u32 blank);
void PortSe_RunAgainEnds(u32 first, u32 last);

// The driver asks this for every effect that it is to play, and starts nothing when the answer is true: the blank is
// run again, and the effect sounds already or is not to be heard. Both calls need the MixerLock.
bool PortSe_HeardBefore(i32 bank, i32 effect, i32 handle);
void PortSe_Started(const PortSeVoice *voice);

// The game has put a bank into the slot. It may give way to the other voice set's, so call this without the MixerLock:
// it may read files.
void PortSe_BankRegistered(i32 slot);
