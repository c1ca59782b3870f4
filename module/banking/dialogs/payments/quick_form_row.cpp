// One way to pay in the fields: what its kind opens, what each field brings, and how it joins the list.
#include "module/banking/dialogs/accounts/rate_dialog.h"
#include "module/banking/dialogs/payments/quick_form.h"
#include "module/banking/rules/cards/card_steps.h"
#include "module/banking/rules/cards/card_terms.h"
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/cards/payment_papers.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/questions.h"

// Moves a row of a receipt between the fields of the quick form and its list. Typed reads the
// fields into a row and ShowRow fills them from one, then keeps what they hold in settled, so that
// SettleAmounts can later tell which amount was typed last. PostRow settles the amounts, has the
// row checked, asks for the rate of the customer's account and writes the row at edited or at the
// end of rows; RowsChanged then redraws the list and opens a new row. Leaving a field keeps name,
// currency and open fields in step with code and kind. StoreRow saves the receipt when a caller
// needs a row with its key.
TTahsilatList TQuickCashForm::Typed() const
{
    const TNDSVal decimals = GetNDSVal();
    // An opened row is copied first, so that what has no field here, such as IncKeyNo or CariKur,
    // outlives the change.
    TTahsilatList line = edited ? rows[*edited] : TTahsilatList();
    line.TahTipi = Kind();
    const bool cash = line.TahTipi == ttNakit;
    // Cash has one fixed code and names its register; the other kinds type a code and go to the
    // register of the head.
    line.SozKodu = cash ? kCashCode : Code->Text().trimmed();
    line.KasaKod = cash ? neKasaKod->Text().trimmed() : input.KsKodu;
    line.TaksitSay = TaksitSayisi->AsInteger();
    line.DovTip = DovizTipi->AsInteger();
    // Without a currency the foreign amount and the rate count as zero, whatever their closed
    // fields still show.
    line.DovTutar = line.DovTip ? RoundToDecimals(DovizTutari->AsFloat(), decimals[ndstDovTutar]) : 0;
    line.Kur = line.DovTip ? Kur->AsFloat() : 0;
    line.Tutar = RoundToDecimals(Tutar->AsFloat(), decimals[ndstTutar]);
    line.KartNo = KartNo->Text().trimmed();
    line.PuanKullan = cbPuanKullan->Checked();
    line.CRapKod1 = CRapKod1->Text().trimmed();
    line.CRapKod2 = CRapKod2->Text().trimmed();
    line.ProjeKodu = ProjeKodu->Text().trimmed();
    line.PlasiyerKodu = PlasiyerKodu->Text().trimmed();
    line.ReferansKodu = ReferansKodu->Text().trimmed();
    line.Aciklama = neaciklama->Text().trimmed();
    return line;
}

TKorEdit* TQuickCashForm::EditOf(TWayField field) const
{
    // The order must be that of TWayField, which is the index here, and FieldExit walks the same
    // table to find the field of a control.
    TKorEdit* const edits[] = {
        neKasaKod, Code, TaksitSayisi, DovizTipi, DovizTutari, Tutar, KartNo, ProjeKodu, PlasiyerKodu, ReferansKodu};
    return edits[size_t(field)];
}

void TQuickCashForm::ShowRow(const TTahsilatList& line)
{
    Tell({}, false);
    const auto means = checks.MeansOf(line);
    const auto offered = std::ranges::find(kinds, line.TahTipi);
    // A kind that is not offered is shown as the first one; EditRow therefore turns such rows away
    // beforehand.
    Kinds->ShowItemIndex(offered == kinds.end() ? 0 : int(offered - kinds.begin()));
    ShowKind(Kind());
    neKasaKod->SetText(line.KasaKod.isEmpty() ? input.KsKodu : line.KasaKod);
    Code->SetText(line.TahTipi == ttNakit ? QString() : line.SozKodu);
    CodeName->SetText(means ? means->name : QString());
    cbPuanKullan->ShowState(line.PuanKullan ? cbChecked : cbUnchecked);
    TaksitSayisi->SetText(QString::number(line.TaksitSay));
    DovizTipi->SetText(QString::number(line.DovTip));
    DovizTutari->SetFloat(line.DovTutar);
    Kur->SetFloat(line.Kur);
    Tutar->SetFloat(line.Tutar);
    KartNo->SetText(line.KartNo);
    CRapKod1->SetText(line.CRapKod1);
    CRapKod2->SetText(line.CRapKod2);
    ProjeKodu->SetText(line.ProjeKodu);
    PlasiyerKodu->SetText(line.PlasiyerKodu);
    ReferansKodu->SetText(line.ReferansKodu);
    neaciklama->SetText(line.Aciklama);
    cardHasPoints = means && means->points;
    // Remembered so that TakeReceipt, on leaving the code again, does not fill the row anew and
    // wipe what was typed since.
    shownReceipt = KendiKaydiVar(line.TahTipi) ? line.SozKodu : QString();
    // A number with asterisks comes from a row that PostRow has masked. It goes to the checks as
    // the known one, and a full number clears what was known before.
    checks.knownNumber = line.KartNo.contains('*') ? line.KartNo : QString();
    EnableFields();
    // Read back after the fields are opened or closed, because this is what SettleAmounts compares
    // with: a difference from here on was typed or brought by a code.
    settled = Typed();
    sumTyped = false;
    if (auto* field = dynamic_cast<TCustomEdit*>(ActiveControl()))
        field->SelectAll();  // what is typed replaces this row's text
}

// The codes of the document, or of the row before. Cash is collected in the currency of its register.
TTahsilatList TQuickCashForm::Proposal(TTahsilatTipi kind) const
{
    // A card starts with 1 instalment, the other kinds with 0, and with the number that was posted
    // last. A payment starts in the currency of the document, a collection in lira.
    TTahsilatList line{.SozKodu = kind == ttNakit ? kCashCode : QString(),
        .TaksitSay = kind == ttKrediKarti,
        .DovTip = names.payment ? documentCurrency : 0,
        .KartNo = kind == ttKrediKarti ? GlbKartNo : QString(),
        .ProjeKodu = input.ProjeKodu,
        .PlasiyerKodu = input.PlasiyerKodu,
        .ReferansKodu = input.ReferansKodu,
        .KasaKod = input.KsKodu,
        .TahTipi = kind};
    if (const auto box = kind == ttNakit ? checks.MeansOf(line) : std::nullopt; box && box->currency)
        line.DovTip = box->currency;
    return line;
}

void TQuickCashForm::NewRow()
{
    // This must come before ShowRow: Typed would otherwise start from the row that was open, key
    // included, and the new row would replace it.
    edited.reset();
    ShowRow(Proposal(ttNakit));
    // If the sum is controlled and the rows already make up the total of the document, Enter
    // should finish, so the button gets the focus instead of the kind.
    if (OfDocument() || receipt)
        FocusLater(
            FTutarKontrol && OfDocument() && Total() == input.TopTutar ? static_cast<TWinControl*>(btnTamam) : Kinds);
}

void TQuickCashForm::EditRow(int index)
{
    // PostRow stands last because it changes the list: it runs only for an index and a kind that
    // can be opened. A row that is refused stays in the fields, and the move does not happen. The
    // index still fits afterwards, since PostRow replaces a row or adds one at the end.
    if (index < 0 || index >= int(rows.size()) || !std::ranges::count(kinds, rows[size_t(index)].TahTipi)
        || (RowIsTyped() && !PostRow()))
        return;
    edited = size_t(index);
    ShowRow(rows[*edited]);
    // RowIsTyped compares with this reading of the fields, not with the row itself, so that
    // rounding and trimming do not pass for a change.
    shown = settled;
    if (!List->Focused())
        List->SetRow(index + 1);
}

// It is opened to be typed over.
void TQuickCashForm::ListDblClick(TComponent*)
{
    const int index = List->Row() - 1;
    EditRow(index);
    // EditRow may have refused; then edited is empty or another row, and the focus stays where the
    // refusal put it.
    if (edited == size_t(index))
        FocusLater(AmountField());
}

void TQuickCashForm::ListSelectCell(TComponent*, int, int row, bool&)
{
    // EditRow moves the selection by itself too. Without this condition that would count as a
    // choice of the user and open a row again.
    if (List->Focused())
        EditRow(row - 1);
}

// Switched on, it opens the currency field where the document has no foreign currency, and makes
// KurEnter fetch the rate of the day at each entry.
static const TSpecialParam customersOfAnyCurrency{
    "FATURA", "COKLUDOVIZLICARI", 44011, "Each line of a quick collection or payment may be in another"};

void TQuickCashForm::EnableFields()
{
    const TG_VClass& company = NeededSession().Company();
    const auto enable = [this](TWinControl* field, const char* picker, bool on) {
        field->SetEnabled(on);
        PickerOf(picker).SetEnabled(on);
    };
    const bool cash = Kind() == ttNakit, card = Kind() == ttKrediKarti;
    // Kinds with a record of their own bring their amount from it by TakeReceipt, so amount, rate
    // and currency stay closed for them, and the button for cheques and notes opens instead.
    const bool typed = !KendiKaydiVar(Kind());
    // With a foreign document a collection may choose the currency, while a payment keeps the
    // document's. Without one the parameter decides.
    const bool anyCurrency = documentCurrency ? !names.payment : customersOfAnyCurrency.IsOn();
    enable(neKasaKod, "neKasaKodRhb", cash);
    enable(Code, names.codeButton, !cash);
    enable(DovizTipi, "DovizTipiRhb", typed && anyCurrency && company.DovizTakibi != 'H');
    btnCekSen->SetEnabled(!typed);
    cbPuanKullan->SetEnabled(card && cardHasPoints);
    TaksitSayisi->SetEnabled(card && !cbPuanKullan->Checked());
    KartNo->SetEnabled(card);
    // The rate follows the state of this field, so the two lines must keep their order.
    // SettleAmounts and AmountField also go by it to know whether the row has a foreign amount.
    DovizTutari->SetEnabled(typed && DovizTipi->AsInteger() > 0);
    Kur->SetEnabled(DovizTutari->Enabled());
    Tutar->SetEnabled(typed);
}

// ---- Fields

// The codes and the note are typed for the row, however it is paid.
void TQuickCashForm::KindChange(TComponent*)
{
    const TTahsilatList typed = Typed();
    TTahsilatList line = Proposal(typed.TahTipi);
    // Tutar still has the state of the kind before. An amount passes on only if it was typed there
    // and the new kind takes a typed one: 100 in cash stays 100 by card, while the sum of a cheque
    // is dropped when the kind becomes cash.
    if (Tutar->Enabled() && !KendiKaydiVar(typed.TahTipi))
        line.Tutar = typed.Tutar;
    line.CRapKod1 = typed.CRapKod1;
    line.CRapKod2 = typed.CRapKod2;
    line.ProjeKodu = typed.ProjeKodu;
    line.PlasiyerKodu = typed.PlasiyerKodu;
    line.ReferansKodu = typed.ReferansKodu;
    line.Aciklama = typed.Aciklama;
    ShowRow(line);
}

// The kind is proposed: who types a number there means the field after it, which takes it.
void TQuickCashForm::KindKeyPress(TComponent*, char16_t& key)
{
    if (key >= u'0' && key <= u'9')
        FocusControl(FindNext(Kinds, true));
}

void TQuickCashForm::PointsChange(TComponent*)
{
    // Paying with points has no instalments, so the field goes to 0 and is closed below; without
    // points it returns to 1.
    if (Kind() == ttKrediKarti)
        TaksitSayisi->SetText(cbPuanKullan->Checked() ? "0" : "1");
    EnableFields();
}

// A field that was left is checked by itself; one that is empty only when the row is saved.
void TQuickCashForm::FieldExit(TComponent* sender)
{
    auto* edit = static_cast<TKorEdit*>(sender);
    // Going back to the kind or the code may replace the whole row, so the field that was left is
    // not held against the user yet.
    if (IsLeaving() || ActiveControl() == Kinds.get() || ActiveControl() == Code.get())
        return;
    if (edit->Text().trimmed().isEmpty()) {
        // The reference is the exception: left empty, it is refused at once.
        if (edit == ReferansKodu.get())
            Refuse(edit, Msg(34260, "This field must be filled."));
        return;
    }
    // The walk ends at the control that sent the event, so this handler may be set only for
    // controls that EditOf lists.
    auto field = TWayField::Register;
    while (EditOf(field) != edit)
        field = TWayField(int(field) + 1);
    if (const QString fault = checks.FaultOf(field, Typed()); !fault.isEmpty())
        return Refuse(edit, fault);
    Tell({}, false);
}

void TQuickCashForm::TakeReceipt()
{
    // The number of a cheque or note may be typed short: A11 becomes A00000000000011. The
    // reference of a transfer is looked up as it stands.
    if (QString typed = Code->Text().trimmed(); Kind() != ttHavale && !typed.isEmpty())
        Code->SetText(GetCekSenetSeri(typed, ModuleOf(Kind())));
    auto receipt = FreeReceipt(Kind(), Code->Text().trimmed(), input.CariKod, input.Entegrefkey);
    // Without a free receipt the fields stay, and FieldExit gives the reason. One that is already
    // shown with this amount is left alone too.
    if (!receipt || (receipt->SozKodu == shownReceipt && receipt->Tutar == Tutar->AsFloat()))
        return;
    // The found record would bring its own reference and replace the one on the form.
    receipt->ReferansKodu = ReferansKodu->Text();
    input.CekSenNo = receipt->SozKodu;
    ShowRow(*receipt);
}

// A register or a card brings its name and currency, a card of the company its number and whether it has points.
void TQuickCashForm::CodeExit(TComponent* sender)
{
    const auto means = checks.MeansOf(Typed());
    CodeName->SetText(means ? means->name : QString());
    // A collection takes the currency of the register or card even when that is lira. A payment
    // takes only a foreign one, so that the currency of its document is not lost.
    if (means && (means->currency || !names.payment))
        DovizTipi->SetText(QString::number(means->currency));
    // The number is put into the field and made known to the checks in one step; the two must be
    // the same.
    if (means && !means->number.isEmpty())
        KartNo->SetText(checks.knownNumber = means->number);
    cardHasPoints = means && means->points;
    if (!cardHasPoints)
        cbPuanKullan->SetChecked(false);
    if (KendiKaydiVar(Kind()))
        TakeReceipt();
    // Asked before the fields change: did the user go on to the next field, or click elsewhere?
    // Only in the first case is he led to a field that opens now, and not if FieldExit has sent
    // him back.
    const bool onward = ActiveControl() && ActiveControl() == FindNext(static_cast<TWinControl*>(sender), true);
    EnableFields();
    FieldExit(sender);
    if (TWinControl* next = FindNext(static_cast<TWinControl*>(sender), true); onward && ActiveControl() != sender)
        FocusControl(next);  // it may have been closed until now
}

void TQuickCashForm::DovizTipiExit(TComponent* sender)
{
    // As in CodeExit: a currency typed here opens the foreign amount, which Enter had just passed
    // over while it was closed.
    const bool onward = ActiveControl() == FindNext(DovizTipi, true);
    EnableFields();
    FieldExit(sender);
    if (onward && ActiveControl() != sender)
        FocusControl(FindNext(DovizTipi, true));
}

// Where the amount of a row is typed.
TWinControl* TQuickCashForm::AmountField() const
{
    // The foreign amount goes first, because the lira follow from it. Where both are closed, the
    // kind is what can still be changed.
    return DovizTutari->Enabled() ? DovizTutari.get()
        : Tutar->Enabled()        ? Tutar.get()
                                  : static_cast<TWinControl*>(Kinds);
}

void TQuickCashForm::KurEnter(TComponent*)
{
    if (Kur->AsFloat() == 0 || customersOfAnyCurrency.IsOn())
        Kur->SetFloat(RateOfDay());
    Kur->SelectAll();
}

double TQuickCashForm::RateOfDay() const { return GetKurFromQuery(DovizTipi->AsInteger(), {}, input.KsTarihi); }

// Lira, foreign amount and rate are one amount. What was typed last stands: the lira follow the other two, or else the
// rate follows the lira.
void TQuickCashForm::SettleAmounts()
{
    const TTahsilatList before = std::exchange(settled, Typed());
    if (!DovizTutari->Enabled() || (settled.Tutar == 0 && settled.DovTutar == 0))
        return;
    const TNDSVal decimals = GetNDSVal();
    // A new currency beside an unchanged rate still has the rate of the old currency, so the rate
    // of the day replaces it.
    const bool otherCurrency = settled.DovTip != before.DovTip && settled.Kur == before.Kur;
    // With both amounts present a rate of 0 is no lack: it is worked out from them below.
    const bool lacksRate = settled.Kur == 0 && (settled.DovTutar == 0 || settled.Tutar == 0);
    if (otherCurrency || lacksRate)
        Kur->SetFloat(settled.Kur = RateOfDay());
    const double lira = RoundToDecimals((long double)settled.DovTutar * settled.Kur, decimals[ndstTutar]);
    // Lira alone bring the foreign amount on a payment; on a collection the foreign amount stays
    // empty.
    if (settled.DovTutar == 0) {
        if (names.payment && settled.Kur > 0)
            DovizTutari->SetFloat(RoundToDecimals((long double)settled.Tutar / settled.Kur, decimals[ndstDovTutar]));
    } else if (settled.Tutar != 0 && settled.Tutar != before.Tutar) {
        // The lira were typed last: 2050 for 50 dollars makes the rate 41. If they already match,
        // the rate stays, since dividing rounded amounts could shift its last decimals.
        if (settled.Tutar != lira)
            Kur->SetFloat(RoundToDecimals((long double)settled.Tutar / settled.DovTutar, decimals[ndstKur]));
    } else if (std::tie(settled.DovTutar, settled.Kur) != std::tie(before.DovTutar, before.Kur))
        Tutar->SetFloat(lira);
    // Read again with the derived values, so that a second call without typing in between does not
    // take them for new input.
    settled = Typed();
}

// An empty amount in lira is offered what the document still lacks.
void TQuickCashForm::TutarEnter(TComponent*)
{
    SettleAmounts();
    // Of 1200 with 700 in the list, 500 is offered; if more than the total is there, 0. An opened
    // row is left out, as Total already counts it.
    if (settled.Tutar == 0 && !settled.DovTip && FTutarKontrol && OfDocument() && !edited)
        Tutar->SetFloat(std::max(RoundToDecimals((long double)input.TopTutar - Total(), GetNDSVal()[ndstTutar]), 0.0));
    Tutar->SelectAll();
}

// ---- Into the list, and out of it

bool TQuickCashForm::RowIsTyped() const
{
    // For a new row only the amounts count: a code or a note alone is not yet a row, and may be
    // left without a question.
    return edited ? Typed() != shown : Tutar->AsFloat() != 0 || DovizTutari->AsFloat() != 0;
}

// The opened row if it has a key and was not changed, otherwise null. StoreRow can then return it
// without saving.
const TTahsilatList* TQuickCashForm::StoredRow() const
{
    const TTahsilatList* row = edited ? &rows[*edited] : nullptr;
    return row && row->IncKeyNo && !RowIsTyped() ? row : nullptr;
}

std::optional<TTahsilatList> TQuickCashForm::StoreRow(TTahsilatFormInput& head)
{
    if (const TTahsilatList* row = StoredRow())
        return *row;
    const bool typed = RowIsTyped();
    const size_t chosen = edited.value_or(typed ? rows.size() : size_t(List->Row() - 1));
    if (!HasOwnRow() || (typed && !PostRow()) || !MayWork() || chosen >= rows.size())
        return {};
    const TQuickReceipt saved = SaveReceipt();
    head = saved.Header();
    // The index was found in the form's own list, so this counts on the saved rows keeping its
    // order.
    return saved.Rows().at(chosen);
}

void TQuickCashForm::golge_textEnter(TComponent*)
{
    // Who types the sums of a receipt over means its next one, not a further one; who passes a sum adds another.
    const size_t next = edited && (sumTyped || goesThrough) ? *edited + 1 : opened;
    // An untouched cash proposal below existing rows means that nothing more is to come, so the
    // focus goes on to the button.
    if (!edited && Kind() == ttNakit && !RowIsTyped() && !rows.empty())
        FocusLater(btnTamam);
    else if (PostRow()) {
        if (goesThrough = next < opened; goesThrough)
            EditRow(int(next));
    } else if (golge_text->Focused())
        FocusLater(Kinds);
}

// A customer whose account is kept in a foreign currency may pay in another one; where the company wants it, everybody
// is asked about. A row that is changed is asked about with the rate that it had.
bool TQuickCashForm::AskCustomerCurrency(TTahsilatList& line)
{
    const CachedRows card = ReadRows(
        "select dovizlimi, doviz_tipi from casabit where cari_kod=$1", {TextCell(input.CariKod)});
    // The currency of the account counts only where the customer has DOVIZLIMI set; otherwise he
    // is treated as one in lira.
    const int own = card.IsOn("DOVIZLIMI") ? card.Integer("DOVIZ_TIPI") : 0;
    const bool onAccount = !OfDocument() || input.AcikFaturaTah || input.IadeCaride
        || GetCachedParamQuery(names.payment ? PRM_AFATURA : PRM_SFATURA)->IsOn("KAPALIFATURACARI");
    // With CashInOwnCurrency on everybody is asked. Otherwise the row must reach the account,
    // differ from its currency and have no record of its own.
    const bool all = CashInOwnCurrency.IsOn(),
               needed = onAccount && own && own != line.DovTip && !KendiKaydiVar(line.TahTipi);
    if (!card.Found() || !(all || needed))
        return true;
    // What he owes in lira is paid in lira: currency 0 at rate 1, with no foreign amount and no
    // question.
    if (!all && line.DovTip == 0 && StaysInLira(input.CariKod, !names.payment, input.Entegrefkey)) {
        line.CariDovTip = 0;
        line.CariKur = 1;
        line.CariDovizTutar = input.CariDovizTutar = 0;
        return true;
    }
    TDovizKur before{.DovTip = card.Integer("DOVIZ_TIPI")};
    const bool again = edited && rows[*edited].CariDovizTutar != 0;
    if (again) {
        const TTahsilatList& row = rows[*edited];
        const double ofDay = GunlukKurOku(row.CariDovTip, input.KsTarihi, CevrimSecilsin, input.CariKod).Kur;
        const auto at = [&](double rate) {
            return rate > 0 ? RoundToDecimals((long double)row.Tutar / rate, GetNDSVal()[ndstDovTutar]) : 0;
        };
        // The rate kept in the row comes first. A row without one had the rate of the day if that
        // gives its foreign amount again; otherwise the two amounts are divided: 1000 lira that
        // count as 25 make 40.
        before = {row.CariDovTip,
            row.CariKur > 0                       ? row.CariKur
                : at(ofDay) == row.CariDovizTutar ? ofDay
                                                  : row.Tutar / row.CariDovizTutar};
    }
    const auto [currency, rate] = DovizKuruSor(before,
        {.DovizDegisir = all && !names.payment,
            .Tarih = input.KsTarihi,
            .CariKodu = input.CariKod,
            .EskiKurKalir = again});
    line.CariDovTip = currency;
    line.CariKur = rate;
    line.CariDovizTutar = rate != 0 ? RoundToDecimals((long double)line.Tutar / rate, GetNDSVal()[ndstDovTutar]) : 0;
    input.CariDovizTutar = line.CariDovizTutar;
    // Without a rate the row is refused, unless everybody is asked; then it is taken with a
    // foreign amount of 0.
    return all || rate > 0;
}

bool TQuickCashForm::PostRow()
{
    if (locked || !MayWork())
        return false;
    // First of all, since the checks and the rate question must see the final amounts, even if the
    // user never left the last field.
    SettleAmounts();
    TTahsilatList line = Typed();
    std::optional<TWayFault> fault = checks.Check(line);
    // The same paper or transfer may stand in the receipt once. The opened row does not count
    // against itself; for a new row edited is empty and differs from every index.
    for (size_t i = 0; i < rows.size(); i++)
        if (i != edited && KendiKaydiVar(line.TahTipi) && rows[i].TahTipi == line.TahTipi
            && rows[i].SozKodu == line.SozKodu)
            fault = {TWayField::Code, WhyNotFree(line.TahTipi, line.SozKodu, input.Entegrefkey)};
    if (fault) {
        TellOf(EditOf(fault->field), fault->reason);
        FocusLater(EditOf(fault->field)->CanFocus() ? static_cast<TWinControl*>(EditOf(fault->field)) : Kinds);
        return false;
    }
    // Comes after the checks, so that nobody is asked for a rate in a row that is then refused.
    if (!AskCustomerCurrency(line))
        return false;
    // Must precede the masking below: Proposal offers this number for the next card row, and a
    // masked one could not be used there.
    if (!line.KartNo.isEmpty())
        GlbKartNo = line.KartNo;
    line.KartNo = KartNoKodla(line.KartNo);
    // The head takes over the codes, from which Proposal starts the next row.
    input.ProjeKodu = line.ProjeKodu;
    input.PlasiyerKodu = line.PlasiyerKodu;
    input.ReferansKodu = line.ReferansKodu;
    input.DovTip = line.DovTip;
    input.PuanKullan = line.PuanKullan;
    (edited ? rows[*edited] : rows.emplace_back()) = line;
    RowsChanged();
    return true;
}

void TQuickCashForm::DeleteRow(TComponent*)
{
    const size_t index = edited.value_or(size_t(List->Row() - 1));
    if (index >= rows.size() || !MayWork())
        return;
    // The reason known to the form is told; without one, a general sentence for payments or
    // collections.
    if (locked) {
        const char* const settled = names.payment
            ? "belge ile ilgili ödeme işlemi yapıldığı için silemezsiniz."
            : "belge ile ilgili tahsilat işlemi yapıldığı için silemezsiniz.";
        ShowMessageDialog(whyLocked.isEmpty() ? settled : whyLocked, mkNotice);
        return;
    }
    if (ShowMessageDialog(Msg(-1398, "Delete the record?"), mkYesNoLoss) != mrYes)
        return;
    rows.erase(rows.begin() + long(index));
    RowsChanged();
}

void TQuickCashForm::RowsChanged()
{
    FBelgeDegistimi = input.BelgeDegisti = true;
    // Emptied before anything is drawn: after a deletion the index could point past the end or at
    // another row.
    edited.reset();
    ShowRows();
    NewRow();
}
