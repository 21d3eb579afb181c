#pragma once
#include <string>

std::string ClipboardText();                 // UTF-8, empty when there is none
void SetClipboardText(const std::string& text);
