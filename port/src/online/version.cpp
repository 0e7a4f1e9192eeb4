#include "online/version.h"

#include <cstdio>

namespace {

class Reader {
public:
    explicit Reader(std::string_view text) : rest_(text) {}

    bool take(std::string_view anyOf)
    {
        const bool isThere = !rest_.empty() && anyOf.find(rest_.front()) != anyOf.npos;
        rest_.remove_prefix(isThere);
        return isThere;
    }

    bool number(i32 *value)
    {
        // Nine digits stay below 2,147,483,647, so stoi can't overflow.
        constexpr std::size_t kMostDigits = 9;
        const std::size_t digits = std::min(rest_.find_first_not_of("0123456789"), rest_.size());
        if (!digits || digits > kMostDigits)
            return false;
        *value = std::stoi(std::string(rest_.substr(0, digits)));
        rest_.remove_prefix(digits);
        return true;
    }

    bool isAtEnd() const { return rest_.empty(); }

private:
    std::string_view rest_;
};

// Takes two to four parts. Those left out keep the 0 that the caller has set: "0.1.39" gives 0, 1,
// 39, 0. A dot without a number behind it fails.
bool readParts(Reader *reader, std::array<i32, 4> *parts)
{
    std::size_t count = 0;
    do {
        // The count is tested first, so a fifth part fails before it is written past the array.
        if (count == parts->size() || !reader->number(&(*parts)[count++]))
            return false;
    } while (reader->take("."));
    return count > 1;
}

bool readRelease(Reader *reader, ReleaseVersion *version)
{
    return reader->take("Rr") && reader->number(&version->release) &&
           (!reader->take(".") || reader->number(&version->subRelease));
}

// Two early releases went out under numbers of their own.
ReleaseVersion corrected(const ReleaseVersion &version)
{
    if (version == ReleaseVersion{{0, 1, 39, 2}, 0, 0})
        return {{0, 1, 39, 1}, 1, 0};
    if (version == ReleaseVersion{{0, 1, 39, 3}, 0, 0})
        return {{0, 1, 39, 1}, 2, 0};
    return version;
}

// The releases of 0.1.39.6 R1 were counted anew twice.
i32 countSinceFirst(i32 subRelease)
{
    // 17 gives 9, and both 8 and 9 give 7. Shown names can therefore repeat, so compare the parsed
    // numbers instead.
    if (subRelease > 16)
        return subRelease - 8;
    return subRelease > 8 ? subRelease - 2 : subRelease - 1;
}

// What follows the release's number.
std::string suffix(const ReleaseVersion &version)
{
    if (!version.subRelease)
        return "";
    const auto is = [&version](i32 part, i32 release) {
        return version.parts == std::array{0, 1, 39, part} && version.release == release;
    };
    if (is(6, 1))
        return " 1." + std::to_string(countSinceFirst(version.subRelease));
    if (is(5, 5) && version.subRelease == 5)
        return " 1.4";
    if ((is(2, 7) || is(2, 8)) && version.subRelease == 1)
        return " Hotfix";
    return "." + std::to_string(version.subRelease);
}

} // namespace

std::optional<ReleaseVersion> UpdateVer_Parse(std::string_view text)
{
    Reader reader(text);
    ReleaseVersion version = {};
    reader.take("Vv");
    if (!readParts(&reader, &version.parts))
        return std::nullopt;
    if (reader.isAtEnd())
        return corrected(version);
    if (!reader.take("- ") || !readRelease(&reader, &version) || !reader.isAtEnd())
        return std::nullopt;
    return version;
}

// Gives 1, 0 or -1 as the first is newer, equal or older. kNoVersion means that one of them can't
// be read, so test for it before using the order.
i32 UpdateVer_Compare(std::string_view first, std::string_view second)
{
    const auto a = UpdateVer_Parse(first), b = UpdateVer_Parse(second);
    if (!a || !b)
        return kNoVersion;
    return (*a > *b) - (*a < *b);
}

std::string UpdateVer_Display(std::string_view text)
{
    const auto version = UpdateVer_Parse(text);
    // Without a release the text comes back as it was, so "v1.2" keeps its v.
    if (!version || (!version->release && !version->subRelease))
        return std::string(text);
    const auto &parts = version->parts;
    // Five numbers of at most nine digits need 51 bytes, with the signs between them and the final
    // zero.
    char shown[64];
    std::snprintf(shown, sizeof(shown), "%d.%d.%d.%d R%d", parts[0], parts[1], parts[2], parts[3], version->release);
    return shown + suffix(*version);
}
