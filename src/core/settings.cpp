#include "core/settings.h"
#include "engine/system/plain_text.h"
#include "engine/system/resources.h"

void detail::ReadSettings(std::string_view name, Described to) {
    const std::string path = "qv/" + std::string(name) + ".res";
    const auto text = Resources::Read(path);
    if (!text) return LogBook::Error(path + " is missing");
    if (auto done = ReadText(*text, to); !done) LogBook::Error(path + ": " + done.error());
}

void QvProjectVersionSettings::Describe(Members& m) {
    m("buildServerEndpoint", BuildServerEndpoint)("branchName", BranchName)("revisionId", RevisionId);
    m("majorVersion", MajorVersion)("minorVersion", MinorVersion)("buildVersion", BuildVersion);
    m("buildNumber", BuildNumber)("serverProjectName", ServerProjectName)("tag", Tag);
}
std::string QvProjectVersionSettings::ProductionVersion() const {
    return MajorVersion + "." + MinorVersion + "." + BuildVersion;
}
std::string QvProjectVersionSettings::CurrentVersion() const {
    std::string tag = Tag;
    for (char& c : tag)
        if (c >= 'A' && c <= 'Z') c = static_cast<char>(c - 'A' + 'a');
    return ProductionVersion() + "." + std::to_string(BuildNumber) + "." + RevisionId.substr(0, 7) + "." + tag;
}
std::int64_t QvProjectVersionSettings::VersionToLong(std::string_view version) {
    const auto parts = Split(version, '.');
    if (parts.size() < 3) return -1;
    const auto major = ReadInt(parts[0]), minor = ReadInt(parts[1]), build = ReadInt(parts[2]);
    return major && minor && build ? std::int64_t{10'000'000} * *major + std::int64_t{10'000} * *minor + *build : -1;
}
