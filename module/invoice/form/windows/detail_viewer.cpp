#include "module/invoice/form/windows/detail_viewer.h"
#include "module/invoice/document/totals/document_totals.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/document/checks/document_checks.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/lines/line_serials.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/errors.h"
#include "platform/ui/layout/layout.h"

static QString Words(int number) { return GetModuleMessageText(number, 1).remove('&'); }

TFatDetFrm::TFatDetFrm(TComponent* owner, TGnlFat& document, bool mayPrint, const TSeriSozlugu* given)
    : TKorForm(owner, "FatDetFrm", {.tag = 1919, .width = 1060, .height = 660, .catalogue = 1}), fat(document),
      serials(given)
{
    if (NeededSession().Company().SeriTakibi == 'E') {
        PopSeri->Add("Seri Bilgileri", Method(this, &TFatDetFrm::SeriBilgileri1Click));
        KalemListesi->SetPopupMenu(PopSeri.get());
    }
    Position = poScreenCenter;
    KalemTS->SetCaption(Msg(20100, "Header / lines"));
    SayfaKontrol->SetActivePage(KalemTS);
    Basim->SetVisible(mayPrint);
    OKBtn->SetKorButtonType(kbtnOk);
    OKBtn->ModalResult = mrOk;
    OKBtn->Default = true;
    IptalBtn->SetKorButtonType(kbtnCancel);
    IptalBtn->ModalResult = mrCancel;
    IptalBtn->Cancel = true;
    ShowHeader();
    ShowNotes();
    ShowLines();
    ShowTotals();
    ShowIstisnaValue();
    ShowOkcBilgi();
    const std::function<void(TWinControl&)> lock = [&](TWinControl& box) {
        for (TControl* child : box.Controls())
            if (auto* edit = dynamic_cast<TEdit*>(child))
                edit->SetReadOnly(true);
            else if (TWinControl* inner = child->AsWindow())
                lock(*inner);
    };
    lock(*SayfaKontrol);
    KDVDahil->SetEnabled(false);
    SetActiveControl(KalemListesi);
}

// ---- Header

QString TFatDetFrm::Requester() const
{
    if (fat.Ust.KullaniciNo == -1)
        return "Tüm Kullanıcılar";
    TXQuery q;
    return q.RecSQL("Select KULLANICI_ISIM,ISIM_SOYAD From KULLANP Where KULLANICI_NO = "
               + QString::number(fat.Ust.KullaniciNo))
        ? q.Fields(0).AsString() + ' ' + q.Fields(1).AsString()
        : QString();
}

void TFatDetFrm::ShowHeader()
{
    const TUstBilgiler& u = fat.Ust;
    const PARAM& prm = fat.Prm;
    // What a document does not have takes no room.
    const auto show = [](TEdit& edit, const QString& text, bool applies = true) {
        edit.SetText(text);
        edit.SetVisible(applies && !text.trimmed().isEmpty());
    };
    const auto letter = [](QChar code) { return code > ' ' ? QString(code) : QString(); };
    const bool deliveryDates = prm.SIPHERTES == 'E' && OneOf(fat.FAltFat, {afASip, afAlTalep});
    QStringList waybills;
    fat.FGnlKalemler.NumaraListesi(waybills, true, nullptr);
    Numara->SetText(u.FatIrs_No);
    Tarih->SetText(DateText(u.Tarih));
    show(*CariKod, (u.Cari.Kod + ' ' + u.Cari.Isim).trimmed());
    show(*edtTescari, (u.TesCari.Kod + ' ' + u.TesCari.Isim).trimmed(), prm.FARKLI_TESLIM_YERI == 'E');
    show(*ResmiBelgeNumarasi, u.Gib_Fatirs_No, u.Gib_Fatirs_No != u.FatIrs_No);
    show(*Tipi, GetKodText(u.Tipi));
    show(*OzelKod1, letter(u.Kod1));
    show(*OzelKod2, letter(u.Kod2));
    show(*Aciklama, u.Aciklama);
    show(*exportrefnumara, u.Exportrefno);
    show(*BaglantiNo, u.BaglantiNo ? QString::number(u.BaglantiNo) : QString());
    show(*TalepEden, fat.FAltFat == afAlTalep ? Requester() : QString());
    show(*kosulkodu, u.KosulKodu);
    show(*projekodu, u.Proje_Kodu, NeededSession().State().ProjeUygulamasiVar == 'E');
    show(*testtar, DateText(u.Siparis_Test), deliveryDates);
    show(*isttesttar, DateText(u.FiiliTarih), deliveryDates);
    show(*irsnolist, waybills.join(", "));
    KDVDahil->SetChecked(u.KDV_Dahilmi);
    FaturaSabitGrp->SetHeight(120);  // the fields stand in columns of three
}

TEdit* TFatDetFrm::AddField(
    TWinControl* box, const QString& name, const QString& caption, const QString& text, int width)
{
    auto* edit = new TEdit(this, name.toLatin1());
    SetupControl(edit, box, {.text = caption.toUtf8().constData(), .chars = short(width)}, nullptr);
    edit->SetText(text);
    return edit;
}

void TFatDetFrm::ShowNotes()
{
    for (int i = 1; i <= 16; i++)
        if (const QString note = fat.Ek.Acik[i]; !note.trimmed().isEmpty())
            AddField(FaturaEkGrp, "aciklama" + QString::number(i),
                fat.Prm.Ek_Aciklamalar[i].isEmpty() ? Words(509) + ' ' + QString::number(i)
                                                    : QString(fat.Prm.Ek_Aciklamalar[i]),
                note, 40);
    FaturaEkGrp->SetVisible(FaturaEkGrp->ControlCount() > 0);
    FaturaEkGrp->SetHeight(FaturaEkGrp->ControlCount() > 4 ? 120 : 65);
}

// ---- Lines

namespace {
struct TColumn {
    int title;  // message
    int width;
    TNDSType kind;  // ndstNone: a text
    bool shown;
    std::function<QVariant(const TGnlKalem&)> value;
    bool onlyIfFilled = false;  // by some line
};
using TBalanceKey = std::tuple<QString, QString, int>;  // stock, variant, warehouse
}

// What the warehouses hold of all stocks of the document, read at once.
static std::map<TBalanceKey, double> BalancesOf(const TGnlFat& fat)
{
    QStringList stocks;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        stocks += line->STra_KOD;
    stocks.removeDuplicates();
    std::map<TBalanceKey, double> balances;
    if (stocks.isEmpty())
        return balances;
    TXQuery q;
    for (q.RecSQL(TXQuery::SQLWithNoLock(
             "Select STOK_KODU,YAPKOD,DEPO_KODU,Sum(TOP_GIRIS_MIK-TOP_CIKIS_MIK) From TBLSTOKPH Where SUBE_KODU = "
             + QString::number(fat.FSube_Kodu) + " And STOK_KODU In " + MultiValueToSqlList(stocks)
             + " Group By STOK_KODU,YAPKOD,DEPO_KODU"));
         !q.Eof(); q.Next())
        balances[{q.Fields(0).AsString(), q.Fields(1).AsString(), q.Fields(2).AsInteger()}] = q.Fields(3).AsFloat();
    return balances;
}

static std::map<QString, QString> ReferenceNamesOf(const TGnlFat& fat)
{
    QStringList codes;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (!line->ReferansKodu.isEmpty())
            codes += line->ReferansKodu;
    codes.removeDuplicates();
    std::map<QString, QString> names;
    if (codes.isEmpty())
        return names;
    TXQuery q;
    for (q.RecSQL("Select GRUP_KOD,GRUP_ISIM From MUHAREF Where GRUP_KOD In " + MultiValueToSqlList(codes)); !q.Eof();
         q.Next())
        names[q.Fields(0).AsString()] = q.Fields(1).AsString();
    return names;
}

static const TSpecialParam detailInMainUnit{
    "FATURA", "OTOCEVRIM_ILKBIRIM", 43212, "The details of a document show quantities in the main unit"};

static std::vector<TColumn> ColumnsOf(TGnlFat& fat)
{
    const PARAM& prm = fat.Prm;
    const TBasisClass& session = NeededSession();
    const TAltFat kind = fat.FAltFat;
    const TGnlKalemler& lines = fat.FGnlKalemler;
    const bool units = prm.FARKLI_BIRIMDEN_GIRI == 'E', variants = session.Company().EsnekYap,
               currency = prm.DOVIZ_TAKIP == 'E',
               deliveryDates = prm.SIPHERTES == 'E' && OneOf(kind, {afASip, afAlTalep}),
               withheld = IsSatirBaziTevkifat(kind), transfer = OneOf(kind, {afDepo, afLokalDepo});
    const bool firstUnit = detailInMainUnit.IsOn();
    const auto factor = [=, &lines](const TGnlKalem& line) {
        const double ratio = units && !firstUnit ? lines.KlmCvr(line.Olcubr, line) : 1;
        return ratio ? ratio : 1;
    };
    using L = const TGnlKalem&;
    static constexpr bool onlyIfFilled = true;
    std::vector<TColumn> columns = {
        {500, 120, ndstNone, true, [](L l) { return (l.IsInParcel() ? "-- " : "") + QString(l.STra_KOD); }},
        {1575, 220, ndstNone, true, [](L l) { return QString(l.MALADI); }},
        {3139, 90, ndstNone, variants, [](L l) { return QString(l.Yapkod); }},
        {3140, 140, ndstNone, variants, [](L l) { return QString(l.YapAcik); }},
        {1611, 50, ndstNone, true,
            [=](L l) { return QString(l.OBR[units && l.Olcubr >= 1 && l.Olcubr <= 5 ? l.Olcubr : 1]); }},
        {501, 80, ndstMiktar, true,
            [=, &lines](L l) {
                return (lines.GCMFMik(l) - l.STra_MALFISK + (l.IsParcel() ? l.STra_GCMIK2 : 0)) * factor(l);
            }},
        {2037, 80, ndstMiktar, prm.MAL_FAZLASI_ISKONTOSU == 'E', [=](L l) { return l.STra_MALFISK * factor(l); }},
        {416, 80, ndstMiktar, true,
            [balances = BalancesOf(fat)](L l) {
                const auto found = balances.find({l.STra_KOD, l.Yapkod, l.DEPO_KODU});
                return found == balances.end() ? 0 : found->second;
            }},
        {507, 50, ndstOran, true, [](L l) { return l.STra_KDV; }},
        {933, 90, ndstFiyat, true, [=](L l) { return l.STra_BF / factor(l); }}};
    static constexpr double TGnlKalem::*discounts[] = {&TGnlKalem::STra_SatIsk, &TGnlKalem::STra_SatIsk2,
        &TGnlKalem::STra_SatIsk3, &TGnlKalem::STra_SatIsk4, &TGnlKalem::STra_SatIsk5, &TGnlKalem::STra_SatIsk6};
    static constexpr int titles[] = {510, 512, 537, 2127, 2128, 2129};
    for (int i = 0; i < 6; i++)
        columns.push_back({titles[i], 70, ndstOran, prm.MAL_BAZI_ISKONTOSU == 'E' && i < prm.KADEMELI,
            [field = discounts[i]](L l) { return l.*field; }});
    for (TColumn& column :
        std::vector<TColumn>{{515, 90, ndstDovFiyat, currency, [=](L l) { return l.STra_DOVFIAT / factor(l); }},
            {513, 60, ndstNone, currency, [](L l) { return l.STra_DOVTIP; }},
            {1133, 100, ndstDovTutar, currency,
                [&fat](L l) {
                    return fat.FGnlKalemler.KalemDovTutar(
                        l, uint8_t(fat.NDSVal[ndstDovTutar]), uint8_t(fat.NDSVal[ndstDovFiyat]));
                }},
            {961, 100, ndstTutar, true, [&lines](L l) { return lines.KalemTutar(l); }},
            {1918, 120, ndstNone, true, [](L l) { return QString(l.Ekalan); }, onlyIfFilled},  // extra text
            {1052, 120, ndstNone, prm.FAT_SIPARIS_TAKIBI == 'E', [](L l) { return QString(l.STra_SIPNUM); },
                onlyIfFilled},
            {892, 60, ndstNone, prm.vade_gun == 'E', [](L l) { return int(l.STra_ODEGUN); }},
            {926, 90, ndstNone, prm.vade_tar == 'E', [](L l) { return DateText(l.Vadetar); }},
            {508, 60, ndstNone, true, [](L l) { return int(l.DEPO_KODU); }},
            {666, 60, ndstNone, transfer, [](L l) { return int(l.Gir_Depo_Kodu); }},  // where it goes
            {1907, 80, ndstNone, prm.satirbazikosul == 'E', [](L l) { return QString(l.Stra_KosulK); }},
            {519, 90, ndstNone, deliveryDates, [](L l) { return DateText(l.STra_testar); }},
            {3059, 90, ndstNone, deliveryDates, [](L l) { return DateText(l.Stra_FiiliTar); }},
            {1368, 120, ndstNone, true, [](L l) { return QString(l.Ekalan1); }, onlyIfFilled},  // a second one
            {1173, 110, ndstNone, prm.ServicesHaveAccounts(), [](L l) { return QString(l.MuhasebeKodu); }},
            {3311, 90, ndstFiyat, IsOtvAlisFiyat() && fat.IsSatisTarafi(), [](L l) { return l.Stra_OTVFiyat; }},
            {1344, 100, ndstNone, true, [](L l) { return QString(l.ReferansKodu); }, onlyIfFilled},
            {2762, 140, ndstNone, true,
                [names = ReferenceNamesOf(fat)](L l) {
                    const auto found = names.find(l.ReferansKodu);
                    return found == names.end() ? QString() : found->second;
                },
                onlyIfFilled},
            {3933, 90, ndstTutar, withheld, [](L l) { return l.KalemDetay.STHAR_TEVKIFAT; }},
            {3934, 70, ndstNone, withheld,
                [](L l) {
                    const TGnlKalemDetay& d = l.KalemDetay;
                    return d.STHAR_TEVKIFAT ? FormatAmount(d.Withheld.part) + '/' + FormatAmount(d.Withheld.whole)
                                            : QString();
                },
                onlyIfFilled},
            {1588, 100, ndstNone, session.State().ProjeUygulamasiVar == 'E', [](L l) { return QString(l.ProjeKodu); }}})
        columns.push_back(std::move(column));
    return columns;
}

void TFatDetFrm::ShowLines()
{
    const TGnlKalemler& lines = fat.FGnlKalemler;
    KalemListesi->SetColWidths(0, TextWidth("9999"));
    KalemListesi->SetCells(0, 0, "#");
    KalemListesi->SetDataRowCount(lines.KalemAdedi());
    for (int i = 0; i < lines.KalemAdedi(); i++)
        KalemListesi->SetCells(0, i + 1, QString::number(i + 1));
    int place = 0;
    for (const TColumn& column : ColumnsOf(fat)) {
        std::vector<QVariant> values;
        bool filled = !column.onlyIfFilled;
        for (int i = 0; column.shown && i < lines.KalemAdedi(); i++) {
            values.push_back(column.value(*lines.GetKalem(i)));
            filled |= !values.back().toString().trimmed().isEmpty();
        }
        if (!column.shown || !filled)
            continue;
        TStrColumn& shown = KalemListesi->AddColumn('#' + QString::number(column.title), column.width,
            column.kind == ndstNone ? taLeftJustify : taRightJustify);
        shown.NDSType = column.kind;
        shown.NDSOndalikTipi = fat.NDSOndalikTipi;
        shown.Decimals = fat.NDSVal[column.kind];
        place++;
        for (size_t i = 0; i < values.size(); i++)
            if (column.kind == ndstNone)
                KalemListesi->SetCells(place, int(i) + 1, values[i].toString());
            else
                KalemListesi->SetNumber(place, int(i) + 1, values[i].toDouble());
    }
}

void TFatDetFrm::SeriBilgileri1Click(TComponent*)
{
    const TGnlKalem* line = fat.FGnlKalemler.GetKalem(KalemListesi->Row() - KalemListesi->FixedRows());
    if (!line || line->SeriTakibi != 'E')
        return;
    TSeriListesi shown = serials ? serials->value(line->Sira) : TSerialLines(fat).Moved(*line);
    if (shown.empty()) {
        ShowMessageDialog(line->STra_KOD + ' ' + line->MALADI + "\r\n\r\n" + Words(9782), mkNotice);
        return;
    }
    OpenSerialEntry({line->STra_KOD, line->Yapkod, SerialQuantityOf(*line), line->STra_GC, line->STra_TAR,
                        line->IncKeyNo, line->DEPO_KODU},
        shown, {.ViewOnly = true});
}

// ---- Totals

void TFatDetFrm::ShowTotals()
{
    const TUstBilgiler& u = fat.Ust;
    const PARAM& prm = fat.Prm;
    const auto amount = [&](double value, TNDSType kind = ndstTutar) {
        return FormatAmount(value, {.decimals = fat.NDSVal[kind], .fixed = true});
    };
    const auto add = [&](const char* name, const QString& caption, double value, bool always = false,
                         TNDSType kind = ndstTutar) {
        if (value != 0 || always)
            AddField(Toplamlar1Grp, name, caption, amount(value, kind), 16)->SetAlignment(taRightJustify);
    };
    add("Bruttoplam", Words(820), u.BrutTutar, true);
    add("malfisk", Words(511), u.MFaz_IskT);
    add("SatIsk", Words(821), u.Sat_IskT);
    for (int i = 1; i <= 3; i++) {
        const TGenIsk& discount = u.Gen_Isk[i];
        add(QString("GenIsk%1__1").arg(i).toLatin1(),
            Words(706 + 2 * i) + (discount.Oran ? " %" + FormatAmount(discount.Oran) : QString()), discount.Tutar);
    }
    const TText<20>* const names[] = {&prm.FAT_ALTM1_TANIM, &prm.FAT_ALTM2_TANIM, &prm.FAT_ALTM3_TANIM};
    static constexpr int costs[] = {717, 721, 5077};
    for (int i = 1; i <= 3; i++)
        add(QString("altm%1").arg(i).toLatin1(), names[i - 1]->isEmpty() ? Words(costs[i - 1]) : QString(*names[i - 1]),
            u.Fat_AltM[i]);
    const bool withCosts = u.Fat_AltM[1] > 0 || u.Fat_AltM[3] > 0 || u.Fat_AltM[2] != 0, withoutTaxes = true;
    add("AraToplam2", Words(822), fat.Totals.IskDusulmusTop(withCosts, withoutTaxes), true);
    add("OTV", Words(3102), u.OTV);
    add("toplamkdv", Words(1650), u.KDV, true);
    add("Yuvarlama", Words(1813), u.Yuvarlama);
    add("geneltoplam", Words(824), u.GenelToplam, true);
    add("BDovTop", Words(9770), fat.Totals.BrutDovTopBul(), false, ndstDovTutar);
    add("GDovTop", Words(1133), u.DovizTut, false, ndstDovTutar);
    AddField(Toplamlar1Grp, "Vadegun", Words(924), QString::number(u.OdemeGunu), 16);
    AddField(Toplamlar1Grp, "VadeTarih", Words(521), DateText(u.OdemeTarihi), 16);

    // keeps the grid off the title
    SetupControl(new TPanel(this, "KdvBosluk"), Toplamlar2Grp, {.at = {0, 0, 0, 6}, .align = alTop}, nullptr);
    KdvListesi->SetFixedCols(0);
    for (const auto& [title, kind] : {std::pair{1630, ndstOran}, {9771, ndstTutar}, {1650, ndstTutar}}) {
        TStrColumn& column = KdvListesi->AddColumn('#' + QString::number(title), 100, taRightJustify);
        column.NDSType = kind;
        column.Decimals = fat.NDSVal[kind];
    }
    int row = 0;
    for (const TKdvDetay& vat : u.KDVDetay.items)
        if (vat.Matrah != 0 || vat.Tutar != 0) {
            KdvListesi->SetDataRowCount(++row);
            KdvListesi->SetNumber(0, row, vat.Oran);
            KdvListesi->SetNumber(1, row, vat.Matrah);
            KdvListesi->SetNumber(2, row, vat.Tutar);
        }

    const QString texts[] = {Words(997),
        FormatAmount(fat.FGnlKalemler.ToplamMiktar('1', false), {.decimals = fat.NDSVal[ndstMiktar]}), Words(1628),
        amount(fat.FGnlKalemler.ToplamTutar(false)), Words(824), amount(u.GenelToplam), {}};
    for (int i = 0; i < 7; i++) {
        sbAltBilgi->SetPanel(i, texts[i]);
        sbAltBilgi->Panels(i).SetWidth(i % 2 ? 120 : 110);
        sbAltBilgi->Panels(i).SetAlignment(i % 2 ? taRightJustify : taLeftJustify);
    }
    NIfatura->SetReadOnly(true);
    NIfatura->SetTableType(fat.IsSiparis() ? ttSiparis : fat.IsTalepTeklif() ? ttTeklif : ttFatura);
    NIfatura->SetCode(BelgeEvrakKodu(u));
    NIfatura->SetVisible(NIfatura->Founded());
}

void TFatDetFrm::ShowIstisnaValue()
{
    lblIstisnaKod->SetFontStyle({fsBold});
    QString text;
    if (IsEArsivDocument(fat)) {
        const int code = GetLineExemptionCode(fat, -1);
        if (code > 0)
            text = code == 351 ? Words(4535) : Words(4265) + ' ' + QString::number(code);
        else if (fat.Prm.FAT_ALTM2_TANIM != "TEVKİFAT" || fat.Ust.Fat_AltM[2] >= 0)
            text = Words(4514);
    }
    lblIstisnaKod->SetCaption(text);
    lblIstisnaKod->SetVisible(!text.isEmpty());
}

void TFatDetFrm::ShowOkcBilgi()
{
    lblOKC->SetFontStyle({fsBold});
    const bool applies = fat.OKCBilgi() && fat.Ust.SipIrsFatFlag != 'Z' && OneOf(fat.FAltFat, {afSFat, afSIrs})
        && fat.Ust.Tipi >= ftKapali && fat.Ust.Tipi <= ftZIade;
    lblOKC->SetCaption(!applies ? QString() : Words(fat.Ek.OKCSeriNo.isEmpty() ? 4515 : 4516));
    lblOKC->SetVisible(applies);
}

// ---- What others call

static void CalculateTotals(TGnlFat& fat)
{
    if (fat.FAltFat == afAFat && fat.Ust.Tipi == ftIhracat)
        for (int i = 1; i <= 3; i++)
            fat.Ust.Gen_Isk[i] = {};
    CalculateStoredTotals(fat);  // what was saved, where rounding rules have changed since
}

static bool Show(TGnlFat& Fat, bool BasimVar, const TSeriSozlugu* serials)
{
    CalculateTotals(Fat);
    auto* form = TForm::New<TFatDetFrm>(nullptr, Fat, BasimVar, serials);
    const bool agreed = form->ShowModal() == mrOk, print = agreed && BasimVar && form->Basim->Checked();
    form->Free();
    if (print)
        BelgeYazdir(Fat, {}, -1, -1);
    return agreed;
}

void FaturaDetayGosterFat(TGnlFat& Fat, bool BasimVar) { Show(Fat, BasimVar, nullptr); }

static TAltFat KindOf(const QString& code, int warehouse)
{
    static constexpr TAltFat warehouses[] = {afAmbarG, afAmbarC, afLokalDepo, afDepo};
    if (warehouse >= 0 && warehouse < int(std::size(warehouses)))
        return warehouses[warehouse];
    if (code.startsWith('8'))  // three kinds have it
        return afLokalDepo;
    return code.isEmpty() ? afSFat : KindOfLetter(code[0]).value_or(afSFat);
}

static bool ShowStored(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, bool BasimVar, int Sube,
    int DepoTuru, const TSeriSozlugu* Seriler)
{
    const TAltFat kind = KindOf(Kod, DepoTuru);
    TErrorWindow window(nullptr);
    THataForm errors(&window);
    TGnlFat document(&errors, GetFatParam(kind), kind, true, nullptr, Sube);
    if (!document.BulVeGetir(kind, No, CariKod, DepoTuru != -1, true, false)) {
        errors.Ekle(true, 0, 0, THataTip::htIkaz, Words(2136));
        return false;
    }
    document.Flagler += fgForReportUse;
    document.Flagler += fgKalemDetay;
    if (!document.KalemleriGetir(false))
        errors.Ekle(true, 0, 0, THataTip::htIkaz, Words(2137));
    document.FGnlKalemler.KalemBackUp();
    return Show(document, BasimVar, Seriler);
}

void FaturaDetayGoster(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, bool BasimVar, int Sube,
    int DepoTuru, const TSeriSozlugu* Seriler)
{
    if (const Verdict may = MayReadDocuments(Kod, DepoTuru == 0 || DepoTuru == 1 ? "X" : ""); !may)
        RaiseWarning(may.reason);
    ShowStored(Kod, No, CariKod, BasimVar, Sube, DepoTuru, Seriler);
}

bool BelgeyiOnaylat(const QString& Kod, const TGnlFatNo& No, const TCariKodu& CariKod, int DepoTuru)
{
    return ShowStored(Kod, No, CariKod, false, -1, DepoTuru, nullptr);
}
