/*
 * Asks how much of the picked offers, orders or waybills goes into a new document, and under which
 * number, date and target. The constructor prepares the panels for the kind that is made; the
 * lines arrive afterwards through SipKalemleriYukle. Leaving a field checks it early, but
 * TamamClick checks again, and the Take methods write the answers into `source` after that has
 * passed. For transfers AltFat is not fixed: FollowTarget switches it between afDepo and
 * afLokalDepo, and the checks and the written header depend on it. The reads share one query
 * object, so a result must be used up before the next read.
 */
#include "module/invoice/form/sources/order_page/order_delivery_form.h"
#include "module/core/format/numbers.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/cards/customer.h"
#include "module/data/cards/official_number.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/pickers.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/ui/definitions/typed_fields.h"

// Read in two places that must agree: the label of girisdepokodu, and the swap of the two
// warehouses in TakeWarehouse.
static const TSpecialParam typedWarehouseGives{
    "FATURA", "SIPARISDEPOKODU", 43522, "A local transfer that is made of an order takes the goods"};

// The tag is chosen from `from`, not from the member `source`: the base class is built first, when
// the reference is not yet bound.
TSipOnaylama::TSipOnaylama(TComponent* owner, TAltFat kind, TGnlFat& from, const QString& deliveryCustomer)
    : TKorForm(owner, "SipOnaylama",
        {.tag = OfferKinds.contains(from.FAltFat)     ? 9846
                : WaybillKinds.contains(from.FAltFat) ? 2321
                                                      : 2320,
            .width = 900,
            .height = 520,
            .catalogue = 1}),
      AltFat(kind), source(from), delivery(deliveryCustomer)
{
    Position = poMainFormCenter;
    Iptal->ModalResult = mrCancel;
    new TTypedFields(*this);
    Iptal->Cancel = true;
    PrepareHeader();
    PrepareExpense();
    PrepareWarehouse();
    SipKalemListesi->SaveLayoutEnable = false;
    SipKalemListesi->OnValidate = Method(this, &TSipOnaylama::CheckQuantity);
    // The list is still empty here. SipKalemleriYukle fills it, and ShowLines then makes the grid
    // take over the rows.
    SipKalemListesi->BindToList(lines);
    // PrepareWarehouse may already have turned AltFat into afLokalDepo, so the number is proposed
    // for the kind that the caller asked for.
    ProposeNumber(kind);
}

void TSipOnaylama::PrepareHeader()
{
    const bool invoice = InvoiceKinds.contains(AltFat), received = IsReceived();
    for (TControl* part : std::initializer_list<TControl*>{GibNo, LabelOf(GibNo)})
        part->SetVisible(invoice || received);
    chbBForm->SetVisible(invoice);
    if (LinesOutliveHeaders(AltFat))  // orders have no official number
        UstNo->MaxLength = OfficialNumberLength;
    Picker("YeniCariReh").Lookup(SlipUsePicker(4));
    for (TControl* part : std::initializer_list<TControl*>{YeniCari, LabelOf(YeniCari), &Picker("YeniCariReh")})
        part->SetVisible(OfferKinds.contains(source.FAltFat));  // a request may be for somebody else
    // On a document that is not received, the official number can be changed by an AdminKullanici
    // alone.
    GibNo->SetEnabled(received || NeededSession().State().AdminKullanici);
    GibNo->TabStop = received;  // else it comes by itself: Tab goes from the date to the quantities
    chbBForm->TabStop = false;
    UstTarih->SetEditMask(GetDateEditMask());
    UstTarih->SetDate(GetWorkDate());
}

void TSipOnaylama::PrepareExpense()
{
    pnlAmbar->SetVisible(SlipKinds.contains(AltFat));
    const auto fill = [](TComboBox& list, const QStringList& items) {
        list.SetStyle(csDropDownList);
        list.Items.AddStrings(items);
        list.SetItemIndex(0);
    };
    // The first letter of each entry is data: ExpenseFits and TakeExpense read it back with
    // Text()[0]. The order counts as well, since cmbCikisChange hands the index to SlipUsePicker.
    fill(*cmbCikis,
        {"M " + Msg(1038, "Expense"), "S " + Msg(500, "Stock code"), "A " + Msg(3227, "Main group"),
            "G " + Msg(3228, "Group"), "F " + Msg(1042, "Customer")});
    // Here the letter is part of most of the messages themselves, so a translation has to keep it
    // in front; TakeExpense stores it as AmbHarTur.
    fill(*cmbHareketTuru,
        {Msg(2290, "A Carried over"), Msg(2291, "B Between warehouses"), Msg(2292, "C Production"),
            Msg(2293, "D Miscellaneous"), "F " + Msg(1182, "Subcontract")});
    // Gives the account picker its lookup for the first entry, before the user has changed
    // anything.
    cmbCikisChange(nullptr);
}

void TSipOnaylama::PrepareWarehouse()
{
    const bool transfer = TransferKinds.contains(AltFat);
    pnlDepo->SetVisible(transfer);
    if (typedWarehouseGives.IsOn())
        LabelOf(girisdepokodu)->Tag = 508;
    GidDepo->SetStyle(csDropDownList);
    // The session's own branch is left out, because a transfer inside it is chosen with
    // TransDepoSube instead.
    for (query.RecSQL("Select SUBE_KODU,UNVAN From SUBELER Where AKTIF = 'E' And SUBE_KODU <> "
             + QString::number(NeededSession().Branch()) + " Order By SUBE_KODU");
         !query.Eof(); query.Next()) {
        // `branches` and the items of GidDepo grow together; TargetBranch uses the item index to
        // find the branch number.
        branches.push_back(query.Fields(0).AsInteger());
        GidDepo->Items.Add(query.Fields(0).AsString() + '-' + query.Fields(1).AsString());
    }
    GidDepo->SetItemIndex(branches.empty() ? -1 : 0);
    // Without another active branch the transfer can only be local, so the box is checked and
    // locked. Otherwise it follows the kind asked for, and can be changed where the company has
    // LocalDepo 'E'.
    TransDepoSube->ShowState(AltFat == afLokalDepo || branches.empty() ? cbChecked : cbUnchecked);
    TransDepoSube->SetEnabled(!branches.empty() && NeededSession().Company().LocalDepo == 'E');
    DCariKodu->SetText(transfer ? delivery : QString());
    Picker("DCariKoduReh").Lookup(SlipUsePicker(4));
    FollowTarget();
}

// The name must be one given as .button in the header. A component of another type makes the cast
// to a reference throw std::bad_cast.
TRehberBtn& TSipOnaylama::Picker(const char* name) { return dynamic_cast<TRehberBtn&>(*FindComponent(name)); }

// Returns false in every case, so that a check can report and fail in one expression.
bool TSipOnaylama::Refuse(TWinControl* field, const QString& why)
{
    ShowMessageDialog(why, mkNotice);
    FocusAndSelect(field, true);
    return false;
}

// ---- Where the goods go

int TSipOnaylama::TargetBranch() const
{
    return TransDepoSube->Checked() || GidDepo->ItemIndex() < 0
        ? NeededSession().Branch()
        : branches[size_t(GidDepo->ItemIndex())];
}

void TSipOnaylama::FollowTarget()
{
    // While the panel is hidden, AltFat must stay the kind that the constructor got; going on
    // would turn an invoice into a transfer.
    if (!pnlDepo->Visible())
        return;
    AltFat = TransDepoSube->Checked() ? afLokalDepo : afDepo;
    GidDepo->SetEnabled(AltFat == afDepo);
    TRehberBtn& depots = Picker("RhbDepo");
    static const TPickerDef depotsOfBranch{"STOKDP", {{"DEPO_KODU", "#508"}, {"DEPO_ISMI", "#9243"}}, "#9244"};
    depots.Lookup(depotsOfBranch);
    depots.LURestriction.And("SUBE_KODU = $1", {QString::number(TargetBranch())});
    OfferNumberInSeries();
}

void TSipOnaylama::cmbCikisChange(TComponent*)
{
    // With nothing selected the index is -1; the first entry's picker is used then.
    Picker("RehberBtn1").Lookup(SlipUsePicker(std::max(cmbCikis->ItemIndex(), 0)));
}

bool TSipOnaylama::WarehouseFits()
{
    const int depot = StrToIntNoSeparators(girisdepokodu->Text());
    const bool oneDepot = AltFat == afDepo && !depot
        && !query.RecSQL(Sql("Select 1 From TBLPARAM Where SUBE_KODU = %1 And LOCAL_DEPO = 'E'", TargetBranch()));
    // Warehouse 0 passes for a transfer to another branch if TBLPARAM does not mark that branch
    // with LOCAL_DEPO 'E'. In all other cases the warehouse must belong to the target branch and
    // not be locked; an empty DEPO_KILITLE counts as open.
    if (!oneDepot
        && !query.RecSQL(Sql("Select 1 From TBLSTOKDP Where DEPO_KODU = %1 And SUBE_KODU = %2 And "
                             "Coalesce(DEPO_KILITLE, 'H') <> 'E'",
            depot, TargetBranch())))
        return Refuse(girisdepokodu, Msg(9849, "The branch has no such open warehouse."));
    if (AltFat != afLokalDepo)
        return true;
    // Inside a branch, goods cannot move to the warehouse they leave from. Rows set to 0 don't
    // count: with target 5 and lines from 5 and 7, the first is refused until its quantity and
    // free goods are 0.
    const QSet<int> leftOut = LeftOut();
    QStringList same;
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList())
        if (line->DEPO_KODU == depot && !IsWithin(leftOut, *line))
            same += line->STra_KOD;
    return same.isEmpty()
        || Refuse(girisdepokodu, Msg(3363, "These stocks leave from the same") + '\n' + same.join('\n'));
}

bool TSipOnaylama::DCariKoduKontrol()
{
    // The card only proves that the customer exists; TakeWarehouse reads it again into the header.
    TCariMas card;
    return CariBilgiGetir(DCariKodu->Text().trimmed(), card, query)
        || Refuse(DCariKodu, Msg(9231, "There is no customer with this code."));
}

// The user may go back to name another branch, or give up.
void TSipOnaylama::girisdepokoduExit(TComponent*)
{
    const TWinControl* next = ActiveControl();
    if (girisdepokodu->AsInteger() && next != Iptal && next != GidDepo && next != TransDepoSube)
        WarehouseFits();
}

void TSipOnaylama::DCariKoduExit(TComponent*)
{
    if (!DCariKodu->Text().trimmed().isEmpty() && ActiveControl() != Iptal)
        DCariKoduKontrol();
}

bool TSipOnaylama::ExpenseFits()
{
    QString account = edtMasraf->Text().trimmed(), name;
    if (!FindExpense(query, cmbCikis->Text()[0], account, true, name))
        return Refuse(edtMasraf, Msg(9232, "There is no account with this code."));
    // TakeExpense reads the account from this field again, so the corrected spelling has to be put
    // back.
    edtMasraf->SetText(account);  // as it is written on its card
    return true;
}

bool TSipOnaylama::TargetFits()
{
    if (pnlAmbar->Visible())
        return ExpenseFits();
    // A local transfer needs no customer, but one that is typed must exist.
    const bool mayLackCustomer = AltFat == afLokalDepo && DCariKodu->Text().trimmed().isEmpty();
    return !pnlDepo->Visible() || (WarehouseFits() && (mayLackCustomer || DCariKoduKontrol()));
}

void TSipOnaylama::TakeWarehouse()
{
    const bool local = AltFat == afLokalDepo;
    const QString customer = DCariKodu->Text().trimmed();
    const int depot = StrToIntNoSeparators(girisdepokodu->Text());
    TUstBilgiler& header = source.Ust;
    header.Cari_Kod2 = customer;
    if (local)
        header.Cari.Kod = QString(15, '0');
    else {  // who gets the goods owes them, and not whose order asks for them
        CariBilgiGetir(customer, header.Cari, query);
        header.GirisCikisKod.Giris = int16_t(TargetBranch());
        header.GirisCikisKod.Cikis = int16_t(NeededSession().Branch());
    }
    const bool typedGives = local && typedWarehouseGives.IsOn();
    // TakeQuantities has already removed the lines that stay behind, so these are the ones that
    // go.
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList()) {
        line->Gir_Depo_Kodu = int16_t(depot);
        if (typedGives)
            std::swap(line->Gir_Depo_Kodu, line->DEPO_KODU);
    }
}

void TSipOnaylama::TakeExpense()
{
    TUstBilgiler& header = source.Ust;
    const QString account = edtMasraf->Text().trimmed();
    const QChar place = cmbCikis->Text()[0];
    header.CikisYeri = place;
    // The customer has to be saved in Cari_Kod2 first, as the next line puts the account in its
    // place.
    header.Cari_Kod2 = header.Cari.Kod;
    header.Cari.Kod = account;
    header.AmbHarTur = cmbHareketTuru->Text()[0];
    for (const TGnlKalemPtr& line : source.FGnlKalemler.KlmList()) {
        QString expense;
        GetMasrafKodu(query, line->STra_KOD, account, expense, QString(place));
        line->Ekalan = expense;
    }
}

// Nothing is taken before all of it fits: whoever is sent back may change the quantities, too.
void TSipOnaylama::TamamClick(TComponent*)
{
    // Does what leaving the number or date would do, in case the user confirms while still in that
    // field.
    UstNoExit(nullptr);
    // The checks stop at the first refusal, so the user gets one message at a time and the cursor
    // in the field concerned.
    if (!NumberFits() || !AnythingGoes() || !TargetFits())
        return;
    // Has to come after all checks, since WarehouseFits looks at the rows' lines through LeftOut,
    // and before the other Take methods, which run over the lines that remain.
    TakeQuantities();
    if (pnlDepo->Visible())
        TakeWarehouse();
    if (pnlAmbar->Visible())
        TakeExpense();
    // Where the field is hidden, the header keeps the official number it has.
    if (GibNo->Visible())
        source.Ust.Gib_Fatirs_No = GibNo->Text().trimmed();
    source.Ust.BForm = chbBForm->Checked() ? "E" : "H";
    ModalResult = mrOk;
}
