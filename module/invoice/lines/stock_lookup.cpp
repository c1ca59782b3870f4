// The stock card into a line, and the ledger accounts of stocks.
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/dialect.h"
#include "module/core/sql/bound_sql.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_query.h"
#include "module/invoice/lines/line_row.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/params/param_record.h"

// Whose agreement on the stock counts; none for stock that stays in the house.
static QString LockingCustomer(const TGnlFat& document)
{
    // An empty code from here switches the whole customer lock off: CardStatement leaves its
    // subselect out, and KalemBulVeGetir does not ask CariStokKilitli. That happens for warehouse
    // slips whose CikisYeri is not 'F'. A local depot transfer takes Cari_Kod2 instead of the
    // header's customer.
    switch (document.Ust.FtIrSip) {
    case afLokalDepo: return document.Ust.Cari_Kod2;
    case afAmbarG:
    case afAmbarC: return document.Ust.CikisYeri == 'F' ? document.Ust.Cari.Kod : TCariKodu();
    default: return document.Ust.Cari.Kod;
    }
}

// One statement brings the card and the customer's lock.
static db::Bound CardStatement(const QString& stock, const QString& customer)
{
    // TOP 1 is not understood by Oracle, so there the subselect is dropped, as it is without a
    // customer. The row then has no column CARISTOKKILIT, and KalemBulVeGetir takes that absence
    // as the sign to look the lock up separately. Of several agreements the one with the latest
    // BASTAR counts.
    const QString lock = customer.isEmpty() || IsOracleOrAS400Database()
        ? QString()
        : ",(SELECT TOP 1 KILIT FROM CARISTOK WHERE CARISTOK.STOK_KODU = %1 AND CARI_KOD = %2 ORDER BY BASTAR DESC)"
          " CARISTOKKILIT";
    return Bind(TXQuery::SQLWithNoLock("SELECT FATURASTSABIT.*" + lock + " FROM FATURASTSABIT WHERE STOK_KODU = %1"),
        stock, customer);
}

// A column of the stock card that a setting names. It is looked up in the row, so a wrong name raises and never reaches
// a statement.
static QString NamedColumn(const LineRow& card, const TSpecialParam& setting)
{
    return setting.IsOn() ? card.Text(setting.Value().trimmed()) : QString();
}

// The setting holds a number from 1 to 8 that picks one of the columns KULL1S to KULL8S; any other
// number falls back to the first. So 3 reads KULL3S and 9 reads KULL1S. Case and blanks around the
// letter do not matter: " p " marks packaging as well.
static bool IsPackaging(const LineRow& card)
{
    if (!PackagingColumn.IsOn())
        return false;
    const int column = LocalStrToInt(PackagingColumn.Value());
    return UpperCaseForDB(card.Text(QString("KULL%1S").arg(column >= 1 && column <= 8 ? column : 1))).trimmed() == "P";
}

static double Ratio(
    const LineRow& card, const ColumnName& numerator, const ColumnName& denominator)  // 0 without a denominator
{
    const double divisor = card.Number(denominator);
    return divisor ? card.Number(numerator) / divisor : 0;
}

static const TSpecialParam tobaccoStockColumn{"FATURA", "SIGARA_STOK", 43832,
    "Column of the stock card that marks tobacco with the word SIGARA.", TSpecialParam::Text},
    holdingTaxColumn{"FATURA", "HOLDINGTAXSAHA", 43341, "Column of the stock card that holds the levy of a stock.",
        TSpecialParam::Text};

namespace {
// What a new line has of its stock's card.
struct TCardIntoLine {
    // Callers give the first four members; the others are worked out from them in the order of
    // declaration, so header must stay below document, and asSold below sale and header. The
    // methods are const and still change the line, because it is held by reference. Line, card and
    // document must outlive the object.
    TGnlKalem& line;
    const LineRow& card;
    const TGnlFat& document;
    const bool sale;
    const TUstBilgiler& header = document.Ust;
    const TG_VClass& company = NeededSession().Company();
    // A plain sale gives true and a plain purchase false. A return turns it round: one on the
    // purchase side takes the sales prices, one on the sales side the purchase prices.
    const bool asSold = sale != IsReturn(header.Tipi);  // what comes back has the price that it went at

    void Goods() const;
    void Locks() const;
    void Units() const;
    void Prices() const;
    void VatAndSerials() const;
    void Points() const;
    void OtherTaxes() const;
};
}

void TCardIntoLine::Goods() const
{
    line.MALADI = card.Text("STOK_ADI");
    line.STOK_KOD1 = card.Text("KOD_1");
    line.STOK_KOD2 = card.Text("KOD_2");
    line.STOK_KOD3 = card.Text("KOD_3");
    line.STOK_KOD4 = card.Text("KOD_4");
    line.STOK_KOD5 = card.Text("KOD_5");
    line.STOK_GRKOD = card.Text("GRUP_KODU");
    line.STOK_FIYATKODU = card.Text("FIYATKODU");
    line.ST_BRAGIR = card.Number("BIRIM_AGIRLIK");
    line.STMUHDKOD = card.Integer("MUH_DETAYKODU");
    line.ST_NAKT = card.Number("NAKLIYET_TUT");
    line.StokKartGTip = line.KalemDetay.STHAR_GTIP = card.Text("GUMRUKTARIFEKODU");
    line.Mamulmu = card.Letter("MAMULMU", 'H');
    line.SabitDepKod = int16_t(card.Integer("DEPO_KODU"));
    line.Kul_Mik = card.Number("KUL_MIK");
    line.Satici_Kodu = card.Text("SATICI_KODU");
    line.SATREF_KOD = card.Text("URETICI_KODU");
    // Both the company's switch and the card's own mark are needed. The flag weighs heavily later:
    // GCMFMik and HesMik give 0 for such a line, whatever quantity it holds.
    line.KoliStok = company.KarmaKoli == 'E' && card.Integer("B_YEDEK7") == 1;
    line.Stok_SubeKod = int16_t(card.Integer("SUBE_KODU"));
    line.Stok_IsletmeKod = int16_t(card.Integer("ISLETME_KODU"));
    line.Tur = card.Letter("TUR");
    line.Kull1S = card.Text("KULL1S");
    if (company.EsnekYap)
        line.Yapilandir = card.Letter("YAPILANDIR");
}

void TCardIntoLine::Locks() const
{
    // These are only noted in the line here. KalemBulVeGetir itself refuses a stock for KILIT
    // alone, which it reads from the card before this method runs, and the agreement with the
    // customer is added near its end as CariStokKilit.
    line.Kilit = card.Letter("KILIT", 'H');
    line.SaticiSipKilit = card.Letter("SATICISIPKILIT", 'H');
    line.MusteriSipKilit = card.Letter("MUSTERISIPKILIT", 'H');
    line.SatinAlmaKilit = card.Letter("SATINALMAKILIT", 'H');
    line.SatisKilit = card.Letter("SATISKILIT", 'H');
    line.AlisTalTekKilit = card.Letter("ALISTALTEKKILIT", 'H');
    line.SatisTalTekKilit = card.Letter("SATISTALTEKKILIT", 'H');
}

void TCardIntoLine::Units() const
{
    // The factor of unit n stands at index n - 1, as the first unit needs none. With PAY_1 = 12
    // and PAYDA_1 = 1 the second unit gets BrCevrim[1] = 12. A missing denominator leaves 0
    // instead of dividing by it.
    line.BrCevrim[1] = Ratio(card, "PAY_1", "PAYDA_1");
    line.BrCevrim[2] = Ratio(card, "PAY2", "PAYDA2");
    for (int i = 1; i <= 3; i++)
        line.OBR[i] = card.Text("OLCU_BR" + QString::number(i));
    // Units 4 and 5 exist only where the card's key column is not 0 and the denominator is not 0
    // either; otherwise name and factor both stay as in a new line. IBR_PAY = 48 over IBR_PAYDA =
    // 1 gives unit 4 the factor 48 in BrCevrim[3].
    const auto package = [&](int unit, const ColumnName& key, const QString& table) {
        if (card.Integer(key) && card.Number(table + "_PAYDA")) {
            line.OBR[unit] = card.Text(table + "_OLCUBIRIMI");
            line.BrCevrim[unit - 1] = card.Number(table + "_PAY") / card.Number(table + "_PAYDA");
        }
    };
    package(4, "I_YEDEK1", "IBR");
    package(5, "L_YEDEK1", "LBR");
}

// They stay as they are on the card, for whatever unit (CardPriceOf).
void TCardIntoLine::Prices() const
{
    TCardPrices& prices = line.CardPrices;
    // Remembers which side the four lists came from. ReadCardPricesOfSide compares this flag with
    // what the document needs now, so it has to be set together with the lists.
    prices.OfSales = asSold;
    for (int i = 1; i <= 4; i++)
        prices.Lists[i] = card.Number((asSold ? "SATIS_FIAT" : "ALIS_FIAT") + QString::number(i));
    // The foreign prices are taken for both sides, while DOVTIP below follows asSold like the
    // lists. A change of side therefore has to run this whole method again, not just the loop.
    prices.ForeignPurchase = card.Number("DOV_ALIS_FIAT");
    prices.ForeignSale = card.Number("DOV_SATIS_FIAT");
    prices.ForeignCost = card.Number("DOV_MAL_FIAT");
    line.Fiat_birimi = uint8_t(card.Integer("FIAT_BIRIMI"));
    line.DOVIZ_TURU = uint8_t(card.Integer("DOV_TUR"));
    line.DOVTIP = card.Integer(asSold ? "SAT_DOV_TIP" : "ALIS_DOV_TIP");
}

// Those of the document's own side, also for returns.
void TCardIntoLine::VatAndSerials() const
{
    line.AlisKDVOran = card.Number("ALIS_KDV_KODU");
    line.SatisKDVOran = card.Number("KDV_ORANI");
    // Goes by sale and not by asSold: a return on the purchase side has sales prices but the
    // purchase rate of VAT and the serial rule for incoming goods.
    line.STra_KDV = sale ? line.SatisKDVOran : line.AlisKDVOran;
    line.SeriTakibi = card.Letter(sale ? "CIKIS_SERI" : "GIRIS_SERI", 'H');
    // Goods that come back may need serial numbers although the card asks for none on entry. The
    // line is raised from 'H' to 'E' only if the card wants serials on the way out and
    // IsIadeSeri() agrees; an 'E' from the card is never lowered.
    const bool comesBack = !sale && (IsReturn(header.Tipi) || header.FtIrSip == afAmbarG);
    if (comesBack && line.SeriTakibi == 'H' && card.Letter("CIKIS_SERI") == 'E' && IsIadeSeri())
        line.SeriTakibi = 'E';
}

void TCardIntoLine::Points() const
{
    line.BirimPuan = card.Integer("L_YEDEK9");
    line.PuanDeger = card.Number("F_YEDEK4");
}

void TCardIntoLine::OtherTaxes() const
{
    line.OtvFlag = card.Integer("B_YEDEK1");
    line.Otvtut = card.Number("F_YEDEK1");
    line.OTVKod = card.Text("OTVKOD");
    line.OtvTevkifat = card.Text("OTVTEVKIFAT") == "E";
    // ST_BRAGIR is set by Goods(), which must have run before, or the weight of a new line would
    // be taken here.
    if (line.Otvtut > 0 && IsOtvBirimAgirlik())
        line.Stra_OTVFiyat = line.ST_BRAGIR;
    // The word is compared as it was read, without the trimming and upper case that IsPackaging
    // applies. With either setting off NamedColumn is not consulted or gives an empty text, and
    // the stock is no tobacco.
    line.SigaraStok = TobaccoHasOwnVat.IsOn() && NamedColumn(card, tobaccoStockColumn) == "SIGARA";
    if (holdingTaxColumn.IsOn())
        line.HoldingTax = card.Number(holdingTaxColumn.Value().trimmed());
    // Which column of the card holds the withholding code depends on the type of document, so its
    // name is asked for first and then looked up in the row.
    if (IsSatirBaziTevkifat(header.FtIrSip)) {
        QString column;
        GetSatirBaziTevkifatParam(header.FtIrSip, column);
        line.TDKod2 = card.Text(column.trimmed());
    }
    line.StokMevzuat = card.Integer("STOKMEVZUAT");
    // Three things must meet: the document's parameter, a StokMevzuat of 5 or 6, and a customer
    // marked for it. The kind is read one step earlier because it is used here.
    line.GekapStok = document.Prm.GEKAPUYGULAMASI && (line.StokMevzuat == 5 || line.StokMevzuat == 6)
        && header.Cari.GekapCari;
}

// A stored line that is a part of a parcel, whose list says that it has no discounts.
static bool IsUndiscountedPart(TXQuery& stored, const TUstBilgiler& header, const QString& stock, TXQuery& q)
{
    // The order of the conditions matters. FindField first makes sure that the row is one of a
    // stored line, and the query runs only when all cheaper tests have passed. L_YEDEK9 is here
    // the INCKEYNO of the parcel's line, whereas the column of that name on the card holds points.
    // A row with its own ISKONTOMUAF is left alone.
    return NeededSession().Company().KarmaKoli == 'E' && stored.FindField("STHAR_FTIRSIP")
        && stored.FieldByName("L_YEDEK9").AsInteger() > 0 && stored.FieldByName("ISKONTOMUAF").IsNull()
        && q.RecSQL(Sql("SELECT K.BILESENISKONTO FROM STOKKOLI K INNER JOIN %1 P ON (P.STOK_KODU = K.KOLISTOK_KODU)"
                        " WHERE P.INCKEYNO = %2 AND K.BILESENSTOK_KODU = %3",
            SqlPiece{KalemTablosu(header.FtIrSip)}, stored.FieldByName("L_YEDEK9").AsInteger(), stock))
        && q.Fields(0).AsString().startsWith('E');
}

// Empties the line, then fills it from one row: the caller's SabitQuery, or else a card read here.
// False comes back for an empty code, a missing card, a locked one under Kontrol, and a gift
// without points. The line is then empty or only partly filled, so callers have to look at the
// result before they use it.
bool TGnlKalemler::KalemBulVeGetir(const QString& StokKod, bool Satis, uint8_t HangiFiat, bool Kontrol,
    TGnlKalem& GnlKalem, bool Hediye, TXQuery& xqTemp, TXQuery* SabitQuery)
{
    const TProfiled timing("TGnlKalem.KalemBulVeGetir");
    const QString stock = StokKod;  // may stand in the line itself
    TGnlKalem& line = GnlKalem = TGnlKalem();
    if (stock.isEmpty())
        return false;
    const QString customer = LockingCustomer(FFatObj);
    if (!SabitQuery)
        FStQuery->RecSQL(CardStatement(stock, customer));
    const LineRow card(SabitQuery ? *SabitQuery : *FStQuery, SabitQuery ? StockPrefix : "");
    line.STra_KOD = stock;
    // FFound tells of the query run here only. In a row of the caller a missing card shows as an
    // empty STOK_KODU. The line keeps the typed code and StokKartiYok, so the two kinds of failure
    // can be told apart.
    if ((!SabitQuery && !FStQuery->FFound) || card.Text("STOK_KODU").isEmpty()) {
        line.StokKartiYok = true;
        return false;
    }
    if (Kontrol && card.Letter("KILIT") == 'E') {
        Note(uint8_t(THataTip::htIkaz), "Stok Kodu:" + stock + ' ' + Msg(983, "The stock is locked."));
        return false;
    }

    const TCardIntoLine take{line, card, FFatObj, Satis};
    take.Goods();
    take.Locks();
    take.Units();
    take.Prices();
    // CardPriceOf works on what Units() and Prices() have just put into the line, so this cannot
    // move up. A price number outside 1 to 4, such as 0 or 7, means list 1. Without Kontrol the
    // price stays that of a new line.
    if (Kontrol)  // the line begins with that of its first unit
        line.STra_BF = line.Yed_Bf = CardPriceOf(line, HangiFiat >= 1 && HangiFiat <= 4 ? HangiFiat : 1);
    const bool undiscounted = IsPackaging(card)
        || (SabitQuery && IsUndiscountedPart(*SabitQuery, FFatObj.Ust, stock, xqTemp));
    line.IskontoMuaf = undiscounted ? '1' : '0';
    take.VatAndSerials();
    take.Points();
    // PuanDeger comes from Points() just above. A refusal here leaves the line without its other
    // taxes and the customer's lock.
    if (Hediye && line.PuanDeger <= 0) {
        Note(uint8_t(THataTip::htIkaz), Msg(2071, "No point value is set for this stock: it"));
        return false;
    }
    take.OtherTaxes();
    line.KodTuru = card.Letter("KODTURU");
    line.Eczaci_Kari = card.Number("ECZACI_KARI");
    line.Sonraki_Kod = card.Text("SONRAKI_KOD");
    // A row that brings the lock's column decides by it. Otherwise the lock is asked for
    // separately, and without a customer there is none.
    line.CariStokKilit = card.Has("CARISTOKKILIT")
        ? card.Text("CARISTOKKILIT") == "E"
        : !customer.isEmpty() && CariStokKilitli(customer, stock);
    return true;
}

// Picks the lines whose prices were taken for the other side, for instance after a sale was turned
// into a return, and reads their cards in one statement. Only what Prices() sets is renewed;
// STra_BF stays. A line whose card is not found keeps its old side and is picked again at the next
// call.
void ReadCardPricesOfSide(TGnlFat& document)
{
    const bool sale = document.IsSatisTarafi();
    // A multimap, since one stock may stand in several lines and each has to be renewed from the
    // single row of its card.
    std::multimap<QString, TGnlKalem*> lines;
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->CardPrices.OfSales != (sale != IsReturn(document.Ust.Tipi)))
            lines.emplace(line->STra_KOD, line.get());
    if (lines.empty())
        return;
    QStringList stocks;
    for (const auto& [stock, line] : lines)
        stocks += stock;
    TXQuery q;
    for (q.RecSQL(Sql("Select * From FATURASTSABIT Where STOK_KODU In %1", stocks)); !q.Eof(); q.Next()) {
        const LineRow card(q);
        for (auto [at, end] = lines.equal_range(card.Text("STOK_KODU")); at != end; ++at)
            TCardIntoLine{*at->second, card, document, sale}.Prices();
    }
}

// The first call reads all accounts into FMuhDetayDic under branch and code; later ones only look
// there, so a different statement in muhDetayQuery has no effect any more. The caller gets a copy,
// which is empty when the result is false.
bool TGnlKalemler::StokDetayOku(TXQuery& muhDetayQuery, TSDetay& MuhDetay, int MuhDetayKodu, int SubeKodu, int UstTipi)
{
    MuhDetay = TSDetay();
    const auto add = [&](TXQuery& rows) {
        for (; !rows.Eof(); rows.Next()) {
            // A later row with the same branch and code replaces the earlier one.
            auto& entry =
                FMuhDetayDic[{rows.FieldByName("SUBE_KODU").AsInteger(), rows.FieldByName("MUH_DETAYKOD").AsInteger()}];
            TSDetay& accounts = *(entry = std::make_unique<TSDetay>());
            accounts.Alis_Kodu = rows.FieldByName("ALIS_HESABI").AsString();
            accounts.Alis_Iade = rows.FieldByName("ALISTAN_IADE").AsString();
            if (accounts.Alis_Iade.isEmpty())  // what was an expense is one less
                accounts.Alis_Iade = accounts.Alis_Kodu;
            accounts.Satis_Kodu = rows.FieldByName("SATIS_HESABI").AsString();
            accounts.Satis_Iade = rows.FieldByName("SATISTAN_IADE").AsString();
            for (int i = 1; i <= 8; i++)
                accounts.Sat_Hes_Kod[i] = rows.FieldByName("SATIS_DIGER_" + QString::number(i)).AsString();
        }
    };
    if (!muhDetayRead) {
        const TUstBilgiler& header = FFatObj.Ust;
        if (header.FtIrSip == afDepo || header.FtIrSip == afLokalDepo) {  // the stocks pass between two branches
            FTmpQ->RecSQL(QString("SELECT * FROM TBLSTMUHDETAY WHERE SUBE_KODU IN (%1,%2)")
                              .arg(header.GirisCikisKod.Cikis)
                              .arg(header.GirisCikisKod.Giris));
            add(*FTmpQ);
        } else {
            // A statement that the caller has put into the query is respected; the whole table is
            // read only if there is none.
            muhDetayQuery.RecSQL(muhDetayQuery.SQL.Count() ? TXQuery::SQLWithNoLock(muhDetayQuery.SQL.Text())
                                                           : QString("SELECT * FROM STMUHDETAY"));
            add(muhDetayQuery);
        }
        // Set after the rows are in, so a read that raises is tried again at the next call.
        muhDetayRead = true;
    }
    const TBasisClass* session = CurrentSession();
    // Export invoices made at the head office take the accounts of whichever branch has the code.
    const bool anyBranch = session && session->Company().MerkezMi && UstTipi == ftIhracat && ExportsAtHeadOffice.IsOn();
    // A negative branch means the one in force: first the query's own default for SUBE_KODU, then
    // the session's branch, and 0 without a session.
    if (SubeKodu < 0) {
        const QString own = muhDetayQuery.DefaultDBValues.Values("SUBE_KODU");
        SubeKodu = !own.isEmpty() ? own.toInt() : session ? session->Branch() : 0;
    }
    // With anyBranch only the code is compared and the first entry met wins, whatever SubeKodu
    // says. Otherwise branch and code must both match.
    const auto found = anyBranch
        ? std::ranges::find_if(FMuhDetayDic, [&](const auto& entry) { return entry.first.second == MuhDetayKodu; })
        : FMuhDetayDic.find({SubeKodu, MuhDetayKodu});
    if (found == FMuhDetayDic.end())
        return false;
    MuhDetay = *found->second;
    return true;
}
