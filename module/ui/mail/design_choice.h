// How a contact wants a kind of document to be mailed. CARIEMAIL.DIZAYNBILGILERI holds, for each kind,
//     <EPOSTADIZAYNBILGILERI><MODULBILGILERI><MODUL><EPOSTADIZAYN>E</EPOSTADIZAYN><TIP>T</TIP><DZNKOD>FATURA</DZNKOD>...
#pragma once
#include "module/ui/mail/operation_kinds.h"
#include <optional>
#include <vector>

struct TModulSettings {
    QString TIP;                       // code of the kind
    bool EPOSTADIZAYN = false;         // with a design, not the standard body
    QString DZNKOD;                    // its name
    bool SORULSUN = false;             // the user is asked
    bool EKOLARAKGONDERILSIN = false;  // as an attachment
};
std::vector<TModulSettings> GetEPOSTADIZAYNBILGILERI(const QString& xml);  // none for a damaged text
QString EPostaDizaynBilgileriXml(const std::vector<TModulSettings>& settings);
std::optional<TModulSettings> FindModulSettings(TDisIslemTipi kind, const QString& xml);

int FirstEPostaDesign(int module);  // -1: there is none
// The number of a design of that module. -1: the user gave up, or was told that the contact's design does not exist.
int ChooseEPostaDesign(int module, const std::optional<TModulSettings>& settings);
