// Letters of a bitmap font. The material colours those of the font's page, which are white and may
// have a dark rim.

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

// What is drawn later behind a text is seen between its letters.
float4 ShadePixel(Pixel pixel) : COLOR {
  float4 letter = tex2D(Page, pixel.uv);
  clip(letter.a - 0.01);
  return MaterialColour * letter;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
