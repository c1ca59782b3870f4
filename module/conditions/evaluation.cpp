// What a prepared condition gives one line, and the document as a whole.
#include "module/conditions/conditions.h"
#include "module/conditions/stored_filter.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_row.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/price_lists.h"
#include "platform/base/errors.h"

static bool Is(const char* key, const char* group = "FATURA") { return ReadSettingBool(group, key); }

// The code of the stock that rows for groups name. 8: a restriction over the stocks; 9: the price group of its price
// list.
static QString GroupCode(int reportCode, const TGnlKalem& line)
{
    switch (reportCode) {
    case 2: return line.STOK_KOD1;
    case 3: return line.STOK_KOD2;
    case 4: return line.STOK_FIYATKODU;
    case 5: return line.STOK_KOD3;
    case 6: return line.STOK_KOD4;
    case 7: return line.STOK_KOD5;
    default: return line.STOK_GRKOD;
    }
}

static QString StockCondition(int reportCode, const TGnlKalem& line, const QDateTime& date)
{
    const QString stock = QuotedSQLStr(line.STra_KOD), own = "(STOKKODU = " + stock + " AND RAPORKODU IS NULL)";
    if (reportCode == 8)
        return '(' + own + " OR RAPORKODU IS NOT NULL)";
    if (reportCode != 9)
        return '(' + own + " OR (RAPORKODU = " + QuotedSQLStr(GroupCode(reportCode, line)) + " AND STOKKODU IS NULL))";
    QString price = "EXISTS (SELECT 1 FROM STOKFIAT F WHERE F.FIYATGRUBU = KOSDETAY.RAPORKODU AND F.STOKKODU = "
        + stock;
    if (Is("FIYATLISTESI_TARIH_KONTROL", "KOSUL"))
        price += " AND F.BASTAR <= " + SQLDateLiteral(date)
            + " AND (F.BITTAR IS NULL OR F.BITTAR >= " + SQLDateLiteral(date) + ')';
    return price + ')'
        + (Is("FIYATGRUPSTOK", "KOSUL") ? " AND (KOSDETAY.STOKKODU IS NULL OR KOSDETAY.STOKKODU = " + stock + ')'
                                        : QString());
}

// Rows for the stock itself come before those for its group, the newest first.
static QString DetailRows(const QString& code, const QString& condition, const QDateTime& date)
{
    QString sql = "SELECT * FROM KOSDETAY WHERE KOSUL_KOD = " + QuotedSQLStr(code) + " AND KAPATILMIS = 'H'";
    if (date.isValid())
        sql += " AND BASLANGICTARIHI <= " + SQLDateLiteral(date)
            + " AND (BITISTARIHI IS NULL OR BITISTARIHI >= " + SQLDateLiteral(date) + ')';
    if (!condition.isEmpty())
        sql += " AND " + condition;
    const QString ownFirst = "CASE WHEN STOKKODU IS NULL THEN 1 ELSE 0 END";
    return sql + " ORDER BY "
        + (Is("TARIHEGOREKOSULSIRALA") ? "BASLANGICTARIHI DESC," + ownFirst : ownFirst + ",BASLANGICTARIHI DESC");
}

static bool PassesStockFilter(const QString& filter, const TGnlKalem& line)
{
    return filter.isEmpty() || PassesStoredFilter(filter, "STSABITKOSILISKI", "STOK_KODU", line.STra_KOD);
}

struct TKosul::Evaluation {
    TKosul& k;
    const TKosulDetaySorgusu& asked;
    TKosulDetay& result;
    const TGnlKalem* line = asked.Kalem;
    bool ownCondition = false;  // the line has another condition than the document

    QString Where() const { return line ? " Stok Kodu:" + line->STra_KOD : QString(); }

    TKosulDetay WithoutRow() const
    {
        TKosulDetay none = k.NullKosulDetay();
        none.FiyatTarihi = asked.VarsayilanFiyatTarihi;
        if (asked.VarsayilanListeFiyat)
            none.ListeFiyat = asked.VarsayilanListeFiyat;
        return none;
    }

    void FindRow()
    {
        int reportCode = 0;
        QString code = asked.Kod;
        if (line) {
            ownCondition = !asked.AnaKosulKullan && !line->Stra_KosulK.trimmed().isEmpty()
                && line->Stra_KosulK != k.FKosulMas.Kod;
            if (ownCondition)
                k.FEkKosulMas = k.MasterOrNone(line->Stra_KosulK);
            code = ownCondition ? QString(line->Stra_KosulK) : QString(k.FKosulMas.Kod);
            reportCode = ownCondition ? k.FEkKosulMas.KosulRaporKodu : k.FKosulMas.KosulRaporKodu;
        }
        if (code.isEmpty()) {
            result = WithoutRow();
            return;
        }
        QString condition =
            line ? StockCondition(reportCode, *line, asked.Tarih) : "INCKEYNO = " + FloatToSQLStr(asked.IncKeyNo);
        if (reportCode != 9 && Is("CARIFIYATGRUBU_FIYATGETIR") && !k.FatUst->Cari.FIYATGRUBU.isEmpty())
            condition += " AND FIYATGRUBU = " + QuotedSQLStr(k.FatUst->Cari.FIYATGRUBU);
        k.FQuery->RecSQL(DetailRows(code, condition, asked.Tarih));
        const LineRow row(*k.FQuery);
        if (k.FQuery->FFound && row.Text("STOKKODU").isEmpty())  // of a group: the first that holds for this stock
            while (!k.FQuery->Eof()
                && (row.Text("RAPORKODU").isEmpty()
                    || (line && reportCode == 8 && !PassesStockFilter(row.Text("STOKILISKI"), *line))))
                k.FQuery->Next();
        if (k.FQuery->FFound && !k.FQuery->Eof()) {
            k.FSatirKosulDetay = result = k.ReadDetail(row, code, line, asked.IskontoOkuma);
            return;
        }
        if (k.FKosulMas.UrunKisitla)
            RaiseWarning(Msg(2436, "The condition has no terms for this") + Where());
        result = WithoutRow();
        if (Is("KOSULDETAYSCRIPT") && k.FQuery->RecSQL(DetailRows(code, {}, {})))
            result = k.ReadDetail(row, code, line, asked.IskontoOkuma);
    }

    // Each further condition adds its own row for the stock, or hands it to the company's script.
    void AddExtra()
    {
        const bool joins = !ownCondition && !k.FEkListe.empty();
        std::vector<TKosulDetay> forScript;
        const bool script = k.FKosulMas.KosulPolitikaKullan && (joins || k.FKosulMas.KosulPolitikaEkKosulBaglanmasin);
        for (const TIlaveSartlar& extra : k.FEkListe) {
            if (!joins || extra.HangiBilgiler != hbDetay || !k.ReadMaster(extra.KosulKodu, k.FEkKosulMas))
                continue;
            k.FQuery->RecSQL(
                DetailRows(extra.KosulKodu, StockCondition(k.FEkKosulMas.KosulRaporKodu, *line, asked.Tarih),
                    Is("KOSULDETAYSCRIPT") ? QDateTime() : asked.Tarih));
            const LineRow row(*k.FQuery);
            while (!k.FQuery->Eof() && !PassesStockFilter(row.Text("STOKILISKI"), *line))
                k.FQuery->Next();
            if (!k.FQuery->FFound || k.FQuery->Eof())
                continue;
            const TKosulDetay more = k.ReadDetail(row, extra.KosulKodu, true, asked.IskontoOkuma);
            if (more.IslemTipi == "G")
                k.FEkKosulIncKeyNoList += FloatToSQLStr(more.IncKeyNo);
            if (script) {
                forScript.push_back(more);
                continue;
            }
            result.IlaveSekli = extra.IlaveSekli;
            result.IskToplamSekli = extra.IskToplamSekli;
            result = DetayBirlestir(result, more, extra);
        }
        Price();
        if (script)
            k.RunScript(*line, forScript, result);
    }

    void Price()
    {
        // documents of the dealers' shop
        if (!k.FatUst->Aciklama.isEmpty() && Is(k.FatUst->Aciklama.toUtf8().constData(), "B2B")) {
            result.ListeFiyat = uint8_t(ReadSettingValue("B2B", k.FatUst->Aciklama).toInt());
            result.Vade = 0;
        }
        if (!result.FiyatTarihi.isValid())
            result.FiyatTarihi = asked.VarsayilanFiyatTarihi;
        result.KalemBrutFiyat = ListPrice(line->STra_KOD, false, result.KalemDovTip);
        const bool valueIsPrice = k.FKosulMas.KosDegFiyatKabulEt;
        if (valueIsPrice && result.Tutarmi)
            result.KalemBrutFiyat = std::exchange(result.IskOranlari[1], 0);
        if (k.FKosulMas.IskMiFaizMi == 'E' && asked.OdemeGun > 0 && k.FKosulMas.FiyattanDusulsun)
            result.KalemBrutFiyat = PriceForTerm(result.KalemBrutFiyat);
        if (!valueIsPrice && k.FKosulMas.FiyatlarNetlestirilsin) {
            TIskontolar discounts;
            k.FKosulDetay = result;
            k.IskontolariVer(*line, discounts);
            result.KalemBrutFiyat -= result.Tutarmi
                ? discounts[1] + discounts[2] + discounts[3]
                : result.KalemBrutFiyat * IskKademele(IskKademele(discounts[1], discounts[2]), discounts[3]) / 100;
            result.DetayRangeIskonto = result.EkKosulDetayRangeIskonto = TRangeIskonto();
            result.IskOranlari = TIskontolar();
        }
        int currency = 0;
        if (!result.MalFazlasi.StokKod.isEmpty() && result.MalFazlasi.StokKod != line->STra_KOD)
            result.KalemMFBrutFiyat = ListPrice(result.MalFazlasi.StokKod, true, currency);
    }

    // Paid earlier than agreed the price falls, paid later it rises: by the day, or by full periods with compound
    // interest.
    double PriceForTerm(double price) const
    {
        if (Is("KOSULBILESIKFAIZ")) {
            const int period = ReadSettingValue("FATURA", "KOSULBILESIKFAIZ").toInt();
            for (int i = period > 0 ? asked.OdemeGun / period : 0; i > 0; i--)
                price = Rounded(price * (1 + result.GecikmeKatSayisi / 100));
            return Rounded(price);
        }
        const int days = asked.OdemeGun - result.Vade;
        const double rate = days < 0  ? result.PesinIskOran ? result.PesinIskOran : k.FKosulGenel.PesinIskOran
            : result.GecikmeKatSayisi ? result.GecikmeKatSayisi
                                      : k.FKosulGenel.GecikmeKatSayisi;
        return price + days * rate * price / 100;
    }
    double Rounded(double price) const
    {
        return result.KalemDovTip == 0 && Is("KOSULFIYATYUVARLA")
            ? RoundToDecimals(price, ReadSettingValue("FATURA", "KOSULFIYATYUVARLA").toInt())
            : price;
    }

    double ListPrice(const QString& stock, bool bonus, int& currency) const
    {
        const TUstBilgiler& header = *k.FatUst;
        // a return goes back at the prices of the other side
        const QChar side = (AltFatGC[header.FtIrSip] == 'C') != (header.Tipi == ftIade) ? 'S' : 'A';
        const int number = result.ListeFiyat ? result.ListeFiyat : 1;
        const TBasisClass& session = NeededSession();
        TStokFiyati price;
        if (session.Company().FiatSistemi == 'E')
            price = GetStockPrice({.A_S = side,
                .StokKodu = stock,
                .CariKodu = result.FIYATGRUBU.isEmpty() ? QString(header.Cari.Kod) : QString(),
                .Tarih = result.FiyatTarihi,
                .FiyatNo = number,
                .FiyatGrubu = result.FIYATGRUBU,
                .FiyatGrubuKullan = true,
                .SubeKodu = session.Branch(),
                .FiyatManager = asked.FiyatManager});
        currency = price.DovTip;
        const bool listed = price.Fiyat > 0;
        const bool fromCard = !listed && (session.Company().FiatSistemi != 'E' || k.GnlPrm->FiyatlarListeden == 'H');
        if (fromCard)
            currency = k.GnlPrm->DOVIZ_TAKIP == 'E' ? line->DOVTIP : 0;
        if (!bonus)
            return (fromCard ? CardPrice(side, number, currency) : price.Fiyat) * UnitRatio(listed, currency);

        TXQuery q;
        if (!q.RecSQL(TXQuery::SQLWithNoLock("SELECT * FROM FATURASTSABIT WHERE STOK_KODU = " + QuotedSQLStr(stock))))
            return fromCard ? 0 : price.Fiyat;
        const LineRow card(q);
        static const char* const kForeign[] = {"DOV_ALIS_FIAT", "DOV_SATIS_FIAT", "DOV_MAL_FIAT"};
        if (fromCard)
            price.Fiyat = number <= 4
                ? card.Number((side == 'S' ? "SATIS_FIAT" : "ALIS_FIAT") + QString::number(number))
                : number <= 7 ? card.Number(kForeign[number - 5])
                              : 0;
        const auto ratio = [&](const char* numerator, const char* denominator) {
            return card.Number(denominator) ? card.Number(numerator) / card.Number(denominator) : 1;
        };
        switch (card.Integer("FIAT_BIRIMI")) {
        case 2: return price.Fiyat * ratio("PAY_1", "PAYDA_1");
        case 3: return price.Fiyat * ratio("PAY2", "PAYDA2");
        case 4: return price.Fiyat * (card.Integer("I_YEDEK1") ? ratio("IBR_PAY", "IBR_PAYDA") : 1);
        case 5: return price.Fiyat * (card.Integer("L_YEDEK1") ? ratio("LBR_PAY", "LBR_PAYDA") : 1);
        default: return price.Fiyat;
        }
    }
    double CardPrice(QChar side, int number, int currency) const
    {
        if (k.GnlPrm->satisfiat_dovfiat != 'E' && currency > 0)
            return line->Fiyatlar[side == 'S' ? 6 : 5];
        return number <= 7 ? line->Fiyatlar[number] : 0;
    }
    double UnitRatio(bool listed, int currency) const  // prices may be given for a larger unit
    {
        const int unit = line->Fiat_birimi;
        if (unit < 2 || unit > 5 || (unit <= 3 && !listed && currency != 0))
            return 1;
        return line->BrCevrim[unit - 1] ? line->BrCevrim[unit - 1] : 1;
    }
};

void TKosul::DetayVer(const TKosulDetaySorgusu& Sorgu, TKosulDetay& Sonuc)
{
    const TProfiled timing("TKosul.Detay");
    FEkKosulIncKeyNoList.clear();
    FSatirKosulDetay = TKosulDetay();
    Sonuc = TKosulDetay();
    Evaluation evaluation{*this, Sorgu, Sonuc};
    evaluation.FindRow();
    if (FKosulMas.PesinSatirIsk >= 1 && FKosulMas.PesinSatirIsk <= 6)  // kept for the cash discount
        Sonuc.IskOranlari[FKosulMas.PesinSatirIsk] = 0;
    if (Sorgu.Kalem)
        evaluation.AddExtra();
    FKosulDetay = Sonuc;
}

// Discounts by range

static int ReachedRange(const TRangeIskonto& range, double base)  // 0: none
{
    if (!range.Varmi || range.HangiIsk < 1 || range.HangiIsk > 6)
        return 0;
    for (int i = 3; i >= 1; i--)
        if (range.Degerler[i] > 0 && range.Degerler[i] <= base)
            return i;
    return 0;
}

static double RangeBase(const TRangeIskonto& range, const TGnlKalem& line)
{
    if (range.MiktarmiTutarmi != 'M')
        return line.STra_GCMIK * line.STra_BF;
    return line.STra_GCMIK * (Is("KOSULBRAGIRLIKKULLANMA") ? 1 : double(line.ST_BRAGIR));
}

// The further condition's range joins what stands in its slot.
static void AddRange(
    const TRangeIskonto& range, int reached, TIskToplamSekli sum, TIlaveSekli mode, TIskontolar& discounts)
{
    if (!reached)
        return;
    double& slot = discounts[range.HangiIsk];
    const double more = range.Iskler[reached];
    slot = slot == 0 ? more : sum == tsNormal ? KosulDegeri(mode, more, slot) : IskKademele(slot, more);
}

void TKosul::IskontolariVer(const TGnlKalem& Kalem, TIskontolar& Isk) const
{
    const TRangeIskonto &own = FKosulDetay.DetayRangeIskonto, &extra = FKosulDetay.EkKosulDetayRangeIskonto;
    Isk = FKosulDetay.IskOranlari;
    if (const int reached = ReachedRange(own, RangeBase(own, Kalem))) {
        Isk = TIskontolar();
        Isk[own.HangiIsk] = own.Iskler[reached];
    }
    AddRange(
        extra, ReachedRange(extra, RangeBase(extra, Kalem)), FKosulDetay.IskToplamSekli, FKosulDetay.IlaveSekli, Isk);
}

void TKosul::GenelIskontolariVer(const TGnlFat& GnlFat, TIskontolar& Isk) const
{
    Isk = TIskontolar();
    const TGnlKalemler& lines = GnlFat.FGnlKalemler;
    const auto reached = [&](const TRangeIskonto& range) {
        double total = 0;
        for (const TGnlKalemPtr& line : lines.KlmList())
            total += RangeBase(range, *line);
        return ReachedRange(range, total);
    };
    const TRangeIskonto &own = FKosulGenel.GenelRangeIskonto, &extra = FKosulGenel.EkKosulRangeIskonto;
    if (const int range = own.Varmi ? reached(own) : 0)
        Isk[own.HangiIsk] = own.Iskler[range];
    AddRange(extra, extra.Varmi ? reached(extra) : 0, FKosulGenel.IskToplamSekli, FKosulGenel.IlaveSekli, Isk);

    const Numbered<double, 3>& rates = FKosulGenel.IskOran;
    const int days = GnlFat.Ust.OdemeGunu;
    if (FKosulMas.IskMiFaizMi != 'E' || FKosulMas.FiyattanDusulsun || days < 0) {
        for (int i = 1; i <= 3; i++)
            Isk[i] += rates[i];
        return;
    }
    // Paid earlier than the lines agree on average, the document earns the cash discount for each 30 days.
    const double average = lines.OrtVadeGun();
    if (average <= 0 || days >= average) {
        Isk[1] += rates[1];
        return;
    }
    const int slot = FKosulMas.PesinGenelIsk;
    const bool hasSlot = slot >= 1 && slot <= 3;
    Isk[hasSlot ? slot : 1] += (average - days) / 30 * FKosulGenel.PesinIskOran;
    if (hasSlot)
        Isk[rates[slot] > 0 ? slot : 1] += rates[rates[slot] > 0 ? slot : 1];
}

double KosulMalFazlasi(const TMalFazlasi& MalFazlasi, double Miktar, int Ondalik)
{
    const Numbered<double, 2>& steps = MalFazlasi.Miktarlar;
    const int step = steps[2] > 0 && Miktar >= steps[2] ? 2 : steps[1] > 0 && Miktar >= steps[1] ? 1 : 0;
    return step ? RoundToDecimals(std::floor(Miktar / steps[step]) * MalFazlasi.Fazlalar[step], Ondalik) : 0;
}
