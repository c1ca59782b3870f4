/*
 * Fills two panels of user-defined fields, one for the header and one for the line, and turns what
 * they hold back into the JSON text of the record. Draw comes first: it binds each panel to a
 * query without rows and makes it visible only if it has fields. Showing opens a scratch row in
 * that query and sets its columns from the JSON. Taking checks the required fields, brings what
 * was typed into the row and writes the row over the JSON. While a panel is hidden, taking leaves
 * the record as it is.
 */
#include "module/invoice/form/extras/own_fields.h"
#include "module/core/format/dates.h"
#include "module/core/sql/dialect.h"
#include "module/invoice/form/lines/line_editor.h"
#include "module/invoice/lines/line_query.h"
#include <QJsonDocument>

// Both casts are unchecked: this holds for bars to which DrawPanel has given their panel with
// SetOwnedPanel.
static TPnlCRMKulAlan& PanelOf(TComponent* bar)
{
    return *static_cast<TPnlCRMKulAlan*>(static_cast<TCRMSeperator*>(bar)->OwnedPanel());
}

static void ShowOwnValues(TPnlCRMKulAlan& panel, TXQuery& row, const QString& json)
{
    if (!panel.UserDefinedFieldCount())
        return;
    // The row shown before was never meant to be stored: it is dropped, and a new one takes the
    // next values.
    row.Cancel();
    row.Insert();
    // Defaults are for a record that holds no text at all. Once there is text, a field missing
    // from it is shown empty, not with its default.
    if (json.isEmpty())
        return panel.SetUserFieldDefaultValues();
    const QJsonObject values = QJsonDocument::fromJson(json.toUtf8()).object();
    for (const TKulAlanNesne& own : panel.UserDefinedObj.Fields) {
        TField& field = row.FieldByName(own.AlanAdi);
        const QJsonValue value = values[own.AlanAdi];
        // The first ten characters are the date: "2024-03-05T00:00:00" gives "2024-03-05". A null
        // gives empty text.
        if (IsDateFieldType(field.DataType()))
            SetFieldFromText(field, value.toString().left(10));
        else
            field.Set(value.toVariant());
    }
}

// Over what the record held: columns that the panel does not show keep their values.
static QString WithOwnValues(const QString& json, TPnlCRMKulAlan& panel, TXQuery& row)
{
    // The loop reads the row and not the controls, so what is still being typed has to get there
    // first.
    panel.StoreTypedValues();
    QJsonObject values = QJsonDocument::fromJson(json.toUtf8()).object();
    for (const TKulAlanNesne& own : panel.UserDefinedObj.Fields) {
        const TField& field = row.FieldByName(own.AlanAdi);
        // A zero date is written as null, which ShowOwnValues reads back as empty text. Numbers
        // stay numbers; the rest becomes text.
        if (IsDateFieldType(field.DataType()))
            values[own.AlanAdi] =
                IsZeroDate(field.AsDateTime()) ? QJsonValue() : field.AsDateTime().date().toString(Qt::ISODate);
        else
            values[own.AlanAdi] = IsNumericFieldType(field.DataType()) ? QJsonValue(field.AsFloat()) : field.AsString();
    }
    return QString::fromUtf8(QJsonDocument(values).toJson(QJsonDocument::Compact));
}

TOwnFields::TOwnFields(TGnlFatFrm& entry) : TFormPart(entry)
{
    pnlUstKulTanimSaha->SetVisible(false);
    pnlKalemlerKulTanimSaha->SetVisible(false);
}

void TOwnFields::Draw()
{
    // Without a table for the lines, the header gets no panel either.
    if (!KalemSahaEkTablosu(AltFat))
        return;
    DrawPanel(*sepUstKulTanimSaha, *kulTanimSahaUst, *xqUstKullaniciSahaTanim,
        IsOrder(AltFat) ? "TBLSIPAMASSAHAEK" : "TBLFATUIRSSAHAEK");
    DrawPanel(
        *sepKalemlerKulTanimSaha, *kulTanimSahaKalemler, *xqKalemlerKullaniciSahaTanim, KalemSahaEkTablosu(AltFat));
    ShowHeader();
    ShowLine(nullptr);
}

void TOwnFields::DrawPanel(TCRMSeperator& bar, TPnlCRMKulAlan& panel, TXQuery& values, const QString& table)
{
    // Slips share their letter with transfers.
    panel.Tables = {.TableName = table, .FieldSuffix = QChar(AltFatKod[AltFat]) + QString(IsSlip(AltFat) ? "X" : "")};
    if (!HasOwnFields(panel.Tables))
        return;
    values.TableName = table;
    values.RightChecking = false;
    // The condition is never true: the query brings no row, but it does bring the columns, whose
    // names and types are needed to show and to take values.
    values.RecSQL("SELECT * FROM " + table + " WHERE 1=2");
    panel.DataSource = new TDataSource(this);
    panel.DataSource->SetDataSet(&values);
    panel.DrawUserDefinedFields();
    bar.OnPanelCollapse = bar.OnPanelExpand = Method(this, &TOwnFields::PanelFolded);
    bar.SetOnEnlarge(Method(this, &TOwnFields::EnlargeClick));
    // PanelFolded below gets the panel from the bar, so it can be called only after this.
    bar.SetOwnedPanel(&panel);
    // The visibility is also the flag by which the take and enter methods know whether there are
    // fields.
    bar.Parent()->SetVisible(panel.UserDefinedFieldCount());
    PanelFolded(&bar);
}

void TOwnFields::PanelFolded(TComponent* sender)
{
    constexpr int BarHeight = 24;
    auto& bar = *static_cast<TCRMSeperator*>(sender);
    const bool underDeliveryBlock = &bar == sepUstKulTanimSaha && GnlPrm->FARKLI_TESLIM_YERI == 'E';
    const int most = underDeliveryBlock ? 110 : 160;  // more fields scroll, or stand in the enlarged window
    // With a content of 200, an open panel gets 24 + 160 = 184, or 24 + 110 = 134 under the
    // delivery block. A folded one keeps the 24 of its bar.
    bar.Parent()->SetHeight(BarHeight + (bar.IsPnlExpand() ? std::min(PanelOf(sender).ContentHeight(), most) : 0));
}

void TOwnFields::EnlargeClick(TComponent* bar) { PanelOf(bar).ShowEnlarged(static_cast<TControl*>(bar)->Caption()); }

bool TOwnFields::RequiredFieldsFilled(TCRMSeperator& bar, TPnlCRMKulAlan& panel)
{
    TWinControl* empty = panel.ControlFieldsMustBeEntered();
    if (!empty)
        return true;
    // A folded panel has no room for its fields: it opens before the focus goes to the empty one.
    bar.SetIsPnlExpand(true);
    HataForm->Ekle(true, 0, 0, THataTip::htIkaz,
        Msg(22, 1682, "Required fields of your own") + ' '
            + panel.UserDefinedObj.FindKulAlanByCtrlName(empty->Name())->Baslik);
    empty->SetFocus();
    return false;
}

// ---- Header

void TOwnFields::ShowHeader()
{
    ShowOwnValues(*kulTanimSahaUst, *xqUstKullaniciSahaTanim, GnlFat->Ust.KulTanimSahaJson);
    kulTanimSahaUst->SetIzleme(!form.FEnable);
}

bool TOwnFields::TakeHeader()
{
    if (!pnlUstKulTanimSaha->Visible())
        return true;
    if (!RequiredFieldsFilled(*sepUstKulTanimSaha, *kulTanimSahaUst))
        return false;
    QString& json = GnlFat->Ust.KulTanimSahaJson;
    json = WithOwnValues(json, *kulTanimSahaUst, *xqUstKullaniciSahaTanim);
    return true;
}

bool TOwnFields::EnterHeader() { return pnlUstKulTanimSaha->Visible() && kulTanimSahaUst->FocusFirstField(); }

// ---- Line

void TOwnFields::ShowLine(const TGnlKalem* line)
{
    ShowOwnValues(*kulTanimSahaKalemler, *xqKalemlerKullaniciSahaTanim, line ? line->KulTanimSahaJson : QString());
    kulTanimSahaKalemler->SetIzleme(form.Kod->ReadOnly());
}

void TOwnFields::TakeLine(TGnlKalem& line)
{
    if (!pnlKalemlerKulTanimSaha->Visible() || !form.ParcelLineModeMatches())
        return;
    // Checked before anything is written: when this aborts, the line still has its earlier values.
    if (!RequiredFieldsFilled(*sepKalemlerKulTanimSaha, *kulTanimSahaKalemler))
        Abort();
    line.KulTanimSahaJson = WithOwnValues(line.KulTanimSahaJson, *kulTanimSahaKalemler, *xqKalemlerKullaniciSahaTanim);
}

bool TOwnFields::EnterLine()
{
    if (!ByUser || !pnlKalemlerKulTanimSaha->Visible())
        return false;
    // Opened first, so that the field that gets the focus can be seen.
    sepKalemlerKulTanimSaha->SetIsPnlExpand(true);
    return kulTanimSahaKalemler->FocusFirstField();
}

QString TOwnFields::TypedLine()
{
    // Starts from empty JSON, so it holds the columns of the panel and nothing else, and asks for
    // no required field: a comparison must not stop the user.
    return pnlKalemlerKulTanimSaha->Visible()
        ? WithOwnValues({}, *kulTanimSahaKalemler, *xqKalemlerKullaniciSahaTanim)
        : QString();
}
