// Documents of each kind, plain and difficult, as users type them, under the settings of a company.
#pragma once
#include "module/banking/rules/cards/payment_lines.h"
#include "module/core/format/numbers.h"
#include "module/core/settings/param_rows.h"
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/document_rules.h"
#include "module/invoice/document/extension_records.h"
#include "module/invoice/document/totals/due_dates.h"
#include "module/invoice/document/totals/withholding.h"
#include "module/invoice/posting/accounts/document_cards.h"
#include "module/invoice/posting/tests/books.h"

// Types sample documents into a company, opens them again and turns the settings they run under.
// Type builds a document with two lines, lets the entry of kDocuments adapt it, places the goods,
// applies a correction if there is one, and confirms it; Open reads it back under the same number.
// Turn toggles settings and reloads the session's parameters, so calling it twice switches a
// setting on and off again. Prepare has to run beforehand, as the documents use accounts, a
// warehouse and a dollar rate that it writes.
inline constexpr char kNumber[] = "B00000000000001";

// ---- Settings

// "PARAM.X" of the company, "FATUPRM.X" of documents, "GROUP/KEY" special ones. On becomes off, and off on.
inline void TurnOne(const QString& setting)
{
    if (setting == "nothing")
        return;
    // The row with tip 4 swaps between '120002' and '320001'; the order on the account reads it
    // when it is adapted.
    if (setting.startsWith("sub-account"))
        return void(Database().run("update tblcarialtkod set caltkod=case caltkod when '120002' then '320001' else "
                                   "'120002' end where tip=4"));
    // What counts is whether the setting is there, not its value: one that exists is removed, one
    // that does not is written as E.
    if (const QStringList pair = setting.split('/'); pair.size() == 2)
        return NeededSession().Settings().Has(pair[0], pair[1])
            ? RemoveSetting(pair[0], pair[1])
            : WriteSetting(pair[0], pair[1], "E");
    // The PARAM.MUH settings are numbers and go from 1 to 0 and back, with null taken as 0; the
    // others hold E or H, and null or anything but E becomes E. FATUPRM settings are changed in
    // both tblsfatuprm and tblafatuprm, PARAM ones in tblparam alone.
    const bool number = setting.startsWith("PARAM.MUH"), company = setting.startsWith("PARAM.");
    for (const char* table : {"tblparam", "tblsfatuprm", "tblafatuprm"})
        if (company == (QString(table) == "tblparam"))
            Database().run(QString(number ? "update %1 set %2=1-coalesce(%2,0)"
                                          : "update %1 set %2=case %2 when 'E' then 'H' else 'E' end")
                               .arg(table, setting.section('.', 1))
                               .toStdString());
}

inline void Turn(const QString& settings)
{
    for (const QString& setting : settings.split('+'))
        TurnOne(setting);
    // Reloaded once after the whole list; without this the session would go on working with the
    // settings from before.
    CurrentSession()->ParamDoldur();
    ForgetParamQueries();
}

// ---- Documents

struct TDocument {
    const char* name;
    TAltFat kind;
    // Runs after the two lines are typed, so it may change them, and before Place and a
    // correction.
    std::function<void(TGnlFat&)> adapt = {};
    // Type does not turn these: the caller has to do it before the document is typed, as
    // TWalk::Begin does.
    QStringList needs = {};  // settings
    const char* customer = "120001";
};

inline void InDollars(TGnlFat& fat)
{
    fat.Ust.DovizTip = 1;
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        line->STra_DOVTIP = 1;
        // The local price is worked out again from the rounded dollar price, so that both agree:
        // 100.05 / 40 gives 2.50, which is 100.00 again; 33.33 gives 0.83 and 33.20. The 40 is the
        // rate that Prepare writes.
        line->STra_DOVFIAT = RoundToDecimals(line->STra_BF / 40, 2);
        line->STra_BF = line->Yed_Bf = line->STra_DOVFIAT * 40;
    }
}

inline void Difficult(TGnlFat& fat)
{
    fat.Ust.Gen_Isk[1].Oran = 5;
    fat.Ust.Fat_AltM[1] = 12.34;
    TGnlKalem& line = *fat.FGnlKalemler.IlkKalem();
    line.STra_SatIsk = 7.5;
    line.STra_MALFISK = 1;
}

template <TFatTip type> void As(TGnlFat& fat) { fat.Ust.Tipi = type; }

// The random walks pick entries by index, so adding or moving one changes what a given seed tries.
inline const TDocument kDocuments[] = {
    {"sale", afSFat},
    {"sale with discounts and costs", afSFat, Difficult},
    {"sale with VAT included", afSFat, [](TGnlFat& fat) { fat.Ust.KDV_Dahilmi = true, Difficult(fat); }},
    {"sale in dollars", afSFat, InDollars, {"FATUPRM.DOVIZ_TAKIP"}},
    {"cash sale", afSFat, As<ftKapali>},
    {"sale paid by card", afSFat, As<ftKapali>, {"FATUPRM.HIZLITAHSILAT"}},
    {"cash sale on the account", afSFat, As<ftKapali>, {"FATUPRM.KAPALIFATURACARI"}},
    {"cash sale that keeps its movements", afSFat, As<ftKapali>, {"FATUPRM.C_YEDEK14", "FATUPRM.KAPALIFATURACARI"}},
    {"sale to a passer-by", afSFat, As<ftMuhtelIf>, {}, "000000000000000"},
    {"cash sale of less than was returned", afSFat,
        [](TGnlFat& fat) {
            fat.Ust.Tipi = ftKapali;
            // Thirty go back against three or four sold, so the sum of the lines is below zero;
            // Confirm takes std::fabs of the total for the payment.
            fat.FGnlKalemler.GetKalem(1)->STra_GCMIK = -30;
        }},
    {"return to a supplier", afSFat, As<ftIade>, {}, "320001"},
    {"sale in instalments", afSFat,
        [](TGnlFat& fat) {
            for (int i = 1; i <= 3; i++)
                fat.Ust.Bolor[i] = 1, fat.Ust.Gunler[i] = 30 * i;
        },
        {"FATUPRM.CARIDE_BOLUNSUN"}},
    {"sale with VAT apart", afSFat, [](TGnlFat& fat) { fat.Ust.Kod1 = 'K'; }, {"FATUPRM.KDV_AYRILSIN"}},
    {"purchase", afAFat, {}, {}, "320001"},
    {"purchase with VAT included", afAFat, [](TGnlFat& fat) { fat.Ust.KDV_Dahilmi = true, Difficult(fat); }, {},
        "320001"},
    {"purchase in dollars", afAFat, InDollars, {"FATUPRM.DOVIZ_TAKIP"}, "320001"},
    {"purchase with its VAT in the costs", afAFat, InDollars, {"FATUPRM.DOVIZ_TAKIP", "FATUPRM.KDVEKLENSIN"}, "320001"},
    {"cash purchase", afAFat, As<ftKapali>, {}, "320001"},
    {"purchase paid by card", afAFat, As<ftKapali>, {"FATUPRM.HIZLIODEME"}, "320001"},
    {"return of a customer", afAFat,
        [](TGnlFat& fat) {
            fat.Ust.Tipi = ftIade;
            for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
                line->STra_IAF = 40;
        }},
    {"sales waybill", afSIrs, As<ftAcik>},
    {"sales waybill on the account", afSIrs, As<ftAcik>, {"FATUPRM.IRS_CARI"}},
    {"purchase waybill on the account", afAIrs, As<ftAcik>, {"FATUPRM.IRS_CARI"}, "320001"},
    {"waybill with freight", afSIrs, [](TGnlFat& fat) { fat.Ust.Tipi = ftAcik, fat.Ust.OzelNakTutar = 55; },
        {"FATUPRM.OZEL_NAKLIYE"}},
    {"goods that go straight on", afAIrs,
        [](TGnlFat& fat) {
            fat.Flagler += fgTransIrs;
            fat.Ust.Tipi = ftAcik;
            fat.Ust.Cari_Kod2 = "120002";
            CHECK(CariBilgiGetir("120002", fat.Ust.TesCari, fat.FQuery2));
            Difficult(fat);
        },
        {"FATUPRM.TRANSIT_IRS"}, "320001"},
    {"purchase waybill in the ledger", afAIrs,
        [](TGnlFat& fat) {
            fat.Ust.Tipi = ftAcik;
            fat.Flagler += fgAlisIrsMuh;
            fat.Ust.AlisIrsKarsiKod = "157-01-001";
        },
        {}, "320001"},
    {"transfer to another warehouse", afLokalDepo},
    {"transfer with notes", afLokalDepo, [](TGnlFat& fat) { fat.Ek.Acik[1] = "kırılır"; }, {"FATUPRM.SATISTAEK"}, ""},
    {"issue slip", afAmbarC,
        [](TGnlFat& fat) {
            fat.Ust.CikisYeri = 'M';
            for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList())
                line->MuhasebeKodu = "770-01-010", line->STra_SIP_TURU = 'M';
        },
        {"PARAM.DEPO_TRANS_ENT"}, ""},
    {"transfer to another branch", afDepo, {}, {"PARAM.DEPO_TRANS_ENT"}},
    {"transfer on the account", afDepo, {}, {"PARAM.DEPO_TRANS_ENT", "FATUPRM.DEP_TRANS_CARIYE"}},
    {"order", afSSip},
    {"order on the account", afSSip,
        [](TGnlFat& fat) {
            fat.Ust.Yedek = 'S';
            // Read here and not fixed in the table, because the sub-account may have been turned
            // to '320001' by now.
            fat.Ust.Siparis.ChKod = Value("select caltkod from tblcarialtkod where tip=4");
            fat.Ust.Siparis.ChKodMKod = Value(
                "select c.m_kod from tblcasabit c join tblcarialtkod s on c.cari_kod=s.caltkod where s.tip=4");
        }},
};

inline void Place(TGnlFat& fat)  // where goods go
{
    TUstBilgiler& u = fat.Ust;
    u.Siparis_Test = u.FiiliTarih = u.FiyatTarihi = u.Tarih;
    u.AmbHarTur = 'C';
    for (const TGnlKalemPtr& line : fat.FGnlKalemler.KlmList()) {
        line->STra_testar = u.Tarih;
        if (fat.IsDepoBelgesi())
            line->Gir_Depo_Kodu = 2;
    }
    if (fat.FAltFat == afDepo)
        u.GirisCikisKod = {0, 1};
}

// As the totals page does it.
inline bool Confirm(TSampleDocument& d)
{
    TGnlFat& fat = d.fat;
    fat.ToplamOlustur();
    // Withholding is worked out once there are totals and changes them in turn, hence the second
    // pass with first set to false.
    if (IsTevkifatUygulanir(fat)) {
        fat.Withholding.TevkifatKDVDetayOlustur();
        fat.ToplamOlustur({.first = false});
    }
    TKartListe paid;
    // A third is paid in cash and the rest by card, taken as a difference so that both add up to
    // the total: 100 gives 33.33 and 66.67. The absolute value serves documents with a negative
    // total.
    const double total = std::fabs(fat.Ust.GenelToplam), cash = RoundToDecimals(total / 3, 2);
    paid.Satirlar = {{.Tutar = cash, .TahTipi = ttNakit},
        {.SozKodu = fat.Cards.FirmaKrediKartiVar() ? "FKART" : "POS",
            .TaksitSay = 3,
            .Tutar = RoundToDecimals(total - cash, 2),
            .KrtSozMasIncKeyNo = 1,
            .KrtSozTraIncKeyNo = 2,
            .TahTipi = ttKrediKarti}};
    TFaturaDocNumber number(&d.errors);
    // Nothing is posted when the checks fail. The payments are handed over just where the
    // document's Cards ask for them, and nullptr otherwise.
    return fat.HesapOncesiKontroller()
        && fat.HesaplaraIsle(&number,
            {.collected = fat.Cards.KrediKartiVar() ? &paid : nullptr,
                .paid = fat.Cards.FirmaKrediKartiVar() ? &paid : nullptr});
}

inline bool Type(const TDocument& document, const std::function<void(TGnlFat&)>& correct = {})
{
    TSampleDocument d(document.kind);
    // Codes that begin with 1 or 3 go to the head as they are. An empty code and one of zeros are
    // not above '0', so the head is first made for 120001 and its customer replaced below.
    d.Head(kNumber, *document.customer > '0' ? document.customer : "120001");
    d.Line("STK-001", 4, 100.05);
    d.Line("STK-003", 3, 33.33);
    if (*document.customer <= '0') {  // nobody, or somebody without a card
        d.fat.Ust.Cari = {};
        d.fat.Ust.Cari.Kod = document.customer;
        d.fat.Ust.Cari.Isim = *document.customer ? "MUHTELIF" : "";
    }
    if (document.adapt)
        document.adapt(d.fat);
    Place(d.fat);
    // Last, so that it overrides what adapt and Place have set, as a change to an opened document
    // would.
    if (correct)
        correct(d.fat);
    return Confirm(d) || d.Tell();
}

inline bool Open(TSampleDocument& d)
{
    if (!d.Load(kNumber))
        return d.Tell();
    if (d.fat.DueDates.CarideBolunsun) {
        FatuVadeOku(d.fat);
        VadeleriUsteYaz(d.fat);
    }
    return true;
}

inline void Prepare()
{
    AddBranch();
    // The insert into tblcarialtkod has no conflict clause, so a second run on the same database
    // could fail or double its rows. kdv_ozel_kodu 'K' matches the Kod1 of the sale with VAT
    // apart, and doviz gets the rate that InDollars counts with.
    for (const char* sql :
        {"insert into tblmuplan (hesap_kodu, hs_adi, agm) values ('760-01-001', 'Nakliye', 'M'), ('157-01-001', "
         "'Şubedeki mallar', 'M') on conflict do nothing",
            "insert into tblstokdp (sube_kodu,depo_kodu,depo_ismi,depo_kilitle,eksibakiye) values (0,2,'İkinci','H',"
            "'E') on conflict do nothing",
            "update tblparam set alism_hes_kod_1='760-01-001', satism_hes_kod_1='760-01-001', "
            "alismiad_hes_kod_1='760-01-001', satismiad_hes_kod_1='760-01-001', sat_hes_kod3='153-01-001'",
            "update tblsfatuprm set fat_altm1_varmi='E', fat_altm1_tanim='NAKLİYE', kdv_ozel_kodu='K', "
            "kdvckodmaske='120002'",
            "update tblafatuprm set fat_altm1_varmi='E', fat_altm1_tanim='NAKLİYE', kdv_ozel_kodu='K', "
            "kdvckodmaske='120002'",
            "insert into tblcarialtkod values ('M1','120001',3), ('M1','120002',4)",
            "update doviz set dov_alis=40, dov_satis=40, eff_alis=40, eff_satis=40 where sira=1"})
        Database().run(sql);
}
