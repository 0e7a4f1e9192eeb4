// The main menu's texts for the modes that only the port has.
#include "core/files/profile.h"
#include "menus/main_menu/main_menu.h"
#include "menus/main_menu/parts.h"
#include "menus/port_texts.h"
#include "menus/text_box.h"
#include "sys/heap.h"
#include "sys/memory.h"

#include <string>
#include <vector>

namespace {

constexpr const char *kOnlineDescriptions[kGuides] = {
    "Fight with faraway friends\nand other players.",
    "Compete with players\nfrom faraway places!",
    "My family and a friend's\nfamily can compete!",
    "Compete with players\nfrom around the world.\nAmazing!",
};

} // namespace

// The copy is the line count, an offset for each line, one more for the end, then the texts. The
// caller owns a copy but not the table itself, and tells them apart by comparing pointers.
const TextTable *MainMenu_BuildMessages(const TextTable *table)
{
    // Tables too short to hold all four online lines, 32 to 35, are returned unchanged.
    constexpr u32 kFewest = kOnlineMessages + kGuides, kMost = 256;
    const u32 count = Mem_ReadU32(table);
    if (!Port_GameProfileEnglish() || count < kFewest || count > kMost)
        return table;

    std::vector<u32> head = {count};
    std::u16string texts;
    for (i32 line = 0; line < static_cast<i32>(count); line++) {
        // Offsets are in bytes from the table's start. With 40 lines the head is 42 words, so the
        // first text begins at 168.
        head.push_back(static_cast<u32>(4 * (count + 2) + 2 * texts.size()));
        const i32 guide = line - kOnlineMessages;
        if (0 <= guide && guide < kGuides)
            texts += PortText_Translate(kOnlineDescriptions[guide]);
        else
            texts += TextTable_GetLine(table, line);
        // Adds one zero after an odd length and two after an even one, so each text is also
        // terminated.
        texts.append(2 - texts.size() % 2, 0); // each begins at a multiple of four bytes
    }
    head.push_back(static_cast<u32>(4 * (count + 2) + 2 * texts.size())); // the end
    const u32 headSize = static_cast<u32>(4 * head.size()), textSize = static_cast<u32>(2 * texts.size());
    auto *copy = static_cast<u8 *>(Heap_Alloc(static_cast<i32>(headSize + textSize), 32, 0, kHeapAnyRegion));
    // Without memory the menu falls back to the table's own texts.
    if (!copy)
        return table;
    std::memcpy(copy, head.data(), headSize);
    std::memcpy(copy + headSize, texts.data(), textSize);
    return reinterpret_cast<const TextTable *>(copy);
}

const char16_t *MainMenu_GetTagText()
{
    return PortText_Wrap("Build two teams for simultaneous battles with players and CPU fighters.");
}
