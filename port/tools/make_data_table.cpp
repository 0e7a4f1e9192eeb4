// Writes the file that tells the program where in the player's own game programs each of its tables lies:
//
//     port/tools/list_disc_tables PROGRAM | make_data_table LAYOUT DATA PROGRAM.dat
//
// DATA is the disc's image or the folder with its data. A line of the layout says which bytes go into a table, or
// behind its start:
//
//     gRandMag01 image 0x00234560 8
//     gRandMag01+4 menu 0x00001230 4
//
// image is the boot program by console addresses, menu the menu program by places in its file.
#include "core/fnv_hash.h"
#include "setup/install/disc_programs.h"
#include "setup/install/progress.h"

#include <filesystem>
#include <fstream>
#include <iostream>
#include <map>
#include <sstream>
#include <stdexcept>
#include <vector>

namespace {

// Where a table starts in the program and how many bytes it has.
struct Table {
    u32 address;
    u32 size;
};

std::map<std::string, Table> readTables(std::istream &list)
{
    std::map<std::string, Table> tables;
    Table table;
    // Address and size are both read as hexadecimal, with or without 0x, so a size of 10 means 16
    // bytes.
    for (std::string name; list >> std::hex >> table.address >> table.size >> name;)
        if (!tables.emplace(name, table).second)
            throw std::runtime_error("the program has two tables called " + name);
    return tables;
}

PortDataTableRow readRow(const std::string &line, const std::map<std::string, Table> &tables)
{
    std::istringstream words(line);
    std::string place, source, offset, length;
    if (!(words >> place >> source >> offset >> length) || (source != "image" && source != "menu"))
        throw std::runtime_error("not understood: " + line);

    const std::size_t plus = place.find('+');
    // For gRandMag01+4 the start is 4 and the name looked up is gRandMag01. Without a plus the
    // start is 0 and the whole word is the name. Base 0 reads 0x10 as 16 and 10 as ten.
    const u32 start = plus == place.npos ? 0 : static_cast<u32>(std::stoul(place.substr(plus + 1), nullptr, 0));
    const auto table = tables.find(place.substr(0, plus));
    if (table == tables.end())
        throw std::runtime_error("the program has no such table: " + line);

    PortDataTableRow row;
    row.destination = table->second.address + start;
    row.source = source == "image" ? PortDataTableRow::kImage : PortDataTableRow::kMenu;
    row.offset = static_cast<u32>(std::stoul(offset, nullptr, 0));
    // The layout gives console addresses for the image, and the row needs the place within it.
    // Menu offsets are such places already.
    if (row.source == PortDataTableRow::kImage)
        row.offset -= GamePrograms::kFirstAddress;
    row.length = static_cast<u32>(std::stoul(length, nullptr, 0));
    // Added in 64 bits, so that a huge length can't wrap round and pass. In a table of 8 bytes,
    // start 4 with length 4 just fits, and length 5 is refused.
    if (u64{start} + row.length > table->second.size)
        throw std::runtime_error("longer than the table: " + line);
    return row;
}

std::vector<PortDataTableRow> readLayout(const char *path, const std::map<std::string, Table> &tables)
{
    std::ifstream layout(path);
    if (!layout)
        throw std::runtime_error("cannot be read");
    std::vector<PortDataTableRow> rows;
    // Empty lines and those starting with # are passed over. The rows keep the layout's order, on
    // which the hash depends.
    for (std::string line; std::getline(layout, line);)
        if (!line.empty() && line[0] != '#')
            rows.push_back(readRow(line, tables));
    return rows;
}

// Takes a folder as it is, and anything else for a disc image.
GamePrograms readPrograms(const char *data)
{
    if (!std::filesystem::is_directory(data)) {
        Iso image(data);
        return DiscPrograms_Read(image);
    }
    GamePrograms programs;
    std::string path;
    // A null result means that the programs were loaded; otherwise it is the text of the problem.
    if (const char *problem = programs.load(data, &path))
        throw std::runtime_error(problem + (": " + path));
    return programs;
}

u64 hashOf(const char *data, const std::vector<PortDataTableRow> &rows)
{
    const GamePrograms programs = readPrograms(data);
    u64 hash = kFnvStart;
    for (const PortDataTableRow &row : rows) {
        std::string_view bytes;
        if (!DataTable_Select(programs, row, &bytes))
            throw std::runtime_error("a table lies outside its program");
        // Each row's hash starts from the one before, so the same rows in another order give
        // another result. The setup goes through the rows in the same way.
        hash = FnvHash_Of(bytes, hash);
    }
    return hash;
}

// Writes the head and then the rows just as they lie in memory, with nothing between them. The
// setup copies them back into the same types and accepts only a file of exactly this length.
void write(const char *path, const std::vector<PortDataTableRow> &rows, u64 hash)
{
    DataTableHead head = {{}, static_cast<u32>(rows.size()), hash};
    std::copy(std::begin(kDataTableMagic), std::end(kDataTableMagic), head.magic);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char *>(&head), sizeof(head));
    file.write(reinterpret_cast<const char *>(rows.data()),
               static_cast<std::streamsize>(rows.size() * sizeof(rows[0])));
    // Bytes may still wait in the buffer, so success is known only after the flush. A failed write
    // above shows here too, as the stream stays failed.
    if (!file.flush())
        throw std::runtime_error("the table cannot be written");
}

} // namespace

int main(int argc, char **argv)
{
    if (argc != 4) {
        std::cerr << "usage: list_disc_tables PROGRAM | make_data_table LAYOUT DATA PROGRAM.dat\n";
        return 1;
    }
    try {
        // The tables come from standard input and must be complete before the layout is read, as
        // each row looks up its table.
        const auto rows = readLayout(argv[1], readTables(std::cin));
        // The hash is worked out before write() opens the file, so a failure up to there leaves an
        // earlier output as it was.
        write(argv[3], rows, hashOf(argv[2], rows));
    } catch (const std::exception &error) {
        std::cerr << "make_data_table: " << argv[1] << ": " << error.what() << '\n';
        return 1;
    } catch (const Stop &reason) {
        // Stop comes from the setup's code for reading discs, so it is reported with the name of
        // DATA.
        std::cerr << "make_data_table: " << argv[2] << ": " << reason.text << '\n';
        return 1;
    }
    return 0;
}
