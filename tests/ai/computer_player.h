// Two fighters, the first of whom the computer plays by the sample's rules.
#pragma once

#include "ai/data.h"
#include "ai/manager.h"
#include "tests/battle/two_fighters.h"
#include "tests/disc/bytes.h"

class ComputerPlayer : public TwoFighters {
protected:
    ComputerPlayer();

    void bind(const Bytes &block); // another block of rules
    void stand(float distance);    // both face each other
    void think();                  // one frame, without the fighters' own
    u32 buttons() const { return side->pad.buttons; }

    BtlAiSide *side;
};
