/*
 * Brings the process from its loaded image to the point where the game's tables are filled and its
 * memory is reserved. Port_MapMemory runs the steps in order and notes them in gPortStage, which
 * the crash report prints. The tables come from a .dat file beside the program, whose rows say
 * which bytes of the player's two programs go to which address. A step that fails ends the process
 * through fail or Port_Exit, so later steps can rely on earlier ones.
 */
#include "core/start/start.h"

#include "core/files/build_identity.h"
#include "core/files/profile.h"
#include "core/fnv_hash.h"
#include "core/memory_map.h"
#include "core/start/exit.h"
#include "core/start/game_programs.h"
#include "platform/file.h"
#include "platform/message_box.h"
#include "platform/process.h"

#include <cstdio>
#include <cstdlib>
#include <cstring>
#include <filesystem>

const char *gPortStage = "starting";

// The linker's marks.
extern "C" const char __executable_start[];
// Only the addresses of these two count: they bound the region that rows may write to.
extern "C" const char gDiscTablesStart[], gDiscTablesEnd[];

namespace {

constexpr u64 kImageBase = 0x20000000;
constexpr i32 kMaxProgramPath = 1023;

[[noreturn]] void fail(const char *reason, const char *path)
{
    Port_GiveUp("The game's data comes from your own disc image; run the setup (Klexane-setup) to unpack it.", "%s%s%s",
                reason, *path ? ": " : "", path);
}

void checkImageBase()
{
    if (reinterpret_cast<u64>(__executable_start) == kImageBase)
        return;
    const char *message =
        "Klexane was loaded at a different address than the one it needs (0x20000000) and cannot run.\n"
        "If \"Force randomization for images (Mandatory ASLR)\" is switched on in Windows Security > App & browser "
        "control > Exploit protection, switch it off for this program.\n";
    // The message box is for a process whose standard error can't be written to.
    if (std::fputs(message, stderr) < 0)
        MessageBox_Show("Klexane", message);
    Port_Exit(kExitWrongAddress);
}

// A program started from elsewhere, by a desktop for example, works in its own folder when its data lies there.
void findWorkingFolder(const std::string &programPath)
{
    // A data folder that was named, or one already in reach, takes precedence over the program's
    // own.
    if (std::getenv("KLW_DATA") || File_Exists("gamedata/disc/SLUS_582.13"))
        return;
    const std::string folder = programPath.substr(0, programPath.find_last_of("/\\"));
    std::error_code error;
    if (File_Exists((folder + "/gamedata/disc/SLUS_582.13").c_str()))
        std::filesystem::current_path(folder, error);
}

// Both game.exe and game lead to game.dat.
std::string dataTablePath(std::string programPath)
{
    if (programPath.ends_with(".exe") || programPath.ends_with(".EXE"))
        programPath.resize(programPath.size() - 4);
    return programPath + ".dat";
}

std::string readDataTable(const std::string &path, DataTableHead *head)
{
    auto table = File_ReadWhole(path.c_str());
    if (!table)
        fail("this program needs the file that came with it", path.c_str());
    if (table->size() >= sizeof(*head))
        std::memcpy(head, table->data(), sizeof(*head));
    // The size is tested first, as head is only filled when the file is long enough. Head and rows
    // take 16 bytes each, so 3 rows need at least 64.
    if (table->size() < sizeof(*head) || std::memcmp(head->magic, kDataTableMagic, sizeof(kDataTableMagic)) ||
        table->size() < sizeof(*head) + u64{head->rows} * sizeof(PortDataTableRow))
        fail("damaged file", path.c_str());
    return std::move(*table);
}

bool isInDiscTables(const PortDataTableRow &row)
{
    return row.destination >= reinterpret_cast<u64>(gDiscTablesStart) &&
           u64{row.destination} + row.length <= reinterpret_cast<u64>(gDiscTablesEnd);
}

u64 copyRows(const GamePrograms &programs, const std::string &table, u32 count)
{
    u64 hash = kFnvStart;
    for (u32 i = 0; i < count; i++) {
        PortDataTableRow row;
        std::memcpy(&row, table.data() + sizeof(DataTableHead) + u64{i} * sizeof(row), sizeof(row));
        std::string_view bytes;
        // Both ends of the copy are checked before it, since the destination is used as a plain
        // address.
        if (!DataTable_Select(programs, row, &bytes) || !isInDiscTables(row))
            fail("damaged file (list of the game's data)", "");
        std::memcpy(reinterpret_cast<void *>(u64{row.destination}), bytes.data(), bytes.size());
        // Each row continues from the hash so far, so the result depends on the rows' order as
        // well as their bytes.
        hash = FnvHash_Of(bytes, hash);
    }
    return hash;
}

void fillDiscTables(const std::string &programPath)
{
    DataTableHead head;
    const std::string table = readDataTable(dataTablePath(programPath), &head);
    GamePrograms programs;
    std::string path;
    if (const char *reason = programs.load(std::getenv("KLW_DATA"), &path))
        fail(reason, path.c_str());
    if (copyRows(programs, table, head.rows) == head.hash)
        return;
    // The tables are already filled here. A differing hash ends the start unless the build
    // identity check returns 1, in which case the copied bytes are kept.
    if (Port_BuildIdentity(nullptr) != 1)
        fail(Port_BuildIdentitySummary(), "");
    std::fputs("klx: release table checksum differs; verified KLX W93 Rev2 base programs, reusing installed data\n",
               stderr);
}

} // namespace

void Port_MapMemory()
{
    // Comes first because the rows hold fixed addresses, which are right only when the program
    // lies at its expected base.
    checkImageBase();
    gPortStage = "reading the game's programs from gamedata";
    char programPath[kMaxProgramPath];
    if (!Process_ProgramPath(programPath, sizeof(programPath)))
        fail("this program needs the file that came with it", "");
    // May change the working folder, so it precedes the steps that look for the game's data.
    findWorkingFolder(programPath);
    Port_GameProfileInit();
    fillDiscTables(programPath);

    gPortStage = "reserving the game's memory";
    Port_ReserveMemory();
    gPortStage = "memory ready, before the program's main";
}
