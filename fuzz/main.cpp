// Hands a reader of outside data every file of a folder: whole, cut after each byte, and with each byte
// changed to values that lengths, counts and tags trip over. Long files are there for the time and the memory
// that they take, and are handed over whole only. With a number of seconds it then goes on with inputs made
// up from the same files. The file last_input holds the one at work, for when the reader breaks.
#include <algorithm>
#include <chrono>
#include <csignal>
#include <cstdint>
#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <iterator>
#include <random>
#include <vector>

#include "support/statefolder.h"

extern "C" int LLVMFuzzerTestOneInput(std::uint8_t const* data, std::size_t size);
extern "C" [[gnu::weak]] void __sanitizer_set_death_callback(void (*callback)());  // there in that build only

namespace {

using Bytes = std::vector<std::uint8_t>;

constexpr std::uint8_t kTrips[] = {0x00, 0x01, 0x7f, 0x80, 0x84, 0xff};
constexpr std::size_t kLong = 10'000;      // bytes
constexpr std::size_t kLongest = 100'000;  // of inputs that grow

Bytes atWork;

void SaveInput() {
    std::ofstream("last_input", std::ios::binary)
        .write(reinterpret_cast<char const*>(atWork.data()), static_cast<std::streamsize>(atWork.size()));
}

void Run(Bytes const& bytes) {
    atWork = bytes;
    atWork.shrink_to_fit();  // so that the address sanitizer sees every step past the end
    LLVMFuzzerTestOneInput(atWork.data(), atWork.size());
}

void RunVariants(Bytes const& bytes) {
    Run(bytes);
    if (bytes.size() >= kLong) return;
    for (std::size_t i = 0; i < bytes.size(); ++i) {
        Run(Bytes(bytes.begin(), bytes.begin() + static_cast<std::ptrdiff_t>(i)));
        Bytes changed = bytes;
        for (std::uint8_t const value : kTrips) {
            changed[i] = value;
            Run(changed);
        }
    }
}

class Inventor {
public:
    explicit Inventor(std::vector<Bytes> const& examples) : examples_(examples) {}

    Bytes Next() {
        Bytes bytes = examples_[Below(examples_.size())];
        for (std::size_t changes = 1 + Below(6); changes > 0; --changes) {
            auto const at = bytes.begin() + static_cast<std::ptrdiff_t>(Below(bytes.size() + 1));
            auto const end =
                at + static_cast<std::ptrdiff_t>(Below(static_cast<std::size_t>(bytes.end() - at) + 1));
            Bytes const piece(at, end);
            switch (Below(5)) {
                case 0:
                    bytes.insert(at, kTrips[Below(std::size(kTrips))]);
                    break;
                case 1:
                    bytes.insert(at, piece.begin(), piece.end());
                    break;
                case 2:
                    bytes.erase(at, end);
                    break;
                case 3:
                    if (at != end && Below(10) == 0) Repeat(bytes, at, end);
                    break;
                default:
                    if (at != bytes.end()) *at = static_cast<std::uint8_t>(Below(256));
            }
        }
        return bytes;
    }

private:
    std::size_t Below(std::size_t limit) {
        return std::uniform_int_distribution<std::size_t>(0, limit - 1)(random_);
    }

    // Puts a piece there many times. It ends before a byte like its first one, and so often fits itself.
    void Repeat(Bytes& bytes, Bytes::iterator from, Bytes::iterator to) {
        to = std::find(to, bytes.end(), *from);
        Bytes const piece(from, to);
        Bytes pieces;
        for (std::size_t times = Below(kLongest / piece.size() + 1); times > 0; --times)
            pieces.insert(pieces.end(), piece.begin(), piece.end());
        bytes.insert(from, pieces.begin(), pieces.end());
    }

    std::vector<Bytes> const& examples_;
    std::mt19937 random_{std::random_device{}()};
};

}  // namespace

int main(int count, char** arguments) {
    if (__sanitizer_set_death_callback) __sanitizer_set_death_callback(SaveInput);
    std::signal(SIGABRT, [](int) { SaveInput(); });
    OwnStateFolder const folder;
    std::vector<Bytes> examples;
    for (auto const& entry : std::filesystem::directory_iterator(arguments[1])) {
        std::ifstream file(entry.path(), std::ios::binary);
        examples.emplace_back(std::istreambuf_iterator<char>(file), std::istreambuf_iterator<char>());
        RunVariants(examples.back());
    }
    if (examples.empty()) return 1;

    using Clock = std::chrono::steady_clock;
    auto const end = Clock::now() + std::chrono::seconds(count > 2 ? std::atoi(arguments[2]) : 0);
    Inventor inventor(examples);
    while (Clock::now() < end) Run(inventor.Next());
    return 0;
}
