/*
 * Finds matrices that lie between two ticks. A camera is taken apart into position, rotation,
 * focal lengths and depth terms, these are blended one by one, and a matrix is put together again,
 * so that the view turns instead of shrinking on the way. GsCamera_Extract has to succeed for both
 * ticks before GsCamera_Blend can use its results. Bones are blended directly and only get their
 * row lengths corrected. The products, the inverse and the projection of a model's point serve the
 * code that matches and blends blocks.
 */
#include "gs/interpolation/decompose.h"

#include "gs/draw/records.h"

#include <algorithm>
#include <cmath>
#include <utility>

namespace {

struct Vector {
    double x, y, z;

    Vector operator+(const Vector &v) const { return {x + v.x, y + v.y, z + v.z}; }
    Vector operator-(const Vector &v) const { return {x - v.x, y - v.y, z - v.z}; }
    Vector operator*(double s) const { return {x * s, y * s, z * s}; }
    Vector operator/(double s) const { return {x / s, y / s, z / s}; }
};

double dot(const Vector &a, const Vector &b)
{
    return a.x * b.x + a.y * b.y + a.z * b.z;
}

Vector cross(const Vector &a, const Vector &b)
{
    return {a.y * b.z - a.z * b.y, a.z * b.x - a.x * b.z, a.x * b.y - a.y * b.x};
}

double length(const Vector &v)
{
    return std::sqrt(dot(v, v));
}

bool isWithin(const Vector &v, double limit)
{
    return std::abs(v.x) <= limit && std::abs(v.y) <= limit && std::abs(v.z) <= limit;
}

bool allFinite(const double *values, i32 count)
{
    return std::all_of(values, values + count, [](double value) { return std::isfinite(value); });
}

// right, up and forward: the rows of a rotation.
struct Basis {
    Vector r, u, n;
};

// The quaternion by its largest part, so that no division loses precision.
bool toQuaternion(const Basis &b, double q[4])
{
    const double m[3][3] = {{b.r.x, b.r.y, b.r.z}, {b.u.x, b.u.y, b.u.z}, {b.n.x, b.n.y, b.n.z}};
    const double trace = m[0][0] + m[1][1] + m[2][2];
    // With a positive trace w is taken from the root, otherwise the largest diagonal element picks
    // x, y or z. The identity has trace 3, so root is 2 and w is 1; a half turn about z has trace
    // -1, picks i = 2 and gives z = 1, w = 0.
    i32 i = 0;
    if (m[1][1] > m[i][i])
        i = 1;
    if (m[2][2] > m[i][i])
        i = 2;
    const i32 j = (i + 1) % 3, k = (i + 2) % 3;
    const double square = trace > 0 ? trace + 1 : m[i][i] - m[j][j] - m[k][k] + 1;
    const double root = std::sqrt(std::max(square, 0.0));
    // For a true rotation the square is at least 1, so only other matrices end here.
    if (root < 1e-12)
        return false;
    const double scale = 0.5 / root;
    if (trace > 0) {
        q[0] = (m[2][1] - m[1][2]) * scale;
        q[1] = (m[0][2] - m[2][0]) * scale;
        q[2] = (m[1][0] - m[0][1]) * scale;
        q[3] = root / 2;
    } else {
        q[i] = root / 2;
        q[j] = (m[j][i] + m[i][j]) * scale;
        q[k] = (m[k][i] + m[i][k]) * scale;
        q[3] = (m[k][j] - m[j][k]) * scale;
    }
    return true;
}

// The inverse of toQuaternion. It expects a unit quaternion, which blendRotations provides.
Basis toBasis(const double q[4])
{
    const double x = q[0], y = q[1], z = q[2], w = q[3];
    return {{1 - 2 * (y * y + z * z), 2 * (x * y - w * z), 2 * (x * z + w * y)},
            {2 * (x * y + w * z), 1 - 2 * (x * x + z * z), 2 * (y * z - w * x)},
            {2 * (x * z - w * y), 2 * (y * z + w * x), 1 - 2 * (x * x + y * y)}};
}

// On the shorter way from one to the other.
bool blendRotations(const double previous[4], const double current[4], double t, double out[4])
{
    double cosine = 0;
    for (i32 i = 0; i < 4; i++)
        cosine += previous[i] * current[i];
    // q and -q are the same rotation, so a negative cosine is answered by turning the current
    // one's sign.
    const double sign = cosine < 0 ? -1 : 1;
    // Rounding can lift the cosine above 1, where acos gives NaN.
    cosine = std::min(std::abs(cosine), 1.0);

    double before = 1 - t, after = t;
    // Closer than this, a turn of about 3.6 degrees, the sine in the divisor nears 0. Plain linear
    // weights do there, as the result is normalised below anyway.
    if (cosine < 0.9995) {
        const double angle = std::acos(cosine);
        before = std::sin((1 - t) * angle) / std::sin(angle);
        after = std::sin(t * angle) / std::sin(angle);
    }
    double square = 0;
    for (i32 i = 0; i < 4; i++) {
        out[i] = previous[i] * before + current[i] * sign * after;
        square += out[i] * out[i];
    }
    // Written as a negation so that NaN fails too.
    if (!(square > 1e-12))
        return false;
    for (i32 i = 0; i < 4; i++)
        out[i] /= std::sqrt(square);
    return true;
}

template <class T>
void multiply(const T *a, const T *b, T *out)
{
    // Collected here first, because out may be a or b.
    T product[16];
    for (i32 row = 0; row < 4; row++) {
        for (i32 column = 0; column < 4; column++)
            product[row * 4 + column] = b[row * 4] * a[column] + b[row * 4 + 1] * a[4 + column] +
                                        b[row * 4 + 2] * a[8 + column] + b[row * 4 + 3] * a[12 + column];
    }
    std::copy_n(product, 16, out);
}

float rowLength(const float *row)
{
    return std::sqrt(row[0] * row[0] + row[1] * row[1] + row[2] * row[2]);
}

} // namespace

// Undoes what GsCamera_Blend builds: the w column is forward * h, the x column (right * fx +
// forward * cx) * h, and y likewise. Projecting on forward gives the offset, and the length of
// what remains gives the focal length.
i32 GsCamera_Extract(const double m[16], GsCameraParams *p)
{
    const auto column = [m](i32 k) { return Vector{m[k], m[4 + k], m[8 + k]}; };
    const double h = length(column(3));
    if (!allFinite(m, 16) || !(h > 1e-12 && h < 1e12))
        return 0;
    const Vector n = column(3) / h, a = column(0) / h, b = column(1) / h, k = column(2) / h;
    const double cx = dot(a, n), cy = dot(b, n), cz = dot(k, n);
    const Vector across = a - n * cx, upwards = b - n * cy;
    const double fx = length(across);
    double fy = length(upwards);
    if (!(fx > 1e-8 && fy > 1e-8))
        return 0;

    const Vector r = across / fx;
    Vector u = upwards / fy;
    const double determinant = dot(cross(r, u), n);
    // Both axes are already perpendicular to n, so only their angle to each other and the volume
    // remain to be checked.
    if (std::abs(dot(r, u)) > 1e-4 || std::abs(std::abs(determinant) - 1) > 1e-4)
        return 0;
    // A quaternion can't hold a mirrored basis. Turning both fy and u round leaves their product,
    // and so the matrix, unchanged.
    if (determinant < 0) {
        fy = -fy;
        u = u * -1;
    }

    // The fourth row holds the negated position seen along each column. Solving for its parts
    // along n, r and u gives the position back.
    const double forward = m[15] / h;
    const Vector position =
        (n * forward + r * ((m[12] / h - cx * forward) / fx) + u * ((m[13] / h - cy * forward) / fy)) * -1;
    // The depth column has to be parallel to forward, since cz and dz can't express anything else.
    // The tolerance grows with cz.
    if (!isWithin(position, 1e9) || !isWithin(k - n * cz, (std::abs(cz) + 1) * 1e-5))
        return 0;
    *p = {{position.x, position.y, position.z}, {}, fx, fy, cx, cy, cz, m[14] / h - forward * cz, h};
    // p is filled by now even if this fails, so its contents count only when the result is 1.
    return toQuaternion({r, u, n}, p->rotation);
}

i32 GsCamera_Blend(const GsCameraParams &previous, const GsCameraParams &current, double t, double m[16])
{
    double rotation[4];
    if (!blendRotations(previous.rotation, current.rotation, t, rotation))
        return 0;
    const auto blend = [&](double GsCameraParams::*field) { return std::lerp(previous.*field, current.*field, t); };
    const double fx = blend(&GsCameraParams::fx), fy = blend(&GsCameraParams::fy), cx = blend(&GsCameraParams::cx),
                 cy = blend(&GsCameraParams::cy), cz = blend(&GsCameraParams::cz), h = blend(&GsCameraParams::h);

    const Basis basis = toBasis(rotation);
    const Vector columns[4] = {(basis.r * fx + basis.n * cx) * h, (basis.u * fy + basis.n * cy) * h, basis.n * (cz * h),
                               basis.n * h};
    Vector position{std::lerp(previous.position[0], current.position[0], t),
                    std::lerp(previous.position[1], current.position[1], t),
                    std::lerp(previous.position[2], current.position[2], t)};
    for (i32 k = 0; k < 4; k++) {
        m[k] = columns[k].x;
        m[4 + k] = columns[k].y;
        m[8 + k] = columns[k].z;
        // Derived from the blended position, so that the camera itself moves on a straight line.
        // Blending the fourth row directly would let it drift while it turns.
        m[12 + k] = -dot(position, columns[k]);
    }
    m[14] += blend(&GsCameraParams::dz) * h;
    return allFinite(m, 16);
}

void Interp_Widen(const float from[16], double to[16])
{
    std::copy_n(from, 16, to);
}

void Interp_Narrow(const double from[16], float to[16])
{
    std::transform(from, from + 16, to, [](double value) { return static_cast<float>(value); });
}

void interp_mul(const float a[16], const float b[16], float out[16])
{
    multiply(a, b, out);
}

void interp_mul_d(const double a[16], const double b[16], double out[16])
{
    multiply(a, b, out);
}

// Gauss-Jordan elimination. The largest element left in the column becomes the pivot, which keeps
// rounding errors small. out is written only on success, and it may be m itself.
i32 interp_inverse_d(const double m[16], double out[16], double limit)
{
    constexpr i32 kWidth = 8; // the matrix, and beside it what becomes its inverse
    double rows[4][kWidth] = {};
    for (i32 i = 0; i < 4; i++) {
        std::copy_n(m + i * 4, 4, rows[i]);
        rows[i][4 + i] = 1;
    }
    for (i32 column = 0; column < 4; column++) {
        i32 pivot = column;
        for (i32 i = column + 1; i < 4; i++) {
            if (std::abs(rows[i][column]) > std::abs(rows[pivot][column]))
                pivot = i;
        }
        const double value = rows[pivot][column];
        if (!(std::abs(value) >= limit))
            return 0;
        std::swap(rows[pivot], rows[column]);
        for (double &element : rows[column])
            element /= value;
        for (i32 i = 0; i < 4; i++) {
            // Taken before the loop, which overwrites this element. The pivot's own row gets 0 so
            // that it isn't cancelled by itself.
            const double factor = i == column ? 0 : rows[i][column];
            for (i32 j = 0; j < kWidth; j++)
                rows[i][j] -= rows[column][j] * factor;
        }
    }
    for (i32 i = 0; i < 4; i++)
        std::copy_n(rows[i] + 4, 4, out + i * 4);
    return 1;
}

i32 interp_camera_centre(const double matrix[16], double out[3])
{
    double inverse[16];
    // The centre is the point that lands on x = y = w = 0, so it is the inverse's third row
    // divided by its last element. If that is 0, as in a parallel projection, the centre lies at
    // infinity.
    if (!interp_inverse_d(matrix, inverse) || std::abs(inverse[11]) < 1e-300)
        return 0;
    for (i32 i = 0; i < 3; i++)
        out[i] = inverse[8 + i] / inverse[11];
    return !std::isnan(out[0]) && !std::isnan(out[1]) && !std::isnan(out[2]);
}

void interp_bone(const float previous[16], const float current[16], float t, bool withTranslation, float out[16])
{
    constexpr float kNothing = 1e-12f;
    constexpr float kHalfTurn = 0.3f; // a row that shrank below this part turned about, and has no direction left
    for (i32 i = 0; i < 16; i++)
        out[i] = previous[i] + (current[i] - previous[i]) * t;
    for (i32 row = 0; row < (withTranslation ? 16 : 12); row += 4) {
        const float before = rowLength(previous + row), now = rowLength(current + row), length = rowLength(out + row);
        // Blending shortens a row that turns: halfway between (1, 0, 0) and (0, 1, 0) it is 0.707
        // long, and is stretched back to 1. At t = 0.5 the limit of 0.3 is reached by turns of
        // about 145 degrees; from there on the row stays as blended.
        const float wanted = before + (now - before) * t;
        if (before <= kNothing || now <= kNothing || length <= kNothing || length <= wanted * kHalfTurn)
            continue;
        for (i32 i = 0; i < 3; i++)
            out[row + i] *= wanted / length;
    }
}

// out must not overlap p, which is still read after the first element is written.
void Interp_Transform(const float m[16], const float p[4], float out[4])
{
    for (i32 i = 0; i < 4; i++)
        out[i] = p[0] * m[i] + p[1] * m[4 + i] + p[2] * m[8 + i] + p[3] * m[12 + i];
}

void interp_clip_pos(const GsVuBlock &block, const float point[3], float out[4])
{
    constexpr i32 kOrigin = 32, kCamera = 40;
    const float local[4] = {point[0] - block.word[kOrigin], point[1] - block.word[kOrigin + 1],
                            point[2] - block.word[kOrigin + 2], 1};
    float world[4];
    Interp_Transform(block.word, local, world);
    // Sets w back to 1, so the model matrix's fourth column has no effect.
    world[3] = 1;
    Interp_Transform(block.word + kCamera, world, out);
}
