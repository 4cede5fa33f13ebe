// Letters of a bitmap font. The font's page gives their shape, the material their colour.

float4x4 ModelViewProjection;
float4 MaterialColour = 1;

texture Texture0;
sampler2D Page = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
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
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv;
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  return float4(MaterialColour.rgb, MaterialColour.a * tex2D(Page, pixel.uv).a);
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
