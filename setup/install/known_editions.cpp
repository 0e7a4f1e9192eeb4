/*
 * Holds the two known editions as constants, filled from measured tables, and picks one by
 * language.
 */
#include "setup/install/editions.h"

// Measured when the program is built, by setup/measure/release.cpp.
#include "known_editions.inc"

// The values go by position, so their order must be that of Edition's members. markedLanguage in
// installed.cpp looks for "ENG" in the marker: keep it in this one and out of the Spanish one.
const Edition kEnglishEdition = {true,
                                 "English",
                                 "KLX W93 Rev2 ENG; SLUS_582.13; native profile 7\n",
                                 kDigestsEng[0],
                                 kDigestsEng[1],
                                 kDigestsEng[2],
                                 kVerifyEngCount,
                                 kVerifyEng};
const Edition kSpanishEdition = {false,        "LATINO",    "KLX W93 Rev2 LATINO; SLUS_582.13; native profile 7\n",
                                 kDigests[0],  kDigests[1], kDigests[2],
                                 kVerifyCount, kVerify};

const Edition &Edition_Of(bool isEnglish)
{
    return isEnglish ? kEnglishEdition : kSpanishEdition;
}
