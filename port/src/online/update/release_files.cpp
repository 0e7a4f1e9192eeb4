/*
 * Picks one file out of a release's list by its name and turns its JSON entry into an UpdateAsset;
 * a file that isn't listed gives an empty one.
 */
#include "online/update/release_files.h"

#include <algorithm>
#include <limits>

using online::json;

static std::string digestOf(const json &file)
{
    constexpr std::string_view kPrefix = "sha256:";
    constexpr std::size_t kDigits = 64;
    const std::string digest = online::text(file, "digest");
    // A digest of another kind or length counts as none: it takes 7 + 64 = 71 characters.
    const bool isWhole = digest.size() == kPrefix.size() + kDigits && digest.starts_with(kPrefix);
    return isWhole ? digest.substr(kPrefix.size()) : "";
}

UpdateAsset js_asset(const json &release, const std::string &name)
{
    const json &files = online::list(release, "assets");
    const auto file = std::ranges::find_if(files, [&](const json &each) { return online::text(each, "name") == name; });
    if (file == files.end())
        return {};
    // Larger sizes are capped at this, since the cast would make them negative.
    constexpr u64 kLargest = std::numeric_limits<i64>::max();
    const auto size = file->find("size");
    return {.url = online::text(*file, "browser_download_url"),
            .size = size != file->end() && size->is_number_unsigned()
                        ? static_cast<i64>(std::min(size->get<u64>(), kLargest))
                        : 0,
            .sha256 = digestOf(*file)};
}
