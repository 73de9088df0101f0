// Settings that are fixed when the game is built. Each class reads its file "qv/NAME.res" on first use, where NAME is
// `kName`. For example:
//     QvVersion::Get().ProductionVersion()
#pragma once
#include "core/record.h"

namespace detail {
void ReadSettings(std::string_view name, Described to);
}

template <class T>
struct QvEditorSettings {
    static const T& Instance() {
        static const T settings = [] {
            T t;
            detail::ReadSettings(T::kName, detail::Described(t));
            return t;
        }();
        return settings;
    }
};

struct QvProjectVersionSettings : QvEditorSettings<QvProjectVersionSettings> {
    static constexpr std::string_view kName = "versions.settings";
    std::string BuildServerEndpoint, BranchName, ServerProjectName, Tag, RevisionId = "0";
    std::string MajorVersion = "1", MinorVersion = "0", BuildVersion = "0";
    int BuildNumber = 0;
    void Describe(Members& m);

    std::string CurrentVersion() const;                           // For example "1.0.3.17.4f2a8be.beta".
    std::string ProductionVersion() const;                        // For example "1.0.3".
    static std::int64_t VersionToLong(std::string_view version);  // A number for comparing versions. -1 if invalid.
};
struct QvVersion {
    static const QvProjectVersionSettings& Get() { return QvProjectVersionSettings::Instance(); }
};

struct JxLocalizationSettings : QvEditorSettings<JxLocalizationSettings> {
    static constexpr std::string_view kName = "localization.settings";
    std::vector<std::string> SupportedLanguages;
    void Describe(Members& m) { m("supportedLanguages", SupportedLanguages); }
};
