// PortSettingStore: what one settings file holds. Numbers and texts are apart, so a name can stand for one of each.
#pragma once

#include "platform/types.h"

#include <mutex>

class PortSettingStore {
public:
    // Lines that aren't understood are skipped. What is read doesn't count as a change.
    void load(const char *path);

    // Writes the file when something has changed since the last time. A failure leaves both the file and the change.
    // The lock guards this store. Others can have it while the disk is busy, which may take longer than a frame.
    void write(const char *path, std::mutex &lock);

    i32 number(const char *name, i32 fallback) const;
    void setNumber(const char *name, i32 value);
    const char *text(const char *name, const char *fallback) const;
    void setText(const char *name, const char *text);

private:
    static constexpr i32 kNameSize = 24;

    struct Number {
        char name[kNameSize];
        i32 value;
    };
    struct Text {
        char name[kNameSize];
        char text[64];
    };

    void loadLine(const char *line);

    Number numbers_[4096] = {};
    i32 numberCount_ = 0;
    Text texts_[16] = {};
    i32 textCount_ = 0;
    bool changed_ = false;
    bool unreadable_ = false; // there is a file, but what it holds is unknown: it stays as it is
};
