#pragma once
// Numbers as the player reads them, with the separators of the interface language.
#include <string>
#include <string_view>

struct NumberFormat
{
    std::string_view group, point;                 // between thousands, and before decimals
};

class SpacingFormatProvider
{
public:
    static const NumberFormat& GetCurrentLocalizedNumberFormat();
    static const NumberFormat& GetStdNumberFormat();                 // the same in every language
    static const NumberFormat& GetNewNumberFormatInfoForLanguage(std::string_view languageId);
    static void OnLanguageChanged(std::string_view languageId);      // the localisation calls it
};

std::string FormatCash(int value);                 // 1 234 567, whatever the language
inline std::string FormatExp(int value) { return FormatCash(value); }
std::string FormatVIPScores(int value);            // +1234

// Short forms: 9,999, then 10K, 150K, 12KK. Negative numbers are written in full.
std::string FormatLocalizedNumberWithK(int value);
std::string FormatLocalizedNumberWithK(float value, std::string_view decimalPoints);   // "" or a suffix like ".0" or ".##"

// Rounds halves away from zero on the value's decimal digits: 7 count in a float, 15 in a double.
std::string FormatNumber(double value, int significantDigits, std::string_view decimalPoints, const NumberFormat& format);

// The same for a number that is written out already, "-12.5", however long. Zeros fill it up to `minDigits` before the point.
std::string FormatDigits(std::string_view number, std::string_view decimalPoints, const NumberFormat& format, int minDigits);
