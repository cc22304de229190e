#include "base/cabinet.h"

#include <mspack.h>

#include <cstdlib>
#include <cstring>
#include <memory>
#include <new>

#include "platform/library.h"

namespace drv {

namespace {

constexpr std::size_t kMostBytes = 256 << 20;

struct LibMspack : platform::LoadedLibrary {
    LibMspack() : LoadedLibrary("libmspack.so.0") {}

    decltype(&mspack_create_cab_decompressor) create = Find("mspack_create_cab_decompressor");
    decltype(&mspack_destroy_cab_decompressor) destroy = Find("mspack_destroy_cab_decompressor");

    static LibMspack const* Get() {  // or null
        static LibMspack const library;
        return library.IsUsable() ? &library : nullptr;
    }
};

// The library reads and writes through this: the cabinet, and one file after the other. No exception may go
// through it, so nothing here makes room.
struct Memory : mspack_system {
    std::string_view cabinet;
    std::string* file = nullptr;  // has room for all that comes

    explicit Memory(std::string_view cabinet);
};

struct Stream : mspack_file {
    std::string_view from;
    std::string* to;
    std::size_t position = 0;

    Stream(std::string_view from, std::string* to) : from(from), to(to) {}
};
Stream& Get(mspack_file* file) { return *static_cast<Stream*>(file); }

void IgnoreMessage(mspack_file*, char const*, ...) {}

Memory::Memory(std::string_view cabinet) : mspack_system{}, cabinet(cabinet) {
    open = [](mspack_system* self, char const*, int mode) -> mspack_file* {
        auto const& memory = *static_cast<Memory*>(self);
        return mode == MSPACK_SYS_OPEN_READ ? new (std::nothrow) Stream(memory.cabinet, nullptr)
                                            : new (std::nothrow) Stream({}, memory.file);
    };
    close = [](mspack_file* file) { delete &Get(file); };
    read = [](mspack_file* file, void* buffer, int size) {
        Stream& stream = Get(file);
        auto const copied =
            stream.from.copy(static_cast<char*>(buffer), static_cast<std::size_t>(size), stream.position);
        stream.position += copied;
        return static_cast<int>(copied);
    };
    write = [](mspack_file* file, void* buffer, int size) {
        std::string* const to = Get(file).to;
        if (!to || to->capacity() - to->size() < static_cast<std::size_t>(size)) return -1;
        to->append(static_cast<char const*>(buffer), static_cast<std::size_t>(size));
        return size;
    };
    seek = [](mspack_file* file, off_t offset, int mode) {
        Stream& stream = Get(file);
        auto const size = static_cast<off_t>(stream.from.size());
        off_t const start = mode == MSPACK_SYS_SEEK_START ? 0
                            : mode == MSPACK_SYS_SEEK_END ? size
                                                          : static_cast<off_t>(stream.position);
        if (offset < -start || offset > size - start) return -1;
        stream.position = static_cast<std::size_t>(start + offset);
        return 0;
    };
    tell = [](mspack_file* file) { return static_cast<off_t>(Get(file).position); };
    message = IgnoreMessage;
    alloc = [](mspack_system*, std::size_t size) { return std::malloc(size); };
    free = [](void* bytes) { std::free(bytes); };
    copy = [](void* from, void* to, std::size_t size) { std::memcpy(to, from, size); };
}

}  // namespace

std::optional<std::vector<PackedFile>> ReadCabinet(std::string_view bytes) {
    auto const* const library = LibMspack::Get();
    if (!library) return {};
    Memory memory(bytes);
    auto const destroy = [library](mscab_decompressor* reader) { library->destroy(reader); };
    std::unique_ptr<mscab_decompressor, decltype(destroy)> const reader(library->create(&memory), destroy);
    if (!reader) return {};
    auto const close = [&reader](mscabd_cabinet* cabinet) { reader->close(reader.get(), cabinet); };
    std::unique_ptr<mscabd_cabinet, decltype(close)> const cabinet(reader->open(reader.get(), ""), close);
    if (!cabinet) return {};

    std::vector<PackedFile> files;
    std::size_t total = 0;
    for (mscabd_file* file = cabinet->files; file; file = file->next) {
        total += std::size_t{file->offset} + file->length;  // what stands before it may be unpacked again
        if (total > kMostBytes) return {};
        PackedFile& result = files.emplace_back(PackedFile{file->filename, {}});
        result.bytes.reserve(file->length);
        memory.file = &result.bytes;
        if (reader->extract(reader.get(), file, "") != MSPACK_ERR_OK || result.bytes.size() != file->length)
            return {};
    }
    return files;
}

}  // namespace drv
