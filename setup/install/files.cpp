/*
 * Checks, creates, links and joins files for the installer. Files_Complete ties much of it
 * together: it keeps a file whose size and CRC-32 are right, and otherwise has the caller write a
 * ".part" file that takes the final name by a rename. Closing counts as part of writing here,
 * since buffered bytes may fail only then.
 */
#include "setup/install/files.h"

#include "platform/file.h"
#include "setup/install/progress.h"

#include <filesystem>
#include <zlib.h>

std::optional<u32> file_crc(const std::string &path, u64 size, const FileProgress &progress)
{
    const File file(File_Open(path.c_str(), "rb"), std::fclose);
    // A wrong size is settled without reading anything. For size 0 the loop below doesn't run and
    // the result is 0, the CRC-32 of no bytes.
    if (!file || File_Length(file.get()) != static_cast<i64>(size))
        return std::nullopt;
    std::rewind(file.get());
    u32 crc = 0;
    u8 block[65536];
    for (u64 done = 0; done < size;) {
        const std::size_t count = std::fread(block, 1, sizeof(block), file.get());
        if (!count)
            return std::nullopt;
        crc = static_cast<u32>(crc32(crc, block, static_cast<u32>(count)));
        done += count;
        if (progress)
            progress(done);
    }
    return crc;
}

bool Files_CreateEmpty(const std::string &path)
{
    // With "x" fopen fails when the name is taken, so an existing file is never emptied.
    std::FILE *file = std::fopen(path.c_str(), "wx");
    return file && !std::fclose(file);
}

bool share_file(const std::string &existing, const std::string &link)
{
    std::error_code error;
    std::filesystem::create_hard_link(existing, link, error);
    return !error;
}

bool Files_Write(const std::string &path, std::string_view content)
{
    std::FILE *file = std::fopen(path.c_str(), "wb");
    if (!file)
        return false;
    const bool isWritten = std::fwrite(content.data(), 1, content.size(), file) == content.size();
    // fclose stands first so that the file is closed even after a failed write.
    return !std::fclose(file) && isWritten;
}

void Files_Complete(const std::string &path, const VerifyEntry &expected, const FileProgress &progress,
                    const std::function<std::string(const std::string &part)> &make)
{
    // Where an empty file is expected and the name is taken, the check decides: an empty one
    // stays, a longer one has another size and is replaced.
    if ((!expected.size && Files_CreateEmpty(path)) || file_crc(path, expected.size, progress) == expected.crc)
        return;
    // One that was left behind may be another edition's file under a second name, which writing would change.
    const PartFile part(path + ".part");
    // The message is fetched before the rename because only make knows which way the file came
    // about.
    const std::string problem = make(part.path());
    if (std::rename(part.path().c_str(), path.c_str()))
        throw Stop{problem};
}

CopyResult Files_Append(const std::string &source, const std::string &target, const FileProgress &progress)
{
    const File from(File_Open(source.c_str(), "rb"), std::fclose);
    File to(File_Open(target.c_str(), "ab"), std::fclose);
    if (!from || !to)
        return CopyResult::kNotOpened;
    std::string block(1 << 20, 0);
    u64 done = 0;
    while (const std::size_t count = std::fread(block.data(), 1, block.size(), from.get())) {
        if (std::fwrite(block.data(), 1, count, to.get()) != count)
            return CopyResult::kIncomplete;
        // Called without a test, unlike in file_crc, so an empty function must not be passed.
        progress(done += count);
    }
    const bool isWhole = !std::ferror(from.get());
    // release() hands the file over, so it isn't closed a second time. After a failure the target
    // may hold a part of the source.
    return !std::fclose(to.release()) && isWhole ? CopyResult::kDone : CopyResult::kIncomplete;
}
