#pragma once

#include <atomic>
#include <cstdint>
#include <string>

/// A control as the host sees it: a 32-bit value with a name, steps and texts. The process owns its controls.
/// Texts are cut to `maximumLength` characters; a buffer has room for one more, the terminating NUL.
class CPluginControl {
public:
    CPluginControl() = default;

    virtual int32_t GetControlID() const = 0;
    virtual int32_t GetControlValue() const = 0;
    virtual void SetControlValue(int32_t value) = 0;
    virtual int32_t GetStepCount() const = 0;

    /// Answers kRTASSuccess, kRTASTextNotUnderstood (`value` stays), or kRTASValueOutsideRange with the nearest value.
    virtual int32_t ParseValueText(const char* text, int32_t& value) const = 0;

    virtual int32_t IsAutomatable() const { return 1; }
    virtual void GetControlName(char* name, int32_t maximumLength) const = 0;

    /// Hosts list these two and do nothing with them.
    virtual int32_t GetDisplayKind() const { return 0; }
    virtual int32_t GetPriority() const { return 0; }

    virtual int32_t IsRealValued() const = 0;
    virtual void GetValueText(char* text, int32_t maximumLength, int32_t value) const = 0;
    virtual int32_t IsUsable() const { return 1; }
    virtual ~CPluginControl() = default;

    CPluginControl(const CPluginControl&) = delete;
    CPluginControl& operator=(const CPluginControl&) = delete;

    /// The value that the host reads. Any thread.
    void SetCurrentValue(int32_t value) { m_currentValue.store(value, std::memory_order_relaxed); }
    int32_t GetCurrentValue() const { return m_currentValue.load(std::memory_order_relaxed); }

private:
    std::atomic<int32_t> m_currentValue{0};
};

/// A switch that keeps its own state; every value above 0 is on.
class CPluginControl_OnOff : public CPluginControl {
public:
    /// `names`: one a line, each shorter than the one before.
    CPluginControl_OnOff(uint32_t id, const char* names, int32_t isOn, int32_t isAutomatable, int32_t displayKind, int32_t priority);

    int32_t GetControlID() const override;
    int32_t GetControlValue() const override;
    void SetControlValue(int32_t value) override;
    int32_t GetStepCount() const override;
    int32_t ParseValueText(const char* text, int32_t& value) const override;
    int32_t IsAutomatable() const override;
    void GetControlName(char* name, int32_t maximumLength) const override;
    int32_t GetDisplayKind() const override;
    int32_t GetPriority() const override;
    int32_t IsRealValued() const override;
    void GetValueText(char* text, int32_t maximumLength, int32_t value) const override;

private:
    uint32_t m_id;
    std::string m_names;
    std::atomic<bool> m_isOn;
    int32_t m_isAutomatable;
    int32_t m_displayKind;
    int32_t m_priority;
};
