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

void VirtualTable::Describe(const char* name, Address address) {
  name_ = name;
  title_address_ = address;
  next_ = first_table;
  first_table = this;
}

void VirtualTable::Set(int slot, Function* function) {
  slots_[slot] = function;
  size_ = std::max(size_, slot + 1);
}

int VirtualTable::Write() {
  std::scoped_lock lock(Mutex());
  if (written_) return 0;
  int differences = 0;
  if (base_) {
    differences += base_->Write();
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
    if (IsOther(words[i], theirs, i)) {
      Log("slot %d of %s is %s (%08X) in the title, not %s", i, name_, theirs ? theirs->name : "?",
          +words[i], ours->name);
      ++differences;
    }
    if (!theirs) words[i] = ours->address();
  }
  // Only now: a thread that sees the mark takes no lock.
  __atomic_store_n(&written_, true, __ATOMIC_RELEASE);
  return differences;
}

bool VirtualTable::IsOther(Address address, const Function* theirs, int slot) const {
  Function* const ours = slots_[slot];
  if (theirs == ours || ours == destructor_) return false;  // classes without members share those
  if (theirs) return true;
  // The title's function isn't written yet. One that we inherit may stand in for it, but not one
  // that has an address of its own.
  const bool inherited = base_ && base_->slots_[slot] == ours;
  return !inherited && kCode.Contains(address) && kCode.Contains(ours->address());
}

int VirtualTable::WriteAll() {
  int differences = 0;
  for (VirtualTable* table = first_table; table; table = table->next_) table->written_ = false;
  for (VirtualTable* table = first_table; table; table = table->next_)
    differences += table->Write();
  return differences;
}

}  // namespace guest
