// The pages, and the list of records.
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/dialogs/accounts/bank_pickers.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/ui/definitions/typed_record.h"
#include "module/ui/framework/form_record.h"
#include "module/ui/links/label_link.h"

const TPickerDef TFrmBnkHavale::References{"MUHAREF", {{"GRUP_KOD", "#34061"}, {"GRUP_ISIM", "#731"}}, "#34061"};

TCellLook TTransferGrid::Look(int col, int row) const
{
    constexpr TColor incoming = 0x0000FF, outgoing = 0x008000;
    TCellLook look = TKorvanGrid::Look(col, row);
    const TStrColumn* column = ColumnAt(col);
    if (row < FixedRows() || !column || (column->NDSType != ndstTutar && column->NDSType != ndstDovTutar))
        return look;
    look.bold = true;
    // The direction is searched by field name in the same row, so the colour does not depend on
    // the order of the columns. A value other than B or A leaves the colour of the base class.
    for (int other = 0; other < ColCount(); other++)
        if (ColumnAt(other) && ColumnAt(other)->DataField == "BA")
            look.color = Cells(other, row) == "B" ? incoming : Cells(other, row) == "A" ? outgoing : look.color;
    return look;
}

// ---- Creation

TFrmBnkHavale* TFrmBnkHavale::FrmBnkHavaleCreate(TComponent* owner, TBnkLogTraOpType kind)
{
    const TProgramNo program = TransferProgram(kind);
    return DilCreate<TFrmBnkHavale>({program.module, program.program}, owner, kind, std::nullopt);
}

// A collection can only be a customer's transfer, so the kind is fixed. The codes passed on also
// mark the form as one that serves a collection, which keeps it incoming and hides it instead of
// closing.
TFrmBnkHavale* TFrmBnkHavale::FrmTahsilBnkHavaleCreate(TComponent* owner, const TTahsilKodlari& codes)
{
    const TProgramNo program = TransferProgram(dtCariHvl);
    return DilCreate<TFrmBnkHavale>({program.module, program.program}, owner, dtCariHvl, codes);
}

TFrmBnkHavale::TFrmBnkHavale(TComponent* owner, TBnkLogTraOpType kind, const std::optional<TTahsilKodlari>& collection)
    : TFormChild(owner, "FrmBnkHavale", {.width = 1300, .height = 680, .catalogue = 1}), FIslemTipi(kind),
      forCollection(collection)
{
    // The form stays invisible at first when it serves a collection; showing it is left to the
    // caller.
    if (forCollection) {
        SetVisible(false);
        Position = poScreenCenter;
    }
    OrtakIslemTipi = kind == dtCariHvl ? "ME" : kind == dtBankaHvl ? "BE" : "BV";

    QBnkHesSabit->TableName = "BNKHESSABITOTR";
    // CheckBankAccount passes its values to FindKey in this order, the status first and then the
    // code. A change here must be made there too.
    QBnkHesSabit->MasterFields.AddStrings({"DURUM", "KORHESKODU"});
    QBnkHesSabit->FIsReadOnly = true;
    DSBnkHesSabit->SetDataSet(QBnkHesSabit);
    DSBnkHesSabit->OnDataChange = Method(this, &TFrmBnkHavale::DSBnkHesSabitDataChange);

    // The list is read from one table name while the operations are given another, so a column
    // added to the statement in OpenRecords is not for that reason one that can be written.
    QBnkLogTra->TableName = "BNKLOGTRAEKR";
    QBnkLogTra->OprTableName = "BNKLOGTRA";
    QBnkLogTra->MasterFields.Add("REFERANSNO");
    QBnkLogTra->AfterOpenOpr = aoInsert;
    QBnkLogTra->AfterInsert = Method(this, &TFrmBnkHavale::QBnkLogTraAfterInsert);
    QBnkLogTra->AfterCancel = Method(this, &TFrmBnkHavale::QBnkLogTraAfterCancel);
    QBnkLogTra->BeforePost = Method(this, &TFrmBnkHavale::QBnkLogTraBeforePost);
    QBnkLogTra->WriteRow = Method(this, &TFrmBnkHavale::QBnkLogTraWriteRow);
    QBnkLogTra->AfterPost = Method(this, &TFrmBnkHavale::QBnkLogTraAfterPost);
    QBnkLogTra->BeforeDelete = Method(this, &TFrmBnkHavale::QBnkLogTraBeforeDelete);
    QBnkLogTra->DeleteWarning = false;
    DSBnkLogTra->SetDataSet(QBnkLogTra);
    DSBnkLogTra->OnDataChange = Method(this, &TFrmBnkHavale::DSBnkLogTraDataChange);
    DSBnkLogTra->OnStateChange = Method(this, &TFrmBnkHavale::SetDataModuleButtons);

    PCBnkHavale->OnChanging = Method(this, &TFrmBnkHavale::PCBnkHavaleChanging);
    PCBnkHavale->OnChange = Method(this, &TFrmBnkHavale::PCBnkHavaleChange);
    XGBnkHesSabit->OnSelectCell = Method(this, &TFrmBnkHavale::XGBnkHesSabitSelectCell);
    PopupMenu1->OnPopup = Method(this, &TFrmBnkHavale::PopupMenu1Popup);
    XGBnkHavale->SetPopupMenu(PopupMenu1);
    PnlKayit->SetPopupMenu(PopupMenu1);
    IBANNo->OnBankPart = Method(this, &TFrmBnkHavale::IBANNoBankPart);
    IBANNo->OnAccountPart = Method(this, &TFrmBnkHavale::IBANNoAccountPart);
    DigMasTutarDus->ValueChecked = "E";
    DigMasTutarDus->ValueUnchecked = "H;";  // or nothing

    // Several buttons share a handler that finds out by itself which one was clicked: the bank and
    // branch buttons by name, the two charge buttons by their group box.
    OnPicker("NRKorHesKodu", &TFrmBnkHavale::NRKorHesKoduClick);
    OnPicker("NRReferansNo", &TFrmBnkHavale::NRReferansNoClick);
    OnPicker("NRKarsiHesKod", &TFrmBnkHavale::NRKarsiHesKodClick);
    OnPicker("NRKarsiBankaKodu", &TFrmBnkHavale::PickCounterBank);
    OnPicker("NRKarsiSubeKodu", &TFrmBnkHavale::PickCounterBank);
    OnPicker("NRIBANNo", &TFrmBnkHavale::PickCustomersAccount);
    OnPicker("NRGelGidKorHesKodu", &TFrmBnkHavale::PickChargeAccount);
    OnPicker("NRNEDigerMasHesKod", &TFrmBnkHavale::PickChargeAccount);
}

void TFrmBnkHavale::OnPicker(const char* button, void (TFrmBnkHavale::*click)(TComponent*))
{
    // The name must belong to a control that exists on the form, since the result is used without
    // a check.
    static_cast<TControl*>(FindComponent(button))->OnClick = Method(this, click);
}

void TFrmBnkHavale::FormCreate(TComponent* sender)
{
    TFormChild::FormCreate(sender);
    new TTypedRecord(*this, *QBnkLogTra);
    PrepareFields();
    AddStatusItems();
    SetAcceptDroppedFiles(forCollection ? 0 : 1);
    NameByKind();
    // The columns are set up before OpenAccounts fills the list, so the rows find their fields and
    // widths in place.
    AddGridColumns();
    SBHesap->SetTabOrder(0);
    PCBnkHavale->SetTabOrder(0);
    OpenAccounts();
    XGBnkHavale->ShowLastRecord = true;
    XGBnkHavale->SetSourceQuery(QBnkLogTra);
    PCBnkHavale->SetActivePage(TSTip);
    // The handler is called by hand so that the form starts in the state of the first page:
    // records closed, the pages for charges hidden and the buttons matching.
    PCBnkHavaleChange(this);
}

void TFrmBnkHavale::PrepareFields()
{
    // These fields only show what the checks have looked up. They are taken out of the tab order,
    // so that Enter and Tab lead from one input to the next.
    for (TKorEdit* shown : {KarsiHesKodIsim.get(), hesap_bakiyesi.get(), KarsiBankaIsmi.get(), KarsiSubeIsmi.get(),
             KarsiIBANAcik.get(), bankCharge.MuhIsim, chargeTax.MuhIsim, otherCharge.MuhIsim}) {
        shown->SetReadOnly(true);
        shown->TabStop = false;
    }
    hesap_bakiyesi->SetAlignment(taRightJustify);
    RGTip->Items.AddStrings({Msg(37, 326, "Incoming"), Msg(37, 327, "Outgoing")});
    RGTip->SetColumns(2);
    // A collection is always incoming and the choice is locked. Otherwise the form opens with
    // outgoing, which the user may change.
    RGTip->ShowItemIndex(forCollection ? 0 : 1);
    RGTip->SetEnabled(!forCollection);
    RGRehber->Items.AddStrings({Msg(37, 328, "Customer"), Msg(37, 329, "Central bank")});
    RGRehber->SetColumns(2);
    Degissin->SetStyle(csDropDownList);
    // The order is part of the meaning: Following turns the position into the value that decides
    // which of the three gives way.
    Degissin->Items.AddStrings({Msg(34057, "Foreign amount"), Msg(-199, "Exchange rate"), Msg(34058, "Amount")});
    Degissin->SetItemIndex(GetDovDegisenSaha());
    // Both bars have six panels, and FillStatusBars writes exactly six texts into each. A panel
    // added here needs its text there.
    for (const int width : {110, 190, 130, 110, 240, 200})
        SBHesap->AddPanel(width);
    for (const int width : {110, 70, 120, 130, 110, 100})
        SBBakiye->AddPanel(width);
}

// Without the balances: each is a sum over all movements of its account.
void TFrmBnkHavale::OpenAccounts()
{
    // Grid and dataset get the same statement, so a marked row and the dataset's record belong
    // together. The sort order is that of the key fields set in the constructor.
    const QString accounts =
        "Select DURUM, KORHESKODU, KORBANKAISMI, KORSUBEISMI, BANKAHESNO, IBANNO, ACIKLAMA, DOVIZISMI"
        " From BNKHESSABITOTR Where HESAPTIPI In (0, 14, 1, 7) Order By DURUM, KORHESKODU";
    XGBnkHesSabit->SQL.SetText(accounts);
    XGBnkHesSabit->SetSourceQuery(QBnkHesSabit);
    QBnkHesSabit->SQL.SetText(accounts);
    QBnkHesSabit->Open();
}

void TFrmBnkHavale::NameByKind()
{
    const bool customers = FIslemTipi == dtCariHvl;
    const auto part = [&](const char* name) { return static_cast<TControl*>(FindComponent(name)); };
    SetCaption(TransferTitle(FIslemTipi));
    TSBilgi1->SetCaption(FIslemTipi == dtVirman ? Msg(37, 325, "Virman") : Msg(37, 324, "Transfer"));
    part("KarsiHesKod_L")->SetCaption(customers ? Msg(37, 290, "Customer code") : Msg(37, 332, "Bank account"));
    part("KarsiAciklama_L")
        ->SetCaption(customers ? Msg(37, 331, "Customer's description") : Msg(34071, "Other account"));
    // The balance, the extra code and the other charge exist only for customers; transfers between
    // own accounts hide them together with their labels.
    for (const char* name : {"yedek1", "yedek1_L", "hesap_bakiyesi", "hesap_bakiyesi_L", "GBDigerMasraf"})
        part(name)->SetVisible(customers);
    // The label leads to the customer's card or to the bank account, depending on what the code in
    // this field stands for.
    if (customers)
        LinkLabelOf(*KarsiHesKod, {5, 2}, "CARI_KOD");
    else
        LinkLabelOf(*KarsiHesKod, {37, 9}, "KorHesKodu");
}

void TFrmBnkHavale::AddGridColumns()
{
    struct TColumn {
        const char* field;
        int title, width;  // a text of the bank module, or of the common one
        TNDSType kind = ndstNone;
    };
    // Columns without a number kind are aligned to the left, those with one to the right. The kind
    // also decides later which cells a TTransferGrid makes bold and coloured.
    const auto add = [](TKorvanGrid* grid, std::initializer_list<TColumn> columns) {
        for (const TColumn& wanted : columns) {
            TStrColumn& column = grid->AddColumn(GetModuleMessageText(wanted.title, 37), wanted.width,
                wanted.kind == ndstNone ? taLeftJustify : taRightJustify);
            column.DataField = wanted.field;
            column.NDSType = wanted.kind;
        }
        // The number formats are refreshed once after the loop, when the kinds of all added
        // columns are known.
        grid->RefreshColumnsNDSValues();
    };
    const bool customers = FIslemTipi == dtCariHvl;
    add(XGBnkHesSabit,
        {{"KORHESKODU", 332, 140}, {"KORBANKAISMI", 131, 180}, {"KORSUBEISMI", 161, 130}, {"BANKAHESNO", 198, 110},
            {"IBANNO", -4390, 240}, {"ACIKLAMA", 217, 240}, {"DOVIZISMI", 185, 100}});
    // The same field carries a customer or a bank account, so two titles depend on the kind of
    // transfer while the data fields stay the same.
    add(XGBnkHavale,
        {{"REFERANSNO", 354, 140}, {"BNKOPTARIH", 355, 95}, {"DEKONTNO", 307, 90}, {"BA", 361, 40},
            {"TUTAR", 259, 110, ndstTutar}, {"DOVIZTIPI", 182, 80}, {"DOVIZTUTAR", 183, 100, ndstDovTutar},
            {"ACIKLAMA", 217, 220}, {"MUHREFKOD", 356, 105}, {"PROJEKODU", 261, 85}, {"PLASIYERKODU", 293, 100},
            {"KARSIHESKOD", customers ? 290 : 332, 130}, {"CLC_ACIKLAMA", customers ? 297 : 457, 200},
            {"KARSIBANKAKODU", 358, 125}, {"CLC_BANKAADI", 363, 160}, {"KARSISUBEKODU", 359, 120},
            {"CLC_SUBEADI", 364, 120}, {"KARSIBANKAHESNO", 198, 130}, {"KARSIIBANNO", -4390, 230},
            {"GELGIDTUTAR", 365, 100, ndstTutar}, {"GELGIDDOVIZTUTAR", 366, 130, ndstDovTutar},
            {"VERGITUTAR1", 367, 80, ndstTutar}, {"VERGIDOVIZTUTAR1", 368, 130, ndstDovTutar}, {"TERSKAYIT", 317, 80}});
    add(xgCokluMasraf,
        {{"MUHKODU", 119, 130}, {"HS_ADI", 457, 220}, {"TUTAR", 259, 110, ndstTutar}, {"DOVIZTIPI", 182, 80},
            {"DOVIZTUTARI", 183, 110, ndstDovTutar}, {"KSTKODU", 92, 110}, {"KSTORANI", 97, 100, ndstOran},
            {"MUHREFKOD", 356, 110}, {"PROJEKODU", 261, 110}});
}

void TFrmBnkHavale::Activate()
{
    TFormChild::Activate();
    SetDataModuleButtons();
}

void TFrmBnkHavale::DoClose(TCloseAction& action)
{
    TFormChild::DoClose(action);
    if (forCollection)  // the collection still reads the number
        action = caHide;
}

void TFrmBnkHavale::BeforeDestruction()
{
    DSBnkHesSabit->OnDataChange = DSBnkLogTra->OnDataChange = {};  // the fields go before the datasets
    DSBnkLogTra->OnStateChange = {};
    TFormChild::BeforeDestruction();
}

// The direction (0 is incoming), the own account, the reference number.
void TFrmBnkHavale::ApplyLinkValues(const std::vector<TControlValue>& values)
{
    // Direction and account are needed together; with fewer values the form stays as it is. A
    // direction of "0" selects incoming, any other text outgoing.
    if (values.size() < 2)
        return;
    // Going to the first page closes the open records, so that direction and account can change
    // before the list is read anew.
    PCBnkHavale->SelectPage(TSTip);
    RGTip->SetItemIndex(values[0].Value == "0" ? 0 : 1);
    KorHesKodu->SetText(values[1].Value);
    // If the account is refused, the second page does not open and the reference number must not
    // be touched, because there are no records to search.
    if (!PCBnkHavale->SelectPage(TSBilgi1) || values.size() < 3)
        return;
    ReferansNo->SetText(values[2].Value);
    ReferansNoExit(this);
}

// ---- Fields

void TFrmBnkHavale::SetTextField(const char* column, const QString& text)
{
    TField& field = Field(column);
    // A text longer than its column is cut: with a size of 5, ABCDEFG is stored as ABCDE. A size
    // of 0 sets no limit.
    field.Set(field.Size() > 0 ? text.left(field.Size()) : text);
}

void TFrmBnkHavale::SetControlEnabled(TWinControl* field, bool on)
{
    field->SetEnabled(on);
    EnableLabelOf(*field);
    // The button of a field is found by its name, NR followed by that of the field. Fields without
    // such a button are simply switched alone.
    if (auto* picker = dynamic_cast<TControl*>(FindComponent("NR" + field->Name())))
        picker->SetEnabled(on);
}

bool TFrmBnkHavale::MayCorrect() const
{
    // A record from another program and one that already has a reverse record can only be looked
    // at here.
    return IsPostedByThisProgram(asShown, FIslemTipi) && asShown.TersReferansNo.isEmpty();
}

void TFrmBnkHavale::SetEditControlsEnabled()
{
    const TG_VClass& company = NeededSession().Company();
    // Each condition counts only together with mayType, so a record that may not be changed has
    // all of these fields closed at once.
    const auto enable = [&](bool condition, std::initializer_list<TWinControl*> fields) {
        for (TWinControl* field : fields)
            SetControlEnabled(field, mayType && condition);
    };
    enable(
        true, {BnkOpTarih, EffektifTarih, DekontNo, Durum, KarsiHesKod, Tutar, Aciklama, KarsiAciklama, YevAciklama});
    enable(true, {GolgeText1, GolgeText2, DigMasTutarDus});
    enable(company.Crapkod == 'E', {yedek1});
    enable(Hesap.RefGerekli, {MuhRefKod});
    enable(company.PlasiyerVar == 'E', {PlasiyerKodu});
    enable(NeededSession().State().ProjeUygulamasiVar == 'E',
        {ProjeKodu, bankCharge.ProjeKodu, chargeTax.ProjeKodu, otherCharge.ProjeKodu});
    // Only money going out to a customer needs his bank to be typed. Between own accounts,
    // CheckCounterAccount fills these fields from the account.
    enable(FIslemTipi == dtCariHvl && !Gelen(), {RGRehber, KarsiBankaKodu, KarsiSubeKodu, KarsiBankaHesNo, IBANNo});
    enable(FIslemTipi == dtCariHvl && company.DovizTakibi == 'E', {Degissin});
    // KarsiHesKodExit repeats this condition when the counterpart's currency changes. The two must
    // stay the same, or the field would open in one case and close in the other.
    enable(Hesap.DovizTipi > 0 || KarsiKur.DovTip > 0, {DovizTutar});
    EnableChargeFields();
    // This comes last because enabling the IBAN field above has enabled its button too, also where
    // the central bank's list is chosen.
    RGRehberClick(this);
}

void TFrmBnkHavale::ShowPage(TWinControl* field)
{
    for (TTabSheet* page : {TSTip.get(), TSBilgi1.get(), TSBilgi2.get()})
        if (page->Contains(field))
            PCBnkHavale->SetActivePage(page);
}

// Who goes back, or into a list, may leave it as it is: the save asks again.
void TFrmBnkHavale::Return(TWinControl* field, const QString& reason)
{
    if (!reason.isEmpty())
        ShowMessageDialog(reason, mkError);
    const TWinControl* now = ActiveControl();
    // Back means an earlier place in the tab order under the same parent. From the sixth field the
    // user may return to the third although the sixth is wrong; moving on to the seventh brings
    // him back.
    const bool back = now && now->Parent() == field->Parent() && now->TabOrder() < field->TabOrder();
    if (back || dynamic_cast<const TStrGrid*>(now))
        return;
    // The page comes first, since a field on a page that is not shown cannot take the focus.
    ShowPage(field);
    field->SetFocus();
}

// ---- The first page

bool TFrmBnkHavale::CheckBankAccount()
{
    const auto account = ReadBankAccount(KorHesKodu->Text().trimmed());
    // The status is part of the key, so it must be translated from the account just read: 1 for a
    // closed one, 0 for an open one. This also moves the list to that account.
    if (!account || !QBnkHesSabit->FindKey({account->Kapali ? "1" : "0", account->KorHesKodu}))
        return false;
    if (const QString reason = WhyUnusable(*account); !reason.isEmpty()) {
        ShowMessageDialog(reason, mkError);
        return false;
    }
    // Hesap changes only after all checks have passed. After a refusal it still holds the former
    // account, so the return value must be looked at before it is used.
    Hesap = *account;
    return true;
}

void TFrmBnkHavale::DSBnkHesSabitDataChange(TComponent*, TField*)
{
    if (QBnkHesSabit->Active() && !QBnkHesSabit->IsEmpty())
        KorHesKodu->SetText(QBnkHesSabit->FieldByName("KORHESKODU").AsString());
}

// The account that the user marks in the list is the one that the next page opens.
void TFrmBnkHavale::XGBnkHesSabitSelectCell(TComponent*, int, int row, bool&)
{
    // The grid reports the new row before it has moved there, so the account is read later.
    // Without the focus it was the program that moved the row, and the typed code must not be
    // replaced.
    if (XGBnkHesSabit->Focused() && row != XGBnkHesSabit->Row())
        CallLater(Method(this, &TFrmBnkHavale::TakeMarkedAccount));
}

void TFrmBnkHavale::KorHesKoduExit(TComponent*)
{
    if (PCBnkHavale->ActivePage() == TSTip && !CheckBankAccount())
        Return(KorHesKodu);
}

void TFrmBnkHavale::NRKorHesKoduClick(TComponent*)
{
    FocusLater(KorHesKodu);
    if (const QString code = BankaHesapRehberKisit({CurrentAccountKinds, {}}); !code.isEmpty())
        KorHesKodu->SetText(code);
}

void TFrmBnkHavale::PCBnkHavaleChanging(TComponent*, bool& allow)
{
    // Only leaving the first page is checked; changes between the other pages, and back to the
    // first, are free.
    if (PCBnkHavale->ActivePage() != TSTip)
        return;
    const QString closed = KorHesKodu->Text().trimmed() + "\r\n" + Msg(-861, "This account is closed");
    // The order matters: CheckBankAccount fills Hesap, and only then can its closed state be read.
    // A closed account is not refused but needs the user's yes.
    allow = CheckBankAccount() && (!Hesap.Kapali || ShowMessageDialog(closed, mkYesNo) == mrYes);
    if (!allow)
        FocusLater(KorHesKodu);
}

void TFrmBnkHavale::PCBnkHavaleChange(TComponent*)
{
    const TTabSheet* page = PCBnkHavale->ActivePage();
    if (page == TSTip) {
        // Returning to the first page closes the records, so the next visit opens them for the
        // direction and account chosen by then.
        QBnkLogTra->Close();
        TSBilgi2->SetTabVisible(false);
        tsCokMasraf->SetTabVisible(false);
    } else if (!QBnkLogTra->Active())
        OpenRecords();
    else if (page == TSBilgi2 && Typing()) {
        // The charges are prepared when their page is entered during typing. Accounts are proposed
        // first, then rates are taken for the account fields that show and have none yet, which
        // may open the rate dialog.
        ProposeCharges();
        for (TChargeFields* charge : {&bankCharge, &otherCharge})
            if (charge->Hesap->Showing() && !charge->Kur->Known())
                TakeChargeAccount(*charge);
    }
    FillStatusBars();
    SetDataModuleButtons();
}

// A reverse record stands in the list of its source.
QString TFrmBnkHavale::ListCondition() const
{
    QString kinds = QString::number(FIslemTipi);
    // Two kinds share their list with another one: a virman also shows arbitrage, and a time
    // deposit also shows the payments into it.
    if (FIslemTipi == dtVirman)
        kinds += ", " + QString::number(dtArbitraj);
    if (Hesap.HesapTipi == dtVadeli)
        kinds += ", " + QString::number(dtVadeliParaYatirma);
    // For the incoming list a normal record has side B. Its reverse has TERSKAYIT E and side A,
    // and the condition turns the side around for it, so both appear in the same list.
    const QChar side = Gelen() ? 'B' : 'A';
    // The kinds go in as a piece of the statement because they form a list of numbers; as one
    // value they would become a single literal.
    return Sql("SUBE_KODU = %1 And KORHESKODU = %2 And ISLEMTIPI In (%3)"
               " And BA = Case TERSKAYIT When 'E' Then %4 Else %5 End",
        NeededSession().Branch(), Hesap.KorHesKodu, SqlPiece{kinds}, OtherSide(side), side);
}

void TFrmBnkHavale::OpenRecords()
{
    GbGonBilgi->SetCaption(Gelen() ? Msg(37, 330, "Sender") : Msg(37, 327, "Outgoing"));
    RGRehber->ShowItemIndex(FIslemTipi == dtCariHvl ? 0 : 1);
    lastSeries.clear();
    const QString statement = "Select * From BNKLOGTRAEKR Where " + ListCondition() + " Order By REFERANSNO";
    // Grid and dataset read the same statement, so the rows shown are the ones that can be opened.
    // Change the condition in ListCondition, not for one of them.
    XGBnkHavale->SQL.SetText(statement);
    XGBnkHavale->GridQuery().SetDeskhubMarker(true);
    QBnkLogTra->SQL.SetText(statement);
    QBnkLogTra->SetDeskhubMarker(true);
    // This is set before opening, and SetDataModuleButtons reads it to offer only the buttons for
    // looking.
    QBnkLogTra->FIsReadOnly = Hesap.HesapTipi == dtVadeli;  // a time deposit is only looked at
    QBnkLogTra->Open();
    if (!IsNew())
        ShowRecord();
}

void TFrmBnkHavale::FillStatusBars()
{
    TXQuery q;
    // The query runs only while records are open; on the first page both bars are hidden. The
    // balances are read here for the one chosen account, which the list of accounts leaves out.
    const bool chosen = QBnkLogTra->Active()
        && q.RecSQL(Sql("Select * From BNKHESSABITOTR Where KORHESKODU = %1", Hesap.KorHesKodu));
    SBHesap->SetVisible(chosen);
    SBBakiye->SetVisible(chosen);
    if (!chosen)
        return;
    const auto text = [&](const char* column) { return q.FieldByName(column).AsString(); };
    const auto sum = [&](const char* column, TNDSType kind) {
        return FormatNDSValue(q.FieldByName(column).AsFloat(), decimals[kind]);
    };
    const QString account[] = {text("KORHESKODU"), text("KORBANKAISMI"), text("KORSUBEISMI"), text("BANKAHESNO"),
        text("IBANNO"), text("ACIKLAMA")};
    const bool overdrawn = q.FieldByName("HESBAKIYE").AsFloat() < 0;
    const QString balance[] = {text("DOVIZISMI"), Msg(37, 152, "Balance"), sum("HESBAKIYE", ndstTutar),
        Msg(37, 369, "Foreign balance"), sum("HESBAKIYEDOV", ndstDovTutar),
        text("DURUMACIK") + (overdrawn ? "  -  " + Msg(34295, "The account is overdrawn.") : QString())};
    // One index runs through both arrays and both bars, so the arrays must have the same length.
    for (int i = 0; i < int(std::size(account)); i++) {
        SBHesap->SetPanel(i, account[i]);
        SBBakiye->SetPanel(i, balance[i]);
    }
}

void TFrmBnkHavale::SetDataModuleButtons(TComponent*)
{
    // The buttons have three states: none without open records, only looking for a read-only
    // dataset, and otherwise all but deleting. It is called after each change of page, state or
    // rate to keep them in step.
    if (!QBnkLogTra->Active())
        Record.ResetDS();
    else if (QBnkLogTra->FIsReadOnly) {
        Record.SetDSOnlyIzle(DSBnkLogTra);
        Record.KorButonSetOnlyIzle();
    } else {
        Record.SetDSNotDelete(DSBnkLogTra);
        Record.KorButonSetNotDelete();
    }
}
