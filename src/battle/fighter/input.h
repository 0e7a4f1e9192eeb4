// What a fighter's player or the computer wants in this frame.
//
// Two steps: the pad is sampled into a record, which replays store and the copies of a team battle exchange; then the
// fighter takes the record and acts on it. His actions ask questions of it, such as "guard held, towards the left".
#pragma once

#include "battle/fighter/input_ids.h"
#include "battle/fighter/input_state.h"

struct BtlChar;
struct TagInputRecord;

void BtlInput_Init(BtlChar *fighter);
void BtlInput_BuildMaskTable(BtlChar *fighter); // from the player's button settings
u32 BtlInput_GetKeyMask(const BtlChar *fighter, BtlKey function);

u32 BtlInput_Sample(BtlChar *fighter); // returns the commands that are new
void BtlInput_Update(BtlChar *fighter);
BtlInputState *BtlInput_Get(BtlChar *fighter);

// Of the words and counters that he acts on in this frame.
i32 BtlInput_IsPressed(const BtlChar *fighter, u32 buttons);
i32 BtlInput_IsHeld(const BtlChar *fighter, u32 buttons);
i32 BtlInput_IsReleased(const BtlChar *fighter, u32 buttons);
i32 BtlInput_IsHeldNotPrev(const BtlChar *fighter, u32 buttons);
i32 BtlInput_IsCmdPressed(const BtlChar *fighter, u32 commands);
i32 BtlInput_IsCmdHeld(const BtlChar *fighter, u32 commands);
i32 BtlInput_IsCmdReleased(const BtlChar *fighter, u32 commands);
i32 BtlInput_GetHeldFrames(const BtlChar *fighter, BtlButton button);
i32 BtlInput_GetNotHeldFrames(const BtlChar *fighter, BtlButton button);
i32 BtlInput_GetFramesSincePress(const BtlChar *fighter, BtlButton button);
i32 BtlInput_GetFramesSinceRelease(const BtlChar *fighter, BtlButton button);

Real BtlInput_GetStickX(const BtlChar *fighter);
Real BtlInput_GetStickY(const BtlChar *fighter);
Real BtlInput_GetStickLength(const BtlChar *fighter);
Real BtlInput_GetStickAngle(const BtlChar *fighter); // 0 is up
Real BtlInput_GetStickTurnFromFacing(const BtlChar *fighter);

// Whether he asks for it, or for a polarity of 0, whether he doesn't. What was tested is remembered for the frame.
i32 BtlInput_TestAction(BtlChar *fighter, BtlAsk ask, i32 polarity);
i32 BtlInput_TestFrameBit(const BtlChar *fighter, BtlAsk ask, i32 polarity);

// Pieces that online play and the training page need, too.
u32 BtlInput_RemapButtons(u32 padHeld, const BtlInputState *input);
u8 BtlInput_StickToByte(Real value);
Real BtlInput_ByteToStick(u8 value);
