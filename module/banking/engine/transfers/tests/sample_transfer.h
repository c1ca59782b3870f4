// Transfers made in code, and what they left in the tables.
#pragma once
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/banking/engine/transfers/transfers.h"
#include "module/core/format/dates.h"
#include "module/invoice/posting/tests/sample_document.h"

// Fills in what every sample shares and completes it as the entry form's rules ask. The fixed
// number is a wish: a save gives the next free one if it is taken. The named account must exist,
// for the result of reading it is used unchecked.
inline THavaleKaydi SampleTransfer(THavaleKaydi record, const THavaleGirisi& entry = {})
{
    record.ReferansNo = "HV0000000000001";
    record.BnkOpTarih = record.EffektifTarih = Today();
    record.DekontNo = "D1";
    // A sample that cannot be completed counts as a failure here, before any posting is compared.
    CHECK(
        CompleteTransfer(record, *ReadBankAccount(record.KorHesKodu.isEmpty() ? "GAR-TL" : record.KorHesKodu), entry));
    return record;
}

inline THavaleKaydi TransferWithCharges()  // 1,000 to the supplier; charge 10, tax 0.50, other charges 3 from a second
                                           // account
{
    return SampleTransfer({.Tutar = 1000,
        .KarsiHesKod = "320001",
        .GelGid = {.KorHesKodu = "GAR-TL", .MuhKodu = "770-02-001", .Tutar = 10},
        .Vergi = {.MuhKodu = "770-02-002", .Tutar = 0.5},
        .DigMas = {.KorHesKodu = "GAR-TL2", .MuhKodu = "770-02-001", .Tutar = 3}});
}

// Debit is positive; a foreign amount follows a slash.
inline void ExpectPosted(const char* what, const char* bank, const char* customer, const char* ledger)
{
    // Both %1 are replaced by the same column. A zero foreign amount adds nothing, so lira rows
    // show one figure.
    const auto foreign = [](const QString& amount) {
        return QString("||case when %1<>0 then '/'||trim_scale(%1) else '' end").arg(amount);
    };
    // Rows are listed in the order of writing, so the expected text also fixes which posting comes
    // first. No rows give null, which is expected as an empty text.
    Expect(what,
        "select string_agg(korheskodu||' '||harturu||' '||trim_scale(case ba when 'B' then tutar else -tutar end)"
            + foreign("doviztutar") + ", ', ' order by inckeyno) from bnkhestra",
        bank);
    Expect(what,
        "select string_agg(cari_kod||' '||trim_scale(borc-alacak)" + foreign("doviz_tutar")
            + ", ', ' order by inc_key_number) from tblcahar where ent_ref_key like '37%'",
        customer);
    Expect(what,
        "select string_agg(heskod||' '||trim_scale(tutar)" + foreign("dovtut")
            + ", ', ' order by sira) from tblmuhagec where kayittipi in (1,2)",
        ledger);
}

// Looks for any account, customer or ledger code whose debits and credits differ, in lira or in
// foreign money.
inline void ExpectNoBalance(const char* what)
{
    // The side is kept apart from the amount because the foreign amounts have no sign of their
    // own. Union all is needed: a plain union would merge equal rows and spoil the sums.
    Expect(what,
        "select string_agg(code, ' ') from (select code from ("
        " select korheskodu as code, case ba when 'B' then 1 else -1 end as side, tutar, doviztutar from bnkhestra"
        " union all select cari_kod, sign(borc-alacak), borc+alacak, doviz_tutar from tblcahar where ent_ref_key like "
        "'37%'"
        " union all select heskod, sign(tutar), abs(tutar), dovtut from tblmuhagec where kayittipi in (1,2)) m"
        " group by code having sum(side*tutar)<>0 or sum(side*doviztutar)<>0) open",
        "");
}
