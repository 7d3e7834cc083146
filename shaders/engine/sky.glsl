// Draws the sky behind everything, or one face of the map that lights the scene.
#include "engine/frame.glsl"

in vec2 place;
uniform vec3 corner, right, up;  // directions to the picture's corner and along its edges
uniform float for_map;           // 1 while the map is drawn

out vec4 result;

#include PROGRAM

void main()
{
    vec3 direction = normalize(corner + right * place.x + up * place.y);
    vec3 color = sky(direction);
    if (fog.w > 0.0 && for_map < 0.5) color = mix(color, fog.rgb, fog_share.x);
    if (for_map < 0.5) color = mix(bank_light.rgb, color, past_banks(direction * 1e5));
    result = vec4(color, 1.0);
}
