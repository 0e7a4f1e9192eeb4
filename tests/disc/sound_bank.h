// Writes sound banks:
//
//     Bytes bank = SoundBank().add(0, {.samples = playSine(440, 1, 22050), .loops = true}).write();
#pragma once

#include "tests/disc/bytes.h"
#include "tests/disc/tone.h"

#include <map>

struct BankSound {
    Samples samples;
    u16 rate = 22050;
    bool loops = false;
};

// Sound in blocks of 28 samples in 16 bytes, as banks hold it.
Bytes packSound(const Samples &samples, bool loops = false);

class SoundBank {
public:
    SoundBank &add(i32 effect, BankSound sound);

    // Effects without a sound of their own are silent.
    Bytes write() const;

private:
    Bytes writeHeader(const std::map<i32, u32> &offsets) const;

    std::map<i32, BankSound> sounds_;
};
