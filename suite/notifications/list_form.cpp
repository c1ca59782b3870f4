/*
 * Shows a user's received or sent notifications in a grid and offers the commands for them. The
 * grid's line n shows rows[n - 1], and the commands find their message through that vector. A
 * command changes the database first and then calls Fill, which reads the rows anew, rewrites the
 * grid, returns to the same message by its id and sets the buttons.
 */
#include "suite/notifications/list_form.h"
#include "module/core/format/dates.h"
#include "module/core/messages/catalogue.h"
#include "module/ui/framework/programs.h"
#include "module/ui/services/service_call.h"
#include "platform/ui/loss_question.h"

TBildirimlerFrm::TBildirimlerFrm(TComponent* owner)
    : TFormChild(owner, "BildirimlerFrm", {.tag = 33460, .width = 980, .height = 520, .catalogue = 1}),
      user(GetSSOUserId())
{
    Klasor->SetStyle(csDropDownList);
    // The order must match TInboxFolder, because Fill and Sent turn the index straight into that
    // type.
    Klasor->Items.AddStrings({Msg(33475, "Received"), Msg(33476, "Sent")});
    Klasor->SetItemIndex(0);
    Liste->SetFixedCols(0);
    Liste->RowSelect = true;
    Liste->OnCellLook = Method(this, &TBildirimlerFrm::RowLook);
    constexpr int widths[] = {130, 120, 120, 370, 40, 160};
    Liste->SetColCount(int(std::size(widths)));
    for (int col = 0; col < Liste->ColCount(); col++)
        Liste->SetColWidths(col, widths[col]);
    Liste->SetLeftCol(0);
    Kapat->Cancel = true;
    Fill();
    SetActiveControl(Liste);
}

const TInboxRow* TBildirimlerFrm::Current() const
{
    const size_t place = size_t(Liste->Row() - 1);
    return place < rows.size() ? &rows[place] : nullptr;
}

QString TBildirimlerFrm::StateOf(const TInboxRow& row) const
{
    // Each arg fills the lowest number left, not the next place in the text: 2, 1 and 5 give "2 of
    // 5 got it, 1 read it".
    if (Sent())
        return Msg(33477, "%1 of %3 got it, %2 read it").arg(row.received).arg(row.read).arg(row.recipients);
    return row.read ? Msg(33478, "Read") : Msg(33479, "Unread");
}

void TBildirimlerFrm::Fill()
{
    // Taken before rows is replaced, since Current points into it.
    const int before = Current() ? Current()->id : 0;
    rows = ListNotifications(user, TInboxFolder(Klasor->ItemIndex()), QDateTime::currentDateTime(), most);
    Liste->SetRowCount(int(rows.size()) + 1);
    Liste->SetRows(0,
        {Msg(151, "Date"), Sent() ? Msg(33450, "Recipients") : Msg(33480, "Sender"), Msg(33481, "Kind"),
            Msg(33451, "Title"), Msg(33482, "Att"), Msg(33483, "State")});
    // The first message is chosen if the former one is no longer listed.
    int line = 0, current = 1;
    for (const TInboxRow& row : rows) {
        Liste->SetRows(++line,
            {DateTimeText(row.date), row.party, row.kind, row.title,
                row.attachments ? QString::number(row.attachments) : QString(), StateOf(row)});
        if (row.id == before)
            current = line;
    }
    Liste->MoveTo(0, current);
    ShowCommands(this);
}

void TBildirimlerFrm::RowLook(int, int row, TCellLook& look)
{
    if (!Sent() && row > 0 && size_t(row) <= rows.size())
        look.bold = !rows[size_t(row) - 1].read;
}

void TBildirimlerFrm::ShowCommands(TComponent*)
{
    Ac->SetEnabled(Current());
    Yeni->SetEnabled(user > 0);
    Okundu->SetEnabled(!Sent() && std::ranges::count(rows, 0, &TInboxRow::read));
    Sil->SetEnabled(Sent() && Current() && !Current()->received);
    // A full page may have more behind it. With exactly 200 stored the button is enabled, one
    // click raises the limit to 400, and it goes out.
    Eskiler->SetEnabled(std::ssize(rows) == most);
}

// The sender may change a message until it is released.
void TBildirimlerFrm::AcClick(TComponent*)
{
    if (!Current())
        return;
    // One moment serves both the marking and the question whether the message may still be
    // changed.
    const QDateTime now = QDateTime::currentDateTime();
    TNotificationMessage message = TNotificationMessage::GetNotificationMessageById(Current()->id);
    if (!Sent())
        MarkNotificationsRead(user, now, message.ID);
    message.ShowUI(!Sent() || message.RealeseDate <= now);
    Fill();
}

void TBildirimlerFrm::YeniClick(TComponent*)
{
    TNotificationMessage message = TNotificationMessage::NewMessage();
    if (!message.ShowUI(false))
        return;
    Klasor->SetItemIndex(int(TInboxFolder::Sent));
    // Without rows Fill has no former message to return to, so the cursor lands on the top line,
    // the newest.
    rows.clear();
    Fill();
}

void TBildirimlerFrm::OkunduClick(TComponent*)
{
    MarkNotificationsRead(user, QDateTime::currentDateTime());
    Fill();
}

void TBildirimlerFrm::SilClick(TComponent*)
{
    // The id is copied before the question, because a wake-up may refill rows while the dialog is
    // open.
    const TNotificationMessage message{.ID = Current()->id};
    if (ShowMessageDialog(Msg(33414, "Delete the notification?"), mkYesNoLoss) != mrYes)
        return;
    message.Delete();
    Fill();
}

void TBildirimlerFrm::EskilerClick(TComponent*)
{
    most += Page;
    Fill();
}

static const TPrograms notificationPrograms(
    261, {{1, 971, "Islemler_Mi", "Bildirimler__1__971", 33460, OpenProgram<TBildirimlerFrm>}});
