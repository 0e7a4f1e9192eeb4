/*
 * Checks the matrix functions and the VU0 versions that work on a current matrix with a stack.
 * Vectors are rows: a translation stands in row 3, and vec gives w = 1 unless told otherwise. Most
 * results are compared exactly, and products are tested by sending a vector through them. The
 * stack tests share gRefVu0, so they load or reset what they need before they start.
 */
#include "sys/math/matrix.h"

#include "sys/math/matrix_stack.h"
#include "sys/math/vector.h"
#include "sys/math/vu0.h"
#include "tests/sys/math/values.h"

namespace {

// The float nearest to pi / 2, given by its bits because the quarter turns are compared exactly.
constexpr Real kPio2 = Real::fromBits(0x3FC90FDB);

Mtx identity()
{
    Mtx m;
    Mtx_StoreIdentity(&m);
    return m;
}

Mtx translation(double x, double y, double z)
{
    Mtx m = identity();
    m.row[3] = vec(x, y, z);
    return m;
}

Vec4 transformed(const Mtx &m, const Vec4 &v)
{
    Vec4 out;
    Mtx_MulVec4(&out, &m, &v);
    return out;
}

void expectSame(const Mtx &a, const Mtx &b)
{
    for (i32 i = 0; i < 4; i++)
        EXPECT_EQ(a.row[i], b.row[i]) << "row " << i;
}

TEST(Matrix, ProductsApplyTheSecondOperandFirst)
{
    const Mtx move = translation(1, 0, 0), start = identity();
    Mtx turn, both;
    Mtx_RotateZ(&turn, &start, kPio2);
    EXPECT_EQ(turn.row[0], vec(0, 1, 0, 0));
    EXPECT_EQ(turn.row[1], vec(-1, 0, 0, 0));
    // The point (1, 0, 0) is turned to (0, 1, 0) and then moved to (1, 1, 0). The other order
    // would give (0, 2, 0).
    Mtx_Mul(&both, &move, &turn);
    EXPECT_EQ(transformed(both, vec(1, 0, 0)), vec(1, 1, 0));
}

TEST(Matrix, TurnsInTheOrderOfTheNames)
{
    const Vec4 euler = vec(0.3, -0.8, 1.2, 0), v = vec(2, -1, 5), offset = vec(1, 2, 3);
    const Mtx start = identity();
    Mtx zxy, steps, moved;
    Mtx_RotateZXY(&zxy, &start, &euler);
    // Z, then X, then Y, and the offset last. The steps also use one matrix as both input and
    // output.
    Mtx_RotateZ(&steps, &start, euler.z);
    Mtx_RotateX(&steps, &steps, euler.x);
    Mtx_RotateY(&steps, &steps, euler.y);
    expectSame(zxy, steps);
    Mtx_RotateZXYTranslate(&moved, &start, &euler, &offset);
    Mtx_Translate(&steps, &steps, &offset);
    expectSame(moved, steps);

    Mtx back;
    Mtx_InverseRT(&back, &moved);
    // The inverse for rotation and translation must bring the moved point back.
    expectNear(transformed(back, transformed(moved, v)), v);
}

TEST(Matrix, InverseKeepsTheWeight)
{
    Mtx m = translation(1, 2, 3);
    m.row[3].w = 0.5_r;
    // The translation is negated, but the 0.5 in the corner is neither inverted nor applied to it.
    // Input and output are the same matrix here.
    Mtx_InverseRT(&m, &m);
    EXPECT_EQ(m.row[3], vec(-1, -2, -3, 0.5));
}

TEST(Matrix, ScalesOnlyTheDiagonal)
{
    Mtx m = {{vec(1, 2, 3, 4), vec(5, 6, 7, 8), vec(9, 10, 11, 12), vec(13, 14, 15, 16)}};
    // 1, 6 and 11 are doubled; the 16 in the corner and everything off the diagonal stay.
    Mtx_ScaleDiagUniform(&m, &m, 2.0_r);
    expectSame(m, {{vec(2, 2, 3, 4), vec(5, 12, 7, 8), vec(9, 10, 22, 12), vec(13, 14, 15, 16)}});
}

TEST(Matrix, ThreeLaneProductKeepsTheWeightItUsed)
{
    const Mtx m = translation(1, 2, 3);
    Vec4 v = vec(1, 1, 1, 2);
    Mtx_MulVec3(&v, &m, &v);
    // The w of 2 weighs the translation, so x is 1 + 2 * 1 = 3, y is 1 + 2 * 2 = 5 and z is 1 + 2
    // * 3 = 7. It is then left in the output.
    EXPECT_EQ(v, vec(3, 5, 7, 2));
}

// What the packed product declines, such as values near the limits, is computed lane by lane.
TEST(Matrix, AcceptsValuesOfEverySize)
{
    Mtx m = identity();
    m.row[0].x = 1e30_r;
    // 1e30 * 1e30 is beyond a float, so x stops at the largest finite value instead of becoming
    // infinite. The other lanes are not disturbed.
    EXPECT_EQ(transformed(m, vec(1e30, 2, 3)), (Vec4{Real::fromBits(0x7F7FFFFF), 2.0_r, 3.0_r, 1.0_r}));
}

TEST(Matrix, CameraSeesWhatLiesAhead)
{
    const Vec4 position = vec(10, 0, 0), direction = vec(1, 0, 0, 0), up = vec(0, 1, 0, 0);
    Mtx camera;
    Mtx_MakeCamera(&camera, &position, &direction, &up);
    // From x = 10, looking along x, the point is 5 ahead and 2 up. Ahead becomes z.
    expectNear(transformed(camera, vec(15, 2, 0)), vec(0, 2, 5));
}

TEST(Matrix, ScreenDepthRunsBackwards)
{
    Mtx m;
    Mtx_MakeViewScreen(&m, 512.0_r, 1.0_r, 0.5_r, 2048.0_r, 2048.0_r, 1.0_r, 65535.0_r, 4.0_r, 4096.0_r);
    const auto depth = [&](double z) {
        const Vec4 p = transformed(m, vec(3, 4, z));
        // The w is the distance itself, so dividing z by it gives the stored depth.
        EXPECT_EQ(p.w, Real(z));
        return static_cast<double>(p.z) / z;
    };
    // The nearest distance, 4, gets the largest depth and the farthest, 4096, gets 1.
    EXPECT_NEAR(depth(4), 65535, 0.1);
    EXPECT_NEAR(depth(4096), 1, 0.1);
}

TEST(Matrix, DropShadowsFallOnThePlane)
{
    const Vec4 light = vec(1, -2, 0.5);
    for (i32 isPosition : {0, 1}) {
        Mtx m;
        // The plane is 0.25 * y = 1, thus y = 4. It must hold whether the light is a direction or
        // a position.
        Mtx_MakeDropShadow(&m, &light, 0.0_r, 0.25_r, 0.0_r, isPosition);
        const Vec4 shadow = transformed(m, vec(3, 1, 7));
        EXPECT_NEAR(static_cast<double>(shadow.y) / static_cast<double>(shadow.w), 4, 1e-4);
        // A point that is on the plane already is its own shadow.
        const Vec4 onPlane = transformed(m, vec(3, 4, 7));
        EXPECT_NEAR(static_cast<double>(onPlane.x) / static_cast<double>(onPlane.w), 3, 1e-4);
    }
}

TEST(Matrix, NormalsFaceTheLights)
{
    const Vec4 lights[3] = {vec(0, -3, 0, 0), vec(2, 0, 0, 0), vec(0, 0, 5, 0)};
    Mtx m;
    Mtx_MakeNormalLight(&m, &lights[0], &lights[1], &lights[2]);
    // Lights are normalised and turned round: the first, pointing down, becomes (0, 1, 0) and
    // gives 0.8; the second becomes (-1, 0, 0) and gives -0.6.
    expectNear(transformed(m, vec(0.6, 0.8, 0, 0)), vec(0.8, -0.6, 0, 0));
}

TEST(Matrix, AnglesOfTheZAxis)
{
    Mtx m = translation(5, 6, 7);
    Vec4 euler = {};
    Mtx_AxisZToEuler(&euler, &m);
    // Compared by bits, since -0.0 and 0.0 are equal as numbers.
    EXPECT_EQ(euler.x.bits(), 0x80000000u);
    EXPECT_EQ(euler.y.bits(), 0u);
    Vu0Cur_LoadMtx(&m);
    Vu0Cur_AxisZToEuler(&euler); // this one looks at the translation too
    EXPECT_NE(euler.y, 0.0_r);
}

TEST(MatrixStack, HoldsSixtyFourAndOverwritesTheOldest)
{
    const auto load = [](i32 number) {
        const Mtx m = translation(number, 0, 0);
        Vu0Cur_LoadMtx(&m);
    };
    // The x of the current matrix's translation is the number that load gave it.
    const auto current = [] { return static_cast<i32>(gRefVu0.vf[Vu0State::kCurrent + 3].x); };
    Vu0Cur_ResetStack();
    for (i32 i = 1; i <= 3; i++) {
        load(i);
        Vu0Cur_Push();
    }
    // Two pops bring back 3 and then 2, and leave 1 on the stack.
    Vu0Cur_PopN(2);
    EXPECT_EQ(current(), 2);
    EXPECT_EQ(Vu0Cur_GetStackDepth(), 1);
    EXPECT_EQ(Vu0Cur_IsStackUsed(), 1);

    Vu0Cur_ResetStack();
    // One push more than there are places: matrix 65 lands where matrix 1 was.
    for (i32 i = 1; i <= 65; i++) {
        load(i);
        Vu0Cur_Push();
    }
    for (i32 i = 65; i >= 2; i--) {
        Vu0Cur_Pop();
        EXPECT_EQ(current(), i);
    }
    // The last pop reads that shared place, so it finds 65 once more and not 1.
    Vu0Cur_Pop();
    EXPECT_EQ(current(), 65);
    EXPECT_EQ(Vu0Cur_IsStackUsed(), 0);
    // The depth isn't held at 0; one pop too many counts on to -1.
    Vu0Cur_Pop();
    EXPECT_EQ(Vu0Cur_GetStackDepth(), -1);
}

TEST(MatrixStack, OrderOfProducts)
{
    const Mtx move = translation(1, 0, 0);
    Vec4 out;
    const Vec4 x = vec(1, 0, 0);
    Vu0Cur_LoadIdentity();
    Vu0Cur_RotateZ(kPio2);
    Vu0Cur_MulMtx(&move);
    Vu0Cur_MulVec4(&out, &x);
    // MulMtx lets the move act first: (2, 0, 0) is turned to (0, 2, 0). MulMtxRev below turns
    // first and moves afterwards.
    EXPECT_EQ(out, vec(0, 2, 0));
    Vu0Cur_LoadIdentity();
    Vu0Cur_RotateZ(kPio2);
    Vu0Cur_MulMtxRev(&move);
    Vu0Cur_MulVec4(&out, &x);
    EXPECT_EQ(out, vec(1, 1, 0));
}

TEST(MatrixStack, StagePartsTurnTheOtherWay)
{
    // The direction is the sign the usual function needs for the same matrix: X and Z are
    // reversed, Y is not.
    struct Case {
        void (*stage)(Real), (*usual)(Real);
        double direction;
    };
    const Case cases[] = {
        {StgVu_RotateX, Vu0Cur_RotateX, -1}, {StgVu_RotateY, Vu0Cur_RotateY, 1}, {StgVu_RotateZ, Vu0Cur_RotateZ, -1}};
    for (const Case &c : cases) {
        Mtx stage, usual;
        Vu0Cur_LoadIdentity();
        c.stage(0.6_r);
        Vu0Cur_StoreMtx(&stage);
        Vu0Cur_LoadIdentity();
        c.usual(Real(0.6 * c.direction));
        Vu0Cur_StoreMtx(&usual);
        for (i32 i = 0; i < 4; i++)
            expectNear(stage.row[i], usual.row[i]);
    }
}

TEST(MatrixStack, ViewIsTheInverseOfTheCamera)
{
    const Vec4 euler = vec(0.3, -0.8, 1.2), eye = vec(5, -6, 7), minusEye = vec(-5, 6, -7);
    Mtx camera = identity(), view;
    Mtx_RotateX(&camera, &camera, euler.x);
    Mtx_RotateZ(&camera, &camera, euler.z);
    Mtx_RotateY(&camera, &camera, euler.y);
    Mtx_SetTrans(&camera, &eye);

    Vu0Cur_ResetStack();
    // Takes the eye negated. The camera above is built in the order X, Z, Y, and the view must
    // undo it.
    Vu0View_SetRotTrans(&euler, &minusEye);
    Vu0View_StoreMtx(&view);
    const Vec4 v = vec(1, 2, 3);
    expectNear(transformed(view, transformed(camera, v)), v);
    // Building the view must leave nothing on the stack.
    EXPECT_EQ(Vu0Cur_GetStackDepth(), 0);

    // In front of an empty view, the second builder turns the other way about and in the other order.
    const Mtx start = identity();
    Vu0View_LoadMtx(&start);
    Vu0View_ApplyTransRot(&euler, &minusEye);
    Vu0View_StoreMtx(&view);
    // The translation arrives in row 3 untouched, so here it isn't turned.
    EXPECT_EQ(view.row[3], minusEye);
}

TEST(MatrixStack, ProjectsUntilAPointLeavesTheScreen)
{
    Mtx m = identity();
    // The limit is 4096. The first point is just inside: 4095.9 * 16 is 65534 after cutting. The
    // third is on the limit, so it is still written, but the call stops there and returns 0,
    // leaving the fourth output at zero.
    const Vec4 points[5] = {vec(4095.9, 1, 7), vec(100, 50, 7, 2), vec(4096, 1, 7), vec(1, 1, 1), vec(1, 1, 1)};
    const Vec4 uv[5] = {vec(0.5, 0.25, 0, 9), vec(0.5, 0.25, 0, 9), {}, {}, {}};
    IVec4 out[5] = {};
    Vec4 stq[5] = {};
    EXPECT_EQ(Mtx_ProjectPointsStq(out, stq, &m, points, uv, 5), 0);
    EXPECT_EQ(out[0], (IVec4{65534, 16, 7, 1}));
    // 100 / 2 * 16 = 800, 50 / 2 * 16 = 400, and 7 / 2 is cut to 3.
    EXPECT_EQ(out[1], (IVec4{800, 400, 3, 2}));
    EXPECT_EQ(out[2].x, 65536);
    EXPECT_EQ(out[3], (IVec4{}));
    EXPECT_EQ(stq[1], vec(0.25, 0.125, 0.5, 0));
    EXPECT_EQ(Mtx_ProjectPointStq(out, stq, &m, &points[1], &uv[1]), 1);
    // The single-point version also hands on the w of the texture coordinates.
    EXPECT_EQ(stq[0].w, 9.0_r);

    // With w = 0 there is nothing to divide by, and the point is refused.
    const Vec4 behind = vec(10, 10, 1, 0);
    EXPECT_EQ(Mtx_ProjectPoint(out, &m, &behind), 0);
    EXPECT_EQ(Mtx_ProjectInt(out, &m, &points[1]), 2);
    // Whole pixels this time, without the factor of 16.
    EXPECT_EQ(out[0], (IVec4{50, 25, 3, 2}));
}

} // namespace
