/*
 * Offers the users of an engine in a picker and turns the chosen rows back into users. A row
 * carries only texts, so the answer is looked up by its KULLANICI_ISIM in the same engine that
 * filled the rows. Without users no window opens and the answer is nothing.
 */
#include "module/ui/controls/user_picker.h"
#include "module/ui/controls/table_picker.h"

// A row is known by its first column. The picker needs rows: a company without users has nobody to choose.
std::optional<TKullanP> ShowLookupUser(bool ownBranch)
{
    TKullanPEngine users({.everyBranch = !ownBranch});
    std::ranges::stable_sort(users.List, {}, [](const auto& user) { return user->SSOUSERID; });
    TPickerRequest request{.columns = {{"SSOUSERID", "#-20001"}, {"KULLANICI_ISIM", "#-580"}, {"ISIM_SOYAD", "#-9442"}},
        .caption = "#-20002"};
    for (const auto& user : users.List)
        request.rows.push_back({QString::number(user->SSOUSERID), user->KULLANICI_ISIM, user->ISIM_SOYAD});
    const auto chosen = users.List.empty() ? std::nullopt : ShowTablePicker(request);
    return chosen ? std::optional(*users.FindUserByKorvanUserName((*chosen)["KULLANICI_ISIM"])) : std::nullopt;
}

std::optional<std::vector<TKullanP>> ShowLookupUsers(const QSet<int>& tickedNumbers, bool ownBranch)
{
    TKullanPEngine users({.everyBranch = !ownBranch});
    TPickerRequest request{.columns = {{"KulNo", "#-531"}, {"KulAd", "#-580"}, {"AdSoyad", "#4850"}},
        .caption = "#-9106",
        .noneAllowed = !tickedNumbers.isEmpty()};
    QStringList ticked;
    for (const auto& user : users.List) {
        request.rows.push_back({QString::number(user->KULLANICI_NO), user->KULLANICI_ISIM, user->ISIM_SOYAD});
        // Ticks come as SSOUSERID, but rows are known by KULLANICI_NO: with 7 in tickedNumbers, a
        // user with SSOUSERID 7 and KULLANICI_NO 12 is ticked as "12". A user whose SSOUSERID is 0
        // is not ticked beforehand.
        if (user->SSOUSERID && tickedNumbers.contains(user->SSOUSERID))
            ticked += request.rows.back().first();
    }
    const auto chosen = users.List.empty() ? std::nullopt : ShowMultiPicker(request, ticked);
    if (!chosen)
        return {};
    // May stay empty, which is not the same as nothing: the user took away the ticks.
    std::vector<TKullanP> answer;
    for (const TPickedRow& row : *chosen)
        answer.push_back(*users.FindUserByKorvanUserName(row["KulAd"]));
    return answer;
}
