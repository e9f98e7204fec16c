out vec4 result;

uniform sampler2D baseMap;
uniform vec4 size; // of a pixel of the new picture

void main()
{
    result = texture(baseMap, gl_FragCoord.xy * size.xy);
}
