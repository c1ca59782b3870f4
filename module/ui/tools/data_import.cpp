/*
 * Fills a form or a list from the rows of a workbook or text file. Read loads the sheets, and
 * Match pairs columns with fields and builds the list of rows; a change of sheet or of the title
 * setting runs Match again. The import then either drives each row through the form's own insert,
 * fill and post, or hands all open rows to the list at once. Each row keeps its result, so
 * pressing the button again takes up only those not yet done. The rows refer to the chosen sheet
 * by index, so the two must change together.
 */
#include "module/ui/tools/data_import.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/text/text.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "module/ui/framework/data_module.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/grids/cx_grid.h"
#include "platform/base/errors.h"
#include "platform/system/workbook_reader.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/controls/list.h"
#include "platform/ui/screen.h"

struct TAktarilanAlan {  // a field of the form and the column that fills it
    QString Alan, Sutun;
    // The control's name, or in a list import the key under which the list expects the cell.
    QString control;
};
// Satir is the line number shown to the user, counted from 1, and row the index into the sheet
// from 0. Once done is set, later runs skip the line.
struct TAktarilanSatir {
    int Satir = 0;
    QString Icerik, Durum;
    size_t row = 0;
    bool done = false;
};
GRID_FIELDS(TAktarilanAlan, GRID_FIELD(Alan, .msg = -9524, .width = 240),
    GRID_FIELD(Sutun, .msg = -9570, .width = 300, .editable = true))
GRID_FIELDS(TAktarilanSatir, GRID_FIELD(Satir, .msg = -9571, .width = 60),
    GRID_FIELD(Icerik, .msg = -9511, .width = 340), GRID_FIELD(Durum, .msg = -9572, .width = 340))

// As the user would type it.
static QString Typed(const QVariant& cell)
{
    // A thousands separator is left out, so the number reaches the field as plain typed digits.
    if (cell.typeId() == QMetaType::Double)
        return FormatAmount(cell.toDouble(), {.thousands = false});
    if (cell.typeId() == QMetaType::Bool)
        return cell.toBool() ? "E" : "H";
    return cell.typeId() == QMetaType::QDateTime ? DateText(cell.toDateTime()) : cell.toString().trimmed();
}

// Removes the shortcut mark and the colon, so that a label "&Name:" matches a column titled
// "Name".
static QString Plain(QString caption) { return caption.remove('&').remove(':').trimmed(); }

namespace {
// The window works in two modes, chosen by whether a list was given. The target form and the list
// are only referred to, so both must outlive the window.
class TVeriAktarimFrm : public TKorForm {
public:
    TVeriAktarimFrm(TBasisKorForm& filled, const QString& file, const TImportList* ownList = nullptr)
        : TKorForm(nullptr, "VeriAktarimFrm", {.tag = -6148, .width = 760, .height = 600, .border = bsDialog}),
          target(filled), list(ownList)
    {
        Position = poMainFormCenter;
        // Without a list this loops over an empty container of the same type, and the controls
        // below supply the fields instead.
        for (const auto& [name, title] : list ? list->Fields : decltype(list->Fields)())
            alanlar.push_back(std::make_unique<TAktarilanAlan>(TAktarilanAlan{.Alan = title, .control = name}));
        // Offers only what the user could fill in himself: fields with a label that are visible,
        // enabled and not read-only.
        for (TWinControl* control : list ? std::vector<TWinControl*>() : target.TabOrderList())
            if (const auto* label = dynamic_cast<TLabel*>(
                    control->Owner()->FindComponent(LabelNameOf(control->Name())));
                label && control->IsField() && control->Visible() && control->Enabled()
                && !(dynamic_cast<TTextControl*>(control) && static_cast<TTextControl*>(control)->ReadOnly()))
                alanlar.push_back(std::make_unique<TAktarilanAlan>(
                    TAktarilanAlan{.Alan = Plain(label->Caption()), .control = control->Name()}));
        for (TKorvanCxGrid* grid : {grdAlan.get(), grdSatir.get()})
            grid->SaveLayoutEnable = false;
        grdAlan->BindToList(alanlar);
        grdAlan->View().FindCol("Sutun")->Kind = gcDropDown;
        grdAlan->SetHeight(190);
        grdSatir->BindToList(satirlar);
        grdSatir->View().FindCol("Icerik")->Width = 300;
        grdAlan->View().FindCol("Sutun")->Width = 460;
        cbSayfa->SetStyle(csDropDownList);
        cbBaslik->SetChecked(true);
        btnAktar->SetEnabled(false);
        btnKapat->Cancel = true;
        btnKapat->ModalResult = mrCancel;
        // Comes last, because Match writes to the grids and buttons set up above.
        if (!file.isEmpty())
            Read(file);
    }
    bool NeedsFormNavigator() const override { return false; }
private:
    void btnDosyaClick(TComponent*)
    {
        TOpenDialog dialog(nullptr);
        dialog.Filter = "Excel, CSV|*.xlsx;*.csv;*.txt";
        if (dialog.Execute())
            Read(dialog.FileName);
    }
    void Read(const QString& file)
    {
        // If reading raises, the earlier sheets, their name and the row list are still untouched.
        sheets = ReadWorkbook(file);
        edtDosya->SetText(file);
        cbSayfa->Items.Clear();
        for (const TReadSheet& sheet : sheets)
            cbSayfa->Items.Add(sheet.name);
        cbSayfa->SetItemIndex(0);
        Match(nullptr);
    }
    const std::vector<QVariantList>& Rows() const { return sheets.at(size_t(cbSayfa->ItemIndex())).rows; }

    // A column belongs to the field whose label it bears; without titles columns are A, B, C.
    void Match(TComponent*)
    {
        // With no sheet selected, Rows() would raise for the index.
        if (cbSayfa->ItemIndex() < 0)
            return;
        columns.clear();
        satirlar.clear();
        const bool titles = cbBaslik->Checked();
        qsizetype width = 0;
        // Rows may differ in length, so the widest one sets the number of columns.
        for (const QVariantList& row : Rows())
            width = std::max(width, row.size());
        for (qsizetype i = 0; i < width; i++) {
            const QString title = titles && !Rows().empty() ? Plain(Rows()[0].value(i).toString()) : QString();
            // Names must be unique, since a field finds its column by name. An empty or repeated
            // title falls back to letters: index 2 gives "C", index 26 gives "AA" and index 27
            // "AB".
            columns += title.isEmpty() || columns.contains(title)
                ? QString("%1%2")
                      .arg(i < 26 ? QString() : QString(QChar('A' + int(i / 26) - 1)))
                      .arg(QChar('A' + int(i % 26)))
                : title;
        }
        // The empty choice lets the user leave a field without a column.
        grdAlan->View().FindCol("Sutun")->Choices = QStringList{QString()} + columns;
        for (const auto& field : alanlar) {
            // The label or the control's name may match, and the first column that fits wins.
            const auto fits = std::ranges::find_if(columns, [&](const QString& column) {
                return SameCode(column, field->Alan) || SameCode(column, field->control);
            });
            field->Sutun = fits == columns.end() ? QString() : *fits;
        }
        for (size_t row = titles; row < Rows().size(); row++) {
            QStringList texts;
            for (const QVariant& cell : Rows()[row])
                texts += Typed(cell);
            if (!texts.join(QString()).isEmpty())
                satirlar.push_back(std::make_unique<TAktarilanSatir>(
                    TAktarilanSatir{.Satir = int(row) + 1, .Icerik = texts.join(" | "), .row = row}));
        }
        grdAlan->ApplyChanges();
        grdSatir->ApplyChanges();
        btnAktar->SetEnabled(!satirlar.empty());
    }

    // Each action goes to the dataset first and is then announced to the form.
    void Navigate(TNavAction action)
    {
        target.GetMainForm()->NavigateDataset(action);
        target.KorDSMes(action);
    }
    void Import(TAktarilanSatir& line)
    {
        std::vector<TControlValue> values;
        // A field without a column, or with an empty cell, is left out entirely, so whatever the
        // form puts there on insert stays.
        for (const auto& field : alanlar)
            if (const qsizetype column = columns.indexOf(field->Sutun); column >= 0)
                if (const QString text = Typed(Rows()[line.row].value(column)); !text.isEmpty())
                    values.push_back({field->control, text});
        try {
            Navigate(naInsert);
            SetControlValues(target, values);
            Navigate(naPost);
            // Reached only if insert, fill and post have all gone through without an exception.
            line.done = true;
            line.Durum = GetModuleMessageText(-9573);
        } catch (const EAbort&) {  // the form has refused and said why
            line.Durum = GetModuleMessageText(-9574);
        } catch (const std::runtime_error& error) {
            line.Durum = QString::fromUtf8(error.what());
        }
        // Drops the half-filled record, so that the next row starts with a fresh insert.
        if (!line.done)
            Navigate(naCancel);
    }
    void ImportIntoList()
    {
        std::vector<TAktarilanSatir*> open;
        std::vector<TImportList::TCells> rows;
        for (const auto& line : satirlar) {
            if (line->done)
                continue;
            open.push_back(line.get());
            TImportList::TCells& cells = rows.emplace_back();
            // Here every field gets an entry, unlike in Import: without a column the index is -1,
            // the cell reads as an invalid value and the text is empty.
            for (const auto& field : alanlar)
                cells[field->control] = Typed(Rows()[line->row].value(columns.indexOf(field->Sutun)));
        }
        // The answer must hold one entry for each row passed, in the same order; an empty one
        // means accepted. A shorter answer would break the access by index below.
        const QStringList refusals = list->Apply(rows);
        for (qsizetype i = 0; TAktarilanSatir * line : open) {
            const QString& refusal = refusals.at(i++);
            line->done = refusal.isEmpty();
            line->Durum = line->done ? GetModuleMessageText(-9573) : refusal;
        }
    }
    void btnAktarClick(TComponent*)
    {
        // At least one field must have a column, or each row would be imported without any values.
        if (std::ranges::none_of(alanlar, [&](const auto& field) { return columns.contains(field->Sutun); }))
            RaiseWarning(GetModuleMessageText(-9575));
        const TBusyCursor busy;
        // In a list import this does all the work, and the loop below only counts the results.
        if (list)
            ImportIntoList();
        TWaitDialog wait(GetModuleMessageText(-6148));
        // Tells the form that values come from an import, from before the first row until after
        // the last.
        target.SetImportDataFlag(true);
        int done = 0;
        for (const auto& line : satirlar) {
            // Import turns a refusal or a runtime error into the line's text, so one bad row does
            // not stop those after it.
            if (!line->done && !list)
                target.Event([&] { Import(*line); });
            // Lines finished in earlier runs count too. With 10 rows, 8 done at first and 1 more
            // on the second press, the label reports 9 of 10 and the button stays enabled.
            done += line->done;
            if (line->Satir % 50 == 0)
                wait.SetWaitMessage(QString("%1 / %2").arg(line->Satir).arg(satirlar.size()));
        }
        target.SetImportDataFlag(false);
        grdSatir->ApplyChanges();
        btnAktar->SetEnabled(done < int(satirlar.size()));
        lblSonuc->SetCaption(GetModuleMessageText(-9576).arg(done).arg(satirlar.size()));
    }

    Ctl<TEdit> edtDosya{this, "edtDosya", {.label = -9577, .chars = 50}};
    Ctl<TComboBox> cbSayfa{this, "cbSayfa", {.label = -9578, .chars = 24, .change = ON(Match)}};
    Ctl<TCheckBox> cbBaslik{this, "cbBaslik", {.msg = -9579, .click = ON(Match)}};
    Ctl<TKorvanCxGrid> grdAlan{this, "grdAlan"};
    Ctl<TKorvanCxGrid> grdSatir{this, "grdSatir"};
    Ctl<TLabel> lblSonuc{this, "lblSonuc"};
    Ctl<TKorBitButton> btnDosya{this, "btnDosya", {.msg = -9580, .click = ON(btnDosyaClick)}};
    Ctl<TKorBitButton> btnAktar{this, "btnAktar", {.msg = -9581, .click = ON(btnAktarClick)}};
    Ctl<TKorBitButton> btnKapat{this, "btnKapat", {.msg = -9540}};
    TBasisKorForm& target;
    const TImportList* const list;  // null: the rows go through the fields of the form
    std::vector<TReadSheet> sheets;
    QStringList columns;
    // Held by pointer, so a line keeps its address while the vector grows.
    std::vector<std::unique_ptr<TAktarilanAlan>> alanlar;
    std::vector<std::unique_ptr<TAktarilanSatir>> satirlar;
};
}

void ShowDataImport(TBasisKorForm& form, const QString& file)
{
    const TBasGFrmDM* module = form.GetMainForm();
    // The rows go through the module's insert and post, so it must serve this form and have at
    // least one of the two buttons enabled.
    if (!module || !(module->ServesForm(form) && (module->ButtonEnabled(nkInsert) || module->ButtonEnabled(nkPost)))) {
        ShowMessageDialog(GetModuleMessageText(-9582), mkNotice);
        return;
    }
    auto* window = TForm::New<TVeriAktarimFrm>(form, file);
    // Frees the window through its own Free, also when ShowModal raises.
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(window, [](TForm* f) { f->Free(); });
    window->ShowModal();
}

// Needs no check of the module's buttons, because the rows go to the list's Apply and not through
// the dataset. The window keeps a pointer to the list, which stays valid because the call returns
// only after the window has closed.
void ShowListImport(TBasisKorForm& form, const TImportList& list, const QString& file)
{
    auto* window = TForm::New<TVeriAktarimFrm>(form, file, &list);
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(window, [](TForm* f) { f->Free(); });
    window->ShowModal();
}
