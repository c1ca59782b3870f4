/*
 * Holds what report windows have in common: a book of cells, links on those cells, and rights that
 * open or lock it. The constructor ties the book's events to the form, so clicks, hints, moved
 * cells and exports all come back here. Links are kept as makers under a key of sheet, row and
 * column, and are built only when needed. SetBitti moves the form from running to finished: it
 * sets the locks again and, the first time a complete report ends, lets Finish do the closing
 * work. MarkIncomplete takes the same path but bars Finish.
 */
#include "module/ui/reports/result/base_report_form.h"
#include "module/core/diagnostics/operation_log.h"
#include "module/core/format/calendar.h"
#include "module/core/messages/catalogue.h"
#include "module/core/rights/program_rights.h"
#include "module/core/session/session.h"
#include "module/core/settings/declared_params.h"
#include "module/core/settings/switches.h"
#include "module/ui/framework/small_windows.h"
#include "module/ui/reports/book/book_view.h"
#include "module/ui/reports/book/formulas.h"
#include "module/ui/reports/result/user_columns.h"
#include "platform/ui/screen.h"

// The book is created on Panel1 in the initialiser list, so Panel1 must exist by then.
TBasisRaporForm::TBasisRaporForm(TComponent* owner, const char* name)
    : TBasisKorForm(owner, name, {.width = 1300, .height = 640}),
      RaporBook(CreateRaporBook(*Panel1, UseFormulaOneReport()))
{
    SetCaption("Rapor");
    Position = poScreenCenter;
    pnlAlt->SetHeight(24);
    frmOlcek->SetWidth(200);
    frmOlcek->Step = 1;
    frmOlcek->SetVisible(false);
    RaporStatus->SetSimplePanel(true);
    tbRapor->SetImages(ilRapor);
    tbRapor->SetShowHint(true);

    IRaporBook& book = *RaporBook;
    book.OnRaporBookDblClick = [this](int row, int col) { RunLink(row, col); };
    // Only looks up the key. The link itself is made and checked in LinkAt, so a cell can count as
    // a link here and still lead nowhere.
    book.OnCellIsLink = [this](int row, int col) { return links.contains(LinkKey(RaporBook->Sheet(), row, col)); };
    book.OnCellHint = [this](int row, int col) {
        std::optional<TKorFormLink> link = LinkAt(row, col);
        if (link)
            link->InitRaporHint(true);
        return link ? link->RaporHint : QString();
    };
    // A positive count stands for inserted rows or columns, a negative one for removed ones. With
    // at 5 and count 2, row 7 becomes 9 and row 4 stays. With count -2, row 7 becomes 5, while
    // rows 5 and 6 land below 5 and lose their links. The sum in the condition is also what moves
    // the place, so it must remain the last test.
    book.OnCellsMoved = [this](TBookAxis axis, int at, int count) {
        MoveLinks([&](int sheet, int& row, int& col) {
            int& place = axis == baRows ? row : col;
            return sheet != RaporBook->Sheet() || place < at || (place += count) >= at;
        });
    };
    book.OnGetNavigatorColumnsInfo = [this](bool detailed) { return DescribeColumns(detailed); };
    book.OnColumnNumberFormat = [this](int col) { return GetNumberFormat({}, ndstNone, col); };
    book.OnExcelExportRightCheck = [this] {
        // A report without a program number has no right to check and may be exported. An
        // unattended run is refused without a message that nobody would close.
        const bool allowed = KorPrgNo <= 0 || HasExcelExportRight({KorMdlNo, KorPrgNo});
        if (!allowed && !Unattended)
            ShowMessageDialog(GetModuleMessageText(-7032), mkNotice);
        return allowed;
    };
}

TBasisRaporForm::~TBasisRaporForm() = default;

void TBasisRaporForm::FormCreate(TComponent* sender)
{
    TBasisKorForm::FormCreate(sender);
    // The menus come first, because SetBitti ends in ShowCommands.
    BuildMenus();
    SetBitti(false);
}

void TBasisRaporForm::DoShow()
{
    TBasisKorForm::DoShow();
    KilitKontrol();
    FocusLater(RaporBook->Control());
    OnKorScrSys_RaporAcilis(this);
}

void TBasisRaporForm::DoClose(TCloseAction& action)
{
    Kapaniyor = true;
    // Set before the base method, which receives the action by reference and may still change it.
    action = caFree;
    TBasisKorForm::DoClose(action);
}

// On a web style desktop only yiYaz prints; elsewhere everything but yiYazMa does. So yiDownload
// counts as printing on an ordinary desktop but not on a web style one.
bool TBasisRaporForm::Yazici() const { return IsWebStyleDesktop() ? YaziciIslemi == yiYaz : YaziciIslemi != yiYazMa; }
bool TBasisRaporForm::isDownload() const { return YaziciIslemi == yiDownload && IsWebStyleDesktop(); }

QString TBasisRaporForm::HeaderTimeStamp()
{
    const QDateTime now = QDateTime::currentDateTime();
    return LocalizationConvert::DateToLocalStr(now) + now.toString(" HH:mm");
}

void TBasisRaporForm::ShowWaitingDialog(const QString& header, const QString& message)
{
    if (YaziciIslemi == yiYaz || YaziciIslemi == yiDownload)
        RaporStatus->SetSimpleText(header + ": " + message);
}

// --- rights

bool TBasisRaporForm::DuzeltmeHakki() const
{
    return !CheckRight || ProgNo == -1 || CheckDateLockForDate({KorMdlNo, ProgNo}, poChange);
}

void TBasisRaporForm::KilitKontrol()
{
    // Nobody types between the rows of a running report.
    RaporBook->AllowCopy = DuzeltmeHakki();
    // Copying needs only the right to change, whereas deleting and typing also wait for the end of
    // the run. AllowCopy is read back here, so it must be set first.
    RaporBook->AllowDelete = RaporBook->AllowInCellEditing = Bitti && RaporBook->AllowCopy;
    ShowCommands();
}

// --- the end of the run

static const TSpecialParam noOwnColumns{"RAPOR", "OZELKOLONKAPAT", 44219, "Reports take no columns of the users' own."};

// The users' columns are kept only if they were given, are not switched off and pass the date
// lock; otherwise the pointer is null and Finish writes none. Finish reads it once, so this must
// be called before SetBitti(true).
void TBasisRaporForm::SetRapForDataSiraNo(int draft, std::shared_ptr<TUserDefinedReportFieldsManager> columns)
{
    draftNo = draft;
    const bool allowed = columns && !noOwnColumns.IsOn() && CheckDateLockForDate({22, 92}, poOther);
    customColumns = allowed ? std::move(columns) : nullptr;
    ShowCommands();
}

void TBasisRaporForm::SetBitti(bool finished, bool raporModulu)
{
    Bitti = finished;
    fromReportModule = raporModulu;
    RaporBook->Title = Caption();
    KilitKontrol();
    // The exchange comes last in the test, so finishedOnce is set only when a complete report
    // ends. Later calls update the locks but do not run Finish again.
    if (finished && !incomplete && !std::exchange(finishedOnce, true))
        Finish();
}

void TBasisRaporForm::Finish()
{
    if (session->State().RaporlarLogaYazilsin)
        WriteInternalLog("RAPOR", Caption());
    // Written before the columns are swapped, so that the users' columns change sides with the
    // rest.
    if (customColumns && !ReportFileLoading)
        WriteUserColumns(*customColumns);
    const int culture = session->State().CalismaKulturNumarasi;
    const bool rightToLeft = culture == 2 || culture == 6;
    if (rightToLeft && !NoSwapColumnPosition && !ReportFileLoading)
        KolonlariDegistir();
    // A kept result holds the script's work already. Formulas from the opening name cells that are written only now.
    if ((!OnKorScrSys_RaporAcilis && !OnKorScrSys_RaporKapanis) || ReportFileLoading)
        return;
    OnKorScrSys_RaporKapanis(this);
    for (TBookSheet& sheet : RaporBook->Sheets)
        RecalculateFormulas(sheet);
}

void TBasisRaporForm::MarkIncomplete(const QString& reason)
{
    // Set before SetBitti(true) below, which would otherwise run Finish on half a report.
    incomplete = true;
    const QString note = Msg(27010, "THE REPORT IS INCOMPLETE");
    IRaporBook& book = *RaporBook;
    book.SetSheet(book.NumSheets());
    const int row = book.LastRow() + 1;
    book.SetTextRC(row, 1, note);
    book.SetActiveCell(row, 1);
    book.SetFont({}, 10, {fsBold}, clRed);
    book.View().ShowActiveCell();
    // The caption is changed before SetBitti, which copies it into the book's title.
    SetCaption(Caption() + " - " + note);
    RaporStatus->SetSimpleText(note + ": " + reason.simplified());
    SetWindowState(wsNormal);
    SetBitti(true);
    if (!reason.isEmpty() && !Unattended)
        ShowMessageDialog(note + '\n' + reason, mkError);
}

// --- links

uint64_t TBasisRaporForm::LinkKey(int sheet, int row, int col)
{
    // Sheet from bit 48, row in the 32 bits from 16, column in the lowest 16. Sheet 1, row 5,
    // column 3 gives 0x0001000000050003. A column above 65535 or a negative number would spill
    // into the other parts, and MoveLinks must unpack with the same shifts.
    return uint64_t(sheet) << 48 | uint64_t(row) << 16 | uint64_t(col);
}

void TBasisRaporForm::SetLink(int row, int col, TLinkMaker link)
{
    // The link belongs to the sheet that is active now, so the sheet has to be chosen before links
    // are set.
    links.insert(LinkKey(RaporBook->Sheet(), row, col), std::move(link));
}

// Rebuilds all links under the places the callback writes into row and col; a link for which it
// returns false is dropped. The old set is taken out first, so that row 5 moving to 6 cannot
// overwrite the link of row 6 before that one has moved.
void TBasisRaporForm::MoveLinks(const std::function<bool(int, int&, int&)>& move)
{
    for (const auto& [key, link] : std::exchange(links, {}).asKeyValueRange()) {
        const int sheet = int(key >> 48);
        if (int row = int(uint32_t(key >> 16)), col = uint16_t(key); move(sheet, row, col))
            links.insert(LinkKey(sheet, row, col), link);
    }
}

std::optional<TKorFormLink> TBasisRaporForm::LinkAt(int row, int col) const
{
    // A cell without a link yields an empty maker, which must not be called. A link that is made
    // but not valid counts as none.
    const TLinkMaker make = links.value(LinkKey(RaporBook->Sheet(), row, col));
    std::optional<TKorFormLink> link = make ? std::optional(make()) : std::nullopt;
    return link && link->isValid() ? link : std::nullopt;
}

void TBasisRaporForm::RunLink(int row, int col)
{
    if (const std::optional<TKorFormLink> link = LinkAt(row, col)) {
        ShowHintWindow({});
        link->LinkExecute();
    }
}

// --- keys

void TBasisRaporForm::KeyDown(uint16_t& key, unsigned shift)
{
    // With Ctrl alone the key is set to 0, which marks it as handled, and pressed keeps it for the
    // switch. Ctrl+P is thus swallowed even while printing is not allowed. Other combinations give
    // 0 and reach the default branch with key untouched.
    const uint16_t pressed = shift == ssCtrl ? std::exchange(key, 0) : 0;
    switch (pressed) {
    case VK_SPACE: return RunLink(RaporBook->Row(), RaporBook->Col());
    case 'X': return DoClipboardCommand(0);
    case 'C': return DoClipboardCommand(1);
    case 'V': return DoClipboardCommand(2);
    case 'F': return RaporBook->FindDlg();
    case 'P':
        if (Bitti && DuzeltmeHakki())
            PrintReport();
        return;
    default:
        // A Ctrl key that is not used here gets its value back, so that the base form or the book
        // can still act on it.
        key = pressed ? pressed : key;
        if (pressed != VK_LEFT)  // here it leads to the first column
            TBasisKorForm::KeyDown(key, shift);
    }
}

// The numbers are those KeyDown passes: 0 cuts, 1 copies, 2 pastes. Any other does nothing.
void TBasisRaporForm::DoClipboardCommand(int command)
{
    if (command == 0)
        RaporBook->EditCut();
    else if (command == 1)
        RaporBook->EditCopy();
    else if (command == 2)
        RaporBook->EditPaste();
}
