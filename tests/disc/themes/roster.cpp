// Who there is and what becomes of him: costumes and other forms with models of their own, gauges, transformations,
// fusions, and what items do for him.
#include "menus/roster.h"
#include "actions/parameter_pack.h"
#include "battle/fighter/record.h"
#include "tests/disc/fighters/files.h"
#include "tests/disc/other_disc.h"

#include <algorithm>
#include <span>

namespace {

// Fills the disc's character table and the packs behind it with drawn fighters. People comes
// first: its constructor settles which sample fighter stands behind a number, hands over that
// fighter's files and writes costume counts and models. Forms then draws transformations, fusions
// and techniques that name those characters, and reads the costume counts back from the disc, so
// it can't run before People is done. drawRoster makes both, lets Forms write to the pack of
// whoever exists, and draws a gauge row for each number.
constexpr i32 kCharacters = 250, kPacks = 4150, kFirstModel = 5650, kFirstOtherModel = 3356, kOtherModels = 4;
constexpr u8 kNobody = BtlParamBlock::kNobody;

// Everybody on the disc. Whoever isn't in the sample looks and fights as somebody who is, and has forms of his own.
class People {
public:
    People(OtherDisc &disc, ThemeDraw &d) : disc_(disc), d_(d)
    {
        // Null is what marks a number as still free in the loop below, and the array has no other
        // initial value.
        std::ranges::fill(models_, nullptr);
        for (const Fighter &fighter : sampleFighters())
            models_[fighter.character] = &fighter;
        for (i32 character = 0; character < kCharacters; character++) {
            // Numbers 161 to 164 stay null unless the sample has a fighter there, and has() then
            // answers false for them.
            if (models_[character] || (kFirstSign <= character && character <= kLastSign))
                continue;
            // The address is kept, so what sampleFighters() returns has to outlive this object.
            models_[character] = &d_.any(sampleFighters());
            lendFiles(character, models_[character]->character);
        }
        // Has to come last, as it looks up the model behind each number.
        drawCostumes();
    }

    bool has(i32 character) const { return models_[character]; }
    i32 any()
    {
        // Draws again whenever it hits nobody. At most 4 of the 250 numbers are empty once the
        // constructor has run, so this soon ends; calling it earlier could recurse for long.
        const i32 character = d_.between(0, kCharacters - 1);
        return has(character) ? character : any();
    }
    i32 costumes(i32 character) { return entry(character)->modelFiles(); }

private:
    static constexpr i32 kFirstSign = 161, kLastSign = 164; // cells of the selection, and nobody

    ChrTblEntry *entry(i32 character) { return disc_.record<ChrTblEntry>(4, 1) + character; }

    void lendFiles(i32 character, i32 model)
    {
        // These are first numbers of runs with one file per character, so character 10 finds his
        // at 1820 + 10, 3900 + 10 and so on. Team faces come in pairs instead: character 10 has
        // 3420 and 3421.
        constexpr i32 kShared[] = {1820, 3900, 4400, 4650, 4900, 5150, 5400, 118802, 119052}, kTeamFaces = 3400;

        for (const i32 first : kShared)
            disc_.lend(first + character, first + model);
        for (const i32 side : {0, 1})
            disc_.lend(kTeamFaces + 2 * character + side, kTeamFaces + 2 * model + side);
        // A copy rather than a loan, because Forms later writes different parameters into the pack
        // of each character.
        disc_.file(kPacks + character) = Bytes(disc_.file(kPacks + model));
    }

    void drawCostumes()
    {
        constexpr i32 kMost = 6;

        i32 first[kCharacters], file = kFirstModel;
        // The first pass settles where everybody's models begin. It has to be finished before the
        // second, since a character may borrow from a model with a higher number.
        for (i32 character = 0; character < kCharacters; character++) {
            const i32 models = d_.chance(40) ? 1 : d_.between(2, kMost);
            d_.set(&entry(character)->experience[6], models);
            // The limit is read back from the entry just written, so the costumes field can't
            // exceed the number of costumes that have files.
            d_.set(&entry(character)->costumes, std::min(d_.between(1, models), costumes(character)));
            first[character] = file;
            // Two files per costume, without gaps: if character 0 has 3 costumes, he takes 5650 to
            // 5655 and character 1 begins at 5656. Nobody's numbers take up room as well, which
            // the second pass fills with empty files.
            file += 2 * costumes(character);
        }
        for (i32 character = 0; character < kCharacters; character++) {
            const Fighter *model = models_[character];
            for (i32 i = 0; i < 2 * costumes(character); i++) {
                if (!model)
                    disc_.file(first[character] + i) = Bytes();
                else if (model->character == character)
                    disc_.file(first[character] + i) = writeFighterModel(dress(*model));
                else
                    disc_.lend(first[character] + i, first[model->character] + i % (2 * costumes(model->character)));
            }
        }
        // Models that belong to no character. Forms refers to them by numbers from 256 on.
        for (i32 i = 0; i < kOtherModels; i++)
            disc_.file(kFirstOtherModel + i) = writeFighterModel(dress(d_.any(sampleFighters())));
    }

    // Each costume has a cut of its own.
    Fighter dress(Fighter fighter)
    {
        constexpr Hat kHats[] = {Hat::kNone, Hat::kSailor, Hat::kCook, Hat::kRain, Hat::kTop, Hat::kCap, Hat::kBand};
        constexpr i32 kMostBeads = 91;

        // The fighter came by value, so the sample's own record keeps its look.
        fighter.hat = d_.any(kHats);
        fighter.hasScarf = d_.chance(50);
        fighter.hasSash = d_.chance(50);
        fighter.beads = d_.chance(70) ? 0 : d_.between(1, kMostBeads);
        fighter.pictureSize = d_.chance(70) ? 64 : 128;
        return fighter;
    }

    OtherDisc &disc_;
    ThemeDraw &d_;
    const Fighter *models_[kCharacters]; // null for nobody
};

// Who he becomes and whom he sees beside him: another fighter, or a model of its own.
class Forms {
public:
    Forms(ThemeDraw &d, People *people) : d_(d), people_(*people) {}

    void draw(BtlParamPack *pack)
    {
        BtlParamBlock *p = &pack->parameters;
        d_.set(&p->transformMode, d_.between(0, 3));
        d_.set(&p->transformOptions, d_.flags(0xFF));
        for (i32 slot = 0; slot < BtlParamBlock::kTransforms; slot++)
            drawTransformation(p, slot);
        for (i32 slot = 0; slot < 3; slot++)
            drawFusion(p, slot);
        for (i32 slot = 0; slot < BtlSuperBlock::kSlots; slot++)
            drawTechnique(&pack->techniques, slot);
    }

private:
    // Lies above what a byte holds, so it can't be mistaken for a character, whose numbers end at
    // 249.
    static constexpr i32 kFirstOther = 256;

    void drawTransformation(BtlParamBlock *p, i32 slot)
    {
        d_.set(&p->transformTarget[slot], d_.chance(30) ? i32{kNobody} : people_.any());
        d_.set(&p->transformCost[slot], d_.between(0, 5));
        d_.set(&p->transformMotion[slot], d_.between(0, 4));
        d_.set(&p->transformKind[slot], d_.between(0, 10));
        const bool isOther = d_.chance(30);
        d_.set(&p->transformExtra[slot], isOther ? kFirstOther : people_.any());
        // For a model of its own the number stays 256 and the costume, 0 to 3, picks one of the
        // four. For a character the field is read back, so the costumes fit whoever is really
        // named there.
        const i32 looks = isOther ? kOtherModels : people_.costumes(p->transformExtra[slot] & 0xFF);
        for (u8 &costume : p->transformCostume[slot])
            d_.set(&costume, d_.between(0, looks - 1));
    }

    void drawFusion(BtlParamBlock *p, i32 slot)
    {
        d_.set(&p->fusionTarget[slot], d_.chance(20) ? i32{kNobody} : people_.any());
        d_.set(&p->fusionCost[slot], d_.between(1, 3)); // computers take none for nothing
        d_.set(&p->fusionKind[slot], d_.between(1, 2));
        for (u8 &partner : p->fusionPartner[slot])
            d_.set(&partner, d_.chance(10) ? i32{kNobody} : people_.any());
        // Depends on the loop above: the first partner is repeated here, and somebody else is
        // drawn if that place is empty.
        d_.set(&p->fusionExtra[slot], p->fusionPartner[slot][0] == kNobody ? people_.any() : p->fusionPartner[slot][0]);
    }

    // Those that catch their victim.
    void drawTechnique(BtlSuperBlock *t, i32 slot)
    {
        constexpr u32 kForms =
            BtlSuperBlock::kSacrifice | BtlSuperBlock::kVictimChangesForm | BtlSuperBlock::kPartnerLikeUser;
        constexpr i32 kBodyExchange = 640, kNone = -1, kSteps = 5;

        // Flags outside kForms are kept. Drawing from flags that were themselves drawn makes each
        // of the three rarer than a single draw would.
        d_.set(&t->flags[slot], (t->flags[slot] & ~kForms) | d_.flags(d_.flags(kForms)));
        if (d_.chance(10))
            d_.set(&t->id[slot], kBodyExchange);
        d_.set(&t->stepCount[slot], d_.between(1, kSteps));
        d_.set(&t->lastStep[slot], d_.between(kNone, kSteps - 1));
        d_.set(&t->loadWaitStep[slot], d_.between(kNone, kSteps - 1));
        d_.set(&t->partnerValue[slot], d_.between(1, 3));
        for (i32 costume = 0; costume < 4; costume++) {
            const i32 other = d_.chance(50) ? kNone : kFirstOther + d_.between(0, kOtherModels - 1);
            // The partner is drawn even if a model of its own or none is taken, because his
            // costume count bounds throwCostume.
            const i32 partner = people_.any();
            // The two fields are indexed the other way round: costume before slot here, slot
            // before costume in the next line. Other models are told apart by the number itself
            // here, 256 to 259, and not by the costume as in transformations.
            d_.set(&t->throwChara[costume][slot], d_.chance(50) ? partner : other);
            d_.set(&t->throwCostume[slot][costume], d_.between(0, people_.costumes(partner) - 1));
        }
    }

    ThemeDraw &d_;
    People &people_;
};

// What he begins a battle with.
void drawGauges(ThemeDraw &d, BtlGaugeRow *row)
{
    constexpr i32 kMostHealth = 60000, kMostStocks = 7;

    d.set(&row->health, d.between(BtlGauge::kHealthBar, kMostHealth));
    d.set(&row->ki, d.between(0, BtlGauge::kMaxKi));
    d.set(&row->blastStocks, d.between(1, kMostStocks));
}

void drawRoster(OtherDisc &disc, ThemeDraw &d)
{
    constexpr i32 kBattlePack = 2, kGauges = 8, kParameters = 2;

    People people(disc, d);
    Forms forms(d, &people);
    for (i32 character = 0; character < kCharacters; character++) {
        // Nobody's pack is left alone, while the gauge table has a row for all 250 numbers.
        if (people.has(character))
            forms.draw(disc.record<BtlParamPack>(kPacks + character, kParameters));
        drawGauges(d, disc.record<BtlGaugeRow>(kBattlePack, kGauges) + character);
    }
}

// Nothing else can name this object, so its constructor, run at start-up, is what makes drawRoster
// known.
const DiscTheme roster("roster", drawRoster);

} // namespace
