/*
 * Looks up the overlay's texts in the language of the player's setting or, without a known code
 * there, in that of the game's profile. The setting is read at the first use and then kept in
 * sLanguage.
 */
#include "core/files/profile.h"
#include "core/settings.h"
#include "text/catalogues/text_table.h"
#include "ui/overlay/state.h"

#include <string_view>

static constexpr const char *kCodes[] = {"es", "en", "pt"};

// Both lie outside the indexes of kCodes. The second is kept too, so the profile is asked at each
// call and a change there shows at once.
static constexpr i32 kUnread = -1, kOfTheGame = -2;
static i32 sLanguage = kUnread;

static i32 readLanguage()
{
    char code[16];
    Port_SettingText("f1_language", "", code, sizeof(code));
    for (const i32 language : {kSpanish, kEnglish, kPortuguese}) {
        if (code == std::string_view(kCodes[language]))
            return language;
    }
    return kOfTheGame;
}

i32 f1_language()
{
    if (sLanguage == kUnread)
        sLanguage = readLanguage();
    return sLanguage == kOfTheGame ? Port_GameProfileLanguage() : sLanguage;
}

void F1_LanguageSet(i32 language)
{
    sLanguage = language;
    // The language must be an index of kCodes.
    Port_SettingTextSave("f1_language", kCodes[language]);
    Port_SettingsWrite();
}

const char *f1_text(const char *english)
{
    return Texts_Find(kOverlayTexts, english, f1_language());
}

const char *Port_F1Text(const char *english)
{
    return f1_text(english);
}
