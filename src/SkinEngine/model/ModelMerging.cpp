#include "SkinEngine/model/ModelMerging.h"

#include <map>
#include <memory>
#include <type_traits>
#include <utility>
#include <vector>

#include "core/CharString.h"
#include "core/Command.h"
#include "core/IDynamicPropertyValue.h"
#include "core/IThreadInvoker.h"
#include "core/StringFunctions.h"
#include "core/TextMap.h"
#include "datamodel/CaptureValueMTProxy.h"
#include "math/IFunction.h"
#include "SkinEngine/model/ISkinModel.h"

namespace Nexel::AppEngine {
namespace {

using namespace DataModel;
using Core::CCharString;
using Runtime::IDynamicObject;

using CNamedObjects = std::vector<std::pair<CCharString, IDynamicObject*>>;

CNamedObjects GetNamedObjects(const ISkinDynamicObjectsDictionary& dictionary, const char* modelName = "") {
    CNamedObjects objects;
    const std::unique_ptr<Containers::IConstValueIterator<const char*>> name(dictionary.CreateNamesIterator());
    for (name->First(); !name->IsEnd(); name->Next()) {
        CCharString fullName(modelName);
        if (!fullName.IsEmpty())
            fullName.Append(".");
        fullName.Append(name->GetValue());
        objects.emplace_back(std::move(fullName), dictionary.GetObject(name->GetValue()));
    }
    return objects;
}

/// The model's public objects as they stand while its own thread is asked for them.
struct SPublicObjects {
    explicit SPublicObjects(const ISkinModel& model) : model(model) {
        Core::TCommand read(this, &SPublicObjects::Read);
        model.GetThreadInvoker().Invoke(&read, false);
    }
    void Read() {
        objects = GetNamedObjects(model.GetPublicObjects(), model.GetName());
        for (const auto& [name, object] : objects)
            holds.emplace(object, HoldObject(object));
    }

    const ISkinModel& model;
    CNamedObjects objects;
    /// That thread goes on meanwhile, and may remove the items that they belong to.
    std::map<const IDynamicObject*, CObjectHold> holds;
};

/// Lets each object come with its parts, but for those that come by themselves, which may be written to.
class CPartsFilter : public ISkinModelExposure {
public:
    CPartsFilter(const ISkinModelExposure* filter, const CNamedObjects& objects) : m_filter(filter) {
        for (const auto& [name, object] : objects)
            if (HasProxy(*object))
                m_own.emplace(name, true);
    }

    void Expose(const char*) override {}
    bool IsExposed(const char* name) const override {
        return IsWanted(name) && (Core::StrEquals(name, m_current) || Core::FindText(m_own, name) == m_own.end());
    }

    /// Whether the object of that name is to be registered, which it is from now on.
    bool Begin(const char* name) {
        m_current = name;
        return IsWanted(name);
    }

private:
    static bool HasProxy(const IDynamicObject& object) {
        return Runtime::QueryObject<IConstCaptureSurface>(object) || Runtime::QueryObject<IConstCaptureCurve>(object) ||
               Runtime::QueryObject<IConstCaptureCustomProperty>(object) || Runtime::QueryObject<IConstCaptureParam>(object) ||
               Runtime::QueryObject<IConstCaptureString>(object);
    }
    bool IsWanted(const char* name) const { return !m_filter || m_filter->IsExposed(name); }

    const ISkinModelExposure* m_filter;
    Core::TTextMap<bool> m_own;
    const char* m_current = "";
};

template <class Object>
using TAdd = bool (ISkinModel::*)(const char*, Object*, const ISkinModelExposure*, bool);

struct SExposure {
    ISkinModel& target;
    const ISkinModel& source;
    const ISkinModelExposure& filter;
    bool ok = true;

    /// False when the object does not offer I. `Proxy` is the proxy's class, `Object` the type that `add` takes.
    template <class I, class Proxy, class Object>
    bool ExposeAs(const char* name, IDynamicObject& object, TAdd<Object> add) {
        I* found = Runtime::QueryObject<I>(object);
        if (!found)
            return false;
        auto proxy = std::make_unique<Proxy>(*found, &target.GetThreadInvoker(), source.GetThreadInvoker());
        ok = proxy->IsConnected() && (target.*add)(name, proxy.release(), &filter, true) && ok;
        return true;
    }

    /// Whoever can be written to is shown that way only.
    template <class W>
    bool Expose(const char* name, IDynamicObject& object, TAdd<TProxy<W>> add,
                TAdd<TConstProxy<TIConstCaptureObject<typename W::Value, typename W::Info>>> addConst) {
        using C = TIConstCaptureObject<typename W::Value, typename W::Info>;
        return ExposeAs<W, TCaptureValueMTProxy<W>>(name, object, add) ||
               ExposeAs<C, TConstCaptureValueMTProxy<C>>(name, object, addConst);
    }
};

}

bool MergeModel(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* filter) {
    bool ok = true;
    for (const auto& [name, object] : GetNamedObjects(source.GetPublicObjects(), source.GetName())) {
        if (filter && !filter->IsExposed(name.GetString()))
            continue;
        target.AddHold(HoldObject(object));
        ok = target.GetObjects().AddObject(name.GetString(), object, false) && ok;
    }
    return ok;
}

bool ExposeModelObjects(ISkinModel& target, ISkinModel& source, const ISkinModelExposure* filter) {
    const SPublicObjects found(source);
    CPartsFilter parts(filter, found.objects);
    SExposure exposure{target, source, parts};
    for (const auto& [text, object] : found.objects) {
        const char* name = text.GetString();
        if (!parts.Begin(name))
            continue;
        target.AddHold(found.holds.at(object));
        exposure.Expose<ICaptureSurface>(name, *object, &ISkinModel::AddSurfaceProxy, &ISkinModel::AddConstSurfaceProxy) ||
            exposure.Expose<ICaptureCurve>(name, *object, &ISkinModel::AddCurveProxy, &ISkinModel::AddConstCurveProxy) ||
            exposure.Expose<ICaptureCustomProperty>(name, *object, &ISkinModel::AddCustomPropertyProxy,
                                                    &ISkinModel::AddConstCustomPropertyProxy) ||
            exposure.Expose<ICaptureParam>(name, *object, &ISkinModel::AddParamProxy, &ISkinModel::AddConstParamProxy) ||
            exposure.Expose<ICaptureString>(name, *object, &ISkinModel::AddStringProxy, &ISkinModel::AddConstStringProxy);
    }
    return exposure.ok;
}

void RemoveModelObjects(ISkinModel& target, const ISkinModel& source) {
    // Another object of the target may have had a name first.
    for (const auto& [name, object] : GetNamedObjects(source.GetObjects()))
        if (target.GetObjects().GetObject(name.GetString()) == object)
            target.RemoveObject(name.GetString());
}

}
