#pragma once
// Textures, materials and meshes from files, by their path without extension.
//
// A texture is a .png or .jpg. How it is read may stand in <path>.texture.json: {"wrap": "Repeat", "filter": "Point",
// "mipmaps": false}. A material is a small JSON:
//
//     {
//         "shader": "Lit", "queue": "Geometry", "tags": ["Car"], "keywords": ["GLOSSY"],
//         "textures": {"_MainTex": "Textures/Road"},
//         "colors": {"_Color": {"r": 1, "g": 0.9, "b": 0.8, "a": 1}}, "floats": {"_Gloss": 0.5}, "vectors": {}
//     }
//
// A mesh is a .mesh, written with EncodeMesh.
#include "engine/Resources.h"
#include "engine/render/Material.h"
#include "engine/render/Mesh.h"

std::string EncodeMesh(const Mesh& mesh);
std::shared_ptr<Mesh> DecodeMesh(std::string_view file);     // null when damaged
