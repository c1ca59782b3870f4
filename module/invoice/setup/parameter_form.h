// The screens of the sales and purchase parameters: the branch's row of settings, the captions of line notes and a few
// special parameters, saved together. Documents that are opened afterwards follow the new values.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/invoice/setup/parameter_rows.h"
#include "module/ui/controls/picker.h"
#include "module/ui/definitions/typed_fields.h"
#include "module/ui/framework/base_form.h"
#include "platform/ui/controls/container.h"

bool TumSubelerLokalDepolu();  // every branch of the business unit keeps its own depots

class TParametreFrm : public TFormChild {
public:
    bool Save();                         // false: something must be corrected first; the user was told and stands there
    bool On(const QString& name) const;  // is this box ticked?

    Own<TXQuery> IQ_Fat_Prm{this, "IQ_Fat_Prm"};
    Own<TDataSource> DS_Fat_Prm{this, "DS_Fat_Prm"}, dsssatirac{this, "dsssatirac"};
    Ctl<TPageControl> ParametreKontrol{this, "ParametreKontrol", {.align = alClient}};
    Ctl<TPanel> pnlAlt{this, "pnlAlt", {.align = alBottom}};
    // finds a setting by its caption
    Ctl<TPanel> pnlParamSearch{pnlAlt, "pnlParamSearch", {.at = {0, 0, 450, 0}, .align = alLeft}};
    Ctl<TLabel> YetkiLbl{pnlAlt, "YetkiLbl", {.msg = 9683}};
    Ctl<TKorBitButton> btnTamam, btnIptal;
protected:
    TParametreFrm(TComponent* owner, const char* name, char side);
    void FormCreate(TComponent* sender) override;
    void Activate() override;
    void KeyDown(uint16_t& key, unsigned shift) override;
private:
    struct TPart {  // a control with what belongs to it
        TParamRow row;
        TControl* control;
        TFieldDataLink* link = nullptr;  // null: bound to no field
        TComponent *label = nullptr, *picker = nullptr;
        TWinControl* group = nullptr;
        bool usable = true;
    };
    struct TEdited {
        TXQuery* query;
        QHash<QString, QString> read;
    };  // what the row held when it was read

    // parameter_form.cpp
    void MakeControls();
    void MakeControl(const TParamRow& row, TTabSheet* page, TWinControl* group);
    void Arrange();
    int ArrangeCard(const TControl& card);  // answers its height
    int PlacePart(const TPart& part, int y);
    TPart* Find(const QString& name);
    const TPart* Find(const QString& name) const { return const_cast<TParametreFrm*>(this)->Find(name); }
    bool Holds(const char* rule) const;
    bool Fact(const QString& name) const;  // of the company
    void ApplyRules();
    bool ClearUnusable(TPart& part);  // true: its value has changed. Lists without "off" only show their first item
    bool Store(const TPart& part, const QString& value);  // true: it was another one
    void Tick(const QString& name, bool on);
    void React(const TPart& part);              // to the user's click or choice
    QString WhyNot(const QString& name) const;  // why this box cannot be as he left it; empty: it can
    void FollowUp(const QString& name);         // says and changes what follows from it
    void OpenWindow(const QString& name);       // if it is the button of one
    void KeepEntrySorting();
    void OfferDueDateByCondition();
    void NameCosts();

    // parameter_save.cpp, as Save and the events of the form
    void OpenRow(TXQuery& query);
    void ShowNotes();
    void ReadSettings();
    bool WaybillsStay() const;  // official ones that went out
    void KeepFormer(const QString& firstYear, const QStringList& settings);
    void WriteSettings();
    void OffersFollow();
    void FarkliSubeSipSevkAktar();
    void WriteAll(bool branchesFollow);
    bool Fits();
    bool Refuse(const TPart& part, const QString& text);
    bool DepotFits();
    bool AccountsFit();
    bool CostsFit();
    QString CaptionOf(const QString& column) const;
    QStringList ReadAgain();  // keeps the user's changes; answers what others have changed, too

    void ControlClick(TComponent* sender);
    void btnTamamClick(TComponent*);
    void btnIptalClick(TComponent*) { Close(); }
    void DS_Fat_PrmStateChange(TComponent*);
    void BeforePostRow(TXKorSet&);

    const char side;  // 'S' or 'A'
    std::vector<TPart> parts;
    QHash<QString, int> places;
    std::vector<std::unique_ptr<TXQuery>> xqSatirac;  // captions of the line notes, one a kind of document
    std::vector<TEdited> edited;
    QHash<QString, QString> settings;  // as they were read
    TTypedFields* const typed = new TTypedFields(*this);
    bool mayChange = true, isHeadOfficeOfDepots = false, applying = false, writing = false;
};

class TSFatura_Parametreleri : public TParametreFrm {
public:
    explicit TSFatura_Parametreleri(TComponent* owner) : TParametreFrm(owner, "SFatura_Parametreleri", 'S') {}
};
class TAFatura_Parametreleri : public TParametreFrm {
public:
    explicit TAFatura_Parametreleri(TComponent* owner) : TParametreFrm(owner, "AFatura_Parametreleri", 'A') {}
};
