/*
 * Times single matrix and vector operations on fixed operands. The operands are built before each
 * loop, so just the operation is measured, and DoNotOptimize takes the result so that the compiler
 * can't drop the work. The matrix operands come from someMatrix, which turns and shifts an
 * identity.
 */
#include "sys/math/matrix.h"
#include "sys/math/vector.h"

#include <benchmark/benchmark.h>

namespace {

const Vec4 kEuler = {0.3_r, -1.2_r, 2.5_r, 0.0_r}, kPosition = {120.0_r, -35.5_r, 810.25_r, 1.0_r};

Mtx someMatrix()
{
    Mtx m;
    Mtx_StoreIdentity(&m);
    // Works in place: the identity stored just before is both the source and the destination.
    Mtx_RotateZXYTranslate(&m, &m, &kEuler, &kPosition);
    return m;
}

void Matrix_TimesVector(benchmark::State &state)
{
    const Mtx m = someMatrix();
    Vec4 out;
    for (auto _ : state) {
        Mtx_MulVec4(&out, &m, &kPosition);
        benchmark::DoNotOptimize(out);
    }
}
BENCHMARK(Matrix_TimesVector);

void Matrix_TimesMatrix(benchmark::State &state)
{
    const Mtx a = someMatrix();
    Mtx out;
    for (auto _ : state) {
        // Both factors are the same matrix, but the product goes elsewhere, so each iteration
        // multiplies the same numbers.
        Mtx_Mul(&out, &a, &a);
        benchmark::DoNotOptimize(out);
    }
}
BENCHMARK(Matrix_TimesMatrix);

void Matrix_RotateZXY(benchmark::State &state)
{
    const Mtx a = someMatrix();
    Mtx out;
    for (auto _ : state) {
        Mtx_RotateZXY(&out, &a, &kEuler);
        benchmark::DoNotOptimize(out);
    }
}
BENCHMARK(Matrix_RotateZXY);

void Vector_Add(benchmark::State &state)
{
    Vec4 out = kEuler;
    for (auto _ : state) {
        Vec3_Add(&out, &kPosition, &kEuler);
        benchmark::DoNotOptimize(out);
    }
}
BENCHMARK(Vector_Add);

void Vector_Normalize(benchmark::State &state)
{
    Vec4 out;
    for (auto _ : state) {
        Vec3_Normalize(&out, &kPosition);
        benchmark::DoNotOptimize(out);
    }
}
BENCHMARK(Vector_Normalize);

} // namespace
