// Lightning: bends a strip along a curve, lets it swing in four waves and turns it to the camera.

float4x4 ViewMatrix;
float4x4 Project;
float4 MaterialColour = 1;
float4 DrawVectorA;  // how far the waves go
float4 DrawVectorB;  // and how often
float DrawScalarB;   // the width
float3 DrawPoint0;   // the curve, from its highest power
float3 DrawPoint1;
float3 DrawPoint2;
float3 DrawPoint3;

texture Texture0;
sampler2D Picture = sampler_state {
  Texture = <Texture0>;
  MinFilter = Linear;
  MagFilter = Linear;
  MipFilter = Linear;
};

struct Pixel {
  float4 place : POSITION;
  float2 uv : TEXCOORD0;
};

float3 OnCurve(float share) {
  return ((DrawPoint0 * share + DrawPoint1) * share + DrawPoint2) * share + DrawPoint3;
}

// The game finds the same place where another arc ends on this one.
float3 OnArc(float share) {
  float3 place = OnCurve(share);
  float3 forward = normalize(OnCurve(share + 0.01) - place);
  bool upright = abs(forward.x) < abs(forward.z);
  float3 side = normalize(upright ? cross(float3(1, 0, 0), forward)
                                  : cross(forward, float3(0, 0, 1)));
  float middle = 3 * (2 * share - 1);
  float wobble = dot(DrawVectorA, sin(DrawVectorB * share)) * exp2(-middle * middle);
  return place + (side - cross(side, forward)) * wobble;
}

Pixel PlaceVertex(float3 corner : POSITION) {
  float4 place = mul(float4(OnArc(corner.y), 1), ViewMatrix);
  float2 along = mul(float4(OnArc(corner.y + 0.01), 1), ViewMatrix).xy - place.xy;
  place.xy += normalize(float2(along.y, -along.x)) * (corner.x * DrawScalarB);

  Pixel pixel;
  pixel.place = mul(place, Project);
  pixel.uv = float2(corner.x + 0.5, corner.y);
  return pixel;
}

float4 ShadePixel(Pixel pixel) : COLOR {
  float4 colour = tex2D(Picture, pixel.uv) * MaterialColour;
  colour.a *= 1 - abs(2 * pixel.uv.x - 1);
  return float4(colour.rgb * colour.a, colour.a);  // added to what is behind it
}

technique Normal {
  pass {
    VertexShader = compile vs_3_0 PlaceVertex();
    PixelShader = compile ps_3_0 ShadePixel();
  }
}
