#include "SkinEngine/ParametrizedCaptureObject.h"

#include "core/IDataStream.h"

namespace Nexel::DataModel::Objects {
namespace {

/// Takes a document, and only looks at how many objects it has and how deep they lie.
class CObjectsCounter : public Serialization::IWriteDataStream {
public:
    bool IsTooMuch() const { return m_tooMuch; }

    bool WriteObject(const char*, const Serialization::ISerialize& source) override {
        m_tooMuch = m_tooMuch || ++m_count > kMostObjects || m_depth == kDeepestObject;
        if (m_tooMuch)
            return false;
        ++m_depth;
        source.Serialize(*this);
        --m_depth;
        return true;
    }

    bool WriteBool(const char*, const bool&) override { return true; }
    bool WriteInt(const char*, const std::int32_t&) override { return true; }
    bool WriteInt64(const char*, const std::int64_t&) override { return true; }
    bool WriteFloat(const char*, const float&) override { return true; }
    bool WriteDouble(const char*, const double&) override { return true; }
    bool WriteString(const char*, const char*) override { return true; }
    bool WriteData(const char*, const void*, unsigned) override { return true; }
    int GetVersion() const override { return 0; }
    Containers::INamedAttributes* GetNamedAttributes() const override { return nullptr; }

private:
    static constexpr int kMostObjects = 100000;
    /// Deeper than the deepest formula, and still within what documents can hold.
    static constexpr int kDeepestObject = 1800;

    int m_count = 0;
    int m_depth = 0;
    bool m_tooMuch = false;
};

}

bool IsOvergrown(const Serialization::ISerialize& function) {
    CObjectsCounter counter;
    function.Serialize(counter);
    return counter.IsTooMuch();
}

}
