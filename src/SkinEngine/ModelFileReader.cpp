#include "SkinEngine/SkinModelFactory.h"
#include "SkinEngine/SkinParser.h"
#include "SkinEngine/model/IModelFileReader.h"

namespace Nexel::AppEngine {
namespace {

class CModelFileReader : public IModelFileReader {
public:
    CModelFileReader(ISkinModel& model, Core::IMessageLog& log) : m_parser(log), m_factory(log, m_parser, model) {}

    Containers::INamedAttributes& GetVariables() override { return m_factory.GetPresetVariables(); }
    bool PreParse(const char* path) override { return m_factory.PreParseFile(path); }
    bool Parse(const char* path) override { return m_factory.ParseFile(path, true); }

private:
    CSkinParser m_parser;
    CSkinModelFactory m_factory;
};

class CModelFileReaderFactory : public IModelFileReaderFactory {
public:
    CModelFileReaderFactory() { SetModelFileReaderFactory(this); }
    std::unique_ptr<IModelFileReader> Create(ISkinModel& model, Core::IMessageLog& log) override {
        return std::make_unique<CModelFileReader>(model, log);
    }
} g_factory;

}
}
