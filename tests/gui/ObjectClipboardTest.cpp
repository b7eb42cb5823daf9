#include "gui/ObjectClipboard.h"

#include <gtest/gtest.h>

#include <cstring>
#include <map>
#include <memory>
#include <string>
#include <vector>

#include "core/ObjectFactory.h"
#include "tests/core/Streams.h"

namespace Nexel::Serialization {
namespace {

/// Keeps formats in the order in which they came.
class CTestClipboard : public System::IClipboard {
public:
    struct CBuffer : Core::IConstBuffer {
        explicit CBuffer(const std::string& bytes) : bytes(bytes.begin(), bytes.end()) {}
        const void* GetData() const override { return bytes.data(); }
        std::size_t GetSize() const override { return bytes.size(); }
        /// Exactly as long as the entry, so that the sanitizer sees who reads on.
        std::vector<char> bytes;
    };
    struct CNames : Containers::IConstValueIterator<const char*> {
        explicit CNames(const std::vector<std::pair<std::string, std::string>>& entries) : entries(entries) {}
        bool IsEnd() const override { return index >= entries.size(); }
        void Close() override { index = entries.size(); }
        void First() override { index = 0; }
        void Next() override { ++index; }
        const char* GetValue() const override { return entries[index].first.c_str(); }
        std::vector<std::pair<std::string, std::string>> entries;
        std::size_t index = 0;
    };

    bool Clear() override {
        entries.clear();
        return true;
    }
    bool SetData(const void* data, std::size_t size, const char* format) override {
        entries.emplace_back(format, std::string(static_cast<const char*>(data), size));
        return true;
    }
    bool HasFormat(const char*) const override { return false; }
    int GetChangeCount() const override { return 0; }
    Core::IConstBuffer* GetData(const char* format) const override {
        for (const auto& [name, data] : entries)
            if (name == format)
                return new CBuffer(data);
        return nullptr;
    }
    Containers::IConstValueIterator<const char*>* GetFormats() const override { return new CNames(entries); }

    std::vector<std::pair<std::string, std::string>> entries;
};

class IShape : public virtual ITypeSerializable {
public:
    static constexpr const char* kTypeName = "IShape";
    static constexpr const char* kTypeId = "{Test-IShape}";
};

class CCircle : public IShape {
public:
    static constexpr const char* kTypeName = "CCircle";
    static constexpr const char* kTypeId = "{Test-CCircle}";

    const char* GetTypeId() const override { return kTypeId; }
    bool Serialize(IWriteDataStream& stream) const override { return stream.WriteInt("radius", radius); }
    bool DeSerialize(IReadDataStream& stream) override { return stream.ReadInt("radius", radius); }

    std::int32_t radius = 1;
};

[[maybe_unused]] const bool registered = Runtime::TStaticFactory<CCircle, IShape>::Register();

class ObjectClipboard : public testing::Test {
protected:
    ObjectClipboard() { circle.radius = 7; }

    CTestClipboard system;
    CObjectClipboard clipboard{system};
    CCircle circle;
};

TEST_F(ObjectClipboard, WritesOneNamedDocument) {
    EXPECT_TRUE(clipboard.Copy(static_cast<const ISerialize&>(circle), "Shape", "App"));
    EXPECT_TRUE(clipboard.Copy(circle, nullptr, nullptr));
    ASSERT_EQ(system.entries.size(), 2u);
    EXPECT_EQ(system.entries[0].first, "_TarvelAudio_-[App]-Shape");
    EXPECT_EQ(system.entries[1].first, "_TarvelAudio_-[]-{Test-CCircle}");
    const std::string text = system.entries[1].second;
    EXPECT_EQ(text.size(), std::strlen(text.c_str()) + 1);
    EXPECT_NE(text.find("<ClipboardData DataType=\"{Test-CCircle}\"><Data radius=\"7\"/></ClipboardData>"), text.npos) << text;
    EXPECT_EQ(system.entries[0].second.find("DataType"), text.npos);
}

TEST_F(ObjectClipboard, ReadersSeeWhatFitsThem) {
    const struct {
        const char* format;
        const char* type;
        const char* applicativeType;
        bool fits;
    } cases[] = {
        {"_TarvelAudio_-[A]-T", "T", "A", true},
        {"_TarvelAudio_-[A]-T", nullptr, nullptr, true},
        {"_TarvelAudio_-[A]-T", "t", "A", false},
        {"_TarvelAudio_-[A]-T", "T", "B", false},
        {"_TarvelAudio_-[A]-T", "T", "", false},
        {"_TarvelAudio_-[]-T", "T", "", true},
        {"_TarvelAudio_-[]-T", "T", "A", false},
        {"_TarvelAudio_-[A]-", nullptr, "A", true},
        {"_TarvelAudio_-[A]-]-T", "T", "A]-", false},
        {"_TarvelAudio_-[A", nullptr, nullptr, false},
        {"public.text", nullptr, nullptr, false},
        {"x_TarvelAudio_-[A]-T", "T", "A", false},
        {"_TarvelAudio_-[A]-{Test-CCircle}", "{Test-IShape}", "A", true},
        {"_TarvelAudio_-[A]-{Test-IShape}", "{Test-CCircle}", "A", false},
    };
    for (const auto& entry : cases) {
        system.entries = {{"public.html", "<r/>"}, {entry.format, "<r><Data radius=\"3\"/></r>"}};
        EXPECT_EQ(clipboard.CanPaste(entry.type, entry.applicativeType), entry.fits) << entry.format;
        CCircle target;
        EXPECT_EQ(clipboard.Paste(target, entry.type, entry.applicativeType), entry.fits) << entry.format;
        EXPECT_EQ(target.radius, entry.fits ? 3 : 1);
    }
}

TEST_F(ObjectClipboard, DamagedEntriesTouchNothing) {
    for (const char* text : {"", "no document", "<r><Data radius=\"3\"/>", "<r/>"}) {
        system.entries = {{"_TarvelAudio_-[]-{Test-CCircle}", text}};
        EXPECT_TRUE(clipboard.CanPaste(nullptr, nullptr));
        EXPECT_FALSE(clipboard.Paste(circle, nullptr, nullptr)) << text;
        EXPECT_EQ(circle.radius, 7);
        EXPECT_FALSE(clipboard.CreateObject(IShape::kTypeId, nullptr)) << text;
    }
}

TEST_F(ObjectClipboard, CreatesWhatAnInterfaceIsEnoughFor) {
    EXPECT_FALSE(clipboard.CanCreateObject(IShape::kTypeId, nullptr));
    EXPECT_FALSE(clipboard.CanCreateObject(nullptr, nullptr));
    EXPECT_FALSE(clipboard.CreateObject(nullptr, nullptr));
    for (const char* type : {static_cast<const char*>(nullptr), IShape::kTypeId}) {
        clipboard.Clear();
        clipboard.Copy(circle, type, "App");
        EXPECT_FALSE(clipboard.CanCreateObject(IShape::kTypeId, "Other"));
        ASSERT_TRUE(clipboard.CanCreateObject(IShape::kTypeId, "App"));
        const std::unique_ptr<IShape> created(static_cast<IShape*>(clipboard.CreateObject(IShape::kTypeId, "App")));
        ASSERT_TRUE(created);
        EXPECT_TRUE(clipboard.Paste(*created, IShape::kTypeId, "App"));
        EXPECT_EQ(dynamic_cast<CCircle&>(*created).radius, 7);
    }
    clipboard.Clear();
    clipboard.Copy(static_cast<const ISerialize&>(circle), IShape::kTypeId, "App");
    EXPECT_FALSE(clipboard.CanCreateObject(IShape::kTypeId, "App")) << "it doesn't say of which class it is";
}

}
}
