/*
 * Turns requests about an object's look into bits of its flags and into tint values.
 * BtlObj_InitFlags reads the model and the files, so they must be bound first. Colour modes are
 * collected in colourModes and reduced to what shows, while parts are switched bit by bit. Whether
 * a node is drawn isn't stored: it is worked out from the flags and a rule table that the model
 * selects.
 */
#include "objects/look.h"

#include "actions/parameters.h"
#include "objects/object.h"

#include <algorithm>
#include <span>

namespace {

constexpr i32 kPresets = 11;
constexpr i32 kModelsSet = -1;

// The two sets differ where the aura's colour would be hard to see.
constexpr u8 kTints[2][kPresets][3] = {
    {{63, 63, 255},
     {255, 63, 255},
     {142, 142, 25},
     {255, 63, 63},
     {63, 255, 63},
     {63, 100, 255},
     {255, 63, 63},
     {128, 63, 255},
     {142, 255, 25},
     {142, 255, 25},
     {142, 255, 25}},
    {{63, 63, 255},
     {255, 63, 255},
     {142, 142, 25},
     {255, 63, 63},
     {0, 171, 0},
     {63, 100, 255},
     {255, 63, 63},
     {128, 63, 255},
     {142, 142, 32},
     {142, 142, 32},
     {142, 142, 32}},
};

// From the most important one on.
struct ColourMode {
    i32 mode;
    u32 colour;
};
constexpr ColourMode kColourModes[] = {
    {3, BtlObj::kBlack},        {2, BtlObj::kFades},     {6, BtlObj::kTinted},      {0, BtlObj::kPlainColour},
    {1, BtlObj::kSecondColour}, {4, BtlObj::kInvisible}, {5, BtlObj::kSeenThrough},
};

// Nodes that depend on a draw flag while the object is shown: drawn with it, or drawn unless it is set.
struct PartRule {
    i32 first, last;
    u32 flag;
    bool drawnWith;
};
constexpr u32 kPart2 = BtlObj::partFlag(2), kPart3 = BtlObj::partFlag(3), kPart4 = BtlObj::partFlag(4),
              kPart5 = BtlObj::partFlag(5);

constexpr PartRule kUsualParts[] = {
    {64, 64, kPart2, true},  {65, 65, kPart3, true},   {66, 66, kPart2, false},
    {67, 67, kPart3, false}, {111, 111, kPart4, true}, {118, 118, BtlObj::kAlternateParts, false},
};
constexpr PartRule kFirstScheme[] = {
    {21, 30, kPart3, false}, {35, 44, kPart2, false}, {66, 66, kPart2, true}, {67, 67, kPart3, true}};
// Used only while part 5 shows, so both rules hide their nodes. Nodes 21 to 30 have no rule here
// and are drawn whatever part 3 says.
constexpr PartRule kFirstSchemeWithPart5[] = {{35, 44, kPart5, false}, {64, 67, kPart5, false}};
constexpr PartRule kSecondScheme[] = {{35, 44, kPart2, false}, {64, 64, kPart2, true}};
constexpr PartRule kThirdScheme[] = {
    {21, 30, kPart2, false}, {35, 44, kPart3, false}, {64, 64, kPart2, true},
    {65, 65, kPart3, true},  {66, 66, kPart2, false}, {67, 67, kPart3, false},
};

bool shows(const BtlObj *object, u32 flag)
{
    // While the object is hidden its parts count as off, though their bits stay set.
    return object->flags & BtlObj::kShown && object->flags & flag;
}

std::span<const PartRule> partRulesOf(const BtlObj *object)
{
    const u32 flags = object->model->flags;
    // Tested in this order, so a model with several of these bits gets the first scheme that
    // matches.
    if (flags & ModelHeader::kFirstParts)
        return shows(object, kPart5) ? std::span<const PartRule>(kFirstSchemeWithPart5) : kFirstScheme;
    if (flags & ModelHeader::kSecondParts)
        return kSecondScheme;
    if (flags & ModelHeader::kThirdParts)
        return kThirdScheme;
    return kUsualParts;
}

u32 modelsColour(const BtlObj *object)
{
    return object->model->flags & ModelHeader::kSecondColour ? BtlObj::kSecondColour : BtlObj::kPlainColour;
}

} // namespace

void BtlObj_InitFlags(BtlObj *object)
{
    // This replaces the whole word, so part bits and colours set earlier are lost.
    object->flags = BtlObj::kShown | BtlObj::kOpaque | BtlObj::kMayBeSeenThrough | modelsColour(object);
    if (object->type == BtlObj::kFighter || object->type == BtlObj::kLoaderModel)
        object->flags |= BtlObj::kCastsShadow | BtlObj::kProjectedShadow;
    else if (object->type != BtlObj::kEffect)
        object->flags |= BtlObj::kCastsShadow | BtlObj::kFlatShadow;
    if (object->model->flags & ModelHeader::kGlows)
        object->flags |= BtlObj::kGlows;

    if (const BtlParamBlock *parameters = object->files.parameters)
        BtlObj_SetColorPreset(object, parameters->auraKind, kModelsSet);
    else
        BtlObj_SetColorPreset(object, 0, 0);
}

void BtlObj_SetColorPreset(BtlObj *object, i32 row, i32 set)
{
    if (set < 0)
        set = object->model->flags & ModelHeader::kSecondColour ? 1 : 0;
    else if (set > 1)
        set = 0;
    // A row outside 0 to 10 falls back to row 0, so row 11 gives 63, 63, 255.
    const auto &[red, green, blue] = kTints[set][0 <= row && row < kPresets ? row : 0];
    object->tint = {Real(i32{red}), Real(i32{green}), Real(i32{blue})};
    object->tintStrength = 40.0_r;
    object->tintAlpha = 65.0_r;
}

void BtlObj_SetColorMode(BtlObj *object, i32 mode, i32 on)
{
    constexpr i32 kEndAll = 7;
    // The mode is a shift count, so it must be 0 to 31. Mode 7 clears all requests whatever `on`
    // says.
    const u32 bit = 1u << mode;
    object->colourModes = on ? object->colourModes | bit : object->colourModes & ~bit;
    if (mode == kEndAll)
        object->colourModes = 0;

    // The table runs from the most important mode down, so the first one asked for wins. With 1
    // and 2 both on, 2 shows; once 2 is turned off, 1 shows again. With none, the model's own
    // colour returns.
    u32 colour = modelsColour(object);
    for (const ColourMode &c : kColourModes) {
        if (object->colourModes >> c.mode & 1) {
            colour = c.colour;
            break;
        }
    }
    // A fade keeps the second colour if that is set now, so the result depends on the flags before
    // the call and not on colourModes alone.
    if (colour == BtlObj::kFades)
        colour |= object->flags & BtlObj::kSecondColour;
    object->flags = (object->flags & ~BtlObj::kColours) | colour;
}

i32 BtlObj_GetColorMode(const BtlObj *object)
{
    // Each of these modes has an entry in kColourModes, which the use of find_if's result relies
    // on. As 1 is asked before 2, a fade that kept the second colour is reported as mode 1.
    for (const i32 mode : {0, 1, 2, 3, 4, 6, 5}) {
        const auto isMode = [mode](const ColourMode &c) { return c.mode == mode; };
        if (object->flags & std::find_if(std::begin(kColourModes), std::end(kColourModes), isMode)->colour)
            return mode;
    }
    return 0;
}

void BtlObj_SetPartVisible(BtlObj *object, i32 group, i32 on)
{
    constexpr u32 kFirstParts = 0xFFFF;
    // Clears the low 16 bits, which hold all part bits, and leaves the colour byte and what lies
    // above it. Group 1 shares its bit with kCastsShadow, so it comes back on, while parts 2 to 5
    // end up off.
    if (group == 5) {
        object->flags &= ~kFirstParts;
        object->flags |= BtlObj::kShown | BtlObj::kOpaque | BtlObj::kCastsShadow;
        if (object->model->flags & ModelHeader::kGlows)
            object->flags |= BtlObj::kGlows;
        return;
    }
    if (group < 0 || group > 5)
        return;
    const u32 flag = group == 0 ? BtlObj::kShown : BtlObj::partFlag(group);
    if (on)
        object->flags |= flag;
    else if (object->flags & BtlObj::kShown) // a hidden object keeps its parts
        object->flags &= ~flag;
}

i32 BtlObj_IsPartVisible(const BtlObj *object, i32 group)
{
    if (group < 0 || group > 4)
        return 0;
    return shows(object, group == 0 ? BtlObj::kShown : BtlObj::partFlag(group));
}

i32 BtlObj_IsNodeShown(const BtlObj *object, i32 node)
{
    // The first rule whose range holds the node decides. With the usual parts and part 2 on, node
    // 64 is drawn and 66 isn't; with part 2 off it is the other way round. A hidden object gives
    // the same answer as one with its parts off.
    for (const PartRule &rule : partRulesOf(object)) {
        if (rule.first <= node && node <= rule.last)
            return shows(object, rule.flag) == rule.drawnWith;
    }
    return 1;
}

void BtlObj_SetAlphaBias(BtlObj *object, i32 bias)
{
    // Just the low 8 bits are kept, so 256 would become 0.
    object->alphaBias = static_cast<u8>(bias);
}
