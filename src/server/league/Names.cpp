/*
 * Decides which names players may bear and keeps them distinct. LookOf reduces a name to a
 * skeleton, and names are compared by these. MayPlayerBeCalled tests for the mark of computer
 * drivers, while TakeName reserves the look in mpNames and writes the name to mpPlayers.
 * TakeAnyName tries numbered names until TakeName accepts one.
 */
#include "server/league/Names.h"
#include "engine/Utf8.h"
#include "foundation/Texts.h"
#include "multiplayer/Multiplayer.h"
#include "server/league/ComputerDrivers.h"
#include <unicode/translit.h>
#include <unicode/uchar.h>
#include <unicode/uspoof.h>

static constexpr uint32_t marks = U_GC_M_MASK | U_GC_C_MASK, punctuation = U_GC_P_MASK | U_GC_SK_MASK | U_GC_SM_MASK;

// What a reader sees of a name: letters that look alike in any alphabet are one, and capitals, spaces and what is `unseen` make no
// difference.
static std::string LookOf(const std::string& name, uint32_t unseen)
{
    // Built once and shared by later calls.
    static UErrorCode status = U_ZERO_ERROR;
    static const USpoofChecker* const alike = uspoof_open(&status);
    static const icu::Transliterator* const withoutHooks = icu::Transliterator::createInstance("Latin-ASCII", UTRANS_FORWARD, status);
    if (U_FAILURE(status))
        throw std::runtime_error("ICU has no table of letters that look alike");
    icu::UnicodeString skeleton;
    UErrorCode ignored = U_ZERO_ERROR;
    uspoof_getSkeletonUnicodeString(alike, 0, icu::UnicodeString::fromUTF8(name), skeleton, &ignored);
    withoutHooks->transliterate(skeleton);
    std::string look;
    for (int i = 0; i < skeleton.length(); i = skeleton.moveIndex32(i, 1))
        if (const UChar32 letter = skeleton.char32At(i); !u_isUWhiteSpace(letter) && (U_MASK(u_charType(letter)) & unseen) == 0)
            look += AsUtf8(char32_t(u_toupper(letter)));
    std::ranges::replace(look, 'L', 'I');              // a small l is a capital i
    return look;
}

// Nor "CPU Rook", "-cpu- Rook" and "Rook [CPỤ]".
bool MayPlayerBeCalled(const std::string& name)
{
    constexpr std::string_view mark = ComputerDriver::mark, letters = mark.substr(1, 3);
    // Without punctuation the bare letters are barred at the start only; with it, the whole mark
    // is barred anywhere.
    return MultiplayerUtils::IsValidName(name) && !LookOf(name, marks | punctuation).starts_with(letters) &&
           LookOf(name, marks).find(mark) == std::string::npos;
}

bool TakeName(Sql& sql, int64_t account, const std::string& name)
{
    const std::string look = LookOf(name, marks | punctuation);
    // His own look is no obstacle, so he may change just the capitals.
    if (sql.Row("SELECT 1 FROM mpNames WHERE look = ? AND account != ?", look, account))
        return false;
    // REPLACE also drops his former row, as account is unique, and so frees his old name.
    sql.Run("REPLACE INTO mpNames (look, account) VALUES (?, ?)", look, account);
    sql.Run("UPDATE mpPlayers SET name = ? WHERE account = ?", name, account);
    return true;
}

void TakeAnyName(Sql& sql, int64_t account)
{
    constexpr int numbers = 10'000;
    // Account 3 gives 23757 % 10000, so "Racer 3757", then "Racer 13757" if that is taken.
    for (int64_t number = account * 7919 % numbers; !TakeName(sql, account, fmt::format("Racer {:04}", number));)
        number += numbers;
}
