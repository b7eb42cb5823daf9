#include "host/SoundThread.h"

namespace Host {

namespace {

/// Skins count the time in steps of 10 ms, which the main thread has to be there for.
constexpr auto kLongestWait = std::chrono::milliseconds(5);

}

SoundThread::SoundThread(std::function<void(SoundThread&)> play)
    : m_thread([this, play = std::move(play)] {
          try {
              play(*this);
          } catch (...) {
              m_failure = std::current_exception();
          }
          m_isFinished = true;
          m_mainTurn.release();
      }) {}

SoundThread::~SoundThread() {
    m_shouldStop = true;
    m_soundTurn.release();
    m_thread.join();
}

void SoundThread::GiveTurn() {
    m_mainTurn.release();
    m_soundTurn.acquire();
}

bool SoundThread::TakeTurn(const std::function<void()>& work) {
    if (!m_mainTurn.try_acquire_for(kLongestWait))
        return true;
    if (m_failure)
        std::rethrow_exception(m_failure);
    if (m_isFinished)
        return false;
    work();
    m_soundTurn.release();
    return true;
}

}
