// Tables in text files: a row a line, columns between tabs. Lines that begin with '#' are comments.
#pragma once

#include "platform/file.h"
#include "platform/types.h"

#include <charconv>
#include <string>
#include <string_view>

// Takes off what stands before the first separator. The last piece leaves nothing.
inline std::string_view TableFile_TakePiece(std::string_view *text, char separator)
{
    const std::size_t end = text->find(separator);
    const std::string_view piece = text->substr(0, end);
    *text = end == std::string_view::npos ? std::string_view{} : text->substr(end + 1);
    return piece;
}

// The whole text must be a number.
template <class Number>
bool TableFile_ReadNumber(std::string_view text, i32 base, Number *number)
{
    const auto [end, error] = std::from_chars(text.begin(), text.end(), *number, base);
    return error == std::errc() && end == text.end();
}

// Calls row(line) without the line's end. Returns false when the file can't be read.
template <class Row>
bool TableFile_ForEachRow(const std::string &path, Row row)
{
    const std::optional<std::string> content = File_ReadWhole(path.c_str());
    if (!content)
        return false;
    for (std::string_view rest = *content; !rest.empty();) {
        std::string_view line = TableFile_TakePiece(&rest, '\n');
        if (line.ends_with('\r'))
            line.remove_suffix(1);
        if (!line.starts_with('#'))
            row(line);
    }
    return true;
}
