/*
 * Tells the import wizard which columns a transfer row has: for each field a title, whether it may
 * stay empty, whether it is hidden, and its longest text or its kind of number. The answers follow
 * what the form has chosen (account and kind of transfer), the company's settings and the ledger's
 * switch for reference codes. The fields are those of TBnkHavaleExcelData, which TransferOfRow
 * later reads, so a column that is optional here needs a default or a check there.
 */
#include "module/banking/engine/transfer_import/transfer_import.h"
#include "module/banking/engine/transfers/transfer_entry.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"

static QString ImportTitle(int message) { return GetModuleMessageText(message, 37); }

// Before an account is chosen: whenever the ledger keeps reference codes.
static bool OwnAccountNeedsReference(const TTransferImport& import)
{
    // Without a chosen account there is nothing to read, and the ledger's switch REF decides. The
    // same holds when the chosen code finds no account, so the optional is not dereferenced empty.
    const auto account = import.KorHesKodu.isEmpty() ? std::nullopt : ReadBankAccount(import.KorHesKodu);
    return account ? account->RefGerekli : GetCachedParamQuery(PRM_MUHASEBE)->IsOn("REF");
}

TImportRowClass TransferImportColumns(const TTransferImport& import)
{
    using Row = TBnkHavaleExcelData;
    const TG_VClass& company = NeededSession().Company();
    // With an account chosen, the columns for own account and direction are hidden; a row then
    // leaves both empty and TransferOfRow takes KorHesKodu and Gelen from the import instead.
    const bool chosen = !import.KorHesKodu.isEmpty(), customers = import.IslemTipi == dtCariHvl;
    const bool noBank = import.IslemTipi == dtBankaHvl;  // that of the counterpart's account holds
    // Where projects are in use, the row's own project becomes a required column. Those of the
    // charge and the tax stay optional even then, because a row without these amounts needs no
    // project for them.
    const bool noProjects = NeededSession().State().ProjeUygulamasiVar != 'E';
    // The ledger accounts of charge and tax may differ from row to row, so the general switch
    // decides about their reference columns. OwnAccountNeedsReference can be more exact, as it may
    // know the one account.
    const bool noReferences = !GetCachedParamQuery(PRM_MUHASEBE)->IsOn("REF");
    // Both end in a space because they are put straight before a common title: the amount's title
    // "Tutar" becomes "İşlem Masrafı Tutar" for the charge, which keeps the headings apart.
    const QString charge = "İşlem Masrafı ", tax = "BSMV ";
    const auto title = ImportTitle;
    // clang-format off
    return {"TBnkHavaleExcelData", [] { return std::make_unique<Row>(); }, {
        IMPORT_FIELD(KorHesKodu, .Title = Msg(34730, "Own account"), .Optional = chosen, .Hidden = chosen, .MaxLength = 15),
        IMPORT_FIELD(RGTipi, .Title = Msg(34731, "Direction"), .Optional = true, .Hidden = chosen),
        IMPORT_FIELD(ReferansNo, .Title = title(354), .Optional = true, .MaxLength = 15),
        IMPORT_FIELD(BnkOpTarih, .Title = title(355), .Optional = true),
        IMPORT_FIELD(EffektifTarih, .Title = title(251), .Optional = true),
        IMPORT_FIELD(DekontNo, .Title = title(307), .Optional = true, .MaxLength = 15),
        IMPORT_FIELD(Yedek1, .Title = Msg(34732, "Customer's reference code"), .Optional = true,
            .Hidden = !customers || company.Crapkod != 'E', .MaxLength = 15),
        IMPORT_FIELD(KarsiHesKod, .Title = title(customers ? 290 : 332), .MaxLength = 15),
        IMPORT_FIELD(KarsiBankaKodu, .Title = title(358), .Optional = true, .Hidden = noBank, .MaxLength = 5),
        IMPORT_FIELD(KarsiSubeKodu, .Title = title(359), .Optional = true, .Hidden = noBank, .MaxLength = 5),
        IMPORT_FIELD(KarsiBankaHesNo, .Title = title(198), .Optional = true, .Hidden = noBank, .MaxLength = 30),
        IMPORT_FIELD(IbanNo, .Title = "IBAN", .Optional = true, .Hidden = noBank, .MaxLength = 40),
        IMPORT_FIELD(DovizTipi, .Title = title(182), .Optional = true),
        IMPORT_FIELD(DovizTutar, .Title = title(183), .Optional = true, .NDSType = ndstDovTutar),
        IMPORT_FIELD(Tutar, .Title = title(259), .NDSType = ndstTutar),
        IMPORT_FIELD(Aciklama, .Title = title(217), .Optional = true, .MaxLength = 50),
        IMPORT_FIELD(KarsiAciklama, .Title = Msg(34733, "Counterpart's description"), .Optional = true, .MaxLength = 50),
        IMPORT_FIELD(YevAciklama, .Title = Msg(34734, "Journal description"), .Optional = true, .MaxLength = 100),
        IMPORT_FIELD(MuhRefKod, .Title = title(356), .Optional = true, .Hidden = !OwnAccountNeedsReference(import)),
        IMPORT_FIELD(ProjeKodu, .Title = title(261), .Optional = noProjects, .Hidden = noProjects),
        IMPORT_FIELD(PlasiyerKodu, .Title = title(260), .Optional = true, .Hidden = company.PlasiyerVar != 'E'),
        IMPORT_FIELD(GelGidKorHesKodu, .Title = charge + title(332), .Optional = true),
        IMPORT_FIELD(GelGidMuhKodu, .Title = charge + title(119), .Optional = true),
        IMPORT_FIELD(GelGidMuhRefKod, .Title = charge + title(356), .Optional = true, .Hidden = noReferences),
        IMPORT_FIELD(GelGidProjeKodu, .Title = charge + title(261), .Optional = true, .Hidden = noProjects),
        IMPORT_FIELD(GelGidDovizTutar, .Title = charge + title(183), .Optional = true, .NDSType = ndstDovTutar),
        IMPORT_FIELD(GelGidTutar, .Title = charge + title(259), .Optional = true, .NDSType = ndstTutar),
        IMPORT_FIELD(VergiMuhKodu1, .Title = tax + title(119), .Optional = true),
        IMPORT_FIELD(VergiMuhRefKod1, .Title = tax + title(356), .Optional = true, .Hidden = noReferences),
        IMPORT_FIELD(VergiProjeKodu1, .Title = tax + title(261), .Optional = true, .Hidden = noProjects),
        IMPORT_FIELD(VergiDovizTutar1, .Title = tax + title(183), .Optional = true, .NDSType = ndstDovTutar),
        IMPORT_FIELD(VergiTutar1, .Title = tax + title(259), .Optional = true, .NDSType = ndstTutar)}};
    // clang-format on
}
