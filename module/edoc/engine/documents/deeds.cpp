/*
 * Works out what can be done with an e-document from its stored row, and separately whether the
 * user has the right to it. DeedsFor and DeedsForWaybill look only at the row, RightTo only at the
 * rights. WhyNot joins the two and has to be given the deeds worked out from the same row.
 */
#include "module/edoc/engine/documents/deeds.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/edoc/engine/records/profiles.h"

static constexpr int kFinished = 1300;  // the good end of an envelope

using enum TDocumentDeed;

static TDocumentDeeds DeedsForReceived(const TEDocumentRow& invoice)
{
    TDocumentDeeds deeds{HandOver};
    if (!invoice.IsMatched()) {
        if (!invoice.HariciFatIptalTarih.isValid() && invoice.Durum != "1") {  // neither cancelled nor refused
            deeds += MakeVoucher;
            deeds += MakePurchase;
        }
    } else {
        deeds += UndoMatch;
        deeds += ShowDocument;
    }
    if (invoice.IsCommercial()) {
        deeds += ShowNote;
        // An empty Durum means that no answer was given yet. A matched invoice can still be
        // answered, but not refused.
        if (invoice.Durum.isEmpty()) {
            deeds += Answer;
            if (!invoice.IsMatched())
                deeds += Refuse;
        }
    }
    return deeds;
}

TDocumentDeeds DeedsFor(const TEDocumentRow& invoice)
{
    TDocumentDeeds deeds = invoice.IsReceived() ? DeedsForReceived(invoice) : TDocumentDeeds{};
    deeds += Check;
    if (!invoice.IsReceived()) {
        if (invoice.IsCommercial() && !invoice.Durum.isEmpty())
            deeds += ShowNote;
        if (invoice.IsMatched())
            deeds += ShowDocument;
    }
    if (invoice.IsCommercial())
        deeds += ShowAnswer;
    if (!UsesKnownCodes.IsOn())  // else purchases are made of these rows
        deeds += RebuildRows;
    // Once the date of an outside cancellation is stored, the deed is not offered again.
    if (!invoice.HariciFatIptalTarih.isValid() && invoice.ZarfDurum == kFinished && invoice.ZarfTip == 1)
        deeds += CancelOutside;
    return deeds;
}

// The quantities of a waybill are known once it was answered, or once it is too late for that.
static bool CanBecomePurchase(const TEDocumentRow& waybill, QDate today)
{
    // A basic waybill does not have to wait. Another one recorded on 1 March can be booked from 9
    // March, when daysTo gives 8. An invalid date on either side gives 0 and so keeps it waiting.
    return !waybill.IsMatched() && waybill.Durum != "1" && waybill.ZarfDurum == kFinished
        && (waybill.ProfileId == epWaybill || waybill.KayitTarihi.date().daysTo(today) >= 8);
}

TDocumentDeeds DeedsForWaybill(const TEDocumentRow& waybill, QDate today)
{
    TDocumentDeeds deeds{RebuildRows};
    // Of a sent waybill the answer is shown only when the row has a header key.
    if (waybill.YanitVar && (waybill.IsReceived() || waybill.IncKeyNo))
        deeds += ShowAnswer;
    if (!waybill.IsReceived())
        return deeds;
    if (!waybill.YanitVar) {
        deeds += Answer;
        if (!waybill.IsMatched())
            deeds += Refuse;
    }
    if (waybill.IsMatched())
        deeds += UndoMatch;
    else if (CanBecomePurchase(waybill, today))
        deeds += MakePurchase;
    return deeds;
}

Verdict RightTo(TDocumentDeed deed, bool waybill)
{
    // Asks for the right to record unless another operation is named; ShowNote needs only the
    // right to view.
    const auto program = [](int number, TProgramOperation operation = poRecord) {
        return CheckDateLockForDate({1, number}, operation);
    };
    switch (deed) {
    case HandOver: return program(90);
    case Check: return program(91);
    case MakePurchase:
    case UndoMatch: return program(waybill ? 140 : 86);
    case Answer:
    case Refuse: return program(waybill ? 131 : 87);
    case RebuildRows: return program(94);
    case MakeVoucher: return CheckDateLockForDate({11, 2}, poRecord);
    case ShowNote: return program(81, poView);
    case CancelOutside: return program(137);
    // No right is asked for these two, so the empty verdict below is their answer.
    case ShowAnswer:
    case ShowDocument: break;
    }
    return {};
}

static QString WhyNoPurchase(const TEDocumentRow& row)
{
    // The first reason that holds is given: a matched invoice that was also cancelled is reported
    // as entered.
    if (row.IsMatched())
        return Msg(31453, "%1 has been entered already").arg(row.GibFatirsNo, row.FatirsNo);
    if (row.Durum == "1")
        return Msg(31986, "%1 was refused: nothing is booked of it.").arg(row.GibFatirsNo);
    if (row.HariciFatIptalTarih.isValid())
        return Msg(31987, "%1 was cancelled: nothing is booked of it.").arg(row.GibFatirsNo);
    return Msg(31988, "%1 waits for its answer").arg(row.GibFatirsNo);
}

QString WhyNot(TDocumentDeed deed, const TEDocumentRow& row, const TDocumentDeeds& possible, bool waybill)
{
    // The right comes first, so a user without it is told that and not the state of the document.
    if (const Verdict right = RightTo(deed, waybill); !right)
        return right.reason;
    if (possible.contains(deed))
        return {};
    // Refuse may be missing while Answer is still possible. The document is then matched and not
    // answered, so it falls through to the general message.
    if (deed == Answer || (deed == Refuse && !possible.contains(Answer)))
        return waybill ? Msg(4845, "The waybill has its answer already.")
                       : Msg(4734, "The invoice has its answer already.");
    return deed == MakePurchase ? WhyNoPurchase(row)
                                : Msg(31511, "This cannot be done any more: the e-document has changed.");
}
