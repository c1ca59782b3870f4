// What a prepared condition gives one line: its row of terms, with further conditions, price and discounts.
#include "module/conditions/condition_reads.h"
#include "module/conditions/general_discounts.h"
#include "module/conditions/line_terms.h"
#include "module/core/diagnostics/profiler.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/lines/line_row.h"
#include "module/invoice/lines/line_rules.h"
#include "module/invoice/lines/list_prices.h"
#include "module/invoice/lines/parcels.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/errors.h"

static const TSpecialParam conditionPriceDecimals{"FATURA", "KOSULFIYATYUVARLA", 43609,
    "Prices in lira that a condition works out by term are rounded", TSpecialParam::Whole},
    customersPriceGroup{
        "FATURA", "CARIFIYATGRUBU_FIYATGETIR", 43610, "Conditions take the list prices of the customer's price group."},
    termsByScript{"FATURA", "KOSULDETAYSCRIPT", 43611, "The script of a condition decides which terms count"},
    priceListOfShop{"B2B", "", 43658, "The price list of documents with this word as their note", TSpecialParam::Each};

// The two tests work as an exclusive or: an outgoing document asks for S and its return for A, an
// incoming one for A and its return for S. Terms without a list number ask for list 1.
static TFiyatSorgusu PriceQuestion(const TUstBilgiler& header, const TKosulDetay& terms, const QString& stock)
{
    // a return goes back at the prices of the other side
    return {.A_S = (AltFatGC[header.FtIrSip] == 'C') != (header.Tipi == ftIade) ? 'S' : 'A',
        .StokKodu = stock,
        .CariKodu = header.Cari.Kod,
        .Tarih = terms.FiyatTarihi,
        .FiyatNo = terms.ListeFiyat ? terms.ListeFiyat : 1,
        .FiyatGrubu = terms.FIYATGRUBU,
        .FiyatGrubuKullan = true,
        .SubeKodu = NeededSession().Branch()};
}

TFiyatManager TKosul::ListedFor(const TKosulDetay& terms, const TGnlKalem& line) const
{
    return ListedPrice(PriceQuestion(*FatUst, terms, line.STra_KOD)).Satirlar;
}

// The work of one DetayVer call. FindRow must run before AddExtra, because it sets ownCondition
// and the basic terms that AddExtra builds on. Results go straight into the caller's record
// through result, while masters, keys and the row found are left in k. line is null when the
// document itself is asked about.
struct TKosul::Evaluation {
    TKosul& k;
    const TKosulDetaySorgusu& asked;
    TKosulDetay& result;
    Reads& reads;
    const TGnlKalem* line = asked.Kalem;
    bool ownCondition = false;  // the line has another condition than the document

    QString Where() const { return line ? " Stok Kodu:" + line->STra_KOD : QString(); }

    // The terms that hold when no row is found: the asker's price date, and his price list unless
    // the condition object has one of its own.
    TKosulDetay WithoutRow() const
    {
        TKosulDetay none = k.NullKosulDetay();
        none.FiyatTarihi = asked.VarsayilanFiyatTarihi;
        if (asked.VarsayilanListeFiyat && !k.listeFiyat)
            none.ListeFiyat = asked.VarsayilanListeFiyat;
        return none;
    }

    const TKosulMas& MasterOfLine()
    {
        // The document's condition holds if the asker insists on it, or if the line names none or
        // the same one.
        ownCondition = !asked.AnaKosulKullan && !line->Stra_KosulK.trimmed().isEmpty()
            && line->Stra_KosulK != k.FKosulMas.Kod;
        if (!ownCondition)
            return k.FKosulMas;
        const TKosulMas* own = reads.Master(line->Stra_KosulK);
        // An unknown code gives an empty master, but ownCondition stays true. FindRow therefore
        // goes on to its check for missing terms instead of returning early.
        return k.FEkKosulMas = own ? *own : k.NullKosulMas();
    }

    const TKosulDetay* RowOfLine(const TKosulMas& master)
    {
        const QString group = master.KosulRaporKodu != ByPriceGroup && customersPriceGroup.IsOn()
            ? QString(k.FatUst->Cari.FIYATGRUBU)
            : QString();
        // The first row that fits wins, so the order given by RowsFor decides. The stock filter is
        // tested just for conditions by stock filter, and there for rows without a stock code.
        for (const TKosulDetay* row : reads.RowsFor(*line, master, asked.Tarih, asked.IskontoOkuma)) {
            const bool filtered = master.KosulRaporKodu == ByStockFilter && row->StokKodu.isEmpty();
            if ((group.isEmpty() || row->FIYATGRUBU == group) && (!filtered || reads.Passes(row->StokIliski, *line)))
                return row;
        }
        return nullptr;
    }

    bool ReadFirstRow(const QString& code, const QString& condition, const QDateTime& day)
    {
        if (!k.FQuery->RecSQL(DetailRowsStatement(Sql("KOSUL_KOD = %1%2", code, SqlPiece{condition}), day)))
            return false;
        result = k.ReadDetail(LineRow(*k.FQuery), code, line, asked.IskontoOkuma);
        return true;
    }

    void FindRow()
    {
        const TKosulMas* master = line ? &MasterOfLine() : nullptr;
        const QString code = master ? QString(master->Kod) : asked.Kod;
        // Set before any return, so that a search without a hit still leaves a price date and a
        // list.
        result = WithoutRow();
        if (code.isEmpty() && !ownCondition)  // a line's unknown code has no row, and that may be forbidden
            return;
        // A line takes its row from RowOfLine, the document its row by key. If neither is found, a
        // restricting condition raises a warning; otherwise, with terms by script, the condition's
        // first row is read without key or day.
        if (const TKosulDetay* row = master ? RowOfLine(*master) : nullptr)
            k.FSatirKosulDetay = result = *row;
        else if (!line && ReadFirstRow(code, Sql(" AND INCKEYNO = %1", asked.IncKeyNo), asked.Tarih))
            k.FSatirKosulDetay = result;
        else if (k.FKosulMas.UrunKisitla)
            RaiseWarning(Msg(2436, "The condition has no terms for this") + Where());
        else if (termsByScript.IsOn())
            ReadFirstRow(code, {}, {});
    }

    const TKosulMas* MasterOfExtra(const QString& code)
    {
        // Masters that were found stay in k.extraMasters for later lines; an unknown code is not
        // stored and is asked for again. The pointer may lead into that hash, so RowOfExtra copies
        // the master at once.
        if (const auto known = k.extraMasters.constFind(code); known != k.extraMasters.constEnd())
            return &*known;
        const TKosulMas* master = reads.Master(code);
        if (master)
            k.extraMasters.insert(code, *master);
        return master;
    }

    const TKosulDetay* RowOfExtra(const TIlaveSartlar& extra)
    {
        const TKosulMas* master = extra.HangiBilgiler == hbDetay ? MasterOfExtra(extra.KosulKodu) : nullptr;
        if (!master)
            return nullptr;
        k.FEkKosulMas = *master;
        // With terms by script the rows are asked for without a day, as in the last step of
        // FindRow.
        const QDateTime day = termsByScript.IsOn() ? QDateTime() : asked.Tarih;
        for (const TKosulDetay* row : reads.RowsFor(*line, *master, day, asked.IskontoOkuma))
            if (reads.Passes(row->StokIliski, *line))
                return row;
        return nullptr;
    }

    // Each further condition adds its own row for the stock, or hands it to the company's script.
    void AddExtra()
    {
        // A line with a condition of its own takes no part in the document's further conditions.
        const bool joins = !ownCondition && !k.FEkListe.empty();
        std::vector<TKosulDetay> forScript;
        // With the script, the rows are collected instead of merged. It can run without any rows
        // if the master says so, even for a line that does not join.
        const bool script = k.FKosulMas.KosulPolitikaKullan && (joins || k.FKosulMas.KosulPolitikaEkKosulBaglanmasin);
        for (const TIlaveSartlar& extra : k.FEkListe) {
            const TKosulDetay* row = joins ? RowOfExtra(extra) : nullptr;
            if (!row)
                continue;
            if (row->IslemTipi == "G")
                k.FEkKosulIncKeyNoList += FloatToSQLStr(row->IncKeyNo);
            if (script) {
                forScript.push_back(*row);
                continue;
            }
            // DetayBirlestir receives these two with result, so they have to be set for each
            // condition before the merge.
            result.IlaveSekli = extra.IlaveSekli;
            result.IskToplamSekli = extra.IskToplamSekli;
            result = DetayBirlestir(result, *row, extra);
        }
        // The price depends on the merged list, term and discounts, so it comes after the loop;
        // the script then finds it already in result.
        Price();
        if (script)
            k.RunScript(*line, forScript, result);
    }

    void Price()
    {
        // documents of the dealers' shop
        if (!k.FatUst->Aciklama.isEmpty() && priceListOfShop.IsOn(k.FatUst->Aciklama)) {
            result.ListeFiyat = uint8_t(priceListOfShop.Value(k.FatUst->Aciklama).toInt());
            result.Vade = 0;
        }
        if (!result.FiyatTarihi.isValid())
            result.FiyatTarihi = asked.VarsayilanFiyatTarihi;
        if (!result.ListeFiyat)  // terms that say nothing of prices leave him his own
            result.ListeFiyat = asked.VarsayilanListeFiyat;
        // The list number has to be final here, because Question reads it from result for the
        // stock and for the free goods.
        result.ListeFiyat = uint8_t(ListOf(*line, result.ListeFiyat));
        TListPrice listed = PriceOfStock();
        const bool valueIsPrice = k.FKosulMas.KosDegFiyatKabulEt;
        // The first discount slot holds the price itself. A value of 250 becomes the price, and
        // exchange empties the slot so that the 250 is not deducted as well.
        if (valueIsPrice && result.Tutarmi)
            listed.price = std::exchange(result.IskOranlari[1], 0);
        listed = reads.Features.In(listed, *line, Question(line->STra_KOD));
        if (k.FKosulMas.IskMiFaizMi == 'E' && asked.OdemeGun > 0 && k.FKosulMas.FiyattanDusulsun)
            result.FiyattakiGun = asked.OdemeGun;
        if (!valueIsPrice && k.FKosulMas.FiyatlarNetlestirilsin) {
            // The discounts move into the price. The copy must be made before they are cleared, as
            // PriceUnder calculates the net price from it; cleared, they are not granted a second
            // time on the line.
            result.FiyattakiIskontolar = std::make_shared<const TKosulDetay>(result);
            result.DetayRangeIskonto = result.EkKosulDetayRangeIskonto = TRangeIskonto();
            result.IskOranlari = TIskontolar();
        }
        result.KalemDovTip = listed.currency;
        result.KalemBrutFiyat = k.PriceUnder(result, *line, listed);
        // a document that is priced anew has its lines of free goods already
        if (!k.together && !result.MalFazlasi.StokKod.isEmpty() && result.MalFazlasi.StokKod != line->STra_KOD)
            result.KalemMFBrutFiyat = PriceOfGift(result.MalFazlasi.StokKod);
    }

    TFiyatSorgusu Question(const QString& stock) const { return PriceQuestion(*k.FatUst, result, stock); }

    bool CardsCount() const
    {
        return NeededSession().Company().FiatSistemi != 'E' || k.GnlPrm->FiyatlarListeden == 'H';
    }

    TListPrice PriceOfStock() const
    {
        const TFiyatSorgusu wanted = Question(line->STra_KOD);
        const TListPrice listed = PriceForLine(*line, reads.Price(wanted));
        // The card is the second choice, asked when the lists give no price and the settings allow
        // it. A document priced as a whole takes it from the shared reads.
        return listed || !CardsCount() ? listed
            : k.together               ? reads.OnCard(*line, wanted)
                                       : PriceOnCard(*k.GnlPrm, wanted.A_S, *line, wanted.FiyatNo);
    }

    double PriceOfGift(const QString& stock) const
    {
        const TFiyatSorgusu wanted = Question(stock);
        // Each combination of side, stock, day, list and group is read once. A zero is stored
        // first and filled in below; reads is a reference, so this const method can still change
        // the map.
        const auto [price, isNew] = reads.Gifts.try_emplace(
            {wanted.A_S, stock, wanted.Tarih, wanted.FiyatNo, wanted.FiyatGrubu});
        if (isNew)
            price->second = ReadPriceOfGift(wanted);
        return price->second;
    }

    double ReadPriceOfGift(const TFiyatSorgusu& wanted) const
    {
        const int number = wanted.FiyatNo;
        TStokFiyati price = reads.Price(wanted);
        price = price.Of({}, 1);
        // The card counts if the list has no price above zero. When the card is missing too, the
        // result is 0.
        const bool fromCard = price.Fiyat <= 0 && CardsCount();

        TXQuery q;
        if (!q.RecSQL(TXQuery::SQLWithNoLock(
                "SELECT * FROM FATURASTSABIT WHERE STOK_KODU = " + QuotedSQLStr(wanted.StokKodu))))
            return fromCard ? 0 : price.Fiyat;
        const LineRow card(q);
        static const char* const kForeign[] = {"DOV_ALIS_FIAT", "DOV_SATIS_FIAT", "DOV_MAL_FIAT"};
        // Numbers up to 4 name a price column by its digit, and 5 to 7 pick from kForeign: 6 gives
        // index 1, DOV_SATIS_FIAT. Higher numbers give 0.
        if (fromCard)
            price.Fiyat = number <= 4
                ? card.Number((wanted.A_S == 'S' ? "SATIS_FIAT" : "ALIS_FIAT") + QString::number(number))
                : number <= 7 ? card.Number(kForeign[number - 5])
                              : 0;
        // A zero denominator gives 1 and leaves the price as it is. With PAY_1 = 1 and PAYDA_1 =
        // 12, a price of 120 in unit 2 becomes 10.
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
};

// Clears what the previous call left, finds the basic row, then merges and prices if there is a
// line. The order counts: each step reads what the one before put into Sonuc.
void TKosul::DetayVer(const TKosulDetaySorgusu& Sorgu, TKosulDetay& Sonuc)
{
    const TProfiled timing("TKosul.Detay");
    FEkKosulIncKeyNoList.clear();
    FSatirKosulDetay = TKosulDetay();
    Sonuc = TKosulDetay();
    TakeListOfTerm(Sorgu.OdemeGun);
    Evaluation evaluation{*this, Sorgu, Sonuc, together ? *together : ReadsOf(Sorgu.Kalem)};
    evaluation.FindRow();
    // Done before AddExtra, so this discount of the basic row is not worked into a net price
    // there.
    if (FKosulMas.PesinSatirIsk >= 1 && FKosulMas.PesinSatirIsk <= 6)  // kept for the cash discount
        Sonuc.IskOranlari[FKosulMas.PesinSatirIsk] = 0;
    if (Sorgu.Kalem)
        evaluation.AddExtra();
    if (IsReturn(FatUst->Tipi))  // free goods that come back are there, and counted
        Sonuc.MalFazlasi = {};
    // IskontolariVer works from this copy, so it answers for the line evaluated last.
    FKosulDetay = Sonuc;
}

// ---- Discounts by range

int ReachedRange(const TRangeIskonto& range, double base)
{
    // 0 stands for no range reached. Any other result also promises a HangiIsk from 1 to 6, which
    // AddRange relies on when it picks the slot.
    if (!range.Varmi || range.HangiIsk < 1 || range.HangiIsk > 6)
        return 0;
    base = RoundToDecimals(std::fabs(base), 6);  // 100 at 4,35 reach 435
    // The highest limit reached wins, and a limit of zero is unused: with limits 100, 500 and 0, a
    // base of 600 gives 2. The absolute value lets negative lines reach the same ranges.
    for (int i = 3; i >= 1; i--)
        if (range.Degerler[i] > 0 && range.Degerler[i] <= base)
            return i;
    return 0;
}

static const TSpecialParam quantityWithoutWeight{
    "FATURA", "KOSULBRAGIRLIKKULLANMA", 43612, "Limits of conditions are compared with the quantity of a line"};

double RangeBase(QChar measure, const TGnlKalem& line, double price)
{
    // M compares quantity, anything else the amount. 10 pieces with an ST_BRAGIR of 2.5 give 25
    // for M, or 10 when weights are switched off.
    if (measure != 'M')
        return Goods(line) * price;
    const bool weighed = !quantityWithoutWeight.IsOn() && line.ST_BRAGIR != 0;  // else by the piece
    return Goods(line) * (weighed ? line.ST_BRAGIR : 1);
}

void AddRange(const TRangeIskonto& range, int reached, TIskToplamSekli sum, TIlaveSekli mode, TIskontolar& discounts)
{
    if (!reached)
        return;
    double& slot = discounts[range.HangiIsk];
    const double more = range.Iskler[reached];
    // An empty slot simply takes the discount. A filled one is combined, by the mode for tsNormal
    // and in steps otherwise.
    slot = slot == 0 ? more : sum == tsNormal ? KosulDegeri(mode, more, slot) : IskKademele(slot, more);
}

static TIskontolar EarnedDiscounts(const TKosulDetay& terms, const TGnlKalem& line, double price)
{
    const TRangeIskonto &own = terms.DetayRangeIskonto, &extra = terms.EkKosulDetayRangeIskonto;
    TIskontolar discounts = terms.IskOranlari;
    // A range of the row itself replaces all its fixed discounts: 10 in slot 1 and a reached 15
    // for slot 2 leave just the 15. The range of further conditions is added afterwards, on top of
    // either result.
    if (const int reached = ReachedRange(own, RangeBase(own.MiktarmiTutarmi, line, price))) {
        discounts = TIskontolar();
        discounts[own.HangiIsk] = own.Iskler[reached];
    }
    AddRange(extra, ReachedRange(extra, RangeBase(extra.MiktarmiTutarmi, line, price)), terms.IskToplamSekli,
        terms.IlaveSekli, discounts);
    return discounts;
}

void TKosul::IskontolariVer(const TGnlKalem& Kalem, TIskontolar& Isk) const
{
    // Ranges by amount depend on the price, so STra_BF must be set on the line before this call.
    Isk = EarnedDiscounts(FKosulDetay, Kalem, Kalem.STra_BF);
}

// Paid earlier than agreed the price falls, paid later it rises: by the day, or by full periods with compound interest.
static double PriceForTerm(const TKosulDetay& terms, const TKosulGenel& general, const TListPrice& listed)
{
    const auto rounded = [&](double price) {
        return listed.currency == 0 && conditionPriceDecimals.IsOn()
            ? RoundToDecimals(price, conditionPriceDecimals.Value().toInt())
            : price;
    };
    if (CompoundInterest.IsOn()) {
        const int period = CompoundInterest.Value().toInt();
        double price = listed.price;
        // Whole periods count: 95 days at a period of 30 make 3 steps, and at 2 percent 100
        // becomes 106.12. A period of zero or less adds nothing. Rounding, if switched on, applies
        // at each step.
        for (int i = period > 0 ? terms.FiyattakiGun / period : 0; i > 0; i--)
            price = rounded(price * (1 + terms.GecikmeKatSayisi / 100));
        return rounded(price);
    }
    // Paying after 10 days instead of 30 gives -20, and at a daily rate of 0.1 percent 100 becomes
    // 98. The row's own rate goes first, the general one fills in for zero.
    const int days = terms.FiyattakiGun - terms.Vade;
    const double rate = days < 0 ? terms.PesinIskOran ? terms.PesinIskOran : general.PesinIskOran
        : terms.GecikmeKatSayisi ? terms.GecikmeKatSayisi
                                 : general.GecikmeKatSayisi;
    return listed.price + days * rate * listed.price / 100;
}

// Applies the term to the listed price first and then deducts the discounts kept in
// FiyattakiIskontolar. Without those, or at a price of zero, the first step is the result.
double TKosul::PriceUnder(const TKosulDetay& terms, const TGnlKalem& line, const TListPrice& listed) const
{
    const double price = terms.FiyattakiGun > 0 ? PriceForTerm(terms, FKosulGenel, listed) : listed.price;
    if (!terms.FiyattakiIskontolar || price == 0)
        return price;
    const bool foreign = listed.currency && terms.PriceFollowsQuantity();  // ranges by amount are in lira
    // Only the comparison with the ranges uses lira: a price of 10 at a rate of 30 is tested as
    // 300, while the deduction below works on the 10.
    const double rate = foreign ? RateOfDay(listed.currency) : 1;
    const TIskontolar discounts = EarnedDiscounts(*terms.FiyattakiIskontolar, line, price * rate);
    // Amounts are added up, so 5 and 3 off 100 leave 92; percentages are combined in steps. Slots
    // 1 to 3 take part.
    const double amount = terms.Tutarmi
        ? discounts[1] + discounts[2] + discounts[3]
        : price * IskKademele(IskKademele(discounts[1], discounts[2]), discounts[3]) / 100;
    if (const QString fault = DiscountFault(line, price, amount); !fault.isEmpty())
        RaiseWarning(fault);
    return price - amount;
}

double KosulMalFazlasi(const TMalFazlasi& MalFazlasi, double Miktar, int Ondalik)
{
    const Numbered<double, 2>& steps = MalFazlasi.Miktarlar;
    Miktar = RoundToDecimals(Miktar, 6);
    // The second step is tried first and just one step counts. With 1 free from 10 and 8 free from
    // 50, 120 pieces earn 2 times 8, so 16, and 25 pieces earn 2. Below both steps the result is
    // 0.
    const int step = steps[2] > 0 && Miktar >= steps[2] ? 2 : steps[1] > 0 && Miktar >= steps[1] ? 1 : 0;
    return step
        ? RoundToDecimals(std::floor(RoundToDecimals(Miktar / steps[step], 6)) * MalFazlasi.Fazlalar[step], Ondalik)
        : 0;
}
