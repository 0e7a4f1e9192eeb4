/*
 * Fits the data table that comes with the game to the player's disc. The file is read whole and
 * its head checked; then the bytes that its rows select from the programs are hashed, and the hash
 * is put into the head. The rows stay as they are. Problems with the table or its rows raise Stop
 * before the file is replaced.
 */
#include "setup/install/data_table.h"

#include "core/fnv_hash.h"
#include "platform/file.h"
#include "setup/install/progress.h"

#include <cstring>

namespace {

constexpr u32 kMostRows = 100'000;

DataTableHead readHead(const std::string &table)
{
    DataTableHead head;
    // The size is tested first, so that a short file isn't read past its end.
    if (table.size() < sizeof(head) || std::memcmp(table.data(), kDataTableMagic, sizeof(kDataTableMagic)))
        throw Stop{"Invalid native data table."};
    std::memcpy(&head, table.data(), sizeof(head));
    // The length must match exactly, which lets hashOf() read the rows without further checks.
    if (head.rows > kMostRows || table.size() != sizeof(head) + head.rows * sizeof(PortDataTableRow))
        throw Stop{"Invalid native data table length."};
    return head;
}

u64 hashOf(const std::string &table, u32 rows, const GamePrograms &programs)
{
    u64 hash = kFnvStart;
    for (u32 i = 0; i < rows; i++) {
        PortDataTableRow row;
        // Copied out, because the string's bytes needn't be aligned for a row.
        std::memcpy(&row, table.data() + sizeof(DataTableHead) + i * sizeof(row), sizeof(row));
        std::string_view bytes;
        if (!DataTable_Select(programs, row, &bytes))
            throw Stop{"Native data table exceeds the selected program."};
        hash = FnvHash_Of(bytes, hash);
    }
    return hash;
}

} // namespace

void step_tables(const std::string &root, const GamePrograms &programs)
{
    Progress_BeginStep("Native data tables");
    const std::string path = root + "Klexane.dat";
    std::optional<std::string> table = File_ReadWhole(path.c_str());
    if (!table)
        throw Stop{"The matching native data table is missing."};
    DataTableHead head = readHead(*table);
    // The old hash isn't looked at, so the step can be repeated, also with another disc.
    head.hash = hashOf(*table, head.rows, programs);
    std::memcpy(table->data(), &head, sizeof(head));
    if (!File_Replace(path.c_str(), *table))
        throw Stop{"Could not finalize the native data table."};
    Progress_Say("@ok Native table matches the selected disc profile");
}
