#pragma once

#include "core/CharString.h"
#include "core/EventProvider.h"
#include "datamodel/IObjectInfo.h"

namespace Nexel::DataModel {

/// The standard description: its texts are never null. Copies take the texts and leave the listeners behind.
class CObjectInfo : public virtual IObjectInfo {
public:
    CObjectInfo(const char* name, const char* comment);
    CObjectInfo(const CObjectInfo& other);

    const char* GetName() const override;
    const char* GetComment() const override;
    Core::IEventProvider& GetChangeEvent() const override;
    void SetName(const char* name) override;
    void SetComment(const char* comment) override;

    /// Takes both texts and fires the change event once.
    virtual void Copy(const IConstObjectInfo& other);
    virtual CObjectInfo& operator=(const CObjectInfo& other);
    virtual bool operator==(const IConstObjectInfo& other) const;

protected:
    /// Takes both texts silently, for derived descriptions that fire once when they are complete.
    void CopyObjectInfo(const IConstObjectInfo& other);
    void NotifyChange() const;

private:
    mutable Core::CEventProvider m_changeEvent;
    Core::CCharString m_name;
    Core::CCharString m_comment;
};

/// "first-second", the form in which pairs of identifiers are looked up.
void JoinNames(Core::CCharString& joined, const char* first, const char* second);

}
