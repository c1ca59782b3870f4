// What the form prints, and what it imports.
#include "module/banking/dialogs/transfer_import/import_wizard.h"
#include "module/banking/dialogs/transfer_print/print_dialogs.h"
#include "module/banking/dialogs/transfers/transfer_form.h"
#include "module/banking/engine/transfer_print/transfer_notices.h"
#include "module/banking/engine/transfer_print/transfer_print.h"
#include "module/ui/framework/neighbours.h"
#include "module/ui/framework/window_menu.h"
#include "module/ui/services/after_commit.h"
#include "platform/system/suite_libraries.h"

void TFrmBnkHavale::PrintClick(TComponent* item)
{
    // One handler serves four menu items and the sender decides. The two single prints need only
    // the number. The two list prints get the account and direction to choose from, and the
    // document number and date of the shown record. Any sender not named here ends in the last
    // branch, so a new item needs a branch of its own.
    const QString number = Field("REFERANSNO").AsString();
    const TTransferList list{FIslemTipi, Hesap.KorHesKodu, QChar(Gelen() ? 'B' : 'A')};
    const TTransferChoice shown{Field("DEKONTNO").AsString(), Field("BNKOPTARIH").AsDateTime()};
    if (item == HavaleEftBasm1)
        HavaleEftBasimCagir(number);
    else if (item == opluHavaleEftBasm1)
        PrintChosenTransfers(this, list, shown);
    else if (item == HavaleEftTalimatBasm1)
        MergeTransferInstruction(this, number);
    else
        MergeChosenInstructions(this, list, shown);
}

std::optional<TBasimKey> TFrmBnkHavale::BasimListesi()
{
    // Without an open dataset there is no record to name, and the empty answer also keeps the
    // merge list from being offered.
    if (!QBnkLogTra->Active())
        return {};
    return TBasimKey{kBankDesigns, TransferLogKey(Field("REFERANSNO").AsString())};
}

std::optional<TBasimKey> TFrmBnkHavale::MergeBasimListesi()
{
    // The same record key as for the plain prints, under another type of design.
    const auto printed = BasimListesi();
    return printed ? std::optional(TBasimKey{kMergedDesigns, printed->DizaynKey}) : std::nullopt;
}

static bool OffersMergeList(TBasisKorForm& form)
{
    // The tool is asked about forms of any kind, so the cast may give null. ShowMergeList casts
    // without a test and therefore relies on this answer.
    auto* transfers = dynamic_cast<TFrmBnkHavale*>(&form);
    return transfers && HasSuiteLibrary("MiretDB.DLL") && CheckDateLockForDate({3, 6}, poView)
        && transfers->MergeBasimListesi();
}

static void ShowMergeList(TBasisKorForm& form)
{
    if (const auto key = static_cast<TFrmBnkHavale&>(form).MergeBasimListesi())
        ShowPrintList(key->DizaynTipi, key->DizaynKey);
}
// The variable exists for its initialiser, which registers the tool while the program is loading.
static const bool mergeListOffered = AddFormTool({.message = 34735, .offered = OffersMergeList, .run = ShowMergeList});

// On the first page the rows name their accounts. Afterwards the form shows the list of the last one.
void TFrmBnkHavale::DataImportWizardShow(const QString& file)
{
    const auto saved = [this](const THavaleSonucu& row) {
        AfterSaved([&] { AfterPosting(row); });
        AfterSaved([&] { HavaleSmsGonder(row.Kayit.ReferansNo); });
    };
    const auto done = [this](const THavaleKaydi& last) {
        // A begun record with an amount is kept and only the list is reloaded. Otherwise the
        // record is dropped and the form switches to the account and direction of the last row: BA
        // 'B' gives RGTip "0", anything else "1".
        if (Typing() && Field("TUTAR").AsFloat() != 0)  // the user's own record stays
            return XGBnkHavale->Refresh();
        QBnkLogTra->Cancel();
        ApplyLinkValues({{"RGTip", last.BA == 'B' ? "0" : "1"}, {"KorHesKodu", last.KorHesKodu}});
    };
    // Hesap counts only while the dataset is open; an empty account leaves it to the rows.
    const QString account = QBnkLogTra->Active() ? Hesap.KorHesKodu : QString();
    ShowTransferImport(*this, file, {FIslemTipi, account, Gelen(), lastSeries}, {saved, done});
}
