#pragma once

#include "core/EventProvider.h"
#include "gui/Forward.h"

namespace Nexel::Core::Align {

enum class EHAlign { Left = 0, Center = 1, Right = 2 };
enum class EVAlign { Top = 0, Center = 1, Bottom = 2 };

}

namespace Nexel::Layout {

using Core::Align::EHAlign;
using Core::Align::EVAlign;

/// How a group treats one of its cells. Changing them lays the group out again.
class ILayoutOptions {
public:
    virtual ~ILayoutOptions() = default;

    virtual void SetVAlign(EVAlign align) = 0;
    virtual void SetHAlign(EHAlign align) = 0;
    /// From the group's top left corner. Once a position was set, it counts instead of the place that the group would choose.
    virtual void SetHPosition(int position) = 0;
    virtual void SetVPosition(int position) = 0;
    /// A share of the group's inner size, from 0 to 1; negative: the cell's own size.
    virtual void SetWidth(float width) = 0;
    virtual void SetHeight(float height) = 0;
    /// The cell's share of what the group has too much or too little, in proportion to the others'; 0 for none.
    virtual void SetFlex(float flex) = 0;

    virtual EVAlign GetVAlign() const = 0;
    virtual EHAlign GetHAlign() const = 0;
    virtual int GetHPosition() const = 0;
    virtual int GetVPosition() const = 0;
    virtual float GetWidth() const = 0;
    virtual float GetHeight() const = 0;
    virtual float GetFlex() const = 0;
    virtual Core::IEventProvider& GetChangeEvent() const = 0;
};

/// Copies have no listeners.
class CLayoutOptions : public ILayoutOptions {
public:
    void SetVAlign(EVAlign align) override { Change(m_vAlign, align); }
    void SetHAlign(EHAlign align) override { Change(m_hAlign, align); }
    void SetHPosition(int position) override { ChangePosition(m_hPosition, m_hPositionSet, position); }
    void SetVPosition(int position) override { ChangePosition(m_vPosition, m_vPositionSet, position); }
    void SetWidth(float width) override { Change(m_width, width); }
    void SetHeight(float height) override { Change(m_height, height); }
    void SetFlex(float flex) override { Change(m_flex, flex); }

    EVAlign GetVAlign() const override { return m_vAlign; }
    EHAlign GetHAlign() const override { return m_hAlign; }
    int GetHPosition() const override { return m_hPosition; }
    int GetVPosition() const override { return m_vPosition; }
    bool IsHPositionSet() const { return m_hPositionSet; }
    bool IsVPositionSet() const { return m_vPositionSet; }
    float GetWidth() const override { return m_width; }
    float GetHeight() const override { return m_height; }
    float GetFlex() const override { return m_flex; }
    Core::IEventProvider& GetChangeEvent() const override { return m_changeEvent; }

private:
    template <class T>
    void Change(T& member, T value) {
        if (member == value)
            return;
        member = value;
        m_changeEvent.Notify();
    }
    void ChangePosition(int& member, bool& set, int position) {
        if (set && member == position)
            return;
        member = position;
        set = true;
        m_changeEvent.Notify();
    }

    EHAlign m_hAlign = EHAlign::Center;
    EVAlign m_vAlign = EVAlign::Center;
    int m_hPosition = 0;
    int m_vPosition = 0;
    bool m_hPositionSet = false;
    bool m_vPositionSet = false;
    float m_width = -1.0f;
    float m_height = -1.0f;
    float m_flex = 0.0f;
    mutable Core::CEventProvider m_changeEvent;
};

}
