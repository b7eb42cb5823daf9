#include "core/Array.h"
#include "core/DataBuffer.h"
#include "core/MemDataObject.h"
#include "core/NamedAttributes.h"
#include "core/SerializationTemplates.h"
#include "core/XmlDataObject.h"

#include <cstdlib>
#include <list>
#include <string>

// Reads any bytes as a document, in every storage mode and by every reader of the core. Built by hand:
//
//     clang++ -std=c++20 -O1 -g -fsanitize=fuzzer,address,undefined -Isrc -I. tests/core/fuzz/Documents.cpp
//         src/core/*.cpp -ltinyxml2 -lxerces-c -ldl -o fuzz
//     ./fuzz -dict=tests/core/fuzz/Documents.dict -max_len=4000 CORPUS
//
// Keep what it finds as a case of the tests.

using namespace Nexel;
using namespace Nexel::Serialization;

namespace {

/// Reads every kind of value under every name that the dictionary offers.
struct CAllReaders : IDeSerialize {
    bool DeSerialize(IReadDataStream& stream) override {
        for (const char* name : {"a", "value", "name"}) {
            bool b = false;
            std::int32_t i = 0;
            std::int64_t l = 0;
            double d = 0;
            float f = 0;
            char* text = nullptr;
            void* block = nullptr;
            std::size_t size = 0;
            char buffer[8];
            unsigned room = sizeof buffer;
            stream.ReadBool(name, b);
            stream.ReadInt(name, i);
            stream.ReadInt64(name, l);
            stream.ReadDouble(name, d);
            stream.ReadFloat(name, f);
            if (stream.ReadString(name, text))
                delete[] text;
            if (stream.ReadData(name, block, size))
                delete[] static_cast<char*>(block);
            stream.ReadDataInto(name, buffer, room);
        }

        CMemDataObject memory;
        memory.DeSerialize(stream);
        CMemDataObject copy(memory);
        copy.ReadObject("a", *this);

        std::list<TSerializableNamedValue<char*>> pairs;
        TStdContainerDeSerializer(pairs, "c").DeSerialize(stream);
        Core::Array<int> array;
        TDynamicVectorDeSerializer(array, "c").DeSerialize(stream);
        Containers::CNamedAttributes attributes;
        CNamedAttributesDeSerializer(attributes).DeSerialize(stream);

        CDataBuffer* cell = nullptr;
        TRuntimeDeSerializer(&cell).DeSerialize(stream);
        delete cell;
        return stream.ReadObject("a", *this);
    }
};

}

extern "C" int LLVMFuzzerTestOneInput(const unsigned char* bytes, std::size_t size) {
    for (const EXmlStorageMode mode : {kXmlAttributes, kXmlNamedElements, kXmlTypedElements}) {
        CXmlDataObject document("r", mode);
        if (!document.LoadFromMemory(reinterpret_cast<const char*>(bytes), static_cast<int>(size)))
            continue;
        CAllReaders readers;
        readers.DeSerialize(document);

        // What was read and is written again must come back whole.
        CMemDataObject memory;
        document.LoadFromMemory(reinterpret_cast<const char*>(bytes), static_cast<int>(size));
        memory.DeSerialize(document);
        document.Clear();
        char* text = nullptr;
        if (!memory.Serialize(document) || !document.SaveToMemory(text))
            continue;
        const std::unique_ptr<char[]> owned(text);
        if (!document.LoadFromMemory(text, -1) || !memory.DeSerialize(document))
            std::abort();
    }
    return 0;
}
