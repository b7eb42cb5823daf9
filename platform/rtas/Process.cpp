#include "platform/rtas/Process.h"

#include <algorithm>

#include "platform/rtas/PlugInView.h"
#include "platform/rtas/PluginControl.h"

CProcess::CProcess() = default;
CProcess::~CProcess() = default;

int32_t CProcess::GetStateChunkSize(uint32_t, int32_t& size) {
    size = 0;
    return kRTASFailure;
}

int32_t CProcess::GetStateChunk(uint32_t, SFicPlugInChunk*) {
    return kRTASFailure;
}

int32_t CProcess::SetStateChunk(uint32_t code, SFicPlugInChunk*) {
    return FindChunk(code) ? kRTASSuccess : kRTASFailure;
}

int32_t CProcess::CompareStateChunk(const SFicPlugInChunk* chunk, bool* equal) {
    if (!chunk || !equal)
        return kRTASFailure;
    *equal = FindChunk(chunk->code) != nullptr;
    return kRTASSuccess;
}

int32_t CProcess::GetEditorRect(SRTASRect* rectangle) {
    if (rectangle)
        *rectangle = {};
    return kRTASFailure;
}

CPlugInView* CProcess::CreateEditorView() {
    return nullptr;
}

int32_t CProcess::SetEditorPort(const SRTASPort*) {
    return kRTASSuccess;
}

int32_t CProcess::GetEditorPicture(SRTASPicture*) {
    return kRTASFailure;
}

const void* CProcess::GetProcessResource(uint32_t) {
    return nullptr;
}

int32_t CProcess::InitializeEffect() {
    return kRTASSuccess;
}

int32_t CProcess::OnControlValueChanged(int32_t control, int32_t value) {
    CPluginControl* changed = GetControl(control);
    if (!changed)
        return kRTASFailure;
    changed->SetControlValue(value);
    changed->SetCurrentValue(value);
    if (const SRTASHostServices* services = m_services)
        services->controlChanged(m_connection.host, control, value);
    return kRTASSuccess;
}

void CProcess::AddControl(CPluginControl* control) {
    m_controls.emplace_back(control);
    m_outputControls.push_back(false);
}

CPluginControl* CProcess::GetControl(int32_t control) const {
    return control >= 1 && control <= GetControlCount() ? m_controls[control - 1].get() : nullptr;
}

void CProcess::MarkOutputControl(int32_t position) {
    if (GetControl(position + 1))
        m_outputControls[position] = true;
}

bool CProcess::IsOutputControl(int32_t control) const {
    return GetControl(control) && m_outputControls[control - 1];
}

void CProcess::SetControlValue(int32_t control, int32_t value) {
    if (const SRTASHostServices* services = m_services)
        services->setControlValue(m_connection.host, control, value);
}

void CProcess::TouchControl(int32_t control) {
    if (const SRTASHostServices* services = m_services)
        services->touchControl(m_connection.host, control);
}

void CProcess::ReleaseControl(int32_t control) {
    if (const SRTASHostServices* services = m_services)
        services->releaseControl(m_connection.host, control);
}

void CProcess::RegisterChunk(uint32_t code, const char* name, int32_t option) {
    m_chunks.push_back({code, name, option});
}

const CProcess::RegisteredChunk* CProcess::FindChunk(uint32_t code) const {
    const auto found = std::find_if(m_chunks.begin(), m_chunks.end(),
                                    [code](const RegisteredChunk& chunk) { return chunk.code == code; });
    return found == m_chunks.end() ? nullptr : &*found;
}

void CProcess::SetCurrentView(CPlugInView* view) {
    m_view.reset(view);
}

void CProcess::Connect(const SRTASHostServices* services, const SRTASConnection& connection) {
    m_services = services;
    m_connection = connection;
}

int32_t CEffectProcess::ReinitializeForHost() {
    return kRTASSuccess;
}

int32_t CEffectProcess::GetLatencySamples(int32_t& samples) {
    samples = 0;
    return kRTASSuccess;
}

int32_t CEffectProcess::SetHostSampleRate(int32_t sampleRate) {
    m_sampleRate = sampleRate;
    return kRTASSuccess;
}

bool CEffectProcess::GetSideChainInput(int32_t& channel) const {
    if (!m_sideChain.connected || m_sideChain.channel < 1)
        return false;
    channel = m_sideChain.channel;
    return true;
}

CEffectProcessMIDI::~CEffectProcessMIDI() = default;

int32_t CEffectProcessMIDI::SetUpMIDI() {
    if (!GetConnection().hasMIDI)
        return kRTASHostTooOld;
    if (!m_nodes)
        m_nodes = std::make_unique<CMIDINodeList>();
    return kRTASSuccess;
}

int32_t CEffectProcessMIDI::TearDownMIDI() {
    return m_nodes ? kRTASSuccess : kRTASFailure;
}

const SRTASMIDITiming* CEffectProcessMIDI::GetMIDITiming() const {
    const SRTASBlock* block = m_nodes ? m_nodes->GetBlock() : nullptr;
    return block ? block->midiTiming : nullptr;
}
