// How the game colours its lettering.
#pragma once

#include "text/labels/label.h"

enum MlStyle {
    kTitlePrompt,
    kMainMenu,
    kMainHeading,
    kPurple,
    kOrange,
    kNoticeBlue,
    kNoticeOrange,
    kNoticeRed,
    kNoticeSilver,
    kNoticeGreen,
    kNoticeGold,
    kNoticePurple,
    kComboRedDigits,
    kComboHits,
    kComboOrangeDigits,
    kComboMessage,
    kComboPower,
    kTimerWhite,
    kTimerYellow,
    kTimerRed,
    kWinCounter,
    kBlastStock,
    kMlStyles
};

// Colours are 0xRRGGBB, "milli" lengths thousandths of a pixel.
struct MlColors {
    const char *name;
    i32 top, bottom;
    i32 outline, outlineMilli; // -1: as usual
    i32 outer, outerWidth;     // a second outline around the first
    LabelShadow shadow;
    i32 bevelWidth;
    i32 depthMilli;
    i32 midGradient;
    i32 middle; // -1: none
    bool italic;
    bool battle; // it is seen in battles
};

extern const MlColors kMlColors[kMlStyles];

// Colours a label.
void Label_Colour(MenuTextLabel *label, const MlColors &style);
