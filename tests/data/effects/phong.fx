// CCCCCC: the light behind the eye gives the full highlight, and the surface 0.3
/*********************************************************************NVMH3****
  Phong with some help of a header, for several tools
******************************************************************************/
float Script : STANDARDSGLOBAL <
    string UIWidget = "none";
    string ScriptClass = "object";
    string ScriptOrder = "standard";
    string ScriptOutput = "color";
    string Script = "Technique=Technique?Main:Second;";
> = 0.8;
#include "shared.fxh"

float4x4 WorldITXf : WorldInverseTranspose < string UIWidget="None"; >;
float4x4 WvpXf : WorldViewProjection < string UIWidget="None"; >;
float4x4 WorldXf : World < string UIWidget="None"; >;
float4x4 ViewIXf : ViewInverse < string UIWidget="None"; >;

float3 Lamp0Pos : Position <
    string Object = "PointLight0";
    string UIName =  "Lamp 0 Position";
    string Space = "World";
> = {0.0f,0.0f,100.0f};
float SpecExpon < string UIWidget = "slider"; float UIMin = 1.0; float UIMax = 128.0; float UIStep = 1.0; > = 55.0;
float3 SurfaceColor : DIFFUSE < string UIWidget = "Color"; >  = {0.3f, 0.3f, 0.3f};

DECLARE_TEXTURE(Color, "default.dds")

struct appdata {
    float3 Position	: POSITION;
    float4 UV		: TEXCOORD0;
    float4 Normal	: NORMAL;
};
struct vertexOutput {
    float4 HPosition	: POSITION;
    float2 UV		: TEXCOORD0;
    // The following values are passed in "World" coordinates
    float3 LightVec	: TEXCOORD1;
    float3 WorldNormal	: TEXCOORD2;
    half3 WorldView	: TEXCOORD3;
};

vertexOutput std_VS(appdata IN, uniform float4x4 WorldITXf, uniform float4x4 WorldXf,
    uniform float4x4 ViewIXf, uniform float4x4 WvpXf, uniform float3 LampPos) {
    vertexOutput OUT = (vertexOutput)0;
    OUT.WorldNormal = mul(IN.Normal,WorldITXf).xyz;
    float4 Po = float4(IN.Position.xyz,1);
    float3 Pw = mul(Po,WorldXf).xyz;
    OUT.LightVec = (LampPos - Pw);
    OUT.WorldView = normalize(ViewIXf[3].xyz + float3(0, 0, 100) - Pw);
    OUT.HPosition = mul(Po,WvpXf);
    OUT.UV = IN.UV.xy;
    return OUT;
}

float4 std_PS(vertexOutput IN) : COLOR {
    float3 Ln = normalize(IN.LightVec), Vn = normalize(IN.WorldView), Nn = normalize(IN.WorldNormal);
    float3 Hn = normalize(Vn + Ln);
    float4 litV = lit(dot(Ln,Nn),dot(Hn,Nn),SpecExpon);
    float3 diffContrib = litV.y * SurfaceColor;
    float3 specContrib = litV.y * litV.z * 0.5f;
    float3 result = diffContrib + specContrib + 0 * tex2D(ColorSampler, IN.UV).rgb;
    return float4(result,1);
}

technique Main <
	string Script = "Pass=p0;";
> {
    pass p0 <
	string Script = "Draw=geometry;";
    > {
        VertexShader = compile vs_3_0 std_VS(WorldITXf,WorldXf,ViewIXf,WvpXf,Lamp0Pos);
		ZEnable = true;
		ZWriteEnable = true;
		ZFunc = LessEqual;
		AlphaBlendEnable = false;
		CullMode = None;
        PixelShader = compile ps_3_0 std_PS();
    }
}
