// The newest trade documents, for those who write designs of them.
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/literals.h"
#include "module/invoice/document/kind_rules.h"
#include "module/reports/rules/print/document_fields.h"
#include "module/reports/rules/print/labels.h"
#include "module/reports/rules/print/stored_documents.h"
#include "module/ui/designs/design_kinds.h"
#include "module/ui/designs/design_library.h"

// Gives the latest document of a kind in the session's branch, by date and then by number, or null
// if there is none.
std::unique_ptr<TGnlFat> LoadNewestOf(TAltFat kind)
{
    // YEDEK separates kinds that share their other keys: 'X' marks slips and 'D' local transfers.
    // For afDepo the test for Null is needed, because in SQL a Null satisfies no Not In, and
    // unmarked rows would be lost. Each condition begins with a blank, since it directly follows
    // the letter of the kind.
    const char* const mark = IsSlip(kind) ? " And YEDEK = 'X'"
        : kind == afLokalDepo             ? " And YEDEK = 'D'"
        : kind == afDepo                  ? " And (YEDEK Is Null Or YEDEK Not In ('D', 'X'))"
                                          : "";
    const CachedRows header(Database().run(
        Sql("Select FATIRS_NO, CARI_KODU From %1 Where SUBE_KODU = %2 And FTIRSIP = %3%4"
            " And (UPDATE_KODU Is Null Or UPDATE_KODU <> 'Y') Order By TARIH Desc, FATIRS_NO Desc Limit 1",
            SqlPiece{AltFatUstTablo[kind]}, NeededSession().Branch(), QChar(AltFatKod[kind]), SqlPiece{mark})
            .toStdString()));
    if (!header.Found())
        return nullptr;
    return LoadForPrinting(kind, {header.Text("FATIRS_NO"), header.Text("CARI_KODU")});
}

// The kinds are tried in the order given, and the first that has a document wins, even if a later
// kind has a newer one.
template <TAltFat... kinds> static std::optional<TDesignData> NewestTradeDocument(int)
{
    for (const TAltFat kind : {kinds...})
        if (const auto document = LoadNewestOf(kind))
            return DesignDataOf(*document);
    return {};
}

// Labels are shown with the lines of the newest sales invoice; without one there is no sample.
static std::optional<TDesignData> NewestLabels(int)
{
    const auto document = LoadNewestOf(afSFat);
    return document ? std::optional(LabelData(*document, -1, TLabelOf::Line)) : std::nullopt;
}

// Each entry holds the number of the design kind, the message with its name and the function that
// finds a sample. Where two kinds share designs, the second is a fallback: 7 looks for afDepo
// first and then for afLokalDepo.
static const TDesignKinds tradeDesigns{{1, 18, NewestTradeDocument<afSFat>}, {2, 20, NewestTradeDocument<afAFat>},
    {3, 22, NewestTradeDocument<afSIrs>}, {4, 24, NewestTradeDocument<afAIrs>}, {5, 30, NewestTradeDocument<afSSip>},
    {6, 32, NewestTradeDocument<afASip>}, {7, 34, NewestTradeDocument<afDepo, afLokalDepo>},
    {8, 26076, NewestTradeDocument<afAmbarG, afAmbarC>}, {kLabelDesigns, 26077, NewestLabels},
    {25, 9222, NewestTradeDocument<afSatTalep>}, {26, 9220, NewestTradeDocument<afAlTalep>},
    {27, 9223, NewestTradeDocument<afSatTeklif>}, {28, 9221, NewestTradeDocument<afAlTeklif>}};
