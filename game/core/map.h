#pragma once

#include <new>
#include <utility>

#include "game/core/exceptions.h"
#include "game/core/tracked_memory.h"
#include "guest/log.h"
#include "guest/scalar.h"

namespace tavrin {

// The part of an ordered map that doesn't depend on its types: a red-black tree. A head node stands
// for every missing child and links to the first node, the root and the last node.
class Tree {
 public:
  struct Node {
    guest::Ptr<Node> left, parent, right;
  };
  struct Marks {
    guest::Be<bool> black, head;
    guest::Be<uint8_t> unused_2[2];
  };

  explicit constexpr Tree(size_t marks) : marks_(marks) {}

  Node* First(Node* head) const { return head->left; }
  Node* Next(Node* node) const;
  void Insert(Node* head, Node* node, Node* parent, bool left) const;
  void Unlink(Node* head, Node* node) const;
  Marks& Of(Node* node) const { return *reinterpret_cast<Marks*>((char*)node + marks_); }

 private:
  Node* End(Node* node, bool left) const;
  void Rotate(Node* head, Node* node, bool left) const;
  void Replace(Node* head, Node* node, Node* by) const;

  const size_t marks_;  // where they lie in a node
};

// An ordered map with unique keys. Zeroed memory is an empty one.
template <class K, class V>
class Map {
 public:
  struct Node : Tree::Node {
    K key;
    V value;
    alignas(K) Tree::Marks marks;  // key and value are a pair of their own
  };
  class Iterator {
   public:
    Iterator(Node* node) : node_(node) {}
    Node& operator*() const { return *node_; }
    Node* operator->() const { return node_; }
    Iterator& operator++() {
      node_ = static_cast<Node*>(kTree.Next(node_));
      return *this;
    }
    bool operator==(const Iterator&) const = default;

   private:
    Node* node_;
  };

  Map() = default;
  Map(const Map&) = delete;
  Map& operator=(const Map&) = delete;
  ~Map() {
    clear();
    TrackedDelete(head_);
    head_ = nullptr;
  }

  uint32_t size() const { return size_; }
  Iterator begin() const { return head_ ? static_cast<Node*>(head_->left.get()) : nullptr; }
  Iterator end() const { return head_.get(); }

  template <class Key>
  Iterator find(const Key& key) const {
    if (!head_) return end();
    Tree::Node* found = head_;
    for (Tree::Node* node = head_->parent; node != head_;) {
      const bool right = static_cast<Node*>(node)->key < key;
      if (!right) found = node;
      node = right ? node->right : node->left;
    }
    Node* const node = static_cast<Node*>(found);
    return node == head_ || !(node->key == key) ? end() : Iterator(node);
  }

  // The entry of the key, and whether it is new. An existing one stays as it is.
  std::pair<Iterator, bool> insert(K key, V value) {
    if (!head_) MakeHead();
    Tree::Node* parent = head_;
    bool left = true;
    for (Tree::Node* node = head_->parent; node != head_;) {
      Node* const entry = static_cast<Node*>(node);
      if (entry->key == key) return {entry, false};
      parent = node;
      left = !(entry->key < key);
      node = left ? node->left : node->right;
    }
    Node* node = ::new (NewNode()) Node{{}, std::move(key), std::move(value), {}};
    kTree.Insert(head_, node, parent, left);
    ++size_;
    return {node, true};
  }

  void clear() {
    while (size_ != 0u) erase(begin());
  }
  // Returns the entry that followed.
  Iterator erase(Iterator position) {
    if (position == end()) {
      guest::Trap(guest::kIndexTrap);
      return position;
    }
    Node* const node = &*position;
    ++position;
    kTree.Unlink(head_, node);
    node->~Node();
    TrackedDelete(node);
    --size_;
    return position;
  }

 private:
  static void* NewNode() {
    if (void* memory = TrackedNew(sizeof(Node))) return memory;
    ThrowOutOfMemory();
  }
  void MakeHead() {
    head_ = static_cast<Node*>(NewNode());
    head_->left = head_->parent = head_->right = head_.get();
    head_->marks = {true, true, {}};
  }

  static constexpr Tree kTree{offsetof(Node, marks)};

  guest::Be<uint32_t> allocator_;
  guest::Ptr<Node> head_;
  guest::Be<uint32_t> size_;
};

}  // namespace tavrin
