// The selection screens: so far the names of the stages, and the list of what stands in the menus' pictures.
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "tests/disc/lettering.h"
#include "tests/disc/menu_art.h"
#include "tests/disc/sample.h"
#include "tests/disc/texture.h"

#include <span>
#include <string>

namespace {

constexpr std::u16string_view kStageNames[] = {u"Harbour Mole", u"Tall Dunes", u"Mill Town", u"Misty Pier"};

Bytes writeStageNames()
{
    constexpr LetteringStyle kStyle = {26, {244, 239, 137}, {210, 104, 75}, {44, 21, 27}};
    constexpr float kRow = 64, kFoot = 44;
    Canvas sheet(512, 256);
    float y = kFoot;
    for (const std::u16string_view name : kStageNames) {
        drawLettering(&sheet, (512 - letteringWidth(name, kStyle)) / 2, y, name, kStyle);
        y += kRow;
    }
    return TextureSet().add(writeMenuTexture(sheet)).write();
}

Bytes writeSelection()
{
    std::vector<Bytes> entries(6);
    entries[5] = writeStageNames();
    return writeArchive({{}, pack(writeArchive(entries))});
}

Bytes listNames()
{
    Bytes list;
    const auto add = [&list](const std::string &kind, std::span<const std::u16string_view> names) {
        for (std::size_t row = 0; row < names.size(); row++) {
            for (const char letter : kind + "\t" + std::to_string(row) + "\t")
                list.put(letter);
            for (const char16_t letter : names[row])
                list.put(static_cast<char>(letter));
            list.put('\n');
        }
    };
    add("stage", kStageNames);
    add("menu", kMenuName);
    return list;
}

const SampleFile selection(449, writeSelection);
const SampleFile names("names.txt", listNames);

} // namespace
