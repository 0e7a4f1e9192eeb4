// The fighters' models: their sizes, which nodes they have and what hangs on them, jaws and other faces, parts that
// come and go.
#include "gs/registers.h"
#include "objects/chains.h"
#include "objects/object.h"
#include "sys/gfx/texture_set.h"
#include "tests/disc/archive.h"
#include "tests/disc/model.h"
#include "tests/disc/themes/entries.h"

#include <bit>

namespace {

// Entries of a model's file, counted from 1.
enum { kModel = 3, kMouths, kTextures = 12, kEyes, kMouthTextures, kChains = 23, kHurtTextures = 26, kHurtEyes = 52 };

// Nodes below 71 are those of the body. Links and strings use the loose ones from here on, and
// drawNodes gives missing body nodes such a number.
constexpr i32 kFirstLoose = 71, kLast = 125;

void drawFreeLink(ThemeDraw &d, ObjChainDefinition *c, i32 i)
{
    // The first three links hang on nodes 71, 72 and 73; later ones may take any number up to 125,
    // the body's included.
    d.set(&c->freeNodes[i], i < 3 ? kFirstLoose + i : d.between(0, kLast));
    for (Real *axis : {&c->axisX[i], &c->axisY[i], &c->axisZ[i]})
        d.set(axis, d.chance(10) ? 0.f : d.between(-1.f, 1.f));
    d.set(&c->twistReference[i], d.between(0, 2));
    d.set(&c->twistOffset[i], d.between(-180, 180));
    d.set(&c->twistLimit[i], d.chance(50) ? 0 : d.between(1, 180));
    d.set(&c->inertia[i], d.between(0.f, 2.f));
    d.set(&c->inertiaBlend[i], d.between(0.f, 1.f));
    d.set(&c->breezeSpeed[i], d.between(-20, 20));
    d.set(&c->breezePhase[i], d.between(-180, 180));
    d.set(&c->swayLimit[i], d.between(0, 180));
    d.set(&c->swayScale[i], d.between(0.f, 3.f));
    d.set(&c->turn[i], d.between(0.f, 1.f));
    d.set(&c->mostAngle[i], d.between(0, 180));
    d.set(&c->restPull[i], d.between(0.f, 3.f));
    d.set(&c->lift[i], d.between(-2.f, 2.f));
    d.set(&c->follow[i], d.between(0, 100));
}

void drawHingedLink(ThemeDraw &d, ObjChainDefinition *c, i32 i)
{
    // Half of them get 0, which is no loose node.
    d.set(&c->hingedNodes[i], d.chance(50) ? 0 : d.between(kFirstLoose, kLast));
    d.set(&c->hingedRestAngle[i], d.between(-90, 90));
    d.set(&c->hingedLift[i], d.between(-2.f, 2.f));
    d.set(&c->hingedSwayScale[i], d.between(0.f, 3.f));
    // The ranges meet at 0, so the lower limit can't exceed the upper. The rest angle is drawn
    // apart from them and may lie outside.
    d.set(&c->hingedLowerLimit[i], d.between(-90, 0));
    d.set(&c->hingedUpperLimit[i], d.between(0, 90));
}

void drawModel(ThemeDraw &d, ModelHeader *model)
{
    constexpr u32 kParts[] = {0, ModelHeader::kFirstParts, ModelHeader::kSecondParts, ModelHeader::kThirdParts};
    constexpr u32 kKinds =
        ModelHeader::kFirstParts | ModelHeader::kSecondParts | ModelHeader::kThirdParts | ModelHeader::kJaw;
    // At most one of the three part flags is set, as one value of kParts is taken after all were
    // cleared. kSecondColour isn't among the cleared ones, so a model that had it keeps it.
    d.set(&model->flags,
          (model->flags & ~kKinds) | d.any(kParts) | d.flags(ModelHeader::kJaw) | d.flags(ModelHeader::kSecondColour));
    // The ranges touch at 80, so if both are other than 0 the fade doesn't end before it starts.
    // Either may be 0 without the other.
    d.set(&model->fadeStart, d.chance(50) ? 0.f : d.between(10.f, 80.f));
    d.set(&model->fadeEnd, d.chance(50) ? 0.f : d.between(80.f, 200.f));
}

ModelPart *firstPart(ModelHeader *model)
{
    // The header stores the distance in bytes from its own start.
    return reinterpret_cast<ModelPart *>(reinterpret_cast<u8 *>(model) + model->parts);
}

// Nodes that follow one another become chains of up to eight.
void drawStrings(ThemeDraw &d, ModelHeader *model)
{
    constexpr i32 kLongest = 8;

    i32 length = 1;
    // Looks at neighbouring pairs and ends at the last part, which has none after it.
    for (ModelPart *part = firstPart(model); ModelPart *next = part->following(); part = next) {
        bool hangs = false;
        d.set(&hangs, d.chance(60));
        if (!hangs || part->pops != 1 || part->node < kFirstLoose || next->node < kFirstLoose || length == kLongest) {
            length = 1;
            continue;
        }
        length++;
        part->pops = 0;
        next->pops++;
        // From now on the part before is what this one hangs on, so its pivot becomes the second
        // one here. The rest position is worked out from it below and needs the new value.
        next->pivots[1] = part->pivots[0];
        const auto way = [next](Real Vec4::*axis) {
            return Real(float(next->pivots[0].*axis) - float(next->pivots[1].*axis));
        };
        // The way from the parent's pivot to its own: with 10 for the parent and 13 for itself on
        // an axis, the rest is 3. The fourth component is kept.
        next->rest = {way(&Vec4::x), way(&Vec4::y), way(&Vec4::z), next->rest.w};
    }
}

bool hasNode(ModelHeader *model, i32 node)
{
    // Ends with null if the whole list has been passed, which counts as false.
    ModelPart *part = firstPart(model);
    while (part && part->node != node)
        part = part->following();
    return part;
}

// Few bodies have all nodes. What hung on a missing one hangs on another, whose number nobody knows.
void drawNodes(ThemeDraw &d, ModelHeader *model)
{
    constexpr i32 kAlwaysThere = 3, kSash = 17; // where the sample's gaps are closed

    for (ModelPart *part = firstPart(model); part; part = part->following()) {
        // Applies to nodes 4 to 70. The part and its mesh stay where they are; what changes is the
        // number.
        const bool mayLack = part->node > kAlwaysThere && part->node < kFirstLoose;
        const i32 other = d.between(kFirstLoose, BtlObj::kNodes - 1);
        // The search through the whole model keeps node numbers unique, including those given out
        // earlier in this loop. The sash's node is spared where the model has seams.
        if (mayLack && !(part->node == kSash && model->seams) && !hasNode(model, other) && d.chance(3))
            d.set(&part->node, other);
    }
}

void drawSize(ThemeDraw &d, ModelHeader *model)
{
    // Both heights get the same value and the centre half of it: 40 gives 40, 40 and 20.
    const float height = d.chance(80) ? float(model->height) : d.between(8.f, 70.f);
    d.set(&model->height, height);
    d.set(&model->secondHeight, height);
    d.set(&model->centerHeight, height / 2);
    d.set(&model->width, d.chance(80) ? float(model->width) : d.between(1.f, 12.f));
    d.set(&model->proportion, d.chance(50) ? 1.1f : d.between(0.5f, 4.f));
}

i32 sizeOfPictures(const Bytes &textures)
{
    const auto *set = reinterpret_cast<const TexSet *>(textures.data());
    // The offset counts words of 4 bytes. The width is stored as a power of two, so 6 means 64
    // pixels and 7 means 128.
    const auto *record = reinterpret_cast<const TexRecord *>(textures.data() + 4 * set->recordOffset);
    return 1 << std::bit_cast<GsTex0>(record->tex0).log2Width;
}

void drawPictures(ThemeDraw &d, i32 size, Bytes *textures)
{
    // Three outcomes: -1, if set() leaves it, keeps the entry as it is, 0 empties it, and 1 to 3
    // replace it with that many pictures.
    i32 count = -1;
    d.set(&count, d.between(0, 3));
    std::vector<Canvas> pictures;
    for (i32 i = 0; i < count; i++)
        pictures.emplace_back(size, size, Colour{static_cast<u8>(d.between(0, 255)), 120, 100});
    if (count >= 0)
        *textures = count ? writeFacePictures(pictures) : Bytes();
}

// Mouths are other heads here, which have another picture, too.
void drawFace(ThemeDraw &d, std::vector<Bytes> *file)
{
    constexpr i32 kHead = 47, kMouth = 48, kShapesWithPictures = 4;

    // Turns the numbers of the enum, counted from 1, into places in the vector, which has to reach
    // entry 52.
    const auto entry = [file](i32 number) -> Bytes & { return (*file)[static_cast<u32>(number) - 1]; };
    bool hasMouths = false, looksHurt = false;
    d.set(&hasMouths, d.chance(40));
    d.set(&looksHurt, d.chance(50));
    // New pictures take the size of the model's own textures.
    const i32 size = sizeOfPictures(entry(kTextures));
    if (looksHurt)
        entry(kHurtTextures) = entry(kTextures);
    for (const i32 eyes : {kEyes, kHurtEyes})
        drawPictures(d, size, &entry(eyes));
    for (i32 i = 0; i < kShapesWithPictures; i++)
        drawPictures(d, size, &entry(kMouthTextures + i));

    // Points into one entry's bytes. Other entries may be replaced below, but this one and the
    // vector itself mustn't be resized while the loop runs.
    auto *model = reinterpret_cast<ModelHeader *>(entry(kModel).data());
    // Swaps the numbers of head and mouth. A part is visited once, so a number that was just
    // changed isn't changed back.
    for (ModelPart *part = firstPart(model); hasMouths && part; part = part->following()) {
        if (part->node == kMouth)
            part->node = kHead;
        else if (part->node == kHead && part->hasMesh) {
            part->node = kMouth;
            for (i32 shape = 0; shape < BtlObj::kMouths; shape++)
                if (d.chance(70))
                    entry(kMouths + shape) = Bytes().add(part->mesh, static_cast<u32>(part->next) - sizeof *part);
        }
    }
}

void drawSkeletons(OtherDisc &disc, ThemeDraw &d)
{
    for (const i32 file : fighterModels(disc)) {
        std::vector<Bytes> entries = readArchive(disc.file(file));
        drawFace(d, &entries);
        // Entries may have changed size in drawFace, so the file is written anew before the
        // pointer to its model is taken. The steps after this change the file in place.
        disc.file(file) = writeArchive(entries);
        auto *model = disc.record<ModelHeader>(file, kModel);
        drawModel(d, model);
        drawSize(d, model);
        // Comes before drawNodes, which gives body parts loose numbers; in the other order those
        // parts could be hung up as strings.
        drawStrings(d, model);
        drawNodes(d, model);
        // A model without chains has an empty entry there, with no definition to write to.
        if (entries[kChains - 1].size() == 0)
            continue;
        auto *chains = disc.record<ObjChainDefinition>(file, kChains);
        for (i32 i = 0; i < ObjChainDefinition::kFreeSlots; i++)
            drawFreeLink(d, chains, i);
        for (i32 i = 0; i < ObjChainDefinition::kHingedSlots; i++)
            drawHingedLink(d, chains, i);
    }
}

// Registered through its constructor, like the other themes.
const DiscTheme skeletons("skeletons", drawSkeletons);

} // namespace
