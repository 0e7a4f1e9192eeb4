/*
 * Gives each test a folder with the sample data, settings without opening screens and a way to run
 * the game on them. A test finds a file with keyOf(), reads it, has changeWords() build a changed
 * copy in memory, writes that back to the folder and calls start(). Only the folder's copy
 * differs, so tests don't disturb each other.
 */
#include "tests/run/changed_files.h"

#include "sys/files/file.h"
#include "sys/memory.h"
#include "tests/disc/archive.h"
#include "tests/disc/byte_pairs.h"
#include "text/archives/menu_archive.h"

ChangedFiles::ChangedFiles()
{
    folder.write("settings", "skip_logos=1\nskip_intro=1\nskip_copyright=1\n");
    folder.link(kSampleData, "gamedata");
}

ProgramRun ChangedFiles::start(std::map<std::string, std::string> environment, const std::string &until) const
{
    // insert() leaves keys that are already there, so what a test passes wins over these defaults.
    environment.insert({{"KLW_DATA", folder / "gamedata"},
                        {"KLW_SAVES", folder / "saves"},
                        {"KLW_SETTINGS", folder / "settings"},
                        {"KLW_GS", "none"},
                        {"KLW_NOSOUND", "1"}});
    return runProgram({.program = kGame, .environment = environment, .folder = folder.path(), .until = until});
}

std::string keyOf(i32 file)
{
    const DiscPlace place = File_GetPlace(file);
    char key[32];
    // Partition 1 and index 4 give "zuq4us1/00004.bin".
    std::snprintf(key, sizeof key, "zuq4us%d/%05d.bin", place.partition, place.index);
    return key;
}

std::string changeWords(const std::string &file, i32 member, const std::vector<FileWord> &words)
{
    const MlView whole = {reinterpret_cast<const u8 *>(file.data()), file.size()};
    std::vector<Bytes> members;
    for (i32 i = 1; i <= ml_table_count(whole); i++)
        members.push_back(Bytes().add(ml_part(whole, i).data, ml_part(whole, i).size));
    const auto unpacked = MenuArchive_Unpack(ml_part(whole, member));
    Bytes pack = member ? Bytes().add(unpacked->data(), unpacked->size()) : Bytes().add(whole.data, whole.size);
    // Word 0 of a pack is skipped as a base, so entry 0 counts from the pack's start. Entry 3 has
    // its offset at byte 12: {0, 12, x} moves that entry, while {3, 0, x} writes into it. Words
    // are applied in order, so a moved entry also moves the words after it.
    for (const FileWord &word : words)
        pack.set((word.entry ? Mem_ReadU32(pack.data() + 4 * word.entry) : 0) + word.byte, word.value);
    if (member) {
        // Members count from 1, the vector from 0. The whole archive is built anew, since the
        // changed member may have another size.
        members[static_cast<u32>(member - 1)] = packAsItIs(pack);
        pack = writeArchive(members);
    }
    return {reinterpret_cast<const char *>(pack.data()), pack.size()};
}
