/*
 * Lets the user narrow down variants in two ways and joins both into one SQL condition.
 * TFrYapKodSorgula keeps the condition from the feature picker and the one from the builder;
 * YapKodKisit combines them. TfrmCokluKisit opens with the builder's last text and hands back a
 * new one after the database has accepted its condition. SaveState and RestoreState carry both
 * conditions and the displayed words as text.
 */
#include "module/conditions/dialogs/variant_restriction.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/pickers/column_values.h"
#include "platform/base/errors.h"

TfrmCokluKisit::TfrmCokluKisit(const QString& restriction)
    : TKorForm(nullptr, "frmCokluKisit", {.tag = -2259, .width = 720, .height = 440}), FYapKodKisit(restriction)
{
    QStringList captions;
    for (const int message : {1878, 2260, 1879, 2261, 2262, 2263, 2242, 2264, 2265, 2266, 2267, 2268, 2269, 2067})
        captions += GetModuleMessageText(-message);
    Position = poMainFormCenter;
    // The condition is never true, so the query brings the columns of the table without any rows.
    xqEsnYapMasOtr->RecSQL("SELECT * FROM ESNYAPMASOTR WHERE 1 = 2");
    vkEsnYapMas->Activate(xqEsnYapMasOtr, captions, "ESNYAPMASOTR");
    vkEsnYapMas->SetShowOrderTab(false);
    vkEsnYapMas->OnNeedGuide = Method(this, &TfrmCokluKisit::vkEsnYapMasNeedGuide);
    if (!restriction.isEmpty())
        vkEsnYapMas->SetFullData(restriction);
    btnOK->SetKorButtonType(kbtnOk);
    btnIpt->Cancel = true;
    btnIpt->ModalResult = mrCancel;
}

void TfrmCokluKisit::btnOKClick(TComponent*)
{
    try {
        const QString condition = vkEsnYapMas->SQLTxt().trimmed();
        // A trial run lets the database judge the condition without returning rows. The brackets
        // matter: without them an OR in the condition would escape the 1 = 2. If the query throws,
        // FYapKodKisit keeps its old value.
        if (!condition.isEmpty())
            TXQuery().RecSQL("SELECT RYAPKOD FROM ESNYAPMASOTR WHERE 1 = 2 AND (" + condition + ')');
        FYapKodKisit = condition.isEmpty() ? QString() : vkEsnYapMas->FullData();
    } catch (const std::runtime_error& error) {
        RaiseWarning(Msg(-2270, "The restriction is not valid") + '\n' + error.what());
    }
    ModalResult = mrOk;
}

void TfrmCokluKisit::vkEsnYapMasNeedGuide(
    TComponent*, const QString& field, const QString& caption, TFieldType, QString& value)
{
    PickColumnValue("ESNYAPMASOTR", xqEsnYapMasOtr->FieldByName(field).FieldName(), caption, value);
}

TFrYapKodSorgula::TFrYapKodSorgula(TComponent* owner, const char* name) : TFrame(owner, name)
{
    neOzKodlar->SetReadOnly(true);
    neOzKodlar->SetHint(Msg(-2250, "The features that the variants must have"));
    static_cast<TRehberBtn*>(FindComponent("NRYapKod"))->OnClick = Method(this, &TFrYapKodSorgula::NRYapKodClick);
}

QString TFrYapKodSorgula::YapKodKisit() const
{
    QStringList parts;
    // Only the text before the marker is SQL; the builder's rows follow it. Each part gets its own
    // brackets, so an OR inside one cannot swallow the other, and an empty part adds no AND.
    for (const QString& part : {FOzKisit, FViewYapKisit.section("--<", 0, 0).trimmed()})
        if (!part.isEmpty())
            parts += " (" + part + ')';
    return parts.join(" AND ");
}

void TFrYapKodSorgula::NRYapKodClick(TComponent*)
{
    const QString chosen = EsnekYapilandirmaRehberiAc();  // in words, an escape, the condition
    if (chosen.isEmpty())
        return;
    const QChar escape(27);
    // Everything after the first escape is the condition, even if it contains another escape.
    FOzKisit = chosen.section(escape, 1).trimmed();
    if (chosen.contains(escape))
        neOzKodlar->SetText(chosen.section(escape, 0, 0));
}

void TFrYapKodSorgula::lblOzelYapKisitClick(TComponent*)
{
    const std::unique_ptr<TfrmCokluKisit, void (*)(TfrmCokluKisit*)> form(
        TForm::New<TfrmCokluKisit>(FViewYapKisit), [](TfrmCokluKisit* f) { f->Free(); });
    if (form->ShowModal() == mrOk)
        FViewYapKisit = form->FYapKodKisit;
}

QString TFrYapKodSorgula::SaveState() const
{
    // Base64 has no line breaks, so a condition of several lines still fits on its one NAME=value
    // line.
    const auto encoded = [](const QString& text) { return QString::fromLatin1(text.toUtf8().toBase64()); };
    return "OZKISIT=" + encoded(FOzKisit) + "\nOZKISITDISP=" + encoded(neOzKodlar->Text())
        + "\nYAPKODVIEWKISIT=" + encoded(FViewYapKisit);
}

void TFrYapKodSorgula::RestoreState(const QString& text)
{
    // Text without these entries leaves the frame as it is instead of emptying it.
    if (!text.contains("OZKISIT"))
        return;
    TStrings lines;
    lines.SetText(text);
    const auto decoded = [&](const char* name) {
        return QString::fromUtf8(QByteArray::fromBase64(lines.Values(name).toLatin1()));
    };
    FOzKisit = decoded("OZKISIT");
    FViewYapKisit = decoded("YAPKODVIEWKISIT");
    neOzKodlar->SetText(decoded("OZKISITDISP"));
}
