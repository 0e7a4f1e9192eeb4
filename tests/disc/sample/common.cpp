// The files that stay loaded from the boot on.
#include "tests/disc/archive.h"
#include "tests/disc/battle_tables.h"
#include "tests/disc/computer_play.h"
#include "tests/disc/cuts.h"
#include "tests/disc/effects.h"
#include "tests/disc/font.h"
#include "tests/disc/model.h"
#include "tests/disc/pad_icons.h"
#include "tests/disc/sample.h"

namespace {

// Assembles the archives of sample files 5 and 2, and registers them beside the effect pack and
// the tables for fonts, prompts and the computer's choices. The tables don't go into these
// archives: the boot program collects them through the SampleTable list. In an archive the
// position is what identifies an entry, so the empty braces hold places: the pad icons have to be
// the eighth entry here, with the three controller messages behind them.
Bytes writeBootFile()
{
    return writeArchive({
        writeFont(20),
        writeFont(17, true),
        {},
        {},
        {},
        {},
        {},
        writePadIcons(),
        writeText(u"Connect controller 1."),
        writeText(u"Connect controller 2."),
        writeText(u"Connect both controllers."),
    });
}

// Sixteen entries, with the common body as the thirteenth. Taking out an empty one would shift all
// that follow.
Bytes writeBattlePack()
{
    return writeArchive({
        writeLightTextures(),
        {},
        writeMotionFlags(),
        writeComputerPlay(),
        writeSharedCuts(),
        writeVoiceTable(),
        writeAttackRows(),
        writeGaugeRows(),
        writePromptRows(),
        {},
        {},
        {},
        writeCommonBody(),
        {},
        {},
        {},
    });
}

const SampleTable tags("gFontTags", writeTagTable);
const SampleTable tagNames("gFontTagNames", writeTagNames);
const SampleTable colourKeyword("gFontColorKeyword", writeColourKeyword);
const SampleTable iconEntries("gFontIconEntries", writeIconEntries);
const SampleTable iconSequences("gFontIconSeqs", writeIconSequences);
const SampleTable iconDefinitions("gFontIconDefs", writeIconDefinitions);
const SampleTable promptButtons("gHudPromptIconDefs", writePromptButtons);
const SampleTable promptSigns("gHudPromptIconDefs16", writePromptSigns);
const SampleTable cueIcons("gHudPromptCueDefs", writeCueIcons);

// The writer of a table is called without arguments, so each lambda fixes the two numbers for its
// table.
const SampleTable choices("gAiKind0Choices", [] { return writeComputerChoices(14, 8); });
const SampleTable choicesAtHits("gAiKind1Choices", [] { return writeComputerChoices(14, 8); });
const SampleTable choicesAtFalls("gAiKind2Choices", [] { return writeComputerChoices(14, 4); });
const SampleTable choicesInAnswer("gAiKind3Choices", [] { return writeComputerChoices(20, 8); });
const SampleTable choicesElsewhere("gAiKind4Choices", [] { return writeComputerChoices(14, 4); });
const SampleTable answers("gAiKind5Choices", [] { return writeComputerChoices(4, 8); });

const SampleFile bootFile(5, writeBootFile);
const SampleFile battlePack(2, writeBattlePack);
const SampleFile effectPack(3, writeEffectPack);

} // namespace
