/*
 * Collects actions as lists of words, while the operands of all actions go into one common table,
 * and write() puts the actions before that table. Words are added to the latest action, so
 * action() has to come before any other call that adds something.
 */
#include "tests/disc/script.h"

ScriptFile &ScriptFile::action(i32 id)
{
    actions_.push_back({id, {}});
    return *this;
}

ScriptFile &ScriptFile::command(u32 id, std::initializer_list<i32> values)
{
    // The count lies above the kind: command 8 with two operands becomes 0x80201, and a word for
    // each operand follows.
    word(id << 16 | static_cast<u32>(values.size()) << 8 | 1);
    return operands(values);
}

ScriptFile &ScriptFile::option(char id, std::initializer_list<i32> values)
{
    word(static_cast<u32>(values.size()) << 16 | static_cast<u8>(id) << 8 | 8);
    return operands(values);
}

ScriptFile &ScriptFile::start(i32 action)
{
    return word(static_cast<u32>(action) << 16 | 2);
}

ScriptFile &ScriptFile::startAndWait(i32 action)
{
    return word(static_cast<u32>(action) << 16 | 3);
}

ScriptFile &ScriptFile::word(u32 word)
{
    actions_.back().words.push_back(word);
    return *this;
}

ScriptFile &ScriptFile::operands(std::initializer_list<i32> values)
{
    for (const i32 value : values) {
        // The index is taken before the value is added: the file's first operand is word 10, its
        // second 0x10A.
        word(static_cast<u32>(values_.size()) << 8 | 10);
        values_.push_back(value);
    }
    return *this;
}

// Every part begins with the lengths of its header and body; another 16 bytes lie between it and the next.
Bytes ScriptFile::write() const
{
    constexpr u32 kHeader = 16;
    Bytes actions;
    for (const Action &action : actions_) {
        // One word more than was added, for the zero that ends the action. The 16 bytes after it
        // are the gap and don't count.
        const u32 bodySize = static_cast<u32>(action.words.size() + 1) * 4;
        actions.u32s({0x43415347, kHeader, bodySize, static_cast<u32>(action.id)});
        for (const u32 word : action.words)
            actions.put(word);
        actions.zeros(4 + 16);
    }
    Bytes file;
    file.u32s({0, 8}).u32s({0, 12, 0}).zeros(16);
    file.u32s({0, kHeader, actions.size(), 0}).add(actions).zeros(16);
    file.u32s({0, 8});
    for (const i32 value : values_)
        file.put(value);
    return file;
}
