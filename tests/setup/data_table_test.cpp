#include "core/fnv_hash.h"
#include "setup/install/data_table.h"
#include "tests/run/folder.h"
#include "tests/setup/raised.h"

#include <gtest/gtest.h>

#include <cstring>

namespace {

std::string tableOf(const std::vector<PortDataTableRow> &rows)
{
    DataTableHead head = {{'K', 'L', 'W', 'D'}, static_cast<u32>(rows.size()), 1234};
    std::string table(reinterpret_cast<const char *>(&head), sizeof(head));
    return table.append(reinterpret_cast<const char *>(rows.data()), rows.size() * sizeof(rows[0]));
}

TEST(SetupTable, TheChecksumIsThatOfTheDiscsBytes)
{
    const TestFolder folder;
    const std::string root = folder.path() / "";
    const GamePrograms programs = {std::string("\0ab", 3), "menu"};
    const std::vector<PortDataTableRow> rows = {{7, PortDataTableRow::kImage, 1, 2}, // to its end
                                                {9, PortDataTableRow::kMenu, 0, 3},
                                                {9, PortDataTableRow::kMenu, 4, 0}};
    folder.write("Klexane.dat", tableOf(rows));
    EXPECT_EQ(reasonOf([&] { step_tables(root, programs); }), "");
    std::string expected = tableOf(rows);
    const u64 hash = FnvHash_Of("abmen");
    std::memcpy(expected.data() + offsetof(DataTableHead, hash), &hash, sizeof(hash));
    EXPECT_EQ(folder.read("Klexane.dat"), expected);
}

TEST(SetupTable, DamagedOnesStayAsTheyAre)
{
    const std::string missing = "The matching native data table is missing.", invalid = "Invalid native data table.",
                      length = "Invalid native data table length.",
                      outside = "Native data table exceeds the selected program.";
    const std::string row = tableOf({{0, PortDataTableRow::kMenu, 1, 3}});
    const std::vector<PortDataTableRow> many(100'001);
    const struct {
        const char *name;
        std::string table, reason;
    } cases[] = {
        {"15 bytes", row.substr(0, 15), invalid},
        {"another magic", "KLWd" + row.substr(4), invalid},
        {"a byte more", row + "x", length},
        {"a byte less", row.substr(0, row.size() - 1), length},
        {"too many rows", tableOf(many), length},
        {"past the end", tableOf({{0, PortDataTableRow::kMenu, 2, 3}}), outside},
        {"far past the end", tableOf({{0, PortDataTableRow::kMenu, 0xFFFFFFFF, 2}}), outside},
        {"no such program", tableOf({{0, 2, 0, 0}}), outside},
    };
    const TestFolder folder;
    const std::string root = folder.path() / "";
    const GamePrograms programs = {"", "menu"};
    EXPECT_EQ(reasonOf([&] { step_tables(root, programs); }), missing);
    for (const auto &c : cases) {
        folder.write("Klexane.dat", c.table);
        EXPECT_EQ(reasonOf([&] { step_tables(root, programs); }), c.reason) << c.name;
        EXPECT_EQ(folder.read("Klexane.dat"), c.table) << c.name;
    }
}

} // namespace
