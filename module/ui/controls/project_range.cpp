/*
 * Turns two project codes into an SQL condition and checks both against PROJE when their fields
 * are left. A new first code is copied to the second field through begin, which remembers the code
 * last left or loaded. State and SetState carry the fields as lines of NAME=value.
 */
#include "module/ui/controls/project_range.h"
#include "module/core/session/session.h"
#include "module/core/sql/literals.h"
#include "module/data/dataset/xquery.h"

const TPickerDef TProjeRehber::Projects{"PROJE", {{"PROJE_KODU", "#-1851"}, {"PROJE_ACIKLAMA", "#-201"}}, "#-2144"};

TProjeRehber::TProjeRehber(TComponent* owner, const char* name) : TFrame(owner, name) {}

void TProjeRehber::Loaded()
{
    TFrame::Loaded();
    if (!CurrentSession() || CurrentSession()->State().ProjeUygulamasiVar != 'E')
        SetVisible(false);
}

bool TProjeRehber::HasProjeKisit() const
{
    return !edtProjealt->Text().trimmed().isEmpty() || !edtProjeust->Text().trimmed().isEmpty();
}

void TProjeRehber::SetKirilimEnable(bool on)
{
    chkproje->SetVisible(on);
    // A hidden box must not stay ticked, since IsKirilim reads it without asking whether it shows.
    chkproje->SetChecked(false);
}

QString TProjeRehber::Condition(const QString& column) const
{
    const QString low = edtProjealt->Text().trimmed(), high = edtProjeust->Text().trimmed();
    QStringList limits;
    // Either end may be missing: "A" alone as the first gives "( PROJE_KODU >= 'A')".
    if (!low.isEmpty())
        limits += column + " >= " + QuotedSQLStr(low);
    if (!high.isEmpty())
        limits += column + " <= " + QuotedSQLStr(high);
    return limits.isEmpty() ? QString() : "( " + limits.join(" AND ") + ")";
}

static bool IsProject(const QString& code)
{
    TXQuery projects;
    return code.isEmpty() || projects.RecSQL("SELECT PROJE_KODU FROM PROJE WHERE PROJE_KODU = " + QuotedSQLStr(code));
}

void TProjeRehber::edtProjealtExit(TComponent*)
{
    const QString code = edtProjealt->Text().trimmed();
    // An unknown code takes the focus back and is not copied to the end.
    if (!IsProject(code))
        edtProjealt->SetFocus();
    else
        begin.Leave(code, *edtProjeust);  // one project is the usual range
}

void TProjeRehber::edtProjeustExit(TComponent*)
{
    if (!IsProject(edtProjeust->Text().trimmed()))
        edtProjeust->SetFocus();
}

// --- drafts

static QString Packed(const TKorEdit& edit) { return QString::fromLatin1(edit.Text().toUtf8().toBase64()); }

QString TProjeRehber::State() const
{
    // Base64 over UTF-8 keeps a line break or a letter outside Latin-1 in a code from spoiling the
    // lines.
    return QString("CHKPROJE=%1\nEDTPROJEALT=%2\nEDTPROJEUST=%3")
        .arg(QChar(IsKirilim() ? 'E' : 'H'))
        .arg(Packed(*edtProjealt), Packed(*edtProjeust));
}

void TProjeRehber::SetState(const QString& state)
{
    TStrings lines;
    lines.SetText(state);
    chkproje->SetChecked(lines.Values("CHKPROJE") == "E");
    edtProjealt->SetText(QString::fromUtf8(QByteArray::fromBase64(lines.Values("EDTPROJEALT").toLatin1())));
    // Counts the loaded code as already left, so passing the field does not overwrite a different
    // loaded end.
    begin.Hold(edtProjealt->Text());
    edtProjeust->SetText(QString::fromUtf8(QByteArray::fromBase64(lines.Values("EDTPROJEUST").toLatin1())));
}
