// Two branches whose warehouses, bank accounts and stocks have the same codes: each session reads its own.
#include "module/banking/engine/open_items/open_rows.h"
#include "module/banking/rules/vouchers/voucher_cards.h"
#include "module/core/session/login.h"
#include "module/core/settings/param_rows.h"
#include "module/edoc/engine/records/archive_records.h"
#include "module/invoice/document/links/after_save.h"
#include "module/invoice/lines/stock_reads.h"
#include "module/invoice/lines/warehouse_reads.h"
#include "module/invoice/posting/tests/sample_document.h"
#include "module/reports/rules/print/print_object.h"
#include "module/stock/reservations.h"
#include "module/ui/mail/recipients.h"
#include "platform/database/test_database.h"

// Gives branch 1 rows with the same codes as the head office, branch 0, but with other amounts and
// accounts, and checks that reads made in either branch find the right ones. main fills the tables
// once, then goes through one table of cases under a BranchScope for each branch and compares the
// text found with the one expected there. The cases depend on the exact figures inserted here, so
// a changed row means changed expectations. Mismatches add to the shared count of failures that
// main returns.
static void FillBranches()
{
    AddBranch();
    // The stock NEW is entered per warehouse and again as a total under warehouse 0. Branch 1 has
    // 20 in warehouse 1 and 50 in warehouse 50, hence its total of 70; the head office has 5 in
    // warehouse 1 and a total of 5.
    for (const char* statement :
        {"update tblparam set banka_entegre='E'",
            "update tblstokdp set c_yedek1='E', cari_kodu='120002' where sube_kodu=1 and depo_kodu=1",
            "insert into tblstokdp (sube_kodu, depo_kodu, depo_ismi) values (1, 50, 'Only there')",
            "insert into tblstokph (stok_kodu, sube_kodu, depo_kodu, top_giris_mik, top_cikis_mik, stok_dagitim)"
            " values ('NEW', 0, 0, 5, 0, 0), ('NEW', 1, 0, 70, 0, 0), ('NEW', 0, 1, 5, 0, 0), ('NEW', 1, 1, 20, 0, 0),"
            " ('NEW', 1, 50, 50, 0, 0)",
            "insert into tblstsabit (sube_kodu, isletme_kodu, stok_kodu, stok_adi) values (-1, 1, 'NEW', 'New')",
            "insert into tblsipsevkyetki (yetsube_kodu, depo_kodu) values (0, -1), (1, -1)",
            "insert into tblbnkhessabit (sube_kodu, korheskodu, kormuhkodu) values (1, 'GAR-TL', '102-02-001')",
            "insert into tblbnkhestra (sube_kodu, korheskodu, ba, tutar) values (0, 'GAR-TL', 'B', 10), (1, 'GAR-TL', "
            "'B', 900),"
            " (1, 'IS-TL', 'B', 7)",  // an account of the head office, which the branch may use too
            "insert into tblkulemail (sube_kodu, islemtipi, notif_sso_userid) values (0, 'A', 'first'), (1, 'A', "
            "'second')",
            "insert into tblmuharef (sube_kodu, grup_kod) values (-1, 'ALL'), (1, 'THERE')",
            "insert into tblearsiv (inckeyno, sube_kodu, ftirsip, durum, yedek1) values (901, 1, '1', 2, 'E')",
            "insert into tblcahar (sube_kodu, cari_kod, tarih, belge_no, borc) values (0, '120001', '2026-05-04', 'A', "
            "1),"
            " (1, '120001', '2026-05-04', 'B', 2)"})
        Database().run(statement);
    // Comes last, since the first statement has changed tblparam under a session that was already
    // logged in.
    NeededSession().ParamDoldur();
}

// Asks for the ledger account the way a voucher does, with a single line built in memory and
// nothing stored. The span points at the local line, which lives until the call has returned its
// text.
static QString LedgerAccountInVoucher(const char* bankAccount)
{
    TGenelDekont line;
    line.DekoTra.C_M = "B";
    line.DekoTra.KOD = bankAccount;
    line.MuhaPrm = GetCachedParamQuery(PRM_MUHASEBE);
    return TVoucherCards(std::span(&line, 1)).BankAccount(bankAccount);
}

// QString::number writes 5.0 as "5", which is the form the expected texts have.
static QString Number(double value) { return QString::number(value); }
static QString YesNo(bool value) { return value ? "yes" : "no"; }

int main()
{
    const db::TestDatabase database;
    const auto session = LogIn({"demo", "demo"}, database.login());
    const SessionScope inForce(session.get());
    // Needs the session in force, because it works through NeededSession.
    FillBranches();
    TXQuery q;
    const struct {
        const char* what;
        // A function and not a ready value: the read has to happen inside the branch scope of the
        // loop below, and the same case is read once per branch.
        std::function<QString()> read;
        // Expected in branch 0 and in branch 1. Where both are equal, the record is to be found
        // from either side, such as the invoice 901, which is stored under branch 1.
        const char *head, *branch;
    } cases[] = {
        {"warehouse without cells", [&] { return YesNo(GetDepoCYedek1(q, 1, false)); }, "yes", "no"},
        {"its owner", [] { return OwnerOfWarehouse(1); }, "", "120002"},
        {"a warehouse of another branch", [&] { return YesNo(ReadDepot(q, "1", 50)); }, "yes", "yes"},
        {"free for production", [] { return Number(GetUretimSerbestMiktar("NEW", "", 1)); }, "5", "20"},
        {"free in all warehouses", [] { return Number(GetUretimSerbestMiktar("NEW", "", 0)); }, "5", "70"},
        {"balance in restrictions", [] { return Value("select bakiye::float from stokana where stok_kodu='NEW'"); },
            "5", "70"},
        {"shipped by the other",
            [] {
                // Asks whether 10 pieces can come from the other branch. Seen from the head
                // office, branch 1 has 20 and 50, so both are yes; seen from branch 1, the head
                // office has 5 in warehouse 1 and nothing in 50, so both are no.
                const int own = NeededSession().Branch();
                return YesNo(SipSevkYetkiBakiyeYeterli(own, 1, "NEW", 10, "")) + ' '
                    + YesNo(SipSevkYetkiBakiyeYeterli(own, 50, "NEW", 10, ""));
            },
            "yes yes", "no no"},
        {"ledger account of a bank account", [] { return LedgerAccountInVoucher("GAR-TL"); }, "102-01-001",
            "102-02-001"},
        {"its balance", [] { return Value("select hesbakiye::float from bnkhessabitotr where korheskodu='GAR-TL'"); },
            "10", "900"},
        {"balance of one that both use",
            [] {
                // The account belongs to the head office while its movement of 7 was entered in
                // branch 1, so both must see 7.
                return Value("select hesbakiye::float from bnkhessabitotrall where sube_kodu=0 and korheskodu='IS-TL'");
            },
            "7", "7"},
        {"who hears of a deed", [] { return GetNotifiedUsers(icitKarsiliksizCek); }, "first", "second"},
        {"reference codes", [] { return Value("select string_agg(grup_kod, ' ' order by grup_kod) from muharef"); },
            "ALL", "ALL THERE"},
        {"an e-archive invoice by its key", [] { return YesNo(IsEArchiveReported(901) && IsEArchivePrinted(901)); },
            "yes", "yes"},
        {"open items", [] { return QString::number(ListCustomerRows({.Customers = {"120001"}}, true).size()); }, "2",
            "1"},
        {"the company's title", [] { return NeededSession().State().SirketAdi; }, "Merkez", "Merkez"},
    };
    for (const int branch : {0, 1}) {
        // Lasts for one round of the loop, so the branch is set anew before the cases are read
        // again.
        const BranchScope there(branch);
        for (const auto& each : cases)
            if (const QString found = each.read(), expected = branch ? each.branch : each.head; found != expected)
                std::printf(
                    "branch %d, %s: %s instead of %s\n", branch, each.what, qPrintable(found), qPrintable(expected)),
                    failures++;
    }
    return failures;
}
