#include <string>
#include <vector>

#include <gtest/gtest.h>

#include "core/CharString.h"
#include "core/CharStringTokenizer.h"
#include "core/StringHash.h"

using namespace Nexel::Core;

namespace {

std::string Take(char* text) {
    const std::string result = text;
    delete[] text;
    return result;
}

}

TEST(CharString, NeverReadsAsNull) {
    const CCharString none(nullptr);
    CCharString emptied("text");
    emptied = nullptr;
    for (const CCharString& text : {none, emptied, CCharString()}) {
        EXPECT_STREQ(text.GetString(), "");
        EXPECT_EQ(text.GetLength(), 0);
        EXPECT_EQ(Take(text.Duplicate()), "");
        EXPECT_EQ(text.GetCapacity(), 0);
        EXPECT_TRUE(text == nullptr);
        EXPECT_STREQ(text.GetAt(0), "");
        EXPECT_EQ(text.Find("a"), -1);
    }
}

TEST(CharString, KeepsOrReleasesItsBuffer) {
    CCharString text;
    text = "abc";
    EXPECT_EQ(text.GetCapacity(), 4);
    text = "abcdefgh";
    EXPECT_EQ(text.GetCapacity(), 12);
    text.Set("ab", false);
    EXPECT_EQ(text.GetCapacity(), 12);
    text.Set("ab", true);
    EXPECT_EQ(text.GetCapacity(), 4);
    text.Reserve(99);
    EXPECT_EQ(text.GetCapacity(), 100);
    EXPECT_EQ(text, "ab");
    text.Clear();
    EXPECT_EQ(text.GetCapacity(), 100);
    text.Clear(true);
    EXPECT_EQ(text.GetCapacity(), 0);

    text.Attach(new char[3]{'a', 'b', 0});
    EXPECT_EQ(text.GetSize(), 3);
    EXPECT_EQ(Take(text.Detach()), "ab");
    EXPECT_EQ(text.Detach(), nullptr);
}

TEST(CharString, TakesTextOutOfItself) {
    const std::string sentence = "a sentence that is long enough to move";
    CCharString text(sentence.c_str());
    text.Reserve(500);
    text = *&text;
    EXPECT_EQ(text, sentence.c_str());
    text = text.GetString();
    EXPECT_EQ(text, sentence.c_str());
    text = text.GetString() + 2;
    EXPECT_EQ(text, sentence.c_str() + 2);
    text = "abc";
    for (int i = 0; i < 4; ++i)
        text.Append(text);
    EXPECT_EQ(text.GetLength(), 48);
    text = "abc";
    text.Append(text.GetString() + 1);
    text.Insert(text.GetString(), 1);
    EXPECT_EQ(text, "aabcbcbcbc");
    text.SetSubString(text, 1, 3);
    EXPECT_EQ(text, "abc");
    text.SetLeft(text, 2);
    EXPECT_EQ(text, "ab");
    text.Format("%s-%s", text.GetString(), text.GetString());
    EXPECT_EQ(text, "ab-ab");
}

TEST(CharString, Searches) {
    const CCharString text("abcabc");
    EXPECT_EQ(text.Find('c', 3), 5);
    EXPECT_EQ(text.Find('c', 6), -1);
    EXPECT_EQ(text.Find('a', 7), -1);
    EXPECT_EQ(text.Find('\0'), 6);
    EXPECT_EQ(text.Find("bc", 2), 4);
    EXPECT_EQ(text.Find("", 6), -1);
    EXPECT_EQ(text.ReverseFind('a'), 3);
    EXPECT_EQ(text.ReverseFind('a', 2), 0);
    EXPECT_EQ(text.ReverseFind('c', 1), -1);
    EXPECT_EQ(text.ReverseFind('c', 99), 5);
    EXPECT_EQ(text.FindOneOf("xc", 1), 1) << "counts from the start";
    EXPECT_EQ(text.FindOneOf("x", 4), 2);
    EXPECT_EQ(text.FindOneOf("x", 7), -1);
    EXPECT_EQ(CCharString("aaaa").Count("aa"), 2);
    EXPECT_EQ(text.Count(""), 0);
}

TEST(CharString, CutsAndJoins) {
    struct SCase {
        int start;
        int end;
        const char* expected;
    };
    const CCharString hello("hello");
    CCharString text;
    for (const SCase& each : {SCase{1, 3, "ell"}, {3, -1, "lo"}, {2, 99, "llo"}, {5, -1, ""}, {3, 2, ""}, {0, 0, "h"}}) {
        hello.GetSubString(each.start, each.end, text);
        EXPECT_EQ(text, each.expected);
        // A hidden terminator in the result would swallow what follows.
        text.Append("!");
        EXPECT_EQ(text, (std::string(each.expected) + "!").c_str());
    }
    text.SetLeft(hello, 99);
    text.Append(" ");
    text.Append("worldly", 5);
    EXPECT_EQ(text, "hello world");
    text.Insert(">", 0);
    text.Insert("<", text.GetLength());
    text.Insert("x", text.GetLength() + 1);
    text.Insert("x", -1);
    EXPECT_EQ(text, ">hello world<");
    text.Truncate(6);
    text.Truncate(8);
    EXPECT_EQ(text, ">hello");
    text.SetLeft(hello, 0);
    EXPECT_EQ(text.GetCapacity(), 0);
    text.Insert("abc", 0);
    EXPECT_EQ(text, "abc");
    text.Truncate(-1);
    EXPECT_EQ(text, "");
}

TEST(CharString, Replaces) {
    struct SCase {
        const char* text;
        const char* pattern;
        const char* replacement;
        const char* expected;
        int count;
    };
    const SCase cases[] = {{"aaaa", "aa", "b", "bb", 2},       {"aaa", "aa", "aaa", "aaaa", 1}, {"a.b.c", ".", "", "abc", 2},
                           {"a.b.c", ".", "::", "a::b::c", 2}, {"abc", "abc", "", "", 1},       {"abc", "x", "y", "abc", 0},
                           {"abc", "", "y", "abc", 0}};
    for (const SCase& each : cases) {
        CCharString text(each.text);
        EXPECT_EQ(text.Replace(each.pattern, each.replacement), each.count);
        EXPECT_EQ(text, each.expected);
    }
}

TEST(CharString, FormatsPastTheReservedRoom) {
    CCharString text;
    text.Reserve(4);
    text.Format("%d %s", -5, "dB");
    EXPECT_EQ(text, "-5 dB");
    text.Format("%f", -1e300);
    EXPECT_EQ(text.GetLength(), 309);
    const std::string word(5000, 'x');
    text.Format("<%s>", word.c_str());
    EXPECT_EQ(text, ("<" + word + ">").c_str());
}

TEST(CharString, SplitsWithoutEmptySegments) {
    struct CCollector : TIArgCommand<const char*> {
        void Execute(const char* segment) override { segments.emplace_back(segment); }
        std::vector<std::string> segments;
    } collector;
    CCharString(",a,,bc,").Split(',', collector);
    EXPECT_EQ(collector.segments, (std::vector<std::string>{"a", "bc"}));
}

TEST(CharStringTokenizer, WalksBothWays) {
    const std::pair<const char*, std::vector<std::string>> cases[] = {
        {"", {}}, {"a", {"a"}}, {",", {"", ""}}, {"a,,b", {"a", "", "b"}}, {",a,,bc,", {"", "a", "", "bc", ""}}};
    for (const auto& [text, expected] : cases) {
        const CCharString source(text);
        CCharStringTokenizer tokens(source, ',');
        std::vector<std::string> forward, backward;
        for (tokens.First(); !tokens.IsDone(); tokens.Next())
            forward.emplace_back(tokens.GetToken().GetString());
        for (tokens.Last(); !tokens.IsDone(); tokens.Previous())
            backward.emplace_back(tokens.GetToken().GetString());
        EXPECT_EQ(forward, expected) << text;
        EXPECT_EQ(backward, std::vector<std::string>(expected.rbegin(), expected.rend())) << text;
    }
}

TEST(CharStringTokenizer, TurnsRoundAtTheCurrentToken) {
    const CCharString source("a,b,c");
    CCharStringTokenizer tokens(source, ',');
    tokens.First();
    tokens.Next();
    tokens.Previous();
    EXPECT_EQ(tokens.GetToken(), "a");
    tokens.Next();
    tokens.Next();
    EXPECT_EQ(tokens.GetToken(), "c");
    tokens.Next();
    EXPECT_TRUE(tokens.IsDone());
}

TEST(StringHash, IsFnv1a) {
    const CCharStringHash hash;
    EXPECT_EQ(hash(""), 2166136261u);
    EXPECT_EQ(hash("a"), 3826002220u);
    EXPECT_EQ(hash(CCharString("gain")), 458499838u);
    EXPECT_NE(hash("\xC3\xA4"), hash("\xC3\xA5"));
}
