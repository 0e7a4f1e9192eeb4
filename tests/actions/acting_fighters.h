// Two fighters who can carry out their actions. All their motions are alike: 20 frames long, with a hit in the middle
// and a ki blast before it.
#pragma once

#include "actions/action.h"
#include "actions/attack_rows.h"
#include "tests/battle/two_fighters.h"

class ActingFighters : public TwoFighters {
protected:
    ActingFighters();

    void enter(i32 action);

    BtlAtkRow rows[BtlAtkRow::kCount] = {};
};
