/*
 * Enters lines into the form without a user at the keyboard. Lines that name a stock and some
 * values are typed from field to field, so that the rules of each field apply; complete lines are
 * put into the editor and stored as they are. Both ways go through AddEach, which runs them as one
 * change and remembers which line was refused. A line counts as entered once YeniKalemEklendi is
 * set, so that flag is cleared before each. The rest changes lines that are already there, or adds
 * a scanned quantity to an equal one.
 */
#include "module/invoice/form/feed/line_feed.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/document/stage.h"
#include "module/invoice/form/conditions/conditions_tab.h"
#include "module/invoice/form/conditions/gifts.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/editor/rate.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/feed/equal_lines.h"
#include "module/invoice/form/field_rules.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/document_parcels.h"
#include "module/invoice/lines/parcels.h"
#include <QScopedValueRollback>

static QString AsTyped(const QVariant& value)
{
    switch (value.typeId()) {
    // Without thousands separators, as a user would type it.
    case QMetaType::Double: return FormatAmount(value.toDouble(), {.thousands = false});
    case QMetaType::QDate:
    case QMetaType::QDateTime: return DateText(value.toDateTime());
    default: return value.toString();
    }
}

static bool HoldsValue(const TTextControl& field, const QVariant& value)
{
    // A list in which nothing is chosen has index -1 and counts as standing on its first item.
    if (const auto* list = dynamic_cast<const TComboBox*>(&field); list && value.typeId() == QMetaType::Int)
        return std::max(list->ItemIndex(), 0) == value.toInt();
    const bool number = value.typeId() == QMetaType::Double || value.typeId() == QMetaType::Int;
    // Numbers are compared by value, so different ways of writing the same amount are equal.
    return number ? ParseAmount(field.Text()) == value.toDouble() : field.Text() == AsTyped(value);
}

// False: the field would hold something else, as a text cut short or a list without that item.
static bool TypeInto(TWinControl& field, const QVariant& value)
{
    if (auto* box = dynamic_cast<TCheckBox*>(&field))
        box->SetChecked(value.toBool());
    else if (auto* list = dynamic_cast<TComboBox*>(&field)) {
        // A text is looked up among the items, where -1 means that it is missing; a number is the
        // index itself.
        const int item = value.typeId() == QMetaType::QString ? list->Items.IndexOf(value.toString()) : value.toInt();
        if (item < 0 || item >= list->Items.Count())
            return false;
        list->SetItemIndex(item);
        // Called by hand, so that what depends on the choice follows it as it does when a user
        // chooses.
        list->OnChange(list);
    } else if (auto* text = dynamic_cast<TTextControl*>(&field)) {
        // A closed field cannot take anything, but it is no refusal if it already holds the value.
        if (text->ReadOnly())
            return HoldsValue(*text, value);
        // Tested beforehand, as the field might cut the text: 12 characters do not go into a field
        // of 10. A MaxLength of 0 sets no limit.
        if (value.typeId() == QMetaType::QString && text->MaxLength && value.toString().size() > text->MaxLength)
            return false;
        // With everything selected, the new text replaces the old instead of joining it.
        text->SelectAll();
        text->InsertText(AsTyped(value), TInsert::Pasted);
    }
    return true;
}

// As the user knows it.
static QString TitleOfField(const TForm& form, const QString& name)
{
    // The ampersand only marks the shortcut key in the caption. A field without a label is called
    // by its name.
    const auto* label = dynamic_cast<const TLabel*>(form.FindComponent(LabelNameOf(name)));
    return label ? QString(label->Caption()).remove('&') : name;
}

bool TLineFeed::Add(const std::vector<TFedLine>& lines)
{
    return AddEach(lines.size(), [&](size_t i) { Type(lines[i]); });
}

bool TLineFeed::AddComplete(const std::vector<TGnlKalem>& lines)
{
    return AddEach(lines.size(), [&](size_t i) { Enter(lines[i]); });
}

bool TLineFeed::AddEach(size_t count, const std::function<void(size_t)>& enter)
{
    refused = -1;
    // No lines at all is a success. A form that cannot take any is a failure without a refused
    // line, so refused stays -1.
    if (!count || !form.KalemQ->Active() || form.Kod->ReadOnly())
        return !count;
    // Both flags get their earlier values back on every way out, also after an exception. typing
    // is off here; Type turns it on for its own lines.
    const QScopedValueRollback busy(feeding, true), complete(typing, false);
    const auto all = [&] {
        for (size_t i = 0; i < count; i++) {
            // Set before the attempt, so that it still names the line when enter throws. It
            // returns to -1 only after the last one went in.
            refused = int(i);
            form.StartNewLine();
            form.YeniKalemEklendi = false;  // tells that the line went in, also into one that was there
            enter(i);
            if (!form.YeniKalemEklendi)
                return false;
        }
        refused = -1;
        return true;
    };
    bool added = false;
    try {
        // EAbort is the quiet way to stop and leaves added false. Any other exception goes on to
        // the caller.
        added = form.Edit->Change(all);
    } catch (const EAbort&) {
    }
    // If the refused line did not even get a stock, the user goes on from the stock field.
    // Otherwise the focus stays where it stopped.
    if (!added && !form.Kod->Focused() && form.FGnlKalem.STra_KOD.isEmpty())
        FocusAndSelect(form.Kod, true);
    return added;
}

// The other fields open with the stock.
bool TLineFeed::TypeStock(const QString& stock)
{
    FocusAndSelect(form.Kod, true);
    // The field that had the focus may refuse to let it go; then nothing is typed.
    if (!form.Kod->Focused())
        return false;
    TypeInto(*form.Kod, stock);
    form.KalemOkumalari(true);
    form.FocusControl(form.FindNext(form.Kod, true));
    // An unknown stock leaves the code empty or the focus in its field. Only when neither is so
    // are the other fields open.
    return !form.FGnlKalem.STra_KOD.isEmpty() && !form.Kod->Focused();
}

// Ends as the focus reaches the control that stores the line: from there on it is no longer a
// matter of filling fields.
bool TLineFeed::FillsFields() const { return typing && !form.KalemEkleDuzeltEdit->Focused(); }

// Item 0 is the main unit; -1, with nothing chosen, counts as the main unit, too.
bool TLineFeed::CountsInOtherUnit() const { return form.FarkliBirim && form.FarkliBirim->ItemIndex() > 0; }

// The field is left backwards for a moment: it takes its value, in the main unit, and leaves all questions to the
// stored line. Quantities and prices are passed over: more follows as they are left.
std::optional<TGnlKalem> TLineFeed::TypedLine()
{
    // When the stock field still has the focus, its stock is read first: without it there is no
    // line to give back.
    if (form.Kod->Focused()) {
        form.KalemOkumalari(true);
        form.FocusControl(form.FindNext(form.Kod, true));
    }
    TWinControl *const field = form.ActiveControl(), *before = field;
    if (form.FGnlKalem.STra_KOD.isEmpty() || field == form.Kod)
        return {};
    // Goes back at least one field, and further while it meets the quantity, the free goods or a
    // price. Outside the line group the field itself stays the target.
    if (field && form._KalemGrp->Contains(field))
        do
            before = form.FindNext(before, false);
        while (before == form.Line->GoodsField() || before == form.Malfazlasi || before == form.Fiyat
            || before == form.DovFiyat);
    form.FocusControl(before);
    // A field that refused its value keeps the focus, so there is no complete line to give.
    if (form.ActiveControl() != before)
        return {};
    // Read while the focus is away, as leaving the field is what brings its value into the row.
    // The focus then returns to where the user was.
    const TGnlKalem line = form.Line->Record();
    form.FocusControl(field);
    return line;
}

// Only the values whose source is noted: prices, currency, the six discounts and free goods.
// Overwrite compares two of these.
static TGnlKalem TermsIn(const TEditedRow& row)
{
    TGnlKalem line;
    line.STra_BF = row.Number("STHAR_BF");
    line.STra_DOVFIAT = row.Number("STHAR_DOVFIAT");
    line.STra_DOVTIP = uint8_t(row.Integer("STHAR_DOVTIP"));
    for (int slot = 1; slot <= 6; slot++)
        LineDiscount(line, slot) = row.Number(DiscountColumn(slot));
    FreeGoods(line) = row.Number("STHAR_MALFISK");
    return line;
}

// What the line gets over its fields, and who says so.
static void Overwrite(TGnlFatFrm& form, const TFedLine& line)
{
    if (!line.overwrite)
        return;
    const TEditedRow row{*form.KalemQ};
    // Taken before the row changes: NoteChanges finds by the difference which terms the line has
    // set itself.
    const TGnlKalem offered = TermsIn(row);
    line.overwrite(row);
    TGnlKalem given = TermsIn(row);
    given.Soyleyen = row.Text("SOYLEYEN");
    NoteChanges(given, offered, line.said);
    row.Set("SOYLEYEN", QString(given.Soyleyen));
}

namespace {
class TWaitingValues {  // each goes once its field has it
public:
    TWaitingValues(const TGnlFatFrm& form, const TFedLine& line) : form(form), values(line.fields)
    {
        const bool isParcel = form.FGnlKalem.KoliStok && form.ParamFlagSet();  // counted in a field of its own
        // 0 means that the line names no quantity; what the form offers then stays.
        if (line.quantity != 0)
            values.emplace_back("Miktar", line.quantity);
        // Goes over all values, so a quantity given by field name moves to the parcel field as
        // well.
        for (auto& [field, value] : values)
            if (isParcel && field == "Miktar")
                field = "Miktar2";
    }

    bool Has(const TWinControl& field) { return Of(field) != values.end(); }

    // False: the field does not take its value.
    bool Type(TWinControl& field)
    {
        const auto value = Of(field);
        if (value != values.end()) {
            if (!TypeInto(field, value->second))
                return false;
            // Once typed, a value no longer waits: coming by this field again leaves its content
            // alone.
            values.erase(value);
        }
        return true;
    }

    // Enter passes over some fields; one that has a value is visited.
    TWinControl* StopBefore(TWinControl* next)
    {
        // Searches from the first field up to the next one, not just from the current one: a field
        // further back may have opened in the meantime. The work order control is made of parts,
        // so the focus goes to the edit inside it.
        for (TWinControl* field : form._KalemGrp->TabList())
            if (field->Contains(next))
                break;
            else if (field->CanFocus() && Has(*field))
                return field == form.IsemriNo ? form.IsemriNo->InBelgeNo.get() : field;
        return next;
    }

    // The first field that was never open, unless it holds its value already.
    std::optional<QString> Left()
    {
        // A field that never opened may still have got its value from the stock or the conditions.
        // Only the values that are missing then count as left.
        std::erase_if(values, [&](const auto& value) {
            const auto* closed = dynamic_cast<const TTextControl*>(form.FindComponent(value.first));
            return closed && HoldsValue(*closed, value.second);
        });
        return values.empty() ? std::nullopt : std::optional(values[0].first);
    }
private:
    decltype(TFedLine::fields)::iterator Of(const TWinControl& field)
    {
        // The edit inside the work order control stands for the whole, as the values carry the
        // name of the whole. Case does not matter.
        const TWinControl& whole = field.Parent() == form.IsemriNo ? *form.IsemriNo : field;
        return std::ranges::find_if(
            values, [&](const auto& value) { return whole.Name().compare(value.first, Qt::CaseInsensitive) == 0; });
    }

    const TGnlFatFrm& form;
    decltype(TFedLine::fields) values;
};
}

void TLineFeed::Type(const TFedLine& line)
{
    const QScopedValueRollback asTyped(typing, true);
    form.UstSB->SetSimplePanel(false);  // what it says from here on is about this line
    form.UstSB->SetFontColor(clDefault);
    // YeniKalemEklendi is still false here, which AddEach takes as a refusal.
    if (!TypeStock(line.stock))
        return;
    TWaitingValues values(form, line);
    const bool scannedUnit = form.FlagBarkod && form.UnitNamed();
    // The quantity is meant in the main unit. If the form stands on another one, it goes back to
    // item 0, or 5 pieces would become 5 of that other unit. A unit that the barcode or the line
    // itself names stays.
    if (line.quantity != 0 && !scannedUnit && form.FarkliBirim && !values.Has(*form.FarkliBirim)) {
        if (CountsInOtherUnit())
            TypeInto(*form.FarkliBirim, 0);
        form.UnitBy = TUnitBy::User;  // whatever order the line names
    }
    Overwrite(form, line);
    // Reading the stock may already have stored the line; then there is no field to go to.
    if (!form.YeniKalemEklendi)
        form.FocusControl(values.StopBefore(form.ActiveControl()));

    // From field to field, as Enter goes; one that keeps the focus has refused its value.
    for (TWinControl* field = form.ActiveControl(); field->Focused() && !form.YeniKalemEklendi;) {
        // The message names the field and the stock, and the focus stays there, so that the user
        // can correct the value.
        if (!values.Type(*field))
            return form.Report(
                Msg(30341, "The field %1 does not take the value").arg(TitleOfField(form, field->Name()), line.stock));
        field = values.StopBefore(form.FindNext(field, true));
        if (field == form.KalemEkleDuzeltEdit) {  // past the last one the line is stored
            // Asked before the line is stored: a value without a field would otherwise be lost in
            // silence.
            if (const std::optional<QString> left = values.Left())
                return HataForm->Ekle(true, 0, 0, THataTip::htIkaz,
                    Msg(22000, "The field %1 cannot be entered for the").arg(TitleOfField(form, *left), line.stock));
            // Once more, as leaving the fields may have worked out prices and discounts anew over
            // what the line had set.
            Overwrite(form, line);
            form.FocusControl(field);
            break;
        }
        form.FocusControl(field);
    }
    // The panel was turned off at the start, so a text in it now was said about this line and is
    // the likely reason.
    if (!form.YeniKalemEklendi && form.UstSB->SimplePanel())  // the status line will not say it for long
        form.Report(line.stock + ": " + form.UstSB->SimpleText());
}

// A line in foreign currency gets its lira price from its own amount and rate, and the given price
// is ignored: 10 at a rate of 32.5 makes 325. If it was agreed elsewhere, its lira price stays.
// Otherwise the given price counts when it is above 0.
void TLineFeed::TakePrice(double price)
{
    const TEditedRow row{*form.KalemQ};
    const int currency = row.Integer("STHAR_DOVTIP");
    const double foreign = row.Number("STHAR_DOVFIAT");
    if (currency > 0 && foreign > 0) {
        if (!IsAgreedElsewhere(*GnlFat, form.Line->Record()))  // with its rate
            row.Set("STHAR_BF", RoundToDecimals((long double)foreign * form.Rate->OfLine(), GnlFat->NDSVal[ndstFiyat]));
    } else if (price > 0)
        row.Set("STHAR_BF", price);
}

// Empty unless the parameter is 'E': then every stock may be entered again.
QSet<QString> TLineFeed::StocksNotToRepeat() const
{
    QSet<QString> stocks;
    if (GnlPrm->TekrarliStokKodu == 'E')
        for (const TGnlKalemPtr& line : GnlFat->FGnlKalemler.KlmList())
            stocks += line->STra_KOD;
    return stocks;
}

void TLineFeed::Enter(TGnlKalem line)
{
    // The keys belong to the line from which this one was copied. Without them it goes in as a new
    // one.
    line.IncKeyNo = line.IncKeyNo2 = 0;
    line.KalemDetay.INCKEYNO = line.KalemDetay.REFINCKEYNO = 0;
    line.KalemFlag -= kfOkunuyor;
    line.KalemFlag -= kfTypedHere;  // a copy of one that was
    form.FGnlKalem = line;
    ShowLine(form, line);
    Put(form.Bolgef, line.BolgFarr);
    // The own fields are shown before storing, so that their values come from this line and not
    // from the one before it.
    form.Sahalar->ShowLine(&line);
    form.StoreCurrentLine(&form);
}

// ---- Lines that are there

bool TLineFeed::ChangeLines(const std::vector<std::pair<int, TGnlKalem>>& changed)
{
    if (changed.empty())
        return true;
    std::vector<std::pair<const TGnlKalem*, TGnlKalem>> before;  // where each stands, and what it held
    std::vector<TGnlKalem> wanted;
    for (const auto& [index, line] : changed) {
        // The pointer finds the line again when places have shifted; the copy keeps its earlier
        // quantities, which are gone once it is stored.
        before.emplace_back(GnlFat->FGnlKalemler.GetKalem(index), *GnlFat->FGnlKalemler.GetKalem(index));
        wanted.push_back(line);
    }
    // Done for all lines together and before the first is stored, so that the terms follow the new
    // quantities as a whole.
    form.Kosullar->FollowQuantities(wanted, before);
    const auto quantities = [](const TGnlKalem& line) { return std::pair(line.STra_GCMIK, line.STra_MALFISK); };
    const auto change = [&](size_t i) {
        // A line that cannot be opened stores nothing, so AddEach stops there.
        if (!form.KalemGetir(changed[i].first, false))
            return;
        form.FGnlKalem = wanted[i];
        // Compares what was asked for with what was there. A change of other fields leaves the
        // turnover alone.
        if (quantities(changed[i].second) != quantities(before[i].second))
            form.Kosullar->RenewTurnover(form.FGnlKalem, before[i].second);
        ShowLine(form, form.FGnlKalem);
        form.StoreCurrentLine(&form);
        form.StartNewLine();
    };
    bool done = false;
    {
        // The order matters: the pointer is declared after the reads and so is reset before they
        // go. It never points to reads that are gone.
        TSharedReads reads(*GnlFat);
        const QScopedValueRollback together(shared, &reads);
        done = AddEach(changed.size(), change);
    }
    // The place is looked up again by the pointer, as storing can remove lines. After a failure no
    // gift follows.
    for (const auto& [line, earlier] : before)
        if (const int index = done ? GnlFat->FGnlKalemler.KalemIndex(line) : -1; index >= 0)  // a gift may be gone
            form.Gifts->Follow(index, earlier);
    HataForm->Kontrol();
    FocusAndSelect(form.Kod, true);
    return done;
}

// A refusal leaves the scanned line in the editor.
bool TLineFeed::MergeIntoEqualLine(const TGnlKalem& typed)
{
    // Both lines are compared as if they had one piece. Otherwise a line of 12 with the discount
    // for 12 would never equal the single piece just scanned.
    const auto ofOnePiece = [&](TGnlKalem& line) {
        form.Kosullar->GiveBackTurnover(line);
        const TGnlKalem whole = line;
        line.STra_GCMIK = 1;
        form.Kosullar->FollowQuantity(line, whole);
    };
    const int index = EqualLineIndex(*GnlFat, typed, ofOnePiece);
    TGnlKalem* line = index < 0 ? nullptr : GnlFat->FGnlKalemler.GetKalem(index);
    if (!line)
        return false;
    TXQuery& row = *form.KalemQ;
    const TGnlKalem before = *line;
    TGnlKalem sum = before, piece = typed;
    // Both give back what they took from the turnover before they are added; the sum takes its
    // share once, below.
    for (TGnlKalem* each : {&sum, &piece})
        form.Kosullar->GiveBackTurnover(*each);
    TGnlKalem merged = MergedLine(sum, piece);
    // Free goods that a condition gave to the scanned piece are not added: the terms for the new
    // quantity decide. Those that were given otherwise remain in the sum.
    if (form.Kosullar->HasFreeGoodsAsGiven(piece))  // the whole earns its own
        FreeGoods(merged) = FreeGoods(sum);
    form.Kosullar->FollowQuantity(merged, sum);
    form.Kosullar->TakeTurnover(merged);
    try {
        // With stored lines the row in the editor is that of the scanned line. It is given up, and
        // the row of the line that takes the quantity is opened in its place.
        if (form.LinesAreStored()) {
            row.Cancel();
            if (!row.FindKey({QString::number(line->IncKeyNo)}) || !row.Edit())
                RaiseWarning(line->STra_KOD + ' ' + Msg(1687, ": the row of the line was not found."));
        }
        // From here on the form works on the line that was found, with its present state as the
        // earlier one, so that storing changes it and adds no other.
        form.FAktifKalem = line;
        form.FEskiKalem = *line;
        // A parcel goes its own way, as its contents have to follow the new quantity.
        if (merged.KoliStok && form.ParamFlagSet()) {
            TKarmaKoliForm editor{
                form.FKalemEditeGirme, form.FTranBaslatma, form.FGnlKalem, form.FEskiKalem, form.FAktifKalem, row};
            GnlFat->Parcels.KarmaKoliIsle(merged, false, form.SipAltFat, editor);
        } else
            GnlFat->FGnlKalemler.KalemEkleDuzelt(merged, &row, false);
    } catch (...) {
        // The form already pointed to the other line. It gets the scanned one back before the
        // exception goes on to the caller.
        ShowRefusedLine(form, typed, -1);
        throw;
    }
    // Only after storing has succeeded do the gifts follow, measured by what the line held before.
    form.Gifts->Follow(index, before);
    return true;
}
