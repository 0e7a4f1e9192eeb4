// The menu of battles: its pictures, its texts, and what it offers in each kind of battle.
#pragma once

#include "tests/disc/bytes.h"

#include <string_view>
#include <vector>

Bytes writeMenuPictures();

// By their numbers.
enum MenuText : int {
    kTextYes,
    kTextNo,
    kTextContinue,
    kTextRestart,
    kTextSkills,
    kTextSelection,
    kTextMainMenu,
    kTextDuelMenu,
    kTextRematch,
    kTextSaveReplay,
    kTextWatchReplay,
    kTextControls,
    kTextLevel,
    kTextStandsStill,
    kTextFirstLevel,
    kTextGiveUp = kTextFirstLevel + 5,
    kTextToLessons,
    kMenuTexts,
};
extern const std::u16string_view kMenuText[kMenuTexts];

// What stands on the page about a lesson's buttons.
constexpr std::u16string_view kControlsText = u"Move with the left stick.\nThe options say what each button does,\n"
                                              u"and the skill list what you can do.";

// Rows of lettering, as the items of a menu name them.
enum MenuHeading : int { kHeadPause = -1, kHeadOver = -2, kHeadSure = -3, kHeadLevel = -4, kHeadControls = -5 };
