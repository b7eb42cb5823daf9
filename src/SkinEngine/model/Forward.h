#pragma once

namespace Nexel::DataModel {

class IConstCollection;
class ICollection;
class IConstObjectsGroup;
class IObjectsGroup;

}

namespace Nexel::AppEngine {

class ISkinDynamicObjectsDictionary;
class CDynamicObjectsDictionary;
class ISkinModelExposure;
class CSkinModelExposure;
class ISkinModel;
class CSkinModel;
class CEventProvidersMux;

class CModelState;
class CObjectsGroup;
class CObjectsGroupContentSerializer;
class CObjectsGroupContentDeSerializer;

class ISkinCollectionItem;
class ISkinCollectionItemFactory;
class CSkinCollectionBase;
class CSkinCollection;
class CForEachSkinCollection;
class CSkinItemBase;
class CSkinModelCollectionItem;
class CRemovedItems;
class CSkinBudget;

class CDefineParser;

class IAppModelConnect;
class ICustomAction;
class ICustomActionFactory;
class ICustomActionOwner;
class CCustomActionFactoryEntry;
class CCustomActionWrapper;

}
