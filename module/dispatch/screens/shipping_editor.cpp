// The line editor of a shipping form.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/settings/shared_params.h"
#include "module/core/sql/literals.h"
#include "module/data/cards/official_number.h"
#include "module/data/dataset/xquery.h"
#include "module/dispatch/engine/dispatch_states.h"
#include "module/dispatch/rules/settings.h"
#include "module/dispatch/screens/shipping_form.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/invoice/document/links/document_screens.h"
#include "module/invoice/lines/line_record.h"
#include "module/ui/controls/range_fields.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/pickers/card_pickers.h"
#include "platform/ui/questions.h"
#include "platform/ui/loss_question.h"
#include <QScopedValueRollback>

// Called by FormCreate before the first ShowPages, which shows the header and binds the navigator.
// It prepares captions, pickers, menus and grid events, but loads no line.
void TShippingForm::SetUpEditor()
{
    LabelOf(*dbSipNO)->SetCaption(InvoiceText(texts.sourceNumber));
    LabelOf(*dbSipNO)->Tag = texts.sourceNumber;
    dbSipNO->SetCharCase(ecUpperCase);
    // Dimensions are typed in capitals only where the parameters say that dimensions are entered.
    Ekalan->SetCharCase(Belge.Prm.EBAT_GIRILECEK == 'E' ? ecUpperCase : ecNormal);
    // The type matters beyond typing: EditorValues compares each edit that is not taString by its
    // number instead of its text.
    dbKN->TypeOfField = dbEdtDepKod->TypeOfField = taInteger;
    cmbOlcuBr->SetStyle(csDropDownList);
    // The unit comes from the source line through ShowLine and is shown, not chosen.
    cmbOlcuBr->SetEnabled(false);
    static_cast<TRehberBtn*>(FindComponent("rhbrSipno"))->OnClick = Method(this, &TShippingForm::rhbrSipnoClick);
    static_cast<TRehberBtn*>(FindComponent("rhbrDepKod"))->Lookup(cards::Depots);
    // Without local warehouses the field is hidden, yet TakeLine still reads the warehouse from
    // it. ShowLine therefore has to fill it for each line.
    ShowField(*dbEdtDepKod, NeededSession().Company().LocalDepo == 'E', "rhbrDepKod");

    for (TGroupBox* group : {grpKaynak.get(), grpKalem.get(), grpDetay.get()})
        group->SetPopupMenu(UstBilgiPopup);
    // The details only tell about the line, so typing and the tab key pass them by. EditorValues
    // leaves this group out too.
    for (TControl* control : grpDetay->Controls())
        if (auto* field = dynamic_cast<TTextControl*>(control)) {
            field->SetReadOnly(true);
            field->TabStop = false;
        }
    UstBilgiPopup->OnPopup = Method(this, &TShippingForm::UstBilgiPopupPopup);
    SipariKarlanmaDurumu2->Visible = HasScreen(TDocScreen::OrderFulfilment);
    btnBelgeAkis->SetVisible(HasScreen(TDocScreen::DocumentFlow));
    xgKalem->SetPopupMenu(SipDurumKlm);
    xgKalem->OnFocusedChanged = Method(this, &TShippingForm::LineChosen);
    xgKalem->OnCellClick = Method(this, &TShippingForm::LineClicked);
}

// ---- Showing

void TShippingForm::RefreshLines()
{
    // Brings the whole page in step with the document after its lines changed. It ends with an
    // empty editor, so whatever was typed has to be saved before this is called.
    const TSevkMas& header = Belge.Ust;
    const bool hasLines = !Belge.Lines().empty();
    ShowFacts(*SbInfo,
        {{1580, header.BELGENO}, {503, DateText(header.TARIH)}, {2524, header.KOD1}, {2525, header.KOD2},
            {1929, QString::number(Belge.Lines().size())}});
    {
        // Filling the grid can move its focus and call LineChosen, which returns while this flag
        // is set. The rollback restores the flag even when ShowLines throws.
        const QScopedValueRollback filling(showing, true);
        ShowLines();
    }
    btnSevkTumSakla->SetEnabled(hasLines);
    btnYazici->SetEnabled(hasLines);
    btnBelgeAkis->SetEnabled(hasLines);
    ShowCaption();
    EditLine(-1);
}

void TShippingForm::LineChosen(TComponent*)
{
    // The row is read before anything is posted, since PostLine fills the grid anew. When the
    // typed line is refused, the editor stays on it and the chosen row is not loaded.
    const int chosen = xgKalem->FocusedRecord();
    if (showing || chosen < 0 || !xgKalem->Focused() || Belge.Lines()[size_t(chosen)].INCKEYNO == Kalem.INCKEYNO)
        return;
    if (PostTypedLine())
        EditLine(chosen);
}

void TShippingForm::EditLine(int index)
{
    // An index outside the lines gives an empty new line: with three lines, 2 loads the last one,
    // while -1 and 3 both start a new one. NavigateLines relies on this.
    const bool stored = index >= 0 && index < int(Belge.Lines().size());
    Kalem = stored ? Belge.Lines()[size_t(index)] : TSevkTra{};
    // The order counts: ShowLine needs the source and its units, and the values to compare with
    // are taken only once the fields are filled. Taken earlier, they would make an untouched line
    // look typed.
    ReadSource();
    ShowLine();
    unchanged = EditorValues();
    quantityOfDimensions = false;
}

// A number counts by its value: its text changes with the focus.
QStringList TShippingForm::EditorValues() const
{
    // The snapshot follows the tab order of the two groups, so two of them can be compared place
    // by place.
    QStringList values;
    for (const TGroupBox* group : {grpKaynak.get(), grpKalem.get()})
        for (const TWinControl* field : group->TabList()) {
            const auto* edit = dynamic_cast<const TKorEdit*>(field);
            values += edit && edit->TypeOfField != taString ? FormatAmount(edit->AsFloat()) : field->Text();
        }
    return values;
}

void TShippingForm::ReadSource()
{
    // A source needs both a number and a line from 1 up. Otherwise Source is empty and the units
    // fall back to their default, which is why users of Source test it first.
    const bool named = !Kalem.SIPNO.isEmpty() && Kalem.SIPKONT > 0;
    Source = named ? ReadSourceLine(Belge.Tip, Belge.Prm, Kalem.SIPNO, Kalem.SIPKONT, false) : std::nullopt;
    units = Source ? ReadStockUnits(Source->line.STOKKODU) : TStockUnits();
}

static const TSpecialParam parcelsMayChange{
    "SEVKYUKLEME", "KOLIMIKTAR", 44329, "Lines with parcels can change their quantity in dispatches"};

// A parcel is shipped as it is, and so are goods that a condition ties together.
void TShippingForm::ShowLine()
{
    dbSipNO->SetText(Kalem.SIPNO);
    dbKN->SetText(Kalem.SIPKONT ? QString::number(Kalem.SIPKONT) : QString());
    dbEdtDepKod->SetText(QString::number(Kalem.DEPO));
    Ekalan->SetText(Kalem.ACIK2);
    // Read back from the field rather than from Kalem, so that a change of case made by the field
    // is not taken for new dimensions in EkalanExit.
    appliedDimensions = Ekalan->Text();
    cmbOlcuBr->Items.Clear();
    for (const QString& name : units.names)
        cmbOlcuBr->Items.Add(name);
    // OlcuBr counts from 1 and the list from 0: unit 3 selects index 2, a 0 becomes index 0 and a
    // 7 becomes index 4. Without a source or unit names nothing is selected.
    cmbOlcuBr->SetItemIndex(Source && !units.names.isEmpty() ? std::clamp(Source->line.OlcuBr, 1, 5) - 1 : -1);
    // The line keeps its quantity in the first unit and the editor shows it in the chosen one.
    // With a factor of 0.5 a stored 24 is shown as 12, and TakeTyped divides by the same factor on
    // the way back.
    dbMik->SetFloat(Kalem.MIKTAR * EditorFactor());
    dbMalfazlasi->SetFloat(Kalem.MALFISK);
    Gcmik2->SetFloat(Kalem.F_YEDEK1);
    dbKAcik1->SetText(Kalem.ACIK1);

    // Only a stored line can be fixed. The setting frees lines with parcels, but not those tied to
    // other order lines.
    const bool fixed = Kalem.INCKEYNO
        && ((Kalem.I_YEDEK1 != 0 && !parcelsMayChange.IsOn()) || !TiedOrderLines(Kalem.SiparisKey).empty());
    for (TKorEdit* quantity : {dbMik.get(), dbMalfazlasi.get(), Gcmik2.get()})
        quantity->SetEnabled(!fixed);
    ShowDetails();
}

// ---- Fields

void TShippingForm::TakeSource(const QString& number, int line)
{
    dbSipNO->SetText(number);
    dbKN->SetText(QString::number(line));
    // Runs the same path as typing the number by hand, so a picked source that equals the current
    // one changes nothing.
    SourceExit(this);
    FocusLater(dbSipNO);
}

void TShippingForm::SourceExit(TComponent*)
{
    // The check decides whether a number exists: a loading looks for dispatch lines, other
    // documents for an order in TBLSIPAMAS.
    const QString number = WholeDocumentNumber(dbSipNO->Text(), [this](const QString& one) {
        return Belge.Tip == stYukleme
            ? !ReadDispatchLineStates(one).empty()
            : TXQuery().RecSQL(Sql("Select 1 From TBLSIPAMAS Where FTIRSIP = '6' And FATIRS_NO = %1", one));
    });
    const int line = dbKN->AsInteger();
    dbSipNO->SetText(number);
    // An unchanged source ends here. Without this, each exit, and each save through TakeLine,
    // would put the proposal over the quantity and notes already typed.
    if (number == Kalem.SIPNO && line == Kalem.SIPKONT)
        return;
    Kalem.SIPNO = number;
    Kalem.SIPKONT = line;
    ReadSource();
    // An unknown source keeps what stands in the editor and only renews the details. Number and
    // line are already in Kalem, so the same pair is not looked up again at the next exit.
    if (!Source)
        return ShowDetails();
    ProposeFromSource();
    ShowLine();
}

void TShippingForm::ProposeFromSource()
{
    // The whole proposal replaces the line, but its key and its place are put back, so that a
    // stored line is changed and does not turn into a new one. Source must be set.
    const TSevkTra before = std::exchange(Kalem, Source->line);
    Kalem.INCKEYNO = before.INCKEYNO;
    Kalem.SIRA = before.SIRA;
    // A source that is already exceeded can propose less than nothing: -3 becomes 0, while 5 stays
    // 5.
    Kalem.MIKTAR = std::max(Kalem.MIKTAR, 0.0);
}

void TShippingForm::dbEdtDepKodExit(TComponent*)
{
    if (!Source)
        return;
    // A warehouse of another branch is not taken over: Kalem.DEPO keeps its value and the focus
    // goes back. Without a source there is no such check, and TakeLine follows the same rule.
    if (!IsDepoSubede(dbEdtDepKod->AsInteger())) {
        dbEdtDepKod->SetFocus();
        return;
    }
    Kalem.DEPO = dbEdtDepKod->AsInteger();
    ShowDetails();
}

// Stored lines of a completed document keep their quantity where the company says so.
bool TShippingForm::TakesDimensions() const
{
    // The last part fails only when three things meet: the line is stored, the document is
    // completed and DimensionsCountOnce is on. A new line in a completed document still takes
    // them.
    return Belge.Prm.EBAT_GIRILECEK == 'E' && Belge.Prm.MiktarNetlestirilsin == 'H'
        && (!Kalem.INCKEYNO || Belge.Ust.UPDATEKODU != 'E' || !DimensionsCountOnce.IsOn());
}

void TShippingForm::EkalanEnter(TComponent*)
{
    // Proposes only into an empty field of a new line, so neither typed nor stored dimensions are
    // replaced.
    if (Belge.Prm.EBAT_GIRILECEK == 'E' && Belge.Prm.MiktarNetlestirilsin == 'H' && !Kalem.INCKEYNO
        && Ekalan->Text().isEmpty())
        Ekalan->SetText(ProposedDimensions(Kalem.STOKKODU, cmbOlcuBr->Visible() ? cmbOlcuBr->Text() : QString()));
}

void TShippingForm::EkalanExit(TComponent*)
{
    // The exchange remembers the new text and returns the old one. If both are equal nothing is
    // calculated, and a quantity corrected by hand survives another pass through this field.
    if (std::exchange(appliedDimensions, Ekalan->Text()) == Ekalan->Text())
        return;
    const std::optional<double> quantity = QuantityOfDimensions(Ekalan->Text());
    // The flag tells dbMikEnter that the quantity was calculated and not typed. It stays off when
    // the text gives no quantity or the field is locked.
    quantityOfDimensions = quantity && TakesDimensions() && dbMik->Enabled();
    if (quantityOfDimensions)
        dbMik->SetFloat(*quantity);
}

void TShippingForm::dbMikEnter(TComponent*)
{
    enteredQuantity = dbMik->AsFloat();
    // The exchange also clears the flag, so a calculated quantity is divided once and not at every
    // entry.
    if (!std::exchange(quantityOfDimensions, false))
        return;
    // An empty value equals no number, so dbMikExit goes on even when the user accepts the
    // calculated quantity without typing.
    enteredQuantity.reset();
    dbMik->SetFloat(dbMik->AsFloat() / DimensionDivisor(Belge.Prm));
    dbMik->SelectAll();
}

// A part of the line has its share of the second quantity.
double TShippingForm::SecondQuantityFor(double typed) const
{
    // The typed value is brought back to the first unit before the share is taken. With a quantity
    // of 10, a second quantity of 4 and a factor of 1, typing 5 gives 2. A line without quantity
    // has no ratio and keeps its second quantity.
    return Kalem.MIKTAR > 0 ? RoundToDecimals(Kalem.F_YEDEK1 * typed / EditorFactor() / Kalem.MIKTAR, 8)
                            : Kalem.F_YEDEK1;
}

// Goods that are sold by the square metre: pieces are typed, and become the second quantity. What was not typed is no
// number of pieces.
void TShippingForm::dbMikExit(TComponent*)
{
    if (enteredQuantity == dbMik->AsFloat())
        return;
    const std::optional<double> area = AreaOfDimensions(Ekalan->Text(), DimensionDivisor(Belge.Prm));
    if (!area || !TakesDimensions() || units.names.value(0) != "M2") {
        // The second quantity follows only while it still shows the share that belonged to the
        // quantity on entry. For a line of 10 with a second quantity of 4, changing 10 to 5 turns
        // a shown 4 into 2, but a 3 typed by hand stays. Testing enteredQuantity first also guards
        // the dereference after it.
        const bool follows = enteredQuantity && !IsDegiskenOlcu()
            && Gcmik2->AsFloat() == RoundToDecimals(SecondQuantityFor(*enteredQuantity), GetNDSVal()[ndstMiktar]);
        if (follows)  // nobody typed another
            Gcmik2->SetFloat(SecondQuantityFor(dbMik->AsFloat()));
        return;
    }
    const double pieces = dbMik->AsFloat();
    // Here the typed pieces stay in the quantity field and the second quantity is calculated from
    // them by the unit's ratio.
    if (Belge.Prm.FARKLI_BIRIMDEN_GIRI == 'E')
        return Gcmik2->SetFloat(pieces * units.secondRatio);
    // Pieces move to the second quantity and their area takes their place: 3 pieces of 2.5 each
    // leave 3 there and 7.5 in the quantity.
    Gcmik2->SetFloat(pieces);
    dbMik->SetFloat(pieces * *area);
}

// ---- Saving

// What a field shows is rounded: a quantity that was not touched stays as exact as it is.
static void TakeTyped(const TKorEdit& field, double& quantity, double factor = 1)
{
    // With two decimals a stored 3.33333 is shown as 3.33. If the field still says 3.33 the stored
    // value is kept; 3.34 replaces it, divided by the factor.
    if (field.AsFloat() != RoundToDecimals(quantity * factor, GetNDSVal()[ndstMiktar]))
        quantity = field.AsFloat() / factor;
}

bool TShippingForm::TakeLine()
{
    // A save may come while the number or line field still has the focus, so the source is settled
    // first. The checks below fill only the copy in Kalem; the document itself is untouched until
    // PostLine saves.
    SourceExit(this);
    if (Kalem.SIPNO.isEmpty())
        return Refuse(Msg(3206, "Enter the number of the document"), dbSipNO);
    if (Kalem.SIPKONT < 1)
        return Refuse(Msg(3212, "Enter the line of the order."), dbKN);
    // Both values are taken before the next step changes Kalem.MIKTAR, because SecondQuantityFor
    // divides by the old quantity.
    const double quantity = Kalem.MIKTAR, second = SecondQuantityFor(dbMik->AsFloat());
    TakeTyped(*dbMik, Kalem.MIKTAR, EditorFactor());
    // If the field shows just the rounded share, the share is stored with its full eight decimals.
    // The TakeTyped for Gcmik2 below then finds no difference and leaves it so.
    if (Kalem.MIKTAR != quantity && Gcmik2->AsFloat() == RoundToDecimals(second, GetNDSVal()[ndstMiktar]))
        Kalem.F_YEDEK1 = second;
    TakeTyped(*dbMalfazlasi, Kalem.MALFISK);
    TakeTyped(*Gcmik2, Kalem.F_YEDEK1);
    Kalem.DEPO = dbEdtDepKod->AsInteger();
    Kalem.ACIK1 = dbKAcik1->Text().trimmed();
    Kalem.ACIK2 = Ekalan->Text().trimmed();
    // Zero passes; only a quantity below it is refused.
    if (Kalem.MIKTAR < 0)
        return Refuse(Msg(3207, "The quantity is not valid."), dbMik);
    if (Source && !IsDepoSubede(Kalem.DEPO))
        return Refuse(Msg(3277, "The warehouse does not belong"), dbEdtDepKod);
    return true;
}

bool TShippingForm::PostLine()
{
    // The date lock is asked before the fields are read: a stored line counts as a change, a new
    // one as a new record.
    if (!Allowed(Kalem.INCKEYNO ? poChange : poRecord) || !TakeLine())
        return false;
    try {
        Belge.SaveLine(Kalem);
    } catch (const ENotInStock& refusal) {
        // Missing stock empties both quantity fields and leads back to the first, with the line
        // still in the editor.
        ShowMessageDialog(refusal.what(), mkNotice);
        dbMik->SetFloat(0);
        dbMalfazlasi->SetFloat(0);
        FocusLater(dbMik);
        return false;
    } catch (const std::runtime_error& failure) {
        HataForm.Ekle(false, 0, 0, THataTip::htIkaz, failure.what());
        // The kind of failure decides where the focus goes: to the quantity if that was refused,
        // else to the number of the source.
        const bool ofQuantity = dynamic_cast<const EQuantityRefused*>(&failure);
        return Refuse(Msg(3208, "The line was not saved."), ofQuantity ? dbMik : dbSipNO);
    }
    // Saving can give the document another number, so this is told before the page is shown again
    // with it.
    TellLostNumber();
    RefreshLines();
    return true;
}

// The last stop of the editor saves the line, so that typing runs in a circle.
void TShippingForm::golge_kalemEnter(TComponent*)
{
    // The first field is requested before the save, so that a refusal, which requests a field of
    // its own, does so afterwards.
    FocusLater(dbSipNO);
    if (Typed())
        PostLine();
    else
        EditLine(-1);
}

// ---- Deleting

void TShippingForm::DeleteLines(const std::vector<int>& keys)
{
    // Deleting as many lines as there are deletes the document, which needs a question of its own.
    // An empty list on an empty document also matches here, but is turned away before anybody is
    // asked.
    const bool last = keys.size() == Belge.Lines().size();
    const QStringList question{Msg(2820, "This is the last line"), Msg(2821, "The document will be deleted with it."),
        Msg(-603, "Are you sure?")};
    if (keys.empty() || !Allowed(poDelete) || (last && ShowMessageDialog(question.join('\n'), mkYesNoLoss) != mrYes))
        return;
    try {
        Belge.DeleteLines(keys);
    } catch (const EQuantityRefused& refusal) {
        Refuse(refusal.what());
        return;
    }
    // With its lines gone the document is no longer stored, so the form returns to the list
    // instead of showing an empty page.
    if (!Belge.Stored())
        return btnYeniBelgeClick(this);
    RefreshLines();
    FocusLater(dbSipNO);
}

void TShippingForm::DeleteCurrentLine()
{
    // A copy, since a successful deletion empties the editor and Kalem with it; the key of the
    // order line is still needed below.
    const TSevkTra line = Kalem;
    const size_t before = Belge.Lines().size();
    // For the only line no question is asked here, because DeleteLines asks about the whole
    // document.
    if (!line.INCKEYNO || (before > 1 && ShowMessageDialog(Msg(32030, "Delete the line?"), mkYesNoLoss) != mrYes))
        return;
    DeleteLines({line.INCKEYNO});
    // DeleteLines returns nothing; an unchanged count shows that it was declined or refused, and
    // then the tied lines are left alone.
    if (Belge.Lines().size() == before)
        return;
    // Each tied line is searched anew, as every deletion changes the lines. After the whole
    // document is gone the search finds none and asks nothing.
    for (const int tied : TiedOrderLines(line.SiparisKey)) {
        const auto other = std::ranges::find(Belge.Lines(), tied, &TSevkTra::SiparisKey);
        if (other == Belge.Lines().end())
            continue;
        const QString question = Msg(3381, "Another line belongs") + '\n' + Msg(1728, "Stock:") + ' ' + other->STOKKODU;
        if (ShowMessageDialog(question, mkYesNoLoss) == mrYes)
            DeleteLines({other->INCKEYNO});
    }
}

// ---- Navigator and menus

void TShippingForm::NavigateLines(TNavAction action)
{
    // For a new line the search ends behind the last one, so shown equals the number of lines.
    // Cancel then gives an empty editor, and going back from a new line leads to the last stored
    // one.
    const int shown = int(
        std::ranges::find(Belge.Lines(), Kalem.INCKEYNO, &TSevkTra::INCKEYNO) - Belge.Lines().begin());
    if (action == naDelete)
        return DeleteCurrentLine();
    if (action == naCancel)
        return EditLine(shown);
    // Posting an empty editor ends the document, provided that it has lines.
    if (action == naPost && !Typed() && !Kalem.INCKEYNO && !Belge.Lines().empty())  // there are no more lines
        return btnSevkTumSaklaClick(this);
    // Posting from the navigator need not take the focus from the field, so its exit is run by
    // hand. Otherwise typed pieces would be saved before they became an area.
    if (action == naPost && dbMik->Focused())
        dbMikExit(dbMik);
    if (!PostTypedLine())
        return;
    // Counted after the post, which may have added a line. With three lines and a fourth just
    // saved, last is 3, and next, wanting 4, is held at 3.
    const int last = int(Belge.Lines().size()) - 1;
    const int wanted = action == naFirst ? 0 : action == naLast ? last : action == naNext ? shown + 1 : shown - 1;
    // An empty document must not reach the clamp below, whose upper limit would be -1 and so lie
    // under the lower one.
    const bool moves = action != naPost && action != naInsert && last >= 0;
    EditLine(moves ? std::clamp(wanted, 0, last) : -1);
    if (moves)
        xgKalem->FocusGridRow(std::clamp(wanted, 0, last));
    else
        FocusLater(dbSipNO);
}

void TShippingForm::UstBilgiPopupPopup(TComponent*) { RiskBilgisiGster1->Visible = !Kalem.TESCARI.isEmpty(); }
void TShippingForm::RiskBilgisiGster1Click(TComponent*) { ShowCariKart2(Kalem.TESCARI); }

void TShippingForm::SipariKarlanmaDurumu2Click(TComponent*)
{
    // Without a stored line in the editor the focused row is loaded. If no row is focused either,
    // EditLine gives an empty line, and the test for a stock code ends the matter.
    if (!Kalem.INCKEYNO)
        EditLine(xgKalem->FocusedRecord());
    if (!Kalem.STOKKODU.isEmpty())
        ShowFulfilment(Kalem.STOKKODU, Kalem.YAPKOD, FulfilmentDate());
}

void TShippingForm::ShowFulfilment(const QString& stock, const QString& variant, const QDateTime& until)
{
    // The order and its line are built in memory only to carry stock, variant and date to the
    // screen, which opens without editing.
    TGnlFat order(&HataForm, Belge.Prm, afSSip, true, nullptr);
    order.Ust.Tarih = order.Ust.Siparis_Test = until;
    TGnlKalem line;
    line.STra_KOD = stock;
    line.Yapkod = variant;
    line.STra_testar = until;
    OpenScreen(TDocScreen::OrderFulfilment, {.owner = this, .document = order, .line = &line, .editable = false});
}

void TShippingForm::btnBelgeAkisClick(TComponent*)
{
    TGnlFat named(&HataForm, Belge.Prm, afSSip, true, nullptr);
    named.Ust.FatIrs_No = Belge.Ust.BELGENO;
    named.Ust.Tarih = Belge.Ust.TARIH;
    // The customer is that of the line being edited, or else of the first line. That needs at
    // least one line, and RefreshLines enables this button only then.
    named.Ust.Cari.Kod = (Kalem.INCKEYNO ? Kalem : Belge.Lines().front()).TESCARI;
    OpenScreen(TDocScreen::DocumentFlow,
        {.owner = this, .document = named, .editable = false, .key = Belge.Tip == stSevk ? 'S' : 'Y'});
}

QString TShippingForm::QuantityInBothUnits(double value) const
{
    // With a factor of 0.5 a value of 24 reads as 24 in the first unit, followed by 12 and the
    // chosen unit in brackets. A factor of 1 leaves the brackets out, since both would say the
    // same.
    const QString inUnit = QString(" (%1 %2)").arg(QuantityText(value * EditorFactor()), cmbOlcuBr->Text());
    return (QuantityText(value) + ' ' + units.names.value(0)).trimmed() + (EditorFactor() == 1 ? QString() : inUnit);
}

QString TShippingForm::CodeAndName(const QString& code, const QString& name)
{
    return code.isEmpty() ? code : code + " / " + name;
}
