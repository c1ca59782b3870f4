/*
 * Asks an optional library function for the wording of a posting and keeps the given text where
 * the function is missing or answers with nothing. For a document, the header is fetched once as a
 * row and the program number is adapted for the call.
 */
#include "module/invoice/posting/ledger/own_texts.h"
#include "module/invoice/document/storage/header_rows.h"
#include "module/core/session/session.h"
#include "platform/system/suite_libraries.h"

static auto OwnTextExport()
{
    return GetModuleDLLProc<QString(TBasisClass&, TProgramNo, uint8_t, TDataSet&, const QString&)>(
        "MiretDB.dll", "GetCariMuhAciklama");
}

bool HasOwnTexts() { return bool(OwnTextExport()); }

QString GetCariMuhAciklama(uint8_t Tur, TDataSet& Kayit, const QString& Metin)
{
    TBasisClass& session = NeededSession();
    const auto ownText = OwnTextExport();
    const QString text = ownText ? ownText(session, {session.Module(), session.Program()}, Tur, Kayit, Metin) : Metin;
    return text.isEmpty() ? Metin : text;
}

QString TKendiMetinleri::Al(uint8_t Tur, const QString& Metin)
{
    if (!HasOwnTexts())
        return Metin;
    // Fetched at the first call and kept, so one object goes on using the same row.
    if (!BaslikSatiri)
        BaslikSatiri = Fat.HeaderRows.CreateHeaderQuery();
    // A document made by another program is described as if it had been typed.
    TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    const TFlagler& flags = Fat.Flagler;
    // Programs 3 and 4 become 1 and 2 here; below, 5 and 6 do.
    if (flags.contains(fgSeriBakma))
        program.program = 1;
    else if (Fat.Save.Converts == Origin::Waybills && (program.program == 3 || program.program == 4))
        program.program -= 2;
    else if (flags.contains(fgTopluFat) && (program.program == 5 || program.program == 6))
        program.program -= 4;
    // Has to live until the call returns, because GetCariMuhAciklama takes the program from the
    // session.
    const ProgramScope scope(program);
    return GetCariMuhAciklama(Tur, *BaslikSatiri, Metin);
}
