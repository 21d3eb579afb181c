#include "server/league/Names.h"
#include "engine/Utf8.h"
#include "foundation/Texts.h"
#include "multiplayer/Multiplayer.h"
#include "server/league/ComputerDrivers.h"
#include <unicode/uchar.h>
#include <unicode/uspoof.h>

// What a reader sees of a name: letters that look alike in any alphabet are one, and capitals, marks and spaces make no difference.
static std::string LookOf(const std::string& name)
{
    static const USpoofChecker* const checker = []
    {
        UErrorCode status = U_ZERO_ERROR;
        const USpoofChecker* opened = uspoof_open(&status);
        return U_SUCCESS(status) ? opened : throw std::runtime_error("ICU has no table of letters that look alike");
    }();
    std::string skeleton(16 * name.size() + 1, '\0');  // some letters become several
    UErrorCode status = U_ZERO_ERROR;
    skeleton.resize(size_t(std::max(uspoof_getSkeletonUTF8(checker, 0, name.data(), int(name.size()), skeleton.data(), int(skeleton.size()),
                                                           &status), 0)));
    std::string look;
    for (std::string_view left = skeleton; !left.empty();)
    {
        const Utf8Character next = FirstCharacter(left);
        left.remove_prefix(std::max<size_t>(next.bytes, 1));
        if (!u_isUWhiteSpace(UChar32(next.code)) && (U_MASK(u_charType(UChar32(next.code))) & (U_GC_M_MASK | U_GC_C_MASK)) == 0)
            look += AsUtf8(char32_t(u_toupper(UChar32(next.code))));
    }
    std::ranges::replace(look, 'L', 'I');              // a small l is a capital i
    return look;
}

// Nor "CPU Rook", "-cpu- Rook" and "Rook [CPỤ]".
bool MayPlayerBeCalled(const std::string& name)
{
    constexpr std::string_view mark = ComputerDriver::mark, letters = mark.substr(1, 3);
    const std::string look = LookOf(name);
    const size_t begin = std::min(look.find_first_not_of("[]<>{}-_.:;~+*\"\\"), look.size());
    return MultiplayerUtils::IsValidName(name) && !look.substr(begin).starts_with(letters) && look.find(mark) == look.npos;
}

bool TakeName(Sql& sql, int64_t account, const std::string& name)
{
    const std::string look = LookOf(name);
    if (sql.Row("SELECT 1 FROM mpNames WHERE look = ? AND account != ?", look, account))
        return false;
    sql.Run("REPLACE INTO mpNames VALUES (?, ?)", look, account);
    sql.Run("UPDATE mpPlayers SET name = ? WHERE account = ?", name, account);
    return true;
}

void NameAnew(Sql& sql, int64_t account, const std::string& wish)
{
    constexpr int mostNamesakes = 9, numbers = 10'000;
    for (int copy = 1; copy <= mostNamesakes; ++copy)
        if (const std::string name = copy == 1 ? wish : fmt::format("{} {}", wish, copy); MayPlayerBeCalled(name) && TakeName(sql, account, name))
            return;
    for (int64_t number = account * 7919 % numbers; !TakeName(sql, account, fmt::format("Racer {:04}", number));)
        number += numbers;
}

void NameWhoHasNone(Sql& sql)
{
    for (const SqlRow& player : sql.Rows("SELECT account, name FROM mpPlayers WHERE account > 0 AND account NOT IN (SELECT account FROM mpNames)"))
        NameAnew(sql, player.Long(0), player.Text(1));
}
