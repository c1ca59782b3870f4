#include "module/bulk/engine/transfer/invoice_rows.h"
#include "module/core/sql/one_run.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/params/params.h"

void TFaturaData::SetStatus(TExportImportStatus status)
{
    const QString texts[] = {Msg(4756, "Waiting"), Msg(5130, "Failed"), Msg(6032, "Transferred"),
        Msg(5131, "The document is not complete."), "Cari bulunamadı.", "Depo kodu tanımsız.", "Proje kodu tanımsız.",
        "Plasiyer kodu tanımsız.", "Özel kod 1 bulunamadı.", "Özel kod 2 bulunamadı.", QString()};
    StatusFlag = status;
    Secim = Secim && status <= ieHatali;
    Durum = texts[status];
    TipDisplay = Tip == afSFat ? Msg(19, "Sales invoices") : Msg(21, "Purchase invoices");
    CariTipDisplay = EFaturaCarisi ? "E-Fatura Carisi" : "";
}

TFaturaDataList ListInvoices(const TInvoiceChoice& choice)
{
    TFilterConditions where;
    where.Within("FATIRS_NO", choice.numbers).Within("TARIH", choice.dates).Within("CARI_KODU", choice.customers);
    where.Add(choice.withExports ? "" : "TIPI <> 6").Add(choice.restriction);
    TFaturaDataList invoices;
    TXQuery q;
    q.RecSQL(Sql("Select FATIRS_NO, CARI_KODU, CARI_ISIM, TARIH, GENELTOPLAM From FATANA"
                 " Where SUBE_KODU = %1 And FTIRSIP = %2 And %3 Order By TARIH, FATIRS_NO",
        NeededSession().Branch(), AltFatKod[choice.kind], where.Text()));
    for (; !q.Eof(); q.Next()) {
        invoices.push_back(std::make_unique<TFaturaData>(TFaturaData{.Tip = choice.kind,
            .FatirsNo = q.Fields(0).AsString(),
            .CariKodu = q.Fields(1).AsString(),
            .CariIsim = q.Fields(2).AsString(),
            .Tarih = q.Fields(3).AsDateTime(),
            .GenelToplam = q.Fields(4).AsFloat()}));
        invoices.back()->SetStatus(ieBeklemede);
    }
    return invoices;
}

static QString CancellationRefusal(const TFaturaData& row)  // empty: it is cancelled
{
    const ProgramScope ofTheKind(KindProgram(row.Tip));
    THataForm errors;
    TGnlFat invoice(&errors, GetFatParam(row.Tip), row.Tip, false, nullptr);
    if (!invoice.BulVeGetir(row.Tip, row.FatirsNo, row.CariKodu, true, false, false))
        return Msg(36003, "The document was not found.");
    TFaturaDocNumber number(&errors);
    invoice.Flagler += fgTopluFatSil;
    if (invoice.Iptal(&number, true, false, true, fiFromDorbex))
        return {};
    return (errors.HataMesajiGetir().trimmed() + '\n' + Msg(1958, "The operation failed")).trimmed();
}

TBulkCancellation DeleteDocuments(TFaturaDataList& invoices, const std::function<bool(int)>& goOn)
{
    const TOneRun run;
    const NoDialogScope unattended;
    TBulkCancellation counts;
    for (int place = 0; place < int(invoices.size()); place++) {
        TFaturaData& row = *invoices[size_t(place)];
        if (!row.Secim)
            continue;
        if (!goOn(place))
            break;
        row.FatHataList = CancellationRefusal(row).split('\n', Qt::SkipEmptyParts);
        row.SetStatus(row.FatHataList.isEmpty() ? ieDeleted : ieHatali);
        (row.FatHataList.isEmpty() ? counts.successfulCount : counts.failCount)++;
    }
    return counts;
}
