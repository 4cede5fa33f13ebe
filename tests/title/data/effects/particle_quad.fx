// Particles: up to 75 quads that stand upright to the camera.

float4x4 ModelView;
float4x4 Project;
float4 ParticlePlaces[75];  // and their size
float ParticleLives[75];    // how much of them is over
float4 ParticleColours[3];  // a curve through their life
float ParticleGlow;         // 1 when they are added to what is behind them

texture Texture0;
sampler2D Picture = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
  AddressU = Clamp;
  AddressV = Clamp;
};

struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
  float4 colour : TEXCOORD1;
};

Pixel PlaceVertex(float4 corner : POSITION) {
  int quad = (int)corner.w;
  float4 particle = ParticlePlaces[quad];
  float4 place = mul(float4(particle.xyz, 1), ModelView);
  place.xy += corner.xy * particle.w;

  Pixel pixel;
  pixel.place = mul(place, Project);
  pixel.uv = float2(0.5 + corner.x, 0.5 - corner.y);
  float life = ParticleLives[quad];
  pixel.colour = (ParticleColours[0] * life + ParticleColours[1]) * life + ParticleColours[2];
  return pixel;
}

struct Output {
  float4 colour : COLOR0;
  float4 glow : COLOR1;  // see filter_source.fx
};

Output ShadePixel(Pixel pixel) {
  float4 colour = tex2D(Picture, pixel.uv) * pixel.colour;
  Output output;
  output.colour = float4(colour.rgb * lerp(1, colour.a, ParticleGlow), colour.a);
  output.glow = output.colour * float4(ParticleGlow.xxx, 1);
  return output;
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
