#pragma once

#include "core/CharString.h"
#include "datamodel/MultipleCaptureObjectLink.h"

namespace Nexel::DataModel::Objects {

/// Writes the texts of all sources, one after the other, into every target, also into the one that was changed.
class CMultipleCaptureStringLink : public TMultipleCaptureObjectLink<const char*, IConstStringInfo> {
public:
    /// What stands between two texts; nothing at first.
    void SetSeparator(const char* separator);

protected:
    void Update(const IConstCaptureString* changed) override;

private:
    Core::CCharString m_separator;
};

}
