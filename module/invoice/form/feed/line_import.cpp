// Lines out of a workbook. They are typed into the editor by the feed, so they get the prices, conditions and checks of
// typed lines; an empty cell takes what the editor proposes.
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/invoice/document/kind_rules.h"
#include "module/invoice/form/extras/own_fields.h"
#include "module/invoice/form/feed/line_feed.h"
#include "module/invoice/form/windows/error_list_form.h"
#include "module/ui/import/data_import.h"
#include <QJsonArray>
#include <QScopedValueRollback>

namespace {
// A row of the sheet, read by column name. Both getters go through QVariant, so an invalid cell
// reads as an empty text or as 0, and a text that is no number reads as 0 too. Code that must tell
// an empty cell from a typed 0 has to ask ImportCell for isValid(), as the date checks do.
struct TKalemExcelData : TFormExcelData {
    QString Text(const char* field) const { return ImportCell(*this, field).toString(); }
    double Number(const char* field) const { return ImportCell(*this, field).toDouble(); }
};

// How LineOf turns a cell into the value that the feed types into the control.
enum TTypedAs : uint8_t {
    AsItIs,
    UnlessZero,  // 0 means none, and the field may be closed then
    AsPlace,     // in a list; the sheet counts from 1
    AsItem,      // of a list, by its text
    AsTick,
    // LineOf skips these. The stock and the quantity travel as members of TFedLine, the notes and
    // the reason code go in through PutUntyped.
    NotTyped
};

// One column that the sheet may have, and the control of the editor that it belongs to. The table
// below is the one list of them: RowClass offers its columns in this order, RefusalOfTicks and
// LineOf go by the same entries.
struct TLineColumn {
    const char* field;
    TImportKind kind;
    const char* control;  // the column is offered where this one is shown
    TTypedAs typed = AsItIs;
    int title = 0;             // 0: that of the control
    // A column typed AsTick needs both letters, since TickIn and TitleOf read places 0 and 1; the
    // empty default has no place 1.
    const char* letters = "";  // of a tick: the one for no, then the one for yes; H and E always count
};

// clang-format off
constexpr TLineColumn LineColumns[] = {
    {"FStokKodu", ikText, "Kod", NotTyped}, {"FYapkod", ikText, "dbyapkod"}, {"FKosulKodu", ikText, "Stra_Kosul"},
    {"FSubeKodu", ikInteger, "SubeKodu"}, {"FTeslimTarih", ikDate, "SipTesTar"},
    {"FSatirAcik1", ikText, "Acik1", NotTyped}, {"FSatirAcik2", ikText, "Acik2", NotTyped},
    {"FSatirAcik3", ikText, "Acik3", NotTyped}, {"FSatirAcik4", ikText, "Acik4", NotTyped},
    {"FSatirAcik5", ikText, "Acik5", NotTyped}, {"FSatirAcik6", ikText, "Acik6", NotTyped},
    {"FSatirAcik7", ikText, "Acik7", NotTyped}, {"FSatirAcik8", ikText, "Acik8", NotTyped},
    {"FSatirAcik9", ikText, "Acik9", NotTyped}, {"FSatirAcik10", ikText, "Acik10", NotTyped},
    {"FDepoKodu", ikInteger, "DepoKod"}, {"FEkalan1", ikText, "EkAlan1"}, {"FMiktar", ikFloat, "Miktar", NotTyped},
    {"FCevrim", ikInteger, "FarkliBirim", AsPlace, 522}, {"FMalfaz", ikFloat, "Malfazlasi", UnlessZero},
    {"FIrsaliyeNo", ikText, "IrsaliyeNo"}, {"FIrsSiraNo", ikInteger, "IrsKont", AsItem, 5491},
    {"FSiparisNo", ikText, "SiparisNo"}, {"FSipSiraNo", ikInteger, "SipKont", AsItem, 5490},
    {"FDovtip", ikInteger, "DovTip"}, {"fDovFiyat", ikFloat, "DovFiyat", UnlessZero}, {"fTalepNo", ikText, "TalepNo"},
    {"FFiyat", ikFloat, "Fiyat"}, {"FIadeMlyt", ikFloat, "IadeMlyt", AsItIs, 1620},
    {"fIskontoTip1", ikFloat, "Iskonto1tip", UnlessZero}, {"fIskontoTip2", ikFloat, "Iskonto2tip", UnlessZero},
    {"fIskontoTip3", ikFloat, "Iskonto3tip", UnlessZero}, {"fIskontoTip4", ikFloat, "Iskonto4Tip", UnlessZero},
    {"fIskontoTip5", ikFloat, "Iskonto5Tip", UnlessZero}, {"fIskontoTip6", ikFloat, "Iskonto6tip", UnlessZero},
    {"fIskontoValue1", ikFloat, "Iskonto1"}, {"fIskontoValue2", ikFloat, "Iskonto2"},
    {"fIskontoValue3", ikFloat, "iskonto3"}, {"fIskontoValue4", ikFloat, "Iskonto4"},
    {"fIskontoValue5", ikFloat, "iskonto5"}, {"fIskontoValue6", ikFloat, "iskonto6"},
    {"FRefKod", ikText, "MuhRefKod"}, {"FKdv", ikFloat, "SatKDV"}, {"FVadeTarih", ikDate, "vadetar"},
    {"FProjeKodu", ikText, "Proje"}, {"FEkalan2", ikText, "EkAlan2"}, {"FMuhasebeKodu", ikText, "MuhasebeKodu"},
    {"FIskYuzdeTutar", ikText, "Tutarmi", AsTick, 5383, "HE"}, {"FPlasiyerKodu", ikText, "stra_PlasKod"},
    {"FKalemTeslimCari", ikText, "STRATESCARI"}, {"FKesinPlan", ikText, "Kesin_Plan", AsTick, 0, "KP"},
    {"FMiktar2", ikFloat, "Miktar2", UnlessZero}, {"FFiiliTarihi", ikDate, "FiiliTar"},
    {"FFiyatTipi", ikInteger, "FiyatTipi", AsPlace}, {"FFiyatBirimi", ikInteger, "FiyatBirimi", AsPlace},
    {"FGekapAmbTutar", ikFloat, "gekapAmbTutar", UnlessZero}, {"FGekapTutar", ikFloat, "gekapTutar", UnlessZero},
    {"FIsemriNo", ikText, "IsemriNo"}, {"FStopajOran", ikFloat, "stopajOran"}, {"FYuklemeTar", ikDate, "YuklemeTar"},
    {"FSB", ikText, "Stoktan_Ayirma", AsTick, 0, "BS"}, {"FGDKod", ikInteger, "GDKod"},
    {"FEkAlanNeden", ikInteger, "EkAlan1", NotTyped, 5515}, {"FSatSipOlus", ikText, "SatsipOlus", AsTick, 1889, "HE"},
    {"FSaticiKodu", ikText, "saticikodu", AsItIs, 2716}, {"FKDVTutar", ikFloat, "kdvTutar", UnlessZero},
    {"FIadeFatNo", ikText, "IadeFatNo", AsItIs, 5814}, {"FIadeFatTarih", ikDate, "IadeFatTarih", AsItIs, 5815}};
// clang-format on

constexpr QLatin1StringView NoteField("FSatirAcik");  // and its number, 1 to 10

// Null for a name that is not in the table, as that of a user-defined field. The comparison minds
// the case, so "fDovFiyat" and "FDovtip" must be written just as in the table. The pointer is into
// the constant table and stays valid.
const TLineColumn* LineColumnOf(const QString& field)
{
    const auto found = std::ranges::find(
        LineColumns, field, [](const TLineColumn& one) { return QLatin1StringView(one.field); });
    return found == std::end(LineColumns) ? nullptr : found;
}

// Nothing: the text is neither yes nor no.
std::optional<bool> TickIn(const QString& text, const TLineColumn& column)
{
    // With the letters "BS" of FSB, "s" gives true, "b" and an empty text give false, "x" gives
    // nothing. With "KP", P is the yes and K the no. Call it for AsTick columns only.
    const QString letter = text.toUpper();
    if (letter == "E" || letter == QChar(column.letters[1]))
        return true;
    if (letter.isEmpty() || letter == "H" || letter == QChar(column.letters[0]))
        return false;
    return {};
}

// Takes the rows from sheet to document: RowClass says which columns there are, RefusalOf turns
// away what is plainly wrong, Run hands the rest to the feed. It holds nothing but the reference
// to the form, so copies are cheap, and the form must outlive each of them.
class TLineImport {
public:
    explicit TLineImport(TGnlFatFrm& entry) : form(entry) {}
    TImportRowClass RowClass() const;
    QString RefusalOf(const TKalemExcelData& row) const;
    void Run(const TImportRows& rows, const TOnImportProgressDone& done) const;
private:
    bool Shows(const char* control) const;
    // The kinds of document where a price of 0 is refused, unless the parameter SF_FIAT0 allows
    // it.
    bool IsPricedKind() const { return form.AltFat == afSFat || form.GnlFat->IsTalepTeklif(); }
    bool IsOffered(const TLineColumn& line) const;
    bool IsRequired(const QString& field) const;
    QString TitleOf(const TLineColumn& line, const QString& ofControl) const;
    QString RefusalOfTicks(const TKalemExcelData& row) const;
    TFedLine LineOf(const TKalemExcelData& row) const;
    void PutUntyped(const TKalemExcelData& row) const;
    QString WhyRefused() const;
    TGnlFatFrm& form;
};

bool TLineImport::Shows(const char* control) const
{
    // A name without a component, or with one that is no control, counts as not shown:
    // dynamic_cast answers null for both.
    const auto* found = dynamic_cast<const TControl*>(form.FindComponent(control));
    return found && found->Visible();
}

bool TLineImport::IsOffered(const TLineColumn& line) const
{
    const QString name = line.field;
    if (name.startsWith(NoteField))  // their box shows only the first until it is entered
        return Shows("SatAcik") && form.FindComponent(line.control);
    return Shows(line.control) && (name != "FSubeKodu" || (form.Farklisube && form.Farklisube->Checked()));
}

// Says whether the sheet must have the column. FSubeKodu is required whenever it is there at all,
// as IsOffered leaves it out unless Farklisube is ticked.
bool TLineImport::IsRequired(const QString& field) const
{
    if (field == "FFiyat")  // where nobody types prices, the editor's count
        return form.PriceEntryAllowed() && !(form.GnlPrm->SF_FIAT0 == 'E' && IsPricedKind());
    if (field == "FMiktar")
        return form.GnlPrm->MIKKONT == 'E';
    return field == "FStokKodu" || field == "FSubeKodu";
}

QString TLineImport::TitleOf(const TLineColumn& line, const QString& ofControl) const
{
    const QString name = line.field;
    if (name == "FYapkod")
        return "Yap.Kodu";
    if (name.startsWith(NoteField)) {
        // "FSatirAcik10" leaves "10", so the label is "Lb_10"; without a caption there, the number
        // itself is the title.
        const QString number = name.mid(NoteField.size());
        const auto* label = dynamic_cast<const TLabel*>(form.FindComponent("Lb_" + number));
        return label && !label->Caption().isEmpty() ? label->Caption() : number;
    }
    const QString title = line.title ? InvoiceText(line.title) : ofControl;
    if (line.typed != AsTick)
        return title;
    // FSB names its yes first, the others their no first: "KP" gives " (K/P)".
    return title + (name == "FSB" ? " (S/B)" : QString(" (%1/%2)").arg(line.letters[0]).arg(line.letters[1]));
}

TImportRowClass TLineImport::RowClass() const
{
    TImportRowClass rows{"TKalemExcelData", [] { return std::make_unique<TKalemExcelData>(); }, {}};
    for (const TLineColumn& line : LineColumns) {
        const QString name = line.field;
        if (!IsOffered(line))
            continue;
        TKorFieldProperties column{.Optional = !IsRequired(name), .RefControlName = line.control};
        // Has to come before TitleOf, which takes the title that the column holds by now as that
        // of the control.
        form.BindControlByName(name, column);
        column.Title = TitleOf(line, column.Title);
        rows.Fields.push_back({.Name = name, .Kind = line.kind, .Properties = column});
    }
    return rows;
}

// --- what can be told before the editor sees a row

QString TLineImport::RefusalOf(const TKalemExcelData& row) const
{
    const PARAM& rules = *form.GnlPrm;
    constexpr int mostUnits = 5;
    // The foreign price stands in for a missing FFiyat only when both the currency and the amount
    // are above 0.
    const bool foreignPrice = row.Number("FDovtip") > 0 && row.Number("fDovFiyat") > 0;
    if (rules.MIKKONT == 'E' && row.Number("FMiktar") <= 0 && row.Number("FMiktar2") <= 0)  // of a parcel
        return Msg(5307, "The quantity or the unit is not valid.");
    if (IsRequired("FFiyat") && IsPricedKind() && row.Number("FFiyat") <= 0 && !foreignPrice)
        return Msg(5309, "The price must be above 0.");
    // The sheet counts units from 1, so 5 is the last one allowed and becomes place 4 in LineOf; 6
    // is refused here.
    if (row.Number("FCevrim") > mostUnits)
        return Msg(5307, "The quantity or the unit is not valid.");
    if (rules.ServicesHaveAccounts() && IsHizmetKodu(row.Text("FStokKodu")) && row.Text("FMuhasebeKodu").isEmpty())
        return Msg(5384, "A service needs a ledger account.");
    // Both codes are compared as texts, and only when the row names a target; an empty FDepoKodu
    // never equals it.
    if (!row.Text("FGDKod").isEmpty() && form.AltFat == afLokalDepo && row.Text("FGDKod") == row.Text("FDepoKodu"))
        return Msg(1797, "Goods cannot go to the warehouse they come from.");
    if (const QString why = RefusalOfTicks(row); !why.isEmpty())
        return why;
    if (row.Text("FSatSipOlus").toUpper() == "E" && row.Text("FSaticiKodu").isEmpty())
        return Msg(5758, "A supplier order needs a supplier.");
    // The column is optional in the sheet, yet where its box is shown an empty cell is refused
    // here and does not take what the editor proposes.
    if (Shows("vadetar") && !ImportCell(row, "FVadeTarih").isValid())
        return Msg(5890, "The due date is missing.");
    if (!form.Sahalar->pnlKalemlerKulTanimSaha->Visible())
        return {};
    return form.Sahalar->kulTanimSahaKalemler->UserDefinedObj.DataImportValidation(ExJSon(row));
}

QString TLineImport::RefusalOfTicks(const TKalemExcelData& row) const
{
    // Goes through the whole table, not just the columns of the sheet; an empty text counts as no
    // and passes. LineOf relies on this check when it takes the answer of TickIn without asking
    // whether there is one.
    for (const TLineColumn& column : LineColumns) {
        if (column.typed != AsTick || TickIn(row.Text(column.field), column).has_value())
            continue;
        if (qstrcmp(column.field, "FKesinPlan") == 0)
            return Msg(5455, "K (definite) or P (planned) is expected.");
        if (qstrcmp(column.field, "FSB") == 0)
            return Msg(5489, "S (from stock) or B is expected.");
        return Msg(-9502, "This value is not valid: %1").arg(row.Text(column.field));
    }
    return {};
}

// --- into the editor

TFedLine TLineImport::LineOf(const TKalemExcelData& row) const
{
    TFedLine line{.stock = row.Text("FStokKodu"), .quantity = row.Number("FMiktar")};
    // The function keeps references to the row and to this object, so both must live until the
    // feed is done with the line. The feed calls it twice for a line, so PutUntyped must be able
    // to run again with the same result.
    line.overwrite = [this, &row](const TEditedRow&) { PutUntyped(row); };
    for (qsizetype i = 0; i < row.Cells.size(); i++) {
        const QVariant& cell = row.Cells[i];
        // Cells and Columns run in parallel. An empty cell has no column here and is left out,
        // which lets the editor's proposal stand; so is a user-defined field, which PutUntyped
        // writes.
        const TLineColumn* column = cell.isValid() ? LineColumnOf((*row.Columns)[size_t(i)].Name) : nullptr;
        if (!column || column->typed == NotTyped || (column->typed == UnlessZero && cell.toDouble() == 0))
            continue;
        if (qstrcmp(column->field, "FFiyat") == 0 && cell.toDouble() == 0 && row.Number("fDovFiyat") > 0)
            continue;  // the editor makes it from the foreign price and the rate of the day
        // Such a control is made of several parts; the field to type into is its inner dbeYapKod,
        // so that name is given to the feed.
        const auto* variant = dynamic_cast<const TDBEsnekYap*>(form.FindComponent(column->control));
        // A place counts from 0 in the editor: 3 in the sheet becomes 2, and both 1 and 0 become
        // 0. An item is passed as text even if the cell holds a number, because the feed takes a
        // text for the item and a number for its place.
        line.fields.emplace_back(variant ? variant->dbeYapKod->Name() : column->control,
            column->typed == AsPlace      ? QVariant(std::max(cell.toInt() - 1, 0))
                : column->typed == AsItem ? QVariant(cell.toString())
                : column->typed == AsTick ? QVariant(*TickIn(cell.toString(), *column))
                                          : cell);
    }
    const bool ordered = form.AltFat == afSSip || form.AltFat == afASip || form.GnlFat->IsTalepTeklif();
    // Where SIPHERTES asks for a delivery date on each line, a row without one takes the date of
    // the document.
    if (ordered && form.GnlPrm->SIPHERTES == 'E' && Shows("SipTesTar") && !ImportCell(row, "FTeslimTarih").isValid())
        line.fields.emplace_back("SipTesTar", form.GnlFat->Ust.Tarih);
    return line;
}

// What does not lie on the way from the code to the last field, or would be overwritten on it by an order line.
void TLineImport::PutUntyped(const TKalemExcelData& row) const
{
    for (qsizetype i = 0; i < row.Cells.size(); i++) {
        const TImportField& column = (*row.Columns)[size_t(i)];
        // Only user-defined columns, which carry an Extra, and the notes are written here; the
        // rest was typed by the feed.
        if (!row.Cells[i].isValid() || (column.Extra.isEmpty() && !column.Name.startsWith(NoteField)))
            continue;
        const QString text = ImportCellText(row.Cells[i], column);
        const TKulAlanNesne* own = form.Sahalar->kulTanimSahaKalemler->UserDefinedObj.FindKulAlanByCtrlName(
            column.Name);
        // A user-defined field goes straight into its dataset, a note into the control that its
        // column was bound to.
        if (own)
            SetFieldFromText(form.Sahalar->xqKalemlerKullaniciSahaTanim->FieldByName(own->AlanAdi), text);
        else if (column.Properties.Control)
            column.Properties.Control->SetText(text);
    }
    // Only the reason 1 has an effect, and only with a text beside it. FEkalan1 is also typed into
    // its own box by LineOf.
    if (row.Number("FEkAlanNeden") == 1 && !row.Text("FEkalan1").isEmpty()) {  // the text stands for the stock's name
        form.KalemQ->FieldByName("EKALAN_NEDEN").Set("1");
        form.Isim->SetText(row.Text("FEkalan1"));
    }
}

QString TLineImport::WhyRefused() const
{
    QStringList reasons{form.HataForm->HataMesajiGetir()};
    // Taking the messages out empties the list, so the next refused row in Run does not repeat the
    // reasons of this one.
    for (const THataKayit& message : std::exchange(form.errorWindow->Unshown, {}))
        reasons += message.Aciklama;
    const QString why = reasons.join(' ').simplified();
    if (!why.isEmpty())
        return why;
    // A field refused its value; or the status line warns of something else.
    return form.UstSB->SimplePanel() ? form.UstSB->SimpleText() : Msg(30339, "The line was not accepted.");
}

// The rows before a refused one go in, those after it wait. The feed adds all lines or none, so it is asked again.
void TLineImport::Run(const TImportRows& rows, const TOnImportProgressDone& done) const
{
    // Checked again here although the wizard checked the page when it opened: the feed needs the
    // lines page, an open dataset and a stock field that can be typed into.
    if (form.SayfaKontrol->ActivePage() != form.KalemTS || !form.FEnable || !form.KalemQ->Active()
        || form.Kod->ReadOnly())
        RaiseWarning(Msg(30340, "Lines are imported on the lines page of a"));
    if (!form.LeaveLine())
        return;
    // Set for the whole import and put back on every way out, also when an exception leaves this
    // method.
    const QScopedValueRollback importing(form.fFromExcel, true);
    std::vector<TFedLine> lines;
    // The row that each line came from: lines[k] belongs to rows[places[k]]. Rows that failed the
    // check have no line, so the two counts differ.
    std::vector<size_t> places;
    for (size_t i = 0; i < rows.size(); i++)
        if (rows[i]->CanImport()) {
            lines.push_back(LineOf(static_cast<const TKalemExcelData&>(*rows[i])));
            places.push_back(i);
        }
    form.errorWindow->Unshown.clear();  // what was said before is not about these rows
    while (!lines.empty()) {
        QString why;
        try {
            if (form.Feed->Add(lines))
                break;
        } catch (const EKorvanWarning& refusal) {
            why = QString::fromUtf8(refusal.what());
        }
        // Refused() is -1 when the feed blames no line; the first one then takes the reason, and
        // no line is left to try.
        const size_t refused = size_t(std::max(form.Feed->Refused(), 0));
        rows[places[refused]]->SetDurum(dsFail, why.isEmpty() ? WhyRefused() : why);
        done(int(places[refused]));
        lines.resize(refused);
    }
    // What is left in lines was stored by the last Add; after a refusal of the first line it is
    // empty. Since lines is only cut at its end, its indices still match places.
    for (size_t i = 0; i < lines.size(); i++)
        rows[places[i]]->SetDurum(dsImportSuccess);
    // A loop of its own, so that every stored row has its state before the first call of done.
    for (size_t i = 0; i < lines.size(); i++)
        done(int(places[i]));
    PostMessage(form.Handle(), ToEntryForm::RefreshStatus);
}
}

void TGnlFatFrm::DataImportWizardShow(const QString& file)
{
    if (SayfaKontrol->ActivePage() != KalemTS)
        RaiseWarning(Msg(30340, "Lines are imported on the lines page of a"));
    const TLineImport lines(*this);
    // Marks only the refused rows. The cast holds because the factory in RowClass makes each row a
    // TKalemExcelData. Both functions given to the wizard copy the TLineImport, so they do not
    // depend on this method's local variable.
    const auto check = [lines](TBaseExcel& row) {
        if (const QString why = lines.RefusalOf(static_cast<const TKalemExcelData&>(row)); !why.isEmpty())
            row.SetDurum(dsFail, why);
    };
    ShowExcelImport(lines.RowClass(), file, this,
        {.OnExcelValidationRequired = check,
            .OnImportPrgress =
                [lines](const TImportRows& rows, const TOnImportProgressDone& done) { lines.Run(rows, done); }},
        Sahalar->pnlKalemlerKulTanimSaha->Visible() ? Sahalar->kulTanimSahaKalemler->Serialize() : QString());
}
