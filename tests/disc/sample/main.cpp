// Writes the sample game data into a folder: sample_data FOLDER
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
        i32 first;
        const char *folder;
    };
    constexpr Range ranges[] = {{131072, "zuq4us3"}, {68800, "zuq4us0"}, {3400, "zuq4us2"}, {1, "zuq4us1"}};
    const Range *range = ranges;
    while (id < range->first)
        range++;
    char path[32];
    std::snprintf(path, sizeof(path), "%s/%05d.bin", range->folder, id - range->first);
    return path;
}

} // namespace

SampleFile::SampleFile(std::string path, Writer write) : path_(std::move(path)), write_(std::move(write)), next_(sFiles)
{
    sFiles = this;
}

SampleFile::SampleFile(i32 id, Writer write) : SampleFile(pathOf(id), std::move(write)) {}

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
        if (!sample->write_)
            continue;
        const Bytes content = sample->write_();
        std::ofstream file;
        file.exceptions(std::ios::failbit | std::ios::badbit);
        file.open(path, std::ios::binary);
        file.write(reinterpret_cast<const char *>(content.data()), content.size());
    }
    for (const SampleFile *sample = sFiles; sample; sample = sample->next_) {
        if (!sample->write_)
            std::filesystem::create_hard_link(folder / sample->original_, folder / sample->path_);
    }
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
