// A line takes its price from another document. The goods cost what was agreed there, whether its prices hold VAT or
// not.
#include "module/core/settings/special_params.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/parcel.h"
#include "module/invoice/form/tests/source_roads.h"
#include "module/invoice/lines/list_prices.h"

// Types documents into the forms as a user would, draws their lines into further documents, and
// compares the totals the database then holds with sums worked out by hand. Start begins an empty
// document in the wanted VAT terms, Draw brings goods over from a source, Finish ends the document
// and Total reads what it costs. Three of the tests need no form and call TakeVatTerms on a line
// directly. Documents are found by the last three digits of their number, so each test keeps to
// numbers of its own. Tables and parameters are shared, so what one test leaves set is there for
// the next.
static QString Total(const char* table, const char* number)
{
    // The first percent sign of the pattern is for LIKE, the second belongs to the placeholder.
    // Trailing zeros go, so 1680.00 is compared as 1680.
    return QString("select trim_scale(round(geneltoplam, 2))::text from %1 where fatirs_no like '%%2'")
        .arg(table, QString(number).rightJustified(3, '0'));
}

// Returns the new form, which is good until the next Start or OpenAgain closes it. The customer is
// typed with the number, so a purchase from somebody else has to name him here.
static TGnlFatFrm& Start(
    TTypingUser& user, TAltFat kind, const char* number, bool withVat, const char* customer = "120001")
{
    // Messages run after each close, before the user is asked again which form he has. The new
    // document is then the one that his keys reach.
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    TGnlFatFrm& form = *TGnlFatFrm::FormOlustur(nullptr, kind);
    ProcessMessages();
    if (form.SayfaKontrol->ActivePage() == form.SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Header(number, customer);
    // A space turns the box over, so it is pressed only where the form's own default differs from
    // the terms wanted.
    if (form.KDVDahil->Checked() != withVat)
        user.Enter("KDVDahil", " ");
    return form;
}

// Brings a stored invoice back to be corrected. Only afSFat opens as 1, any other kind as 2, so
// this serves the two kinds of invoices. A purchase invoice is asked for by its customer as well
// as its number, and that is the default one of Start.
static void OpenAgain(TTypingUser& user, TAltFat kind, const QByteArray& number)
{
    for (TGnlFatFrm* form; (form = user.Form()); ProcessMessages())
        form->CloseForm();
    if (user.Open(kind == afSFat ? 1 : 2)->SayfaKontrol->ActivePage() == user.Form()->SipTS)
        user.Enter("SipAktarBtn", "\n");
    user.Form()->Type(number + "\n");
    if (kind == afAFat)
        user.Enter("CariKod", "120001\n");
}

// Each road is taken in all four pairings of terms: source with or without VAT, target with or
// without. The source has ten pieces at 100 and five at 100 less 20, before VAT. That is 1,000 +
// 400 = 1,400, or 1,680 with 20 % on top, and the target must come to it whatever its own terms.
static void SourceAndVat(TTypingUser& user)
{
    const struct {
        const char* what;
        TAltFat source, kind;
        const char *field, *table, *customer = "120001";
    } roads[] = {{"order in an invoice", afSSip, afSFat, "SiparisNo", "fatuirs"},
        {"order in a waybill", afSSip, afSIrs, "SiparisNo", "fatuirs"},
        {"waybill in an invoice", afSIrs, afSFat, "IrsaliyeNo", "fatuirs"},
        {"request in an offer", afSatTalep, afSatTeklif, "TalepNo", "teklifmas"},
        {"order to a supplier in his invoice", afASip, afAFat, "SiparisNo", "fatuirs", "320001"}};
    int number = 100;
    for (const auto& road : roads)
        for (const bool agreedWithVat : {true, false})
            for (const bool withVat : {true, false}) {
                const QByteArray from = QByteArray::number(number++), to = QByteArray::number(number++);
                Start(user, road.source, from, agreedWithVat, road.customer);
                // The same price in the source's terms: 120 with VAT is 100 without. The discount
                // below follows it, 24 or 20, so both ways of saying it mean the same money.
                user.Line("STK-001", "10", agreedWithVat ? "120" : "100");
                user.Enter("Kod", "STK-001\n");
                user.Enter("Miktar", "5\n");
                user.Enter("Fiyat", agreedWithVat ? "120\n" : "100\n");
                user.Enter("Tutarmi", " ");  // lira off each piece
                user.Enter("Iskonto1", agreedWithVat ? "24\n" : "20\n");
                user.Enter("Kod");
                Finish(user);
                Start(user, road.kind, to, withVat, road.customer);
                // No price is typed here, so the total can be right only if price and discount
                // came from the source. Ten use up the first line of an order or waybill, and the
                // five after them belong to the second, at its lower price.
                for (const char* quantity : {"10", "5"}) {
                    Draw(user, "STK-001", road.field, from, quantity);
                    if (road.source == afSatTalep
                        && *quantity == '5')  // a request stays open: its second line is named
                        user.Enter("TalepKont", "2\n");
                    Store(user);
                }
                Finish(user);
                Expect(qPrintable(QString("%1, %2 > %3").arg(road.what).arg(agreedWithVat).arg(withVat)),
                    Total(road.table, to), "1680");  // 10 x 120 + 5 x 96
            }
}

// Ten lamps were ordered in five cases. Four of them are two; whoever types another number of cases is right.
static void CasesOfPart(TTypingUser& user)
{
    Run("update tblsfatuprm set ikinci_miktar_girils = 'E'");
    RefreshFatParams();
    Start(user, afSSip, "301", false);
    user.Line("STK-001", "10", "100");
    Finish(user);
    // The five cases are put straight into the order's line. Four lamps of its ten are then 5 x 4
    // / 10 = 2 cases.
    Run("update tblsipatra set sthar_gcmik2 = 5 where fisno like '%301'");
    for (const auto& [number, typed, expected] : {std::tuple("302", "", "2"), {"303", "3\n", "3"}}) {
        Start(user, afSIrs, number, false);
        Draw(user, "STK-001", "SiparisNo", "301", "4");
        if (*typed) {
            // Three contradicts the share of two on purpose. Passing the quantity afterwards
            // without a change must not work the cases out anew, or two would be back.
            user.Enter("Miktar2", typed);
            user.Enter("Miktar", "\n");  // passes by
        }
        Store(user);
        Finish(user);
        Expect(number, QString("select trim_scale(sthar_gcmik2)::text from sthar where fisno like '%%1'").arg(number),
            expected);
    }
}

// Twenty for 100 and two on top, less 5 for each of them all, are 1,890 and VAT, in whatever parts they leave.
static void FreeGoods(TTypingUser& user)
{
    Run("update tblsfatuprm set mal_fazlasi_iskonto = 'E'");
    RefreshFatParams();
    int number = 310;
    const auto finished = [&](const char* what, const char* table, const QByteArray& document, const char* costs) {
        Finish(user);
        Expect(what, Total(table, document), costs);
    };
    for (const TAltFat source : {afSSip, afSIrs})
        for (const auto& parts : {std::pair{std::array{"20", "0"}, "2268"}, {std::array{"10", "2"}, "1134"}}) {
            // An order goes on into a waybill, a waybill into an invoice. Only the order's total
            // is kept in another table.
            const bool ordered = source == afSSip;
            const QByteArray whole = QByteArray::number(number++), part = QByteArray::number(number++);
            Start(user, source, whole, false);
            user.Enter("Kod", "STK-001\n");
            user.Enter("Miktar", "20\n");
            user.Enter("Malfazlasi", "2\n");
            user.Enter("Fiyat", "100\n");
            user.Enter("Tutarmi", " ");
            user.Enter("Iskonto1", "5\n");
            finished("whole", ordered ? "sipamas" : "fatuirs", whole, "2268");
            Start(user, ordered ? afSIrs : afSFat, part, false);
            Draw(user, "STK-001", ordered ? "SiparisNo" : "IrsaliyeNo", whole, parts.first[0]);
            // Typed over whatever the draw has put there, so that the free pieces can leave in
            // another proportion than the paid ones.
            user.Enter("Malfazlasi", QString(parts.first[1]) + '\n');
            Store(user);
            finished(parts.first[0], "fatuirs", part, parts.second);
        }
}

// A company rounds its prices to whole lira. Dollars keep their own decimals.
static void RoundedPrices(TTypingUser&)
{
    TSampleDocument document;
    document.fat.Prm.Tl_Yuvarlansin = 'E';
    document.fat.Ust.KDV_Dahilmi = false;
    document.fat.NDSVal[ndstFiyat] = 0;
    document.fat.NDSVal[ndstDovFiyat] = 4;
    TGnlKalem line;
    line.STra_KDV = 20;
    line.STra_BF = 400;
    line.STra_DOVFIAT = 10;
    TakeVatTerms(document.fat, line, true);
    CHECK(line.STra_BF == 333 && std::abs(line.STra_DOVFIAT - 8.3333) < 1e-9);
}

// Where prices are rounded, each is the same again when the document says it as it was said, with VAT or without.
static void ThereAndBack(TTypingUser&)
{
    TSampleDocument document;
    document.fat.Prm.Tl_Yuvarlansin = 'E';
    document.fat.NDSVal[ndstFiyat] = document.fat.NDSVal[ndstDovFiyat] = 2;
    int lost = 0;
    for (const double vatRate : {1, 10, 20})
        for (const bool foreign : {false, true})
            for (int kurus = 1; kurus < 1300; kurus++) {
                TGnlKalem line;
                line.STra_KDV = vatRate;
                (foreign ? line.STra_DOVFIAT : line.STra_BF) = kurus / 100.0;
                // The lira price of a foreign one at a rate of 40, rounded like a typed price, so
                // that both fields have something to lose.
                if (foreign)
                    line.STra_BF = RoundToDecimals(kurus * 0.4, 2);
                const TGnlKalem said = line;
                for (const bool heldVat : {true, false, true, false}) {
                    // The document's terms are the opposite of those the line comes from, so each
                    // call really converts: VAT off, on, off and on again.
                    document.fat.Ust.KDV_Dahilmi = !heldVat;
                    TakeVatTerms(document.fat, line, heldVat);
                }
                // Compared without a tolerance: the very number that was said has to be back, not
                // one close to it.
                lost += line.STra_BF != said.STra_BF || line.STra_DOVFIAT != said.STra_DOVFIAT;
            }
    CHECK(lost == 0);
}

// Who agrees on a price with VAT means the special consumption tax, too, and its VAT. Prices of one piece at 20 %.
static void SpecialTaxInPrices(TTypingUser&)
{
    const auto tax = [](double value, int kind = 1) {
        return [=](TGnlKalem& line) {
            line.OtvFlag = kind;
            line.Otvtut = value;
        };
    };
    const auto bands = [](TGnlKalem& line) {
        line.OtvFlag = 1;
        line.OTVKod = "A";
        // Up to 100 the tax is 10 %, from 100.01 on it is 50 %. The untaxed price decides: 100
        // becomes 100 x 1.1 x 1.2 = 132, which would itself lie in the next band. So whoever takes
        // the taxes off 132 must not look the band up by that figure.
        line.OtvDilimleri = "0 100 10 100.01 1000 50";
    };
    const struct {
        const char* what;
        std::function<void(TGnlKalem&)> goods;
        double without, with;
        // Tax of kind 1 goes with sales and what customers return, kind 2 with purchases and what
        // goes back to the supplier. Kind and type of the document have to be looked at together,
        // as a return is entered among the invoices of the other side.
        TAltFat kind = afSFat;
        TFatTip type = ftAcik;
        double off = 12;  // with VAT, of 10 without
    } cases[] = {{"20 a piece", tax(20), 100, 144}, {"of 25 %", tax(0.00025), 100, 150, afSFat, ftAcik, 15},
        {"20 a kilogram, half a kilogram a piece",
            [=](TGnlKalem& line) {
                tax(20)(line);
                line.ST_BRAGIR = 0.5;
            },
            100, 132},
        {"the band of the price without the tax", bands, 100, 132, afSFat, ftAcik, 13.2},
        {"its next band", bands, 200, 360, afSFat, ftAcik, 18}, {"purchases bear none", tax(20), 100, 120, afAFat},
        {"a customer's return does", tax(20), 100, 144, afAFat, ftIade},
        {"tax of purchases", tax(20, 2), 100, 144, afAFat},
        {"back to the supplier", tax(20, 2), 100, 144, afSFat, ftIade},
        {"a sale bears none of it", tax(20, 2), 100, 120}};
    for (const auto& each : cases)
        for (const bool heldVat : {true, false}) {
            TSampleDocument document(each.kind);
            document.fat.Ust.Tipi = each.type;
            document.fat.Ust.KDV_Dahilmi = !heldVat;
            TGnlKalem line;
            each.goods(line);
            line.STra_KDV = 20;
            line.STra_BF = heldVat ? each.with : each.without;
            line.Isk_Flag = itTutar;
            line.STra_SatIsk = heldVat ? each.off : 10;  // a tax by rate becomes less, too
            TakeVatTerms(document.fat, line, heldVat);
            const bool right = std::abs(line.STra_BF - (heldVat ? each.without : each.with)) < 1e-6
                && std::abs(line.STra_SatIsk - (heldVat ? 10 : each.off)) < 1e-6;
            if (!right)
                std::printf("%s, %d: %.8f, %.8f\n", each.what, heldVat, line.STra_BF, line.STra_SatIsk);
            CHECK(right);
        }
    // 10 dollars at 40 lira; the tax of 20 lira is half a dollar
    for (const double rate : {0.0, 50.0}) {  // today's
        TSampleDocument document;
        document.fat.Ust.KDV_Dahilmi = true;
        TGnlKalem line;
        tax(20)(line);
        line.STra_KDV = 20;
        line.STra_BF = 400;
        line.STra_DOVFIAT = 10;
        TakeVatTerms(document.fat, line, false, rate);
        CHECK(std::abs(line.STra_DOVFIAT - (rate != 0 ? 12.48 : 12.6)) < 1e-9 && std::abs(line.STra_BF - 504) < 1e-9);
    }
}

// Cigarettes with a tax of 20 a piece, sold at 100 with all taxes or before them. So are free ones: two more for
// nothing cost 48 in taxes, unless the price holds them. A quarter comes back for a quarter.
static void TaxedGoodsOfOthers(TTypingUser& user)
{
    Run("update tblstsabitek set b_yedek1 = 1, f_yedek1 = 20 where stok_kodu = 'STK-002'");
    Parameter("mal_fazlasi_iskonto = 'E'");
    int number = 400;
    for (const auto& [withVat, free, sold, returned] : {std::tuple(true, "0\n", "1000", "300"),
             {false, "0\n", "1440", "432"}, {true, "2\n", "1000", "250"}, {false, "2\n", "1488", "372"}}) {
        const QByteArray order = QByteArray::number(number++), sale = QByteArray::number(number++),
                         back = QByteArray::number(number++);
        Start(user, afSSip, order, withVat);
        user.Enter("Kod", "STK-002\n");
        user.Enter("Miktar", "10\n");
        user.Enter("Malfazlasi", free);
        user.Enter("Fiyat", "100\n");
        Finish(user);
        // The invoice speaks in the opposite terms to its order, so its prices have to be
        // converted on the way.
        Start(user, afSFat, sale, !withVat);
        Draw(user, "STK-002", "SiparisNo", order, "10");
        Finish(user);
        Expect("ordered, and billed in other terms", Total("fatuirs", sale), sold);
        // The first round turns the terms over and saves them, the second turns them back. Neither
        // may move the total, although the taxes go into the prices or out of them each time.
        for (const char* terms : {"put right to those of the order", "and back"}) {
            OpenAgain(user, afSFat, sale);
            user.Enter("KDVDahil", " ");
            Finish(user);
            Expect(terms, Total("fatuirs", sale), sold);
        }
        Start(user, afAFat, back, withVat);
        user.Form()->DocumentType->Set(ftIade);
        Draw(user, "STK-002", "IadeFatNo", sale, "3");
        Finish(user);
        Expect("and back in those of the order", Total("fatuirs", back), returned);
    }
    Parameter("mal_fazlasi_iskonto = 'H'");
    Run("update tblstsabitek set b_yedek1 = 0, f_yedek1 = 0 where stok_kodu = 'STK-002'");
}

// Ten at 150 and a free one cost 1,500: eleven at 136.3636, each with a packaging levy of 1. Purchases know no free
// goods.
static void FreeGoodsComeBack(TTypingUser& user)
{
    Parameter("mal_fazlasi_iskonto = 'E'");
    Start(user, afSFat, "420", false);
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "10\n");
    user.Enter("Malfazlasi", "1\n");
    user.Enter("Fiyat", "150\n");
    user.Enter("Kod");
    Finish(user);
    // The sale's line gets a levy of 11 for its eleven pieces in place of any detail it had. Four
    // returned pieces are then 4 x 136.3636 + 4 = 549.45 before VAT.
    Run("delete from tblkalemdetay d using tblsthar l where d.refinckeyno = l.inckeyno and d.tablotipi = 1"
        " and l.fisno like '%420'; insert into tblkalemdetay (refinckeyno, tablotipi, gekaptutar)"
        " select inckeyno, 1, 11 from tblsthar where fisno like '%420'; update tblafatuprm set gekap = 'E'");
    RefreshFatParams();
    for (const auto& [back, pieces, total] :
        {std::tuple("421", "4", "659.34"), {"422", "7", "1153.86"}}) {  // 549.45 and 961.55, with VAT
        Start(user, afAFat, back, false);
        user.Form()->DocumentType->Set(ftIade);
        Draw(user, "STK-001", "IadeFatNo", "420", pieces);
        Finish(user);
        Expect("a part of them", Total("fatuirs", back), total);
    }
    Parameter("mal_fazlasi_iskonto = 'H'");
    Run("update tblafatuprm set gekap = 'H'");
    RefreshFatParams();
}

// Prices that follow from another currency have more digits than typed ones.
static void ScrewsComeBack(TTypingUser& user)
{
    Start(user, afSFat, "430", true);
    user.Line("STK-002", "100000", "0,4904");
    Finish(user);
    // Only the stored price gets the further digits. A return that cut it to the four typed
    // decimals would come to 49,040 instead of 49,041.70.
    Run("update tblsthar set sthar_bf = 0.49041699 where fisno like '%430' and sthar_ftirsip = '1'");
    Start(user, afAFat, "431", true);
    user.Form()->DocumentType->Set(ftIade);
    Draw(user, "STK-002", "IadeFatNo", "430", "100000");
    Finish(user);
    Expect("all of them, for all that was paid", Total("fatuirs", "431"), "49041.7");
}

// A quarter of the parcel's price bears 20 % of VAT, the rest 1 %: four of them at 100 cost 400, or 423 with the VAT on
// top. So do three of them their part. Who passes through the line again changes nothing, nor does who says the prices
// the other way.
static void ParcelOfTwoRates(TTypingUser& user)
{
    Run("update tblstsabit set kdv_orani = 1 where stok_kodu = 'STK-002'; update tblstsabit set kdv_orani = 20"
        " where stok_kodu in ('STK-001', 'KOLI')");
    const struct {
        TAltFat source, kind;
        const char* field;
        TFatTip type = ftAcik;
    } roads[] = {{afSSip, afSFat, "SiparisNo"}, {afSFat, afAFat, "IadeFatNo", ftIade}};
    int number = 500;
    const auto parcels = [&](const char* count) { user.Enter("Miktar2", QString(count) + '\n'); };
    for (const auto& road : roads)
        for (const auto& [agreedWithVat, count] : {std::pair(true, "4"), {true, "3"}, {false, "3"}}) {
            const QByteArray from = QByteArray::number(number++), to = QByteArray::number(number++);
            Start(user, road.source, from, agreedWithVat);
            user.Enter("Kod", "KOLI\n");
            parcels("4");
            user.Enter("Fiyat", "100\n");
            Finish(user);
            Start(user, road.kind, to, !agreedWithVat);
            if (road.type == ftIade)
                user.Form()->DocumentType->Set(ftIade);
            // The source is named before the count, and no price is typed. The parcels are counted
            // in Miktar2, here as in the source.
            user.Enter("Kod", "KOLI\n");
            user.Enter(road.field, QString(from) + '\n');
            parcels(count);
            Finish(user);
            const double whole = agreedWithVat ? 400 : 423;
            const QString expected = QString::number(whole * QByteArray(count).toInt() / 4);
            Expect(from + " > " + to, Total("fatuirs", to), expected);
            // Three passes: as it was saved, with the terms turned over, and once more in these
            // new terms, which the second pass has saved.
            for (const bool otherTerms : {false, true, false}) {
                OpenAgain(user, road.kind, to);
                if (otherTerms)
                    user.Enter("KDVDahil", " ");
                user.Enter("Kod");
                user.Form()->KalemGetir(0, false);
                // Nothing but Enter is pressed in the count and the price, as by somebody who only
                // looks through the line.
                parcels("");
                user.Enter("Fiyat", "\n");
                Finish(user);
                Expect(to + (otherTerms ? " in other terms" : " again"), Total("fatuirs", to), expected);
            }
        }
}

// Two lamps for 100 each, billed one by one when they cost 120, on a condition that asks the prices of the invoice's
// day and gives 10 % on two.
static void PriceOfTheInvoice(TTypingUser& user)
{
    Run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz, irsfyengectargun) values ('GUNUN', 'H', 'E');"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, rangeisk, miktut, hangiisk, deger1,"
        " isk1) values ('GUNUN', date '2020-01-01', 'STK-001', 1, 'E', 'M', 1, 2, 10)");
    Parameter("c_yedek16 = 'E'");
    Start(user, afSIrs, "350", false);
    user.Enter("Kosul_Kodu", "GUNUN\n");
    user.Enter("Kod", "STK-001\n");
    user.Enter("Miktar", "2\n");
    Store(user);
    Finish(user);
    Expect("delivered", Total("fatuirs", "350"), "216");
    Run("update tblstokfiat set fiyat1 = 120 where stokkodu = 'STK-001' and a_s = 'S'");
    for (const char* number : {"351", "352"}) {
        Start(user, afSFat, number, false);
        user.Enter("Kosul_Kodu", "GUNUN\n");
        Draw(user, "STK-001", "IrsaliyeNo", "350", "1");
        Store(user);
        Finish(user);
        Expect("billed", Total("fatuirs", number), "129.6");
    }
    Run("update tblstokfiat set fiyat1 = 100 where stokkodu = 'STK-001' and a_s = 'S'");
    Parameter("c_yedek16 = 'H'");
}

int main()
{
    const db::TestDatabase company;
    return Work(company,
        {[](TTypingUser&) {
             // Comes first, as the tests after it draw on orders and waybills, in parts, and
             // change the VAT terms. The tables alone are not enough: RefreshFatParams follows
             // each such change here.
             for (const char* table : {"tblsfatuprm", "tblafatuprm", "tblteklifprm"})
                 Run(QString(
                     "update %1 set fat_siparis_takibi = 'E', ssipmaz = 'E', asipmaz = 'E', sipkn = 'H',"
                     " irssaklansin = 'E', irsaliyeparcalama = 'E', kdv_sorulsun = 'E', kdvdahiloncekdvdusul = 'H',"
                     " mal_bazi_iskontosu = 'E', yuzde_sorulsun = 'E'")
                         .arg(table));
             RefreshFatParams();
         },
            RoundedPrices, ThereAndBack, SpecialTaxInPrices, SourceAndVat, TaxedGoodsOfOthers, CasesOfPart, FreeGoods,
            FreeGoodsComeBack, ScrewsComeBack, PriceOfTheInvoice,
            [&](TTypingUser& user) {
                // The parcel has to be there, and the session's parameters filled again, before
                // the test types its code.
                AddParcel(company.login());
                NeededSession().ParamDoldur();
                ParcelOfTwoRates(user);
            }});
}
