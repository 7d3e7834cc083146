#include "base/file_lock.h"
#include <cerrno>
#include <chrono>
#include <fcntl.h>
#include <thread>
#ifdef _WIN32
#include <io.h>
#include <sys/locking.h>
#include <sys/stat.h>
#else
#include <sys/file.h>
#include <unistd.h>
#endif

static bool held_by_another(int handle)
{
#ifdef _WIN32
    return _locking(handle, _LK_NBLCK, 1) != 0 && errno == EACCES;
#else
    return flock(handle, LOCK_EX | LOCK_NB) != 0 && errno == EWOULDBLOCK;
#endif
}

FileLock::FileLock(std::filesystem::path file, double patience)
{
    using namespace std::chrono;
    std::error_code error;
    std::filesystem::create_directories(file.parent_path(), error);
    file += ".lock";
#ifdef _WIN32
    handle = _wopen(file.c_str(), _O_RDWR | _O_CREAT | _O_NOINHERIT, _S_IREAD | _S_IWRITE);
#else
    handle = open(file.c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0666);
#endif
    const auto end = steady_clock::now() + duration<double>(patience);
    while (handle >= 0 && (taken = held_by_another(handle)) && steady_clock::now() < end)
        std::this_thread::sleep_for(5ms);
}

FileLock::~FileLock()
{
    if (handle >= 0) close(handle);
}
