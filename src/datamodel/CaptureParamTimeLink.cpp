#include "datamodel/CaptureParamTimeLink.h"

#include <algorithm>

#include "core/ITimerProvider.h"

namespace Nexel::DataModel::Objects {

namespace {

/// In milliseconds. A longer glide is a fade that one listens to, and goes on.
constexpr double kLongestEdit = 1000.0;

}

void CGlides::End() {
    const bool outer = std::exchange(m_areEnding, true);
    // Links may come and go meanwhile.
    for (std::size_t index = 0; index < m_links.size(); ++index)
        m_links[index]->End();
    m_areEnding = outer;
}

CCaptureParamTimeLink::CCaptureParamTimeLink(System::ITimerProvider& timerProvider, IConstCaptureParam* source, ICaptureParam* target)
    : TBaseCaptureObjectLink(source, target), m_timerProvider(timerProvider), m_timerCommand(this, &CCaptureParamTimeLink::OnTimer) {
    CCaptureParamTimeLink::SetRefreshTime(50);
}

CCaptureParamTimeLink::~CCaptureParamTimeLink() {
    m_timerProvider.StopTimer(&m_timerCommand, false);
    if (m_glides)
        std::erase(m_glides->m_links, this);
}

void CCaptureParamTimeLink::JoinGlides(CGlides& glides) {
    m_glides = &glides;
    glides.m_links.push_back(this);
}

void CCaptureParamTimeLink::SetRefreshTime(int milliseconds) {
    if (milliseconds == m_refreshTime)
        return;
    m_refreshTime = milliseconds;
    m_timerProvider.StopTimer(&m_timerCommand, false);
    m_timerProvider.StartTimer(milliseconds, &m_timerCommand);
}

void CCaptureParamTimeLink::SetDuration(int milliseconds) {
    const double previous = std::exchange(m_duration, milliseconds);
    if (milliseconds <= 0 && previous > 0.0 && !IsPaused())
        OnTimer();
}

void CCaptureParamTimeLink::Update() {
    m_stopwatch.Start();
    m_cause = std::clamp(CChangeCause::Get(), ECause::Later, ECause::Foreign);
    m_transitioning = StartTransition();
    if (!m_transitioning)
        EndPendingCapture();
    else if (m_duration <= 0.0 || (CChangeCause::IsCatchingUp() && !m_stepping))
        MoveTo(m_duration);
    else if (m_glides && m_glides->m_areEnding && !m_stepping)
        End();
    // A step has led to a new value of the source, but the source's event doesn't call this link again while it runs.
    if (m_source && m_source->GetValue() != m_endValue)
        m_transitioning = StartTransition();
}

void CCaptureParamTimeLink::Pause(bool paused) {
    TBaseCaptureObjectLink::Pause(paused);
    if (!paused && m_transitioning)
        MoveTo(m_duration);
}

bool CCaptureParamTimeLink::StartTransition() {
    if (!m_source || !m_target)
        return false;
    m_startValue = m_target->GetValue();
    m_endValue = m_source->GetValue();
    return m_startValue != m_endValue;
}

bool CCaptureParamTimeLink::Step(double progress) {
    if (!m_target)
        return true;
    if (m_target->GetValue() == m_endValue)
        return false;

    // At the end the sum could miss the value by a rounding.
    const double value = progress < 1.0 ? m_startValue + (m_endValue - m_startValue) * progress : m_endValue;
    const bool stepping = std::exchange(m_stepping, true);
    const unsigned writes = CChangeCause::GetSavedWrites();
    m_target->SetValue(value);
    m_movesSaved = m_movesSaved || CChangeCause::GetSavedWrites() != writes;
    m_stepping = stepping;
    return m_target && m_target->GetValue() != m_endValue;
}

void CCaptureParamTimeLink::OnTimer() {
    MoveTo(m_stopwatch.GetElapsedTime());
}

void CCaptureParamTimeLink::MoveTo(double time) {
    // The target of a link that rests may be getting another value just now.
    if (!m_transitioning || IsPaused())
        return;
    const CChangeCause cause(m_cause);
    const bool last = time >= m_duration;
    if (last)
        m_transitioning = false;
    const bool more = Step(last ? 1.0 : time / m_duration);

    // A listener of the target may have moved the source on meanwhile: then the next glide has begun.
    if (last ? m_transitioning : more)
        return;
    m_transitioning = false;
    EndPendingCapture();
}

void CCaptureParamTimeLink::End() {
    // A step tells what the glide moves, but only when the target gets another value: so it goes a moment further than the last one.
    if (!m_movesSaved)
        MoveTo(m_stopwatch.GetElapsedTime() + 0.001);
    // Its end may start it again. What goes on like that is an animation.
    for (int end = 0; end < 2 && m_movesSaved && m_duration <= kLongestEdit; ++end)
        MoveTo(m_duration);
}

void CCaptureParamTimeLink::EndPendingCapture() {
    // A link that was switched off meanwhile has ended its gesture: what is open on the target now is somebody else's.
    if (std::exchange(m_endPending, false) && IsCapturing())
        CaptureTarget(false);
}

void CCaptureParamTimeLink::OnSourceBeginCapture() {
    // A gesture that begins during a glide continues the one that is still open on the target.
    m_endPending = false;
    if (!IsCapturing())
        TBaseCaptureObjectLink::OnSourceBeginCapture();
}

void CCaptureParamTimeLink::OnSourceEndCapture() {
    if (!IsCapturing())
        return;
    if (m_transitioning)
        m_endPending = true;
    else
        TBaseCaptureObjectLink::OnSourceEndCapture();
}

}
