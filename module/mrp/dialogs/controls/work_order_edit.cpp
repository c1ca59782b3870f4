/*
 * Lets the user enter a 15-character number, with a second box for an order line or a place below
 * an upper work order. The bound row comes in through ShowValue and Show, which fill the boxes.
 * What is typed goes the other way: CompleteNumber lengthens it when the first box is left, and
 * DoExit hands both boxes to Take, which looks them up and lets Accept write the row. The boxes
 * may show an upper number while `number` holds the work order itself. `known` remembers what the
 * boxes held when last shown or accepted, so that an unchanged entry is not looked up again.
 */
#include "module/mrp/dialogs/controls/work_order_edit.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/mrp/rules/production/lookups.h"
#include "module/mrp/rules/production/parameters.h"
#include "platform/ui/form.h"
#include <QScopedValueRollback>

constexpr int NumberLength = 15;
using enum TDocType;

static QString Padded(const QString& number) { return PadLeftChar(number, NumberLength, '0'); }

TKalemEdit::TKalemEdit(TComponent* owner, const char* name) : TPanel(owner, name)
{
    InKalemNo->TypeOfField = taInteger;
    InKalemNo->SetVisible(false);
    InRehber->SetKorButtonType(kbtnRehber);
}

void TKalemEdit::Declare(const TDef& def)
{
    TPanel::Declare(def);
    if (!Chars)
        Chars = 17;
    TabStop = false;  // its boxes are
    SetDataField(QString::fromLatin1(def.field));
    SetDataSource(def.source);
}

void TKalemEdit::SetEnabled(bool on)
{
    TPanel::SetEnabled(on);
    EnableLabelOf(*this);
}

// Work orders have a place below an upper one. Asked when it matters: most documents name no work order.
static bool IsBelowOthers() { return InitUrmPar().IEKalemUygulamasi; }

void TKalemEdit::SetTip(TDocType newType)
{
    type = newType;
    // Visibility is set before the parts are placed, because PlaceParts gives a hidden box no
    // width.
    InKalemNo->SetVisible(type != dtWorkOrder || IsBelowOthers());
    PlaceParts();
}

void TKalemEdit::PlaceParts()
{
    const int button = Height(), line = InKalemNo->Visible() ? 44 : 0;
    InBelgeNo->SetBounds(0, 0, Width() - button - line, Height());
    InKalemNo->SetBounds(Width() - button - line, 0, line, Height());
    InRehber->SetBounds(Width() - button, 0, button, Height());
}

// ---- The bound row

TField* TKalemEdit::LineField() const
{
    TDataSet* row = DataSource() ? DataSource()->DataSet() : nullptr;
    return row && !SipKontDataField.isEmpty() ? row->FindField(SipKontDataField) : nullptr;
}

void TKalemEdit::ShowValue()
{
    // WriteBack sets two fields one after the other. If a change of the first were shown at once,
    // the old line would be read with the new number, so nothing is shown while writing.
    if (writing || !Visible() || !Field())
        return;
    const TField* line = LineField();
    // The line field tells the two kinds apart: above 0 it is an order, while null or 0 means a
    // work order. The type has to be set first because Show goes by it.
    SetTip(line && line->AsInteger() > 0 ? dtCustomerOrder : dtWorkOrder);
    Show(Field()->AsString());
}

void TKalemEdit::WriteBack()
{
    if (!Field() || DataSource()->DataSet()->State() < dsEdit)
        return;
    const QScopedValueRollback own(writing, true);
    // A field that already holds the text is left alone, so that leaving the control does not
    // change the row needlessly.
    const auto write = [](TField& field, const QString& text) {
        if (field.AsString() != text)
            field.Set(text);
    };
    write(*Field(), number);
    // A work order clears the line, or the row would be taken for a customer order when it is next
    // shown.
    if (TField* line = LineField())
        write(*line, type == dtCustomerOrder ? InKalemNo->Text() : QString());
}

void TKalemEdit::Show(const QString& text)
{
    number = text.isEmpty() ? text : Padded(text);
    std::pair<QString, QString> shown{number, {}};
    if (const TField* line = LineField(); line && type != dtWorkOrder && !number.isEmpty())
        shown.second = line->AsString();
    // With AB0000000000007 as place 2 below UST000000000001, the boxes show the upper number and
    // 2, and `number` keeps AB0000000000007.
    if (type == dtWorkOrder && IsBelowOthers() && !number.isEmpty()) {
        const TRecUstIE place = GetUstIsEmriBilgisi(number);
        if (!place.UstIsEmri.isEmpty())
            shown = {place.UstIsEmri, QString::number(place.Sira)};
    }
    InBelgeNo->SetText(shown.first);
    InKalemNo->SetText(shown.second);
    known = shown;
    Modified = false;
}

void TKalemEdit::SetText(const QString& text)
{
    Show(text);
    WriteBack();
}

// ---- What the user types

// The focus is never its own, from wherever it comes.
void TKalemEdit::HandOnFocus(TComponent*)
{
    if (Form()->ActiveControl() == this)
        InBelgeNo->SetFocus();
}

void TKalemEdit::DoEnter()
{
    TPanel::DoEnter();
    HandOnFocus(this);
}

// The highest number that begins so and goes on with a zero; the prefix itself when there is none.
static QString LastNumberWith(const QString& prefix, bool upper)
{
    // "AB" is searched as "AB0". A prefix of 14 characters is used as it is, since its last place
    // may be any character and not just a zero.
    const QString pattern = prefix.size() < NumberLength - 1 ? prefix + '0' : prefix;
    const auto last = Database().run(Sql("select %1 from %2 where starts_with(%1, %3) order by %1 desc limit 1",
        SqlPiece{upper ? "ust_isemrino" : "isemrino"}, SqlPiece{upper ? "ustisemri" : "isemri"}, pattern)
                                         .toStdString());
    return last->rows() ? QString::fromStdString(std::string(*last->text(0, 0))) : prefix;
}

void TKalemEdit::BelgeNoExit(TComponent*)
{
    CompleteNumber();
    HandOnFocus(this);
}

// Figures are filled up. Letters stand for the last number that begins with them, where it may be taken.
void TKalemEdit::CompleteNumber()
{
    const QString typed = InBelgeNo->Text().trimmed();
    if (typed.isEmpty() || typed.size() >= NumberLength)
        return;
    bool figures = false;
    typed.toLongLong(&figures);
    // Fewer than 15 figures fit a 64-bit number. "123" equals its own `last` and is padded below;
    // "AB" becomes the number found, and "X9" without a match is padded as well.
    const QString last = figures ? typed : LastNumberWith(typed, IsBelowOthers());
    const bool taken = last != typed
        && (IsBelowOthers() || IsEmriGecerliMi(last, {.KapaliKontrol = KapaliIsEmirleriKontrolEdilsin}));
    InBelgeNo->SetText(taken ? last : Padded(typed));
}

void TKalemEdit::DoExit()
{
    const std::pair typed{InBelgeNo->Text().trimmed(), InKalemNo->Text().trimmed()};
    if (typed != known) {  // what stands in a stored line is not asked again
        if (typed.second == "0") {
            InKalemNo->SetFocus();
            return;
        }
        if (!Take(typed.first, typed.second))
            InBelgeNo->SetFocus();
    }
    TPanel::DoExit();
}

// False: the user has to go on here.
bool TKalemEdit::Take(const QString& typed, const QString& line)
{
    if (typed.isEmpty()) {
        SetText({});
        // Has to follow SetText, which ends with Modified cleared.
        Modified = true;
        return !IsBelowOthers() || (KalemNoBosGecilebilsin && line.isEmpty());
    }
    if (IsBelowOthers() && line.isEmpty())
        return false;
    // The one that is tried last tells that there is neither.
    const bool orderFirst = !line.isEmpty() && !(IsBelowOthers() && type == dtWorkOrder);
    // Without customer orders there is a single lookup, which may tell at once.
    if (!SiparisKontrolEdilsin)
        return TakeWorkOrder(typed, UyariGoster);
    if (!orderFirst && TakeWorkOrder(typed, false))
        return true;
    if (SiparisKalemGecerliMi(typed, line.toInt(), {.HataGoster = UyariGoster && !orderFirst})) {
        Accept(dtCustomerOrder, typed);
        // With nothing known, the next exit looks the entry up again even if the boxes have not
        // changed.
        if (line.isEmpty())
            known.reset();  // its line is still to be named
        return !line.isEmpty();
    }
    return orderFirst && TakeWorkOrder(typed, UyariGoster);
}

bool TKalemEdit::TakeWorkOrder(const QString& typed, bool tell)
{
    QString found = typed;
    // The typed number is the upper one here, and the lookup turns it and the place into the work
    // order below. An empty result means that there is none.
    if (IsBelowOthers())
        found = GetAltIsEmriNo({typed, InKalemNo->AsInteger()}, tell);
    else if (!IsEmriGecerliMi(typed, {.HataGoster = tell, .KapaliKontrol = KapaliIsEmirleriKontrolEdilsin}))
        found.clear();
    if (!found.isEmpty())
        Accept(dtWorkOrder, found);
    return !found.isEmpty();
}

void TKalemEdit::Accept(TDocType newType, const QString& found)
{
    // Set directly and not through Show, so the boxes keep what was typed. The type must be set
    // before WriteBack, which decides by it whether a line is stored.
    number = found;
    Modified = true;
    known = std::pair{InBelgeNo->Text().trimmed(), InKalemNo->Text().trimmed()};
    SetTip(newType);
    WriteBack();
}
