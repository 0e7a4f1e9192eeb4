// Writes the sample game data into a folder: sample_data FOLDER
#include "tests/disc/containers.h"
#include "tests/disc/sample.h"

#include <cstdio>
#include <fstream>

namespace {

const SampleFile *sFiles;
const SampleTable *sTables;

// Where the disc keeps its numbered files.
std::string pathOf(i32 id)
{
    struct Range {
        i32 first, container;
    };
    constexpr Range ranges[] = {{131072, 3}, {68800, 0}, {3400, 2}, {1, 1}};
    const Range *range = ranges;
    while (id < range->first)
        range++;
    return containerPath(range->container, id - range->first);
}

void write(const std::filesystem::path &path, const Bytes &content)
{
    std::ofstream file;
    file.exceptions(std::ios::failbit | std::ios::badbit);
    file.open(path, std::ios::binary);
    file.write(reinterpret_cast<const char *>(content.data()), content.size());
}

} // namespace

SampleFile::SampleFile(std::string path, Writer write) : path_(std::move(path)), write_(std::move(write)), next_(sFiles)
{
    sFiles = this;
}

SampleFile::SampleFile(i32 id, Writer write)
    : SampleFile(pathOf(id), [write = std::move(write)] { return write().align(kSector); })
{
}

SampleFile::SampleFile(i32 id, i32 original) : SampleFile(pathOf(id), Writer())
{
    original_ = pathOf(original);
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
    for (const SampleFile *sample = sFiles; sample; sample = sample->next_) {
        if (!sample->write_)
            std::filesystem::create_hard_link(folder / sample->original_, folder / sample->path_);
    }
    write(folder / "disc/BIN/QXR4.BIN", writeContainerIndex(folder, kEnglishCounts));
}

int main(int argc, char **argv)
{
    if (argc != 2) {
        std::fputs("usage: sample_data FOLDER\n", stderr);
        return 1;
    }
    SampleFile::writeAll(argv[1]);
    return 0;
}
