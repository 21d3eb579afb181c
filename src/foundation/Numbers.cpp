/*
 * Writes numbers with thousands groups and a chosen number of decimals. A value first becomes a
 * Decimal, a row of digits with an exponent, so that rounding works on the decimal digits and not
 * on the binary fraction; WriteDecimal then rounds it and lays it out with the separators of a
 * NumberFormat. The short forms with K divide first and go the same way. They read the shared
 * `current` format, which OnLanguageChanged switches for later calls.
 */
#include "foundation/Numbers.h"
#include <charconv>

namespace
{
constexpr NumberFormat english{",", "."}, spanish{".", ","}, russian{" ", ","};
const NumberFormat* current = &english;            // English until the localisation says otherwise
constexpr int floatDigits = 7, doubleDigits = 15;

// The value as decimal digits: 0.digits x 10^exponent.
struct Decimal
{
    std::string digits;
    int exponent = 0;

    // Takes the digits from scientific notation: 1234.5 with 7 digits prints as "1.234500e+03",
    // which gives the digits "1234500" and the exponent 3 + 1 = 4. The sign is dropped here, and
    // WriteDecimal gets it separately.
    Decimal(double value, int significantDigits)
    {
        char text[40];
        std::snprintf(text, sizeof text, "%.*e", significantDigits - 1, std::abs(value));
        const std::string_view all = text;
        const size_t e = all.find('e');
        digits = std::string(1, all[0]) + std::string(all.substr(2, e - 2));
        exponent = std::atoi(text + e + 1) + 1;
        if (digits.find_first_not_of('0') == digits.npos)
            exponent = 0;
    }

    explicit Decimal(std::string_view plain) : digits(plain.substr(plain.starts_with('-')))       // "-12.5"
    {
        // "12.5" gives exponent 2 and digits "125". Without a point the exponent is the whole
        // length, and the erase at the end removes nothing.
        exponent = int(std::min(digits.find('.'), digits.size()));
        digits.erase(size_t(exponent), 1);
    }

    char At(int place) const                       // 0 is the last digit before the point, 1 the first behind it
    {
        // Places beyond the stored digits read as zeros on both sides, so callers may ask for
        // padding and for missing decimals alike.
        const int index = exponent + place - 1;
        return index < 0 || index >= int(digits.size()) ? '0' : digits[size_t(index)];
    }

    void RoundTo(int decimals)                     // halves away from zero
    {
        // How many digits survive. Below 0 the value is less than a tenth of the last place, so it
        // becomes zero; from the full length on there is nothing to cut.
        const int kept = exponent + decimals;
        if (kept < 0 || kept >= int(digits.size()))
        {
            if (kept < 0)
                digits = "0", exponent = 0;
            return;
        }
        const bool up = digits[size_t(kept)] >= '5';
        digits.resize(size_t(kept));
        if (!up)
            return;
        // Carries through the nines: 9.96 to one decimal keeps "99", turns it into "00", then puts
        // a 1 in front and raises the exponent, which makes 10.0.
        int place = kept - 1;
        while (place >= 0 && digits[size_t(place)] == '9')
            digits[size_t(place--)] = '0';
        if (place >= 0)
            ++digits[size_t(place)];
        else
        {
            digits.insert(digits.begin(), '1');
            ++exponent;
        }
    }
};

std::string WriteDecimal(Decimal decimal, bool isNegative, std::string_view decimalPoints, const NumberFormat& format,
                         int minDigits)
{
    // The pattern's first character stands for the point, so ".0#" allows 2 decimals, of which the
    // first is fixed: 12 gives "12.0" and 12.345 gives "12.35".
    const int most = int(std::max<size_t>(decimalPoints.size(), 1)) - 1;
    const size_t lastFixed = decimalPoints.rfind('0');
    const int fixed = lastFixed == decimalPoints.npos ? 0 : int(lastFixed);
    decimal.RoundTo(most);

    std::string text;
    const int whole = std::max(decimal.exponent, minDigits);
    for (int i = whole; i > 0; --i)
    {
        text += decimal.At(1 - i);
        // `i` counts the whole places still to write, this one included; in 1234567 the separator
        // follows the digits at i = 7 and i = 4.
        if (i > 1 && i % 3 == 1)
            text += format.group;
    }
    int decimals = most;
    while (decimals > fixed && decimal.At(decimals) == '0')
        --decimals;
    if (decimals > 0)
        text += format.point;
    for (int i = 1; i <= decimals; ++i)
        text += decimal.At(i);
    // Checked after rounding, so that -0.04 without decimals is written "0" and not "-0".
    const bool isZero = text.find_first_of("123456789") == text.npos;
    return isNegative && !isZero ? "-" + text : text;
}
}

const NumberFormat& SpacingFormatProvider::GetCurrentLocalizedNumberFormat()
{
    return *current;
}

const NumberFormat& SpacingFormatProvider::GetStdNumberFormat()
{
    return russian;
}

const NumberFormat& SpacingFormatProvider::GetNewNumberFormatInfoForLanguage(std::string_view id)
{
    if (id == "EN" || id == "KO" || id == "ZH" || id == "JA")
        return english;
    if (id == "ES" || id == "TR" || id == "DE" || id == "IT")
        return spanish;
    return russian;
}

void SpacingFormatProvider::OnLanguageChanged(std::string_view languageId)
{
    // The formats are constants that last as long as the program, so keeping a pointer is enough.
    // A reference fetched earlier still shows the former language.
    current = &GetNewNumberFormatInfoForLanguage(languageId);
}

std::string FormatNumber(double value, int significantDigits, std::string_view decimalPoints, const NumberFormat& format)
{
    // These have no digits to split, and Decimal relies on finding an 'e' in the printed text.
    if (!std::isfinite(value))
        return std::isnan(value) ? "NaN" : value > 0 ? "Infinity" : "-Infinity";
    return WriteDecimal(Decimal(value, significantDigits), value < 0, decimalPoints, format, 1);
}

std::string FormatDigits(std::string_view number, std::string_view decimalPoints, const NumberFormat& format, int minDigits)
{
    return WriteDecimal(Decimal(number), number.starts_with('-'), decimalPoints, format, minDigits);
}

std::string FormatCash(int value)
{
    return FormatNumber(value, doubleDigits, "", SpacingFormatProvider::GetStdNumberFormat());
}

std::string FormatVIPScores(int value)
{
    return "+" + std::to_string(value);
}

std::string FormatLocalizedNumberWithK(int value)
{
    // Each round cuts off three digits and adds a K: 12345678 becomes 12345, which is then written
    // as 12K, so the whole is "12KK". This division truncates, while the one below 100000 rounds,
    // so 99999 gives "100K".
    if (value >= 100000)
        return FormatLocalizedNumberWithK(value / 1000) + "K";
    const NumberFormat& format = SpacingFormatProvider::GetCurrentLocalizedNumberFormat();
    if (value >= 10000)
        return FormatNumber(value / 1000.0, doubleDigits, "", format) + "K";
    return FormatNumber(value, doubleDigits, "", format);
}

std::string FormatLocalizedNumberWithK(float value, std::string_view decimalPoints)
{
    // Infinity divided by 1000 stays infinity, so without the second test the recursion would not
    // end.
    if (value >= 100000 && std::isfinite(value))
        return FormatLocalizedNumberWithK(value / 1000, decimalPoints) + "K";
    const NumberFormat& format = SpacingFormatProvider::GetCurrentLocalizedNumberFormat();
    if (value >= 10000)
        return FormatNumber(double(value) / 1000, doubleDigits, decimalPoints, format) + "K";
    return FormatNumber(value, floatDigits, decimalPoints, format);
}
