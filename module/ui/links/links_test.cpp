// Links to records of other programs: their texts, their targets, and what a click on a label hands over.
#include "module/core/session/session.h"
#include "module/core/settings/special_params.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/links/link_actions.h"
#include "platform/base/check.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/form.h"
#include <QFile>

// Filled by OpenProgram in place of a real form, so Opening can count the calls and compare what
// was handed over.
static QStringList opened;
static void OpenProgram(TBasisClass&, int module, int program, QString values)
{
    opened << QString("%1/%2 %3").arg(module).arg(program).arg(values);
}

// Writes a link as one line to compare, such as "1#1 NUMARA=A1 CARIKOD=C1". The blank after the
// program stays when there are no controls, hence "-1#-1 " for ActNone.
static QString Entries(const TKorFormLink& link)
{
    QStringList all;
    for (const TKorFormLinkControl& c : link.Controls)
        all << c.CtrlName + (c.CtrlPropName.isEmpty() ? "" : ':' + c.CtrlPropName) + '=' + c.CtrlValue;
    return QString("%1#%2 ").arg(link.ModulNo).arg(link.ProgramNo) + all.join(' ');
}

static void Targets()
{
    // Covers missing values, the depot "0", numbered places, one value for several controls,
    // nameless controls, and an optional key left out without moving the next.
    const struct {
        TKorLinkAction action;
        QStringList values;
        const char* link;
    } cases[] = {{ActSatFat, {"A1", "C1"}, "1#1 NUMARA=A1 CARIKOD=C1"}, {ActSatFat, {"A1"}, "1#1 NUMARA=A1 CARIKOD="},
        {ActDepoKodu, {"0"}, "4#70 DEPO="}, {ActSıraNo, {"5", "01.01.2024"}, "11#30 Tarih=01.01.2024 sirano=5"},
        {ActUakUsk, {"E1"}, "34#5 emirno__1=E1 emirno__2=E1 ke_isemri_1=E1 ke_isemri_2=E1"},
        {ActFiktif, {"a", "b", "c"}, "-1#-1 =a =b =c"},
        {ActLogRaporu, {"1", "2", "E", "4", "5", "k1", "", "k3"},
            "27#3 TarihBas__1:Date=1 TarihBit__1:Date=2 cbDetayBas:Checked=E neModul__1=4 neProgram__1=5 txtKey1=k1 "
            "txtKey3=k3"},
        {ActNone, {"x"}, "-1#-1 "}};
    for (const auto& one : cases)
        CHECK(Entries(TKorFormlinkFactory::GetKorLink(one.action, one.values)) == one.link);

    // 5/127 has a row, but with ofProgram false, so it ends as ActNone just like 99/99, which has
    // none.
    const struct {
        int module, program;
        TKorLinkAction action;
    } programs[] = {{1, 1, ActSatFat}, {37, 59, ActBankaHesapKayitlari}, {37, 9, ActBankaHesapKayitlari},
        {40, 36, ActOnlineTalep}, {4, 16, ActStsabit}, {4, 70, ActDepoKodu}, {5, 127, ActNone}, {99, 99, ActNone}};
    for (const auto& one : programs)
        CHECK(TKorFormlinkFactory::GetLinkAction(one.module, one.program) == one.action);
    // The action was found for 36, yet its link has to open 34.
    CHECK(TKorFormlinkFactory::GetKorLink(ActOnlineTalep, {"7"}).ProgramNo == 34);
}

static void Texts()
{
    CHECK(!TKorFormLink::Deserilize("not JSON") && !TKorFormLink::Deserilize("[1]"));
    const auto bare = TKorFormLink::Deserilize("{}");
    // An empty object is still read as a link, but not as a valid one.
    CHECK(bare && !bare->EmptyLink() && !bare->isValid());

    TKorFormLink link = TKorFormlinkFactory::GetKorLink(ActLogRaporu, {"05.02.2026", "", "E"});
    link.Description = "Çek \"kayıt\"";
    // The empty second value comes back as a single blank, so a link is not quite the same after
    // one trip through its text.
    const auto back = TKorFormLink::Deserilize(link.ToJsonFull());
    CHECK(back && back->Description == link.Description && back->Controls[0].CtrlPropName == "Date"
        && back->Controls[1].CtrlValue == " ");
    // A key of blanks alone makes a link invalid, while a link without controls is valid.
    CHECK(link.isValid() && !TKorFormlinkFactory::GetKorLink(ActStsabit, {"  "}).isValid() && TKorFormLink().isValid());
    CHECK(TKorFormlinkFactory::GetKorLink(ActSatFat, {"1", "C1"}).HashID()
        != TKorFormlinkFactory::GetKorLink(ActSatFat, {"2", "C1"}).HashID());

    // The file is compared with back and not with link, because back has already been through the
    // text once and holds the blank.
    const QString file = link.Savetofile();
    CHECK(file.endsWith("}.korvanLnk") && TKorFormLink::ReadFile(file)->ToJsonFull() == back->ToJsonFull());
    // Overwrites the file with JSON that breaks off, which ReadFile must answer with nothing.
    QFile damaged(file);
    CHECK(damaged.open(QIODevice::WriteOnly) && damaged.write("{\"Modul\": 1, ") > 0);
    damaged.close();
    CHECK(!TKorFormLink::ReadFile(file));
    const auto custom = TKorFormlinkFactory::GetKorCustomLink(
        4, 16, R"({"Data": [{"CtrlName": "STOK_KODUDB", "CtrlValue": "S1"}]})");
    CHECK(custom && Entries(*custom) == "4#16 STOK_KODUDB=S1");
}

static void Opening()
{
    RegisterExport("FormKoprusu", "DoExecuteKorvanForm", OpenProgram);
    auto* form = new TForm(nullptr, "Frm");
    auto* field = new TKorEdit(form, "CariKod");
    auto* label = new TKorLabel(form, "CariKod_L");
    field->SetParent(form);
    label->SetParent(form);
    label->KorFormLink() = TKorFormlinkFactory::GetKorLink(ActCasabit, {});
    // Ties the control to the field, so the value is taken from there at the click and not when
    // the link is built.
    label->KorFormLink().Controls[0].RefCtrlName = field;
    label->SetKorFormLinkEnabled(true);
    label->Click();
    CHECK(opened.isEmpty());  // no code, no card
    field->SetText("120001");
    label->Click();
    CHECK(opened == QStringList{R"(5/2 {"Controls":[{"Name":"CARI_KOD","PropName":"","Value":"120001"}]})"});

    // The callback empties the link it is given, which stops the opening. The label still has
    // module 5 afterwards, so the callback worked on a copy.
    label->KorFormLink().OnLinkBeforeExecute = [](TKorFormLink& link) { link = {}; };
    label->Click();
    CHECK(opened.size() == 1 && label->KorFormLink().ModulNo == 5);
    form->Free();
}

int main()
{
    TBasisClass session({}, std::make_shared<TG_VClass>(), {});
    const SessionScope inForce(&session);
    Targets();
    Texts();
    Opening();
    return failures;
}
