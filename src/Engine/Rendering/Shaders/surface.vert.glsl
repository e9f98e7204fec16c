layout(location = 0) in vec3 position;
layout(location = 1) in vec3 normal;
layout(location = 2) in vec2 place;
layout(location = 3) in vec4 color;
#ifdef SKINNED
layout(location = 4) in uvec4 bones;
layout(location = 5) in vec4 shares;
layout(std140) uniform Bones { vec4 bone[3 * MAX_BONES]; };
#endif

uniform vec4 model[3];

// Outlines are drawn again over their surfaces, which only works when both lie at exactly the same depth.
invariant gl_Position;

out vec3 worldPlace;
out vec3 worldNormal;
out vec2 uv;
out vec4 tint;

void main()
{
    vec4 at = vec4(position, 1.0);
    vec4 x = model[0], y = model[1], z = model[2];
#ifdef SKINNED
    ivec4 b = ivec4(bones) * 3;
    x = bone[b.x] * shares.x + bone[b.y] * shares.y + bone[b.z] * shares.z + bone[b.w] * shares.w;
    y = bone[b.x + 1] * shares.x + bone[b.y + 1] * shares.y + bone[b.z + 1] * shares.z + bone[b.w + 1] * shares.w;
    z = bone[b.x + 2] * shares.x + bone[b.y + 2] * shares.y + bone[b.z + 2] * shares.z + bone[b.w + 2] * shares.w;
#endif
    worldPlace = vec3(dot(x, at), dot(y, at), dot(z, at));
    // The matrix of cofactors turns normals rightly under any scale, mirrored ones included.
    vec3 yz = cross(y.xyz, z.xyz);
    vec3 turned = vec3(dot(yz, normal), dot(cross(z.xyz, x.xyz), normal), dot(cross(x.xyz, y.xyz), normal));
    worldNormal = dot(x.xyz, yz) < 0.0 ? -turned : turned;
    uv = place;
    tint = color;
    gl_Position = worldToClip * vec4(worldPlace, 1.0);
}
