#include "datamodel/ProductInfo.h"

#include <gtest/gtest.h>

#include "EventCounter.h"

using Nexel::CEventCounter;
using Nexel::DataModel::Objects::CProductInfo;

TEST(ProductInfo, PassesItsNameOnWhereNoShortOneIs) {
    CProductInfo info("Maker", "Product", "1.0", nullptr, "Comment");
    EXPECT_STREQ(info.GetShortName(), "Product");
    EXPECT_STREQ(info.GetCopyright(), "");
    CProductInfo copy(info);
    copy.SetName("Other");
    EXPECT_STREQ(copy.GetShortName(), "Product");
    EXPECT_STREQ(copy.GetComment(), "Comment");

    // Four texts that always count as changed, the short name, and the end.
    const CProductInfo renamed("Maker", "Product 2", "2.0", "", "");
    CEventCounter changes(copy.GetChangeEvent());
    copy = renamed;
    EXPECT_EQ(changes.Take(), 6);
    EXPECT_STREQ(copy.GetVersion(), "2.0");
}
