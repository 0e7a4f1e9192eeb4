#include "online/json.h"

namespace online {

namespace {

// Values are copied and written level by level, each on top of the last one's stack.
constexpr int kDeepest = 32;

const json &member(const json &value, const char *key)
{
    static const json &none = *new json;
    const auto found = value.find(key);
    return found == value.end() ? none : *found;
}

} // namespace

json parse(std::string_view text)
{
    const auto isKept = [](int depth, json::parse_event_t, const json &) { return depth < kDeepest; };
    return json::parse(text, isKept, false);
}

std::string compact(const json &value)
{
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
    return found.is_array() ? found : none;
}

} // namespace online
