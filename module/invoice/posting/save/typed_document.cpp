#include "module/invoice/posting/save/typed_document.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/invoice/document/checks/approved_transfers.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/document/numbers/number.h"
#include "module/invoice/document/storage/stored_state.h"
#include "module/invoice/lines/line_serials.h"
#include "module/invoice/params/param_record.h"
#include "module/invoice/posting/save/save_steps.h"
#include "platform/base/errors.h"

void MarkUnfinished(TGnlFat& document)
{
    TUstBilgiler& header = document.Ust;
    header.Update_Kodu = 'Y';
    if (IsTransfer(header.FtIrSip))
        header.Exporttype = ApprovalOfNew(header.FtIrSip, document.Prm);
}

// The rows of the lines as they were typed. The working copies of the totals stay the caller's.
void DocumentSave::WriteTypedLines()
{
    struct TCopies {
        TKalemListesi &given, kept;
        ~TCopies() { given = std::move(kept); }
    } copies{given, std::move(given)};
    given.clear();
    fat.FGnlKalemler.KalemListKopyala(fat.FGnlKalemler.KlmList(), given);
    BeginSide(Side::Document);
    u.Update_Kodu = 'Y';
    u.Yedek = fat.Ust.Yedek;
    corrects = typing = true;
    WriteLines();
}

void RewriteTypedDocument(TGnlFat& document)
{
    WriteTypedDocument(document, [&] {
        const bool stored = IsStored(document);
        if (!stored) {
            MarkUnfinished(document);
            document.Ust.Yedek = document.YedekGetir(nullptr);
        }
        TFaturaDocNumber number(document.FHata);
        if (!document.HeaderRows.InternalUstBilgileriIsle(false, nullptr, stored, &number))
            Abort();
        DocumentSave(document, nullptr, {}).WriteTypedLines();
    });
    document.FGnlKalemler.SilinenSatirlar.clear();
    const TSerialLines serials(document);
    for (const TGnlKalemPtr& line : document.FGnlKalemler.KlmList())
        if (line->Seriler && serials.KeptIn(line->DEPO_KODU))  // those of a receiving warehouse wait for the save
            line->Seriler.reset();
}
