// The neighbour "CekSenetDizayn": it reads cheques, notes and their slips, and the engine of this folder prints them.
#include "module/core/format/amount_in_words.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/payment_papers.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"
#include "module/ui/reports/result/print_log.h"
#include "platform/base/errors.h"
#include "platform/system/suite_libraries.h"

namespace {
// Reads cheques, notes and their slips and turns them into design data for printing or for an
// e-mail. ReadPapers feeds both paths: SlipData makes a line of each paper on a slip and adds
// totals, while PaperData describes a single paper with its guarantors. Both use PaperFields and
// AddParty, so the fields of a paper have the same names in either design. The exports at the end
// wrap these two, and NewestPaperOrSlip calls them with the latest paper found. ModuleOfPapers has
// to accept the table before ReadPapers uses its name.
constexpr int receivedSlip = 1;

// Case does not matter: "mcek" gives 9. The callers rely on the order of the numbers, as `module <
// 9` means a note and 9 or 10 a cheque. The check also guards the SQL, where the table name
// becomes part of an identifier and not a quoted value.
int ModuleOfPapers(const QString& table)  // raises for any other table
{
    static const QHash<QString, int> modules{{"MSEN", 7}, {"BSEN", 8}, {"MCEK", 9}, {"BCEK", 10}};
    const auto found = modules.constFind(table.toUpper());
    if (found == modules.cend())
        RaiseWarning(Msg(35309, "There is no such cheque or note:") + ' ' + table);
    return *found;
}

// With who stands on the other side, as `party` names his column, and the name of the currency.
CachedRows ReadPapers(const QString& table, const char* party, const char* key, const QString& number)
{
    // The left joins keep a paper whose party has no card. The test on DOVTIP sits in the join and
    // not in Where, so a paper in local currency stays in the result with an empty DOVIZISMI. The
    // order, by due date and then number, is the order of the lines on a printed slip.
    return CachedRows(Database().run(
        Sql("Select P.*, C.CARI_ISIM, C.CARI_ADRES, C.CARI_ILCE, C.CARI_IL, C.VERGI_DAIRESI, C.VERGI_NUMARASI,"
            " E.TCKIMLIKNO, D.ISIM DOVIZISMI From TBL%1 P Left Join TBLCASABIT C On C.CARI_KOD = P.%2"
            " Left Join TBLCASABITEK E On E.CARI_KOD = C.CARI_KOD Left Join KUR D On P.DOVTIP > 0 And D.SIRA = P.DOVTIP"
            " Where P.SUBE_KODU = %3 And P.%4 = %5 Order By P.VADETRH, P.SC_NO",
            SqlPiece{table}, SqlPiece{party}, NeededSession().Branch(), SqlPiece{key}, number)
            .toStdString()));
}

// `party` must be the column that ReadPapers joined on; with another one Cari.Kod would name one
// account and the remaining fields describe a different one.
void AddParty(TDesignRow& values, const CachedRows& rows, const char* party)
{
    static constexpr std::pair<const char*, const char*> columns[] = {{"Cari.Unvan", "CARI_ISIM"},
        {"Cari.Adres", "CARI_ADRES"}, {"Cari.Ilce", "CARI_ILCE"}, {"Cari.Il", "CARI_IL"},
        {"Cari.VergiDairesi", "VERGI_DAIRESI"}, {"Cari.VKN", "VERGI_NUMARASI"}, {"Cari.TCKN", "TCKIMLIKNO"}};
    values.push_back({"Cari.Kod", rows.Text(party)});
    for (const auto& [field, column] : columns)
        values.push_back({field, rows.Text(column)});
}

// "0046/Akbank" is a bank with its code; of the place where a note is payable nothing goes.
QString WithoutCode(const QString& place)
{
    const QString code = place.section('/', 0, 0);
    // Without a slash section() returns the whole text as the code, so "0046" alone would pass the
    // integer test and then lose everything; contains() prevents that. Later slashes survive:
    // "12/A/B" gives "A/B". A place such as "A/B" has no number in front and stays whole.
    return place.contains('/') && IsIntegerText(code) ? place.section('/', 1) : place;
}

// Serves both a slip's lines and a single paper, so a field added here reaches both designs.
TDesignRow PaperFields(const CachedRows& rows, int row)
{
    static constexpr std::pair<const char*, const char*> texts[] = {{"No", "SC_NO"}, {"Borclu", "SC_ABORCLU"},
        {"Ilce", "CEK_ILCE"}, {"Il", "CEK_IL"}, {"Seri", "CEKSERI"}, {"Doviz", "DOVIZISMI"}, {"Aciklama1", "ACIKLAMA1"},
        {"Aciklama2", "ACIKLAMA2"}, {"Aciklama3", "ACIKLAMA3"}};
    const TNDSVal decimals = GetNDSVal();
    TDesignRow fields;
    for (const auto& [field, column] : texts)
        fields.push_back({field, rows.Text(column, row)});
    // The IBAN wins; the plain account number is used when there is none.
    const QString iban = rows.Text("IBANNO", row);
    fields.insert(fields.end(),
        {{"Banka", WithoutCode(rows.Text("YERI", row))}, {"Sube", WithoutCode(rows.Text("CEK_SUBE", row))},
            {"Hesap", iban.isEmpty() ? rows.Text("C_NUMARA", row) : iban}, {"Vade", rows.Date("VADETRH", row)},
            {"Tutar", TDesignNumber{rows.Float("TUTAR", row), decimals[ndstTutar]}},
            {"DovizTutari", TDesignNumber{rows.Float("DOVTUT", row), decimals[ndstDovTutar]}}});
    return fields;
}

// ---- A slip

void AddTotals(TDesignData& data, const CachedRows& rows)
{
    const TNDSVal decimals = GetNDSVal();
    long double sum = 0;
    // One sum per currency name, and the map's ordering makes the lines of "Dovizler" come out
    // sorted by that name.
    std::map<QString, long double> foreign;
    TOrtalamaVade due;
    int average = 0;
    for (int row = 0; row < rows.RowCount(); row++) {
        sum += rows.Float("TUTAR", row);
        // Overwritten on each pass: the call returns the average of what was added so far,
        // weighted by amount, so the value after the last row covers the whole slip.
        average = due.AddWeightedDueDay(int(rows.Date("VADETRH", row).date().toJulianDay()), rows.Float("TUTAR", row));
        // A paper without a foreign amount adds no currency line, though it is still part of the
        // sum above.
        if (rows.Float("DOVTUT", row) > 0)
            foreign[rows.Text("DOVIZISMI", row)] += rows.Float("DOVTUT", row);
    }
    // Rounded once, after adding. At two decimals 100.004 and 200.004 give 300.01, where rounding
    // each first would give 300.00. The figure and the words below both come from this value, so
    // they agree.
    const double total = RoundToDecimals(sum, decimals[ndstTutar]);
    std::vector<TDesignRow>& currencies = data.Lists["Dovizler"];
    for (const auto& [name, amount] : foreign)
        currencies.push_back(
            {{"Doviz", name}, {"DovizToplami", TDesignNumber{double(amount), decimals[ndstDovTutar]}}});
    // An average of 0 means that no day was found and becomes an empty date, not the calendar day
    // with Julian number 0.
    data.Values.insert(data.Values.end(),
        {{"Adet", TDesignNumber{double(rows.RowCount()), 0}}, {"Toplam", TDesignNumber{total, decimals[ndstTutar]}},
            {"Yaziyla", YaziIleParaWithFraction(total).trimmed()},
            {"OrtalamaVade", average ? QDate::fromJulianDay(average).startOfDay() : QDateTime()}});
}

// `storedKind` is the number kept in BORDROTIP, which differs from the `kind` that SlipData
// receives: 2 for a received slip and 3 for one given out.
void AddExplanations(TDesignRow& values, int module, int storedKind, const QString& slip)
{
    const CachedRows header(Database().run(
        Sql("Select ACIKLAMA1, ACIKLAMA2, ACIKLAMA3, PROJE_KODU From TBLBORDROMAS"
            " Where SUBE_KODU = %1 And MODULNO = %2 And BORDROTIP = %3"
            " And BORDRONO = %4",
            NeededSession().Branch(), module, storedKind, slip)
            .toStdString()));
    values.insert(values.end(),
        {{"Aciklama1", header.Text("ACIKLAMA1")}, {"Aciklama2", header.Text("ACIKLAMA2")},
            {"Aciklama3", header.Text("ACIKLAMA3")}, {"Proje", header.Text("PROJE_KODU")}});
}

TDesignData SlipData(const QString& table, const QString& slip, int kind)
{
    const int module = ModuleOfPapers(table);
    // Kind 1 is a received slip; any other value is treated as given out.
    const bool received = kind == receivedSlip;
    const char* const party = received ? "SC_VERENK" : "SC_VERILENK";
    // Party column and slip number column change together: SC_VERENK goes with SC_ALB_NO,
    // SC_VERILENK with SC_VERB_NO. Mixing the pairs would look the slip up on one side and name
    // the party of the other.
    const CachedRows rows = ReadPapers(table, party, received ? "SC_ALB_NO" : "SC_VERB_NO", slip);
    if (!rows.Found())
        RaiseWarning(Msg(35308, "There is no such slip:") + ' ' + slip);
    // Nothing reads this object, so it can act only through its construction and destruction. Keep
    // it above the title and AddTotals, whose texts are made while it exists.
    const TWordsOnPaper turkish;
    const QString title = GetModuleMessageText(received ? 782 : 810, module);
    TDesignData data{.Title = title + ' ' + slip, .LogKey = PrintLogKeyTag(plNo, slip)};
    data.Values = {{"Baslik", title}, {"No", slip}, {"Tarih", rows.Date(received ? "SC_GIRTRH" : "SC_CIKTRH")},
        {"Senet", DesignFlag(module < 9)}, {"Verildi", DesignFlag(!received)}};
    AddParty(data.Values, rows, party);
    AddTotals(data, rows);
    AddExplanations(data.Values, module, received ? 2 : 3, slip);
    AddCompanyFields(data.Values, NeededSession().Branch());
    std::vector<TDesignRow>& lines = data.Lists["Kalemler"];
    for (int row = 0; row < rows.RowCount(); row++) {
        lines.push_back(PaperFields(rows, row));
        // Numbered from 1 in the order of the query, so Sira follows the due dates.
        lines.back().push_back({"Sira", TDesignNumber{double(row + 1), 0}});
    }
    return data;
}

// ---- One cheque or note

TDesignData PaperData(const QString& table, const QString& number)
{
    const int module = ModuleOfPapers(table);
    const CachedRows rows = ReadPapers(table, "SC_VERENK", "SC_NO", number);
    if (!rows.Found())
        RaiseWarning(Msg(35309, "There is no such cheque or note:") + ' ' + number);
    // Both a currency and an amount in it are needed; with either missing, the words are written
    // from TUTAR.
    const bool foreign = rows.Integer("DOVTIP") > 0 && rows.Float("DOVTUT") > 0;
    const TWordsOnPaper turkish;
    const QString title = module < 9 ? Msg(9, 1060, "Note") : Msg(9, 1059, "Cheque");
    // Row 0 is the one described. Should several papers share the number, that is the one due
    // first, by the order of ReadPapers.
    TDesignData data{
        .Title = title + ' ' + number, .LogKey = PrintLogKeyTag(plNo, number), .Values = PaperFields(rows, 0)};
    data.Values.insert(data.Values.end(),
        {{"Baslik", title}, {"BordroNo", rows.Text("SC_ALB_NO")}, {"Duzenleme", rows.Date("SC_GIRTRH")},
            {"Borclu.TCKN", rows.Text("ASILBORCLUTCKIMLIKNO")}, {"Borclu.VKN", rows.Text("ASILBORCLUVERGI_NUMARASI")},
            {"Kendisi", DesignFlag(rows.Text("AS_C") != "C")},  // who gave it owes it
            {"Yaziyla",
                foreign ? YaziIleParaTr(GetNDSVal()[ndstDovTutar], rows.Float("DOVTUT")) + ' ' + rows.Text("DOVIZISMI")
                        : YaziIleParaWithFraction(rows.Float("TUTAR")).trimmed()}});
    AddParty(data.Values, rows, "SC_VERENK");
    AddCompanyFields(data.Values, NeededSession().Branch());
    // Guarantors are looked up by the receiving slip as well as the paper's number, in the order
    // of their keys.
    const CachedRows guarantors(Database().run(
        Sql("Select KEFIL_ISIM, TCKIMLIKNO From TBLKEFILTRA Where SUBE_KODU = %1 And BORDRO_NO = %2 And SC_NO = %3"
            " Order By INCKEYNO",
            NeededSession().Branch(), rows.Text("SC_ALB_NO"), number)
            .toStdString()));
    // Says whether "Kefiller" will have rows; without guarantors that list still exists, but
    // empty.
    data.Values.push_back({"Kefil", DesignFlag(guarantors.Found())});
    std::vector<TDesignRow>& names = data.Lists["Kefiller"];
    for (int row = 0; row < guarantors.RowCount(); row++)
        names.push_back({{"Ad", guarantors.Text("KEFIL_ISIM", row)}, {"TCKN", guarantors.Text("TCKIMLIKNO", row)}});
    return data;
}

// ---- Samples

CachedRows NewestPaper(const QString& table)
{
    // Papers without a receiving slip are left out because the caller may use SC_ALB_NO as the
    // slip to read.
    return CachedRows(Database().run(
        Sql("Select SC_NO, SC_ALB_NO From %1 Where SC_ALB_NO Is Not Null Order By SC_GIRTRH Desc, SC_NO Desc Limit 1",
            SqlPiece{table})
            .toStdString()));
}

std::optional<TDesignData> NewestPaperOrSlip(int module)
{
    // Notes are tried first, and the first table with a paper ends the search. A cheque is
    // therefore taken only when no note qualifies, even if the cheque is newer. With neither, the
    // result is empty.
    for (const QString table : {"MSEN", "MCEK"})
        if (const CachedRows paper = NewestPaper(table); paper.Found())
            return module == kPaperDesigns ? PaperData(table, paper.Text("SC_NO"))
                                           : SlipData(table, paper.Text("SC_ALB_NO"), receivedSlip);
    return {};
}
const TDesignKinds paperDesignKinds{
    {kPaperDesigns, 26078, NewestPaperOrSlip}, {kSlipDesigns, 26079, NewestPaperOrSlip}};

// ---- The exports

template <class Signature> Signature& Engine(const char* name)
{
    // The function is found by its name at run time, so the compiler cannot check that Signature
    // fits what is registered under it; keep the two in step by hand.
    return *GetModuleDLLProc<Signature>(kDesignLibrary, name);
}

// The unnamed arguments are not used here; they keep the parameter list that TCekSenetBasim
// prescribes.
bool CekSenetBasim(TBasisClass&, int module, const QString& table, int, const QString& number)
{
    return PrintWithDesign(module, PaperData(table, number));
}

bool BordroBasim(TBasisClass&, int module, const QString& table, const QString& slip, int kind)
{
    return PrintWithDesign(module, SlipData(table, slip, kind));
}

// The text comes back through `body`, while the printing exports return a bool.
void SlipAsHtml(
    TBasisClass& session, int module, const QString& table, const QString& slip, int kind, int design, QString& body)
{
    body = Engine<TEPostaBasim>("EPostaBasim")(session, module, SlipData(table, slip, kind), design);
}

void SlipAsPdf(TBasisClass& session, int module, const QString& table, const QString& slip, int kind, int design,
    const QString& folder, QString& body)
{
    // Same data as for HTML; the engine function additionally takes the folder.
    const TDesignData data = SlipData(table, slip, kind);
    body = Engine<TEPostaBasimWithPDF>("EPostaBasimWithPDF")(session, module, data, design, folder);
}

// "EPostaBasim" and "EPostaBasimWithPDF" are also names in the engine's library. They do not clash
// because these are registered under kChequeDesignLibrary, while Engine looks in kDesignLibrary.
[[maybe_unused]] const bool chequeDesignsRegistered = [] {
    RegisterExport<TCekSenetBasim>(kChequeDesignLibrary, "CekSenetBasim", CekSenetBasim);
    RegisterExport<TBordroBasim>(kChequeDesignLibrary, "BordroBasim", BordroBasim);
    RegisterExport<TBordroEPostaBasim>(kChequeDesignLibrary, "EPostaBasim", SlipAsHtml);
    RegisterExport<TBordroEPostaBasimWithPDF>(kChequeDesignLibrary, "EPostaBasimWithPDF", SlipAsPdf);
    return true;
}();
}
