/*
 * Cuts polygons at a plane and projects vertices to screen units. ClipPoly_ClipPlane works in
 * place and returns the new number of vertices, 0 when nothing is left. Texture and colour must be
 * cut along with the position, so expectVertex compares all three.
 */
#include "sys/math/clip.h"

#include "tests/sys/math/values.h"

namespace {

// Keeps what has x of 0 or more.
const Vec4 kRightOfZero = {1.0_r, 0.0_r, 0.0_r, 0.0_r};

// Texture and colour follow linearly from x and y, so a vertex made by a cut can be checked from
// its position alone.
ClipVtx vertex(double x, double y)
{
    return {vec(x, y, 0), vec(x / 10, y / 10, 0, 0), vec(y, y, y, 128)};
}

void expectVertex(const ClipVtx &v, double x, double y)
{
    const ClipVtx expected = vertex(x, y);
    expectNear(v.position, expected.position);
    expectNear(v.texture, expected.texture);
    expectNear(v.color, expected.color, 1e-4);
}

TEST(Clip, CutsTriangles)
{
    // Room for four, since cutting a triangle can add a vertex. The -0.0 counts as inside.
    ClipVtx inside[4] = {vertex(1, 0), vertex(2, 0), vertex(-0.0, 3)};
    EXPECT_EQ(ClipPoly_ClipPlane(inside, &kRightOfZero, 3), 3);
    expectVertex(inside[1], 2, 0);

    ClipVtx outside[4] = {vertex(-1, 0), vertex(-2, 0), vertex(-1, 3)};
    EXPECT_EQ(ClipPoly_ClipPlane(outside, &kRightOfZero, 3), 0);

    // The edges to and from (-1, 0) cross x = 0 at (0, 0) and (0, 2), which replace that corner.
    ClipVtx oneOut[4] = {vertex(1, 0), vertex(-1, 0), vertex(1, 4)};
    ASSERT_EQ(ClipPoly_ClipPlane(oneOut, &kRightOfZero, 3), 4);
    expectVertex(oneOut[0], 1, 0);
    expectVertex(oneOut[1], 0, 0);
    expectVertex(oneOut[2], 0, 2);
    expectVertex(oneOut[3], 1, 4);

    ClipVtx twoOut[4] = {vertex(-1, 0), vertex(1, 2), vertex(-1, 4)};
    ASSERT_EQ(ClipPoly_ClipPlane(twoOut, &kRightOfZero, 3), 3);
    expectVertex(twoOut[0], 0, 1);
    expectVertex(twoOut[1], 1, 2);
    expectVertex(twoOut[2], 0, 3);
}

TEST(Clip, NothingIsLeftOfAPolygonThatOutgrowsItsArray)
{
    ClipVtx zigzag[8];
    // All 8 edges cross the plane, so 8 cuts and the 4 corners kept would make 12 vertices.
    for (i32 i = 0; i < 8; i++)
        zigzag[i] = vertex(i % 2 ? 1 : -1, i);
    EXPECT_EQ(ClipPoly_ClipPlane(zigzag, &kRightOfZero, 8), 0);
}

TEST(Clip, ProjectsWithTextureCoordinates)
{
    const Mtx identity = {{vec(1, 0, 0, 0), vec(0, 1, 0, 0), vec(0, 0, 1, 0), vec(0, 0, 0, 1)}};
    const ClipVtx v = {vec(10, 20, 6, 2), vec(0.5, 0.25, 0, 0), {}};
    IVec4 xyz;
    Vec4 stq = {};
    ClipPoly_ProjectMtx(&xyz, &stq, &identity, &v, 1);
    // Divided by w = 2 and in sixteenths of a pixel: 10 / 2 * 16 = 80. The texture is divided too,
    // with 1 / w as its third lane.
    EXPECT_EQ(xyz, (IVec4{80, 160, 3, 2}));
    EXPECT_EQ(stq, vec(0.25, 0.125, 0.5, 0));
}

} // namespace
