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
constexpr std::u16string_view kControlsText = u"Left stick: walk; with <pad=X> dash\n"
                                              u"R1, R2: rise, sink; twice to be faster\n"
                                              u"<pad=S>: hit; hold it for a smash\n"
                                              u"<pad=T>: shoot; hold it for a large shot\n"
                                              u"<pad=O>: guard\n"
                                              u"<pad=X> twice: throw, beside the opponent\n"
                                              u"L1 twice: throw him off while he hits you\n"
                                              u"L2: gather energy. With L2 held:\n"
                                              u"    <pad=T> techniques, <pad=O> skills,\n"
                                              u"    <pad=X> fly at the opponent\n"
                                              u"R3: take another form";

// Rows of lettering, as the items of a menu name them.
enum MenuHeading : int { kHeadPause = -1, kHeadOver = -2, kHeadSure = -3, kHeadLevel = -4, kHeadControls = -5 };
