#include <sys/resource.h>
#include <sys/stat.h>

#include <cstdlib>
#include <filesystem>
#include <fstream>
#include <vector>
#include <string>

#include <gtest/gtest.h>

#include "core/CodeModule.h"
#include "core/DirectoryWalker.h"
#include "core/FilePath.h"
#include "core/SystemFolders.h"

using namespace Nexel::System;
namespace fs = std::filesystem;

namespace {

std::string Take(char* text) {
    const std::string result = text;
    delete[] text;
    return result;
}

class FilesTest : public testing::Test {
protected:
    FilesTest() {
        std::string pattern = (fs::temp_directory_path() / "files-XXXXXX").string();
        folder = mkdtemp(pattern.data());
    }
    ~FilesTest() override { fs::remove_all(folder); }

    std::string Path(const char* name) const { return folder + "/" + name; }
    void Write(const char* name, const std::string& text) const { std::ofstream(Path(name)) << text; }
    std::string Read(const char* name) const {
        std::ifstream file(Path(name));
        return {std::istreambuf_iterator<char>(file), {}};
    }

    std::string folder;
};

}

TEST(FilePath, TakesPathsApart) {
    struct SCase {
        const char* path;
        const char* folder;
        const char* name;
        const char* plainName;
        const char* extension;
    };
    const SCase cases[] = {
        {"/p/q/name.preset", "/p/q/", "name.preset", "name", ".preset"},
        {"file.txt", "", "file.txt", "file", ".txt"},
        {"archive.tar.gz", "", "archive.tar.gz", "archive.tar", ".gz"},
        {"name", "", "name", "name", ""},
        {"/x/y/", "/x/y/", "y", "y", ""},
        {"/name", "/", "name", "name", ""},
        {"x/", "x/", "", "", ""},
        {"/", "/", "", "", ""},
        {"", "", "", "", ""},
    };
    for (const SCase& each : cases) {
        const CFilePath path(each.path);
        EXPECT_EQ(Take(path.GetFolder()), each.folder) << each.path;
        EXPECT_EQ(Take(path.GetFileName()), each.name) << each.path;
        EXPECT_EQ(Take(path.GetFileNameWithoutExtension()), each.plainName) << each.path;
        EXPECT_EQ(Take(path.GetExtension()), each.extension) << each.path;
    }
}

TEST(FilePath, Joins) {
    CFilePath path;
    path.Append("a");
    path.Append("b.xml");
    path.InsertBeforeExtension(" 2");
    EXPECT_STREQ(path.GetPath(), "a/b 2.xml");
    path.AddTrailingSlash();
    path.Append("c");
    EXPECT_STREQ(path.GetPath(), "a/b 2.xml/c");
    CFilePath slashes("a//");
    slashes.RemoveTrailingSlashes();
    slashes.InsertBeforeExtension("x");
    EXPECT_STREQ(slashes.GetPath(), "a");
}

TEST(FilePath, NormalizesSlashesOnly) {
    for (const auto& [path, normal] : {std::pair{"a\\\\b//c/", "a/b/c/"}, {"./x/../y", "./x/../y"}, {"////", "/"}}) {
        CFilePath normalized(path);
        normalized.Normalize();
        EXPECT_STREQ(normalized.GetPath(), normal);
    }
}

TEST(FilePath, FindsTheParent) {
    const std::pair<const char*, const char*> cases[] = {{"/a/b", "/a"},      {"/a/b/", "/a/"}, {"/a", "/a/.."}, {"a", ""},
                                                         {"a/..", "a/../.."}, {"a/.", ""},      {"/a/", "/"},    {"a/b/./", "a/"},
                                                         {".", "./.."},       {"..", "../.."},  {"", ""}};
    for (const auto& [path, parent] : cases) {
        CFilePath changed(path);
        changed.SetToParent();
        EXPECT_STREQ(changed.GetPath(), parent) << path;
    }
}

TEST(FilePath, MakesPathsAbsoluteAndRelative) {
    CFilePath path("rel/f");
    EXPECT_TRUE(path.MakeAbsolute("\\base"));
    EXPECT_STREQ(path.GetPath(), "/base/rel/f");
    EXPECT_FALSE(path.MakeAbsolute("/other"));
    EXPECT_STREQ(path.GetPath(), "/base/rel/f");

    CFilePath skin("/Users/X/Skins/Sub/a.xml");
    EXPECT_FALSE(skin.MakeRelative("/Users/X/Sk"));
    EXPECT_TRUE(skin.MakeRelative("/users/x/skins"));
    EXPECT_STREQ(skin.GetPath(), "Sub/a.xml");
}

TEST_F(FilesTest, CreatesFoldersForTheirOwnerOnly) {
    const std::string deep = Path("a/b/c");
    EXPECT_FALSE(CFilePath::CreateFolder(deep.c_str()));
    EXPECT_TRUE(CFilePath::CreateFolderRecursive(deep.c_str()));
    EXPECT_TRUE(CFilePath::CreateFolderRecursive(deep.c_str()));
    EXPECT_TRUE(CFilePath::CreateFolder(deep.c_str()));
    struct stat status;
    ASSERT_EQ(stat(Path("a").c_str(), &status), 0);
    EXPECT_EQ(status.st_mode & 0777, 0700u);

    Write("file", "x");
    EXPECT_FALSE(CFilePath::CreateFolder(Path("file").c_str()));
    EXPECT_FALSE(CFilePath::CreateFolderRecursive(Path("file").c_str()));
    EXPECT_FALSE(CFilePath::CreateFolderRecursive(Path("file/below").c_str()));
    EXPECT_FALSE(CFilePath::CreateFolderRecursive(Path("missing/../x/..").c_str())) << "must come to an end";
    EXPECT_FALSE(CFilePath::CreateFolderRecursive(""));
    EXPECT_FALSE(CFilePath::CreateFolder(nullptr));
}

TEST_F(FilesTest, ACopyNeverCostsTheSourceOrTheOldFile) {
    const std::string content(200000, 'x');
    Write("source", content);
    Write("old", "old");
    Write("empty", "");
    const std::string source = Path("source"), old = Path("old");
    EXPECT_FALSE(CFilePath::CopyFile(Path("missing").c_str(), old.c_str()));
    EXPECT_FALSE(CFilePath::CopyFile(folder.c_str(), old.c_str()));
    EXPECT_EQ(Read("old"), "old");
    fs::create_symlink("source", Path("link"));
    EXPECT_FALSE(CFilePath::CopyFile(source.c_str(), Path("link").c_str()));
    EXPECT_EQ(Read("source"), content);

    EXPECT_TRUE(CFilePath::CopyFile(source.c_str(), old.c_str()));
    EXPECT_EQ(Read("old"), content);
    EXPECT_TRUE(CFilePath::CopyFile(Path("empty").c_str(), old.c_str()));
    EXPECT_EQ(Read("old"), "");
    EXPECT_TRUE(CFilePath::DeleteFile(old.c_str()));
    EXPECT_FALSE(CFilePath::DeleteFile(old.c_str()));
    // A device that is always full: the last block fails only when the file is closed.
    EXPECT_FALSE(fs::exists("/dev/full") && CFilePath::CopyFile(source.c_str(), "/dev/full"));
}

TEST_F(FilesTest, CopiesFoldersAlsoIntoThemselves) {
    fs::create_directories(Path("from/sub"));
    Write("from/a", "1");
    Write("from/sub/b", "2");
    EXPECT_TRUE(CFilePath::CopyFolder(Path("from").c_str(), Path("to").c_str()));
    EXPECT_EQ(Read("to/a") + Read("to/sub/b"), "12");
    EXPECT_TRUE(CFilePath::CopyFolder(Path("from").c_str(), Path("from/inner").c_str()));
    EXPECT_EQ(Read("from/inner/a") + Read("from/inner/sub/b"), "12");
    EXPECT_FALSE(fs::exists(Path("from/inner/inner")));
    EXPECT_TRUE(CFilePath::CopyFolder(Path("from").c_str(), Path("from/sub/deep").c_str()));
    EXPECT_EQ(Read("from/sub/deep/a") + Read("from/sub/deep/sub/b"), "12");
    EXPECT_FALSE(fs::exists(Path("from/sub/deep/sub/deep")));
    EXPECT_FALSE(CFilePath::CopyFolder(Path("from/a").c_str(), Path("x").c_str()));
    EXPECT_FALSE(CFilePath::CopyFolder(Path("from").c_str(), Path("to/a").c_str()));
}

TEST_F(FilesTest, CopiesFoldersWhoseLinksGoRound) {
    fs::create_directories(Path("from/sub"));
    Write("from/sub/b", "2");
    for (const char* link : {"from/here", "from/sub/here", "from/sub/again"})
        fs::create_directory_symlink(".", Path(link));
    fs::create_directory_symlink("sub", Path("from/alias"));
    EXPECT_TRUE(CFilePath::CopyFolder(Path("from").c_str(), Path("to").c_str()));
    EXPECT_EQ(Read("to/alias/b") + Read("to/sub/b"), "22");
    EXPECT_EQ(std::distance(fs::recursive_directory_iterator(Path("to")), {}), 4);
}

TEST_F(FilesTest, AFolderThatCannotBeReadIsNotCopied) {
    fs::create_directories(Path("from"));
    Write("from/a", "1");
    // Access rights would not stop an administrator; a lack of file descriptors stops everybody.
    rlimit usual{};
    ASSERT_EQ(getrlimit(RLIMIT_NOFILE, &usual), 0);
    const rlimit none{0, usual.rlim_max};
    // Once with descriptors: the sanitizers need some of their own when they first meet a class.
    ASSERT_TRUE(CFilePath::CopyFolder(Path("from").c_str(), Path("first").c_str()));
    ASSERT_EQ(setrlimit(RLIMIT_NOFILE, &none), 0);
    const bool isCopied = CFilePath::CopyFolder(Path("from").c_str(), Path("to").c_str());
    setrlimit(RLIMIT_NOFILE, &usual);
    EXPECT_FALSE(isCopied);
}

TEST_F(FilesTest, WalksFoldersByTheAlphabet) {
    for (const char* name : {"c", "B", "d", "b", "a"})
        Write(name, "");
    CDirectoryWalker walker(folder.c_str());
    EXPECT_TRUE(walker.IsEnd());
    for (int round = 0; round < 2; ++round) {
        std::vector<std::string> names;
        for (walker.First(); !walker.IsEnd(); walker.Next())
            names.push_back(walker.GetValue());
        EXPECT_EQ(names, (std::vector<std::string>{".", "..", "a", "B", "b", "c", "d"}));
        EXPECT_EQ(walker.GetValue(), nullptr);
    }
    CDirectoryWalker missing(Path("missing").c_str());
    missing.First();
    EXPECT_TRUE(missing.IsEnd());
}

TEST(CodeModule, KnowsFileAndAddressOfCode) {
    const std::string program = fs::read_symlink("/proc/self/exe");
    const CCodeModule own = CCodeModule::GetModuleOf();
    EXPECT_EQ(own.GetPath(), program);
    EXPECT_EQ(own.GetFileName(), fs::path(program).filename());
    EXPECT_NE(own.GetBaseAddress(), nullptr);
    EXPECT_EQ(CCodeModule::GetMainExecutable().GetPath(), program);

    const CCodeModule library = CCodeModule::GetModuleOf(reinterpret_cast<const void*>(&std::fclose));
    EXPECT_EQ(library.GetPath()[0], '/');
    EXPECT_NE(library.GetPath(), program);
    const int local = 0;
    EXPECT_EQ(CCodeModule(&local).GetPath(), program);
    EXPECT_EQ(CCodeModule(&local).GetBaseAddress(), &local);
}

TEST_F(FilesTest, LoadsBundles) {
    // Any library will do for the bundle's own.
    const CCodeModule library = CCodeModule::GetModuleOf(reinterpret_cast<const void*>(&std::fclose));
    fs::create_directories(Path("Some.bundle/Contents/MacOS"));
    fs::create_symlink(library.GetPath(), Path("Some.bundle/Contents/MacOS/Some"));

    const auto bundle = CModuleLoader::LoadBundle(Path("Some.bundle/").c_str());
    ASSERT_TRUE(bundle);
    EXPECT_EQ(CModuleLoader::LoadBundle(library.GetPath()), bundle);
    EXPECT_TRUE(CModuleLoader::GetBundleFunction(bundle, "fclose"));
    EXPECT_FALSE(CModuleLoader::GetBundleFunction(bundle, "no such function"));
    char* message = nullptr;
    CModuleLoader::GetLastError(&message);
    ASSERT_TRUE(message);
    EXPECT_NE(Take(message), "");
    CModuleLoader::GetLastError(&message);
    EXPECT_EQ(message, nullptr);
    CModuleLoader::ReleaseBundle(bundle);
    CModuleLoader::ReleaseBundle(bundle);

    Write("Some.txt", "no code");
    for (const char* name : {"Missing.bundle", "Some.txt", "Some.bundle/Contents"})
        EXPECT_FALSE(CModuleLoader::LoadBundle(Path(name).c_str())) << name;
    EXPECT_FALSE(CModuleLoader::LoadBundle(nullptr));
    EXPECT_FALSE(CModuleLoader::LoadBundle(""));
    CModuleLoader::ReleaseBundle(nullptr);
}

TEST_F(FilesTest, TemporaryFilesAreNewAndPrivate) {
    const char* previous = std::getenv("TMPDIR");
    const std::string restored = previous ? previous : "";
    setenv("TMPDIR", folder.c_str(), 1);
    const std::string first = Take(GetTemporaryFilePath("Export")), second = Take(GetTemporaryFilePath("Export"));
    EXPECT_NE(first, second);
    EXPECT_EQ(first.rfind(Path("Export"), 0), 0u);
    EXPECT_EQ(fs::status(first).permissions(), fs::perms::owner_read | fs::perms::owner_write);
    EXPECT_EQ(GetTemporaryFilePath("no/such/folder/"), nullptr);
    previous ? setenv("TMPDIR", restored.c_str(), 1) : unsetenv("TMPDIR");
}
