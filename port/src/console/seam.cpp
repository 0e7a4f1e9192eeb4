#include "console/seam.h"

#include "core/math/vu0_ops.h"
#include "gs/gif.h"
#include "sys/math/vu0.h"
#include "sys/math/vu_lanes.h"

namespace {

// Lanes of a mask and, in order, of a broadcast.
constexpr u32 kX = 8, kY = 4, kZ = 2, kW = 1, kXyz = 14, kAll = 15;
enum Lane : u32 { kLaneX, kLaneY, kLaneZ, kLaneW };

Vec4 *const vf = gRefVu0.vf;

// fd = point x the four registers from matrix on; the last row takes its factor from the w lane of weight.
void transform(u32 fd, u32 matrix, u32 point, u32 weight)
{
    vf[fd] = mtx_apply(gRefVu0.matrix(matrix), {vf[point].x, vf[point].y, vf[point].z, vf[weight].w});
}

// The same in single steps, which leave the accumulator and the status as the console does.
void transformInSteps(u32 fd, u32 matrix, u32 point, u32 weight)
{
    op_vmulabc(kAll, matrix, point, kLaneX);
    op_vmaddabc(kAll, matrix + 1, point, kLaneY);
    op_vmaddabc(kAll, matrix + 2, point, kLaneZ);
    op_vmaddbc(kAll, fd, matrix + 3, weight, kLaneW);
}

void load(u32 first, const Mtx &m)
{
    gRefVu0.matrix(first) = m;
}

// The model matrix (9 to 12) behind the turn of the bone in the registers from bone on.
void combineWithBone(Mtx *out, u32 bone)
{
    for (u32 row = 0; row < 3; row++)
        transform(13 + row, 9, bone + row, bone + row);
    *out = {{vf[13], vf[14], vf[15], vf[12]}};
}

} // namespace

// Leaves every register as the console does, so that the check can compare the whole vector unit.
void seam_c(SeamVertex *vertex, SeamMatrices *matrices, const SeamBones *bones, const SeamJoints *joints)
{
    vf[19] = {4096.0_r, 4096.0_r, 0.0_r, 0.0_r};
    gRefVu0.vi[1] = INT16_MIN;

    load(1, bones->bone[0]);
    load(5, bones->bone[1]);
    load(9, matrices->model);
    combineWithBone(&matrices->bone[0], 1);
    combineWithBone(&matrices->bone[1], 5);

    // The second point, blended between the bones, scaled and moved: (value, 0, 1).
    vf[13] = vertex->point;
    vf[16] = vertex->position;
    load(9, matrices->bone[0]);
    transform(14, 9, 13, 0);
    load(9, matrices->bone[1]);
    transform(15, 9, 13, 0);
    op_vsub(kAll, 14, 14, 15);
    op_vmulbc(kAll, 14, 14, 16, kLaneW);
    op_vadd(kXyz, 14, 15, 14);
    vf[13] = matrices->pointScale;
    op_vmulbc(kXyz, 14, 14, 13, kLaneW);
    op_vaddbc(kXyz, 14, 14, 13, kLaneW);
    op_vadd(kX, 15, 0, 14);
    op_vadd(kY, 15, 0, 0);
    op_vaddbc(kZ, 15, 0, 0, kLaneW);

    // The vertex, seen from both joints and blended.
    vf[9] = joints->position[0];
    vf[10] = joints->position[1];
    op_vsub(kAll, 11, 16, 9);
    op_vsub(kAll, 12, 16, 10);
    transform(13, 1, 11, 0);
    transform(14, 5, 12, 0);
    op_vsub(kAll, 9, 13, 14);
    op_vmulbc(kAll, 9, 9, 16, kLaneW);
    op_vadd(kAll, 9, 14, 9);

    transformInSteps(9, Vu0State::kScreen, 9, 9);
    gRefVu0.q = Real::fromBits(RefVu0_DivBits(vf[0].w.bits(), vf[9].w.bits()));
    op_vmulq(kXyz, 9, 9);
    op_vftoi(kAll, 10, 9);
    const auto integer = [](Real lane) { return static_cast<i32>(lane.bits()); };
    Port_SeamExact(integer(vf[10].x), integer(vf[10].y), integer(vf[10].z), static_cast<float>(vf[9].x),
                   static_cast<float>(vf[9].y));

    constexpr u32 kAnyZeroOrSign = 0xC0;
    gRefVu0.status = 0;
    op_vsub(kX | kY | kW, 0, 9, 0);
    op_vsub(kX | kY, 0, 19, 9);
    if (gRefVu0.status & kAnyZeroOrSign)
        op_vmfir(kW, 10, 1);

    vf[11] = vertex->texture;
    op_vmulq(kXyz, 12, 11);
    op_vmulq(kXyz, 14, 15);
    vertex->textureTimesQ = vf[12];
    vertex->pointTimesQ = vf[14];
    vertex->screen = {integer(vf[10].x), integer(vf[10].y), integer(vf[10].z), integer(vf[10].w)};
}
