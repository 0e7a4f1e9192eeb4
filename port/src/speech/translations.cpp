/*
 * Finds translations by the hash of the English text. Translations_Load reads the language's files
 * once, keeps them whole, and sorts their lines by hash; lookups then search by halves and return
 * pointers into the kept files. Labels come back translated only if their format directives match,
 * else in English. Texts of the game are first turned into tidy UTF-8, looked up whole, and then
 * put through the word rules. After loading the tables are only read, so lookups need no lock; the
 * list of missing texts has one.
 */
#include "speech/translations.h"

#include "core/environment.h"
#include "core/fnv_hash.h"
#include "core/settings.h"
#include "platform/file.h"
#include "platform/text_mark.h"
#include "speech/speech.h"
#include "text/cut.h"
#include "text/unicode.h"

#include <algorithm>
#include <cctype>
#include <charconv>
#include <cstdio>
#include <cstring>
#include <deque>
#include <mutex>
#include <vector>

namespace {

constexpr std::size_t kHashDigits = 16;

struct TableLine {
    u64 hash;
    i32 source; // 0 for the player's own file, which comes first
    const char *text;
};

struct WordRule {
    std::string pattern, replacement;
    bool takesDot;
};

struct Tables {
    // A deque, because adding a file must not move the earlier ones: the lines hold pointers into
    // their bytes.
    std::deque<std::string> files; // that the lines point into
    std::vector<TableLine> lines;
    std::vector<WordRule> words;
};

// Never freed: other threads may ask while the program ends.
Tables *sTables; // null for English

// Texts without a translation, for translators.
constexpr std::size_t kMostMissed = 4096;
// Guards the file and the list of hashes, as texts may be looked up on several threads.
std::mutex sMissingLock;
std::FILE *sMissing;
std::vector<u64> &sMissed = *new std::vector<u64>;

// The line's first characters are one, and a tab follows.
bool readHash(std::string_view line, u64 *hash)
{
    // The tab must be at index 16, right behind the digits.
    if (line.size() <= kHashDigits || line[kHashDigits] != '\t')
        return false;
    const char *end = line.data() + kHashDigits;
    const auto [stop, error] = std::from_chars(line.data(), end, *hash, 16);
    // All sixteen must be hexadecimal digits; otherwise reading stops before the end.
    return stop == end && error == std::errc{};
}

void readWordRule(std::string_view line, std::size_t tab)
{
    // A line "~Mr.", tab, "Mister" gives the pattern "Mr", which also takes a dot behind it. An
    // empty pattern is left out, since it would be found everywhere.
    std::string_view pattern = line.substr(1, tab - 1);
    const bool takesDot = pattern.ends_with('.');
    pattern.remove_suffix(takesDot);
    if (!pattern.empty())
        sTables->words.emplace_back(std::string(pattern), std::string(line.substr(tab + 1)), takesDot);
}

// The caller has put a zero at the end, and a carriage return before it becomes one too, so the
// part after the tab can be kept as a plain pointer. Lines without a tab or with nothing behind it
// are skipped.
void readLine(char *begin, char *end, i32 source)
{
    if (begin < end && end[-1] == '\r')
        *--end = 0;
    const std::string_view line(begin, end);
    const std::size_t tab = line.find('\t');
    u64 hash;
    if (tab == line.npos || tab + 1 == line.size())
        return;
    if (line.starts_with('~'))
        readWordRule(line, tab);
    else if (readHash(line, &hash))
        sTables->lines.push_back({hash, source, begin + tab + 1});
}

bool readTable(const std::string &path, i32 source)
{
    std::optional<std::string> content = File_ReadWhole(path.c_str());
    if (!content)
        return false;
    // The content is moved to its final place first; only then may lines point into it.
    std::string &text = sTables->files.emplace_back(std::move(*content));
    char *const end = text.data() + text.size(), *line = end - Text_SkipMark(text).size();
    while (line < end) {
        // Without a last newline this is the string's own closing zero, which may be overwritten
        // with a zero.
        char *lineEnd = std::find(line, end, '\n');
        *lineEnd = 0;
        readLine(line, lineEnd, source);
        line = lineEnd + 1;
    }
    return true;
}

// What earlier runs have written isn't written again.
void openMissing(const std::string &folder)
{
    // A path from the environment starts a new file. The setting adds to the old one, whose hashes
    // are read first.
    if (const char *path = Port_GetEnv("KLW_A11Y_MISSING")) {
        sMissing = File_Open(path, "w");
        return;
    }
    if (!Port_Setting("a11y_missing", 0))
        return;
    const std::string path = folder + "a11y_untranslated.txt";
    const std::string known = File_ReadWhole(path.c_str()).value_or("");
    for (std::size_t line = 0; line < known.size() && sMissed.size() < kMostMissed;) {
        const std::size_t end = std::min(known.find('\n', line), known.size());
        if (u64 hash; readHash(std::string_view(known).substr(line, end - line), &hash))
            sMissed.push_back(hash);
        line = end + 1;
    }
    sMissing = File_Open(path.c_str(), "a");
}

void noteMissing(u64 hash, const char *english)
{
    const std::lock_guard lock(sMissingLock);
    // Each text is written once, and no more once 4096 hashes are known, which also bounds this
    // search through the list.
    if (!sMissing || sMissed.size() >= kMostMissed || std::ranges::find(sMissed, hash) != sMissed.end())
        return;
    sMissed.push_back(hash);
    // The same form that readHash takes: sixteen digits, a tab, the text.
    std::fprintf(sMissing, "%016llx\t%s\n", static_cast<unsigned long long>(hash), english);
    std::fflush(sMissing);
}

const char *find(u64 hash)
{
    // Needs the sorted lines. Of several with one hash it gives the first, which is the player's
    // own if there is one.
    const auto line = std::ranges::lower_bound(sTables->lines, hash, {}, &TableLine::hash);
    return line != sTables->lines.end() && line->hash == hash ? line->text : nullptr;
}

// The next directive of a format, such as "%02d"; empty at the end.
std::string_view takeConversion(std::string_view *format)
{
    for (;;) {
        const std::size_t start = format->find('%');
        if (start == format->npos)
            return {};
        format->remove_prefix(start);
        if (!format->starts_with("%%"))
            break;
        format->remove_prefix(2);
    }
    // From "%02d rounds" it takes "%02d": flags, width and length are passed over, and the next
    // character is the kind. If the format ends before a kind, what there is of it is taken.
    const std::size_t end = std::min(format->find_first_not_of("-+ #0123456789.hlz", 1), format->size() - 1);
    const std::string_view conversion = format->substr(0, end + 1);
    format->remove_prefix(conversion.size());
    return conversion;
}

// A translated format must take the arguments that the English one gets.
bool same_conversions(std::string_view english, std::string_view translation)
{
    constexpr std::string_view kKinds = "cdiouxXs";
    for (;;) {
        const std::string_view conversion = takeConversion(&english);
        // Directives must be the same, letter for letter and in the same order: "%d of %s" can't
        // become "%s: %d".
        if (takeConversion(&translation) != conversion)
            return false;
        if (conversion.empty())
            return true;
        // Other kinds, such as "%f", are refused even when both texts have them, so such a text
        // stays English.
        if (kKinds.find(conversion.back()) == kKinds.npos)
            return false;
    }
}

const char *label_line(const char *sense, const char *english)
{
    if (sense) {
        // "Back" with the sense "button" is looked up as "Back|button". If that isn't found or
        // doesn't match, the text without a sense is tried, and only that one is noted as missing.
        const char *found = find(FnvHash_Of(std::string(english) + "|" + sense));
        if (found && same_conversions(english, found))
            return found;
    }
    const u64 hash = FnvHash_Of(english);
    const char *found = find(hash);
    if (!found)
        noteMissing(hash, english);
    return found && same_conversions(english, found) ? found : english;
}

std::string readGameText(const char16_t *text, std::size_t room)
{
    constexpr i32 kMostUnits = 4096;
    std::string read;
    bool isAfterSpace = false;
    for (i32 i = 0; i < kMostUnits && text[i]; i++) {
        u32 letter = text[i];
        // A run of spaces and control characters becomes one space, added only when another letter
        // follows, so none stands at either end.
        if (letter <= ' ') {
            isAfterSpace = !read.empty();
            continue;
        }
        // Joins the two halves of a pair and steps over the second. A half without its partner is
        // dropped below.
        if (Utf16_IsHigh(letter) && i + 1 < kMostUnits && Utf16_IsLow(text[i + 1]))
            letter = Utf16_Join(letter, text[++i]);
        else if (letter == kByteOrderMark || Utf16_IsHigh(letter) || Utf16_IsLow(letter))
            continue;
        std::string next = isAfterSpace ? " " : "";
        Utf8_Append(&next, letter);
        // A letter goes in with all its bytes or not at all, so the text never ends within one.
        if (read.size() + next.size() > room)
            break;
        read += next;
        isAfterSpace = false;
    }
    return read;
}

bool isLetter(char byte)
{
    // Bytes from 0x80 up belong to letters beyond ASCII. Testing them first also keeps negative
    // values from isalpha.
    return byte & 0x80 || std::isalpha(byte);
}

void replaceWord(std::string *text, const WordRule &rule, std::size_t room)
{
    std::size_t from = 0;
    while ((from = text->find(rule.pattern, from)) != text->npos) {
        std::size_t end = from + rule.pattern.size();
        // Only whole words count: "Mr" isn't replaced in "Mrs".
        if ((from > 0 && isLetter((*text)[from - 1])) || (end < text->size() && isLetter((*text)[end]))) {
            from++;
            continue;
        }
        end += rule.takesDot && end < text->size() && (*text)[end] == '.';
        // Stops before the text would outgrow the caller's buffer; the rest stays as it is.
        if (text->size() - (end - from) + rule.replacement.size() > room)
            return;
        text->replace(from, end - from, rule.replacement);
        // Goes on behind the replacement, which may contain the pattern itself.
        from += rule.replacement.size();
    }
}

} // namespace

void Translations_Load(const std::string &folder, const char *language)
{
    // Without tables the lookups return the English text as it is.
    if (!std::strcmp(language, "en"))
        return;
    sTables = new Tables;
    const std::string name = std::string("a11y_") + language;
    readTable(folder + name + "_own.txt", 0);
    if (!readTable(folder + name + ".txt", 1))
        readTable(folder + "../lang/" + name + ".txt", 1);
    // find relies on this order. The sort is stable, so within one file the earlier of two equal
    // lines wins.
    std::ranges::stable_sort(sTables->lines, [](const TableLine &a, const TableLine &b) {
        return a.hash != b.hash ? a.hash < b.hash : a.source < b.source;
    });
    openMissing(folder);
}

const char *PortA11y_Tr(const char *english)
{
    return PortA11y_TrSense(nullptr, english);
}

const char *PortA11y_TrSense(const char *sense, const char *english)
{
    return sTables && *english ? label_line(sense, english) : english;
}

const char *PortA11y_Label(const char *english)
{
    return PortA11y_On() ? PortA11y_Tr(english) : english;
}

i32 PortA11y_Utf8(char *out, i32 size, const char16_t *text)
{
    if (size <= 0)
        return 0;
    // One byte is kept for the closing zero.
    const std::size_t room = static_cast<std::size_t>(size) - 1;
    std::string spoken = readGameText(text, room);
    if (sTables) {
        if (!spoken.empty()) {
            const u64 hash = FnvHash_Of(spoken);
            if (const char *translation = find(hash))
                spoken = Text_Fit(translation, room);
            else
                noteMissing(hash, spoken.c_str());
        }
        // The rules also work on a translated text, one after another in the order they were read,
        // so a later one sees what an earlier one has put in.
        for (const WordRule &rule : sTables->words)
            replaceWord(&spoken, rule, room);
    }
    Text_Copy(out, static_cast<std::size_t>(size), spoken);
    return static_cast<i32>(std::strlen(out));
}
