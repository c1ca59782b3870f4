/*
 * Answers single questions that documents ask about warehouses, stocks, customers and expense
 * codes, and works out what the goods of a line cost. Most functions run their statement in a
 * query that the caller lends, so a row that the caller still needs must not stand in it. Where a
 * setting names a column of a card, the whole row is read and the column picked from it. For
 * costs, GetStokPhBakiye writes into the line what CostOfLine finds, and CostOfLine hands on the
 * goods that GoodsAbove has counted in the same document.
 */
#include "module/invoice/lines/stock_reads.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/code_spellings.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_record.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/params/param_record.h"
#include "module/stock/cost_prices.h"

static bool IsOn(TXQuery& q, const char* column) { return q.FieldByName(column).AsString().startsWith('E'); }

// True means that the mark is not set, which is also the answer for an unknown warehouse; Atla
// gives it without any read. IsDepoCYedek1Cached has the opposite sense: a warehouse with 'E' is
// false here and true there.
bool GetDepoCYedek1(TXQuery& q, int Depo, bool Atla)
{
    return Atla || !ReadDepot(q, "C_YEDEK1", Depo) || !IsOn(q, "C_YEDEK1");
}

bool IsDepoCYedek1Cached(const QString& Depo, QStringList& Cache)
{
    // Entries look like "12=E". The equals sign belongs to the comparison, or warehouse 1 would be
    // answered with the entry of 12.
    for (const QString& known : std::as_const(Cache))
        if (known.startsWith(Depo + '='))
            return known.endsWith("=E");
    TXQuery q;
    // An unknown warehouse is not put into the cache, so it is read again each time it is asked
    // for.
    if (!ReadDepot(q, "C_YEDEK1", Depo.toInt()))
        return false;
    Cache += Depo + '=' + FirstCharOrDefault(q.Fields(0).AsString());
    return Cache.last().endsWith("=E");
}

// Without warehouses of its own the company does not watch their balances.
bool GetDepoEksiBakiye(int Depo, TXQuery& q, int Sube)
{
    return NeededSession().Company().LocalDepo == 'H'
        || (ReadDepot(q, "C_YEDEK2,EKSIBAKIYE", Depo, Sube) && (IsOn(q, "C_YEDEK2") || IsOn(q, "EKSIBAKIYE")));
}

bool IsDepoEksiBakiyeE(int Depo, TXQuery& q, int Sube)
{
    // Leaves C_YEDEK2 out. A warehouse with C_YEDEK2 'E' and EKSIBAKIYE 'H' passes
    // GetDepoEksiBakiye but not this one.
    return NeededSession().Company().LocalDepo == 'H'
        || (ReadDepot(q, "EKSIBAKIYE", Depo, Sube) && IsOn(q, "EKSIBAKIYE"));
}

void GetDepoSYedek2(TXQuery& q, int Depo, QString& Grup)
{
    Grup = ReadDepot(q, "S_YEDEK2", Depo) ? q.Fields(0).AsString() : QString();
}

// The agreement on customer and stock comes first, then the customer's, then the stock's; the newest of each.
QHash<QString, double> GetFazTesOranlari(
    TXQuery& q, const TCariKodu& CariKod, const QStringList& Stoklar, const PARAM& Prm, const QDateTime& Tarih)
{
    QHash<QString, double> rates;
    // The result is then empty, and GetFazTesOran makes 0 of it through value(). In all other
    // cases each asked stock has an entry.
    if (!Prm.OrdersMayBeExceeded() || Stoklar.isEmpty())
        return rates;
    // Rates of 0 are skipped, so that the next wider agreement can apply, and so are agreements
    // that begin after Tarih. A row with neither customer nor stock would hold for everybody and
    // is shut out. The CASE terms put empty columns last whatever the database does with NULL in a
    // sort; the loop below relies on this order.
    q.RecSQL(TXQuery::SQLWithNoLock("SELECT STOK_KODU,FAZTESORAN FROM CARISTOK WHERE FAZTESORAN <> 0 AND (CARI_KOD = "
        + QuotedSQLStr(CariKod) + " OR CARI_KOD IS NULL) AND (STOK_KODU IN " + MultiValueToSqlList(Stoklar)
        + " OR STOK_KODU IS NULL) AND (CARI_KOD IS NOT NULL OR STOK_KODU IS NOT NULL) AND (BASTAR IS NULL OR BASTAR <= "
        + SQLDateLiteral(Tarih)
        + ")"
          " ORDER BY CASE WHEN CARI_KOD IS NULL THEN 1 ELSE 0 END, CASE WHEN STOK_KODU IS NULL THEN 1 ELSE 0 END, CASE "
          "WHEN BASTAR IS NULL THEN 1 ELSE 0 END, BASTAR DESC"));
    // The first row that fits a stock wins; one without a stock fits all of them. Say the customer
    // has 5 for S1 and 10 for no stock in particular: S1 gets 5 and S2 gets 10, even if a row for
    // S2 without a customer follows. A stock that no row fits gets Prm.FazTesOran below.
    for (; !q.Eof(); q.Next())
        for (const QString& stock : Stoklar)
            if (const QString of = q.Fields(0).AsString(); (of.isEmpty() || of == stock) && !rates.contains(stock))
                rates[stock] = q.Fields(1).AsFloat();
    for (const QString& stock : Stoklar)
        if (!rates.contains(stock))
            rates[stock] = Prm.FazTesOran;
    return rates;
}

double GetFazTesOran(
    TXQuery& q, const TCariKodu& CariKod, const QString& StokKodu, const PARAM& Prm, const QDateTime& Tarih)
{
    return GetFazTesOranlari(q, CariKod, {StokKodu}, Prm, Tarih).value(StokKodu);
}

// The setting names a column of the card. The whole card is read, so that the name never becomes part of a statement.
double GetFireStokSaha(TXQuery& q, const QString& StokKodu)
{
    if (!WastageOfStock.IsOn())
        return 0;
    return q.RecSQL(TXQuery::SQLWithNoLock("SELECT * FROM FATURASTSABIT WHERE STOK_KODU = " + QuotedSQLStr(StokKodu)))
        ? q.FieldByName(WastageOfStock.Value().trimmed()).AsFloat()
        : 0;
}

static const TSpecialParam wastageOfCustomer{"FATURA", "FIRECARISAHA", 43614,
    "Column of the customer's card that holds his factor of wastage", TSpecialParam::Text};

double GetFireCariSaha(TXQuery& q, const TCariKodu& CariKod)
{
    if (!wastageOfCustomer.IsOn())
        return 0;
    // The outer join keeps customers that have no row in CASABITEK, and lets the setting name a
    // column of either table.
    return q.RecSQL(TXQuery::SQLWithNoLock("SELECT A.*,B.* FROM CASABIT A LEFT OUTER JOIN CASABITEK B ON (B.CARI_KOD = "
                                           "A.CARI_KOD) WHERE A.CARI_KOD = "
               + QuotedSQLStr(CariKod)))
        ? q.FieldByName(wastageOfCustomer.Value().trimmed()).AsFloat()
        : 0;
}

// With KodIle the code is put in front, and kind 'M' adds its description: code 770 with MUHKOD
// 770.01 and ACIKLAMA Rent gives "770 :  770.01 : Rent". Without it 'M' gives only 770.01. Sonuc
// is emptied first, so a failure leaves no old name behind.
bool GetMasrafAciklama(TXQuery& q, QChar Tur, const QString& Kod, bool KodIle, QString& Sonuc)
{
    static const struct {
        char kind;
        const char *sql, *name;
    } kReads[] = {{'A', "SELECT ANAISMI NAME FROM MALIANAG WHERE ANAKOD = ", ""},
        {'G', "SELECT ISIM NAME FROM MALIGRUP WHERE GRUPKOD = ", ""},
        {'M', "SELECT MUHKOD NAME,ACIKLAMA FROM MASRAF WHERE MKOD = ", "ACIKLAMA"},
        {'S', "SELECT STOK_ADI NAME FROM STSABIT WHERE STOK_KODU = ", ""}};
    Sonuc.clear();
    if (Kod.isEmpty())
        return false;
    const auto read = std::ranges::find_if(kReads, [&](const auto& r) { return Tur == r.kind; });
    // Kind 'F' has no entry in kReads, so read must not be touched for it. Any code that is not
    // empty is accepted unread, and without KodIle its name stays empty.
    if (Tur != 'F') {  // a customer's code needs no name
        if (read == std::end(kReads) || !q.RecSQL(TXQuery::SQLWithNoLock(read->sql + QuotedSQLStr(Kod))))
            return false;
        Sonuc = q.Fields(0).AsString();
        if (KodIle && *read->name)
            Sonuc += " : " + q.FieldByName(read->name).AsString();
    }
    if (KodIle)
        Sonuc = Kod + " :  " + Sonuc;
    return true;
}

// Tries the spellings in turn and stops at the first that has a card, so name belongs to the
// spelling that goes into typed. If none fits, typed stays as the user entered it. For place 'F'
// the first spelling that is not empty is taken, as no card is read.
bool FindExpense(TXQuery& q, QChar place, QString& typed, bool withCode, QString& name)
{
    const QStringList spellings = CodeSpellings(typed);
    const auto known = std::ranges::find_if(
        spellings, [&](const QString& code) { return GetMasrafAciklama(q, place, code, withCode, name); });
    if (known == spellings.end())
        return false;
    typed = *known;
    return true;
}

static const TSpecialParam expenseColumn{
    "FATURA", "MASRAFKODUGETIR", 43723, "Column of the stock card that holds the expense code", TSpecialParam::Text};

void GetMasrafKodu(TXQuery& q, const QString& StokKodu, const QString& Varsayilan, QString& Kod, const QString& Mod)
{
    // The setting counts only for Mod "M"; any other mode reads AMBARMASRAF.
    const bool named = Mod == "M" && expenseColumn.IsOn();
    const QString column = named ? expenseColumn.Value().trimmed() : QString("AMBARMASRAF");
    const bool found = q.RecSQL(
        TXQuery::SQLWithNoLock("SELECT * FROM FATURASTSABIT WHERE STOK_KODU = " + QuotedSQLStr(StokKodu)));
    // Kod is written before Varsayilan is read, so the two must not be the same variable, or the
    // default would be lost. It serves both for a missing card and for an empty column.
    Kod = found ? q.FieldByName(column).AsString() : QString();
    if (Kod.isEmpty())
        Kod = Varsayilan;
}

static const TSpecialParam pharmacyPrice{"FATURA", "ECZACIFATURASI_FIYAT", 43648,
    "Number of the price on the stock card that pharmacists pay.", TSpecialParam::Whole};

// The setting holds the number of the price that pharmacists pay.
double GetEczaciFiyat(const TGnlKalem& Kalem, const TUstBilgiler& Ust, const QDateTime& Tarih)
{
    if (!pharmacyPrice.IsOn())
        return 0;
    const TFiyatSorgusu asked{.A_S = 'S',
        .StokKodu = Kalem.STra_KOD,
        .CariKodu = Ust.Cari.Kod,
        .Tarih = Tarih,
        .FiyatNo = pharmacyPrice.Value().toInt(),
        .FiyatGrubu = Ust.Cari.FIYATGRUBU,
        .SubeKodu = NeededSession().Branch()};
    // Companies with price lists are answered from these. For the others the number picks a price
    // on the card, and WithFeatures takes account of the variant.
    return (NeededSession().Company().FiatSistemi == 'E'
            ? PriceInLists(Kalem, asked)
            : WithFeatures({CardPriceOf(Kalem, asked.FiyatNo)}, Kalem, asked))
        .price;
}

// Gives two things: the keys of rows that must not count as stock movements, and the quantity of
// this stock that the lines above take. With 3 + 1 and then 2 of it above, before is 6. A line
// that is not in the list counts as standing below all others.
TTypedGoods GoodsAbove(const TGnlFat& document, const TGnlKalem& line, const QString& stock)
{
    if (KalemTablosu(document.FAltFat) != std::string_view("TBLSTHAR"))  // its rows move no goods
        return {};
    const bool stored = IsStored(document);  // else the keys are those of what it is made of
    TTypedGoods typed;
    if (stored)  // until the save a row may hold other goods than its line, or those of a deleted one
        typed.rows = document.FGnlKalemler.SilinenSatirlar;
    bool above = OneOf(document.FAltFat, {afAmbarC, afDepo});  // of others nothing leaves the branch at its cost
    for (const TGnlKalemPtr& each : document.FGnlKalemler.KlmList()) {
        // The line may be a copy, so its key is compared as well as its address. A key of 0 does
        // not count, or the first unsaved line would pass for the one asked about. The loop goes
        // on after the match, because the keys of the lines below are needed too.
        if (&*each == &line || (each->IncKeyNo && each->IncKeyNo == line.IncKeyNo))
            above = false;
        if (stored)
            typed.rows << each->IncKeyNo << each->IncKeyNo2;
        if (above && each->STra_KOD == stock)
            typed.before += each->STra_GCMIK + each->STra_MALFISK;
    }
    return typed;
}

double CostOfLine(const TGnlFat& document, const TGnlKalem& line, double quantity, int currency, TStocksRead* read)
{
    const TUstBilgiler& u = document.Ust;
    // A local depot transfer is priced for the delivery customer, other documents for the
    // header's.
    const TFiyatSorgusu prices{.StokKodu = line.STra_KOD,
        .CariKodu = document.FAltFat == afLokalDepo ? u.TesCari.Kod : u.Cari.Kod,
        .Tarih = u.Tarih};
    return GetStokBakiyeFiyat(CostingOn(document.Prm, u.Tarih), prices, quantity, currency, line.Yapkod,
        GoodsAbove(document, line, line.STra_KOD), true, read);
}

double GetStokPhBakiye(const TMaliyetSorgusu& Sorgu)
{
    // A currency above 0 sends the cost to STra_DOVFIAT, otherwise it goes to Yed_Bf; the other
    // field is not touched. A cost of 0 overwrites the old price as well.
    TGnlKalem& line = Sorgu.Kalem;
    return (Sorgu.DovTip > 0 ? line.STra_DOVFIAT : line.Yed_Bf) = CostOfLine(
               Sorgu.Fat, line, Sorgu.Miktar, Sorgu.DovTip, Sorgu.Read);
}

// The values of its features, each with its price.
double GetEnsFiyat(TXQuery& q, const QString& StokKodu, const QString& YapKod, const QString& FiyatGrubu, int DovTip,
    int ListeNo, QChar Taraf, const QDateTime& Tarih)
{
    if (!NeededSession().Company().EsnekYap || YapKod.isEmpty())
        return 0;
    // The values are bound by position, so their order has to follow $1 to $7. List 0 means list
    // 1, and an invalid date means now. The sum over no rows would be NULL; coalesce makes it 0,
    // so there is a number to convert.
    const auto sum = q.DataBase().run(
        "select coalesce(sum(ksp_ensfiyatgetir($1,$2,$3,ozkod,degerkod,$4::int,$5::int,$6)),0) from esnyaptra where "
        "yapkod=$7",
        {StokKodu.toStdString(), QString(Taraf).toStdString(),
            FormatDateStr(Tarih.isValid() ? Tarih : QDateTime::currentDateTime()).toStdString(),
            std::to_string(ListeNo ? ListeNo : 1), std::to_string(DovTip), FiyatGrubu.toStdString(),
            YapKod.toStdString()});
    return QString::fromUtf8(*sum->text(0, 0)).toDouble();
}
