/*
 * Loads the build's origin from a JSON resource; Load finds the text and Read parses it.
 */
#include "foundation/spare/CloudBuildManifest.h"
#include "engine/PlainJson.h"
#include "engine/Resources.h"

// FromPlainJson goes by this description, so a new member needs its FIELD here too.
DESCRIBE(CloudBuildManifest, FIELD(scmCommitId), FIELD(scmBranch), FIELD(buildNumber), FIELD(buildStartTime), FIELD(projectId),
         FIELD(bundleId), FIELD(engineVersion), FIELD(xcodeVersion), FIELD(cloudBuildTargetName));

std::optional<CloudBuildManifest> CloudBuildManifest::Load()
{
    const std::optional<std::string> file = ReadResource("BuildManifest", {".json"});
    return file ? Read(*file) : std::nullopt;
}

std::optional<CloudBuildManifest> CloudBuildManifest::Read(std::string_view json)
{
    // Filled locally, so a half-read manifest never reaches the caller.
    CloudBuildManifest manifest;
    if (!FromPlainJson(json, manifest))
        return {};
    return manifest;
}
