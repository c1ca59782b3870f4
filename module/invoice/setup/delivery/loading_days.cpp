/*
 * Turns the XML list of days into grid rows and back again. The grid is bound to the vector days,
 * so code that changes the vector calls ApplyChanges afterwards. A blank row is added for typing,
 * and such rows drop out again when the XML is written.
 */
#include "module/invoice/setup/delivery/loading_days.h"
#include "module/mrp/rules/dates/loading_days.h"
#include "module/ui/framework/modal.h"

// Colons are dropped and the rest is padded to four digits: "8:30" gives "0830", and "9" gives
// "0009", nine minutes past midnight. Empty text becomes "0000", a valid midnight, so callers to
// whom empty matters must test for it themselves. Five digits give an invalid time.
static QTime TimeOfDay(QString text) { return QTime::fromString(text.remove(':').rightJustified(4, '0'), "HHmm"); }

TfrmYukPer::TfrmYukPer(TComponent* owner, const QString& kind, bool ofDeliveries)
    : TKorForm(owner, "frmYukPer", {.width = 440, .height = 380, .catalogue = 1}), ofWeek(kind == "C")
{
    const int texts = ofDeliveries ? 3393 : 2352;
    SetCaption(GetModuleMessageText(texts, 4));
    tbEkle->SetCaption(Msg(4, 2355, "&Add"));
    tbSil->SetCaption(Msg(4, 2356, "&Delete"));
    MakeCancelButton(*tbKapat);
    cgYukPer->Adjustable = cgYukPer->SaveLayoutEnable = false;
    cgYukPer->BindToList(days);
    cgYukPer->OnEdited = Method(this, &TfrmYukPer::CellEdited);
    TGridCol& day = *cgYukPer->GetColumnByPropName("Day");
    day.Caption = GetModuleMessageText(texts + 1, 4);
    day.Choices = DayNames(ofWeek);
    cgYukPer->GetColumnByPropName("Time")->Caption = GetModuleMessageText(texts + 2, 4);
}

void TfrmYukPer::XmlYukle(const QString& text)
{
    const QStringList names = DayNames(ofWeek);
    // A value is the index of the name plus FirstValue: 5 is index 4 for days of the month but
    // index 5 for days of the week. A value outside the list gives an empty name, and XmlKaydet
    // leaves that row out.
    for (const TExtraInfoGunType& day : GetEKBILGILER(text).Gunler)
        days.push_back(std::make_unique<TLoadingDay>(names.value(day.Deger - FirstValue()), day.Saat));
    // Besides adding the blank row this applies the changes, which brings the loaded rows into the
    // grid too.
    tbEkleClick(nullptr);
}

QString TfrmYukPer::XmlKaydet()
{
    const QStringList names = DayNames(ofWeek);
    std::vector<TExtraInfoGunType> chosen;
    // The time is tested for being empty as well, since TimeOfDay reads empty text as midnight.
    for (const auto& day : days)
        if (const QTime time = TimeOfDay(day->Time); names.contains(day->Day) && !day->Time.isEmpty() && time.isValid())
            chosen.push_back({int(names.indexOf(day->Day)) + FirstValue(), time.toString("HH:mm")});
    return NewEKBILGILER(chosen);
}

// A day without a time, or with one that is none, gets midnight.
void TfrmYukPer::CellEdited(TComponent*, int record, TGridCol*)
{
    // The column is not looked at, so choosing a day also fills its missing time.
    TLoadingDay& day = *days.at(size_t(record));
    const QTime time = TimeOfDay(day.Time);
    day.Time = time.isValid() ? time.toString("HH:mm") : "00:00";
    cgYukPer->ApplyChanges();
}

void TfrmYukPer::tbEkleClick(TComponent*)
{
    days.push_back(std::make_unique<TLoadingDay>());
    cgYukPer->ApplyChanges();
    cgYukPer->FocusGridRow(int(days.size()) - 1);
    cgYukPer->FocusCol(cgYukPer->GetColumnByPropName("Day"));
    FocusLater(cgYukPer);
}

void TfrmYukPer::tbSilClick(TComponent*)
{
    // The cell editor is closed before the row under it is erased.
    cgYukPer->EndEdit(false);
    if (const int record = cgYukPer->FocusedRecord(); record >= 0)
        days.erase(days.begin() + record);
    // The grid is never left without a row to type in.
    days.empty() ? tbEkleClick(nullptr) : cgYukPer->ApplyChanges();
}

void TfrmYukPer::KeyDown(uint16_t& key, unsigned shift)
{
    // While a cell is being edited, Insert and Delete belong to its editor.
    if (shift || cgYukPer->Editing() || (key != VK_INSERT && key != VK_DELETE))
        return TKorForm::KeyDown(key, shift);
    // Zeroing the key marks it as handled; exchange still returns the old value for the
    // comparison.
    std::exchange(key, 0) == VK_INSERT ? tbEkleClick(nullptr) : tbSilClick(nullptr);
}

QString CokluYuklemeGunuGirisi(TComponent* owner, const QString& kind, const QString& xml, bool ofDeliveries)
{
    const auto form = NewDialog<TfrmYukPer>(owner, kind, ofDeliveries);
    form->XmlYukle(xml);
    form->ShowModal();
    return form->XmlKaydet();
}
