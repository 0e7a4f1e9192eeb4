// Sound banks: files of three parts, of which the header and the sequence are made of tagged chunks.
//
// A bank comes from the player's data, so every offset in it is checked before use.
#pragma once

#include "platform/types.h"

#include <memory>
#include <optional>
#include <span>
#include <string>

using BankPart = std::span<const u8>;

// From the tag of the chunk to the end of the part; empty when there is no such chunk.
BankPart Bank_FindChunk(BankPart part, const char (&name)[5]);

struct BankParts {
    BankPart header;
    BankPart sequence;
    BankPart body;
};
std::optional<BankParts> bank_parts(BankPart file);

struct BankFile {
    std::string content; // parts lie in it
    BankParts parts;
};

// Null when the game file is missing or no sound bank.
std::unique_ptr<BankFile> bank_file(i32 file);

// One sample of a bank.
struct BankSample {
    u32 offset; // in the body
    u16 rate;
    bool loops;
};
std::optional<BankSample> Bank_Sample(BankPart header, u32 index);

// The sample that an effect plays: the sequence and the header may each send it on to another one.
std::optional<BankSample> Bank_Effect(BankPart header, BankPart sequence, u32 effect);
