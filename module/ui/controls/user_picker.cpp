#include "module/ui/controls/user_picker.h"
#include "module/ui/controls/table_picker.h"

static TPickerRequest RequestFor(const TKullanPEngine& users, const char* caption)
{
    TPickerRequest request{.columns = {{"KULLANICI_ISIM", "#-580"}, {"ISIM_SOYAD", "#-9442"}, {"SSOUSERID", "#-20001"}},
        .returnColumns = {"PLACE"},
        .caption = caption};
    for (const auto& user : users.List)
        request.rows.push_back({user->KULLANICI_ISIM, user->ISIM_SOYAD,
            user->SSOUSERID ? QString::number(user->SSOUSERID) : QString(), QString::number(request.rows.size())});
    return request;
}

std::optional<TKullanP> ShowLookupUser(bool ownBranch)
{
    const TKullanPEngine users({.everyBranch = !ownBranch});
    const auto chosen = users.List.empty() ? std::nullopt : ShowTablePicker(RequestFor(users, "#-20002"));
    return chosen ? std::optional(*users.List[(*chosen)["PLACE"].toUInt()]) : std::nullopt;
}

std::optional<std::vector<TKullanP>> ShowLookupUsers(const QSet<int>& tickedNumbers, bool ownBranch)
{
    const TKullanPEngine users({.everyBranch = !ownBranch});
    QStringList ticked;
    for (const auto& user : users.List)
        if (user->SSOUSERID && tickedNumbers.contains(user->SSOUSERID))
            ticked += user->KULLANICI_ISIM;
    const auto chosen = users.List.empty() ? std::nullopt : ShowMultiPicker(RequestFor(users, "#-9106"), ticked);
    if (!chosen)
        return {};
    std::vector<TKullanP> answer;
    for (const TPickedRow& row : *chosen)
        answer.push_back(*users.List[row["PLACE"].toUInt()]);
    return answer;
}
