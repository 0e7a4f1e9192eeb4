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

// What stands on the page about a lesson's buttons, each with its key.
constexpr std::u16string_view kControlsText = u"Left stick (WASD): walk; with <pad=X> (K) dash.\n"
                                              u"R1 (O), R2 (9): rise, sink; twice to be faster.\n"
                                              u"<pad=S> (J): hit; hold it for a smash.\n"
                                              u"<pad=T> (I): shoot; hold it for a large shot.\n"
                                              u"<pad=O> (L): guard.\n"
                                              u"<pad=X> (K) twice: throw, beside the opponent.\n"
                                              u"L1 (U) twice: throw off who hits you.\n"
                                              u"L2 (7): gather energy. While you hold it,\n"
                                              u"    <pad=T> (I) techniques, <pad=O> (L) skills,\n"
                                              u"    <pad=X> (K) fly at the opponent.\n"
                                              u"R3: another form. F1 gives it a key.";

// Rows of lettering, as the items of a menu name them.
enum MenuHeading : int { kHeadPause = -1, kHeadOver = -2, kHeadSure = -3, kHeadLevel = -4, kHeadControls = -5 };
