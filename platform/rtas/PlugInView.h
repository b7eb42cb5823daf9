#pragma once

#include "platform/rtas/Forward.h"
#include "platform/rtas/HostInterface.h"

/// The place of a plug-in's editor in the host's window. Main thread only.
class CPlugInView {
public:
    CPlugInView() = default;
    virtual ~CPlugInView() = default;

    CPlugInView(const CPlugInView&) = delete;
    CPlugInView& operator=(const CPlugInView&) = delete;

    void SetRectangle(int16_t top, int16_t left, int16_t bottom, int16_t right) { m_rectangle = {top, left, bottom, right}; }
    const SRTASRect& GetRectangle() const { return m_rectangle; }

private:
    SRTASRect m_rectangle{};
};

/// A view whose contents the plug-in draws itself.
class CCustomView : public CPlugInView {
public:
    /// Called when the host's window needs the view's contents again.
    virtual void DrawContents(const SRTASRect& area);
};
