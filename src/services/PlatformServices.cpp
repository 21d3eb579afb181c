#include "services/PlatformServices.h"
#include "core/Service.h"
#include "engine/Resources.h"

Services& PlatformServices::Get()
{
    PlatformServices& self = Service<PlatformServices>();
    if (!self.m_services)
        self.m_services = std::make_shared<Services>(MakeLocalServices(GetFolders().data / "platform", self.m_answers));
    return *self.m_services;
}

LocalAnswers& PlatformServices::answers()
{
    return *Service<PlatformServices>().m_answers;
}
