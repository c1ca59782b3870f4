#include "module/ui/designs/design_data.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"

void AddCompanyFields(TDesignRow& values, int branch)
{
    const TSessionState& state = NeededSession().State();
    const CachedRows card(Database().run("Select S.*, I.ADI From TBLSUBELER S Left Join TBLISLETMELER I On "
                                         "I.ISLETME_KODU = S.ISLETME_KODU Where S.SUBE_KODU = $1",
        {std::to_string(branch)}));
    static constexpr std::pair<const char*, const char*> columns[] = {{"Firma.Sube", "UNVAN"}, {"Firma.Adres", "ADRES"},
        {"Firma.Ilce", "ILCE"}, {"Firma.Il", "SEHIRKODU"}, {"Firma.VergiDairesi", "VDAIRE"}, {"Firma.VKN", "VNO"},
        {"Firma.TCKN", "TCNO"}, {"Firma.EPosta", "EMAIL"}, {"Firma.Web", "WEBADRESI"}};
    for (const auto& [field, column] : columns)
        values.push_back({field, card.Text(column)});
    values.insert(values.end(),
        {{"Firma.Unvan", card.IsNull("ADI") ? state.SirketAdi : card.Text("ADI")}, {"Kullanici", state.KorvanUserName},
            {"BasimZamani", QDateTime::currentDateTime()}, {"ParaBirimi", state.TamParaBr}});
}
