// What each field does when it is entered and left. A check that refuses gives the focus back; a warning only informs.
// The save asks the important ones again.
#include "module/banking/dialogs/cheques/currency_dialog.h"
#include "module/banking/dialogs/cheques/movement_note.h"
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/dialogs/contracts/contract_choice.h"
#include "module/core/accounting/defaults.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/data_lock.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "module/ui/framework/neighbours.h"

// Who goes back, or into the list, may leave the field as it is.
void TMusGiris::Return(TWinControl* field, const QString& reason)
{
    // An empty reason sends the user back without a message.
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkWarning);
    const TWinControl* now = ActiveControl();
    const int place = TabPosition(now);
    // With the field at place 5, a focus now at 3 is let go and one at 7 is sent back. A negative
    // place does not count as going back.
    const bool back = place >= 0 && place < TabPosition(field);
    if (!back && now != CekSenet)
        SendBack(field);
}

// Remembers that the due date gets its focus back, so that vadetrhEnter does not open the window
// for the account text a second time.
void TMusGiris::SendBack(TWinControl* field)
{
    backAtDue = field == vadetrh.get();
    FocusLater(field);
}

// ---- Slip number: opens its slip, or begins one

void TMusGiris::sc_alb_noEnter(TComponent*) { slipBefore = sc_alb_no->Text().trimmed(); }

// Digits alone are a number of the series, too, unless there is a slip of that number.
QString TMusGiris::SlipNumber(const QString& typed) const
{
    // The completed number is kept if it is the next one, does not begin with '0', or belongs to a
    // slip; the query comes last and runs only when the first two fail. Otherwise the typed digits
    // are put behind the series and completed anew.
    const QString number = GetCekSenetSeri(typed, mcs);
    return number == nextNumbers.alb_no || !number.startsWith('0')
            || TXQuery().RecSQL(Sql("Select 1 From %1 Where SC_ALB_NO = %2", SqlPiece{CekSenetTabloAdi(mcs)}, number))
        ? number
        : GetCekSenetSeri(CekSenetSerisi(mcs) + typed, mcs);
}

void TMusGiris::sc_alb_noExit(TComponent*)
{
    const QString typed = sc_alb_no->Text().trimmed();
    if (!giriz_input->Active())
        return;
    if (typed.isEmpty())
        return Return(sc_alb_no, KindText(850));
    const QString number = SlipNumber(typed);
    sc_alb_no->SetText(number);
    // Passing through the field without a change leaves the open slip alone.
    if (number != ColumnText("SC_ALB_NO"))
        ChooseSlip(number);
}

// Opens an existing slip or begins a new one. Each refusal puts back the number the field had
// before, so that the field does not name a slip that is not open.
void TMusGiris::ChooseSlip(const QString& number)
{
    const auto refuse = [&](const QString& reason) {
        sc_alb_no->SetText(slipBefore);
        Return(sc_alb_no, reason);
    };
    const SqlPiece table{CekSenetTabloAdi(mcs)};
    TXQuery rows;
    // Without Having, the aggregates would give a row even for an unknown number; with it, a row
    // means that the slip exists. A missing ONAYTIPI counts as 'A', and one row with a later
    // letter is enough to make Max differ from it.
    const bool exists = rows.RecSQL(
        Sql("Select Min(GIRILDIGIYER), Max(Coalesce(ONAYTIPI, 'A')) From %1 Where SC_ALB_NO = %2 Having Count(*) > 0",
            table, number));
    if (exists && rows.Fields(0).AsInteger() == CarriedOver)
        return refuse(KindText(855));
    if (exists && rows.Fields(1).AsString() != "A" && NeededSession().State().DeskhubVarmi)
        return refuse(Msg(11, 1238, "This slip waits for its approval"));
    // A new slip may take the next number or an unused lower one, but not run ahead: with A0012 as
    // the next, A0013 is refused and a free A0007 can be begun. The comparison is one of texts, so
    // it relies on numbers of equal length.
    if (!exists && number > nextNumbers.alb_no)
        return refuse(KindText(1077));
    // Changes to the current row are stored before BordroAc turns to another slip.
    if (giriz_input->State() == dsEdit)
        giriz_input->Post();
    BordroAc(number);
    if (!exists)
        FocusLater(sc_giristrh);
}

void TMusGiris::sc_alb_no_rehberClick(TComponent*)
{
    FocusLater(sc_alb_no);
    const auto row = ShowTablePicker({.table = CekSenetTabloAdi(mcs) + "BORDRO",
        .columns = {{"SC_ALB_NO", "#35111"}, {"SC_GIRTRH", "#35112"}, {"SC_VERENK", "#35113"},
            {"CLC_SC_VERENISIM", "#35114"}},
        .restriction = cards::OfThisBranch(),
        .caption = Msg(35111, "Slip number")});
    if (!row)
        return;
    // The focus comes only later, so sc_alb_noEnter cannot be relied on to have kept the old
    // number. The exit is then called directly and treats the picked number like a typed one.
    slipBefore = sc_alb_no->Text().trimmed();
    sc_alb_no->SetText(row->Key());
    sc_alb_noExit(this);
}

// ---- Entry date

void TMusGiris::sc_giristrhEnter(TComponent*)
{
    // An existing date is kept. An empty one becomes the work date if MhHesEnt is 'E', otherwise
    // today.
    if (Typing() && IsZeroDate(Column("SC_GIRTRH").AsDateTime()))
        Column("SC_GIRTRH").Set(NeededSession().Company().MhHesEnt == 'E' ? NeededSession().WorkDate() : Today());
}

void TMusGiris::sc_giristrhExit(TComponent*)
{
    if (Typing() && IsZeroDate(Column("SC_GIRTRH").AsDateTime()))
        Return(sc_giristrh, KindText(850));
}

// ---- Giver

std::optional<QString> TMusGiris::WhyNotGiver(const std::optional<TVeren>& veren)
{
    // The presence of a result means refusal, not its text. The tests build on each other: veren
    // is known to have a value before its Dovizli is read.
    const QString code = ColumnText("SC_VERENK");
    if (code.isEmpty())
        return KindText(850);
    if (!veren)
        return KindText(851);
    if (GetCariKilitKey(code, {mcs, 3}))
        return code + ' ' + Msg(-1369, "is locked for documents of this kind");
    // A document in a foreign currency needs a giver with Dovizli, but only where DOVCARI_BELGEDE
    // is on.
    if (Column("DOVTIP").AsInteger() > 0 && !veren->Dovizli && GetCachedParamQuery(PRM_CARI)->IsOn("DOVCARI_BELGEDE"))
        return Msg(35159, "The currency of the document is not that of the customer");
    if (AltCariMi(code))
        return Msg(2020, "A sub-account of a customer takes no entries");
    return {};
}

void TMusGiris::sc_verenkExit(TComponent*)
{
    if (!Typing())
        return;
    // A contract belongs to the giver it was chosen for, so it is dropped until AskContract sets
    // one again.
    BaglantiNo = 0;
    std::optional<TVeren> veren = VerenBul(ColumnText("SC_VERENK"));
    ShowGiver(veren);
    if (const auto refusal = WhyNotGiver(veren))
        return Return(sc_verenk, *refusal);
    if (!AskContract())
        return;
    // AskContract may have put a sub-account into the column, so the giver is read again. It
    // returns true with a changed code only if that code is known, which is why veren can be used
    // below without a test.
    veren = VerenBul(ColumnText("SC_VERENK"));
    ShowGiver(veren);
    // The defaults are proposed once for each change of giver. Leaving the field again with the
    // same code does not overwrite what was typed since.
    if (const QString former = std::exchange(proposedFor, veren->Kod); former != veren->Kod) {
        if (const QString agreed = GetRefProjeKodu({.customer = veren->Kod, .variant = {}, .stock = {}}).ProjeKodu;
            proje_kodu->Enabled() && !agreed.isEmpty())
            Column("PROJE_KODU").Set(agreed);
        if (as_c->ItemIndex() != 1)  // else somebody has typed who owes it
            Column("SC_ABORCLU").Set(veren->Isim);
        const std::optional<TVeren> before = former.isEmpty() ? std::nullopt : VerenBul(former);
        // The salesperson follows the giver only while it is still the former giver's, or empty
        // where there was none. If the former giver had P1, a P1 is replaced and a typed P9 stays.
        if (PLASIYER_KODU->Enabled() && ColumnText("PLASIYER_KODU") == (before ? before->PlasiyerKodu : QString()))
            Column("PLASIYER_KODU").Set(veren->PlasiyerKodu);
    }
    WarnOfGiver(*veren);
    EnableReference(veren);
}

// A cheque is a payment, so the contract is chosen as for one. It may go to a sub-account, which then is the giver.
// False: it cannot.
bool TMusGiris::AskContract()
{
    const QString code = ColumnText("SC_VERENK").trimmed();
    TBaglantiYapi contract;
    // No contract chosen is no refusal: the giver stands and BaglantiNo remains 0, as the caller
    // set it.
    if (code.isEmpty() || !BaglantiSec(nullptr, code, false, contract))
        return true;
    if (contract.CariKod != code && !contract.CariKod.isEmpty()) {
        // Written before the checks, so a refused sub-account stands in the field when the focus
        // returns to it.
        Column("SC_VERENK").Set(contract.CariKod);
        const bool known = VerenBul(contract.CariKod).has_value();
        if (!known || GetCariKilitKey(contract.CariKod, {mcs, 3})) {
            Return(sc_verenk,
                known ? contract.CariKod + ' ' + Msg(-1369, "is locked for documents of this kind") : KindText(851));
            return false;
        }
    }
    BaglantiNo = contract.BaglantiNo;
    return true;
}

void TMusGiris::WarnOfGiver(const TVeren& veren)
{
    // One protested cheque is enough for the warning, so the query stops at the first.
    if (IsCheque() && IsSet("KARS_CEK")
        && TXQuery().RecSQL(Sql("Select SC_NO From MCEK Where SC_VERENK = %1 And SC_SONDUR = 'P' Limit 1", veren.Kod)))
        ShowMessageDialog(Msg(9, 1078, "This customer has a protested cheque"), mkWarning);
    if (KaraListedeMi(veren.Isim))
        ShowMessageDialog(KindText(854), mkWarning);
}

// Only accounts of some kinds are kept by reference codes.
void TMusGiris::EnableReference(const std::optional<TVeren>& veren)
{
    // Without a known giver, or on a row that may not change, the field is off and no query is
    // made.
    if (!veren || !rowMayChange)
        return SetControlEnabled(ref_kodu, false);
    const auto ledger = GetCachedParamQuery(PRM_MUHASEBE);
    QString kinds;
    // The kinds from the five columns are joined into one text, in which the account's own kind is
    // sought.
    for (const char* column : {"CREF1", "CREF2", "CREF3", "CREF4", "CREF5"})
        kinds += ledger->Text(column);
    TXQuery account;
    // The test for an empty kind is needed because contains() is true for an empty text, which
    // would open the field for accounts without a kind.
    SetControlEnabled(ref_kodu,
        ledger->IsOn("REF") && account.RecSQL(Sql("Select HS_BLKZ From MUPLAN Where HESAP_KODU = %1", veren->MuhKodu))
            && !account.Fields(0).AsString().isEmpty() && kinds.contains(account.Fields(0).AsString()));
}

void TMusGiris::sc_verenkDblClick(TComponent*) { ShowCariKart(ColumnText("SC_VERENK")); }

// ---- Who owes it

void TMusGiris::as_cClick(TComponent*)
{
    if (!Typing())
        return;
    // Choice 1 means that the giver passed on another's paper: his name moves to ciro_eden and the
    // debtor is cleared for typing. With the other choice the giver himself is the debtor.
    const bool endorsed = as_c->ItemIndex() == 1;
    ciro_eden->SetText(endorsed ? sc_verenk_ad->Text() : QString("  ---"));
    Column("SC_ABORCLU").Set(endorsed ? QString() : sc_verenk_ad->Text());
    EnableDebtor();
}

void TMusGiris::pnlasilborcluExit(TComponent*)
{
    if (!Typing())
        return;
    // A hit by number ends the check, so the same warning does not come a second time for the
    // name.
    if (KaraListedeMi(ColumnText("ASILBORCLUTCKIMLIKNO"), ColumnText("ASILBORCLUVERGI_NUMARASI")))
        return void(ShowMessageDialog(KindText(854), mkWarning));
    const bool endorsed = as_c->ItemIndex() == 1;
    // The debtor of an endorsed paper may be typed as a customer code. It is then replaced by the
    // customer's name, unless the customer is locked for this kind.
    if (const auto customer = endorsed ? VerenBul(ColumnText("SC_ABORCLU")) : std::nullopt) {
        if (GetCariKilitKey(customer->Kod, {mcs, 3}))
            return Return(sc_aborclu, customer->Kod + ' ' + Msg(-1369, "is locked for documents of this kind"));
        Column("SC_ABORCLU").Set(customer->Isim);
    }
    if (endorsed && KaraListedeMi(ColumnText("SC_ABORCLU")))
        ShowMessageDialog(KindText(854), mkWarning);
}

static const TSpecialParam identityTakesLetters{
    "CARI", "VERGITCKIMLIKNOKONTROLETME", 44003, "The tax and identity numbers of a cheque's debtor take letters"};

// Digits, Backspace, Ctrl+C and Ctrl+V.
void TMusGiris::IdentityKeyPress(TComponent*, char16_t& key)
{
    const bool allowed = (key >= '0' && key <= '9') || key == 8 || key == 3 || key == 22;
    // Setting the key to 0 drops the character.
    if (!allowed && !identityTakesLetters.IsOn())
        key = 0;
}

void TMusGiris::AsilRehberClick(TComponent* button)
{
    if (const auto& row = static_cast<TRehberBtn*>(button)->Row)
        Column("SC_ABORCLU").Set(row->Value(1));
}

// ---- Dates

// The user says here how the customer's account is to describe the movement. Who was sent back has said it.
void TMusGiris::vadetrhEnter(TComponent*)
{
    // The flag is taken and cleared first in the condition, so it is used up by this one entry
    // whatever the other tests say.
    if (std::exchange(backAtDue, false) || !TakesChanges() || !IsSet("SC_CARIDETAY"))
        return;
    const QString number = ColumnText("SC_NO");
    // A text given earlier for this number comes first; without one, the standard text for
    // movement type 5 or 1 is proposed.
    const QString before = HarAcikList.value(number, IslemTipiAciklama(IsCheque() ? 5 : 1));
    const QString after = HareketAciklamasiGir(before);
    if (after == before)
        return;
    HarAcikList[number] = after;
    notesChanged = true;
    if (!IsNew())
        slipCompleted = false;  // its account has the other text until the slip is completed again
}

// False: there is none. The payment date follows it, but one that was typed afterwards stays.
bool TMusGiris::TakeDueDate()
{
    const QDateTime due = Column("VADETRH").AsDateTime();
    if (IsZeroDate(due))
        return false;
    // followedDue is the last due date handed on. Due on the 10th sets the payment to the 10th; if
    // that is changed to the 12th, leaving an unchanged due date keeps the 12th, while a new due
    // date of the 20th replaces it.
    if (due != std::exchange(followedDue, due))
        Column("SC_ODETRH").Set(due);
    return true;
}

static const TSpecialParam entryAfterDueDate{
    "CEKSENET", "GIRIS_VADEDEN_BUYUK", 44004, "No warning is given when a cheque or note comes in after"};

void TMusGiris::vadetrhExit(TComponent*)
{
    // Cleared before the checks, since Return below may set it again.
    backAtDue = false;
    if (!Typing())
        return;
    // Has to be kept before TakeDueDate overwrites it; the comparison below tells whether the date
    // is new and the warning due.
    const QDateTime before = followedDue;
    if (!TakeDueDate())
        return Return(vadetrh, KindText(850));
    if (followedDue != before && Column("SC_GIRTRH").AsDateTime() > followedDue && !entryAfterDueDate.IsOn())
        Return(vadetrh, KindText(1082));  // once: who leaves it as it is means it
}

void TMusGiris::sc_odetrhExit(TComponent*)
{
    // The search runs after the exit has finished. By then the row may have left the typing state,
    // so FindPaymentDay asks again.
    if (Typing())
        CallLater(Method(this, &TMusGiris::FindPaymentDay));
}

// A company's own rule may move the payment to another day.
void TMusGiris::FindPaymentDay(TComponent*)
{
    const QDateTime typed = Typing() ? Column("SC_ODETRH").AsDateTime() : QDateTime();
    if (IsZeroDate(typed))
        return;
    // No day from the rule, or the same day, leaves the typed date untouched.
    if (const QDateTime day = VadeBul({}, 0, typed); !IsZeroDate(day) && day != typed)
        Column("SC_ODETRH").Set(day);
}

// ---- Codes

void TMusGiris::PLASIYER_KODUEnter(TComponent*)
{
    // Fills an empty field only. The proposal is selected so that typing replaces it.
    if (!Typing() || !ColumnText("PLASIYER_KODU").isEmpty())
        return;
    if (const auto veren = VerenBul(ColumnText("SC_VERENK")); veren && !veren->PlasiyerKodu.isEmpty()) {
        Column("PLASIYER_KODU").Set(veren->PlasiyerKodu);
        PLASIYER_KODU->SelectAll();
    }
}

// False: there is no such salesperson. None at all is right too.
bool TMusGiris::ShowSalesperson()
{
    const QString code = ColumnText("PLASIYER_KODU");
    TXQuery q;
    // An empty code skips the query, and the name beside the field is cleared as for an unknown
    // one.
    const bool known = !code.isEmpty()
        && q.RecSQL(Sql("Select PLASIYER_ACIKLAMA From CARIPLASIYER Where PLASIYER_KODU = %1", code));
    scr_plasiyer_kodu->SetText(known ? q.Fields(0).AsString() : QString());
    return known || code.isEmpty();
}

void TMusGiris::PLASIYER_KODUExit(TComponent*)
{
    if (Typing() && !ShowSalesperson())
        Return(PLASIYER_KODU, KindText(851));
}

bool TMusGiris::ProjectExists() const
{
    return TXQuery().RecSQL(
        Sql("Select PROJE_KODU From PROJE Where PROJE_KODU = %1 And TUR = 'M'", ColumnText("PROJE_KODU")));
}

void TMusGiris::proje_koduExit(TComponent*)
{
    // Sent back without a message. An empty code is looked up like any other, so it is not
    // accepted by itself as with the salesperson.
    if (Typing() && !ProjectExists())
        Return(proje_kodu);
}

void TMusGiris::ref_koduExit(TComponent*)
{
    if (!Typing())
        return;
    const QString code = ColumnText("REFKOD");
    // An empty code is refused with a message, an unknown one silently.
    if (code.isEmpty())
        Return(ref_kodu, Msg(6, 205, "Enter a reference code"));
    else if (!TXQuery().RecSQL(Sql("Select GRUP_KOD From MUHAREF Where GRUP_KOD = %1", code)))
        Return(ref_kodu);
}

void TMusGiris::cekseriExit(TComponent*)
{
    const QString serial = Typing() ? ColumnText("CEKSERI") : QString();
    // The row's own SC_NO is left out, otherwise a saved paper would find itself. The user may
    // keep the number all the same.
    if (!serial.isEmpty()
        && TXQuery().RecSQL(Sql("Select CEKSERI From %1 Where CEKSERI = %2 And SC_NO <> %3 Limit 1",
            SqlPiece{CekSenetTabloAdi(mcs)}, serial, ColumnText("SC_NO"))))
        ShowMessageDialog(IsCheque() ? Msg(35158, "Another cheque has this serial number")
                                     : Msg(35157, "Another note has this serial number"),
            mkWarning);
}

// ---- Amount

// A foreign amount is typed with its rate in a window of its own, and gives the amount in lira.
void TMusGiris::tutarEnter(TComponent*)
{
    if (rows == TRows::Outdated || !TakesChanges() || !tutar->Enabled() || NeededSession().Company().DovizTakibi != 'E'
        || LiraOnly())
        return;
    if (IsZeroDate(Column("VADETRH").AsDateTime()))
        return;  // he is on his way back to the due date
    const auto veren = VerenBul(ColumnText("SC_VERENK"));
    const int stored = Column("DOVTIP").AsInteger(), ofGiver = veren ? veren->DovizTipi : 0;
    const bool mayChange = !GetCachedParamQuery(PRM_CARI)->IsOn("DOVCARI_BELGEDE") || (veren && veren->Dovizli);
    // A new one follows its giver. Where he has no currency the typed one stays, and can still be corrected.
    const bool typedHere = IsNew() && ofGiver <= 0 && mayChange;
    // A saved row with currency 1 keeps it. A new row with 1 whose giver has 2 changes to 2; as
    // this differs from the stored one, the lira are passed as 0. Where the giver has none and a
    // change is allowed, the 1 stays.
    const int currency = stored > 0 && (typedHere || !IsNew()) ? stored : ofGiver;
    const auto typed = DovizKurOku(
        {.DovTip = currency,
            .DovTutar = Column("DOVTUT").AsFloat(),
            .TLTutar = currency == stored ? Column("TUTAR").AsFloat() : 0},  // else at the rate of the day
        {.CariKod = ColumnText("SC_VERENK"),
            .Tarih = Column("SC_GIRTRH").AsDateTime(),
            .TipSecilebilir = mayChange,
            .TipDegisir = typedHere});
    // A window closed without a result leaves the row as it was.
    if (!typed)
        return;
    // Without a foreign amount currency and rate go back to 0, which makes the row one in lira.
    const bool foreign = typed->DovTutar > 0;
    const auto take = [this](const char* column, double value) {  // who only passes by changes nothing
        if (Column(column).AsFloat() != value)
            Column(column).Set(value);
    };
    // No lira from the window means that the amount in the row stands.
    if (typed->TLTutar != 0)
        take("TUTAR", typed->TLTutar);
    take("DOVTIP", foreign ? typed->DovTip : 0);
    take("DOVTUT", typed->DovTutar);
    take("KUR", foreign ? typed->Kur : 0);
}

// Lira that were typed afterwards stand, and give the foreign amount another rate.
void TMusGiris::FitRate()
{
    const long double foreign = Column("DOVTUT").AsExtended(), local = Column("TUTAR").AsExtended();
    // The rate changes only if it no longer yields the lira after rounding. 100 at 32.5 is 3250,
    // so typed lira of 3300 make it 33; with two decimals, 3 at 1.3333 still gives 4.00 and the
    // rate stays. The test for a positive amount also keeps the division from zero.
    if (foreign > 0 && RoundToDecimals(foreign * Column("KUR").AsExtended(), FNDSVal[ndstTutar]) != double(local))
        Column("KUR").Set(double(local / foreign));
}

void TMusGiris::tutarExit(TComponent*)
{
    // Zero and negative amounts are sent back without a message.
    if (Typing() && Column("TUTAR").AsFloat() <= 0)
        Return(tutar);
}

// ---- Bank and branch: "code/name"

void TMusGiris::PickBank(TComponent* button)
{
    // One handler serves both buttons and tells them apart by name.
    const bool branches = button->Name() == "NRSubeKodu";
    // The code is what stands before the slash; a text without one is taken whole.
    const QString bank = ColumnText("YERI").section('/', 0, 0);
    FocusLater(branches ? cekSube : Yeri);
    // Branches are limited to the bank already entered. With no bank there, or from the bank's own
    // button, the whole table is offered.
    const auto row = ShowTablePicker({.table = "TCMBSUBESABITOTR",
        .columns = {{"BANKAKODU", "#34015"}, {"BANKAADI", "#34011"}, {"SUBEKODU", "#34016"}, {"SUBEADI", "#34012"},
            {"SEHIRADI", "#35132"}, {"DURUMACIK", "#34014"}},
        .restriction = branches && !bank.isEmpty() ? TTableCondition{"BANKAKODU = $1", {bank}} : TTableCondition(),
        .caption = Msg(37, 130, "Banks and branches")});
    if (!row)
        return;
    // The bank is rewritten unless the list was limited to it. Branch and city are set in either
    // case, so they do not remain from another bank.
    if (!branches || bank.isEmpty())
        Column("YERI").Set(row->Key() + '/' + (*row)["BANKAADI"]);
    Column("CEK_SUBE").Set((*row)["SUBEKODU"] + '/' + (*row)["SUBEADI"]);
    Column("CEK_IL").Set((*row)["SEHIRADI"]);
}

// The definitions of banks and branches know the codes alone.
void TMusGiris::LinkToBank(TComponent* label)
{
    // section() would return a text without a slash whole. Such a text is not taken for a code
    // here and gives an empty value.
    const auto code = [](const QString& text) { return text.contains('/') ? text.section('/', 0, 0) : QString(); };
    TKorFormLink& link = static_cast<TKorLabel*>(label)->KorFormLink();
    link.Controls[0].CtrlValue = code(ColumnText("YERI"));
    // Only a link with a second control takes the branch as well.
    if (link.Controls.size() > 1)
        link.Controls[1].CtrlValue = code(ColumnText("CEK_SUBE"));
}
