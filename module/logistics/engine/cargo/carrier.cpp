/*
 * Picks the client for a carrier, turns away operations the carrier does not support, and holds
 * what the clients share: the receiver, the service address and the masking of passwords.
 */
#include "module/logistics/engine/cargo/carrier.h"
#include "module/core/messages/catalogue.h"
#include "module/invoice/document/document.h"
#include "module/invoice/document/header_record.h"
#include "module/logistics/engine/cargo/ups.h"
#include "module/logistics/engine/cargo/yurtici.h"
#include "module/ui/services/service_call.h"

QString TCargoBase::DoOperation()
{
    // Stands before Execute, so a refused operation raises while Asked() is still false.
    if (!IsCargoOperationSupported(FInputData.FCargoCompany, FInputData.FOprType))
        RaiseWarning("Bu operasyon entegrasyon yapılan kargo şirketi tarafından desteklenmemektedir.");
    return Execute();
}

std::unique_ptr<TCargoBase> GetCargoCompany(const TInitialCargoData& input)
{
    switch (input.FCargoCompany) {
    case ccYurtici: return std::make_unique<TCargoYurtici>(input);
    case ccUPS: return std::make_unique<TCargoUPS>(input);
    default: return nullptr;
    }
}

QString WithoutCargoPassword(QString text, const TCargoLogin& login)
{
    // Replacing an empty string would put asterisks between all the characters. The mask has eight
    // of them for a password of whatever length.
    return login.CargoPassword.isEmpty() ? text : text.replace(login.CargoPassword, QString(8, '*'));
}

QString CargoServiceAddress(const char* setting, const char* path)
{
    return NeededServiceAddress("KARGO", setting) + path;
}

const TCariMas& ReceiverOf(const TInitialCargoData& input)
{
    const TUstBilgiler& header = input.FCargoData->Ust;
    return header.TesCari.Kod.isEmpty() ? header.Cari : header.TesCari;
}
