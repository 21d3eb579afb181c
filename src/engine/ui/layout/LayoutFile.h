#pragma once
// Screens are JSON files in content/Layouts/<subsystem>. A widget is an object with a name, a place, its components and its children:
//
//     {"name": "next", "style": "button", "anchor": "bottom right", "position": [-48, 48], "size": [320, 88],
//      "Button": {"onClick": "StartRace"}, "label/Text": {"text": "Next"}, "children": []}
//
//   anchor    words of: left center right wide, top middle bottom tall; fill is wide and tall. [x, y] or [x, y, x, y] too
//   position  from the anchor to the same corner, edge or middle of the widget; to its pivot, if that is set
//   pivot     follows the anchor unless set; that of a control is its middle, since it shrinks a little when pressed
//   size      along the sides that are not stretched
//   margin    along the stretched ones: a number, or [left, bottom, right, top]
//   style     one or more names from any subsystem's Styles.json; the widget's own values come on top
//   template  another layout that this widget starts from, e.g. "Layouts/flow/CarCard"
//   label/..  means the child "label", for one that came with the style
//   active, tag, layer; "transform": {position, rotation, scale} instead of a place, for objects of the world
//
// Everything else names a component with its fields. A colour is "#rrggbbaa" or a name from the styles' list.
// Mistakes are logged with file and widget, and the rest of the screen still works.
//
// A class of the game can be named when it stands in a TEMPLATE_COMPONENT (engine/Template.h).
#include "engine/Object.h"

// For LoadResource<SceneObject>("Layouts/.."). Null, and logged, when it is no JSON.
std::shared_ptr<const SceneObject> ReadLayout(std::string_view json, std::string_view path);

std::shared_ptr<const SceneObject> FindLayout(std::string_view name);    // in whichever subsystem's folder; null when none has it

SceneObject& NewWidget(std::string_view style, SceneObject& parent, std::string name = {});   // as Styles.json has it
bool HasStyle(std::string_view name);
Color StyleColor(const std::string& name);                               // from the styles' list; white, and logged, when unknown
