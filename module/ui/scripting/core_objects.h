// The library of the scripts: "KorvanCore" and the objects that it hands out. They work for the session of their
// thread.
#pragma once
#include "platform/base/window_messages.h"
#include "platform/script/object.h"

TScriptValue CreateCore(std::shared_ptr<const THandle> declarationForm);
TScriptValue CreateCoreWin32();
TScriptValue CreateCoreDB();
TScriptValue CreateCoreDate();
TScriptValue CreateCoreLocalizationConvert();
TScriptValue CreateCoreSession();
TScriptValue CreateBridgeGlobal();  // all values of the session and its company, to read
TScriptValue CreateRegistryForScript();
TScriptValue CreateCoreEMail();
TScriptValue CreateCoreSMS(const QString& reference, const QDateTime& begin);
TScriptValue CreateCoreBeyanname(THandle form);

inline const QString RaisedByScript = "Korvan RTMScript\r\n\r\n";  // before the text of RaiseKorvanException

class TScriptLibrary : public TScriptObject {  // an object that is nothing but its table
public:
    explicit TScriptLibrary(const TScriptMembers& table) : members(table) {}
    const TScriptMembers& Members() const override { return members; }
private:
    const TScriptMembers& members;
};

// A declaration form hears these, with the address of the block in LParam. It writes its answer into the block; that of
// a write, which is posted, it deletes.
enum : unsigned { WM_BynGridDegerYaz = 3117, WM_BynGridDegerOku, WM_BynMuhHesapBakiye };
struct TBynScriptCell {
    QString Grid;
    int Column, Row;
    QString Value{};
};
struct TBynScriptMuhHesapBakiyesiRecord {
    QStringList HesapKoduListesi;
    int DonemTipi, BakiyeTipi;
    double Sonuc = 0;
};
