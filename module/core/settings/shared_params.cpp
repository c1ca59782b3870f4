#include "module/core/settings/shared_params.h"

// Header and customer
const TSpecialParam DeliveryCustomersApart{"CARI", "TESLIMCARIGOSTERME", 43102,
    "Delivery customers stay out of the lists of customers. With 1", TSpecialParam::Text},
    UsualProject{"FATURA", "PROJEONDEGER", 43106, "The project of new documents.", TSpecialParam::Text},
    UsualSpecialCode{"FATURA", "OZELKOD1ONDEGER", 43107, "Special code 1 of new documents.", TSpecialParam::Text},
    LockedMayReceive{"FATURA", "TESLIMCARIKILITLENMESIN", 43111, "Locked customers may receive the goods of others."},
    ZReportsStayOpen{"FATURA", "ZRAPORACIK", 43112, "Invoices of Z reports are not closed ones by themselves."};

// Lines of documents
const TSpecialParam DimensionsCountOnce{
    "FATURA", "EBATTEKRARHESAPLANMASIN", 43201, "The quantity of a stored line is not worked out"},
    CostMayBeZero{"FATURA", "MALIYETSIFIRGECILSIN", 43202, "Goods that customers return may have no cost."},
    WarehouseRepeats{
        "FATURA", "DEPOKODUTEKRARETSIN", 43203, "A new line begins with the warehouse of the line before."},
    PalletQuantity{
        "FATURA", "PALETMIKTARIEKALAN1", 43206, "Stocks with PL as their third unit bring what a pallet holds"};

// Totals, discounts and taxes
const TSpecialParam TobaccoHasOwnVat{"FATURA", "SIGARA_KDV", 43301, "Tobacco has its own way to work out the VAT."},
    ChargesCommunicationTax{
        "FATURA", "OZELILETISIMVERGISI", 43302, "Documents charge the communication tax in the place"},
    SalesWithholding{
        "FATURA", "SATISTEVKIFAT", 43303, "Sales: of VAT that is withheld only what is collected", TSpecialParam::Text},
    ExemptionColumn{"FATURA", "KDVISTISNASAHA", 43304, "Goods are free of VAT by this code: KOD1 to KOD5, otherwise",
        TSpecialParam::Text},
    OtvByOwnValue{"FATURA", "OTVBIRIMAGIRLIK", 43307, "Special tax a unit is multiplied with the value on the line"},
    WithholdsByLine{"FATURA", "SATIRBAZITEVKIFAT", 43308, "VAT is withheld line by line. The value is the column",
        TSpecialParam::Text},
    PurchasesWithholdByLine{"FATURA", "ALISSATIRBAZITEVKIFAT", 43309,
        "Purchases withhold VAT line by line. The value is the column", TSpecialParam::Text},
    SalesWithholdByLine{"FATURA", "SATISSATIRBAZITEVKIFAT", 43310,
        "Sales withhold VAT line by line. The value is the column", TSpecialParam::Text},
    AllGoodsWithhold{"FATURA", "STOPAJTUMSTOKLAR", 43315, "Income tax is withheld on all goods, not only on services."},
    ExactLineAmounts{"FATURA", "YUVARLAMA", 43320, "The amounts of lines are not rounded, only their total."},
    HoldingTaxCost{"FATURA", "EKMALIYETSAHA", 43325, "The levy of the goods is taken off in this extra cost",
        TSpecialParam::Whole},
    OtvIsRate{"STOK", "OTV", 43326, "The special tax on a stock card counts as it stands"},
    WithholdingUnticked{"FATURA", "SATIRBAZITEVKIFATISARETSIZ", 43334, "A new line does not begin with withholding."};

// Terms and collection
const TSpecialParam TermOfCondition{"FATURA", "VADEKOSULDAN", 43402, "Documents that are made of others take the term"},
    MeanTermAnyway{
        "FATURA", "ORTALAMAVADEHESAPLA", 43406, "The term of a document is the mean of its lines, even where"};

// From one document to the next
const TSpecialParam MergesByCondition{
    "FATURA", "KOSULAGOREKALEMBIRLESTIR", 43502, "Where documents are merged, only lines of one condition come"},
    MergesNotedLines{
        "FATURA", "MALLARBIRLESTIR", 43503, "Bulk invoicing may merge lines of the same goods although lines"},
    NumberMustStay{
        "FATURA", "TOPLUFATDEADLOCK", 43506, "Bulk invoicing refuses an invoice whose number another user has"},
    OnlyFinishedWaybills{
        "FATURA", "TAMAMLANMISIRSALIYE", 43507, "Only waybills that are finished are offered for invoicing."},
    BulkInvoicesExports{"FATURA", "TOPLUFATIHRAC", 43509, "Export waybills can be invoiced in bulk, too."},
    WaybillMayBeLater{"FATURA", "IRS2FATTARIHKONTROLYAPILMASIN", 43511,
        "An invoice may be made of a waybill that is dated after it."},
    ClosedNeedsNoOrder{
        "FATURA", "SIPBAGKAPFAT", 43512, "Closed invoices need no order, even where orders are required."},
    ServicesNeedOrder{"FATURA", "SIPBAGHIZFAT", 43513, "Where orders are required, lines of services need one too."},
    PriceDateOfOrder{
        "FATURA", "SIPKOSULTARIHTASI", 43514, "Documents that are made of an order are priced for the day"},
    FreightSupport{"FATURA", "NAKLIYEDESTEGI", 43515, "The freight of an order is shared out over the weight"},
    WaybillsMoveToInvoice{
        "FATURA", "IRSBAGLAVESIL", 43517, "An invoice takes over the stock movements of the waybills"},
    MakesPriceDifferences{"FATURA", "FIYATFARKIFATURASI", 43518,
        "Invoices of price differences can be made. The value is where", TSpecialParam::Text},
    PlannedOrdersToo{"FATURA", "PLANLISIPARISGETIR", 43524, "Order lines that are only planned can be delivered too."},
    SourcePriceStays{
        "FATURA", "BAGLIFIYATTASINMASIN", 43530, "A line that is linked to another document does not take its price."};

// Conditions and prices
const TSpecialParam CompoundInterest{"FATURA", "KOSULBILESIKFAIZ", 43608,
    "The price of a condition by term grows with compound interest.", TSpecialParam::Whole},
    WastageOfStock{"FATURA", "FIRESTOKSAHA", 43613, "Column of the stock card that holds the factor of its wastage.",
        TSpecialParam::Text},
    TiedGoodsStayTogether{
        "FATURA", "KOSULMALFAZKONTROL", 43617, "Free goods stay tied to the line that earned them, and neither"},
    GroupTermsWhole{
        "FATURA", "GRUPKOSULOZELDURUM", 43618, "Of the goods of a group condition all are taken or none, and no"},
    DiscountsStay{"FATURA", "ISKONTOGUNCELLE", 43619, "Discounts stay as they are when a document is priced anew"},
    TermsRenewedAlways{"FATURA", "KOSULGUNCELLE", 43625, "Passing the condition of a stored line applies it again"},
    OfferDiscountStays{
        "TEKLIF", "ISKONTOGUNCELLE", 43627, "Offers keep their general discount 1 when a condition without"},
    RequestDiscountStays{
        "TALEP", "ISKONTOGUNCELLE", 43628, "Requests keep their general discount 1 when a condition without"},
    PriceStaysWithSize{"FATURA", "DIN_CEV_FIY_DEGISMESIN", 43634, "The price stays when the size of a unit changes.",
        TSpecialParam::Text},
    PriceFollowsChoice{
        "FATURA", "FIYATGUNCELLE", 43635, "Another kind of price or currency replaces a price that was typed."},
    StoredPriceStays{
        "FATURA", "NOT_FIYAT_GUNCELLE", 43639, "Stored lines keep their price when their quantity or unit changes."},
    LastPriceProposed{"FATURA", "STOKSONFIYAT", 43642,
        "A new line begins with the last price of the stock. With G only", TSpecialParam::Text},
    PricesOfGroup{"STOKFIAT", "FIYATGRUBU", 43646, "List prices are those of the customer's price group."};

// Ledger and accounts
const TSpecialParam ServiceAccount{
    "FATURA", "HIZMETONDEGER", 43716, "The ledger account that service lines begin with.", TSpecialParam::Text},
    ZeroReachesAccount{
        "FATURA", "TUTARSIZCAHAR", 43718, "Documents without an amount stand on the customer's account too."},
    InvoiceDateOfRecord{"EDEFTER", "FATURA_KAYIT_TARIHI_KULLANILSIN", 43724,
        "The e-ledger takes the date of an invoice, not its actual date."},
    VatByProject{"FATURA", "KDVPROJEREFBAZINDA", 43734, "VAT is posted apart for each project and reference code."},
    SlipsPostedAgain{
        "FATURA", "AMBARMUHFISTEKRAR", 43753, "Posting a period once more asks whether the earlier postings go."};

// Stocks, serial numbers and parcels
const TSpecialParam AssortmentByWarehouse{
    "FATURA", "ASORTIGRID2", 43803, "Assortments are entered in the second table, and need"},
    OnlyKnownVariants{
        "ESNEKYAP", "SADECE_YAPKOD", 43804, "Only variants that exist already are offered; no new ones are"},
    ParcelsTakePrices{
        "FATURA", "KARMAKOLIGUNCELLE", 43805, "Stocks in mixed parcels take new prices too when a document"},
    SharedVariants{"ESNEKYAP", "ORTAK_YAPKOD", 43806, "Variants that name no stock serve all of them."},
    SerialsWithoutQuantity{"FATURA", "MIKTARSIZSERI", 43811, "Lines without a quantity take serial numbers too."},
    ReturnsAskSerials{"FATURA", "IADESERI", 43812, "Returned goods ask for serial numbers when their sale does"},
    ConsignmentSeries{"FATURA", "KONSINYE", 43818, "Consignments have their own series of e-waybills."},
    QualityLocksWarehouse{
        "FATURA", "KALITEKONTROL", 43820, "The warehouse of goods that wait for inspection cannot be"},
    SerialsComeAgain{"FATURA", "SILASERIOZEL", 43836, "A serial number may come in again while it is in stock."},
    SerialsMayRepeat{"STOK", "URUN_BAZINDA_SERI_DEGISKEN", 43837,
        "A serial number may come in again. With I only on returns.", TSpecialParam::Text};

// E-documents
const TSpecialParam EDocumentNetLines{"EFATURA", "SATIRDA_ISKONTO_DIKKATE_ALMA", 43901,
    "Lines of e-documents show no discounts: their box comes ticked."},
    TobaccoEInvoice{"EFATURA", "SIGARAKDV", 43902, "Tobacco invoices have an e-invoice of their own form."},
    PrintsThroughPdf{"EFATURA", "USEQUENTAPRINTER", 43903, "On the web desktop e-documents go to the printer as a PDF"},
    ApiAsksForDesign{
        "EFATURA", "EFATAPIDIZAYNSOR", 43908, "E-documents of the interface ask for their design, and are"},
    UsesKnownCodes{
        "EFATURA", "ALISEFATKALEMKULLAN", 43911, "Purchases that are made of e-invoices take the stock codes"},
    AnyOfficialSeries{"EFATURA", "FATNOSERIDEGISKEN", 43913,
        "E-documents may take numbers of other series. A: of e-invoices", TSpecialParam::Text},
    DocumentsComeByApi{"EFATURA", "EFATAPI", 43925, "Documents that came by the interface stay in their list"},
    ExportSaleText{"EFATURA", "3065IHRACIKLAMA", 43940, "Text of exemption 701, a sale for export, on e-invoices.",
        TSpecialParam::Text},
    ExportSaleTextWanted{
        "EFATURA", "3065IHRKAYITLIACIKLAMAYAZILSIN", 43941, "E-invoices of sales for export (701) say that no VAT was"},
    TaxesFromTable{"EFATURA", "TAXARATABLOKULLAN", 43956, "E-documents of the interface bring their taxes in a table"},
    InvoiceCurrency{"EFATURA", "DOVIZLIOLUSTUR", 43960,
        "E-invoices of foreign documents are made without a question: E", TSpecialParam::Text},
    ArchiveCurrency{"EARSIV", "DOVIZLIOLUSTUR", 43961, "E-archive invoices of foreign documents are made without",
        TSpecialParam::Text},
    WaybillCurrency{"EIRSALIYE", "DOVIZLIOLUSTUR", 43962,
        "E-waybills of foreign documents are made without a question: E", TSpecialParam::Text},
    LastNumberInUse{"EFATURA", "SONNUMARAKULLAN", 43967, "The next number of an e-document follows the highest"},
    NoWarningOnPurchases{"FATURA", "EFATALISUYARI", 43974, "Purchases do not tell that the supplier is registered"},
    EInvoicesUnmatched{
        "EFATURA", "EFATURAESLESTIRILMESIN", 43975, "Purchases are not matched with received e-invoices."},
    WaybillsMayGo{"FATURA", "EIRSALIYESAKLAKONTROL", 43979, "Sales waybills need not be kept when they are invoiced"};

// Cash, banks, cheques and vouchers
const TSpecialParam ReturnedPapers{
    "CEKSENET", "DURUMIADE", 44002, "Lists of cheques and notes show returned papers too, and they"},
    ChequesServeContracts{
        "CEKSENET", "BAGLANTI_CEKNO", 44005, "A customer's cheque or note asks for the sales contract that it"},
    QuickCashNotes{"KASA", "HIZLIKASAACIK", 44008, "Each line of a quick collection or payment takes a note, which"},
    CashInOwnCurrency{"KASA", "CARIDOVIZ", 44009, "Quick collections and payments reach the account"},
    TransferTakesBankRate{
        "BANKA", "CARIYE_BANKA_DOVIZ_OTOMATIK_AT", 44012, "A transfer to a customer takes the rate of the bank's side"},
    ValueSidesStraight{"DEKONT", "ETIPLIHAREKET", 44024, "Vouchers post a mere change in a stock's value on the side"};

// Production, planning and maintenance
const TSpecialParam CountsSets{"URETIM", "KONTROLSETMIKTAR", 44110,
    "Materials leave only for as many sets as are made. The value", TSpecialParam::Text};

// Printing, mail and reports
const TSpecialParam SavesAfterPrint{
    "FATURA", "BASIMYAPVEKAYDET", 44203, "A document that was printed is saved without a question."},
    PlainDocumentNumbers{
        "GENEL", "BELGENODUZENLE", 44204, "Document numbers are shown and posted without their leading zeros."},
    SavesAndPrints{"FATURA", "KAYDETVEBASIMYAP", 44205, "A document is printed as soon as it is saved."};

// Dispatch and loading
const TSpecialParam LoadingNumberKept{
    "SEVKYUKLEME", "YUKLEMENO", 44304, "Documents carry the number of their loading, and the list"},
    LoadingsComeBack{
        "SEVKYUKLEME", "YUKTEKRARKULLAN", 44308, "Loadings can be used again when their document or line is deleted."},
    LoadingCarriesNotes{"SEVKYUKLEME", "ACIKLAMATASI", 44317, "Notes of the order go on to the dispatch, the loading"},
    DispatchUnsorted{
        "SEVKYUKLEME", "BELGESIRASIZ", 44318, "Open orders and dispatches are not sorted by their numbers first."},
    DispatchByRegions{
        "SEVKYUKLEME", "DAGITIMBAGLANTI", 44321, "Dispatches can choose orders by their region and day of delivery."},
    NothingBeyondStock{"SEVKYUKLEME", "EKSIDE_ISLEM_YAPMA", 44323,
        "Lines beyond the stock are refused, and not cut to what there is."},
    LoadLimitIsFirm{"SEVKYUKLEME", "ISTIHAP", 44327, "A truck takes no more than its capacity, without a question"};

// Approval, locks and risk
const TSpecialParam MailBeforeApproval{
    "FATURA", "WORKFLOWMAIL", 44408, "Documents that wait for approval send their mails and notices too."};

// Program and system
const TSpecialParam DetailLog{
    "GENEL", "DETAYLOG", 44501, "The program writes every detail into its log. That slows it"},
    CardsAreShared{"GENEL", "ISLETMEDESUBEDEORTAK", 44503, "Cards that the head office makes belong to all branches."};

// Foreign trade
const TSpecialParam ExportExemptionCode{"DISTICARET", "IHR_ISTISNAKODU", 44601,
    "Exemption code of sales for export: 338 or 302. Otherwise it", TSpecialParam::Whole},
    ExportsReachAccount{"FATURA", "IRS_IHR_CARI_ISLE", 44604, "Waybills of exports reach the customer's account too."},
    ExportsAtHeadOffice{
        "IHRACAT", "MERKEZDEFATURAOLUS", 44609, "The head office invoices the exports of all branches, and posts"};

// On screens of their own
const TSpecialParam LogsEInvoicePrints{"EFATURA", "DIZAYNBASIMLOGAKAYDET", 1, 84},
    ExportNumbersFree{"EFATURA", "IHRACATNUMARAKONTROL", 1, 84}, PackagingColumn{"FATURA", "AMBALAJUYGULAMASI", 1, 10},
    AssortmentField{"FATURA", "ASORTISAHA", 1, 10};
