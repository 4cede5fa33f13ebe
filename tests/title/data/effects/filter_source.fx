// Makes the picture of all that glows small, for the filters that follow. Effects draw into it what
// they give as their second colour.

texture Texture0;
sampler2D Glow = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  AddressU = Clamp;
  AddressV = Clamp;
};

struct Vertex {
  float3 place : POSITION;
  float2 uv : TEXCOORD0;
};
struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
};

static const float2 kTexel = float2(1.0 / 1280, 1.0 / 720);

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv + 2 * kTexel;  // half a pixel, which Direct3D 9 leaves to the effect
  return pixel;
}

// Each of the four takes the middle of four texels.
float4 ShadePixel(Pixel pixel) : COLOR {
  float3 sum = tex2D(Glow, pixel.uv + float2(-1, -1) * kTexel).rgb +
               tex2D(Glow, pixel.uv + float2(1, -1) * kTexel).rgb +
               tex2D(Glow, pixel.uv + float2(-1, 1) * kTexel).rgb +
               tex2D(Glow, pixel.uv + float2(1, 1) * kTexel).rgb;
  return float4(sum * 0.25, 1);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
