// The model's reference-counted handle, one pointer wide. Identifiers, values, paths and notifications are
// shared through it. The count is a plain integer: a handle and all its copies stay on one thread.
//
// Two handles compare by what they hold, as the Compare parameter says, so handles can be keys. A handle may
// hold nothing, also after it was moved from; then it compares only with null.
#pragma once

#include <cstdint>
#include <memory>
#include <new>
#include <utility>

#include "base/threadstorage.h"

namespace drv {

// Compares by the pointee's own operators.
struct SharedPtrCompare {
    template <class T>
    static bool Equal(T const& left, T const& right) {
        return left == right;
    }
    template <class T>
    static bool Less(T const& left, T const& right) {
        return left < right;
    }
};

// One for each object, whatever the type of the handles on it.
struct SharedPtrInfoStruct {
    void* object;
    void (*destroy)(void* object);
    std::int32_t count;
    bool owns;
};
// Handles that hold nothing share this one when they are copied. It never changes.
inline constinit SharedPtrInfoStruct sharedNothing{nullptr, nullptr, 2, false};

SharedPtrInfoStruct* NewSharedPtrInfo(void* object, void (*destroy)(void*), bool owns);
void FreeSharedPtrInfo(SharedPtrInfoStruct* info) noexcept;

template <class T, class Compare = SharedPtrCompare>
class SharedPtr {
public:
    SharedPtr(std::nullptr_t = nullptr) noexcept {}
    explicit SharedPtr(T* object, bool owns = true) : info_(object ? MakeInfo(object, owns) : nullptr) {}
    template <class Derived>
        requires std::is_convertible_v<Derived*, T*>
    SharedPtr(std::unique_ptr<Derived> object) : SharedPtr(static_cast<T*>(object.release())) {}

    SharedPtr(SharedPtr const& other) noexcept : info_(other.Share()) {}
    SharedPtr(SharedPtr&& other) noexcept : info_(std::exchange(other.info_, nullptr)) {}
    // From a handle on a derived type, or with another comparison. Both types must start at one address.
    template <class Other, class OtherCompare>
        requires std::is_convertible_v<Other*, T*>
    SharedPtr(SharedPtr<Other, OtherCompare> const& other) noexcept : info_(other.Share()) {}

    // The new record is taken before the old one goes: the right side may live inside the object released.
    SharedPtr& operator=(SharedPtr const& other) noexcept {
        SharedPtr(other).Swap(*this);
        return *this;
    }
    SharedPtr& operator=(SharedPtr&& other) noexcept {
        SharedPtr(std::move(other)).Swap(*this);
        return *this;
    }
    ~SharedPtr() { Unshare(); }

    void Reset(T* object = nullptr, bool owns = true) {
        if (object != Get()) SharedPtr(object, owns).Swap(*this);
    }
    // The object outlives all handles on it, and the caller becomes responsible for it.
    T* ReleaseOwnership() noexcept {
        if (Get()) info_->owns = false;
        return Get();
    }
    bool IsUnshared() const noexcept { return !info_ || info_->count < 2; }

    T* Get() const noexcept { return info_ ? Held() : nullptr; }
    // The handle must hold an object.
    T* operator->() const noexcept { return Held(); }
    T& operator*() const noexcept { return *Held(); }
    explicit operator bool() const noexcept { return Get() != nullptr; }

    // For callers that know the kind of what is held.
    template <class Derived, class OtherCompare = Compare>
    SharedPtr<Derived, OtherCompare> StaticCast() const noexcept {
        return SharedPtr<Derived, OtherCompare>(Share());
    }

    void Swap(SharedPtr& other) noexcept { std::swap(info_, other.info_); }

    friend bool operator==(SharedPtr const& handle, std::nullptr_t) noexcept { return !handle; }
    // Both handles must hold objects.
    friend bool operator==(SharedPtr const& left, SharedPtr const& right) {
        return left.info_ == right.info_ || Compare::Equal(*left, *right);
    }
    friend bool operator<(SharedPtr const& left, SharedPtr const& right) {
        return Compare::Less(*left, *right);
    }

private:
    template <class, class>
    friend class SharedPtr;

    explicit SharedPtr(SharedPtrInfoStruct* shared) noexcept : info_(shared) {}

    T* Held() const noexcept { return static_cast<T*>(info_->object); }

    // The record, counted for one more handle.
    SharedPtrInfoStruct* Share() const noexcept {
        if (!info_) info_ = &sharedNothing;
        if (info_->object) ++info_->count;
        return info_;
    }

    static void Destroy(void* object) { delete static_cast<T*>(object); }

    static SharedPtrInfoStruct* MakeInfo(T* object, bool owns) {
        std::unique_ptr<T> guard(owns ? object : nullptr);  // a failed allocation must not leak it
        auto* const info = NewSharedPtrInfo(const_cast<std::remove_const_t<T>*>(object), &Destroy, owns);
        guard.release();
        return info;
    }

    void Unshare() noexcept {
        SharedPtrInfoStruct* const info = std::exchange(info_, nullptr);
        if (!info || !info->object || --info->count > 0) return;
        if (info->owns) info->destroy(info->object);
        FreeSharedPtrInfo(info);
    }

    mutable SharedPtrInfoStruct* info_ = nullptr;
};

template <class T, class Compare = SharedPtrCompare, class... Arguments>
SharedPtr<T, Compare> MakeShared(Arguments&&... arguments) {
    return SharedPtr<T, Compare>(new std::remove_const_t<T>(std::forward<Arguments>(arguments)...));
}

}  // namespace drv
