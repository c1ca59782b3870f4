/*
 * Keeps a variant code, or an assortment that stands for several variants, in step with the stock
 * and the row of a form. Refresh is the centre: it fills the description, picks the entry that is
 * shown and opens or closes the frame. Combine asks the window for variants and keeps them in
 * KombKalemler until the bound query is posted; then QueryBeforePost has PostVariants turn them
 * into rows before the code is checked. Loaded has to run first, since it settles IsAsorti. The
 * query is hooked only by a Refresh of the visible frame.
 */
#include "module/ui/controls/variant_code.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/code_spellings.h"
#include "module/ui/controls/variant_search.h"
#include "platform/base/errors.h"

TDBEsnekYap::TDBEsnekYap(TComponent* owner, const char* name) : TFrame(owner, name)
{
    edYapKodAcik->SetReadOnly(true);
    neAsortiAck->SetReadOnly(true);
    edYapKodAcik->TabStop = neAsortiAck->TabStop = false;
    sbWizard->SetKorButtonType(kbtnProcess);
    sbCombination->SetKorButtonType(kbtnAddList);
    sbYapKodDetay->SetKorButtonType(kbtnShowDetail);
    sbYapKodDetay->SetEnabled(false);
    dbeYapKod->OnChange = Method(this, &TDBEsnekYap::dbeYapKodChange);
    SetHint("Esnek yapılandırma sistemi için kullanabilirsiniz");
    sbAsortiComb->SetKorButtonType(kbtnAddList);
    sbYapKodSec->SetGlyph("tag");
    sbAsortiSec->SetGlyph("view-grid");
    sbAsortiSec->SetHint("Asorti kodu girişi");
    // One group for both, so that pressing one releases the other.
    sbYapKodSec->GroupIndex = sbAsortiSec->GroupIndex = 1;
    for (TSpeedButton* button : std::initializer_list<TSpeedButton*>{
             sbYapKodSec, sbAsortiSec, sbAsortiComb, sbWizard, sbCombination, sbYapKodDetay})
        button->OfField = true;
    // The two names have to stay the same as in the .button entries of dbeYapKod and neAsortiKod.
    static_cast<TRehberBtn*>(FindComponent("rbYapKodlari"))->OnClick = Method(this, &TDBEsnekYap::PickerClick);
    static_cast<TRehberBtn*>(FindComponent("rbAsorti"))->OnClick = Method(this, &TDBEsnekYap::AssortmentPickerClick);
}

void TDBEsnekYap::Declare(const TDef& def)
{
    TFrame::Declare(def);
    dbeYapKod->SetDataField(QString::fromLatin1(def.field));
    dbeYapKod->SetDataSource(def.source);
}

void TDBEsnekYap::Loaded()
{
    TFrame::Loaded();
    // The session is tested first, so that the setting is not read without one. The window has to
    // be in place by now: one that is assigned later no longer switches assortments on.
    IsAsorti = CurrentSession() && CombinationDialog() && AssortmentField.IsOn();
    ShowEntry(assortmentChosen = IsAsorti);
    if (!CurrentSession() || !CurrentSession()->Company().EsnekYap)
        SetVisible(false);
}

void TDBEsnekYap::ShowEntry(bool assortment)
{
    const auto picker = [&](const char* name) { return static_cast<TControl*>(FindComponent(name)); };
    for (TControl* part : std::initializer_list<TControl*>{neAsortiKod, picker("rbAsorti"), neAsortiAck, sbAsortiComb})
        part->SetVisible(assortment);
    for (TControl* part :
        std::initializer_list<TControl*>{dbeYapKod, picker("rbYapKodlari"), edYapKodAcik, sbYapKodDetay})
        part->SetVisible(!assortment);
    // Labels follow the edit they belong to, so this comes after the edits have been shown or
    // hidden.
    for (TControl* part : Controls())
        if (auto* label = dynamic_cast<TLabel*>(part); label && label->FocusControl)
            label->SetVisible(label->FocusControl->Visible());
    sbWizard->SetVisible(!assortment && HasFlexWizard());
    sbCombination->SetVisible(!assortment && CombinationDialog());
    sbYapKodSec->SetVisible(IsAsorti);
    sbAsortiSec->SetVisible(IsAsorti);
    (assortment ? sbAsortiSec : sbYapKodSec)->SetDown(true);
}

TWinControl* TDBEsnekYap::Entry() const
{
    return neAsortiKod->Visible() ? static_cast<TWinControl*>(neAsortiKod) : dbeYapKod;
}

// What was typed into the other entry is given up.
void TDBEsnekYap::sbYapKodSecClick(TComponent* sender)
{
    const bool assortment = assortmentChosen = sender == sbAsortiSec;
    // The variants go before SetYapKod is called, because its Refresh looks at KombKalemler and
    // assortmentChosen to decide which entry to show.
    KombKalemler.clear();
    neAsortiKod->Clear();
    neAsortiAck->Clear();
    if (assortment && !dbeYapKod->Text().isEmpty())
        SetYapKod({});
    ShowEntry(assortment);
    Entry()->SetFocus();
}

// Forms give the source its query late, so this waits until a stock is looked at.
void TDBEsnekYap::Attach()
{
    TXQuery* query = Query();
    // The flag is used up only once a query is there; without one the next Refresh tries again.
    // After that it stays false, so the handlers are not hooked twice and itsBeforePost cannot
    // come to call itself.
    if (!query || !std::exchange(AttachOnBeforePost, false))
        return;
    itsBeforePost = std::exchange(query->BeforePost, Method(this, &TDBEsnekYap::QueryBeforePost));
    itsAfterInsert = std::exchange(query->AfterInsert, Method(this, &TDBEsnekYap::QueryAfterInsert));
}

TXQuery* TDBEsnekYap::Query() const
{
    return dbeYapKod->DataSource() ? dynamic_cast<TXQuery*>(dbeYapKod->DataSource()->DataSet()) : nullptr;
}

// --- the stock

void TDBEsnekYap::SetStokKoduCtrl(TWinControl* edit, bool follow)
{
    if (stock && itsExit)
        stock->OnExit = itsExit;
    stock = edit;
    itsExit = edit && follow ? std::exchange(edit->OnExit, Method(this, &TDBEsnekYap::StockExit)) : TNotifyEvent();
}

void TDBEsnekYap::StockExit(TComponent* sender)
{
    // The edit's own handler comes first, so that Refresh sees the stock code as that handler
    // leaves it.
    itsExit(sender);
    Refresh();
}

QString TDBEsnekYap::StockCode() const { return stock ? stock->Text().trimmed() : QString(); }

bool TDBEsnekYap::StokKoduYapMi() const
{
    TXQuery query;
    // The database is asked last, after the tests that cost nothing. A hidden frame or an empty
    // stock code counts as a stock without variants.
    return Visible() && !StockCode().isEmpty() && !(KnownPlain && KnownPlain(StockCode()))
        && query.RecSQL(
            "SELECT STOK_KODU FROM STSABIT WHERE YAPILANDIR = 'E' AND STOK_KODU = " + QuotedSQLStr(StockCode()));
}

void TDBEsnekYap::Open(bool on)
{
    SetEnabled(on);
    for (TControl* part : Controls())
        part->SetEnabled(on);
    // The loop has enabled the detail button along with the rest. This sets it by the code again,
    // and has to follow SetEnabled because GetYapKod is empty while the frame is closed.
    dbeYapKodChange(this);
}

void TDBEsnekYap::Refresh()
{
    edYapKodAcik->Clear();
    // While chosen variants wait for the post, their assortment stays in the field; otherwise it
    // belonged to another row.
    if (KombKalemler.empty()) {
        neAsortiKod->Clear();
        neAsortiAck->Clear();
    }
    if (!Visible())
        return;
    Attach();
    const bool named = !dbeYapKod->Text().trimmed().isEmpty();
    if (named)
        CheckYapKod();
    if (IsAsorti && KombKalemler.empty())  // a row that has its variant shows it
        ShowEntry(assortmentChosen && !named);
    Open(StokKoduYapMi());
}

// --- the code

QString TDBEsnekYap::GetYapKod() const { return Visible() && Enabled() ? dbeYapKod->Text().trimmed() : QString(); }

void TDBEsnekYap::SetYapKod(const QString& code)
{
    if (TField* field = dbeYapKod->Field())
        field->Set(code);
    else
        dbeYapKod->SetText(code);
    Refresh();
}

void TDBEsnekYap::SetAsortiKod(const QString& code)
{
    if (!IsAsorti || !Enabled())
        return;
    ShowEntry(assortmentChosen = true);
    // Only the text is set. The check, the description and the window for the variants come when
    // the edit is left.
    neAsortiKod->SetText(code);
}

TTableCondition TDBEsnekYap::CodesOfStock() const
{
    TTableCondition condition = RehberKisit;
    // With StokKoduKisitli off, shared is true whatever SharedVariants says, and an empty stock
    // code leaves the codes of all stocks open. With it on, the condition stands even for an empty
    // stock code, and codes without a YPLNDRSTOKKOD pass only where SharedVariants is on.
    const bool shared = !StokKoduKisitli || SharedVariants.IsOn();
    if (StokKoduKisitli || !StockCode().isEmpty())
        condition.And(shared ? "YPLNDRSTOKKOD = $1 OR YPLNDRSTOKKOD IS NULL" : "YPLNDRSTOKKOD = $1", {StockCode()});
    if (!AcceptFamilyKod)
        condition.And("YAPKOD <> $1", {FamilyCode});
    return condition;
}

// Fills the description, too.
bool TDBEsnekYap::CheckYapKod()
{
    TTableCondition condition = CodesOfStock();
    condition.And("YAPKOD = $1", {dbeYapKod->Text().trimmed()});
    TTableSearch codes("ESNYAPMAS", {"YAPKOD", "GEN_ACIK", "YAPACIK"}, condition);
    const bool found = !codes.Find({}, 1).empty();
    // GEN_ACIK is preferred; where it is empty, YAPACIK describes the code. A code that is not
    // found empties the description.
    edYapKodAcik->SetText(found ? codes.Text(0, codes.Text(0, 1).isEmpty() ? 2 : 1) : QString());
    return found;
}

QString TDBEsnekYap::CodeOf(const QString& typed) const { return VariantCodeOf(typed, CodesOfStock()); }

void TDBEsnekYap::dbeYapKodExit(TComponent*)
{
    edYapKodAcik->Clear();
    const QString typed = dbeYapKod->Text().trimmed();
    if (typed.isEmpty())
        return;
    // What was typed is replaced by the code it leads to before the check. If it leads to none, it
    // stands as it is and CheckYapKod decides.
    if (const QString code = CodeOf(typed); !code.isEmpty() && code != typed)
        SetYapKod(code);
    if (CheckYapKod() && CheckFamilyKod())
        return;
    dbeYapKod->SetFocus();
    RaiseWarning(Msg(34804, "The stock has no variant \"%1\".").arg(typed));
}

QString TDBEsnekYap::DBYapKod(const QString& field) const
{
    const QString column = field.isEmpty() ? "YAPKOD" : field, code = GetYapKod();
    // Without a code, and so for a hidden or closed frame too, the condition asks for rows that
    // have none: NULL and '' both count. The one arg call fills both places of %1.
    return code.isEmpty() ? QString(" ( %1 IS NULL OR %1 = '' ) ").arg(column)
                          : " ( " + column + " = " + QuotedSQLStr(code) + " ) ";
}

void TDBEsnekYap::PickerClick(TComponent*)
{
    std::vector<TPickerColumn> columns{{"YAPKOD", "#-1878"}, {"YAPACIK", "#-201"}, {"GEN_ACIK", "#-2387"},
        {"GECBASTAR", "#-1919"}, {"GECBITTAR", "#-1920"}};
    const auto row = ShowTablePicker({"ESNYAPMAS", columns, CodesOfStock(), {}, "#-1921"});
    if (!row)
        return;
    SetYapKod(row->Key());
    dbeYapKod->SetFocus();
}

// --- dialogs

void TDBEsnekYap::sbWizardClick(TComponent*)
{
    // A depot from an earlier call must not linger: OnBeforeWizard may set a new one, else the
    // row's DEPO_KODU is taken, and with neither the wizard gets 0.
    DepoKodu.clear();
    OnBeforeWizard(this);
    if (TXQuery* query = Query(); DepoKodu.isEmpty() && query && query->FindField("DEPO_KODU"))
        DepoKodu = query->FieldByName("DEPO_KODU").AsString();
    const QString code = OpenFlexWizard(StockCode(), DepoKodu.toInt());
    if (!code.isEmpty())
        SetYapKod(code);
    OnAfterWizard(!code.isEmpty());
}

// The window replaces the quantity, which may just be typed.
bool TDBEsnekYap::LeaveOtherFields()
{
    TForm* form = Form();
    // The focus counts as moved only if FocusControl says so; otherwise the buttons do nothing.
    return !form || Contains(form->ActiveControl()) || form->FocusControl(Entry());
}

void TDBEsnekYap::sbCombinationClick(TComponent*)
{
    if (LeaveOtherFields())
        Combine({});
}

void TDBEsnekYap::sbAsortiCombClick(TComponent*)
{
    if (LeaveOtherFields())
        Combine(neAsortiKod->Text().trimmed());
}

// The variants that were chosen for it before, or the one that was typed.
std::vector<TCmbFrmInputRec> TDBEsnekYap::InNewRow(const QString& assortment) const
{
    std::vector<TCmbFrmInputRec> variants;
    for (const TKombinasyonKalemRec& each : KombKalemler)
        if (each.AsortiKod == assortment)
            variants.push_back(OfferedAgain(each));
    // A code typed by hand with a quantity of 5 is offered as one line of 5. This holds only while
    // no variants are waiting and no assortment is asked for. MiktarDataField must not be empty
    // here, which Combine has tested.
    const double typed = KombKalemler.empty() && assortment.isEmpty() && Query() && !GetYapKod().isEmpty()
        ? Query()->FieldByName(MiktarDataField).AsFloat()
        : 0;
    if (typed != 0)
        variants.push_back({.YapKod = GetYapKod(), .Miktar = typed});
    return variants;
}

void TDBEsnekYap::Combine(const QString& assortment)
{
    TXQuery* query = Query();
    if (MiktarDataField.isEmpty())
        return;
    const bool newRow = !query || query->State() == dsInsert;
    Request = {.StokKodu = StockCode(), .AsortiKodu = assortment, .DepoKodu = DepoKodu.toInt()};
    if (newRow)
        Request.Lines = InNewRow(assortment);
    // Counted before OnBeforeCombination, which may change the lines: it tells whether the row
    // itself had something to offer.
    const bool hadAny = !Request.Lines.empty();
    OnBeforeCombination(this);
    // For a row that is being changed the window needs lines from OnBeforeCombination. What comes
    // back is left to OnAfterCombination, since QueryBeforePost turns variants into rows only on
    // insert.
    if (!newRow && Request.Lines.empty())
        return;
    auto lines = CombinationDialog()(Request);
    const bool done = lines.has_value();
    if (done)
        KombKalemler = std::move(*lines);
    // Variants of 3 and 4 put the first one's code and a quantity of 7 into the row. An empty
    // answer clears both only if the row had offered something, so a quantity typed without a code
    // survives. After a cancelled window the variants chosen earlier are still there and set the
    // row again.
    if (newRow && (!KombKalemler.empty() || (done && hadAny))) {  // seen at once; the others come with the post
        SetYapKod(KombKalemler.empty() ? QString() : KombKalemler[0].YapKod);
        if (query)
            query->FieldByName(MiktarDataField).Set(KombMiktar());
    }
    OnAfterCombination(done);
}

double TDBEsnekYap::KombMiktar() const
{
    double sum = 0;
    for (const TKombinasyonKalemRec& line : KombKalemler)
        sum += line.Miktar;
    return sum;
}

// --- assortments

QString AssortmentColumn()
{
    static const char* const kColumns[] = {"EKALAN", "EKALAN1", "S_YEDEK1", "S_YEDEK2"};
    // Anything but 1 to 4 means the first column, an empty or unreadable setting included: "3"
    // gives S_YEDEK1, "9" gives EKALAN.
    const int choice = AssortmentField.Value().trimmed().toInt();
    return kColumns[choice >= 1 && choice <= 4 ? choice - 1 : 0];
}

void TDBEsnekYap::AssortmentPickerClick(TComponent*)
{
    const auto row = ShowTablePicker({"STOKASORTITRAEKR", {{"ASORTIKOD", "#-5951"}, {"ASORTIACIK", "#-5950"}},
        {"STOK_KODU = $1", {StockCode()}}, {}, "#-5952"});
    if (row)
        neAsortiKod->SetText(row->Key());
    // Back in the edit, so that leaving it runs neAsortiKodExit on the picked code.
    neAsortiKod->SetFocus();
}

// The stock's usual one is proposed to who has named no variant.
void TDBEsnekYap::neAsortiKodEnter(TComponent*)
{
    TXQuery query;
    if (neAsortiKod->Text().trimmed().isEmpty() && dbeYapKod->Text().trimmed().isEmpty()
        && query.RecSQL(
            "SELECT ASORTIKOD FROM STOKASORTITRA WHERE VARSAYILAN = '1' AND STOK_KODU = " + QuotedSQLStr(StockCode())))
        neAsortiKod->SetText(query.Fields(0).AsString());
}

void TDBEsnekYap::neAsortiKodExit(TComponent*)
{
    const QString typed = neAsortiKod->Text().trimmed();
    neAsortiAck->Clear();
    if (typed.isEmpty()) {  // the way to a single variant without the mouse
        // assortmentChosen stays as it is, so the next Refresh of a row without a code brings the
        // assortment back. The focus is moved later because it is just leaving this edit.
        if (neAsortiKod->Visible() && Enabled()) {
            ShowEntry(false);
            Form()->FocusLater(dbeYapKod);
        }
        return;
    }
    TXQuery query;
    const auto find = [&](const QString& code) {
        return query.RecSQL("SELECT ASORTIKOD, ASORTIACIK FROM ASORTIMAS WHERE ASORTIKOD = " + QuotedSQLStr(code));
    };
    // The search stops at the first spelling that is found, and query still holds its row for the
    // lines below.
    if (std::ranges::none_of(CodeSpellings(typed), find)) {
        neAsortiKod->SetFocus();
        RaiseWarning(Msg(-9502, "This value is not valid: %1").arg(typed));
    }
    const QString code = query.Fields(0).AsString();
    neAsortiKod->SetText(code);
    neAsortiAck->SetText(query.Fields(1).AsString());
    const bool newRow = !Query() || Query()->State() == dsInsert;  // the button opens the sets of an old one
    // Leaving the edit again with the same assortment does not open the window a second time.
    if (newRow && (KombKalemler.empty() || KombKalemler[0].AsortiKod != code))
        Combine(code);
}

// --- rows of the bound query

void TDBEsnekYap::QueryAfterInsert(TXKorSet& set)
{
    // Variants that were chosen for an earlier row must not be posted with this one. They go
    // before the form's own handler runs.
    KombKalemler.clear();
    itsAfterInsert(set);
}

void TDBEsnekYap::QueryBeforePost(TXKorSet& set)
{
    auto& query = static_cast<TXQuery&>(set);
    // The variants come first, because PostVariants gives the row the code that is checked next.
    // The form's own handler runs last and only for a row that passed, since Abort ends the post.
    // The cast holds because Attach hooks nothing but a TXQuery.
    if (query.State() == dsInsert && !KombKalemler.empty())
        PostVariants(query);
    // a configurable stock is never stored without its variant; what it earns may be another one
    if (Visible() && Enabled() && !(CheckYapKod() && CheckFamilyKod()) && StokKoduYapMi()) {
        Entry()->SetFocus();
        Abort();
    }
    itsBeforePost(set);
}

// The row itself takes the last variant, copies of it the others.
void TDBEsnekYap::PostVariants(TXQuery& row)
{
    const QString code = dbeYapKod->Field()->FieldName();
    const auto take = [&](TXQuery& query, const TKombinasyonKalemRec& line) {
        query.FieldByName(code).Set(line.YapKod);
        query.FieldByName(MiktarDataField).Set(line.Miktar);
        if (IsAsorti && !line.AsortiKod.isEmpty() && row.TableName.compare("STHAR_EKR", Qt::CaseInsensitive) == 0)
            query.FieldByName(AssortmentColumn()).Set(line.AsortiKod);
    };
    // Set before the copying, so that the copies get it too.
    if (TField* approval = row.FindField("ONAYTIPI"); approval && approval->AsString().trimmed().isEmpty())
        approval->Set(QString("A"));
    // A copy, because KombKalemler is cleared before the row takes its variant.
    const auto lines = KombKalemler;
    db::Transaction all(row.DataBase());
    // Quantities of 3, 4 and 5 give two copies with 3 and 4, while the row keeps 5 for itself. The
    // list must not be empty, which QueryBeforePost has tested: lines.back() needs an entry.
    for (size_t i = 0; i + 1 < lines.size(); i++) {
        TXQuery copy;
        copy.TableName = row.TableName;
        copy.MasterFields = row.MasterFields;
        copy.RecSQL("SELECT * FROM " + row.TableName + " WHERE 1 = 2");
        copy.Insert();
        for (int f = 0; f < row.FieldCount(); f++)
            if (TField* target = copy.FindField(row.Fields(f).FieldName());
                target && !copy.IsAutoInc(*target) && !row.Fields(f).IsNull())
                target->Set(row.Fields(f).Value());
        // Has to follow the copying of the fields, since the row still holds the first variant's
        // code and the sum of all quantities that Combine put there.
        take(copy, lines[i]);
        copy.Post();
    }
    all.commit();
    KombKalemler.clear();  // whatever becomes of the row itself, the others are stored
    take(row, lines.back());
}

// --- without a query

TEsnekYap::TEsnekYap(TComponent* owner, const char* name) : TDBEsnekYap(owner, name)
{
    SetHint("Yapılandırma kodu içeriğini buradan izleyebilirsiniz");
}

void TEsnekYap::Loaded()
{
    TDBEsnekYap::Loaded();
    // Undoes what the inherited Loaded has settled. ShowEntry reads IsAsorti for the two choice
    // buttons and may show sbCombination, so the one is set before it and the other hidden after
    // it. Refresh then leaves the entry alone, as IsAsorti is false.
    IsAsorti = false;
    ShowEntry(false);
    sbCombination->SetVisible(false);
}
