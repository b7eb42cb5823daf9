#include <gtest/gtest.h>

#include "core/MemMessageLog.h"

using Nexel::CoreUtilities::CMemMessageLog;

TEST(MemMessageLog, FiltersByLevelWhenLoggingAndWhenCounting) {
    CMemMessageLog log;
    log.Log(CMemMessageLog::Error, "first", 0);
    log.Log(CMemMessageLog::Warning, "second", 1);
    log.Log(CMemMessageLog::Info, "third", 2);
    log.Log(CMemMessageLog::Error, nullptr, ~0u);
    EXPECT_EQ(log.GetCount(), 4);
    log.SetLevel(1);
    log.Log(CMemMessageLog::Info, "dropped", 2);
    EXPECT_EQ(log.GetCount(), 2);
    EXPECT_EQ(log.GetCount(CMemMessageLog::Error), 1);
    log.SetLevel(2);
    EXPECT_EQ(log.GetCount(), 3);
    EXPECT_EQ(log.GetEntryCount(), 4);
    EXPECT_EQ(log.GetEntry(3).text, "");

    log.Clear(CMemMessageLog::Error);
    ASSERT_EQ(log.GetEntryCount(), 2);
    EXPECT_EQ(log.GetEntry(0).text, "second");
    EXPECT_EQ(log.GetEntry(1).text, "third");
    log.Clear();
    EXPECT_EQ(log.GetCount(), 0);
}

TEST(MemMessageLog, PrintsWhatTheFilterAdmits) {
    CMemMessageLog log;
    log.Log(CMemMessageLog::Error, "100%s", 0);
    log.Log(7, "plain", 1);
    log.Log(CMemMessageLog::Warning, "detail", 2);
    log.SetLevel(1);
    testing::internal::CaptureStdout();
    log.PrintAll();
    log.PrintLast();
    log.PrintLast(CMemMessageLog::Error);
    log.PrintLast(CMemMessageLog::Warning);
    EXPECT_EQ(testing::internal::GetCapturedStdout(), "Error: 100%s\nMessage: plain\nMessage: plain\nError: 100%s\n");
}

TEST(MemMessageLog, KeepsRoomForOtherTypesWhenOneIsRepeatedWithoutEnd) {
    CMemMessageLog log;
    for (int count = 0; count < 20000; ++count)
        log.Log(CMemMessageLog::Info, "again", 0);
    log.Log(CMemMessageLog::Error, "failed", 0);
    EXPECT_EQ(log.GetCount(CMemMessageLog::Info), 10001);
    EXPECT_STREQ(log.GetEntry(10000).text.GetString(), "There are more messages of this kind than can be listed.");
    EXPECT_EQ(log.GetCount(CMemMessageLog::Error), 1);
    log.Clear(CMemMessageLog::Info);
    log.Log(CMemMessageLog::Info, "new", 0);
    EXPECT_EQ(log.GetCount(), 2);
}
