/*
 * Turns the code in TesKod into the delivery customer of the document: his card goes into the
 * header's TesCari and his address into the delivery block of the form. Leaving the field runs the
 * check, which reads the card, looks for a reason to refuse it and then either puts the former
 * card back or keeps the new one. Which card is read depends on the transit tick and on the
 * customer in the header, so that customer has to be current first. The menu commands work on the
 * same fields and on the lines.
 */
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/customer.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/menus/form_menus.h"
#include "module/invoice/params/param_record.h"
#include "module/ui/framework/programs.h"
#include "module/ui/links/form_link.h"

// Goods in transit go on to a customer with an ordinary card.
static bool InTransit(const TGnlFatFrm& form)
{
    // All three are needed: the kind, the parameter at 'E' and the tick on this document. A tick
    // alone changes nothing.
    return form.AltFat == afAIrs && form.GnlPrm->TRANSIT_IRS == 'E' && IsTicked(form.Transit_irs);
}

// The customer may take his goods himself: documents that are made of others say so.
static bool NamesDeliveryCard(const TGnlFatFrm& form)
{
    // A code equal to that of the document's customer means his ordinary card. With customer C1,
    // typing C1 gives false and typing D5 gives true, unless the goods are in transit.
    return !InTransit(form) && TextOf(form.TesKod) != form.GnlFat->Ust.Cari.Kod;
}

// Reads straight into the header's TesCari, so a caller that may still reject the card has to keep
// a copy of the old one.
static bool ReadDeliveryCustomer(TGnlFatFrm& form)
{
    return CariBilgiGetir(
        TextOf(form.TesKod), form.GnlFat->Ust.TesCari, *form.Query2, {.deliveryCustomer = NamesDeliveryCard(form)});
}

// Why the goods cannot go to the one in TesKod: a message, or 0.
static int DeliveryRefusal(TGnlFatFrm& form)
{
    // Both are references: after the read below, receiver is the card just found, not the one from
    // before.
    const TUstBilgiler& header = form.GnlFat->Ust;
    const TCariMas& receiver = header.TesCari;
    if (!ReadDeliveryCustomer(form))
        return 9231;
    // The general rules come first, and their message wins over the one for a carrier who is the
    // customer himself.
    if (const int refusal = WhyNotDelivered(*form.GnlFat, receiver, header.Cari.Kod, DateOf(form.Tarih)))
        return refusal;
    // Here the field names who carries the goods.
    return IsSalesWaybillOption(*form.GnlPrm, form.AltFat) && receiver.Kod == header.Cari.Kod ? 22503 : 0;
}

bool CheckDeliveryCustomer(TGnlFatFrm& form)
{
    TCariMas& receiver = form.GnlFat->Ust.TesCari;
    // An empty field is a valid answer that clears card and block, except for a document flagged
    // fgTransIrs, which has to name a receiver.
    if (TextOf(form.TesKod).isEmpty()) {
        if (form.GnlFat->Flagler.contains(fgTransIrs))
            return form.Refuse(form.TesKod, 22504);
        receiver = {};
        form.FillDeliveryBlock(false);
        return true;
    }
    // The copy is taken before DeliveryRefusal, because that overwrites TesCari even when it ends
    // in a refusal. Without it a rejected code would leave its card in the header.
    const TCariMas before = receiver;
    if (const int refusal = DeliveryRefusal(form)) {
        receiver = before;
        return form.Refuse(form.TesKod, refusal);
    }
    // The address may differ from the card only while the code stays. D5 left again as D5 gets the
    // old record back, typed street included; D5 changed to D6 fills the block anew from the card
    // of D6.
    if (receiver.Kod == before.Kod)  // an address that was typed over his card's stays
        receiver = before;
    else
        form.FillDeliveryBlock(true);
    return true;
}

TPickerRequest DeliveryCustomerLookup(const TGnlFatFrm& form)
{
    TPickerRequest request{.table = "CASABIT",
        .columns = {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}, {"CARI_IL", "#9241"}, {"CARI_ILCE", "#2914"},
            {"CARI_TEL", "#9242"}},
        .caption = "#1804"};
    // Leaves before the table and the restriction for delivery cards come into play, so the plain
    // customer list is offered.
    if (InTransit(form))
        return request;
    IsTeslimCariGosterme(request.table);
    // The list narrows to cards bound to the customer in the header, not to whatever stands in
    // CariKod at the moment.
    if (DeliveryCustomersAreBound())
        request.restriction.And("CARI_KOD In (Select CARI_KOD From CASABITEK Where BAGLICARIKOD = $1)",
            {QString(form.GnlFat->Ust.Cari.Kod)});
    return request;
}

// --- the fields

TDeliveryCustomer::TDeliveryCustomer(TGnlFatFrm& entry) : TFormPart(entry)
{
    form.TesKod->OnExit = Method(this, &TDeliveryCustomer::TesKodExit);
    form.TesKod->OnChange = Method(this, &TDeliveryCustomer::TesKodChange);
    static_cast<TRehberBtn*>(form.FindComponent("TesKodRehBtn"))->OnClick = Method(
        this, &TDeliveryCustomer::TesKodRehBtnClick);
    form.TesIsim->SetReadOnly(true);
    form.TesIsim->TabStop = false;
    // Run once by hand, since no change event has come yet: the address fields must start closed
    // if there is no code.
    TesKodChange(nullptr);
}

void TDeliveryCustomer::TesKodExit(TComponent*)
{
    // The result is not needed here, as CheckDeliveryCustomer has already told the user and
    // restored the card on a refusal.
    if (form.ControlOrderCheck(form.TesKod))
        CheckDeliveryCustomer(form);
}

void TDeliveryCustomer::TesKodChange(TComponent*)
{
    // An address without a code would belong to nobody, so these fields open and close with TesKod
    // at each keystroke.
    for (TWinControl* field : std::initializer_list<TWinControl*>{form.TesAdres, form.TesIlce, form.TesIl})
        ApplyControlRight(field, !TextOf(form.TesKod).isEmpty(), &form.NFDList);
}

void TDeliveryCustomer::TesKodRehBtnClick(TComponent*)
{
    if (!form.TesKod->Enabled())
        return;
    // The focus moves in before the code is put there, so that leaving the field afterwards checks
    // a picked code like a typed one. If the user picks nothing, the old code stays.
    FocusAndSelect(form.TesKod, true);
    if (const auto picked = ShowTablePicker(DeliveryCustomerLookup(form)))
        Put(form.TesKod, picked->Key());
}

// --- commands

namespace {
bool CustomerMayChange(TMenuContext& d) { return !d.saved && d.form.CariKod->CanFocus(); }
// Goods in transit use ordinary cards, so the commands for delivery cards disappear then.
bool KeepsDeliveryCards(TMenuContext& d) { return IsTeslimCariGoster() && !InTransit(d.form); }

void TypeCustomer(TGnlFatFrm& form, const QString& code)
{
    FocusAndSelect(form.CariKod, false);
    Put(form.CariKod, code);
}

// The user knows where the goods go: the customer who pays for them follows.
void ChooseLinkedCustomer(TMenuContext& d)
{
    TPickerRequest request{.table = "FATTESCARIREHBER",
        .columns = {{"CARI_KOD", "#2755"}, {"BAGCARISIM", "#2754"}, {"BAGCARIKOD", "#2753"}, {"CARI_ISIM", "#1151"}},
        .caption = "#2423"};
    // With a customer typed already, only his own delivery customers are listed; with none, all of
    // them are, and the choice brings the customer along.
    if (const QString customer = TextOf(d.form.CariKod); !customer.isEmpty())
        request.restriction.And("BAGCARIKOD = $1", {customer});
    const auto picked = ShowTablePicker(request);
    if (!picked)
        return;
    Put(d.form.TesKod, picked->Key());
    // The focus goes on to the customer, so the card is read here and does not wait for TesKod to
    // be left.
    if (ReadDeliveryCustomer(d.form))
        d.form.FillDeliveryBlock(true);
    // A row without a linked customer pays for itself. D5 linked to C1 puts C1 into CariKod; D5
    // linked to nobody puts D5 there, too.
    const QString payer = (*picked)["BAGCARIKOD"];
    TypeCustomer(d.form, payer.isEmpty() ? picked->Key() : payer);
}

void ChooseEWaybillCustomer(TMenuContext& d)
{
    // Rows without KORCARI are left out, for they have no customer code that could be typed.
    const auto picked = ShowTablePicker({.table = "EIRSCARIEKR",
        .columns = {{"KORCARI", "#4984"}, {"KORCARIISIM", "#1122"}, {"EIRSVERGI", "#4278"}, {"EIRSTITLE", "#22505"},
            {"EIRSALIAS", "#4467"}},
        .restriction = {"KORCARI IS NOT NULL", {}},
        .caption = "#943"});
    if (picked)
        TypeCustomer(d.form, picked->Key());
}

void OpenDeliveryCard(TMenuContext& d)
{
    TKorFormLink card{.ModulNo = 5, .ProgramNo = 125};
    // An empty code is not passed on, but the link to the customer is, in either case.
    if (const QString code = TextOf(d.form.TesKod); !code.isEmpty())
        card.Controls.push_back({"CARI_KOD", code});
    card.Controls.push_back({"BAGLICARIKOD", TextOf(d.form.CariKod)});
    card.LinkExecute();
}

// From which the next code can be made.
void TakeLastCodeOfPrefix(TMenuContext& d)
{
    TXQuery& q = *d.form.Query2;
    // Max compares codes as text: of T100 and T101 it finds T101, but T9 ranks above T10. An empty
    // field matches every code, and a prefix that no card has gives no code at all.
    q.RecSQL(Sql("Select Max(CARI_KOD) From CASABITTESLIM Where CARI_KOD Like %1", TextOf(d.form.TesKod) + '%'));
    Put(d.form.TesKod, q.Fields(0).AsString());
    FocusAndSelect(d.form.TesKod, false);
}

void CarryDeliveryCustomerToLines(TMenuContext& d)
{
    // Header and lines change within one step. The lines take the code from the header, which
    // therefore has to be set first.
    d.Change([&] {
        d.header.Cari_Kod2 = TextOf(d.form.TesKod);
        return d.ChangeLines([&](TGnlKalem& line) { line.STra_CARI_KOD = QString(d.header.Cari_Kod2); });
    });
}

// clang-format off
const TFormCommands customerCommands{TMenuOf::Customer, {
    {.name = "BalantCariSeimi1", .text = "Bağlantı Cari Seçimi",
        .shown = WHEN(d.form.TeslimatGrp && d.form.TeslimatGrp->Visible()), .enabled = CustomerMayChange,
        .action = ChooseLinkedCustomer},
    {.name = "ErsaliyeCarileriSeimi1", .text = "E-İrsaliye Cari Seçimi",
        .shown = WHEN(d.kind == afSIrs && d.prm.EIRSALIYE && d.header.Tipi != ftIhracat), .enabled = CustomerMayChange,
        .action = ChooseEWaybillCustomer},
}};
// TesKod is tested first, because a form may lack the field and the later conditions and captions
// read it. The program numbers are those that OpenDeliveryCard opens.
const TFormCommands deliveryCommands{TMenuOf::DeliveryCustomer, {
    {.name = "eslimCariKayt1", .text = "Teslim Cari Kayıt", .shown = WHEN(d.form.TesKod && KeepsDeliveryCards(d) && HasProgram(5, 125)),
        .caption = [](TMenuContext&) { return Msg(5, 2610, "Delivery customer card"); },
        .action = OpenDeliveryCard},
    {.name = "BalayanlarnSonuncusu1", .text = "Başlayanların Sonuncusu",
        .shown = WHEN(d.form.TesKod && KeepsDeliveryCards(d)),
        .caption = [](TMenuContext& d) { return '(' + TextOf(d.form.TesKod).left(8) + ") " + Msg(5, 1428, ": last code that begins so"); },
        .action = TakeLastCodeOfPrefix},
}};
// clang-format on
const TFormActions deliveryActions{{"eslimCariyiKalemlereYanst1", CarryDeliveryCustomerToLines}};
}
