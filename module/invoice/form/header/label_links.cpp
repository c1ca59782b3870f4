// Links out of the entry form, from its labels, and the values of a link that leads into it.
#include "module/core/format/numbers.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/header/document_choice.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/sources/line_sources.h"
#include "module/invoice/form/sources/order_tab.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/ui/links/link_actions.h"
#include "platform/database/schema.h"

namespace {
TKorFormLink LinkToCard(int module, int program, const char* control, const QString& code)
{
    return {.ModulNo = module, .ProgramNo = program, .Controls = {{control, code}}};
}

// The account of a slip is an expense, a stock, a group or a customer, as its exit place says.
TKorFormLink LinkToAccount(TGnlFatFrm& form, const QString& code)
{
    static constexpr struct {
        int module, program;
        const char* control;
    } cards[] = {
        {1, 18, "masraf_kodu"}, {4, 16, "STOK_KODUDB"}, {28, 1, "ANAKOD"}, {28, 2, "GRUPKOD"}, {5, 2, "CARI_KOD"}};
    const auto& card = cards[SlipKinds.contains(form.AltFat) ? std::max(ChoiceOf(form.CikisYeri), 0) : 4];
    return LinkToCard(card.module, card.program, card.control, code);
}

TKorFormLink LinkToDeliveryCustomer(TGnlFatFrm&, const QString& code)
{
    return LinkToCard(5, DeliveryCustomersApart.IsOn() ? 125 : 2, "CARI_KOD", code);
}

QString OwnUnitOf(TXQuery& q, const QString& officialUnit)
{
    return db::CatalogueOf("TBLEFATOLCUBIRIM")
            && q.RecSQL(Sql("Select KORVANUNITCODE From TBLEFATOLCUBIRIM Where UNITCODE = %1", officialUnit))
        ? q.Fields(0).AsString()
        : QString();
}

// A line of a received e-document may name a stock that has no card yet: the new card begins with what the line knows.
TKorFormLink LinkToStock(TGnlFatFrm& form, const QString& code)
{
    const TGnlKalem& line = form.FEskiKalem;
    const bool received = (form.AltFat == afAFat || form.AltFat == afAIrs) && line.STra_KOD == kTemporaryStock;
    if (!received || code.isEmpty()
        || form.Query2->RecSQL(Sql("Select STOK_KODU From STSABIT Where STOK_KODU = %1", code)))
        return LinkToCard(4, 16, "STOK_KODUDB", code);
    const auto typed = [](double value) { return QString::number(value, 'g', 15).replace('.', NumberSigns().decimal); };
    return TKorFormlinkFactory::GetKorLink(ActEfaturaStok,
        {code, line.Ekalan, OwnUnitOf(*form.Query2, line.KalemDetay.UnknownUnit()), typed(line.STra_NF),
            typed(line.STra_KDV), typed(line.STra_DOVFIAT), QString::number(line.DOVTIP),
            QString::number(line.DEPO_KODU)});
}

// Purchases are known by number and supplier.
TKorFormLink LinkToDocument(TAltFat kind, const QString& number, const QString& customer)
{
    const TProgramNo program = KindProgram(kind);
    TKorFormLink link = LinkToCard(program.module, program.program, "Numara", number);
    if (kind == afAIrs && !customer.isEmpty())
        link.Controls.push_back({"CariKod", customer});
    return link;
}

template <TAltFat TGnlFatFrm::*kind> TKorFormLink LinkToSource(TGnlFatFrm& form, const QString& number)
{
    return LinkToDocument(form.*kind, number, TextOf(form.CariKod));
}

TKorFormLink LinkToOrder(TGnlFatFrm& form, const QString& number)  // a return names one of the other side
{
    return LinkToDocument(form.Sources->OrderKind(), number, {});
}

TKorFormLink LinkToListedSource(TGnlFatFrm& form, const QString& number)
{
    return LinkToDocument(form.Siparisler->SourceKind(), number, TextOf(form.Siparisler->CariKodu));
}

const struct {
    const char* field;
    TKorFormLink (*link)(TGnlFatFrm&, const QString& text);
} linkedFields[] = {{"CariKod", LinkToAccount}, {"TesKod", LinkToDeliveryCustomer}, {"Kod", LinkToStock},
    {"AmbarEkAcik", LinkToAccount}, {"SiparisNo", LinkToOrder}, {"IrsaliyeNo", LinkToSource<&TGnlFatFrm::IrsAltFat>},
    {"TalepNo", LinkToSource<&TGnlFatFrm::TalepAltFat>}, {"SiparisNumarasi", LinkToListedSource}};
}

TLabelLinks::TLabelLinks(TGnlFatFrm& entry) : TFormPart(entry)
{
    for (const auto& [field, link] : linkedFields) {
        auto* label = static_cast<TKorLabel*>(form.FindComponent(LabelNameOf(field)));
        label->SetKorFormLinkEnabled(true);
        label->OnKorlinkExecute = Method(this, &TLabelLinks::LinkExecute);
    }
}

void TLabelLinks::LinkExecute(TComponent* sender)
{
    auto* label = static_cast<TKorLabel*>(sender);
    for (const auto& [field, link] : linkedFields)
        if (label->Name() == LabelNameOf(field))
            label->KorFormLink() = link(form, TextOf(static_cast<TWinControl*>(form.FindComponent(field))));
}

static QString GivenFor(const std::vector<TControlValue>& values, const char* name)
{
    const auto found = std::ranges::find_if(
        values, [&](const TControlValue& value) { return !value.Name.compare(name, Qt::CaseInsensitive); });
    return found == values.end() ? QString() : found->Value;
}

// It may name the very document whose number the form shows.
void TGnlFatFrm::TakeLinkValues(const QString& json)
{
    if (const QString number = GivenFor(ControlValues(json), "Numara"); !number.isEmpty()) {
        Choice->ForgetLastNumber();
        FFormAcInfo.GnlFatNo = number;
    }
    TFormChild::TakeLinkValues(json);
}

// The values stand in their fields by now, but opening the number has given a new document its defaults.
void TGnlFatFrm::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    if (IsBulkDocument() || values.empty())
        return;
    if (SayfaKontrol->ActivePage() == SipTS)
        SayfaKontrol->SelectPage(UstTS);
    if (!GivenFor(values, "Numara").isEmpty() && !Choice->Open())
        Choice->OpenNumber();
    if (WasOpened(*GnlFat)) {
        if (!GnlFat->Onaylandimi() && HasUnknownGoods(*GnlFat))
            SayfaKontrol->SelectPage(KalemTS);
        return;
    }
    for (TWinControl* field : std::initializer_list<TWinControl*>{CariKod, Tarih, Gib_Numara})
        if (const QString text = field ? GivenFor(values, qPrintable(field->Name())) : QString(); !text.isEmpty())
            Put(field, text);
    FocusAndSelect(CariKod, true);
}
