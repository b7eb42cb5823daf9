#include "platform/rtas/Bundle.h"

#include <algorithm>
#include <cstring>
#include <utility>

#include "platform/rtas/EffectType.h"
#include "platform/rtas/Exception.h"
#include "platform/rtas/PlugInView.h"
#include "platform/rtas/PluginControl.h"
#include "platform/rtas/Process.h"

namespace {

struct ReleaseProcess {
    void operator()(CProcess* process) const { process->Release(); }
};

/// A process as the host holds it: its parts are looked up once, so that no call on the audio thread has to.
struct InsertedProcess {
    std::unique_ptr<CProcess, ReleaseProcess> process;
    const CEffectTypeRTAS* type;
    CEffectProcess* effect;
    CEffectProcessMIDI* midi;
    uint32_t announcedCode = 0;
    int32_t announcedSize = 0; ///< 0: no chunk's size was asked for since the last one was taken
};

struct OpenedBundle {
    SRTASHostServices services;
    std::unique_ptr<CProcessGroup> group;
    std::vector<std::unique_ptr<InsertedProcess>> processes;
};

/// Owned, but not destroyed when the process ends: a host may exit without closing it, and what its processes need is gone by then.
OpenedBundle* g_bundle = nullptr;
void (*g_runDue)() = nullptr;

/// No exception passes the boundary: it becomes the status that the host gets.
template <typename Work>
int32_t Guard(Work work) {
    try {
        return work();
    } catch (const CPlugInException& error) {
        return error.GetCode();
    } catch (...) {
        return kRTASFailure;
    }
}

template <typename Item>
const Item* FindItem(const std::vector<Item>& items, int32_t index) {
    return index >= 0 && static_cast<size_t>(index) < items.size() ? &items[index] : nullptr;
}

int32_t GetType(SRTASTypeInfo& info) {
    const auto* item = FindItem(g_bundle->group->GetTypes(), info.index);
    if (!item)
        return kRTASFailure;
    const CEffectTypeRTAS& type = **item;
    info.code = type.GetCode();
    info.groupCode = type.GetGroupCode();
    info.category = type.GetCategory();
    info.kind = type.GetKind();
    info.inputStemFormat = type.GetInputStemFormat();
    info.outputStemFormat = type.GetOutputStemFormat();
    info.propertyCount = static_cast<int32_t>(type.GetProperties().size());
    info.properties = type.GetProperties().data();
    info.names = type.GetNames().c_str();
    return kRTASSuccess;
}

int32_t CreateProcess(SRTASNewProcess& request) {
    request.process = nullptr;
    const auto* type = FindItem(g_bundle->group->GetTypes(), request.type);
    if (!type || !(*type)->GetCreationFunction())
        return kRTASFailure;

    auto inserted = std::make_unique<InsertedProcess>();
    inserted->process.reset((*type)->GetCreationFunction()());
    inserted->type = type->get();
    inserted->effect = dynamic_cast<CEffectProcess*>(inserted->process.get());
    inserted->midi = dynamic_cast<CEffectProcessMIDI*>(inserted->process.get());
    if (!inserted->effect)
        return kRTASFailure;

    inserted->process->Connect(&g_bundle->services, request.connection);
    if (const int32_t status = inserted->process->InitializeEffect(); status != kRTASSuccess)
        return status;
    request.process = inserted.get();
    g_bundle->processes.push_back(std::move(inserted));
    return kRTASSuccess;
}

int32_t DeleteProcess(const InsertedProcess* inserted) {
    const size_t deleted = std::erase_if(g_bundle->processes, [inserted](const auto& process) { return process.get() == inserted; });
    return deleted ? kRTASSuccess : kRTASFailure;
}

int32_t Render(InsertedProcess& inserted, SRTASBlock& block) {
    CMIDINodeList* nodes = inserted.midi ? inserted.midi->GetMIDINodes() : nullptr;
    block.midiOutputCount = 0;
    if (nodes)
        nodes->BeginBlock(block, inserted.effect->GetSampleRate());
    const int32_t status = Guard([&] {
        inserted.effect->RenderBlock(block.inputs, block.outputs, block.frames);
        return kRTASSuccess;
    });
    if (nodes)
        nodes->EndBlock();
    return status;
}

int32_t GetAuxiliaryOutput(const CEffectProcess& effect, SRTASAuxiliaryOutput& info) {
    const CAOSInfo* output = FindItem(effect.GetAuxiliaryOutputs(), info.index);
    if (!output)
        return kRTASFailure;
    info.stemFormat = output->GetStemFormat();
    info.firstChannel = output->GetFirstChannel();
    info.option = output->GetOption();
    info.name = output->GetName().c_str();
    return kRTASSuccess;
}

int32_t GetControl(const CProcess& process, SRTASControlInfo& info) {
    const CPluginControl* control = process.GetControl(info.control);
    if (!control)
        return kRTASFailure;
    info.id = control->GetControlID();
    info.value = control->GetCurrentValue();
    info.stepCount = control->GetStepCount();
    info.isOutput = process.IsOutputControl(info.control);
    info.isMasterBypass = process.GetMasterBypassControl() == info.control;
    info.isRealValued = control->IsRealValued();
    info.isAutomatable = control->IsAutomatable();
    info.displayKind = control->GetDisplayKind();
    info.priority = control->GetPriority();
    info.isUsable = control->IsUsable();
    info.name[0] = 0;
    control->GetControlName(info.name, sizeof info.name - 1);
    return kRTASSuccess;
}

int32_t TextToControlValue(const CProcess& process, SRTASControlText& request) {
    const CPluginControl* control = process.GetControl(request.control);
    return control ? control->ParseValueText(request.text, request.value) : int32_t{kRTASFailure};
}

int32_t ControlValueToText(const CProcess& process, SRTASControlText& request) {
    const CPluginControl* control = process.GetControl(request.control);
    if (!control)
        return kRTASFailure;
    request.text[0] = 0;
    control->GetValueText(request.text, sizeof request.text - 1, request.value);
    return kRTASSuccess;
}

int32_t GetRegisteredChunk(const CProcess& process, SRTASChunkInfo& info) {
    const CProcess::RegisteredChunk* chunk = FindItem(process.GetRegisteredChunks(), info.index);
    if (!chunk)
        return kRTASFailure;
    info.code = chunk->code;
    info.option = chunk->option;
    info.name = chunk->name.c_str();
    return kRTASSuccess;
}

/// A chunk may come from a damaged session: nothing beyond the host's buffer may ever be read.
bool IsWholeChunk(const SRTASChunkAccess& access) {
    return access.chunk && access.size >= kRTASChunkHeaderSize && access.chunk->totalSize >= kRTASChunkHeaderSize &&
           access.chunk->totalSize <= access.size && access.chunk->layout == kRTASInterfaceLayout;
}

int32_t GetChunkSize(InsertedProcess& inserted, SRTASChunkAccess& access) {
    access.size = 0;
    const int32_t status = inserted.process->GetStateChunkSize(access.code, access.size);
    inserted.announcedCode = access.code;
    inserted.announcedSize = status == kRTASSuccess ? access.size : 0;
    return status;
}

int32_t GetChunk(InsertedProcess& inserted, SRTASChunkAccess& access) {
    // The plug-in writes as much as it announced, so the buffer must have been made for that.
    const int32_t announced = std::exchange(inserted.announcedSize, 0);
    if (!access.chunk || announced < kRTASChunkHeaderSize || access.size < announced || access.code != inserted.announcedCode)
        return kRTASFailure;

    SFicPlugInChunk& chunk = *access.chunk;
    std::memset(static_cast<void*>(&chunk), 0, kRTASChunkHeaderSize);
    chunk.layout = kRTASInterfaceLayout;
    chunk.manufacturerCode = g_bundle->group->GetManufacturerCode();
    chunk.groupCode = inserted.type->GetGroupCode();
    chunk.typeCode = inserted.type->GetCode();
    chunk.code = access.code;
    for (const CProcess::RegisteredChunk& registered : inserted.process->GetRegisteredChunks())
        if (registered.code == access.code)
            registered.name.copy(chunk.name, sizeof chunk.name - 1);
    return inserted.process->GetStateChunk(access.code, &chunk);
}

int32_t CompareChunk(CProcess& process, SRTASChunkAccess& access) {
    bool equal = false;
    const int32_t status = process.CompareStateChunk(access.chunk, &equal);
    access.equal = equal;
    return status;
}

int32_t CallGroup(int32_t selector, void* record) {
    switch (selector) {
    case kRTASGetGroup: {
        const CProcessGroup& group = *g_bundle->group;
        *static_cast<SRTASGroupInfo*>(record) = {group.GetManufacturerCode(), group.GetVersion(),
                                                 static_cast<int32_t>(group.GetTypes().size()), group.GetManufacturer().c_str(),
                                                 group.GetPluginNames().c_str()};
        return kRTASSuccess;
    }
    case kRTASGetType: return GetType(*static_cast<SRTASTypeInfo*>(record));
    case kRTASRunMainLoop:
        if (g_runDue)
            g_runDue();
        return kRTASSuccess;
    case kRTASCreateProcess: return CreateProcess(*static_cast<SRTASNewProcess*>(record));
    }
    return kRTASFailure;
}

int32_t CallProcess(int32_t selector, InsertedProcess& inserted, void* record) {
    CProcess& process = *inserted.process;
    CEffectProcess& effect = *inserted.effect;
    auto* const number = static_cast<int32_t*>(record);
    auto* const chunk = static_cast<SRTASChunkAccess*>(record);

    switch (selector) {
    case kRTASDeleteProcess: return DeleteProcess(&inserted);
    case kRTASSetSampleRate: return *number > 0 ? effect.SetHostSampleRate(*number) : int32_t{kRTASFailure};
    case kRTASReinitialize: return effect.ReinitializeForHost();
    case kRTASSetOffline: effect.SetOffline(*number != 0); return kRTASSuccess;
    case kRTASGetLatency: return effect.GetLatencySamples(*number);
    case kRTASConnectSideChain: effect.SetSideChainInput(*static_cast<SRTASSideChain*>(record)); return kRTASSuccess;
    case kRTASGetAuxiliaryOutput: return GetAuxiliaryOutput(effect, *static_cast<SRTASAuxiliaryOutput*>(record));

    case kRTASGetControlCount: *number = process.GetControlCount(); return kRTASSuccess;
    case kRTASGetControl: return GetControl(process, *static_cast<SRTASControlInfo*>(record));
    case kRTASChangeControl: {
        const auto& change = *static_cast<SRTASControlValue*>(record);
        return process.OnControlValueChanged(change.control, change.value);
    }
    case kRTASTextToControlValue: return TextToControlValue(process, *static_cast<SRTASControlText*>(record));
    case kRTASControlValueToText: return ControlValueToText(process, *static_cast<SRTASControlText*>(record));

    case kRTASGetRegisteredChunk: return GetRegisteredChunk(process, *static_cast<SRTASChunkInfo*>(record));
    case kRTASGetChunkSize: return GetChunkSize(inserted, *chunk);
    case kRTASGetChunk: return GetChunk(inserted, *chunk);
    case kRTASSetChunk:
        // All products of a maker share a chunk code, but what one's values mean to another nobody knows.
        if (!IsWholeChunk(*chunk) || chunk->chunk->groupCode != inserted.type->GetGroupCode())
            return kRTASFailure;
        return process.SetStateChunk(chunk->chunk->code, chunk->chunk);
    case kRTASCompareChunk: return IsWholeChunk(*chunk) ? CompareChunk(process, *chunk) : int32_t{kRTASFailure};
    case kRTASGetChangeCount: *number = process.GetChangeCount(); return kRTASSuccess;
    case kRTASGetResource: {
        auto& resource = *static_cast<SRTASResource*>(record);
        resource.data = process.GetProcessResource(resource.type);
        return resource.data ? kRTASSuccess : kRTASFailure;
    }

    case kRTASGetEditorRect: return process.GetEditorRect(static_cast<SRTASRect*>(record));
    case kRTASCreateEditorView:
        process.SetCurrentView(process.CreateEditorView());
        return process.GetCurrentView() ? kRTASSuccess : kRTASFailure;
    case kRTASSetEditorPort: return process.SetEditorPort(static_cast<const SRTASPort*>(record));
    case kRTASGetEditorPicture: return process.GetEditorPicture(static_cast<SRTASPicture*>(record));
    }
    return kRTASFailure;
}

}

int32_t OpenBundle(const SRTASHostServices* services, CProcessGroup* (*createGroup)()) {
    if (!services || services->layout != kRTASInterfaceLayout || g_bundle)
        return kRTASFailure;
    return Guard([&]() -> int32_t {
        auto bundle = std::make_unique<OpenedBundle>();
        bundle->services = *services;
        bundle->group.reset(createGroup());
        if (!bundle->group)
            return kRTASNoGroup;
        bundle->group->InitializeGroup();
        g_bundle = bundle.release();
        return kRTASSuccess;
    });
}

int32_t CloseBundle() {
    if (!g_bundle)
        return kRTASFailure;
    return Guard([] {
        g_bundle->processes.clear();
        delete std::exchange(g_bundle, nullptr);
        return kRTASSuccess;
    });
}

int32_t CallBundle(int32_t selector, void* process, void* record) {
    auto* const inserted = static_cast<InsertedProcess*>(process);
    if (selector == kRTASRender && inserted && record)
        return Render(*inserted, *static_cast<SRTASBlock*>(record));

    const bool needsRecord = selector != kRTASRunMainLoop && selector != kRTASDeleteProcess && selector != kRTASReinitialize &&
                             selector != kRTASCreateEditorView && selector != kRTASSetEditorPort;
    if (!g_bundle || (needsRecord && !record) || (selector >= kRTASDeleteProcess && !inserted))
        return kRTASFailure;
    return Guard(
        [&] { return selector < kRTASDeleteProcess ? CallGroup(selector, record) : CallProcess(selector, *inserted, record); });
}

extern "C" __attribute__((visibility("default"))) int32_t CDSPDoHostCommand(const SRTASHostCommand* command) {
    if (!g_bundle || !g_bundle->services.hostCommand)
        return kRTASHostTooOld;
    return g_bundle->services.hostCommand(g_bundle->services.context, command);
}

bool MayWaitForUser() {
    return !g_bundle || !g_bundle->services.mayWaitForUser || g_bundle->services.mayWaitForUser(g_bundle->services.context);
}

void SetMainLoop(void (*runDue)()) {
    g_runDue = runDue;
}
