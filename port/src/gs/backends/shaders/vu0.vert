// Program 0 and its relatives: models with two bones to a vertex. The layer chooses between results, for gs.frag's reason.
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
    float lit = clamp(dot(normal, normalize(u.light.xyz)), 0.0, 1.0);
    lit = mix(lit, 0.5, u.light.xyz == vec3(0.0));
    float strength = clamp(edge * (0.35 + 0.65 * lit) * u.light2.w, 0.0, 1.0);
    return vec4(u.light2.rgb / 255.0, strength * 128.0 / 255.0);
}

void main()
{
    float layer = u.misc.w;
    bool toon = layer == kToon;
    bool caster = layer == kShadowCaster;
    bool debris = layer == kDebris;
    bool environment = layer == kEnvironment;
    bool rim = layer == kRimLight;
    // Debris has a flag where the others have the weight.
    float weight = mix(position.w, 1.0, debris);
    vec4 a = u.boneA * vec4(position.xyz - u.pivotA.xyz, 1.0);
    vec4 b = u.boneB * vec4(position.xyz - u.pivotB.xyz, 1.0);
    vec4 s = u.screen * vec4(mix(b.xyz, a.xyz, weight), 1.0);

    // The shadow camera is orthographic with a constant negative w, which the console only divides by.
    s = mix(s, -s, bvec4(caster && s.w < 0.0));
    place(s);
    // No triangle of a silhouette may be lost to its depth.
    float kept = clamp(s.z / abs(u.misc.z), 0.0, s.w);
    gl_Position.z = mix(gl_Position.z, kept, caster);

    vec3 normal = normalOrColour.xyz;
    vec3 normalA = mat3(u.boneA) * normal;
    vec3 normalB = mat3(u.boneB) * normal;

    float lit = mix(dot(u.light.xyz, normalB), dot(u.light.xyz, normalA), weight) + u.light.w;
    vec2 reflected = vec2(dot(u.light, vec4(normal, 1.0)), dot(u.light2, vec4(normal, 1.0))) * 0.5 + 0.5;
    vec2 st = mix(texturing.xy, vec2(lit * 0.5 + 0.5, 0.0), bvec2(toon));
    st = mix(st, reflected, bvec2(environment));
    stq = vec3(mix(st, vec2(0.0), bvec2(rim)), 1.0);

    vec4 ofDebris = wholeColour(vec4(normalOrColour.rgb, u.color0.a));
    vec4 ofVertex = wholeColour(normalOrColour);
    vec4 ofRim = rimLight(normalize(mix(normalB, normalA, weight)));
    bool second = toon || environment;
    colour = mix(u.color0, u.color1, bvec4(second)) / 255.0;
    colour = mix(colour, ofVertex, bvec4(layer == kVertexColour));
    colour = mix(colour, ofDebris, bvec4(debris));
    colour = mix(colour, ofRim, bvec4(rim));
}
