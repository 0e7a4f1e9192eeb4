/*
 * Reads and writes JSON without exceptions for bad input. A text that can't be parsed gives a
 * discarded value, and the getters answer with an empty text, 0, false or an empty list when a
 * member is missing or has another type, so callers needn't check first.
 */
#include "online/json.h"

namespace online {

namespace {

// Values are copied and written level by level, each on top of the last one's stack. Only a text that isn't JSON can
// hide its levels from this.
bool isTooDeep(std::string_view text)
{
    constexpr i32 kDeepest = 32;
    i32 depth = 0;
    bool isQuoted = false;
    // Brackets inside quotes don't count, and a backslash skips the next character, so an escaped
    // quote doesn't end the string. 32 levels pass, and the 33rd ends the loop.
    for (std::size_t i = 0; i < text.size() && depth <= kDeepest; i++) {
        if (text[i] == '"')
            isQuoted = !isQuoted;
        else if (text[i] == '\\')
            i++;
        else if (!isQuoted && (text[i] == '[' || text[i] == '{'))
            depth++;
        else if (!isQuoted && (text[i] == ']' || text[i] == '}'))
            depth--;
    }
    return depth > kDeepest;
}

const json &member(const json &value, const char *key)
{
    // Never freed, so that references to it stay valid until the program ends.
    static const json &none = *new json;
    const auto found = value.find(key);
    return found == value.end() ? none : *found;
}

} // namespace

json parse(std::string_view text)
{
    return isTooDeep(text) ? json(json::value_t::discarded) : json::parse(text, nullptr, false);
}

std::string compact(const json &value)
{
    // Invalid UTF-8 is replaced, where the default would throw.
    return value.dump(-1, ' ', false, json::error_handler_t::replace);
}

std::string text(const json &value, const char *key)
{
    const json &found = member(value, key);
    return found.is_string() ? found.get<std::string>() : "";
}

u32 number(const json &value, const char *key)
{
    const json &found = member(value, key);
    // 5 is taken, while -5, 5.0 and "5" give 0.
    return found.is_number_unsigned() ? static_cast<u32>(found.get<u64>()) : 0;
}

bool jsonFlag(const json &value, const char *key)
{
    const json &found = member(value, key);
    return found.is_boolean() && found.get<bool>();
}

const json &list(const json &value, const char *key)
{
    static const json &none = *new json(json::array());
    const json &found = member(value, key);
    // Refers into the value that was passed, which has to outlive the result.
    return found.is_array() ? found : none;
}

} // namespace online
