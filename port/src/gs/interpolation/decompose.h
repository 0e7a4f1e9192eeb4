// Cameras and bones between two ticks.
//
// Matrices are stored by rows and used with row vectors: a point p maps to p * M, the fourth row is the translation.
// A camera matrix leads from the world to x, y, z and w, with the screen at x / w and y / w.
#pragma once

#include "platform/types.h"

struct GsVuBlock;

struct GsCameraParams {
    double position[3];
    double rotation[4]; // quaternion x, y, z, w; the camera looks along its third row
    double fx, fy;      // focal lengths
    double cx, cy;      // how far the view's middle lies off the axis
    double cz, dz;      // scale and offset of depth
    double h;           // scale of w
};

// Both return 0 for a matrix that is no camera's.
i32 GsCamera_Extract(const double matrix[16], GsCameraParams *params);
i32 GsCamera_Blend(const GsCameraParams &previous, const GsCameraParams &current, double t, double matrix[16]);

void Interp_Widen(const float from[16], double to[16]);
void Interp_Narrow(const double from[16], float to[16]);

// out = b * a: each row of b times a. out may be one of them.
void interp_mul(const float a[16], const float b[16], float out[16]);
void interp_mul_d(const double a[16], const double b[16], double out[16]);

// 0 when a pivot's magnitude is below the limit.
i32 interp_inverse_d(const double m[16], double out[16], double limit = 1e-300);

// The position of the camera; 0 when it has none.
i32 interp_camera_centre(const double matrix[16], double out[3]);

// A model matrix between two, which keeps its size while it turns.
void interp_bone(const float previous[16], const float current[16], float t, bool withTranslation, float out[16]);

// Where a draw of a vector unit program puts a point of its model: x, y, z, w before the division.
void interp_clip_pos(const GsVuBlock &block, const float point[3], float out[4]);
void Interp_Transform(const float matrix[16], const float point[4], float out[4]);
