// What a transport carries, what that costs, and how the cost is posted.
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/data/cards/exchange_rates.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/booked.h"
#include "module/invoice/document/totals/withholding_codes.h"
#include "module/logistics/screens/transport/transport_form.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"
#include "platform/ui/loss_question.h"

// Lists and moves the documents of a transport, turns its measures into a cost and hands that cost
// to the posting. Adding and removing write by the number on the row and then list both grids
// again. The measures go into the row, btnHesaplaClick makes gross and net of them, and SumUp
// keeps the total and its value in currency in step with net, extra costs and rate. btnTamamClick
// checks the posting choices, sums up once more and passes row and choices to ConfirmTransport.
// These steps share the row, the direction and the rate shown, so a change to one of them has to
// go through SumUp.
GRID_FIELDS(TTransportDocument, GRID_FIELD(Secim, .msg = 9840, .width = 40, .editable = true),
    GRID_FIELD(SiraNo, .msg = 1928, .width = 48), GRID_FIELD(BelgeTipiAdi, .msg = 2198, .width = 110),
    GRID_FIELD(BelgeNo, .msg = 1114, .width = 140), GRID_FIELD(Tarih, .msg = 2318, .width = 100),
    GRID_FIELD(CariKod, .msg = 943, .width = 130), GRID_FIELD(CariAdi, .msg = 2503, .width = 240),
    GRID_FIELD(GenelToplam, .msg = 1628, .width = 130, .nds = ndstTutar),
    GRID_FIELD(Miktar, .msg = 997, .width = 130, .nds = ndstMiktar))

// ---- Documents

void TNakliye::SetUpDocuments()
{
    // The lower grid holds what the transport carries, the upper one what may still be added.
    xgSecilmisBelgeler->BindToList(carriedDocuments);
    sgTumBelgeler->BindToList(freeDocuments);
    OfferColumns(*sgTumBelgeler, {"Miktar"}, false);
    OfferColumns(*xgSecilmisBelgeler, {"Tarih", "GenelToplam"}, false);
    pnlSecilmis->SetHeight(200);
}

// The pickers list the kinds that the search does, and the number leads to the program of its kind.
void TNakliye::BelgeTipClick(TComponent*)
{
    if (!xqNakliye->Active())
        return;
    const auto kind = TCarriedKind(BelgeTip->ItemIndex());
    neNo.Restrict({CarriedKindCondition(Incoming(), kind).text, {}});
    if (kind != TCarriedKind::All) {
        // The first index is the direction, 0 for outgoing and 1 for incoming, the second the
        // kind. Incoming with kind 0 thus takes the 4. All has no single program and must not get
        // here; a further kind needs a further column in both rows.
        const int programs[][3] = {{3, 11, 1}, {4, 11, 2}};
        neNo.LinkLabel(1, programs[Incoming()][int(kind)], "Numara");
    }
}

void TNakliye::ListDocuments()
{
    // Run by hand because DirectionClick does not restrict the number pickers; the direction may
    // have changed since a kind was last clicked.
    BelgeTipClick(nullptr);
    for (TKorMaskEdit* day : {neTar.From.get(), neTar.To.get()})
        if (!day->Date().isValid())
            return FocusLater(day);
    freeDocuments = ListFreeDocuments({.incoming = Incoming(),
        .kind = TCarriedKind(BelgeTip->ItemIndex()),
        .dates = neTar.Dates(),
        .numbers = neNo.Codes(),
        .customers = neCari.Codes()});
    // Read again together with the free ones, since adding or removing moves a document from one
    // list to the other.
    carriedDocuments = ListCarriedDocuments(Number());
    sgTumBelgeler->ApplyChanges();
    xgSecilmisBelgeler->ApplyChanges();
}

void TNakliye::btnEkleClick(TComponent*)
{
    // Another user may have taken a document since it was listed. Those come back as lost, and the
    // lists are refreshed before the message names them.
    const QStringList lost = AddCarriedDocuments(Number(), sgTumBelgeler->Marked<TTransportDocument>());
    ListDocuments();
    if (!lost.isEmpty())
        ShowMessageDialog(Msg(37035, "Another transport has taken %1").arg(lost.join(", ")), mkWarning);
}

void TNakliye::btnCikarClick(TComponent*)
{
    RemoveCarriedDocuments(Number(), xgSecilmisBelgeler->Marked<TTransportDocument>());
    ListDocuments();
}

void TNakliye::btnToplamlarClick(TComponent*)
{
    const TTransportMeasures found = MeasureTransport(Number(), Incoming(), Value("ARACKODU"));
    // Overwrites the three measures on the row, also figures typed by hand, but does not post
    // them. The page is changed even if the row cannot be edited.
    if (xqNakliye->Edit())
        for (const auto& [column, value] : {std::pair{"TOPLAMMESAFE", found.distance}, {"TOPLAMAGIRLIK", found.weight},
                 {"BIRIMMALIYET", found.unitCost}})
            xqNakliye->FieldByName(column).Set(value);
    if (pcNakliye->SelectPage(tsToplamlar))
        FocusLater(HesSekGrp);
}

// F5 stores the first page, lists and adds documents, and calculates and confirms their cost.
void TNakliye::KorDSMes(TNavAction action)
{
    TFormChild::KorDSMes(action);
    // The inherited call comes first, as it handles the post itself; a row that is still new
    // afterwards has no number to which documents could be tied.
    if (action != naPost || !IsStored())
        return;
    if (pcNakliye->ActivePage() == tsToplamlar) {
        // Confirms where that is allowed and otherwise only calculates.
        Click(btnTamam->Enabled() ? *btnTamam : *btnHesapla);
        return;
    }
    if (pcNakliye->ActivePage() == tsBelge) {
        // Marked documents win over the place of the focus, so a selection is added before
        // anything else. Without marks, the key searches while the focus is in the search panel
        // and goes on to the totals from elsewhere.
        if (!sgTumBelgeler->Marked<TTransportDocument>().empty())
            return void(Click(*btnEkle));
        if (!pnlSorgu->Contains(ActiveControl()))
            return void(Click(*btnToplamlar));
        ListDocuments();
    } else if (!pcNakliye->SelectPage(tsBelge))
        return;
    // Reached after a search, or from the first page once the page of documents could be opened.
    FocusLater(sgTumBelgeler);
}

// ---- Costs

void TNakliye::SetUpCosts()
{
    // One line for each cost, in the order of Costs. The index into that array is not checked, so
    // a seventh line needs a larger array too. A null name leaves the control out, and a number
    // above 0 goes into the title that the extra costs share.
    static const struct {
        const char *column, *withholding, *description;
        int title, number;
    } columns[] = {{"TASIMABRUTMALIYET", nullptr, nullptr, 37019, 0},
        {"TASIMANETMALIYET", "TASTEV_KOD", nullptr, 37020, 0},
        {"EKMALIYET1", "EXMAL1TEV_KOD", "EKMALIYETACK1", 37021, 1},
        {"EKMALIYET2", "EXMAL2TEV_KOD", "EKMALIYETACK2", 37021, 2},
        {"EKMALIYET3", "EXMAL3TEV_KOD", "EKMALIYETACK3", 37021, 3},
        {"EKMALIYET4", "EXMAL4TEV_KOD", "EKMALIYETACK4", 37021, 4}};
    const auto heading = [&](int text) {
        auto* label = new TKorLabel(this);
        label->SetParent(grpMaliyet);
        label->SetCaption(InvoiceText(text));
        return label;
    };
    std::vector<std::vector<TControl*>> rows;
    const bool currencies = NeededSession().Company().DovizTakibi == 'E';
    withholdingCodes = heading(37025);
    withholdingCodes->KorFormLink() = {.ModulNo = 1, .ProgramNo = 77, .Controls = {{"OzelKod", {}}}};
    withholdingCodes->SetKorFormLinkEnabled(true);
    // The cells must match those of the rows below: title, amount, amount in currency, withholding
    // code, its picker, description. The nulls keep the places of title and picker.
    rows.push_back(
        {nullptr, heading(37032), currencies ? heading(37024) : nullptr, withholdingCodes, nullptr, heading(731)});
    for (size_t i = 0; const auto& [column, withholding, description, title, number] : columns) {
        TCost& cost = Costs[i++];
        const QByteArray text = number ? InvoiceText(title).arg(number).toUtf8() : InvoiceText(title).toUtf8(),
                         inCurrency = QByteArray(column) + "_DOV";
        cost.amount = new TDBNumber(this, column);
        SetupControl(cost.amount, grpMaliyet,
            {.text = text, .chars = 16, .nds = ndstTutar, .source = dsNakliye, .field = column}, nullptr);
        cost.amount->OnExit = Method(this, &TNakliye::CostExit);
        std::vector<TControl*> row{LabelOf(*cost.amount), cost.amount};
        // Named after the column with _DOV behind it, such as EKMALIYET1_DOV.
        cost.inCurrency = new TKorEdit(this, inCurrency);
        SetupControl(cost.inCurrency, grpMaliyet, {.chars = 16, .nds = ndstDovTutar}, nullptr);
        cost.inCurrency->SetReadOnly(true);
        cost.inCurrency->TabStop = false;
        cost.inCurrency->SetVisible(currencies);
        row.push_back(cost.inCurrency);
        if (withholding) {
            const QByteArray button = QByteArray(withholding) + "RehBtn";
            cost.withholding = new TDBKEdit(this, withholding);
            SetupControl(cost.withholding, grpMaliyet,
                {.chars = 10, .button = button, .lookup = &WithholdingCodes, .source = dsNakliye, .field = withholding},
                nullptr);
            cost.withholding->OnEnter = Method(this, &TNakliye::WithholdingEnter);
            cost.withholding->OnExit = Method(this, &TNakliye::WithholdingExit);
            // The picker takes a cell of its own, which is why the heading row has a null behind
            // the withholding title.
            row.insert(row.end(), {cost.withholding, &PickerOf(*cost.withholding)});
        }
        if (description) {
            cost.description = new TDBKEdit(this, description);
            SetupControl(
                cost.description, grpMaliyet, {.chars = 24, .source = dsNakliye, .field = description}, nullptr);
            row.push_back(cost.description);
        }
        rows.push_back(row);
    }
    // The first cell waits for the label of the total, which exists only once SetupControl has
    // made it.
    std::vector<TControl*> totals{nullptr};
    for (const auto& [column, title, kind] :
        {std::tuple{"TOPLAMMALIYET", 37022, ndstTutar}, {"TOPLAMDOVMALIYET", 0, ndstDovTutar}}) {
        auto* total = new TDBNumber(this, column);
        SetupControl(total, grpMaliyet,
            {.label = title, .chars = 16, .nds = kind, .source = dsNakliye, .field = column}, nullptr);
        total->SetReadOnly(true);
        total->TabStop = false;
        totals.push_back(total);
    }
    totals[0] = LabelOf(*totals[1]);
    totals[2]->SetVisible(currencies);
    rows.push_back(totals);
    ArrangeTable(*grpMaliyet, rows);
    // Without currency tracking, the currency and its rate are hidden together with the currency
    // column above.
    for (TControl* part : {static_cast<TControl*>(DovTip), static_cast<TControl*>(neKur)})
        ShowField(*part, currencies, part == DovTip ? "DovTipRehBtn" : nullptr);
}

// VAT is withheld from what comes in, where the branch withholds it from purchases at all.
void TNakliye::AllowWithholding()
{
    const auto purchases = GetCachedParamQuery(PRM_AFATURA);
    // Depends on the direction, so DirectionClick has to call this again. Codes already on the row
    // are not cleared, only closed to the user.
    const bool allowed = Incoming() && IsVersionAtLeast(9, 0, 36) && purchases->IsOn("FAT_ALTM2_VARMI")
        && purchases->Text("FAT_ALTM2_TANIM") == "TEVKİFAT";
    for (const TCost& cost : Costs)
        if (cost.withholding) {
            cost.withholding->SetEnabled(allowed);
            PickerOf(*cost.withholding).SetEnabled(allowed);
        }
    withholdingCodes->SetEnabled(allowed);
}

// The title above all of them leads to the code where the user is.
void TNakliye::WithholdingEnter(TComponent* sender)
{
    withholdingCodes->KorFormLink().Controls[0].RefCtrlName = TRef<TWinControl>(static_cast<TDBKEdit*>(sender));
}

void TNakliye::WithholdingExit(TComponent* sender)
{
    auto* field = static_cast<TDBKEdit*>(sender);
    const QString code = field->Text().trimmed();
    // The code has to be known on the day of the transport, not today.
    const QDateTime day = xqNakliye->FieldByName("NAKLIYETARIHI").AsDateTime();
    if (!code.isEmpty() && !TTevkifatManager().FindKey(NeededSession().Branch(), code, day))  // as its voucher does
        FocusLater(field);
}

TNakliye::TRated TNakliye::Rated() const
{
    return {xqNakliye->FieldByName("DOVTIP").AsInteger(), xqNakliye->FieldByName("NAKLIYETARIHI").AsDateTime()};
}

// Who only passes the currency keeps the rate that was agreed.
void TNakliye::DovTipExit(TComponent*)
{
    const int kind = NeededSession().Company().DovizCevrim;
    const TRated wanted = Rated();
    // The exchange stands first, so the pair is remembered whatever the rate is. With currency 1
    // and a rate of 40 typed in, leaving the field again keeps 40; changing to currency 2, or to
    // another day, fetches a rate. A rate of 0 is fetched again as well.
    const bool known = std::exchange(rated, wanted) == wanted && neKur->AsFloat() > 0;
    if (InCurrency() && kind > 0 && !known)
        neKur->SetFloat(RateOn({.currency = wanted.first, .day = wanted.second, .kind = kind}));
    // Also run when nothing was fetched: going back to local currency has to set the total in
    // currency to 0.
    neKurExit(nullptr);
}

void TNakliye::neKurExit(TComponent*)
{
    // With a currency but no rate, SumUp would raise its warning; a user who is only passing
    // through is spared that until the rate is needed.
    if (!InCurrency() || neKur->AsFloat() > 0)
        SumUp();
}

void TNakliye::btnHesaplaClick(TComponent*)
{
    const long double weight = Amount("TOPLAMAGIRLIK"), distance = Amount("TOPLAMMESAFE"),
                      unitCost = Amount("BIRIMMALIYET");
    enum : int { ByWeight, ByDistance, ByBoth, ByDocuments };
    // Stays 0 if no way of calculating is chosen. By weight, 12.5 at a unit cost of 40 gives 500;
    // by both, a distance of 100 and a unit cost of 0.4 give the same 500.
    long double gross = 0;
    switch (HesSekGrp->ItemIndex()) {
    case ByWeight: gross = weight * unitCost; break;
    case ByDistance: gross = distance * unitCost; break;
    case ByBoth: gross = distance * weight * unitCost; break;
    case ByDocuments: gross = FreightOfDocuments(Number()); break;
    }
    const double amount = RoundToDecimals(gross, GetNDSVal()[ndstTutar]);
    SetAmount("TASIMABRUTMALIYET", amount);
    TXQuery stored;  // a net cost that was agreed and saved stays
    // Asks the table and not the row, so a net cost that was typed but not yet saved is replaced.
    // With 450 saved and a gross of 500, net is left alone; with 0 saved it becomes 500.
    if (!stored.RecSQL(Sql("Select TASIMANETMALIYET From NAKLIYE Where NAKLIYENO = %1", Number()))
        || stored.Fields(0).AsFloat() == 0)
        SetAmount("TASIMANETMALIYET", amount);
    SumUp();
}

void TNakliye::CostExit(TComponent*) { SumUp(); }

void TNakliye::SumUp()
{
    // Gross is left out, being only the basis for net. A net of 450 with extras of 30 and 20 makes
    // 500, which at a rate of 40 is 12.5 in currency.
    long double total = Amount("TASIMANETMALIYET");
    for (const char* extra : {"EKMALIYET1", "EKMALIYET2", "EKMALIYET3", "EKMALIYET4"})
        total += Amount(extra);
    const double rounded = RoundToDecimals(total, GetNDSVal()[ndstTutar]);
    SetAmount("TOPLAMMALIYET", rounded);
    if (InCurrency()) {
        if (neKur->AsFloat() <= 0) {
            // Asked for before the warning, which ends the method here and so keeps the division
            // below from a rate of 0.
            FocusLater(neKur);
            RaiseWarning(Msg(37037, "The exchange rate is missing."));
        }
        SetAmount("TOPLAMDOVMALIYET", rounded / neKur->AsFloat());  // not rounded: the rate is found by it again
    } else
        SetAmount("TOPLAMDOVMALIYET", 0);
    ShowInCurrency();
}

void TNakliye::ShowInCurrency()
{
    // Without a currency or a rate the cells are emptied rather than set to 0, so no old
    // conversion stays beside a new amount.
    const double rate = neKur->AsFloat();
    for (const TCost& cost : Costs)
        if (InCurrency() && rate > 0)
            cost.inCurrency->SetFloat(cost.amount->AsFloat() / rate);
        else
            cost.inCurrency->Clear();
}

// ---- Posting

void TNakliye::cmbkayitSecimExit(TComponent*)
{
    const int kind = cmbkayitSecim->ItemIndex();
    for (TComboBox* list : {cmbalishesabi.get(), cmbDagitim.get()}) {
        const bool posted = kind > pcNone;
        // A default is set only when posting is switched on or off, or when nothing is chosen yet.
        // Going from cash to voucher therefore keeps the account and distribution the user picked,
        // and running the handler again on exit changes nothing.
        if (posted != list->Enabled() || (posted && list->ItemIndex() < 0))
            list->SetItemIndex(!posted ? -1 : list == cmbalishesabi.get() ? UsualExpenseAccount(Number()) : 0);
        list->SetEnabled(posted);
    }
    const auto allow = [&](TWinControl& field, bool on, const char* otherwise) {
        if (!on)
            field.SetText(otherwise);
        field.SetEnabled(on);
        // Found by name, such as neKasaKodRehBtn; a field without a picker, like edtKdvOran,
        // simply gets none.
        if (auto* button = dynamic_cast<TRehberBtn*>(FindComponent(field.Name() + "RehBtn")))
            button->SetEnabled(on);
    };
    allow(*neKasaKod, kind == pcCash, "");
    allow(*edtKdvOran, kind == pcVoucher, "0");
    allow(*edtHesapKod, kind == pcVoucher, "");
    // Not passed through allow, so the due date keeps its content when the field is closed.
    neVadeTarih->SetEnabled(kind == pcVoucher);
}

void TNakliye::neKasaKodExit(TComponent*)
{
    const QString code = neKasaKod->Text().trimmed();
    if (!code.isEmpty() && !TXQuery().RecSQL(Sql("Select KSMAS_KOD From KASAMAS Where KSMAS_KOD = %1", code)))
        FocusLater(neKasaKod);
}

void TNakliye::edtKdvOranExit(TComponent*)
{
    // An account the user has typed survives when the rate is only passed; an empty one is
    // proposed again each time.
    const bool isNew = passed.IsNew(*edtKdvOran) || edtHesapKod->Text().trimmed().isEmpty();
    if (!isNew || edtKdvOran->Text().trimmed().isEmpty())
        return;
    const TFatura_entegre& accounts = NeededSession().Company().Ent_F;
    // Rounded because the comparison below is for exact equality.
    const double rate = RoundToDecimals(edtKdvOran->AsFloat(), GetNDSVal()[ndstOran]);
    // The company's table is read from 1 to 7, and the first matching rate wins. If none matches,
    // the account stays as it is.
    for (int i = 1; i <= 7; i++)
        if (accounts.VATRatio[i] == rate)
            return edtHesapKod->SetText(accounts.DiscountedVATAccCode[i]);
}

// His invoice may be in the books, which owe him the same.
bool TNakliye::MayCountTwice()
{
    TUstBilgiler invoice;
    invoice.Gib_Fatirs_No = Value("NAKFATNO");
    invoice.Tarih = xqNakliye->FieldByName("NAKLIYETARIHI").AsDateTime();
    const TSuppliersDocument his{
        .official = invoice.Gib_Fatirs_No, .customer = Value("NAKCARKOD"), .kinds = "2", .own = &invoice};
    // Without an invoice number there is nothing to look for, and the posting goes on without a
    // question.
    const auto booked = his.official.isEmpty() ? std::nullopt : Ask(BookedAlready(his));
    // True means go on: either nothing was found in the books, or the user accepts the second
    // posting.
    return !booked
        || ShowMessageDialog(booked->Explain(his) + "\r\n" + Msg(37535, "The transport posts the same freight") + "\r\n"
                   + Msg(1777, "Go on?"),
               mkYesNoLoss)
        == mrYes;
}

void TNakliye::btnTamamClick(TComponent*)
{
    // The checks run from missing entries to questions, so nobody is asked to confirm a posting
    // that cannot be made anyway. Each one that fails returns before the row is confirmed.
    const int kind = cmbkayitSecim->ItemIndex();
    if (kind == pcCash && neKasaKod->Text().trimmed().isEmpty())
        return FocusLater(neKasaKod);
    if (kind == pcVoucher && Value("NAKCARKOD").isEmpty()) {
        ShowMessageDialog(Msg(3336, "A voucher needs the account"), mkNotice);
        return;
    }
    // A filled ENTEGREFKEY marks a cost that is already posted; confirming without a posting then
    // needs a yes.
    if (kind == pcNone && !Value("ENTEGREFKEY").isEmpty()
        && ShowMessageDialog(Msg(37049, "The cost of this transport is posted"), mkYesNoLoss) != mrYes)
        return FocusLater(cmbkayitSecim);
    if (kind > pcNone && !MayCountTwice())
        return FocusLater(cmbkayitSecim);
    SumUp();  // the last field may not have been left
    // The kind stays empty unless cash or voucher is chosen. The lists stand at -1 when closed,
    // which max turns into 0 so that the values stay in range.
    TTransportPosting posting{.kind = std::nullopt,
        .expenseAccount = std::max(cmbalishesabi->ItemIndex(), 0),
        .distribution = TDagitimTip(std::max(cmbDagitim->ItemIndex(), 0)),
        .rate = neKur->AsFloat(),
        .cashRegister = neKasaKod->Text().trimmed(),
        .vatRate = edtKdvOran->AsFloat(),
        .vatAccount = edtHesapKod->Text().trimmed(),
        .dueDate = neVadeTarih->Date(),
        .caption = Caption()};
    if (kind > pcNone)
        posting.kind = kind == pcCash ? etKasa : etDekont;
    ConfirmTransport(*xqNakliye, posting);
    // Kept before BeginNew puts a new record in place of this one, as the message still has to
    // name the confirmed number.
    const QString confirmed = Number();
    BeginNew();
    SbInfo->SetPanel(4, Msg(9871, "Document %1 is saved.").arg(confirmed));
}
