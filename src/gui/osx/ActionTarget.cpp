#include "gui/osx/ActionTarget.h"

#include "gui/osx/RuntimeClass.h"
#include "platform/foundation/Message.h"

namespace Nexel::GUI::OSX {

using Foundation::Class;
using Foundation::GetVariable;
using Foundation::Ref;
using Foundation::Selector;

namespace {

constexpr const char* kCommandVariable = "m_callbackMember";
constexpr const char* kMenuVariable = "m_hMenuMember";

}

Ref<> CreateActionTarget(Core::ICommand* command) {
    static Class* const targetClass = [] {
        Class* created = AllocateClass("COSXActionTarget");
        created->AddMethod(
            GetActionSelector(), +[](NativeObject* self, Selector, NativeObject*) {
                if (auto* command = static_cast<Core::ICommand*>(GetVariable(self, kCommandVariable)))
                    command->Execute();
            });
        AddPointerVariable(created, kCommandVariable);
        RegisterClass(created);
        return created;
    }();
    Ref<> target = Ref<>::Adopt(targetClass->CreateInstance());
    Foundation::SetVariable(target, kCommandVariable, command);
    return target;
}

Ref<> CreateMenuItemTarget(Core::TIArgCommand<int>* command, NativeObject* menu) {
    static Class* const targetClass = [] {
        Class* created = AllocateClass("CPopupMenu_CMenuItemTarget");
        created->AddMethod(
            GetMenuItemSelector(), +[](NativeObject* self, Selector, NativeObject* item) {
                auto* command = static_cast<Core::TIArgCommand<int>*>(GetVariable(self, kCommandVariable));
                auto* menu = static_cast<NativeObject*>(GetVariable(self, kMenuVariable));
                if (command && menu)
                    command->Execute(Foundation::Send<int>(menu, "indexOfItem:"_sel, item));
            });
        AddPointerVariable(created, kCommandVariable);
        AddPointerVariable(created, kMenuVariable);
        RegisterClass(created);
        return created;
    }();
    Ref<> target = Ref<>::Adopt(targetClass->CreateInstance());
    Foundation::SetVariable(target, kCommandVariable, command);
    SetMenuItemTargetMenu(target, menu);
    return target;
}

void SetMenuItemTargetMenu(NativeObject* target, NativeObject* menu) {
    Foundation::SetVariable(target, kMenuVariable, menu);
}

Class* GetFlippedClass(Class* superclass) {
    constexpr const char* role = "OSXGUIUtils_Flipped";
    if (Class* found = FindClass(role, superclass))
        return found;
    Class* created = AllocateClass(role, superclass);
    created->AddMethod(
        "isFlipped"_sel, +[](NativeObject*, Selector) { return true; });
    RegisterClass(created);
    return created;
}

}
