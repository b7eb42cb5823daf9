#pragma once

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <string>

/// Gives the process a locale with a decimal comma while it lives, as a host may do. Where none is installed, one is
/// compiled into a temporary folder for the rest of the run, which needs the package "locales".
class CCommaLocale {
public:
    CCommaLocale() {
        if (Set())
            return;
        static const SCompiledLocale compiled;
        setenv("LOCPATH", compiled.folder.c_str(), 1);
        Set();
        unsetenv("LOCPATH");
    }
    ~CCommaLocale() { std::setlocale(LC_ALL, m_previous.c_str()); }

    CCommaLocale(const CCommaLocale&) = delete;
    CCommaLocale& operator=(const CCommaLocale&) = delete;

    bool IsSet() const { return *std::localeconv()->decimal_point == ','; }

private:
    struct SCompiledLocale {
        SCompiledLocale() {
            if (!mkdtemp(folder.data()))
                return;
            const std::string command = "localedef --no-archive -i de_DE -f UTF-8 '" + folder + "/de_DE.UTF-8' >/dev/null 2>&1";
            if (std::system(command.c_str()) != 0)
                std::filesystem::remove_all(folder);
        }
        ~SCompiledLocale() { std::filesystem::remove_all(folder); }

        std::string folder = (std::filesystem::temp_directory_path() / "locales-XXXXXX").string();
    };

    static bool Set() { return std::setlocale(LC_ALL, "de_DE.UTF-8") || std::setlocale(LC_ALL, "fr_FR.UTF-8"); }

    std::string m_previous = std::setlocale(LC_ALL, nullptr);
};
