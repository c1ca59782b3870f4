// The taxpayers who are registered for e-invoices (TBLEFATCARI) and for e-waybills (TBLEIRSCARI), in one list for all
// companies. A refresh is one transaction: until its end everybody sees the list as it was, and a failure changes
// nothing. They raise EKorvanWarning.
#pragma once

void OnlineEfatCariGuncelle();       // from the maker's service: e-invoices alone
void GibKullaniciListesiGuncelle();  // from the tax authority's two files, which the transport brings
struct TRegisteredUsers {
    int All = 0, Customers = 0;  // of this company
};
TRegisteredUsers CountRegisteredUsers(bool forWaybills);
void RefreshRegisteredUsers();  // from the one that the setting FATURA / CARIGUNCELLEDEFAULT chooses
