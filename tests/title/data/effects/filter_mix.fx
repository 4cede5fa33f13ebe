// Adds a soft light around all that glows to the finished scene, which is there already.

texture Texture0;
sampler2D Light = sampler_state {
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

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = float4(vertex.place, 1);
  pixel.uv = vertex.uv;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR { return tex2D(Light, pixel.uv); }

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
    // Light never takes a colour beyond white.
    SrcBlend = One;
    DestBlend = InvSrcColor;
  }
}
