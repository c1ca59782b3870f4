// Projects and accounts on the other pages, and the number of the warehouse's own slip.
#include "module/core/session/session.h"
#include "module/invoice/document/links/waybill_links.h"
#include "module/invoice/form/editor/code_fields.h"
#include "module/invoice/form/known_codes.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/posting/ledger/accounts.h"

TDocumentCodeFields::TDocumentCodeFields(TGnlFatFrm& entry) : TEditorFields(entry)
{
    using Self = TDocumentCodeFields;
    // The cast is static and its result is used at once, so a name given here has to belong to a
    // TWinControl of the form.
    const auto field = [this](const char* name) { return static_cast<TWinControl*>(form.FindComponent(name)); };
    form.ProjeUst->OnExit = Method(this, &Self::ProjeUstExit);
    form.ambar_fisno->OnExit = Method(this, &Self::ambar_fisnoExit);
    field("PrjKod")->OnExit = Method(this, &Self::PrjKodExit);
    // Seven account fields share one handler, which learns from its sender which of them was left.
    for (const char* account : {"IthalatBedel__1", "MasrafKod1__1", "MasrafKod2__1", "MasrafKod3__1", "MasrafKod4__1",
             "MasrafKod5__1", "MuhKod"})
        field(account)->OnExit = Method(this, &Self::IthalatBedel__1Exit);
}

// An invoice keeps the project of its waybills.
void TDocumentCodeFields::ProjeUstExit(TComponent*)
{
    if (!form.ControlOrderCheck(form.ProjeUst))
        return;
    const QString code = TextOf(form.ProjeUst);
    if (!ProjectExists(*form.Query2, code))
        return form.RefuseField(form.ProjeUst, 1724);
    // The code is compared with that of the header first, so a project that was not changed passes
    // even where waybills are linked.
    if (code != GnlFat->Ust.Proje_Kodu && HasLinkedWaybills(*GnlFat))
        form.RefuseField(form.ProjeUst, 1869);
}

void TDocumentCodeFields::PrjKodExit(TComponent* sender)
{
    auto* field = static_cast<TWinControl*>(sender);
    // An empty code is refused only where projects are in use and the order check agrees; a code
    // that was typed has to exist in either case.
    const bool needed = NeededSession().State().ProjeUygulamasiVar == 'E' && form.ControlOrderCheck(field);
    if ((needed || !TextOf(field).isEmpty()) && !ProjectExists(*form.Query2, TextOf(field)))
        form.RefuseField(field, 1724);
}

void TDocumentCodeFields::ambar_fisnoExit(TComponent*)
{
    // "42" becomes "000000000000042", while an empty field stays empty and does not turn into
    // fifteen zeros.
    if (!TextOf(form.ambar_fisno).isEmpty())
        Put(form.ambar_fisno, PadLeftChar(TextOf(form.ambar_fisno), 15, '0'));
}

void TDocumentCodeFields::IthalatBedel__1Exit(TComponent* sender)
{
    auto* field = static_cast<TWinControl*>(sender);
    QString code = TextOf(field), name;
    // An empty account passes. The name is needed for the call alone and is not shown.
    if (form.ControlOrderCheck(field) && !code.isEmpty() && !CheckAccountCode(code, name, form.Query2, false))
        form.RefuseField(field, 1714);
}
