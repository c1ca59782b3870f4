#include "module/invoice/posting/ledger/own_texts.h"
#include "module/core/session/session.h"
#include "platform/system/suite_libraries.h"

QString TKendiMetinleri::Al(uint8_t Tur, const QString& Metin)
{
    const auto ownText = GetModuleDLLProc<QString(TBasisClass&, TProgramNo, uint8_t, TDataSet&, const QString&)>(
        "MiretDB.dll", "GetCariMuhAciklama");
    if (!ownText)
        return Metin;
    if (!BaslikSatiri)
        BaslikSatiri = Fat.CreateHeaderQuery();
    // A document made by another program is described as if it had been typed.
    TProgramNo program{NeededSession().Module(), NeededSession().Program()};
    const TFlagler& flags = Fat.Flagler;
    if (flags.contains(fgSeriBakma))
        program.program = 1;
    else if (flags.contains(fgIrsdenFata) && (program.program == 3 || program.program == 4))
        program.program -= 2;
    else if (flags.contains(fgTopluFat) && (program.program == 5 || program.program == 6))
        program.program -= 4;
    const ProgramScope scope(program);
    const QString text = ownText(NeededSession(), program, Tur, *BaslikSatiri, Metin);
    return text.isEmpty() ? Metin : text;
}
