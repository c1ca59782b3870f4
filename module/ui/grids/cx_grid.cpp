#include "module/ui/grids/cx_grid.h"
#include "module/core/session/session.h"
#include "module/core/settings/number_settings.h"
#include "module/core/text/text.h"
#include "module/ui/framework/user_values.h"
#include "module/ui/grids/grid_menu.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/form.h"
#include "platform/ui/grid_export.h"

TKorvanCxGrid::TKorvanCxGrid(TComponent* owner, const char* name) : TGridControl(owner, name)
{
    Rare().OnContextPopup = Method(this, &TKorvanCxGrid::ContextPopup);
}

void TKorvanCxGrid::Loaded()
{
    TGridControl::Loaded();
    RefreshNumbers();
}

// The form may have given the grid a menu of its own meanwhile.
void TKorvanCxGrid::ContextPopup(TComponent*, int, int, bool&)
{
    if (extended && extended == PopupMenu())
        return;
    TGridCommands commands{.toExcel = [this] { SendToExcel(); }, .group = [this] { SetGroupBox(!GroupBox()); }, .fit = [this] { BestFit(); },
                           .filter = [this] { SetFilterRow(!FilterRow()); }, .paste = {}, .saveLayout = {}, .standardLayout = {}};
    if (!PasteKeys.isEmpty())
        commands.paste = [this] { PasteFromClipboard(); };
    if (SaveLayoutEnable) {
        commands.saveLayout = [this] { SaveLayoutGrid(); };
        commands.standardLayout = [this] { DeleteLayoutGrid(); };
    }
    AddGridMenu(*this, std::move(commands));
    extended = PopupMenu();
}

// --- rows

void TKorvanCxGrid::UseObjects()
{
    if (!View().ColCount()) {
        int slot = 0;
        for (const TGridField& field : objects.Fields()) {
            const QString caption = field.show.msg ? GetModuleMessageText(field.show.msg).remove('&') : QString::fromUtf8(field.show.text ? field.show.text : field.name);
            SetNumberKind(View().AddCol(field, slot++, caption), field.show.nds);
        }
    }
    View().SetRows(&objects);
    if (SaveLayoutEnable)
        LoadLayoutGrid();
}

void TKorvanCxGrid::BindToQuery(TXQuery& query)
{
    View().BeginUpdate();
    Memory().Clear();
    View().SetRows(&Memory());
    if (!View().ColCount())
        for (int i = 0; i < query.FieldCount(); i++) {
            const TField& field = query.Fields(i);
            TGridCol col{.Field = field.FieldName(), .Caption = field.FieldName(), .Width = 100};
            const TFieldType type = field.DataType();
            col.Kind = type == ftFloat || type == ftFMTBcd ? gcFloat : type == ftDate || type == ftDateTime ? gcDate
                       : type == ftSmallint || type == ftInteger || type == ftLargeint || type == ftAutoInc ? gcInteger : gcText;
            View().AddCol(std::move(col));
        }
    while (query.ReadOn())
        ;
    Memory().Reserve(query.RowCount());
    for (int i = 0; i < View().ColCount(); i++) {       // the query's own row stays where it is
        TGridCol& col = View().Cols(i);
        int field = query.FieldCount() - 1;
        while (field >= 0 && (col.Field.isEmpty() || query.Fields(field).FieldName().compare(col.Field, Qt::CaseInsensitive) != 0))
            field--;
        for (int rec = 0; rec < query.RowCount(); rec++) {
            const QVariant value = field < 0 ? QVariant() : query.RowValue(rec, field);
            Memory().Set(rec, col, col.Kind == gcCheck ? QVariant(value == QVariant("E") || (value.typeId() == QMetaType::Bool && value.toBool())) : value);
        }
    }
    View().Refresh();
    View().EndUpdate();
    if (SaveLayoutEnable)
        LoadLayoutGrid();
}

QVariant TKorvanCxGrid::GetCells(int col, int row) const
{
    if (View().Group(row))
        return 0;
    const int rec = View().Record(row);
    return rec < 0 || col < 0 || col >= View().ColCount() ? QVariant() : View().Value(rec, View().Cols(col));
}

void TKorvanCxGrid::SetCells(int col, int rec, const QVariant& value) { View().SetValue(rec, View().Cols(col), value); }

void TKorvanCxGrid::CheckAll(TGridCol& col, bool on)
{
    View().BeginUpdate();
    for (int rec : std::vector(View().Records()))
        View().SetValue(rec, col, on);
    View().EndUpdate();
}

void TKorvanCxGrid::SetNumberKind(TGridCol& col, TNDSType kind)
{
    if (kind == ndstNone)
        return;
    kinds[&col] = kind;
    col.Decimals = GetNDSVal()[kind];
    col.Zeros = GetNDSOndalikTipi();
}

void TKorvanCxGrid::RefreshNumbers()
{
    for (int i = 0; i < View().ColCount(); i++)
        SetNumberKind(View().Cols(i), kinds.value(&View().Cols(i), ndstNone));
}

// --- layout and menu

QString TKorvanCxGrid::LayoutKey() const
{
    const TBasisClass* session = CurrentSession();
    const TForm* form = Form();
    return QString("%1_%2_%3_%4_%5").arg(ClassName(), Name(), form ? form->ClassName() : QString()).arg(session ? session->Module() : -1).arg(session ? session->Program() : -1);
}

void TKorvanCxGrid::SaveLayoutGrid() { TUserValues::Write(LayoutKey(), LayoutKey(), Layout()); }

bool TKorvanCxGrid::LoadLayoutGrid()
{
    const QString layout = TUserValues::Read(LayoutKey(), LayoutKey());
    return !layout.isEmpty() && SetLayout(layout);
}

void TKorvanCxGrid::DeleteLayoutGrid() { TUserValues::Delete(LayoutKey(), LayoutKey()); }

void TKorvanCxGrid::SendToExcel()
{
    ::SendToExcel([this](const QString& file) { ExportGrid(View(), file, Form() ? Form()->Caption() : QString()); });
}

int TKorvanCxGrid::PasteFromClipboard()
{
    if (!Editable || PasteKeys.isEmpty())
        return 0;
    auto key = [this](int rec) {
        QStringList texts;
        for (const QString& name : PasteKeys)
            if (const TGridCol* col = View().FindCol(name))
                texts += View().Text(rec, *col).trimmed();
        return UpperCaseForDB(texts.join('\t'));
    };
    QHash<QString, int> records;
    for (int rec = View().Rows().Count() - 1; rec >= 0; rec--)
        records[key(rec)] = rec;
    auto store = [this](int rec, const QString& name, const QVariant& value) {
        TGridCol* col = View().FindCol(name);
        bool allowed = col && col->Editable;
        if (allowed)
            OnEditing(this, rec, col, allowed);
        if (allowed)
            View().SetValue(rec, *col, col->Numeric() ? QVariant(ValueTexts.ParseNumber(value.toString()).value_or(0)) : value);
        return allowed;
    };
    int found = 0;
    View().BeginUpdate();
    for (const QString& line : TClipboard::AsText().split('\n', Qt::SkipEmptyParts)) {
        QStringList fields = line.split('\t');
        if (fields.size() < PasteKeys.size())
            continue;
        for (QString& field : fields)
            field = field.trimmed();
        const int rec = records.value(UpperCaseForDB(fields.first(PasteKeys.size()).join('\t')), -1);
        if (rec < 0)
            continue;
        found += store(rec, PasteSelectionColumn, true) || PasteSelectionColumn.isEmpty();
        for (int i = 0; i < PasteValues.size() && PasteKeys.size() + i < fields.size(); i++)
            store(rec, PasteValues[i], fields[PasteKeys.size() + i]);
    }
    View().EndUpdate();
    return found;
}
