/*
 * Passes work on to libraries that may or may not be installed, looking each function up by
 * library and name at the moment of the call. A missing function becomes a refusal with a reason,
 * or an empty text for the workflow path. PDF protection and user names are handled here directly.
 */
#include "module/core/plugins/services.h"
#include "module/core/session/session.h"
#include "platform/base/dataset.h"
#include "platform/base/errors.h"
#include "platform/printing/pdf.h"
#include "platform/system/suite_libraries.h"

template <class... Given>
static Verdict Ask(const char* library, const char* name, const char* service, const Given&... given)
{
    // The requested signature is formed from the argument types without const and reference, so
    // changing a parameter type in a caller below changes what the library has to export.
    const auto call = GetModuleDLLProc<void(TBasisClass&, Given...)>(library, name);
    if (!call)
        return {false, QString("%1 kurulu değil.").arg(service)};
    // The function returns nothing, so a success means that it ran to its end; an exception from
    // it passes through to the caller.
    call(NeededSession(), given...);
    return {};
}

Verdict FisBasim(const QString& voucher, int month, int year)
{
    return Ask("Dizayn", "FisBasim", "Fiş dizaynları", voucher, month, year);
}
Verdict RunFreeReport(int draft, const QString& json)
{
    return Ask("RaporEk", "RunFreeReport", "Serbest raporlar", draft, json);
}
Verdict RunSuitePackage(const QString& code) { return Ask("Paket", "PaketRunAc", "Paketler", code); }
Verdict ExecuteKorvanForm(TProgramNo program, const QString& linkValues)
{
    return Ask("FormKoprusu", "DoExecuteKorvanForm", "İstenen program", program.module, program.program, linkValues);
}
Verdict ProtectPdfFile(const QString& file, const QString& password, const QString& result)
{
    try {
        ProtectPdf(file, password, result);
        return {};
    } catch (const EKorvanWarning& error) {
        // Only this kind of exception becomes a refusal; others travel on.
        return {false, error.what()};
    }
}

QString ShowWorkflowPath(TProgramNo program, const QString& table, TDataSet& row, bool isNew, TPathWish wish)
{
    // Spelled out because Ask would drop the references and has no way to return the text.
    const auto call = GetModuleDLLProc<QString(TBasisClass&, TProgramNo, const QString&, TDataSet&, bool, TPathWish)>(
        "IsAkis", "PathGoster");
    return call ? call(NeededSession(), program, table, row, isNew, wish) : QString();
}

QString GetWorkflowUserName(int user)
{
    const auto name = NeededSession().Connection().run(
        "select kullanici_isim from tblkullanp where kullanici_no=$1 limit 1", {std::to_string(user)});
    // An unknown user gives no row and an unnamed one gives null; both end as an empty string.
    return name->rows() ? QString::fromUtf8(name->text(0, 0).value_or("")) : QString();
}
