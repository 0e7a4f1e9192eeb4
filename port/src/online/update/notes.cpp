// The release notes. They may have a part for each language, which pages on the web don't show:
//
//     For everybody.
//     <!-- klx-update:es
//     Para todos.
//     -->
#include "core/environment.h"
#include "online/update/updater.h"
#include "platform/file.h"
#include "text/cut.h"

namespace {

constexpr std::string_view kMark = "<!-- klx-update:";

std::string readNotes()
{
    if (!Port_GetTestEnv("KLX_UPDATE_NOTICE_TEST"))
        return Updater_Offer().notes;
    const char *const file = Port_GetTestEnv("KLX_UPDATE_NOTES_FILE");
    return file ? File_ReadWhole(file).value_or("") : "";
}

// The language must be followed directly by a line end, so "es" doesn't take a part marked
// "es-MX". Without such a part, or without its closing "-->", the text before the first mark is
// used, or all of it if there is no mark.
std::string_view partFor(std::string_view notes, const std::string &language)
{
    const std::string mark = std::string(kMark) + language;
    const std::size_t place = notes.find(mark);
    if (place != notes.npos) {
        std::string_view part = notes.substr(place + mark.size());
        // 2 for "\r\n", 1 for a lone "\r" or "\n", and 0 for anything else, which rejects the
        // part.
        const std::size_t lineEnd = part.starts_with("\r\n") ? 2 : part.starts_with('\r') || part.starts_with('\n');
        const std::size_t end = part.find("-->");
        if (lineEnd && end != part.npos)
            return part.substr(lineEnd, end - lineEnd);
    }
    return notes.substr(0, notes.find(kMark));
}

} // namespace

void Update_NotesFor(const char *language, char *out, i32 size)
{
    // Must outlive the views that are cut from it below.
    const std::string notes = readNotes();
    std::string_view part = partFor(notes, language);
    part = part.substr(0, part.find_last_not_of(" \r\n") + 1);
    Text_Copy(out, size, part);
}
