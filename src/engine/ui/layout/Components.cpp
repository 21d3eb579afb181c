/*
 * Lists the widgets and layout components that layouts can name, together with the fields of the
 * basic ones. The DESCRIBE lines name the fields and properties of a type and the base it builds
 * on; the TEMPLATE_COMPONENT lines name the components themselves. A new component needs its line
 * here as well as its description, here or beside its own code as with Slider and Toggle.
 */
#include "engine/ui/layout/Components.h"
#include "engine/Template.h"
#include "engine/ui/ClipPlayer.h"
#include "engine/ui/Image.h"
#include "engine/ui/Line.h"
#include "engine/ui/Mask.h"
#include "engine/ui/controls/Button.h"
#include "engine/ui/controls/Dropdown.h"
#include "engine/ui/controls/InputField.h"
#include "engine/ui/controls/ScrollView.h"
#include "engine/ui/controls/Slider.h"
#include "engine/ui/controls/Toggle.h"
#include "engine/ui/layout/LayoutGroups.h"
#include "engine/ui/text/Text.h"

// The values are written out by hand, so one that is added to an enum has to be added here too.
DESCRIBE_ENUM(TextAlign, Left, Center, Right);
DESCRIBE_ENUM(TextVerticalAlign, Top, Middle, Bottom);
DESCRIBE_ENUM(TextOverflow, Overflow, Ellipsis);
DESCRIBE_ENUM(ImageKind, Simple, Sliced, Filled);
DESCRIBE_ENUM(FillMethod, Horizontal, Vertical, Radial);

DESCRIBE(Canvas, BASE(Component), FIELD(referenceSize), FIELD(match), FIELD(inWorld), FIELD(order));
DESCRIBE(CanvasGroup, BASE(Component), FIELD(alpha), FIELD(interactable), FIELD(blocksTouches), FIELD(ignoresParents));
DESCRIBE(RectMask, BASE(Component), FIELD(padding));
// A base for Image, Text and Line, which share color and takesTouches through it. It has no line
// of its own among the components below.
DESCRIBE(Graphic, BASE(Component), PROPERTY("color", color, SetColor), FIELD(takesTouches));
DESCRIBE(Image, BASE(Graphic), FIELD(sprite), FIELD(kind), FIELD(keepsAspect), FIELD(fillMethod), FIELD(fillStart), FIELD(fillSpan),
         PROPERTY("fillAmount", fillAmount, SetFillAmount), FIELD(corner), FIELD(cutCorners), FIELD(border),
         FIELD(borderColor), FIELD(shadow), FIELD(shadowColor), FIELD(greyed), FIELD(covers), FIELD(crop), FIELD(topTint),
         FIELD(bottomTint));
DESCRIBE(Text, BASE(Graphic), PROPERTY("text", text, SetText), FIELD(fontSize), FIELD(smallestSize), FIELD(bold), FIELD(wraps),
         FIELD(richText), FIELD(lineSpacing), FIELD(letterSpacing), FIELD(align), FIELD(verticalAlign), FIELD(overflow), FIELD(outline),
         FIELD(capitals));
DESCRIBE(Line, BASE(Graphic), PROPERTY("width", width, SetWidth));

TEMPLATE_COMPONENT(Canvas);
TEMPLATE_COMPONENT(CanvasGroup);
TEMPLATE_COMPONENT(RectMask);
TEMPLATE_COMPONENT(Image);
TEMPLATE_COMPONENT(Text);
TEMPLATE_COMPONENT(Line);
TEMPLATE_COMPONENT(Button);
TEMPLATE_COMPONENT(Toggle);
TEMPLATE_COMPONENT(ToggleGroup);
TEMPLATE_COMPONENT(Slider);
TEMPLATE_COMPONENT(Dropdown);
TEMPLATE_COMPONENT(InputField);
TEMPLATE_COMPONENT(ScrollView);
TEMPLATE_COMPONENT(HorizontalLayout);
TEMPLATE_COMPONENT(VerticalLayout);
TEMPLATE_COMPONENT(GridLayout);
TEMPLATE_COMPONENT(LayoutElement);
TEMPLATE_COMPONENT(SizeFitter);
TEMPLATE_COMPONENT(ClipPlayer);

// A linker takes an object file out of a static library only if something in it is needed. Calling
// this empty function is enough to bring in this file with all its lists.
void LinkWidgets() {}
