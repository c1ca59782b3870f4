/*
 * Turns the XML of a contact's mail settings into a list and back, and settles which mail design a
 * document goes out with. ChooseEPostaDesign takes the settings that FindModulSettings found: it
 * either shows a small form or looks the stored name up. Both ways, like FirstEPostaDesign, search
 * EPOSTADIZAYNSABIT under the same condition of module and branch. The outcome is a DIZAYNNO, or
 * -1 where there is none.
 */
#include "module/ui/mail/design_choice.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"
#include "platform/ui/questions.h"
#include <QXmlStreamReader>

// Expects the reader on the start of a MODUL and leaves it on that element's end, so the caller's
// loop goes on with the next one. Children may come in any order; one that is absent counts as an
// empty text or as false.
static TModulSettings ReadModulSettings(QXmlStreamReader& xml)
{
    QHash<QString, QString> texts;
    while (xml.readNextStartElement()) {
        const QString name = xml.name().toString();
        // A child that holds elements of its own makes readElementText raise an error in the
        // reader, and the caller then drops the whole list.
        texts[name] = xml.readElementText().trimmed();
    }
    return {texts["TIP"], texts["EPOSTADIZAYN"] == "E", texts["DZNKOD"], texts["SORULSUN"] == "E",
        texts["EKOLARAKGONDERILSIN"] == "E"};
}

std::vector<TModulSettings> GetEPOSTADIZAYNBILGILERI(const QString& text)
{
    std::vector<TModulSettings> all;
    QXmlStreamReader xml(text);
    while (!xml.atEnd())
        if (xml.readNext() == QXmlStreamReader::StartElement && xml.name() == u"MODUL")
            all.push_back(ReadModulSettings(xml));
    // One error anywhere discards the entries already read too, so a contact never gets half of
    // his settings.
    return xml.hasError() ? std::vector<TModulSettings>() : all;
}

QString EPostaDizaynBilgileriXml(const std::vector<TModulSettings>& settings)
{
    // The reader takes "E" alone for true, so "H" comes back as false.
    const auto flag = [](bool on) { return on ? "E" : "H"; };
    QString text;
    QXmlStreamWriter xml(&text);
    xml.writeStartElement("EPOSTADIZAYNBILGILERI");
    xml.writeStartElement("MODULBILGILERI");
    for (const TModulSettings& kind : settings) {
        xml.writeStartElement("MODUL");
        xml.writeTextElement("EPOSTADIZAYN", flag(kind.EPOSTADIZAYN));
        xml.writeTextElement("TIP", kind.TIP);
        xml.writeTextElement("DZNKOD", kind.DZNKOD);
        xml.writeTextElement("SORULSUN", flag(kind.SORULSUN));
        xml.writeTextElement("EKOLARAKGONDERILSIN", flag(kind.EKOLARAKGONDERILSIN));
        xml.writeEndElement();
    }
    // Closes the two outer elements that are still open and adds a line break, which trimmed()
    // takes off again.
    xml.writeEndDocument();
    return text.trimmed();
}

std::optional<TModulSettings> FindModulSettings(TDisIslemTipi kind, const QString& xml)
{
    // The first entry of a kind wins: for disitSatFatura that is the first with TIP "T". A damaged
    // text gives an empty list and so looks like a contact without settings.
    for (const TModulSettings& settings : GetEPOSTADIZAYNBILGILERI(xml))
        if (settings.TIP == CodeOf(kind))
            return settings;
    return {};
}

namespace {
// The rows of branch -1 count in whichever branch the user works. The text is a finished
// condition, so it goes into other statements as an SqlPiece and not as a quoted value.
QString MailDesignsOf(int module)
{
    return Sql("DIZAYNTIPI = %1 And SUBE_KODU In (%2, -1)", module, NeededSession().Branch());
}

bool FindEPostaDesign(TXQuery& q, int module, const QString& name)  // the branch's own one comes first
{
    return q.RecSQL(
        Sql("Select DIZAYNNO, DZNACIK From EPOSTADIZAYNSABIT Where %1 And DZNADI = %2 Order By SUBE_KODU Desc",
            SqlPiece{MailDesignsOf(module)}, name));
}

const TPickerDef kMailDesigns{"EPOSTADIZAYNSABIT", {{"DZNADI", "#1852"}, {"DZNACIK", "#-201"}}, "#26001"};

class TfrmEPostaForm : public TKorForm {
public:
    TfrmEPostaForm(int module, const QString& proposed)
        : TKorForm(nullptr, "frmEPostaForm", {.tag = 2220, .catalogue = 1}), FModulId(module)
    {
        Position = poMainFormCenter;
        edTip->SetText(QString::number(module));
        edTip->SetEnabled(false);
        neAciklama->SetEnabled(false);
        neIsim->SetText(proposed);
        // The button comes into being through neIsim, whose definition names it "rbDizayn"; the
        // two names must stay the same. The restriction keeps the picker to the designs that
        // Validate can find.
        static_cast<TRehberBtn*>(FindComponent("rbDizayn"))->LURestriction = {MailDesignsOf(module)};
        btnIptal->Cancel = true;
    }
    bool NeedsFormNavigator() const override { return false; }
    // The form's result, which the caller reads after ShowModal. It holds a number only after
    // Validate has found the typed name.
    int DizaynNo = -1;

    // clang-format off
    Ctl<TGroupBox> DizaynGrp{this, "DizaynGrp", {.align = alClient}};
    Ctl<TEdit> edTip{DizaynGrp, "edTip", {.label = 1851, .chars = 6}};
    Ctl<TKorEdit> neIsim{DizaynGrp, "neIsim", {.label = 1852, .chars = 12, .max = 8, .button = "rbDizayn",
        .lookup = &kMailDesigns, .exit = ON(neIsimExit)}};
    Ctl<TKorEdit> neAciklama{DizaynGrp, "neAciklama", {.label = -201, .chars = 30}};
    Ctl<TPanel> DugmePnl{this, "DugmePnl", {.align = alBottom}};
    Ctl<TKorBitButton> btnTamam{DugmePnl, "btnTamam", {.msg = 374, .click = ON(btnTamamClick)}};
    Ctl<TKorBitButton> btnIptal{DugmePnl, "btnIptal", {.msg = 376, .click = ON(btnIptalClick)}};
    // clang-format on
private:
    // Runs on leaving the name and again on OK, so the number belongs to the name as it stands at
    // that moment. An unknown name resets the number to -1 and empties the description.
    bool Validate()
    {
        TXQuery q;
        const bool found = FindEPostaDesign(q, FModulId, neIsim->Text());
        DizaynNo = found ? q.Fields(0).AsInteger() : -1;
        neAciklama->SetText(found ? q.Fields(1).AsString() : QString());
        return found;
    }
    void neIsimExit(TComponent*) { Validate(); }
    void btnTamamClick(TComponent*)
    {
        if (Validate())
            Close();
        else
            neIsim->SetFocus();
    }
    void btnIptalClick(TComponent*)
    {
        // Leaving the name field may already have stored a number, which giving up must not hand
        // over.
        DizaynNo = -1;
        Close();
    }
    const int FModulId;
};
}

// Only the first record counts. DIZAYNNO ends the order so that equal candidates give the same
// design each time.
int FirstEPostaDesign(int module)
{
    TXQuery q;  // that of the paper before a letter, and one's own before the program's
    return q.RecSQL(Sql("Select DIZAYNNO From EPOSTADIZAYNSABIT Where %1"
                        " Order By GRSDZN, SUBE_KODU Desc, OWN Desc, DIZAYNNO",
               SqlPiece{MailDesignsOf(module)}))
        ? q.Fields(0).AsInteger()
        : -1;
}

int ChooseEPostaDesign(int module, const std::optional<TModulSettings>& settings)
{
    const QString name = settings ? settings->DZNKOD : QString();
    // The user is asked if there are no settings or they say so, but only where a user interface
    // exists. Under NoUIMode a contact with SORULSUN gets the design named in DZNKOD without a
    // question.
    if ((!settings || settings->SORULSUN) && !NeededSession().State().NoUIMode) {
        // Forms are released through Free, hence the deleter of its own. DizaynNo is copied for
        // the return before the form goes.
        const std::unique_ptr<TfrmEPostaForm, void (*)(TForm*)> form(
            TForm::New<TfrmEPostaForm>(module, name), [](TForm* shown) { shown->Free(); });
        form->ShowModal();
        return form->DizaynNo;
    }
    if (TXQuery q; FindEPostaDesign(q, module, name))
        return q.Fields(0).AsInteger();
    ShowMessageDialog(Msg(29, 209, "The e-mail design was not found:") + "\r\n" + name, mkError);
    return -1;
}
