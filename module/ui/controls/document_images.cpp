/*
 * Lists the files attached to one record, previews the current one and lets the user add,
 * describe, delete and open them. A new code or table type leads to Read, which fills the list
 * without contents and ends in ShowFile; that refreshes the buttons through ShowButtons and
 * fetches a picture's bytes when it is to be shown. Changes are written straight to EVRAK and
 * followed by another Read, so the list mirrors the table. Where an archive is in use the table's
 * own buttons are disabled, and OpenArchive hands the record over by a mark.
 */
#include "module/ui/controls/document_images.h"
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/sql/literals.h"
#include "module/core/text/text.h"
#include "module/data/dataset/base_query.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/services/document_service.h"
#include "platform/base/errors.h"
#include "platform/base/property_table.h"
#include "platform/system/error_log.h"
#include "platform/system/files.h"
#include "platform/system/paths.h"
#include "platform/system/shell.h"
#include "platform/system/suite_libraries.h"
#include "platform/ui/dialogs.h"
#include "platform/ui/dropped_files.h"
#include "platform/ui/form.h"
#include "platform/ui/loss_question.h"
#include "platform/ui/screen.h"
#include <QFileInfo>
#include <QMimeDatabase>

PUBLISH(TKorImage, TPanel, PAIR(TKorImage, TableType), PAIR(TKorImage, Code), PAIR(TKorImage, ReadOnly))

constexpr int MostBytes = 50 << 20;                 // of one file
enum : uint8_t { OwnArchive = 2, WebArchive = 3 };  // where files are kept, if not in the table

static bool IsPicture(const QString& name)
{
    static const QStringList kinds{"jpg", "jpeg", "bmp", "png", "tif", "tiff", "gif"};
    return kinds.contains(QFileInfo(name).suffix().toLower());
}

// The desktop might run a file of another kind, which somebody else has put there.
static bool IsDocument(const QString& name)
{
    static const QStringList kinds{
        "pdf", "txt", "csv", "doc", "docx", "odt", "xls", "xlsx", "ods", "ppt", "pptx", "odp"};
    return IsPicture(name) || kinds.contains(QFileInfo(name).suffix().toLower());
}

TKorImage::TKorImage(TComponent* owner, const char* name) : TPanel(owner, name)
{
    // One entry for each TButtonKind, in the order of the enum. The loop below pairs them by
    // index, so a new kind needs its face at the same place.
    static const struct {
        const char* icon;
        int hint;
    } faces[bkCount] = {{"go-first", 30}, {"go-previous", 31}, {"go-next", 32}, {"go-last", 33}, {"list-add", 9420},
        {"document-edit", 541}, {"edit-delete", 9421}, {"view-list-details", 117}, {"zoom-fit-best", 1483},
        {"document-open", 1277}, {"documentinfo", 189}, {"folder", 6049}};
    SetBevelOuter(bvLowered);
    SetShowHint(true);
    Bilgi->SetVisible(false);
    Resim->SetCenter(true);
    Resim->SetProportional(true);
    for (int kind = 0; kind < bkCount; kind++) {
        auto* button = new TKorSpeedButton(this, ("Dugme" + QByteArray::number(kind)).constData());
        SetupControl(button, Dugmeler, {.click = ON(ButtonClick)}, nullptr);
        button->SetGlyph(QString::fromLatin1(faces[kind].icon));
        button->SetHint(GetModuleMessageText(-faces[kind].hint).remove('&'));
        button->Tag = 0;
        buttons[size_t(kind)] = button;
    }
    // A group of its own makes a speed button stay down, and AllowAllUp lets a second click
    // release it. Each takes its kind as group number, which is not 0 for these two, so they
    // switch independently of each other.
    for (const TButtonKind kind : {bkStretch, bkDetails}) {
        buttons[kind]->GroupIndex = kind;
        buttons[kind]->AllowAllUp = true;
    }
    ShowButtons();
}

bool TKorImage::InArchive() const
{
    return CurrentSession()
        && (CurrentSession()->State().Dokuman == OwnArchive || CurrentSession()->State().Dokuman == WebArchive);
}

void TKorImage::SetTableType(TTableType newType)
{
    if (newType != std::exchange(type, newType))
        Read();
}

void TKorImage::SetCode(const QString& newCode, const QString& otherwise)
{
    if (newCode.trimmed() == code)
        return;
    code = newCode.trimmed();
    // Forgetting the last previewed number lets the first file of the new record raise
    // OnImagePreview again.
    previewed = 0;
    Read(0, otherwise);
}

void TKorImage::SetReadOnly(bool on)
{
    readOnly = on;
    ShowButtons();
}

// --- the list

static const TSpecialParam newestPictureFirst{
    "STOK", "DOSYA_KAYIT_TARIHINE_GORE_GELSIN", 43846, "Of the pictures of a stock the newest is shown."};

void TKorImage::Read(int wanted, const QString& otherwise)
{
    files.clear();
    current = 0;
    if (!code.isEmpty() && !failed && CurrentSession())
        try {
            TXQuery rows;  // without the contents: each is read when it is looked at
            // Rows of the wanted code sort before those of the other one, and the loop stops where
            // the code changes, so the two are not mixed. If A has two files and B three, asking
            // for A or else B lists the two of A; if A has none, the first row is B's, code
            // becomes B and its three are listed. Later additions then go to B as well.
            rows.RecSQL(Sql("SELECT KAYITNO, DOSYAADI, ACIKLAMA, KAYITTAR, BILGIBOYUT, EVRAKTIPI, EVRAKGUID, KOD"
                            " FROM EVRAK WHERE TABLOTIPI = %1 AND KOD IN (%2, %3)%4"
                            " ORDER BY CASE KOD WHEN %2 THEN 0 ELSE 1 END, %5",
                int(type), code, otherwise, SqlPiece{JustImages ? " AND EVRAKTIPI = 0" : ""},
                SqlPiece{newestPictureFirst.IsOn() ? "KAYITTAR DESC" : "KAYITNO"}));
            const auto field = [&](const char* name) -> TField& { return rows.FieldByName(name); };
            if (!rows.IsEmpty())
                code = field("KOD").AsString();
            for (; !rows.Eof() && field("KOD").AsString() == code; rows.Next()) {
                const QString name = field("DOSYAADI").AsString();
                // A null type must not pass for 0, the number of a picture: the rows that
                // OpenArchive inserts do not set EVRAKTIPI. Failing the type, the file name's
                // extension decides.
                files.push_back({field("KAYITNO").AsInteger(), name, field("ACIKLAMA").AsString(),
                    field("KAYITTAR").AsDateTime(), field("BILGIBOYUT").AsInteger(),
                    (!field("EVRAKTIPI").IsNull() && field("EVRAKTIPI").AsInteger() == 0) || IsPicture(name),
                    field("EVRAKGUID").AsString()});
                // A wanted number that is not in the list leaves current at the first file.
                if (files.back().number == wanted)
                    current = files.size() - 1;
            }
        } catch (const std::exception& error) {  // the form goes on without its files
            // Stays set for the life of the control: later calls of Read skip the query and
            // ShowButtons keeps the buttons disabled, so an error is not repeated at each change
            // of record.
            failed = true;
            LogError("attached files", QString::fromUtf8(error.what()));
        }
    ShowFile();
}

void TKorImage::ShowButtons()
{
    const int rights = CurrentSession() ? CheckDateLock({CurrentSession()->Module(), CurrentSession()->Program()}) : 0;
    // Each flag narrows the one before: open needs a code and no earlier failure, own also that
    // the files stand in the table, any also that there is one. With an archive own is false,
    // which leaves the archive button as the one that can be enabled. Without a session rights is
    // 0, and adding, changing and deleting are off.
    const bool open = !code.isEmpty() && !failed, own = open && !InArchive(), any = own && Founded();
    for (const TButtonKind kind : {bkFirst, bkPrior, bkNext, bkLast, bkList, bkStretch, bkOpen, bkDetails})
        buttons[kind]->SetEnabled(any);
    buttons[bkAdd]->SetEnabled(own && !readOnly && rights & prRecord);
    buttons[bkChange]->SetEnabled(any && !readOnly && rights & prChange);
    buttons[bkDelete]->SetEnabled(any && !readOnly && rights & prDelete);
    buttons[bkArchive]->SetVisible(InArchive());
    buttons[bkArchive]->SetEnabled(open);
    if (InArchive() && CurrentSession()->State().Dokuman == WebArchive)
        buttons[bkArchive]->SetHint(Msg(-7316, "Open the document service"));
}

QByteArray TKorImage::Content(const TFile& file) const
{
    const TBusyCursor busy;
    TXQuery query;
    return ReadBlobField(query, "EVRAK", "BILGI", "KAYITNO = " + QString::number(file.number));
}

void TKorImage::ShowFile()
{
    ShowButtons();
    if (!Founded()) {
        Resim->SetPicture({});
        Bilgi->SetCaption(QString());
        SetHint(QString());
        previewed = 0;
        return;
    }
    // A copy, because a handler of OnImagePreview may set another code and so rebuild the list
    // while this entry is still in use.
    const TFile file = files[current];
    const auto line = [](int text, const QString& value) {
        return GetModuleMessageText(-text).remove('&') + ": " + value;
    };
    SetHint(QStringList{line(787, file.name), line(201, file.description), line(1490, DateTimeText(file.recorded)),
        line(1491, FormatNDSValue(file.size, 0) + " B")}
                .join('\n'));
    Bilgi->SetCaption(Hint());
    // Bytes are fetched for a picture that stands in the table; a row with a mark belongs to the
    // archive. For the rest SetPicture gets the name of an icon, found from the extension without
    // opening the file.
    const bool shown = file.picture && !InArchive() && file.guid.isEmpty();
    Resim->SetPicture(shown
            ? Content(file)
            : QMimeDatabase().mimeTypeForFile(file.name, QMimeDatabase::MatchExtension).genericIconName().toLatin1());
    if (shown && Resim->Picture().isEmpty())
        RaiseWarning("Dosya bilgisi okunamadı !...");
    // The number is remembered for files that are not shown, too. Reading the list again with the
    // same file current does not repeat the event, while going to another file and back does.
    if (std::exchange(previewed, file.number) != file.number && shown)
        OnImagePreview(this, file.number, file.name, file.description);
}

// --- buttons

void TKorImage::ButtonClick(TComponent* sender)
{
    // The place of the sender in the array is its kind. A sender that is not among the buttons
    // gives bkCount, which does nothing.
    const auto kind = TButtonKind(std::find(buttons.begin(), buttons.end(), sender) - buttons.begin());
    // size() is unsigned, so an empty list needs its own case, or the subtraction would wrap round
    // to a huge index.
    const size_t last = files.empty() ? 0 : files.size() - 1;
    switch (kind) {
    case bkFirst: current = 0; return ShowFile();
    // Subtracts 1 or, at the first file, 0, so the index stops there instead of wrapping. bkNext
    // stops at last in the same way: with three files, index 2 stays 2.
    case bkPrior: current -= current > 0; return ShowFile();
    case bkNext: current = std::min(current + 1, last); return ShowFile();
    case bkLast: current = last; return ShowFile();
    case bkAdd: {
        TOpenDialog dialog(this);
        dialog.Options = {ofAllowMultiSelect, ofFileMustExist};
        if (dialog.Execute())
            AddFiles(dialog.Files);
        return;
    }
    case bkChange: return Change();
    case bkDelete: return Delete();
    case bkList: return List();
    case bkStretch: return Resim->SetStretch(buttons[bkStretch]->Down());
    case bkOpen: return Open();
    case bkDetails: return Bilgi->SetVisible(buttons[bkDetails]->Down());
    case bkArchive: return OpenArchive();
    case bkCount: return;
    }
}

static QByteArray ReadWhole(const QString& name)
{
    QFile file(name);
    if (!file.open(QIODevice::ReadOnly))
        RaiseWarning('"' + name + "\": " + file.errorString());
    // The size is checked before anything is read into memory. The limit is 50 << 20, or 52428800
    // bytes, and shifting it back gives the 50 for the message.
    if (file.size() > MostBytes)
        RaiseWarning(GetModuleMessageText(-9423)
                         .replace("%1", QFileInfo(name).fileName())
                         .replace("%2", QString::number(MostBytes >> 20)));
    return file.readAll();
}

void TKorImage::AddFiles(const QStringList& names)
{
    // The state of the button stands for all the conditions of ShowButtons: code, archive,
    // read-only and rights. It is asked here because dropped files arrive without a click on it.
    if (!buttons[bkAdd]->Enabled() || names.isEmpty())
        return;
    OnBeforeInsert(this);
    const QVariant description = ShowInputBox(
        {.caption = QFileInfo(names[0]).fileName(), .warning = GetModuleMessageText(-9422), .maxLength = 255});
    if (!description.isValid())
        return;
    int number = 0;
    // One transaction spans all the files, and commit comes after the last. A file that cannot be
    // read or is too large raises its warning before that point.
    db::Transaction all(NeededSession().Connection());
    for (const QString& name : names) {
        const QByteArray content = ReadWhole(name);
        TXQuery row;
        row.TableName = "EVRAK";
        row.MasterFields.SetText("KAYITNO");
        row.GetLastRecordId = true;
        // The condition matches no row; the query just supplies the columns for the insert.
        row.RecSQL("SELECT KAYITNO, TABLOTIPI, KOD, EVRAKTIPI, DOSYAADI, ACIKLAMA, KAYITTAR, KULID, BILGIBOYUT FROM "
                   "EVRAK WHERE 1 = 2");
        row.Insert();
        row.FieldByName("TABLOTIPI").Set(int(type));
        row.FieldByName("KOD").Set(code);
        row.FieldByName("EVRAKTIPI").Set(IsPicture(name) ? 0 : 1);
        // Cuts a long name at the front, so the extension, from which the kind of file is told,
        // survives.
        row.FieldByName("DOSYAADI").Set(QFileInfo(name).fileName().right(255));
        row.FieldByName("ACIKLAMA").Set(description.toString());
        row.FieldByName("KAYITTAR").Set(QDateTime::currentDateTime());
        row.FieldByName("KULID").Set(NeededSession().User());
        row.FieldByName("BILGIBOYUT").Set(int(content.size()));
        row.Post();
        number = row.LastRecordId;
        // The contents need the record number, which is known after Post; hence the row first and
        // the blob second.
        WriteBlobField(row, "EVRAK", "BILGI", "KAYITNO = " + QString::number(number), content);
    }
    all.commit();
    Read(number);
}

// Also where nothing may be added: the form would take the files for something else.
void TKorImage::WndProc(TMessage& message)
{
    TPanel::WndProc(message);
    if (message.Msg != WM_DROPFILES)
        return;
    message.Result = true;
    if (const auto* files = reinterpret_cast<const QStringList*>(message.LParam))
        AddFiles(*files);
}

void TKorImage::Change()  // its description
{
    OnBeforeModify(this);
    const TFile file = files[current];
    const QVariant text = ShowInputBox(
        {.caption = file.name, .warning = GetModuleMessageText(-9422), .initial = file.description, .maxLength = 255});
    if (!text.isValid())
        return;
    TXQuery query;
    query.Execute("UPDATE EVRAK SET ACIKLAMA = " + QuotedSQLStr(text.toString())
        + " WHERE KAYITNO = " + QString::number(file.number));
    // Passing the number keeps the same file in view after the list is rebuilt.
    Read(file.number);
}

void TKorImage::Delete()
{
    OnBeforeDelete(this);
    if (!Founded() || ShowMessageDialog(files[current].name + '\n' + GetModuleMessageText(-1398), mkYesNoLoss) != mrYes)
        return;
    TXQuery query;
    query.Execute("DELETE FROM EVRAK WHERE KAYITNO = " + QString::number(files[current].number));
    // The old list is still in memory and supplies the neighbour to show next. Of files 10, 11 and
    // 12, deleting 11 leads to 12 and deleting 12 leads back to 10. For a single file its own
    // number is passed, which is no longer found, and the list ends up empty.
    Read(files[current + 1 < files.size() ? current + 1 : 0].number);
}

void TKorImage::List()
{
    TPickerRequest request{.columns = {{"DOSYAADI", "#-787"}, {"ACIKLAMA", "#-201"}, {"KAYITTAR", "#-1490"}},
        .returnColumns = {"KAYITNO"},
        .caption = "#-117"};
    // The fourth value has no visible column; it answers to KAYITNO in returnColumns and
    // identifies the chosen file even where names repeat.
    for (const TFile& file : files)
        request.rows.push_back(
            {file.name, file.description, DateTimeText(file.recorded), QString::number(file.number)});
    if (const auto chosen = ShowTablePicker(request))
        Read((*chosen)["KAYITNO"].toInt());
}

void TKorImage::Open()
{
    const TFile file = files[current];
    const QString copy = NewTempFile(QFileInfo(file.name).fileName());
    WriteWholeFile(copy, Content(file));
    if (!Host) {
        ShowMessageDialog(GetModuleMessageText(-1482), mkNotice);
        return;
    }
    // Known pictures and documents are opened; a file of another kind is handed over as a
    // download. The event follows the delivery, so it does not run when there is no host.
    Host->Deliver(copy, IsDocument(file.name) ? "open" : "download");
    OnOpenContent(this, file.number, file.name, file.description);
}

QString TKorImage::MarkInArchive() const
{
    // The mark of the file in view goes first; otherwise the first marked file in the list speaks
    // for the record.
    if (Founded() && !files[current].guid.isEmpty())
        return files[current].guid;
    const auto marked = std::ranges::find_if(files, [](const TFile& file) { return !file.guid.isEmpty(); });
    return marked == files.end() ? QString() : marked->guid;
}

// The archive knows a record by the mark of one of its files; one that has none gets an empty row for it.
void TKorImage::OpenArchive()
{
    const bool web = NeededSession().State().Dokuman == WebArchive;
    const auto open = GetModuleDLLProc<bool(TBasisClass&, int type, const QString& code, const QString& mark)>(
        "Belgemo", "OpenBelgemo");
    // The library function is needed for the archive of the installation, not for the web service,
    // so its absence matters in the first case alone.
    if (!web && !open) {
        ShowMessageDialog(GetModuleMessageText(-9424), mkNotice);
        return;
    }
    const QString known = MarkInArchive(), mark = known.isEmpty() ? NewGuidText() : known;
    // Made before the row is inserted, so an error while building the link leaves no mark behind
    // in the table.
    const QString link = web ? DocumentServiceLink(type, mark) : QString();
    if (known.isEmpty()) {
        TXQuery query;
        query.Execute("INSERT INTO EVRAK (TABLOTIPI, KOD, KULID, BILGIBOYUT, EVRAKGUID) VALUES ("
            + QString::number(type) + ", " + QuotedSQLStr(code) + ", " + QString::number(NeededSession().User())
            + ", 0, " + QuotedSQLStr(mark) + ")");
    }
    web ? OpenWithShell(link) : void(open(NeededSession(), type, code, mark));
    Read();
}

// --- in full size

void TKorImage::ResimDblClick(TComponent*)
{
    // A value in small means that the picture fills its parent now. Going back is tested first and
    // does not ask for the kind of file, so it also works after moving on to a file that is no
    // picture.
    if (small) {
        SetAlign(small->first);
        SetBounds(small->second);
        small.reset();
    } else if (Founded() && files[current].picture) {
        small = {Align(), Bounds()};
        SetAlign(alClient);
        BringToFront();
    }
}
