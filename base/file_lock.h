#pragma once
#include <filesystem>

// On <file>.lock, for one program at a time; the system lets go when its holder ends, however it does. Where
// there can't be one, everybody goes on without.
class FileLock {
public:
    explicit FileLock(std::filesystem::path file, double patience = 0);  // s that it waits for another holder
    ~FileLock();
    FileLock(const FileLock&) = delete;

    bool elsewhere() const { return taken; }  // another program holds it

private:
    int handle = -1;
    bool taken = false;
};
