// Fights between two players whose pads the test holds. Everything runs as in the game, from the pads to the result.
#pragma once

#include "actions/parameter_pack.h"
#include "battle/fighter/record.h"
#include "core/input/pad_record.h"
#include "platform/types.h"
#include "tests/battle/battle_setup.h"

#include <gtest/gtest.h>

#include <vector>

class PlayedFight : public testing::Test {
public:
    // What a player holds: buttons (PadButton), and the left stick from -1 to 1.
    struct Pad {
        Pad(u32 pressed = 0, float stickX = 0, float stickY = 0) : buttons(pressed), x(stickX), y(stickY) {}

        u32 buttons;
        float x, y; // right, down
    };

    struct Rules {
        BattleMode mode = kModeFree;
        i32 time = 0; // none
        i32 stage = kMole;
        i32 stageChange = 0;
        i32 split = 0;
        std::vector<i32> first = {kSailor}, second = {kCook}; // the teams' characters
        std::vector<i32> pool = {};                           // who come in survival, instead of the second team
        i32 script = -1;                                      // of a story, which has its own rules
        i32 control = BattleSide::kHuman;                     // of both sides
    };

protected:
    PlayedFight();
    ~PlayedFight() override;

    // A new fight, up to the frame in which both may act. One that still runs ends first. Returns the frames.
    i32 begin() { return begin(Rules()); }
    i32 begin(Rules rules);
    virtual i32 beginPrepared(); // one that has been set up already
    void end();
    i32 skipToFight();

    // Returns 1 when the battle is over.
    i32 play(i32 frames, const Pad &first = {}, const Pad &second = {});
    void press(u32 button, i32 wait = 0);                       // the first player, for two frames
    static void hold(const Pad &first, const Pad &second = {}); // as the game reads it next
    // The frames until the first fighter does this, or -1.
    i32 playUntil(i32 action, const Pad &first = {}, i32 most = 600);

    // So far from each other, face to face in the middle. At 12 and less they can strike.
    static void standApart(float distance);

    static BtlChar *fighter(i32 actor) { return &gBtlChars->fighters[actor]; }
    static BtlGauge &gauge(i32 actor);
    static BtlParamPack &parameters(i32 actor); // the fight's own copy, to be changed

private:
    static bool isRunning_;
};
