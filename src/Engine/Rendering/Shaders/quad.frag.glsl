in vec2 uv;
in vec2 place;
out vec4 result;

uniform sampler2D baseMap;
uniform vec4 mask;
uniform vec4 tint;
uniform vec4 look; // radius of the mask's corners, is premultiplied, has a mask

void main()
{
    vec4 c = texture(baseMap, uv);
    if (look.y == 0.0) c.rgb *= c.a;
    c *= vec4(tint.rgb * tint.a, tint.a);
    c.rgb = min(c.rgb, c.a); // a tint above 1 brightens, but nothing gives more than full light
    if (look.z > 0.0)
    {
        vec2 away = abs(place - (mask.xy + mask.zw) * 0.5) - (mask.zw - mask.xy) * 0.5 + look.x;
        float outside = length(max(away, 0.0)) + min(max(away.x, away.y), 0.0) - look.x;
        c *= clamp(0.5 - outside / max(fwidth(place.x) * 0.5 + fwidth(place.y) * 0.5, 1e-6), 0.0, 1.0);
    }
    result = c;
}
