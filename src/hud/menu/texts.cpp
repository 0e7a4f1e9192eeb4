/*
 * Finds the UTF-16 text for the number that a menu item carries. BtlMenu_GetItemText tries the
 * port's ranges first and leaves the remaining numbers to the battle menu's archive, which
 * BtlMenu_GetControlsText indexes directly. BtlMenu_Widen turns UTF-8 lines into the same form.
 */
#include "hud/menu/texts.h"

#include "battle/tag.h"
#include "battle/tag/result.h"
#include "core/files/profile.h"
#include "hud/menu/training.h"
#include "menus/port_screen.h"
#include "sys/files/archive.h"
#include "sys/files/common.h"
#include "text/unicode.h"
#include "ui/overlay.h"

#include <string_view>

namespace {

const char16_t *entry(i32 index)
{
    return Archive_GetEntry<const char16_t>(gCommonRes->battleMenu, index);
}

const char16_t *discText(i32 text)
{
    constexpr i32 kFirstText = 8;

    const char16_t *found = entry(kFirstText + text);
    if (!gPortQvoSpar)
        return found;
    // The mark is ignored in the comparison but kept in the answer, so the replacement starts as
    // the archive's line did.
    std::u16string_view words = found;
    const bool isMarked = words.starts_with(kByteOrderMark);
    words.remove_prefix(isMarked);
    if (words != u"Return to Character Select")
        return found;
    // The literal is split because a hex escape takes all hex digits after it, and B, a and c are
    // such digits.
    return isMarked ? u"\xFEFF"
                      u"Back to Talvesh Online"
                    : u"Back to Talvesh Online";
}

const char16_t *hudText()
{
    if (Port_GameProfileEnglish())
        return PortHud_Hidden() ? u"Show HUD" : u"Hide HUD";
    return PortHud_Hidden() ? u"Mostrar HUD" : u"Ocultar HUD";
}

// Lines of PortSpecMenu_Text.
i32 onlineLine(i32 text)
{
    switch (text) {
    case kTextExitOnline:
        return 13;
    case kTextCongratulations:
        return 10;
    case kTextWinnerName:
        return 11;
    case kTextToTournament:
        return 12;
    case kTextKeepSearching:
        return 9;
    case kTextToLobby:
        return 8;
    case kTextOnlineTitle:
        return 7;
    default:
        return text - kTextSpectator;
    }
}

} // namespace

const char16_t *BtlMenu_GetItemText(i32 text)
{
    constexpr i32 kToMainMenu = 6;

    if (text >= kTextTraining && text <= kTextTrainingPage)
        return Training_Text(text);
    if (text >= kTextTagResult && text < kTextTagResult + 4)
        return reinterpret_cast<const char16_t *>(TagBattle_ResultText(text));
    if (text == kTextHud)
        return hudText();
    if (text >= kTextExitOnline && text < kTextHud)
        return PortSpecMenu_Text(onlineLine(text));
    if (text == kToMainMenu && TagBattle_Network())
        return u"Mirovane Talvesh Online";
    return discText(text);
}

const char16_t *BtlMenu_GetControlsText(i32 padType, i32 lesson)
{
    // Each pad type has a block of 40 lessons: type 2, lesson 5 is 38 + 80 + 5 = 123. Other types,
    // negative ones too, share the next block, from 38 + 120 = 158.
    constexpr i32 kPadTypes = 3, kFirst = 38, kLessons = 40, kOtherPads = 158;

    return entry(padType >= 0 && padType < kPadTypes ? kFirst + kLessons * padType + lesson : kOtherPads + lesson);
}

// The loop counts from 1 to keep a unit for the closing 0, which is written even for empty text,
// so `size` must be at least 1.
void BtlMenu_Widen(char16_t *out, i32 size, const char *text)
{
    std::string_view rest = text;
    for (i32 i = 1; i < size && !rest.empty(); i++) {
        const std::string_view before = rest;
        i32 letter = Utf8_Take(&rest);
        // One unit holds no more than 0xFFFF. The first byte then stands alone and reading resumes
        // at the second, however much Utf8_Take consumed.
        if (letter < 0 || letter > 0xFFFF) {
            letter = static_cast<u8>(before.front());
            rest = before.substr(1);
        }
        *out++ = static_cast<char16_t>(letter);
    }
    *out = 0;
}
