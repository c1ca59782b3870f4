// SOAP 1.1 in the document/literal style: an operation is an element with its arguments as children. All calls of one
// client share a connection.
#pragma once
#include "platform/system/http_client.h"
#include <QHash>

struct TSoapElement {
    const char* name;
    QString text{};
    std::vector<TSoapElement> children{};
};

class TSoapClient {
public:
    TSoapClient(QString url, QString targetNamespace) : url(std::move(url)), space(std::move(targetNamespace)) {}
    // The texts of the response's children, by name. Raises for a fault, and for a reply that is not this response.
    QHash<QString, QString> Call(const TSoapElement& operation) const;
private:
    QString url, space;
    THttpConnection line;
};
