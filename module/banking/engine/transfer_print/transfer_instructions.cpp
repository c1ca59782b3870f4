/*
 * Fills a Word template with one stored transfer or a chosen list of them and answers the merged
 * document. Both forms of TalimatBasim read their rows and pass them to MergeInstructions, which
 * first sums the whole list and then adds one merge record for each row. Plain texts are copied by
 * a table of field and column names, while dates, amounts and totals are formatted on the way. The
 * check of the template's currency and the log settings are handed over before Merge is called,
 * because they take effect during it.
 */
#include "module/banking/engine/transfer_print/transfer_instructions.h"
#include "module/banking/engine/transfer_print/mail_merge.h"
#include "module/banking/rules/accounts/bank_accounts.h"
#include "module/core/format/amount_in_words.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"

// The last ten are those of loans, which share the templates: a transfer leaves them empty.
static const char* const InstructionFields =
    "nmfsirketismi;nmftarih;nmfbankaismi;nmfbankasubeismi;nmftcmbbankaismi;nmftcmbbankasubeismi;nmfmusterino;"
    "nmfbankahesno;nmfibanno;nmfkarsiibanno;nmfswiftkodu;nmfulkeismi;nmfsehirismi;nmfislemtarih;nmfkarsicariismi;"
    "nmfkarsibankaismi;nmfkarsibankasubeismi;nmfkarsibankahesno;nmfkarsiswiftkodu;nmfkarsiulkeismi;nmfkarsisehirismi;"
    "nmfdovizismi;nmfdoviztutar;nmftutar;nmftoplamtutar;nmftoplamdoviztutar;nmfcarivergino;nmfcarivergidairesi;"
    "nmftoplamtutaryazi;nmftoplamdoviztutaryazi;nmftutaryazi;nmfdekontno;nmfreferansno;nmfdoviztutaryazi;"
    "nmfkarsibankasubekodu;nmfEffektifTarih;nmfKur;nmfhesaptipi;nmfaciklama;nmfIslemSirasi;nmfToplamIslemSayisi;"
    "nmfcaritckimlikno;nmftoplamtaksit;nmfkredikalantutar;nmfkredikalandoviztutar;nmftaksittutar;nmftaksitdoviztutar;"
    "nmfhangitaksit;nmfkredikalantutaryazi;nmfkredikalandoviztutaryazi;nmftaksittutaryazi;nmftaksitdoviztutaryazi";

// These columns are copied as text. A field that has to be formatted or computed is set by hand in
// MergeInstructions instead. Each field named here also stands in InstructionFields, so a new one
// goes into both.
static constexpr std::pair<const char*, const char*> InstructionColumns[] = {{"nmfbankaismi", "H_BANKA"},
    {"nmfbankasubeismi", "H_SUBE"}, {"nmftcmbbankaismi", "H_TCMBBANKA"}, {"nmftcmbbankasubeismi", "H_TCMBSUBE"},
    {"nmfmusterino", "H_MUSTERINO"}, {"nmfbankahesno", "H_HESAPNO"}, {"nmfibanno", "H_IBAN"},
    {"nmfswiftkodu", "H_SWIFT"}, {"nmfulkeismi", "H_ULKE"}, {"nmfsehirismi", "H_SEHIR"}, {"nmfkarsicariismi", "C_ISIM"},
    {"nmfcarivergino", "C_VERGINO"}, {"nmfcarivergidairesi", "C_VERGIDAIRESI"}, {"nmfcaritckimlikno", "C_TCKN"},
    {"nmfkarsibankaismi", "CLC_BANKAADI"}, {"nmfkarsibankasubeismi", "CLC_SUBEADI"}, {"nmfkarsiswiftkodu", "K_SWIFT"},
    {"nmfkarsiulkeismi", "K_ULKE"}, {"nmfkarsisehirismi", "K_SEHIR"}, {"nmfkarsibankasubekodu", "K_SUBEKODU"},
    {"nmfkarsibankahesno", "KARSIBANKAHESNO"}, {"nmfkarsiibanno", "KARSIIBANNO"}, {"nmfdovizismi", "DOVIZISMI"},
    {"nmfdekontno", "DEKONTNO"}, {"nmfreferansno", "REFERANSNO"}, {"nmfaciklama", "ACIKLAMA"}};

static QString BankAccountTypeName(int type)
{
    static constexpr int later[] = {8, 2156, 2157, 2330, 2331, 2822, 2981};
    // Types below dtKrediKart have consecutive messages from 231 on; from there the table is used,
    // so dtKrediKart itself gives 8 and the next type 2156. The table has seven entries, so a type
    // added after dtFon needs both a new entry and a new upper bound here.
    if (type < 0 || type > dtFon)
        return {};
    return GetModuleMessageText(type < dtKrediKart ? 231 + type : later[type - dtKrediKart], 37);
}

static QString InstructionNumber(double value, TNDSType kind)
{
    return FormatNDSValue(value, GetNDSVal()[kind], GetNDSOndalikTipi());
}

// "nmftutar", "nmfdoviztutar" and both in words, or the same after "nmftoplam".
static void SetInstructionAmounts(TMailMerge& merge, const QString& prefix, double local, double foreign)
{
    merge.SetFieldValue(prefix + "tutar", InstructionNumber(local, ndstTutar));
    merge.SetFieldValue(prefix + "doviztutar", InstructionNumber(foreign, ndstDovTutar));
    merge.SetFieldValue(prefix + "tutaryazi", YaziIleParaWithFraction(local));
    merge.SetFieldValue(prefix + "doviztutaryazi", YaziIleParaTr(GetNDSVal()[ndstDovTutar], foreign));
}

// The bank pays what the order names, so that is the money of the account.
static void NeedAmountOfAccount(const QStringList& fields, const QString& currency)
{
    const auto names = [&](std::initializer_list<const char*> amounts) {
        return std::ranges::any_of(amounts, [&](const char* amount) { return fields.contains(amount); });
    };
    const bool local = names({"nmftutar", "nmftoplamtutar", "nmftutaryazi", "nmftoplamtutaryazi"}),
               foreign = names(
                   {"nmfdoviztutar", "nmftoplamdoviztutar", "nmfdoviztutaryazi", "nmftoplamdoviztutaryazi"});
    // An empty currency means an account in local money. The template is refused when it names
    // amounts in the other money and none in that of the account: for a USD account "nmftutar"
    // alone is refused, but "nmftutar" with "nmfdoviztutar" passes. A template that names no
    // amount at all passes too.
    if (currency.isEmpty() ? foreign && !local : local && !foreign)
        RaiseWarning(Msg(34738, "The account is kept in %1, and this template names no such amount.")
                         .arg(currency.isEmpty() ? NeededSession().State().TamParaBr : currency,
                             currency.isEmpty() ? "talimat.docx" : "talimat_doviz.docx"));
}

static QString MergeInstructions(const QString& templateFile, const CachedRows& rows, int count)
{
    if (!rows.Found())
        return {};
    // Summed before the first record is added, because each record carries the totals of the whole
    // list: for 1234.56 and 100, both records say 1.334,56.
    long double total = 0, foreignTotal = 0;
    for (int row = 0; row < rows.RowCount(); row++) {
        total += rows.Float("TUTAR", row);
        foreignTotal += rows.Float("DOVIZTUTAR", row);
    }
    TMailMerge merge;
    merge.SetColumns(InstructionFields);
    for (int row = 0; row < rows.RowCount(); row++) {
        merge.Append();
        for (const auto& [field, column] : InstructionColumns)
            merge.SetFieldValue(field, rows.Text(column, row));
        merge.SetFieldValue("nmfsirketismi", NeededSession().State().SirketAdi);
        merge.SetFieldValue("nmftarih", DateText(Today()));
        merge.SetFieldValue("nmfislemtarih", DateText(rows.Date("BNKOPTARIH", row)));
        merge.SetFieldValue("nmfEffektifTarih", DateText(rows.Date("EFFEKTIFTARIH", row)));
        merge.SetFieldValue("nmfhesaptipi", BankAccountTypeName(rows.Integer("H_HESAPTIPI", row)));
        merge.SetFieldValue("nmfIslemSirasi", QString::number(row + 1));
        merge.SetFieldValue("nmfToplamIslemSayisi", QString::number(count));
        SetInstructionAmounts(merge, "nmf", rows.Float("TUTAR", row), rows.Float("DOVIZTUTAR", row));
        SetInstructionAmounts(merge, "nmftoplam", double(total), double(foreignTotal));
        // The rate is the average over the list, weighted by amount, and the same on each record:
        // 4020 / 100.5 gives 40. Without foreign amounts there is nothing to divide by, and the
        // field stays unset.
        if (foreignTotal > 0)
            merge.SetFieldValue("nmfKur", InstructionNumber(double(total / foreignTotal), ndstKur));
    }
    merge.SetDocumentName(templateFile);
    merge.OnlyOneCopy = true;
    // The currency is taken from the first row and applied to the whole list, so the rows must
    // belong to accounts in one currency. NeedAmountOfAccount raises a warning, which ends the
    // merge.
    merge.Kontrol = [currency = rows.Text("DOVIZISMI")](const QStringList& fields) {
        NeedAmountOfAccount(fields, currency);
    };
    merge.Sablon = templateFile;
    // A list is logged under its last record: one of H1 and H2 is found under H2.
    merge.Key = TransferLogKey(rows.Text("REFERANSNO", rows.RowCount() - 1));
    merge.LogTutulsun = BankaGenelParametreleri()->IsOn("YEDEK4");
    merge.Merge();
    return merge.WordDocument();
}

QString TalimatBasim(const QString& templateFile, const QString& ReferansNo)
{
    return MergeInstructions(templateFile, ReadTransferRow(ReferansNo), 0);
}

QString TalimatBasim(const QString& templateFile, const TTransferList& list, const TTransferChoice& choice)
{
    // The false leaves reverse records out, so that the bank is not told to pay one;
    // HavaleEftBasimCagir passes true and prints them.
    const CachedRows rows = ReadTransferRows(list, choice, false);
    return MergeInstructions(templateFile, rows, rows.RowCount());
}
