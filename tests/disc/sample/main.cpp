// Writes the sample game data into a folder, or a disc that differs from it (tests/disc/other_disc.h):
//
//     sample_data FOLDER
//     random_data FOLDER SAMPLE SEED [THEME...]
#include "tests/disc/containers.h"
#include "tests/disc/other_disc.h"
#include "tests/disc/sample.h"

#include <cstdio>
#include <cstdlib>
#include <fstream>

namespace {

// Collects everything that the other sources register, then writes it out as sample data, or has a
// changed disc made from an existing sample. Constructors of static objects link themselves into
// two lists. These heads are null before any constructor runs, so the order in which sources are
// initialised doesn't matter for the links, but nothing may rely on the order of the lists.
const SampleFile *sFiles;
const SampleTable *sTables;

void write(const std::filesystem::path &path, const Bytes &content)
{
    std::ofstream file;
    // Set before opening, so that a path that can't be opened throws, too.
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    file.write(reinterpret_cast<const char *>(content.data()), content.size());
}

} // namespace

SampleFile::SampleFile(std::string path, Writer write) : path_(std::move(path)), write_(std::move(write)), next_(sFiles)
{
    sFiles = this;
}

// Numbered files are filled up to whole sectors; files given by path are written as they are.
SampleFile::SampleFile(i32 id, Writer write)
    : SampleFile(containerPath(id), [write = std::move(write)] { return write().align(kSector); })
{
}

// The empty writer marks this as a link to another file, which must have a writer itself.
SampleFile::SampleFile(i32 id, i32 original) : SampleFile(containerPath(id), Writer())
{
    original_ = containerPath(original);
}

SampleTable::SampleTable(const char *name, Writer write) : name_(name), write_(write), next_(sTables)
{
    sTables = this;
}

const SampleTable *SampleTable::last()
{
    return sTables;
}

void SampleFile::writeAll(const std::filesystem::path &folder)
{
    for (const SampleFile *sample = sFiles; sample; sample = sample->next_) {
        const auto path = folder / sample->path_;
        std::filesystem::create_directories(path.parent_path());
        if (sample->write_)
            write(path, sample->write_());
    }
    // Links need a second round, since an original may come later in the list than its copy.
    // Linking throws if the name already exists.
    for (const SampleFile *sample = sFiles; sample; sample = sample->next_) {
        if (!sample->write_)
            std::filesystem::create_hard_link(folder / sample->original_, folder / sample->path_);
    }
    // The index is made from the folder, so it comes after all the files.
    write(folder / kContainerIndex, writeContainerIndex(folder, kEnglishCounts));
}

int main(int argc, char **argv)
{
    if (argc == 2) {
        SampleFile::writeAll(argv[1]);
        return 0;
    }
    if (argc < 4) {
        std::fputs("usage: sample_data FOLDER, or random_data FOLDER SAMPLE SEED [THEME...]\n", stderr);
        return 1;
    }
    OtherDisc disc(argv[2]);
    // A seed that isn't a number counts as 0, and with four arguments the list of themes is empty.
    DiscTheme::change(&disc, static_cast<u32>(std::strtoul(argv[3], nullptr, 10)), {argv + 4, argv + argc});
    disc.write(argv[1]);
    return 0;
}
