// What the programs of the vector unit share: their vertices, their data and the way to the screen.
layout(location = 0) in vec4 position;
layout(location = 1) in vec4 normalOrColour;
layout(location = 2) in vec4 texturing;

layout(location = 0) out vec4 colour;
layout(location = 1) out vec3 stq;

layout(set = 1, binding = 0) uniform U {
    mat4 boneA;    // program 6: the shadow camera
    mat4 boneB;
    vec4 pivotA;   // program 6: x scales the shadow camera's picture
    vec4 pivotB;   // program 6: xy, the shadow texture's share of its buffer
    mat4 screen;
    vec4 light;
    vec4 color0;
    vec4 color1;
    vec4 misc;     // xy the drawing offset, z the depth maximum, negative to keep fractions of depth, w the layer
    vec4 light2;
    vec4 target;   // x: GS pixels per texel of the target
} u;

// `s` is the vertex before the console's division by w. The GPU divides, clips and interpolates instead.
void place(vec4 s)
{
    float halfWidth = u.target.x > 0.0 ? 512.0 * u.target.x : 512.0;
    gl_Position = vec4((s.x - u.misc.x * s.w) / halfWidth - s.w, s.w - (s.y - u.misc.y * s.w) / halfWidth,
                       s.z / abs(u.misc.z), s.w);
    // The console hands whole numbers to the depth test. The half keeps interpolation off their boundaries.
    float whole = (floor(s.z / s.w) + 0.5) / u.misc.z * s.w;
    gl_Position.z = min(s.w, u.misc.z) > 0.0 ? whole : gl_Position.z;
    gl_PointSize = 1.0;
}

vec4 wholeColour(vec4 bytes)
{
    return clamp(floor(bytes), 0.0, 255.0) / 255.0;
}
