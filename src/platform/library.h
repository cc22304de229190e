// A library of another maker that is loaded when it is first needed, so that no host waits for it when it
// starts. It then stays loaded: threads may be in it until the process ends. Whoever uses one derives a class
// with a member for each function:
//   struct Zoo : LoadedLibrary {
//       Zoo() : LoadedLibrary("libzoo.so.1") {}
//       decltype(&zoo_feed) feed = Find("zoo_feed");
//   };
#pragma once

namespace drv {
namespace platform {

class LoadedLibrary {
public:
    bool IsUsable() const noexcept { return isUsable_; }  // it is there, with all that was looked for

protected:
    struct Symbol {
        void* address;
        template <class Pointer>
        operator Pointer() const noexcept {
            return reinterpret_cast<Pointer>(address);
        }
    };

    explicit LoadedLibrary(char const* name) noexcept;
    Symbol Find(char const* name) noexcept;

private:
    void* handle_;
    bool isUsable_;
};

}  // namespace platform
}  // namespace drv
