/*
 * Makes a changed copy of the sample disc. Themes enter themselves in a shared map when they are
 * constructed, and DiscTheme::change runs the chosen ones in the order of their names on one
 * OtherDisc. That keeps in memory each file a theme asks for, so later themes see what earlier
 * ones did. OtherDisc::write then puts the result into a folder, where files that nobody touched
 * stay links to the sample.
 */
#include "tests/disc/other_disc.h"

#include "tests/disc/containers.h"

#include <algorithm>
#include <cstdio>
#include <fstream>
#include <stdexcept>

namespace fs = std::filesystem;

namespace {

// In the order of their names, since some change what others have changed.
std::map<std::string, const DiscTheme *> &themes()
{
    // Made on first use, so that themes which are static objects in other source files can enter
    // themselves whatever the order of initialization.
    static std::map<std::string, const DiscTheme *> themes;
    return themes;
}

u32 hash(std::string_view text)
{
    u32 hash = 0x811C9DC5;
    // This is 32-bit FNV-1a. The cast keeps letters above 127 from being extended with their sign.
    for (const char letter : text)
        hash = (hash ^ static_cast<u8>(letter)) * 0x01000193;
    return hash;
}

} // namespace

// A few changes are worth a look at their lines.
bool ThemeDraw::isWanted(const std::source_location &place, double value)
{
    constexpr i32 kFew = 20;
    // Changes are counted from 0 even if they are not wanted, so a change keeps its number when
    // the range gets narrower.
    const i32 number = count_++;
    const bool isWanted = range_.first <= number && number <= range_.last;
    if (isWanted && range_.last - range_.first < kFew)
        std::printf("change %d: %s:%u, %g\n", number, place.file_name(), place.line(), value);
    return isWanted;
}

Bytes &OtherDisc::file(const std::string &path)
{
    // Only the first request reads the sample. A file that the sample lacks becomes an empty
    // entry, and references stay valid when others are added to the map.
    const auto [entry, isNew] = files_.try_emplace(path);
    if (isNew && fs::exists(sample_ / path)) {
        entry->second.zeros(fs::file_size(sample_ / path));
        std::ifstream(sample_ / path, std::ios::binary)
            .read(reinterpret_cast<char *>(entry->second.data()), entry->second.size());
    }
    return entry->second;
}

Bytes &OtherDisc::file(i32 id)
{
    return file(containerPath(id));
}

u8 *OtherDisc::findEntry(i32 id, i32 entry)
{
    u8 *archive = file(id).data();
    if (!archive)
        throw std::runtime_error("the sample has no file " + std::to_string(id));
    // The number at this index is the entry's distance from the start of the archive, so entry
    // must be one that the archive has. The result points into the bytes that file() keeps.
    return archive + reinterpret_cast<const u32 *>(archive)[entry];
}

void OtherDisc::write(const fs::path &folder) const
{
    fs::create_directories(folder);
    // Existing files are not overwritten but make this throw, so the folder must not hold the disc
    // yet. Hard links also need both folders on the same volume.
    fs::copy(sample_, folder, fs::copy_options::recursive | fs::copy_options::create_hard_links);
    const auto write = [&folder](const std::string &path, const Bytes &content) {
        fs::create_directories((folder / path).parent_path());
        // Writing into the hard link would change the sample's own file, so the link has to go
        // first.
        fs::remove(folder / path); // the sample has it, too
        if (!content.size())
            return; // somebody only asked whether it is there
        std::ofstream file;
        file.exceptions(std::ios::failbit | std::ios::badbit);
        file.open(folder / path, std::ios::binary);
        file.write(reinterpret_cast<const char *>(content.data()), content.size());
    };
    for (const auto &[path, content] : files_)
        write(path, path.starts_with(kContainerFolder) ? Bytes(content).align(kSector) : content);
    // Links are made after the changed files are written, so that a lent file has the new content
    // of its original.
    for (const auto &[path, original] : lent_) {
        fs::remove(folder / path);
        if (fs::exists(folder / original))
            fs::create_hard_link(folder / original, folder / path);
    }
    // Comes last because it is made from the finished folder, and it replaces whatever a theme
    // made of this file.
    write(kContainerIndex, writeContainerIndex(folder, kEnglishCounts));
}

DiscTheme::DiscTheme(std::string_view name, Change change, Use use) : name_(name), change_(change), use_(use)
{
    themes()[name_] = this;
}

void DiscTheme::change(OtherDisc *disc, u32 seed, const std::vector<std::string> &names)
{
    std::map<std::string, ChangeRange> chosen;
    // All names are checked before the first theme runs. "attacks:10-20" gives the theme attacks
    // with its changes 10 to 20, both included; "attacks:10" throws.
    for (const std::string &name : names) {
        const std::size_t colon = name.find(':');
        ChangeRange range;
        if (colon != name.npos && std::sscanf(name.c_str() + colon, ":%d-%d", &range.first, &range.last) != 2)
            throw std::runtime_error(name + ": no range of changes");
        if (!themes().contains(name.substr(0, colon)))
            throw std::runtime_error(name + ": no such theme");
        chosen[name.substr(0, colon)] = range;
    }
    for (const auto &[name, theme] : themes()) {
        if (names.empty() ? theme->use_ != kDrawn : !chosen.contains(name))
            continue;
        // The name is part of the seed, so a theme starts from the same seed whether it runs alone
        // or among others. Without names, chosen is empty and the lookup adds the full range.
        ThemeDraw draw(seed ^ hash(name), chosen[name]);
        theme->change_(*disc, draw);
        std::printf("%s: %d changes\n", name.c_str(), draw.count());
    }
}
