/*
 * Lets the user build restrictions on a few document fields and shows the SQL text that results.
 * The constructor describes the fields, sets two filters to start with and attaches a lookup. The
 * button then joins the conditions and the sort order into one line.
 */
#include "module/core/messages/catalogue.h"
#include "module/core/sql/dialect.h"
#include "module/ui/controls/restriction_frame.h"
#include "module/ui/gallery/gallery.h"
#include "platform/ui/controls/button.h"

namespace {
class TKisitTS : public TGallerySheet {
public:
    TKisitTS(TComponent* owner, const char* name) : TGallerySheet(owner, name)
    {
        std::vector<TKisitField> fields;
        // Only the first entry names std::tuple; it fixes the element type, so the others can be
        // plain braces.
        for (const auto& [field, title, type] : {std::tuple{"FATIRS_NO", 1580, ftString}, {"TARIH", 503, ftDate},
                 {"CARI_KODU", 1121, ftString}, {"GENELTOPLAM", 824, ftFloat}, {"ODEMEGUNU", 924, ftInteger}})
            fields.push_back({field, GetModuleMessageText(title, 1), type});
        // The fields are activated first, because the filters below refer to them by name. The
        // filter values are written as a user types them: 1.000,00 is one thousand.
        vKisit->Activate(fields, "FATANA");
        vKisit->AddFilter("TARIH", otBetween, "01.01.2026", "31.03.2026");
        vKisit->AddFilter("GENELTOPLAM", otGreater, "1.000,00");
        vKisit->OnNeedGuide = Method(this, &TKisitTS::NeedGuide);
    }
    Ctl<TViewKisit> vKisit{this, "vKisit", {.align = alClient}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TButton> SQLBtn{AltPnl, "SQLBtn", {.msg = -9338, .click = ON(SQLBtnClick)}};
private:
    void SQLBtnClick(TComponent*)
    {
        // Without a sort order the ORDER BY words are left out as well.
        const QString order = vKisit->OrderTxt();
        Tell(vKisit->SQLTxt() + (order.isEmpty() ? QString() : "  ORDER BY " + order));
    }
    // Only CARI_KODU has a lookup. For other fields, or when no row is chosen, value keeps what it
    // held.
    void NeedGuide(TComponent*, const QString& field, const QString&, TFieldType, QString& value)
    {
        if (field != "CARI_KODU")
            return;
        if (const auto row = ShowTablePicker({"CASABIT", {{"CARI_KOD", "#-9104"}, {"CARI_ISIM", "#-9105"}}}))
            value = row->Key();
    }
};
const TGalleryPage restriction(60, "KisitTS", -1224, NewSheet<TKisitTS>);
}
