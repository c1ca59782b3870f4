#include "module/invoice/form/feed/line_feed.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/invoice/document/form_helpers.h"
#include "module/invoice/form/document_edit.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/lines/line_editor.h"
#include <QScopedValueRollback>

static QString AsTyped(const QVariant& value)
{
    switch (value.typeId()) {
    case QMetaType::Double: return FormatAmount(value.toDouble(), {.thousands = false});
    case QMetaType::QDate:
    case QMetaType::QDateTime: return DateText(value.toDateTime());
    default: return value.toString();
    }
}

static void TypeInto(TWinControl& field, const QVariant& value)
{
    if (auto* box = dynamic_cast<TCheckBox*>(&field))
        box->SetChecked(value.toBool());
    else if (auto* list = dynamic_cast<TComboBox*>(&field)) {
        list->SetItemIndex(
            value.typeId() == QMetaType::QString ? list->Items.IndexOf(value.toString()) : value.toInt());
        list->OnChange(list);
    } else if (auto* text = dynamic_cast<TTextControl*>(&field)) {
        text->SelectAll();
        text->InsertText(AsTyped(value), TInsert::Pasted);
    }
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
    if (!count || !form.KalemQ->Active() || form.Kod->ReadOnly())
        return !count;
    const QScopedValueRollback busy(feeding, true);
    const auto all = [&] {
        for (size_t i = 0; i < count; i++) {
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
        added = form.Edit->Change(all);
    } catch (const EAbort&) {
    }
    if (!added && !form.Kod->Focused() && form.FGnlKalem.STra_KOD.isEmpty())
        FocusAndSelect(form.Kod, true);
    return added;
}

// From field to field, as Enter goes; a field that keeps the focus has refused its value.
void TLineFeed::Type(const TFedLine& line)
{
    auto values = line.fields;
    values.emplace_back("Kod", line.stock);
    values.emplace_back("Miktar", line.quantity);
    FocusAndSelect(form.Kod, true);
    for (TWinControl* field = form.Kod; field->Focused() && !form.YeniKalemEklendi;) {
        const auto given = std::ranges::find_if(
            values, [&](const auto& value) { return field->Name().compare(value.first, Qt::CaseInsensitive) == 0; });
        if (given != values.end()) {
            TypeInto(*field, given->second);
            values.erase(given);
        }
        if (field == form.Kod) {  // the other fields open with the stock, and the cursor would pass those it filled
            form.KalemOkumalari(true);
            form.FocusControl(form.FindNext(field, true));
            if (form.FGnlKalem.STra_KOD.isEmpty() || form.Kod->Focused())
                return;
            field = form.ActiveControl();
            continue;
        }
        field = form.FindNext(field, true);
        if (field == form.KalemEkleDuzeltEdit && !values.empty()) {
            HataForm->Ekle(true, 0, 0, THataTip::htIkaz,
                Msg(22000, "The field %1 cannot be entered for the").arg(values[0].first, line.stock));
            return;
        }
        form.FocusControl(field);
        if (field == form.KalemEkleDuzeltEdit)
            return;
    }
}

void TLineFeed::Enter(TGnlKalem line)
{
    line.IncKeyNo = line.IncKeyNo2 = 0;
    line.KalemDetay.INCKEYNO = line.KalemDetay.REFINCKEYNO = 0;
    line.KalemFlag -= kfOkunuyor;
    form.FGnlKalem = line;
    ShowLine(form, line);
    Put(form.Bolgef, line.BolgFarr);
    form.Sahalar->ShowLine(&line);
    form.StoreCurrentLine(&form);
}
