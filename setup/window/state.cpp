/*
 * Holds the state that the window's pages share, changes the page and looks up translated texts.
 * Setup_ShowPage notes the time of the change and, for the choice page, looks again at what is
 * installed once the folder is known.
 */
#include "setup/window/state.h"

#include "platform/clock.h"
#include "setup/install/installed.h"

#include <algorithm>
#include <iterator>
#include <string_view>

SetupState gSetup;

void Setup_ShowPage(SetupPage page)
{
    gSetup.page = page;
    const std::string &root = gSetup.folder.root;
    if (page == kChoicePage && !root.empty())
        gSetup.installed = {Native_Installed(root), Native_SpanishInstalled(root), Native_EnglishInstalled(root)};
    gSetup.pageOpened = Clock_Now();
}

const char *Setup_Text(const char *english)
{
    struct Row {
        std::string_view english;
        const char *spanish, *portuguese;
    };
    static constexpr Row kRows[] = {
#include "setup_texts.inc"
    };
    if (gSetup.uiLanguage == kEnglish)
        return english;
    // The English text is the key and has to match a row exactly; one without a row is shown in
    // English.
    const Row *row = std::ranges::find(kRows, english, &Row::english);
    if (row == std::end(kRows))
        return english;
    return gSetup.uiLanguage == kSpanish ? row->spanish : row->portuguese;
}
