// The slip that is open, a new row, and showing a stored one.
#include "module/banking/dialogs/cheques/slip_form.h"
#include "module/banking/engine/cheques/copies.h"
#include "module/banking/rules/cheques/slip_parameters.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/modules/version.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/links/label_link.h"

// Opens a slip and keeps the form in step with the row its dataset stands on. BordroAc points the
// list and the editing dataset at one slip number, and opening then leads either to a new row,
// through giriz_inputBeforeInsert and yeni_kayit, or to a stored one, through Eski_kayit. Both
// paths ask the database for the slip's figures and the giver, and end in ShowRow. They share
// openSlip, rowBefore, rowMayChange and the rows flag, which holds back the display while a slip
// is being read. FormCreate has to run before DoShow, which may need the next free slip number.
const TPickerDef TMusGiris::References{"MUHAREF", {{"GRUP_KOD", "#35124"}, {"GRUP_ISIM", "#731"}}, "#35124"};

// ---- Figures of a slip

TQuestion<TBordroOzeti> BordroOzetiQuestion(int mdl, const QString& BordroNo, const QDateTime& From)
{
    // Runs over the rows that the query below returns. The average due date is weighted by amount:
    // 100 due in 10 days and 300 due in 30 days give (1000 + 9000) / 400 = 25 days. A cheque that
    // is already overdue counts with negative days.
    const auto add = [From](const CachedRows& rows) {
        TBordroOzeti slip{.Adet = rows.RowCount()};
        long double amounts = 0, foreign = 0, weighted = 0;
        for (int row = 0; row < slip.Adet; row++) {
            const long double amount = rows.Float("TUTAR", row);
            amounts += amount;
            foreign += rows.Float("DOVTUT", row);
            weighted += amount * From.date().daysTo(rows.Date("VADETRH", row).date());
            // Keeps the first currency that is not 0, so the query's order by SC_NO decides which
            // one a mixed slip shows.
            if (slip.DovTip == 0)
                slip.DovTip = rows.Integer("DOVTIP", row);
        }
        slip.Tutar = double(amounts);
        slip.DovTutar = double(foreign);
        // An empty slip, or one whose amounts add up to 0, gets 0 days instead of a division by
        // zero.
        slip.OrtGun = amounts > 0 ? int(RoundToDecimals(weighted / amounts, 0)) : 0;
        return slip;
    };
    return {Sql("Select TUTAR, DOVTUT, DOVTIP, VADETRH From %1 Where SC_ALB_NO = %2 And GIRILDIGIYER = %3"
                " Order By SC_NO",
                SqlPiece{CekSenetTabloAdi(mdl)}, BordroNo, EnteredOnSlip),
        add};
}

// ---- Creation

TMusGiris* TMusGiris::GirisCreate(TComponent* owner, int mdl, const QString& BordroNo)
{
    return DilCreate<TMusGiris>({mdl, 3}, owner, mdl, BordroNo, std::nullopt);
}

// Without a slip number DoShow opens the next free one. The giver, salesman and project of Veren
// are put into the row by yeni_kayit.
TMusGiris* TMusGiris::TahsilGirisCreate(TComponent* owner, int mdl, const TBordroVereni& Veren)
{
    return DilCreate<TMusGiris>({mdl, 3}, owner, mdl, QString(), Veren);
}

// Only wires things up; no rows are read here. The handlers must be in place before DoShow opens
// the dataset, because that opening can already begin an insert.
TMusGiris::TMusGiris(
    TComponent* owner, int mdl, const QString& BordroNo, const std::optional<TBordroVereni>& collection)
    : TFormChild(owner, "MusGiris", {.width = 1320, .height = 690, .catalogue = 1}), mcs(mdl), FSecBordroNo(BordroNo),
      FromHizliTah(collection), settings(GetCachedParamQuery(SenetMi(mdl) ? PRM_MSEN : PRM_MCEK))
{
    if (FromHizliTah) {
        SetVisible(false);
        Position = poScreenCenter;
    }
    OrtakIslemTipi = IsCheque() ? "CA" : "MA";

    giriz_input->TableName = CekSenetTabloAdi(mcs);
    giriz_input->MasterFields.Add("SC_NO");
    giriz_input->SetDeskhubMarker(true);
    giriz_input->DeleteWarning = false;  // the form asks itself
    giriz_input->BeforeInsert = Method(this, &TMusGiris::giriz_inputBeforeInsert);
    giriz_input->AfterInsert = Method(this, &TMusGiris::yeni_kayit);
    giriz_input->BeforePost = Method(this, &TMusGiris::giriz_inputBeforePost);
    giriz_input->WriteRow = Method(this, &TMusGiris::giriz_inputWriteRow);
    giriz_input->AfterPost = Method(this, &TMusGiris::giriz_inputAfterPost);
    giriz_input->BeforeCancel = Method(this, &TMusGiris::giriz_inputBeforeCancel);
    giriz_input->AfterCancel = Method(this, &TMusGiris::giriz_inputAfterCancel);
    giriz_input->BeforeDelete = Method(this, &TMusGiris::giriz_inputBeforeDelete);
    girisDS->SetDataSet(giriz_input);
    girisDS->OnDataChange = Method(this, &TMusGiris::girisDSDataChange);
    girisDS->OnStateChange = Method(this, &TMusGiris::SetDataModuleButtons);

    // Finds the button by its name, unchecked, so each name passed below must match a .button
    // entry in the form's field list.
    const auto onPicker = [this](const char* button, void (TMusGiris::*click)(TComponent*)) {
        static_cast<TControl*>(FindComponent(button))->OnClick = Method(this, click);
    };
    onPicker("sc_alb_no_rehber", &TMusGiris::sc_alb_no_rehberClick);
    onPicker("AsilRehber", &TMusGiris::AsilRehberClick);
    onPicker("NRBankaKodu", &TMusGiris::PickBank);
    onPicker("NRSubeKodu", &TMusGiris::PickBank);
    // Both labels lead to the bank's card with the bank code; the label of the branch also hands
    // over the branch code as a second value.
    for (TWinControl* field : {Yeri.get(), cekSube.get()}) {
        LinkLabelOf(*field, {37, field == cekSube ? 6 : 5}, "bankakodu");
        auto& label = static_cast<TKorLabel&>(*FindComponent(LabelNameOf(field->Name())));
        label.OnKorlinkExecute = Method(this, &TMusGiris::LinkToBank);
        if (field == cekSube)
            label.KorFormLink().Controls.push_back({.CtrlName = "subekodu", .CtrlValue = {}});
    }
    for (TDBKEdit* number : {ABorcluTCKIMLIK1.get(), ABorcluVERGI_DNo.get()})
        number->OnKeyPress = Method(this, &TMusGiris::IdentityKeyPress);
    new TTypedRecord(*this, *giriz_input);
}

void TMusGiris::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    nextNumbers = CekSenetNumaralari(mcs);
    // These fields only display what the code or the row supplies, so they are read-only and Tab
    // passes over them.
    for (TWinControl* shown : std::initializer_list<TWinControl*>{sc_no, sc_verenk_ad, ciro_eden, scr_plasiyer_kodu,
             dovtip, Dovtut, kurfarki, edtSonIslem, edtsonIslemTrh}) {
        static_cast<TTextControl*>(shown)->SetReadOnly(true);
        shown->TabStop = false;
    }
    bordro_bitir->SetAnchors({akTop, akRight});
    bordro_bitir->TabStop = false;  // Enter leads from the giver to his cheque
    int place = 0;
    // The tab order follows this list, from 0 for pnlust to 5 for StatusBar2; a part that is moved
    // in the list moves in the tab order too.
    for (TWinControl* part :
        std::initializer_list<TWinControl*>{pnlust, pnlorta, CekSenet, NIceksenet, StatusBar1, StatusBar2})
        part->SetTabOrder(place++);
    NIceksenet->SetTableType(ttCekSenet);
    FillChoices();
    ArrangeForKind();
    BuildListColumns();
    PrepareMenu();
    Rare().OnResize = Method(this, &TMusGiris::KeepListInView);
    CekSenet->SetSourceQuery(giriz_input);
    BuildStatusBars();
}

// A dataset that is already open is left alone, so showing the form again does not throw away the
// row in it. BordroAc gets no cheque number here, so even a slip that was asked for opens on a new
// row.
void TMusGiris::DoShow()
{
    TFormChild::DoShow();
    if (!giriz_input->Active())
        BordroAc(FSecBordroNo.isEmpty() ? nextNumbers.alb_no : FSecBordroNo);
}

void TMusGiris::Activate()
{
    TFormChild::Activate();
    SetDataModuleButtons();
}

void TMusGiris::DoClose(TCloseAction& action)
{
    TFormChild::DoClose(action);
    if (FromHizliTah)  // the collection still reads the number
        action = caHide;
}

void TMusGiris::BeforeDestruction()
{
    girisDS->OnDataChange = {};  // the fields go before the dataset
    girisDS->OnStateChange = {};
    TFormChild::BeforeDestruction();
}

// The number of a cheque or note.
void TMusGiris::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    if (!values.empty())
        ScNoAc(values[0].Value);
}

// ---- What the framework asks

QStringList TMusGiris::GetLogKeyData() const { return {IsSaved() ? ColumnText("SC_NO") : QString()}; }

// Closes the entry fields, the completing button and the list. The top panel is not touched, so
// another slip number can still be entered while this slip is locked.
void TMusGiris::SetChangeLocked(bool Kilitli)
{
    FEnable = !Kilitli;
    pnlorta->SetEnabled(FEnable);
    bordro_bitir->SetEnabled(FEnable);
    CekSenet->SetEnabled(FEnable);
}

// The key is built from the slip number and the giver, so all rows of a slip with the same giver
// share it. A row that is unsaved, or whose GIRIS_BORDRO is not "E", has an empty key.
QString TMusGiris::IntegrationKey() const
{
    return IsSaved() && ColumnText("GIRIS_BORDRO") == "E"
        ? BordroAnahtari(mcs, ColumnText("SC_ALB_NO"), ColumnText("SC_VERENK"))
        : QString();
}

std::optional<TBasimKey> TMusGiris::BasimListesi()
{
    if (!giriz_input->Active())
        return {};
    return TBasimKey{12, "<NO>" + ColumnText("SC_NO") + "</NO>"};
}

// Leaves out deletion when a stored row may not change. It runs on each change of the dataset's
// state, but rowMayChange is known only after the database has answered, so Eski_kayit calls it
// once more.
void TMusGiris::SetDataModuleButtons(TComponent*)
{
    if (!giriz_input->Active())
        return;
    if (IsNew() || rowMayChange) {
        Record.SetDS(girisDS);
        Record.KorButonSet();
    } else {
        Record.SetDSNotDelete(girisDS);
        Record.KorButonSetNotDelete();
    }
}

// ---- What is shown of a row

void TMusGiris::ShowGiver(const std::optional<TVeren>& veren)
{
    sc_verenk_ad->SetText(veren ? veren->Isim : QString());
    StatusBar1->SetPanel(9, veren ? FormatNDSValue(veren->Bakiye, FNDSVal[ndstTutar], FNDSOndalikTipi) : QString());
    // Reads the name set above and the choice in as_c, so both must already belong to the row that
    // is being shown.
    ciro_eden->SetText(as_c->ItemIndex() == 1 ? sc_verenk_ad->Text() : QString("  ---"));
}

void TMusGiris::degerleri_bul(const std::optional<TVeren>& veren)
{
    ShowGiver(veren);
    ShowSalesperson();
    EnableReference(veren);
}

void TMusGiris::ShowRow(const TBordroOzeti& slip, const std::optional<TVeren>& veren, const TCekSenetSonIslem& last)
{
    // This field is not bound to girisDS, unlike most of its neighbours, and has to be filled by
    // hand for each row.
    sc_alb_no->SetText(ColumnText("SC_ALB_NO"));
    degerleri_bul(veren);
    ShowSlipFigures(slip);
    ShowLastOperation(last);
    ShowPicture();
}

// Keeps the figures for Ozet() as well as showing them. The average due date is the working day
// plus OrtGun, which is right only because the callers count the days from that same working day:
// 25 days from 1 March is 26 March.
void TMusGiris::ShowSlipFigures(const TBordroOzeti& slip)
{
    figures = slip;
    StatusBar1->SetPanel(1, QString::number(figures.Adet));
    StatusBar1->SetPanel(3, FormatNDSValue(figures.Tutar, FNDSVal[ndstTutar], FNDSOndalikTipi));
    StatusBar1->SetPanel(5, QString::number(figures.OrtGun));
    StatusBar1->SetPanel(7, DateText(NeededSession().WorkDate().addDays(figures.OrtGun)));
    StatusBar2->SetPanel(1, figures.DovTip ? QString::number(figures.DovTip) : QString());
    StatusBar2->SetPanel(3, FormatNDSValue(figures.DovTutar, FNDSVal[ndstDovTutar], FNDSOndalikTipi));
}

// Pictures stand under the kind and the number; older ones under the number alone.
void TMusGiris::ShowPicture()
{
    // A new row already carries a proposed SC_NO, but it gets an empty code until it is saved, so
    // no picture is looked up for it.
    const QString number = IsSaved() ? ColumnText("SC_NO") : QString();
    NIceksenet->SetCode(number.isEmpty() ? number : CekSenetTabloAdi(mcs) + number, number);
}

void TMusGiris::ShowLastOperation(const TCekSenetSonIslem& last)
{
    edtSonIslem->SetText(last.IslemAdi);
    edtsonIslemTrh->SetText(DateText(last.Tarih));
}

// ---- The slip that is shown

void TMusGiris::BordroAc(const QString& BordroNo, const QString& ScNo)
{
    const QString table = CekSenetTabloAdi(mcs);
    // Shared by the list and the editing dataset, so that both hold the slip's rows in the same
    // order. The list also limits them to the session's branch.
    const QString ofSlip = Sql(
        "SC_ALB_NO = %1 And GIRILDIGIYER = %2 Order By SC_ALB_NO, SC_NO", BordroNo, EnteredOnSlip);
    // Has to come before openSlip is overwritten. Reading the same slip again, as after a save,
    // keeps HarAcikList and the contract that are in memory.
    if (BordroNo != openSlip) {
        const TIslenmisBordro credited = IslenmisBordro(mcs, BordroNo);
        HarAcikList = IsSet("SC_CARIDETAY") ? credited.HarAcikList : QHash<QString, QString>();
        BaglantiNo = credited.BagNo;
    }
    openSlip = BordroNo;
    giriz_input->Close();
    CekSenet->SQL.SetText(
        Sql("Select * From %1EKR Where SUBE_KODU = %2 And ", SqlPiece{table}, NeededSession().Branch()) + ofSlip);
    giriz_input->SQL.SetText("Select * From " + table + " Where " + ofSlip);
    // To insert a row, Open() calls giriz_inputBeforeInsert, then yeni_kayit.
    giriz_input->AfterOpenOpr = ScNo.isEmpty() ? aoInsert : aoFirst;
    {
        // While this is Opening, girisDSDataChange shows nothing, so the rows passed on the way to
        // ScNo cost no queries, and RowToContinue knows that the slip is being read. The guard
        // sets it back even if Open throws.
        rows = TRows::Opening;
        const auto shown = qScopeGuard([this] { rows = TRows::Shown; });
        giriz_input->Open();
        if (!ScNo.isEmpty())
            giriz_input->FindKey({ScNo});
    }
    // A new row has already been shown by yeni_kayit during Open.
    if (!IsNew())
        Eski_kayit();
}

bool TMusGiris::ScNoAc(const QString& ScNo)
{
    // Looks up the slip first. If the number is not found among those entered on a slip, the form
    // stays as it was.
    TXQuery q;
    if (!q.RecSQL(Sql("Select SC_ALB_NO From %1 Where SC_NO = %2 And GIRILDIGIYER = %3",
            SqlPiece{CekSenetTabloAdi(mcs)}, ScNo, EnteredOnSlip)))
        return false;
    BordroAc(q.Fields(0).AsString(), ScNo);
    return true;
}

void TMusGiris::girisDSDataChange(TComponent*, TField* field)
{
    // A null field means that the dataset moved to another row or was refreshed; a change to a
    // single field passes that field. Rows that are being edited or inserted are left out, so
    // typing is not overwritten.
    if (!field && rows == TRows::Shown && giriz_input->State() == dsBrowse)
        Eski_kayit();
}

// ---- A new row

void TMusGiris::giriz_inputBeforeInsert(TXKorSet&) { rowBefore = RowToContinue(); }

// Empty: there is none, and the new row begins a slip.
TSatirDegerleri TMusGiris::RowToContinue() const
{
    // Called before the insert, while the dataset still stands on an existing row. If the slip was
    // just read again after a save, the row kept in rowBefore is used, not the one the cursor
    // happens to be on.
    const bool savedLast = rowBefore.value("SC_ALB_NO").toString() == openSlip;
    if (rows == TRows::Opening && savedLast)  // its slip was read again for the next one
        return rowBefore;
    return giriz_input->IsEmpty() ? TSatirDegerleri() : SatirDegerleri(*giriz_input);
}

void TMusGiris::yeni_kayit(TXKorSet&)
{
    // Comes first because it sets rowMayChange, which read_only_ayarla uses, and the numbers that
    // BeginSlip may need.
    SetDefaults();
    SetIntegrationChangeState(this);
    read_only_ayarla(rowMayChange);  // before anything is proposed: closed fields take nothing over
    if (rowBefore.isEmpty())
        BeginSlip();
    else
        ContinueSlip(rowBefore);
    // Overrides what was taken over from the row before. It must precede the questions below,
    // which look up the giver by SC_VERENK.
    if (FromHizliTah) {
        Column("SC_VERENK").Set(FromHizliTah->CariKod);
        Column("PLASIYER_KODU").Set(FromHizliTah->PlasiyerKodu);
        Column("PROJE_KODU").Set(FromHizliTah->ProjeKodu);
    }
    const auto [slip, veren] = AskTogether(
        BordroOzetiQuestion(mcs, openSlip, NeededSession().WorkDate()), VerenQuestion(ColumnText("SC_VERENK")));
    Column("SC_ABORCLU").Set(veren ? veren->Isim : QString());
    ShowRow(slip, veren, {});
    FocusFirst();
}

// Clears what was remembered of the previous row, so that its due date and proposals do not affect
// this one, and fetches the next numbers afresh.
void TMusGiris::SetDefaults()
{
    rowMayChange = true;
    proposedFor.clear();
    shownRow.clear();
    followedDue = {};
    nextNumbers = CekSenetNumaralari(mcs);
    proposedSlip = nextNumbers.alb_no;
    Column("SC_NO").Set(nextNumbers.sira_no);
    Column("GIRILDIGIYER").Set(EnteredOnSlip);
    Column("SC_SONDUR").Set("B");
    Column("SC_YERI").Set("P");
    Column("AS_C").Set("A");
}

// Skips the fields that are already settled: a collection brings its giver, and a continued slip
// has its date and giver closed.
void TMusGiris::FocusFirst()
{
    if (FromHizliTah)
        FocusLater(vadetrh);
    else if (!rowBefore.isEmpty())
        FocusLater(as_c);
    else
        FocusLater(FSecBordroNo.isEmpty() ? static_cast<TWinControl*>(sc_alb_no) : sc_giristrh);
}

// Opens the date and the giver again, which ContinueSlip and Eski_kayit close. A company that
// posts to the ledger starts from the working day, others from today's date.
void TMusGiris::BeginSlip()
{
    const bool posts = NeededSession().Company().MhHesEnt == 'E';
    if (openSlip.isEmpty())
        openSlip = proposedSlip;
    Column("SC_ALB_NO").Set(openSlip);
    Column("SC_GIRTRH").Set(posts ? NeededSession().WorkDate() : Today());
    SetControlEnabled(sc_giristrh, true);
    SetControlEnabled(sc_verenk, true);
}

// Cheques of one customer are much alike: what the last one had is proposed.
void TMusGiris::ContinueSlip(TSatirDegerleri before)
{
    if (rows != TRows::Opening)  // the user has begun it while he looked at another one
        ShowMessageDialog(KindText(856), mkNotice);
    // These belong to the slip as a whole, so they are copied whatever the state of their fields,
    // and the date and giver are then closed.
    for (const char* column : {"SC_ALB_NO", "SC_VERENK", "SC_GIRTRH"})
        Column(column).Set(before.value(column));
    SetControlEnabled(sc_giristrh, false);
    SetControlEnabled(sc_verenk, false);
    // Asked only while no contract is known for the slip; BordroAc fills BaglantiNo when it opens
    // another one.
    if (BaglantiNo == 0 && IsSet("SC_CARIDETAY") && ChequesServeContracts.IsOn())
        AskContract();

    // Changes only the local copy, which is why the row is passed by value; rowBefore keeps the
    // original codes.
    if (before.value("RAP_KOD").toString() == SharedOutCode)  // marks of a slip that was shared out
        before["RAPOR_KODU"] = before["RAP_KOD"] = QVariant();
    const std::pair<TWinControl*, const char*> proposed[] = {{rapor_kodu, "RAPOR_KODU"}, {rap_kod, "RAP_KOD"},
        {cekSube, "CEK_SUBE"}, {cekIl, "CEK_IL"}, {cekIlce, "CEK_ILCE"}, {c_numara, "C_NUMARA"}, {nedtIBAN, "IBANNO"},
        {cekseri, "CEKSERI"}, {proje_kodu, "PROJE_KODU"}, {PLASIYER_KODU, "PLASIYER_KODU"}};
    // Hidden or closed fields take nothing over, which relies on read_only_ayarla having run in
    // yeni_kayit.
    for (const auto& [field, column] : proposed)
        if (field->Visible() && field->Enabled())
            Column(column).Set(before.value(column));
    // Only a series made up entirely of digits is counted on: 123 is, while A123 is taken over
    // unchanged. An empty one does not match either.
    static const QRegularExpression number("^[0-9]+$");
    if (const QString last = ColumnText("CEKSERI"); last.contains(number))
        Column("CEKSERI").Set(KopyaSerisi(last, 1));  // the next leaf of his book
    if (IsCheque())
        Column("YERI").Set(before.value("YERI"));
}

// ---- A stored row

void TMusGiris::Eski_kayit()
{
    if (giriz_input->IsEmpty())
        return;
    // Taken before anything is typed; the question whether the row may change is asked about these
    // stored values.
    shownRow = SatirDegerleri(*giriz_input);
    followedDue = Column("VADETRH").AsDateTime();
    const auto [changeable, slip, veren, last] = AskTogether(CekSenetDegisebilirMiQuestion(mcs, shownRow),
        BordroOzetiQuestion(mcs, openSlip, NeededSession().WorkDate()), VerenQuestion(ColumnText("SC_VERENK")),
        CekSenetSonIslemQuestion(ColumnText("SC_NO"), CekSenLogTuru(mcs)));
    // Must be set before the calls below, which open or close the fields and choose the buttons by
    // it.
    rowMayChange = changeable;
    SetIntegrationChangeState(this);
    read_only_ayarla(rowMayChange);
    // The amount has conditions of its own, so this has to follow read_only_ayarla, which opens or
    // closes the fields together.
    SetControlEnabled(tutar, rowMayChange && Column("YEDEK3").AsInteger() <= 0 && ColumnText("SC_SONDUR") != "P");
    SetControlEnabled(sc_giristrh, false);
    SetControlEnabled(sc_verenk, false);
    ShowRow(slip, veren, last);
    SetDataModuleButtons();
}

void TMusGiris::CekSenetDblClick(TComponent*)
{
    // A row that may not change has its entry fields closed, so the focus goes to the slip number
    // instead.
    FocusLater(rowMayChange ? static_cast<TWinControl*>(as_c) : sc_alb_no);
}
