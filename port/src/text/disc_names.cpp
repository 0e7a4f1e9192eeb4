#include "text/disc_names.h"

#include "core/files/profile.h"

namespace {

// 24 names in the first rows of the English disc, and 13 of the Spanish one.
constexpr DiscNames kEnglishStages = {};
constexpr DiscNames kSpanishStages = {};

constexpr const char *kEnglishEntries[] = {
    "Zephra History",    "Vedovaza Ridora", "Zephra World Tour",   "Duel",    "Zephra Net Battle", "Riruzuzav A",
    "Ultimate Training", "Data Center",     "Character Reference", "Options", "Qorinth",
};
constexpr i32 kEnglishRows[] = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
constexpr DiscNames kEnglishMenu = {kEnglishEntries, kEnglishRows};

// Six names, in the rows 1, 2, 3, 6, 7 and 9.
constexpr DiscNames kSpanishMenu = {};

} // namespace

const DiscNames &Disc_StageNames()
{
    return Port_GameProfileEnglish() ? kEnglishStages : kSpanishStages;
}

const DiscNames &Disc_MenuNames()
{
    return Port_GameProfileEnglish() ? kEnglishMenu : kSpanishMenu;
}
