// In which folder each user saves the reports of a company.
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/controls/edits.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"

#include "module/ui/grids/korvan_grid.h"
#include "module/ui/reports/result/saved_results.h"
#include "platform/base/errors.h"
#include <QDir>

namespace {
// The edits take the pickers by address, so these stay at namespace scope and outlive the form.
const TPickerDef ReportUsers{"KULLANP", {{"KULLANICI_NO", "#27060"}, {"KULLANICI_ISIM", "#27061"}}, "#27060"};
const TPickerDef ReportCompanies{"SIRKETLER30", {{"SIRKET", "Sirket"}}, "Sirket Rehberi"};

// One dataset, RapSvDir_Q, feeds both the grid and the three bound edits. ShowUser adds the user's
// name whenever the data source reports a change, and BeforePost sends a row through Check before
// it is stored.
class TRapSaveForm : public TFormChild {
public:
    explicit TRapSaveForm(TComponent* owner)
        : TFormChild(owner, "RapSaveForm", {.tag = 27014, .width = 760, .height = 480, .catalogue = 1})
    {
        RapSvDir_Q->TableName = "RAPSVDIR";
        RapSvDir_Q->MasterFields.AddStrings({"KULL_NO", "SIRKET"});
        RapSvDir_Q->BeforePost = Method(this, &TRapSaveForm::Check);
        RapSvDir_DS->SetDataSet(RapSvDir_Q);
        // KulIsim has no data source: ShowUser fills it from KULLANP.
        KulIsim->SetEnabled(false);
    }
protected:
    void FormCreate(TComponent* sender) override
    {
        TFormChild::FormCreate(sender);
        RapSvDir_Grid->AddColumn(Msg(27060, "User no."), 110).DataField = "KULL_NO";
        RapSvDir_Grid->AddColumn(Msg(27062, "Company"), 160).DataField = "SIRKET";
        RapSvDir_Grid->AddColumn(Msg(27063, "Folder"), 420).DataField = "DIZIN";
        RapSvDir_Grid->SQL.SetText("SELECT * FROM RAPSVDIR");
        RapSvDir_Grid->SetSourceQuery(RapSvDir_Q);
        // Attached before RecSQL opens the dataset, so a change reported by the opening already
        // reaches ShowUser.
        RapSvDir_DS->OnDataChange = Method(this, &TRapSaveForm::ShowUser);
        RapSvDir_Q->RecSQL("SELECT * FROM RAPSVDIR");
    }
    void BeforeDestruction() override
    {
        RapSvDir_DS->OnDataChange = {};  // the fields go before the dataset
        TFormChild::BeforeDestruction();
    }
private:
    // Gives no value when KULLANP lacks the number, which Check refuses and ShowUser turns into an
    // empty name. A closed dataset counts as user 0.
    std::optional<QString> UserName() const
    {
        TXQuery user;
        const int number = RapSvDir_Q->Active() ? RapSvDir_Q->FieldByName("KULL_NO").AsInteger() : 0;
        const bool found = user.RecSQL(Sql("SELECT KULLANICI_ISIM FROM KULLANP WHERE KULLANICI_NO = %1", number));
        return found ? std::optional(user.Fields(0).AsString()) : std::nullopt;
    }
    void ShowUser(TComponent*, TField*) { KulIsim->SetText(UserName().value_or(QString())); }
    // Tests user, company and folder in that order. The first failure asks for the focus on its
    // own field and aborts the post, so a row with a wrong user and a wrong folder leads to KulNo.
    void Check(TXKorSet& row)
    {
        const auto require = [this](bool sound, TWinControl* field) {
            if (sound)
                return;
            FocusLater(field);
            Abort();
        };
        const QString folder = row.FieldByName("DIZIN").AsString();
        require(UserName().has_value(), KulNo);
        require(TXQuery().RecSQL(
                    Sql("SELECT SIRKET FROM SIRKETLER30 WHERE SIRKET = %1", row.FieldByName("SIRKET").AsString())),
            Sirket);
        // QDir takes an empty path for the working directory, which exists, so emptiness needs its
        // own test.
        require(!folder.isEmpty() && QDir(folder).exists(), Dizin);
    }
    // Serves all four buttons and the Enter key of Golge_Text. OkBtn and Golge_Text match no named
    // branch and reach Post, which runs only while a row is being edited or inserted. SilBtn is
    // excluded there, so that deleting from an empty table does not turn into a post.
    void ButtonClick(TComponent* sender)
    {
        FocusLater(KulNo);
        if (sender == EkleBtn)
            RapSvDir_Q->Insert();
        else if (sender == IptBtn)
            RapSvDir_Q->Cancel();
        else if (sender == SilBtn && !RapSvDir_Q->IsEmpty())
            RapSvDir_Q->Delete();
        else if (sender != SilBtn && RapSvDir_Q->State() >= dsEdit)
            RapSvDir_Q->Post();
    }
    // clang-format off
    Own<TXQuery> RapSvDir_Q{this, "RapSvDir_Q"};
    Own<TDataSource> RapSvDir_DS{this, "RapSvDir_DS"};
    // Members are built in the order of their declaration, so the dataset and its source must
    // stand above the edits that take RapSvDir_DS.
    Ctl<TDBKEdit> KulNo{this, "KulNo", {.label = 27060, .chars = 8, .button = "KullReh", .lookup = &ReportUsers,
        .source = RapSvDir_DS, .field = "KULL_NO"}};
    Ctl<TKorEdit> KulIsim{this, "KulIsim", {.label = 27061, .chars = 30}};
    Ctl<TDBKEdit> Sirket{this, "Sirket", {.label = 27062, .chars = 20, .button = "SirketRehBtn",
        .lookup = &ReportCompanies, .source = RapSvDir_DS, .field = "SIRKET"}};
    Ctl<TDBKEdit> Dizin{this, "Dizin", {.label = 27063, .chars = 50, .source = RapSvDir_DS, .field = "DIZIN"}};
    Ctl<TKorEdit> Golge_Text{this, "Golge_Text", {.chars = -1, .enter = ON(ButtonClick)}};
    Ctl<TKorvanGrid> RapSvDir_Grid{this, "RapSvDir_Grid"};
    Ctl<TButton> OkBtn{this, "OkBtn", {.msg = -36, .click = ON(ButtonClick)}};
    Ctl<TButton> EkleBtn{this, "EkleBtn", {.msg = 27052, .click = ON(ButtonClick)}};
    Ctl<TButton> SilBtn{this, "SilBtn", {.msg = -782, .click = ON(ButtonClick)}};
    Ctl<TButton> IptBtn{this, "IptBtn", {.msg = -25, .click = ON(ButtonClick)}};
    // clang-format on
};
}

void ShowReportSaveOptions()
{
    // In force while the form is built; it ends with this function, though the form stays open.
    const ProgramScope program(14, 75);
    TForm::New<TRapSaveForm>(nullptr);
}
