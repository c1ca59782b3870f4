/*
 * Finds documents that are still marked as being typed (UPDATE_KODU 'Y') and invoices recorded in
 * tblgecersizbelge. ShowFaturaOnayReh reads both as rows of text, shows them on two pages of a
 * modal window and returns the number and customer of the chosen one. Apart from that window,
 * HalfTypedDocuments supplies unfinished documents of several kinds, each with a link, to a source
 * of open work.
 */
#include "module/reports/dialogs/incomplete_documents.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/document_lines.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/module_settings.h"
#include "module/stock/dialogs/list_window.h"
#include "module/ui/framework/open_work.h"
#include "module/ui/links/link_actions.h"
#include "platform/ui/controls/container.h"

namespace {
using TListRows = std::vector<QStringList>;
// Positions within a row, shared by the select lists, the grid columns and TamamClick, so all must
// change together. Both statements give date, number, type, customer and name as 0 to 4;
// InvalidRows alone goes on to the branch at 7.
enum TListColumn : uint8_t { lcNumber = 1, lcCustomer = 3, lcBranch = 7 };

TListRows ReadListRows(const QString& statement)  // begins with date, number and type
{
    TListRows rows;
    TXQuery q;
    for (q.RecSQL(statement); !q.Eof(); q.Next()) {
        const int type = q.Fields(2).AsInteger();
        // Types 1 to 6 take their text from messages 538 to 543, so type 2 shows 539; any other
        // type leaves the cell empty.
        rows.push_back({DateText(q.Fields(0).AsDateTime()), q.Fields(1).AsString(),
            type >= 1 && type <= 6 ? InvoiceText(537 + type) : QString()});
        for (int i = 3; i < q.FieldCount(); i++)
            rows.back() += q.Fields(i).AsString();
    }
    return rows;
}

static const TSpecialParam todaysUnfinishedToo{
    "FATURA", "TAMAMLANMAMISBELGE", 44418, "The list of unfinished documents shows those of today too."};

// Today's may still be in somebody's hands: only a setting offers them.
TListRows IncompleteRows(TAltFat kind)
{
    // The limit itself is excluded. With the setting on, on the 10th it is the 11th, so whatever
    // was recorded during the 10th still fits; otherwise rows must be older than the work date.
    const QDateTime before = todaysUnfinishedToo.IsOn() ? Today().addDays(1) : GetWorkDate();
    // The header's YEDEK tells slips, marked 'X', from transfers. The coalesce keeps transfers
    // where it is null, since a plain comparison with null would drop them.
    const char* mark = IsTransfer(kind) ? " and coalesce(f.yedek, '') <> 'X'"
        : IsSlip(kind)                  ? " and f.yedek = 'X'"
                                        : "";
    // For orders, type 1 is left out. Other kinds compare with -1 instead, which lets types 1 to 6
    // through, and a null type counts as 0 and passes too.
    return ReadListRows(
        Sql("select f.tarih, f.fatirs_no, f.tipi, f.cari_kodu, c.cari_isim from %1 f"
            " left join casabit c on c.cari_kod = f.cari_kodu where %2 and f.ftirsip = %3%4"
            " and f.update_kodu = 'Y' and coalesce(f.tipi, 0) <> %5 and f.kayittarihi < %6 order by f.tarih",
            SqlPiece{AltFatUstTablo[kind]}, OwnHeaders("f"), AltFatKod[kind], SqlPiece{mark}, IsOrder(kind) ? 1 : -1,
            before));
}

TListRows InvalidRows(TAltFat kind)
{
    // An entry without a matching header gives no row. Rows can come from several branches, so the
    // branch is selected last, where lcBranch expects it.
    return ReadListRows(
        Sql("select f.tarih, f.fatirs_no, f.tipi, f.cari_kodu, c.cari_isim, g.duzeltmeyapankul, g.duzeltmetarihi,"
            " f.sube_kodu from tblgecersizbelge g join tblfatuirs f using (ftirsip, fatirs_no, cari_kodu)"
            " left join tblcasabit c on c.cari_kod = f.cari_kodu"
            " where g.ftirsip = %1 and f.sube_kodu in (select sube_kodu from raporsubeler) order by f.tarih",
            AltFatKod[kind]));
}

// Until its totals are confirmed a document's header has none: what its lines are worth tells it from others.
QString HalfTyped(const char* headers, const char* lines, int details)
{
    // A total that is zero or null is replaced by the sum of the lines with VAT: 10 pieces at a
    // net 5 and 20 percent make 60. A null rate counts as 0. The parentheses around the last two
    // conditions matter: without them the user's own documents would pass even when finished.
    return Sql(
        "select f.ftirsip, f.yedek, f.fatirs_no, f.cari_kodu, f.tarih, coalesce(nullif(f.geneltoplam, 0),"
        " (select sum(l.sthar_gcmik * %7 * (1 + coalesce(l.sthar_kdv, 0) / 100)) from %2 l where %3))"
        " tutar from %1 f where %4 and f.update_kodu = 'Y' and (f.ftirsip not in ('6', '7') or f.tipi is distinct"
        " from 1) and (f.kayittarihi < %5 or f.kayityapankul = %6)",
        SqlPiece{headers}, SqlPiece{lines}, LinesOfHeader("l", "f"), OwnHeaders("f"), Today(),
        NeededSession().State().KorvanUserName, NetPriceOf("l", details));
}

// Today's are in the hands of those who type them; to him who left one it is shown at once.
std::vector<TOpenWork> HalfTypedDocuments()
{
    // The newest come first, so beyond this limit it is the oldest that drop out.
    constexpr int most = 100;
    std::vector<TOpenWork> documents;
    TXQuery q;
    for (q.RecSQL(Sql("select f.*, c.cari_isim from (%1 union all %2 union all %3) f"
                      " left join casabit c on c.cari_kod = f.cari_kodu order by f.tarih desc, f.fatirs_no limit %4",
             SqlPiece{HalfTyped("tblfatuirs", "tblsthar", 1)}, SqlPiece{HalfTyped("tblsipamas", "tblsipatra", 2)},
             SqlPiece{HalfTyped("tblteklifmas", "tbltekliftra", 3)}, most));
         !q.Eof(); q.Next()) {
        const auto text = [&](const char* field) { return q.FieldByName(field).AsString(); };
        documents.push_back({.Number = text("FATIRS_NO"),
            .Customer = (text("CARI_KODU") + ' ' + text("CARI_ISIM")).trimmed(),
            .Amount = FormatNDSValue(q.FieldByName("TUTAR").AsFloat(), 2),
            .Link = TKorFormlinkFactory::GetKorLink(
                DocumentLinkAction(text("FTIRSIP"), text("YEDEK")), {text("FATIRS_NO"), text("CARI_KODU")})});
    }
    return documents;
}
// Nothing refers to this object by name; constructing it is what hands the function over.
const TOpenWorkSource halfTypedDocuments(HalfTypedDocuments);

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
    // The invalid page comes first if it has rows. The caller opens no window when both lists are
    // empty, so the page chosen here is a visible one.
    PageControl2->SetActivePage(invalid.empty() ? &*tbIncomplete : &*tbInConsistent);
    SetUpButtons(*Tamam, Iptal);
    // Has to follow SetUpButtons. With a result of its own the button would close the window by
    // itself, whereas TamamClick is to do so after checking the row.
    Tamam->ModalResult = mrNone;
}

// Serves the button and the double click of both grids, so it goes by the active page and not by
// the sender.
void TFaturaOnayRehFrm::TamamClick(TComponent*)
{
    const bool invalid = PageControl2->ActivePage() == tbInConsistent;
    const TStrGrid& list = invalid ? *grdInconsistent : *FaturaListesi;
    // Rows of unfinished documents have no branch cell, so the test is limited to the invalid
    // page.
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
    // The choice is copied into the result before the window is destroyed; closing it in any other
    // way gives no value.
    return form->ShowModal() == mrOk ? std::optional(form->chosen) : std::nullopt;
}
