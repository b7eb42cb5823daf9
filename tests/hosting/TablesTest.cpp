#include <gtest/gtest.h>

#include <memory>
#include <vector>

#include "core/ObjectFactory.h"
#include "hosting/MIDIRoutingTable.h"
#include "hosting/ParamsMappingTable.h"
#include "tests/core/Streams.h"

namespace Nexel::Audio::PluginHost {
namespace {

using namespace Serialization;
using DataModel::Objects::IDynamicPropertyValue;
using PluginParamIndex = CParamsMappingTable::PluginParamIndex;
using MIDIConnection = CMIDIRoutingTable::MIDIConnection;

TEST(ParamsMappingTableTest, IsSavedEntryByEntry) {
    CParamsMappingTable table(2);
    table.GetEntries()[0] = {3, 17};
    const std::string xml = ToXml(table);
    EXPECT_EQ(xml,
              R"(<r><map mCount="2"><m0 pluginPropIndex="3" paramIndex="17"/><m1 pluginPropIndex="-1" paramIndex="-1"/></map></r>)");

    CParamsMappingTable read(5);
    EXPECT_TRUE(FromXml(xml.c_str(), read));
    EXPECT_TRUE(read.IsEqual(table));
    read.GetEntries()[1] = {0, 0};
    EXPECT_FALSE(read.IsEqual(table));
}

TEST(ParamsMappingTableTest, TellsOfDamagedDocuments) {
    CParamsMappingTable table(1);
    table.GetEntries()[0] = {3, 17};
    EXPECT_FALSE(FromXml("<r/>", table));
    EXPECT_FALSE(FromXml(R"(<r><map mCount="1"><m0 pluginPropIndex="5"/></map></r>)", table));
    EXPECT_EQ(table.GetEntries()[0], PluginParamIndex(5, 17)) << "what can't be read stays";
    EXPECT_FALSE(FromXml(R"(<r><map mCount="2000000000"/></r>)", table));
}

TEST(ParamsMappingTableTest, IsCreatedByItsClassOnly) {
    const auto created = Runtime::CreateObjectAs<IDynamicPropertyValue>(CParamsMappingTable::kTypeId);
    ASSERT_TRUE(created);
    EXPECT_TRUE(Runtime::QueryObject<CParamsMappingTable>(*created));
    EXPECT_FALSE(created->GetObject(IDynamicPropertyValue::kTypeId));
    EXPECT_FALSE(created->GetObject(nullptr));
    EXPECT_FALSE(created->IsEqual(CMIDIRoutingTable()));
}

CMIDIRoutingTable Make(std::initializer_list<MIDIConnection> connections) {
    CMIDIRoutingTable table;
    for (const MIDIConnection& connection : connections)
        EXPECT_TRUE(table.Connect(connection));
    return table;
}

TEST(MIDIRoutingTableTest, KeepsSingleChannelsOrAllOfThem) {
    CMIDIRoutingTable table = Make({{0, 2, 1, 4, 7}, {0, 2, 1, 4, 3}, {1, 0, 0, 0, 0}, {0, 5, 1, 0, 0}});
    using Connections = std::vector<MIDIConnection>;
    EXPECT_EQ(table.GetConnections(), (Connections{{0, 2, 1, 4, 3}, {0, 2, 1, 4, 7}, {0, 5, 1, 0, 0}, {1, 0, 0, 0, 0}}));
    EXPECT_FALSE(table.Connect({0, 2, 1, 4, 3}));
    EXPECT_FALSE(table.Connect({0, -1, 1, 4, 3}));

    EXPECT_TRUE(table.Connect({0, 2, 1, 4, 0}));
    EXPECT_EQ(table.GetConnections(), (Connections{{0, 2, 1, 4, 0}, {0, 5, 1, 0, 0}, {1, 0, 0, 0, 0}}));
    EXPECT_FALSE(table.Disconnect({0, 2, 1, 4, 5})) << "one channel isn't all of them";
    EXPECT_TRUE(table.Connect({0, 2, 1, 4, 5}));
    EXPECT_TRUE(table.Disconnect({0, -1, -1, -1, 0}));
    EXPECT_EQ(table.GetConnections(), (Connections{{1, 0, 0, 0, 0}}));
    EXPECT_TRUE(table.Disconnect({}));
    EXPECT_FALSE(table.Disconnect({}));
}

TEST(MIDIRoutingTableTest, IsSavedInOrder) {
    const CMIDIRoutingTable table = Make({{1, 0, 0, 2, 0}, {0, 5, 1, 0, 9}});
    const std::string xml = ToXml(table);
    EXPECT_EQ(xml, R"(<r><connections cCount="2">)"
                   R"(<c0 sourceType="0" sourceIndex="5" destinationType="1" destinationIndex="0" channel="9"/>)"
                   R"(<c1 sourceType="1" sourceIndex="0" destinationType="0" destinationIndex="2" channel="0"/></connections></r>)");
    CMIDIRoutingTable read = Make({{0, 0, 1, 1, 0}, {0, 1, 1, 1, 0}, {0, 2, 1, 1, 0}});
    EXPECT_FALSE(read.IsEqual(table));
    EXPECT_TRUE(FromXml(xml.c_str(), read));
    EXPECT_TRUE(read.IsEqual(table));
    EXPECT_FALSE(FromXml("<r/>", read));
    EXPECT_TRUE(read.IsEqual(table));
    EXPECT_TRUE(std::unique_ptr<IDynamicPropertyValue>(read.Clone())->IsEqual(table));
}

}
}
