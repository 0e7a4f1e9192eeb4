// How the fighters' mouths move: with each of their lines, and while they talk without its lip file.
#include "objects/face.h"
#include "tests/disc/archive.h"
#include "tests/disc/fighters/fighter.h"
#include "tests/disc/sample.h"

#include <list>

namespace {

// The lines of a language: it speaks at its own pace, and not with the same number of syllables.
struct Language {
    i32 firstFile;
    u16 syllables, frames;
};
constexpr Language kLanguages[] = {{4650, 3, 10}, {4900, 5, 14}};

Bytes writeLine(const Language &language, u32 line)
{
    const auto syllables = static_cast<u16>(language.syllables + line % 4);
    Bytes lips;
    lips.zeros(16).set(8, static_cast<u16>(2 * syllables + 1));
    for (u16 i = 0; i < syllables; i++) {
        const auto start = static_cast<u16>(i * language.frames);
        lips.put(LipKey{start, 1}).put(LipKey{static_cast<u16>(start + language.frames / 2), 0});
    }
    return lips.put(LipKey{static_cast<u16>(syllables * language.frames), 0});
}

Bytes writeLips(const Language &language)
{
    std::vector<Bytes> lines(100);
    for (u32 line = 0; line < lines.size(); line++)
        lines[line] = writeLine(language, line);
    return writeArchive(lines);
}

std::list<SampleFile> listLips()
{
    std::list<SampleFile> files;
    for (const Fighter &fighter : sampleFighters())
        for (const Language &language : kLanguages)
            files.emplace_back(language.firstFile + fighter.character, [&language] { return writeLips(language); });
    return files;
}

const std::list<SampleFile> lips = listLips();

constexpr TalkKey kLong[] = {{0, 1}, {6, 0}, {12, 2}, {20, 0}, {26, 1}, {34, 0}, {40, 0}};
constexpr TalkKey kShort[] = {{0, 1}, {6, 0}, {14, 2}, {22, 0}, {26, 0}};

Bytes writeTalk(std::span<const TalkKey> keys)
{
    Bytes bytes;
    for (const TalkKey &key : keys)
        bytes.put(key);
    return bytes;
}

// Each way opens them a little further.
Bytes writeJaws()
{
    constexpr i32 kWays = 8;
    Bytes bytes;
    for (i32 way = 0; way < kWays; way++)
        for (const TalkKey &key : kLong)
            bytes.put(JawKey{{Real(key.shape ? 0.1f + 0.02f * static_cast<float>(way) : 0.0f), 0.0_r, 0.0_r},
                             i32{key.frame}});
    return bytes;
}

const SampleTable longTalk("gObjTalkLong", [] { return writeTalk(kLong); });
const SampleTable shortTalk("gObjTalkShort", [] { return writeTalk(kShort); });
const SampleTable jaws("gObjJawKeys", writeJaws);

} // namespace
