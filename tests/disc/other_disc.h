// Discs that differ from the sample: themes change some of its files, and all others stay. What a theme draws is the
// same from the same seed.
//
//     const DiscTheme slowness("slowness", [](OtherDisc &disc, ThemeDraw &draw) {
//         for (const Fighter &fighter : sampleFighters()) {
//             auto *pack = disc.record<BtlParamPack>(4150 + fighter.character, 2);
//             draw.set(&pack->moves.speed[0], Real(draw.between(1.f, 10.f)));
//         }
//     });
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/containers.h"
#include "tests/disc/draw.h"

#include <cmath>
#include <filesystem>
#include <map>
#include <source_location>
#include <string>

// The changes that a theme makes are counted, so that a fault can be reduced to the one that causes it.
struct ChangeRange {
    i32 first = 0, last = INT32_MAX;
};

class ThemeDraw : public Draw {
public:
    ThemeDraw(u32 seed, const ChangeRange &range) : Draw(seed), range_(range) {}

    template <class T, class Value>
    void set(T *field, const Value &value, std::source_location place = std::source_location::current())
    {
        if (isWanted(place, numberOf(value)))
            *field = static_cast<T>(value);
    }

    i32 count() const { return count_; }

private:
    template <class Value>
    static double numberOf(const Value &value)
    {
        if constexpr (std::is_arithmetic_v<Value>)
            return static_cast<double>(value);
        return NAN; // of a record
    }
    bool isWanted(const std::source_location &place, double value);

    ChangeRange range_;
    i32 count_ = 0;
};

class OtherDisc {
public:
    explicit OtherDisc(std::filesystem::path sample) : sample_(std::move(sample)) {}

    // A file as the sample has it, or as an earlier theme left it, to change or to write anew.
    Bytes &file(const std::string &path);
    Bytes &file(i32 id);

    // The same file under another number, too.
    void lend(i32 id, i32 original) { lent_[containerPath(id)] = containerPath(original); }
    bool isLent(i32 id, i32 original) const
    {
        const auto lent = lent_.find(containerPath(id));
        return lent != lent_.end() && lent->second == containerPath(original);
    }

    // In an entry of an archive, which counts them from 1.
    template <class T>
    T *record(i32 id, i32 entry)
    {
        return reinterpret_cast<T *>(findEntry(id, entry));
    }

    void write(const std::filesystem::path &folder) const;

private:
    u8 *findEntry(i32 id, i32 entry);

    std::filesystem::path sample_;
    std::map<std::string, Bytes> files_;
    std::map<std::string, std::string> lent_; // by the path where it shall be
};

class DiscTheme {
public:
    using Change = void (*)(OtherDisc &disc, ThemeDraw &draw);
    enum Use { kDrawn, kOnlyByName };

    DiscTheme(std::string_view name, Change change, Use use = kDrawn);

    // All that are drawn, or those that are named: "attacks", or "attacks:10-20" for these of its changes.
    static void change(OtherDisc *disc, u32 seed, const std::vector<std::string> &names);

private:
    std::string name_;
    Change change_;
    Use use_;
};
