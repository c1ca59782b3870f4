// The header page becomes the document's header, and the lines page is prepared for it.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/taken_costs.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/links/posted_waybills.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/form/editor/quantity.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header/customer_fields.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/header/header_controls.h"
#include "module/invoice/form/header/header_parts.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"

void TGnlFatFrm::CopyHeaderToDocument()
{
    ShowStatus();
    FBirOncekiUst = GnlFat->Ust;
    AskLinkedWaybills();
    OpenLineQuery();
}

static const TSpecialParam linesFollowSalesperson{
    "FATURA", "PLASIYERKODGUNCELLE", 43213, "Another salesperson of a document goes to all its lines without"},
    linesFollowProject{
        "FATURA", "PROJEKODGUNCELLE", 43214, "Another project of a document goes to all its lines without"};

// The month that a purchase waybill was posted for is its own, unless the goods come after it by now.
static bool IsPostedLater(const TUstBilgiler& waybill, const QDateTime& day)
{
    return IsPostedWaybill(waybill) && waybill.Entegre_Trh > std::max(waybill.Tarih, day);
}

// A field that the layout left out keeps what the header has.
void TGnlFatFrm::TakeHeader()
{
    TUstBilgiler& header = GnlFat->Ust;
    const TUstBilgiler before = header;
    const int stayTax = AccommodationTax(*GnlFat).cost;
    const bool isNew = !WasOpened(*GnlFat);
    if (isNew)
        header.FtIrSip = AltFat;
    TakeHeaderControls(*this, header);
    header.FatIrs_No = PadLeftChar(TextOf(Numara), 15, '0');
    if (FatEntTar)
        header.Entegre_Trh = FatEntTar->Date();
    else if (IsZeroDate(header.Entegre_Trh) || (header.Tarih != before.Tarih && !IsPostedLater(before, header.Tarih)))
        header.Entegre_Trh = header.Tarih;  // one of its own stays
    header.Siparis_Test = TeslimTarihi ? TeslimTarihi->Date() : FatEntTar ? header.Entegre_Trh : QDateTime();
    if (const TFatTip type = DocumentType->Chosen();
        Tipi && (AltFat < afDepo || (header.Tipi != ftKapali && header.Tipi != ftMuhtelIf)))
        header.Tipi = type;
    if (IthIhr_tipi && TradeKinds.contains(AltFat))  // of a transfer it says whether it waits for its receiver
        header.Exporttype = TIhrIthTip(IthIhr_tipi->ItemIndex() + 1);
    TakeCustomer();
    if (const TWinControl* plan =
            GnlPrm->Kosul_Uygula == 'E' ? static_cast<TWinControl*>(Kosullar->OdemeKod) : OdemeKodu)
        header.OdeKod = TextOf(plan);
    if (AltFat == afDepo && GidDepo && GidDepo->ItemIndex() >= 0) {
        header.GirisCikisKod.Giris = int16_t(GidDepoSubeleri.at(size_t(GidDepo->ItemIndex())));
        header.GirisCikisKod.Cikis = int16_t(session->Branch());
    }
    if (isNew)
        header.Yedek = GnlFat->YedekGetir(nullptr);
    if (header.KDV_Dahilmi != before.KDV_Dahilmi)
        FollowPricesWithCosts(*GnlFat);
    if (chbHalirsaliye)
        header.HalFaturasi = chbHalirsaliye->Checked() ? THalFatTip::ftEirsaliye : THalFatTip::ftHalBos;
    const auto gone = [&](int cost) {  // the reason for an amount that the program had made
        if (cost >= 1 && cost <= 3)
            header.Fat_AltM[cost] = header.Fat_AltMDetay[cost] = 0;
    };
    if (AccommodationTax(*GnlFat).cost != stayTax)
        gone(stayTax);
    if (before.HalFaturasi != THalFatTip::ftHalBos && header.HalFaturasi == THalFatTip::ftHalBos)
        gone(3);
    if (gbKullanici)
        header.KullaniciNo = Access->Chosen();
    if (Farklisube)
        header.SipIrsFatFlag = Farklisube->Checked() ? 'P' : 'S';
    if (GnlFat->EkAciklamalar())
        for (int n = 1; n <= 16; n++)
            if (const TKorDBMemo* field = DescriptionField(n))
                GnlFat->Ek.Acik[n] = TextOf(field);

    const bool hasNoPage = !ConditionsApply() && !KosulTS->TabVisible();  // for the days of its terms
    if (hasNoPage)
        header.KosulTarihi = {};
    if (FiyatTarihi)
        header.FiyatTarihi = FiyatTarihi->Date();
    else if (hasNoPage)
        header.FiyatTarihi = {};
    if (isNew && GnlFat->Prm.vade_gun != 'E' && !GnlFat->FGnlKalemler.KalemAdedi()
        && !GnlFat->DueDates.VadeDegistirilmis)
        TakeDueDays();
    CarryToLines(before);
}

void TGnlFatFrm::TakeCustomer()
{
    TUstBilgiler& header = GnlFat->Ust;
    if (Customer->IsWalkIn()) {  // has no card: what was typed is all that is known of him
        header.Cari.Isim = TextOf(CariIsim);
        header.Cari.Adres = TextOf(CariAdres);
        header.Cari.Ilce = TextOf(CariIlce);
        header.Cari.Il = TextOf(CariIl);
        header.Cari.Vergi_Dairesi = TextOf(CariVergiDairesi);
        header.Cari.Vergi_Numarasi = TextOf(CariVergiNo);
        header.Cari.TCKimlikNo = TextOf(CariTcKimlikNo);
    }
    QString code;
    DocumentAccountCode(code);
    header.Cari.Kod = code;
    if (!TesKod)
        return;
    if (TextOf(TesKod).isEmpty()) {
        header.TesCari = {};
        header.Cari_Kod2.clear();
        return;
    }
    header.TesCari.Adres = TextOf(TesAdres);
    header.TesCari.Ilce = TextOf(TesIlce);
    header.TesCari.Il = TextOf(TesIl);
    if (fiyat_artirimi)
        header.TesCari.NAKLIYE_KATSAYISI = fiyat_artirimi->AsFloat();
    header.Cari_Kod2 = header.TesCari.Kod;
}

void TGnlFatFrm::TakeDueDays() { TakeCardDays(*GnlFat); }

namespace {
// What lines took of the header goes with it.
class TLinesFollow {
public:
    TLinesFollow(TGnlFatFrm& entry, const TUstBilgiler& headerBefore) : form(entry), before(headerBefore) {}

    // A code: the lines that had the old one may follow, or all. By a setting they all do, and nobody is asked which.
    template <class T> void Offer(T TUstBilgiler::*code, T TGnlKalem::*ofLine, std::pair<int, int> questions,
        const TSpecialParam* allFollow = nullptr)
    {
        const T &was = before.*code, &now = header.*code;
        if constexpr (std::is_same_v<T, int16_t>)
            if (now == 0)  // no line is without a warehouse
                return;
        if (was == now || Lines().empty() || ShowMessageDialog(FormText(questions.first), mkYesNo) != mrYes)
            return;
        const bool others = std::ranges::any_of(
            Lines(), [&](const TGnlKalemPtr& line) { return (*line).*ofLine != was && (*line).*ofLine != now; });
        const bool all = others
            && ((allFollow && allFollow->IsOn()) || ShowMessageDialog(FormText(questions.second), mkYesNo) == mrYes);
        Take(code, ofLine, all);
    }
    // Without a question. What a line has of its own stays.
    void Take(QDateTime TUstBilgiler::*date, QDateTime TGnlKalem::*ofLine)
    {
        if (!IsZeroDate(before.*date) && before.*date != header.*date)
            Take(date, ofLine, false);
    }
    void TakeVatTerms()
    {
        if (before.KDV_Dahilmi != header.KDV_Dahilmi && std::ranges::any_of(Lines(), [&](const TGnlKalemPtr& line) {
                return FollowsVatTerms(*form.GnlFat, *line);
            }))
            changes.push_back([this] {
                KeepAgreedCosts();
                FollowVatTerms(*form.GnlFat);
            });
    }
    // What was typed has begun or ceased to hold VAT. What another document agreed costs as much as before.
    void KeepAgreedCosts()
    {
        auto& amounts = form.GnlFat->Ust.Fat_AltM;
        const auto typed = std::exchange(amounts, before.Fat_AltM);
        const TTakenCosts costs(*form.GnlFat);
        for (int cost = 1; cost <= 3; cost++)
            if (amounts[cost] == 0 || !costs.IsAsAgreed(cost))
                amounts[cost] = typed[cost];
    }
    void Write()
    {
        if (changes.empty())
            return;
        form.Edit->Change([&] {
            for (const auto& change : changes)
                change();
            return true;
        });
    }

private:
    const TKalemListesi& Lines() const
    {
        if (WasOpened(*form.GnlFat))
            form.Edit->LoadLines();
        return form.GnlFat->FGnlKalemler.KlmList();
    }
    template <class T> void Take(T TUstBilgiler::*value, T TGnlKalem::*ofLine, bool all)
    {
        const auto ofOrder = [&](const TGnlKalem& line) {  // it was promised for that day there
            if constexpr (std::is_same_v<T, QDateTime>)
                return ofLine == &TGnlKalem::STra_testar && !line.STra_SIPNUM.isEmpty();
            return false;
        };
        for (const TGnlKalemPtr& line : Lines())
            if (TGnlKalem& l = *line; (all || l.*ofLine == before.*value) && l.*ofLine != header.*value && !ofOrder(l))
                changes.push_back([&l, ofLine, now = header.*value] {
                    l.*ofLine = now;
                    l.KalemFlag += kfGuncelle;
                });
    }

    TGnlFatFrm& form;
    const TUstBilgiler& before;
    const TUstBilgiler& header = form.GnlFat->Ust;
    std::vector<std::function<void()>> changes;
};
}

void TGnlFatFrm::CarryToLines(const TUstBilgiler& before)
{
    using H = TUstBilgiler;
    using L = TGnlKalem;
    TLinesFollow lines(*this, before);
    lines.Offer(&H::Pla_Kodu, &L::Plasiyer_Kodu, {5262, 5263}, &linesFollowSalesperson);
    lines.Offer(&H::Proje_Kodu, &L::ProjeKodu, {3373, 3374}, &linesFollowProject);
    lines.Offer(&H::TopDepo, &L::DEPO_KODU, {3397, 3398});
    lines.Take(&H::FiiliTarih, &L::Stra_FiiliTar);
    lines.Take(&H::Siparis_Test, &L::STra_testar);
    lines.TakeVatTerms();
    lines.Write();
}

// The rows that the line editor works on.
void TGnlFatFrm::OpenLineQuery()
{
    const TUstBilgiler& header = GnlFat->Ust;
    QString rows;
    BuildKalemSelect(
        {.AltFat = AltFat,
            .No = header.FatIrs_No,
            .CariKod = header.Cari.Kod,
            .Yedek = header.Yedek,
            .Sube = GnlFat->SubeFiltresiz() ? QString() : QString::number(header.Sube),
            .FizikiTablo = header.SipIrsFatFlag == 'P',
            .SubeFiltresiz = header.SipIrsFatFlag == 'P',
            .Yalin = true},
        rows);
    KalemQ->Close();
    Quantity->Bind();
    KalemQ->TableName = KalemGorunumu(AltFat);
    KalemQ->MasterFields.SetText("INCKEYNO");
    KalemQ->SQL.SetText(rows);
    KalemQ->Open();
}

void TGnlFatFrm::KalemListesiDblClick(TComponent*)
{
    const int index = KalemListesi->Row() - KalemListesi->FixedRows();
    if (index < 0 || index >= KalemSayisi() || !LeaveLine())
        return;
    KalemGetir(index, true);
    if (!Grid)  // which edits the line where it stands
        FocusAndSelect(Kod, true);
}
