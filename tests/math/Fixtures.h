#pragma once

#include <memory>

#include "core/MemDataObject.h"
#include "core/TypeSerializer.h"
#include "math/IFunction.h"

namespace Nexel::Math {

/// A document that holds only what changed.
class CIncrementalDocument : public Serialization::CMemDataObject {
public:
    bool IsIncremental() const override { return true; }
};

/// Writes an object in the polymorphic form and reads it into a new one.
template <class I>
std::unique_ptr<I> WriteAndRead(const I& object) {
    Serialization::CMemDataObject document;
    if (!Serialization::CTypeSerializer(&object).Serialize(document))
        return nullptr;
    I* read = nullptr;
    if (!Serialization::TRuntimeDeSerializer<I>(&read).DeSerialize(document))
        return nullptr;
    return std::unique_ptr<I>(read);
}

/// factor * x, and a count of its living copies.
class CCountedFunction : public IFunction {
public:
    static constexpr const char* kTypeId = "{00000000-0000-0000-0000-000000000001}";
    static inline int alive = 0;

    explicit CCountedFunction(double factor = 1.0) : m_factor(factor) { ++alive; }
    CCountedFunction(const CCountedFunction& other) : CCountedFunction(other.m_factor) {}
    ~CCountedFunction() override { --alive; }

    double GetValue(double x) const override { return m_factor * x; }
    const char* GetTypeId() const override { return kTypeId; }
    CCountedFunction* Clone() const override { return new CCountedFunction(*this); }
    bool Serialize(Serialization::IWriteDataStream&) const override { return true; }
    bool DeSerialize(Serialization::IReadDataStream&) override { return true; }

private:
    double m_factor;
};

}
