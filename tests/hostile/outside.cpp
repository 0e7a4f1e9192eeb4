/*
 * Damages valid samples, as bytes or as JSON, in ways drawn from the one source of chance that the
 * base class holds. Texts inside JSON go through the change for bytes, and other parts are
 * replaced by awkward values or by pieces of the same document. Each draw moves the source on, so
 * an added or left out draw changes every input after it.
 */
#include "tests/hostile/outside.h"

std::string Outside::noise(u32 longest)
{
    // One more than the longest, as below() stays under its argument.
    std::string bytes(below(longest + 1), 0);
    for (char &byte : bytes)
        byte = static_cast<char>(bits());
    return bytes;
}

std::string Outside::change(std::string bytes)
{
    // One in 20 is noise altogether; the 10 gives even an empty sample some.
    if (!below(20))
        return noise(2 * static_cast<u32>(bytes.size()) + 10);
    // From 0 to 4 changes, so some samples stay valid. A text cut down to nothing ends the loop,
    // because there is no place left to draw.
    for (u32 changes = below(5); changes && !bytes.empty(); changes--) {
        // The place lies inside the text, as substr and erase demand; a length beyond the end is
        // cut by both.
        const u32 place = below(static_cast<u32>(bytes.size())), length = below(20);
        switch (below(6)) {
        case 0:
            bytes.resize(place);
            break;
        case 1:
            bytes.insert(below(static_cast<u32>(bytes.size())), bytes.substr(place, length));
            break;
        case 2:
            bytes.erase(place, length);
            break;
        case 3:
            // The length has to be given, since the list begins with a zero byte.
            bytes[place] = any(std::string_view("\0\x01\x7F\x80\xFF\"\n[{:,", 11));
            break;
        default:
            bytes[place] = static_cast<char>(bits());
        }
    }
    return bytes;
}

nlohmann::json Outside::change(json value)
{
    // A copy, so that pieces still come from the undamaged message after earlier changes.
    const json whole = value;
    for (u32 changes = below(4); changes; changes--) {
        json *place = &value, *parent = nullptr;
        // Walks down from the root: the first step is taken whenever there is something inside,
        // each further one three times in four.
        while (place->is_structured() && !place->empty() && (place == &value || below(4))) {
            parent = place;
            place = &*std::next(place->begin(), below(static_cast<u32>(place->size())));
        }
        if (parent && parent->is_array() && !below(4))
            parent->insert(parent->end(), 1 + below(20), json(*place));
        else if (parent && parent->is_object() && !below(4))
            parent->erase(std::next(parent->begin(), below(static_cast<u32>(parent->size()))));
        else
            *place = place->is_string() && below(2) ? json(change(place->get<std::string>())) : anyValue(whole);
    }
    // A changed text may no longer be UTF-8, for which dump would throw; replacing the broken
    // bytes avoids that.
    return json::parse(value.dump(-1, ' ', false, json::error_handler_t::replace)); // as texts can say it
}

// Sometimes a piece of the same message, where it doesn't belong.
nlohmann::json Outside::anyValue(const json &whole)
{
    // Mostly limits of number types and kinds that a reader may not expect. UINT32_MAX + 2, for
    // example, would be 1 if cut to 32 bits.
    static const json kValues = {nullptr,
                                 true,
                                 false,
                                 0,
                                 -1,
                                 1,
                                 2,
                                 7,
                                 INT32_MAX,
                                 INT32_MIN,
                                 UINT32_MAX,
                                 u64{UINT32_MAX} + 2,
                                 UINT64_MAX,
                                 INT64_MIN,
                                 0.5,
                                 -1e300,
                                 "",
                                 "1",
                                 std::string(70, 'x'),
                                 std::string(5000, '9'),
                                 "%s%n\xF0\x9F\x98\x80",
                                 std::string("a\0b", 3),
                                 json::array(),
                                 json::object(),
                                 json::array({json::array({json::array()})})};
    if (below(3))
        return any(kValues);
    const json *piece = &whole;
    // This can stop at once and return the whole message, which then lies inside itself.
    while (piece->is_structured() && !piece->empty() && below(4))
        piece = &*std::next(piece->begin(), below(static_cast<u32>(piece->size())));
    return *piece;
}
