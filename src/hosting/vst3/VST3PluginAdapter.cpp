#include "hosting/vst3/VST3PluginAdapter.h"

#include <pluginterfaces/vst/ivstmessage.h>

#include <algorithm>

#include "core/DecimalPoint.h"
#include "hosting/PluginTurn.h"
#include "platform/appkit/WindowManagerNames.h"

namespace Nexel::Audio::VST3Host {

using Steinberg::MemoryStream;

namespace {

constexpr std::int32_t kStateVersion = 1;
/// More than any plug-in has.
constexpr std::int32_t kMaxItems = 1 << 16;

template <class I>
IPtr<I> CreateInstance(Steinberg::IPluginFactory& factory, const FUID& classID) {
    void* object = nullptr;
    if (factory.createInstance(classID, I::iid, &object) != kResultOk)
        return {};
    return Steinberg::owned(static_cast<I*>(object));
}

/// Calls back for every class that can be described, in the module's order, until it answers false.
template <class Info, class Factory, class Use>
void ForEachClass(Factory& factory, tresult (Factory::*getInfo)(std::int32_t, Info*), Use use) {
    const std::int32_t count = std::min(factory.countClasses(), kMaxItems);
    for (std::int32_t i = 0; i < count; ++i) {
        Info info{};
        if ((factory.*getInfo)(i, &info) == kResultOk && !use(info))
            return;
    }
}

/// A state in a document; none when it is empty. `present`: whether there was one at all.
IPtr<MemoryStream> ReadChunk(const Serialization::IReadDataStream& stream, const char* name, bool& present) {
    void* chunk = nullptr;
    unsigned size = 0;
    present = stream.ReadData(name, chunk, size);
    const std::unique_ptr<char[]> owner(static_cast<char*>(chunk));
    if (!present || size == 0)
        return {};
    // A copy, since the plug-in may keep it.
    const auto state = Make<MemoryStream>();
    state->write(chunk, static_cast<std::int32_t>(size), nullptr);
    state->seek(0, MemoryStream::kIBSeekSet, nullptr);
    return state;
}

}

std::vector<VST3PluginClass> CVST3PluginAdapter::GetPluginClasses(const char* path) {
    return PluginHost::CPluginTurn().RunOnMainThread([=] { return ReadPluginClasses(path); });
}

std::vector<VST3PluginClass> CVST3PluginAdapter::ReadPluginClasses(const char* path) {
    const AppKit::WindowManagerNames names;
    std::vector<VST3PluginClass> classes;
    const std::shared_ptr<CVST3Module> module = CVST3Module::Load(path);
    if (!module)
        return classes;
    ForEachClass(module->GetFactory(), &Steinberg::IPluginFactory::getClassInfo, [&](const Steinberg::PClassInfo& info) {
        if (ToText(info.category) == kVstAudioEffectClass)
            classes.push_back({FUID(info.cid), ToText(info.name)});
        return true;
    });
    return classes;
}

std::unique_ptr<CVST3PluginAdapter> CVST3PluginAdapter::Create(const char* path, const FUID& classID) {
    return PluginHost::CPluginTurn().RunOnMainThread([&] { return CreateHere(path, classID); });
}

std::unique_ptr<CVST3PluginAdapter> CVST3PluginAdapter::CreateHere(const char* path, const FUID& classID) {
    const AppKit::WindowManagerNames names;
    std::shared_ptr<CVST3Module> module = CVST3Module::Load(path);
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

CVST3PluginAdapter::CVST3PluginAdapter(std::shared_ptr<CVST3Module> module)
    : m_module(std::move(module)),
      m_controllerLink(std::make_shared<std::atomic<Vst::IEditController*>>()),
      m_productInfo("", "", "", "", "", DSP::UnspecifiedProduct, "") {
    m_host->Open(m_module);
}

bool CVST3PluginAdapter::CreateComponent(const FUID& classID) {
    IPtr<Vst::IComponent> component = CreateInstance<Vst::IComponent>(m_module->GetFactory(), classID);
    m_audioInterface = Query<Vst::IAudioProcessor>(component);
    if (!m_audioInterface)
        return false;
    if (component->initialize(m_host->AsContext()) != kResultOk) {
        m_host->Close();
        Terminate(*component);
        return false;
    }
    m_component = component;
    return true;
}

void CVST3PluginAdapter::FindController() {
    Steinberg::IPluginFactory& factory = m_module->GetFactory();
    m_controller = Query<Vst::IEditController>(m_component);
    m_isSingleObject = static_cast<bool>(m_controller);
    if (m_isSingleObject)
        return;

    Steinberg::TUID classID{};
    if (m_component->getControllerClassId(classID) == kResultOk)
        m_controller = CreateInstance<Vst::IEditController>(factory, FUID(classID));
    if (!m_controller)
        ForEachClass(factory, &Steinberg::IPluginFactory::getClassInfo, [&](const Steinberg::PClassInfo& info) {
            if (ToText(info.category) == kVstComponentControllerClass)
                if (IPtr<Vst::IEditController> found = CreateInstance<Vst::IEditController>(factory, FUID(info.cid)))
                    m_controller = found;
            return true;
        });
    if (m_controller)
        m_controller->initialize(m_host->AsContext());
}

void CVST3PluginAdapter::ConnectHalves(bool connect) {
    if (m_isSingleObject)
        return;
    const IPtr<Vst::IConnectionPoint> component = Query<Vst::IConnectionPoint>(m_component);
    const IPtr<Vst::IConnectionPoint> controller = Query<Vst::IConnectionPoint>(m_controller);
    if (!component || !controller)
        return;
    const auto call = connect ? &Vst::IConnectionPoint::connect : &Vst::IConnectionPoint::disconnect;
    (controller.get()->*call)(component);
    (component.get()->*call)(controller);
}

void CVST3PluginAdapter::ReadProductInfo(const FUID& classID) {
    Steinberg::IPluginFactory& factory = m_module->GetFactory();
    bool found = false;
    if (const IPtr<Steinberg::IPluginFactory2> factory2 = Query<Steinberg::IPluginFactory2>(&factory))
        ForEachClass(*factory2, &Steinberg::IPluginFactory2::getClassInfo2, [&](const Steinberg::PClassInfo2& info) {
            if (FUID(info.cid) != classID)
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
    ForEachClass(factory, &Steinberg::IPluginFactory::getClassInfo, [&](const Steinberg::PClassInfo& info) {
        if (FUID(info.cid) != classID)
            return true;
        m_productInfo.SetName(ToText(info.name).GetString());
        return false;
    });
    Steinberg::PFactoryInfo maker{};
    if (factory.getFactoryInfo(&maker) != kResultOk)
        return;
    m_productInfo.SetManufacturer(ToText(maker.vendor).GetString());
    m_productInfo.SetCopyright(ToText(maker.vendor).GetString());
}

void CVST3PluginAdapter::Complete() {
    *m_controllerLink = m_controller;
    if (m_controller) {
        ConnectHalves(true);
        const Core::CDecimalPoint point;
        if (const IPtr<MemoryStream> state = GetState(*m_component))
            m_controller->setComponentState(state);
    }
    m_processor = std::make_unique<CVST3AudioProcessor>(m_audioInterface, m_component, m_controllerLink);
    if (!m_controller)
        return;
    m_handler = Make<CVST3ComponentHandler>(m_processor->GetHostParams());
    m_controller->setComponentHandler(m_handler);
    CreateEditor();
    ReadPresets();
}

void CVST3PluginAdapter::CreateEditor() {
    if (!CVST3EditorAdapter::CreateView(*m_controller))
        return;
    m_editor = std::make_unique<CVST3EditorAdapter>(m_controllerLink, m_processor->GetHostParams(), m_module);
    m_handler->SetEditor(m_editor.get());
}

void CVST3PluginAdapter::ReadPresets() {
    const IPtr<Vst::IUnitInfo> units = Query<Vst::IUnitInfo>(m_controller);
    if (!units)
        return;

    Vst::ParameterInfo chooser{};
    const std::int32_t paramCount = std::min(m_controller->getParameterCount(), kMaxItems);
    std::int32_t index = 0;
    for (; index < paramCount; ++index) {
        chooser = {};
        if (m_controller->getParameterInfo(index, chooser) == kResultOk && chooser.flags & Vst::ParameterInfo::kIsProgramChange &&
            chooser.unitId == Vst::kRootUnitId)
            break;
    }
    if (index >= paramCount)
        return;

    std::int32_t listID = Vst::kNoProgramListId;
    for (std::int32_t i = 0; i < std::min(units->getUnitCount(), kMaxItems); ++i) {
        Vst::UnitInfo unit{};
        if (units->getUnitInfo(i, unit) != kResultOk || unit.id != Vst::kRootUnitId)
            continue;
        listID = unit.programListId;
        break;
    }
    if (listID == Vst::kNoProgramListId)
        return;
    for (std::int32_t i = 0; i < std::min(units->getProgramListCount(), kMaxItems); ++i) {
        Vst::ProgramListInfo list{};
        if (units->getProgramListInfo(i, list) != kResultOk || list.id != listID)
            continue;
        const std::int32_t count = std::clamp(list.programCount, 0, kMaxItems);
        m_presets.SetSize(count);
        for (std::int32_t program = 0; program < count; ++program) {
            Vst::String128 name{};
            units->getProgramName(listID, program, name);
            m_presets.GetItem(program) = CVST3Preset(ToUTF8(name), chooser.id, count > 1 ? program / (count - 1.0) : program,
                                                     m_controllerLink, m_handler);
        }
        return;
    }
}

CVST3PluginAdapter::~CVST3PluginAdapter() {
    m_host->Close();
    if (!m_component)
        return;
    if (m_processor)
        m_processor->Suspend();
    m_component->setActive(false);
    if (m_controller)
        ConnectHalves(false);
    if (m_editor && m_editor->HasBeenOpen())
        m_module->KeepInMemory();
    if (m_handler)
        m_handler->SetEditor(nullptr);
    // Calls on other threads may use it until the plug-in has ended.
    if (m_editor)
        m_editor->Close();
    if (m_handler) {
        m_handler->Detach();
        m_controller->setComponentHandler(nullptr);
    }
    *m_controllerLink = nullptr;
    if (m_processor)
        m_processor->Detach();
    if (m_controller && !m_isSingleObject)
        Terminate(*m_controller);
    m_controller = nullptr;
    m_audioInterface = nullptr;
    Terminate(*m_component);
    m_component = nullptr;
}

void CVST3PluginAdapter::Terminate(Steinberg::IPluginBase& half) {
    if (half.terminate() != kResultOk)
        m_module->KeepLoaded();
}

bool CVST3PluginAdapter::Serialize(Serialization::IWriteDataStream& stream) const {
    const Core::CDecimalPoint point;
    m_processor->DeliverChanges();
    bool ok = stream.WriteInt("version", kStateVersion);
    ok = stream.WriteBool("bypassed", m_processor->IsBypassed()) && ok;
    const auto write = [&](const char* name, const IPtr<MemoryStream>& state) {
        return stream.WriteData(name, state->getData(), static_cast<unsigned>(state->getSize()));
    };
    const IPtr<MemoryStream> state = GetState(*m_component);
    ok = state && write("chunk", state) && ok;
    if (m_controller)
        if (const IPtr<MemoryStream> controllerState = GetState(*m_controller))
            ok = write("controllerChunk", controllerState) && ok;
    return ok;
}

bool CVST3PluginAdapter::DeSerialize(Serialization::IReadDataStream& stream) {
    const Core::CDecimalPoint point;
    std::int32_t version = 0;
    const bool hasVersion = stream.ReadInt("version", version);
    bool hasChunk = false, hasControllerChunk = false;
    const IPtr<MemoryStream> state = ReadChunk(stream, "chunk", hasChunk);
    if (state) {
        // The state need not hold every parameter.
        m_processor->DeliverChanges();
        m_processor->DropChanges();
        m_component->setState(state);
        state->seek(0, MemoryStream::kIBSeekSet, nullptr);
        if (m_controller)
            m_controller->setComponentState(state);
    }
    if (m_controller)
        if (const IPtr<MemoryStream> controllerState = ReadChunk(stream, "controllerChunk", hasControllerChunk))
            m_controller->setState(controllerState);
    if (state)
        m_processor->DropChanges();
    bool bypassed = false;
    const bool hasBypass = stream.ReadBool("bypassed", bypassed);
    if (hasBypass)
        m_processor->SetBypass(bypassed);
    return (hasVersion && hasBypass && hasChunk) || stream.IsIncremental();
}

}
