#include "math/SweptCurvesFunction.h"

#include "core/ObjectFactory.h"
#include "core/SerializationTemplates.h"
#include "core/TypeSerializer.h"
#include "math/Constant.h"

namespace Nexel::Math {

CSweptCurvesFunction::CSweptCurvesFunction() : m_defaultFunction(new CConstantFunction, true) {}

void CSweptCurvesFunction::SetPointsCount(int count) {
    m_times.SetPointsCount(count);
    SetCurveCount(0);
    SetCurveCount(m_times.GetSlotCount());
}

void CSweptCurvesFunction::SetCurveCount(int count) {
    // Room that is left over would keep its curves.
    for (int i = count; i < m_curves.GetSize(); ++i)
        m_curves[i].Set(nullptr, true);
    m_curves.SetSize(count, true);
}

bool CSweptCurvesFunction::AddCurve(double time, const IFunction& curve) {
    const int slot = m_times.Add(time);
    if (slot >= 0)
        m_curves[slot].Set(curve.Clone(), true);
    return slot >= 0;
}

double CSweptCurvesFunction::GetCurveValue(int slot, double y) const {
    const IFunction* curve = m_curves[slot].GetObject();
    return curve ? curve->GetValue(y) : 0.0;
}

double CSweptCurvesFunction::GetValue(double x, double y) const {
    const CSweepTimes::SSegment segment = m_times.Find(x);
    if (segment.from < 0)
        return m_defaultFunction.GetObject()->GetValue(y);
    const double from = GetCurveValue(segment.from, y);
    return segment.from == segment.to ? from : (GetCurveValue(segment.to, y) - from) * segment.share + from;
}

bool CSweptCurvesFunction::Serialize(Serialization::IWriteDataStream& stream) const {
    Core::TDynamicVector<Serialization::CTypeSerializer> curves(m_curves.GetSize());
    for (int i = 0; i < m_curves.GetSize(); ++i)
        curves[i] = Serialization::CTypeSerializer(m_curves[i].GetObject());

    bool isWritten = stream.WriteInt("version", 1);
    isWritten = stream.WriteObject("values", Serialization::TVectorSerializer(curves, "value")) && isWritten;
    isWritten = m_times.Write(stream) && isWritten;
    const Serialization::CTypeSerializer defaultFunction(m_defaultFunction.GetObject());
    return stream.WriteObject("defaultValue", defaultFunction) && isWritten;
}

bool CSweptCurvesFunction::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0;
    bool isRead = stream.ReadInt("version", version);
    isRead = ReadCurves(stream) && isRead;
    if (!stream.IsIncremental())
        m_times.Clear();
    isRead = m_times.Read(stream) && isRead;
    isRead = ReadDefaultFunction(stream) && isRead;

    const bool fits = m_times.Check(m_curves.GetSize());
    if (!fits) {
        SetCurveCount(0);
        m_times.Clear();
        m_defaultFunction.Set(new CConstantFunction, true);
    }
    return (fits && isRead) || stream.IsIncremental();
}

bool CSweptCurvesFunction::ReadCurves(Serialization::IReadDataStream& stream) {
    using Readers = Core::TDynamicVector<Serialization::TRuntimeDeSerializer<IFunction>>;
    Readers readers(m_curves.GetSize());
    for (int i = 0; i < m_curves.GetSize(); ++i)
        readers[i].SetObject(m_curves[i].GetObject());
    Serialization::TDynamicVectorDeSerializer<Readers> reader(readers, "value");
    // Changes come without a count when that stayed, which the reader takes for a failure. What it read counts.
    const bool isRead = stream.ReadObject("values", reader) || stream.IsIncremental();

    if (isRead)
        SetCurveCount(readers.GetSize());
    for (int i = 0; i < readers.GetSize(); ++i) {
        IFunction* curve = readers[i].GetObject();
        if (!curve)
            continue;
        if (isRead)
            m_curves[i].Set(curve, true);
        else if (i >= m_curves.GetSize() || curve != m_curves[i].GetObject())
            delete curve;
    }
    return isRead;
}

bool CSweptCurvesFunction::ReadDefaultFunction(Serialization::IReadDataStream& stream) {
    IFunction* function = m_defaultFunction.GetObject();
    Serialization::TRuntimeDeSerializer<IFunction> reader(&function);
    const bool isRead = stream.ReadObject("defaultValue", reader);
    // A default stored as null is the constant 0 as well: there always has to be one.
    if (isRead ? !function : !stream.IsIncremental())
        function = new CConstantFunction;
    if (function)
        m_defaultFunction.Set(function, true);
    return isRead;
}

namespace {

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CSweptCurvesFunction, IBinaryFunction>::Register();

}

}
