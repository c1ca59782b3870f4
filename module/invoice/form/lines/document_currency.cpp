// Rates of another day for the lines of the document.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/lines/line_list.h"

// Lines of a document that is being typed are stored at once. Those of a saved one wait for the totals, as every
// correction does.
void TGnlFatFrm::UpdateExchangeRates()
{
    TGnlKalemler& lines = GnlFat->FGnlKalemler;
    const std::optional<QDateTime> day = ParseDate(DovBTar->Text());
    if (!day)
        return;
    if (!GnlFat->IsYeni() && !lines.KalemAdedi())
        GnlFat->KalemleriGetir(false);
    if (std::ranges::none_of(lines.KlmList(), [](const TGnlKalemPtr& line) { return line->STra_DOVTIP != 0; })
        || ShowMessageDialog(Msg(2061, "Update the prices in foreign currency"), mkYesNo) != mrYes)
        return;
    GnlFat->Ust.DovBazTar = *day;
    for (int i = 0; i < lines.KalemAdedi(); i++) {
        TGnlKalem line = *lines.GetKalem(i);
        if (!line.STra_DOVTIP)
            continue;
        const double rate = RateOn(*day, line.STra_DOVTIP);
        line.STra_BF = line.Yed_Bf = GnlFat->FiyatYuvarla(line.STra_DOVFIAT * rate);
        if (line.Kul_Mik != 0 && IsGumusTevkifatDovizliOzelFiyat())
            line.Stra_OTVFiyat = line.KalemDetay.DovOtvFiyat * rate;
        if (!KalemQ->Active()) {  // the lines page was not opened yet
            *lines.GetKalem(i) = line;
            continue;
        }
        KalemGetir(i, false);  // its row is edited
        lines.KalemEkleDuzelt(line, nullptr, false);
    }
    if (KalemQ->Active())
        StartNewLine();
    MarkCorrected();
}
