/*
 * Finds the stored print designs for printing, and reads, saves and deletes them for the editor.
 * For printing, DesignsWhere sorts the best match to the top, and the first row is used unless the
 * user picks another. For the editor, whole records are read, and each is marked as the program's
 * own while its text still matches a stored checksum. SaveDesign and DeleteDesign lock the table
 * inside a transaction before they check anything, so that what they have checked still holds when
 * they write.
 */
#include "suite/designs/design_store.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/core/settings/param_rows.h"
#include "module/core/sql/bound_values.h"
#include "module/core/sql/literals.h"
#include "module/core/sql/one_run.h"
#include "module/ui/controls/table_picker.h"
#include "module/ui/framework/print_preview.h"
#include "platform/base/errors.h"
#include <QCryptographicHash>

using TDesignRows = std::shared_ptr<const CachedRows>;

static TDesignRows DesignsWhere(const QString& condition)
{
    // The order decides which design wins: one of the branch before one for all branches, which is
    // -1, then one without ORIJINAL before one that has it, then the lowest number.
    return ReadOnce({("Select DIZAYNNO, DZNADI, DZNACIK, METIN From TBLDIZAYNSABIT Where " + condition
        + " Order By SUBE_KODU Desc, Case When ORIJINAL Is Null Then 0 Else 1 End, DIZAYNNO")
                         .toStdString()});
}

static QString OfModule(int module)
{
    return Sql("DIZAYNTIPI = %1 And SUBE_KODU In (%2, -1)", module, NeededSession().Branch());
}
// Bank transfers and e-producer receipts have one type: the designs of the receipts are those that give values.
static TDesignRows PaperDesigns(int module, bool givingValues = false)
{
    constexpr int shared = 21;
    // For other modules the condition is empty and givingValues makes no difference. The option
    // (?n) lets ^ match at the start of each line, so a value statement is found anywhere in the
    // text.
    const char* const own = module != shared ? ""
        : givingValues                       ? " And METIN ~ '(?n)^value '"
                                             : " And METIN !~ '(?n)^value '";
    // Only designs meant for printing and not written in HTML, which SaveDesign stores with GRSDZN
    // = 'H'.
    return DesignsWhere(OfModule(module) + " And GRSDZN = 'E' And BASIM = 'E'" + own);
}

// Raises when there is no row; the text asked for appears only in that message.
static TStoredDesign FirstDesign(const TDesignRows& rows, const QString& asked)
{
    if (!rows->Found())
        RaiseWarning(Msg(26024, "The print design was not found:") + ' ' + asked);
    return {rows->Integer("DIZAYNNO"), rows->Text("DZNADI"), rows->Text("METIN")};
}

TStoredDesign DesignByNumber(int number)
{
    // Neither the branch nor the marks for printing are asked for: a number names one design
    // whatever its use.
    return FirstDesign(DesignsWhere(Sql("DIZAYNNO = %1", number)), QString::number(number));
}

TStoredDesign DesignByName(int module, const QString& name)
{
    return FirstDesign(DesignsWhere(OfModule(module) + Sql(" And DZNADI = %1", name)), name);
}

std::optional<TStoredDesign> UsualDesign(int module)
{
    const TDesignRows rows = PaperDesigns(module, true);
    // No design is an ordinary answer here, so it is tested before FirstDesign could raise.
    return rows->Found() ? std::optional(FirstDesign(rows, {})) : std::nullopt;
}

std::optional<TStoredDesign> ChooseDesign(int module)
{
    const TDesignRows rows = PaperDesigns(module);
    // With one design, or where no window can be shown, the first is taken without a question.
    // With none, FirstDesign raises.
    if (rows->RowCount() < 2 || !CanShowPrintPreview())
        return FirstDesign(rows, Msg(1851, "Design type") + ' ' + QString::number(module));
    TPickerRequest request{.columns = {{"DIZAYNNO", "#26002"}, {"DZNADI", "#1852"}, {"DZNACIK", "#-201"}},
        .caption = Msg(26001, "Design picker")};
    for (int i = 0; i < rows->RowCount(); i++)
        request.rows.push_back({rows->Text("DIZAYNNO", i), rows->Text("DZNADI", i), rows->Text("DZNACIK", i)});
    const auto picked = ShowTablePicker(request);
    // Closing the picker gives none, which callers take as giving up.
    return picked ? std::optional(DesignByNumber(picked->Key().toInt())) : std::nullopt;
}

// --- for those who write designs

static std::vector<TDesignRecord> DesignRecordsWhere(const QString& condition)
{
    const CachedRows rows(Database().run(
        ("Select * From TBLDIZAYNSABIT Where " + condition + " Order By DZNADI, SUBE_KODU").toStdString()));
    std::vector<TDesignRecord> designs;
    for (int i = 0; i < rows.RowCount(); i++) {
        const QString text = rows.Text("METIN", i), shipped = rows.Text("ORIJINAL", i);
        // ORIJINAL holds the MD5 of a text in lower-case hex. While the text still gives that sum
        // the design counts as the program's; once the text differs, or with ORIJINAL empty, it is
        // the user's.
        const QByteArray sum = QCryptographicHash::hash(text.toUtf8(), QCryptographicHash::Md5).toHex();
        designs.push_back({rows.Integer("DIZAYNNO", i), rows.Integer("DIZAYNTIPI", i), rows.Integer("SUBE_KODU", i),
            rows.Text("DZNADI", i), rows.Text("DZNACIK", i), text, rows.IsOn("BASIM", i), rows.IsOn("EPOSTA", i),
            !shipped.isEmpty() && shipped == QLatin1String(sum)});
    }
    return designs;
}

std::vector<TDesignRecord> DesignsOf(int module) { return DesignRecordsWhere(Sql("DIZAYNTIPI = %1", module)); }

// Keeps other writers out until the transaction ends, while plain reads go on. It has to be called
// within a transaction, or the lock would be gone at once.
static void HoldDesigns() { Database().run("lock table TBLDIZAYNSABIT in exclusive mode"); }

static TDesignRecord StoredRecord(int number)
{
    const std::vector<TDesignRecord> found = DesignRecordsWhere(Sql("DIZAYNNO = %1", number));
    return found.empty() ? TDesignRecord() : found.front();
}

// Cards and contacts name it by its name.
static void NeedUnnamed(const TDesignRecord& design)
{
    // Customer cards hold the name, risk groups the number, and mail contacts the name inside a
    // longer text, where it is looked for with its tags and escaped as in markup. One hit is
    // enough to refuse.
    const CachedRows users(Database().run(
        Sql("Select CARI_KOD KOD From TBLCASABITEK Where %1 In (EFAT_DZNADI, EARS_DZNADI, EIRS_DZNADI, EMUST_DZNADI,"
            " EARS_INT_DZNADI) Union All Select GRUP_KODU From TBLRISKLIMALZEMEGRUBU Where DIZAYNKODU = %2"
            " Union All Select CARI_KOD From TBLCARIEMAIL Where Strpos(DIZAYNBILGILERI, %3) > 0 Limit 1",
            design.Name, design.Number, "<DZNKOD>" + design.Name.toHtmlEscaped() + "</DZNKOD>")
            .toStdString()));
    if (users.Found())
        RaiseWarning(Msg(26089, "A record names this design:") + ' ' + users.Text("KOD"));
}

int SaveDesign(const TDesignRecord& design, const TDesignRecord& read)
{
    if (design.Text.size() > kLongestDesign)
        RaiseWarning(Msg(26085, "A design has at most %1 letters.").arg(kLongestDesign));
    db::Transaction saving(Database());
    HoldDesigns();
    // Compares the whole stored record with what the editor had read. A design deleted meanwhile
    // gives an empty record and is refused as well.
    if (design.Number && StoredRecord(design.Number) != read)
        RaiseWarning(Msg(26086, "Somebody else has changed this design meanwhile."));
    // A name may occur once for each kind and branch. The design's own number is left out, so that
    // it does not collide with itself.
    const std::vector<TDesignRecord> same = DesignRecordsWhere(
        Sql("DIZAYNTIPI = %1 And DZNADI = %2 And SUBE_KODU = %3 And DIZAYNNO <> %4", design.Module, design.Name,
            design.Branch, design.Number));
    if (!same.empty())
        RaiseWarning(Msg(26087, "There is a design with this name already:") + ' ' + design.Name);
    // The old name is looked up, since records that hold it would no longer find the design after
    // the change.
    if (design.Number && design.Name != read.Name)
        NeedUnnamed(read);
    const auto flag = [](bool on) { return on ? "E" : "H"; };
    // For a design of the program only the two marks are written, whatever else the record holds.
    // Its text stays, and so does its match with the checksum.
    if (read.OfProgram && design.Number) {
        Database().run(Sql("Update TBLDIZAYNSABIT Set BASIM = %1, EPOSTA = %2 Where DIZAYNNO = %3",
            QString(flag(design.ForPrint)), QString(flag(design.ForMail)), design.Number)
                           .toStdString());
        saving.commit();
        return design.Number;
    }
    // In the order of $1 to $8 in both statements below. The eighth is the number for an update
    // but the module for an insert, so a stored design never changes its kind.
    const std::vector<db::Cell> values{WholeCell(design.Branch), TextCell(design.Name), TextCell(design.Description),
        design.Text.startsWith('<') ? "H" : "E", flag(design.ForPrint), flag(design.ForMail), TextCell(design.Text),
        WholeCell(design.Number ? design.Number : design.Module)};
    int number = design.Number;
    if (number)
        Database().run("Update TBLDIZAYNSABIT Set SUBE_KODU = $1, DZNADI = $2, DZNACIK = $3, GRSDZN = $4, BASIM = $5,"
                       " EPOSTA = $6, METIN = $7 Where DIZAYNNO = $8",
            values);
    else
        number = CachedRows(Database().run("Insert Into TBLDIZAYNSABIT (SUBE_KODU, DZNADI, DZNACIK, GRSDZN, BASIM,"
                                           " EPOSTA, METIN, DIZAYNTIPI) Values ($1, $2, $3, $4, $5, $6, $7, $8)"
                                           " Returning DIZAYNNO",
                                values))
                     .Integer("DIZAYNNO");
    saving.commit();
    return number;
}

void DeleteDesign(const TDesignRecord& design)
{
    db::Transaction deleting(Database());
    HoldDesigns();
    // The mark is taken from the row as it is stored now, under the lock, not from the record
    // passed in.
    if (StoredRecord(design.Number).OfProgram)
        RaiseWarning(Msg(26088, "This design belongs to the program."));
    NeedUnnamed(design);
    Database().run(Sql("Delete From TBLDIZAYNSABIT Where DIZAYNNO = %1", design.Number).toStdString());
    deleting.commit();
}
