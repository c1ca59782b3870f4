// Who hears of a dispatch or a loading order: the users who asked to, and the delivery customers.
#pragma once
#include "module/dispatch/rules/records.h"
#include <QSet>

enum class TShippingDeed : uint8_t { Created, Changed, Deleted };

struct TShippingNotice {
    TSevkTip tip;
    TShippingDeed deed;
    TSevkMas header;
    std::vector<TSevkTra> lines;
    QSet<int> concerned;  // keys of the lines that were changed or deleted
};

// Message, SMS and mail, as they are switched on. It follows the commit: a failure is shown, and raises nothing.
void SevkYukBildirimGonder(const TShippingNotice& notice);

// The page of a mail; with a customer only his lines.
QString SevkYukHtmlOlustur(const QString& title, const TShippingNotice& notice, const QString& customer = {});
