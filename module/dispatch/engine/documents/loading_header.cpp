// The header of a document of loading lines: from the run, and from the order of its first line.
#include "module/core/format/dates.h"
#include "module/core/settings/shared_params.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/dispatch/engine/documents/loading_document.h"
#include "module/dispatch/rules/settings.h"
#include "module/invoice/document/conversion/gathered_header.h"
#include "module/invoice/document/customer_reads.h"
#include "module/invoice/document/links/edocument_records.h"
#include "module/invoice/document/numbers/edocument_numbers.h"

void TLoadingDocument::TakeParties()
{
    TXQuery q;
    if (const QString consignee = row.Text("YUK_TESCARI"); !consignee.isEmpty()) {
        u.Cari_Kod2 = consignee;
        CariBilgiGetir(consignee, u.TesCari, q, {.deliveryCustomer = true});
    }
    const QString customer = run.kind == afLokalDepo ? kWalkIn : row.Text("STHAR_ACIKLAMA");
    CariBilgiGetir(customer, u.Cari, q);
    u.Cari.Kod = customer;
    if (run.kind != afLokalDepo && IsCariKilitli(q, customer, 1, run.kind, 0))
        Refuse(customer + ' ' + Msg(-1369, "is locked for documents of this kind."));
}

void TLoadingDocument::TakeOfficialNumber()
{
    QString official;
    if (run.kind == afSFat || IsIhracatKayitli(Fat))
        GetGibFatIrsNo(run.kind, prm, u.Cari, official, false, u.Exporttype, u.Tipi, u.FatIrs_No, u.Tarih);
    if (run.kind != afSFat && run.eWaybill) {
        GibNoYilSonuKontrol(u.FatIrs_No, official, u.Tarih);
        u.EBelgeKont = 1;
        Fat.EIrsEkBilgiler = *run.eWaybill;
        Fat.EIrsEkBilgiler.GIB_FATIRS_NO = official;
        Fat.EIrsEkBilgiler.FATIRS_NO = u.FatIrs_No;
    }
    u.Gib_Fatirs_No = official;
}

void TLoadingDocument::TakeTransferPlaces()
{
    if (run.kind == afDepo || !run.counterAccount.isEmpty())
        u.Cari_Kod2 = run.counterAccount;
    u.GirisCikisKod = {.Cikis = u.Sube, .Giris = int16_t(run.kind == afDepo ? run.toBranch : u.Sube)};
    Fat.Save.StaysUnfinished = WaitsForItsUser(Fat);
}

// The driver that the loading order names; else one of the truck's.
QString TLoadingDocument::DriverOf(const QString& plate) const
{
    TXQuery q;
    if (const QString driver = row.Text("YUK_SOFORISIM").trimmed(); !driver.isEmpty())
        return driver;
    return q.RecSQL(Sql("Select Coalesce((Select Min(SOFORISIM) From KAMYONSOFOR Where PLAKA = %1),"
                        " (Select Min(ISIM) From KAMYONSB Where PLAKA = %1))",
               plate))
        ? q.Fields(0).AsString().trimmed()
        : QString();
}

// An e-waybill names the truck and its driver, where the user has named no others.
void TLoadingDocument::TakeVehicle(const QString& plate, const QString& driver)
{
    TEIrsEkBilgiler& vehicle = Fat.EIrsEkBilgiler;
    if (vehicle.LICENSEPLATEID.isEmpty())
        vehicle.LICENSEPLATEID = plate;
    if (vehicle.LICENSEPLATEID != plate || !vehicle.DPERSON1FIRSTNAME.isEmpty())
        return;
    // Where only one name is known, it stands as first and as family name.
    vehicle.DPERSON1FIRSTNAME = driver.contains(' ') ? driver.section(' ', 0, -2).trimmed() : driver;
    vehicle.DPERSON1FAMILYNAME = driver.section(' ', -1);
}

static const TSpecialParam severalLoadingsNamed{
    "SEVKYUKLEME", "COKLUYUKTEKRARKULLAN", 44320, "Documents name up to five of their loadings, not only the first."},
    loadingCarriesExtras{
        "SEVKYUKLEME", "FATUEKTASI", 44326, "Documents of a loading take the additional texts of the order."};

void TLoadingDocument::TakeNotes()
{
    TXQuery q;
    const auto copy = [&](int count, const QString& statement) {
        if (q.RecSQL(statement))
            for (int note = 1; note <= count; note++)
                Fat.Ek.Acik[note] = q.FieldByName(QString("ACIK%1").arg(note)).AsString();
    };
    const QString plate = row.Text("YUK_KAMYONNO").trimmed(), driver = plate.isEmpty() ? QString() : DriverOf(plate);
    if (!plate.isEmpty() && u.EBelgeKont == 1)
        TakeVehicle(plate, driver);
    if (loadingCarriesExtras.IsOn())
        copy(16,
            Sql("Select * From TBLFATUEK Where SUBE_KODU In (%1, -1) And FKOD = '6' And FATIRSNO = %2 And CKOD = %3",
                u.Sube, row.Text("FISNO"), row.Text("STHAR_ACIKLAMA")));
    else {
        if (LoadingCarriesNotes.IsOn())
            copy(10, Sql("Select * From TBLSEVKMAS Where TIP = 3 And BELGENO = %1", std::ranges::max(loadings)));
        else if (IsKumule() && !plate.isEmpty())  // the ledger then shows what each truck sold
            reference = plate.left(8);
        if (!driver.isEmpty())
            Fat.Ek.Acik[5] = driver;
        if (!plate.isEmpty())
            Fat.Ek.Acik[6] = plate;
    }
    Fat.Ek.Acik[7] = run.container;
    Fat.Ek.Acik[8] = run.note;
    if (!LoadingNumberKept.IsOn() && !LoadingsComeBack.IsOn())
        return;
    Fat.Ek.Acik[9] = severalLoadingsNamed.IsOn() ? '\'' + loadings.mid(0, 5).join("','") + '\'' : loadings.front();
}

// What was agreed in the order holds, unless its condition renews that, or the run names another one.
void TLoadingDocument::TakeTerms()
{
    const QChar inUse[] = {prm.ISKONTO3, prm.ISKONTO4, prm.ISKONTO5};
    for (int slot = 1; slot <= 3; slot++)
        if (inUse[slot - 1] == 'E') {
            u.Gen_Isk[slot].Oran = row.Number(QString("UST_GEN_ISK%1O").arg(slot));
            u.Gen_Isk[slot].Tip = row.Integer(QString("UST_GENISK%1TIP").arg(slot));
        }
    u.FiyatTarihi = row.Date("UST_FIYATTARIHI");
    u.KosulTarihi = row.Date("UST_KOSULTARIHI");
    u.KosulKodu = run.customersCondition ? QString(u.Cari.KosulKodu) : row.Text("KOSULKODU");
    u.OdeKod = run.paymentCode;
    if (RenewsConditionsOfLoadings(prm.Kosul_Uygula)) {
        for (QDateTime* day : {&u.KosulTarihi, &u.FiyatTarihi})
            if (IsZeroDate(*day))  // an order without a condition names none, and no price is found for no day
                *day = u.Tarih;
        TKosul& condition = renewal.emplace(Fat, &TKosulMas::SipFiyatGuncellensin, true).Engine();
        condition.Hazirla(u.KosulKodu, Fat);
        if (u.KosulKodu != row.Text("KOSULKODU"))
            condition.FKosulMas.SipFiyatGuncellensin = true;
    }
    if (!renewal || u.KosulKodu.isEmpty()) {
        if (u.OdeKod.isEmpty())
            u.OdeKod = row.Text("UST_ODEKOD");
        u.KosVadeGunu = int16_t(row.Integer("UST_ODEMEGUNU"));
        return;
    }
    TKosulGenel& general = renewal->Engine().FKosulGenel;
    if (general.VadeGunu != 0)
        u.OdemeGunu = general.VadeGunu;
    if (!general.OdeKod.isEmpty())
        u.OdeKod = general.OdeKod;
    if (general.IskOran[1] == 0)
        general.IskOran[1] = u.Cari.ISKONTO_ORANI;
}

void TLoadingDocument::FillHeader(const QString& number)
{
    const TBasisClass& session = NeededSession();
    Fat.Flagler += fgYukToIrs;
    u.Sube = int16_t(session.Branch());
    u.FatIrs_No = number;
    TakeParties();
    u.Tarih = u.DovBazTar = run.date;
    u.Siparis_Test = u.Entegre_Trh = run.postingDate;
    u.FiiliTarih = IsZeroDate(row.Date("D_YEDEK10")) ? run.date : row.Date("D_YEDEK10");
    u.AmbHarTur = 'B';
    u.Tipi = TFatTip(std::max(row.Integer("UST_TIPI"), int(ftAcik)));
    u.Exporttype = TIhrIthTip(row.Integer("UST_EXPORTTYPE"));
    u.Exportrefno = row.Text("UST_EXPORTREFNO");
    TakeOfficialNumber();
    u.Sabitlensin = row.Integer("UST_F_YEDEK4");
    u.KDV_Dahilmi = row.Letter("UST_KDV_DAHILMI") == 'E';
    if (run.breaks.description)
        u.Aciklama = row.Text("UST_ACIKLAMA");
    u.Kod1 = row.Letter("UST_KOD1");
    u.Kod2 = row.Letter("UST_KOD2");
    u.HalFaturasi = MarketTypeFor(run.kind, THalFatTip(row.Integer("UST_HALFAT")));
    u.SarjFaturasi = TSarjTip(row.Integer("UST_SARJFAT"));
    u.IlacFaturasi = TIlacTip(row.Integer("UST_ILACFAT"));
    u.YatirimTesvik = row.Integer("UST_EBELGETIP") == 1;
    u.IDIS = row.Integer("UST_EBELGETIP") == 2;
    if (IsTransfer(run.kind))
        TakeTransferPlaces();
    if (session.Company().PlasiyerVar == 'E')
        u.Pla_Kodu = row.Text("UST_PLA_KODU");
    if (session.State().ProjeUygulamasiVar == 'E')
        u.Proje_Kodu = row.Text(run.breaks.project ? "PROJE_KODU" : "UST_PROJE_KODU");
    TakeNotes();
    TakeTerms();
}
