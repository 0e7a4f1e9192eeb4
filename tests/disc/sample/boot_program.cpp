// The disc's two programs: the boot program is a console program file that holds the game's tables.
#include "core/real.h"
#include "tests/disc/sample.h"

#include <fstream>
#include <iomanip>
#include <map>
#include <sstream>
#include <stdexcept>

namespace {

// Turns the lines of tables.txt, and the tables that other sources register as SampleTable, into
// one block of memory wrapped as an ELF file with a single section. The layout text is made from
// the same list of tables and gives the address and size of each one. Memory and layout agree only
// while both walk readTables in the same order and round sizes up to 16 bytes.
constexpr u32 kFirstAddress = 0x00100000;
constexpr u32 kElfHeadSize = 52;
constexpr u32 kSectionHeadSize = 40;

struct Table {
    std::string name;
    Bytes bytes;
};

template <class T>
void putNumber(const std::string &word, Bytes *bytes)
{
    // Base 0 lets a word be decimal, 0x hexadecimal or octal with a leading 0. The cast wraps, so
    // -1 as u8 becomes 255.
    bytes->put(static_cast<T>(std::stoll(word, nullptr, 0)));
}

void putReal(const std::string &word, Bytes *bytes)
{
    const long double value = std::stold(word);
    // The literal operator gets the magnitude only, so the sign is put in afterwards by flipping
    // bit 31.
    const Real size = operator""_r(value < 0 ? -value : value);
    bytes->put(value < 0 ? size.bits() ^ 0x80000000 : size.bits());
}

void putWide(const std::string &word, Bytes *bytes)
{
    // The step through u8 keeps letters above 0x7F from being sign-extended to 0xFFxx.
    for (const char letter : word)
        bytes->put(static_cast<u16>(static_cast<u8>(letter)));
    bytes->put(u16{0});
}

const std::map<std::string, void (*)(const std::string &word, Bytes *bytes)> kTypes = {
    {"u8", putNumber<u8>},
    {"i8", putNumber<i8>},
    {"u16", putNumber<u16>},
    {"i16", putNumber<i16>},
    {"u32", putNumber<u32>},
    {"i32", putNumber<i32>},
    {"real", putReal},
    {"text", [](const std::string &word, Bytes *bytes) { bytes->text(word); }},
    {"wide", putWide},
    {"skip", [](const std::string &word, Bytes *bytes) { bytes->zeros(std::stoul(word, nullptr, 0)); }},
};

Table readTable(const std::string &line)
{
    std::istringstream words(line);
    Table table;
    words >> table.name;
    auto type = kTypes.end();
    for (std::string word; words >> std::quoted(word);) {
        // A type holds for all values after it until the next type name, as in "name u8 1 2 u16
        // 3". Quotes are gone by the time of the lookup, so a text that equals a type name is
        // taken as the type.
        if (const auto next = kTypes.find(word); next != kTypes.end())
            type = next;
        else if (type != kTypes.end())
            type->second(word, &table.bytes);
        else
            throw std::runtime_error("tables.txt: " + table.name + ": a value without a type");
    }
    return table;
}

std::vector<Table> readTables()
{
    std::ifstream file(SAMPLE_SOURCES "/tables.txt");
    std::vector<Table> tables;
    for (std::string line; std::getline(file, line);)
        if (!line.empty() && line[0] != '#')
            tables.push_back(readTable(line));
    for (const SampleTable *table = SampleTable::last(); table; table = table->next())
        tables.push_back({table->name(), table->write()});
    return tables;
}

// One after the other from the start of the program's memory.
Bytes programMemory()
{
    Bytes memory;
    for (const Table &table : readTables())
        memory.add(table.bytes).align(16);
    return memory.zeros(16);
}

Bytes plainText(std::string_view text)
{
    Bytes bytes;
    for (const char letter : text)
        bytes.put(letter);
    return bytes;
}

Bytes writeBootProgram()
{
    const Bytes memory = programMemory();
    Bytes file;
    file.text("\x7F"
              "ELF");
    file.zeros(kElfHeadSize - file.size());
    // Offset 32 says where the section heads begin, 46 how large one is, 48 how many there are.
    // The only one follows the ELF head directly, and the memory starts behind it at 52 + 40 = 92.
    file.set(32, kElfHeadSize).set(46, static_cast<u16>(kSectionHeadSize)).set(48, u16{1});
    constexpr u32 programBits = 1, writableAndLoaded = 3;
    file.u32s({0, programBits, writableAndLoaded, kFirstAddress, kElfHeadSize + kSectionHeadSize, memory.size()});
    file.zeros(kElfHeadSize + kSectionHeadSize - file.size());
    return file.add(memory);
}

// What an owner of a real disc has to add to it by hand: see port/tools/make_data_table.cpp.
Bytes writeLayout()
{
    std::string layout;
    u32 address = kFirstAddress;
    for (const Table &table : readTables()) {
        char place[64];
        std::snprintf(place, sizeof(place), " image 0x%08X %u\n", address, table.bytes.size());
        layout += table.name + place;
        // The same rounding as align(16) in programMemory: a table of 20 bytes at 0x00100000 puts
        // the next at 0x00100020.
        address += (table.bytes.size() + 15) / 16 * 16;
    }
    return plainText(layout);
}

const SampleFile bootProgram("disc/SLUS_582.13", writeBootProgram);
const SampleFile menuProgram("disc/BIN/QXRP.BIN", [] { return plainText("menu program"); });
const SampleFile unread("disc/DATA/ZUQ4US.DIR", [] { return Bytes().put(0xFFFFFFFF); });
const SampleFile layout("tables.txt", writeLayout);
const SampleFile language(".klx-language", [] { return plainText("en"); });

} // namespace
