#include "platform/process.h"

#include <fcntl.h>
#include <signal.h>
#include <spawn.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>

namespace drv {
namespace platform {

namespace {

// The program gets a process group of its own, usual signals, and nothing that the host has open. 0 when it
// can't be started.
pid_t Start(Program const& program) {
    std::vector<char*> arguments{const_cast<char*>(program.file.c_str())};
    for (auto const& argument : program.arguments) arguments.push_back(const_cast<char*>(argument.c_str()));
    arguments.push_back(nullptr);

    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addopen(&files, STDIN_FILENO, "/dev/null", O_RDONLY, 0);
    posix_spawn_file_actions_addopen(&files, STDOUT_FILENO, "/dev/null", O_WRONLY, 0);
    posix_spawn_file_actions_adddup2(&files, STDOUT_FILENO, STDERR_FILENO);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    if (!program.folder.empty()) posix_spawn_file_actions_addchdir_np(&files, program.folder.c_str());

    posix_spawnattr_t attributes;
    posix_spawnattr_init(&attributes);
    sigset_t signals;
    sigfillset(&signals);
    posix_spawnattr_setsigdefault(&attributes, &signals);
    sigemptyset(&signals);
    posix_spawnattr_setsigmask(&attributes, &signals);
    posix_spawnattr_setpgroup(&attributes, 0);
    posix_spawnattr_setflags(&attributes,
                             POSIX_SPAWN_SETSIGDEF | POSIX_SPAWN_SETSIGMASK | POSIX_SPAWN_SETPGROUP);

    pid_t process = 0;
    int const error =
        posix_spawnp(&process, program.file.c_str(), &files, &attributes, arguments.data(), environ);
    posix_spawnattr_destroy(&attributes);
    posix_spawn_file_actions_destroy(&files);
    return error ? 0 : process;
}

// Also when the host has taken note of its end before.
bool HasEnded(pid_t process, int options) {
    pid_t result;
    do result = waitpid(process, nullptr, options);
    while (result < 0 && errno == EINTR);
    return result != 0;
}

// What it really uses. The system's limits count what it has reserved, and that is gigabytes for some.
std::size_t GetMemory(pid_t process) {
    std::size_t reserved = 0, used = 0;
    std::ifstream("/proc/" + std::to_string(process) + "/statm") >> reserved >> used;
    return used * static_cast<std::size_t>(sysconf(_SC_PAGESIZE));
}

}  // namespace

ProgramEnd RunProgram(Program const& program, std::chrono::milliseconds longest, Event const* stop) {
    constexpr std::chrono::milliseconds kPause(5);
    auto const end = std::chrono::steady_clock::now() + longest;
    pid_t const process = Start(program);
    if (!process) return ProgramEnd::kNotStarted;
    while (!HasEnded(process, WNOHANG)) {
        if (WaitForAny({stop}, kPause) != kNoEvent || std::chrono::steady_clock::now() >= end ||
            (program.mostMemory && GetMemory(process) > program.mostMemory)) {
            kill(-process, SIGKILL);
            HasEnded(process, 0);
            return ProgramEnd::kTookTooLong;
        }
    }
    return ProgramEnd::kFinished;
}

std::string JoinPaths(std::vector<std::string> const& paths) {
    std::string list;
    for (auto const& path : paths) (list += list.empty() ? "" : ":") += path;
    return list;
}

}  // namespace platform
}  // namespace drv
