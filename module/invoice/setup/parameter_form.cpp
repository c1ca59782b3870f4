// Controls out of the rows, their places, and the rules between them.
#include "module/invoice/setup/parameter_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/settings/shared_params.h"
#include "module/invoice/setup/vat_accounts_form.h"
#include "module/ui/controls/combos.h"
#include "module/ui/controls/edits.h"
#include "module/ui/framework/programs.h"
#include "platform/database/schema.h"
#include "platform/ui/grid/custom_grid.h"
#include "platform/ui/layout/layout.h"

namespace {
class TParamCombo : public TKorComboBox {  // a value that it does not know shows as "no", or else as the first item
public:
    TParamCombo(TComponent* owner, const char* name) : TKorComboBox(owner, name) { SetStyle(csDropDownList); }
    // The value that a stored "E" stands for in a list of numbered steps: with yes = "3" an "E"
    // selects the item "3". While this is empty, "E" is looked up as it is.
    QString yes;  // what an old yes stands for
protected:
    void ShowValue() override
    {
        QString value = Field() ? Field()->AsString() : QString();
        if (value == "E" && !yes.isEmpty())
            value = yes;
        // A value that is not in the list gives -1. Then the item "H" is taken, and where there is
        // none either, max turns the second -1 into 0. Only the display changes, the field keeps
        // its value.
        const int i = Values.IndexOf(value);
        SetItemIndex(i >= 0 ? i : std::max(Values.IndexOf("H"), 0));
    }
};

// The right edge of a card's fields is CardWidth - CardPadding = 504. A plain row is 26 high, one
// with a wrapped caption 26 + 12 = 38.
constexpr int Margin = 12, Gap = 10, CardWidth = 520, CardPadding = 16, Title = 26, Row = 26, SecondLine = 12,
              FieldHeight = 24, Picker = 26, Indent = 18, TabsWidth = 226;

// Number 0 means no text. The & of an access key is taken out, because these words also go into
// hints, list items and page titles.
QString Words(int text) { return text ? GetModuleMessageText(text).remove('&') : QString(); }
}

// The initialisers use itsSide, because side is declared after the buttons and has no value yet
// when they are made.
TParametreFrm::TParametreFrm(TComponent* owner, const char* name, char itsSide)
    : TFormChild(owner, name, {.tag = itsSide == 'S' ? 1082 : 1081}),
      btnTamam(pnlAlt, itsSide == 'S' ? "btnsatprTamam" : "btnTamam", {.msg = 1015, .click = ON(btnTamamClick)}),
      btnIptal(pnlAlt, itsSide == 'S' ? "btnsatprIptal" : "btnIptal", {.msg = 1922, .click = ON(btnIptalClick)}),
      side(itsSide)
{
    btnTamam->SetKorButtonType(kbtnOk);
    btnIptal->SetKorButtonType(kbtnCancel);
    btnIptal->Cancel = true;
    DS_Fat_Prm->SetDataSet(IQ_Fat_Prm);
    // Must be set before MakeControls, which looks up the sizes and types of this table's columns.
    IQ_Fat_Prm->TableName = side == 'S' ? "SFATUPRM" : "AFATUPRM";
    ParametreKontrol->SetTabsAtLeft(TabsWidth);
    // Arrange measures captions and counts items, so all controls have to exist before it runs.
    MakeControls();
    Arrange();
}

// ---- controls

void TParametreFrm::MakeControls()
{
    // A page or group stays current until the next one. A new page does not reset group, so its
    // first row must be a group or a radio group; another control would land in a card of the page
    // before.
    TTabSheet* page = nullptr;
    TWinControl* group = nullptr;
    for (const TParamRow& row : side == 'S' ? SalesParameters() : PurchaseParameters()) {
        // A skipped row gets no part, so Find answers null for it. isHeadOfficeOfDepots is still
        // false while the constructor runs, so that fact suits rules that are asked later, not
        // existsWith.
        if (row.existsWith && !Holds(row.existsWith))
            continue;
        const QByteArray caption = Words(row.text).toUtf8();
        if (row.kind == TParamKind::Page) {
            const QByteArray title = row.hint ? caption + ": " + Words(row.hint).toUtf8() : caption;
            page = new TTabSheet(this, row.name);
            SetupControl(page, ParametreKontrol, {.text = title}, nullptr);
        } else if (row.kind == TParamKind::Group) {
            group = new TGroupBox(this, row.name);
            SetupControl(group, page, {.text = caption}, nullptr);
            // Indexes and not pointers, because the elements of parts may move while it grows. If
            // two parts had the same name, only the later one would be found.
            places.insert(QString(row.name).toUpper(), int(parts.size()));
            // A group is a part too, so its own rule can close what is in it. It stands before its
            // contents in parts, which ApplyRules relies on.
            parts.push_back({.row = row, .control = group});
        } else
            MakeControl(row, page, group);
    }
}

void TParametreFrm::MakeControl(const TParamRow& row, TTabSheet* page, TWinControl* group)
{
    // def keeps a pointer into this array, so it has to live until make has run.
    const QByteArray caption = Words(row.text).toUtf8();
    const db::Table* table = db::CatalogueOf(
        (row.kind == TParamKind::Note ? "SSATIRAC" : IQ_Fat_Prm->TableName).toStdString());
    const db::Column* column = row.column ? table->column(QByteArray(row.column).toLower().toStdString()) : nullptr;
    // A misspelled column stops the screen at once instead of leaving a control that is bound to
    // nothing.
    if (row.column && !column)
        throw std::logic_error(std::string("no parameter column ") + row.column);
    TDef def{.text = caption.isEmpty() ? nullptr : caption.constData(),
        .chars = row.chars,
        .max = short(column ? column->size : 0),
        .nds = row.nds,
        .button = row.picker,
        .lookup = row.lookup,
        .source = row.kind == TParamKind::Note ? dsssatirac.get()
            : row.column                       ? DS_Fat_Prm.get()
                                               : nullptr,
        .field = row.column};
    // A Number row without a format of its own needs a column, since the column's type decides
    // here about ndstOran.
    if (row.kind == TParamKind::Number && !row.nds && column->type == db::ColumnType::Number)
        def.nds = ndstOran;
    // A radio group is a card of its own on the page, so it follows no group's state.
    TPart part{.row = row, .group = row.kind == TParamKind::Radio ? nullptr : group};
    const TNotifyEvent changed = Method(this, &TParametreFrm::ControlClick);
    // Without a column link stays null: Store then changes nothing, and Tick sets the box itself.
    const auto make = [&]<class T>(T* control) {
        SetupControl(control, row.kind == TParamKind::Radio ? static_cast<TWinControl*>(page) : group, def, nullptr);
        part.control = control;
        if (row.column)
            part.link = control->DataLink();
        return control;
    };
    const auto text = [](const TParamItem& item) {
        return item.text ? Words(item.text) : QString::fromUtf8(item.written);
    };
    switch (row.kind) {
    case TParamKind::Check:
        if (row.column) {
            auto* box = make(new TKorDbCheckBox(this, row.name));
            box->ValueChecked = row.ticked;
            box->ValueUnchecked = row.unticked;
            box->OnClick = changed;
        } else
            make(new TKorCheckBox(this, row.name))->OnClick = changed;
        break;
    case TParamKind::Number: make(new TDBNumber(this, row.name)); break;
    case TParamKind::Text:
    case TParamKind::Note: make(new TDBKEdit(this, row.name)); break;
    case TParamKind::List: {
        auto* combo = make(new TParamCombo(this, row.name));
        const auto serials = GetCachedParamQuery(PRM_SERI);
        // An item with an option bit is offered only if the company has switched that bit on. With
        // 12 (4 + 8) the items of bits 4 and 8 appear and that of 16 does not. Items and Values
        // grow together, so that one index serves both.
        for (const TParamItem& item : row.items)
            if (!item.option || serials->Integer("OPSIYONEL_SAHALAR") & item.option) {
                combo->Items.Add(text(item));
                combo->Values.Add(QString::fromLatin1(item.value));
            }
        combo->yes = QString::fromLatin1(row.yes);
        combo->OnChange = changed;
        break;
    }
    case TParamKind::Radio: {
        auto* group = make(new TDBRadioGroup(this, row.name));
        group->SetCaption(Words(row.text));
        for (const TParamItem& item : row.items) {
            group->Items.Add(text(item));
            group->Values.Add(QString::fromLatin1(item.value));
        }
        group->OnClick = changed;
        break;
    }
    default: make(new TKorBitButton(this, row.name))->OnClick = changed;
    }
    // A hidden control stays bound and under its rule; ArrangeCard merely gives it no room.
    if (row.hidden)
        part.control->SetVisible(false);
    if (row.hint) {
        part.control->SetHint(Words(row.hint));
        part.control->SetShowHint(true);
    }
    // SetupControl may have made a label and a picker along with the control. They are found by
    // name, so that ApplyRules can close them together with it.
    part.label = FindComponent(LabelNameOf(row.name));
    part.picker = row.picker ? FindComponent(row.picker) : nullptr;
    if (auto* label = dynamic_cast<TKorLabel*>(part.label); label && row.linkField) {
        label->KorFormLink().ModulNo = row.module;
        label->KorFormLink().ProgramNo = row.program;
        label->KorFormLink().Controls = {
            {.CtrlName = row.linkField, .CtrlValue = {}, .RefCtrlName = part.control->AsWindow()}};
        // The caption works as a link only where the program it opens exists.
        label->SetKorFormLinkEnabled(HasProgram(row.module, row.program));
    }
    places.insert(QString(row.name).toUpper(), int(parts.size()));
    parts.push_back(std::move(part));
}

// ---- places: cards in two columns; in a card captions stand at the left and fields at the right

static int WidthOf(const TParamRow& row, const TControl& control)
{
    if (row.kind == TParamKind::Link)
        return TextWidth(control.Caption()) + 50;
    const auto* edit = dynamic_cast<const TTextControl*>(&control);
    // Without chars the length limit counts, which comes from the column. 8 characters give 68, 9
    // give 126, 15 give 174 and 36 give 250; a list is never narrower than 174.
    const int characters = row.chars ? row.chars : edit ? edit->MaxLength : 0;
    return row.kind == TParamKind::List || characters > 14 ? (characters > 35 ? 250 : 174) : characters > 8 ? 126 : 68;
}

// Its row begins at y. Answers the height of the row: a caption that is too long for one line takes two.
int TParametreFrm::PlacePart(const TPart& part, int y)
{
    const TParamRow& row = part.row;
    int right = CardWidth - CardPadding;
    // Walks on through parts, so part must be an element of that vector and not a copy. One
    // neighbour of width 174 moves right from 504 to 324.
    for (const TPart* next = &part + 1; next != parts.data() + parts.size() && next->row.beside; next++)
        right -= WidthOf(next->row, *next->control) + 6;  // they stand right of this one
    // The first word of the rule, without "!" and "=codes", names the control that this one
    // depends on. It is indented only if that control stands earlier in the same card; a fact such
    // as "@Variants" is no part and indents nothing.
    const TPart* on = row.rule ? Find(QString(row.rule).section(' ', 0, 0).section('=', 0, 0).remove('!')) : nullptr;
    const int left = CardPadding + (on && on->group == part.group && on < &part ? Indent : 0);
    if (row.kind == TParamKind::Check) {
        const int wanted = TextWidth(part.control->Caption()) + 26;
        const bool wraps = wanted > right - left;
        part.control->SetBounds(left, y + 2, std::min(wanted, right - left), wraps ? 34 : 20);
        return Row + wraps * SecondLine;
    }
    const int width = WidthOf(row, *part.control), room = right - width - left - 6;
    auto* label = dynamic_cast<TLabel*>(part.label);
    const bool wraps = label && TextWidth(label->Caption()) > room;
    if (label) {
        label->SetWordWrap(wraps);
        label->SetBounds(left, y + (wraps ? 1 : 3), room, wraps ? 34 : 18);
    }
    // Half a line down, so that the field stands in the middle beside a caption of two lines.
    y += wraps * SecondLine / 2;
    if (auto* picker = dynamic_cast<TControl*>(part.picker))
        picker->SetBounds(right - Picker, y, Picker, FieldHeight);
    // The picker takes its 26 out of the field's width, so fields with and without one end at the
    // same edge.
    part.control->SetBounds(right - width, y, width - (part.picker ? Picker : 0), FieldHeight);
    return Row + wraps * SecondLine;
}

int TParametreFrm::ArrangeCard(const TControl& card)
{
    // A radio group places its buttons itself, so only its height is reckoned: four items give 26
    // + 5 * 25 + 8 = 159.
    if (const auto* radio = dynamic_cast<const TRadioGroup*>(&card))
        return Title + (radio->Items.Count() + 1) * 25 + 8;
    int top = Title, bottom = Title;  // of the row
    for (const TPart& part : parts)
        if (part.group == &card && part.control->Visible()) {
            // A row that stands beside the one before keeps its top; any other starts at the
            // lowest edge so far. Three plain boxes give 26 + 3 * 26 + 8 = 112.
            if (!part.row.beside)
                top = bottom;
            bottom = std::max(bottom, top + PlacePart(part, top));
        }
    return bottom + 8;
}

void TParametreFrm::Arrange()
{
    int tallest = 0;
    for (int p = 0; p < ParametreKontrol->PageCount(); p++) {
        std::vector<std::pair<TControl*, int>> cards;  // and their heights
        int total = 0;
        for (TControl* card : ParametreKontrol->Pages(p)->Controls())
            total += cards.emplace_back(card, ArrangeCard(*card)).second + Gap;
        int x = Margin, top = Margin;
        for (const auto& [card, height] : cards) {  // the second column begins where both become about equally high
            // Breaks once, before the card whose middle would pass half of total. Three cards of
            // 100 make total 330: the second gives 2 * 110 + 100 = 320 and stays, the third 2 *
            // 220 + 100 = 540 and goes to the right.
            if (x == Margin && top > Margin && 2 * (top - Margin) + height > total) {
                x += CardWidth + Gap;
                top = Margin;
            }
            card->SetBounds(x, top, CardWidth, height);
            top += height + Gap;
            tallest = std::max(tallest, top);
        }
    }
    SetBounds(
        0, 0, TabsWidth + 2 * (Margin + CardWidth) + Gap + TCustomGrid::BarSize, tallest + 44);  // a page may scroll
}

// ---- rules

TParametreFrm::TPart* TParametreFrm::Find(const QString& name)
{
    // Names are compared in upper case, so rules and calls need not match the case of the rows.
    const auto place = places.constFind(name.toUpper());
    return place == places.cend() ? nullptr : &parts[size_t(*place)];
}

bool TParametreFrm::On(const QString& name) const
{
    const TPart* part = Find(name);
    // A missing part and a control that is no check box both count as not ticked.
    const auto* box = part ? dynamic_cast<const TCheckBox*>(part->control) : nullptr;
    return box && box->Checked();
}

bool TParametreFrm::Fact(const QString& name) const
{
    const TG_VClass& company = NeededSession().Company();
    // An unknown fact throws, whereas Holds passes over an unknown control name without a word.
    return name == "Serials"         ? company.SeriTakibi == 'E'
        : name == "LocalDepots"      ? company.LocalDepo == 'E'
        : name == "Variants"         ? company.EsnekYap
        : name == "SeveralVat"       ? company.Ent_F.MultipleVAT
        : name == "LedgerReferences" ? GetCachedParamQuery(PRM_MUHASEBE)->IsOn("REF")
        : name == "HeadOfficeOfDepots"
        ? isHeadOfficeOfDepots
        : throw std::logic_error("no fact of a company: " + name.toStdString());
}

bool TParametreFrm::Holds(const char* rule) const
{
    // All words must hold. "caribol=H !KDV_AYRILSIN" asks for the value H in the list and for a
    // box that is not ticked.
    for (const QString& word : QString(rule).split(' ', Qt::SkipEmptyParts)) {
        if (word.startsWith('@')) {
            if (!Fact(word.mid(1)))
                return false;
            continue;
        }
        const QString name = word.section('=', 0, 0).remove('!'), codes = word.section('=', 1);
        const TPart* part = Find(name);
        // A control that this screen does not have sets no condition. So "chkTecTer", a box of the
        // purchases, closes nothing on the sales screen.
        if (!part)
            continue;
        bool on = On(name);
        // Codes are single characters in one string: "cmbRisk=EC" holds for E and for C.
        if (const auto* combo = dynamic_cast<const TKorComboBox*>(part->control))
            on = codes.contains(combo->Value());
        else if (const auto* group = dynamic_cast<const TDBRadioGroup*>(part->control))
            on = group->ItemIndex() >= 0 && codes.contains(group->Values[group->ItemIndex()]);
        if (on == word.startsWith('!'))
            return false;
    }
    return true;
}

bool TParametreFrm::Store(const TPart& part, const QString& value)
{
    // Without a link or the right to change, field stays null and before equals value, so nothing
    // is written.
    TField* field = mayChange && part.link ? part.link->Field() : nullptr;
    const QString before = field ? field->AsString() : value;
    if (before == value)
        return false;
    field->Set(value.isEmpty() ? QVariant() : QVariant(value));
    // Reads the field again, because it may give back the old text after all. ApplyRules would go
    // round for ever if that counted as a change.
    return field->AsString() != before;
}

void TParametreFrm::Tick(const QString& name, bool on)
{
    const TPart* part = Find(name);
    if (!part)
        return;
    if (part->link)
        Store(*part, on ? part->row.ticked : part->row.unticked);
    else
        static_cast<TCheckBox*>(part->control)->SetChecked(on);
}

bool TParametreFrm::ClearUnusable(TPart& part)
{
    if (part.row.off)
        return Store(part, part.row.off);
    // Only the display goes to the first item. The stored value stays and comes back through Reset
    // when the list is usable again.
    if (auto* combo = dynamic_cast<TComboBox*>(part.control))
        combo->SetItemIndex(0);
    else if (part.row.kind == TParamKind::Check && !part.row.keeps && On(part.row.name)) {
        Tick(part.row.name, false);
        // Without the right to change, a bound box stays ticked. Answering true would then keep
        // ApplyRules running without end.
        return mayChange;
    }
    return false;
}

// A box that is cleared may close others: until nothing changes any more.
void TParametreFrm::ApplyRules()
{
    // Changes made in here fire the controls' events too; ControlClick ignores them while this is
    // set.
    const bool before = std::exchange(applying, true);
    for (bool again = true; again;) {
        again = false;
        for (TPart& part : parts) {
            // The group's state was settled earlier in this same pass, because it precedes its
            // contents.
            const TPart* group = part.group ? Find(part.group->Name()) : nullptr;
            const bool usable = (!part.row.rule || Holds(part.row.rule)) && (!group || group->usable);
            if (usable && !part.usable && part.link)
                part.link->Reset();  // shows again what is stored
            if (usable != part.usable || part.control->Enabled() != usable) {
                part.usable = usable;
                part.control->SetEnabled(usable);
                for (TComponent* beside : {part.label, part.picker})
                    if (auto* control = dynamic_cast<TControl*>(beside))
                        control->SetEnabled(usable);
            }
            // A control that is closed only by its group has no rule of its own and keeps its
            // value.
            if (!usable && part.row.rule)
                again |= ClearUnusable(part);
        }
    }
    applying = before;
}

// ---- what a change means for others

void TParametreFrm::ControlClick(TComponent* sender)
{
    if (applying)
        return;
    const TPart* part = Find(sender->Name());
    // The field must hold the new value before React. If WhyNot refuses, Tick stores the old one,
    // and Store would find no difference in a field that was not updated.
    if (part->link)
        part->link->UpdateRecord();
    React(*part);
    ApplyRules();
}

static void Tell(const QString& text) { ShowMessageDialog(text, mkNotice); }

void TParametreFrm::React(const TPart& part)
{
    const QString name = part.row.name;
    // A refused click is turned back and has no further effect: no notice, no follow-up, no
    // window.
    if (const QString reason = WhyNot(name); !reason.isEmpty()) {
        Tell(reason);
        Tick(name, !On(name));
        return;
    }
    if (On(name) && part.row.told)
        Tell(GetModuleMessageText(part.row.told));
    FollowUp(name);
    OpenWindow(name);
}

QString TParametreFrm::WhyNot(const QString& name) const
{
    const TG_VClass& company = NeededSession().Company();
    const bool on = On(name);
    // Asked before the test of on, because this is the box whose unticking can be refused; the
    // cases below concern ticking.
    if (name == "IrsSakla" && !on && WaybillsStay())
        return Msg(5113, "Invoiced waybills must be kept while");
    if (!on)
        return {};
    if (name == "mussatsip" && On("EBAT_GIRILECEK"))
        return Msg(2062, "Supplier orders cannot be made out of customer orders while");
    if (name == "EBAT_GIRILECEK" && On("mussatsip"))
        return Msg(2063, "Dimensions cannot be entered while");
    if (name == "IrsParcala" && company.KarmaKoli == 'E')
        return Msg(2824, "With mixed parcels waybills cannot be");
    if (name == "TevkifatIade" && !On("KDVDEGIS"))
        return Msg(5298, "To return withholding,").replace("%s", Words(742));
    if (name == "TEV_KDV_KOD_DEGIS" && company.Ent_F.ItemBasedVAT && !WithholdsByLine.IsOn()
        && !(side == 'S' ? SalesWithholdByLine : PurchasesWithholdByLine).IsOn())
        return Msg(4938, "With VAT accounts by stock this needs");
    return {};
}

void TParametreFrm::FollowUp(const QString& name)
{
    const bool on = On(name);
    // Whichever of the two was ticked last, the second quantity gives way.
    if ((name == "IKINCI_MIKTAR_GIRILSIN" || name == "ISKONTO5_HESAPLANSINMI") && On("IKINCI_MIKTAR_GIRILSIN")
        && On("ISKONTO5_HESAPLANSINMI")) {
        Tell(Msg(851, "There is no second quantity while"));
        Tick("IKINCI_MIKTAR_GIRILSIN", false);
    } else if (name == "EBAT_GIRILECEK" && on && side == 'S' && On("IrsSakla"))
        Tell(Msg(2089, "Kept waybills stay as documents of their own"));
    else if (name == "IRS_CARI")
        Tell(on ? Msg(853, "From now on waybills are posted") : Msg(3678, "From now on waybills are not posted"));
    else if (name == "IrsParcala" && on) {
        const QString question = Msg(2341, "A waybill that is invoiced in parts") + '\n' + Msg(1777, "Go on?");
        if (ShowMessageDialog(question, mkYesNo) == mrNo)
            Tick(name, false);
    } else if (name == "KDVDEGIS" && !on)
        Tick("TevkifatIade", false);
    else if (name == "SIPARISFIFO")
        Tick("SIPDEPOKODKULLAN", on);
    else if (name == "cbo_Siralama")
        KeepEntrySorting();
    else if (name == "Kosul_uygula")
        OfferDueDateByCondition();
    else if (name == "c_yedek3" || name == "cbSatirAc")
        ShowNotes();
}

void TParametreFrm::OpenWindow(const QString& name)
{
    static const QHash<QString, const char*> exportAccounts{
        {"btnTecilTerkin", "1"}, {"btnIhrKdvDet", "2"}, {"btnIhrKurKDVBorc", "3"}, {"btnIhrKurAlacak", "4"}};
    if (name == "BtnKdvKod")
        KdvMuavinKodGirisAc(this, side == 'A');
    else if (const char* type = exportAccounts.value(name))
        TecTerKodGirisAc(this, side == 'A', type);
}

// With serial numbers or mixed parcels lines keep the order of their entry, unless the user moves them by hand.
void TParametreFrm::KeepEntrySorting()
{
    const TG_VClass& company = NeededSession().Company();
    // Both screens have this list; without its row the dereference would fail. The same goes for
    // the lists named in the next two methods.
    const TPart& sorting = *Find("cbo_Siralama");
    if (static_cast<TKorComboBox*>(sorting.control)->Value() == "M"
        || (company.SeriTakibi != 'E' && company.KarmaKoli != 'E'))
        return;
    Tell(company.SeriTakibi == 'E' ? Msg(2811, "With serial numbers lines stay")
                                   : Msg(3322, "With mixed parcels lines stay"));
    Store(sorting, "G");
}

// Conditions decide about the due date only where there are conditions.
void TParametreFrm::OfferDueDateByCondition()
{
    const TPart& due = *Find("cmbSiparisVade");
    auto* combo = static_cast<TKorComboBox*>(due.control);
    const bool offered = combo->Values.IndexOf("K") >= 0;
    if (offered == On("Kosul_uygula"))
        return;
    if (offered) {
        // "K" is removed as the last item, so it has to stay last in OrderDue.
        combo->Items.Delete(combo->Items.Count() - 1);
        combo->Values.Delete(combo->Values.Count() - 1);
    } else {
        combo->Items.Add(Words(5260));
        combo->Values.Add("K");
    }
    due.link->Reset();
}

// Adds the company's names of the three extra costs, so that the user sees which is free. It lengthens the items, so it
// runs once: from FormCreate (parameter_save.cpp).
void TParametreFrm::NameCosts()
{
    for (const char* list : {"cbo_Stopaj", "cbo_Konaklama"}) {
        const TPart& part = *Find(list);
        auto* combo = static_cast<TKorComboBox*>(part.control);
        // The position in the list is the number in the column name: item 1 gets FAT_ALTM1_TANIM.
        // Item 0 is left as it is.
        for (int cost = 1; cost < combo->Items.Count(); cost++)
            if (const QString name =
                    IQ_Fat_Prm->FieldByName(QString("FAT_ALTM%1_TANIM").arg(cost)).AsString().trimmed();
                !name.isEmpty())
                combo->Items.Set(cost, combo->Items[cost] + ": " + name);
        part.link->Reset();
    }
}
