// What a photo shows sharply. PhotoFinish sets these globals.
uniform vec4 _PhotoFocus;    // Near and far plane, distance of the focus, and how far around it is sharp.
uniform float _PhotoGlow;    // Of lamps: 1.1 in the evening and at night.
uniform sampler2D _CameraDepth;

#ifdef FRAGMENT

// 0 for what is sharp, at most 0.8.
float Blur(vec2 uv) {
    float near = _PhotoFocus.x, far = _PhotoFocus.y;
    float depth = texture(_CameraDepth, uv).r * 2.0 - 1.0;
    float range = 2.0 * near * far / (far + near - depth * (far - near));
    return clamp((abs(range - _PhotoFocus.z) - _PhotoFocus.w) / (1.5 * _PhotoFocus.z), 0.0, 0.8);
}

#endif
