#pragma once
// Where a build comes from. A build service may write it to content/BuildManifest.json; a build made by hand has none.
#include <optional>
#include <string>
#include <string_view>

struct CloudBuildManifest
{
    std::string scmCommitId, scmBranch, buildNumber, buildStartTime;
    std::string projectId, bundleId, engineVersion, xcodeVersion, cloudBuildTargetName;

    static std::optional<CloudBuildManifest> Load();                       // nothing without the file
    static std::optional<CloudBuildManifest> Read(std::string_view json);  // nothing when it is damaged
};
