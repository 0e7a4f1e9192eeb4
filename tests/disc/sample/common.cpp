// The files that stay loaded from the boot on.
#include "tests/disc/archive.h"
#include "tests/disc/font.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

namespace {

Bytes writeBootFile()
{
    return writeArchive({
        writeFont(17),
        writeFont(15, true),
        {},
        {},
        {},
        {},
        {},
        TextureSet().addEmpty().write(), // icons of controller buttons
        writeText(u"Connect controller 1."),
        writeText(u"Connect controller 2."),
        writeText(u"Connect both controllers."),
    });
}

// Battles, effects and the tables of fighters and items have nothing in them yet.
Bytes writeEmptyPack()
{
    return writeArchive(std::vector<Bytes>(16));
}

const SampleFile bootFile(5, writeBootFile);
const SampleFile battlePack(2, writeEmptyPack);
const SampleFile effectPack(3, writeEmptyPack);
const SampleFile fighterTables(4, writeEmptyPack);
const SampleFile commonSounds(331, writeEmptyPack);
const SampleFile menuSounds(332, writeEmptyPack);
const SampleFile titleArchive(450, writeEmptyPack);

} // namespace
