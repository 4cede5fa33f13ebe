// Glass: shows the scene behind it, bent by its surface, in the colour of its material.

float4x4 ModelViewProjection;
float4x4 ModelView;
float4 MaterialColour = 1;

texture Texture2;
sampler2D Scene = sampler_state {
  Texture = <Texture2>;
  MinFilter = Linear;
  MagFilter = Linear;
  AddressU = Clamp;
  AddressV = Clamp;
};

struct Vertex {
  float3 place : POSITION;
  float3 normal : NORMAL;
};
struct Pixel {
  float4 place : POSITION;
  float4 behind : TEXCOORD0;
  float2 bend : TEXCOORD1;
};

Pixel PlaceVertex(Vertex vertex) {
  Pixel pixel;
  pixel.place = mul(float4(vertex.place, 1), ModelViewProjection);
  pixel.behind = pixel.place;
  pixel.bend = mul(vertex.normal, (float3x3)ModelView).xy * float2(0.03, -0.05);
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  float2 uv = pixel.behind.xy / pixel.behind.w * float2(0.5, -0.5) + 0.5 + pixel.bend;
  return tex2D(Scene, uv) * MaterialColour;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
