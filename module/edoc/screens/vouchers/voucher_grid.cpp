// The lines of the voucher in cells: what each column shows, offers and takes.
#include "module/banking/rules/vouchers/voucher_texts.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/edoc/engine/booking/voucher_checks.h"
#include "module/edoc/screens/vouchers/voucher_codes.h"
#include "module/edoc/screens/vouchers/voucher_form.h"
#include "platform/ui/layout/layout.h"

using Form = TFrmEFaturaDekont;

// ---- What the columns offer

namespace {
struct TLineChoice {
    QString stored, shown;
};

// Built anew at each call, since the bank entry depends on the company. The order counts: GetCell
// fills the list from one call and SetCell turns the chosen position into a code with another, so
// both must give the same list. Stock stands at position 3 with the bank entry and at 2 without
// it.
std::vector<TLineChoice> ChoicesOf(int col)
{
    switch (col) {
    case Form::cTur: {
        std::vector<TLineChoice> kinds{{"C", Msg(11, 111, "Customer")}, {"M", Msg(11, 123, "Ledger")}};
        if (NeededSession().Company().BankaEntegre == 'E')
            kinds.push_back({"B", Msg(11, 5669, "Bank")});
        kinds.push_back({"S", Msg(11, 109, "Stock")});
        return kinds;
    }
    case Form::cBA: return {{"B", Msg(11, 621, "Debit")}, {"A", Msg(11, 1234, "Credit")}};
    case Form::cDovizTL: return {{"D", Msg(11, 814, "Foreign")}, {"T", Msg(11, 4561, "TL")}};
    case Form::cBForm:
        return {{"H", Msg(-6770, "Not in the B form")}, {"E", Msg(-6771, "In the B form")},
            {"K", Msg(-6772, "In the B form, as an e-document")}};
    case Form::cExportTipi: {
        std::vector<TLineChoice> types;
        // Expense types count from 1, so the 0 of a line without one matches nothing and
        // ShownChoice leaves its cell empty.
        for (int type = 1; type <= ExportExpenseCount; type++)
            types.push_back({QString::number(type), ExportExpenseName(type)});
        return types;
    }
    default: return {};
    }
}

QString ShownChoice(int col, const QString& stored)
{
    for (const TLineChoice& choice : ChoicesOf(col))
        if (choice.stored == stored)
            return choice.shown;
    return {};
}

// Columns with a table of their own are settled first; the rest falls through to the kind of the
// line, so the same account column searches MUPLAN on a ledger line and STSABIT on a stock line.
TPickerDef LookupOf(int col, const TDekotraItem& line)
{
    static const TPickerDef customers{"CASABIT", {{"CARI_KOD", "#943"}, {"CARI_ISIM", "#1122"}}},
        accounts{"MUPLAN", {{"HESAP_KODU", "#1341"}, {"HS_ADI", "#1342"}}, "", "AGM='M'"},
        banks{"BNKHESSABITOTR",
            {{"KORHESKODU", "#1341"}, {"KORBANKAISMI", "Banka"}, {"KORSUBEISMI", "#3173"}, {"BANKAHESNO", "Hesap No"},
                {"DURUMACIK", "Durum"}},
            "", "HESAPTIPI In (0, 7)"},
        stocks{"STSABIT", {{"STOK_KODU", "#1341"}, {"STOK_ADI", "#1342"}}},
        currencies{"KUR", {{"SIRA", "#1590"}, {"ISIM", "#1132"}, {"BIRIM", "Birim"}}},
        projects{"PROJE", {{"PROJE_KODU", "#1588"}, {"PROJE_ACIKLAMA", "#731"}}, "", "TUR='M'"},
        salespeople{"CARIPLASIYER", {{"PLASIYER_KODU", "#2949"}, {"PLASIYER_ACIKLAMA", "#731"}}},
        exportReferences{"DEKOTRAEKR", {{"EXPORTREFNO", "#4323"}}},
        references{"MUHAREF", {{"GRUP_KOD", "#1344"}, {"GRUP_ISIM", "#731"}}};
    switch (col) {
    case Form::cDovizTipi: return currencies;
    case Form::cProje: return projects;
    case Form::cPlasiyer: return salespeople;
    case Form::cExportRef: return exportReferences;
    case Form::cReferans: return references;
    case Form::cBFormCari: return customers;
    default: break;
    }
    switch (KindOf(line)) {
    case TVoucherLineKind::Ledger: return accounts;
    case TVoucherLineKind::Bank: return banks;
    case TVoucherLineKind::Stock: return stocks;
    case TVoucherLineKind::Customer: break;
    }
    return customers;
}

// FindEditor, GetCell and SetCell all branch on this kind, so the control that is shown is also
// the one that is filled and read back.
enum class TCellKind : uint8_t { Text, Code, Number, Choice };
TCellKind KindOfCell(int col)
{
    switch (col) {
    case Form::cHesapKodu:
    case Form::cDovizTipi:
    case Form::cProje:
    case Form::cPlasiyer:
    case Form::cExportRef:
    case Form::cReferans:
    case Form::cBFormCari: return TCellKind::Code;
    case Form::cDovizTutari:
    case Form::cTutar:
    case Form::cValorGun:
    case Form::cMiktar: return TCellKind::Number;
    case Form::cFisNo:
    case Form::cHesapAdi:
    case Form::cAciklama: return TCellKind::Text;
    default: return TCellKind::Choice;
    }
}

TNDSType NumberKindOf(int col)
{
    return col == Form::cMiktar ? ndstMiktar : col == Form::cDovizTutari ? ndstDovTutar : ndstTutar;
}

// Takes the stored codes of choices as well as typed text. The numeric fields go through toInt,
// which gives 0 for an empty text, and ShowLine shows that 0 as an empty cell again. SetCell sends
// cHesapKodu and cTur to StoreAccount and StoreKind instead, because changing them affects other
// fields.
void StoreText(TFaturaDekoTraItem& line, int col, const QString& text)
{
    switch (col) {
    case Form::cFisNo: line.FISNO = text; break;
    case Form::cHesapAdi: line.HesapAdi = text; break;
    case Form::cBA: line.B_A = text; break;
    case Form::cDovizTL: line.DOVTL = text; break;
    case Form::cDovizTipi: line.DOVTIP = text.toInt(); break;
    case Form::cAciklama: line.ACIKLAMA1 = text; break;
    case Form::cProje: line.PROJE_KODU = text; break;
    case Form::cPlasiyer: line.PLASIYER = text; break;
    case Form::cExportRef: line.EXPORTREFNO = text; break;
    case Form::cExportTipi: line.EXEXPENSETYPE = text.toInt(); break;
    case Form::cReferans: line.REFERANS = text; break;
    case Form::cBForm: line.YEDEK1 = text; break;
    case Form::cBFormCari: line.BFORMCARI_KODU = text; break;
    default: break;
    }
}

// The code goes in first, as the name and the need for a reference are then asked for the line
// with its new account. An unknown code leaves the name empty. A reference that the account does
// not require is dropped, because MayEdit would keep the user from the cell that holds it.
void StoreAccount(TFaturaDekoTraItem& line, const QString& code)
{
    line.KOD = code;
    line.HesapAdi = LineAccountName(line).value_or(QString());
    if (!TurIcinReferansZorunlu(line))
        line.REFERANS.clear();
}

void StoreKind(TFaturaDekoTraItem& line, const QString& kind)
{
    // Choosing the same kind again must not cost the user the code and name already entered.
    if (kind == line.C_M)
        return;
    line.C_M = kind;
    line.KOD.clear();  // a code of the other kind
    line.HesapAdi.clear();
}

void StoreNumber(TFaturaDekoTraItem& line, int col, double value)
{
    switch (col) {
    case Form::cValorGun: line.VALORGUN = int(value); break;
    case Form::cMiktar: line.MIKTAR = value; break;
    case Form::cTutar: line.TUTAR = value; break;
    default: line.DOVTUT = value;
    }
}

// The line comes by value so that an account code can be tried on the copy while the real line
// stays as it is. An empty code passes for currency, salesperson, reference and B form customer;
// for account and project the lookup itself decides. Export references reach the default and are
// taken as typed.
bool Fits(int col, TDekotraItem line, const QString& code)
{
    switch (col) {
    case Form::cHesapKodu: line.KOD = code; return LineAccountName(line).has_value();
    case Form::cDovizTipi: return code.isEmpty() || IsVoucherCode(TVoucherCode::Currency, code);
    case Form::cProje: return IsVoucherCode(TVoucherCode::Project, code);
    case Form::cPlasiyer: return code.isEmpty() || IsVoucherCode(TVoucherCode::Salesperson, code);
    case Form::cReferans: return code.isEmpty() || IsVoucherCode(TVoucherCode::Reference, code);
    case Form::cBFormCari: return code.isEmpty() || IsVoucherCode(TVoucherCode::Customer, code);
    default: return true;
    }
}

bool IsReported(const TDekotraItem& line)  // to the authority, under a customer's name
{
    return line.YEDEK1 == "E" || line.YEDEK1 == "K" || line.INDKDV == "E";
}
}

// ---- The grid

void Form::SetUpGrid()
{
    const TBasisClass& session = NeededSession();
    // The entries stand in the order of TColumn, which starts at 1 because column 0 holds the row
    // number. A column that is not in use is hidden, not left out, so the numbers of those after
    // it still hold.
    const struct {
        QString title;
        int width;
        bool visible = true;
    } columns[] = {{Msg(1758, "Slip no"), 160}, {Msg(5050, "Kind of account"), 90}, {Msg(1341, "Account code"), 110},
        {Msg(1342, "Account name"), 170}, {Msg(11, 345, "D/C"), 65}, {Msg(11, 1689, "Currency"), 75},
        {Msg(1132, "Currency"), 80}, {Msg(1133, "Currency amount"), 95}, {Msg(961, "Amount"), 95},
        {Msg(11, 254, "Value days"), 75}, {Msg(501, "Quantity"), 65}, {Msg(731, "Description"), 190},
        {Msg(1588, "Project code"), 100, session.State().ProjeUygulamasiVar == 'E'},
        {Msg(2949, "Salesperson"), 100, session.Company().PlasiyerVar == 'E'}, {Msg(4323, "Export reference"), 110},
        {Msg(4324, "Export expense"), 130}, {Msg(1344, "Reference code"), 110, session.Company().MuhRef},
        {Msg(11, 1616, "B form"), 150}, {Msg(11, 1673, "B form customer"), 130}, {"İnd. KDV", 80}};
    TKorCompGrid& grid = *ncgDekont;
    for (const auto& column : columns)
        grid.AddColumn(column.title, column.width).SetColVisible(column.visible);
    // StrColumns counts from 0 and TColumn from 1: cDovizTutari is 8 and its entry here is 7.
    for (const int col : {cDovizTutari, cTutar, cValorGun, cMiktar})
        grid.StrColumns(col - 1).Alignment = taRightJustify;
    grid.SetColWidths(0, 30);
    grid.OnFindControl = Method(this, &Form::FindEditor);
    grid.OnCheckDataValue = Method(this, &Form::MayEdit);
    grid.OnGetDataValue = Method(this, &Form::GetCell);
    grid.OnSetDataValue = Method(this, &Form::SetCell);
    grid.OnCellLook = Method(this, &Form::CellLook);
    for (TWinControl* editor : std::initializer_list<TWinControl*>{edMetin, edTutar, cbListe, pnlKod})
        editor->SetVisible(false);
    // pnlKod is not in this list because the form gives it pnlKodExit, which checks the code
    // before the cell is closed.
    for (TWinControl* editor : std::initializer_list<TWinControl*>{edMetin, edTutar, cbListe})
        editor->OnExit = Method(this, &Form::EditorExit);
    edTutar->TypeOfField = taDouble;
    cbListe->SetStyle(csDropDownList);
    rhbKod->LUCustomEdit = edKod.get();
}

void Form::ShowLines()
{
    ncgDekont->SetDataRowCount(int(lines.size()));
    for (int row = 1; row <= int(lines.size()); row++)
        ShowLine(row);
    ToplamlariGoster();
}

void Form::ShowLine(int row)
{
    const TFaturaDekoTraItem& line = LineAt(row);
    // A foreign amount of 0 leaves its cell empty, while an amount or quantity of 0 is written
    // out.
    const auto number = [&](double value, TNDSType kind) {
        return value == 0 && kind == ndstDovTutar ? QString() : FormatNDSValue(value, decimals[kind]);
    };
    // The first text belongs to column 0 and the others follow TColumn one by one; leaving one out
    // would shift the cells after it.
    ncgDekont->SetRows(row,
        {QString::number(row), line.FISNO, ShownChoice(cTur, line.C_M), line.KOD, line.HesapAdi,
            ShownChoice(cBA, line.B_A), ShownChoice(cDovizTL, line.DOVTL),
            line.DOVTIP ? QString::number(line.DOVTIP) : QString(), number(line.DOVTUT, ndstDovTutar),
            number(line.TUTAR, ndstTutar), QString::number(line.VALORGUN), number(line.MIKTAR, ndstMiktar),
            line.ACIKLAMA1, line.PROJE_KODU, line.PLASIYER, line.EXPORTREFNO,
            ShownChoice(cExportTipi, QString::number(line.EXEXPENSETYPE)), line.REFERANS,
            ShownChoice(cBForm, line.YEDEK1), line.BFORMCARI_KODU, line.INDKDV});
}

// Only a voucher whose sides agree as they are shown can be saved.
void Form::ToplamlariGoster()
{
    long double debit = 0, credit = 0, foreignDebit = 0, foreignCredit = 0;
    for (const TFaturaDekoTraItem& line : lines) {
        (line.IsDebit() ? debit : credit) += line.TUTAR;
        (line.IsDebit() ? foreignDebit : foreignCredit) += line.DOVTUT;
    }
    const auto amount = [&](long double value) { return FormatNDSValue(double(value), decimals[ndstTutar]); };
    const QString texts[] = {Msg(11, 346, "Lines"), QString::number(lines.size()), Msg(11, 343, "Debit"), amount(debit),
        Msg(11, 1428, "Credit"), amount(credit), Msg(11, 342, "Balance"), amount(debit - credit),
        Msg(11, 1506, "Foreign debit"), amount(foreignDebit), Msg(11, 1507, "Foreign credit"), amount(foreignCredit),
        Msg(11, 1508, "Foreign balance"), amount(foreignDebit - foreignCredit)};
    // Labels and values alternate, so the odd panels hold the values and get the wider margin, 40
    // against 14.
    for (int panel = 0; const QString& text : texts) {
        sbToplam->SetPanel(panel, text);
        sbToplam->Panels(panel).SetWidth(TextWidth(text) + (panel % 2 ? 40 : 14));
        panel++;
    }
    // The formatted texts are compared, so a difference below the shown decimals does not block:
    // at two decimals 100.004 and 100.001 agree. The foreign totals have no say. Without lines
    // both sides are 0 and would agree, hence the first test.
    btnKaydet->SetEnabled(!lines.empty() && amount(debit) == amount(credit));
}

void Form::CellLook(int col, int row, TCellLook& look)
{
    // Row 0 is the header, for which LineAt would throw, so the bounds are tested before the line
    // is read.
    if (col == cIndKdv && row > 0 && row <= int(lines.size()))
        look.tick = LineAt(row).INDKDV == "E" ? tkOn : tkOff;
}

void Form::ncgDekontDblClick(TComponent*)
{
    const int col = ncgDekont->Col();
    TFaturaDekoTraItem& line = LineAt(ncgDekont->Row());
    if (col == cIndKdv)
        line.INDKDV = line.INDKDV == "E" ? "H" : "E";
    else if (col != cBForm)
        return;
    // When the tick has just gone off and YEDEK1 is "H", IsReported turns false and MayEdit locks
    // the customer cell, so a code left there would be out of the user's reach.
    if (line.YEDEK1 == "H" && (col == cBForm || line.INDKDV == "H"))
        line.BFORMCARI_KODU.clear();
    ShowLine(ncgDekont->Row());
}

// ---- A cell that is typed into

void Form::FindEditor(TComponent*, int col, TWinControl*& editor)
{
    // The tick column is toggled by double click and gets no editor. KindOfCell would count it as
    // Choice, for which ChoicesOf has no entries.
    if (col == cIndKdv)
        return;
    switch (KindOfCell(col)) {
    case TCellKind::Text: editor = edMetin; break;
    case TCellKind::Code: editor = pnlKod; break;
    case TCellKind::Number: editor = edTutar; break;
    case TCellKind::Choice: editor = cbListe; break;
    }
}

void Form::MayEdit(TComponent*, int col, int row, bool& allowed)
{
    const TFaturaDekoTraItem& line = LineAt(row);
    // The kind has to come first, since it decides in which table the code is looked up. Columns
    // without a branch here keep the value that the grid passed in.
    if (col == cHesapKodu)
        allowed = !line.C_M.isEmpty();
    else if (col == cReferans)
        allowed = TurIcinReferansZorunlu(line);
    else if (col == cBFormCari)
        allowed = IsReported(line);
}

void Form::GetCell(TComponent*, int col, int row, const QString& text)
{
    switch (KindOfCell(col)) {
    case TCellKind::Text:
        edMetin->MaxLength = col == cFisNo ? 16 : 50;
        edMetin->SetText(text);
        break;
    case TCellKind::Code:
        rhbKod->Lookup(LookupOf(col, LineAt(row)));
        rhbKod->LUFormCaption = ncgDekont->Cells(col, 0);
        if (col == cReferans)
            rhbKod->LURestriction = {"SUBE_KODU In (-1, $1)", {QString::number(NeededSession().Branch())}};
        edKod->SetText(text);
        break;
    case TCellKind::Number:
        edTutar->Decimal = col == cValorGun ? 0 : decimals[NumberKindOf(col)];
        edTutar->SetText(text);
        break;
    case TCellKind::Choice:
        cbListe->Items.Clear();
        for (const TLineChoice& choice : ChoicesOf(col))
            cbListe->Items.Add(choice.shown);
        // An empty cell starts at the first entry. A text that is not in the list gives a negative
        // position, which SetCell takes as nothing chosen and leaves the line alone.
        cbListe->SetItemIndex(text.isEmpty() ? 0 : cbListe->Items.IndexOf(text));
    }
}

// An unknown code stays in its field, where Esc gives it up.
void Form::pnlKodExit(TComponent*)
{
    // Trimmed here as in SetCell, so the code that is checked is the code that is stored.
    if (!Fits(ncgDekont->Col(), LineAt(ncgDekont->Row()), edKod->Text().trimmed()))
        edKod->SetFocus();
    else
        ncgDekont->ClearActiveControl();
}

void Form::SetCell(TComponent*, int col, int row, QString& text)
{
    TFaturaDekoTraItem& line = LineAt(row);
    switch (KindOfCell(col)) {
    case TCellKind::Text: StoreText(line, col, edMetin->Text()); break;
    case TCellKind::Code:
        col == cHesapKodu ? StoreAccount(line, edKod->Text().trimmed()) : StoreText(line, col, edKod->Text().trimmed());
        break;
    case TCellKind::Number:
        // Rounded before it is stored, so that the totals add the figures the cells show: 12.346
        // typed at two decimals is kept as 12.35.
        StoreNumber(line, col, RoundToDecimals(edTutar->AsFloat(), decimals[NumberKindOf(col)]));
        break;
    case TCellKind::Choice:
        if (cbListe->ItemIndex() < 0)
            break;
        const QString chosen = ChoicesOf(col).at(size_t(cbListe->ItemIndex())).stored;
        col == cTur ? StoreKind(line, chosen) : StoreText(line, col, chosen);
    }
    // The whole row is shown again because one cell can change others: a new account code brings
    // its name and may clear the reference, and a new kind clears code and name.
    ShowLine(row);
    ToplamlariGoster();
    // The value was read from the editor, so text serves as output only. It gets the cell as
    // ShowLine wrote it, such as the formatted number in place of the typed one.
    text = ncgDekont->Cells(col, row);
}
