// What events and the player's moves tell the board's animations.
#pragma once

#include "platform/types.h"

enum SimCommand : i32 {
    kSimLightStars,
    kSimLoopStars,
    kSimShowItem, // the plate of one more carried item
    kSimHideItem,
    kSimMonitorOn,
    kSimMonitorOff, // a new picture comes after it
    kSimVisitorIn,
    kSimVisitorOut,
    kSimStartTimer,
    kSimLightLamps,
    kSimWarnOfRival, // on the block's last day
    kSimRedLamps,
    kSimActionsIn,
    kSimActionsOut,
    kSimTrainingsIn,
    kSimTrainingsOut,
    kSimTrainingsCancelled,
    kSimQuestionIn,
    kSimQuestionOut,
    kSimOpenMenu = 20,
    kSimCloseMenu,
    kSimWidenMenu,
    kSimNarrowMenu,
    kSimSurprise = 25,
    kSimShowChange,
    kSimStatIn,
    kSimStatMarks,
    kSimHealthIn,
    kSimHealthOut,
    kSimScoreIn,
    kSimScoreOut,
    kSimLevelUp,
    kSimCardsPlay = 36,
    kSimCardsShow,
    kSimCardsHide,
    kSimCardsMark,
    kSimCardsWon, // then lost, out and reset, as for the other games
    kSimShufflePlay = 45,
    kSimBalloonIn,
    kSimBalloonOut,
    kSimFiguresClose,
    kSimFigureOpens,
    kSimShuffleWon,
    kSimRocksPlay = 55,
    kSimShoot,
    kSimShotHits,
    kSimRockBack,
    kSimRocksWon,
};

// Other numbers do nothing.
void SimDay_Cmd(i32 command);
