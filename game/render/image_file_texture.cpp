#include "game/render/image_file_texture.h"

#include "console/d3dx.h"
#include "game/engine/content_package.h"
#include "game/engine/resource_cache.h"
#include "game/render/device.h"

namespace tavrin {
namespace {

void ImageFileTextureRelease(ImageFileTexture* image) {
  if (image->texture) console::ReleaseGpuResource(image->texture);
  image->texture = nullptr;
}

void ImageFileTextureLoad(ImageFileTexture* image) {
  image->CompleteUnload();
  console::Device* const device = GetWrapperDevice();
  if (!device) return;
  PathBuffer path;
  ResolveGamePath(&path, image->name());
  console::CreateTextureFromFile(device, path.c_str(), &image->texture);
}

console::TextureHeader* ImageFileTextureGet(ImageFileTexture* image) { return image->texture; }

// The caller gets a reference.
console::TextureHeader* ImageFileTextureAcquire(ImageFileTexture* image) {
  if (image->texture) console::AddRefGpuResource(image->texture);
  return image->texture;
}

}  // namespace

ImageFileTexture::~ImageFileTexture() { ImageFileTextureRelease(this); }

GUEST_ALIAS(0x8220E750, ImageFileTextureCtor, guest::Construct<ImageFileTexture>);
GUEST_ALIAS(0x8220E900, ImageFileTextureDestroy, guest::Delete<ImageFileTexture>);
GUEST_ALIAS(0x8220E8F8, ImageFileTextureDeleteThunk, DeleteByName);
GUEST_FUNCTION(0x8220E7A0, ImageFileTextureLoad);
GUEST_FUNCTION(0x8220E870, ImageFileTextureRelease);
GUEST_FUNCTION(0x8220E8B0, ImageFileTextureAcquire);
GUEST_FUNCTION(0x8220E8F0, ImageFileTextureGet);
GUEST_ALIAS(0x822008E8, LoadImageFileTextureByName, GetOrLoadResource<ImageFileTexture>);
GUEST_TABLE(ImageFileTexture, 0x8202F068, {kGetKind, Fn<GetKindOf<ImageFileTexture>>},
            {kCompleteUnload, Fn<ImageFileTextureRelease>},
            {kCompleteLoad, Fn<ImageFileTextureLoad>}, {kGetTexture, Fn<ImageFileTextureGet>});

}  // namespace tavrin
