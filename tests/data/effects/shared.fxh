#ifndef _H_SHARED
#define _H_SHARED

#pragma warning(disable : 3571)
#define DECLARE_TEXTURE(Name, File) \
  texture Name##Texture < string ResourceName = File; string ResourceType = "2D"; >; \
  sampler2D Name##Sampler = sampler_state { Texture = <Name##Texture>; \
    MinFilter = Linear; MipFilter = Linear; MagFilter = Linear; AddressU = Wrap; AddressV = Wrap; };

#endif /* _H_SHARED */
