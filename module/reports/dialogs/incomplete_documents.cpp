#include "module/reports/dialogs/incomplete_documents.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/module_settings.h"
#include "module/stock/dialogs/list_window.h"
#include "platform/ui/controls/container.h"

namespace {
using TListRows = std::vector<QStringList>;
enum TListColumn : uint8_t { lcNumber = 1, lcCustomer = 3, lcBranch = 7 };

TListRows ReadListRows(const QString& statement)  // begins with date, number and type
{
    TListRows rows;
    TXQuery q;
    for (q.RecSQL(statement); !q.Eof(); q.Next()) {
        const int type = q.Fields(2).AsInteger();
        rows.push_back({DateText(q.Fields(0).AsDateTime()), q.Fields(1).AsString(),
            type >= 1 && type <= 6 ? InvoiceText(537 + type) : QString()});
        for (int i = 3; i < q.FieldCount(); i++)
            rows.back() += q.Fields(i).AsString();
    }
    return rows;
}

// Today's may still be in somebody's hands: only a setting offers them.
TListRows IncompleteRows(TAltFat kind)
{
    const QDateTime before = InvoiceSetting("TAMAMLANMAMISBELGE") ? Today().addDays(1) : GetWorkDate();
    const char* mark = IsTransfer(kind) ? " and coalesce(f.yedek, '') <> 'X'"
        : IsSlip(kind)                  ? " and f.yedek = 'X'"
                                        : "";
    return ReadListRows(
        Sql("select f.tarih, f.fatirs_no, f.tipi, f.cari_kodu, c.cari_isim from %1 f"
            " left join casabit c on c.cari_kod = f.cari_kodu where %2 and f.ftirsip = %3%4"
            " and f.update_kodu = 'Y' and coalesce(f.tipi, 0) <> %5 and f.kayittarihi < %6 order by f.tarih",
            SqlPiece{AltFatUstTablo[kind]}, OwnHeaders("f"), AltFatKod[kind], SqlPiece{mark}, IsOrder(kind) ? 1 : -1,
            before));
}

TListRows InvalidRows(TAltFat kind)
{
    return ReadListRows(
        Sql("select f.tarih, f.fatirs_no, f.tipi, f.cari_kodu, c.cari_isim, g.duzeltmeyapankul, g.duzeltmetarihi,"
            " f.sube_kodu from tblgecersizbelge g join tblfatuirs f using (ftirsip, fatirs_no, cari_kodu)"
            " left join tblcasabit c on c.cari_kod = f.cari_kodu"
            " where g.ftirsip = %1 and f.sube_kodu in (select sube_kodu from raporsubeler) order by f.tarih",
            AltFatKod[kind]));
}

class TFaturaOnayRehFrm : public TStockListForm {
public:
    TFaturaOnayRehFrm(TComponent*, TAltFat kind, const TListRows& incomplete, const TListRows& invalid);
    TChosenDocument chosen;
private:
    void TamamClick(TComponent*);
    Ctl<TPageControl> PageControl2{this, "PageControl2", {.align = alClient}};
    Ctl<TTabSheet> tbIncomplete{PageControl2, "tbIncomplete", {.msg = 28070}};
    Ctl<TStrGrid> FaturaListesi{tbIncomplete, "FaturaListesi", {.align = alClient, .dblclick = ON(TamamClick)}};
    Ctl<TTabSheet> tbInConsistent{PageControl2, "tbInConsistent", {.msg = 28071}};
    Ctl<TStrGrid> grdInconsistent{tbInConsistent, "grdInconsistent", {.align = alClient, .dblclick = ON(TamamClick)}};
    Ctl<TPanel> AltPnl{this, "AltPnl", {.align = alBottom}};
    Ctl<TKorBitButton> Tamam{AltPnl, "Tamam", {.msg = 27517, .click = ON(TamamClick)}};
    Ctl<TKorBitButton> Iptal{AltPnl, "Iptal", {.msg = -1313}};
};

TFaturaOnayRehFrm::TFaturaOnayRehFrm(TComponent*, TAltFat kind, const TListRows& incomplete, const TListRows& invalid)
    : TStockListForm("FaturaOnayRehFrm", {.tag = IsOrder(kind) ? 2102 : 28072, .width = 920, .height = 420})
{
    for (TStrGrid* list : {&*FaturaListesi, &*grdInconsistent}) {
        SetUpList(*list);
        for (const auto& [title, width] : {std::pair{503, 85}, {1580, 135}, {1116, 70}, {943, 100}, {1122, 200}})
            list->AddColumn(InvoiceText(title), width);
    }
    for (const int title : {28073, 28074, 1111})
        grdInconsistent->AddColumn(InvoiceText(title), 95);
    ShowRows(*FaturaListesi, incomplete);
    ShowRows(*grdInconsistent, invalid);
    tbIncomplete->SetTabVisible(!incomplete.empty());
    tbInConsistent->SetTabVisible(!invalid.empty());
    PageControl2->SetActivePage(invalid.empty() ? &*tbIncomplete : &*tbInConsistent);
    SetUpButtons(*Tamam, Iptal);
    Tamam->ModalResult = mrNone;
}

void TFaturaOnayRehFrm::TamamClick(TComponent*)
{
    const bool invalid = PageControl2->ActivePage() == tbInConsistent;
    const TStrGrid& list = invalid ? *grdInconsistent : *FaturaListesi;
    if (invalid && list.Cells(lcBranch, list.Row()).toInt() != NeededSession().Branch())
        RaiseWarning("Şubeden girilen belgeleri, ilgili şubeden takip edebilirsiniz! ");
    chosen = {list.Cells(lcNumber, list.Row()), list.Cells(lcCustomer, list.Row())};
    ModalResult = mrOk;
}
}

std::optional<TChosenDocument> ShowFaturaOnayReh(TAltFat kind)
{
    const TListRows incomplete = IncompleteRows(kind), invalid = IsInvoice(kind) ? InvalidRows(kind) : TListRows();
    if (incomplete.empty() && invalid.empty())
        return {};
    const TStockWindow<TFaturaOnayRehFrm> form(TForm::New<TFaturaOnayRehFrm>(nullptr, kind, incomplete, invalid));
    return form->ShowModal() == mrOk ? std::optional(form->chosen) : std::nullopt;
}
