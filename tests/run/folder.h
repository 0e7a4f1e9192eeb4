// A folder of a test's own, removed with it. It lies beside the test program, so that large files can be linked into
// it.
#pragma once

#include <filesystem>
#include <string>
#include <string_view>

class TestFolder {
public:
    TestFolder();
    ~TestFolder();
    TestFolder(const TestFolder &) = delete;

    const std::filesystem::path &path() const { return path_; }
    std::string operator/(std::string_view name) const { return path_ / name; }

    // Also creates the folders on the way. Returns the file's path.
    std::string write(std::string_view name, std::string_view content) const;
    std::string read(std::string_view name) const;
    bool has(std::string_view name) const { return std::filesystem::exists(path_ / name); }

    // Puts a file or a whole folder here, without copying its content where that can be avoided.
    void link(const std::filesystem::path &source, std::string_view name) const;

private:
    std::filesystem::path path_;
};
