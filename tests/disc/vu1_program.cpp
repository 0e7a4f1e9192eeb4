#include "tests/disc/vu1_program.h"

#include "tests/gs/vu1_code.h"

#include <algorithm>
#include <bit>
#include <stdexcept>

namespace {

enum Lane : u32 { kLaneX, kLaneY, kLaneZ, kLaneW };

// Integer registers.
enum Integer : u32 { kZero, kTop, kIn, kLeft, kOut, kOut2, kFirst, kFirst2, kTemp };

// Vectors. Matrices take four.
enum Vector : u32 {
    kVf0, // 0, 0, 0, 1
    kScreen = 1,
    kBoneA = 5,
    kBoneB = 9,
    kPivotA = 13,
    kPivotB = 14,
    kColour = 15,
    kColour2 = 16,
    kLight = 17,
    kIn0 = 21,
    kA = 22,
    kB = 23,
    kPlace = 24,
    kCoordinates = 25, // z is 1
    kNormal = 26,
    kSum = 27,
    kResult = 28,
};

class Assembler {
public:
    void lower(u32 word) { add({word, kVuUpperNop}); }
    void upper(u32 word) { add({kVuLowerNop, word}); }

    void load(u32 lanes, u32 to, u32 base, i32 offset) { lower(vuLower(0x00, lanes, to, base, offset)); }
    void loadMatrix(u32 to, i32 address)
    {
        for (i32 row = 0; row < 4; row++)
            load(kXyzw, to + static_cast<u32>(row), kZero, address + row);
    }
    void store(u32 from, u32 base, i32 offset) { lower(vuLower(0x01, kXyzw, base, from, offset)); }
    void addInteger(u32 to, u32 from, u32 value) { lower(vuLower(0x08, value >> 11, to, from, value & 0x7FF)); }
    void sumIntegers(u32 to, u32 a, u32 b) { lower(0x40u << 25 | b << 16 | a << 11 | to << 6 | 0x30); }

    void subtract(u32 lanes, u32 to, u32 a, u32 b) { upper(vuUpper(0x2C, lanes, to, a, b)); }
    void sum(u32 lanes, u32 to, u32 a, u32 b) { upper(vuUpper(0x28, lanes, to, a, b)); }
    void multiplyByLane(u32 lanes, u32 to, u32 a, u32 b, Lane lane) { upper(vuUpper(0x18 + lane, lanes, to, a, b)); }
    void multiplyByQ(u32 lanes, u32 to, u32 a) { upper(vuUpper(0x1C, lanes, to, a, 0)); }
    void toInteger(u32 lanes, u32 to, u32 from, u32 fractionForm)
    {
        upper(vuUpperSpecial(0x14 + fractionForm, lanes, from, to));
    }

    // A point, or without the translation a direction, by a matrix.
    void transform(u32 to, u32 matrix, u32 vector, bool isPoint)
    {
        upper(vuUpperSpecial(0x18 + kLaneX, kXyzw, matrix, vector));
        upper(vuUpperSpecial(0x08 + kLaneY, kXyzw, matrix + 1, vector));
        if (!isPoint)
            return upper(vuUpper(0x08 + kLaneZ, kXyzw, to, matrix + 2, vector));
        upper(vuUpperSpecial(0x08 + kLaneZ, kXyzw, matrix + 2, vector));
        upper(vuUpper(0x08 + kLaneW, kXyzw, to, matrix + 3, kVf0));
    }

    // value / 2 + 1 / 2, between one and another place of a texture.
    void toTexture(u32 lanes, u32 to, u32 from)
    {
        add({std::bit_cast<u32>(0.5f), kVuUpperNop | kVuImmediate});
        upper(vuUpper(0x1E, lanes, to, from, 0));
        upper(vuUpper(0x22, lanes, to, to, 0));
    }

    // Notes whether a place in clip space is out of the picture. Four instructions later, testClipped() leaves in the
    // first integer register whether one of the last three was.
    void clip(u32 place) { upper(vuUpperSpecial(0x1F, kXyz, place, place)); }
    void testClipped() { lower(0x12u << 25 | 0x3FFFF); }

    void kick(u32 address) { lower(vuLowerSpecial(0x6C, 0, 0, address)); }

    i32 here() const { return static_cast<i32>(code_.size()); }
    // Each instruction behind a branch is done too. `arriveFrom` ends the way that skipIfZero began.
    i32 skipIfZero(u32 reg)
    {
        const i32 from = here();
        lower(vuLower(0x28, 0, kZero, reg, 0));
        add({});
        return from;
    }
    void arriveFrom(i32 branch)
    {
        code_[static_cast<std::size_t>(branch)].lower |= static_cast<u32>(here() - branch - 1);
    }
    void branchUnlessZero(u32 reg, i32 target)
    {
        lower(vuLower(0x29, 0, kZero, reg, target - here() - 1));
        add({});
    }
    // Ends, and goes on at `target` with the next batch.
    void endBatch(i32 target)
    {
        add({vuLower(0x20, 0, 0, 0, target - here() - 1), kVuUpperNop | kVuEnd});
        add({});
    }
    void skipTo(i32 address)
    {
        while (here() < address)
            add({});
    }
    void end()
    {
        add({kVuLowerNop, kVuUpperNop | kVuEnd});
        add({});
    }

    // The VIF data that loads it, filled up to a number of instructions.
    Bytes image(i32 instructions)
    {
        constexpr i32 kMostAtOnce = 256;
        constexpr u32 kMpg = 0x4A000000;
        if (here() > instructions)
            throw std::runtime_error("a vector program is too long");
        skipTo(instructions);
        Bytes bytes;
        for (i32 at = 0; at < instructions; at += kMostAtOnce) {
            const i32 count = std::min(instructions - at, kMostAtOnce);
            bytes.u32s({0, kMpg | static_cast<u32>(count & 0xFF) << 16 | static_cast<u32>(at)});
            for (i32 i = at; i < at + count; i++)
                bytes.put(code_[static_cast<std::size_t>(i)]);
        }
        return bytes.align(16);
    }

private:
    void add(const VuInstruction &instruction) { code_.push_back(instruction); }

    std::vector<VuInstruction> code_;
};

// Where a program's data lie: constants from 0 on, batches from the top of the buffer that was just filled.
struct Layout {
    i32 entry;       // where a batch begins
    i32 firstVertex; // from the top
    u32 vertexSize;  // in quadwords
    i32 screen;
};

constexpr u32 kOutputSize = 3; // texture coordinates, colour, place

// The register at the head of a batch's output is a packet of its own.
constexpr u32 kRegisterSize = 2;

void kickVertices(Assembler &code, u32 output)
{
    code.addInteger(output, output, kRegisterSize);
    code.kick(output);
}

void kickAll(Assembler &code, u32 output)
{
    code.kick(output);
    kickVertices(code, output);
}

// Begins the batch's output at `out`: a register to set, then the tag of the vertices.
void putHeader(Assembler &code, u32 out, u32 valueBase, i32 value, i32 tag)
{
    const struct {
        u32 base;
        i32 offset;
    } header[] = {{kTop, 0}, {valueBase, value}, {kTop, tag}};
    i32 at = 0;
    for (const auto &[base, offset] : header) {
        code.load(kXyzw, kResult, base, offset);
        code.store(kResult, out, at++);
    }
}

void beginBatch(Assembler &code, const Layout &layout, i32 tag)
{
    code.lower(vuLowerSpecial(0x68, 0, kTop, 0));
    code.lower(vuLower(0x04, kX, kLeft, kTop, tag));
    code.addInteger(kTemp, kZero, 0x7FFF);
    code.lower(0x40u << 25 | kTemp << 16 | kLeft << 11 | kLeft << 6 | 0x34); // without the tag's other bits
    code.addInteger(kIn, kTop, static_cast<u32>(layout.firstVertex));
    code.sumIntegers(kOut, kIn, kLeft);
    for (u32 i = 1; i < layout.vertexSize; i++)
        code.sumIntegers(kOut, kOut, kLeft);
    code.addInteger(kFirst, kOut, 0);
}

void loadScreen(Assembler &code, const Layout &layout)
{
    code.loadMatrix(kScreen, layout.screen);
    code.sum(kXyz, kCoordinates, kVf0, kVf0);
    code.upper(vuUpper(0x00 + kLaneW, kZ, kCoordinates, kVf0, kVf0));
}

void loadBones(Assembler &code)
{
    code.loadMatrix(kBoneA, 0);
    code.loadMatrix(kBoneB, 4);
    code.load(kXyzw, kPivotA, kZero, 8);
    code.load(kXyzw, kPivotB, kZero, 9);
}

void loadColour(Assembler &code, u32 to, i32 address)
{
    code.load(kXyzw, to, kZero, address);
    code.toInteger(kXyzw, to, to, 0);
}

// What lies between two bones, by the vertex's weight.
void mix(Assembler &code, u32 to)
{
    code.subtract(kXyz, kA, kA, kB);
    code.multiplyByLane(kXyz, kA, kA, kIn0, kLaneW);
    code.sum(kXyz, to, kA, kB);
}

void bend(Assembler &code)
{
    code.load(kXyzw, kIn0, kIn, 0);
    code.subtract(kXyz, kA, kIn0, kPivotA);
    code.subtract(kXyz, kB, kIn0, kPivotB);
    code.transform(kA, kBoneA, kA, true);
    code.transform(kB, kBoneB, kB, true);
    mix(code, kPlace);
}

// Leaves 1 / w in Q.
void project(Assembler &code)
{
    code.transform(kPlace, kScreen, kPlace, true);
    code.lower(vuLowerSpecial(0x38, kLaneW << 2 | kLaneW, kPlace, kVf0));
    code.lower(vuLowerSpecial(0x3B, 0, 0, 0));
    code.multiplyByQ(kXyz, kPlace, kPlace);
    code.toInteger(kXyz, kPlace, kPlace, 1);
    code.subtract(kW, kPlace, kVf0, kVf0);
}

void putVertex(Assembler &code, u32 out, u32 colour)
{
    code.multiplyByQ(kXyz, kResult, kCoordinates);
    code.store(kResult, out, 0);
    code.store(colour, out, 1);
    code.store(kPlace, out, 2);
    code.addInteger(out, out, kOutputSize);
}

void nextVertex(Assembler &code, const Layout &layout, i32 loop)
{
    code.addInteger(kIn, kIn, layout.vertexSize);
    code.lower(vuLower(0x09, 0, kLeft, kLeft, 1));
    code.branchUnlessZero(kLeft, loop);
}

// Both layers of a model. `addLayer` makes the second one's texture coordinates from the normal. A batch of the glow is
// only drawn when its first normal says so.
template <class AddLayer>
Bytes writeModelProgram(i32 instructions, const Layout &layout, bool isGlow, AddLayer addLayer)
{
    Assembler code;
    code.skipTo(layout.entry - 2);
    code.end();
    beginBatch(code, layout, 3);
    loadScreen(code, layout);
    loadBones(code);
    loadColour(code, kColour, 22);
    loadColour(code, kColour2, 23);
    code.loadMatrix(kLight, 10);
    code.addInteger(kOut2, kOut, kOutputSize);
    for (u32 i = 0; i < kOutputSize; i++)
        code.sumIntegers(kOut2, kOut2, kLeft);
    code.addInteger(kFirst2, kOut2, 0);
    putHeader(code, kOut, kTop, 1, 3);
    putHeader(code, kOut2, isGlow ? kZero : kTop, isGlow ? 26 : 2, 4);
    code.addInteger(kOut, kOut, kOutputSize);
    code.addInteger(kOut2, kOut2, kOutputSize);
    i32 hidden = 0;
    if (isGlow) {
        code.lower(vuLower(0x04, kW, kTemp, kTop, layout.firstVertex + 1));
        hidden = code.skipIfZero(kTemp);
    }

    const i32 loop = code.here();
    bend(code);
    project(code);
    code.load(kXy, kCoordinates, kIn, 2);
    putVertex(code, kOut, kColour);
    code.load(kXyz, kNormal, kIn, 1);
    addLayer(code);
    putVertex(code, kOut2, kColour2);
    nextVertex(code, layout, loop);

    kickAll(code, kFirst);
    kickAll(code, kFirst2);
    if (isGlow)
        code.arriveFrom(hidden);
    code.endBatch(layout.entry);
    return code.image(instructions);
}

struct PlainProgram {
    bool skipsFirst = false;    // whose first batch has no vertices
    bool hasFlags = false;      // says of each vertex whether it ends a triangle
    bool keepsRegister = false; // which a batch begins with
    u32 clipMatrix = 0;         // leaves out what isn't in the picture
    bool loadsFirst = false;    // its constants, since a batch's part of the program is short
};

void loadVertexColour(Assembler &code, i32 quadword)
{
    code.load(kXyzw, kColour, kIn, quadword);
    code.toInteger(kXyzw, kColour, kColour, 0);
}

// A flag of 1 becomes a value with the bit that the graphics chip wants.
void setFlag(Assembler &code)
{
    code.lower(vuLower(0x04, kW, kTemp, kIn, 0));
    code.lower(0x40u << 25 | kTemp << 16 | kZero << 11 | kTemp << 6 | 0x31);
    code.lower(vuLowerSpecial(0x3D, kW, kPlace, kTemp));
}

// Leaves out triangles that reach behind the camera or far beyond the screen: they would be drawn in wrong places.
void skipClipped(Assembler &code)
{
    code.testClipped();
    code.lower(0x40u << 25 | kTop << 16 | kZero << 11 | kTemp << 6 | 0x31);
    code.lower(vuLowerSpecial(0x3D, kW, kPlace, kTemp));
}

// One layer. `shape` leaves a vertex's place in the world and its colour.
template <class Prepare, class Shape>
Bytes writePlainProgram(i32 instructions, const Layout &layout, const PlainProgram &program, Prepare prepare,
                        Shape shape)
{
    Assembler code;
    const auto load = [&] {
        loadScreen(code, layout);
        prepare(code);
    };
    if (program.loadsFirst)
        load();
    code.skipTo(layout.entry - (program.skipsFirst ? 4 : 2));
    code.end();
    if (program.skipsFirst)
        code.end();
    beginBatch(code, layout, 2);
    if (!program.loadsFirst)
        load();
    putHeader(code, kOut, kTop, 1, 2);
    code.addInteger(kOut, kOut, kOutputSize);

    const i32 loop = code.here();
    code.load(kXy, kCoordinates, kIn, 2);
    shape(code);
    if (program.clipMatrix) {
        code.transform(kSum, program.clipMatrix, kPlace, true);
        code.clip(kSum);
    }
    project(code);
    if (program.hasFlags)
        setFlag(code);
    if (program.clipMatrix)
        skipClipped(code);
    putVertex(code, kOut, kColour);
    nextVertex(code, layout, loop);
    if (program.keepsRegister)
        kickVertices(code, kFirst);
    else
        kickAll(code, kFirst);
    code.endBatch(layout.entry);
    return code.image(instructions);
}

} // namespace

Bytes writeVu1Prog0()
{
    return writeModelProgram(127, {2, 5, 3, 14}, false, [](Assembler &code) {
        code.transform(kA, kBoneA, kNormal, false);
        code.transform(kB, kBoneB, kNormal, false);
        mix(code, kSum);
        code.transform(kSum, kLight, kSum, true);
        code.toTexture(kX, kCoordinates, kSum);
        code.sum(kY, kCoordinates, kVf0, kVf0);
    });
}

Bytes writeVu1Prog1()
{
    return writeModelProgram(124, {15, 5, 3, 14}, true, [](Assembler &code) {
        code.transform(kSum, kLight, kNormal, true);
        code.toTexture(kXy, kCoordinates, kSum);
    });
}

Bytes writeVu1Prog2(u32 instructions)
{
    constexpr Layout kLayout = {16, 5, 3, 11};
    Assembler code;
    code.skipTo(kLayout.entry - 2);
    code.end();
    beginBatch(code, kLayout, 4);
    loadScreen(code, kLayout);
    loadBones(code);
    loadColour(code, kColour, 10);
    putHeader(code, kOut, kTop, 1, 4);
    code.addInteger(kOut, kOut, kOutputSize);
    const i32 loop = code.here();
    bend(code);
    project(code);
    putVertex(code, kOut, kColour);
    nextVertex(code, kLayout, loop);
    kickAll(code, kFirst);
    code.endBatch(kLayout.entry);
    return code.image(static_cast<i32>(instructions));
}

Bytes writeVu1Prog4()
{
    return writePlainProgram(
        399, {21, 3, 3, 0}, {.skipsFirst = true, .clipMatrix = kBoneA},
        [](Assembler &code) { code.loadMatrix(kBoneA, 4); },
        [](Assembler &code) {
            code.load(kXyzw, kPlace, kIn, 0);
            loadVertexColour(code, 1);
        });
}

Bytes writeVu1Prog6()
{
    constexpr u32 kCamera = kBoneA, kScale = kPivotA;
    const auto prepare = [](Assembler &code) {
        code.loadMatrix(kCamera, 12);
        code.load(kXyzw, kScale, kZero, 16);
    };
    const PlainProgram program = {.skipsFirst = true, .hasFlags = true, .keepsRegister = true};
    return writePlainProgram(451, {4, 3, 4, 0}, program, prepare, [](Assembler &code) {
        code.load(kXyzw, kPlace, kIn, 0);
        code.transform(kSum, kCamera, kPlace, true);
        code.multiplyByLane(kXy, kSum, kSum, kScale, kLaneX);
        code.toTexture(kXy, kCoordinates, kSum);
        loadVertexColour(code, 2);
    });
}

Bytes writeVu1Prog7()
{
    const auto prepare = [](Assembler &code) {
        code.loadMatrix(kBoneA, 0);
        code.load(kXyzw, kColour2, kZero, 12);
    };
    return writePlainProgram(104, {52, 3, 3, 4}, {.hasFlags = true, .loadsFirst = true}, prepare, [](Assembler &code) {
        code.load(kXyzw, kIn0, kIn, 0);
        code.transform(kPlace, kBoneA, kIn0, true);
        code.load(kXyz, kColour, kIn, 1);
        code.multiplyByLane(kW, kColour, kColour2, kVf0, kLaneW);
        code.toInteger(kXyzw, kColour, kColour, 0);
    });
}

Bytes writeVu1Prog8()
{
    return writePlainProgram(94, {15, 3, 3, 10}, {}, loadBones, [](Assembler &code) {
        bend(code);
        loadVertexColour(code, 1);
    });
}
