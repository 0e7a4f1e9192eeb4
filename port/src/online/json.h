// What services say, and how they are told. Whatever they leave out, or say in another form, reads as nothing.
#pragma once

#include "platform/types.h"

#include <nlohmann/json.hpp>

namespace online {

using nlohmann::json;

json parse(std::string_view text); // no object when it isn't JSON
std::string compact(const json &value);

std::string text(const json &value, const char *key);
u32 number(const json &value, const char *key); // the low 32 bits of what isn't negative
bool jsonFlag(const json &value, const char *key);
const json &list(const json &value, const char *key);

} // namespace online
