#include "module/ui/pickers/lookup_form.h"
#include "module/core/messages/catalogue.h"
#include "module/core/session/session.h"
#include "module/ui/framework/user_values.h"
#include "platform/base/errors.h"
#include "platform/system/error_log.h"
#include "platform/system/suite_libraries.h"
#include "platform/system/zip_bytes.h"
#include "platform/ui/screen.h"

static const char* const StateKey = "KorvanRehber";

static QString Title(const QString& text) { return QString(text).remove("{$$}"); }

TfrmRehber::TfrmRehber(const TKorvanRehberType& definition)
    : TBasisKorForm(nullptr, "frmRehber", {.width = 820, .height = 520, .catalogue = 255})
{
    CanDoSaveFormLayout = false;  // each definition has its own
    Position = poScreenCenter;
    SetCaption(Title(definition.Baslik));
    const bool single = definition.Rehber.size() == 1;
    for (const auto& list : definition.Rehber) {
        const QString number = QString::number(Crc32(list->Numara.toUtf8())) + "NR",
                      name = (single ? QString("_1") : QString("%1_").arg(items.size())) + number;
        if (const auto change = list->OtoDegistir
                ? GetModuleDLLProc<void(TBasisClass&, TRehberType&)>("MiretDB.DLL", "ChangeLookUpDefinition")
                : nullptr)
            change(NeededSession(), *list);  // the installation's own columns and restrictions
        try {
            CheckPicker(*list);
        } catch (const EKorvanWarning& damaged) {
            LogError("lookup " + list->Numara, damaged.what());
            continue;
        }
        auto* page = new TTabSheet(this, ("ts" + name).toLatin1().constData());
        page->SetParent(pcRehber);
        page->SetCaption(Title(list->Baslik));
        page->SetTabVisible(!single);
        auto* item = new TfrmRehItem(this, name.toLatin1().constData(), list, true);
        item->SetParent(page);
        item->SetAlign(alClient);
        item->OnChosen = Method(this, &TfrmRehber::Chosen);
        item->OnRefreshed = Method(this, &TfrmRehber::Refreshed);
        items.push_back(item);
    }
    if (items.empty())
        RaiseWarning(GetModuleMessageText(-9342));
    pcRehber->SetActivePageIndex(0);
    pcRehber->OnChange = Method(this, &TfrmRehber::pcRehberChange);
}

TfrmRehber* TfrmRehber::RehberCreate(const QString& RehberXML) { return New<TfrmRehber>(LoadKorvanRehber(RehberXML)); }

void TfrmRehber::DoShow()
{
    for (TfrmRehItem* item : items) {
        const QString stored = TUserValues::Read(StateKey, item->Name());
        if (stored.isEmpty())
            continue;
        try {
            const TKorvanRehberSonBilgiType state = LoadKorvanRehberSonBilgi(stored);
            if (state.XMLHash != DefinitionHash(item->Rehber()))
                continue;
            item->SetState(state);
            const int width = std::clamp(state.WinWidth, 300, std::max(Screen().Width(), 300)),
                      height = std::clamp(state.WinHeight, 200, std::max(Screen().Height(), 200));
            Position = poDesigned;
            SetBounds(std::clamp(state.WinLeft, 0, std::max(Screen().Width() - width, 0)),
                std::clamp(state.WinTop, 0, std::max(Screen().Height() - height, 0)), width, height);
            SetWindowState(state.WindowState == wsMaximized ? wsMaximized : wsNormal);
        } catch (const EKorvanWarning& damaged) {
            LogError("state of lookup " + item->Name(), damaged.what());
        }
    }
    TBasisKorForm::DoShow();
    pcRehberChange(this);
}

void TfrmRehber::DoHide()
{
    for (TfrmRehItem* item : items) {
        TKorvanRehberSonBilgiType state = item->State();
        state.WinLeft = Left();
        state.WinTop = Top();
        state.WinWidth = Width();
        state.WinHeight = Height();
        state.WindowState = WindowState();
        TUserValues::Write(StateKey, item->Name(), state.XML());
    }
    TBasisKorForm::DoHide();
}

void TfrmRehber::pcRehberChange(TComponent*)
{
    TfrmRehItem& item = *items[size_t(pcRehber->ActivePageIndex())];
    item.ShowFirstTime();
    item.IlkSahayaGec();
}

void TfrmRehber::Chosen(const TRehberAnswer& answer)
{
    MultipleValue = answer.MultipleValue;
    GeriyeDonus = answer.GeriyeDonus;
    ModalResult = mrOk;
}

std::optional<TRehberAnswer> ShowKorvanRehber(const TKorvanRehberType& definition)
{
    auto* form = TForm::New<TfrmRehber>(definition);
    const std::unique_ptr<TForm, void (*)(TForm*)> owned(form, [](TForm* f) { f->Free(); });
    if (form->ShowModal() != mrOk)
        return {};
    return TRehberAnswer{form->MultipleValue, form->GeriyeDonus};
}
