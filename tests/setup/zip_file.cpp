/*
 * Writes and changes archives with libzip. writeZip() is changeZip() on a path that was cleared
 * first, and both add members through add(). Nothing reaches the disk before zip_close(), so its
 * result has to be checked like the others.
 */
#include "tests/setup/zip_file.h"

#include <cstdio>
#include <stdexcept>
#include <zip.h>

namespace {

void add(zip_t *archive, const std::vector<ZipMember> &members)
{
    constexpr u32 kFileMode = 0100644, kLinkMode = 0120777, kFirstDay = 0x21;
    for (const auto &[name, content, isLink] : members) {
        if (name.ends_with('/')) {
            zip_dir_add(archive, name.c_str(), 0);
            continue;
        }
        // The last argument leaves the buffer with the caller, and libzip reads it only in
        // zip_close(), so the members have to live until then.
        zip_source_t *const source = zip_source_buffer(archive, content.data(), content.size(), 0);
        const zip_int64_t index = zip_file_add(archive, name.c_str(), source, 0);
        // Unix modes stand in the upper 16 bits. A link's content is the path it points to.
        zip_file_set_external_attributes(archive, index, 0, ZIP_OPSYS_UNIX, (isLink ? kLinkMode : kFileMode) << 16);
    }
    // The same content gives the same file.
    for (zip_int64_t i = 0; i < zip_get_num_entries(archive, 0); i++)
        zip_file_set_dostime(archive, i, 0, kFirstDay, 0);
}

} // namespace

void writeZip(const std::string &path, const std::vector<ZipMember> &members)
{
    // Otherwise the members of an older file would stay in the archive.
    std::remove(path.c_str());
    changeZip(path, {}, members);
}

void changeZip(const std::string &path, const std::vector<ZipChange> &changes, const std::vector<ZipMember> &added)
{
    zip_t *const archive = zip_open(path.c_str(), ZIP_CREATE, nullptr);
    if (!archive)
        throw std::runtime_error("can't open " + path);
    for (const auto &[member, newName] : changes) {
        const zip_int64_t index = zip_name_locate(archive, member.c_str(), 0);
        if (newName.empty() ? zip_delete(archive, index) : zip_file_rename(archive, index, newName.c_str(), 0))
            throw std::runtime_error(member + ": " + zip_strerror(archive));
    }
    add(archive, added);
    if (zip_close(archive))
        throw std::runtime_error("can't write " + path);
}
