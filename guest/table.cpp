#include "guest/table.h"

#include <algorithm>
#include <mutex>

namespace guest {
namespace {

constinit VirtualTable* first_table = nullptr;
constinit Address next_own_table = kOwnData.start;

std::recursive_mutex& Mutex() {
  static std::recursive_mutex mutex;
  return mutex;
}

}  // namespace

const VirtualTable* VirtualTable::first() { return first_table; }

void VirtualTable::Describe(const char* name, Address address, std::initializer_list<Slot> slots) {
  name_ = name;
  title_address_ = address;
  next_ = first_table;
  first_table = this;
  for (const Slot& slot : slots) {
    slots_[slot.index] = slot.function;
    size_ = std::max(size_, slot.index + 1);
  }
}

void VirtualTable::Write() {
  std::scoped_lock lock(Mutex());
  if (written_) return;
  if (base_) {
    base_->Write();
    size_ = std::max(size_, base_->size_);
    for (int i = 0; i < base_->size_; ++i)
      if (!slots_[i]) slots_[i] = base_->slots_[i];
  }
  if (!address_) {
    address_ = title_address_;
    if (!address_) {
      address_ = next_own_table;
      next_own_table += size_ * 4;
    }
  }
  auto* const words = static_cast<Be<Address>*>(ToHost(address_));
  for (int i = 0; i < size_; ++i) {
    Function* const ours = slots_[i];
    if (!ours) continue;
    const Function* const theirs = FindFunction(words[i]);
    if (!theirs)
      words[i] = ours->address();
    else if (theirs != ours && ours != destructor_)  // classes without members share one of those
      Log("slot %d of %s is %s in the title, not %s", i, name_, theirs->name, ours->name);
  }
  // Only now: a thread that sees the mark takes no lock.
  __atomic_store_n(&written_, true, __ATOMIC_RELEASE);
}

void VirtualTable::WriteAll() {
  for (VirtualTable* table = first_table; table; table = table->next_) table->written_ = false;
  for (VirtualTable* table = first_table; table; table = table->next_) table->Write();
}

}  // namespace guest
