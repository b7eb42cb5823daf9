#pragma once

#include <memory>
#include <string>
#include <vector>

#include "script/Forward.h"

namespace Nexel::Core {
class ICommand;
}

namespace Nexel::AppEngineAngelScript {

/// Makes the objects of a model known to scripts under their own names: "dsp.input1" is the property `input1` of the global
/// variable `dsp`.
///
/// First the names and kinds are declared, for the compiler. Each object that has others below it gets a class of its own, and
/// so do the items of a collection, after the first one; all proxies of a declaration fit into one block. Then proxies are
/// built for the objects of these names. An object that was not declared is left out, and one that has gone since then, or is
/// of another kind now, is dead for scripts.
///
/// Names that scripts cannot use are passed over: those that are no identifiers, and global ones that are taken.
class CObjectPublication {
public:
    /// The commands are for collections: see CASCollectionProxy.
    CObjectPublication(Core::ICommand& beginUpdate, Core::ICommand& endUpdate);
    ~CObjectPublication();
    CObjectPublication(const CObjectPublication&) = delete;
    CObjectPublication& operator=(const CObjectPublication&) = delete;

    /// The tree is one of whole names. Returns the size of the block.
    int Declare(AngelScript::asIScriptEngine& engine, const CObjectNameNode& root);

    /// The block must be as large as declared, and outlive the engine's scripts.
    void Instantiate(AngelScript::asIScriptEngine& engine, const CObjectNameNode& root, CASProxyBlock& block);

    /// Builds proxies for the items that have come since then.
    void Refresh(const CObjectNameNode& root, CASProxyBlock& block);

    void Clear();

private:
    struct SType;
    struct SMember;

    std::unique_ptr<SType> DeclareType(AngelScript::asIScriptEngine& engine, const CObjectNameNode& node);
    void AddMembers(AngelScript::asIScriptEngine& engine, const CObjectNameNode& node, SType& type);
    void Build(const SType& type, const CObjectNameNode* node, CASProxyBlock& block, int offset);
    void Update(const SType& type, const CObjectNameNode* node, CASProxyBlock& block, int offset);
    void UpdateElements(const SType& type, const CObjectNameNode* node, CASCollectionProxy& collection);

    Core::ICommand& m_beginUpdate;
    Core::ICommand& m_endUpdate;
    std::unique_ptr<SType> m_root;
    /// Class names never come twice in one engine.
    int m_classCount = 0;
};

}
