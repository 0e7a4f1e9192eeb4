// What the first run shows: the dialogue around the memory card, and six logos.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/card_messages.h"
#include "tests/disc/dialog.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

namespace {

Bytes writeLogos()
{
    // In the order in which they are shown.
    constexpr std::size_t kEntries[kLogoPictures] = {6, 7, 8, 3, 4, 5};
    std::vector<Bytes> entries(8);
    for (i32 i = 0; i < kLogoPictures; i++)
        entries[kEntries[i] - 1] = TextureSet().addScreen(drawLogo(i)).write();
    return pack(writeArchive(entries));
}

const SampleFile firstRun(474, [] {
    return writeArchive({{}, pack(writeArchive({writeDialogArchive(cardMessages())})), writeLogos()});
});

} // namespace
