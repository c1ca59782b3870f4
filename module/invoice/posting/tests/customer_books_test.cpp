// Whatever is typed, corrected, renumbered and cancelled: customers owe what their documents say, in both currencies,
// on their accounts as in the ledger; due dates add up to the document; the cash has what was paid.
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "platform/database/test_database.h"
#include <random>

static std::mt19937 chance;
static int One(int of) { return int(chance() % unsigned(of)); }
static double Rounded(long double amount) { return RoundToDecimals(amount, 2); }

namespace {
// its ways, which stay for a while
struct Company {
    bool projects = false, cards = false, closedOnAccount = false, keeps = false, atOnce = false;
};

enum class Due { None, Amounts, Weights, ByLine };
struct Terms {  // of a document, as somebody types them
    TAltFat kind;
    QString customer;
    TFatTip type = ftAcik;
    Due due = Due::None;
    double collected = 0;  // of an open invoice, its part
    bool waybill = false, registered = false, cards = false, onAccount = false, vatApart = false, trial = false,
         dollars = false, withheld = false;
};
}
static Company company;

static Terms AnyTerms(TAltFat kind, const QString& customer)
{
    Terms t{kind, customer};
    t.type = (TFatTip[]){ftAcik, ftAcik, ftAcik, ftKapali, ftIade, ftMuhtelIf, ftIhracat}[One(7)];
    t.due = Due(One(4));
    if ((company.projects && t.due != Due::ByLine) || company.keeps)
        t.due = Due::None;
    t.waybill = kind == afSIrs || kind == afAIrs;
    if (t.waybill && t.type != ftIade)
        t.type = ftAcik;
    t.registered = t.type == ftIhracat && One(2);
    t.cards = company.cards && (t.type == ftKapali || t.type == ftMuhtelIf || (t.type == ftIade && kind == afAFat));
    if (kind == afSFat && t.type == ftAcik && One(5) == 0) {
        t.cards = true;
        t.collected = One(3) / 3.0 + 0.2;
    }
    t.onAccount = t.type == ftIade || t.collected || (t.type == ftKapali && company.closedOnAccount);
    t.vatApart = t.type == ftAcik && !company.keeps && !t.collected && One(4) == 0;
    t.trial = One(12) == 0;
    t.dollars = customer < "M00003" || (!t.cards && One(3) == 0);  // the first two keep their accounts in dollars
    t.withheld = t.type == ftAcik && !t.waybill && One(5) == 0;
    return t;
}

// The parameters of the company, and what the document has of them.
static void TakeParameters(TGnlFat& fat, const Terms& t)
{
    PARAM& prm = fat.Prm;
    const auto set = [](bool on) { return QChar(on ? 'E' : 'H'); };
    prm.CariEditSilme = set(company.keeps);  // movements that would be the same stay
    prm.KDV_AYRILSIN = set(!company.keeps);
    prm.KDV_OZEL_KODU = 'K';
    prm.KdvCkodMaske = "M00005";
    prm.Otv_Ayrilsin = set(company.cards);
    prm.IRS_CARI = 'E';
    prm.Yuvarlama = 2;
    prm.HIZLITAHSILAT = prm.MuhtelifHizliTahsilat = prm.HIZLIODEME = set(company.cards);
    prm.KAPALIFATURACARI = set(company.closedOnAccount);
    prm.CARIDE_BOLUNSUN = set(t.due != Due::None);
    prm.vade_gun = set(t.due == Due::ByLine);
    prm.TECTERKULLAN = true;
    prm.TecTerKdvKodu = prm.TecTerOTVKodu = "391-01-020";
    prm.BorcluKdvKodu = prm.BorcluOTVKodu = "391-01-010";
    prm.FAT_ALTM2_VARMI = set(t.withheld);
    prm.FAT_ALTM2_TANIM = t.withheld ? "TEVKİFAT" : "";
    prm.TevkifatOraniPay = 5;
    prm.TevkifatOraniPayda = 10;
    fat.DueDates.CarideBolunsun = t.due != Due::None;
}

static void Type(TGnlFat& fat, const Terms& t)
{
    TUstBilgiler& u = fat.Ust;
    u.Tipi = t.type;
    u.AcikFaturaTahsilat = t.collected != 0;
    u.Exporttype = t.registered ? ftIhrKayit : ftBosTip;
    u.Kod1 = t.vatApart ? QChar('K') : QChar();
    u.Kod2 = t.trial ? QChar('X') : QChar();
    u.Gen_Isk[1].Oran = One(3) ? 0 : One(100) / 10.0;
    u.Fat_AltM = {};
    u.Fat_AltM[1] = One(4) ? 0 : One(1000) / 10.0;
    u.Yuvarlama = One(4) ? 0 : (One(200) - 100) / 100.0;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        line->STra_ODEGUN = t.due == Due::ByLine ? 10 * One(3) : 0;
        line->STra_DOVTIP = t.dollars ? 1 : 0;
        line->STra_DOVFIAT = t.dollars ? RoundToDecimals(line->STra_BF / 42.38, 4) : 0;
        line->ProjeKodu = company.projects ? One(2) ? "P1" : "P2" : "";
    }
}

static double Payable(const TGnlFat& fat)
{
    return Rounded(
        fat.Ust.GenelToplam - (fat.Ust.Exporttype == ftIhrKayit ? (long double)fat.Ust.KDV + fat.Ust.OTV : 0));
}

// As the form does it: totals, then what is due when, then the payment.
static bool Save(TSampleDocument& d, const Terms& t)
{
    TakeParameters(d.fat, t);
    TUstBilgiler& u = d.fat.Ust;
    d.fat.ToplamOlustur();
    if (t.withheld) {
        d.fat.Withholding.TevkifatOlustur(false);
        d.fat.ToplamOlustur({.first = false});
    }
    u.Bolor = {}, u.Gunler = {};
    if (t.due == Due::Amounts || t.due == Due::Weights) {
        const int parts = 2 + One(3);
        double left = Payable(d.fat);
        for (int i = 1; i <= parts; i++) {
            u.Gunler[i] = 15 * i;
            u.Bolor[i] = t.due == Due::Weights ? One(4) + 1 : i == parts ? left : Rounded(Payable(d.fat) / (parts + 1));
            left = Rounded(left - u.Bolor[i]);
        }
    }
    TKartListe paid;
    if (t.cards) {
        const double all = Rounded(u.GenelToplam * (t.collected ? t.collected : 1)),
                     allDollars = Rounded(u.DovizTut * (t.collected ? t.collected : 1));
        const double card = Rounded(all * One(3) / 3), dollars = t.dollars ? Rounded(card / 42.38) : 0;
        const int currency = t.dollars;
        paid.Satirlar = {{.DovTip = currency,
            .DovTutar = t.dollars ? Rounded(allDollars - dollars) : 0,
            .Tutar = Rounded(all - card),
            .TahTipi = ttNakit}};
        if (card > 0)
            paid.Satirlar.push_back({.SozKodu = t.kind == afAFat && t.type != ftIade ? "FKART" : "POS",
                .TaksitSay = 3,
                .DovTip = currency,
                .DovTutar = dollars,
                .Tutar = card,
                .KrtSozMasIncKeyNo = 1,
                .KrtSozTraIncKeyNo = 2,
                .TahTipi = ttKrediKarti});
    }
    TFaturaDocNumber number(&d.errors);
    return d.fat.HesaplaraIsle(&number,
        {.collected = d.fat.Cards.KrediKartiVar() ? &paid : nullptr,
            .paid = d.fat.Cards.FirmaKrediKartiVar() ? &paid : nullptr});
}

// ---- What the tables say

static const char* const kDocument =
    "with m as (select c.m_kod account, coalesce(proje_kodu,'') project, borc-alacak amount, case when borc<alacak "
    "then -doviz_tutar else doviz_tutar end dollars from tblcahar join tblcasabit c using (cari_kod) where "
    "ent_ref_key=$1),"
    " l as (select heskod account, coalesce(proje_kodu,'') project, case when mgecdk like '%B' then -tutar else tutar "
    "end amount, case when (tutar>0)=(mgecdk like '%B') then -dovtut else dovtut end dollars from tblmuhagec"
    "  where entegrefkey=$1 and kayittipi in (1,2,4) union all"
    "  select hes_kod, coalesce(proje_kodu,''), case ba when '1' then tutar else -tutar end, case ba when '1' then "
    "doviztut else -doviztut end from tblmuhfis where entegrefkey=$1)"
    " select (select coalesce(sum(amount),0) from m), (select coalesce(sum(dollars),0) from m),"
    " (select coalesce(sum(case io when 'G' then tutar else -tutar end),0) from tblkasa where entegrefkey=$1 and "
    "gecerli='E'),"
    " (select coalesce(sum(tutar),0) from tblfatuvade where fatirsno=$2), (select coalesce(sum(f_yedek1),0) from "
    "tblfatuvade where fatirsno=$2),"
    " (select coalesce(sum(amount),0) from l where account='100-01-001'),"
    " (select count(*) from (select 1 from (select * from m union all select account,project,-amount,-dollars from l "
    "where account like '120-02%') x"
    "  group by grouping sets ((account),(account,project)) having abs(sum(amount))>0.05 or (grouping(project)=1 and "
    "(sum(amount)<>0 or sum(dollars)<>0))) y)";  // several dates round apart

struct Standing {
    double owed = 0, cash = 0;
};
static std::map<QString, Standing> standing;  // by document

static void Agrees(const char* step, const TGnlFat& fat, const Terms& t, bool gone = false)
{
    const TUstBilgiler& u = fat.Ust;
    const int side = t.kind == afSFat || t.kind == afSIrs ? 1 : -1;
    const double total = gone ? 0 : side * Payable(fat),
                 dollars = t.dollars && total != 0 ? Rounded(u.DovizTut * (long double)total / u.GenelToplam) : 0;
    const bool atOnce = t.type == ftKapali || t.type == ftMuhtelIf, onAccount = !atOnce || t.onAccount,
               split = t.due != Due::None && onAccount;
    long double paid = 0, paidDollars = 0, cash = 0;
    if (t.cards && !gone && !t.trial)
        for (const auto& list :
            {TahsilatKayitlariOku(fat.BelgeEntegrefkey()), OdemeKayitlariOku(fat.BelgeEntegrefkey())})
            for (const TTahsilatList& line : list) {
                paid += side * line.Tutar;
                paidDollars += side * line.DovTutar;
                cash += line.TahTipi == ttNakit ? side * line.Tutar : 0;
            }
    else if (atOnce && !t.cards) {
        paid = total;
        paidDollars = dollars;
        cash = t.trial ? 0 : total;  // a trial takes no money
    }
    const double owed = onAccount ? Rounded(total - paid) : 0;
    standing[u.FatIrs_No] = {owed, double(cash)};

    const auto found = Database().run(kDocument, {fat.BelgeEntegrefkey().toStdString(), u.FatIrs_No.toStdString()});
    const struct {
        const char* what;
        double expected;
    } checks[] = {{"owed", owed}, {"owed in dollars", onAccount ? Rounded(dollars - paidDollars) : 0},
        {"cash", double(cash)}, {"due", split ? std::fabs(total) : 0},
        {"due in dollars", split ? std::fabs(dollars) : 0}, {"cash in the ledger", double(cash)},
        {"accounts that differ from the ledger", 0}};
    bool good = true;
    for (size_t i = 0; i < std::size(checks); i++) {
        const double value = QString::fromUtf8(*found->text(0, i)).toDouble();
        if (std::fabs(value - checks[i].expected) < 1e-6 || ((t.trial || t.waybill) && i == 6))
            continue;
        if (std::exchange(good, false))
            std::printf("%s %s: kind %d type %d due %d%s%s%s%s%s%s%s, total %.2f, %.2f dollars, VAT %.2f\n",
                qPrintable(u.FatIrs_No), step, t.kind, t.type, int(t.due), t.registered ? " registered" : "",
                t.cards ? " cards" : "", t.onAccount ? " on account" : "", t.vatApart ? " VAT apart" : "",
                t.trial ? " trial" : "", t.dollars ? " dollars" : "", t.withheld ? " withheld" : "", u.GenelToplam,
                u.DovizTut, u.KDV);
        std::printf("    %s: %.2f instead of %.2f\n", checks[i].what, value, checks[i].expected);
    }
    failures += !good;
    if (!good)
        std::printf("    %s\n    %s\n",
            qPrintable(
                Value("select string_agg(heskod||coalesce(' '||proje_kodu,'')||' '||tutar||' $'||dovtut||' "
                      "'||mgecdk||' '||kayittipi,', ') from tblmuhagec where kayittipi in (1,2,4) and entegrefkey='"
                    + fat.BelgeEntegrefkey() + "'")),
            qPrintable(Value("select string_agg(cari_kod||coalesce(' '||proje_kodu,'')||' '||borc||'/'||alacak||' "
                             "$'||doviz_tutar||' '||hareket_turu||' '||aciklama,', ' order by inc_key_number) from "
                             "tblcahar where ent_ref_key='"
                + fat.BelgeEntegrefkey() + "'")));
}

static void InAll(const char* when)
{
    Standing all;
    for (const auto& [number, one] : standing)
        all.owed += one.owed, all.cash += one.cash;
    const auto amount = [](double value) { return QString::number(value, 'f', 2); };
    Expect(when,
        "select (select round(sum(cm_borct-cm_alact),2) from tblcasabit)||' '||(select round(sum(case io when 'G' then "
        "tutar else -tutar end),2) from tblkasa)",
        amount(all.owed) + ' ' + amount(all.cash));
}

static void Prepare()
{
    for (const char* sql : {"insert into tblmuplan (hesap_kodu, hs_adi, agm) select '120-02-00'||n, 'Müşteri', 'M' "
                            "from generate_series(1,5) n on conflict do nothing",
             "insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('760-01-001', 'Nakliye', 'M') on conflict do "
             "nothing",
             "insert into tblcasabit (cari_kod, cari_isim, cari_tip, m_kod, vade_gunu, sube_kodu, isletme_kodu, "
             "dovizlimi, doviz_tipi)"
             " select 'M0000'||n, 'Müşteri '||n, 'A', '120-02-00'||n, 30, 0, 1, case when n<3 then 'E' end, case when "
             "n<3 then 1 else 0 end from generate_series(1,5) n",
             "insert into tblcasabitek (cari_kod, caririsk, c_yedek1, gekaphesaplanmasin, ehodbscari) select "
             "'M0000'||n, 'H', 'H', 'E', 'H' from generate_series(1,5) n",
             "update tblparam set alism_hes_kod_1='760-01-001', satism_hes_kod_1='760-01-001', "
             "alismiad_hes_kod_1='760-01-001', satismiad_hes_kod_1='760-01-001', alism_hes_kod_2='136-01-001', "
             "satism_hes_kod_2='136-01-001',"
             " satotvkod='360-01-001', satiadeotvkod='360-01-001', alotvkod='360-01-001', aliadeotvkod='360-01-001'",
             "update tblstsabitek set b_yedek1=1, f_yedek1=1.37 where stok_kodu='STK-002'",
             "update tblsfatuprm set doviz_takip='E'", "update tblafatuprm set doviz_takip='E'"})
        Database().run(sql);
}

static void TakeCompany(const Company& next)
{
    company = next;
    Database().run("update tblparam set yedek11=$1, muhenteg=$2, muhcevrimici=$2",
        {next.projects ? "E" : "H", next.atOnce ? "1" : "0"});
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// Many special codes have nothing to do with prices: they leave a customer his list.
static void ListsOfSpecialCodes()
{
    PARAM prm = GetFatParam(afSFat);
    prm.OZEL_KOD1 = 'E';
    prm.OZELKOD1_TABLODANMI = 'H';
    prm.OZEL_KOD1_SECIM.items = {'A', ' ', 'B', '3', ' ', ' ', ' ', ' '};
    TUstBilgiler header;
    header.Cari.LISTE_FIATI = 2;
    for (const auto& [code, list] : {std::pair('A', 2), {'B', 3}, {'C', 2}}) {
        header.Kod1 = code;
        CHECK(PriceNumberOf(header, prm) == list);
    }
}

int main(int count, char** words)  // another seed, and how many documents
{
    chance.seed(count > 1 ? unsigned(std::atoi(words[1])) : 11);
    const int documents = count > 2 ? std::atoi(words[2]) : 64;
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    ListsOfSpecialCodes();
    Prepare();
    for (int i = 0; i < documents && failures < 10; i++) {
        if (i % 4 == 0)
            TakeCompany({.projects = i / 32 % 2 == 1,
                .cards = i / 8 % 2 == 1,
                .closedOnAccount = i / 16 % 2 == 1,
                .keeps = i / 4 % 2 == 1,
                .atOnce = i / 4 % 3 == 1});
        Terms t = AnyTerms((TAltFat[]){afSFat, afSFat, afSFat, afSFat, afAFat, afAFat, afSIrs, afAIrs}[One(8)],
            QString("M0000%1").arg(1 + One(4)));
        const ProgramScope program(KindProgram(t.kind).module, KindProgram(t.kind).program);
        const QString number = QString("R%1").arg(i, 14, 10, QChar('0'));
        const auto check = [&](const char* step, bool done, TSampleDocument& d, bool gone = false) {
            if (done)
                Agrees(step, d.fat, t, gone);
            else
                std::printf("%s %s, type %d: ", qPrintable(number), step, t.type), failures += !d.Tell();
            return done;
        };
        {
            TSampleDocument d(t.kind);
            d.Head(qPrintable(number), qPrintable(t.customer));
            d.fat.Ust.KDV_Dahilmi = One(3) == 0;
            for (int n = 1 + One(5); n > 0; n--)
                d.Line(qPrintable(QString("STK-00%1").arg(1 + One(5))), 1 + One(9), (1 + One(30000)) / 100.0,
                    One(3) ? 0 : One(20));
            Type(d.fat, t);
            if (!check("saved", Save(d, t), d))
                continue;
        }
        for (int n = One(3); n > 0; n--) {
            TSampleDocument d(t.kind);
            const bool loaded = d.Load(qPrintable(number));
            if (One(3)) {         // else it is saved again as it is
                if (One(4) == 0)  // the company pays otherwise from now on
                    company.cards = !company.cards;
                t = AnyTerms(t.kind, t.customer);
                d.fat.FGnlKalemler.GetKalem(0)->STra_GCMIK += One(3);
                Type(d.fat, t);
            }
            check("corrected", loaded && Save(d, t), d);
        }
        if (One(4) == 0) {  // to the other customer with the same currency
            TSampleDocument d(t.kind);
            const bool loaded = d.Load(qPrintable(number));
            TakeParameters(d.fat, t);
            TGnlFatNo same = number;
            TCariKodu other = t.customer = QString("M0000%1").arg(((t.customer.right(1).toInt() - 1) ^ 1) + 1);
            const bool moved = loaded
                && d.fat.KodNumaraDegistir(nullptr, 1, same, other, {}, false, false, false, true);
            TSampleDocument after(t.kind);
            after.fat.Prm = d.fat.Prm;
            check("of another customer", moved && after.Load(qPrintable(number)), moved ? after : d);
        }
        if (One(3) == 0) {
            company.cards = One(2);
            TSampleDocument d(t.kind);
            const bool loaded = d.Load(qPrintable(number));
            TakeParameters(d.fat, t);
            check("cancelled", loaded && d.fat.Iptal(nullptr, true, false, true, fiDefault), d, true);
        }
    }
    InAll("all documents");
    return failures;
}
