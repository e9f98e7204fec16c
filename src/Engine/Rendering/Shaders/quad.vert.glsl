uniform mat4 toClip;
uniform vec4 area;
uniform vec4 source;

out vec2 uv;
out vec2 place;

void main()
{
    vec2 corner = vec2(gl_VertexID & 1, gl_VertexID >> 1);
    place = mix(area.xy, area.zw, corner);
    uv = vec2(mix(source.x, source.z, corner.x), mix(source.w, source.y, corner.y));
    gl_Position = toClip * vec4(place, 0.0, 1.0);
}
