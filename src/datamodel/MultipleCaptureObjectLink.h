#pragma once

#include <memory>
#include <vector>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "core/Enable.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/IDisconnectAndPause.h"

namespace Nexel::DataModel {

/// Joins a list of sources to a list of targets: when a source changes, one value made of all sources goes into every
/// target. Gestures on a source are mirrored on the targets. An object may be on both lists: then moving it moves the
/// others of its group.
///
/// None of them is owned, and all must outlive the link or its `Disconnect`. The link runs on the thread that fires its
/// sources' events. A new link is disabled.
template <class T, class TInfo>
class TMultipleCaptureObjectLink : public virtual Core::IEnable, public virtual IDisconnectAndPause {
public:
    using Source = TIConstCaptureObject<T, TInfo>;
    using Target = TICaptureObject<T, TInfo>;

    ~TMultipleCaptureObjectLink() override { Clear(); }
    TMultipleCaptureObjectLink(const TMultipleCaptureObjectLink&) = delete;
    TMultipleCaptureObjectLink& operator=(const TMultipleCaptureObjectLink&) = delete;

    /// Null is ignored, here and for targets.
    void AddSource(Source* source) {
        if (!source)
            return;
        m_sources.push_back(std::make_unique<CItem>(*this, *source));
        UpdateAfterConnecting(source);
    }

    void AddTarget(Target* target) {
        if (!target)
            return;
        m_targets.push_back(target);
        UpdateAfterConnecting();
    }

    /// Removes all sources.
    void Clear() {
        m_sources.clear();
        EndOwnCaptures();
    }

    void Disconnect() override {
        Clear();
        m_targets.clear();
    }

    /// A held link writes only when a source changes, and not when it is enabled, resumed or set up.
    void SetHold(bool hold) { m_hold = hold; }

    bool IsEnabled() const override { return m_enabled; }
    Core::IEventProvider& GetEnableChangeEvent() const override { return m_enableChangeEvent; }

    /// Switching off ends the gestures that the link began on the targets.
    void SetEnabled(bool enabled) override {
        if (enabled == m_enabled)
            return;
        m_enabled = enabled;
        if (enabled && !m_paused) {
            for (const auto& item : m_sources) {
                if (!item->source.IsCaptured())
                    continue;
                CaptureTargets(true, nullptr);
                break;
            }
            UpdateAfterConnecting();
        }
        if (!enabled)
            EndOwnCaptures();
        m_enableChangeEvent.Notify();
    }

    /// Resuming an enabled link switches it off and on.
    void Pause(bool paused) override {
        if (paused == m_paused)
            return;
        m_paused = paused;
        if (paused || !m_enabled)
            return;
        SetEnabled(false);
        SetEnabled(true);
    }

protected:
    TMultipleCaptureObjectLink() = default;

    /// Writes the targets. `changed` is the source that did, or null.
    virtual void Update(const Source* changed) = 0;

    /// Settings act while the link is paused, too.
    void OnSettingChanged() {
        if (m_enabled && !m_hold)
            RunUpdate(nullptr);
    }

    void RunUpdate(const Source* changed) {
        // The targets that are sources too tell of their change while they are written.
        if (m_updating)
            return;
        m_updating = true;
        Update(changed);
        m_updating = false;
    }

    bool IsHeld() const { return m_hold; }

    struct CItem {
        CItem(TMultipleCaptureObjectLink& link, Source& source)
            : source(source),
              link(link),
              valueCommand(this, &CItem::OnValueChanged),
              beginCommand(this, &CItem::OnBeginCapture),
              endCommand(this, &CItem::OnEndCapture),
              valueListener(source.GetValueChangedEvent(), &valueCommand),
              beginListener(source.GetBeginCaptureEvent(), &beginCommand),
              endListener(source.GetEndCaptureEvent(), &endCommand) {}

        void OnValueChanged() {
            if (link.IsFollowing())
                link.RunUpdate(&source);
        }
        void OnBeginCapture() {
            if (link.IsFollowing())
                link.CaptureTargets(true, &source);
        }
        void OnEndCapture() {
            if (link.IsFollowing())
                link.CaptureTargets(false, &source);
        }

        Source& source;
        TMultipleCaptureObjectLink& link;
        Core::TCommand<CItem> valueCommand;
        Core::TCommand<CItem> beginCommand;
        Core::TCommand<CItem> endCommand;
        CoreUtilities::CCallbackHelper valueListener;
        CoreUtilities::CCallbackHelper beginListener;
        CoreUtilities::CCallbackHelper endListener;
    };

    std::vector<std::unique_ptr<CItem>> m_sources;
    std::vector<Target*> m_targets;

private:
    bool IsFollowing() const { return m_enabled && !m_paused; }

    void UpdateAfterConnecting(const Source* source = nullptr) {
        if (IsFollowing() && !m_hold)
            RunUpdate(source);
    }

    void CaptureTargets(bool capture, const Source* changed) {
        // Here too, targets may be sources.
        bool& busy = capture ? m_beginningCaptures : m_endingCaptures;
        if (busy)
            return;
        busy = true;
        for (Target* target : m_targets) {
            if (static_cast<const Source*>(target) == changed || target->IsCaptured() == capture)
                continue;
            if (capture) {
                m_captured.push_back(target);
                target->BeginCapture();
            } else {
                std::erase(m_captured, target);
                target->EndCapture();
            }
        }
        busy = false;
    }

    void EndOwnCaptures() {
        for (Target* target : std::exchange(m_captured, {}))
            target->EndCapture();
    }

    /// Those on which the link has begun a gesture that goes on.
    std::vector<Target*> m_captured;
    bool m_enabled = false;
    bool m_paused = false;
    bool m_hold = false;
    bool m_updating = false;
    bool m_beginningCaptures = false;
    bool m_endingCaptures = false;
    mutable Core::CEventProvider m_enableChangeEvent;
};

}
