// Whose pad plays whom in a tag-team battle. Online, pads are made from the records that all seats have exchanged.
#pragma once

#include "peer/tag_room.h"
#include "platform/types.h"

struct PadState;

PadState *TagBattle_CommandPad(i32 actor);       // of the seat that drives the actor
PadState *TagBattle_SourceCommandPad(i32 actor); // of the actor's own seat

// Buttons as the game's words have them.
u32 TagBattle_SourcePressed(i32 seat);

// The tag layer has answered these buttons; the fighter must not see them.
void TagBattle_ConsumeCommand(i32 actor, u32 buttons);

const TagInputRecord *TagBattle_NetPad(i32 actor); // without what was consumed
i32 TagBattle_NetCameraDistance(i32 seat);         // the player's option, 0 near to 2 far
i32 TagBattle_NetIntroSkip();                      // somebody pressed START
