// The next free number, which the form proposes for a new document.
#include "module/core/text/series_number.h"
#include "module/core/text/text.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/numbers/own_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header/transfer_fields.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/params/param_record.h"

QString PastSlipNumbers(TAltFat kind, const QString& number)
{
    if (!TransferKinds.contains(kind) && kind != afAmbarG)
        return number;
    const auto slips = NeededSession().Connection().run(
        "select distinct fatirs_no from tblfatuirs where fatirs_no>=$1 and ftirsip in ('8','9') and yedek='X'",
        {number.toStdString()});
    QSet<QString> taken;
    for (int row = 0; row < int(slips->rows()); row++)
        taken += QString::fromUtf8(slips->text(row, 0).value_or(""));
    QString free = number;
    while (taken.remove(free))
        free = IncBelgeNo15(TGnlFatNo(free));
    return free;
}

bool TDocumentChoice::IsProposed() const { return TextOf(form.Numara) == proposed; }

void TDocumentChoice::Propose(const QString& number)
{
    Put(form.Numara, number);
    proposed = number;
}

void TDocumentChoice::TakeNumber(const QString& number)
{
    Propose(number);
    GnlFat->Ust.FatIrs_No = number;
    Renamed();
}

void TDocumentChoice::ShowLastNumber()
{
    if (GnlPrm->FATURADA_SERI_VARMI == 'E' || PurchaseKinds.contains(AltFat))
        return;
    TGnlFatNo last;
    GetLastFaturaNo(*form.Query2, '0', false, last, false, AltFat);
    const bool isFirst = last == QString(15, '0');  // the first document of all
    Put(form.Numara, isFirst ? PastSlipNumbers(AltFat, QString("1").rightJustified(15, '0')) : QString(last));
    lastNumber = TextOf(form.Numara);
}

QString TDocumentChoice::NextNumber()
{
    QString next;
    if (GnlPrm->FATURADA_SERI_VARMI == 'E')
        GetDefaultSeri(AltFat, next);
    else if (!PurchaseKinds.contains(AltFat)) {
        TGnlFatNo number;
        GetLastFaturaNo(*form.Query2, '0', false, number, true, AltFat);
        next = PastSlipNumbers(AltFat, number);
    }
    return next;
}

// One letter becomes the next number of its series, with the digits selected.
void TDocumentChoice::NumaraChange(TComponent*)
{
    proposed.clear();
    lastNumber.clear();
    if (GnlPrm->FATURADA_SERI_VARMI != 'E' || form.Numara->Text().size() != 1)
        return;
    GetNextFaturaNo(*form.Numara, GnlPrm->FATURADA_SERI_VARMI, *form.Query2, AltFat);
    proposed = TextOf(form.Numara);
}

// The number that the form opened with is that of the last document: whoever has not touched it wants a new one. The
// letters of a series stand for its next number.
void TDocumentChoice::CompleteNumber()
{
    QString typed = TextOf(form.Numara).toUpper(), next;
    if (const QString last = std::exchange(lastNumber, {}); !last.isEmpty() && typed == last)
        next = NextNumber();
    else if (typed.size() == 3 && typed[0].isLetter())
        next = NextOfSeries(*GnlPrm, AltFat, typed);
    if (!next.isEmpty())
        return Propose(next);
    if (!IsCariKeyedKind(AltFat)) {
        const QString stored = InSeries(AltFat, typed);
        const QString plain = PadLeftChar(typed, 15, '0'), whole = NewNumber(typed);
        const bool begins = stored == typed && whole != plain
            && !DocumentExists(*form.Query2, AltFat, plain, false, {});
        typed = begins ? whole : stored;
    }
    if (typed.size() > 15)  // the official number of no document
        typed = PurchaseNumberFromEInvoiceId(typed);
    Put(form.Numara, PadLeftChar(typed, 15, '0'));
}

// What the user typed stays.
void TDocumentChoice::ProposeFittingNumber()
{
    if (proposed.isEmpty() || !IsProposed() || IsStored(*GnlFat))
        return;
    const bool exported = form.DocumentType->IsExportWaybill() && !IsTicked(form.Ebelge);
    const QString next = exported
        ? InExportSeries(AltFat, proposed)
        : InOwnSeries(
            *GnlPrm, AltFat, AltFat == afSFat ? form.Customer->TakesEInvoices() : IsTicked(form.Ebelge), proposed);
    if (next == proposed)
        return;
    TakeNumber(next);
    form.UstSB->SetPanel(1, next);
    if (form.Gib_Numara && (AltFat == afSFat || exported))
        Put(form.Gib_Numara, OfficialNumber(form));
    else if (form.Ebelge)
        form.Transfer->FollowEWaybill();
}
