/*
 * Registers two programs that open one form, and runs that form over the codes in EFATOZELKOD,
 * each kept with the number of its list. The constructor numbers the lists from 1 in the combo,
 * and the grid and the check of a save both count on that numbering. Leaving the code field finds
 * the code's record or begins a new one, and showing a record puts its code back into the field.
 */
#include "module/edoc/screens/setup/special_code_form.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"
#include "platform/base/errors.h"

static const TPrograms codePrograms(320,
    {{1, 107, "EFatura_Mi", "EDevletOzelKodlari__1__107", 31732, OpenProgram<TEfatOzelKodfrm>},
        {1, 108, "EArsiv_Mi", "EDevletOzelKodlari__1__108", 31732, OpenProgram<TEfatOzelKodfrm>}});

// Has to agree with the place of the withholding name in the constructor's row of names, the
// fourth.
enum TCodeList { clWithholding = 4 };
// Cells counts columns from 1 in the order FormCreate adds them, so the two must change together.
enum TGridColumn { gcKod = 1, gcTip, gcTipAdi };

TEfatOzelKodfrm::TEfatOzelKodfrm(TComponent* owner)
    : TTanimFrm(owner, "EfatOzelKodfrm", {.tag = 3952, .width = 900, .height = 560}, "EFATOZELKOD", {"KOD", "TIP"})
{
    cmbTip->SetStyle(csDropDownList);
    int list = 1;
    for (const QString& name : {Msg(4563, "Special base"), Msg(4617, "Exemptions"), Msg(4618, "Partial exemptions"),
             Msg(4619, "Withholding"), Msg(4620, "Exemptions from special consumption tax")}) {
        // The place in this row is what TIP stores. A name put in the middle would give the stored
        // records after it another list.
        cmbTip->Items.Add(name);
        cmbTip->Values.Add(QString::number(list++));
    }
    Kod->TypeOfField = taInteger;
}

void TEfatOzelKodfrm::FormCreate(TComponent* sender)
{
    TTanimFrm::FormCreate(sender);
    Columns({{1590, "KOD", 80}, {1590, "TIP", 60}});
    // StrColumns counts from 0, hence the minus one. The number stays in the grid unseen, because
    // the row handler reads it to write the name beside it.
    Liste->StrColumns(gcTip - 1).SetColVisible(false);
    Liste->AddColumn(Msg(-2478, "Kind"), 220);
    Columns({{509, "ACIKLAMA", 460}});
    Liste->OnWriteData = Method(this, &TEfatOzelKodfrm::ozelkod_gridWriteData);
    Open("select * from EFATOZELKOD", "TIP, KOD");
}

void TEfatOzelKodfrm::ozelkod_gridWriteData(int row)
{
    // An empty or zero TIP gives 0 and leaves the name blank; 4 reads Items[3].
    if (const int list = Liste->Cells(gcTip, row).toInt(); list > 0)
        Liste->SetCells(gcTipAdi, row, cmbTip->Items[list - 1]);
}

void TEfatOzelKodfrm::ShowRecord() { Kod->SetText(Tanim->FieldByName("KOD").AsString()); }

void TEfatOzelKodfrm::KodExit(TComponent*)
{
    if (const QString code = Kod->Text().trimmed(); !code.isEmpty())
        FindOrBegin({{"KOD", code}});
}

// The authority numbers its lists in ranges. 1 stands for none of their codes and fits them all.
void TEfatOzelKodfrm::Check()
{
    const int code = Tanim->FieldByName("KOD").AsInteger(), list = Tanim->FieldByName("TIP").AsInteger();
    // The first empty one of the two gets the focus, and the save ends without a message.
    for (const auto& [value, field] : {std::pair<int, TWinControl*>{code, Kod}, {list, cmbTip}})
        if (!value) {
            FocusLater(field);
            Abort();
        }
    const auto within = [code](int first, int last) { return code >= first && code <= last; };
    if (code != 1 && !within(100, 399) && !within(600, 699) && !within(800, 899))
        Refuse(Kod, 4616);
    // So 812 fits any list, 825 only withholding and 826 only the others.
    if (list == clWithholding && (within(100, 399) || within(826, 899)))
        Refuse(cmbTip, 4615);
    if (list != clWithholding && (within(600, 699) || within(813, 825)))
        Refuse(cmbTip, 4614);
}
