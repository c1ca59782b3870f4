// Which stored e-document a typed document stands for: the entry form asks as a purchase is begun, and from its menu.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/edoc/engine/records/envelope_records.h"
#include "module/edoc/engine/records/rows.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/document/links/named_waybills.h"
#include "module/ui/controls/table_picker.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"
#include <algorithm>
#include <numeric>

// His e-documents that stand for nothing yet and were not refused. Our own are such when they were loaded from a file.
static CachedRows UnlinkedEDocumentsOf(const TUstBilgiler& header)
{
    const bool sale = header.FtIrSip == afSFat, waybill = !sale && header.FtIrSip != afAFat;
    return edoc::Read(
        QString("select e.inckeyno, e.gib_fatirs_no, e.tarih, m.geneltoplam from efatura e "
                "left join %1 m on m.efatinckeyno = e.inckeyno where e.ftirsip = $1 and e.fatirs_no is null "
                "and e.%2 = $2 and e.yedek7 is null and not exists (select from tblefatyanit "
                "where refzarfid = e.uuid and durum = 1) order by e.tarih desc, e.gib_fatirs_no")
            .arg(GetSourceLinkTable(waybill), sale ? "alicivno" : "sendervno"),
        {sale             ? "1"
                : waybill ? "4"
                          : "2",
            TaxNumberOf(header)});
}

// What speaks for an e-document that has another number than the document: the amount, and until that is known the day.
static QStringList WhatFits(const CachedRows& candidates, int row, const TUstBilgiler& header)
{
    QStringList fitting;
    const bool known = header.GenelToplam > 0;
    if (known && RoundToDecimals(candidates.Float("geneltoplam", row) - header.GenelToplam, 2) == 0)
        fitting << Msg(961, "Amount");
    if ((!known || !fitting.isEmpty()) && candidates.Date("tarih", row).date() == header.Tarih.date())
        fitting << Msg(151, "Date");
    return fitting;
}

// Both answer a row; -1: none, which stands first.
static int PickEDocument(const CachedRows& candidates, const std::vector<QStringList>& fitting)
{
    TPickerRequest request{
        .columns = {{"GIB_FATIRS_NO", "#32275"}, {"TARIH", "#151"}, {"GENELTOPLAM", "#824", true}, {"UYAN", "#31950"}},
        .caption = "#31374",
        .rows = {{Msg(25007, "None"), {}, {}, {}}}};
    std::vector<int> order(fitting.size());
    std::iota(order.begin(), order.end(), 0);
    std::ranges::stable_sort(order, std::greater(), [&](int row) { return fitting[size_t(row)].size(); });
    QStringList numbers;
    for (const int row : order) {
        numbers << candidates.Text("gib_fatirs_no", row);
        request.rows.push_back({numbers.last(), DateText(candidates.Date("tarih", row)),
            candidates.Text("geneltoplam", row), fitting[size_t(row)].join(", ")});
    }
    const std::optional<TPickedRow> picked = ShowTablePicker(request);
    const qsizetype place = picked ? numbers.indexOf(picked->Key()) : -1;
    return place < 0 ? -1 : order[size_t(place)];
}

// The number decides; the only one that fits an invoice without a number is taken unasked. A waybill may be on paper
// though the supplier sent an e-waybill on the same day. Nobody sees a list in which nothing fits, unless he wants it
// or his invoice still needs a number.
static int FindEDocument(const CachedRows& candidates, const TUstBilgiler& header, bool wanted)
{
    const QString official = header.Gib_Fatirs_No.trimmed();
    std::vector<QStringList> fitting;
    for (int row = 0; row < candidates.RowCount(); ++row) {
        if (candidates.Text("gib_fatirs_no", row) == official)
            return row;
        fitting.push_back(WhatFits(candidates, row, header));
    }
    const bool fits = !std::ranges::all_of(fitting, &QStringList::isEmpty),
               listed = fits || wanted || (official.isEmpty() && header.FtIrSip == afAFat);
    if (!candidates.Found() || !listed)
        return -1;
    const bool certain = candidates.RowCount() == 1 && official.isEmpty() && fits && IsInvoice(header.FtIrSip);
    return certain ? 0 : PickEDocument(candidates, fitting);
}

// A waybill whose invoice was entered first belongs to that: the save sets its goods aside, which are in stock already.
static bool WaybillMayStandFor(const TUstBilgiler& header, const CachedRows& candidates, int row)
{
    TUstBilgiler waybill = header;
    waybill.Gib_Fatirs_No = candidates.Text("gib_fatirs_no", row);
    waybill.Tarih = candidates.Date("tarih", row);
    bool mayStand = true;
    for (const TBillingInvoice& billing : InvoicesThatBill(waybill, TaxNumberOf(header))) {
        const bool fits = header.FtIrSip == afAIrs && billing.MayTake(header);
        ShowMessageDialog(billing.Explain(waybill, waybill.Gib_Fatirs_No), fits ? mkNotice : mkWarning);
        mayStand = mayStand && fits;
    }
    return mayStand;
}

// No invoice takes over what came with a warehouse receipt, or to another branch.
static void TellOfReceipts(const TGnlFat& purchase, const CachedRows& candidates, int row)
{
    const QString official = candidates.Text("gib_fatirs_no", row);
    for (const TEnteredWaybill& each : EnteredWaybills(WaybillsNamedBy(candidates.Integer("inckeyno", row)), purchase))
        if (!each.elsewhere.isEmpty() && each.invoice != purchase.Ust.FatIrs_No)  // the head office bills all of them
            ShowMessageDialog(each.ExplainBranch(official), mkWarning);
        else if (each.receipt)
            ShowMessageDialog(
                Msg(31958, "The goods of %1 were entered with the warehouse receipt %2").arg(official, each.number),
                mkWarning);
}

static bool ChooseEDocument(const TScreenCall& call)
{
    TUstBilgiler& header = call.document.Ust;
    const CachedRows candidates = UnlinkedEDocumentsOf(header);
    const int row = FindEDocument(candidates, header, call.wanted);
    if (row < 0 || (OneOf(header.FtIrSip, {afAIrs, afAmbarG}) && !WaybillMayStandFor(header, candidates, row)))
        return false;
    if (header.FtIrSip == afAFat)
        TellOfReceipts(call.document, candidates, row);
    const QString typed = header.Gib_Fatirs_No.trimmed(), number = candidates.Text("gib_fatirs_no", row);
    if (!typed.isEmpty() && typed != number
        && ShowMessageDialog(Msg(31951, "Replace the official number %1 by %2?").arg(typed, number), mkYesNoLoss)
            != mrYes)
        return false;
    call.document.fFatnoLinkedEfatnoId = candidates.Integer("inckeyno", row);
    header.Gib_Fatirs_No = number;
    return true;
}

static const TScreenEntry eDocumentChoice{TDocScreen::EDocumentChoice, ChooseEDocument};
