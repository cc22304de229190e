// A vector that holds its first elements in itself, for short sequences that are copied very often.
// Elements must be movable without throwing.
#pragma once

#include <algorithm>
#include <compare>
#include <cstddef>
#include <cstdint>
#include <memory>
#include <new>
#include <type_traits>
#include <utility>

namespace drv {

template <class T, std::uint32_t kInlineCapacity>
class SmallVector {
    static_assert(std::is_nothrow_move_constructible_v<T>);

public:
    using value_type = T;

    SmallVector() noexcept : data_(Inline()) {}
    SmallVector(SmallVector const& other) : SmallVector() { Append(other.begin(), other.end()); }
    SmallVector(SmallVector&& other) noexcept : SmallVector() { Take(other); }
    SmallVector& operator=(SmallVector const& other) {
        if (this != &other) SmallVector(other).swap(*this);
        return *this;
    }
    SmallVector& operator=(SmallVector&& other) noexcept {
        if (this != &other) {
            Release();
            Take(other);
        }
        return *this;
    }
    ~SmallVector() { Release(); }

    T* begin() noexcept { return data_; }
    T* end() noexcept { return data_ + size_; }
    T const* begin() const noexcept { return data_; }
    T const* end() const noexcept { return data_ + size_; }
    std::size_t size() const noexcept { return size_; }
    bool empty() const noexcept { return size_ == 0; }
    T& operator[](std::size_t index) noexcept { return data_[index]; }
    T const& operator[](std::size_t index) const noexcept { return data_[index]; }
    T const& back() const noexcept { return data_[size_ - 1]; }

    void push_back(T value) {
        if (size_ == capacity_) Grow(capacity_ * 2);
        new (end()) T(std::move(value));
        ++size_;
    }
    void pop_back() noexcept { std::destroy_at(data_ + --size_); }
    T* insert(T const* position, T value) {
        std::size_t const index = position - data_;
        push_back(std::move(value));
        std::rotate(data_ + index, end() - 1, end());
        return data_ + index;
    }
    T* erase(T const* from, T const* to) noexcept {
        T* const first = data_ + (from - data_);
        T* const newEnd = std::move(data_ + (to - data_), end(), first);
        std::destroy(newEnd, end());
        size_ = static_cast<std::uint32_t>(newEnd - data_);
        return first;
    }
    void clear() noexcept {
        std::destroy(begin(), end());
        size_ = 0;
    }
    // The elements must stand outside this vector.
    void Append(T const* from, T const* to) {
        std::size_t const wanted = size_ + (to - from);
        if (wanted > capacity_) Grow(std::max<std::size_t>(wanted, capacity_ * 2));
        std::uninitialized_copy(from, to, end());
        size_ = static_cast<std::uint32_t>(wanted);
    }
    void swap(SmallVector& other) noexcept {
        SmallVector kept(std::move(other));
        other.Take(*this);
        Take(kept);
    }

    friend bool operator==(SmallVector const& left, SmallVector const& right) {
        return std::equal(left.begin(), left.end(), right.begin(), right.end());
    }
    friend bool operator<(SmallVector const& left, SmallVector const& right) {
        return std::lexicographical_compare(left.begin(), left.end(), right.begin(), right.end());
    }

private:
    T* Inline() noexcept { return reinterpret_cast<T*>(inline_); }
    bool IsInline() const noexcept { return data_ == reinterpret_cast<T const*>(inline_); }

    void Grow(std::size_t capacity) {
        T* const grown = std::allocator<T>().allocate(capacity);
        std::uninitialized_move(begin(), end(), grown);
        std::destroy(begin(), end());
        Deallocate();
        data_ = grown;
        capacity_ = static_cast<std::uint32_t>(capacity);
    }
    void Deallocate() noexcept {
        if (!IsInline()) std::allocator<T>().deallocate(data_, capacity_);
    }
    void Release() noexcept {
        clear();
        Deallocate();
        data_ = Inline();
        capacity_ = kInlineCapacity;
    }
    // Needs an empty vector that holds no memory of its own; leaves the other one so.
    void Take(SmallVector& other) noexcept {
        if (other.IsInline()) {
            std::uninitialized_move(other.begin(), other.end(), data_);
            size_ = other.size_;
            other.clear();
        } else {
            data_ = std::exchange(other.data_, other.Inline());
            capacity_ = std::exchange(other.capacity_, kInlineCapacity);
            size_ = std::exchange(other.size_, 0);
        }
    }

    T* data_;
    std::uint32_t size_ = 0;
    std::uint32_t capacity_ = kInlineCapacity;
    alignas(T) std::byte inline_[kInlineCapacity * sizeof(T)];
};

}  // namespace drv
