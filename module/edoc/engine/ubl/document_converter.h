// The way from a saved document to its e-document: it is loaded, checked, totalled in the currency that is to be shown,
// and handed to the builder of its kind. The caller stores what was built.
#pragma once
#include "module/edoc/engine/ubl/conversion.h"
struct PARAM;
struct TUstBilgiler;

// In the place of the design library, and of the dialog that asks for files.
using TGetDizaynSahaList = std::function<TDesignValues(const TGnlFat&, TEDocDesignType, const TDesignChoice&)>;
using TOpenAttachList = std::function<void(QString& AttachList, const TGnlFat&)>;

// Who gets the e-document in the place of the customer that was billed; empty: he himself.
QString OtherReceiver(const TUstBilgiler& header, const TEDocOptions& options);

class TDocumentConverter : public TEDocOptions {
public:
    TAltFat AltFat = afSFat;
    const PARAM* Param = nullptr;  // none: those of the kind
    THataForm* HataForm = nullptr;
    bool AttachmentSor = false;  // OpenAttachList is called
    TOpenAttachList OpenAttachList;
    int DizaynNo = -1;
    bool CariDizayn = false;                                       // the customer's own design
    std::function<QString(const QString& customer)> DesignNameOf;  // asked once a customer
    TGetDizaynSahaList GetDizaynSahaList;
    TEDocCodes Codes;

    // Answers what `store` answers. Branch -1: the session's. Raises EKorvanWarning; nothing but `store` writes, apart
    // from the dossier that an export invoice gets when it has none.
    QByteArray Convert(const QString& fatirsNo, const TEDocStore& store, int sube_kodu = -1);

    // Its two halves, for those who have to look in between.
    struct TPrepared {
        std::shared_ptr<TGnlFat> GnlFat;
        TDesignValues Design;
        QString AttachList;
    };
    TPrepared Prepare(const QString& fatirsNo, int sube_kodu = -1);
    TPrepared PrepareLoaded(const std::shared_ptr<TGnlFat>& loaded);  // changes it: it is not to be saved afterwards
    QByteArray Build(const TPrepared& prepared, const TEDocStore& store);
private:
    TDesignValues DesignValuesOf(const TGnlFat& document, const QString& designName) const;
    QString CustomerDesignName(const TUstBilgiler& header);
    QHash<QString, QString> fCariDizaynList;
};
