#pragma once
// A plain value that a process has in common with those that it forks.
#include <new>
#include <sys/mman.h>

template<class T>
class Shared
{
public:
    Shared() : m_value(new (mmap(nullptr, sizeof(T), PROT_READ | PROT_WRITE, MAP_SHARED | MAP_ANONYMOUS, -1, 0)) T()) {}
    Shared(const Shared&) = delete;
    ~Shared() { munmap(m_value, sizeof(T)); }

    T& operator*() const { return *m_value; }
    T* operator->() const { return m_value; }

private:
    T* m_value;
};
