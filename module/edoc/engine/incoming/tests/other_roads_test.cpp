// Invoices that nobody has typed: made of orders or waybills, whole or in part, or copied. The e-invoice of each adds
// up and asks for what was saved, and its buyer books that. A first number begins another row of them, a second one
// says how many.
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/incoming/tests/received_samples.h"
#include "module/edoc/engine/tests/two_companies.h"
#include "module/edoc/engine/ubl/document_converter.h"
#include "module/edoc/rules/model/tests/judges.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/tests/conversion_roads.h"
#include <random>

namespace {
// Draws random traits for an invoice, saves its sources, has the program make the invoice from
// them, then compares the converted XML with the saved header. Run drives each round: Make calls
// SaveSource and takes one of six ways, the converter gives the XML, and Booked receives it in the
// partner company. The traits and the random generator are shared through TRoads, so Run must draw
// them before Make. Main has to set up both companies first, and its exit code tells whether
// anything failed.
const char* const kBuyer = "120100";

class TRoads {
public:
    explicit TRoads(const TTwoCompanies& both, unsigned seed) : companies(both), random(seed) {}
    void Run(int n);

private:
    // Gives 0 to limit - 1, so limit must be positive. Every call moves the one generator on: a
    // draw added or dropped anywhere changes all later invoices of the same seed.
    int Below(int limit) { return int(random() % unsigned(limit)); }
    void SaveSource(TAltFat kind, const QString& number);
    bool Make(const QString& number);
    QString Booked(const UblNode& sent, const QString& official);

    const TTwoCompanies& companies;
    std::mt19937 random;
    bool withVat = false, dollars = false, freight = false, withheld = false;
    double rate = 1;
    QString story;
};

// All sources of one invoice agree in what its header says.
void TRoads::SaveSource(TAltFat kind, const QString& number)
{
    const ProgramScope program(KindProgram(kind));
    TSampleDocument source(kind);
    TUstBilgiler& header = source.fat.Ust;
    source.Head(qPrintable(number), kBuyer);
    header.Siparis_Test = header.FiiliTarih = header.DovBazTar = header.Tarih;
    header.KDV_Dahilmi = withVat;
    header.DovizTip = dollars;
    header.Tipi = kind == afSSip ? ftYurtici : ftAcik;
    static constexpr const char* kStocks[] = {"STK-001", "STK-002", "STK-003"};
    for (int lines = 1 + Below(4); lines > 0; lines--) {
        // Half the quantities are whole, 1 to 40, the others run from 1.00 to 50.99; prices run
        // from 1.00 to 1000.98.
        source.Line(kStocks[Below(3)], Below(2) ? 1 + Below(40) : (100 + Below(5000)) / 100.0,
            (100 + Below(99999)) / 100.0, Below(2) * Below(400) / 10.0);
        TGnlKalem& line = *source.fat.FGnlKalemler.SonKalem();
        line.STra_SatIsk2 = Below(4) ? 0 : 5;
        line.STra_MALFISK = Below(6) ? 0 : 1 + Below(3);
        line.STra_testar = header.Tarih;
        // The line is already in the list, so its count numbers the lines from 1.
        line.STra_SIPKONT = line.Stra_IrsKont = source.fat.FGnlKalemler.KalemAdedi();
        if (dollars) {
            // STra_DOVFIAT must take the drawn price before STra_BF is multiplied. With a price of
            // 10 and a rate of 32.5, it keeps 10 while STra_BF and Yed_Bf become 325.
            line.STra_DOVTIP = 1;
            line.STra_DOVFIAT = line.STra_BF;
            line.STra_BF = line.Yed_Bf = line.STra_BF * rate;
        }
    }
    header.Fat_AltM[1] = freight ? (100 + Below(50000)) / 100.0 : 0;
    if (withheld) {
        // The code has to match the ozelkod of the row that main inserts into tbltevkifatkod.
        header.Kod2 = 'T';
        source.fat.ToplamOlustur();
        source.fat.Withholding.TevkifatOlustur(false);
    }
    CHECK(source.Save() || source.Tell());
}

bool TRoads::Make(const QString& number)
{
    // The order must be that of the rows in kRoads, as one drawn number serves as index there and
    // as case in the switch; Roads is their count.
    enum { OrderPage, BulkOrders, WaybillPage, WholeWaybill, BulkWaybills, Copy, Roads };
    static constexpr struct {
        const char* name;
        TAltFat from;
        bool many;
    } kRoads[Roads] = {{"order page", afSSip, true}, {"bulk orders", afSSip, true}, {"waybill page", afSIrs, true},
        {"whole waybill", afSIrs, false}, {"bulk waybills", afSIrs, true}, {"copy", afSFat, false}};
    const int chosen = Below(Roads);
    const auto& road = kRoads[chosen];
    TTaking wanted{.number = number, .customer = kBuyer};
    for (int left = road.many ? 1 + Below(2) : 1; left > 0; left--) {
        // Two sources end in 902 and 901, saved in that order. Each round uses these numbers
        // again.
        wanted.sources += QString("DMF00000000090%1").arg(left);
        SaveSource(road.from, wanted.sources.back());
    }
    const bool parts = (chosen == OrderPage || chosen == WaybillPage) && Below(2);
    if (parts)
        wanted.typed = [this](const TGnlKalem&, double pieces, double free) {
            // More than one piece becomes a whole number from 1 up to the whole part: 2.75 gives 1
            // or 2. One piece or less is taken as it is. The free ones are kept or dropped by a
            // separate draw.
            return std::pair(pieces > 1 ? 1 + Below(int(pieces)) : pieces, Below(2) ? free : 0);
        };
    // Set before the invoice is made, so that a failure on the way can still be told with its
    // story.
    story = QString("%1 of %2").arg(road.name).arg(wanted.sources.size());
    for (const auto& [is, what] : {std::pair(parts, ", in part"), {withVat, ", with VAT"}, {dollars, ", in dollars"},
             {freight, ", freight"}, {withheld, ", withheld"}})
        story += is ? what : "";

    switch (chosen) {
    case OrderPage:
    case WaybillPage: return OnOrderPage(road.from, afSFat, wanted);
    case BulkOrders: {
        TSampleRun run(afSFat, qPrintable(number));
        run.options.MergeOrders = run.filter.OnlyEDocCustomers = true;
        // The run counts as successful when its returned text holds a '>'.
        return run.All().contains('>');
    }
    // The colons are needed, because the enumerator of the same name hides the function here.
    case WholeWaybill: return ::WholeWaybill(wanted);
    case BulkWaybills: {
        TSampleInvoicing run(afSFat);
        run.options.FatNo = number;
        run.options.IrsBir = run.options.EFatCari = true;
        run.options.Tevkifat = tctCalcWithOrderValue;
        return run.All() > 0;
    }
    default: {
        TSampleDocument source;
        TDocumentCopy copy{.number = number};
        return (source.Load(qPrintable(wanted.sources[0])) && CopyDocument(source.fat, copy) && Confirm(afSFat, number))
            || source.Tell();
    }
    }
}

// An empty result means that the invoice was booked, nothing was missing and the total equals the
// asked amount exactly, with no tolerance. Otherwise it holds the text to report.
QString TRoads::Booked(const UblNode& sent, const QString& official)
{
    // Declared before the manager, which keeps its address, and so destroyed after it.
    THataForm errors;
    TEfaturaManager manager;
    manager.HataForm = &errors;
    manager.Unattended = true;
    const TSampleReceived received = Receive(sent, official);
    const auto made = manager.EfaturaToFatura(received.envelope, received.key);
    if (!made)
        return errors.HataMesajiGetir();
    const bool inLira = sent.text("DocumentCurrencyCode") == "TRY";
    const double total = inLira ? made->Ust.GenelToplam : made->Ust.DovizTut,
                 asked = sent.number("LegalMonetaryTotal/PayableAmount");
    return manager.Missing.isEmpty() && total == asked
        ? QString()
        : QString("booked %1 of %2: %3").arg(total).arg(asked).arg(manager.Missing);
}

void TRoads::Run(int n)
{
    withVat = Below(3) == 0, dollars = Below(4) == 0, freight = Below(4) == 0;
    // A dollar invoice is never withheld, and then no number is drawn for it either.
    withheld = !dollars && Below(4) == 0;
    // The rate lies between 30 and 44.9999, and is 1 for lira.
    rate = dollars ? 30 + Below(150000) / 10000.0 : 1;
    const QString number = QString("DMF%1").arg(n, 12, 10, QChar('0'));
    QStringList wrong;
    TSampleDocument saved;
    if (!Make(number) || !saved.Load(qPrintable(number)))
        wrong += "was not made";
    else {
        TDocumentConverter converter;
        converter.DovizliDegerBasilsin = dollars && Below(2);
        const QByteArray xml = converter.Convert(number, [](TBuiltDocument& built) { return built.Document.toXml(); });
        const UblNode sent = UblNode::FromXml(xml);
        const TUstBilgiler& header = saved.fat.Ust;
        std::map<QString, double> departures;  // no line tells of the freight
        // Freight is in the totals but in no line, so the sums may differ by it: an amount of 100
        // allows 100, 100 and 20. The 0.2 goes with the nakliye_kdv_orani of 20 set in main.
        if (const double amount = freight ? sent.all("AllowanceCharge").back().number("Amount") : 0)
            departures = {{"sum of lines", amount}, {"VAT base of the lines at 20", amount},
                {"VAT of the lines at 20", amount * 0.2}};
        wrong += SumFindings(xml,
            {.payable = converter.DovizliDegerBasilsin ? RoundToDecimals(header.DovizTut, 2) : header.GenelToplam,
                .departures = departures});
        if (!freight)  // which waits for the buyer
            wrong += companies.InPartner([&] { return Booked(sent, header.Gib_Fatirs_No); });
        // Booked answers success with an empty string, which would otherwise count as a finding.
        wrong.removeAll(QString());
    }
    if (!wrong.isEmpty())
        std::printf("%d, %s: %s\n", n, qPrintable(story), qPrintable(wrong.join("; "))), failures++;
    // Runs after a failed round too, since the next one saves its sources under the same numbers.
    ForgetDocuments();
}
}

int main(int count, char** arguments)
{
    const TTwoCompanies companies;
    const ProgramScope program(1, 1);
    // Questions get a yes and other messages an OK, so no round waits for somebody to answer.
    const TPreparedAnswers answers(
        {.Question = [](const QString&, int kind) { return IsQuestion(kind) ? int(mrYes) : int(mrOk); }});
    Database().run("insert into tbltevkifatkod (ozelkod, sube_kodu, isletme_kodu, satis_hesap_kodu, pay, payda,"
                   " i_yedek3) values ('T', -1, -1, '136-01-001', 9, 10, 606)");
    Database().run("update tblsfatuprm set irssaklansin = 'E', nakliye_kdv_orani = 20, fat_altm1_varmi = 'E',"
                   " fat_altm1_tanim = 'Nakliye', fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT'");
    RefreshFatParams();
    // The partner books these invoices as purchases, so its own parameters need the withholding
    // field as well.
    companies.InPartner([] {
        Database().run("update tblafatuprm set fat_altm2_varmi = 'E', fat_altm2_tanim = 'TEVKİFAT'");
        RefreshFatParams();
    });
    NameAccounts(*companies.demo);
    // Without arguments the seed is 1 and 50 invoices are made.
    TRoads roads(companies, count > 1 ? unsigned(std::atoi(arguments[1])) : 1);
    for (int n = 1; n <= (count > 2 ? std::atoi(arguments[2]) : 50); n++)
        roads.Run(n);
    return failures != 0;
}
