// A received e-invoice becomes a general voucher: what it proposes, what the user completes, and that it is booked
// once.
#include "module/banking/engine/vouchers/whole_voucher.h"
#include "module/banking/rules/vouchers/voucher_numbers.h"
#include "module/dispatch/screens/tests/menu_user.h"
#include "module/edoc/engine/booking/reduced_vat.h"
#include "module/edoc/engine/exchange/tests/trading.h"
#include "module/edoc/screens/vouchers/voucher_form.h"
#include "platform/system/suite_libraries.h"
#include <barrier>
#include <thread>

using Form = TFrmEFaturaDekont;

// Taxes: code, base, amount, percent.
struct TSubtotal {
    const char* code;
    double base, amount, percent;
};

// Stores a received e-invoice as document, envelope, header and one row for each tax, and returns
// the key of the header. The number is padded to 13 digits, so 1 becomes ORF0000000000001. Each
// call needs a number of its own, because later checks find the document by it: Proposals counts
// from 100, the other tests use 1 to 9.
static int Received(int number, std::vector<TSubtotal> taxes, double payable, int currency = 0, double rate = 0)
{
    const QString official = "ORF" + QString::number(number).rightJustified(13, '0');
    const int document = edoc::Insert("tblefatura",
        {{"gib_fatirs_no", official}, {"ftirsip", "2"}, {"zarfid", "Z" + official}, {"uuid", official},
            {"sube_kodu", 0}});
    edoc::Insert("tblefatzarf", {{"zarfid", "Z" + official}, {"tip", 2}, {"durum", 1300}, {"sube_kodu", 0}});
    const int header = edoc::Insert("tblefatmas",
        {{"efatinckeyno", document}, {"ftirsip", "2"}, {"tarih", QDate(2026, 5, 4)}, {"cari_verginumarasi", PartnerTax},
            {"doviztip", currency}, {"doviztutar", currency ? payable : 0.0}, {"f_yedek2", rate},
            {"geneltoplam", payable}, {"sube_kodu", 0}});
    for (const TSubtotal& tax : taxes)
        edoc::Insert("tblefatmastax",
            {{"efatmasinc", header}, {"taxtypecode", tax.code}, {"taxableamount", tax.base}, {"taxamount", tax.amount},
                {"taxpercent", tax.percent}});
    return header;
}

// Builds what the window is given for an invoice, with 320100 as the customer's account. Envelope
// and official number are read back through the header's key, so they match what Received has
// stored.
static TDekontFaturasi AsListed(int header)
{
    const CachedRows row = edoc::Read(
        "select e.zarfid, e.gib_fatirs_no no from tblefatura e join tblefatmas m on m.efatinckeyno = e.inckeyno"
        " where m.inckeyno = $1",
        {header});
    return {header, row.Text("zarfid"), row.Text("no"), "320100"};
}

// Writes each proposed line as side, account, amount and foreign amount, with "-" for an account
// that the user has yet to enter. The due days are 0 here.
static QString Proposed(int header)
{
    QStringList lines;
    for (const TFaturaDekoTraItem& line : EFaturadanSatirlariOlustur(header, 0).Lines)
        lines +=
            QString("%1 %2 %3 %4").arg(line.B_A, line.KOD.isEmpty() ? "-" : line.KOD).arg(line.TUTAR).arg(line.DOVTUT);
    return lines.join("; ");
}

static void Proposals()
{
    // The lines follow from the tax rows and the payable amount. With 1000 + 200 of tax and 1160
    // payable, the missing 40 go to side A, and both sides reach 1200. With 1250 payable no line
    // is added, and the sides stay 50 apart.
    const struct {
        std::vector<TSubtotal> taxes;
        double payable;
        const char* lines;
        int currency = 0;
        // Multiplies the foreign amounts: at 40.05, 120 become 4806, which is 4005 for the base
        // and 801 for the tax. With a currency but a rate of 0 the amounts stay as they are, 120
        // and 120.
        double rate = 0;
    } cases[] = {
        {{{"0015", 1000, 200, 20}}, 1200, "A 320100 1200 0; B - 1000 0; B 191-01-020 200 0"},
        // a rate that the company does not have
        {{{"0015", 1000, 180, 18}}, 1180, "A 320100 1180 0; B - 1000 0; B - 180 0"},
        // 30 of special consumption tax stand in the bases 330 and 110: 22.50 and 7.50
        {{{"0071", 410, 30, 0}, {"0015", 330, 66, 20}, {"0015", 110, 11, 10}}, 517,
            "A 320100 517 0; B - 307.5 0; B 191-01-020 66 0; B - 102.5 0; B 191-01-010 11 0; B - 30 0"},
        // nine tenths of the VAT are withheld
        {{{"0015", 1000, 200, 20}, {"602", 200, 180, 90}}, 1020,
            "A 320100 1020 0; B - 1000 0; B 191-01-020 200 0; B - -180 0"},
        // 40 that are no tax are left for the user; what is missing on the other side is not
        {{{"0015", 1000, 200, 20}}, 1160, "A 320100 1160 0; B - 1000 0; B 191-01-020 200 0; A - 40 0"},
        {{{"0015", 1000, 200, 20}}, 1250, "A 320100 1250 0; B - 1000 0; B 191-01-020 200 0"},
        {{{"0015", 100, 20, 20}}, 120, "A 320100 4806 120; B - 4005 100; B 191-01-020 801 20", 1, 40.05},
        {{{"0015", 100, 20, 20}}, 120, "A 320100 120 120; B - 100 100; B 191-01-020 20 20", 1, 0},
        {{}, 50, "A 320100 50 0"},
    };
    int number = 100;
    for (const auto& one : cases)
        CHECK_SAME(Proposed(Received(number++, one.taxes, one.payable, one.currency, one.rate)), one.lines);
    // A key without a header yields no lines and no exception; the window then puts in an empty
    // line of its own.
    CHECK(EFaturadanSatirlariOlustur(-1, 0).Lines.empty());
}

// A closing "\n" in the text ends the entry. Without it the cell is still being edited on return,
// and the caller has to leave it.
static void TypeInto(Form& form, int col, int row, const char* text)
{
    form.ncgDekont->SetFocus();
    form.ncgDekont->MoveTo(col, row);
    form.Type(text);
}

// Takes one invoice through the whole window and then reads the tables. It has to book the first
// voucher of the series GD, because the expected texts and keys contain GD1.
static void FromTheWindow(TMenuUser& user)
{
    const int header = Received(1, {{"0015", 1000, 200, 20}}, 1200);
    const TDekontFaturasi invoice = AsListed(header);
    // Set before the call below, because the window is modal: these steps run while
    // EFaturadanDekontOlustur waits for it to close.
    user.inDialog = [](TForm& shown) {
        auto& form = dynamic_cast<Form&>(shown);
        CHECK_SAME(FormFaults(form).join('\n'), "");
        CHECK(!form.MarafKod->Enabled() && form.btnKaydet->Enabled());
        form.FocusControl(form.Seri);
        form.Type("ft");  // vouchers of invoices are made elsewhere
        // Saving first leaves the field, and SeriExit sends the focus back for FT, so nothing is
        // saved.
        form.btnKaydet->Click();
        CHECK(form.ActiveControl() == form.Seri);
        form.Type("\t");
        CHECK(form.ActiveControl() == form.Seri);
        form.Seri->Clear();
        form.Type("gd\t");
        CHECK_SAME(form.ncgDekont->Cells(Form::cAciklama, 2), "GD/1/ORF0000000000001");

        // An unknown account keeps the user in the cell's editor, and Escape gets him out of it.
        TypeInto(form, Form::cHesapKodu, 2, "9999\n");
        CHECK(form.ActiveControl() == form.edKod);
        form.Key(VK_ESCAPE);
        // The account may be typed without separators: 77003001 gets the form of the chart,
        // 770-03-001, before its name is looked up.
        TypeInto(form, Form::cHesapKodu, 2, "77003001\n");
        CHECK_SAME(form.ncgDekont->Cells(Form::cHesapKodu, 2) + ' ' + form.ncgDekont->Cells(Form::cHesapAdi, 2),
            "770-03-001 Müşavirlik giderleri");
        // 999 + 200 make 1199 against the customer's 1200. Saving is off as long as the sides
        // differ.
        TypeInto(form, Form::cTutar, 2, "999\n");
        CHECK(!form.btnKaydet->Enabled());
        // No Enter this time: moving the focus to the date must be enough to take the amount over.
        TypeInto(form, Form::cTutar, 2, "1000");
        form.FocusControl(form.Tarih);
        form.btnSatirEkle->Click();
        // The added line is the fourth, after customer, expense and VAT; deleting it brings back
        // the three that balance.
        form.ncgDekont->MoveTo(Form::cTutar, 4);
        form.btnSatirSil->Click();
        CHECK(form.ncgDekont->DataRowCount() == 3 && form.btnKaydet->Enabled());
        form.btnKaydet->Click();
        CHECK(form.ModalResult == mrOk);
    };
    CHECK(EFaturadanDekontOlustur(nullptr, invoice));
    user.Heard("1 numaralı dekont");
    CHECK_SAME(
        Cells("select c_m, kod, b_a, tutar, fisno, yedek1, bformcari_kodu, indkdv from tbldekotra order by sira_no"),
        "C 320100 A 1200 ORF0000000000001 H - H|M 770-03-001 B 1000 ORF0000000000001 E 320100 E|"
        "M 191-01-020 B 200 ORF0000000000001 H 320100 E");
    CHECK_SAME(Cells("select cari_kod, alacak from tblcahar where belge_no = 'GD1'"), "320100 1200");
    // Three ledger entries whose signed amounts cancel out: 1200 on one side, 1000 and 200 on the
    // other.
    CHECK_SAME(Cells("select sum(tutar), count(*) from tblmuhagec where entegrefkey like '11$%'"), "0 3");
    CHECK_SAME(Cells("select fatirs_no, cari_kodu, yedek10::json->>'FDekNo' from tblefatura where inckeyno ="
                     " (select efatinckeyno from tblefatmas where inckeyno = "
                   + QString::number(header) + ')'),
        "GD1 320100 1");
    // The invoice now carries the voucher's number, so a second attempt is refused before a window
    // opens, and the message names GD1.
    CHECK(RefusalOf([&] { EFaturadanDekontOlustur(nullptr, invoice); }).contains("GD1"));
}

// Does without a window what the user does in it: dates the lines and gives an account to those
// that have none. The result can go straight to DekontKaydet.
static TEFaturaDekont Complete(int header)
{
    TVoucherProposal proposal = EFaturadanSatirlariOlustur(header, 0);
    for (TFaturaDekoTraItem& line : proposal.Lines) {
        line.TARIH = proposal.Tarih;
        if (line.KOD.isEmpty())
            line.KOD = "770-03-001";
    }
    return {proposal.EFaturaKey, "GD", "320100", proposal.DovizTipi, proposal.Lines, {}};
}

static void InDollars()
{
    // 120 dollars at the invoice's own rate of 40 are 4800 in lira; the customer's entry holds
    // both.
    const int number = DekontKaydet(Complete(Received(6, {{"0015", 100, 20, 20}}, 120, 1, 40)));
    CHECK_SAME(Cells("select alacak, doviz_turu, doviz_tutar from tblcahar where belge_no = 'GD"
                   + QString::number(number) + "'"),
        "4800 1 120");

    // an invoice in lira on an account in dollars: 1,200 / 40 are owed
    const db::Transaction undone(Database());
    edoc::Run("update tblcasabit set dovizlimi = 'E', doviz_tipi = 1 where cari_kod = '320100'");
    // Without any rate the lira amount cannot be converted for the dollar account, so the booking
    // must be refused. The rate inserted below lets the next one through: 1200 / 40 = 30.
    edoc::Run("delete from doviz");
    CHECK(RefusalOf([] { DekontKaydet(Complete(Received(8, {{"0015", 1000, 200, 20}}, 1200))); }).contains("kuru yok"));
    edoc::Run("insert into doviz (tarih, sira, dov_alis, dov_satis, eff_alis, eff_satis)"
              " values ('2026-05-04', 1, 40, 40, 40, 40)");
    const int converted = DekontKaydet(Complete(Received(9, {{"0015", 1000, 200, 20}}, 1200)));
    CHECK_SAME(Cells("select alacak, doviz_turu, doviz_tutar from tblcahar where belge_no = 'GD"
                   + QString::number(converted) + "'"),
        "1200 1 30");
}

// Two users have the same e-invoice open.
static void BookedOnce(const TTwoCompanies& companies)
{
    const int header = Received(2, {{"0015", 100, 20, 20}}, 120);
    std::atomic<int> booked = 0, refused = 0;
    std::barrier together(2);
    const auto user = [&] {
        // Each thread logs in for itself and puts its session in force, as two users at two
        // machines would.
        const auto session = companies.LogInTo("DEMO");
        const SessionScope inForce(session.get());
        const ProgramScope program(1, 90);
        const TEFaturaDekont voucher = Complete(header);
        // Both vouchers are complete before either thread goes on, so each was proposed while the
        // invoice was still free. Only DekontKaydet can then turn one of them away.
        together.arrive_and_wait();
        // Only a warning counts as a refusal. Any other exception would leave the thread and end
        // the whole program.
        try {
            DekontKaydet(voucher);
            booked++;
        } catch (const EKorvanWarning&) {
            refused++;
        }
    };
    std::thread first(user), second(user);
    first.join();
    second.join();
    CHECK(booked == 1 && refused == 1);
    // One voucher comes from FromTheWindow and one from here, so this count depends on the order
    // in main. Equal counts show that no number was given twice.
    CHECK_SAME(Cells("select count(*), count(distinct dekont_no) from tbldekomas"), "2 2");

    // by another branch, whose voucher has the number that ours would get
    const int elsewhere = Received(7, {{"0015", 100, 20, 20}}, 120);
    // The link holds the very number that our voucher would get. An equal number must not be taken
    // for our own link; the refusal has to come all the same.
    edoc::Run("update tblefatura set fatirs_no = $1 where gib_fatirs_no = 'ORF0000000000007'",
        {"GD" + QString::number(GetSonrakiDekontNo("GD"))});
    CHECK(RefusalOf([&] { DekontKaydet(Complete(elsewhere)); }).contains("bağlanmış"));
}

static void NothingStaysOfAFailure()
{
    const int header = Received(3, {{"0015", 100, 20, 20}}, 120);
    // Counts vouchers, customer entries and linked invoices, and sums the counters, so that a rest
    // in one of these tables shows up. count(fatirs_no) leaves out nulls and so counts only
    // invoices with a link.
    const auto everything = [] {
        return Cells("select (select count(*) from tbldekomas), (select count(*) from tblcahar), (select sum(dekont_no)"
                     " from tbldekono), (select count(fatirs_no) from tblefatura)");
    };
    const QString before = everything();
    TEFaturaDekont voucher = Complete(header);
    voucher.Lines[1].KOD = "770-99-999";  // the ledger does not know it
    voucher.Lines[0].KOD = "320999";
    CHECK(RefusalOf([&] { DekontKaydet(voucher); }) != "none");
    voucher = Complete(header);
    // Makes the sides differ by 1, 121 against 120; the refusal must speak of equality.
    voucher.Lines[0].TUTAR = 121;
    CHECK(RefusalOf([&] { DekontKaydet(voucher); }).contains("eşit"));
    voucher = Complete(header);
    voucher.SERI_NO = "XX";  // a series that nobody has numbered begins with 1
    CHECK(DekontKaydet(voucher) == 1);
    CHECK(DekontSil("XX", "1", "Deneme").IsDeleted);
    // Deleting the voucher has to set the invoice's link back to null, or the invoice could not be
    // booked again.
    CHECK_SAME(Cells("select count(fatirs_no) from tblefatura where gib_fatirs_no = 'ORF0000000000003'"), "0");
    // The deleted voucher leaves the counter of its series behind. It is removed by hand, because
    // the sum of the counters is part of the comparison.
    edoc::Run("delete from tbldekono where seri_no = 'XX'");
    CHECK_SAME(everything(), before);
}

// The counter lags behind the vouchers, or has run ahead of the proposal.
static void Numbers()
{
    const db::Transaction undone(Database());
    edoc::Run("insert into tbldekono (sube_kodu, seri_no, dekont_no) values (0, 'N1', 5)");
    // 3 is free although the counter stands at 5, so the proposal is kept and the counter does not
    // go back.
    CHECK(DekontNoAyarla("N1", 3) == 3);
    CHECK_SAME(Cells("select dekont_no from tbldekono where seri_no = 'N1'"), "5");
    edoc::Run(
        "insert into tbldekotra (sube_kodu, seri_no, dekont_no, sira_no) values (0, 'N1', 5, 1), (0, 'N1', 9, 1)");
    // 5 is taken and 9 is the highest number in use, so the voucher gets 10. The counter holds the
    // next number to give and moves on to 11.
    CHECK(DekontNoAyarla("N1", 5) == 10);
    CHECK_SAME(Cells("select dekont_no from tbldekono where seri_no = 'N1'"), "11");
    CHECK(RefusalOf([] { DekontNoAyarla("N2", 1); }).contains("N2"));
}

// Puts a function of its own in place of the library's export and notes what a booking passes to
// it. Exactly one call is expected, with the period 202605 taken from the invoice's date of 4 May
// 2026.
static void ToldToTheRegisterOfReducedVat()
{
    edoc::Run("insert into tblindkdvprm (modultipi, indtip, c_yedek1) values ('D', 'B', 'E')");
    // Static, because the registered function captures nothing and may still be called after this
    // test has returned.
    static QStringList told;
    RegisterExport<bool(TBasisClass&, int, const QString&, int, int, TIndKDVKayit&, const QString&, QChar)>("IndKDV",
        "IndKDVDekontGiris",
        [](TBasisClass&, int, const QString& series, int, int line, TIndKDVKayit& record, const QString& document,
            QChar kind) {
            told += QStringList{series, QString::number(line), record.KimlikNo, record.Donem, document, kind}.join(' ');
            return true;
        });
    DekontKaydet(Complete(Received(4, {{"0015", 100, 20, 20}}, 120)));
    CHECK_SAME(told.join('|'), "GD 2 9876543217 202605 ORF0000000000004 M");
}

// Books the invoice as an expense of an export: the line that the expense type adds takes the
// place of the proposed one.
static void ExpenseOfAnExport(TMenuUser& user)
{
    user.inDialog = [](TForm& shown) {
        auto& form = dynamic_cast<Form&>(shown);
        form.FocusControl(form.Seri);
        form.Type("IH\t");
        form.FocusControl(form.txtExportRefNo);
        form.Type("EXP-7\t");
        // The field for the expense type opens only for a series set up for such expenses, and
        // stays open after the reference only if that is not empty.
        CHECK(form.MarafKod->Enabled());
        form.FocusControl(form.MarafKod);
        form.Type("NAVLUN\t");
        // Leaving the field has added a fourth line with the account of the expense type.
        CHECK_SAME(form.ncgDekont->Cells(Form::cHesapKodu, 4), "760-02-001");
        TypeInto(form, Form::cTutar, 4, "1000\n");
        // Without the proposed 1000 in row 2 the sides balance again, 1200 against 200 + 1000. The
        // expense line moves from row 4 to 3, and the stored expense must still show its 1000.
        form.ncgDekont->MoveTo(Form::cTutar, 2);
        form.btnSatirSil->Click();
        form.btnKaydet->Click();
        CHECK(form.ModalResult == mrOk);
    };
    CHECK(EFaturadanDekontOlustur(nullptr, AsListed(Received(5, {{"0015", 1000, 200, 20}}, 1200))));
    CHECK_SAME(Cells("select seri_no, masrafkod, exportrefno, tutar, cari_kodu, aciklama from tblihrmasrafdekont"),
        "IH NAVLUN EXP-7 1000 320100 IH/1/ORF0000000000005");
}

int main()
{
    const TTwoCompanies companies;
    TMenuUser user;
    const ProgramScope program(1, 90);
    // The order matters: FromTheWindow needs GD1 to be free, and BookedOnce counts on exactly one
    // voucher before its own.
    Proposals();
    FromTheWindow(user);
    BookedOnce(companies);
    NothingStaysOfAFailure();
    Numbers();
    ToldToTheRegisterOfReducedVat();
    ExpenseOfAnExport(user);
    InDollars();
    TFaturaMainForm::Of(NeededSession()).Free();
    return failures;
}
