// A link beside an address that gives its record a place on the map, kept in TBLADRESMAS. A click enters it; the menu
// has the other actions. Nothing is written until the form, having posted its record, calls SaveAddressInformation.
#pragma once
#include "module/data/dataset/xquery.h"
#include "module/ui/address/address_types.h"
#include "module/ui/controls/picker.h"
#include "platform/ui/controls/menu.h"

class TAdrInput : public TALinkLabel {
public:
    explicit TAdrInput(TComponent* owner, const char* name = "");
    TAddressDataType AddressDataType = adtCustom;
    uint16_t AddressCustomCode = 0;
    void SetAddressDataCode(const QString& newCode);  // another code forgets the address
    // The code follows the first field of the record; the second is touched when an address was taken.
    void SetDataFields(TDataSource* source, const QString& sourceDataField, const QString& targetDataField);
    QString HTMLHeader;                                           // of the printed page
    bool CustomSecurityControl = false, CanInsertUpdate = false;  // in place of the rights in the form's program

    TEvent<bool, QString&, bool&> OnGetAddress;                      // as HTML; the free text; handled
    TEvent<TComponent*, bool, QString&, bool&> OnGetAddressWSender;  // for a host of several, in its place
    TEvent<const QStringList&, bool&> OnSetAddress;                  // its items; taken
    TEvent<TKorvanBaseDbConnection*&> OnGetADOConnection;

    void Click() override;
    void DoAction(TKorvanAdrActions action);
    void Clear();
    TKorvanAdres GetCurrentKorvanAdres() const { return address; }
    void SaveAddressInformation();
private:
    struct TCodeLink : TFieldDataLink {
        explicit TCodeLink(TAdrInput& owner) : frame(owner) {}
        void ShowValue() override;
        void StoreValue() override {}
        TAdrInput& frame;
    };
    struct TTouchLink : TFieldDataLink {
        void ShowValue() override {}
        void StoreValue() override { Field()->Set(Field()->AsString()); }
    };

    std::optional<QString> AskAddress(bool forHtml);  // none: the host has no answer
    int KeyType() const { return AddressDataType == adtCustom ? AddressCustomCode + 10000 : AddressDataType; }
    QString AddressWhereText() const;
    void ReadAddressRecord();
    bool HasLocalImages() const;
    bool Offers(TKorvanAdrActions action) const;
    void EnterNewAddress();
    void ParseFreeText();
    void ShowMap(bool satellite);
    void ShowLocalImages(TKorvanAdrActions action);
    bool AcceptAddress(const QString& items);
    void StoreAddress(const TKorvanAdres& taken);
    void pmAdrActionPopup(TComponent*);
    void ItemClick(TComponent* item) { DoAction(TKorvanAdrActions(item->Tag)); }

    QString code;
    TKorvanAdres address{};
    bool valid = false;  // it was read or taken
    TCodeLink sourceLink{*this};
    TTouchLink targetLink;
};
