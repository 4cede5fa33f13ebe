#pragma once

#include <memory>
#include <vector>

#include "console/library_object.h"
#include "runtime/gpu/effect_compiler.h"

// The console's effect library: shaders with named inputs, made from the text of a file.
namespace console {

struct TextureHeader;

// A compiled effect file. Only the drawing thread uses it after it was made, in this order:
// Begin, then for each draw the values, CommitChanges and its passes, then End.
class Effect : public guest::Extends<Effect, LibraryObject> {
 public:
  // Names a parameter or technique of the effect. 0 when there is none of that name.
  using Handle = uint32_t;

  explicit Effect(std::shared_ptr<const kiv::gpu::CompiledEffect> compiled);
  ~Effect();

  // Only parameters without a parent (0) have names.
  Handle GetParameterByName(Handle parent, const char* name) const;
  Handle GetTechniqueByName(const char* name) const;

  // All of these return 0, or another number when nothing was done.
  //
  // Words without gaps: floats, whole numbers, or 0 and 1 for a truth value. Words that don't fit
  // into the parameter are left out.
  int32_t SetValue(Handle parameter, const guest::Be<uint32_t>* words, uint32_t size);
  // Rows of four. The shader multiplies a vector from the left.
  int32_t SetMatrix(Handle parameter, const guest::Be<uint32_t>* matrix);
  // Only counts until End, because the game frees textures without telling anybody.
  int32_t SetTexture(Handle parameter, const TextureHeader* texture);

  int32_t Begin(guest::Be<uint32_t>* pass_count, uint32_t flags);
  int32_t BeginPass(uint32_t pass);
  int32_t CommitChanges();
  int32_t EndPass();
  int32_t End();

 private:
  using Parameter = kiv::gpu::CompiledEffect::Parameter;

  const Parameter* Find(Handle handle) const;
  static void SetStates(const std::vector<kiv::gpu::StateChange>& changes);
  // Tells the back end what the open pass reads.
  void RecordInputs() const;

  const std::shared_ptr<const kiv::gpu::CompiledEffect> compiled_;
  std::vector<kiv::gpu::StateChange> states_;             // what passes change, as it was before
  std::vector<kiv::gpu::Program*> programs_;              // by pass
  std::vector<uint32_t> constants_;                       // as the shaders read them
  std::vector<const TextureHeader*> textures_;            // by parameter
  const kiv::gpu::CompiledEffect::Pass* pass_ = nullptr;  // the open one
};

// Compiles the text of a file, or finds it compiled. Returns 0, or another number and no effect.
// Errors go to the log, with the name of the file, and into a buffer if the caller wants one. Any
// thread may call this; it needs no device.
int32_t CreateEffectFromMemory(const char* name, const void* text, uint32_t size,
                               guest::Ptr<Effect>* effect, guest::Ptr<DataBuffer>* errors);

}  // namespace console
