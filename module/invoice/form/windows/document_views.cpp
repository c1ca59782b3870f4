/*
 * Builds the catalogue of document lists from a fixed table of database views. BuildNldvCatalogue
 * walks that table, passes over views of other modules and those that the database lacks, and
 * makes one list of each that remains. AddColumns then asks the database which columns the view
 * has and gives them captions and number formats; AddActions attaches the commands, with the row
 * columns that feed them. The order of those parameters is a contract with TNLDVForm, which reads
 * the values by position.
 */
#include "module/invoice/form/windows/document_views.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/dialect.h"
#include "module/data/dataset/xquery.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/params/param_record.h"
#include "platform/database/schema.h"

namespace {
struct TText2 {
    int number, module;
};  // a text of the catalogue
// The program decides in which module the list appears and whose rights are checked for its page;
// the kind travels with the commands as a parameter. open is the caption of the command that opens
// a document.
struct TView {
    const char* name;
    TAltFat kind;
    TProgramNo program;
    TText2 caption, open;
};
// Take the kind from the row and never from the name: NLDVSSIP belongs to afASip and NLDVMSIP to
// afSSip. The program does not identify a kind either, since both requests share {40, 1} and both
// offers {40, 2}.
constexpr TView Views[] = {{"NLDVSFAT", afSFat, {1, 1}, {19, 1}, {1927, 1}},
    {"NLDVAFAT", afAFat, {1, 2}, {21, 1}, {1927, 1}}, {"NLDVSIRS", afSIrs, {1, 3}, {23, 1}, {1924, 1}},
    {"NLDVAIRS", afAIrs, {1, 4}, {25, 1}, {1924, 1}}, {"NLDVMSIP", afSSip, {1, 7}, {31, 1}, {1573, 1}},
    {"NLDVSSIP", afASip, {1, 8}, {33, 1}, {1573, 1}}, {"NLDVATAL", afAlTalep, {40, 1}, {7, 40}, {1905, 40}},
    {"NLDVATEK", afAlTeklif, {40, 2}, {8, 40}, {1905, 40}}, {"NLDVSTAL", afSatTalep, {40, 1}, {9, 40}, {1905, 40}},
    {"NLDVSTEK", afSatTeklif, {40, 2}, {10, 40}, {10, 40}}};

struct TFollowUp {
    TAltFat kind;
    TNldvAction action;
    int caption;
};  // requests and offers lead to further documents
// A kind may have several rows: afAlTalep gets two commands, afAlTeklif one, and invoices none.
// The captions are numbers of module 40.
constexpr TFollowUp FollowUps[] = {{afAlTalep, naOfferOfPurchaseRequest, 317},
    {afAlTalep, naOrderOfPurchaseRequest, 305}, {afAlTeklif, naOrderOfPurchaseOffer, 303},
    {afSatTalep, naOfferOfSalesRequest, 318}, {afSatTalep, naOrderOfSalesRequest, 306},
    {afSatTeklif, naOrderOfSalesOffer, 304}};

const QHash<QString, TText2>& Captions()
{
    // Built once, at the first call. It holds message numbers and not texts, so Text looks the
    // wording up each time. Keys are in capitals because AddColumns asks with capitals.
    static const QHash<QString, TText2> captions = {{"FATIRS_NO", {1580, 1}}, {"TARIH", {503, 1}},
        {"SIPARIS_TEST", {519, 1}}, {"TIPI", {530, 1}}, {"KOD1", {728, 1}}, {"KOD2", {729, 1}}, {"ACIKLAMA", {509, 1}},
        {"ODEMETARIHI", {521, 1}}, {"ODEMEGUNU", {924, 1}}, {"CARI_KODU", {1121, 1}}, {"CARI_ISIM", {1122, 1}},
        {"GRUP_KODU", {862, 1}}, {"GRUP_ISIM", {2906, 1}}, {"RAPOR_KODU1", {2907, 1}}, {"RAPOR_KODU2", {2908, 1}},
        {"BRUTTUTAR", {820, 1}}, {"SAT_ISKT", {821, 1}}, {"MFAZ_ISKT", {511, 1}}, {"GEN_ISK1T", {708, 1}},
        {"GEN_ISK2T", {710, 1}}, {"GEN_ISK3T", {712, 1}}, {"FAT_ALTM1", {708, 1}}, {"FAT_ALTM2", {710, 1}},
        {"NET_TOPLAM", {822, 1}}, {"KDV", {1650, 1}}, {"GENELTOPLAM", {824, 1}}, {"TOPLAM_MIK", {997, 1}},
        {"CARI_KOD2", {2682, 1}}, {"MALFAZLASIKDVSI", {2943, 1}}, {"YUVARLAMA", {1813, 1}}, {"DOVIZTIP", {513, 1}},
        {"DOVIZTUT", {1133, 1}}, {"KS_KODU", {976, 1}}, {"PLA_KODU", {518, 1}}, {"GEN_ISK1O", {2950, 1}},
        {"GEN_ISK2O", {2951, 1}}, {"GEN_ISK3O", {2952, 1}}, {"CARIACIK1", {321, 5}}, {"PROJE_KODU", {1588, 1}},
        {"PROJE_ACIKLAMA", {2256, 1}}, {"ISKONTO1_ACIKLAMA", {592, 13}}, {"ISKONTO2_ACIKLAMA", {593, 13}},
        {"ISKONTO3_ACIKLAMA", {594, 13}}, {"KOSUL_KODU", {2960, 1}}, {"KOSUL_ACIKLAMA", {2961, 1}}, {"OTV", {3102, 1}},
        {"ONAYTIPI", {2964, 1}}, {"ONAYNUM", {2965, 1}}};
    return captions;
}

// '&' marks a shortcut letter in captions and would show as a plain character in a column heading.
QString Text(TText2 text) { return GetModuleMessageText(text.number, text.module).remove('&'); }

// A note has the name that the parameters of the documents give it.
QString NldvColumnCaption(const QString& column, const PARAM& parameters)
{
    // toInt tells notes from other columns that begin alike: ACIK3 gives 3, while ACIKLAMA leaves
    // "LAMA", which is no number, and goes on to the table. The name array is read at the note's
    // own number, from 1. ACIK3 without a name of its own gets message 1374.
    bool isNumber = false;
    if (const int note = column.startsWith("ACIK") ? column.mid(4).toInt(&isNumber) : 0;
        isNumber && note >= 1 && note <= 10) {
        const QString own = QString(parameters.Ek_Aciklamalar[note]).trimmed();
        return own.isEmpty() ? Text({1371 + note, 1}) : own;
    }
    // A column that the table does not know appears under its database name.
    const auto caption = Captions().constFind(column);
    return caption == Captions().cend() ? column : Text(*caption);
}

TNDSType NumberKindOf(const QString& column)  // of those with decimals
{
    if (column == "TOPLAM_MIK")
        return ndstMiktar;
    if (column == "DOVIZTUT")
        return ndstDovTutar;
    // The last letter separates rates from amounts: GEN_ISK1O is a rate, GEN_ISK1T an amount.
    // Whatever has no rule here counts as an amount.
    return column.startsWith("GEN_ISK") && column.endsWith('O') ? ndstOran : ndstTutar;
}

void AddColumns(TRehberType& list, const TView& view)
{
    const PARAM parameters = GetFatParam(view.kind);
    TXQuery query;
    // The condition is never true, so no rows are fetched, yet the result still describes the
    // columns of the view.
    query.RecSQL(QString("SELECT * FROM %1 WHERE 1=2").arg(QLatin1StringView(view.name)));
    for (int i = 0; i < query.FieldCount(); i++) {
        const TField& field = query.Fields(i);
        // Captions and NumberKindOf compare exactly, and databases differ in the case in which
        // they report names.
        const QString name = field.FieldName().toUpper();
        const TFieldType type = field.DataType();
        const bool whole = type == ftSmallint || type == ftInteger || type == ftLargeint;
        list.Kolonlar.Kolon.push_back({.Adi = name,
            .Baslik = NldvColumnCaption(name, parameters),
            .SahaTipi = whole              ? ftInteger
                : IsNumericFieldType(type) ? ftFloat
                : IsDateFieldType(type)    ? ftDateTime
                                           : ftString});
        // Whole numbers keep no decimal format. DOVIZTIP is left out by name, for a database may
        // report it as a decimal type and it would then be formatted as an amount.
        if (!whole && IsNumericFieldType(type) && name != "DOVIZTIP")
            list.Kolonlar.Kolon.back().NDSTipi = NumberKindOf(name);
    }
}

void AddActions(TRehberType& list, const TView& view)
{
    const QString kind = QString::number(view.kind);
    // The order is fixed: TNLDVForm reads the number at 0, the customer at 1 and the kind at 2. An
    // empty default leaves the value to the row; FTIRSIP has the kind as its default, and KindOf
    // treats that differently from a value out of a row.
    const std::vector<TParamType> document = {{"FATIRS_NO", {}}, {"CARI_KODU", {}}, {"FTIRSIP", kind}};
    const auto add = [&](TNldvAction action, TText2 caption, std::vector<TParamType> params) {
        list.Aksiyonlar.push_back({action, Text(caption), action == naOpenDocument, std::move(params)});
    };
    add(naCustomerCard, {4704, 1}, {{"CARI_KODU", {}}});
    add(naCustomerMovements, {4705, 1}, {{"CARI_KODU", {}}});
    add(naCustomerRisk, {1905, 255}, {{"CARI_KODU", {}}});
    add(naOpenDocument, view.open, document);
    add(naChangeNumber, {2727, 1}, document);
    add(naChangeCustomer, {2728, 1}, document);
    add(naCopyDocument, {28, 255}, document);
    add(naPrintDocument, {2438, 1}, document);
    // These carry the document number alone, because the conversion is opened with the first value
    // and nothing else.
    for (const TFollowUp& next : FollowUps)
        if (next.kind == view.kind)
            add(next.action, {next.caption, 40}, {{"FATIRS_NO", {}}});
    add(naNewDocument, {2593, 1}, document);
}
}

TKorvanRehberType BuildNldvCatalogue()
{
    const TBasisClass& session = NeededSession();
    TKorvanRehberType catalogue{.Baslik = "NLDV", .Rehber = {}};
    for (const TView& view : Views) {
        // Orders belong to module 1 but are listed in module 40 as well: there NLDVMSIP with {1,
        // 7} passes, while NLDVSFAT with {1, 1} is skipped. The database is asked last, and only
        // about views that pass the module test.
        const bool order = view.kind == afSSip || view.kind == afASip;
        if ((view.program.module != session.Module() && !(order && session.Module() == 40))
            || !db::TableExists(session.Connection(), view.name))
            continue;
        TRehberType& list = catalogue.Add();
        list.ViewName = QLatin1StringView(view.name);
        list.SQL = " SELECT * FROM  " + list.ViewName;
        list.NDSModulNo = view.program.module;
        list.NDSProgNo = view.program.program;
        // StoredLists goes by this type: a stored list of it is replaced by the one built here,
        // and other types are kept as they were stored.
        list.type = NldvSystem;
        list.Caption = Text(view.caption);
        list.Kolonlar.IlkSiralama = "TARIH";
        list.Kolonlar.IlkSiralamaType = fsrtDesc;  // the newest documents are the ones that people look for
        AddColumns(list, view);
        AddActions(list, view);
    }
    return catalogue;
}
