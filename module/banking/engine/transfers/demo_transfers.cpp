/*
 * Saves three ready transfers on the account GAR-TL, dated today. Each goes the way of an entered
 * one: a number is drawn, the record is completed from its bank account, then it is saved.
 */
#include "module/banking/engine/transfers/demo_transfers.h"
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/banking/engine/transfers/transfers.h"
#include "module/core/format/dates.h"
#include "module/data/dataset/xquery.h"

static void SaveDemoTransfer(THavaleKaydi record, const THavaleGirisi& entry)
{
    // The number is drawn for each record after the one before it was saved, so that the second
    // does not get the first one's.
    record.ReferansNo = SonrakiBankaLogRefNo({});
    record.BnkOpTarih = record.EffektifTarih = Today();
    record.KarsiAciklama = record.YevAciklama = record.Aciklama;
    // Without the account, or when the record cannot be completed, this transfer is left out
    // silently and the next one is tried.
    if (const auto account = ReadBankAccount("GAR-TL"); account && CompleteTransfer(record, *account, entry))
        SaveNewTransfer(record);
}

void AddDemoTransfers()
{
    SaveDemoTransfer(
        {.DekontNo = "D-1001", .Tutar = 5000, .Aciklama = "HAVALE Demo Müşteri A.Ş.", .KarsiHesKod = "120001"},
        {.Gelen = true});
    SaveDemoTransfer(
        {.DekontNo = "D-1002",
            .Tutar = 2000,
            .Aciklama = "EFT Örnek Tedarik A.Ş.",
            .KarsiHesKod = "320001",
            .KarsiBankaKodu = "0046",
            .KarsiSubeKodu = "00012",
            .KarsiBankaHesNo = "880123",
            .KarsiIBANNo = "TR230004600000000000880123",
            .GelGid = {.KorHesKodu = "GAR-TL", .MuhKodu = "770-02-001", .Tutar = 12},
            .Vergi = {.MuhKodu = "770-02-002", .Tutar = 0.6}},
        {});

    // The card's key differs from database to database, so the lowest one present is looked up
    // instead of being written here.
    TXQuery commission;
    commission.RecSQL("Select Min(INCKEYNO) From BNKKSTMAS");
    SaveDemoTransfer(
        {.DekontNo = "D-1003",
            .Tutar = 1000,
            .Aciklama = "VİRMAN Garanti masraf hesabı",
            .KarsiHesKod = "GAR-TL2",
            .MasrafTekCok = 1,
            .Masraflar = {{.MuhKodu = "780-01-001", .BnkKstIncKeyNo = commission.Fields(0).AsInteger(), .Tutar = 20},
                {.MuhKodu = "770-02-002", .Tutar = 1}}},
        {.IslemTipi = dtVirman});
}
