#pragma once
// The store, the advert network and the others around the game, here the engine's stand-ins.
#include "engine/Object.h"
#include "engine/Resources.h"
#include "engine/device/LocalServices.h"

class PlatformServices : public Component
{
public:
    std::filesystem::path folder = GetFolders().data / "platform";     // their memory; set it before they are first asked

    static Services& Get();
    static LocalAnswers& answers();

private:
    std::shared_ptr<LocalAnswers> m_answers = std::make_shared<LocalAnswers>();
    std::shared_ptr<Services> m_services;              // made when first needed
};
