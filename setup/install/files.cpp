#include "setup/install/files.h"

#include "platform/file.h"

#include <filesystem>
#include <zlib.h>

std::optional<u32> file_crc(const std::string &path, u64 size, const FileProgress &progress)
{
    const std::unique_ptr<std::FILE, int (*)(std::FILE *)> file(File_Open(path.c_str(), "rb"), std::fclose);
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

bool share_file(const std::string &existing, const std::string &link)
{
    std::error_code error;
    std::filesystem::create_hard_link(existing, link, error);
    return !error;
}
