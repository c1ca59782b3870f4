// A month with every kind of posting, in each way of posting: customers' accounts, banks, cash registers and goods say
// what the ledger says. It is added up from the rows alone, record by record. "whole_month_test SEED DEEDS" goes on
// with as many deeds in any order, in companies that change their settings meanwhile.
#include "module/banking/engine/cheques/deletion.h"
#include "module/banking/engine/cheques/protested_posting.h"
#include "module/banking/engine/cheques/tests/sample_slips.h"
#include "module/banking/engine/open_items/matching.h"
#include "module/banking/engine/payments/tests/sample_receipts.h"
#include "module/banking/engine/transfers/tests/sample_transfer.h"
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/core/session/tests/as_program.h"
#include "module/costing/rules/distribution/cost_lists.h"
#include "module/costing/rules/distribution/cost_spreading.h"
#include "module/entry/demo_documents.h"
#include "module/invoice/document/storage/key_change.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/posting/tests/typed_documents.h"
#include "module/logistics/engine/transport/freight_posting.h"
#include "platform/base/errors.h"
#include "platform/database/schema.h"
#include "platform/database/test_database.h"
#include "platform/ui/questions.h"
#include <random>

// One way of posting, as Choose writes it: three numbers for tblparam, one letter for tblmuhaprm,
// and a setting that is removed when grouped is empty. name serves the messages.
struct TWay {
    const char* name;
    int integration, atOnce, reversed;
    char days;
    const char* grouped;
};
static constexpr TWay ways[] = {{"rows", 0, 0, 0, 'H', ""}, {"rows for a ledger, reversed", 1, 0, 1, 'H', ""},
    {"at once", 1, 1, 0, 'H', ""}, {"at once, reversed", 1, 1, 1, 'H', ""}, {"vouchers of a day", 1, 1, 0, 'E', ""},
    {"vouchers of a day, reversed", 1, 1, 1, 'E', ""}, {"invoices together, reversed", 1, 1, 1, 'H', "10;5"}};

// The one source of all choices, seeded in main. The same seed gives the same draws, so a walk can
// be repeated; a draw added anywhere changes all that follow it.
static std::mt19937 chance;
// Gives 0 to of - 1, so One(28) gives 0 to 27. of must be greater than zero.
static int One(int of) { return int(chance() % unsigned(of)); }

// Writes the settings past the session, then has them read anew. It is called before a month
// begins and also in the middle of a walk, where documents posted in another way stay as they are.
static void Choose(const TWay& way)
{
    // There is no condition, so all rows of the table get the same way.
    Database().run("update tblparam set muhenteg=$1, muhcevrimici=$2, muhterskayit=$3",
        {std::to_string(way.integration), std::to_string(way.atOnce), std::to_string(way.reversed)});
    Database().run("update tblmuhaprm set gunbazaktarim=$1", {std::string(1, way.days)});
    *way.grouped ? WriteSetting("MUHASEBE", "EDEFTERFATURAAYNIFIS", way.grouped)
                 : RemoveSetting("MUHASEBE", "EDEFTERFATURAAYNIFIS");
    // Has to follow the writes above: a session or a remembered query with the old values would go
    // on posting in the old way.
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// ---- What the rows say

// Records, each with its movements and with what it has on the accounts that stand for these in the ledger, by month.
// Foreign amounts count where the account is kept in them. Waybills, orders and transfers that are owed already come
// into the ledger with their invoices; goods that were posted before their invoice stand on an account in between. The
// goods of an invoice may differ by what rounding has left over.
static const char* const kRecords = R"(
with waiting as materialized (
        select sube_kodu, entegrefkey key, heskod account, tarih, ks_kod, mgecdk,
            case when mgecdk like '%B' then -tutar else tutar end amount,
            case when (tutar>0)=(mgecdk like '%B') then -abs(dovtut) else abs(dovtut) end
                * sign(coalesce(doviztipi,0)::numeric) f
        from tblmuhagec where kayittipi in (1,2,4)),
    ledger as materialized (
        select entegrefkey key, hes_kod account, tarih, case ba when '1' then tutar else -tutar end amount,
            case ba when '1' then doviztut else -doviztut end * sign(coalesce(doviztip,0)::numeric) f from tblmuhfis
        union all select key, account, tarih, amount, f from waiting
        union all select key, muh_kod, tarih, -amount, -f from waiting w
            join tblkasamas k on k.ksmas_kod=w.ks_kod and k.sube_kodu=w.sube_kodu where mgecdk like 'K%'),
    goods as materialized (
        select '01'||sthar_ftirsip||fisno||sthar_aciklama as key, f.tarih,
            case sthar_gckod when 'G' then case when tipi=4 then satistan_iade else alis_hesabi end
                else case when tipi=4 then alistan_iade else satis_hesabi end end account,
            case sthar_gckod when 'G' then 1 else -1 end
                * case sthar_htur when 'E' then 1 else sthar_gcmik end * sthar_nf amount
        from tblsthar h join tblstsabit s using (stok_kodu)
            join tblstmuhdetay d on d.muh_detaykod=s.muh_detaykodu and d.sube_kodu=h.sube_kodu
            join tblfatuirs f on f.sube_kodu=h.sube_kodu and ftirsip=sthar_ftirsip and fatirs_no=fisno
                and cari_kodu=sthar_aciklama
        where sthar_ftirsip in ('1','2') and f.yedek is distinct from 'F'),
    books as materialized (
        select ent_ref_key key, m_kod account, tarih, borc-alacak amount,
            sign(borc-alacak)*doviz_tutar*sign(coalesce(h.doviz_turu,0)::numeric) f
        from tblcahar h join tblcasabit using (cari_kod)
        union all select entegrefkey, muh_kod, tarih, case io when 'G' then tutar else -tutar end,
            case io when 'G' then h.doviztut else -h.doviztut end
        from tblkasa h join tblkasamas k using (sube_kodu, ksmas_kod) where gecerli is distinct from 'H'
        union all select entegrefkey, kormuhkodu, tarih, case ba when 'B' then tutar else -tutar end,
            case ba when 'B' then doviztutar else -doviztutar end * sign(coalesce(h.doviztipi,0)::numeric)
        from tblbnkhestra h join tblbnkhessabit using (sube_kodu, korheskodu)
        union all select key, account, tarih, round(sum(amount),2), null from goods group by 1, 2, 3),
    accounts as materialized (
        select account, bool_or(of_money) of_money, coalesce(bool_or(in_currency), false) in_currency from (
            select m_kod account, dovizlimi='E' in_currency, true of_money from tblcasabit
            union all select muh_kod, doviztipi>0, true from tblkasamas
            union all select kormuhkodu, doviztipi>0, true from tblbnkhessabit
            union all select account, false, false from goods) a
        group by 1)
select concat_ws(' ', to_char(tarih,'YYYY-MM'), account, key)||': '||concat_ws('/', trim_scale(sum(books)), trim_scale(sum(f)))
    ||', in the ledger '||concat_ws('/', trim_scale(sum(ledger)), trim_scale(sum(ledger_f))),
    abs(sum(books)-sum(ledger))<=case when bool_and(of_money) then 0 else 0.02 end
        and (not bool_and(in_currency) or coalesce(sum(f),0)=coalesce(sum(ledger_f),0))
from (select account, key, tarih, amount books, f, 0 ledger, 0 ledger_f from books
    union all select account, key, tarih, 0, 0, amount, f from ledger) r join accounts using (account)
where key !~ '^01[3468S]' and (of_money or key ~ '^01[12]')
group by to_char(tarih,'YYYY-MM'), account, key order by 1)";

// Vouchers that do not balance or hold another month, totals that are kept beside the rows, costs that were spread, and
// open items: what is closed of a movement stands in its pairs.
static const char* const kTotals = R"(
with spread as materialized (
        select c.inckeyno, c.stharinckeyno, c.tutar from tblhizmetmaliyetfistra c where stharinckeyno is not null),
    costs as materialized (
        select alis_hesabi account, sum(coalesce(amount, pieces*sthar_gcmik)) amount from (  -- shares are kept by piece
            select s.stharinckeyno line, s.tutar pieces, null amount from spread c
                join tblhizmetmaliyetstharfistra s on s.masinckeyno=c.inckeyno
            union all select stharinckeyno, null, -tutar from spread) a
        join tblsthar h on h.inckeyno=line join tblstsabit s using (stok_kodu)
        join tblstmuhdetay d on d.muh_detaykod=s.muh_detaykodu and d.sube_kodu=h.sube_kodu group by 1),
    posted as materialized (
        select account, sum(amount) amount from (
            select heskod account, tutar amount from tblmuhagec where kayittipi in (1,2,4) and entegrefkey like '01$BN:%'
            union all select hes_kod, case ba when '1' then tutar else -tutar end from tblmuhfis
            where entegrefkey like '01$BN:%') l group by 1)
select 'costs on '||account||': '||trim_scale(round(coalesce(c.amount,0),4))||', in the ledger '
        ||trim_scale(coalesce(p.amount,0))
    from costs c full join posted p using (account) where abs(coalesce(c.amount,0)-coalesce(p.amount,0))>0.05
union all select 'VAT of '||key||': '||trim_scale(sum(told))||' told, in the ledger '||trim_scale(sum(amount))
    from (select '01'||ftirsip||fatirs_no||cari_kodu key, case ftirsip when '1' then -1 else 1 end
            * (v.vat+least(fat_altm2,0)) told, 0 amount
        from tblfatuirs cross join lateral (select sum(coalesce(kdv,0)-coalesce(haric,0)) vat
            from jsonb_to_recordset(kdvoranlari::jsonb) r(kdv numeric, haric numeric)) v
        where ftirsip in ('1','2') and update_kodu is distinct from 'Y'
        union all select entegrefkey, 0, case when mgecdk like '%B' then -tutar else tutar end
        from tblmuhagec where kayittipi in (1,2,4) and heskod ~ '^[13]91'
        union all select entegrefkey, 0, case ba when '1' then tutar else -tutar end from tblmuhfis where hes_kod ~ '^[13]91') l
    where key ~ '^01[12]' group by key having sum(told)<>sum(amount)
union all select 'voucher '||concat_ws('/', yil_kodu, ay_kodu, fisno) from tblmuhfis group by yil_kodu, ay_kodu, fisno
    having sum(case ba when '1' then tutar else -tutar end)<>0 or bool_or(extract(month from tarih)<>ay_kodu)
union all select 'card of '||c.cari_kod||': '||trim_scale(cm_borct-cm_alact)||' instead of '||trim_scale(r.amount)
    from tblcasabit c join (select cari_kod, sum(borc-alacak) amount from tblcahar group by 1) r using (cari_kod)
    where cm_borct-cm_alact<>r.amount
union all select 'stock of '||stok_kodu||': '||trim_scale(kept)||' instead of '||trim_scale(coalesce(moved,0))
    from (select stok_kodu, sube_kodu, sum(top_giris_mik-top_cikis_mik) kept from tblstokph where depo_kodu=0
        group by 1, 2) t
    left join (select stok_kodu, sube_kodu, sum(case sthar_gckod when 'G' then sthar_gcmik else -sthar_gcmik end) moved
        from tblsthar group by 1, 2) m using (stok_kodu, sube_kodu)
    where kept<>coalesce(moved,0) and sube_kodu in (select sube_kodu from tblsubeler where isletme_kodu=1)
union all select 'closed of '||cari_kod||' '||belge_no||': '||trim_scale(kapatilmis_tutar)||', in pairs '
        ||trim_scale(coalesce(paired,0))
    from tblcahar h left join (select key, sum(amount) paired from (select borcno key, tutar amount from tblozelhesap
        union all select alacakno, tutar_alacak from tblozelhesap) p group by 1) p on key=inc_key_number
    where coalesce(kapatilmis_tutar,0)<>coalesce(paired,0)
        or abs(coalesce(paired,0))>greatest(abs(borc-alacak),abs(coalesce(doviz_tutar,0)))
union all select 'pair of '||b.cari_kod||' '||b.belge_no||' and '||a.cari_kod||' '||a.belge_no||': '||trim_scale(tutar)
        ||' and '||trim_scale(tutar_alacak)
    from tblozelhesap p join tblcahar b on b.inc_key_number=borcno join tblcahar a on a.inc_key_number=alacakno
    where a.cari_kod<>b.cari_kod or (coalesce(a.doviz_turu,0)=coalesce(b.doviz_turu,0) and tutar<>tutar_alacak))";

// Adds up both queries over the whole company, not just the last deed, so a deed that spoils an
// older record is found too. However many rows differ, one call counts as one failure.
static void Agree(const QString& when)
{
    // Kept for the whole run: a difference that stays would otherwise be told again after each
    // later deed. Rows are compared as text, so one whose amounts have changed is told anew.
    static std::set<std::string> told;
    QString differing;
    const auto tell = [&](std::string_view row) {
        if (told.emplace(row).second)
            differing += "    " + QString::fromUtf8(row) + '\n';
    };
    // nobody has counted rows that were written a moment ago
    const auto found = Database().runMany(
        std::vector<std::string>{"set enable_nestloop to off", kRecords, kTotals, "reset enable_nestloop"});
    // kRecords returns the records that agree as well, and its second column tells which do.
    // Accounts of money must agree exactly, those of goods within 0.02: 100.00 against 100.01
    // passes for goods and fails for a customer. Index 1 is kRecords, as the "set" before it has
    // an answer of its own.
    for (size_t i = 0; i < found[1]->rows(); i++)
        if (found[1]->text(i, 1) != "t")
            tell(*found[1]->text(i, 0));
    // kTotals returns nothing but differences, so each of its rows is told.
    for (size_t i = 0; i < found[2]->rows(); i++)
        tell(*found[2]->text(i, 0));
    if (!differing.isEmpty())
        std::printf("%s:\n%s", qPrintable(when), qPrintable(differing)), failures++;
}

// ---- Deeds

// 120201 owes in dollars, invoice by invoice.
static const TDocument kInDollars[] = {{"sale in dollars", afSFat, InDollars, {"FATUPRM.DOVIZ_TAKIP"}, "120201"},
    {"sale in dollars, difficult", afSFat, [](TGnlFat& fat) { InDollars(fat), Difficult(fat); },
        {"FATUPRM.DOVIZ_TAKIP"}, "120201"},
    {"cash sale in dollars", afSFat, [](TGnlFat& fat) { InDollars(fat), fat.Ust.Tipi = ftKapali; },
        {"FATUPRM.DOVIZ_TAKIP"}, "120201"},
    {"cash sale in dollars on the account", afSFat, [](TGnlFat& fat) { InDollars(fat), fat.Ust.Tipi = ftKapali; },
        {"FATUPRM.DOVIZ_TAKIP", "FATUPRM.KAPALIFATURACARI"}, "120201"},
    {"sale in dollars paid by card", afSFat, [](TGnlFat& fat) { InDollars(fat), fat.Ust.Tipi = ftKapali; },
        {"FATUPRM.DOVIZ_TAKIP", "FATUPRM.HIZLITAHSILAT"}, "120201"},
    {"sale in dollars paid by card on the account", afSFat,
        [](TGnlFat& fat) { InDollars(fat), fat.Ust.Tipi = ftKapali; },
        {"FATUPRM.DOVIZ_TAKIP", "FATUPRM.HIZLITAHSILAT", "FATUPRM.KAPALIFATURACARI"}, "120201"},
    {"return in dollars", afAFat,
        [](TGnlFat& fat) {
            InDollars(fat), fat.Ust.Tipi = ftIade;
            for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
                line->STra_IAF = 40;
        },
        {"FATUPRM.DOVIZ_TAKIP"}, "120201"}};

// Holds pointers into the two tables, those in dollars first. Walk picks by position, so a
// document added to either table changes what a seed does.
static const std::vector<const TDocument*> documents = [] {
    std::vector<const TDocument*> all;
    for (const TDocument& document : kInDollars)
        all.push_back(&document);
    for (const TDocument& document : kDocuments)
        all.push_back(&document);
    return all;
}();

// Shared by all series and never set back, not even when a month is undone, so no number comes
// twice in a run.
static int numbers = 0;
// A letter and 14 digits, 15 characters in all: the first call with 'Z' gives Z00000000000001.
static QString Next(QChar series) { return series + QString::number(++numbers).rightJustified(14, '0'); }
// Goes back to the first of this month and adds 0 to 27 days. On the 17th that is 16 days back,
// then up to the 28th, a day that every month has; so the result never leaves the month.
static QDateTime AnyDay() { return Today().addDays(1 - Today().date().day() + One(28)); }

// A document that Reopen and Billing can load again. document points to a static description,
// number is the key under which it stands now, and billed marks an invoice that Billing has made
// from a waybill.
struct TTyped {
    const TDocument* document;
    QString number;
    bool billed = false;
};
// Has to follow the tables: a cancelled document is taken out, a renumbered one gets its new
// number, and Month empties the list because the rows of the month before are gone.
static std::vector<TTyped> typed;

// Sets all the dates of header and lines together. If one were left behind, a movement and its
// ledger row could fall into different months, by which Agree groups them.
static void Date(TGnlFat& fat, const QDateTime& day)
{
    TUstBilgiler& u = fat.Ust;
    for (QDateTime* each : {&u.Tarih, &u.Entegre_Trh, &u.Siparis_Test, &u.FiiliTarih, &u.OdemeTarihi})
        *each = day;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
        line->STra_TAR = line->STra_testar = line->Vadetar = day;
}

// Takes both spellings of a setting. "FATUPRM.DOVIZ_TAKIP" becomes "select DOVIZ_TAKIP from
// tblsfatuprm where sube_kodu=0", and 'E' means on; the prefix PARAM. leads to tblparam instead.
static bool IsOn(const QString& setting)
{
    // With a slash the parts are a group and a name, and it counts as on when the setting is
    // there, whatever its value.
    if (setting.contains('/'))
        return NeededSession().Settings().Has(setting.section('/', 0, 0), setting.section('/', 1));
    return Value("select " + setting.section('.', 1) + " from "
               + (setting.startsWith("PARAM.") ? "tblparam" : "tblsfatuprm") + " where sube_kodu=0")
        == "E";
}

// Types one document under a number and on a day of its own, with the settings that it needs, and
// notes it in typed for later deeds.
static void Enter(const TDocument& document)
{
    const QString number = Next('Z');
    const ProgramScope program(KindProgram(document.kind));
    // Turn switches a setting over, whichever way it stands. In a walk a needed one may be on
    // already, and turning it would switch it off; so just those that were off are turned and
    // remembered.
    QStringList turned;
    for (const QString& setting : document.needs)
        if (!IsOn(setting))
            Turn(setting), turned += setting;
    // The number and the days are set in the callback, in place of those that the sample brings
    // along.
    CHECK(Type(document, [&](TGnlFat& fat) {
        fat.Ust.FatIrs_No = fat.Ust.Gib_Fatirs_No = number;
        Date(fat, AnyDay());
    }));
    // Turned a second time, these go back to off, or the documents after this one would be typed
    // under settings that they did not ask for.
    for (const QString& setting : turned)
        Turn(setting);
    typed.push_back({&document, number});
}

// Saves receipts of both directions, refunds one, and saves others again with different rows, so
// that the books have to follow a correction.
static void Receipts()
{
    const ProgramScope program(6, 15);
    TQuickReceipt in = Collection(Next('T')), out = Payment(Next('O'));
    in.Save({InCash(500.05), ByCustomersCard(1000.01, 3), InCash(-20)});
    out.Save({InCash(300), ByCompanyCard(600.02, 3)});
    out.Refund({ByCompanyCard(300, 3), InCash(50)});
    // The second save keeps the first row, drops the card and the negative cash, and adds 30. What
    // was posted for the dropped rows must go from both sides.
    in.Save({in.Rows()[0], InCash(30)});
    TQuickReceipt given = Collection(Next('T'), "120002");
    given.Save({InCash(10)});
    // Saving with no rows takes back the 10 that the line before has posted.
    given.Save({});
}

// Sends each sample through three lives: one transfer that stays, one that is reversed by a second
// posting, and one that is cancelled.
static void Transfers()
{
    for (THavaleKaydi record :
        {SampleTransfer({.Tutar = 1000.01, .KarsiHesKod = "120001"}, {.Gelen = true}), TransferWithCharges(),
            SampleTransfer({.KorHesKodu = "GAR-USD", .Tutar = 4000, .DovizTutar = 100, .KarsiHesKod = "120002"},
                {.Gelen = true, .KarsiKur = {2, 50}, .Degissin = ddsKur}),
            SampleTransfer({.Tutar = 700, .KarsiHesKod = "IS-TL"}, {.IslemTipi = dtBankaHvl}),
            SampleTransfer(
                {.Tutar = 1000, .KarsiHesKod = "GAR-USD"}, {.IslemTipi = dtVirman, .KarsiKur = {1, 42.3}})}) {
        record.ReferansNo = "HV";
        record = SaveNewTransfer(record).Kayit;
        // Transfers with a customer's account are also corrected, for instance from 1000.01 to
        // 1005.01. The others stay as they were saved.
        if (record.IslemTipi == dtCariHvl) {
            record.Tutar += 5;
            record = CorrectTransfer(record).Kayit;
        }
        // A saved record comes back with its own ReferansNo, by which the calls below find it.
        // "HV" is put back before each further save, so that it counts as a new transfer and not
        // as the last one.
        record.ReferansNo = "HV";
        const THavaleKaydi other = SaveNewTransfer(record).Kayit;
        ReverseTransfer(other.ReferansNo, Today());
        record.ReferansNo = "HV";
        CancelTransfer(SaveNewTransfer(record).Kayit.ReferansNo);
    }
}

// way chooses both the terms and what happens afterwards. 0 sets neither carid nor muhd; 1 sets
// carid and lets a paper bounce; 2 sets muhd and deletes the slip; 3 sets both and shares the
// papers out between two customers.
static void Slip(int kind, int way)
{
    const ProgramScope program(kind, 3);
    const QString slip = Next('B');
    std::vector<TSamplePaper> papers{{1000.05, 30}, {500, 60}};
    // Way 3 goes without this paper in a currency, so that its papers come to 1000.05 + 500 =
    // 1500.05, just what ParcalamaList shares out below.
    if (way != 3)
        papers.push_back({4000, 30, 1, 100});
    EnterPapers(papers, kind, slip);
    TBordroParametreleri terms = BordroVarsayilanlari(kind, slip);
    // The last bit of way gives carid and the next one muhd: way 2 gives 'H' and 'E', way 3 gives
    // 'E' twice.
    terms.carid = way % 2 ? 'E' : 'H';
    terms.muhd = way / 2 ? 'E' : 'H';
    if (way == 3) {
        terms.ParcalamaOK = true;
        terms.ParcalamaList = {{.CariKod = "120001", .Tutar = 1000.05}, {.CariKod = "120002", .Tutar = 500}};
    }
    BordroTamamlamaIsle(terms);
    // Run a second time on purpose: completing a slip that is complete already must not post to
    // one side alone.
    BordroTamamlamaIsle(terms);
    if (way == 2)
        AlindiBordroSil(kind, slip);
    if (way != 1)
        return;
    // Takes the smallest number of the slip as the paper that bounces; the amount paid for it
    // below is that of the first paper entered.
    const QString bounced = Value(
        Sql("select min(sc_no) from %1 where sc_alb_no=%2", SqlPiece{CekSenetTabloAdi(kind)}, slip));
    // Marks the paper as bounced directly in its table, which has to be done before the payment
    // for it is saved.
    Database().run(
        Sql("update %1 set sc_sondur='P' where sc_no=%2", SqlPiece{CekSenetTabloAdi(kind)}, bounced).toStdString());
    // The money comes in by a transfer first, and what that transfer has saved then pays the
    // bounced paper.
    THavaleKaydi money = SampleTransfer({.Tutar = 1000.05, .KarsiHesKod = "120001"}, {.Gelen = true});
    money.ReferansNo = "HV";
    KarsiliksizOdemeKaydet(HavaleParasi(SaveNewTransfer(money).Kayit), kind, bounced, 1000.05);
}

// Two kinds of paper in four ways make eight slips.
static void Cheques()
{
    for (const int kind : {mdMusteriCek, mdMusteriSenet})
        for (int way = 0; way < 4; way++)
            Slip(kind, way);
}

static void Vouchers()
{
    // The lines balance with the amounts beside the first one: 1000 + 200 - 150 - 10 = 1040 on the
    // debit side, and 620 + 420 = 1040 on the credit side. The two lines of 15 cancel each other.
    // Whoever changes one amount must keep this sum.
    const std::vector<TDekotraItem> mixed{
        {.C_M = "M",
            .KOD = "770-03-001",
            .B_A = "B",
            .TUTAR = 1000,
            .KDV_ORAN = 20,
            .YEDEK3 = 200,
            .YEDEK4 = 150,
            .YEDEK5 = 10},
        {.C_M = "C", .KOD = "320001", .B_A = "A", .TUTAR = 620},
        {.C_M = "B", .KOD = "GAR-TL", .B_A = "A", .TUTAR = 420}, {.C_M = "C", .KOD = "320001", .B_A = "B", .TUTAR = 15},
        {.C_M = "C", .KOD = "120002", .B_A = "A", .TUTAR = 15}};
    // The first voucher stays as it is saved, the second is handed to the ledger explicitly, and
    // the third is deleted again.
    for (int i = 0; i < 3; i++) {
        std::vector<TDekotraItem> lines = mixed;
        // AnyDay is drawn for each line, so the lines of one voucher have different days, but all
        // in the same month.
        for (TDekotraItem& line : lines)
            line.TARIH = line.VALORTRH = AnyDay();
        const int number = SaveNewVoucher("GD", lines);
        if (i == 1)
            DekontEntegreEt("GD", number);
        if (i == 2)
            CHECK(DekontSil("GD", QString::number(number), "").IsDeleted);
    }
}

// Customers who keep their accounts item by item pay the oldest first.
static void Closings()
{
    // Each currency is paired by itself: kTotals wants both sides of a pair to have the same
    // amount when their currency is the same.
    for (const char* customer : {"120200", "120201"})
        for (const char* currency : {"0", "1"}) {
            const TCustomerRowFilter open{
                .Customers = {customer}, .State = TBalanceState::Open, .Currencies = {currency}};
            // The flag parts what is owed from what is paid. Both lists must live until
            // SaveClosings is done, as picked hands on bare pointers to their rows.
            const TOpenRows owed = ListCustomerRows(open, true), paid = ListCustomerRows(open, false);
            const auto picked = [](const TOpenRows& rows) {
                TPickedRows all;
                for (const auto& row : rows)
                    all.push_back(row.get());
                return all;
            };
            // With one side empty there is nothing to pair, which is no failure.
            if (!owed.empty() && !paid.empty())
                SaveClosings(ListeleriEsle(picked(owed), picked(paid), TClosingRules::Of(customer)));
        }
}

// What the services of the month have cost is spread over what was bought.
static void Costs()
{
    // Spreads a part of what is still open of each service over the lines of purchases. It does
    // nothing when no cost is left, so a walk may call it at any time.
    std::vector<TMaliyetFisTra> expenses = DagitilabilirMasraflar(mdatOther);
    // Leaves out costs with nothing to spread and movements that do not come in.
    std::erase_if(expenses,
        [](const TMaliyetFisTra& cost) { return cost.Tutar <= 0 || cost.HizmetSthar.GetStharGCKod() != 'G'; });
    if (expenses.empty())
        return;
    const QDateTime now = Today();
    TMaliyetFisMas voucher;
    // Next gives '0' and 14 digits, so the number has digits alone and right(15) keeps all of it.
    voucher.FisNo = Next('0').right(15);
    voucher.Tarih = now;
    voucher.AccountIntegration = true;
    voucher.ModulChoice = "Maliyet Dağıtım";
    for (TMaliyetFisTra& cost : expenses) {
        // A third is spread, rounded to cents: 100.00 gives 33.33. The rest is left for a later
        // call in the same company.
        cost.Tutar = RoundToDecimals(cost.Tutar / 3, 2);
        cost.DagitimTipi = dtTutar;
        // Purchase invoices bear the cost, except those of type 4, which kRecords books as
        // returns.
        cost.Hareketler = DagitimHareketleri({"H.FATUIRS_FTIRSIP = '2' And H.FATUIRS_TIPI <> 4"});
        Dagit(cost, cost.DagitimTipi);
    }
    voucher.Masraflar = std::move(expenses);
    voucher.Save();
    // Half of the vouchers stay as they are, a quarter are read and saved again, a quarter are
    // read and deleted. The draws are nested, so the second is made just when the first gives 1.
    if (One(2)) {
        TMaliyetFisMas again;
        CHECK(again.ReadByFisNo(voucher.FisNo));
        again.AccountIntegration = true;
        One(2) ? again.Save() : again.DeleteByFisNo(voucher.FisNo);
    }
}

// A truck has carried what was sold; its cost is paid in cash.
static void Transport()
{
    const QString number = Next('N');
    Database().run(Sql("insert into tblnakliye (sube_kodu, nakliyeno) values (0, %1)", number).toStdString());
    // Takes up to three sales invoices that no transport carries yet, so another call takes the
    // next ones. When none is left the transport stands without documents, and its cost is paid
    // all the same.
    Database().run(Sql("insert into tblnakliyebelgelink (sube_kodu, nakliyeno, belgetipi, belgeno, cari_kod) select 0, "
                       "%1, ftirsip, fatirs_no, cari_kodu from tblfatuirs where ftirsip='1' and sube_kodu=0 and not "
                       "exists (select from tblnakliyebelgelink where belgeno=fatirs_no) order by fatirs_no limit 3",
        number)
                       .toStdString());
    TKasaEntegrasyon posting;
    posting.FisNo = number;
    posting.Tarih = AnyDay();
    posting.GirisCikis = 'C';
    posting.Tutar = 1000.01;
    posting.Caption = "Nakliye";
    posting.KasaKod = "00";
    // One transaction holds both steps, so that the payment and its posting stand or fall
    // together. PrepareData has to come before DoEntegrasyon.
    db::Transaction transaction(Database());
    posting.PrepareData();
    posting.DoEntegrasyon();
    transaction.commit();
}

// A waybill gets its invoice, which may be given up again.
static void Billing(bool givenUp)
{
    // Takes the first waybill in typed. One that has been billed is listed as an invoice
    // afterwards and is not found again. Without a waybill the deed does nothing.
    const auto waybill = std::ranges::find_if(
        typed, [](const TTyped& one) { return one.document->kind == afSIrs || one.document->kind == afAIrs; });
    if (waybill == typed.end())
        return;
    // Static, as typed keeps a pointer to one of them long after this call has returned.
    static const TDocument sale{"billed waybill", afSFat}, purchase{"billed purchase waybill", afAFat};
    const TDocument& invoice = waybill->document->kind == afSIrs ? sale : purchase;
    const TGnlFatNo number = Next('W');
    {
        const ProgramScope program(KindProgram(waybill->document->kind));
        TSampleDocument source(waybill->document->kind);
        TFaturaDocNumber next(&source.errors);
        TGnlFatNo wanted = number;
        const auto billed = [&] {
            // The invoice is never dated before its waybill: on the 10th, a waybill of the 24th is
            // billed on the 24th.
            const QDateTime day = std::max(Today(), source.fat.Ust.Tarih);
            return source.fat.Irs_Fat(wanted, invoice.kind, &next, day, day, false, 0);
        };
        // The waybill is billed only if it could be loaded, and Tell is reached only when one of
        // the two has failed.
        CHECK((source.Load(qPrintable(waybill->number)) && billed()) || source.Tell());
    }
    if (!givenUp) {
        *waybill = {&invoice, number, true};
        return;
    }
    // The entry in typed still names the waybill here, so the next call can bill it again after
    // its invoice is cancelled.
    TSampleDocument made(invoice.kind);
    CHECK((made.Load(qPrintable(number)) && made.fat.Iptal(nullptr, false, false, true, fiDefault)) || made.Tell());
}

// Each customer and each stock has accounts of its own.
static void OwnAccounts()
{
    // With shared accounts a posting to the wrong customer or stock could go unseen. The order
    // counts: the accounts are copied while the stocks still have their old codes, and then the
    // stocks are moved. Both statements number by stok_kodu, so the third stock gets code 1003
    // with the accounts 153-01-3 and 600-01-3. The chart of accounts follows, as it reads the new
    // ones.
    for (const char* sql : {"update tblcasabit set m_kod='120-09-'||cari_kod where m_kod is not null",
             "insert into tblstmuhdetay select (jsonb_populate_record(d, "
             "jsonb_build_object('muh_detaykod',1000+n,'alis_hesabi','153-01-'||n,'alistan_iade','153-02-'||n,'satis_"
             "hesabi','600-01-'||n,'satistan_iade','610-01-'||n,'satis_diger_3','153-01-'||n))).* from "
             "(select stok_kodu, muh_detaykodu, row_number() over (order by stok_kodu) n from tblstsabit) s join "
             "tblstmuhdetay d on muh_detaykodu=muh_detaykod",
             "with s as (select stok_kodu, row_number() over (order by stok_kodu) n from tblstsabit) update tblstsabit "
             "t set muh_detaykodu=1000+n from s where s.stok_kodu=t.stok_kodu",
             "insert into tblmuplan (hesap_kodu, hs_adi, agm) select account, 'x', 'M' from (select m_kod account from "
             "tblcasabit union select unnest(array[alis_hesabi,alistan_iade,satis_hesabi,satistan_iade]) from "
             "tblstmuhdetay) a where account is not null on conflict do nothing",
             "update tblparam set alis_hes_det='E', satis_hes_det='E', maldagalisenteg='E'"})
        Database().run(sql);
}

// One of the documents is cancelled, gets another number, or is corrected.
static void Reopen(QString& what)
{
    // typed must not be empty, for the remainder would divide by zero; Walk sees to that.
    const size_t i = chance() % typed.size();
    TTyped& one = typed[i];
    const ProgramScope program(KindProgram(one.document->kind));
    TSampleDocument d(one.document->kind);
    // A billed invoice is cancelled or corrected, as 2 * One(2) gives 0 or 2. The others may also
    // be renumbered or dated anew.
    const int deed = one.billed ? 2 * One(2) : One(4);
    // Filled in before the work begins, so that Do can name the deed even if it throws.
    what = QString("%1 %2 %3")
               .arg(one.document->name, one.number,
                   (const char*[]){"cancelled", "renumbered", "corrected", "dated"}[deed]);
    CHECK(d.Load(qPrintable(one.number)) || d.Tell());
    // The due dates are read and then written to the header, in this order, before the document is
    // changed and confirmed.
    if (d.fat.DueDates.CarideBolunsun) {
        FatuVadeOku(d.fat);
        VadeleriUsteYaz(d.fat);
    }
    if (deed == 0) {
        // The entry goes when the document does. A refusal is accepted if its message speaks of a
        // cost voucher, and then the entry stays, as the document does.
        if (d.fat.Iptal(nullptr, false, false, true, fiDefault))
            typed.erase(typed.begin() + long(i));
        else  // it bears costs that were spread
            CHECK(d.errors.HataMesajiGetir().contains("maliyet dağıtım fişi") || d.Tell());
        return;
    }
    if (deed == 1) {
        const QString next = Next('Y');
        TKeyChange change{.number = next, .official = next};
        CHECK(ChangeDocumentKey(d.fat, change) || d.Tell());
        // Without this a later deed would look for the document under its old number.
        one.number = next;
        return;
    }
    if (deed == 2)
        d.fat.FGnlKalemler.IlkKalem()->STra_GCMIK = 1 + One(9);
    else
        Date(d.fat, AnyDay().addMonths(-One(2)));
    // Parts in use become 1 and the others 0: 40, 60 and 0 turn into 1, 1 and 0. The old figures
    // would not fit the new quantity.
    for (double& part : d.fat.Ust.Bolor.items)
        part = part != 0;  // shared out as before
    CHECK(Confirm(d) || d.Tell());
}

// run is a plain function pointer, so a lambda in the table must not capture anything.
struct TDeed {
    const char* name;
    void (*run)();
};
// In a month these run in the order given. "billed, and not" stands before "billed", so that the
// same waybill is billed, given up and billed again.
static constexpr TDeed kMoney[] = {{"receipts", Receipts}, {"transfers", Transfers}, {"cheques", Cheques},
    {"vouchers", Vouchers}, {"costs", Costs}, {"transport", Transport}, {"closings", Closings},
    {"billed, and not", [] { Billing(true); }}, {"billed", [] { Billing(false); }}};

// Runs one deed and compares the books after it, even if it threw. An exception counts as a
// failure and does not end the run. deed writes its name into what, which is printed if one of its
// checks has failed.
static void Do(const QString& when, const auto& deed)
{
    QString what;
    // Remembered to see whether this deed has failed; differences that Agree finds are counted
    // later and printed under their own heading.
    const int before = failures;
    try {
        deed(what);
    } catch (const std::exception& error) {
        std::printf("%s\n", error.what()), failures++;
    }
    if (failures != before)
        std::printf("    %s %s\n", qPrintable(when), qPrintable(what));
    Agree(when + ' ' + what);
}

static void Month(const TWay& way)
{
    // Has to come first, so that the whole month is posted in one way.
    Choose(way);
    typed.clear();
    Do(way.name, [](QString& what) {
        what = "the demo company";
        // These documents are not entered in typed, so Billing does not take their waybills; they
        // do count in Agree.
        AddDemoDocuments(TDemoExtent::WithWaitingWaybills);
    });
    Do(way.name, [](QString&) {
        // All are entered as one deed, and the books are compared once at the end. An exception in
        // one leaves out the documents after it.
        for (const TDocument* document : documents)
            Enter(*document);
    });
    for (const TDeed& deed : kMoney)
        Do(way.name, [&](QString& what) { what = deed.name, deed.run(); });
}

// Spelled as Turn and IsOn take them. A walk switches them over and leaves them so, which is why
// Enter asks first how a setting stands.
static const char* const kSwitches[] = {"PARAM.MIK_MUHA_GECSIN", "FATUPRM.IRS_CARI", "FATUPRM.HIZLITAHSILAT",
    "FATUPRM.HIZLIODEME", "FATUPRM.MUHTELIFHIZLITAHSILAT", "FATUPRM.KAPALIFATURACARI", "FATUPRM.CARIDE_BOLUNSUN",
    "FATUPRM.KDV_AYRILSIN", "FATUPRM.OTV_AYRILSIN", "FATUPRM.ISKFARKLIHESAP", "FATUPRM.SATISTAEK", "FATUPRM.C_YEDEK14"};

// Goes on in one company without undoing anything, so later deeds meet documents that were posted
// under other settings.
static void Walk(int deeds)
{
    AddDemoDocuments(TDemoExtent::WithWaitingWaybills);
    // Stops at ten failures, as one fault tends to bring more after it.
    for (int i = 0; i < deeds && failures < 10; i++)
        Do(QString::number(i), [](QString& what) {
            // Of 20 draws one changes the way of posting, two switch a setting and three run a
            // deed of kMoney. From 6 on, the seven odd numbers enter a document and the seven even
            // ones reopen one, or enter one as long as typed is empty.
            const int deed = One(20);
            if (deed == 0) {
                const TWay& way = ways[chance() % std::size(ways)];
                what = way.name;
                Choose(way);
            } else if (deed < 3) {
                Turn(what = kSwitches[chance() % std::size(kSwitches)]);
            } else if (deed < 6) {
                const TDeed& money = kMoney[chance() % std::size(kMoney)];
                what = money.name;
                money.run();
            } else if (deed % 2 || typed.empty()) {
                const TDocument& document = *documents[chance() % documents.size()];
                what = document.name;
                Enter(document);
            } else {
                Reopen(what);
            }
        });
}

// The months are never committed. Who counts the tables meanwhile finds them empty, and the server would plan for that.
static void LeaveUncounted()
{
    RunAsProgram("do $$ declare name regclass; begin for name in select c.oid from pg_class c where relkind='r' and "
                 "relnamespace='demo'::regnamespace loop execute format('alter table %s set "
                 "(autovacuum_enabled=false)', name); end loop; end $$");
}

int main(int count, char** words)
{
    // Without an argument the seed is 1, so plain runs make the same draws.
    chance.seed(count > 1 ? unsigned(std::atoi(words[1])) : 1);
    // Unbuffered, so that what has been told is not lost if the program breaks off.
    std::setbuf(stdout, nullptr);
    const db::TestDatabase database;
    db::AddShowcase(database.login());
    {
        // This session ends with its block, before the test case begins. What is prepared here is
        // therefore part of the company to which Undo returns.
        const auto session = LogIn({"demo", "demo"}, database.login());
        const SessionScope inForce(session.get());
        Prepare();
        OwnAccounts();
        LeaveUncounted();
    }
    const db::TestCase company(database);
    // Logs in anew after the preparations, so that the session starts from the changed parameters
    // and accounts.
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Questions are answered with no throughout, as nobody is there to answer them.
    const TPreparedAnswers keepWaybills({.Question = [](const QString&, int) { return int(mrNo); }});
    // With a number of deeds the walk takes the place of the months.
    if (count > 2) {
        Walk(std::atoi(words[2]));
        return failures;
    }
    for (const TWay& way : ways) {
        Month(way);
        // Takes back all documents and settings of the month, so that each way starts from the
        // same company.
        company.Undo();
    }
    return failures;
}
