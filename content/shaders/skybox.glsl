// Six pictures of all that is around a place, each seen at a right angle.

vec3 ViewDirection(vec2 uv) {
    vec2 place = 2.0 * uv - 1.0;
    // An orthographic camera looks the same way everywhere.
    if (Projection[3].w > 0.5) return vec3(0.0, 0.0, 1.0) * mat3(View);
    return vec3((place - Projection[2].xy) / vec2(Projection[0].x, Projection[1].y), 1.0) * mat3(View);
}

// The picture that shows a direction: where in it, and which way it looks.
vec2 InFace(vec3 way, out vec3 forward) {
    vec3 size = abs(way), up = vec3(0.0, 1.0, 0.0);
    if (size.x >= max(size.y, size.z))
        forward = vec3(sign(way.x), 0.0, 0.0);
    else if (size.z >= size.y)
        forward = vec3(0.0, 0.0, sign(way.z));
    else {
        forward = vec3(0.0, sign(way.y), 0.0);
        up = vec3(0.0, 0.0, -sign(way.y));
    }
    return vec2(dot(way, cross(up, forward)), dot(way, up)) / dot(way, forward) * 0.5 + 0.5;
}

// The same place in whichever of six pictures looks that way.
#define IN_FACE(forward, at, left, right, up, down, front, back) \
    (forward.x > 0.5    ? texture(left, at) \
     : forward.x < -0.5 ? texture(right, at) \
     : forward.y > 0.5  ? texture(up, at) \
     : forward.y < -0.5 ? texture(down, at) \
     : forward.z > 0.5  ? texture(front, at) \
                        : texture(back, at))
