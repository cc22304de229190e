#include "communications/commdll/devicememory.h"

#include <cstring>
#include <map>
#include <utility>

#include "base/environment.h"
#include "base/exception.h"
#include "platform/clock.h"
#include "platform/sync.h"

namespace drv {

namespace {

struct Note {
    std::optional<std::int32_t> number = {};  // without one the device is forgotten
    DeviceMemory::Format format = DeviceMemory::kBytes;
};

void Write(RegistryKey key, CKString const& address, Note const& note) {
    if (!note.number)
        key.DeleteValue(address);
    else if (key.GetLongValue(address, ~*note.number) == *note.number)
        return;  // it stands there, and a write waits for the disk
    else if (note.format == DeviceMemory::kNumber)
        key.SetLongValue(address, *note.number);
    else
        key.SetBytesValue(address, ByteBuffer(&*note.number, sizeof *note.number));
}

// What is to be written together, and what couldn't be written: then at least this process knows it.
class Unwritten {
public:
    static Unwritten& Get() {
        static auto* const unwritten = new Unwritten;  // never destroyed: threads may outlive it
        return *unwritten;
    }

    void Begin() {
        std::lock_guard const hold(mutex_);
        ++users_;
    }
    void End() {
        std::lock_guard const hold(mutex_);
        if (--users_ == 0)
            std::erase_if(notes_, [](auto const& group) { return WriteAll(group.first, group.second); });
    }

    void Add(RegistryRoot root, CKString const& path, CKString const& address, Note const& note) {
        std::lock_guard const hold(mutex_);
        notes_[root][{path, address}] = note;
    }
    // Whether it is written later. Otherwise nothing older is left of it here.
    bool AddToOthers(RegistryRoot root, CKString const& path, CKString const& address, Note const& note) {
        std::lock_guard const hold(mutex_);
        if (users_ > 0)
            notes_[root][{path, address}] = note;
        else
            notes_[root].erase({path, address});
        return users_ > 0;
    }
    std::optional<Note> Find(RegistryRoot root, CKString const& path, CKString const& address) {
        std::lock_guard const hold(mutex_);
        auto const& notes = notes_[root];
        auto const found = notes.find({path, address});
        return found == notes.end() ? std::nullopt : std::optional(found->second);
    }

private:
    using Notes = std::map<std::pair<CKString, CKString>, Note>;  // by key and address

    static bool WriteAll(RegistryRoot root, Notes const& notes) try {
        RegistryKey registry(root);
        registry.ChangeTogether([&] {
            for (auto const& [place, note] : notes)
                Write(RegistryKey(registry, place.first), place.second, note);
        });
        return true;
    } catch (std::exception const&) {
        return false;
    }

    platform::Mutex mutex_;
    int users_ = 0;
    std::map<RegistryRoot, Notes> notes_;
};

}  // namespace

DeviceMemory::Together::Together() { Unwritten::Get().Begin(); }
DeviceMemory::Together::~Together() { Unwritten::Get().End(); }

DeviceMemory::DeviceMemory(CKString const& subject, RegistryRoot root)
    : root_(root), path_(u"Software\\Kelvo\\utility\\" + subject), key_(RegistryKey(root), path_) {}

RegistryRoot DeviceMemory::OwnRoot() {
    return DriverLoadedContext::IsSpoolerContext() ? RegistryRoot::kLocalMachine : RegistryRoot::kCurrentUser;
}

std::optional<std::int32_t> DeviceMemory::Recall(CKString const& address) const try {
    if (auto const note = Unwritten::Get().Find(root_, path_, address)) return note->number;
    std::int32_t number;
    auto const bytes = key_.GetBytesValue(address, {});
    if (bytes.size() != sizeof number) return {};
    std::memcpy(&number, bytes.getLpbyte(), sizeof number);
    return number;
} catch (ExceptionRegistryRequest const&) {
    return {};
}

void DeviceMemory::Keep(CKString const& address, std::int32_t number, Format format) {
    Store(address, number, format);
}

void DeviceMemory::Forget(CKString const& address) { Store(address, {}, kBytes); }

void DeviceMemory::Store(CKString const& address, std::optional<std::int32_t> number, Format format) {
    Note const note{number, format};
    auto& unwritten = Unwritten::Get();
    if (unwritten.AddToOthers(root_, path_, address, note)) return;
    try {
        Write(key_, address, note);
    } catch (ExceptionRegistryRequest const&) {
        unwritten.Add(root_, path_, address, note);
    }
}

void DeviceMemory::KeepFailure(CKString const& address) {
    Keep(address, static_cast<std::int32_t>(platform::Now().time_since_epoch().count()), kNumber);
}

bool DeviceMemory::HasFailedRecently(CKString const& address) {
    constexpr std::int64_t kPause = 600;  // seconds
    auto const failed = Recall(address);
    if (!failed) return false;
    std::int64_t const passed =
        platform::Now().time_since_epoch().count() - static_cast<std::uint32_t>(*failed);
    if (passed >= 0 && passed <= kPause) return true;  // the clock may have been set back since
    Forget(address);
    return false;
}

}  // namespace drv
