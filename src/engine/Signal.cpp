/*
 * Lets a signal and its subscriptions end in either order: both count as holders of one small
 * Link, whose pointer to the signal is cleared when the signal goes first.
 */
#include "engine/Signal.h"

SignalBase::~SignalBase()
{
    if (!m_link)
        return;
    m_link->signal = nullptr;
    Release(m_link);
}

SignalBase::Link* SignalBase::Hold()
{
    if (!m_link)
        m_link = new Link{this};
    ++m_link->holders;
    return m_link;
}

void SignalBase::Release(Link* link)
{
    if (--link->holders == 0)
        delete link;
}

Subscription& Subscription::operator=(Subscription&& other) noexcept
{
    if (this != &other)
    {
        Leave(false);
        m_link = std::exchange(other.m_link, nullptr);
        m_id = other.m_id;
    }
    return *this;
}

void Subscription::Leave(bool holderGone)
{
    // Clearing m_link first makes a second call do nothing.
    SignalBase::Link* link = std::exchange(m_link, nullptr);
    if (!link)
        return;
    if (link->signal)
        link->signal->Remove(m_id, holderGone);
    SignalBase::Release(link);
}
