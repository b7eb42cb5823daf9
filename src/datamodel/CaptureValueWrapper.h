#pragma once

#include <atomic>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <limits>
#include <optional>
#include <type_traits>
#include <utility>

#include "core/CallbackHelper.h"
#include "core/Command.h"
#include "datamodel/CaptureFollower.h"
#include "datamodel/ICaptureObject.h"
#include "datamodel/ParamInfo.h"
#include "datamodel/StateValue.h"
#include "datamodel/StringInfo.h"

namespace Nexel::DataModel {

/// Makes a getter, or a setter, of one field of a structure that an object only hands out and takes as a whole:
/// `FieldOf(&ILayoutCell::GetSize, &ILayoutCell::SetSize, &C2DSize::width)`.
template <class StructureGetter, class Structure, class Field>
auto FieldOf(StructureGetter getter, Field Structure::*field) {
    return [getter, field](auto* source) -> Field { return std::invoke(getter, source).*field; };
}

template <class StructureGetter, class StructureSetter, class Structure, class Field>
struct TFieldSetter {
    using Argument = Field;

    template <class Source>
    void operator()(Source* source, Field value) const {
        Structure structure = std::invoke(getter, source);
        structure.*field = value;
        std::invoke(setter, source, structure);
    }

    StructureGetter getter;
    StructureSetter setter;
    Field Structure::*field;
};

template <class StructureGetter, class StructureSetter, class Structure, class Field>
auto FieldOf(StructureGetter getter, StructureSetter setter, Field Structure::*field) {
    return TFieldSetter<StructureGetter, StructureSetter, Structure, Field>{getter, setter, field};
}

/// How properties become parameters (`T` double) and texts (`T` const char*), and back.
template <class T>
struct TWrappedValue;

template <>
struct TWrappedValue<const char*> {
    using IInfo = Objects::IConstStringInfo;
    using CInfo = Objects::CStringInfo;

    static const char* FromProperty(const char* text) { return text; }
    template <class Property>
    static const char* ToProperty(const char* text) {
        return text;
    }
};

template <>
struct TWrappedValue<double> {
    using IInfo = Objects::IConstParamInfo;
    using CInfo = Objects::CParamInfo;

    template <class Property>
    static double FromProperty(Property property) {
        if constexpr (std::is_enum_v<Property>)
            return static_cast<std::uint32_t>(property);
        else
            return static_cast<double>(property);
    }

    /// Everything but 0 is true. Integers lose their fraction and stop at their limits; what is no number becomes 0.
    template <class Property>
    static Property ToProperty(double value) {
        if constexpr (std::is_same_v<Property, bool>) {
            return value != 0.0;
        } else if constexpr (std::is_floating_point_v<Property>) {
            return static_cast<Property>(value);
        } else {
            static_assert(std::is_same_v<Property, int>);
            if (value != value)
                return 0;
            if (value <= std::numeric_limits<int>::min())
                return std::numeric_limits<int>::min();
            if (value >= std::numeric_limits<int>::max())
                return std::numeric_limits<int>::max();
            return static_cast<int>(value);
        }
    }
};

/// Presents a property of any object as a parameter or a text:
///
///     TConstCaptureValueWrapper channel(&message, &IConstMIDICCMessage::GetChannel, &message.GetChangeEvent());
///     channel.GetWritableInfo() = CParamInfo(1, 1, 16, 1, "channel", "", "");
///
/// The getter is called at every reading. Whoever makes the wrapper fills in the description; its default value is what
/// the wrapper shows without a source and after `Disconnect`. Source and events must live until then.
///
/// The events given are those of the source, each may be null, and they are passed on as they come, on the thread on which
/// they fire. Other threads may listen to the wrapper meanwhile, when the source's events allow that too.
template <class T>
class TConstCaptureValueWrapper : public virtual TIConstCaptureObjectWrapper<T, typename TWrappedValue<T>::IInfo>,
                                  public TCaptureFollower<System::CMTEventProvider, std::atomic<bool>> {
public:
    template <class Source, class Getter>
    TConstCaptureValueWrapper(Source* source, Getter getter, Core::IEventProvider* valueChangedEvent = nullptr,
                              Core::IEventProvider* beginCaptureEvent = nullptr, Core::IEventProvider* endCaptureEvent = nullptr) {
        if (source)
            m_get = [source, getter] { return TWrappedValue<T>::FromProperty(std::invoke(getter, source)); };
        if (beginCaptureEvent)
            m_sourceBegin.emplace(*beginCaptureEvent, &m_beginListener);
        if (endCaptureEvent)
            m_sourceEnd.emplace(*endCaptureEvent, &m_endListener);
        if (valueChangedEvent)
            m_sourceChange.emplace(*valueChangedEvent, &m_valueListener);
    }
    TConstCaptureValueWrapper(const TConstCaptureValueWrapper&) = delete;
    TConstCaptureValueWrapper& operator=(const TConstCaptureValueWrapper&) = delete;

    /// For good. Fires nothing, also in the middle of a gesture.
    void Disconnect() override {
        m_sourceBegin.reset();
        m_sourceEnd.reset();
        m_sourceChange.reset();
        m_get = nullptr;
        SetCaptured(false);
    }

    T GetValue() const override { return m_get ? m_get() : m_info.GetDefaultValue(); }
    const typename TWrappedValue<T>::IInfo& GetInfo() const override { return m_info; }
    typename TWrappedValue<T>::CInfo& GetWritableInfo() { return m_info; }

protected:
    bool HasSourceChange() const { return m_sourceChange.has_value(); }
    bool HasSourceCapture(bool captured) const { return (captured ? m_sourceBegin : m_sourceEnd).has_value(); }

private:
    using CMember = Core::TCommand<TConstCaptureValueWrapper>;

    void OnSourceValueChanged() { NotifyValueChanged(); }
    void OnSourceBeginCapture() { OnSourceCapture(true); }
    void OnSourceEndCapture() { OnSourceCapture(false); }
    void OnSourceCapture(bool captured) {
        SetCaptured(captured);
        NotifyCaptured(captured);
    }

    typename TWrappedValue<T>::CInfo m_info;
    std::function<T()> m_get;
    CMember m_valueListener{this, &TConstCaptureValueWrapper::OnSourceValueChanged};
    CMember m_beginListener{this, &TConstCaptureValueWrapper::OnSourceBeginCapture};
    CMember m_endListener{this, &TConstCaptureValueWrapper::OnSourceEndCapture};
    std::optional<CoreUtilities::CCallbackHelper> m_sourceBegin;
    std::optional<CoreUtilities::CCallbackHelper> m_sourceEnd;
    std::optional<CoreUtilities::CCallbackHelper> m_sourceChange;
};

/// The same for a property that can be set. What range it has and which changes it tells of is the source's affair: the
/// wrapper clamps nothing, and fires by itself at every write only when the source has no value-changed event.
///
/// A source with edit gestures of its own also gets the operations that begin and end them.
template <class T>
class TCaptureValueWrapper : public virtual TICaptureObjectWrapper<T, typename TWrappedValue<T>::IInfo>,
                             public TConstCaptureValueWrapper<T>,
                             public CStateValue {
public:
    template <class Source, class Getter, class Setter, class Begin = std::nullptr_t, class End = std::nullptr_t>
    TCaptureValueWrapper(Source* source, Getter getter, Setter setter, Core::IEventProvider* valueChangedEvent = nullptr,
                         Begin beginCapture = nullptr, End endCapture = nullptr, Core::IEventProvider* beginCaptureEvent = nullptr,
                         Core::IEventProvider* endCaptureEvent = nullptr)
        : TConstCaptureValueWrapper<T>(source, getter, valueChangedEvent, beginCaptureEvent, endCaptureEvent) {
        if (!source)
            return;
        using Property = typename TArgumentOf<Setter>::Type;
        m_set = [source, setter](T value) { std::invoke(setter, source, TWrappedValue<T>::template ToProperty<Property>(value)); };
        m_beginCapture = BindOperation(source, beginCapture);
        m_endCapture = BindOperation(source, endCapture);
    }

    void Disconnect() override {
        TConstCaptureValueWrapper<T>::Disconnect();
        m_set = nullptr;
        m_beginCapture = nullptr;
        m_endCapture = nullptr;
    }

    void SetValue(T value) override {
        if (!CanBeWritten())
            return;
        if (m_set)
            m_set(value);
        if (!this->HasSourceChange())
            this->NotifyValueChanged();
    }
    void BeginCapture() override { ForwardCapture(m_beginCapture, true); }
    void EndCapture() override { ForwardCapture(m_endCapture, false); }

private:
    template <class Setter>
    struct TArgumentOf {
        using Type = typename Setter::Argument;
    };
    template <class Source, class Result, class Argument>
    struct TArgumentOf<Result (Source::*)(Argument)> {
        using Type = std::remove_cvref_t<Argument>;
    };

    template <class Source, class Operation>
    static std::function<void()> BindOperation(Source* source, Operation operation) {
        if constexpr (std::is_null_pointer_v<Operation>)
            return nullptr;
        else
            return [source, operation] { std::invoke(operation, source); };
    }

    void ForwardCapture(const std::function<void()>& operation, bool captured) {
        if (operation)
            operation();
        // Otherwise the source's event has told the wrapper.
        if (!operation || !this->HasSourceCapture(captured))
            if (this->SetCaptured(captured))
                this->NotifyCaptured(captured);
    }

    std::function<void(T)> m_set;
    std::function<void()> m_beginCapture;
    std::function<void()> m_endCapture;
};

/// Texts become texts, everything else a parameter.
template <class Source, class Getter>
using TWrapperValueOf = std::conditional_t<std::is_same_v<std::invoke_result_t<Getter, Source*>, const char*>, const char*, double>;

template <class Source, class Getter, class... Events>
TConstCaptureValueWrapper(Source*, Getter, Events...) -> TConstCaptureValueWrapper<TWrapperValueOf<Source, Getter>>;
template <class Source, class Getter, class Setter, class... Further>
TCaptureValueWrapper(Source*, Getter, Setter, Further...) -> TCaptureValueWrapper<TWrapperValueOf<Source, Getter>>;

}
