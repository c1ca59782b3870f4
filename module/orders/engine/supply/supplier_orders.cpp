#include "module/orders/engine/supply/supplier_orders.h"
#include "module/conditions/group_conditions.h"
#include "module/conditions/line_terms.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/approved.h"
#include "module/core/sql/key_list.h"
#include "module/data/cards/exchange_rates.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/conversion/conversion.h"
#include "module/invoice/document/conversion/order_lines.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/module_settings.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/numbers/number_series.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/lines/who_said.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/stock_locks.h"
#include "module/stock/balance.h"
#include "platform/base/errors.h"
#include <ranges>
#include <span>

static const SqlPiece kWanted{"(Coalesce(T.STHAR_GCMIK,0)-Coalesce(T.STHAR_MALFISK,0))"},
    kIsOrdered{"Coalesce(SubStr(T.EKALAN,17,1),' ') = 'O'"};

std::vector<std::unique_ptr<TSipOlusSecim>> SipOlusAdayListesi(const TCandidateFilter& filter)
{
    const QString supplier = "RTrim(SubStr(T.EKALAN,2,15))";
    TFilterConditions where;
    where.Within("T.FISNO", filter.orders)
        .Within(supplier, filter.suppliers)
        .Within("T.STHAR_TARIH", filter.orderDates)
        .Within("T.STHAR_TESTAR", filter.deliveryDates)
        .Within("T.PROJE_KODU", filter.projects);
    TXQuery q;
    q.RecSQL(Sql(
        "Select T.FISNO,T.STHAR_ACIKLAMA,C.CARI_ISIM,T.STOK_KODU,S.STOK_ADI,T.SIRA,T.EKALAN,T.INCKEYNO,%3 WANTED,"
        "Case When %4 Then T.SATICIMIK Else 0 End ORDERED"
        " From SIPATRATAMAM T Left Join CASABIT C On C.CARI_KOD = T.STHAR_ACIKLAMA"
        " Left Join STSABIT S On S.STOK_KODU = T.STOK_KODU"
        " Where T.STHAR_FTIRSIP = '6' And T.STHAR_HTUR Is Distinct From 'K' And T.EKALAN Like 'E%' And "
        "(Not %4 Or %3 > T.SATICIMIK And Coalesce(T.L_YEDEK9,0) = 0)"
        " And %1 In (Select CARI_KOD From CASABIT) And %5 And %2 Order By T.EKALAN,T.FISNO,T.SIRA",
        SqlPiece{supplier}, where.Text(), kWanted, kIsOrdered, Approved("T")));
    std::vector<std::unique_ptr<TSipOlusSecim>> lines;
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    for (; !q.Eof(); q.Next())
        lines.push_back(std::make_unique<TSipOlusSecim>(TSipOlusSecim{.SiparisNo = text("FISNO"),
            .CariKod = text("STHAR_ACIKLAMA"),
            .CariIsim = text("CARI_ISIM"),
            .StokKod = text("STOK_KODU"),
            .StokIsim = text("STOK_ADI"),
            .Sira = q.FieldByName("SIRA").AsInteger(),
            .EkAlan = text("EKALAN"),
            .IncKeyNo = q.FieldByName("INCKEYNO").AsInteger(),
            .Wanted = q.FieldByName("WANTED").AsFloat(),
            .Ordered = q.FieldByName("ORDERED").AsFloat()}));
    return lines;
}

namespace {
struct TReservedLine {  // of a customer, who gets what the stock has
    QString stock, variant;
    double wanted = 0, missing = 0;
};
using TPiecesOfGoods = std::map<std::pair<QString, QString>, double>;  // by stock and variant

class TSupplierOrder {
public:
    TSupplierOrder(const TSupplierOrderOptions& options, std::span<const TSipOlusSecim> chosen, THataForm& errors)
        : options(options), chosen(chosen), customer(&errors, GetFatParam(afSSip), afSSip, false, nullptr),
          fat(&errors, GetFatParam(afASip, options.branch), afASip, false, nullptr, options.branch)
    {}
    // None: the stock covers all of its lines, which are marked all the same.
    std::optional<TOlusanSiparis> Make(const TGnlFatNo& number);
private:
    const TGnlKalem& CustomerLine(const TSipOlusSecim& row);
    void BeginHeader();
    void TakeCondition(const QString& code);
    void CompleteHeader();
    void ReadCards();
    void AddLine(const TSipOlusSecim& row);
    TPiecesOfGoods ReadBalances();
    TPiecesOfGoods ReadUnclaimed();
    double Missing(const TReservedLine& line);
    double Uncovered(const TGnlKalem& wanted, const TSipOlusSecim& row);
    void Claim();
    void TakeCustomersPrice(const TGnlKalem& wanted, TGnlKalem& line) const;
    void TakeConditionTerms(const TGnlKalem& wanted, TGnlKalem& line);
    void TakePrice(const TGnlKalem& wanted, TGnlKalem& line);
    void CheckPrice(const TGnlKalem& line);
    void SetPrice(TGnlKalem& line, const TListPrice& price);
    TListPrice CardPrice(const TGnlKalem& line);
    bool HasCondition() const { return prm.Kosul_Uygula == 'E' && !u.KosulKodu.isEmpty(); }
    const TSupplierOrderOptions& options;
    const std::span<const TSipOlusSecim> chosen;
    std::vector<TReservedLine> reserved;
    std::optional<TPiecesOfGoods> unclaimed;  // what the next line finds; read for all of them with the first question
    TGnlFat customer, fat;                    // the customer's order that was looked at last, and the supplier's
    TUstBilgiler& u = fat.Ust;
    const PARAM& prm = fat.Prm;
    TRateOf rates;
    TKosul kosul{fat};
    TEmptyLines cards;
    std::optional<TListPrices> prices;
    QStringList unpriced;
};
}

// What the customer has got is needed no more.
static void LeaveOpenPart(TGnlKalem& line)
{
    double& goods = Goods(line);
    const double ordered = std::exchange(goods, std::max(goods - line.TesMik, 0.0));
    if (!line.KoliStok && ordered > 0)
        line.STra_GCMIK2 *= goods / ordered;
}

const TGnlKalem& TSupplierOrder::CustomerLine(const TSipOlusSecim& row)
{
    if (customer.Ust.FatIrs_No != row.SiparisNo
        && customer.BulVeGetir(afSSip, row.SiparisNo, row.CariKod, false, false, false)) {
        customer.KalemleriGetir(true);
        for (const TGnlKalemPtr& line : customer.FGnlKalemler.KlmList())
            LeaveOpenPart(*line);
    }
    for (const TGnlKalemPtr& line : customer.FGnlKalemler.KlmList())
        if (line->IncKeyNo == row.IncKeyNo && line->STra_HTUR != 'K')
            return *line;
    RaiseWarning(Msg(32252, "Order %1 was changed by another user").arg(row.SiparisNo));
}

// ---- Header

void TSupplierOrder::TakeCondition(const QString& code)
{
    if (prm.Kosul_Uygula != 'E' || code.isEmpty())
        return;
    const auto orToday = [](const QDateTime& day) { return IsZeroDate(day) ? GetWorkDate() : day; };
    u.KosulKodu = code;
    u.KosulTarihi = GetWorkDate();
    kosul.Hazirla(code, fat);
    u.KosulTarihi = orToday(kosul.FKosulGenel.KosulTarih);
    u.FiyatTarihi = orToday(kosul.FKosulGenel.FiyatTarih);
}

// Of the first customer's order.
void TSupplierOrder::BeginHeader()
{
    const TUstBilgiler& o = customer.Ust;
    if (!CariBilgiGetir(TCariKodu(u.Cari.Kod), u.Cari, fat.FQuery2))
        RaiseWarning(Msg(5335, "The customer was not found:") + ' ' + u.Cari.Kod);
    if (IsCariKilitli(fat.FQuery2, u.Cari.Kod, 1, afASip, 0))
        RaiseWarning(u.Cari.Kod + ' ' + Msg(-1369, "is locked for documents of this kind."));
    if (options.chooseContract)
        options.chooseContract(fat);
    u.Tipi = options.abroad ? ftYurtDisi : ftYurtici;
    if (options.abroad) {
        u.Exportrefno = options.exportReference;
        u.Exporttype = options.deliveryTerm;
    }
    u.FiiliTarih = o.FiiliTarih;
    u.FiyatTarihi = o.FiyatTarihi;
    u.Siparis_Test = o.Siparis_Test;
    u.Kod1 = o.Kod1;
    u.Kod2 = o.Kod2;
    u.Aciklama = o.Aciklama;
    u.Proje_Kodu = o.Proje_Kodu;
    u.Pla_Kodu = o.Pla_Kodu;
    u.Cari_Kod2 = o.Cari_Kod2;
    u.TesCari = o.TesCari;
    fat.Ek.Acik = customer.Ek.Acik;
    TakeCondition(options.customersCondition && !o.KosulKodu.isEmpty() ? o.KosulKodu : u.Cari.KosulKodu);
}

// What the last customer's order says of the whole.
void TSupplierOrder::CompleteHeader()
{
    if (prm.DOVIZ_TAKIP == 'E')
        u.Sabitlensin = GetDovDegisenSaha();
    u.OdemeGunu = customer.Ust.OdemeGunu;
    fat.Ek.Acik[14] = QString(customer.Ust.FatIrs_No);
    if (HasCondition()) {
        Attempt(fat, [&] { return GiveGroupTerms(fat), true; });
        TIskontolar rates;
        kosul.GenelIskontolariVer(fat, rates);
        for (int i = 1; i <= 3; i++)
            u.Gen_Isk[i].Oran = rates[i];
    }
    fat.ToplamOlustur();  // may put the supplier's own term in its place
    u.OdemeTarihi = u.Tarih.addDays(u.OdemeGunu);
}

// ---- Prices

void TSupplierOrder::SetPrice(TGnlKalem& line, const TListPrice& price)
{
    if (!rates)
        rates = RatesOn(fat, u.Tarih);
    line.TakePrice(TGnlKalem());  // where nothing asks one, its user is told
    line.Yed_Bf = 0;
    TakeAskedPrice(fat, line, price, rates, TakesCurrency(fat));
}

static const TSpecialParam suppliersInLira{
    "FATURA", "MUSSATSIPDOVGETIR", 43652, "Orders to suppliers turn the foreign price of the stock card"};

TListPrice TSupplierOrder::CardPrice(const TGnlKalem& line)
{
    const int list = kosul.ListFor(u);
    return suppliersInLira.IsOn() ? prices->LocalOnCard(line, list, u.Tarih) : prices->OnCard(line, list, u.Tarih);
}

// Either order may have prices with VAT, each with its own rate.
void TSupplierOrder::TakeCustomersPrice(const TGnlKalem& wanted, TGnlKalem& line) const
{
    const long double paid = customer.Ust.KDV_Dahilmi ? 100 + wanted.STra_KDV : 100,
                      asked = u.KDV_Dahilmi ? 100 + line.STra_KDV : 100;
    NoteWhoSaid(line, LineTerm::Price, SaidBy::User);
    line.STra_DOVTIP = wanted.STra_DOVTIP;
    line.STra_DOVFIAT = double(wanted.STra_DOVFIAT * asked / paid);
    line.Yed_Bf = line.STra_BF = double(wanted.STra_BF * asked / paid);
}

static const TSpecialParam suppliersByQuantity{
    "FATURA", "KOSULMIKTARARALIGI", 43653, "Orders to suppliers take their price by the quantities"};

void TSupplierOrder::TakeConditionTerms(const TGnlKalem& wanted, TGnlKalem& line)
{
    const TKosulDetay detail = TermsOf(kosul, u, line, true, suppliersByQuantity.IsOn());
    TLineTerms terms{.Term = true, .Waste = true};
    for (int i = 1; i <= 6; i++)
        terms.Discounts[i] = i <= 3 || (prm.MAL_BAZI_ISKONTOSU == 'E' && i <= prm.KADEMELI);
    ApplyConditionToLine(kosul, detail, fat, terms, line);
    const bool ownCondition = options.customersCondition && prm.satirbazikosul == 'E'
        && customer.Prm.satirbazikosul == 'E';
    line.Stra_KosulK = ownCondition ? wanted.Stra_KosulK : u.KosulKodu;

    if (detail.KalemBrutFiyat == 0 && line.DOVTIP)
        SetPrice(line, CardPrice(line));
    else
        SetPrice(line, {detail.KalemBrutFiyat, detail.KalemDovTip});
}

void TSupplierOrder::TakePrice(const TGnlKalem& wanted, TGnlKalem& line)
{
    const bool listed = NeededSession().Company().FiatSistemi == 'E';
    if (options.customersPrices)
        TakeCustomersPrice(wanted, line);
    else
        SetPrice(line, listed ? prices->ListPriceOf(line, kosul.ListFor(u), wanted.STra_TAR) : CardPrice(line));
}

// An order may go out before its price is known, but the user is told of it.
void TSupplierOrder::CheckPrice(const TGnlKalem& line)
{
    if (line.STra_BF == 0 && line.Koli_Inc == 0)  // of a parcel either it has the price, or its contents have
        unpriced += line.STra_KOD;
}

// ---- Lines

void TSupplierOrder::ReadCards()
{
    QStringList stocks;
    for (const TSipOlusSecim& line : chosen)
        stocks += line.StokKod;
    cards = EmptyLinesOf(fat, stocks, 0, false).value_or(TEmptyLines());
    prices.emplace(prm, 'A', u.Cari, stocks);
}

static QList<int> KeysOf(std::span<const TSipOlusSecim> lines)
{
    QList<int> keys;
    for (const TSipOlusSecim& line : lines)
        keys += line.IncKeyNo;
    return keys;
}

// What the stocks of the customers' lines have. A company may count by the day on which they were ordered.
TPiecesOfGoods TSupplierOrder::ReadBalances()
{
    TXQuery& q = customer.FQuery2;
    std::map<QDateTime, std::vector<TBakiyeSorgusu>> questions;  // by that day; none: as it is now
    for (q.RecSQL(Sql("Select STOK_KODU, YAPKOD, Min(STHAR_TARIH) ORDERED From TBLSIPATRA Where INCKEYNO In %1"
                      " Group By STOK_KODU, YAPKOD",
             SqlPiece{KeyList(KeysOf(chosen))}));
         !q.Eof(); q.Next()) {
        const QDateTime day = customer.Prm.TarihselBakiye == 'E' ? q.FieldByName("ORDERED").AsDateTime() : QDateTime();
        questions[day].push_back({.StokKod = q.FieldByName("STOK_KODU").AsString(),
            .YapKod = q.FieldByName("YAPKOD").AsString(),
            .SubeKod = NeededSession().Branch(),
            .SiparisAyirma = true,
            .Tarih = day});
    }
    TPiecesOfGoods balances;
    for (const auto& [day, ofDay] : questions)
        for (size_t i = 0; const double there : StokBakiyeleriGetir(q, ofDay)) {
            balances[{ofDay[i].StokKod, ofDay[i].YapKod}] = there;
            i++;
        }
    return balances;
}

// 10 lamps are there. Other customers' lines reserve 6, of which a supplier owes them 2: 4 of the 10 are kept for them,
// and 6 are left. What suppliers owe the lines of this order comes to that. These lines, and others that still wait for
// such a run, reserve nothing yet. Below 0: what a stock lacks, and no supplier owes it.
TPiecesOfGoods TSupplierOrder::ReadUnclaimed()
{
    TPiecesOfGoods left = ReadBalances();
    QStringList stocks;
    for (const auto& [goods, there] : left)
        stocks += goods.first;
    const SqlPiece own{KeyList(KeysOf(chosen))};
    TXQuery& q = customer.FQuery2;
    for (q.RecSQL(Sql(
             "Select K.STOK_KODU, K.YAPKOD, Sum(Greatest(K.MIKTAR - Coalesce(OWED, 0), 0)) Filter (Where %5) KEPT,"
             " Sum(Greatest(OWED - K.MIKTAR, 0)) Filter (Where %5) BEYOND, Sum(OWED) Filter (Where Not %5) OWED"
             " From TBLSIPARISAYRILAN K Left Join (Select S.STHAR_SIPNUM, D.I_YEDEK2,"
             " Sum(S.STHAR_GCMIK - k_got_of_order(S.FIRMA_DOVTUT, S.FIRMA_DOVMAL, S.STHAR_MALFISK)) OWED From "
             "TBLSIPATRA S"
             " Join TBLKALEMDETAY D On D.REFINCKEYNO = S.INCKEYNO And D.TABLOTIPI = 2 Where S.SUBE_KODU = %1"
             " And S.STHAR_FTIRSIP = '7' And S.STOK_KODU In %2 And S.STHAR_GCMIK > "
             "k_got_of_order(S.FIRMA_DOVTUT, S.FIRMA_DOVMAL, S.STHAR_MALFISK)"
             " And S.STHAR_HTUR Is Distinct From 'K' Group By 1, 2) O"
             " On O.STHAR_SIPNUM = K.FISNO And O.I_YEDEK2 = K.STRA_SIPKONT"
             " Where K.SUBE_KODU = %3 And K.STOK_KODU In %2 And (K.INCKEYNO In %4"
             " Or Not (Coalesce(K.EKALAN, ' ') Like 'E%' And Coalesce(SubStr(K.EKALAN, 17, 1), ' ') <> 'O'))"
             " Group By K.STOK_KODU, K.YAPKOD",
             fat.FSube_Kodu, stocks, NeededSession().Branch(), own, SqlPiece{"(K.INCKEYNO Not In " + own.text + ')'}));
         !q.Eof(); q.Next()) {
        const auto found = left.find({q.FieldByName("STOK_KODU").AsString(), q.FieldByName("YAPKOD").AsString()});
        if (found == left.end())  // another variant
            continue;
        const double there = found->second, keptForOthers = q.FieldByName("KEPT").AsFloat(),
                     owedBeyondOthers = q.FieldByName("BEYOND").AsFloat();
        found->second = q.FieldByName("OWED").AsFloat()
            + (there > 0 ? std::max(there - keptForOthers, 0.0) : std::min(there + owedBeyondOthers, 0.0));
    }
    return left;
}

// A piece covers one line, and the first line that finds less than nothing orders what the stock lacks as well.
double TSupplierOrder::Missing(const TReservedLine& line)
{
    if (!unclaimed)
        unclaimed = ReadUnclaimed();
    double& left = (*unclaimed)[{line.stock, line.variant}];
    const double found = std::exchange(left, std::max(left - line.wanted, 0.0));
    return std::max(line.wanted - found, 0.0);
}

// Where the customer's line reserves its goods, only what the stock does not cover is ordered.
double TSupplierOrder::Uncovered(const TGnlKalem& wanted, const TSipOlusSecim& row)
{
    if (!OrderLines::IsReserved(customer, wanted) || IsHizmetKodu(wanted.STra_KOD))
        return row.Ordered > 0 ? std::min(wanted.STra_GCMIK, row.Wanted - row.Ordered) : wanted.STra_GCMIK;
    TReservedLine& line = reserved.emplace_back(wanted.STra_KOD, wanted.Yapkod, wanted.STra_GCMIK);
    return line.missing = Missing(line);
}

static void CarryOverToSupplier(const TGnlKalem& wanted, TGnlKalem& line)
{
    line.ReferansKodu = wanted.ReferansKodu;
    line.Yapkod = wanted.Yapkod;
    line.STra_testar = wanted.STra_testar;
    line.STra_GCMIK2 = wanted.STra_GCMIK2;
    line.Stra_FiiliTar = wanted.Stra_FiiliTar;
    line.Ambarkabulno = wanted.Ambarkabulno;
    line.Plasiyer_Kodu = wanted.Plasiyer_Kodu;
    line.ProjeKodu = wanted.ProjeKodu;
    line.Olcubr = wanted.Olcubr;
    line.STra_SIPNUM = wanted.STra_FATIRSNO;
    line.KalemDetay.CustomerOrderLine = wanted.STra_SIPKONT;
    line.Koli_Inc = wanted.Koli_Inc;
    if (wanted.Koli_Inc == -1)  // its contents name it by this key
        line.IncKeyNo = wanted.IncKeyNo;
}

static const TSpecialParam supplierTakesCustomers{
    "FATURA", "MUSTERISIPFIYATSILME", 43654, "Orders to suppliers keep the price of the customer's order."};

void TSupplierOrder::AddLine(const TSipOlusSecim& row)
{
    const TGnlKalem& wanted = CustomerLine(row);
    if (!cards.contains(wanted.STra_KOD))
        RaiseWarning(Msg(32255, "There is no stock card %1.").arg(wanted.STra_KOD));
    TGnlKalem line = cards[wanted.STra_KOD];
    line.STra_NF = line.STra_IAF = line.STra_MALFISK = 0;
    for (int i = 1; i <= 6; i++)
        LineDiscount(line, i) = 0;
    CarryOverToSupplier(wanted, line);
    NoteAllTerms(line, SaidBy::Offer);
    line.STra_GCMIK = Uncovered(wanted, row);
    if (line.STra_GCMIK <= 0 && (wanted.Koli_Inc != -1 || wanted.STra_GCMIK2 <= 0))
        return;
    if (wanted.Koli_Inc == 0 && wanted.STra_GCMIK > 0)
        line.STra_GCMIK2 = wanted.STra_GCMIK2 * line.STra_GCMIK / wanted.STra_GCMIK;
    line.DEPO_KODU = int16_t(options.warehouse ? options.warehouse : wanted.DEPO_KODU);
    line.Irsaliyetar = u.Tarih;
    if (options.customersVat)
        line.STra_KDV = wanted.STra_KDV;
    if (HasCondition())
        TakeConditionTerms(wanted, line);
    else
        TakePrice(wanted, line);
    if (supplierTakesCustomers.IsOn() && IsVersion5012())
        TakeCustomersPrice(wanted, line);
    CheckPrice(line);
    if (prm.c_yedek3 == 'E') {
        line.BaglantiNo = wanted.IncKeyNo;
        line.KalemSatirAc = wanted.KalemSatirAc;
    }
    line.Sira = line.STra_SIPKONT = fat.FGnlKalemler.KalemAdedi() + 1;
    fat.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
}

// Inside a transaction. Whoever comes second finds another extra field or quantity, or an order with another number,
// and raises.
static void MarkAsOrdered(std::span<const TSipOlusSecim> chosen)
{
    std::map<int, const TSipOlusSecim*> byKey;
    for (const TSipOlusSecim& line : chosen)
        byKey[line.IncKeyNo] = &line;
    std::vector<std::string> marks;
    for (const auto& [key, line] : byKey)
        marks.push_back(Sql("Update TBLSIPATRA T Set EKALAN = %1, SATICIMIK = %5 Where INCKEYNO = %2 And EKALAN = %3"
                            " And FISNO = %4 And %5 = %6 And (Not %7 Or SATICIMIK = %8)"
                            " And STHAR_HTUR Is Distinct From 'K'",
            line->EkAlan.leftJustified(20).replace(16, 1, 'O'), key, line->EkAlan, line->SiparisNo, kWanted,
            line->Wanted, kIsOrdered, line->Ordered)
                            .toStdString());
    RaiseVersions("TBLSIPATRA", {"L.INCKEYNO In " + KeyList(std::views::keys(byKey))});
    const auto answers = Database().runMany(marks);
    for (size_t i = 0; const auto& [key, line] : byKey)
        if (!answers[i++]->affected())
            RaiseWarning(Msg(32252, "Order %1 was changed by another user").arg(line->SiparisNo));
}

// Inside a transaction. What somebody else has claimed or taken meanwhile covers no line of this order.
void TSupplierOrder::Claim()
{
    MarkAsOrdered(chosen);
    StockLocks totals;
    for (const TReservedLine& line : reserved)
        totals.Add({.stock = line.stock, .variant = line.variant, .order = {}, .branch = NeededSession().Branch()});
    totals.Hold();
    unclaimed.reset();
    for (const TReservedLine& line : reserved)
        if (Missing(line) != line.missing)
            RaiseWarning(Msg(32838, "The stock of %1 has changed meanwhile. Start again.").arg(line.stock));
}

std::optional<TOlusanSiparis> TSupplierOrder::Make(const TGnlFatNo& number)
{
    u.FatIrs_No = number;
    u.Cari.Kod = chosen[0].EkAlan.mid(1, 15).trimmed();
    TOlusanSiparis made{number, u.Cari.Kod};
    try {
        CustomerLine(chosen[0]);
        BeginHeader();
        ReadCards();
        for (const TSipOlusSecim& line : chosen)
            AddLine(line);
        if (!fat.FGnlKalemler.KalemAdedi()) {
            db::Transaction marks(Database());
            Claim();
            marks.commit();
            return {};
        }
    } catch (const EKorvanWarning& warning) {
        fat.FHata->Ekle(false, 0, 0, THataTip::htIkaz, QString::fromUtf8(warning.what()));
        return made;
    }
    CompleteHeader();
    TFaturaDocNumber numbers(fat.FHata);
    made.Saved = fat.HesapOncesiKontroller()
        && SaveConverted({.source = fat, .made = fat, .number = &numbers, .before = [&] { Claim(); }});
    made.SiparisNo = u.FatIrs_No;
    if (made.Saved && !unpriced.isEmpty())
        fat.FHata->Ekle(false, 0, 0, THataTip::htAcik,
            Msg(32821, "Order %1 is saved with the price 0 for:").arg(made.SiparisNo, unpriced.join(", ")));
    return made;
}

std::vector<TOlusanSiparis> MakeSupplierOrders(
    const std::vector<TSipOlusSecim>& lines, const TSupplierOrderOptions& options, THataForm& errors)
{
    const auto keyOf = [](const TSipOlusSecim& line) { return line.EkAlan.trimmed().toUpper(); };
    TGnlFatNo number = options.firstNumber.isEmpty() ? NextFaturaNo(afASip) : options.firstNumber;
    std::vector<TOlusanSiparis> orders;
    for (auto first = lines.begin(); first != lines.end();) {
        const auto end = std::find_if(
            first, lines.end(), [&](const auto& line) { return keyOf(line) != keyOf(*first); });
        if (const auto made = TSupplierOrder(options, {first, end}, errors).Make(number.rightJustified(15, '0'))) {
            orders.push_back(*made);
            if (made->Saved)  // where that number is taken, the save finds the next free one of its series
                number = IncBelgeNo15(made->SiparisNo);
        }
        errors.Kontrol();
        first = end;
    }
    return orders;
}
