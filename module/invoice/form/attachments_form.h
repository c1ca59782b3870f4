// The files that belong to one line of a document: what is there, a preview of pictures, adding, opening and deleting.
#pragma once
#include "module/invoice/document/document.h"
#include "module/ui/controls/picker.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/list.h"
#include "platform/ui/picture.h"

class TfrmBelgeEkleme : public TKorForm {
public:
    TfrmBelgeEkleme(TComponent* owner, const QString& code, int tableType);

    Ctl<TPanel> pnlalt{this, "pnlalt", {.align = alBottom}};
    Ctl<TKorBitButton> btnekle{pnlalt, "btnekle", {.msg = 9101, .click = ON(AddClick)}};
    Ctl<TKorBitButton> btnkaydet{pnlalt, "btnkaydet", {.msg = 9102, .click = ON(SaveClick)}};
    Ctl<TKorBitButton> btnsil{pnlalt, "btnsil", {.msg = 9103, .click = ON(DeleteClick)}};
    Ctl<TKorBitButton> btnok{pnlalt, "btnok", {.msg = 1015, .click = ON(btnokClick)}};
    Ctl<TPanel> pnlust{this, "pnlust", {.align = alClient}};
    Ctl<TListBox> Dosyalar{pnlust, "Dosyalar", {.align = alLeft, .click = ON(FileChosen)}};
    Ctl<TImage> Resim{pnlust, "Resim", {.align = alClient}};
    bool OkKapat = false;                               // closed with the button
protected:
    void DoShow() override;
private:
    void AddClick(TComponent*);
    void SaveClick(TComponent*);
    void DeleteClick(TComponent*);
    void btnokClick(TComponent*);
    void FileChosen(TComponent*);
    void ReadFiles(int chosen);
    QByteArray Content() const;                         // of the chosen file
    const QString code;
    const int tableType;
    std::vector<int> keys;                              // one a file
};

// Opens it for a line of the document; nothing for kinds whose lines have no files.
void ShowLineAttachments(TComponent* owner, const TGnlFat& Fat, const TGnlKalem& Kalem);
