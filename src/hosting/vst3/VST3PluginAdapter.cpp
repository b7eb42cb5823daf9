#include "hosting/vst3/VST3PluginAdapter.h"

#include <algorithm>

#include "core/CodeModule.h"

namespace Nexel::Audio::VST3Host {

using Core::CCharString;
using System::CModuleLoader;
using VST3::Ref;

namespace {

constexpr std::int32_t kStateVersion = 1;
/// More than any plug-in has.
constexpr std::int32_t kMaxItems = 1 << 16;

template <class I>
Ref<I> CreateInstance(VST3::IPluginFactory& factory, const VST3::FUID& classID) {
    void* object = nullptr;
    if (factory.createInstance(classID, I::iid, &object) != VST3::kResultOk)
        return {};
    return Ref<I>::Adopt(static_cast<I*>(object));
}

/// Calls back for every class that can be described, in the module's order, until it answers false.
template <class Info, class Factory, class Use>
void ForEachClass(Factory& factory, VST3::tresult (Factory::*getInfo)(std::int32_t, Info*), Use use) {
    const std::int32_t count = std::min(factory.countClasses(), kMaxItems);
    for (std::int32_t i = 0; i < count; ++i) {
        Info info{};
        if ((factory.*getInfo)(i, &info) == VST3::kResultOk && !use(info))
            return;
    }
}

/// What a half of a plug-in says of itself; none when it fails.
template <class Half>
Ref<CMemoryStream> GetState(Half& half) {
    Ref<CMemoryStream> state = Ref<CMemoryStream>::Adopt(new CMemoryStream);
    return half.getState(state.Get()) == VST3::kResultOk ? state : Ref<CMemoryStream>();
}

/// A state in a document; none when it is empty. `present`: whether there was one at all.
Ref<CMemoryStream> ReadChunk(const Serialization::IReadDataStream& stream, const char* name, bool& present) {
    void* chunk = nullptr;
    unsigned size = 0;
    present = stream.ReadData(name, chunk, size);
    const std::unique_ptr<char[]> owner(static_cast<char*>(chunk));
    return present && size > 0 ? Ref<CMemoryStream>::Adopt(new CMemoryStream(chunk, size)) : Ref<CMemoryStream>();
}

}

/// A module that is ready for use.
class CVST3PluginAdapter::CModule {
public:
    static std::unique_ptr<CModule> Load(const char* path) {
        std::unique_ptr<CModule> module(new CModule);
        module->m_bundle = CModuleLoader::LoadBundle(path);
        if (!module->m_bundle)
            return nullptr;
        // Other modules' objects are not what we take them for.
        const auto getLayout = module->Find<VST3::GetInterfaceLayoutFunction>(VST3::kGetInterfaceLayout);
        const auto getFactory = module->Find<VST3::GetFactoryFunction>(VST3::kGetPluginFactory);
        if (!getLayout || getLayout() != VST3::kInterfaceLayout || !getFactory)
            return nullptr;
        const auto enter = module->Find<VST3::BundleEntryFunction>(VST3::kBundleEntry);
        if (enter && !enter(module->m_bundle))
            return nullptr;
        module->m_entered = true;
        module->m_factory = Ref<VST3::IPluginFactory>::Adopt(getFactory());
        return module->m_factory ? std::move(module) : nullptr;
    }
    ~CModule() {
        m_factory = {};
        if (m_entered)
            if (const auto leave = Find<VST3::BundleExitFunction>(VST3::kBundleExit))
                leave();
        CModuleLoader::ReleaseBundle(m_bundle);
    }
    CModule(const CModule&) = delete;
    CModule& operator=(const CModule&) = delete;

    VST3::IPluginFactory& GetFactory() const { return *m_factory.Get(); }

private:
    CModule() = default;

    template <class Function>
    Function Find(const char* name) const {
        return reinterpret_cast<Function>(CModuleLoader::GetBundleFunction(m_bundle, name));
    }

    CModuleLoader::Bundle m_bundle = nullptr;
    bool m_entered = false;
    Ref<VST3::IPluginFactory> m_factory;
};

std::vector<VST3PluginClass> CVST3PluginAdapter::GetPluginClasses(const char* path) {
    std::vector<VST3PluginClass> classes;
    const std::unique_ptr<CModule> module = CModule::Load(path);
    if (!module)
        return classes;
    ForEachClass(module->GetFactory(), &VST3::IPluginFactory::getClassInfo, [&](const VST3::PClassInfo& info) {
        if (ToText(info.category) == VST3::kVstAudioEffectClass)
            classes.push_back({info.cid, ToText(info.name)});
        return true;
    });
    return classes;
}

std::unique_ptr<CVST3PluginAdapter> CVST3PluginAdapter::Create(const char* path, const VST3::FUID& classID) {
    std::unique_ptr<CModule> module = CModule::Load(path);
    if (!module)
        return nullptr;
    std::unique_ptr<CVST3PluginAdapter> plugin(new CVST3PluginAdapter(std::move(module)));
    if (!plugin->CreateComponent(classID))
        return nullptr;
    plugin->ReadProductInfo(classID);
    plugin->FindController();
    plugin->Complete();
    return plugin;
}

CVST3PluginAdapter::CVST3PluginAdapter(std::unique_ptr<CModule> module)
    : m_module(std::move(module)),
      m_host(Ref<CVST3HostApplication>::Adopt(new CVST3HostApplication)),
      m_controllerLink(std::make_shared<VST3::IEditController*>()),
      m_productInfo("", "", "", "", "", DSP::UnspecifiedProduct, "") {}

bool CVST3PluginAdapter::CreateComponent(const VST3::FUID& classID) {
    Ref<VST3::IComponent> component = CreateInstance<VST3::IComponent>(m_module->GetFactory(), classID);
    m_audioInterface = VST3::Query<VST3::IAudioProcessor>(component.Get());
    if (!m_audioInterface)
        return false;
    if (component->initialize(m_host.Get()) != VST3::kResultOk) {
        component->terminate();
        return false;
    }
    m_component = component;
    return true;
}

void CVST3PluginAdapter::FindController() {
    VST3::IPluginFactory& factory = m_module->GetFactory();
    m_controller = VST3::Query<VST3::IEditController>(m_component.Get());
    m_isSingleObject = static_cast<bool>(m_controller);
    if (m_isSingleObject)
        return;

    VST3::FUID classID;
    if (m_component->getControllerClassId(&classID) == VST3::kResultOk)
        m_controller = CreateInstance<VST3::IEditController>(factory, classID);
    if (!m_controller)
        ForEachClass(factory, &VST3::IPluginFactory::getClassInfo, [&](const VST3::PClassInfo& info) {
            if (ToText(info.category) == VST3::kVstComponentControllerClass)
                if (Ref<VST3::IEditController> found = CreateInstance<VST3::IEditController>(factory, info.cid))
                    m_controller = found;
            return true;
        });
    if (m_controller)
        m_controller->initialize(m_host.Get());
}

void CVST3PluginAdapter::ConnectHalves(bool connect) {
    if (m_isSingleObject)
        return;
    const Ref<VST3::IConnectionPoint> component = VST3::Query<VST3::IConnectionPoint>(m_component.Get());
    const Ref<VST3::IConnectionPoint> controller = VST3::Query<VST3::IConnectionPoint>(m_controller.Get());
    if (!component || !controller)
        return;
    const auto call = connect ? &VST3::IConnectionPoint::connect : &VST3::IConnectionPoint::disconnect;
    (controller.Get()->*call)(component.Get());
    (component.Get()->*call)(controller.Get());
}

void CVST3PluginAdapter::ReadProductInfo(const VST3::FUID& classID) {
    VST3::IPluginFactory& factory = m_module->GetFactory();
    bool found = false;
    if (const Ref<VST3::IPluginFactory2> factory2 = VST3::Query<VST3::IPluginFactory2>(&factory))
        ForEachClass(*factory2.Get(), &VST3::IPluginFactory2::getClassInfo2, [&](const VST3::PClassInfo2& info) {
            if (info.cid != classID)
                return true;
            m_productInfo.SetName(ToText(info.name).GetString());
            m_productInfo.SetManufacturer(ToText(info.vendor).GetString());
            m_productInfo.SetCopyright(ToText(info.vendor).GetString());
            m_productInfo.SetVersion(ToText(info.version).GetString());
            found = true;
            return false;
        });
    if (found)
        return;
    ForEachClass(factory, &VST3::IPluginFactory::getClassInfo, [&](const VST3::PClassInfo& info) {
        if (info.cid != classID)
            return true;
        m_productInfo.SetName(ToText(info.name).GetString());
        return false;
    });
    VST3::PFactoryInfo maker{};
    if (factory.getFactoryInfo(&maker) != VST3::kResultOk)
        return;
    m_productInfo.SetManufacturer(ToText(maker.vendor).GetString());
    m_productInfo.SetCopyright(ToText(maker.vendor).GetString());
}

void CVST3PluginAdapter::Complete() {
    *m_controllerLink = m_controller.Get();
    if (m_controller) {
        ConnectHalves(true);
        if (const Ref<CMemoryStream> state = GetState(*m_component.Get())) {
            state->seek(0, VST3::IBStream::kIBSeekSet, nullptr);
            m_controller->setComponentState(state.Get());
        }
    }
    m_processor = std::make_unique<CVST3AudioProcessor>(m_audioInterface, m_component, m_controllerLink);
    if (!m_controller)
        return;
    m_handler = Ref<CVST3ComponentHandler>::Adopt(new CVST3ComponentHandler(m_processor->GetHostParams()));
    m_controller->setComponentHandler(m_handler.Get());
    CreateEditor();
    ReadPresets();
}

void CVST3PluginAdapter::CreateEditor() {
    const Ref<VST3::IPlugView> view = Ref<VST3::IPlugView>::Adopt(m_controller->createView(VST3::kEditorView));
    if (view && CVST3EditorAdapter::CanShow(*view.Get()))
        m_editor = std::make_unique<CVST3EditorAdapter>(view);
}

void CVST3PluginAdapter::ReadPresets() {
    const Ref<VST3::IUnitInfo> units = VST3::Query<VST3::IUnitInfo>(m_controller.Get());
    if (!units)
        return;

    VST3::ParameterInfo chooser{};
    const std::int32_t paramCount = std::min(m_controller->getParameterCount(), kMaxItems);
    std::int32_t index = 0;
    for (; index < paramCount; ++index) {
        chooser = {};
        if (m_controller->getParameterInfo(index, chooser) == VST3::kResultOk &&
            chooser.flags & VST3::ParameterInfo::kIsProgramChange && chooser.unitId == VST3::kRootUnitId)
            break;
    }
    if (index >= paramCount)
        return;

    std::int32_t listID = VST3::kNoProgramListId;
    for (std::int32_t i = 0; i < std::min(units->getUnitCount(), kMaxItems); ++i) {
        VST3::UnitInfo unit{};
        if (units->getUnitInfo(i, unit) != VST3::kResultOk || unit.id != VST3::kRootUnitId)
            continue;
        listID = unit.programListId;
        break;
    }
    if (listID == VST3::kNoProgramListId)
        return;
    for (std::int32_t i = 0; i < std::min(units->getProgramListCount(), kMaxItems); ++i) {
        VST3::ProgramListInfo list{};
        if (units->getProgramListInfo(i, list) != VST3::kResultOk || list.id != listID)
            continue;
        const std::int32_t count = std::clamp(list.programCount, 0, kMaxItems);
        m_presets.SetSize(count);
        for (std::int32_t program = 0; program < count; ++program) {
            VST3::String128 name{};
            units->getProgramName(listID, program, name);
            m_presets.GetItem(program) = CVST3Preset(ToUTF8(name), chooser.id, count > 1 ? program / (count - 1.0) : program,
                                                     m_controllerLink, m_handler);
        }
        return;
    }
}

CVST3PluginAdapter::~CVST3PluginAdapter() {
    if (!m_component)
        return;
    if (m_processor)
        m_processor->Suspend();
    m_component->setActive(false);
    if (m_controller)
        ConnectHalves(false);
    m_editor.reset();
    if (m_handler) {
        m_handler->Detach();
        m_controller->setComponentHandler(nullptr);
    }
    *m_controllerLink = nullptr;
    if (m_processor)
        m_processor->Detach();
    if (m_controller && !m_isSingleObject)
        m_controller->terminate();
    m_controller = {};
    m_audioInterface = {};
    m_component->terminate();
    m_component = {};
}

bool CVST3PluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    m_processor->DeliverChanges();
    bool ok = stream.WriteInt("version", kStateVersion);
    ok = stream.WriteBool("bypassed", m_processor->IsBypassed()) && ok;
    const auto write = [&](const char* name, const Ref<CMemoryStream>& state) {
        const std::vector<char>& bytes = state->GetBytes();
        return stream.WriteData(name, bytes.data(), static_cast<unsigned>(bytes.size()));
    };
    const Ref<CMemoryStream> state = GetState(*m_component.Get());
    ok = state && write("chunk", state) && ok;
    if (m_controller)
        if (const Ref<CMemoryStream> controllerState = GetState(*m_controller.Get()))
            ok = write("controllerChunk", controllerState) && ok;
    return ok;
}

bool CVST3PluginAdapter::DeSerialize(Serialization::IReadDataStream& stream) {
    std::int32_t version = 0;
    const bool hasVersion = stream.ReadInt("version", version);
    bool hasChunk = false, hasControllerChunk = false;
    if (const Ref<CMemoryStream> state = ReadChunk(stream, "chunk", hasChunk)) {
        m_component->setState(state.Get());
        state->seek(0, VST3::IBStream::kIBSeekSet, nullptr);
        if (m_controller)
            m_controller->setComponentState(state.Get());
    }
    if (m_controller)
        if (const Ref<CMemoryStream> state = ReadChunk(stream, "controllerChunk", hasControllerChunk))
            m_controller->setState(state.Get());
    if (hasChunk)
        m_processor->TakeControllerValues();
    bool bypassed = false;
    const bool hasBypass = stream.ReadBool("bypassed", bypassed);
    if (hasBypass)
        m_processor->SetBypass(bypassed);
    return (hasVersion && hasBypass && hasChunk) || stream.IsIncremental();
}

}
