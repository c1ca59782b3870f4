// Documents with any mixture of discounts, taxes, withholding and extra costs: what every ledger account gets, against
// a calculation apart. Account codes say what they hold: 391-02-020 is VAT, of a sale, of 20 %. The sides: 0 bought, 1
// taken back from a customer, 2 sold, 3 given back to a supplier. 900-02-007 is other account 7 in the ledger detail of
// stock group 2.
#include "module/core/session/login.h"
#include "module/invoice/posting/tests/sample_journal.h"
#include "platform/database/test_database.h"
#include <random>

// Used on both sides of the test: the book values a pharmacist's free goods at it, and Case writes
// it into price list 2 of the card, the list that the setting FATURA/ECZACIFATURASI_FIYAT names.
constexpr double kPharmacyPrice = 30;

// The tax is per unit and is multiplied by the quantity, free goods included, while package and
// wrapping are already amounts of the whole line. A carton price other than 0 switches the line to
// VAT worked out from that price instead of from the net.
struct TItem {
    double quantity, price, vat, discount = 0, second = 0;
    // free goods; taxes of a unit and of the line; prices of a carton and a room
    double free = 0, tax = 0, package = 0, wrapping = 0, carton = 0, room = 0;
    int group = 1;                     // of the stock, 1 or 2
    QString code, project, reference;  // withholding code
};

enum TDiscounts { InPrice, ByKind, ByStock };
// the last two count as returns only for some accounts
enum TReturn { NoReturn, Return, ReceiptReturn, PriceDifference };
enum TVatAccounts { OneVat, VatByRate, VatByStock };

// TBook and Case each read these choices on their own, so a new choice needs a place in both. Any
// leaves out some combinations, such as VAT by stock without stock accounts.
struct TChoices {  // of a document and its company
    std::vector<TItem> items;
    bool purchase;
    TReturn returned;
    bool included = false, vatFirst = false;     // prices include VAT, which comes off before the discounts
    double general = 0, freight = 0, other = 0;  // general discount in percent, extra costs 1 and 3
    QString code;                                // special code 2
    bool stockAccounts = false, projects = false, vatByProject = false;
    TDiscounts discounts = InPrice;
    QChar which = 'S';  // discounts that go by stock
    bool pharmacist = false, otherSide = false, chosenKind = false, oneDiscount = false, discountsByCode = false;
    TVatAccounts vat = VatByRate;
    bool vatByCode = false, returnsByStock = false;
    bool withheld = false, byLine = false, freightCode = false, apart = false;
    // withheld VAT is taken off the VAT (C), also on accounts of the codes (K), or stands below the invoice
    QChar form;
    bool diplomat = false;  // pays no accommodation tax
    bool taxInCost = false, taxByStock = false, taxWithheld = false, exported = false, exchange = false,
         exportByRate = false;
    int decimals = 2;  // of amounts
    // Any kind of return moves the side, a price difference too, whereas GivenBack leaves that one
    // out. A sale with a price difference thus has its goods on 600-03 but its packages on 361-02.
    int Side() const { return (purchase ? 0 : 2) + (returned != NoReturn); }
    bool GivenBack() const { return returned == Return || returned == ReceiptReturn; }
};

// The padding to two and three digits must match the codes that main writes into the chart of
// accounts, as accounts are compared as text.
static QString Account(int group, int side, int number)
{
    return QString("%1-%2-%3").arg(group).arg(side, 2, 10, QChar('0')).arg(number, 3, 10, QChar('0'));
}
static QString OfStock(const TItem& item, int number) { return Account(900, item.group, number); }
// These shares repeat the rows of tbltevkifatkod in main, 5, 9 and 2 of 10. An empty or unknown
// code withholds nothing.
static double Share(const QString& code) { return code == "A" ? 0.5 : code == "B" ? 0.9 : code == "N" ? 0.2 : 0; }

// ---- The calculation apart. Sums are those of a sale: goods and taxes in credit.

class TBook {
public:
    // The footer moves only for a plain Return, while the side moves for every kind, so a receipt
    // return of a sale has its goods on side 3 and its freight on side 2. The choices are held by
    // reference and must outlive the book.
    explicit TBook(const TChoices& choices)
        : d(choices), side(d.Side()), footer((d.purchase ? 0 : 2) + (d.returned == Return))
    {
        // Settled before the first line is booked, since Vat reads it for every line: one line
        // with a code changes how the VAT of the others is posted too. By line, a code counts only
        // where the line bears VAT.
        anyWithheld = d.withheld && (!d.byLine || d.freightCode || std::ranges::any_of(d.items, [](const TItem& item) {
            return item.vat != 0 && !item.code.isEmpty();
        }));
        for (const TItem& item : d.items)
            Line(item);
        // Comes after all the lines, because in form K by line the VAT of the freight joins an
        // account that an earlier line has left in firstOfCode.
        if (d.freight != 0)
            Vat(nullptr, 20, d.freight * 0.2L);
        Add(Account(760, footer, 1), d.freight);
        Add(Account(760, footer, 3), d.other);
        owed += (long double)d.freight + d.other;
        // Whatever is added to an account is also added to owed, or is cancelled by a second
        // entry, so with this line the book adds up to zero. The key has no project or reference,
        // and Compare builds the customer's key the same way.
        sums[d.purchase ? "320-01-001" : "120-01-001"] -= owed;
    }
    std::map<QString, long double> sums;

private:
    // The key is account, blank, project and reference, as Compare makes it from a journal line.
    // Several amounts with one key add up, so it does not matter whether the journal writes them
    // as one line or as several. An amount of 0 leaves an entry that does no harm.
    void Add(const QString& account, long double amount, const QString& project = "P0", const QString& reference = "")
    {
        sums[account + ' ' + project + reference] += amount;
    }

    void Line(const TItem& item)
    {
        // Free goods count as delivered, so they bear unit taxes as well. cartonVat is the VAT
        // contained in one carton price: 65 at 20 % holds 65 x 0.2 / 1.2 = 10.83.
        const long double rate = item.vat / 100.0L, quantity = item.quantity + item.free,
                          cartonVat = item.carton * rate / (1 + rate);
        // With a carton price the VAT is a fixed sum for each unit, whatever the discounts;
        // otherwise it is a share of the amount. Hence the units are needed as well as the amount.
        const auto withoutVat = [&](long double amount, long double units) {
            return item.carton ? amount - cartonVat * units : amount / (1 + rate);
        };
        const bool vatInside = d.included && !d.vatFirst;
        // Prices with VAT lose it here only if it comes off before the discounts; otherwise they
        // keep it until net. A carton item priced without VAT first gets the usual VAT and then
        // loses that of the carton: 50 at 20 % with carton 65 becomes 60 - 10.83 = 49.17.
        long double price = item.price;
        if (d.included && d.vatFirst)
            price = withoutVat(price, 1);
        else if (!d.included && item.carton)
            price = withoutVat(price * (1 + rate), 1);
        // Free goods are in the quantity and come off again at the same price: 10 bought and 1
        // free at 50 make 550 - 50 = 500. For a pharmacist they are worth the fixed price and come
        // off only after the first discount.
        const long double free = item.free * (d.pharmacist ? kPharmacyPrice : price), tax = item.tax * quantity;
        long double left = price * quantity - (d.pharmacist ? 0 : free);
        // Prices that include VAT also include the unit tax, which must come out before the
        // discounts so that they do not lower it. While the VAT is still inside, the VAT on the
        // tax goes with it.
        if (d.included)
            left -= tax * (vatInside ? 1 + rate : 1);
        // Each discount is taken from what the one before has left, so the order of the calls
        // matters: 10 % and then 5 % of 100 give 10 and 4.50, not 5.
        const auto off = [&](double percent) {
            const long double amount = left * percent / 100;
            left -= amount;
            return amount;
        };
        const long double first = off(item.discount);
        left -= d.pharmacist ? free : 0;
        const long double second = off(item.second), general = off(d.general);
        const long double net = vatInside ? withoutVat(left, quantity) : left;

        // Each call of Discount posts the discount and returns what the goods must be raised by,
        // so goods less discounts is net again. With VAT still inside, discounts are posted at
        // their size with VAT: 120 at 20 % less 10 % leaves net 90, a discount of 12 and goods of
        // 102. A pharmacist's first discount is passed as 0 and stays in the price.
        long double goods = net + Discount(item, 1, d.pharmacist ? 0 : first) + Discount(item, 1, second)
            + Discount(item, 2, free) + Discount(item, 3, general);
        if (d.taxInCost && !d.exported)
            goods += tax;
        else if (d.exported) {
            // The tax of an export is deferred: two entries that cancel out, and nothing in owed.
            Add(Account(393, 0, 1), tax);
            Add(Account(393, 0, 2), -tax);
        } else
            Add(d.taxByStock && d.returned != Return ? OfStock(item, 6) : Account(360, footer, 1), tax);
        // Number 9 is the one goods account of the company that Case sets up, 1 and 2 are those of
        // the stock groups. Without projects the goods line carries no project at all, not P0.
        Add(Account(600, side, d.stockAccounts ? item.group : 9), goods, d.projects ? item.project : "");
        // Tax that is withheld stays on its own account and is taken back here, so that it drops
        // out of owed below.
        Add(Account(360, footer, 2), d.taxWithheld ? -tax : 0);
        Add(Account(361, (d.purchase ? 0 : 2) + d.GivenBack(), 1), item.package);
        Add(Account(361, (d.purchase ? 0 : 2) + d.GivenBack(), 2), item.wrapping);
        const long double room = d.diplomat ? 0 : item.room * quantity * 0.02L;
        Add(OfStock(item, 7), room);
        owed += net + (d.exported || d.taxWithheld ? 0 : tax) + item.package + item.wrapping + room;

        // The VAT of a carton item does not follow the discounts, so it differs from the rate on
        // the net.
        long double vat = item.carton ? cartonVat * quantity : (net + tax) * rate;
        if (item.carton) {  // more than the VAT of the sale
            // What goes beyond the usual VAT has an account of its own. For 10 units at 50 without
            // VAT, 20 % and carton 65: net 491.67, VAT 108.33, usual VAT 98.33, so 10.00 goes to
            // 398. The total is 600, as without a carton.
            const long double more = vat - net * rate;
            Add(d.vat == VatByStock ? OfStock(item, 1) : Account(398, d.purchase && d.GivenBack(), 1), more,
                item.project);
            owed += more;
            vat -= more;
        }
        Vat(&item, item.vat, vat + (item.package + item.wrapping) * rate);
    }

    // What the goods are higher by, as the discount has an account of its own. Kinds: 1 line, 2 free goods, 3 general.
    long double Discount(const TItem& item, int kind, long double amount)
    {
        // ofOther is the opposite of sale or purchase, for companies that book the discounts of
        // returns there. Group 613 is the one main enters for special code A.
        const int ofSide = d.purchase ? 0 : 2, ofOther = 2 - ofSide,
                  group = d.discountsByCode && d.code == "A" ? 613 : 611;
        if (d.discounts == InPrice)
            return 0;
        // The chosen kind applies to line discounts only and leads to 612-00-001 whatever the
        // side. Free goods and the general discount take the project of the first line, not that
        // of their own.
        if (d.discounts == ByKind)
            Add(kind == 1 && d.chosenKind ? Account(612, 0, 1)
                                          : Account(group, d.GivenBack() && d.otherSide ? ofOther : ofSide, kind),
                -amount, kind == 1 ? "P0" : d.items[0].project);
        else if (d.which == 'G' || (d.which == 'S' ? kind == 1 : kind == 3))
            Add(OfStock(item, 8), -amount, item.project);
        else
            Add(d.oneDiscount ? Account(group, d.returned ? ofOther : ofSide, 1) : Account(group, ofSide, kind),
                -amount);
        // Zero where discounts stay in the price, the full amount otherwise; a caller that ignored
        // it would leave the goods too low by the discount.
        return amount;
    }

    // VAT of a line, or of the freight.
    void Vat(const TItem* item, double rate, long double amount)
    {
        if (d.exported) {  // deferred, and owed by nobody
            Add(Account(392, d.exchange, d.exportByRate ? int(rate) : 1), amount);
            Add(Account(392, d.exchange, 2), -amount);
            return;
        }
        // A code for the freight overrides the others for the freight alone. By line and without
        // such a code, the freight has no code and nothing of it is withheld.
        const bool withheldByCode = !item && d.freightCode;
        const QString code = withheldByCode ? "N" : !d.byLine ? d.code : item ? item->code : "";
        const bool whole = !d.byLine && d.code.isEmpty() && !d.freightCode;  // by the company's usual share
        // Without any code the share is the company's 7 of 10, which Case sets as TevkifatOraniPay
        // and TevkifatOraniPayda. VAT of 100 then withholds 70; code A would withhold 50.
        const long double withheld = !d.withheld ? 0 : amount * (whole ? 0.7 : Share(code));
        // Separate accounts win over the form, but not for goods given back, where the form
        // applies again.
        const bool apart = d.apart && !d.GivenBack(), offVat = anyWithheld && !apart && !d.form.isNull();

        QString account = Account(d.vatByCode && d.code == "A" ? 394 : 391, side, d.vat == OneVat ? 20 : int(rate)),
                project = item && d.vatByProject && d.vat == VatByRate ? item->project : "P0";
        if (offVat && d.form == 'K') {
            // In form K by line the VAT lines lose their project, even those that stay on a 391
            // account.
            project = d.byLine ? "P0" : project;
            // The freight takes over the rate along with the account, because the rate decides
            // below which line lends its reference code.
            if (d.byLine && !item)
                account = firstOfCode.isEmpty() ? account : firstOfCode, rate = firstRate;
            else if (d.byLine ? withheld != 0 : !d.code.isEmpty())
                account = Account(136, d.purchase ? 0 : 2, d.byLine ? code[0].unicode() : d.code[0].unicode());
            // The first VAT other than zero counts, with or without a code. The freight cannot
            // change it for itself, as its account is chosen before this.
            if (firstOfCode.isEmpty() && amount != 0)
                firstOfCode = account, firstRate = rate;
        } else if (d.vat == VatByStock && item) {
            // Indexed by side: a sale, side 2, takes number 3 and so 900-01-003 for stock group 1.
            // Returns keep the 391 account unless the setting for them is on, but have the project
            // of the line either way.
            const int number[] = {2, 4, 3, 5};
            project = item->project;
            if (!d.returned || d.returnsByStock)
                account = OfStock(*item, number[side]);
        }
        // VAT accounts take reference codes: of the line, or of the first with that rate.
        const auto first = std::ranges::find_if(d.items, [&](const TItem& other) { return other.vat == rate; });
        // Only VAT that is kept line by line has the line's own reference. Form K gives that up by
        // line or with VAT by stock.
        const bool ofLine = item && (d.vat == VatByStock || (d.vat == VatByRate && d.vatByProject))
            && !(offVat && d.form == 'K' && (d.byLine || d.vat == VatByStock));
        // Only 391 accounts are marked for references in main. The first line also stands in if no
        // line has the rate, as when freight at 20 % joins goods at 10 %, and if there is one
        // account for all rates.
        const QString reference = !account.startsWith("391") ? ""
            : ofLine
            ? item->reference
            : (first == d.items.end() || (d.vat == OneVat && !(offVat && d.form == 'K' && d.byLine))
                    ? d.items.front()
                    : *first)
                  .reference;
        const QString apartCode = d.byLine && d.code.isEmpty() ? code : d.code;
        // The accounts for withheld VAT exist for 20 and 10 % only, so VAT of 1 % stays whole on
        // its usual account. Freight has such an account only if withholding does not go by line.
        const QString apartFrom = apart && withheld != 0 && rate != 1 && (item || !d.byLine)
            ? Account(apartCode == "A" ? 138 : 137, d.purchase ? 0 : 2, int(rate))
            : QString();
        // If the withheld part has gone to an account of its own, the two entries make up the full
        // VAT, and the withheld part is subtracted again below. With neither in play the full VAT
        // stands here.
        Add(account, amount - (offVat || !apartFrom.isEmpty() ? withheld : 0), project, reference);
        if (!apartFrom.isEmpty())
            Add(apartFrom, withheld);
        if (!offVat) {
            // The company's usual share goes to extra cost 2, a share by code to 136 with the
            // code's letter as number, 65 for A. A purchase by document code in a given form also
            // uses the extra cost, unless the freight has its own code.
            const bool usual = whole || (!d.byLine && !withheldByCode && d.purchase && !d.form.isNull());
            Add(usual ? Account(760, footer, 2)
                      : Account(136, d.purchase != d.GivenBack() ? 0 : 2, code.isEmpty() ? 0 : code[0].unicode()),
                -withheld);
        }
        owed += amount - withheld;
    }

    const TChoices& d;
    const int side, footer;  // of goods and VAT, of what stands below them
    bool anyWithheld;
    long double owed = 0;
    QString firstOfCode;  // account that the freight's VAT joins
    double firstRate = 20;
};

// ---- The same document for the journal

static TCase Case(const TChoices& d)
{
    TCase c{.what = "any", .kind = d.purchase ? afAFat : afSFat};
    for (const TItem& item : d.items)
        c.lines.push_back(Goods(item.quantity, item.price, item.vat, [&](TGnlKalem& l) {
            l.STra_SatIsk = item.discount;
            l.STra_SatIsk2 = item.second;
            l.Sat_IskTipleri[1] = l.Sat_IskTipleri[2] = d.chosenKind;
            l.STra_MALFISK = item.free;
            l.CardPrices.Lists[2] = kPharmacyPrice;
            // The flag follows the direction of the goods: 1 for a sale or a returned purchase, 2
            // for a purchase or a returned sale, 0 without tax.
            l.OtvFlag = item.tax == 0 ? 0 : d.purchase != (d.returned == Return) ? 2 : 1;
            l.Otvtut = item.tax;
            l.OtvTevkifat = d.taxWithheld;
            l.KalemDetay.GEKAPTutar = item.package;
            l.KalemDetay.GEKAPAmbTutar = item.wrapping;
            l.SigaraStok = item.carton != 0;
            l.KartonBF = item.carton;
            l.Stra_OTVFiyat = item.room;
            l.STMUHDKOD = item.group;
            l.TDKod2 = item.code;
            l.ProjeKodu = item.project;
            l.ReferansKodu = item.reference;
        }));
    const bool rooms = std::ranges::any_of(d.items, [](const TItem& item) { return item.room != 0; });
    // Captured by value, since the function is kept in the case and both d and rooms may be gone
    // when it runs.
    c.set = [=](TGnlFat& document) {
        TUstBilgiler& ust = document.Ust;
        ust.KDV_Dahilmi = d.included;
        ust.Tipi = d.exported      ? ftIhracat
            : d.returned == Return ? ftIade
            : d.returned == ReceiptReturn
            ? ftZIade
            : ftAcik;
        if (d.returned == PriceDifference)
            document.Flagler += fgFiyatFarkiFaturasi;
        ust.Exporttype = d.exported ? d.exchange ? ftIhrKurFarki : ftIhrKayit : TIhrIthTip();
        ust.Gen_Isk[1].Oran = d.general;
        ust.Fat_AltM[1] = d.freight;
        ust.Fat_AltM[3] = d.other;
        ust.Kod2 = d.code.isEmpty() ? QChar() : d.code[0];
        ust.NakTevKod = d.freightCode ? 'N' : QChar();
        ust.Proje_Kodu = "P0";
        ust.Cari.SigaraCari = true;
        ust.Cari.EczaciCari = d.pharmacist;
        ust.OTVTevTutar = d.taxWithheld;
        ust.Konaklama = rooms;
        ust.EfatOzelKod = d.diplomat;
    };
    PARAM& p = c.prm;
    p.FAT_ALTM2_VARMI = 'E';
    p.FAT_ALTM2_TANIM = d.withheld ? "TEVKİFAT" : "";
    p.TevkifatOraniPay = 7;
    // Together with the line above the 0.7 of the book; a change here needs one in TBook::Vat.
    p.TevkifatOraniPayda = 10;
    p.TEV_KDV_KOD_DEGIS = d.apart ? 'E' : 'H';
    p.NAKLIYE_KDV_ORANI = 20;
    p.KDVDAHILONCEKDVDUSUL = d.vatFirst ? 'E' : 'H';
    p.musteri_risk_borcalac = d.taxInCost ? 'E' : 'H';
    p.KONAKLAMA = 3 * rooms;
    // The 2 % that the book takes of a room, and the next line names account 7, where it puts it.
    p.KONVERORAN = 2;
    p.KonaklamaVergisiHesabi = p.KonaklamaVergisiIadeHesabi = 7;
    p.TecTerKdvKodu = Account(392, 0, 1);
    p.BorcluKdvKodu = Account(392, 0, 2);
    p.kdvAlacakKodu = Account(392, 1, 1);
    p.KdvBorcKodu = Account(392, 1, 2);
    p.TECTERDETAY = p.IHRKURKDVALDET = d.exportByRate ? 'E' : 'H';
    p.TECTERKULLAN = true;
    p.TecTerOTVKodu = Account(393, 0, 1);
    p.BorcluOTVKodu = Account(393, 0, 2);
    // A choice that is off leaves its key out altogether instead of setting it to no.
    const auto on = [&](const char* key, bool value) {
        if (value)
            c.settings[key] = "E";
    };
    on("projects", d.projects);
    on("FATURA/KDVPROJEREFBAZINDA", d.vatByProject);
    on("FATURA/KDVMUHDETAYIADE", d.returnsByStock);
    on("FATURA/SATISIADEISK", d.otherSide);
    on("FATURA/ALISIADEISK", d.otherSide);
    on("FATURA/SATIRBAZITEVKIFAT", d.byLine);
    on("FATURA/SIGARAISKONTO", true);
    if (!d.form.isNull())
        c.settings["FATURA/TEVKIFAT"] = d.form;
    c.settings["FATURA/SIGARAKDVKODU"] = Account(398, 0, 1);
    c.settings["FATURA/SIGARAIADEKDVKODU"] = Account(398, 1, 1);
    c.settings["FATURA/SIGARA_ENTEGRASYON"] = "1";
    c.settings["FATURA/ECZACIFATURASI_FIYAT"] = "2";
    c.settings["NDS/TUTAR"] = QString::number(d.decimals);

    c.company = [=](TG_VClass& company) {
        company.FiatSistemi = 'H';  // the pharmacy price stands on the card
        TStok_entegre& stock = company.Ent_S;
        stock.PurchaseAccDetail = stock.SalesAccDetail = d.stockAccounts;
        // This array and the two below are in the order of the sides, so that one index serves for
        // all. Swapping two entries would move whole accounts to the wrong side.
        QString* const goods[] = {&stock.PurchaseAcc, &stock.PurchaseReturnAcc, &stock.SalesAcc, &stock.SalesReturnAcc};
        TFatura_entegre& ent = company.Ent_F;
        Numbered<QString, 7>* const vat[] = {&ent.DiscountedVATAccCode, &ent.ReturnDiscountedVATAccCode,
            &ent.PromiseVATAccCode, &ent.ReturnPayableVATAccCode};
        Numbered<QString, 3>* const costs[] = {
            &ent.PurchaseCostCode, &ent.PurchaseReturnCostCode, &ent.SalesCostCode, &ent.SalesReturnCostCode};
        for (int side = 0; side < 4; side++) {
            *goods[side] = Account(600, side, 9);
            for (int n = 1; n <= 4; n++)
                (*vat[side])[n] = Account(391, side, int(ent.VATRatio[n]));
            for (int n = 1; n <= 3; n++)
                (*costs[side])[n] = Account(760, side, n);
        }
        ent.MultipleVAT = d.vat != OneVat;
        ent.ItemBasedVAT = d.vat == VatByStock;
        ent.SpecialCode2BasedVAT = d.vatByCode;
        ent.SalesDiscountIntegration = ent.PurchaseDiscountIntegration = d.discounts != InPrice;
        ent.SpecialCode2Change = d.discountsByCode;
        for (int k = 1; k <= 5; k++) {
            // With one discount account the others are left empty, and the book expects all the
            // kinds on number 1.
            ent.PurchaseAccCode[k] = d.oneDiscount && k > 1 ? "" : Account(611, 0, k);
            ent.SalesDiscountAccCode[k] = d.oneDiscount && k > 1 ? "" : Account(611, 2, k);
        }
        ent.ItemBasedDiscount = ent.SalesDiscountItemBased = ent.PurchaseDiscountItemBased =
            ent.SalesReturnDiscountItemBased = d.discounts == ByStock;
        ent.WhichDiscount = d.which;
        ent.SalesDiscountSalesCode = ent.PurchaseDiscountSalesCode = ent.SalesReturnDiscountSalesCode =
            ent.PurchaseReturnDiscountSalesCode = '9';
        // The same mark that main gives the 391 accounts; the book expects reference codes on
        // those alone.
        company.ResHesKod[1] = "R";
        company.Ent_O = {.SalesAcc = Account(360, 2, 1),
            .SalesReturnAcc = Account(360, 3, 1),
            .PurchaseAcc = Account(360, 0, 1),
            .PurchaseReturnAcc = Account(360, 1, 1),
            .SalesDetailCode = d.taxByStock ? '8' : '1',
            .PurchaseDetailCode = d.taxByStock ? '8' : '1',
            .SalesWithheldAcc = Account(360, 2, 2),
            .SalesReturnWithheldAcc = Account(360, 3, 2),
            .PurchaseWithheldAcc = Account(360, 0, 2),
            .PurchaseReturnWithheldAcc = Account(360, 1, 2)};
    };
    return c;
}

static TChoices Any(std::mt19937& random)
{
    // Gives 0 to of - 1, and maybe(of) is true once in of times. The generator's numbers are fixed
    // by the C++ standard and taken directly, so a document number means the same document
    // everywhere.
    const auto one = [&](int of) { return int(random() % unsigned(of)); };
    const auto maybe = [&](int of = 2) { return one(of) == 0; };
    TChoices d{.purchase = maybe(3), .returned = maybe(3) ? TReturn(1 + one(3)) : NoReturn};
    // Each draw moves the generator on, and a condition that fails skips its draw. Adding,
    // removing or reordering one changes all the documents that follow. Cigarettes, unit taxes and
    // rooms exclude one another.
    const bool cigarettes = maybe(8), taxes = !cigarettes && maybe(3), rooms = !cigarettes && !taxes && maybe(8),
               packages = maybe(6);
    d.exported = !d.returned && !cigarettes && !rooms && maybe(6);
    d.exchange = d.exported && !taxes && maybe(3);
    d.exportByRate = d.exported && maybe();
    d.diplomat = rooms && maybe();
    d.included = maybe();
    d.vatFirst = maybe();
    d.general = maybe() ? 0 : one(100) / 10.0;
    d.freight = maybe(3) ? 20 + one(10000) / 10.0 : 0;
    d.other = !rooms && maybe(3) ? one(1000) / 10.0 : 0;
    d.code = maybe() ? "" : maybe() ? "A" : "B";
    d.stockAccounts = maybe();
    d.projects = maybe(3);
    d.vatByProject = maybe(3);
    d.discounts = TDiscounts(one(3));
    d.which = "SFG"[one(3)];
    d.pharmacist = !d.purchase && maybe(6);
    d.otherSide = maybe();
    d.chosenKind = maybe(3);
    d.discountsByCode = maybe(3);
    // Only where discounts go by stock, the one branch in which the book knows a single discount
    // account, and not with accounts by code, which have one for each kind.
    d.oneDiscount = d.discounts == ByStock && !d.discountsByCode && maybe();
    // Without stock accounts the draw stops at VatByRate, as VAT by stock needs the detail of the
    // stock groups.
    d.vat = TVatAccounts(one(d.stockAccounts ? 3 : 2));
    d.vatByCode = maybe(3);
    d.returnsByStock = maybe();
    d.withheld = !d.exported && !cigarettes && maybe();
    d.byLine = maybe();
    d.freightCode = d.withheld && d.freight != 0 && maybe();
    d.apart = maybe(3);
    d.form = maybe(3) ? QChar() : maybe() ? 'C' : 'K';
    d.taxInCost = taxes && d.purchase && !d.returned && maybe();
    d.taxByStock = d.stockAccounts && maybe();
    d.taxWithheld = taxes && !d.exported && maybe(3);
    for (int n = 1 + one(6); n > 0; n--) {
        // Quantities run from 1 to 10.75 in quarters and prices from 50 to 549.99. The free goods
        // drawn below are one unit or none.
        TItem item{
            .quantity = 1 + one(40) / 4.0, .price = 50 + one(50000) / 100.0, .vat = (double[]){20, 10, 1, 0}[one(4)]};
        item.discount = maybe() ? one(30) : 0;
        item.second = maybe(3) ? one(20) / 2.0 : 0;
        item.free = maybe(4);
        item.tax = taxes && maybe() ? one(1000) / 100.0 : 0;
        item.package = packages && maybe() ? one(1000) / 100.0 : 0;
        item.wrapping = packages && maybe() ? one(1000) / 100.0 : 0;
        item.carton = cigarettes && maybe() ? item.price * 1.3 : 0;
        item.room = rooms && maybe() ? item.price : 0;
        item.group = 1 + one(2);
        item.code = maybe() ? "" : maybe() ? "A" : "B";
        item.project = maybe() ? "P1" : "P2";
        item.reference = maybe() ? "R1" : "R2";
        d.items.push_back(item);
    }
    return d;
}

static void Compare(const TBasisClass& demo, int number, const TChoices& d)
{
    const TJournal journal(demo, Case(d));
    // Starts with what is expected and takes off what the journal has. An account missing there
    // stays positive or negative as booked, and one that the book does not know appears with the
    // opposite sign.
    std::map<QString, long double> left = TBook(d).sums;
    for (const Enteg_rec& line : journal.ledger.written) {
        const bool customer = line.Kod == journal.document.Ust.Cari.M_KOD;
        // The book counts as in a sale, so credit adds there and debit adds in a purchase. The
        // sign comes from the side of the line alone, hence the absolute amount.
        left[customer ? QString(line.Kod) : line.Kod + ' ' + line.proje_kodu + line.MuhRefKod] -=
            (IsCredit(line) != d.purchase ? 1 : -1) * std::fabs(line.Tutar);
    }
    QStringList wrong;
    for (const auto& [account, amount] : left)
        if (std::fabs(amount) > 2 * std::pow(10, -d.decimals) * double(d.items.size() + 2))  // rounding
            wrong += QString("%1 %2").arg(account).arg(double(amount), 0, 'f', 2);
    // A document that was refused or does not add up fails even if no account differs; the list
    // after "missing" is then empty.
    if (journal.posted && journal.AddsUp() && wrong.isEmpty())
        return;
    failures++;
    std::printf("document %d, %s%s%s: missing %s\n", number, d.purchase ? "purchase" : "sale",
        (const char*[]){"", ", returned", ", receipt returned", ", price difference"}[d.returned],
        journal.posted ? "" : ", refused", qPrintable(wrong.join(", ")));
    // A form that is not set has character code 0 and is printed as a dash.
    std::printf("    VAT accounts %d, withheld %d, form %c, by line %d, apart %d, freight %.2f, code %s\n", d.vat,
        d.withheld, d.form.toLatin1() + !d.form.toLatin1() * '-', d.byLine, d.apart, d.freight, qPrintable(d.code));
    for (const TItem& i : d.items)
        std::printf("    %g x %.2f, VAT %g, discounts %g %g, group %d, code %s, project %s\n", i.quantity, i.price,
            i.vat, i.discount, i.second, i.group, qPrintable(i.code), qPrintable(i.project));
    for (const Enteg_rec& line : journal.ledger.written)
        std::printf("    %s %s %s %.2f\n", qPrintable(line.Kod), qPrintable(line.proje_kodu),
            IsCredit(line) ? "A" : "B", std::fabs(line.Tutar));
    for (const THataKayit& message : journal.errors.Mesajlar())
        if (message.HataTip != THataTip::htBilgi)
            std::printf("    %s\n", qPrintable(message.Aciklama));
}

int main()
{
    const db::TestDatabase database;
    const auto demo = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(demo.get());
    TXQuery q;
    // Numbers go up to 90 to take in the letters of the withholding codes, of which N, 78, is the
    // highest. Accounts already there are kept.
    q.Execute("insert into tblmuplan (hesap_kodu, agm) select format('%s-%s-%s', g, lpad(s::text,2,'0'), "
              "lpad(n::text,3,'0')), 'M'"
              " from unnest(array[136,137,138,360,361,391,392,393,394,398,600,611,612,613,760,900]) g, "
              "generate_series(0,3) s, generate_series(0,90) n on conflict do nothing");
    // Leaves only stock groups 1 and 2, with goods on number 1 or 2 of each side and the details
    // 900-01-001 to 900-02-008.
    q.Execute("delete from tblstmuhdetay");
    q.Execute("insert into tblstmuhdetay select 0, d, '600-00-00'||d, '600-03-00'||d, '600-02-00'||d, '600-01-00'||d, "
              "a||1, a||2, a||3, a||4, a||5, a||6, a||7, a||8"
              " from generate_series(1,2) d, lateral (select '900-0'||d||'-00' a) accounts");
    // The last three digits are the character code of the letter, which the book gets from
    // unicode().
    q.Execute(
        "insert into tbltevkifatkod (ozelkod, satis_hesap_kodu, alis_hesap_kodu, pay, payda, isletme_kodu, sube_kodu)"
        " select code, '136-02-0'||ascii(code), '136-00-0'||ascii(code), part, 10, -1, -1 from (values ('A',5), "
        "('B',9), ('N',2)) codes (code, part)");
    // Rates of 20 and 10 % only, which is why the book leaves out 1 %. The row -1 serves documents
    // without a code and code B.
    q.Execute("insert into tbltevkifatkdvkod (sube_kodu, modulno, tevkod, kdvoran, satis_hesap_kodu, alis_hesap_kodu)"
              " select 0, 1, code, rate, side, format('%s-%s-0%s', case code when 'A' then 138 else 137 end, case side "
              "when 'G' then '00' else '02' end, rate)"
              " from unnest(array['-1','A']) code, unnest(array[20,10]) rate, unnest(array['C','G']) side");
    q.Execute("update tblmuplan set hs_blkz='R' where hesap_kodu like '391-%'");
    q.Execute("insert into tbltecilterkin select 0, rate, kind, side, case kind when '1' then '392-00-0' else "
              "'392-01-0' end||lpad(rate::text,2,'0')"
              " from unnest(array[20,10,1]) rate, unnest(array['1','4']) kind, unnest(array['S','A']) side");
    q.Execute("insert into tbliskontip (iskontotip, muhasebekodu) values (1, '612-00-001') on conflict (iskontotip) do "
              "update set muhasebekodu=excluded.muhasebekodu");
    q.Execute("delete from tblfatuisk");
    // The blank code has the usual group 611 and A has 613, with one account for each kind on
    // sides 0 and 2.
    for (const auto& [code, group] : {std::pair("' '", "611"), {"'A'", "613"}})
        q.Execute(QString("insert into tblfatuisk select 0, %1, a||1, a||2, a||3, a||4, a||5, v||1, v||2, v||3, v||4, "
                          "v||5 from (select '%2-00-00' a, '%2-02-00' v) accounts")
                      .arg(code, group));
    // The four accounts of each side stand in the order of the rates 20, 10, 1 and 0.
    q.Execute("insert into tblozelkod2kdvhesap (sube_kodu, ozelkod2degeri, ind_kdv_1, ind_kdv_2, ind_kdv_3, ind_kdv_4, "
              "hesap_kdv_1, hesap_kdv_2, hesap_kdv_3, hesap_kdv_4, iade_ind_kdv_1, iade_ind_kdv_2,"
              " iade_ind_kdv_3, iade_ind_kdv_4, ode_kdv_1, ode_kdv_2, ode_kdv_3, ode_kdv_4) values (0, 'A', "
              "'394-00-020', '394-00-010', '394-00-001', '394-00-000', '394-02-020', '394-02-010', '394-02-001',"
              " '394-02-000', '394-01-020', '394-01-010', '394-01-001', '394-01-000', '394-03-020', '394-03-010', "
              "'394-03-001', '394-03-000')");
    q.Execute("update tblparam set gekapalishes='361-00-001', gekapalisiadehes='361-01-001', "
              "gekapsatishes='361-02-001', gekapsatisiadehes='361-03-001',"
              " gekapalisambalajhes='361-00-002', gekapalisiadeambalajhes='361-01-002', "
              "gekapsatisambalajhes='361-02-002', gekapsatisiadeambalajhes='361-03-002'");

    // A fixed seed, so that a failing document comes up again under its number.
    std::mt19937 random(7);
    for (int i = 0; i < 3000 && failures < 10; i++) {
        TChoices any = Any(random);
        // The last 500 documents are the same kind of mixture with no decimals or one, which
        // widens what Compare allows for rounding.
        if (i >= 2500)
            any.decimals = i % 2;
        Compare(*demo, i, any);
    }
    // The loop ends at ten failures, so the count fits into an exit status and cannot wrap round
    // to 0.
    return failures;
}
