// The items of the sample: what fighters wear, eat and follow.
#include "menus/roster.h"
#include "tests/disc/archive.h"
#include "tests/disc/sample/roster.h"

#include <algorithm>
#include <iterator>
#include <string>

namespace {

// Builds three tables about the sample's items, with a line or record for each of 350 rows: names,
// texts, and the values that go with them. A row is first looked up among the few that are
// described by hand in kItem. What isn't there falls back to two ranges of attack and defence
// bonuses, and after those to plain filler. The names and the values make this choice separately
// but in the same order, and must go on doing so, or a name would promise other stats than its
// record holds. The row number alone ties the tables together.
constexpr i32 kItems = 350;

// Of an item's class word.
constexpr u32 kOwned = 0x02, kFitsAll = 0x18, kSold = 0x20, kListed = 0x40;
// 0x18, 0x20 and 0x40 give 0x78; a row that adds kOwned, such as the Woollen Gloves, ends up with
// 0x7A.
constexpr u32 kOfferedToAll = kFitsAll | kSold | kListed;

struct Item {
    i32 row;
    std::u16string_view name;
    std::u16string_view text;
    u8 kind, cost;
    i16 stats[4];
    u32 price;
    // Bits on top of kOfferedToAll. Rows of kItem that leave this out get 0.
    u32 classes = 0;
};

constexpr Item kItem[] = {
    {0, u"Woollen Gloves", u"Blows land a little harder.", 0, 1, {5, 0, 0, 0}, 0, kOwned},
    {1, u"Oilskin Jacket", u"Keeps out rain and fists.", 0, 1, {0, 5, 0, 0}, 0, kOwned},
    {2, u"Brass Lamp", u"Ki shots burn brighter.", 0, 1, {0, 0, 5, 0}, 200},
    {3, u"Ship's Biscuit", u"Nobody knows how old it is.", 0, 1, {0, 0, 0, 5}, 200},
    {4, u"Iron Gloves", u"Heavy, but they hit like a door.", 0, 2, {10, -5, 0, 0}, 500},
    {5, u"Diving Suit", u"Hard to hurt, hard to hurry.", 0, 2, {0, 10, -5, 0}, 500},
    {6, u"Lighthouse Lens", u"Bundles every ray of light.", 0, 3, {0, 0, 15, 0}, 2000},
    {7, u"Captain's Hat", u"A little better at everything.", 0, 3, {5, 5, 5, 5}, 4000},
    {8, u"Small Rucksack", u"Room for more things.", 1, 0, {0, 0, 0, 0}, 0, kOwned},
    {9, u"Large Rucksack", u"Room for many more things.", 1, 1, {5, 0, 0, 0}, 800},
    {10, u"Herring Roll", u"A fighter's breakfast.", 1, 1, {0, 5, 0, 0}, 100},
    {11, u"Pea Soup", u"Warms from inside.", 1, 1, {0, 0, 5, 0}, 100},
    {12, u"Ginger Tea", u"Wakes the ki.", 1, 1, {0, 0, 0, 5}, 100},
    {13, u"Plum Cake", u"Two pieces, or none.", 1, 2, {5, 5, 0, 0}, 1000},
    {14, u"Sea Chest", u"Where all the rest is kept.", 1, 2, {0, 0, 5, 5}, 3000},
    {135, u"Calm Temper", u"Waits for the right moment.", 2, 0, {}, 0, kOwned},
    {136, u"Hot Temper", u"Attacks, then thinks.", 2, 0, {}, 300},
    {137, u"Patience", u"Guards first.", 2, 0, {}, 300},
    {138, u"Wanderlust", u"Never stands still.", 2, 0, {}, 300},
    {139, u"Long Sight", u"Fights from afar.", 2, 0, {}, 300},
    {140, u"Close Friend", u"Stays near his opponent.", 2, 0, {}, 300},
    {141, u"Showmanship", u"Likes grand techniques.", 2, 0, {}, 600},
};

// What the Sim gives out: more attack, then more defence.
constexpr i32 kFirstAttack = 195, kFirstDefence = 271, kSteps = 76;

// Gives null for a row that kItem doesn't describe, which callers take as the sign to use their
// fallback. Rows there may have gaps, as between 14 and 135, so a row number is no index into
// kItem.
const Item *find(i32 row)
{
    const Item *item = std::ranges::find(kItem, row, &Item::row);
    return item == std::end(kItem) ? nullptr : item;
}

bool isBetween(i32 row, i32 first)
{
    // The end is exclusive: attack covers 195 to 270, and 271 already belongs to defence.
    return first <= row && row < first + kSteps;
}

std::u16string number(i32 value)
{
    const std::string digits = std::to_string(value);
    return {digits.begin(), digits.end()};
}

// Row 200 becomes "Attack +5", row 280 "Defence +9", and row 15, which nothing describes, "Lucky
// Find 16", as those count from 1.
std::u16string nameOf(i32 row)
{
    if (const Item *item = find(row))
        return std::u16string(item->name);
    if (isBetween(row, kFirstAttack))
        return u"Attack +" + number(row - kFirstAttack);
    if (isBetween(row, kFirstDefence))
        return u"Defence +" + number(row - kFirstDefence);
    return u"Lucky Find " + number(row + 1);
}

Bytes writeLines(const std::vector<std::u16string> &lines)
{
    return writeTextTable({lines.begin(), lines.end()});
}

} // namespace

Bytes writeItemNames()
{
    std::vector<std::u16string> lines;
    for (i32 row = 0; row < kItems; row++)
        lines.push_back(nameOf(row));
    lines.push_back(u"?????"); // of one that the player hasn't seen
    return writeLines(lines);
}

Bytes writeItemTexts()
{
    std::vector<std::u16string> lines;
    for (i32 row = 0; row < kItems; row++) {
        const Item *item = find(row);
        lines.push_back(item ? std::u16string(item->text) : u"Won far from home.");
    }
    return writeLines(lines);
}

Bytes writeItemTable()
{
    Bytes table;
    for (i32 row = 0; row < kItems; row++) {
        ItemTblEntry entry{};
        // The remainder keeps the number within a byte: row 249 stays 249, row 250 starts again at
        // 0.
        entry.group = static_cast<u8>(row % 250);
        // This kind counts for rows without a description, such as 142; a described row replaces
        // it below.
        entry.kind = 135 <= row && row < 195 ? ItemTblEntry::kAi : 0;
        entry.classes = kFitsAll;
        if (const Item *item = find(row)) {
            entry.kind = item->kind;
            entry.picture = static_cast<u8>(row % 4);
            entry.cost = item->cost;
            entry.price = item->price;
            entry.classes = kOfferedToAll | item->classes;
            std::ranges::copy(item->stats, entry.stats);
        } else if (isBetween(row, kFirstAttack)) {
            // The entry began as zeros, so the other three stats stay 0. Row 200 gets 5 here, the
            // number in its name.
            entry.stats[0] = static_cast<i16>(row - kFirstAttack);
        } else if (isBetween(row, kFirstDefence)) {
            entry.stats[1] = static_cast<i16>(row - kFirstDefence);
        }
        table.put(entry);
    }
    return table;
}
