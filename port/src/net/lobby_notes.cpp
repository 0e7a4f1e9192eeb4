/*
 * Reads an English note back into its format, names and number by trying the known formats on it
 * one after another. Format and note are walked in step: a placeholder takes a value, the words
 * between placeholders must match exactly, and a fit counts only when both are used up together.
 */
#include "net/lobby_notes.h"

#include "text/cut.h"

#include <charconv>

namespace {

// kNoteBack is not in the table. With that prefix left on, "Back to the lobby: Ann left the lobby"
// would give a name that starts with it.
constexpr const char *kNotes[] = {
    kNoteJoined,   kNoteLeft,    kNoteRemoved, kNoteLost,     kNoteWon,        kNoteWalkover, kNoteChampion, kNoteHeld,
    kNoteReturned, kNoteTooLate, kNoteChosen,  kNoteGameLeft, kNoteTournament, kNoteMatch,    kNoteSilent,
};

bool takeWord(std::string_view *text, std::string_view word)
{
    if (!text->starts_with(word))
        return false;
    text->remove_prefix(word.size());
    return true;
}

bool takeNumber(std::string_view *text, i32 *number)
{
    const auto [end, error] = std::from_chars(text->data(), text->data() + text->size(), *number);
    text->remove_prefix(static_cast<size_t>(end - text->data()));
    return error == std::errc() && *number >= 0;
}

// A name may hold the words that end the note.
bool takeName(std::string_view *text, std::string_view next, bool isLast, char (&name)[24])
{
    // The last name is measured from the end of the note and an earlier one stops at the first
    // match: "Match 2: A vs B vs C" gives "A" and "B vs C".
    const size_t end = !isLast ? text->find(next) : text->ends_with(next) ? text->size() - next.size() : text->npos;
    if (end == text->npos || !end)
        return false;
    Text_Copy(name, sizeof name, text->substr(0, end));
    text->remove_prefix(end);
    return true;
}

std::optional<LobbyNote> read(std::string_view note, const char *kind)
{
    LobbyNote values = {.format = kind, .names = {}, .number = 0};
    std::string_view format = kind;
    for (i32 names = 0; !format.empty();) {
        const bool isNumber = takeWord(&format, "%d"), isName = !isNumber && takeWord(&format, "%s");
        // These are the fixed words up to the next placeholder, or the whole rest when there is
        // none, which is how the last name is recognised.
        const std::string_view next = format.substr(0, format.find('%'));
        if (isNumber && !takeNumber(&note, &values.number))
            return std::nullopt;
        if (isName && !takeName(&note, next, next.size() == format.size(), values.names[names++]))
            return std::nullopt;
        if (!takeWord(&note, next))
            return std::nullopt;
        format.remove_prefix(next.size());
    }
    return note.empty() ? std::optional(values) : std::nullopt;
}

} // namespace

std::optional<LobbyNote> LobbyNote_Read(std::string_view text)
{
    for (const char *kind : kNotes)
        if (const auto note = read(text, kind))
            return note;
    return std::nullopt;
}
