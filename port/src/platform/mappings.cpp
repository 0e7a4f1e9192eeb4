/*
 * Finds the mapping that holds an address by parsing the system's list one line at a time, up to
 * the line that settles the question. The reader pulls characters through a small buffer of its
 * own and fills the caller's Mapping in place. That struct also carries the module's name and base
 * from line to line, so the same one must be passed to every step.
 */
#include "platform/mappings.h"

#include <cstring>
#include <fcntl.h>
#include <unistd.h>

namespace {

// Reads /proc/self/maps, whose lines are "start-end perms offset device inode path".
class MapsReader {
public:
    ~MapsReader() { close(file_); }

    bool next(Mapping *mapping)
    {
        // The name from the line before, which decides below whether this line continues the same
        // module.
        char previous[sizeof(mapping->module)];
        std::memcpy(previous, mapping->module, sizeof(previous));
        mapping->start = number();
        mapping->end = number();
        // At the end of the list, or if it couldn't be opened, number() gives 0, and no real
        // mapping ends at 0.
        if (!mapping->end)
            return false;
        mapping->readable = character() == 'r';
        character();
        mapping->executable = character() == 'x';
        // The rest of the permissions, the offset, the device and the inode.
        for (i32 field = 0; field < 4; field++)
            skipWord();
        readPath(mapping->module, sizeof(mapping->module));
        // A module's parts follow each other under one path, so only the first sets the base:
        // parts at 0x1000 and 0x2000 with the same path both get 0x1000. Memory without a path is
        // its own base.
        if (!*mapping->module || std::strcmp(previous, mapping->module))
            mapping->moduleBase = mapping->start;
        return true;
    }

private:
    // 0 at the end.
    char character()
    {
        if (place_ == length_) {
            place_ = 0;
            length_ = read(file_, buffer_, sizeof(buffer_));
            if (length_ <= 0)
                return length_ = 0;
        }
        return last_ = buffer_[place_++];
    }

    // Hexadecimal in small letters. The character that ends it is consumed, too: "1f-" gives 1 *
    // 16 + 15 = 31, and the next call begins after the dash.
    u64 number()
    {
        u64 value = 0;
        for (char c = character(); c > ' ' && c != '-'; c = character())
            value = value * 16 + static_cast<u64>(c <= '9' ? c - '0' : c - 'a' + 10);
        return value;
    }

    void skipWord()
    {
        while (last_ == ' ')
            character();
        while (last_ > ' ')
            character();
    }

    // Only files have a path that begins with a slash.
    void readPath(char *path, std::size_t size)
    {
        while (last_ == ' ')
            character();
        std::size_t length = 0;
        const bool isFile = last_ == '/';
        // Goes on to the end of the line even when the path doesn't fit or isn't wanted, so that
        // the next line starts at its first number.
        for (; last_ && last_ != '\n'; character())
            if (isFile && length < size - 1)
                path[length++] = last_;
        path[length] = 0;
    }

    int file_ = open("/proc/self/maps", O_RDONLY | O_CLOEXEC);
    char buffer_[4096];
    ssize_t place_ = 0;
    ssize_t length_ = 0;
    char last_ = 0;
};

} // namespace

bool Mapping_Find(u64 address, Mapping *mapping)
{
    *mapping = {};
    MapsReader reader;
    // The list is sorted by address, so the first mapping that ends above the address decides. If
    // it also starts above it, the address lies in a gap, and the struct describes the neighbour
    // rather than the address.
    while (reader.next(mapping))
        if (address < mapping->end)
            return address >= mapping->start;
    return false;
}
