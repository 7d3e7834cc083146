#include "base/local_time.h"

std::tm local_time()
{
    tzset();  // the device may have travelled since the program began
    const std::time_t now = std::time(nullptr);
    std::tm local{};
#ifdef _WIN32
    localtime_s(&local, &now);
#else
    localtime_r(&now, &local);
#endif
    return local;
}
