/*
 * Holds the font in use for each role and changes it on request. A choice is a position in the
 * list counted from 1, with 0 for the original lettering, while ids are what settings store. The
 * first use finds the folders, reads the list and prepares the labels. Every change goes through
 * set_font, which leaves a role at 0 when a font can't be had. An id refused while labels or the
 * language are pending is remembered, so that saving doesn't lose it.
 */
#include "text/fonts/menu_fonts.h"

#include "core/environment.h"
#include "core/files/host_files.h"
#include "platform/clock.h"
#include "platform/file.h"
#include "platform/process.h"
#include "text/catalogues/translations.h"
#include "text/catalogues/ui_text_extraction.h"
#include "text/drawing/label_rows.h"
#include "text/labels/label_list.h"
#include "text/labels/label_preparation.h"
#include "text/menu_text.h"

#include <algorithm>
#include <cstdio>
#include <utility>

std::mutex sLock;
MenuTextState &sText = *new MenuTextState{};

namespace {

// With its last slash; empty when it is unknown.
std::string programFolder()
{
    char path[1023];
    if (!Process_ProgramPath(path, sizeof(path)))
        return {};
    const std::string_view program = path;
    // Without a slash rfind gives npos, and adding 1 wraps to 0, so the result is empty.
    return std::string(program.substr(0, program.rfind('/') + 1));
}

std::string fontFolder()
{
    // A folder given this way is taken without looking for its list. Otherwise the first folder
    // that has one wins.
    if (const char *given = Port_GetEnv("KLW_FONTS"))
        return given;
    const std::string usual = "port/third_party/fonts", program = programFolder();
    for (const std::string &folder : {std::string("fonts"), usual, program + "fonts", program + "../third_party/fonts"})
        if (File_Exists((folder + "/fonts.tsv").c_str()))
            return folder;
    return usual;
}

void extractEuropeanTexts()
{
    char message[300] = "";
    const u64 start = Clock_Now();
    const i32 result = UiText_EuropeanOnStartup(sText.labelFolder.c_str(), message, sizeof(message));
    // A result of 0 stays silent, and a negative one is reported as a failure.
    if (result)
        std::fprintf(stderr, "klw: European disc: %s%s (%ld ms)\n", result < 0 ? "no languages: " : "", message,
                     static_cast<long>((Clock_Now() - start) / 1000000));
}

void setFontId(u32 role, i32 id)
{
    const std::lock_guard lock(sLock);
    menu_text_fonts();
    set_font(role, MenuFonts_Choice(id));
    MenuFontUse &use = sText.uses[role];
    // The wish is kept only if the role ended without a font while labels or the language are
    // still pending. In every other case an older wish is cleared.
    use.wantedId = (Labels_AreBeingMade() || sText.awaitsLanguage) && !use.choice ? id : 0;
}

void setFontLocked(u32 role, i32 choice)
{
    const std::lock_guard lock(sLock);
    set_font(role, choice);
}

i32 fontIdToSave(u32 role)
{
    const std::lock_guard lock(sLock);
    const MenuFontUse &use = sText.uses[role];
    const MenuFontEntry *font = MenuFonts_Of(use.choice);
    // A wish comes before the font in use. With neither, wantedId is 0, which is the id of the
    // original lettering.
    return use.wantedId || !font ? use.wantedId : font->id;
}

} // namespace

void menu_text_dirs()
{
    sText.list.folder = fontFolder();
    const char *labels = Port_GetEnv("KLW_MENU_FONT");
    sText.labelFolder = labels ? labels : std::string(Port_FileRoot()) + "/game-text";

    static bool sEuropeanDone;
    // The folder is tested first, so a call without one doesn't use up the single extraction.
    if (!sText.labelFolder.empty() && !std::exchange(sEuropeanDone, true))
        extractEuropeanTexts();

    // Cleared before the early returns, so that nothing from an earlier call remains.
    sText.labelsThere = sText.labelsOld = false;
    if (MenuTranslation_BootPending()) {
        sText.awaitsLanguage = true;
        return;
    }
    if (sText.labelFolder.empty())
        return;
    // A failed translation is only reported; the state of the labels is still looked up.
    if (char message[240] = ""; !MenuTranslation_Load(sText.labelFolder.c_str(), message, sizeof(message)))
        std::fprintf(stderr, "klw: menu translation: %s\n", message);
    const LabelFile file = LabelList_FileState();
    sText.labelsThere = file == LabelFile::kCurrent;
    sText.labelsOld = file == LabelFile::kOld;
}

void menu_text_fonts()
{
    // The flag is set before the work, so a call made from within it returns at once instead of
    // starting over.
    if (std::exchange(sText.fontsLoaded, true))
        return;
    menu_text_dirs();
    fonts_read(&sText.list);
    if (!sText.awaitsLanguage)
        Labels_Prepare();
}

MenuFontEntry *MenuFonts_Of(i32 choice)
{
    menu_text_fonts();
    std::vector<MenuFontEntry> &fonts = sText.list.fonts;
    // Choice 1 is the first entry. The result points into the list and is valid only until that is
    // read again.
    return choice >= 1 && choice <= std::ssize(fonts) ? &fonts[static_cast<u32>(choice) - 1] : nullptr;
}

i32 MenuFonts_Choice(i32 id)
{
    menu_text_fonts();
    const std::vector<MenuFontEntry> &fonts = sText.list.fonts;
    const auto found = std::ranges::find(fonts, id, &MenuFontEntry::id);
    // If two entries share an id, the first is found. An unknown id gives 0.
    return found == fonts.end() ? 0 : static_cast<i32>(found - fonts.begin()) + 1;
}

bool font_available(i32 choice, u32 role)
{
    menu_text_fonts();
    if (choice == 0)
        return true;
    const MenuFontEntry *font = MenuFonts_Of(choice);
    // Menu and battle fonts replace lettering that the label list describes, so they need one. The
    // shared font doesn't.
    return font && font->serves(role) && (role == kSharedFontRole || sText.labelsThere);
}

void set_font(u32 role, i32 choice)
{
    MenuFontUse &use = sText.uses[role];
    // An unavailable font counts as a request for the original, so the font in use is closed as
    // well.
    if (!font_available(choice, role))
        choice = 0;
    if (choice == use.choice)
        return;
    // The choice is read without the lock, so it goes to 0 before the face is replaced and gets
    // its new value only once the font is open.
    use.choice = 0;
    use.face = {};
    if (role != kSharedFontRole)
        LabelRows_Forget();
    if (choice == 0)
        return;

    // Without labels there is nothing to draw, so the role stays at 0 and the font isn't opened.
    if (role != kSharedFontRole && LabelList_Get().empty())
        return;
    MenuFontEntry *font = MenuFonts_Of(choice);
    if (!font_open(font, sText.list.folder, &use.face))
        return;
    use.choice = choice;
    static constexpr const char *names[kFontRoles] = {"menu", "dialogue / UI", "battle"};
    std::fprintf(stderr, "klw: %s font: %s\n", names[role], font->name.c_str());
}

bool MenuFonts_DrawLabels()
{
    return sText.uses[kMenuFontRole].choice || sText.uses[kBattleFontRole].choice;
}

i32 MenuText_FontCount()
{
    const std::lock_guard lock(sLock);
    menu_text_fonts();
    // The original counts too, so choices run from 0 to one below the result.
    return static_cast<i32>(sText.list.fonts.size()) + 1;
}

const char *MenuText_FontName(i32 choice)
{
    const std::lock_guard lock(sLock);
    const MenuFontEntry *font = MenuFonts_Of(choice);
    // The pointer is used after the lock is released, so the entry must not move, nor its name
    // change, while a caller has it.
    return font ? font->name.c_str() : "Original";
}

i32 MenuText_FontId(i32 choice)
{
    const std::lock_guard lock(sLock);
    const MenuFontEntry *font = MenuFonts_Of(choice);
    return font ? font->id : 0;
}

i32 MenuText_FontChoice(i32 id)
{
    const std::lock_guard lock(sLock);
    return MenuFonts_Choice(id);
}

i32 MenuText_FontAvailable(i32 choice, i32 role)
{
    const std::lock_guard lock(sLock);
    return font_available(choice, static_cast<u32>(role));
}

i32 MenuText_FirstFontId(i32 role)
{
    const std::lock_guard lock(sLock);
    menu_text_fonts();
    // The first in the order of the list. Unlike font_available, this doesn't ask whether labels
    // are there.
    for (const MenuFontEntry &font : sText.list.fonts)
        if (font.serves(static_cast<u32>(role)))
            return font.id;
    return 0;
}

i32 MenuText_FontFile(i32 choice, char *path, i32 size)
{
    const std::lock_guard lock(sLock);
    MenuFontEntry *font = MenuFonts_Of(choice);
    const std::string &folder = sText.list.folder;
    // The font is opened into a temporary face just to check it. A failure takes its roles, as it
    // would in set_font.
    if (MenuFace face; !font || !font->usable() || !font_open(font, folder, &face))
        return 0;
    // snprintf returns the length without the final zero, so a path of 9 characters fits a size of
    // 10. A path that was cut short gives 0.
    return std::snprintf(path, static_cast<u32>(size), "%s/%s", folder.c_str(), font->file.c_str()) < size;
}

i32 MenuText_GetFont()
{
    // This and the two getters below read an atomic and don't take the lock, so they don't wait
    // for a slow first load.
    return sText.uses[kMenuFontRole].choice;
}

i32 MenuText_GetBattleFont()
{
    return sText.uses[kBattleFontRole].choice;
}

i32 MenuText_GetSharedFont()
{
    return sText.uses[kSharedFontRole].choice;
}

void MenuText_SetFont(i32 choice)
{
    setFontLocked(kMenuFontRole, choice);
}

void MenuText_SetBattleFont(i32 choice)
{
    setFontLocked(kBattleFontRole, choice);
}

void MenuText_SetSharedFont(i32 choice)
{
    setFontLocked(kSharedFontRole, choice);
}

void MenuText_SetFontId(i32 id)
{
    setFontId(kMenuFontRole, id);
}

void MenuText_SetBattleFontId(i32 id)
{
    setFontId(kBattleFontRole, id);
}

void MenuText_SetSharedFontId(i32 id)
{
    const std::lock_guard lock(sLock);
    // The shared font doesn't depend on labels, so no wish is recorded here.
    set_font(kSharedFontRole, MenuFonts_Choice(id));
}

i32 MenuText_FontIdToSave()
{
    return fontIdToSave(kMenuFontRole);
}

i32 MenuText_BattleFontIdToSave()
{
    return fontIdToSave(kBattleFontRole);
}
