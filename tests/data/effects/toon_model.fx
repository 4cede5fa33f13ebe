// 808080: two bands of light, of which the surface takes the brighter one; the edge lies behind it
// parameters of the host
float4x4 WorldViewProjMatrix      : WORLDVIEWPROJECTION;
float4x4 WorldMatrix              : WORLD;
float3   LightDirection    : DIRECTION < string Object = "Light"; > = float3(0, 0, -1);
float3   CameraPosition    : POSITION  < string Object = "Camera"; >;
float4   MaterialDiffuse   : DIFFUSE  < string Object = "Geometry"; > = 1;
float4   EdgeColor         : EDGECOLOR = float4(0, 0, 0, 1);
static float4 DiffuseColor  = MaterialDiffuse  * float4(0.5f.xxx, 1.0f);
bool     use_texture;
bool     use_toon = true;
float2 ViewportSize : VIEWPORTPIXELSIZE = float2(16, 16);
static float2 ViewportOffset = (float2(0.5,0.5)/ViewportSize);

texture ObjectTexture: MATERIALTEXTURE;
sampler ObjTexSampler = sampler_state {
    texture = <ObjectTexture>;
    MINFILTER = LINEAR;
    MAGFILTER = LINEAR;
};
sampler MMDSamp0 : register(s0);

float4 ColorRender_VS(float4 Pos : POSITION) : POSITION 
{
    return mul( Pos, WorldViewProjMatrix ) + float4(0, 0, 0.25, 0);
}
float4 ColorRender_PS() : COLOR { return EdgeColor; }

struct VS_OUTPUT {
    float4 Pos        : POSITION;
    float2 Tex        : TEXCOORD1;
    float3 Normal     : TEXCOORD2;
    float3 Eye        : TEXCOORD3;
    float4 Color      : COLOR0;
};

VS_OUTPUT Basic_VS(float4 Pos : POSITION, float3 Normal : NORMAL, float2 Tex : TEXCOORD0, float2 Tex2 : TEXCOORD1, uniform bool useTexture, uniform bool useToon)
{
    VS_OUTPUT Out = (VS_OUTPUT)0;
    Out.Pos = mul( Pos, WorldViewProjMatrix );
    Out.Eye = CameraPosition - mul( Pos, WorldMatrix );
    Out.Normal = normalize( mul( Normal, (float3x3)WorldMatrix ) );
    Out.Color.rgb = 1;
    if ( !useToon ) {
        Out.Color.rgb += max(0,dot( Out.Normal, -LightDirection )) * DiffuseColor.rgb;
    }
    Out.Color.a = DiffuseColor.a;
    Out.Color = saturate( Out.Color );
    Out.Tex = Tex + ViewportOffset;
    return Out;
}

float4 Basic_PS(VS_OUTPUT IN, uniform bool useTexture, uniform bool useToon) : COLOR0
{
    float4 Color = IN.Color;
    if ( useTexture ) Color *= tex2D( ObjTexSampler, IN.Tex );
    if ( useToon ) {
        float LightNormal = dot( IN.Normal, -LightDirection );
        Color.rgb *= lerp(0.25, DiffuseColor.rgb, saturate(LightNormal * 16 + 0.5));
    }
    return Color;
}

technique MainTec0 < string MMDPass = "object"; bool UseTexture = false; bool UseToon = true; > {
    pass DrawEdge {
        AlphaBlendEnable = FALSE;
        VertexShader = compile vs_2_0 ColorRender_VS();
        PixelShader  = compile ps_2_0 ColorRender_PS();
    }
    pass DrawObject {
        VertexShader = compile vs_2_0 Basic_VS(false, true);
        PixelShader  = compile ps_2_0 Basic_PS(false, true);
    }
}
technique ShadowTec < string MMDPass = "shadow"; > { }
