// The sounds of the fighters in a tag-team battle: each fades with the distance from the fighter that the player
// follows, and each fighter has a sound bank and two stream players of its own.
#pragma once

#include "platform/types.h"

struct PortAdxPlayer;
struct PortSeBankSlot;
struct Vec4;

// Where everybody is, once a frame. Without a tag-team battle, `tag` is 0 and every sound is at full volume.
void PortAudio_World(i32 tag, i32 view, i32 secondView, i32 count, const Vec4 *positions, const i32 *alive);

// Any thread may ask these two.
float PortAudio_Gain(i32 fighter, i32 voice);
i32 PortAudio_Alive(i32 fighter);

// Makes an effect that was just queued the fighter's; any number but 0 to 9 makes it nobody's.
void Port_SeBind(i32 handle, i32 fighter);
i32 Port_SeOwner(i32 handle); // -1 nobody's

// A fighter's own bank, out of which its voices play.
void Port_SeActorFile(i32 fighter, i32 file);
i32 Port_SeActorLoop(i32 fighter, i32 effect);
const PortSeBankSlot *Port_SeActorBank(i32 fighter); // null while none is loaded

PortAdxPlayer *Port_ActorAdx(i32 fighter, i32 voice);
void Port_ActorAdxStop(i32 fighter, i32 voice);
void Port_ActorAdxStopAll();
void Port_ActorAdxPauseAll(i32 pause);
