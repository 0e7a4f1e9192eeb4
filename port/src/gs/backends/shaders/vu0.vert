// Program 0 and its relatives: models with two bones to a vertex.
#include "vu.glsl"

const float kToon = 1.0;
const float kShadowCaster = 2.0;
const float kVertexColour = 3.0;
const float kDebris = 4.0;
const float kEnvironment = 5.0;
const float kRimLight = 6.0;

vec4 rimLight(vec3 normal)
{
    vec3 forward = normalize(vec3(u.screen[0].w, u.screen[1].w, u.screen[2].w));
    float edge = pow(clamp(1.0 - abs(dot(normal, forward)), 0.0, 1.0), 2.6);
    float lit = u.light.xyz == vec3(0.0) ? 0.5 : clamp(dot(normal, normalize(u.light.xyz)), 0.0, 1.0);
    float strength = clamp(edge * (0.35 + 0.65 * lit) * u.light2.w, 0.0, 1.0);
    return vec4(u.light2.rgb / 255.0, strength * 128.0 / 255.0);
}

void main()
{
    float layer = u.misc.w;
    // Debris has a flag where the others have the weight.
    float weight = layer == kDebris ? 1.0 : position.w;
    vec4 a = u.boneA * vec4(position.xyz - u.pivotA.xyz, 1.0);
    vec4 b = u.boneB * vec4(position.xyz - u.pivotB.xyz, 1.0);
    vec4 s = u.screen * vec4(mix(b.xyz, a.xyz, weight), 1.0);

    // The shadow camera is orthographic with a constant negative w, which the console only divides by.
    if (layer == kShadowCaster && s.w < 0.0)
        s = -s;
    place(s);
    // No triangle of a silhouette may be lost to its depth.
    if (layer == kShadowCaster)
        gl_Position.z = clamp(s.z / abs(u.misc.z), 0.0, s.w);

    vec3 normal = normalOrColour.xyz;
    vec3 normalA = mat3(u.boneA) * normal;
    vec3 normalB = mat3(u.boneB) * normal;
    colour = u.color0 / 255.0;
    stq = vec3(texturing.xy, 1.0);
    if (layer == kToon) {
        float lit = mix(dot(u.light.xyz, normalB), dot(u.light.xyz, normalA), weight) + u.light.w;
        colour = u.color1 / 255.0;
        stq = vec3(lit * 0.5 + 0.5, 0.0, 1.0);
    } else if (layer == kEnvironment) {
        colour = u.color1 / 255.0;
        stq = vec3(dot(u.light, vec4(normal, 1.0)) * 0.5 + 0.5, dot(u.light2, vec4(normal, 1.0)) * 0.5 + 0.5, 1.0);
    } else if (layer == kRimLight) {
        colour = rimLight(normalize(mix(normalB, normalA, weight)));
        stq = vec3(0.0, 0.0, 1.0);
    } else if (layer == kVertexColour) {
        colour = wholeColour(normalOrColour);
    } else if (layer == kDebris) {
        colour = wholeColour(vec4(normalOrColour.rgb, u.color0.a));
    }
}
