#pragma once

#include <memory>

namespace Nexel::Core {

/// A member that lets others find out whether its object is still there.
class CLife {
public:
    CLife() = default;
    CLife(const CLife&) = delete;
    CLife& operator=(const CLife&) = delete;

    /// Ends it for all who watch it now, ahead of the object's end. Who begins to watch later sees a new one.
    void Renew() { m_token = std::make_shared<char>(); }

private:
    friend class CLifeWatch;

    std::shared_ptr<const void> m_token = std::make_shared<char>();
};

/// Is taken before a call that may delete an object, or goes with work that is posted for later, and is asked before the object is
/// touched again. It keeps nothing alive, so the answer holds on the thread that would delete the object only.
class CLifeWatch {
public:
    explicit CLifeWatch(const CLife& life) : m_token(life.m_token) {}

    bool IsOver() const { return m_token.expired(); }

private:
    std::weak_ptr<const void> m_token;
};

}
