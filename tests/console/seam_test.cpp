/*
 * Checks ObjSeam_TransformVtx, which moves a vertex between two bones and projects it to the
 * screen, and the check that compares it with the console's own instructions. The Seam fixture
 * holds simple matrices whose results can be worked out by hand. For the comparison, Assembler
 * builds the routine word by word, programWith wraps it in a small ELF file, and reportOf names
 * that file in KLW_SEAM_CHECK before it runs two vertices and returns what was reported.
 */
#include "console/seam.h"

#include "sys/math/matrix_stack.h"
#include "sys/math/vu0.h"
#include "tests/run/folder.h"
#include "tests/sys/math/values.h"

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>

namespace {

struct Seam {
    Seam()
    {
        Vu0_InitAxisRegs();
        const Mtx identity = {{vec(1, 0, 0, 0), vec(0, 1, 0, 0), vec(0, 0, 1, 0), vec(0, 0, 0, 1)}};
        // The last column makes w equal to z, so the division by w gives perspective: x on the
        // screen is 2048 + 100 * x / z.
        const Mtx screen = {{vec(100, 0, 0, 0), vec(0, 100, 0, 0), vec(2048, 2048, 0, 1), vec(0, 0, 500, 0)}};
        Vu0Screen_LoadMtx(&screen);
        vertex.position = vec(1, 2, 8, 0.25);
        vertex.point = vec(2, 0, 0);
        vertex.texture = vec(0.5, 0.75, 0, 0);
        matrices.model = identity;
        matrices.pointScale = vec(0, 0, 0, 0.5);
        bones.bone[0] = bones.bone[1] = identity;
        bones.bone[0].row[3] = vec(4, 0, 0);
    }

    void run() { ObjSeam_TransformVtx(&vertex, &matrices, &bones, &joints); }

    SeamVertex vertex = {};
    SeamMatrices matrices = {};
    SeamBones bones = {};
    SeamJoints joints = {};
};

TEST(Seam, BlendsBetweenTheBones)
{
    Seam seam;
    seam.run(); // a quarter of the way to the first bone: x = 2
    // x is 1 + (5 - 1) * 0.25 = 2, and 2048 + 100 * 2 / 8 = 2048 + 25. Screen values have four
    // fraction bits, so depth is 500 / 8 * 16 = 1000. Texture and point are multiplied by 1 / 8 as
    // well.
    EXPECT_EQ(seam.vertex.screen, (IVec4{(2048 + 25) * 16, (2048 + 25) * 16, 1000, 8 * 16}));
    EXPECT_EQ(seam.vertex.textureTimesQ.y, 0.09375_r);
    EXPECT_EQ(seam.vertex.pointTimesQ.x, 0.1875_r);
    EXPECT_EQ(seam.vertex.pointTimesQ.z, 0.125_r);
}

TEST(Seam, MarksVerticesOutsideTheDrawingRange)
{
    // A weight of 0 leaves the second bone alone, so the positions stay as given. The first two
    // land at x = 2048 - 3000 and y = 2048 + 3000, outside 0 to 4096. A depth of exactly 1 is
    // already too near, and -5 lies behind the viewer.
    const Vec4 outside[] = {vec(-300, 0, 10, 0), vec(0, 300, 10, 0), vec(0, 0, 1, 0), vec(0, 0, -5, 0)};
    for (const Vec4 &position : outside) {
        Seam seam;
        seam.vertex.position = position;
        seam.run();
        EXPECT_EQ(static_cast<u32>(seam.vertex.screen.w), 0xFFFF8000u) << &position - outside;
    }
}

// The console's routine, instruction by instruction.
class Assembler {
public:
    // These are the registers of the first four arguments, in the order that ObjSeam_TransformVtx
    // takes them.
    enum Register : u32 { kVertex = 4, kMatrices, kBones, kJoints };
    enum Mask : u32 { kX = 8, kY = 4, kZ = 2, kW = 1, kXy = 12, kXyz = 14, kAll = 15 };

    std::vector<u32> words;

    // The value isn't masked, so it must fit into 16 bits or it would spill into the register
    // fields.
    void immediate(u32 opcode, u32 rs, u32 rt, u32 value)
    {
        words.push_back(opcode << 26 | rs << 21 | rt << 16 | value);
    }
    void move(u32 kind, u32 rt, u32 rd) { words.push_back(18u << 26 | kind << 21 | rt << 16 | rd << 11); }
    void load(u32 fd, u32 base, u32 quadword) { immediate(54, base, fd, quadword * 16); }
    void store(u32 fs, u32 base, u32 quadword) { immediate(62, base, fs, quadword * 16); }
    // For functions 60 to 62 the fd field selects the instruction instead of a destination, which
    // is why the numbers passed there aren't registers.
    void vector(u32 function, u32 mask, u32 fd, u32 fs, u32 ft)
    {
        words.push_back(18u << 26 | 1u << 25 | mask << 21 | ft << 16 | fs << 11 | fd << 6 | function);
    }
    void add(u32 mask, u32 fd, u32 fs, u32 ft) { vector(0x28, mask, fd, fs, ft); }
    void subtract(u32 mask, u32 fd, u32 fs, u32 ft) { vector(0x2C, mask, fd, fs, ft); }
    void multiplyW(u32 mask, u32 fd, u32 fs, u32 ft) { vector(0x1B, mask, fd, fs, ft); }
    void addW(u32 mask, u32 fd, u32 fs, u32 ft) { vector(0x03, mask, fd, fs, ft); }
    void multiplyQ(u32 fd, u32 fs) { vector(0x1C, kXyz, fd, fs, 0); }
    // Sums three rows of the matrix times x, y and z in the accumulator, then adds the fourth row
    // times the w of weight. Register 0 holds (0, 0, 0, 1), so as a weight it adds the fourth row
    // unchanged.
    void transform(u32 fd, u32 matrix, u32 point, u32 weight)
    {
        vector(60, kAll, 6, matrix, point);
        vector(61, kAll, 2, matrix + 1, point);
        vector(62, kAll, 2, matrix + 2, point);
        vector(0x0B, kAll, fd, matrix + 3, weight);
    }
};

std::vector<u32> consoleRoutine()
{
    Assembler a;
    a.immediate(15, 0, 8, 0x4580); // 4096.0
    a.move(5, 8, 19);
    a.vector(0x00, Assembler::kXy, 19, 0, 19);
    a.immediate(13, 0, 8, 0x8000);
    a.move(6, 8, 1);
    for (u32 i = 0; i < 8; i++)
        a.load(1 + i, Assembler::kBones, i);
    for (u32 i = 0; i < 4; i++)
        a.load(9 + i, Assembler::kMatrices, 8 + i);
    for (u32 bone = 0; bone < 2; bone++) {
        for (u32 row = 0; row < 3; row++)
            a.transform(13 + row, 9, 1 + 4 * bone + row, 1 + 4 * bone + row);
        for (u32 row = 0; row < 3; row++)
            a.store(13 + row, Assembler::kMatrices, 4 * bone + row);
        // The model's own fourth row is stored, so the bones' translations stay out of the
        // matrices that turn the point.
        a.store(12, Assembler::kMatrices, 4 * bone + 3);
    }
    a.load(13, Assembler::kVertex, 1);
    a.load(16, Assembler::kVertex, 0);
    for (u32 bone = 0; bone < 2; bone++) {
        for (u32 i = 0; i < 4; i++)
            a.load(9 + i, Assembler::kMatrices, 4 * bone + i);
        a.transform(14 + bone, 9, 13, 0);
    }
    a.subtract(Assembler::kAll, 14, 14, 15);
    a.multiplyW(Assembler::kAll, 14, 14, 16);
    a.add(Assembler::kXyz, 14, 15, 14);
    a.load(13, Assembler::kMatrices, 12);
    a.multiplyW(Assembler::kXyz, 14, 14, 13);
    a.addW(Assembler::kXyz, 14, 14, 13);
    a.add(Assembler::kX, 15, 0, 14);
    a.add(Assembler::kY, 15, 0, 0);
    a.addW(Assembler::kZ, 15, 0, 0);
    a.load(9, Assembler::kJoints, 0);
    a.load(10, Assembler::kJoints, 1);
    a.subtract(Assembler::kAll, 11, 16, 9);
    a.subtract(Assembler::kAll, 12, 16, 10);
    a.transform(13, 1, 11, 0);
    a.transform(14, 5, 12, 0);
    a.subtract(Assembler::kAll, 9, 13, 14);
    a.multiplyW(Assembler::kAll, 9, 9, 16);
    a.add(Assembler::kAll, 9, 14, 9);
    a.transform(9, 24, 9, 9);
    a.vector(60, 15, 14, 0, 9); // Q = w of 0 / w of 9
    a.multiplyQ(9, 9);
    a.vector(61, Assembler::kAll, 5, 9, 10); // to integers
    a.move(6, 0, 16);
    // Both differences go to register 0, which can't change, and are taken for their flags alone.
    // The flags were cleared above and add up over the two: x, y or w - 1, or 4096 less x or y,
    // being zero or negative marks the vertex as outside.
    a.subtract(13, 0, 9, 0);
    a.subtract(Assembler::kXy, 0, 19, 9);
    a.move(2, 8, 16);
    a.immediate(12, 8, 8, 0xC0);
    // Inside the range this jumps over the next vector instruction. Outside, that one puts 0x8000
    // into w, widened with its sign to 0xFFFF8000.
    a.immediate(4, 8, 0, 2);
    a.words.push_back(0);
    a.vector(61, Assembler::kW, 15, 1, 10);
    a.load(11, Assembler::kVertex, 2);
    a.multiplyQ(12, 11);
    a.multiplyQ(14, 15);
    a.store(12, Assembler::kVertex, 5);
    a.store(14, Assembler::kVertex, 6);
    a.words.push_back(31u << 21 | 8); // back, storing on the way
    a.store(10, Assembler::kVertex, 3);
    return a.words;
}

std::string programWith(const TestFolder &folder, std::vector<u32> routine)
{
    const std::string path = folder / "program";
    u32 header[24] = {0x464C457F};
    header[7] = 64;        // the table of segments
    header[11] = 1;        // one segment
    header[17] = 96;       // its place in the file
    header[18] = 0x10FFC0; // and in memory
    header[20] = 0x300;
    routine.resize(128);
    std::ofstream file(path, std::ios::binary);
    file.write(reinterpret_cast<const char *>(header), sizeof(header));
    // Just 16 of the characters are written, so the routine starts 16 bytes into the segment, at
    // 0x10FFC0 + 0x10 = 0x10FFD0. It has been filled up with zeros to 128 words, the 512 bytes
    // written next.
    file.write("the code in front", 16);
    file.write(reinterpret_cast<const char *>(routine.data()), 512);
    return path;
}

std::string reportOf(const std::string &path)
{
    setenv("KLW_SEAM_CHECK", path.c_str(), 1);
    testing::internal::CaptureStderr();
    Seam inside, outside;
    // This vertex is below the screen, at y = 2048 + 3000, so that the routine's branch for marked
    // vertices runs too.
    outside.vertex.position = vec(0, 300, 10, 1);
    inside.run();
    outside.run();
    return testing::internal::GetCapturedStderr();
}

TEST(SeamCheck, FindsNoDifferenceToTheConsolesRoutine)
{
    const TestFolder folder;
    EXPECT_EQ(reportOf(programWith(folder, consoleRoutine())),
              "klw: seam check: 1 vertices through the original instructions and the C version, 0 differ\n");
}

TEST(SeamCheck, ReportsDifferences)
{
    const TestFolder folder;
    std::vector<u32> routine = consoleRoutine();
    // Blanks the store of the multiplied point, third from the end, so that one output is never
    // written. The totals are printed after the first vertex, hence the second one's line below
    // them.
    routine[routine.size() - 3] = 0;
    EXPECT_EQ(reportOf(programWith(folder, routine)),
              "klw: seam check: call 1 differs (outputs)\n"
              "klw: seam check: 1 vertices through the original instructions and the C version, 1 differ\n"
              "klw: seam check: call 2 differs (outputs)\n");
}

TEST(SeamCheck, GoesOnWithoutAProgram)
{
    EXPECT_EQ(reportOf("/dev/null"), "klw: seam check: cannot read the routine from /dev/null\n");
}

} // namespace
