// A mixed parcel in the editor of the lines: its contents are stored, corrected and deleted with it.
#include "module/core/format/dates.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/conversion/tests/foreign_trade.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/header/document_type.h"
#include "module/invoice/form/tests/demo_user.h"
#include "module/invoice/form/tests/parcel.h"

static const char* const kStored =
    "select string_agg(concat_ws(' "
    "',stok_kodu,trim_scale(coalesce(sthar_gcmik,0)),trim_scale(sthar_gcmik2),trim_scale(sthar_bf),case when "
    "l_yedek9>0 then "
    "(select stok_kodu from sthar p where p.inckeyno=l.l_yedek9) end),', ' order by sira) from sthar l";

static void Parcel(TTypingUser& user)
{
    Parameter("barkodluislem='E', c_yedek3='H'");
    WriteSetting("FATURA", "ENTERHEPSI", "");  // Enter stops in every field
    TGnlFatFrm* form = TGnlFatFrm::FormOlustur(nullptr, afSFat);
    Type(*form, "7\n");
    Type(*form, "120001\n");
    for (int i = 0; i < 20 && form->SayfaKontrol->ActivePage() == form->UstTS; i++)
        Type(*form, "\n");
    for (const char* keys : {"KOLI\n", "4\n", "100\n", "\n"})  // stock, parcels, price, discount
        Type(*form, keys);
    Expect("typed", kStored, "KOLI 0 4 100, STK-001 8 0 12.5 KOLI, STK-002 12 0 25 KOLI");
    CHECK(form->ActiveControl() == form->Kod && form->KalemListesi->Cells(1, 3) == "-- STK-002");
    form->Key(VK_PRIOR);
    Type(*form, "");
    CHECK(form->Kod->Text() == "KOLI");  // its contents are passed over
    form->FocusControl(form->Miktar2);
    Type(*form, "2\n");
    form->Key(VK_F5);
    Type(*form, "");
    Expect("corrected", kStored, "KOLI 0 2 100, STK-001 4 0 12.5 KOLI, STK-002 6 0 25 KOLI");
    for (const char* keys : {"KOLI\n", "3\n", "100\n", "\n"})
        Type(*form, keys);
    Expect("an equal one merges", kStored, "KOLI 0 5 100, STK-001 10 0 12.5 KOLI, STK-002 15 0 25 KOLI");
    form->Key(VK_PRIOR);
    Type(*form, "");
    form->Key(VK_F7);
    Type(*form, "");
    Expect("deleted", "select count(*)::text from sthar", "0");
    CHECK(user.told == QStringList{"Kalem silinsin mi?"});
}

// On a saved invoice nothing is written before its totals are confirmed, whatever is done to the parcel meanwhile.
static void OnSavedInvoice(TTypingUser& user)
{
    WriteSetting("FATURA", "ENTERHEPSI", "H");
    Parameter("barkodluislem='H'");  // equal lines stay apart
    user.Open(1);
    user.Header("8");
    user.Line("STK-001", "22", "50");
    user.Line("STK-003", "5", "99");
    user.Totals();
    user.Confirm();
    const char* const before = "STK-001 22 0 50, STK-003 5 0 99";
    Expect("saved", kStored, before);
    TGnlFatFrm& form = *user.Open(1);
    const auto go = [&](uint16_t key) {
        form.Key(key);
        Type(form, "");
    };
    const auto add = [&](const char* parcels) {
        user.Enter("Kod", "KOLI\n");
        user.Enter("Miktar2", QString(parcels) + '\n');
        user.Enter("Fiyat", "100\n");
        user.Enter("Kod");
    };
    form.Type("8\n");
    user.Enter("Kod");
    add("6");
    go(VK_PRIOR);
    user.Enter("Miktar2", "10\n");  // the parcel again
    user.Enter("Kod");
    go(VK_F8);
    go(VK_PRIOR);
    go(VK_PRIOR);
    user.Enter("Miktar", "4\n");  // then the line before it
    user.Enter("Kod");
    go(VK_F8);
    add("1");
    go(VK_PRIOR);
    go(VK_F7);  // one more, and away with it
    Expect("nothing is written yet", kStored, before);
    user.Totals();
    user.Confirm();
    const char* const after =
        "STK-001 22 0 50, STK-003 4 0 99, KOLI 0 10 100, STK-001 20 0 12.5 KOLI, STK-002 30 0 25 KOLI";
    Expect("confirmed", kStored, after);

    user.Open(1)->Type("8\n");  // now it has a row of its own
    user.Enter("Kod");
    user.Form()->Key(VK_PRIOR);
    Type(*user.Form(), "");
    user.Enter("Miktar2", "2\n");
    user.Enter("Kod");
    Expect("a stored parcel waits, too", kStored, after);
    user.Totals();
    user.Confirm();
    Expect("corrected", kStored,
        "STK-001 22 0 50, STK-003 4 0 99, KOLI 0 2 100, STK-001 4 0 12.5 KOLI, STK-002 6 0 25 KOLI");
}

// Parcels are counted as such: in all documents the quantity of pieces is closed for them, also in a saved one.
static void PiecesClosed(TTypingUser& user)
{
    // the supplier's waybill before his invoice: after it, it is billed at once, and takes no change; the same goods
    // on both papers of one customer would be one sale
    for (const auto& [program, customer] : {std::pair{1, "120001"}, {3, "120002"}, {4, "320001"}, {2, "320001"}}) {
        user.Open(program);
        user.Header("9", customer);
        user.Line("STK-003", "5", "99");
        user.Enter("Kod", "KOLI\n");
        user.Enter("Miktar2", "1\n");
        user.Enter("Fiyat", "100\n");
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
        user.Open(program)->Type("9\n");
        if (program % 2 == 0)  // a purchase is known by its supplier, too
            user.Enter("CariKod", QString(customer) + '\n');
        user.Enter("Kod");
        TGnlFatFrm& form = *user.Form();
        form.KalemGetir(0, false);
        CHECK(form.GnlFat->Onaylandimi() && form.Miktar->Enabled());
        form.KalemGetir(1, false);
        CHECK(form.FGnlKalem.KoliStok && !form.Miktar->Enabled() && form.Miktar2->Enabled());
    }
}

static void TypeParcel(TTypingUser& user, int program, const char* number, const char* parcel, const char* count)
{
    user.Open(program);
    user.Header(number);
    if (program == 2)
        user.Form()->DocumentType->Set(ftIade);
    user.Enter("Kod", QString(parcel) + '\n');
    user.Enter("Miktar2", QString(count) + '\n');
    if (program == 1)
        user.Enter("Fiyat", "100\n");
}

static void Finish(TTypingUser& user, const char* number, const char* total)
{
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    Expect(number,
        QString("select trim_scale(geneltoplam)::text from fatuirs where right(fatirs_no,2)='%1'").arg(number), total);
}

// What a parcel of an earlier invoice holds doesn't change with its card.
static void ContentsStay(TTypingUser& user)
{
    Parameter("barkodluislem='H'");
    TypeParcel(user, 1, "21", "KOLI", "4");
    Finish(user, "21", "480");
    Run("update tblstokkoli set bilesenstok_kodu='STK-003', miktar=5 where bilesenstok_kodu='STK-002'");
    user.Open(1)->Type("21\n");
    user.Enter("Kod");
    user.Form()->KalemGetir(0, false);
    user.Enter("Miktar2", "2\n");
    Finish(user, "21", "240");
    Expect("in proportion", QString(kStored) + " where fisno like '%021'",
        "KOLI 0 2 100, STK-001 4 0 12.5 KOLI, STK-002 6 0 25 KOLI");
}

// Two of the parcels come back with what was in them then. No more of them, nor of the goods in them. For the four
// lamps a packaging levy of 4 was paid; each brings its own back.
static void GivenBack(TTypingUser& user)
{
    Run("delete from tblkalemdetay d using tblsthar l where d.refinckeyno = l.inckeyno and d.tablotipi = 1"
        " and l.fisno like '%021' and l.stok_kodu = 'STK-001';"
        "insert into tblkalemdetay (refinckeyno, tablotipi, gekaptutar) select inckeyno, 1, 4 from tblsthar"
        " where fisno like '%021' and stok_kodu = 'STK-001'; update tblafatuprm set gekap = 'E'");
    RefreshFatParams();
    struct {
        const char *number, *stock, *count, *credited;
    } returns[] = {{"31", "KOLI", "1", "122.4"}, {"32", "STK-002", "3", "90"}, {"33", "KOLI", "1", ""},
        {"34", "STK-002", "1", ""}, {"35", "STK-001", "2", "32.4"}};
    for (const auto& each : returns) {
        user.told.clear();
        const bool parcel = !qstrcmp(each.stock, "KOLI");
        TypeParcel(user, 2, each.number, each.stock, parcel ? each.count : "0");
        if (!parcel)
            user.Enter("Miktar", QString(each.count) + '\n');
        user.Enter("IadeFatNo", "21\n");
        if (user.Form()->IadeMlyt->AsFloat() == 0)
            user.Enter("IadeMlyt", "10\n");
        user.Form()->KalemEkleDuzeltEdit->SetFocus();
        Type(*user.Form(), "");
        const bool refused = user.Form()->KalemSayisi() == 0;
        CHECK(refused == !*each.credited && refused == user.told.join(' ').contains("iade"));
        if (!refused)
            Finish(user, each.number, each.credited);
        else if (parcel) {  // the whole parcel waits for another try, not one of the goods in it
            CHECK(user.Form()->Kod->Text() == "KOLI" && user.Form()->Miktar2->AsFloat() == 1);
            CHECK(user.Form()->IadeFatNo->Text().endsWith("21") && user.Form()->KalemListesi->Cells(1, 1).isEmpty());
            user.told.clear();
            user.Form()->KalemEkleDuzeltEdit->SetFocus();
            Type(*user.Form(), "");
            CHECK(user.Form()->KalemSayisi() == 0 && user.told.join(' ').contains("iade"));
            Expect("nothing of it is stored", "select count(*)::text from sthar where fisno like '%033'", "0");
        }
    }
    user.told.clear();
}

// Lamps were bought at 40 and chairs at 90: a parcel of two and three that is missing has cost 350.
static void Missing(TTypingUser& user)
{
    Run("delete from tblkalemdetay; delete from tblsthar; delete from tblfatuirs; delete from tblstokph;"
        "update tblstokkoli set bilesenstok_kodu='STK-002', miktar=3 where bilesenstok_kodu='STK-003'");
    user.Open(2);
    user.Header("41", "320001");
    user.Line("STK-001", "10", "40");
    user.Line("STK-002", "10", "90");
    Finish(user, "41", "1560");
    user.Open(75);
    for (int i = 0; i < 20 && user.Form()->ActiveControl()->Name() != "Kod"; i++)
        Type(*user.Form(), user.Form()->ActiveControl()->Name() == "CariKod" ? "OFIS\n" : "\n");
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "1\n");
    CHECK(user.Form()->Fiyat->AsFloat() == 350 || (std::printf("%g\n", user.Form()->Fiyat->AsFloat()), false));
    user.Enter("Kod");
    Expect("at the cost of each", QString(kStored) + " where sthar_ftirsip = '8'",
        "KOLI 0 1 350, STK-001 2 0 40 KOLI, STK-002 3 0 90 KOLI");
}

// Ten per cent on parcels are for one customer alone. What is in them costs what it does when he is named first.
static void OtherCustomer(TTypingUser& user)
{
    Run("insert into tblkosulmas (kosul_kod, vadeiskveyafaiz) values ('KOLI', 'H');"
        "insert into tblkosdetay (kosul_kod, baslangictarihi, stokkodu, listefiati, orantutar, degeri) values"
        " ('KOLI', '2000-01-01', 'KOLI', 1, 'O', 10);"
        "update tblcasabit set kosulkodu = case cari_kod when '120002' then 'KOLI' end, iskonto_orani = 0");
    Parameter("c_yedek16='E', mal_fazlasi_iskonto='E'");
    int number = 51;
    for (const auto& [first, then, discount] :
        {std::tuple("120002", "", "10"), {"120001", "", "0"}, {"120001", "120002", "10"}, {"120002", "120001", "0"}}) {
        user.Open(1);
        user.Header(QByteArray::number(number), first);
        user.Enter("Kod", "KOLI\n");
        user.Enter("Miktar2", "2\n");
        user.Enter("Kod");
        if (*then) {
            user.Form()->SayfaKontrol->SelectPage(user.Form()->UstTS);
            FocusAndSelect(user.Form()->CariKod, true);
            user.Enter("CariKod", QString(then) + '\n');
        }
        user.Totals();
        user.Confirm();
        Expect(qPrintable(QString("%1 %2").arg(first, then)),
            QString(
                "select string_agg(trim_scale(coalesce(sthar_satisk, 0) * 100000)::text, ' ' order by sira) from sthar"
                " where right(fisno, 2) = '%1'")
                .arg(number++),
            QStringList(3, discount).join(' '));
    }
    Parameter("c_yedek16='H'");
}

// From five parcels on they cost ten per cent less, and one is free for each twelve. So it is for who corrects them.
static void UnderSteps(TTypingUser& user)
{
    Run("update tblkosdetay set orantutar = null, degeri = 0, rangeisk = 'E', miktut = 'M', hangiisk = 1, deger1 = 5,"
        " isk1 = 10, malfmiktar1 = 12, malfazlasi1 = 1 where kosul_kod = 'KOLI';"
        "update tblcasabit set kosulkodu = 'KOLI' where cari_kod = '120001'");
    Parameter("c_yedek16='E'");
    int number = 61;
    for (const auto& [count, corrected, discount, free] :
        {std::tuple("12", "", "10", "1"), {"2", "12", "10", "1"}, {"12", "2", "0", "0"}, {"2", "5", "10", "0"}}) {
        TypeParcel(user, 1, QByteArray::number(number), "KOLI", count);
        user.Enter("Kod");
        if (*corrected) {
            user.Form()->KalemGetir(0, false);
            user.Enter("Miktar2", QString(corrected) + '\n');
            user.Enter("Kod");
        }
        user.Totals();
        user.Confirm();
        Expect(qPrintable(QString("%1 %2").arg(count, corrected)),
            QString(
                "select string_agg(concat_ws(' ', trim_scale(coalesce(sthar_satisk, 0) * 100000), trim_scale(kkmalf),"
                " trim_scale(nullif(sthar_malfisk, 0))), ', ' order by sira) from sthar where right(fisno, 2) = '%1'")
                .arg(number++),
            *free == '1' ? QString("%1 1, %1 2, %1 3").arg(discount) : QString("%1 0, %1, %1").arg(discount));
    }
    Parameter("c_yedek16='H'");
}

// Ten per cent less for everything, and of the VAT the customer withheld nine tenths: 360 + 72 - 64.8. It is what he
// gets back.
static void AsBilled(TTypingUser& user)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Run(QString("update %1 set fat_altm2_varmi='E', fat_altm2_tanim='TEVKİFAT'").arg(table));
    RefreshFatParams();
    TypeParcel(user, 1, "71", "KOLI", "4");
    user.Enter("Kod");
    user.Totals();
    user.Enter("GenIsk1__2", "10\n");
    user.Enter("altm2", "-1\n");
    user.Confirm();
    TypeParcel(user, 2, "72", "KOLI", "4");
    user.Enter("IadeFatNo", "71\n");
    Finish(user, "72", "367.2");
    Expect("withheld",
        "select string_agg(trim_scale(fat_altm2)::text, ' ') from fatuirs where right(fatirs_no,2) in ('71','72')",
        "-64.8 -64.8");
    Expect("what each had cost",
        "select string_agg(stok_kodu || ' ' || trim_scale(sthar_iaf), ', ' order by sira) from tblsthar"
        " where right(fisno,2) = '72' and l_yedek9 > 0",
        "STK-001 40, STK-002 90");
}

// Ten lira off each parcel of 100, of whatever it holds: two are 180 and VAT. One of them comes back at its half.
static void LiraOff(TTypingUser& user)
{
    for (const char* table : {"tblsfatuprm", "tblafatuprm"})
        Run(QString("update %1 set yuzde_sorulsun='E', mal_bazi_iskontosu='E'").arg(table));
    RefreshFatParams();
    TypeParcel(user, 1, "76", "KOLI", "2");
    user.Enter("Tutarmi", " ");
    user.Enter("Iskonto1", "10\n");
    Finish(user, "76", "216");
    TypeParcel(user, 2, "77", "KOLI", "1");
    user.Enter("IadeFatNo", "76\n");
    Finish(user, "77", "108");

    // A tenth off 103, of which both goods have half a kuruş: 92.70 and VAT, when it comes back, too.
    TypeParcel(user, 1, "78", "KOLI", "1");
    user.Enter("Fiyat", "103\n");
    user.Enter("Iskonto1", "10\n");
    Finish(user, "78", "111.24");
    TypeParcel(user, 2, "79", "KOLI", "1");
    user.Enter("IadeFatNo", "78\n");
    Finish(user, "79", "111.24");
}

// Six parcels go into a carton, whoever says so and when: its barcode, the unit before or after the quantity, or a
// quantity of one that is proposed. Who passes through such a line again changes nothing.
static void Cartons(TTypingUser& user)
{
    Run("update tblstsabit set olcu_br2='KL', pay_1=1, payda_1=6 where stok_kodu='KOLI';"
        "insert into tblstokbar (barkod, stok_kodu, i_yedek1) values ('8699', 'KOLI', 2)");
    using TKeys = std::vector<std::pair<const char*, const char*>>;
    int number = 81;
    for (const auto& [settings, keys, parcels] :
        {std::tuple("farkli_birimden_giri='E', barkoddosyadanmi='E'", TKeys{{"Kod", "8699\n"}, {"Miktar2", "2\n"}}, 12),
            {"miktar_bir_gelsin='H'", {{"Kod", "KOLI\n"}, {"Miktar2", "5\n"}, {"FarkliBirim", "KL\n"}}, 30},
            {"miktar_bir_gelsin='E'", {{"Kod", "8699\n"}, {"Miktar2", "\n"}}, 6},
            {"miktar_bir_gelsin='E'", {{"Kod", "KOLI\n"}}, 1}, {"barkodluislem='E'", {{"Kod", "8699\n"}}, 6},
            {"farkli_birimden_giri='H', barkodluislem='H'", {{"Kod", "8699\n"}, {"Miktar2", "3\n"}}, 18}}) {
        Parameter(settings);
        const QByteArray typed = QByteArray::number(number++);
        user.Open(1);
        user.Header(typed);
        for (const auto& [field, text] : keys)
            user.Enter(field, text);
        for (bool again : {false, true}) {
            if (again) {
                user.Open(1)->Type(typed + "\n");
                user.Enter("Kod");
                user.Form()->KalemGetir(0, false);
                user.Enter("Miktar2", "\n");
                user.Enter("Fiyat", "\n");
            }
            user.Enter("Kod");
            user.Totals();
            user.Confirm();
            Expect(typed,
                "select string_agg(trim_scale(sthar_gcmik + sthar_gcmik2)::text, ' ' order by sira) from sthar where"
                " fisno = lpad('"
                    + typed + "', 15, '0')",
                QString("%1 %2 %3").arg(parcels).arg(2 * parcels).arg(3 * parcels));
        }
    }
    Parameter("miktar_bir_gelsin='H'");
}

// Its goods have prices of their own, 950 together: a typed one is shared as they are.
static void TypedOverOwnPrices(TTypingUser& user)
{
    Run("update tblstokkoli set bilesenozelfiyat='H'");
    const auto enter = [&](const char* parcels, const char* price) {
        user.Enter("Miktar2", QString(parcels) + '\n');
        user.Enter("Fiyat", QString(price) + '\n');
        user.Enter("Kod");
        user.Totals();
        user.Confirm();
    };
    user.Open(1);
    user.Header("701");
    user.Enter("Kod", "KOLI\n");
    enter("2", "");
    const QString stored = QString(kStored) + " where right(fisno,3)='701'";
    Expect("at their own", stored, "KOLI 0 2 100, STK-001 4 0 100 KOLI, STK-002 6 0 250 KOLI");
    for (const auto& [parcels, price, expected] :
        {std::tuple{"2", "475", "KOLI 0 2 475, STK-001 4 0 50 KOLI, STK-002 6 0 125 KOLI"},
            {"1", "", "KOLI 0 1 475, STK-001 2 0 50 KOLI, STK-002 3 0 125 KOLI"},
            {"1", "1900", "KOLI 0 1 1900, STK-001 2 0 200 KOLI, STK-002 3 0 500 KOLI"}}) {
        user.Open(1)->Type("701\n");
        user.Enter("Kod");
        user.Form()->KalemGetir(0, false);
        enter(parcels, price);
        Expect((std::string(parcels) + " at " + price).c_str(), stored, expected);
    }
    user.Open(1);  // desks at that price, which should have been parcels
    user.Header("705");
    user.Line("STK-003", "2", "475");
    user.Totals();
    user.Confirm();
    user.Open(1)->Type("705\n");
    user.Enter("Kod");
    user.Form()->KalemGetir(0, false);
    FocusAndSelect(user.Form()->Kod, true);
    user.Enter("Kod", "KOLI\n");
    enter("2", "475");
    Expect("in the place of desks", QString(kStored) + " where right(fisno,3)='705'",
        "KOLI 0 2 475, STK-001 4 0 50 KOLI, STK-002 6 0 125 KOLI");
    user.Open(1);
    user.Header("706");
    user.Enter("Kod", "KOLI\n");
    enter("2", "");
    TypeParcel(user, 2, "707", "KOLI", "1");
    user.Enter("IadeFatNo", "706\n");
    user.Enter("Fiyat", "475\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    Expect("taken back for a half", QString(kStored) + " where right(fisno,3)='707'",
        "KOLI 0 1 475, STK-001 2 0 50 KOLI, STK-002 3 0 125 KOLI");
    Parameter("tutardan_birim_fiata='E'");  // what they cost together
    user.Open(1);
    user.Header("702");
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "2\n");
    user.Enter("Tutar", "950\n");
    user.Enter("Kod");
    Expect("by their amount", QString(kStored) + " where right(fisno,3)='702'",
        "KOLI 0 2 475, STK-001 4 0 50 KOLI, STK-002 6 0 125 KOLI");
    Parameter("tutardan_birim_fiata='H'");
    Run("update tblstokkoli set bilesenozelfiyat='E', oran=null");  // nobody has said who bears how much
    user.Open(1);
    user.Header("703");
    user.Enter("Kod", "KOLI\n");
    enter("2", "475");
    Expect("without shares", QString(kStored) + " where right(fisno,3)='703'",
        "KOLI 0 2 475, STK-001 4 0 50 KOLI, STK-002 6 0 125 KOLI");
    Run("delete from tblsthar; update tblstsabit set alis_fiat1=0, alis_fiat2=0, alis_fiat3=0, alis_fiat4=0");
    user.Open(2);
    user.Header("704", "320001");
    user.Enter("Kod", "KOLI\n");
    enter("2", "190");
    Expect("bought for the first time", QString(kStored) + " where right(fisno,3)='704'",
        "KOLI 0 2 190, STK-001 4 0 20 KOLI, STK-002 6 0 50 KOLI");
}

// Who puts the date right and wants its prices is asked whether the parcel takes its new one, too.
static void AnotherDay(TTypingUser& user)
{
    Run("insert into tblstokfiat (stokkodu,a_s,bastar,sube_kodu,fiyat1,fiyatdoviztipi,olcubr)"
        " values ('KOLI','S',current_date,-1,480,0,1)");
    user.Open(1);
    user.Header("801");
    user.Enter("Tarih");
    user.Form()->Tarih->SetDate(Today().addDays(-1));
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "1\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    const auto move = [&](int days) {
        user.told.clear();
        user.Open(1)->Type("801\n");
        user.Enter("Tarih");
        user.Form()->Tarih->SetDate(Today().addDays(days));
        user.Enter("Kod");
        const bool asked = user.told.join(' ').contains("yeni fiyatı alsın mı: KOLI?");
        user.Totals();
        user.Confirm();
        return asked;
    };
    const auto dearer = [] {
        Expect("priced anew", QString(kStored) + " where right(fisno,3)='801'",
            "KOLI 0 1 480, STK-001 2 0 60 KOLI, STK-002 3 0 120 KOLI");
    };
    CHECK(!move(-2) && move(0));  // of which the first has the same price
    dearer();
    WriteSetting("FATURA", "KARMAKOLIGUNCELLE", "E");  // it always does
    CHECK(!move(-2) && !move(0));
    dearer();
    WriteSetting("FATURA", "KARMAKOLIGUNCELLE", "");
    Run("delete from tblstokfiat where stokkodu='KOLI'");
}

// Lamps cost 3 dollars, alone and in a parcel that holds goods at their own prices: at the selling rate, by which the
// company's sales go.
static void InDollars(TTypingUser& user)
{
    Run("update tblstokkoli set bilesenozelfiyat='H'; update tblstokfiat set fiyat1=3, fiyatdoviztipi=1 where"
        " stokkodu='STK-001' and a_s='S'; delete from doviz; insert into doviz (tarih, sira, dov_alis, dov_satis,"
        " eff_alis, eff_satis) values (current_date, 1, 40, 42, 40, 42)");
    Parameter("doviz_takip='E', doviz_takip_hangisi=2");
    user.Open(1);
    user.Header("901");
    user.Line("STK-001", "1", "");
    user.Enter("Kod", "KOLI\n");
    user.Enter("Miktar2", "1\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    Expect("in dollars",
        "select string_agg(trim_scale(sthar_bf) || ' ' || trim_scale(sthar_dovfiat), ', ' order by sira) from sthar"
        " where right(fisno,3)='901' and stok_kodu='STK-001'",
        "126 3, 126 3");
}

// Goods that wait for customs are counted apart, and follow their parcels there.
static void AtCustoms(TTypingUser& user)
{
    InstallForeignTrade();
    Parameter("ihrexportmik='H'");
    TypeParcel(user, 3, "95", "KOLI", "4");
    user.Enter("Fiyat", "100\n");
    Finish(user, "95", "480");
    Run("update tblfatuirs set tipi=6, exporttype=1 where right(fatirs_no,2)='95'");
    Run("update tblsthar set exportmik=sthar_gcmik, sthar_gcmik=0 where right(fisno,2)='95' and l_yedek9>0");
    user.Open(3)->Type("95\n");
    user.Enter("Kod");
    user.Form()->KalemGetir(0, false);
    user.Enter("Miktar2", "2\n");
    user.Enter("Kod");
    user.Totals();
    user.Confirm();
    Expect("fewer are held",
        "select string_agg(concat_ws(' ', stok_kodu, trim_scale(sthar_gcmik), trim_scale(exportmik), "
        "trim_scale(sthar_bf)),"
        " ', ' order by sira) from sthar where right(fisno,2)='95' and l_yedek9>0",
        "STK-001 0 4 12.5, STK-002 0 6 25");
}

// Without its parcel nothing is left of a saved invoice: he is asked what he is asked for any only line.
static void Alone(TTypingUser& user)
{
    user.Open(1)->Type("54\n");
    user.Enter("Kod");
    user.Form()->KalemGetir(0, true);
    user.told.clear();
    user.Form()->Key(VK_F7);
    Type(*user.Form(), "");
    CHECK(user.told.join(' ').contains("tek kalemi"));
    Expect("cancelled", "select count(*)::text from fatuirs where right(fatirs_no, 2) = '54'", "0");
}

int main()
{
    const db::TestDatabase company;
    AddParcel(company.login());
    return Work(company,
        {Parcel, OnSavedInvoice, PiecesClosed, ContentsStay, GivenBack, Missing, OtherCustomer, Alone, UnderSteps,
            AsBilled, LiraOff, Cartons, AnotherDay, AtCustoms, TypedOverOwnPrices, InDollars});
}
