// One triangle over the whole target, without vertices.
layout(location = 0) out vec2 uv;

void main()
{
    vec2 p = vec2(float((gl_VertexIndex << 1) & 2), float(gl_VertexIndex & 2));
    gl_Position = vec4(2.0 * p - 1.0, 0.0, 1.0);
    gl_PointSize = 1.0;
    uv = vec2(p.x, 1.0 - p.y);
}
