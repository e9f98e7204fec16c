// What was seen goes, but a scene behind it that moves on is not held.
in vec2 uv;
out vec4 result;

uniform sampler2D baseMap;
uniform sampler2D sceneThen;
uniform sampler2D sceneNow;
uniform vec4 tint;

void main()
{
    vec3 seen = texture(baseMap, uv).rgb, away = abs(seen - texture(sceneThen, uv).rgb);
    float inFront = clamp(max(max(away.r, away.g), away.b) * 12.0, 0.0, 1.0);
    result = vec4(mix(texture(sceneNow, uv).rgb, seen, inFront), 1.0) * tint.a;
}
