// The header page becomes the document's header, and the lines page is prepared for it.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/text/text.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/document/terms.h"
#include "module/invoice/document/totals/cost_vat.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/entry_form.h"
#include "module/invoice/form/header_access.h"
#include "module/invoice/form/kind_groups.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/params/param_record.h"

static QChar FirstLetter(const QString& text) { return text.isEmpty() ? QChar() : text[0]; }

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

// A field that the layout left out keeps what the header has.
void TGnlFatFrm::TakeHeader()
{
    TUstBilgiler& header = GnlFat->Ust;
    const bool isNew = !WasOpened(*GnlFat), lodged = header.Konaklama == 1,
               atMarket = header.HalFaturasi != THalFatTip::ftHalBos;
    const auto text = [](auto& to, const TWinControl* from) {
        if (from)
            to = TextOf(from);
    };
    const auto date = [](QDateTime& to, const TKorMaskEdit* from) {
        if (from)
            to = from->Date();
    };
    const auto letter = [](QChar& to, const TWinControl* from) {
        if (from)
            to = FirstLetter(TextOf(from));
    };
    const auto flag = [](auto& to, const TCheckBox* from) {
        if (from)
            to = from->Checked();
    };

    if (isNew)
        header.FtIrSip = AltFat;
    const QDateTime dateBefore = header.Tarih;
    date(header.Tarih, Tarih);
    if (FatEntTar)
        header.Entegre_Trh = FatEntTar->Date();
    else if (header.Tarih != dateBefore || IsZeroDate(header.Entegre_Trh))  // one of its own stays
        header.Entegre_Trh = header.Tarih;
    header.Siparis_Test = TeslimTarihi ? TeslimTarihi->Date() : FatEntTar ? header.Entegre_Trh : QDateTime();
    date(header.FiiliTarih, fiilitarihi);
    date(header.DovBazTar, DovBTar);
    header.FatIrs_No = PadLeftChar(TextOf(Numara), 15, '0');
    letter(header.AmbHarTur, HareketTuru);
    letter(header.CikisYeri, CikisYeri);
    text(header.Cari_Kod2, DCariKodu);
    if (const TFatTip type = ChosenType();
        Tipi && (AltFat < afDepo || (header.Tipi != ftKapali && header.Tipi != ftMuhtelIf)))
        header.Tipi = type;
    if (IthIhr_tipi && TradeKinds.contains(AltFat))  // of a transfer it says whether it waits for its receiver
        header.Exporttype = TIhrIthTip(IthIhr_tipi->ItemIndex() + 1);
    TakeCustomer();
    text(header.OdeKod, GnlPrm->Kosul_Uygula == 'E' ? static_cast<TWinControl*>(Kosullar->OdemeKod) : OdemeKodu);
    if (BirimMaliyet)
        header.BrMaliyet = BirimMaliyet->AsFloat();
    if (AltFat == afDepo && GidDepo && GidDepo->ItemIndex() >= 0) {
        header.GirisCikisKod.Giris = int16_t(GidDepoSubeleri.at(size_t(GidDepo->ItemIndex())));
        header.GirisCikisKod.Cikis = int16_t(session->Branch());
    }
    if (isNew)
        header.Yedek = GnlFat->YedekGetir(nullptr);
    const bool withVat = header.KDV_Dahilmi;
    flag(header.KDV_Dahilmi, KDVDahil);
    if (header.KDV_Dahilmi != withVat)
        FollowPricesWithCosts(*GnlFat);
    letter(header.Kod1, OzelKod1);
    letter(header.Kod1, ozelkod1_tablodan);
    letter(header.Kod2, OzelKod2);
    text(header.Aciklama, Aciklama);
    CarryToLines(header.Pla_Kodu, PlasKod, &TGnlKalem::Plasiyer_Kodu, {5262, 5263}, &linesFollowSalesperson);
    CarryToLines(header.Proje_Kodu, ProjeUst, &TGnlKalem::ProjeKodu, {3373, 3374}, &linesFollowProject);
    CarryToLines(header.TopDepo, TOPLUDEPOKODU, &TGnlKalem::DEPO_KODU, {3397, 3398});
    if (TopluGDepo)
        header.TopGirDepo = int16_t(StrToIntNoSeparators(TextOf(TopluGDepo)));
    if (cmbHalFat)
        header.HalFaturasi = THalFatTip(std::max(0, cmbHalFat->ItemIndex()));
    if (chbHalirsaliye)
        header.HalFaturasi = chbHalirsaliye->Checked() ? THalFatTip::ftEirsaliye : THalFatTip::ftHalBos;
    if (cmbSarj)
        header.SarjFaturasi = TSarjTip(std::max(0, cmbSarj->ItemIndex()));
    if (chbIlac)
        header.IlacFaturasi = chbIlac->Checked() ? TIlacTip::ftIlac : TIlacTip::ftIlacBos;
    flag(header.YatirimTesvik, chbYatirimTesvik);
    flag(header.IDIS, chbIdis);
    flag(header.EBelgeKont, Ebelge);
    flag(header.Konaklama, chbKonaklama);
    const auto gone = [&](int cost) {  // the reason for an amount that the program had made
        if (cost >= 1 && cost <= 3)
            header.Fat_AltM[cost] = header.Fat_AltMDetay[cost] = 0;
    };
    if (lodged && header.Konaklama == 0)
        gone(GnlPrm->KONAKLAMA);
    if (atMarket && header.HalFaturasi == THalFatTip::ftHalBos)
        gone(3);
    flag(header.TevkifatIade, TevkifatIade);
    text(header.Gib_Fatirs_No, Gib_Numara);
    if (BForm)
        header.BForm = BForm->Checked() ? "E" : "H";
    if (Faturalasmayacak)
        header.Faturalasmayacak = Faturalasmayacak->Checked() ? 'E' : 'H';
    if (gbKullanici)
        header.KullaniciNo = ChosenUserOrGroup();
    text(header.Exportrefno, exportrefnumara);
    text(header.AmbFisNo, ambar_fisno);
    if (Sabitle)
        header.Sabitlensin = Sabitle->ItemIndex();
    if (Bolgf_isk)
        header.Gen_Isk[3].Oran = Bolgf_isk->AsFloat();
    if (Farklisube)
        header.SipIrsFatFlag = Farklisube->Checked() ? 'P' : 'S';
    if (GnlFat->EkAciklamalar())
        for (int n = 1; n <= 16; n++)
            if (const TKorDBMemo* field = DescriptionField(n))
                GnlFat->Ek.Acik[n] = TextOf(field);

    if (ConditionsApply()) {
        date(header.FiyatTarihi, FiyatTarihi);
    } else {  // prices of the lists count on the document's price date, others on none
        header.KosulTarihi = {};
        header.FiyatTarihi = session->Company().FiatSistemi == 'E' && FiyatTarihi ? FiyatTarihi->Date() : QDateTime();
    }
    if (isNew && GnlFat->Prm.vade_gun != 'E' && !GnlFat->FGnlKalemler.KalemAdedi())
        TakeDueDays();
}

void TGnlFatFrm::TakeCustomer()
{
    TUstBilgiler& header = GnlFat->Ust;
    if (IsWalkIn()) {  // has no card: what was typed is all that is known of him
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

// A code of the header that every line has, too. When it changes, the lines may follow: those that had the old one, or
// all. By a setting they all do, and nobody is asked which.
template <class T> void TGnlFatFrm::CarryToLines(T& headerValue, const TWinControl* field, T TGnlKalem::*lineValue,
    std::pair<int, int> questions, const TSpecialParam* allFollow)
{
    if (!field)
        return;
    T now;
    if constexpr (std::is_same_v<T, int16_t>)
        now = int16_t(StrToIntNoSeparators(TextOf(field)));
    else
        now = TextOf(field);
    const T before = std::exchange(headerValue, now);
    const bool unreadable = std::is_same_v<T, int16_t> && now == T();  // no line is without a warehouse
    if (before == now || unreadable)
        return;
    if (WasOpened(*GnlFat))
        Edit->LoadLines();
    const TKalemListesi& lines = GnlFat->FGnlKalemler.KlmList();
    if (lines.empty() || ShowMessageDialog(FormText(questions.first), mkYesNo) != mrYes)
        return;
    const bool others = std::ranges::any_of(
        lines, [&](const TGnlKalemPtr& line) { return (*line).*lineValue != before && (*line).*lineValue != now; });
    const bool all = others
        && ((allFollow && allFollow->IsOn()) || ShowMessageDialog(FormText(questions.second), mkYesNo) == mrYes);
    for (const TGnlKalemPtr& line : lines)
        if (all || (*line).*lineValue == before) {
            (*line).*lineValue = now;
            line->KalemFlag += kfGuncelle;
        }
    SetDegistirildi(true);
    FKalemleriIlkOkuma = true;  // the list shows them anew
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
    BindQuantityField();
    KalemQ->TableName = KalemGorunumu(AltFat);
    KalemQ->MasterFields.SetText("INCKEYNO");
    KalemQ->SQL.SetText(rows);
    KalemQ->Open();
}

void TGnlFatFrm::KalemListesiDblClick(TComponent*)
{
    const int index = KalemListesi->Row() - KalemListesi->FixedRows();
    if (index >= 0 && index < KalemSayisi() && LeaveLine())
        KalemGetir(index, true);
}
