/*
 * Times ObjSeam_TransformVtx on one vertex with two bones, of which the first is turned and the
 * second is the identity. The matrices and the VU0 state are set up once, before the loop.
 */
#include "console/seam.h"
#include "sys/math/matrix_stack.h"
#include "sys/math/vu0.h"

#include <benchmark/benchmark.h>

static void Seam_TransformVertex(benchmark::State &state)
{
    const Mtx identity = {{{1.0_r, 0.0_r, 0.0_r, 0.0_r},
                           {0.0_r, 1.0_r, 0.0_r, 0.0_r},
                           {0.0_r, 0.0_r, 1.0_r, 0.0_r},
                           {0.0_r, 0.0_r, 0.0_r, 1.0_r}}};
    const Vec4 position = {3.0_r, 4.0_r, 20.0_r, 0.25_r}, euler = {0.3_r, 0.2_r, 0.1_r, 0.0_r};
    SeamVertex vertex = {position, position, position, {}, {}, {}, {}};
    SeamMatrices matrices = {{}, identity, position};
    SeamBones bones = {{identity, identity}};
    SeamJoints joints = {};
    // The order matters, as these calls share VU0's current matrix: it is loaded with the
    // identity, turned, and then stored as the first bone.
    Vu0_InitAxisRegs();
    Vu0Cur_LoadMtx(&identity);
    Vu0Cur_RotateZXY(&euler);
    Vu0Cur_StoreMtx(&bones.bone[0]);
    Vu0Screen_LoadMtx(&identity);
    for (auto _ : state)
        ObjSeam_TransformVtx(&vertex, &matrices, &bones, &joints);
}
BENCHMARK(Seam_TransformVertex);
