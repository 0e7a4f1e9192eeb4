// A release's archive. Its bytes must outlive it.
#pragma once

#include "platform/types.h"

#include <optional>
#include <string>
#include <string_view>

struct zip;

class ReleaseArchive {
public:
    explicit ReleaseArchive(std::string_view bytes);
    ~ReleaseArchive();
    ReleaseArchive(const ReleaseArchive &) = delete;

    bool isOpen() const { return archive_; }
    i64 count() const;
    std::optional<std::string> name(i64 index) const; // a folder's ends with a slash
    u32 permissions(i64 index) const;                 // 0 when the archive doesn't say
    std::optional<std::string> unpack(i64 index) const;

private:
    zip *archive_;
};
