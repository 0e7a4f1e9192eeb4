/*
 * Makes a new folder beside the running test program, fills it by writing or linking, and deletes
 * it with the object. Linked files share their content with the source, so a file has to be
 * replaced rather than written over; write() does so.
 */
#include "tests/run/folder.h"

#include <fstream>
#include <sstream>
#include <unistd.h>

namespace fs = std::filesystem;

TestFolder::TestFolder()
{
    // mkdtemp() puts the unique letters in place of the six X, so the name must be a string that
    // can change.
    std::string name = fs::read_symlink("/proc/self/exe").parent_path() / "folder-XXXXXX";
    path_ = mkdtemp(name.data());
}

TestFolder::~TestFolder()
{
    // With an error code remove_all() doesn't throw, which a destructor must not do.
    std::error_code error;
    fs::remove_all(path_, error);
}

std::string TestFolder::write(std::string_view name, std::string_view content) const
{
    const fs::path file = path_ / name;
    fs::create_directories(file.parent_path());
    fs::remove(file); // it may be linked to one that others need
    std::ofstream(file, std::ios::binary) << content;
    return file;
}

std::string TestFolder::read(std::string_view name) const
{
    std::ostringstream content;
    content << std::ifstream(path_ / name, std::ios::binary).rdbuf();
    return content.str();
}

void TestFolder::link(const fs::path &source, std::string_view name) const
{
    const fs::path place = path_ / name;
    fs::create_directories(place.parent_path());
    constexpr fs::copy_options options = fs::copy_options::recursive | fs::copy_options::skip_existing;
    std::error_code error;
    fs::copy(source, place, options | fs::copy_options::create_hard_links, error);
    // What was linked before the error is skipped, and the rest is copied. This call throws if it
    // fails too.
    if (error) // another disk, or a file that only root may link
        fs::copy(source, place, options);
}
