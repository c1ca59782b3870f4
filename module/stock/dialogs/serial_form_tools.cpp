// The tool bar of "Seri Takibi" and its page for ranges.
#include "module/core/format/dates.h"
#include "module/core/format/numbers.h"
#include "module/core/messages/catalogue.h"
#include "module/stock/dialogs/serial_form.h"
#include "module/stock/dialogs/serial_import.h"
#include "module/stock/dialogs/serial_pickers.h"
#include "module/ui/framework/small_windows.h"
#include "platform/base/errors.h"
#include "platform/ui/clipboard.h"
#include "platform/ui/dialogs.h"

// The tool bar's row-changing commands run through here. The grid's active control is cleared
// before the rows change underneath it, and the last message is blanked before the work, so that
// what the work itself tells is not wiped.
void TSeriFrm::Change(const std::function<void()>& work)
{
    cgSeri->ClearActiveControl();
    Tell({}, false);
    work();
    ShowRows();
}

void TSeriFrm::tbYeniSatirClick(TComponent*)
{
    int row = 0;
    Change([&] {
        row = int(entry.Rows.size());
        if (!entry.card.prefixEditable)
            return;
        entry.Rows.emplace_back();
        Tell(entry.FillAutoSerial(row, entry.card.prefix), true);
    });
    cgSeri->SelectAndFocusCell(row + 1, cSerial);
}

void TSeriFrm::tbSatirSilClick(TComponent*)
{
    Change([&] {
        if (RowAt(cgSeri->Row()))
            entry.Rows.erase(entry.Rows.begin() + cgSeri->Row() - 1);
    });
}

void TSeriFrm::tbYapistirClick(TComponent*)
{
    Change([&] { TellLeftOut(entry.Paste(TClipboard::Rows())); });
}

// What has expired is the first to go, and somebody should know.
void TSeriFrm::Pick(TPickOrder order)
{
    // Every row of the entry is looked at after the pick, including those that stood there before.
    // Only the days are compared, so a serial that expires on the day of the line is not reported.
    Change([&] {
        entry.Pick(order);
        QStringList expired;
        for (const TSeri_Rec& row : entry.Rows)
            if (!IsZeroDate(row.SKT) && row.SKT.date() < entry.line.Tarih.date())
                expired += row.SeriNo;
        if (!expired.isEmpty())
            Tell({Msg(24063, "Expired: %1").arg(expired.join(", "))}, false);
    });
}

void TSeriFrm::tbFIFOSeriClick(TComponent*) { Pick(TPickOrder::Fifo); }

void TSeriFrm::tbFEFOSeriClick(TComponent*) { Pick(TPickOrder::Fefo); }

void TSeriFrm::tbSeriRehberClick(TComponent*)
{
    Change([&] {
        const std::optional<TSeriListesi> picked = ShowSeriRehber(entry, cgSeri->Cells(cSerial, cgSeri->Row()));
        // No list at all means there was nothing to show, and that is told. An empty list means
        // the user marked nothing, and that passes silently.
        if (!picked)
            Tell({Msg(24033, "There is no serial to pick.")}, false);
        else if (!picked->empty())
            TellLeftOut(entry.AddPicked(*picked));
    });
}

void TSeriFrm::tbUretimSeriRehberClick(TComponent*)
{
    cgSeri->ClearActiveControl();
    if (const QString serial = cgSeri->Cells(cSerial, cgSeri->Row()); !serial.isEmpty())
        ShowUretimSeriTakibi(entry.line.StokKodu, serial);
}

void TSeriFrm::ChangeExpiry(const QString& serial, const QDateTime& date)
{
    const QStringList question{
        serial, Msg(4, 2935, "gets, in all its movements"), DateText(date), Msg(4, 2936, "- change it?")};
    // Any answer but Yes leaves the movements and the rows as they are.
    if (ShowMessageDialog(question.join(' '), mkYesNo) != mrYes)
        return;
    entry.UpdateExpiry(serial, date);
    ShowRows();
}

void TSeriFrm::tbSKTGuncelleClick(TComponent*)
{
    Change([&] {
        const QString serial = cgSeri->Cells(cSerial, cgSeri->Row());
        if (serial.isEmpty())
            return;
        const QDateTime date =
            ShowInputBox({.caption = Msg(4, 2949, "New expiry date"), .type = iDate, .initial = Today()}).toDateTime();
        if (date.isValid())
            ChangeExpiry(serial, date);
    });
}

void TSeriFrm::ExcelAktarimBtnClick(TComponent*)
{
    TOpenDialog dialog(nullptr);
    dialog.Filter = "Excel Dosyaları|*.xls;*.xlsx;*.xlsm|Tüm Dosyalar (*.*)|*.*";
    dialog.Options += ofFileMustExist;
    if (dialog.Execute())
        DataImportWizardShow(dialog.FileName);
}

void TSeriFrm::DataImportWizardShow(const QString& file)
{
    // Fixed rows take no import, neither in a window for viewing nor for automatic single serials.
    if (RowsAreFixed())
        return;
    ShowDataImport(
        *this, SerialImportClass(), file, [this](const TImportRows& rows, const TOnImportProgressDone& done) {
            Change([&] { ImportSerials(entry, rows, done); });
        });
}

// ---- Ranges

void TSeriFrm::BitSeriExit(TComponent*)
{
    // Pads the first number with zeros to the length of the last: 7 and 0120 make it 0007. A first
    // number that is already longer stays whole.
    if (!BasSeri->Text().isEmpty())
        BasSeri->SetText(BasSeri->Text().rightJustified(BitSeri->Text().size(), '0'));
}

void TSeriFrm::SeriMikExit(TComponent* sender)
{
    // The last number counts the first one in: 5 and a quantity of 10 give 14, after which the
    // padding turns 5 into 05. A last number that is already there is kept.
    if (!SeriMik->Text().isEmpty() && BitSeri->Text().isEmpty())
        BitSeri->SetText(QString::number(LocalStrToInt(BasSeri->Text()) + LocalStrToInt(SeriMik->Text()) - 1));
    BitSeriExit(sender);
}

void TSeriFrm::btnLotSizeClick(TComponent*)
{
    // Written without thousands separators, because OnayBtnClick reads the text back as a number.
    if (const double size = GetLotSize(entry.line.StokKodu); size > 0)
        partiBuyuklugu->SetText(FormatAmount(size, {.thousands = false}));
}

void TSeriFrm::OnayBtnClick(TComponent*)
{
    TSeriAraligi range{Ondeger->Text(), BasSeri->Text().trimmed()};
    // The last number goes before the quantity, and the quantity before the lot size. From 001 to
    // 010 the count is 10.
    if (!BitSeri->Text().isEmpty())
        range.count = LocalStrToInt(BitSeri->Text()) - LocalStrToInt(range.first) + 1;
    else if (!SeriMik->Text().isEmpty())
        range.count = LocalStrToInt(SeriMik->Text());
    else if (!partiBuyuklugu->Text().isEmpty())
        range.lot = TextToFloat(partiBuyuklugu->Text());
    Change([&] {
        const auto [used, answers] = entry.AddRange(range);
        TellLeftOut(answers);
        memoUsedSerials->SetText(used.join('\n'));
        tsSerialUsed->SetTabVisible(!used.isEmpty());
    });
    // The page comes first because the grid lies on it. Change has shown the rows again by now, so
    // the last line is the one after the new serials.
    SeriSheet->SetActivePage(tsSeri);
    cgSeri->SelectAndFocusCell(cgSeri->RowCount() - 1, FirstColumn());
}
