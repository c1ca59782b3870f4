// What follows the date of the document.
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/conditions/customer_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/edocument_numbers.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header/official_number.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/params/param_record.h"
#include "platform/ui/chosen_field.h"
#include <QScopeGuard>

// The goods moved on the document's day, unless the user says otherwise: of a saved document, or where he had typed
// one. He then sees the dates again.
static void OfferDateAsActualDate(TGnlFatFrm& form, const QDateTime& before)
{
    // A date that merely followed so far moves on silently. When the document goes from 3 to 5
    // May, an untouched actual date of 3 May becomes the 5th unasked, while one of 4 May brings
    // the question.
    const bool asked = WasOpened(*form.GnlFat) || form.fiilitarihi->Modified || DateOf(form.fiilitarihi) != before;
    const QString question = LabelOf(form.fiilitarihi)->Caption() + ' ' + Msg(3383, "change, too?");
    if (asked && ShowMessageDialog(question, mkYesNo) != mrYes)
        return;
    Put(form.fiilitarihi, DateOf(form.Tarih));
    // Only the question disturbs the focus, so only then is it set again, and only while the
    // header page is in front.
    if (asked && form.TeslimTarihi && form.SayfaKontrol->ActivePage() == form.UstTS)
        form.FocusLater(
            ChosenOr(form.ControlOrderCheck(form.TeslimTarihi) ? form.TeslimTarihi.get() : form.Tarih.get()));
}

// The day of work is proposed, or the document's where that is later: nothing arrives before it is ordered.
static void FollowDateWithDelivery(TGnlFatFrm& form, const QDateTime& before)
{
    // A delivery date that the user typed himself is never moved.
    if (!form.TeslimTarihi || form.TeslimTarihi->Modified)
        return;
    const QDateTime today = GetWorkDate(), delivery = DateOf(form.TeslimTarihi), date = DateOf(form.Tarih);
    // A stored document starts from its stored delivery date, not from the field: with 10 May
    // stored, a mistyped 20 May gives the 20th, and correcting it to the 5th brings back the 10th.
    // In a new one the date moves if it is too early or still the proposal. With today the 10th
    // and both dates on the 15th, going back to the 12th gives the 12th, and to the 8th gives the
    // 10th. A delivery on the 20th would stay.
    if (WasOpened(*form.GnlFat))
        Put(form.TeslimTarihi, std::max(date, form.GnlFat->Ust.Siparis_Test));  // also after a mistyped date
    else if (delivery < date || delivery == std::max(before, today))
        Put(form.TeslimTarihi, delivery < date ? date : std::max(date, today));
}

static const TSpecialParam priceDateStays{
    "FATURA", "FIYATTARIHIDEGISMESIN", 43630, "The day of the prices does not follow the date of the document."},
    postingDateStays{"FATURA", "ENTTARSABIT", 43721, "The posting date of a purchase does not follow its date."},
    actualDateFollows{"FATURA", "FIILITAR", 43115, "The actual date is not asked about: with E it follows the date",
        TSpecialParam::Text};

void THeaderExits::TarihExit(TComponent*)
{
    const TUstBilgiler& header = GnlFat->Ust;
    const QDateTime date = DateOf(form.Tarih);
    // FollowedDay is the date that the other fields followed last; the header's date serves only
    // until there is one. Comparing with it keeps a second exit from counting the same move again.
    const QDateTime before = form.FollowedDay.isValid() ? form.FollowedDay : header.Tarih;
    // Under a contract, BaglantiNo is not 0 and the price date is left alone.
    const bool moved = date != before, priceFollows = header.BaglantiNo == 0 && !priceDateStays.IsOn();
    if (!date.isValid() || (!moved && !form.ControlOrderCheck(form.Tarih)))
        return;
    // This has to come before FollowedDay is set: a date that is refused here still counts as
    // moved at the next exit.
    if (!form.CheckLedgerPeriodOnDateChange())
        return;
    form.FollowedDay = date;
    if (moved)
        Put(form.DovBTar, date);
    const bool isAgreed = WasOpened(*GnlFat) && !IsZeroDate(header.FiyatTarihi);  // perhaps with an offer
    // A moved date overrides even a typed price date. An unmoved one only fills in, where neither
    // the stored document nor the user has set another.
    if (priceFollows && (moved || (!isAgreed && (!form.FiyatTarihi || !form.FiyatTarihi->Modified))))
        Put(form.FiyatTarihi, date);
    if (moved && (AltFat != afAFat || !postingDateStays.IsOn()))
        Put(form.FatEntTar, date);
    if (moved)
        FollowDateWithDelivery(form, before);
    FollowDateWithOfficialNumber(form, before);

    // Once this parameter is on, the question is never asked: E copies the date, even if it has
    // not moved, and another value leaves the actual date as it is.
    if (form.fiilitarihi && actualDateFollows.IsOn()) {
        if (actualDateFollows.Value() == "E")
            Put(form.fiilitarihi, date);
    } else if (form.fiilitarihi && moved && DateOf(form.fiilitarihi) != date) {
        OfferDateAsActualDate(form, before);
    }
    // Comes last, when the dependent dates are already in their fields.
    if (moved)
        form.RefreshHeaderState();
}
