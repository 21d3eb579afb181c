/*
 * Reads the facts of a build from a JSON resource: Load finds the text and Read parses it, and a
 * missing resource or a text that FromJson refuses gives an empty optional.
 */
#include "foundation/CloudBuildManifest.h"
#include "engine/Json.h"
#include "engine/Resources.h"

DESCRIBE(CloudBuildManifest, FIELD(scmCommitId), FIELD(scmBranch), FIELD(buildNumber), FIELD(buildStartTime), FIELD(projectId),
         FIELD(bundleId), FIELD(engineVersion), FIELD(xcodeVersion), FIELD(cloudBuildTargetName));

std::optional<CloudBuildManifest> CloudBuildManifest::Load()
{
    const std::optional<std::string> file = ReadResource("BuildManifest", {".json"});
    return file ? Read(*file) : std::nullopt;
}

std::optional<CloudBuildManifest> CloudBuildManifest::Read(std::string_view json)
{
    CloudBuildManifest manifest;
    if (!FromJson(json, manifest))
        return {};
    return manifest;
}
