#pragma once
// While one of these lives, this process can write to no file, as on a full disk.
#include <csignal>
#include <sys/resource.h>

class FullDisk
{
public:
    FullDisk()
    {
        signal(SIGXFSZ, SIG_IGN);      // a write fails then, and the program goes on
        getrlimit(RLIMIT_FSIZE, &m_before);
        const rlimit none{0, m_before.rlim_max};
        setrlimit(RLIMIT_FSIZE, &none);
    }
    FullDisk(const FullDisk&) = delete;
    ~FullDisk() { setrlimit(RLIMIT_FSIZE, &m_before); }

private:
    rlimit m_before;
};
