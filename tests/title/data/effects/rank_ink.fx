// Fills the rank of a card, which is clear, with the colour of its suit. Small cards beside the field
// have dark ranks.

float4x4 ModelViewProjection;
float4x4 ObjectWorld;
float4 MaterialColour = 1;

texture Texture0;
sampler2D Picture = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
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
  bool is_small = length(ObjectWorld[2].xyz) < 0.8;
  pixel.place = is_small ? 0 : mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.uv = vertex.uv;
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

Output ShadePixel(Pixel pixel) {
  Output output;
  output.colour = tex2D(Picture, pixel.uv) * MaterialColour;
  output.glow = float4(0, 0, 0, output.colour.a);
  return output;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
    AlphaBlendEnable = true;
    SrcBlend = InvDestAlpha;
    DestBlend = One;
    ZWriteEnable = false;
  }
}
