// Panels that show a company's own fields in two columns: one bound to the row of a query, one that works with texts.
#pragma once
#include "module/conditions/fields/own_fields.h"
#include "module/data/dataset/xquery.h"
#include "module/ui/controls/small_data_controls.h"
#include "platform/ui/form.h"

class TKulAlanPanel : public TFrame {
public:
    explicit TKulAlanPanel(TComponent* owner, const char* name = "");
    void DrawUserDefinedFields();  // once; tells the user of fields that cannot be shown
    int UserDefinedFieldCount() const { return int(UserDefinedObj.Fields.size()); }
    int ContentHeight() const { return contentHeight; }      // in which nothing scrolls
    TWinControl* FieldControl(const QString& column) const;  // null: no such field is shown
    bool FocusFirstField();
    void SetIzleme(bool viewOnly);
    QString Serialize() const { return UserDefinedObj.JsonData(); }

    TKulAlanTables Tables;
    TKulAlanListe UserDefinedObj;
    TEvent<TWinControl*> OnKulAlanBeforePostWarning;  // hears of an empty required field in the place of the user
protected:
    virtual TWinControl* NewEdit(const TKulAlanNesne& field, const char* name) = 0;
    virtual const char* LayoutFamily() const = 0;
    virtual void Bind(const TKulAlanNesne&) {}
    TWinControl* Point(const TKulAlanNesne* field);  // gives it the focus; null for none
private:
    TWinControl* NewControl(const TKulAlanNesne& field);
    int PlaceField(TKulAlanNesne& field, TWinControl& parent, int margin, int top);  // answers the next free place
    int PlaceGroup(const std::vector<TKulAlanNesne*>& fields, TWinControl& column, int top);
    void AddLabel(const TKulAlanNesne& field, TWinControl& parent, int left, int top);
    void AddLookupButton(const TKulAlanNesne& field);
    void LookupButtonClick(TComponent* sender);
    void FieldLinkExecute(TComponent* sender);
    QString LayoutKey() const;
    void SpltKulAlanMoved(TComponent*);
    Ctl<TScrollBox> sbKulAlan{this, "sbKulAlan", {.align = alClient}};
    Ctl<TPanel> PnlKulAlanMain{sbKulAlan, "PnlKulAlanMain"};
    Ctl<TPanel> PnlKulAlan1{PnlKulAlanMain, "PnlKulAlan1", {.align = alLeft}};
    Ctl<TSplitter> SpltKulAlan{PnlKulAlanMain, "SpltKulAlan", {.align = alLeft}};
    Ctl<TPanel> PnlKulAlan2{PnlKulAlanMain, "PnlKulAlan2", {.align = alClient}};
    int contentHeight = 0, groups = 0;
};

class TPnlCRMKulAlan : public TKulAlanPanel {
public:
    using TKulAlanPanel::TKulAlanPanel;
    TRef<TDataSource> DataSource;  // before the fields are drawn
    void SetUserFieldDefaultValues();
    TWinControl* ControlFieldsMustBeEntered();  // the one to fill in, which has the focus; null: none
    void StoreTypedValues();                    // of the field that still has the focus, too
    void ShowEnlarged(const QString& caption);  // the same fields in a window of their own
private:
    TXQuery* Query() const { return DataSource ? dynamic_cast<TXQuery*>(DataSource->DataSet()) : nullptr; }
    TWinControl* NewEdit(const TKulAlanNesne& field, const char* name) override;
    const char* LayoutFamily() const override { return "CrmKulAlan"; }
    void Bind(const TKulAlanNesne& field) override;
};

class TUretKulTanSaha : public TKulAlanPanel {
public:
    using TKulAlanPanel::TKulAlanPanel;
    // A choice is its text, a check box one of its two values, a list of ticks its bits as a number.
    TUretCustCtrlItemArray GetNewCustCtrlItemsInstance() const;
    TUretCustCtrlItemArray GetNewCustCtrlItemsInstance(TDataSet& row) const;
    void SetCustCtrlItemsValues(const TUretCustCtrlItemArray& items);
    void SetCustCtrlItemsValuesFromJSON(const QString& json);  // fields that it does not name are emptied
    void SetUserFieldDefaultValues();
    bool BeforePost(
        const TUretCustCtrlItemArray& items);  // raises for an empty required field, unless the form listens
private:
    TWinControl* NewEdit(const TKulAlanNesne& field, const char* name) override;
    const char* LayoutFamily() const override { return "UretKulAlan"; }
};
