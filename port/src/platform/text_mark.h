// Some editors begin a text file with a mark that isn't part of the text.
#pragma once

#include <string_view>

constexpr std::string_view Text_SkipMark(std::string_view text)
{
    constexpr std::string_view kByteOrderMark = "\xEF\xBB\xBF";
    return text.substr(text.starts_with(kByteOrderMark) ? kByteOrderMark.size() : 0);
}
