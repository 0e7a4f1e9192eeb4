// The pictures of the battle's display and of its menu, and the menu's texts. Some are empty yet.
#include "tests/disc/archive.h"
#include "tests/disc/hud/caption.h"
#include "tests/disc/hud/combo.h"
#include "tests/disc/hud/gauges.h"
#include "tests/disc/hud/menu.h"
#include "tests/disc/hud/notices.h"
#include "tests/disc/hud/prompts.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

namespace {

// Fills a list of 240 entries with defaults chosen by range, then lays the real pictures and menu
// texts over some of them and writes the list as one archive. The order matters, as a later write
// replaces the earlier content of an entry.
constexpr u32 kEntries = 240, kFirstText = 8, kFirstLesson = 38;

Bytes writeEmptyPictures()
{
    constexpr i32 kPictures = 64;
    TextureSet set;
    for (i32 i = 0; i < kPictures; i++)
        set.addEmpty();
    return set.write();
}

Bytes writeBattleMenu()
{
    const Bytes pictures = writeEmptyPictures(), text = writeText(u""), controls = writeText(kControlsText);
    std::vector<Bytes> entries;
    // Entries count from 1: 1 to 7 start as 64 empty pictures, 8 to 37 as an empty text, 38 to 240
    // as the controls text. Entry 6 keeps its default.
    for (u32 entry = 1; entry <= kEntries; entry++)
        entries.push_back(entry < kFirstText ? pictures : entry < kFirstLesson ? text : controls);
    const auto set = [&entries](u32 entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, writeGaugePictures());
    set(2, writePromptPictures());
    set(3, writeCaptionPictures());
    set(4, writeNoticePictures());
    set(5, writeComboPictures());
    set(7, writeMenuPictures());
    for (u32 text = 0; text < kMenuTexts; text++)
        set(kFirstText + text, writeText(kMenuText[text]));
    return writeArchive(entries);
}

const SampleFile battleMenu(6, writeBattleMenu);

} // namespace
