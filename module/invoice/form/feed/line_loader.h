// The lines of a long document are read beside the form, which stays alive meanwhile. The worker fills a document of
// its own and touches nothing of the form.
#pragma once
#include "module/invoice/form/form_part.h"
#include "module/ui/controls/background_worker.h"

class TLineLoader : public TFormPart {
public:
    explicit TLineLoader(TGnlFatFrm& entry);
    static constexpr int LeastLines = 500;  // fewer are there before the user could do anything

    bool Start();  // true: they are on their way, and the lines page is prepared when they have come
    void WaitFor() { bgWorker->WaitFor(); }
    bool IsWorking() const { return bgWorker->IsWorking(); }
protected:
    ~TLineLoader() override;
    void BeforeDestruction() override { bgWorker->Free(); }  // it waits for its work
private:
    struct TLoad;
    void bgWorkerWork(TKorBackgroundWorker&);
    void bgWorkerWorkComplete(TKorBackgroundWorker&, bool cancelled);
    void TakeLines();
    QString Note() const;

    Own<TKorBackgroundWorker> bgWorker{this, "bgWorker"};
    std::unique_ptr<TLoad> load;
};
