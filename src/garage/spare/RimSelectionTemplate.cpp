/*
 * Registers the component and its OnToggle handler with the engine through macros.
 */
#include "garage/spare/RimSelectionTemplate.h"
#include "engine/Template.h"
#include "engine/ui/layout/Handlers.h"

DESCRIBE(RimSelectionTemplate, STORED_AS("RimSelectionTemplate"));
TEMPLATE_COMPONENT(RimSelectionTemplate);
HANDLERS(RimSelectionTemplate, HANDLER(OnToggle));
