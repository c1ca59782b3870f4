/*
 * Prints transfers and mails them to customers, with the designs of kBankDesigns or as a standard
 * mail. TransferFields turns a row into the named values that a design can use, and printing,
 * designed mails and the sample record all go through it. A single transfer is handled by
 * TBankaBasimObj, which reads the record when it is made and supplies the recipients, password and
 * contents to its base class. A list skips that class and prints row by row within one TBulkPrint.
 */
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/mail/html_page.h"
#include "platform/base/errors.h"
#include "platform/system/paths.h"

static QString TransferTitle(const CachedRows& rows, int row)
{
    if (rows.Integer("ISLEMTIPI", row) == dtVirman)
        return "Virman";
    // A reverse record has the opposite BA, and the second test turns it back, so it bears the
    // title of the transfer that it undoes. H3 has 'B' and TERSKAYIT on: true != true is false,
    // which gives "Gönderilen".
    const bool incoming = (rows.Text("BA", row) == "B") != rows.IsOn("TERSKAYIT", row);
    return incoming ? "Gelen Havale / EFT" : "Gönderilen Havale / EFT";
}

static std::vector<TDesignRow> TransferCharges(const CachedRows& rows, int row)
{
    std::vector<TDesignRow> charges;
    const auto add = [&](const QString& name, double amount) {
        if (amount != 0)
            charges.push_back({{"Ad", name}, {"Tutar", TDesignNumber{amount, GetNDSVal()[ndstTutar]}}});
    };
    // With 1 here the charges are kept in rows of their own, and these replace the three fixed
    // columns below. The left join keeps a charge whose account is not in muplan; it then shows
    // the code instead of a name.
    if (rows.Integer("MASRAFTEKCOK", row) == 1) {
        const CachedRows several(Database().run("select coalesce(hs_adi, muhkodu) ad, tutar from bnkmsrf"
                                                " left join muplan on hesap_kodu=muhkodu where referansno=$1"
                                                " order by bnkmsrf.inckeyno",
            {rows.Text("REFERANSNO", row).toStdString()}));
        for (int i = 0; i < several.RowCount(); i++)
            add(several.Text("AD", i), several.Float("TUTAR", i));
        return charges;
    }
    add("İşlem Masrafı", rows.Float("GELGIDTUTAR", row));
    add("BSMV", rows.Float("VERGITUTAR1", row));
    add(rows.IsOn("DIGMASTUTARDUS", row) ? "Diğer Masraflar (tutardan düşülür)" : "Diğer Masraflar",
        rows.Float("DIGMASTUTAR", row));
    return charges;
}

static TDesignData TransferFields(const CachedRows& rows, int row, TDesignRow company)
{
    static constexpr std::pair<const char*, const char*> texts[] = {{"No", "REFERANSNO"}, {"DekontNo", "DEKONTNO"},
        {"TersNo", "TERSREFERANSNO"}, {"Aciklama", "ACIKLAMA"}, {"Proje", "PROJEKODU"}, {"Doviz", "DOVIZISMI"},
        {"Hesap.Kod", "KORHESKODU"}, {"Hesap.Ad", "H_ACIKLAMA"}, {"Hesap.Banka", "H_BANKA"}, {"Hesap.Sube", "H_SUBE"},
        {"Hesap.No", "H_HESAPNO"}, {"Hesap.IBAN", "H_IBAN"}, {"Karsi.Kod", "KARSIHESKOD"},
        {"Karsi.Ad", "CLC_ACIKLAMA"}};
    // Between two accounts at one bank the transfer itself names neither bank nor number of the other.
    static constexpr std::tuple<const char*, const char*, const char*> counterparts[] = {
        {"Karsi.Banka", "CLC_BANKAADI", "O_BANKA"}, {"Karsi.Sube", "CLC_SUBEADI", "O_SUBE"},
        {"Karsi.No", "KARSIBANKAHESNO", "O_HESAPNO"}, {"Karsi.IBAN", "KARSIIBANNO", "O_IBAN"}};
    const TWordsOnPaper turkish;
    const QString number = rows.Text("REFERANSNO", row), title = TransferTitle(rows, row);
    const TNDSVal decimals = GetNDSVal();
    // A transfer in local money gets 0 for the foreign amount and the rate, whatever its columns
    // hold.
    const bool foreign = rows.Integer("DOVIZTIPI", row) > 0;
    TDesignData data{
        title + ' ' + number, TransferLogKey(number), std::move(company), {{"Masraflar", TransferCharges(rows, row)}}};
    for (const auto& [name, column] : texts)
        data.Values.push_back({name, rows.Text(column, row)});
    // Each of the four falls back by itself: a transfer that gives the other side's bank but no
    // IBAN keeps its bank and takes just the IBAN from the account.
    for (const auto& [name, named, ofAccount] : counterparts)
        data.Values.push_back({name, rows.Text(rows.Text(named, row).isEmpty() ? ofAccount : named, row)});
    data.Values.insert(data.Values.end(),
        {{"Baslik", title}, {"Tarih", rows.Date("BNKOPTARIH", row)}, {"Valor", rows.Date("EFFEKTIFTARIH", row)},
            {"TersKayit", DesignFlag(rows.IsOn("TERSKAYIT", row))},
            {"Tutar", TDesignNumber{rows.Float("TUTAR", row), decimals[ndstTutar]}},
            {"TutarYazi", YaziIleParaWithFraction(rows.Float("TUTAR", row)).trimmed()},
            {"DovizTutar", TDesignNumber{foreign ? rows.Float("DOVIZTUTAR", row) : 0, decimals[ndstDovTutar]}},
            {"Kur", TDesignNumber{foreign ? rows.Float("KUR", row) : 0, decimals[ndstKur]}}});
    return data;
}

static TDesignRow OwnCompanyFields()
{
    TDesignRow company;
    AddCompanyFields(company, NeededSession().Branch());
    return company;
}

static std::optional<TDesignData> NewestTransfer(int)
{
    // Serves as the sample record for designs. Max answers one row even for a branch without
    // transfers, but with a null number; no transfer is found for it and the answer is nullopt.
    const CachedRows newest(Database().run("Select Max(REFERANSNO) NO From TBLBNKLOGTRA Where SUBE_KODU = $1",
        {std::to_string(NeededSession().Branch())}));
    const CachedRows transfer = ReadTransferRow(newest.Text("NO"));
    return transfer.Found() ? std::optional(TransferFields(transfer, 0, OwnCompanyFields())) : std::nullopt;
}
static const TDesignKinds transferDesignKinds{{kBankDesigns, 26081, NewestTransfer}};

void HavaleEftBasimCagir(const QString& ReferansNo)
{
    // An empty number is passed over quietly, while one without a record raises a warning in the
    // constructor.
    if (!ReferansNo.isEmpty())
        TBankaBasimObj(ReferansNo, false).Print();
}

void HavaleEftBasimCagir(const TTransferList& list, const TTransferChoice& choice)
{
    const CachedRows rows = ReadTransferRows(list, choice, true);
    const TDesignRow company = OwnCompanyFields();
    TBulkPrint job;
    // A false answer ends the whole run: the rows after it are not printed and Finish is not
    // called. The company's fields are read once before the loop and copied for each page.
    for (int row = 0; row < rows.RowCount(); row++)
        if (!PrintWithDesign(kBankDesigns, TransferFields(rows, row, company)))
            return;
    job.Finish();
}

void HavaleEftDizaynYazdir(const QString& ReferansNo) { TBankaBasimObj(ReferansNo, true).Print(); }

TBankaBasimObj::TBankaBasimObj(const QString& ReferansNo, bool mail)
    : TDizaynBasimObj(mail, icitNone), record(ReadTransferRow(ReferansNo))
{
    // Stopping here lets the other methods read the first row of the record without asking whether
    // it exists.
    if (!record.Found())
        RaiseWarning(ReferansNo + ": " + Msg(-1429, "No such record"));
}

QString TBankaBasimObj::GetDLLName() const { return kDesignLibrary; }
QString TBankaBasimObj::PdfPassword() const { return GetCariPdfPassword(record.Text("KARSIHESKOD")); }

bool TBankaBasimObj::DizaynBasim()
{
    return PrintWithDesign(kBankDesigns, TransferFields(record, 0, OwnCompanyFields()));
}

void TBankaBasimObj::EPostaHazirlik()
{
    EPostaDisIslemTipi = disitCariHvl;
    EPostaKonu = "Havale-Eft Bilgileri";
    // For other kinds IrtibatList is left as it is.
    if (record.Integer("ISLEMTIPI") == dtCariHvl)  // a bank account may have the code of a customer
        IrtibatList = GetCariEmailAddressesForDesign(record.Text("KARSIHESKOD"), disitCariHvl);
}

void TBankaBasimObj::StandartEPosta()
{
    const auto amount = [&](const char* column, TNDSType kind) {
        return FormatNDSValue(record.Float(column), GetNDSVal()[kind]);
    };
    const std::pair<int, QString> facts[] = {{354, record.Text("REFERANSNO")},
        {355, DateText(record.Date("BNKOPTARIH"))}, {307, record.Text("DEKONTNO")}, {361, record.Text("BA")},
        {297, record.Text("CLC_ACIKLAMA")}, {259, amount("TUTAR", ndstTutar)}, {362, record.Text("DOVIZTIPI")},
        {258, amount("DOVIZTUTAR", ndstDovTutar)}, {217, record.Text("ACIKLAMA")}, {356, record.Text("MUHREFKOD")},
        {261, record.Text("PROJEKODU")}, {290, record.Text("KARSIHESKOD")}};
    THTML page;
    // The title follows BA alone. Unlike TransferTitle it does not turn the direction of a reverse
    // record.
    page.InitPage(GetModuleMessageText(record.Text("BA") == "B" ? 327 : 326, 37));  // as the customer sees it
    page.OpenTable();
    for (const auto& [label, value] : facts)
        page.Fact(GetModuleMessageText(label, 37), value);
    page.Wrt(htTable, hoStop);
    page.DonePage();
    GorselMi = false;
    HTMLContent = page.GetHtmlText();
}

void TBankaBasimObj::DizaynEPosta()
{
    const TDesignData data = TransferFields(record, 0, OwnCompanyFields());
    // The kind of design decides which library function makes the mail: EPostaBasim for one that
    // is not visual, EPostaBasimWithPDF for a visual one, which also gets the temporary folder.
    // GorselMi must be set before both tests. If the library lacks the function, HTMLContent stays
    // as it was.
    GorselMi = IsVisualDesign(EPostaDizaynId);
    if (const auto asHtml = GetProcFromDLL<TEPostaBasim>("EPostaBasim"); asHtml && !GorselMi)
        HTMLContent = asHtml(NeededSession(), kBankDesigns, data, EPostaDizaynId);
    if (const auto asPdf = GetProcFromDLL<TEPostaBasimWithPDF>("EPostaBasimWithPDF"); asPdf && GorselMi)
        HTMLContent = asPdf(NeededSession(), kBankDesigns, data, EPostaDizaynId, GetTempFolder());
}
