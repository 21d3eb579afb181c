/*
 * Makes the services on the first call of Get and returns the same ones from then on.
 */
#include "services/PlatformServices.h"
#include "core/Service.h"

Services& PlatformServices::Get()
{
    PlatformServices& self = Service<PlatformServices>();
    // The folder is read only here; a later change has no effect.
    if (!self.m_services)
        self.m_services = std::make_shared<Services>(MakeLocalServices(self.folder, self.m_answers));
    return *self.m_services;
}

LocalAnswers& PlatformServices::answers()
{
    return *Service<PlatformServices>().m_answers;
}
