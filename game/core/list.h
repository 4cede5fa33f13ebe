#pragma once

#include <new>
#include <utility>

#include "game/core/tracked_memory.h"
#include "guest/log.h"
#include "guest/scalar.h"

namespace tavrin {

// A doubly linked list with a head node that closes the ring. Zeroed memory is an empty one.
template <class T>
class List {
 public:
  struct Node {
    guest::Ptr<Node> next, previous;
    T value;
  };
  class Iterator {
   public:
    Iterator(Node* node) : node_(node) {}
    T& operator*() const { return node_->value; }
    T* operator->() const { return &node_->value; }
    Iterator& operator++() {
      node_ = node_->next;
      return *this;
    }
    bool operator==(const Iterator&) const = default;
    Node* node() const { return node_; }

   private:
    Node* node_;
  };

  List() = default;
  List(const List&) = delete;
  List& operator=(const List&) = delete;
  ~List() {
    if (!head_) return;
    clear();
    TrackedDelete(head_);
    head_ = nullptr;
  }

  uint32_t size() const { return size_; }
  bool empty() const { return size_ == 0u; }
  Iterator begin() const { return head_ ? head_->next.get() : nullptr; }
  Iterator end() const { return head_.get(); }

  // The new node, or null when memory is used up.
  Node* push_front(T value) { return Insert(begin().node(), std::move(value)); }
  Node* push_back(T value) { return Insert(end().node(), std::move(value)); }

  // Returns the position that followed.
  Iterator erase(Iterator position) {
    Node* const node = position.node();
    if (!node || node == head_) {
      guest::Trap(guest::kIndexTrap);
      return end();
    }
    Node* const next = node->next;
    node->previous->next = next;
    next->previous = node->previous;
    --size_;
    node->~Node();
    TrackedDelete(node);
    return next;
  }
  void clear() {
    while (!empty()) erase(begin());
  }

 private:
  Node* Insert(Node* before, T value) {
    if (!head_) {
      void* const memory = TrackedNew(sizeof(Node));
      if (!memory) return nullptr;
      head_ = before = ::new (memory) Node{};
      head_->next = head_->previous = before;
    }
    void* const memory = TrackedNew(sizeof(Node));
    if (!memory) return nullptr;
    Node* const node = ::new (memory) Node{before, before->previous, std::move(value)};
    before->previous->next = node;
    before->previous = node;
    ++size_;
    return node;
  }

  guest::Be<uint32_t> allocator_;
  guest::Ptr<Node> head_;  // made with the first entry
  guest::Be<uint32_t> size_;
};

}  // namespace tavrin
