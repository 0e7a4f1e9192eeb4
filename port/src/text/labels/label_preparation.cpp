/*
 * Has the list of labels, the main item's pictures and the translated art made in the background,
 * and puts the results to use. The list's state goes from kIdle to kRunning to kDone;
 * MenuText_Poll then takes the result under the lock and sets it back to kIdle. The item's state
 * stays at kDone, so its pictures are made once. Polling does nothing until the language is known,
 * and Port_MainItemLabel can start the item's work by itself and wait for it.
 */
#include "text/labels/label_preparation.h"

#include "core/environment.h"
#include "core/files/host_files.h"
#include "core/settings.h"
#include "platform/clock.h"
#include "platform/file.h"
#include "sys/gfx/texture_set.h"
#include "text/catalogues/translations.h"
#include "text/fonts/menu_fonts.h"
#include "text/labels/menu_labels.h"
#include "text/menu_text.h"

#include <algorithm>
#include <cstdlib>
#include <string_view>
#include <system_error>
#include <thread>
#include <utility>

std::atomic<u32> gCatalogEpoch;

namespace {

constexpr i32 kMostWaits = 5000; // of a millisecond

enum MakeState { kIdle, kRunning, kDone };

std::atomic<i32> sMake;
// Not atomic: it is written before sMake becomes kDone and read after that was seen, which makes
// the value visible to the reader. sItemPic relies on sItem in the same way.
i32 sMakeResult; // belongs to the maker until it is done

std::atomic<i32> sItem;
u8 *sItemPic[2];

// Without threads everything is made at once.
void runBeside(void (*work)())
{
    // Nothing joins the thread, so the work has to report its end through an atomic. In the
    // fallback it runs on the caller's thread, which may be holding sLock, as in
    // MenuText_BootLanguageChosen.
    try {
        std::thread(work).detach();
    } catch (const std::system_error &) {
        work();
    }
}

long millisecondsSince(u64 start)
{
    return static_cast<long>((Clock_Now() - start) / kNsPerMs);
}

// The folder doesn't change while a maker runs: it is only looked for before one starts.
void labels_make()
{
    if (const char *slow = Port_GetEnv("KLW_TEST_LABELS_SLOW"); slow && std::atoi(slow) > 0)
        Clock_SleepUntil(Clock_Now() + static_cast<u64>(std::atoi(slow)) * kNsPerMs);
    char message[240] = "";
    const u64 start = Clock_Now();
    sMakeResult = MenuLabels_Make(Port_FileRoot(), sText.labelFolder.c_str(),
                                  Port_GetEnv("KLW_MENU_FONT_ANY_DISC") != nullptr, message, sizeof(message));
    if (sMakeResult)
        std::fprintf(stderr, "klw: menu text: no list of labels was made: %s. %s\n", message,
                     sText.labelsOld ? "The older list is used." : "The Menu font setting offers only \"Original\".");
    else
        std::fprintf(stderr, "klw: menu text: the list of labels was made from the disc (%s, %ld ms) in %s\n", message,
                     millisecondsSince(start), sText.labelFolder.c_str());
}

void labels_thread()
{
    labels_make();
    // Has to come last, as it hands sMakeResult over to labels_take.
    sMake = kDone;
}

void chooseWantedFont(MenuFontRole role)
{
    MenuFontUse &use = sText.uses[role];
    // The wish is cleared whether or not it can be met, so it is tried once. A font chosen in the
    // meantime wins over it.
    const i32 id = std::exchange(use.wantedId, 0);
    if (id && sText.labelsThere && !use.choice)
        set_font(role, MenuFonts_Choice(id));
}

void labels_take()
{
    sMake = kIdle;
    gCatalogEpoch++;
    // After a failure an older list still serves. This has to be set before the wanted fonts are
    // chosen, as chooseWantedFont checks it.
    sText.labelsThere = sMakeResult == 0 || sText.labelsOld;
    chooseWantedFont(kMenuFontRole);
    chooseWantedFont(kBattleFontRole);
}

// Recorded and replayed input has to meet the same lettering in every run.
bool needsLabelsAtOnce()
{
    // KLW_TEST_LABELS_SLOW keeps the work in the background even with recorded input.
    return !Port_GetEnv("KLW_TEST_LABELS_SLOW") && (Port_GetEnv("KLW_PAD_PLAY") || Port_GetEnv("KLW_PAD_REC") ||
                                                    Port_GetEnv("KLW_PAD_TABLE") || Port_GetEnv("KLW_SYNCTEST"));
}

void labels_start()
{
    if (needsLabelsAtOnce()) {
        labels_make();
        labels_take();
        return;
    }
    // Set before the thread starts. Otherwise a quick maker's kDone could be overwritten, and no
    // poll would take its result.
    sMake = kRunning;
    runBeside(labels_thread);
}

void item_thread()
{
    MenuLabels_MainItem(Port_FileRoot(), sItemPic);
    sItem = kDone;
}

void item_start()
{
    i32 idle = kIdle;
    // Of several callers only the one that moves the state away from kIdle starts the work.
    if (sItem.compare_exchange_strong(idle, kRunning))
        runBeside(item_thread);
}

std::atomic<i32> sArtBank;

void art_thread()
{
    char message[240] = "";
    const u64 start = Clock_Now();
    const i32 result = MenuLabels_Art(Port_FileRoot(), sArtBank, message, sizeof(message));
    std::fprintf(stderr, "klw: menu art: %s%s, %ld ms\n", result < 0 ? "not used: " : "", message,
                 millisecondsSince(start));
}

// The European disc has the menus' pictures in other languages.
void art_start()
{
    static std::atomic<bool> sStarted;
    const char *locale = MenuTranslation_Locale();
    // The locale is tested first, so calls made before it is known don't use up the single
    // attempt.
    if (!locale || sStarted.exchange(true))
        return;
    static constexpr std::string_view kBanks[] = {"es", "de", "fr", "it"};
    const auto bank = std::ranges::find(kBanks, locale);
    if (bank == std::end(kBanks) || !File_Exists((std::string(Port_FileRoot()) + "/zuq3eu1/00005.bin").c_str()))
        return;
    // Banks count from 1: "es" is 1 and "it" is 4. The number has to be stored before the thread
    // reads it.
    sArtBank = static_cast<i32>(bank - kBanks) + 1;
    runBeside(art_thread);
}

} // namespace

bool Labels_AreBeingMade()
{
    return sMake != kIdle;
}

void Labels_Prepare()
{
    if (sText.labelsThere || sText.labelFolder.empty())
        return;
    const bool needed = std::ranges::any_of(sText.list.fonts, [](const MenuFontEntry &font) {
        return font.roles[kMenuFontRole] || font.roles[kBattleFontRole];
    });
    if (needed)
        labels_start();
    else
        sText.labelsThere = sText.labelsOld;
}

void MenuText_Poll()
{
    if (sText.awaitsLanguage)
        return;
    art_start();
    item_start();
    if (sMake != kDone)
        return;
    const std::lock_guard lock(sLock);
    // Asked again under the lock, since another caller may have taken the result after the first
    // look. Taking it twice would raise gCatalogEpoch twice.
    if (sMake == kDone)
        labels_take();
}

void MenuText_BootLanguageChosen()
{
    {
        const std::lock_guard lock(sLock);
        if (!sText.awaitsLanguage)
            return;
        menu_text_dirs();
        Labels_Prepare();
        // Cleared after the folders and the labels are prepared, because MenuText_Poll holds back
        // while it is set.
        sText.awaitsLanguage = false;
    }
    MenuText_SetFontId(Port_Setting("menu_font_id", 0));
    MenuText_SetBattleFontId(Port_Setting("battle_font_id", 0));
    MenuText_SetSharedFontId(Port_Setting("text_font_id", 0));
}

i32 Port_MainItemLabel(const TexRecord *texture, i32 picture, u8 *indices)
{
    constexpr u32 kColours = 96; // behind the head of the palette's transfer
    item_start();
    // Waits in steps of a millisecond, 5000 at most, so about five seconds. If the pictures still
    // aren't there, the result is 0 and indices is left alone.
    for (i32 i = 0; i < kMostWaits && sItem != kDone; i++)
        Clock_SleepUntil(Clock_Now() + kNsPerMs);
    if (sItem != kDone || picture < 0 || picture > 1 || !sItemPic[picture])
        return 0;
    MenuLabels_ItemPixels(sItemPic[picture], texture->clut + kColours, indices);
    return 1;
}
