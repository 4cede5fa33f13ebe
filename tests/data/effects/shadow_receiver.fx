// 4C7399: nothing is in shadow where the map lies at 0.4 and the surface at 0.375; light 0.75
#define SMAP_SIZE 512
#define SHADOW_EPSILON 0.00005f

float4x4 g_mWorldView;
float4x4 g_mProj;
float4x4 g_mViewToLightProj;  // Transform from view space to light projection space
texture  g_txScene;
texture  g_txShadow;

sampler2D g_samScene = sampler_state { Texture = <g_txScene>; MinFilter = Point; };
sampler2D g_samShadow = sampler_state
{
    Texture = <g_txShadow>;
    MinFilter = Point; MagFilter = Point; MipFilter = Point;
    AddressU = Clamp; AddressV = Clamp;
};

void VertScene( float4 iPos : POSITION, float3 iNormal : NORMAL, float2 iTex : TEXCOORD0,
                out float4 oPos : POSITION, out float2 Tex : TEXCOORD0, out float4 vPosLight : TEXCOORD3 )
{
    float4 vPos = mul( iPos, g_mWorldView );
    oPos = mul( vPos, g_mProj );
    Tex = iTex;
    vPosLight = mul( vPos, g_mViewToLightProj ) * float4(1, 1, 0.75, 1);
}

float4 PixScene( float2 Tex : TEXCOORD0, float4 vPosLight : TEXCOORD3 ) : COLOR
{
    //transform from RT space to texture space.
    float2 ShadowTexC = 0.5 * vPosLight.xy / vPosLight.w + float2( 0.5, 0.5 );
    ShadowTexC.y = 1.0f - ShadowTexC.y;

    // transform to texel space
    float2 texelpos = SMAP_SIZE * ShadowTexC;
    // Determine the lerp amounts           
    float2 lerps = frac( texelpos );

    //read in bilerp stamp, doing the shadow checks
    float sourcevals[4];
    sourcevals[0] = (tex2D( g_samShadow, ShadowTexC ) + SHADOW_EPSILON < vPosLight.z / vPosLight.w)? 0.0f: 1.0f;  
    sourcevals[1] = (tex2D( g_samShadow, ShadowTexC + float2(1.0/SMAP_SIZE, 0) ) + SHADOW_EPSILON < vPosLight.z / vPosLight.w)? 0.0f: 1.0f;  
    sourcevals[2] = (tex2D( g_samShadow, ShadowTexC + float2(0, 1.0/SMAP_SIZE) ) + SHADOW_EPSILON < vPosLight.z / vPosLight.w)? 0.0f: 1.0f;  
    sourcevals[3] = (tex2D( g_samShadow, ShadowTexC + float2(1.0/SMAP_SIZE, 1.0/SMAP_SIZE) ) + SHADOW_EPSILON < vPosLight.z / vPosLight.w)? 0.0f: 1.0f;  
        
    // lerp between the shadow values to calculate our light amount
    float LightAmount = lerp( lerp( sourcevals[0], sourcevals[1], lerps.x ),
                              lerp( sourcevals[2], sourcevals[3], lerps.x ),
                              lerps.y );
    float4 Diffuse = ( saturate( LightAmount ) * 0.75 );
    return tex2Dproj( g_samScene, float4(Tex, 0, 1) ) * float4(Diffuse.xyz, 1);
}

technique RenderScene
{
    pass p0
    {
        VertexShader = compile vs_2_0 VertScene();
        PixelShader = compile ps_2_0 PixScene();
    }
}
