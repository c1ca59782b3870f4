// Two companies that their users have made trade by e-invoices. Whatever is sold, in boxes or pieces, with discounts,
// free goods, in dollars or partly withheld: the buyer's stock, debt, VAT, instalments, project and cost centre are
// those that the calculation at the top gives, which shares nothing with the program. A number as the first argument
// begins another row of random invoices.
#include "module/core/settings/param_rows.h"
#include "module/core/settings/special_params.h"
#include "module/core/sql/literals.h"
#include "module/edoc/engine/exchange/efatura_manager.h"
#include "module/edoc/engine/exchange/stored_envelopes.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/lines/temporary_stock.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include "suite/companies/new_company.h"
#include <QTemporaryDir>
#include <cmath>
#include <random>

// ---- What was agreed, and what it comes to

struct TSold {
    int goods = 0;                                 // of kGoods
    bool boxed = false;                            // quantity and price are for boxes
    double quantity = 0, price = 0, discount = 0;  // percent
    int free = 0;                                  // pieces
};
struct TDeal {
    std::vector<TSold> lines;
    double discount = 0;    // on the whole, in percent
    double rate = 0;        // lira for a dollar; 0: in lira
    bool withheld = false;  // nine tenths of the VAT
};

constexpr struct {
    const char* code;
    int vat, inBox;
} kGoods[] = {{"LAMBA", 20, 12}, {"YAG", 10, 6}, {"UN", 1, 25}};

struct TWorth {
    double total = 0, vat = 0;  // in the currency of the deal
    std::map<QString, double> pieces;
};

static TWorth WorthOf(const TDeal& deal)
{
    TWorth worth;
    long double net = 0, vat = 0;
    for (const TSold& line : deal.lines) {
        const auto& goods = kGoods[line.goods];
        const long double amount = std::round(line.quantity * (long double)line.price * 100) / 100
            * (1 - line.discount / 100.0L) * (1 - deal.discount / 100.0L);
        net += amount;
        vat += amount * goods.vat / 100;
        worth.pieces[goods.code] += line.quantity * (line.boxed ? goods.inBox : 1) + line.free;
    }
    worth.vat = double(vat);
    worth.total = double(net + vat * (deal.withheld ? 0.1L : 1));
    return worth;
}

// ---- The two companies

static TNewCompany Company(const char* name, const char* taxNumber, const char* series)
{
    return {.ShortName = name,
        .Title = QString(name) + " Ticaret A.Ş.",
        .TaxNumber = taxNumber,
        .TaxOffice = "Kadıköy",
        .Address = "Çarşı Caddesi No: 1",
        .District = "Kadıköy",
        .City = "İstanbul",
        .Email = QString("bilgi@%1.example").arg(QString(name).toLower()),
        .EDocumentSeries = series,
        .User = "demo",
        .Password = "demodemo"};
}

static void Enter(const char* statements)
{
    for (const QString& statement : QString(statements).split(';', Qt::SkipEmptyParts))
        edoc::Run(statement);
    RefreshFatParams(), ForgetParamQueries(), NeededSession().ParamDoldur();
}

// As they are typed into the cards of stocks (4/16) and customers (5/2), and ticked among the parameters.
static const char* const kBoth = R"(
    insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, alis_kdv_kodu, olcu_br1, olcu_br2, pay_1, payda_1, depo_kodu,
        muh_detaykodu, fiat_birimi, sube_kodu, isletme_kodu) values
        ('LAMBA', 'Lamba', 20, 20, 'AD', 'KT', 1, 12, 1, 1, 1, 0, 1), ('YAG', 'Yağ', 10, 10, 'LT', 'KL', 1, 6, 1, 1, 1, 0, 1),
        ('UN', 'Un', 1, 1, 'KG', 'CU', 1, 25, 1, 1, 1, 0, 1);
    insert into tblstsabitek (stok_kodu, tur) values ('LAMBA', 'M'), ('YAG', 'M'), ('UN', 'M');
    insert into tblefatolcubirim (korvanunitcode, unitcode) values ('CU', 'SA') on conflict do nothing;
    update tblsfatuprm set farkli_birimden_giri = 'E';
    update tblafatuprm set farkli_birimden_giri = 'E';
    delete from korvan.doviz;
    insert into korvan.doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis) values (current_date, 1, 42, 42, 42, 42))";
static const char* const kSeller = R"(
    insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vergi_numarasi, vergi_dairesi, cari_adres, cari_ilce,
        cari_il, ulke_kodu, sube_kodu, isletme_kodu) values
        ('M1', 'ALAN Ticaret A.Ş.', 'A', '120-01-001', '6490219552', 'Kadıköy', 'Çarşı Caddesi No: 1', 'Kadıköy', 'İstanbul', 'TR', 0, 1);
    insert into tblcasabitek (cari_kod) values ('M1'))";
static const char* const kBuyer = R"(
    insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vergi_numarasi, vergi_dairesi, cari_adres, cari_ilce,
        cari_il, ulke_kodu, vade_gunu, sube_kodu, isletme_kodu) values
        ('S1', 'SATAN Ticaret A.Ş.', 'S', '320-01-001', '1234567890', 'Kadıköy', 'Çarşı Caddesi No: 1', 'Kadıköy', 'İstanbul',
        'TR', 45, 0, 1);
    insert into tblcasabitek (cari_kod) values ('S1');
    insert into tblcaodemas (odekod, aciklama) values ('UCTAKSIT', 'Üç taksit');
    insert into tblcaodetra (odekod, sirano, vadetipi, gun, oran) values ('UCTAKSIT', 1, 1, 0, 25), ('UCTAKSIT', 2, 1, 30, 37.5),
        ('UCTAKSIT', 3, 1, 30, 37.5))";

// What the buyer has agreed with his supplier: a company with projects has no instalments.
constexpr struct {
    const char *settings, *due, *codes;  // of the ledger's rows
} kTerms[] = {
    {"update tblafatuprm set caride_bolunsun = 'E'; update tblcasabitek set odekod = 'UCTAKSIT'", "0 30 60", "0"},
    {R"(update tblafatuprm set caride_bolunsun = 'H', c_yedek11 = 'E', refkod = 'R0'; update tblcasabitek set odekod = null;
        update tblparam set yedek11 = 'E'; insert into tblproje (proje_kodu, proje_aciklama, tur) values ('PR1', 'Depo', 'M');
        update tblmuhaprm set ref = 'E', cref1 = 'G'; update tblmuplan set hs_blkz = 'G' where hesap_kodu = '153-01-001';
        insert into tblmuharef (grup_kod) values ('R0'), ('R1');
        insert into tblrefproje (cari_kod, proje_kodu, referans_kodu) values ('S1', 'PR1', 'R1'))",
        "45", "0 PR1 R1"},
};

struct TTraders {
    const db::TestDatabase database{db::Companies::Demo};
    std::unique_ptr<TBasisClass> seller, buyer;
    const QTemporaryDir authority;

    TTraders()
    {
        const auto open = [&](const char* name, const char* taxNumber, const char* series, const char* own) {
            CreateCompany(Company(name, taxNumber, series), database.login());
            auto session = LogIn({.user = "DEMO", .password = "demodemo", .company = name}, database.login());
            const SessionScope inForce(session.get());
            WriteSetting("EFATURA", "TASIMAKLASORU", authority.path());
            Enter(kBoth);
            Enter(own);
            OpenEDocTransport();  // the first company has used it before there was another one
            return session;
        };
        seller = open("SATAN", "1234567890", "SA", kSeller);
        buyer = open("ALAN", "6490219552", "AL", kBuyer);
    }
};

// ---- A deal from the one books into the other

static QString Sell(const TDeal& deal, int n)
{
    const QString number = QString("SAF%1").arg(n, 12, 10, QChar('0'));
    TSampleDocument sale;
    sale.Head(qPrintable(number), "M1");
    TUstBilgiler& header = sale.fat.Ust;
    header.Gib_Fatirs_No = "SAF" + header.Tarih.toString("yyyy") + number.right(9);
    header.KDV_Dahilmi = false;
    header.Gen_Isk[1].Oran = deal.discount;
    header.DovizTip = deal.rate > 0;
    for (const TSold& sold : deal.lines) {
        const auto& goods = kGoods[sold.goods];
        const double pieces = sold.boxed ? goods.inBox : 1, rate = deal.rate > 0 ? deal.rate : 1;
        sale.Line(goods.code, sold.quantity * pieces, sold.price * rate / pieces, sold.discount);
        TGnlKalem& line = *sale.fat.FGnlKalemler.SonKalem();
        line.Olcubr = sold.boxed ? 2 : 1;
        line.STra_MALFISK = sold.free;
        line.STra_DOVTIP = deal.rate > 0;
        line.STra_DOVFIAT = deal.rate > 0 ? sold.price / pieces : 0;
    }
    if (deal.withheld) {  // as the totals page does
        header.Kod2 = 'T';
        sale.fat.ToplamOlustur();
        sale.fat.Withholding.TevkifatOlustur(false);
    }
    CHECK(sale.Save() || sale.Tell());
    TEfaturaManager drafts;
    drafts.DovizliDegerBasilsin = deal.rate > 0;
    drafts.FaturaToEfatura(number);
    return number;
}

static bool Near(double a, double b, double most) { return std::abs(a - b) < most + 1e-9; }

static void Book(const TDeal& deal, const QString& number, const auto& terms)
{
    const CachedRows received = edoc::Read("select inckeyno, zarfid, xmlveri from tblefatura where gib_fatirs_no like "
                                           "'SAF%' and right(gib_fatirs_no, 9) = $1",
        {number.right(9)});
    TEfaturaManager manager;
    manager.Unattended = true;
    const auto made = manager.EfaturaToFatura(received.Text("zarfid"), received.Integer("inckeyno"));
    const QString found = made ? QString(made->Ust.FatIrs_No) : manager.GetHataForm().HataMesajiGetir();
    QStringList wrong;
    const auto check = [&](bool right, const QString& what) {
        if (!right)
            wrong += what;
    };
    check(made && manager.Missing.isEmpty(), found + ' ' + manager.Missing);
    if (made) {
        const TWorth worth = WorthOf(deal);
        const UblNode sent = UblNode::FromXml(received.Text("xmlveri").toUtf8());
        const double payable = sent.number("LegalMonetaryTotal/PayableAmount"),
                     kurus = 0.01 * double(deal.lines.size() + 1), rate = deal.rate > 0 ? deal.rate : 1;
        check(Near(payable, worth.total, kurus), QString("asks for %1, worth %2").arg(payable).arg(worth.total));
        const TUstBilgiler& u = made->Ust;
        check((deal.rate > 0 ? u.DovizTut : u.GenelToplam) == payable, QString("total %1").arg(u.GenelToplam));
        const auto inLedger = [&](const char* accounts) {
            return Value(
                Sql("select coalesce(sum(case ba when '1' then tutar else -tutar end), 0)::float::text from muhfis "
                    "where entegrefkey like %1 and hes_kod like %2",
                    '%' + found + '%', accounts))
                .toDouble();
        };
        check(Near(inLedger("191%"), worth.vat * rate, kurus * rate),
            QString("VAT %1, worth %2").arg(inLedger("191%")).arg(worth.vat));
        check(Near(-inLedger("360%"), deal.withheld ? worth.vat * 0.9 * rate : 0, kurus * rate),
            QString("withheld %1").arg(-inLedger("360%")));
        for (const auto& [stock, pieces] : worth.pieces) {
            const double came =
                Value(Sql("select sum(sthar_gcmik) from tblsthar where fisno=%1 and stok_kodu=%2", found, stock))
                    .toDouble();
            check(Near(came, pieces, 1e-6), QString("%1 of %2, not %3").arg(came).arg(stock).arg(pieces));
        }
        const auto books = [&](const char* what, const QString& sql, const QString& expected) {
            if (const QString value = Value(sql); value != expected)
                wrong += QString("%1: %2, not %3").arg(what, value, expected);
        };
        books("debt", Sql("select sum(alacak)::float::text from tblcahar where belge_no=%1", found),
            QString::number(u.GenelToplam, 'g', 15));
        books("due",
            Sql("select string_agg((vade_tarihi::date - current_date)::text, ' ' order by vade_tarihi) from tblcahar "
                "where belge_no=%1",
                found),
            terms.due);
        books("ledger",
            Sql("select concat_ws(' ', sum(case ba when '1' then tutar else -tutar end)::float, min(nullif(proje_kodu, "
                "'')), max(nullif(ref_kod, ''))) from muhfis where entegrefkey like %1",
                "%" + found + "%"),
            terms.codes);
    }
    if (wrong.isEmpty())
        return;
    failures++;
    std::printf("%s:\n", qPrintable(number));
    for (const TSold& line : deal.lines)
        std::printf("    %g %s%s at %g, %g %%, %d free\n", line.quantity, line.boxed ? "boxes of " : "",
            kGoods[line.goods].code, line.price, line.discount, line.free);
    std::printf("    %g %% off all, rate %g%s: %s\n", deal.discount, deal.rate, deal.withheld ? ", withheld" : "",
        qPrintable(wrong.join("; ")));
}

// ---- Goods of several sizes

// Two pairs of 42 and three of 43. The buyer, who keeps no shoes, has other goods under the code 42.
static QString SellShoes(const char* number, TAltFat kind, const char* customer = "M1")
{
    TSampleDocument sale(kind);
    sale.Head(number, customer);
    sale.fat.Ust.EBelgeKont = kind == afSIrs;
    for (const auto& [size, pairs] : {std::pair{"AYK-42", 2}, {"AYK-43", 3}}) {
        sale.Line("AYAKKABI", pairs, 1000);
        sale.fat.FGnlKalemler.SonKalem()->Yapkod = size;
    }
    sale.Line("LAMBA", 1, 100);
    CHECK(sale.Save() || sale.Tell());
    TEfaturaManager drafts;
    drafts.AltFat = kind;
    drafts.Irsaliye = kind == afSIrs;
    drafts.IsEArsiv = sale.fat.Ust.Cari.Kod != "M1";  // a private person
    if (drafts.Irsaliye)
        drafts.EirsEkBilgiler = TEIrsEkBilgiler{.LICENSEPLATEID = "34ABC12",
            .DPERSON1FIRSTNAME = "Ali",
            .DPERSON1FAMILYNAME = "Can",
            .DPERSON1NID = "10000000146",
            .SEVKTAR = QDateTime::currentDateTime().addDays(1)};
    const UblNode sent = UblNode::FromXml(drafts.FaturaToEfatura(number));
    QStringList told;
    for (const UblNode& line : sent.all(drafts.Irsaliye ? "DespatchLine" : "InvoiceLine"))
        told += line.text("Item/Name") + '/' + line.text("Item/Description");
    CHECK_SAME(told.join(' '), "Ayakkabı/Özellik: 42 Ayakkabı/Özellik: 43 Lamba/");
    if (!drafts.IsEArsiv) {
        TEnvelopeManager envelopes;
        envelopes.Irsaliye = drafts.Irsaliye;
        envelopes.PrepareEnvelopes({number});
        envelopes.SendDocumentToplu();
        CHECK_SAME(envelopes.Errors.join(' '), "");
    }
    return sent.text("UUID");
}

static void SizesAreTold(const TTraders& traders)
{
    QString invoice;
    {
        const SessionScope selling(traders.seller.get());
        Enter(R"(update tblstokparam set esnekyap = 'E';
            insert into tblstsabit (stok_kodu, stok_adi, kdv_orani, olcu_br1, depo_kodu, muh_detaykodu, fiat_birimi, yapilandir,
                sube_kodu, isletme_kodu) values ('AYAKKABI', 'Ayakkabı', 10, 'AD', 1, 1, 1, 'E', 0, 1);
            insert into tblstsabitek (stok_kodu, tur) values ('AYAKKABI', 'M');
            insert into tblesnyapmas (yapkod, yapacik, gen_acik, yplndrstokkod) values ('AYK-42', '42', '42', 'AYAKKABI'),
                ('AYK-43', '43', '43', 'AYAKKABI');
            insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, cari_adres, cari_ilce, cari_il, ulke_kodu, sube_kodu,
                isletme_kodu) values ('M2', 'Ayşe Can', 'A', '120-01-001', 'Park Sokak 2', 'Konak', 'İzmir', 'TR', 0, 1);
            insert into tblcasabitek (cari_kod, tckimlikno) values ('M2', '10000000146'))");
        invoice = SellShoes("SAF000000000901", afSFat);
        SellShoes("SAI000000000901", afSIrs);
        SellShoes("SAA000000000901", afSFat, "M2");
    }
    const SessionScope buying(traders.buyer.get());
    Enter("insert into tblstsabit (stok_kodu, stok_adi, sube_kodu, isletme_kodu) values ('42', 'Domates', 0, 1);"
          "insert into tblstsabitek (stok_kodu, tur) values ('42', 'M')");
    CHECK(RunEDocumentDataTransfer().Problems.isEmpty());
    const CachedRows received = edoc::Read("select inckeyno, zarfid from tblefatura where uuid = $1", {invoice});
    TEfaturaManager manager;
    manager.Unattended = true;
    const auto made = manager.EfaturaToFatura(received.Text("zarfid"), received.Integer("inckeyno"));
    CHECK(made && made->FGnlKalemler.KalemAdedi() == 3);
    for (int i = 0; made && i < 2; i++)  // the buyer says what they are
        CHECK_SAME(QString(made->FGnlKalemler.GetKalem(i)->STra_KOD), kTemporaryStock);

    Expect("who answers line by line", "select string_agg(stok_adi, '|' order by sira) from tbleirskalem",
        "Ayakkabı, Özellik: 42|Ayakkabı, Özellik: 43|Lamba");
}

int main(int count, char** arguments)
{
    std::mt19937 random(count > 1 ? unsigned(std::atoi(arguments[1])) : 1);
    const auto below = [&](int limit) { return int(random() % unsigned(limit)); };
    const TTraders traders;
    SizesAreTold(traders);
    std::map<QString, TDeal> deals;
    {
        const SessionScope selling(traders.seller.get());
        for (int n = 1; n <= 60; n++) {
            TDeal deal{
                .discount = below(3) ? 0 : below(200) / 10.0, .rate = below(4) ? 0.0 : 42.0, .withheld = below(5) == 0};
            for (int lines = 1 + below(5); lines > 0; lines--)
                deal.lines.push_back({.goods = below(3),
                    .boxed = below(2) == 0,
                    .quantity = double(1 + below(40)),
                    .price = (100 + below(99900)) / 100.0,
                    .discount = below(2) ? 0 : below(300) / 10.0,
                    .free = below(6) ? 0 : 1 + below(5)});
            deals[Sell(deal, n)] = deal;
        }
        TEnvelopeManager envelopes;
        QStringList numbers;
        for (const auto& [number, deal] : deals)
            numbers += number;
        envelopes.PrepareEnvelopes(numbers);
        envelopes.SendDocumentToplu();
        CHECK(envelopes.Errors.isEmpty());
        for (const QString& error : envelopes.Errors)
            std::printf("%s\n", qPrintable(error));
    }
    const SessionScope buying(traders.buyer.get());
    CHECK(RunEDocumentDataTransfer().Problems.isEmpty());
    auto deal = deals.begin();
    for (const auto& terms : kTerms) {
        Enter(terms.settings);
        for (size_t i = 0; i < deals.size() / std::size(kTerms); i++, ++deal)
            Book(deal->second, deal->first, terms);
    }
    return failures != 0;
}
