// SOAP 1.1 in the document/literal style: an operation is an element with its arguments as children. All calls of one
// client share a connection.
#pragma once
#include "platform/base/errors.h"
#include "platform/system/http_client.h"
#include "platform/system/xml.h"
#include <QHash>

struct TSoapElement {
    const char* name;
    QString text{};
    std::vector<TSoapElement> children{};
};

struct TSoapManner {             // what a service wants beside its address and namespace
    QString User{}, Password{};  // HTTP basic authentication; without a user none
    const char* Prefix = "";     // of the operation's element: its arguments then stand in no namespace
    bool NamesAction = true;     // the header SOAPAction names the operation
};

struct TSoapAnswer {
    QByteArray Request;  // as it was sent
    XmlDocument Envelope;
    XmlElement Response;  // the operation's name with "Response"
};

struct ESoapFault : EKorvanWarning {  // the service refused, and says why
    ESoapFault(const XmlDocument& envelope, const XmlElement& fault);
    XmlDocument Envelope;
    XmlElement Detail;  // what it adds to the reason, if anything
};

class TSoapClient {
public:
    TSoapClient(QString url, QString targetNamespace, TSoapManner manner = {})
        : url(std::move(url)), space(std::move(targetNamespace)), manner(std::move(manner))
    {}
    // Raises ESoapFault, EServiceStatus, and EUnreadableReply for anything that is not the operation's response.
    TSoapAnswer Ask(const TSoapElement& operation) const;
    QHash<QString, QString> Call(const TSoapElement& operation) const;  // the texts of the response's children, by name
private:
    QByteArray Envelope(const TSoapElement& operation) const;
    QString url, space;
    TSoapManner manner;
    THttpConnection line;
};
