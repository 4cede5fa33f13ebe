// The finished scene, with a soft light around all that glows in it.

texture Texture0;
sampler2D Light = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  AddressU = Clamp;
  AddressV = Clamp;
};
texture Texture1;
sampler2D Scene = sampler_state {
  Texture = <Texture1>;
  MinFilter = Point;
  MagFilter = Point;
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

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv;
  return pixel;
}

// Light never takes a colour beyond white.
float4 ShadePixel(Pixel pixel) : COLOR {
  float3 scene = tex2D(Scene, pixel.uv).rgb;
  return float4(scene + tex2D(Light, pixel.uv).rgb * (1 - scene), 1);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
