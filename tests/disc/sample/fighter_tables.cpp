// The tables of fighters and items: as many rows as the game reads, with little in them yet.
#include "menus/roster.h"
#include "tests/disc/archive.h"
#include "tests/disc/sample.h"

namespace {

constexpr i32 kFighters = 250;
constexpr i32 kItems = 350;
constexpr u32 kOwnedFromStart = 2;

Bytes writeFighters()
{
    ChrTblEntry fighter{};
    fighter.costumes = 1;
    fighter.experience[6] = 1; // model file
    Bytes table;
    for (i32 i = 0; i < kFighters; i++)
        table.put(fighter);
    return table;
}

Bytes writeItems()
{
    Bytes table;
    for (i32 i = 0; i < kItems; i++) {
        ItemTblEntry item{};
        item.classes = i % 10 ? 0 : kOwnedFromStart;
        table.put(item);
    }
    return table;
}

const SampleFile fighterTables(4, [] { return writeArchive({writeFighters(), writeItems()}); });

} // namespace
