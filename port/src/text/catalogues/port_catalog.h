// The translations of the port's own texts: "translations/port/es.json".
#pragma once

#include "platform/types.h"

#include <array>
#include <string>
#include <string_view>
#include <unordered_map>

inline constexpr i32 kPortTexts = 18;

class PortCatalog {
public:
    // What was read before an error stays. Returns false when the catalogue can't be used.
    bool read(const std::string &path, const std::string &locale);
    std::string fault; // why

    // Takes over what is missing of the texts that have a key.
    void fillTexts(const PortCatalog &other);

    // Null when there is no translation.
    const char *text(const char *key) const;
    const char *line(std::string_view english) const;

    i32 lineCount() const { return static_cast<i32>(lines_.size()); }

private:
    struct Hash : std::hash<std::string_view> {
        using is_transparent = void;
    };

    void takeLine(const std::string &english, const std::string &text);
    void takeText(const std::string &key, const std::string &english, const std::string &text);

    std::array<std::string, kPortTexts> texts_;
    std::unordered_map<std::string, std::string, Hash, std::equal_to<>> lines_;
};
