// How the form looks for cheques or notes, and which of its fields are open.
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/navigator.h"

// The list stays in view, also on a small screen.
void TMusGiris::KeepListInView(TComponent*)
{
    // The 120 is used twice: it is held back from the form's height for what stands outside the
    // list, and it is the least height of the list itself.
    constexpr int least = 120;
    // With a form 700 high and bars that take 200 together, room is 700 - 120 - 200 = 380. A list
    // whose content needs 500 then gets 380, one that needs 250 gets 250, and one that needs 90
    // still gets 120.
    int room = Height() - least;
    for (TWinControl* other : std::initializer_list<TWinControl*>{FormNavigator(), pnlust, StatusBar1, StatusBar2})
        room -= other ? other->Height() : 0;  // the navigator may not be there
    // On a small form room can fall below 120 or even below zero. std::clamp is undefined when its
    // upper bound is less than its lower one, so the bound is raised to least first.
    pnlorta->SetHeight(std::clamp(pnlorta->Content().h, least, std::max(room, least)));
}

void TMusGiris::FillChoices()
{
    // Items and Values run in parallel: the text at an index stands for the letter at the same
    // index. EnableDebtor tests for index 1, so "Endorsed" must stay second.
    as_c->Items.AddStrings({Msg(35151, "Drawn by himself"), Msg(35152, "Endorsed")});
    as_c->Values.AddStrings({"A", "C"});
    as_c->SetColumns(2);
    // Six texts and, in the same order, their six letters. The menu compares the SC_YERI column
    // with "P", which is "Portfolio" here.
    sc_yeri->Items.AddStrings({Msg(35152, "Endorsed"), Msg(35153, "For collection"), Msg(35154, "Collateral"),
        Msg(35155, "Portfolio"), Msg(35156, "Returned"), Msg(9, 1463, "Under legal action")});
    sc_yeri->Values.AddStrings({"C", "T", "E", "P", "I", "V"});
    sc_yeri->SetEnabled(false);  // other programs move it on
}

// Cheques or notes, and what the company keeps of them.
void TMusGiris::ArrangeForKind()
{
    SetCaption(FromHizliTah ? KindText(107)
            : IsCheque()    ? Msg(35149, "Customers' cheques")
                            : Msg(35150, "Customers' notes"));
    // A label is found by a name derived from its field. The result is used without a test, so
    // each field passed here needs such a label on the form.
    const auto label = [this](const TWinControl& field) {
        return static_cast<TControl*>(FindComponent(LabelNameOf(field.Name())));
    };
    label(*sc_no)->SetCaption(KindText(531));
    label(*cekSube)->SetCaption(IsCheque() ? Msg(9, 1244, "Branch of the bank") : Msg(7, 1246, "Place of payment"));
    if (IsCheque())
        label(*Yeri)->SetCaption(KindText(539));
    ShowField(*c_numara, IsCheque());
    ShowField(*nedtIBAN, IsCheque());
    // Fields for foreign currency need both: a company whose DovizTakibi is not 'H', and no
    // restriction to lira. BuildListColumns later reads this decision back from Dovtut, so this
    // method has to run first.
    const bool foreign = NeededSession().Company().DovizTakibi != 'H' && !LiraOnly();
    for (TWinControl* field : {dovtip.get(), Dovtut.get(), kurfarki.get()})
        ShowField(*field, foreign);
    pnlAcik->SetVisible(IsSet("YEDEK4"));
    if (FromHizliTah)  // always a slip of its own: another one may be another customer's
        for (const char* part : {"sc_alb_no", "sc_alb_no_rehber"})
            static_cast<TControl*>(FindComponent(part))->SetEnabled(false);
}

void TMusGiris::BuildStatusBars()
{
    // The ten panels form five pairs, a caption and the panel to its right.
    for (const int width : {95, 60, 125, 130, 75, 60, 80, 90, 80, 130})
        StatusBar1->AddPanel(width);
    for (const int width : {130, 60, 140, 130})
        StatusBar2->AddPanel(width);
    const QString captions[] = {Msg(9, 603, "Count"), Msg(9, 604, "Total of the slip"), Msg(9, 1205, "Average day"),
        Msg(9, 1206, "Average due date"), Msg(9, 1120, "Customer's balance")};
    // Captions go to the even panels: i = 0 fills panel 0 and i = 4 fills panel 8, so the odd ones
    // up to 9 stay free. Another caption would need two more widths above.
    for (int i = 0; i < int(std::size(captions)); i++)
        StatusBar1->SetPanel(2 * i, captions[i]);
    StatusBar2->SetPanel(0, Msg(9, 1439, "Currency of the slip"));
    StatusBar2->SetPanel(2, Msg(9, 1440, "Foreign total of the slip"));
}

// The small host of the suite keeps to lira.
bool TMusGiris::LiraOnly() const { return IsSet("SADECE_TL") || NeededSession().State().KorvanUrunNumarasi == 3; }

void TMusGiris::BuildListColumns()
{
    struct TColumn {
        const char* field;
        int title, width;
        TNDSType kind = ndstNone;
    };
    const bool foreign = Dovtut->Visible();
    // The order here is the order on the screen. GoToListedRow takes the number of the row from
    // the first column after the fixed ones, so SC_NO has to stay at the head. A column without a
    // kind gets ndstNone and is aligned left.
    std::vector<TColumn> columns{{"SC_NO", 531, 148}, {"SC_ALB_NO", 606, 148}, {"SC_GIRTRH", 564, 90},
        {"SC_VERENK", 565, 100}, {"CLC_SC_VERENISIM", 605, 140}, {"VADETRH", 568, 90}, {"SC_ODETRH", 569, 100},
        {"SC_YERI", 516, 40}, {"TUTAR", 544, 110, ndstTutar}, {"AS_C", 566, 40}, {"SC_ABORCLU", 536, 160},
        {"YEDEK6", 556, 60}, {"YERI", IsCheque() ? 539 : 540, 160}};
    // Notes in lira alone end with the 13 columns above, cheques in lira with 15, and either kind
    // with foreign currency with 17.
    if (IsCheque() || foreign)
        columns.insert(columns.end(), {{"C_NUMARA", 213, 110}, {"CEKSERI", 214, 100}});
    if (foreign)
        columns.insert(columns.end(), {{"DOVTIP", 219, 60}, {"DOVTUT", 220, 100, ndstDovTutar}});
    for (const TColumn& wanted : columns) {
        TStrColumn& column = CekSenet->AddColumn(
            KindText(wanted.title), wanted.width, wanted.kind == ndstNone ? taLeftJustify : taRightJustify);
        column.DataField = wanted.field;
        column.NDSType = wanted.kind;
    }
    // Called once after the loop, because the kind of a column is set only after AddColumn has
    // returned it.
    CekSenet->RefreshColumnsNDSValues();
}

// ---- Open fields

void TMusGiris::SetControlEnabled(TWinControl* field, bool on)
{
    // Field, label and picker button are switched together, so that a closed field cannot be
    // filled through its button.
    field->SetEnabled(on);
    EnableLabelOf(*field);
    // The keys are component names and must match in case too. A field that is not listed has just
    // itself and its label switched.
    static const QHash<QString, const char*> pickers{{"sc_verenk", "verenk_rehber"}, {"sc_aborclu", "AsilRehber"},
        {"ref_kodu", "RefKod_Rehber"}, {"Yeri", "NRBankaKodu"}, {"cekSube", "NRSubeKodu"},
        {"PLASIYER_KODU", "plasiyer_rehber"}, {"proje_kodu", "ProjeRehberBtn"}};
    if (const auto picker = pickers.constFind(field->Name()); picker != pickers.constEnd())
        static_cast<TControl*>(FindComponent(*picker))->SetEnabled(on);
}

// The argument means the opposite of the method's name: true opens the fields and false closes
// them.
void TMusGiris::read_only_ayarla(bool editable)
{
    const TBasisClass& session = NeededSession();
    for (TWinControl* field : std::initializer_list<TWinControl*>{rapor_kodu, tutar, vadetrh, sc_odetrh, as_c, Yeri,
             cekSube, cekIl, cekIlce, cekseri, c_numara, nedtIBAN, aciklama1, aciklama2, aciklama3})
        SetControlEnabled(field, editable);
    // These three need more than editable: a setting of the slip, the company or the session can
    // keep them closed.
    SetControlEnabled(rap_kod, editable && !IsSet("SC_CARIDETAY"));
    SetControlEnabled(PLASIYER_KODU, editable && session.Company().PlasiyerVar != 'H');
    SetControlEnabled(proje_kodu, editable && session.State().ProjeUygulamasiVar == 'E');
    // Has to come last, since it reads whether as_c is enabled, and the loop above has just set
    // that.
    EnableDebtor();
}

// Who drew it himself is the giver: there is nobody else to name.
void TMusGiris::EnableDebtor()
{
    // Index 1 is "Endorsed". With index 0, with no choice (-1), or while as_c itself is closed,
    // the three debtor fields are closed.
    const bool endorsed = as_c->Enabled() && as_c->ItemIndex() == 1;
    for (TWinControl* field : {sc_aborclu.get(), ABorcluTCKIMLIK1.get(), ABorcluVERGI_DNo.get()})
        SetControlEnabled(field, endorsed);
}
