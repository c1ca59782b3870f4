#include "module/orders/dialogs/states/order_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/text/text.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number_queries.h"
#include "module/ui/links/label_link.h"
#include "platform/ui/questions.h"

GRID_FIELDS(TOrderLineState, GRID_FIELD(Secim, .msg = 9840, .width = 44, .editable = true),
    GRID_FIELD(Tarih, .msg = 503, .width = 86), GRID_FIELD(FisNo, .msg = 525, .width = 140),
    GRID_FIELD(Durum, .msg = 2337, .width = 70), GRID_FIELD(KontNo, .msg = 996, .width = 54),
    GRID_FIELD(StokKodu, .msg = 500, .width = 96), GRID_FIELD(StokAdi, .msg = 1575, .width = 140),
    GRID_FIELD(Miktar, .msg = 501, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Sevkte, .msg = 3301, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Teslim, .msg = 993, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(Kalan, .msg = 994, .width = 80, .nds = ndstMiktar),
    GRID_FIELD(MalFazlasi, .msg = 1576, .width = 96, .nds = ndstMiktar),
    GRID_FIELD(TeslimMalFazlasi, .msg = 3133, .width = 100, .nds = ndstMiktar),
    GRID_FIELD(KalanMalFazlasi, .msg = 1578, .width = 96, .nds = ndstMiktar),
    GRID_FIELD(DepoKodu, .msg = 668, .width = 54), GRID_FIELD(TeslimTarihi, .msg = 519, .width = 108),
    GRID_FIELD(YapKod, .msg = 3129, .width = 140), GRID_FIELD(YapAcik, .msg = 3130, .width = 180),
    GRID_FIELD(ProjeKodu, .msg = 1588, .width = 100), GRID_FIELD(ProjeAdi, .msg = 2256, .width = 140),
    GRID_FIELD(CariIsim, .msg = 1122, .width = 200))

TOrderStateForm::TOrderStateForm(TComponent* owner, const char* name, int caption)
    : TKorForm(owner, name, {.tag = caption, .width = 1180, .height = 560, .catalogue = 1})
{}

void TOrderStateForm::FormCreate(TComponent* sender)
{
    TKorForm::FormCreate(sender);
    belgetipi->SetStyle(csDropDownList);
    SiparisNumarasi->SetCharCase(ecUpperCase);
    static_cast<TRehberBtn*>(FindComponent("SipRehberbtn"))->OnClick = Method(
        this, &TOrderStateForm::SipRehberbtnClick);
    for (TEdit* shown : {tarih.get(), teslim_tarihi.get(), carikod.get(), cari_isim.get()}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    SiparisListesi->BindToList(lines);
    OfferColumns(*SiparisListesi, {"YapKod", "YapAcik"}, NeededSession().Company().EsnekYap);
    OfferColumns(*SiparisListesi, {"ProjeKodu", "ProjeAdi"}, NeededSession().State().ProjeUygulamasiVar == 'E');
}

void TOrderStateForm::DoClose(TCloseAction& action)
{
    if (!Modal())
        action = caFree;
    TKorForm::DoClose(action);
}

void TOrderStateForm::OfferKinds(const std::vector<TAltFat>& offered)
{
    kinds = offered;
    for (const TAltFat kind : kinds)
        belgetipi->Items.Add(kind == afSSip ? Msg(1750, "Customer order") : Msg(1751, "Supplier order"));
    belgetipi->SetItemIndex(0);
    Reset();
}

void TOrderStateForm::Reset()
{
    ShowHeader({});
    ShowLines({});
    LinkLabelOf(*SiparisNumarasi, KindProgram(SipAltFat()), "NUMARA");
}

void TOrderStateForm::ShowHeader(const TOrderHeader& order)
{
    SiparisNumarasi->SetText(order.number);
    tarih->SetText(DateText(order.date));
    teslim_tarihi->SetText(DateText(order.due));
    carikod->SetText(order.customer);
    cari_isim->SetText(order.customerName);
}

void TOrderStateForm::ShowLines(TOrderLineStates read)
{
    lines = std::move(read);
    SiparisListesi->ApplyChanges();
}

void TOrderStateForm::SipRehberbtnClick(TComponent* sender)
{
    TPickerRequest request = OrdersToPick();
    request.caption = Msg(1047, "Document picker");
    if (const std::optional<TPickedRow> row = ShowTablePicker(request)) {
        SiparisNumarasi->SetText(row->Key());
        SiparisNumarasiExit(sender);
    }
}

void TOrderStateForm::SiparisNumarasiExit(TComponent*)
{
    const QString typed = SiparisNumarasi->Text().trimmed(),
                  number = PadLeftChar(InSeries(SipAltFat(), typed), 15, '0');
    const bool isShown = !carikod->Text().isEmpty() && !lines.empty() && lines.front()->FisNo == number;
    if (isShown || ActiveControl() == iptal || (typed.isEmpty() && carikod->Text().isEmpty()))
        return;
    if (typed.isEmpty())
        return Reset();
    const std::optional<TOrderHeader> order = ReadOrderHeader(SipAltFat(), number);
    ShowLines(ReadOrderLineStates(SipAltFat(), OfOrder(number)));
    const QString why = Refusal(order);
    if (why.isEmpty())
        return ShowHeader(*order);
    Reset();
    ShowMessageDialog(why, mkNotice);
    SiparisNumarasi->SetFocus();
}

void TOrderStateForm::BitBtn1Click(TComponent*)
{
    if (lines.empty())
        return FocusLater(SiparisNumarasi);
    const TOrderLineState& line = *lines[size_t(std::max(SiparisListesi->FocusedRecord(), 0))];
    FaturaDetayGoster(QChar(AltFatKod[SipAltFat()]), line.FisNo, line.CariKod, true, -1, -1, nullptr);
}
