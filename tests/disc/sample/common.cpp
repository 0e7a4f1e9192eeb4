// The files that stay loaded from the boot on.
#include "tests/disc/archive.h"
#include "tests/disc/font.h"
#include "tests/disc/pad_icons.h"
#include "tests/disc/sample.h"

namespace {

Bytes writeBootFile()
{
    return writeArchive({
        writeFont(20),
        writeFont(17, true),
        {},
        {},
        {},
        {},
        {},
        writePadIcons(),
        writeText(u"Connect controller 1."),
        writeText(u"Connect controller 2."),
        writeText(u"Connect both controllers."),
    });
}

// Battles and effects have nothing in them yet.
Bytes writeEmptyPack()
{
    return writeArchive(std::vector<Bytes>(16));
}

const SampleTable tags("gFontTags", writeTagTable);
const SampleTable tagNames("gFontTagNames", writeTagNames);
const SampleTable colourKeyword("gFontColorKeyword", writeColourKeyword);
const SampleTable iconEntries("gFontIconEntries", writeIconEntries);
const SampleTable iconSequences("gFontIconSeqs", writeIconSequences);
const SampleTable iconDefinitions("gFontIconDefs", writeIconDefinitions);

const SampleFile bootFile(5, writeBootFile);
const SampleFile battlePack(2, writeEmptyPack);
const SampleFile effectPack(3, writeEmptyPack);

} // namespace
