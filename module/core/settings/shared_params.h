// Special parameters that several places read; the others stand beside their reader. What each does is in the second
// file, and on the last page of 22/994.
#pragma once
#include "module/core/settings/declared_params.h"

// Header and customer
extern const TSpecialParam DeliveryCustomersApart, UsualProject, UsualSpecialCode, LockedMayReceive, ZReportsStayOpen;
// Lines of documents
extern const TSpecialParam DimensionsCountOnce, CostMayBeZero, WarehouseRepeats, PalletQuantity;
// Totals, discounts and taxes
extern const TSpecialParam TobaccoHasOwnVat, ChargesCommunicationTax, SalesWithholding, ExemptionColumn, OtvByOwnValue,
    WithholdsByLine, PurchasesWithholdByLine, SalesWithholdByLine, AllGoodsWithhold, ExactLineAmounts, HoldingTaxCost,
    OtvIsRate, WithholdingUnticked;
// Terms and collection
extern const TSpecialParam TermOfCondition, MeanTermAnyway;
// From one document to the next
extern const TSpecialParam MergesByCondition, MergesNotedLines, NumberMustStay, OnlyFinishedWaybills,
    BulkInvoicesExports, WaybillMayBeLater, ClosedNeedsNoOrder, ServicesNeedOrder, PriceDateOfOrder, FreightSupport,
    WaybillsMoveToInvoice, MakesPriceDifferences, PlannedOrdersToo, SourcePriceStays;
// Conditions and prices
extern const TSpecialParam CompoundInterest, WastageOfStock, TiedGoodsStayTogether, GroupTermsWhole, DiscountsStay,
    TermsRenewedAlways, OfferDiscountStays, RequestDiscountStays, PriceStaysWithSize, PriceFollowsChoice,
    StoredPriceStays, LastPriceProposed, PricesOfGroup;
// Ledger and accounts
extern const TSpecialParam ServiceAccount, ZeroReachesAccount, InvoiceDateOfRecord, VatByProject, SlipsPostedAgain;
// Stocks, serial numbers and parcels
extern const TSpecialParam AssortmentByWarehouse, OnlyKnownVariants, ParcelsTakePrices, SharedVariants,
    SerialsWithoutQuantity, ReturnsAskSerials, ConsignmentSeries, QualityLocksWarehouse, SerialsComeAgain,
    SerialsMayRepeat;
// E-documents
extern const TSpecialParam EDocumentNetLines, TobaccoEInvoice, PrintsThroughPdf, ApiAsksForDesign, UsesKnownCodes,
    AnyOfficialSeries, DocumentsComeByApi, ExportSaleText, ExportSaleTextWanted, TaxesFromTable, InvoiceCurrency,
    ArchiveCurrency, WaybillCurrency, LastNumberInUse, NoWarningOnPurchases, EInvoicesUnmatched, WaybillsMayGo;
// Cash, banks, cheques and vouchers
extern const TSpecialParam ReturnedPapers, ChequesServeContracts, QuickCashNotes, CashInOwnCurrency,
    TransferTakesBankRate, ValueSidesStraight;
// Production, planning and maintenance
extern const TSpecialParam CountsSets;
// Printing, mail and reports
extern const TSpecialParam SavesAfterPrint, PlainDocumentNumbers, SavesAndPrints;
// Dispatch and loading
extern const TSpecialParam LoadingNumberKept, LoadingsComeBack, LoadingCarriesNotes, DispatchUnsorted,
    DispatchByRegions, NothingBeyondStock, LoadLimitIsFirm;
// Approval, locks and risk
extern const TSpecialParam MailBeforeApproval;
// Program and system
extern const TSpecialParam DetailLog, CardsAreShared;
// Foreign trade
extern const TSpecialParam ExportExemptionCode, ExportsReachAccount, ExportsAtHeadOffice;
// On screens of their own
extern const TSpecialParam LogsEInvoicePrints, ExportNumbersFree, PackagingColumn, AssortmentField;
