// The movements of a document on the customer's account: one, or one an instalment, a due date or a project.
#include "module/core/containers/record_tree.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/data/procedure_call.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/customer_movement.h"
#include "module/invoice/posting/own_texts.h"

static QString Text(int number) { return GetModuleMessageText(number, 1); }

namespace {
class CurrentAccountPosting {
public:
    CurrentAccountPosting(TGnlFat& document, const TUstBilgiler& header, bool dueRows, bool net, bool vat)
        : fat(document), u(header), withDueRows(dueRows), netAmounts(net), vatRow(vat) {}
    bool NothingToPost() const;
    void Prepare(const QString& key, const TGnlFatNo& waybill, const TCariKodu& customer);
    void Write();
private:
    bool Has(TFlag flag) const { return fat.Flagler.contains(flag); }
    bool Incoming() const { return AltFatGC[fat.FAltFat] == 'G'; }
    bool Returned() const { return u.Tipi == ftIade || u.Tipi == ftZIade; }
    bool ByProject() const { return NeededSession().State().ProjeUygulamasiVar == 'E'; }
    bool EmptyAllowed() const { return u.GenelToplam == 0 && ReadSettingBool("FATURA", "TUTARSIZCAHAR"); }
    QString Description(const TGnlFatNo& waybill);
    void Currency();
    void Put(double amount, bool reversed);             // on the side of the document
    double Foreign() const { return u.GenelToplam ? (move.BORC + move.ALACAK) / std::abs(u.GenelToplam) * u.DovizTut : 0; }
    void WriteInstalments();
    void WriteDueDates();
    void WriteProjects();
    double ProjectAmount(const TGnlKalem& line) const;
    void Post();
    void DueRow(int number, int days, double share, double amount, const QString& report, const QString& project);

    TGnlFat& fat;
    const TUstBilgiler& u;
    const bool withDueRows, netAmounts, vatRow;
    TCariHareketRecord move;
    TKendiMetinleri ownTexts{fat};
    bool isVat = false, isOtv = false;                  // a movement of the tax alone
    TCariKodu vatAccount;
};
}

bool CurrentAccountPosting::NothingToPost() const
{
    const bool free = Has(fgBedelsizFat) && !(ReadSettingBool("FATURA", "TUTARSIZCAHAR") && Has(fgDekIhrIth));
    return u.Numune || fat.FTemporary || Has(fgCariyeYazma) || free || fat.IsTalepTeklif();
}

// The first currency among the lines is that of the document.
void CurrentAccountPosting::Currency()
{
    if (fat.Prm.DOVIZ_TAKIP != 'E' || fat.DovizTutarSifirla)
        return;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        if (line->STra_DOVTIP) {
            move.DOVIZ_TURU = Has(fgKurFarkiFat) ? u.DovizTip : line->STra_DOVTIP;
            move.DOVIZ_TUTAR = u.DovizTut;
            return;
        }
}

QString CurrentAccountPosting::Description(const TGnlFatNo& waybill)
{
    const QString returned = Returned() ? Text(3093) + ' ' : QString();
    const bool order = fat.IsSiparis();
    QString text = returned + Text(Incoming() ? order ? 3096 : 3097 : order ? 3094 : 3095);
    if (const QString closed = ReadSettingValue("FATURA", "KAPALIFATACIK"); u.Tipi == ftKapali && !closed.isEmpty())
        text = closed;
    if (!waybill.isEmpty())
        text = ReadSettingBool("FATURA", "CAHARACIKLAMA") ? Text(Incoming() ? 3097 : 3095) : returned + Text(Incoming() ? 3099 : 3098) + ' ' + waybill;
    if (!Has(fgIrsdenFata)) {
        if (fat.FAltFat == afAIrs)
            text = Text(3100);
        else if (fat.FAltFat == afSIrs || fat.FAltFat == afSBirIrs)
            text = Text(3101);
    }
    if (!u.Aciklama.isEmpty() && fat.Prm.FACIK_KUL == 'E')
        text = u.Aciklama;
    isVat = !fat.Hediye && !EmptyAllowed() && u.KDV != 0 && u.KDV == u.GenelToplam;
    isOtv = !isVat && !fat.Hediye && !EmptyAllowed() && u.OTV != 0 && u.OTV == u.GenelToplam;
    if (isVat || isOtv)
        text = Text(isVat ? 507 : 3102);

    QString code;
    for (const QChar c : {u.Kod1, u.Kod2})
        if (c > ' ')
            code += c;
    if (!u.KosulKodu.trimmed().isEmpty())
        code = u.KosulKodu;
    if (fat.Prm.CARIYE_ISK_YAZILSIN == 'E')
        code = (code + FormatAmount(u.Gen_Isk[1].Tutar, {.decimals = fat.NDSVal[ndstTutar]})).left(10);
    if (!code.trimmed().isEmpty())
        text += " (" + code + ')';
    return fat.IsDepoBelgesi() ? Text(3103) : text;
}

// VAT that stands apart may be due in the month after, on the 25th or the day that the company chose.
static QDateTime VatDueDate(const QDateTime& date)
{
    const int wanted = ReadSettingBool("FATURA", "KDVVADEGUN") ? ReadSettingValue("FATURA", "KDVVADEGUN").toInt() : 0;
    const QDateTime next = date.addMonths(1);
    return DateOf(YearOfDate(next), MonthOfDate(next), std::min(wanted > 0 ? wanted : 25, DaysInMonthOfDate(next)));
}

void CurrentAccountPosting::Put(double amount, bool reversed)
{
    const bool credit = (Incoming() || (fat.FAltFat == afDepo && !u.GirisCikisKod.Giris && ReadSettingBool("FATURA", "DEPOCARIALACAK"))) != reversed;
    move.BORC = credit ? 0 : amount;
    move.ALACAK = credit ? amount : 0;
}

void CurrentAccountPosting::Prepare(const QString& key, const TGnlFatNo& waybill, const TCariKodu& customer)
{
    const bool freight = IsSalesWaybillOption(fat.Prm, fat.FAltFat);
    vatAccount = customer;
    move.CARI_KOD = freight && !u.TesCari.Kod.isEmpty() ? u.TesCari.Kod : customer.isEmpty() ? u.Cari.Kod : customer;
    move.TARIH = u.Tarih;
    move.BELGE_NO = u.FatIrs_No;
    move.PLASIYER_KODU = u.Pla_Kodu;
    move.ENT_REF_KEY = key;
    move.SUBE_KODU = fat.FSube_Kodu;
    move.RAPOR_KODU2 = u.KosulKodu;
    if (const TGnlKalem* first = fat.FGnlKalemler.IlkKalem(); first && ReadSettingBool("FATURA", "RAPORKODU2"))
        move.RAPOR_KODU2 = first->S_Yedek1;
    if (NeededSession().Company().Crapkod == 'E')
        move.RAPOR_KODU = u.Kod2;
    move.HAREKET_TURU = Returned() ? 'C' : 'B';
    move.ONAYTIPI = u.OnayTipi;
    move.ONAYNUM = u.OnayNum;
    move.BAGLANTI_NO = u.BaglantiNo;
    Currency();
    move.ACIKLAMA = Description(waybill);
    move.VADE_TARIHI = isVat && fat.Prm.kdv_vade_tar == 'E' && fat.Prm.KDV_AYRILSIN == 'E' ? VatDueDate(u.Tarih) : u.OdemeTarihi;
    Put(std::abs(u.GenelToplam), u.GenelToplam < 0);
    if (freight) {                                      // the carrier's amount, with its VAT
        move.BORC = 0;
        move.ALACAK = RoundToDecimals(u.OzelNakTutar * (1 + fat.Prm.NAKLIYE_KDV_ORANI / 100.0L), fat.NDSVal[ndstTutar]);
        move.ACIKLAMA = u.Cari.Isim;
    }
}

void CurrentAccountPosting::Write()
{
    const PARAM& prm = fat.Prm;
    const bool apart = fat.Hediye || isOtv || (isVat && prm.kdv_vade_tar == 'E' && prm.KDV_AYRILSIN == 'E');
    if (fat.CarideBolunsun && u.Bolor[1] != 0 && !apart)
        return WriteInstalments();
    if (fat.CarideBolunsun && fat.VadeTop->Count() && (fat.RiskAsanlariVadele() || prm.vade_gun == 'E' || prm.vade_tar == 'E') && fat.FAltFat <= afAIrs && !apart)
        return WriteDueDates();
    if (ByProject() && u.Cari.ProjeDetay && !fat.Hediye && !isOtv)
        return WriteProjects();
    if (ByProject())
        move.PROJE_KODU = u.Proje_Kodu;
    Post();
}

void CurrentAccountPosting::DueRow(int number, int days, double share, double amount, const QString& report, const QString& project)
{
    TFatuVade row{.SiraNo = number, .OdemeGun = int16_t(days), .Oran = share, .Tutar = amount, .RaporKod = report, .PrjKod = project, .DovTutar = move.DOVIZ_TUTAR};
    if (withDueRows && !fat.FatuVadeInsert(fat.FQuery, row, false))
        throw std::runtime_error(Text(1490).toStdString());
}

// The instalments are amounts when they add up to the total, else weights; then whole amounts fall due, and the first takes the fractions.
void CurrentAccountPosting::WriteInstalments()
{
    const long double total = move.BORC + move.ALACAK, sum = fat.BolorToplam();
    const bool weights = std::abs(total - sum) > 0.0001L;
    const auto exact = [&](int i) { return u.Bolor[i] / sum * total; };
    long double fractions = 0;
    for (int i = 1; weights && i <= 30 && u.Bolor[i] != 0; i++)
        fractions += exact(i) - std::trunc(exact(i));
    for (int i = 1; i <= 30 && u.Bolor[i] != 0; i++) {
        const double amount = !weights ? std::abs(u.Bolor[i]) : RoundToDecimals(std::trunc(exact(i)) + (i == 1 ? fractions : 0), fat.NDSVal[ndstTutar]);
        Put(amount, u.GenelToplam < 0);
        move.VADE_TARIHI = u.Tarih.addDays(u.Gunler[i]);
        move.DOVIZ_TUTAR = Foreign();
        move.PROJE_KODU = ByProject() ? QString(u.VProjeKodu[i]) : QString();
        move.RAPOR_KODU = u.RaporKodu[i].isEmpty() ? QChar() : u.RaporKodu[i][0];
        Post();
        DueRow(i, u.Gunler[i], double(u.Bolor[i] / sum), amount, u.RaporKodu[i], u.VProjeKodu[i]);
    }
}

void CurrentAccountPosting::WriteDueDates()
{
    int number = 0;
    fat.VadeTop->InKeyOrder([&](const QString&, const TVadeProje& due) {
        number++;
        if (due.Tutar <= 0)
            return;
        Put(due.Tutar, u.GenelToplam < 0);
        move.VADE_TARIHI = u.Tarih.addDays(due.VadeGunu);
        move.DOVIZ_TUTAR = Foreign();
        move.PROJE_KODU = ByProject() ? QString(due.ProjeKodu) : QString();
        move.RAPOR_KODU = due.RaporKodu.isEmpty() ? QChar() : due.RaporKodu[0];
        Post();
        DueRow(number, due.VadeGunu, u.GenelToplam ? due.Tutar / u.GenelToplam : 0, due.Tutar, due.RaporKodu, due.ProjeKodu);
    });
}

double CurrentAccountPosting::ProjectAmount(const TGnlKalem& line) const
{
    const bool priceOnly = line.STra_HTUR == 'E' && line.STra_NF < 0;
    const long double quantity = fat.FGnlKalemler.HesMik(line), vat = line.STra_KDV / 100.0L, tax = line.Stra_Otv;
    long double unit = priceOnly ? -line.STra_NF : line.STra_NF;
    if (netAmounts && vatRow)
        unit = (line.STra_NF + tax) * vat * (priceOnly ? -1 : 1);
    if (!vatAccount.isEmpty())
        return double(unit * vat * quantity);
    if (netAmounts)
        return double((unit + tax) * quantity);
    if (fat.IsExportInvoice() && (u.Exporttype == ftIhrKayit || u.Exporttype == ftIhrKurFarki))
        return double(quantity * unit);
    return double((unit + tax) * (1 + vat) * quantity - (fat.KdvCariHesapKodu().isEmpty() ? 0 : unit * vat * quantity));
}

// Each project bears its lines and its part of the extra costs; the first one takes what rounding leaves over.
void CurrentAccountPosting::WriteProjects()
{
    struct Group { QString project; long double amount = 0; double rounded = 0; };
    std::vector<Group> groups;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.YedKlmList()) {
        auto group = std::ranges::find(groups, QString(line->ProjeKodu), &Group::project);
        if (group == groups.end())
            group = groups.insert(groups.end(), {line->ProjeKodu});
        group->amount += ProjectAmount(*line);
    }
    long double sum = 0;
    for (const Group& group : groups)
        sum += group.amount;
    const long double costs = (long double)u.Fat_AltM[1] + u.Fat_AltM[2], total = std::abs(u.GenelToplam);
    long double left = total;
    for (Group& group : groups) {
        group.rounded = RoundToDecimals(std::abs(group.amount + (sum != 0 ? group.amount / sum * costs : 0)), fat.NDSVal[ndstTutar]);
        left -= group.rounded;
    }
    if (!groups.empty())
        groups.front().rounded = RoundToDecimals(groups.front().rounded + left, fat.NDSVal[ndstTutar]);
    bool written = false;
    for (const Group& group : groups) {
        if (group.rounded == 0)
            continue;
        Put(std::abs(group.rounded), (u.GenelToplam < 0) != (group.rounded < 0));
        move.PROJE_KODU = group.project;
        move.DOVIZ_TUTAR = Foreign();
        Post();
        written = true;
    }
    if (!written && EmptyAllowed())
        Post();
}

void CurrentAccountPosting::Post()
{
    if (Has(fgBedelsizFat)) {                           // a free invoice shows only that it was made
        move.BORC = move.ALACAK = 0;
        fat.DovizTutarSifirla = true;
    }
    if (fat.DovizTutarSifirla)
        move.DOVIZ_TUTAR = 0;
    move.DOVIZ_TUTAR = RoundToDecimals(move.DOVIZ_TUTAR, fat.NDSVal[ndstDovTutar]);
    const bool closedLater = !u.AcikFaturaTahsilat || !fat.AlisIadeTahsilat() || fat.AcikFaturaTahsilatOzelHesap();
    const auto write = [&](TCariHareketRecord row) {
        row.ACIKLAMA = ownTexts.Al(Returned() ? 10 : 9, row.ACIKLAMA);
        CariHareketParametreleri(fat.FKSPCall, row);
        const int key = CaharDbOpCalistir(fat.FKSPCall);
        if (closedLater)
            fat.FCariIncKeyList += QString::number(key);
    };
    write(move);
    if (Has(fgKasayaIsleme) || !fat.KapaliFaturaCariyeYaz() || fat.KrediKartiVar() || fat.FirmaKrediKartiVar())
        return;
    TCariHareketRecord payment = move;                  // of a cash invoice
    std::swap(payment.BORC, payment.ALACAK);
    payment.HAREKET_TURU = 'D';
    write(payment);
}

bool TGnlFat::CariyeIsle(const QString& EntegreKey, const TGnlFatNo& BelgeNo, const TUstBilgiler& Ust, const TCariKodu& CariKod, bool VadeSatirlari, bool NetTutarlar, bool KdvSatiri)
{
    CurrentAccountPosting posting(*this, Ust, VadeSatirlari, NetTutarlar, KdvSatiri);
    if (posting.NothingToPost())
        return true;
    try {
        posting.Prepare(EntegreKey, BelgeNo, CariKod);
        posting.Write();
        return true;
    } catch (const std::exception& error) {
        if (FHata)
            FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(error.what()));
        return false;
    }
}
