#pragma once

#include <clocale>
#include <cstdlib>
#include <filesystem>
#include <string>

/// Gives the process a locale with a decimal comma while it lives, as a host may do. Where none is installed it is
/// compiled into a temporary folder, which needs the package "locales".
class CCommaLocale {
public:
    CCommaLocale() {
        if (Set())
            return;
        std::string pattern = (std::filesystem::temp_directory_path() / "locales-XXXXXX").string();
        if (!mkdtemp(pattern.data()))
            return;
        m_folder = pattern;
        const std::string compile = "localedef --no-archive -i de_DE -f UTF-8 '" + m_folder + "/de_DE.UTF-8' >/dev/null 2>&1";
        if (std::system(compile.c_str()) != 0)
            return;
        setenv("LOCPATH", m_folder.c_str(), 1);
        Set();
    }
    ~CCommaLocale() {
        std::setlocale(LC_ALL, m_previous.c_str());
        if (m_folder.empty())
            return;
        unsetenv("LOCPATH");
        std::filesystem::remove_all(m_folder);
    }

    CCommaLocale(const CCommaLocale&) = delete;
    CCommaLocale& operator=(const CCommaLocale&) = delete;

    bool IsSet() const { return *std::localeconv()->decimal_point == ','; }

private:
    static bool Set() { return std::setlocale(LC_ALL, "de_DE.UTF-8") || std::setlocale(LC_ALL, "fr_FR.UTF-8"); }

    std::string m_previous = std::setlocale(LC_ALL, nullptr);
    std::string m_folder;
};
