#include "module/logistics/dialogs/cargo/progress_form.h"
#include "module/ui/framework/modal.h"

TFrmCargoProgress::TFrmCargoProgress(const std::function<void()>& toDo)
    : TBasisKorForm(nullptr, "FrmCargoProgress", {.width = 380, .height = 180, .border = bsDialog, .catalogue = 1}),
      work(toDo)
{
    SetCaption("Kargo İşlemleri");
    Position = poDesktopCenter;
    CanDoSaveFormLayout = false;
    mMesaj->SetReadOnly(true);
    mMesaj->TabStop = false;
    mMesaj->SetText("Kargo İşleminiz Devam Ediyor. \nLütfen Bekleyiniz ...");
    Animate1->SetStyle(pbstMarquee);
    btnClose->Cancel = true;
    bgWorker->OnWork = Method(this, &TFrmCargoProgress::Work);
    bgWorker->OnWorkComplete = Method(this, &TFrmCargoProgress::Done);
}

void TFrmCargoProgress::DoShow()
{
    TBasisKorForm::DoShow();
    bgWorker->Execute();
    if (!Desktop)  // nobody looks at it
        bgWorker->WaitFor();
}

// It stays until the call has ended: only then is known what became of it.
bool TFrmCargoProgress::CloseQuery()
{
    bgWorker->Cancel();
    btnClose->SetEnabled(!bgWorker->IsWorking());
    return !bgWorker->IsWorking() && TBasisKorForm::CloseQuery();
}

void TFrmCargoProgress::Done(TKorBackgroundWorker&, bool)
{
    Event([this] { ModalResult = mrOk; });
}

void WhileCargoProgressShows(const std::function<void()>& work)
{
    std::exception_ptr failure;
    ShowModalForm<TFrmCargoProgress>([&] {
        try {
            work();
        } catch (...) {
            failure = std::current_exception();
        }
    });
    if (failure)
        std::rethrow_exception(failure);
}
