// Writes compiled script files.
//
//     ScriptFile file;
//     file.action(-1).command(8, {1, 2}).option('l', {3});
//     file.action(10000).start(5);
//     Bytes data = file.write();
#pragma once

#include "tests/disc/bytes.h"

#include <initializer_list>
#include <vector>

class ScriptFile {
public:
    // Begins an action. What follows belongs to it.
    ScriptFile &action(i32 id);
    ScriptFile &command(u32 id, std::initializer_list<i32> operands = {});
    ScriptFile &option(char id, std::initializer_list<i32> operands = {}); // of the last command
    ScriptFile &start(i32 action);
    ScriptFile &startAndWait(i32 action);
    ScriptFile &word(u32 word);

    Bytes write() const;

private:
    struct Action {
        i32 id;
        std::vector<u32> words;
    };

    ScriptFile &operands(std::initializer_list<i32> values);

    std::vector<Action> actions_;
    std::vector<i32> values_;
};
