#include "SkinEngine/TemplateParser.h"

#include <utility>

#include "core/IMessageLog.h"
#include "core/NamedAttributes.h"
#include "core/SerializationTemplates.h"
#include "SkinEngine/IParserElementHandler.h"

namespace Nexel::AppEngine {

using Containers::CNamedAttributes;
using Containers::IConstNamedAttributes;
using Core::CCharString;

/// A recorded element with what it holds.
class CTemplateNode : public virtual Serialization::ISerializable {
public:
    CTemplateNode() = default;
    CTemplateNode(const char* name, const IConstNamedAttributes& attributes) : name(name), attributes(attributes) {}

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        Serialization::CItemKeys keys("child");
        bool ok = stream.WriteString("name", name.GetString());
        ok = stream.WriteObject("attributes", Serialization::CNamedAttributesSerializer(attributes)) && ok;
        ok = stream.WriteInt("childrenCount", static_cast<std::int32_t>(children.size())) && ok;
        for (std::size_t index = 0; index < children.size(); ++index)
            ok = stream.WriteObject(keys.Item(static_cast<int>(index)), *children[index]) && ok;
        return ok;
    }

    /// A child that can't be read is left out.
    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        Serialization::CItemKeys keys("child");
        Serialization::CNamedAttributesDeSerializer attributesReader(attributes);
        std::int32_t count = 0;
        bool ok = Serialization::ReadValue(stream, "name", name);
        ok = stream.ReadObject("attributes", attributesReader) && ok;
        ok = stream.ReadInt("childrenCount", count) && ok;
        if (!ok)
            return false;
        for (int index = 0; index < count; ++index) {
            const char* key = keys.Item(index);
            // A damaged count ends here.
            if (!stream.HasValue(key))
                return false;
            auto child = std::make_unique<CTemplateNode>();
            if (stream.ReadObject(key, *child))
                children.push_back(std::move(child));
            else
                ok = false;
        }
        return ok;
    }

    CCharString name;
    CNamedAttributes attributes;
    std::vector<std::unique_ptr<CTemplateNode>> children;
    /// It stands for what a use of the template holds, and is not replayed itself.
    bool isInnerContent = false;
};

/// The template. Its attributes are the parameters.
class CTemplateRootNode : public CTemplateNode, public IParsedTemplate {
public:
    using CTemplateNode::CTemplateNode;

    std::unique_ptr<IParsedTemplateInstance> Instantiate(const IConstNamedAttributes& arguments,
                                                         IParserElementHandler& handler) override;
    const IConstNamedAttributes& GetParameters() const override { return attributes; }
    int GetInstancesCount() const override { return m_instancesCount; }

private:
    class CInstance;
    int m_instancesCount = 0;
};

class CTemplateRootNode::CInstance : public IParsedTemplateInstance {
public:
    CInstance(CTemplateRootNode& root, const IConstNamedAttributes& arguments, IParserElementHandler& handler)
        : m_root(root), m_parameters(root.attributes), m_handler(handler), m_path{{&root, 0}} {
        m_parameters.CopyFrom(arguments);
        ++m_root.m_instancesCount;
    }
    ~CInstance() override { --m_root.m_instancesCount; }

    bool Replay() override {
        while (!m_path.empty() && !m_handler.HasStopped()) {
            SPosition& position = m_path.back();
            const CTemplateNode& node = *position.node;
            if (position.nextChild == node.children.size()) {
                m_path.pop_back();
                if (!m_path.empty())
                    m_handler.EndElement(node.name.GetString());
                continue;
            }
            const CTemplateNode& child = *node.children[position.nextChild++];
            if (child.isInnerContent)
                return false;
            CNamedAttributes attributes(child.attributes);
            Containers::ReplaceVariablesInAttributes(m_parameters, attributes, '$');
            m_handler.StartElement(child.name.GetString(), attributes);
            m_path.push_back({&child, 0});
        }
        return true;
    }

    CCharString ExpandParameters(const char* text) const override {
        CCharString expanded(text);
        Containers::ReplaceVariables(m_parameters, expanded, '$');
        return expanded;
    }

private:
    struct SPosition {
        const CTemplateNode* node;
        std::size_t nextChild;
    };

    CTemplateRootNode& m_root;
    CNamedAttributes m_parameters;
    IParserElementHandler& m_handler;
    /// The elements that are open.
    std::vector<SPosition> m_path;
};

std::unique_ptr<IParsedTemplateInstance> CTemplateRootNode::Instantiate(const IConstNamedAttributes& arguments,
                                                                        IParserElementHandler& handler) {
    return std::make_unique<CInstance>(*this, arguments, handler);
}

class CTemplateParser::CTemplatesMap : public IParsedTemplatesMap {
public:
    IParsedTemplate* FindTemplate(const char* name) override {
        const auto found = Core::FindText(m_templates, name);
        return found == m_templates.end() ? nullptr : found->second.get();
    }

    std::unique_ptr<IParsedTemplate> RemoveTemplate(const char* name) override {
        const auto found = Core::FindText(m_templates, name);
        if (found == m_templates.end())
            return nullptr;
        std::unique_ptr<IParsedTemplate> removed = std::move(found->second);
        m_templates.erase(found);
        return removed;
    }

    /// Null when the name is taken.
    CTemplateRootNode* Add(const char* name, std::unique_ptr<CTemplateRootNode> node) {
        const auto [position, added] = m_templates.try_emplace(name, std::move(node));
        return added ? position->second.get() : nullptr;
    }

    void Clear() { m_templates.clear(); }

    bool Serialize(Serialization::IWriteDataStream& stream) const override {
        Serialization::CItemKeys keys("item");
        if (!stream.WriteInt("itemsCount", static_cast<std::int32_t>(m_templates.size())))
            return false;
        int index = 0;
        for (const auto& [name, node] : m_templates)
            if (!stream.WriteObject(keys.Item(index++), CEntry(name.GetString(), node.get())))
                return false;
        return true;
    }

    bool DeSerialize(Serialization::IReadDataStream& stream) override {
        Serialization::CItemKeys keys("item");
        std::int32_t count = 0;
        if (!stream.ReadInt("itemsCount", count))
            return false;
        for (int index = 0; index < count; ++index) {
            auto node = std::make_unique<CTemplateRootNode>();
            CEntry entry("", node.get());
            if (!stream.ReadObject(keys.Item(index), entry))
                return false;
            Add(entry.name.GetString(), std::move(node));
        }
        return true;
    }

private:
    using CEntry = Serialization::TSerializableNamedPointer<CTemplateRootNode>;

    Core::TTextMap<std::unique_ptr<CTemplateRootNode>> m_templates;
};

CTemplateParser::CTemplateParser(const char* rootElement, const char* innerContent, Core::IMessageLog* log)
    : m_log(log), m_rootElement(rootElement), m_innerContent(innerContent), m_templates(std::make_unique<CTemplatesMap>()) {}

CTemplateParser::~CTemplateParser() = default;

IParsedTemplatesMap& CTemplateParser::GetTemplatesMap() {
    return *m_templates;
}

bool CTemplateParser::BeginTemplate(const IConstNamedAttributes& attributes) {
    const char* id = attributes.GetAttribute("id");
    if (!id) {
        if (m_log)
            m_log->Log(Core::IMessageLog::Error, "id attribute missing in template definition.", 0);
        return false;
    }
    auto node = std::make_unique<CTemplateRootNode>(id, attributes);
    node->attributes.RemoveAttribute("id");
    CTemplateRootNode* added = m_templates->Add(id, std::move(node));
    if (!added) {
        CCharString text("'");
        text.Append(id);
        text.Append("': template already defined.");
        if (m_log)
            m_log->Log(Core::IMessageLog::Error, text.GetString(), 0);
        return false;
    }
    m_openNodes.push_back(added);
    return true;
}

void CTemplateParser::EndTemplate() {
    m_openNodes.clear();
    m_hasInnerContent = false;
    m_innerTemplates = 0;
}

void CTemplateParser::StartElement(const char* name, const IConstNamedAttributes& attributes) {
    if (m_openNodes.empty())
        return;
    if (m_rootElement == name && *name)
        ++m_innerTemplates;

    auto node = std::make_unique<CTemplateNode>(name, attributes);
    if (m_innerTemplates == 0 && m_innerContent == name && *name) {
        if (!m_hasInnerContent) {
            node->isInnerContent = true;
            m_hasInnerContent = true;
        } else if (m_log) {
            CCharString text(name);
            text.Append(": cannot be used multiple times within a TEMPLATE");
            m_log->Log(Core::IMessageLog::Warning, text.GetString(), 0);
        }
    }
    CTemplateNode* added = node.get();
    m_openNodes.back()->children.push_back(std::move(node));
    m_openNodes.push_back(added);
}

void CTemplateParser::EndElement(const char* name) {
    if (m_openNodes.empty())
        return;
    m_openNodes.pop_back();
    if (m_rootElement == name && *name)
        --m_innerTemplates;
}

void CTemplateParser::Clear() {
    EndTemplate();
    m_templates->Clear();
}

}
