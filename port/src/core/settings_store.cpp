/*
 * Holds settings in two fixed tables, one of numbers and one of texts, and turns them into lines
 * such as volume=5 or title="abc" and back. load feeds the file through loadLine, which fills the
 * same tables as the setters but leaves changed_ alone. The setters raise changed_ for a real
 * difference, and write saves and clears it. Once load has set unreadable_, write does nothing.
 */
#include "core/settings_store.h"

#include "platform/file.h"

#include <algorithm>
#include <cstddef>
#include <cstdio>
#include <cstring>
#include <span>
#include <string>

namespace {

void copyText(char *to, const char *from, std::size_t size)
{
    std::snprintf(to, size, "%s", from);
}

// Null when there is no entry of this name.
template <class Entry>
Entry *find(Entry *entries, i32 count, const char *name)
{
    Entry *entry = std::find_if(entries, entries + count, [=](const Entry &e) { return !std::strcmp(e.name, name); });
    return entry == entries + count ? nullptr : entry;
}

// Returns the entry of this name, a new one if need be, or null when there is no room for it.
template <class Entry, std::size_t capacity>
Entry *find_or_add(Entry (&entries)[capacity], i32 &count, const char *name)
{
    // Entries hold shortened names, so the search uses the shortened form too. Otherwise a name of
    // 24 characters or more would never match its own entry and would take a new one each time.
    char shortened[sizeof(Entry::name)];
    copyText(shortened, name, sizeof(shortened));
    if (Entry *entry = find(entries, count, shortened))
        return entry;
    if (count == static_cast<i32>(capacity))
        return nullptr;
    Entry *entry = &entries[count++];
    copyText(entry->name, shortened, sizeof(entry->name));
    return entry;
}

} // namespace

void PortSettingStore::loadLine(const char *line)
{
    char name[kNameSize];
    i32 textStart = 0;
    // sscanf returns 1 once the name matches, but %n is reached only when =" has matched as well.
    // For volume=5 textStart stays 0, and the line is then read as a number.
    if (std::sscanf(line, " %23[a-z0-9_]=\"%n", name, &textStart) == 1 && textStart) {
        const char *text = line + textStart;
        const char *end = std::strchr(text, '"');
        if (!end || end - text >= static_cast<std::ptrdiff_t>(sizeof(Text::text)))
            return;
        // The size includes the terminator, so the copy stops before the closing quote: for abc"
        // it is 3 + 1.
        if (Text *entry = find_or_add(texts_, textCount_, name))
            copyText(entry->text, text, end - text + 1);
        return;
    }
    i32 value;
    if (std::sscanf(line, " %23[a-z0-9_]=%d", name, &value) != 2)
        return;
    if (Number *entry = find_or_add(numbers_, numberCount_, name))
        entry->value = value;
}

void PortSettingStore::load(const char *path)
{
    std::FILE *file = File_Open(path, "r");
    if (file) {
        char line[128];
        while (std::fgets(line, sizeof(line), file))
            loadLine(line);
        // A read error halfway counts too, since saving only the part that was read would lose the
        // rest.
        unreadable_ = std::ferror(file);
        std::fclose(file);
    } else {
        unreadable_ = File_IsTaken(path);
    }
    if (unreadable_)
        std::fprintf(stderr, "klw: settings: %s cannot be read; changes will not be saved\n", path);
}

void PortSettingStore::write(const char *path, std::mutex &lock)
{
    std::unique_lock held(lock);
    if (!changed_ || unreadable_)
        return;
    std::string content;
    for (const Number &entry : std::span(numbers_, numberCount_))
        content += std::string(entry.name) + "=" + std::to_string(entry.value) + "\n";
    for (const Text &entry : std::span(texts_, textCount_))
        content += std::string(entry.name) + "=\"" + entry.text + "\"\n";
    // Cleared before the lock is released, so a setter that runs during the disk write raises it
    // again and its change isn't lost.
    changed_ = false;
    held.unlock();

    if (File_Replace(path, content))
        return;
    std::fprintf(stderr, "klw: settings: %s cannot be written\n", path);
    held.lock();
    changed_ = true;
}

i32 PortSettingStore::number(const char *name, i32 fallback) const
{
    const Number *entry = find(numbers_, numberCount_, name);
    return entry ? entry->value : fallback;
}

void PortSettingStore::setNumber(const char *name, i32 value)
{
    const i32 count = numberCount_;
    Number *entry = find_or_add(numbers_, numberCount_, name);
    if (!entry)
        return;
    // A new entry starts at 0, so setting it to 0 shows only in the count.
    changed_ |= numberCount_ != count || entry->value != value;
    entry->value = value;
}

const char *PortSettingStore::text(const char *name, const char *fallback) const
{
    const Text *entry = find(texts_, textCount_, name);
    return entry ? entry->text : fallback;
}

void PortSettingStore::setText(const char *name, const char *text)
{
    // Whatever is saved must read back.
    char clean[sizeof(Text::text)];
    copyText(clean, text, sizeof(clean));
    // When read back, a line break would end the line and a double quote the text.
    for (char &c : clean)
        c = c == '\n' || c == '\r' ? ' ' : c == '"' ? '\'' : c;

    const i32 count = textCount_;
    Text *entry = find_or_add(texts_, textCount_, name);
    if (!entry)
        return;
    changed_ |= textCount_ != count || std::strcmp(entry->text, clean);
    copyText(entry->text, clean, sizeof(entry->text));
}
