/*
 * Finds the words for an English line in the player's language. PortText_Line tries the menu
 * translations first and falls back on PortOnline_Text, which searches kScreenTexts;
 * PortOnline_Raw makes both skip this for the calling thread.
 */
#include "menus/screen_texts.h"

#include "core/files/profile.h"
#include "text/catalogues/text_table.h"
#include "text/catalogues/translations.h"

#include <cstdlib>
#include <string_view>

namespace {

// The overlay's thread translates while the game's draws a name.
thread_local i32 sRaw;

// The test language counts in render tests alone, and a code other than en or pt gives Spanish.
i32 getLanguage()
{
    const char *tested = std::getenv("KLX_RENDER_TEST") ? std::getenv("KLX_UI_LANGUAGE_TEST") : nullptr;
    if (!tested)
        return Port_GameProfileLanguage();
    const std::string_view code = tested;
    return code == "en" ? kEnglish : code == "pt" ? kPortuguese : kSpanish;
}

} // namespace

const char *PortText_Line(const char *english)
{
    const char *own = sRaw ? nullptr : MenuTranslation_Line(english);
    return own ? own : PortOnline_Text(english);
}

const char *PortOnline_Text(const char *english)
{
    return sRaw ? english : Texts_Find(kScreenTexts, english, getLanguage());
}

// Counts, so that raised sections can nest; lowering at 0 stays at 0.
i32 PortOnline_Raw(i32 raise)
{
    if (raise)
        sRaw++;
    else if (sRaw > 0)
        sRaw--;
    return sRaw;
}
