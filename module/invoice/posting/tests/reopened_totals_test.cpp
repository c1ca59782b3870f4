// What was saved calculates the same when it is opened again, to the last kurus.
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/session/session.h"
#include "module/data/cards/customer.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/error_list.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/lines/line_list.h"
#include "module/invoice/params/param_record.h"
#include "platform/base/check.h"
#include "platform/database/test_database.h"
#include <random>

// Builds up to forty pseudo-random sales invoices, saves each and opens it again, to show that
// recalculating a stored document gives the totals it had before. RandomLine supplies the lines,
// ToplamOlustur adds them up, and Totals turns the amounts and the VAT per rate into one string,
// so that two documents are compared as text with two decimals. The draws share one generator with
// a fixed seed: a draw that is added or moved changes the documents after it.
static QString Totals(const TGnlFat& document)
{
    const TUstBilgiler& ust = document.Ust;
    QStringList all;
    for (const double amount : {ust.BrutTutar, ust.Sat_IskT, ust.MFaz_IskT, ust.Gen_Isk[1].Tutar, ust.Gen_Isk[2].Tutar,
             ust.OTV, ust.KDV, ust.GenelToplam, ust.DovizTut})
        all += QString::number(amount, 'f', 2);
    for (const TKdvDetay& vat : ust.KDVDetay.items)
        if (vat.Oran != 0)
            all += QString("%1 %: %2").arg(vat.Oran).arg(vat.Tutar, 0, 'f', 2);
    return all.join(' ');
}

// upTo(n) includes n, so upTo(4) is zero once in five draws: that often a line has free goods
// drawn for it, or an amount instead of a percentage as its discount.
static TGnlKalem RandomLine(TGnlFat& document, std::mt19937& random, bool ownRates)
{
    const auto upTo = [&](int n) { return int(random() % unsigned(n + 1)); };
    TGnlKalem line;
    CHECK(document.KalemBulVeGetir("STK-00" + QString::number(1 + upTo(4)), 1, true, line, nullptr));
    line.STra_GCMIK = 1 + upTo(80) / 2.0;
    line.STra_BF = line.Yed_Bf = (1 + upTo(99999)) / 100.0;
    line.STra_MALFISK = upTo(4) ? 0 : upTo(3);
    line.Isk_Flag = upTo(4) ? itOran : itTutar;
    line.STra_SatIsk = line.Isk_Flag == itTutar ? RoundToDecimals(line.STra_BF / 10, 2)
        : upTo(2)                               ? 0
                                                : upTo(300) / 10.0;
    line.STra_SatIsk2 = upTo(3) ? 0 : upTo(20);
    line.DEPO_KODU = 1;
    line.KalemGenIskOran[1] = ownRates && upTo(1) ? 1 + upTo(100) / 10.0 : 0;
    if (!upTo(3)) {
        line.STra_DOVTIP = 1;
        // The added 0.01 keeps the foreign price above zero: 0.05 / 42 rounds to 0.00 and becomes
        // 0.01.
        line.STra_DOVFIAT = RoundToDecimals(line.STra_BF / 42, 2) + 0.01;
    }
    return line;
}

int main()
{
    const db::TestDatabase database;
    db::TestCase all(database);
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    std::mt19937 random(7);
    // Ends with the first document that differs, since failures is part of the condition.
    for (int n = 1; n <= 40 && !failures; n++) {
        const QString number = "B" + QString::number(n).rightJustified(14, '0');
        TXQuery stocks;
        THataForm errors;
        TGnlFat document(&errors, GetFatParam(afSFat), afSFat, false, &stocks);
        TUstBilgiler& ust = document.Ust;
        ust.FatIrs_No = ust.Gib_Fatirs_No = number;
        CHECK(CariBilgiGetir("120001", ust.Cari, stocks));
        ust.OdemeTarihi = ust.Tarih;
        ust.KDV_Dahilmi = random() % 2;
        ust.Gen_Isk[1].Oran = double(random() % 3 * (random() % 150)) / 10;
        ust.Gen_Isk[2].Oran = double(random() % 2 * (random() % 50)) / 10;
        // The limit is drawn anew on each pass. Zero always passes and 12 never does, so a
        // document gets 1 to 12 lines.
        for (unsigned i = 0; i <= random() % 12; i++) {
            TGnlKalem line = RandomLine(document, random, n % 2);
            document.FGnlKalemler.KalemEkleDuzelt(line, nullptr, true);
        }
        document.ToplamOlustur();
        // Taken before posting, so a change made by HesaplaraIsle cannot slip into the expected
        // text.
        const QString saved = Totals(document);
        TFaturaDocNumber numbers(&errors);
        // The comma expression prints the message and yields false, so the CHECK still fails.
        CHECK(document.HesaplaraIsle(&numbers) || (std::printf("%s\n", qPrintable(errors.HataMesajiGetir())), false));

        TGnlFat reopened(&errors, GetFatParam(afSFat), afSFat, false, &stocks);
        CHECK(reopened.BulVeGetir(afSFat, number, "", true, false, false) && reopened.KalemleriGetir(false));
        // The same object is calculated three times, with first set in between, so that a total
        // that drifts from one pass to the next is noticed.
        for (const bool first : {false, true, false}) {
            reopened.ToplamOlustur({.first = first});
            if (Totals(reopened) != saved)
                std::printf("document %d, VAT %s\n    %s\n    %s\n", n, ust.KDV_Dahilmi ? "included" : "on top",
                    qPrintable(saved), qPrintable(Totals(reopened))),
                    failures++;
        }
    }
    return failures;
}
