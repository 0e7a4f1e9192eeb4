// The pictures of the battle's display and of its menu, and the menu's texts. Some are empty yet.
#include "tests/disc/archive.h"
#include "tests/disc/hud/caption.h"
#include "tests/disc/hud/gauges.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

namespace {

constexpr u32 kEntries = 240, kFirstText = 8;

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
    const Bytes pictures = writeEmptyPictures(), text = writeText(u"");
    std::vector<Bytes> entries;
    for (u32 entry = 1; entry <= kEntries; entry++)
        entries.push_back(entry < kFirstText ? pictures : text);
    const auto set = [&entries](u32 entry, const Bytes &content) { entries[entry - 1] = content; };
    set(1, writeGaugePictures());
    set(3, writeCaptionPictures());
    return writeArchive(entries);
}

const SampleFile battleMenu(6, writeBattleMenu);

} // namespace
